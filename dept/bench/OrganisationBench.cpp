// Moving a department with 2,000 persons to another unit, against one plain update for each table of these
// persons. Opening a unit with 5,000 departments in the window, against the plain query of its children.
#include <QApplication>
#include <QTemporaryDir>

#include "common/Procedures.h"
#include "database/Create.h"
#include "dept/frmOrgan.h"
#include "testing/Bench.h"

namespace {

// Puts 2,000 persons into department 010102, then times its transfer between units 0101 and 0102,
// first through Organisation and then with bare updates of the person tables.
void moveDepartment(ado::Connection& cn) {
    QStringList tables;
    for (const ado::Row row :
         cn.Execute("select setid from sr_builtcollect where typeid='A001' order by setid"))
        tables << row.text(0) + "A001";
    cn.Execute("select top 2000 B0110+A0100 person into ##staff from A001A001 order by ID desc");
    for (const QString& table : tables) {
        // A001A001 alone gets the department; the other tables are given just the unit.
        const QString department = table == "A001A001" ? ",E0122='010102'" : "";
        cn.Execute("update " + table + " set B0110='0101'" + department +
                   " where B0110+A0100 in(select person from ##staff)");
    }

    QString code = "010102";
    const auto other = [&] { return QString(code.startsWith("0101") ? "0102" : "0101"); };
    const double ours = testing::seconds([&] {
        // The callback says yes for every set, so no unit set is refused to this user.
        dept::Organisation organisation(cn, {database::standard, database::calculation}, "SA",
                                        [](const QString&) { return true; });
        code = organisation.TransferUnit(code, other());
    });
    const double plain = testing::seconds([&] {
        // The unit is the first four characters of the code: 0101 for 010102.
        const QString from = code.left(4), to = other();
        ado::Transaction transaction(cn);
        for (const QString& table : tables)
            if (table != "A001A001")
                cn.Execute(
                    "update " + table +
                        " set B0110=? where B0110=? and A0100 in(select A0100 from A001A001 where E0122=?)",
                    {to, from, code});
        // Comes after the loop, because the updates there look the persons up by the old E0122.
        cn.Execute("update A001A001 set B0110=?,E0122=? where E0122=?", {to, to + "99", code});
        transaction.commit();
        code = to + "99";
    });
    testing::report("move a department with 2,000 persons", ours, plain);
}

void openLargeUnit(ado::Connection& cn, const ado::Login& login) {
    {
        ado::Transaction transaction(cn);
        // Numbering from 10000 gives all segments five digits, 010310000 to 010314999. The counter
        // also goes into flag, by which the tree sorts its children.
        for (int i = 0; i < 5000; ++i)
            cn.Execute(
                "insert into "
                "sr_department(code,codeid,pptr,cptr,codelevel,description,dtype,flag,unitflag,privilege) "
                "values(?,'UM','0103','0',3,?,'C001',?,'','1')",
                {"0103" + QString::number(10000 + i), QString("第%1科").arg(i), QString::number(i)});
        // The parent is marked as having children in the same transaction that inserts them.
        cn.Execute("update sr_department set cptr='1' where code='0103'");
        transaction.commit();
    }
    dept::Session session;
    session.open(login);
    std::unique_ptr<dept::frmOrgan> window;
    // Each measurement needs a fresh window. Once 0103 is the current node and its children are
    // loaded, selecting it again would neither query nor build anything.
    const double ours = testing::seconds([&] { window->select("0103"); }, 5,
                                         [&] {
                                             window = std::make_unique<dept::frmOrgan>(session);
                                             window->load();
                                             window->show();
                                         });
    const double plain =
        testing::seconds([&] { cn.Execute("select * from sr_department where pptr='0103'"); });
    testing::report("open a unit with 5,000 departments", ours, plain);
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    QTemporaryDir folder;
    qputenv("SUITE_HOME", folder.path().toUtf8());
    // The databases go into a folder below the suite's home, and both the connection here and the
    // window's session use this one login.
    const ado::Login login{folder.path() + "/data", database::standard, "SA", "bench"};
    database::Options options;
    options.sample = true;
    options.persons = 20'000;
    database::create(login.server, login.password, options);
    ado::Connection cn;
    cn.Open(login);
    // Runs before the 5,000 departments are inserted, since a change reads the whole organisation
    // and they would slow the timed transfer.
    moveDepartment(cn);
    openLargeUnit(cn, login);
}
