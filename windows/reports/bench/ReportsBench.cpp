// Registration forms of many persons in one PDF, and a roster of 10,000, against the same work written
// plainly: drawing the same lines, texts and photos, reading the same rows with one join.
#include <malloc.h>

#include <QApplication>
#include <QFile>
#include <QPrinter>
#include <QTemporaryDir>
#include <cstdio>

#include "common/Tables.h"
#include "reports/FormPrinter.h"
#include "reports/Picture.h"
#include "reports/Text.h"
#include "reports/VqxReport.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// The civil servants of the sample again and again, each with a number of his own.
void multiply(ado::Connection& cn, int persons) {
    // One transaction around the whole growth; the count in the loop sees the rows inserted so
    // far.
    ado::Transaction transaction(cn);
    // Each round copies what is there, so the number of persons doubles until it reaches the
    // wanted one and may end above it. The shift doubles too: with sample numbers below 1,000,000,
    // the first round fills the range up to 2,000,000, the second up to 4,000,000, and no number
    // comes twice. The nine tables get the same shift within a round, so the copied records of a
    // person still belong together.
    for (qint64 shift = 1'000'000; cn.value("select count(*) from A001A001").toInt() < persons; shift *= 2)
        for (const char* set : {"A001", "A004", "A007", "A023", "A025", "A036", "A055", "A058", "Amedia"}) {
            const QString table = set + QString("A001");
            QStringList columns = common::columnsOf(cn, table);
            // The key is computed in the select below, so it must not be in the list of copied
            // columns as well.
            columns.removeAll("A0100");
            const QString list = columns.join(',');
            // Keeps the first 20 characters of A0100 and adds the shift to its last ten digits,
            // padded with zeros again: 0000000005 becomes 0001000005 in the first round.
            cn.Execute(QString("insert into %1(A0100,%2) select left(A0100,20)+right('0000000000'+"
                               "cast(cast(right(A0100,10) as bigint)+%3 as varchar(10)),10),%2 from %1")
                           .arg(table, list)
                           .arg(shift));
        }
    transaction.commit();
}

// The order by makes the choice repeatable: 100 persons are the first 100 of the 1000.
std::vector<common::PersonKey> firstPersons(ado::Connection& cn, int count) {
    std::vector<common::PersonKey> out;
    for (const ado::Row row :
         cn.Execute("select top " + QString::number(count) + " B0110,A0100 from A001A001 order by A0100"))
        out.push_back({row.text(0), row.text(1)});
    return out;
}

// Resident memory of this process, or 0 where the file can't be opened. Free heap is handed back
// to the system first, or memory already released would still count. The second number in statm is
// the resident size in pages, taken as 4096 bytes each: 25,000 pages are 102.4 MB.
double megabytes() {
    malloc_trim(0);
    QFile file("/proc/self/statm");
    if (!file.open(QFile::ReadOnly)) return 0;
    return file.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

// A form's texts, lines and photo, in places that are known before: one call for each.
void drawPlainly(const reports::Sheet& sheet, int forms, const QString& path) {
    struct Drawn {
        QRectF place;
        QFont font;
        QString text;
        QByteArray photo;
    };
    // Places, fonts and texts are worked out once, before the first form is drawn. The loop over
    // the forms then has just the drawing left, and the photos, which it decodes anew for each
    // form.
    const reports::Pages pages(sheet);
    std::vector<std::vector<Drawn>> all(size_t(pages.count()));
    for (int page = 0; page < pages.count(); ++page)
        for (int row = 1; row <= sheet.rowCount(); ++row)
            for (int column = 1; column <= sheet.columnCount(); ++column) {
                const reports::Sheet::Place place{row, column};
                const QRectF rect = pages.cellRect(page, place);
                // A merged area is taken once, at its first cell. An empty rectangle means that
                // the cell has no place on this page.
                if (!sheet.cell(place).isFirst() || rect.isEmpty()) continue;
                const forms::Style& style = sheet.styles[sheet.cell(place).style];
                all[size_t(page)].push_back({rect, reports::fontOf(style, style.size), sheet.shownText(place),
                                             sheet.photos.value(place)});
            }
    QPrinter paper(QPrinter::HighResolution);
    paper.setOutputFileName(path);
    QPainter painter(&paper);
    // The places are in 1440ths of an inch; the scale turns them into dots of the printer, so a
    // width of 1440 is one inch at any resolution.
    painter.scale(paper.logicalDpiX() / 1440.0, paper.logicalDpiY() / 1440.0);
    for (int form = 0; form < forms; ++form)
        for (const std::vector<Drawn>& page : all) {
            for (const Drawn& each : page) {
                painter.drawRect(each.place);
                painter.setFont(each.font);
                painter.drawText(each.place.center(), each.text);
                if (!each.photo.isEmpty())  // 300 dots an inch
                    painter.drawImage(each.place, reports::pictureOf(
                                                      each.photo, (each.place.size() * 300 / 1440).toSize()));
            }
            paper.newPage();
        }
}

// The rows of a roster with one join, their texts in the cells of the sheet that stands there, shown.
void fillPlainly(ado::Connection& cn, const QString& persons, reports::VqxReport& report) {
    // Codes are described from this book in memory, so the join brings back the bare codes and no
    // further query is needed for each row.
    const common::CodeBook codes(cn);
    const QString reasons = common::findField(cn, "A5515")->codeClass;
    // A copy, so the report keeps its sheet until the filled one replaces it at the end.
    reports::Sheet sheet = report.sheet();
    // Finds the first row of data, the one below the headings with the running number 1. The sheet
    // must therefore hold a filled roster already, with at least as many rows from there on as the
    // query returns.
    size_t line = 0;
    while (sheet.rows[line].heading || sheet.rows[line].cells[0].text != "1") ++line;
    for (const ado::Row row :
         cn.Execute("select a.A0101,a.E0122,o.A5515,w.E5806,w.E5804,w.E5803,w.E5805,w.E5845,w.E5881 "
                    "from A001A001 a left join A055A001 o on o.B0110+o.A0100=a.B0110+a.A0100 and "
                    "left(o.Status,1)='1' left join A058A001 w on w.B0110+w.A0100=a.B0110+a.A0100 and "
                    "left(w.Status,1)='1' where a.B0110+a.A0100 in (" +
                    persons + ") order by a.B0110,a.E0122,a.ID")) {
        const QStringList texts{row.text(0),
                                codes.description("UM", row.text(1)),
                                codes.description(reasons, row.text(2)),
                                row.text(3) + row.text(4),
                                QString::number(row.number(5), 'f', 2),
                                QString::number(row.number(6), 'f', 2),
                                QString::number(row.number(5) + row.number(6), 'f', 2),
                                row.date(7).toString("yyyy-MM"),
                                QString::number(row.number(8), 'f', 2)};
        // Cell 0 keeps its running number; the nine texts go into the cells after it.
        std::vector<reports::Sheet::Cell>& cells = sheet.rows[line++].cells;
        for (int i = 0; i < texts.size(); ++i) cells[size_t(i) + 1].text = texts[i];
    }
    report.setSheet(std::move(sheet));
}

}  // namespace

