#include <gtest/gtest.h>

#include <QTextStream>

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
    QFile example(TEST_FOLDER "/../examples/grade-wages.sql");
    ASSERT_TRUE(example.open(QFile::ReadOnly));
    const QString official =
        QString::fromUtf8(example.readAll()).replace("values('27',290,", "values('27',295,");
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
