#include <gtest/gtest.h>

#include "common/Procedures.h"
#include "platform/desktop/Messages.h"
#include "postmove/clsBusiness.h"
#include "testing/Installation.h"

using postmove::clsBusiness;

namespace {

// One person of unit 01, from the rows of the wage sets to those that a transfer writes. Amounts are those of the
// sample standards; every history was worked out by hand.
class Transfer : public testing::Test {
  protected:
    static void SetUpTestSuite() { common::registerProcedures(); }

    void SetUp() override {
        qputenv("SUITE_HOME", home.path().toUtf8());
        installation.open(cn);
        library.setAppPath(installation.folder());
        library.setCn(&cn);
        library.doConnectToMDB();
        library.doConnectToSQL();
    }
    void TearDown() override { ado::setServerTime({}); }

    // Columns and values of the main record: "A0141='1996-08-01',G0144='04'"
    void person(const QString& category, const QString& columns) {
        cn.Execute("insert into A001" + category + "(B0110,A0100,ID) values('01','P',100)");
        cn.Execute("update A001" + category + " set " + columns + " where A0100='P'");
    }
    // Rows of a sub-set, with rising IDs
    void rows(const QString& table, const QString& columns, const QStringList& values) {
        for (int i = 0; i < values.size(); ++i)
            cn.Execute("insert into " + table + "(B0110,A0100,ID," + columns + ") values('01','P',?," + values[i] + ")", {100 * (i + 1)});
    }
    void assessments(const QString& category, int first, const QStringList& results) {
        QStringList values;
        for (const QString& result : results) values << QString("'%1-12-01','%2'").arg(first++).arg(result);
        rows("A025" + category, "A2510,A2520", values);
    }

    // The transfer up to a year, as programs run it, and what it wrote: a line for each state with the start of the
    // wage, reason, person kind and the given columns.
    QString transferred(bool (clsBusiness::*method)(const QString&, const QString&, const QString&), const QString& category, int year,
                        const QString& columns) {
        ado::setServerTime(QDateTime(QDate(year, 12, 31), QTime(12, 0)));
        const QString import = category == "A001" ? "GT_JG_DataImport" : category == "A021" ? "GT_JGGR_DataImport" : "GT_SY_DataImport";
        cn.Execute(import + " ' and b0110+a0100 in(''01P'')'");
        EXPECT_FALSE((library.*method)("01", "P", category));
        return text("select a.QXSJ,a.GZBDYY,a.RYLB," + columns + " from GT_A055" + category + " a,GT_A058" + category +
                    " w where a.A0100='P' and w.A0100=a.A0100 and w.ID=a.ID order by a.ID");
    }
    QString text(const QString& query) {
        QString out = "\n";
        const ado::Recordset found = cn.Execute(query);
        for (const ado::Row row : found) {
            QStringList line;
            for (size_t i = 0; i < found.columns().size(); ++i) line << (row.isNull(int(i)) ? "-" : row.text(int(i)));
            out += line.join(' ') + "\n";
        }
        return out;
    }

    QTemporaryDir home;
    testing::Installation installation;
    ado::Connection cn;
    clsBusiness library;
    desktop::Messages messages;
};

// 2007 no grade by the reform table. 2008: two competent years. A failing 2008 delays the next step to 2011. The new
// post of May 2009 lifts the grade by two, so years for the next one count from 2010 on: 2015.
TEST_F(Transfer, civilServantWithNewPostFailedYearAndPlacement) {
    person("A001", "A0141='1996-08-01',G0144='04',C0117='211',C0108=11,C0101=7,E0106='26',E0104='03'");
    rows("A007A001", "A0707,A0724,E0705", {"'2000-05-01','11','3'", "'2009-05-01','10','3'"});
    cn.Execute("update A007A001 set Status='1000000000' where A0100='P' and ID=200");
    assessments("A001", 2006, {"12", "12", "13", "12", "11", "12", "12", "12", "12"});
    rows("A028A001", "A2805,A2815,A2820", {"'11','2013-03-10','11'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2015, "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ,a.JBJSSJ,a.DCJSSJ,a.STATUS"), R"(
2008-01-01 05 11 26 04 380 401 - - 0000000000
2009-06-01 11 11 24 02 410 416 2009 - 0000000000
2011-01-01 05 11 24 03 410 446 - - 0000000000
2013-01-01 05 11 24 04 410 476 - - 0000000000
2013-04-10 03 11 23 03 410 488 - - 0000000000
2015-01-01 02 11 22 02 410 498 2015 - 0000000000
2015-01-01 05 11 22 03 410 535 - 2015 1000000000
)");
    EXPECT_EQ(text("select ID,C0717 from A007A001 where A0100='P'"), "\n100 -\n200 1\n");
}

// Confirmed by education after a year, lifted by a master's degree in 2011, and one grade more after four years.
TEST_F(Transfer, civilServantOnProbationWithNewEducation) {
    person("A001", "A0141='2008-08-01',G0144='04'");
    rows("A007A001", "A0707,A0724,E0705", {"'2014-03-01','10','3'", "null,null,null"});
    assessments("A001", 2008, {"15", "12", "12", "12", "12"});
    rows("A004A001", "A0405,A0430", {"'04','2006-06-30'", "'01','2011-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2013, "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ,w.SYQGZ"), R"(
2008-09-01 43 15 - - - - 685
2009-09-01 14 11 25 02 380 380 -
2011-01-01 05 11 25 03 380 408 -
2011-08-01 18 11 24 03 410 446 -
2012-01-01 07 11 23 02 410 455 -
2013-01-01 05 11 23 03 410 488 -
)");
    // The post on confirmation stands before the one that the user entered; the empty record is gone.
    EXPECT_EQ(text("select ID,Status,A0707,A0724,E0705,C0716,C0717,Status2 from A007A001 where A0100='P' order by ID"), R"(
50 0000000000 2009-08-01 11 3 211 - INTAKE_ADD_RECORD
100 1000000000 2014-03-01 10 3 210 - -
)");
}

}  // namespace