int main(int argc, char** argv) {
    // Has to exist before the report, which is a widget, and before fonts and printers are used.
    QApplication application(argc, argv);
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    multiply(cn, 10'000);
    const QTemporaryDir folder;
    reports::FormPrinter printer;
    printer.Init(cn, common::Rights::everything());

    double most = 0;
    // Prints the first persons into the PDF in the temporary folder, under the same file name each
    // time. A run that doesn't finish ends the program, since its figures would say nothing.
    const auto print = [&](int count, const std::function<void(int)>& printed) {
        start::PrintJob job("forms", {210, 297});
        job.writeTo(folder.filePath("forms.pdf"));
        const bool finished =
            printer.PrintForms(101, "A001", firstPersons(cn, count), job, [&](int done, int) {
                printed(done);
                return true;
            });
        if (!finished) std::exit(1);
    };
    // The highest of the samples taken after every 50th form. Measuring trims the heap and reads a
    // file, so it is not done for each form, and the timed run below leaves it out.
    const auto memory = [&](int count) {
        most = 0;
        print(count, [&](int done) {
            if (done % 50 == 0) most = std::max(most, megabytes());
        });
        return most;
    };
    // The small run comes first, so that what the large one leaves behind can't raise its figure.
    // A ratio near 1 means that memory doesn't grow with the number of forms: 120 MB and 126 MB
    // give 1.05.
    const double few = memory(100), many = memory(1000);
    std::printf("memory of 1,000 forms against 100\t%.0f MB\t%.0f MB\t%.2f\n", many, few, many / few);

    reports::VqxReport report;
    report.SetConnection(cn);
    const common::PersonKey one = firstPersons(cn, 1)[0];
    // One filled form is enough for the plain drawing, which repeats its sheet 1,000 times.
    printer.FillRegistrationForm(101, "A001", report, one.unit, one.person);
    testing::compare("1,000 registration forms in one PDF", {[&] { print(1000, [](int) {}); }},
                     {[&] { drawPlainly(report.sheet(), 1000, folder.filePath("plain.pdf")); }}, 3);

    const QString persons = "select top 10000 B0110+A0100 from A001A001 order by A0100";
    // Filled once before the comparison, because fillPlainly looks for the rows of a finished
    // roster in the report.
    printer.FillRoster(302, "A001", report, "", persons);
    testing::compare("a roster of 10,000 persons",
                     {[&] { printer.FillRoster(302, "A001", report, "", persons); }},
                     {[&] { fillPlainly(cn, persons, report); }}, 5);
}
