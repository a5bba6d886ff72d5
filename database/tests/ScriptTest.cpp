#include <gtest/gtest.h>

#include <QTextStream>

#include "common/Databases.h"
#include "common/Rights.h"
#include "database/Accounts.h"
#include "database/Create.h"
#include "database/Script.h"
#include "standards/Standards.h"
#include "standards/gzbz.h"
#include "testing/Installation.h"

namespace {

QString resultOf(ado::Connection& cn, const QString& script, bool succeeds) {
    QString out;
    QTextStream stream(&out);
    EXPECT_EQ(database::runScript(cn, script, stream), succeeds);
    return out;
}

QString example(const char* name) {
    QFile file(QString(TEST_FOLDER "/../examples/") + name);
    EXPECT_TRUE(file.open(QFile::ReadOnly)) << name;
    return QString::fromUtf8(file.readAll());
}

}  // namespace

TEST(Script, RunsBatchesAndGoesOnAfterAnError) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const QString out =
        resultOf(cn,
                 "select code,description,addcode from sr_codeitem x,sr_pno where codeid='AX' and code='1'\n"
                 "select null n,1 m\r\nGO\r\n"
                 "delete from sr_codeitem\nselect * from nowhere\ngo\n"
                 "select count(*) c from sr_codeitem where codeid='AX'",
                 false);
    EXPECT_EQ(out.section('\n', 0, 0).left(18), "error 0x80040E14: ");  // addcode stands in no table here
    EXPECT_TRUE(out.endsWith("\nc\n2\n\n")) << out.toStdString();       // the failed batch deleted nothing
    EXPECT_EQ(resultOf(cn, "select null n,1 m select 'x' [a b] where 1=0", true), "n\tm\nNULL\t1\n\na b\n\n");
}

// Programs that know the amounts under other names find the new ones there.
TEST(Script, LoadsOfficialWages) {
    const testing::Installation installation;
    const QString official = example("standards.sql").replace("values('27',290,", "values('27',295,");
    ado::Connection cn;
    installation.open(cn);
    EXPECT_TRUE(resultOf(cn, official, true).endsWith(" 行\n\n"));
    EXPECT_EQ(standards::gzbz(cn).GetJgGwyJbgzStandard("27", "1"), 295);
    const auto standards = standards::Standards::open(cn);
    EXPECT_EQ((*standards)[standards::JgGwyJbGzbz].getStandard({"27", "01"}), "295");
    EXPECT_EQ(standards->grades().lastStep(27), 6);
}

TEST(Script, ChangesTheRulesOfBusinesses) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    // A fault would stop the business for everybody.
    const QString faulty =
        resultOf(cn, "update ST_Formula set Formula='A058.E9999 = 1' where FormulaID=2", false);
    EXPECT_TRUE(faulty.contains("公式“公务员晋升级别”第1行")) << faulty.toStdString();
    // Saved orders stay those of their business when it gets another caption.
    resultOf(cn,
             "insert into GZ_A058A001(B0110,A0100,ID,Status2) values('0101','X',1,'1,1、正常晋升工资,##GZ')\n"
             "update GZ_BusinessItem set BIName='1、每年晋升' where AccountID=100",
             true);
    EXPECT_EQ(cn.value("select Status2 from GZ_A058A001 where A0100='X'"), "1,1、每年晋升,##GZ");
}

TEST(Archive, KeepsTheDatabaseOfAYear) {
    const testing::Installation installation;
    ado::Connection cn, former;
    installation.open(cn);
    const QString name = database::archive(cn, 2026);
    EXPECT_EQ(name, "Wage2026");
    const char *persons = "select count(*) from A001A001", *view = "select count(*) from sr_viewitem";
    const int before = cn.value(persons).toInt(), items = cn.value(view).toInt();
    cn.Execute("delete from A001A001");
    EXPECT_THROW(database::archive(cn, 2026), ado::Error);
    installation.open(former, name, "LI");
    EXPECT_EQ(former.value(persons).toInt(), before);
    EXPECT_EQ(former.value(view).toInt(), items);
    EXPECT_NO_THROW(common::requireDatabase(former, name, common::Role::Standard));
}

// A new user gets in with the password that the script printed, and with the next one after a loss.
TEST(Script, AddsAUser) {
    const testing::Installation installation;
    database::registerAccountProcedures();
    ado::Connection cn;
    installation.open(cn);
    const auto opensWith = [&](const QString& printed) {
        ado::Connection user;
        user.Open({installation.server(), "Wage", "zhang", printed.section('\n', 1, 1)});
        return user.value("select count(*) from dep_ZHANG where privilege='1'").toInt();
    };
    const auto rights = [&] { return common::Rights::read(cn, "ZHANG"); };
    const int everywhere = cn.value("select count(*) from sr_department").toInt();
    const QString first = resultOf(cn, example("new-user.sql"), true);
    EXPECT_EQ(opensWith(first), everywhere);
    EXPECT_TRUE(rights().OperPriv.has("FUNC_SALY"));
    const QString who = "select count(*) from GZ_BusinessItem where UserNameList like '%,ZHANG,%'";
    EXPECT_GT(cn.value(who).toInt(), 0);
    resultOf(cn, "exec SetRights 'ZHANG','张华','0102','管理','A003'", true);
    for (const char* function : {"FUNC_APPROVE_A003", "FUNC_APPROVE_A023", "SYST_REPT"})
        EXPECT_TRUE(rights().OperPriv.has(function)) << function;
    // The next run replaces what he had. His password stays, and whom he may see.
    cn.Execute("update SM_User_Privileges set CONDITION_PRIV='A0107=''1''' where UserName='ZHANG'");
    resultOf(cn, "exec SetRights 'ZHANG','张华','0102','查看','A002'", true);
    EXPECT_EQ(opensWith(first), 5);
    EXPECT_EQ(cn.value(who), 0);
    EXPECT_TRUE(rights().OperPriv.has("FUNC_UNITCARD"));
    EXPECT_FALSE(rights().OperPriv.has("FUNC_WORK_EDIT"));
    EXPECT_EQ(
        cn.value("select count(distinct A0107) from A001A002 where " + rights().clause({"A001", "A002"})), 1);
    EXPECT_EQ(cn.value("select distinct B0110 from A001A002 where " + rights().clause({"A001", "A002"})),
              "0102");
    for (const char* slip : {"'ZHANG','张华','0109','查看','A002'", "'ZHNAG','张华','','查看','A002'",
                             "'ZHANG','张华','','查看','A002,工人'"})
        resultOf(cn, QString("exec SetRights ") + slip, false);
    const QString next = resultOf(cn, "exec NewPassword 'ZHANG'", true);
    EXPECT_THROW(opensWith(first), ado::Error);
    EXPECT_EQ(opensWith(next), 5);
    resultOf(cn, "exec DropLogin 'ZHNAG'", false);  // a slip must not look as if ZHANG were out
    resultOf(cn, "exec DropLogin 'ZHANG'", true);
    EXPECT_THROW(opensWith(next), ado::Error);
}
