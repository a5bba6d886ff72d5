// Rosters of 10,000 civil servants with 80,000 wage records.
#include <QApplication>
#include <QTemporaryDir>

#include "common/Procedures.h"
#include "common/Tables.h"
#include "sheetroll/RosterRows.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/PlainWorkbook.h"
#include "workbook/Workbook.h"

using namespace sheetroll;

// Settings, roster and rows are shared by reference between the lambdas below, so a new
// settings.Condition changes what the next make() reads.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    const QTemporaryDir folder;
    const testing::Installation installation(10'000);
    ado::Connection cn;
    installation.open(cn);

    Settings settings;
    settings.Cn = &cn;
    settings.rights = common::Rights::everything();
    settings.Condition = "select B0110+A0100 from A001A001";
    const Roster roster = rosterOf(PromotionRoster, 2026);
    const auto make = [&] { RosterRows(settings, roster, 2026); };
    // The same rows read, and written as a work table.
    const auto readAndWrite = [&] {
        // Each entry ends in an open "where" or "and", which the persons' condition completes.
        for (const char* set :
             {"A0101 from A001A001 where", "E5845,E5806,E5804,E5805,E5881 from A058A001 where",
              "A5545,A5515 from A055A001 where", "A2510,A2520 from A025A001 where A2510>='2024-01-01' and"})
            cn.Execute("select B0110+A0100," + QString(set) + " B0110+A0100 in (" + settings.Condition +
                       ") order by B0110,A0100,ID");
        // "select into" fails on a table that exists, so ##Rows has to go before this can run
        // again; the function beside it in compare() drops it.
        cn.Execute("select * into ##Rows from A058A001");
    };
    testing::compare("80,000 wage records become a roster", {make},
                     {readAndWrite, [&] { common::dropWorkTable(cn, "##Rows"); }});

    const RosterRows rows(settings, roster, 2026);
    // Fetched beforehand, so the library's time holds no work of RosterRows, while write() asks
    // for its values as it goes.
    std::vector<QVariantList> lines;
    for (int i = 0; i < rows.count(); ++i) lines.push_back(rows.values(i));
    const auto write = [&](int count) {
        workbook::Workbook sheet(application.applicationDirPath() + "/../bin/jggwywnjj.xlsx");
        sheet.saveAs(folder.filePath("ours.xlsx"), {8, count, [&](int line) { return rows.values(line); }});
    };
    testing::compare("its workbook", {[&] { write(rows.count()); }}, {[&] {
                         testing::writeByLibrary(folder.filePath("library.xlsx").toUtf8(), int(lines.size()),
                                                 [&](int line) { return lines[size_t(line)]; });
                     }},
                     5);

    // The condition limits only make(). The workbook takes its share of the rows already read: of
    // 25,000 rows, 5,000 persons write 25,000 / 10,000 = 2 times 5,000, so 10,000 lines.
    const auto seconds = [&](int persons) {
        settings.Condition = QString("select top %1 B0110+A0100 from A001A001").arg(persons);
        return testing::seconds(make, 3) +
               testing::seconds([&] { write(rows.count() / 10'000 * persons); }, 3);
    };
    // If the time grows in step with the persons, both reported figures are about equal; a cost
    // that grows faster lifts the first above the second.
    const double half = seconds(5'000);
    testing::report("all persons, half of them twice", seconds(10'000), 2 * half);
}
