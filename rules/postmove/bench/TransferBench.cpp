/*
 * Measures how much time the transfer of civil servants takes beyond its bare SQL. It fills a test
 * installation with made-up persons and transfers them once, so that the result tables hold rows.
 * From those rows it builds the statements that a transfer comes down to, times them alone, and
 * then times a second transfer. Both timed runs replace the same rows inside one outer
 * transaction.
 */
#include <QApplication>

#include "common/Procedures.h"
#include "postmove/TransferTables.h"
#include "postmove/clsBusiness.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

// Transfers 1,000 civil servants, against the statements alone that this takes.

namespace {

constexpr int persons = 1000;

struct Statement {
    QString sql;
    QVariantList values;
};

// Keys run from P0000 to P0999. The width of four is a minimum, so they keep one length up to
// 10,000 persons.
QString person(int number) {
    return QString("P%1").arg(number, 4, 10, QChar('0'));
}

void addPersons(ado::Connection& cn) {
    ado::Transaction all(cn);
    for (int i = 0; i < persons; ++i) {
        const QString key = person(i);
        cn.Execute(
            "insert into A001A001(B0110,A0100,ID,A0141,G0144,C0117,C0108,C0101,E0106,E0104) "
            "values('01',?,?,'1996-08-01','04','211',11,7,'26','03')",
            {key, 100 * i});
        cn.Execute(
            "insert into A007A001(B0110,A0100,ID,A0707,A0724,E0705) values('01',?,100,'2000-05-01','11','3')",
            {key});
        cn.Execute(
            "insert into A007A001(B0110,A0100,ID,A0707,A0724,E0705) values('01',?,200,'2009-05-01','10','3')",
            {key});
        // Each person has "13" in exactly one of the twenty years and "12" in the others: person 3
        // in 2009, as does person 23. So the histories aren't all alike. The IDs run from 100 to
        // 2000.
        for (int year = 2006; year < 2026; ++year)
            cn.Execute("insert into A025A001(B0110,A0100,ID,A2510,A2520) values('01',?,?,?,?)",
                       {key, 100 * (year - 2005), QDate(year, 12, 1), i % 20 == year - 2006 ? "13" : "12"});
    }
    all.commit();
    // Runs after the commit, when the source rows are complete. The doubled quotes pass the
    // condition b0110='01' on as part of one text.
    cn.Execute("GT_JG_DataImport ' and b0110=''01'''");
}

// What the transfer of a person reads and writes.
std::vector<Statement> reads(const QString& key) {
    std::vector<Statement> out;
    for (const char* query : {"select * from GT_A006A001", "select Left(G0144,2) XL from A001A001",
                              "select year(KHSJ),KHJG from GT_A025A001", "select XL,BYSJ from GT_A004A001",
                              "select ZW,ZWSX,RZSJ from GT_A007A001", "select * from GT_A028A001"})
        out.push_back({QString(query) + " where B0110=? and A0100=?", {"01", key}});
    return out;
}

// Copies the rows that are stored now, so it has to be called after a transfer. Before one it
// would yield no inserts for the person.
std::vector<Statement> writes(ado::Connection& cn, const QString& key) {
    std::vector<Statement> out{
        {"delete from A007A001 where Status2='INTAKE_ADD_RECORD' and B0110=? and A0100=?", {"01", key}},
        {"delete from GT_A058A001 where B0110=? and A0100=?", {"01", key}},
        {"delete from GT_A055A001 where B0110=? and A0100=?", {"01", key}}};
    for (const char* table : {"GT_A058A001", "GT_A055A001"}) {
        const ado::Recordset rows = cn.Execute(QString("select * from %1 where A0100=?").arg(table), {key});
        const int columns = int(rows.columns().size());
        for (const ado::Row row : rows) {
            QVariantList values;
            for (int i = 0; i < columns; ++i) values << row.value(i);
            // Three columns give "?,?,?": the repeated text loses its last comma. The values are
            // bound in the column order of the select.
            out.push_back(
                {QString("insert into %1 values(%2)").arg(table, QString("?,").repeated(columns).chopped(1)),
                 values});
        }
    }
    out.push_back(
        {"update A007A001 set C0717=? where left(Status,1)='1' and B0110=? and A0100=?", {1, "01", key}});
    return out;
}

}  // namespace

int main(int argc, char** argv) {
    // Qt chooses its platform plugin when the application object is made, so this has to be set
    // before. It lets the program run without a display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    // Both registrations come before addPersons(), which already calls an import procedure.
    common::registerProcedures();
    postmove::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    addPersons(cn);

    postmove::clsBusiness library;
    library.setAppPath(installation.folder());
    library.setCn(&cn);
    library.doConnectToMDB();
    const auto transfer = [&] {
        for (int i = 0; i < persons; ++i) library.doTransferJgGwyBusiness("01", person(i), "A001");
    };
    // One transaction around everything: the disk is no part of the comparison.
    ado::Transaction batch(cn);
    transfer();  // fills the tables, so that both ways replace the same rows

    std::vector<std::pair<std::vector<Statement>, std::vector<Statement>>> statements;
    // Collected outside the timing, so building the texts and reading the rows back doesn't count.
    for (int i = 0; i < persons; ++i) statements.push_back({reads(person(i)), writes(cn, person(i))});

    const double plain = testing::seconds([&] {
        for (const auto& [read, written] : statements) {
            for (const auto& [sql, values] : read) cn.Execute(sql, values);
            // Only the writes are enclosed, as in a real transfer, which reads and computes before
            // it opens its transaction.
            ado::Transaction all(cn);
            for (const auto& [sql, values] : written) cn.Execute(sql, values);
            all.commit();
        }
    });
    testing::report("1,000 civil servants transferred / their statements alone", testing::seconds(transfer),
                    plain);
}
