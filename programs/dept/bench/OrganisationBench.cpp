// Moving a department with 2,000 persons to another unit, against one plain update for each table of these
// persons. Moving a unit with 1,000 departments, against plain updates for each tree, column of codes, list
// of rights and kind of condition. Opening a unit with 5,000 departments in the window, against the plain
// query of what is shown of them.
#include <QApplication>

#include "common/Databases.h"
#include "common/Procedures.h"
#include "dept/CodeChange.h"
#include "dept/frmOrgan.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

namespace {

// Puts the persons into department 010102 first, then moves it from one unit to the other, once
// through Organisation and once by plain updates. Both sides share the variable code, so each
// starts from where the department stands at that moment.
void moveDepartment(ado::Connection& cn) {
    QStringList tables;
    for (const ado::Row row :
         cn.Execute("select setid from sr_builtcollect where typeid='A001' order by setid"))
        tables << row.text(0) + "A001";
    // The keys are fixed beforehand, because the updates below rewrite B0110, which is half of the
    // key that they search by.
    cn.Execute("select top 2000 B0110+A0100 person into ##staff from A001A001 order by ID desc");
    for (const QString& table : tables) {
        // Only A001A001 gets a department; in the other tables the unit alone is set.
        const QString department = table == "A001A001" ? ",E0122='010102'" : "";
        cn.Execute("update " + table + " set B0110='0101'" + department +
                   " where B0110+A0100 in(select person from ##staff)");
    }

    QString code = "010102";
    // The unit where the department is not: 0102 for 010102, and 0101 once it stands under 0102.
    const auto other = [&] { return QString(code.startsWith("0101") ? "0102" : "0101"); };
    const double ours = testing::seconds([&] {
        dept::Organisation organisation(cn, {common::standardDatabase, common::calculationDatabase}, "SA");
        code = organisation.TransferUnit(code, other());
    });
    const double plain = testing::seconds([&] {
        const QString from = code.left(4), to = other();
        ado::Transaction transaction(cn);
        // A001A001 has to come last. The other tables find their persons through its E0122, which
        // the update after the loop changes.
        for (const QString& table : tables)
            if (table != "A001A001")
                cn.Execute(
                    "update " + table +
                        " set B0110=? where B0110=? and A0100 in(select A0100 from A001A001 where E0122=?)",
                    {to, from, code});
        cn.Execute("update A001A001 set B0110=?,E0122=? where E0122=?", {to, to + "99", code});
        transaction.commit();
        code = to + "99";
    });
    testing::report("move a department with 2,000 persons", ours, plain);
}

// Numbers from 10000 give segments of equal width, such as 010310000 and 010310001 under 0103. The
// level is fixed at 3, so the unit has to be one of the second level.
void addDepartments(ado::Connection& cn, const QString& unit, int count) {
    ado::Transaction transaction(cn);
    for (int i = 0; i < count; ++i)
        cn.Execute(
            "insert into "
            "sr_department(code,codeid,pptr,cptr,codelevel,description,dtype,flag,unitflag,privilege) "
            "values(?,'UM',?,'0',3,?,'C001',?,'','1')",
            {unit + QString::number(10000 + i), unit, QString("第%1科").arg(i), QString::number(i)});
    // Marks the unit as having children, which is what the trees read from cptr.
    cn.Execute("update sr_department set cptr='1' where code=?", {unit});
    transaction.commit();
}

// Thirty users have rights and a tree of their own.
void moveLargeUnit(ado::Connection& cn) {
    addDepartments(cn, "0103", 1000);
    QStringList codes;
    for (const ado::Row row : cn.Execute("select code from sr_department")) codes << row.text(0);
    for (const char* database : {common::standardDatabase, common::calculationDatabase}) {
        cn.setDefaultDatabase(database);
        for (int user = 0; user < 30; ++user) {
            const QString name = "U" + QString::number(user);
            // The commas at both ends let the plain update below find a code by the comma before
            // it, also at the start of the list.
            cn.Execute("insert into SM_User_Privileges(UserName,D_Priv) values(?,?)",
                       {name, "," + codes.join(',') + ","});
            // The table is created in the database that is the default at this point, but its rows
            // come from the standard one both times.
            cn.Execute("select * into dep_" + name + " from " + common::standardDatabase + "..sr_department");
        }
    }
    cn.setDefaultDatabase(common::standardDatabase);
    // By hand: the trees with what is below the two parents, all columns of codes, rights, and what may name
    // codes.
    const std::pair<const char*, const char*> conditions[] = {
        {"GZ_BusinessItem", "LimitExpr"}, {"SM_User_Privileges", "CONDITION_PRIV"},
        {"SR_Cx", "cx_result"},           {"ST_Formula", "Formula"},
        {"ST_Main", "Formula"},           {"TJTGFilter", "FFilter"},
        {"ZZ_TABLE_SY", "ExecSQL"},       {"rpt_class", "filter"},
        {"rpt_desgrid", "CellValue"},     {"rpt_RosterConfig", "calRule"},
        {"sr_builtitem", "formula"},      {"sr_retirestaff", "limitexpr"},
        {"sr_send_precept", "Query"}};
    QString code = "0103";
    const auto ours = [&] {
        dept::Organisation organisation(cn, {common::standardDatabase, common::calculationDatabase}, "SA");
        // The length tells where the unit stands: 0103 has four characters and goes under 0102;
        // there it has more and goes back under 01.
        code = organisation.TransferUnit(code, code.size() == 4 ? "0102" : "01");
    };
    const auto plain = [&] {
        // The code changes from 0103 to 010298 and then to 0198.
        const QString parent = code.size() == 4 ? "0102" : "01", fresh = parent + "98";
        const QString former = code.size() == 4 ? "01" : "0102";
        // substring counts from 1, so for 0103 the rest begins at 5, and 010310000 becomes 010298
        // followed by 10000.
        const int rest = int(code.size()) + 1;
        ado::Transaction transaction(cn);
        for (const char* database : {common::standardDatabase, common::calculationDatabase}) {
            cn.setDefaultDatabase(database);
            for (const QString& tree : dept::treeTables(cn)) {
                // The range from the code to the code with a z behind it covers the unit and all
                // that begins with its code. Only the unit itself gets the new parent and the
                // order 99; nodes below it have the front of pptr replaced and keep their flag.
                cn.Execute(
                    "update " + tree +
                        " set code=?+substring(code,?,20),pptr=case when code=? then ? else "
                        "?+substring(pptr,?,20) end,codelevel=codelevel+?,flag=case when code=? then "
                        "'99' else flag end,privilege='1' where code between ? and ?+'z'",
                    {fresh, rest, code, parent, fresh, rest, code.size() == 4 ? 1 : -1, code, code, code});
                // The former parent may have lost its last child and the new one may have gained
                // its first, so cptr is worked out again for both.
                cn.Execute("update " + tree + " set cptr=case when exists(select 1 from " + tree +
                               " c where c.pptr=" + tree + ".code) then '1' else '0' end where code in(?,?)",
                           {former, parent});
            }
            for (const dept::CodeColumn& each : dept::codeColumns(cn))
                cn.Execute("update " + each.table + " set " + each.column + "=?+substring(" + each.column +
                               ",?,20) where " + each.column + " between ? and ?+'z'",
                           {fresh, rest, code, code});
            cn.Execute(
                "update SM_User_Privileges set D_Priv=replace(D_Priv,?,?),D_Priv4=replace(D_Priv4,?,?)",
                {"," + code, "," + fresh, "," + code, "," + fresh});
            // The quote before the code keeps the replacement to literals that begin with it.
            for (const auto& [table, column] : conditions)
                cn.Execute(QString("update %1 set %2=replace(%2,?,?) where %2 like ?").arg(table, column),
                           {"'" + code, "'" + fresh, "%'" + code + "%"});
        }
        cn.setDefaultDatabase(common::standardDatabase);
        transaction.commit();
        // Only after the commit does the next run look for the unit under its new code.
        code = fresh;
    };
    testing::compare("move a unit with 1,000 departments, 30 users", {ours}, {plain});
}

void openLargeUnit(ado::Connection& cn, const ado::Login& login) {
    addDepartments(cn, "0102", 5000);
    dept::Session session;
    session.open(start::suiteProgram("dept"), {login});
    std::unique_ptr<dept::frmOrgan> window;
    // Also before the query: a new window takes and gives back memory, which is half of the time.
    const auto reopen = [&] {
        window = std::make_unique<dept::frmOrgan>(session);
        window->load();
        window->show();
    };
    // Reads the columns that the window shows, sorted as Structure sorts its nodes.
    const auto plain = [&] {
        cn.Execute(
            QString("select ") + dept::shownColumns +
            " from sr_department where pptr='0102' order by cast(flag as integer),codeid,code,codelevel");
    };
    testing::compare("open a unit with 5,000 departments", {[&] { window->select("0102"); }, reopen},
                     {plain, reopen});
}

}  // namespace

// The runs share one installation, so their order counts: the 5,000 departments are added last and
// do not swell the trees that are copied for the thirty users. The QApplication has to exist
// before the window that the last run opens.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    const testing::UserFolder home;
    const testing::Installation installation(20'000);
    ado::Connection cn;
    installation.open(cn);
    moveDepartment(cn);
    moveLargeUnit(cn);
    openLargeUnit(cn, cn.login());
}
