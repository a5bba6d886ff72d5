// Moving a department with 2,000 persons to another unit, against one plain update for each table of these
// persons.
#include <QCoreApplication>
#include <QTemporaryDir>

#include "common/Procedures.h"
#include "common/Tables.h"
#include "database/Create.h"
#include "dept/Organisation.h"
#include "testing/Bench.h"

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    // Declared before the connection, so it is destroyed after it: the databases are closed before
    // their folder is removed.
    QTemporaryDir folder;
    const QString password = "bench";
    database::Options options;
    options.sample = true;
    options.persons = 20'000;
    database::create(folder.path(), password, options);
    ado::Connection cn;
    cn.Open({folder.path(), database::standard, "SA", password});

    // 2,000 of the civil servants work in one department.
    QStringList tables;
    for (const ado::Row row :
         cn.Execute("select setid from sr_builtcollect where typeid='A001' order by setid"))
        tables << row.text(0) + "A001";
    // The keys are fixed in a temporary table first, because the loop below changes B0110, which
    // is half of the key it searches by.
    cn.Execute("select top 2000 B0110+A0100 person into ##staff from A001A001 order by ID desc");
    for (const QString& table : tables) {
        const QString department = table == "A001A001" ? ",E0122='010102'" : "";
        cn.Execute("update " + table + " set B0110='0101'" + department +
                   " where B0110+A0100 in(select person from ##staff)");
    }

    QString code = "010102";
    // Each run sends the department to the unit it is not in, so a repeated run is a real move
    // again: 010102 goes to 0102, and the code that comes back starts with 0102 and goes to 0101.
    const auto other = [&] { return QString(code.startsWith("0101") ? "0102" : "0101"); };
    const double ours = testing::seconds([&] {
        code = dept::Organisation(cn, {database::standard, database::calculation}, "SA")
                   .TransferUnit(code, other());
    });

    const double plain = testing::seconds([&] {
        const QString from = code.left(4), to = other();
        ado::Transaction transaction(cn);
        // A001A001 is left for last, because the subquery finds the persons by the old E0122 that
        // is still in it.
        for (const QString& table : tables)
            if (table != "A001A001")
                cn.Execute(
                    "update " + table +
                        " set B0110=? where B0110=? and A0100 in(select A0100 from A001A001 where E0122=?)",
                    {to, from, code});
        cn.Execute("update A001A001 set B0110=?,E0122=? where E0122=?", {to, to + "99", code});
        transaction.commit();
        // From 010102 the persons go to 010299, the next run takes them to 010199, and so on.
        code = to + "99";
    });
    testing::report("move a department with 2,000 persons", ours, plain);
}
