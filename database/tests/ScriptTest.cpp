#include <gtest/gtest.h>

#include <QTextStream>

#include "database/Accounts.h"
#include "database/Create.h"
#include "database/Script.h"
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

// One file of official amounts serves the databases and the standards file.
TEST(Script, LoadsOfficialWages) {
    const testing::Installation installation;
    const QString official = example("grade-wages.sql").replace("values('27',290,", "values('27',295,");
    ado::Connection cn, file;
    installation.open(cn);
    file.OpenFile(installation.folder() + "/" + database::standardsFile, ado::Connection::ReadWrite);
    EXPECT_EQ(resultOf(cn, official, true), "");
    EXPECT_EQ(resultOf(file, official, true), "");
    EXPECT_EQ(cn.value("select dc01 from tjGwy_zwgz_new where jb='27'").toInt(), 295);
    EXPECT_EQ(cn.value("select [\"01\"] from ZZ_JG_GWY_JBGZ_STANDARDTABLE where jb='27'").toInt(), 295);
    EXPECT_EQ(file.value("select JBGZ from SM_WAGE_JG_GWY_JB_GZBZ where JB='27' and DC='01'").toInt(), 295);
    EXPECT_EQ(file.value("select count(*) from SM_WAGE_JG_GWY_JB_GZBZ").toInt(), 279);
}

// A new user gets in with the password that the script printed, and with the next one after a loss.
TEST(Script, AddsAUser) {
    const testing::Installation installation;
    database::registerAccountProcedures();
    ado::Connection cn;
    installation.open(cn);
    const auto opensWith = [&](const QString& printed) {
        ado::Connection user;
        user.Open({installation.folder(), "Wage", "zhang", printed.section('\n', 1, 1)});
        return user.value("select count(*) from dep_ZHANG where privilege='1'").toInt();
    };
    const QString first = resultOf(cn, example("new-user.sql"), true);
    EXPECT_EQ(opensWith(first), 1);
    const QString next = resultOf(cn, "exec NewPassword 'ZHANG'", true);
    EXPECT_THROW(opensWith(first), ado::Error);
    EXPECT_EQ(opensWith(next), 1);
    resultOf(cn, "exec DropLogin 'ZHNAG'", false);  // a slip must not look as if ZHANG were out
    resultOf(cn, "exec DropLogin 'ZHANG'", true);
    EXPECT_THROW(opensWith(next), ado::Error);
}
