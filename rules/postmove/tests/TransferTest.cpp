#include <gtest/gtest.h>

#include <optional>

#include "common/Procedures.h"
#include "files/Profile.h"
#include "postmove/HistoryWriter.h"
#include "postmove/TransferTables.h"
#include "postmove/clsBusiness.h"
#include "testing/FullDisk.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using postmove::clsBusiness;

namespace {

// One person of unit 01, from the rows of the wage sets to those that a transfer writes. Amounts are those of
// the sample standards; every history was worked out by hand.
class Transfer : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        common::registerProcedures();
        postmove::registerProcedures();
    }

    void SetUp() override {
        installation.open(cn);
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
            cn.Execute("insert into " + table + "(B0110,A0100,ID," + columns + ") values('01','P',?," +
                           values[i] + ")",
                       {100 * (i + 1)});
    }
    void assessments(const QString& category, int first, const QStringList& results) {
        QStringList values;
        for (const QString& result : results) values << QString("'%1-12-01','%2'").arg(first++).arg(result);
        rows("A025" + category, "A2510,A2520", values);
    }

    // The transfer up to a year, as programs run it, and what it wrote: a line for each state with the start
    // of the wage, reason, person kind and the given columns.
    std::string transferred(bool (clsBusiness::*method)(const QString&, const QString&, const QString&),
                            const QString& category, int year, const QString& columns) {
        ado::setServerTime(QDateTime(QDate(year, 12, 31), QTime(12, 0)));
        const QString import = category == "A001"   ? "GT_JG_DataImport"
                               : category == "A021" ? "GT_JGGR_DataImport"
                                                    : "GT_SY_DataImport";
        cn.Execute(import + " ' and b0110+a0100 in(''01P'')'");
        EXPECT_FALSE((library.*method)("01", "P", category));
        return text("select a.QXSJ,a.GZBDYY,a.RYLB," + columns + " from GT_A055" + category + " a,GT_A058" +
                    category + " w where a.A0100='P' and w.A0100=a.A0100 and w.ID=a.ID order by a.ID");
    }
    // Changes the standards file, as the administrator of a region would.
    void changeStandards(const QString& sql) {
        ado::Connection file;
        file.OpenFile(cn.file("salary_standardtable.mdb"), ado::Connection::ReadWrite);
        file.Execute(sql);
        file.Close();
        library.doConnectToMDB();
    }
    std::string text(const QString& query) {
        QString out = "\n";
        const ado::Recordset found = cn.Execute(query);
        for (const ado::Row row : found) {
            QStringList line;
            for (size_t i = 0; i < found.columns().size(); ++i)
                line << (row.text(int(i)).isEmpty() ? "-" : row.text(int(i)));
            out += line.join(' ') + "\n";
        }
        return out.toStdString();
    }

    testing::UserFolder home;
    testing::Installation installation;
    ado::Connection cn;
    clsBusiness library;
};

// 2007 no grade by the reform table. 2008: two competent years. A failing 2008 delays the next step to 2011.
// The new post of May 2009 lifts the grade by two, so years for the next one count from 2009 on: 2014.
TEST_F(Transfer, civilServantWithNewPostFailedYearAndPlacement) {
    person("A001", "A0141='1996-08-01',G0144='04',C0117='211',C0108=11,C0101=7,E0106='26',E0104='03'");
    rows("A007A001", "A0707,A0724,E0705", {"'2000-05-01','11','3'", "'2009-05-01','10','3'"});
    cn.Execute("update A007A001 set Status='1000000000' where A0100='P' and ID=200");
    assessments("A001", 2006, {"12", "12", "13", "12", "11", "12", "12", "12", "12"});
    rows("A028A001", "A2805,A2815,A2820", {"'11','2013-03-10','11'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2015,
                          "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ,a.JBJSSJ,a.DCJSSJ,a.STATUS"),
              R"(
2008-01-01 05 11 26 04 380 401 - - 0000000000
2009-06-01 11 11 24 02 410 416 2009 - 0000000000
2011-01-01 05 11 24 03 410 446 - - 0000000000
2013-01-01 05 11 24 04 410 476 - - 0000000000
2013-04-01 03 11 23 03 410 488 - - 0000000000
2014-01-01 02 11 22 02 410 498 2014 - 0000000000
2015-01-01 05 11 22 03 410 535 - 2015 1000000000
)");
    EXPECT_EQ(text("select ID,C0717 from A007A001 where A0100='P' order by ID"), "\n100 -\n200 1\n");
}

// Hired as a bachelor, confirmed as one after a year and lifted by the master's degree of 2011. Hired after
// the reform, the person has no reform years, so nothing rises after four years: 2012 brings none, 2013 the
// step for 2011 and 2012.
TEST_F(Transfer, civilServantOnProbationWithNewEducation) {
    person("A001", "A0141='2008-08-01',G0144='01'");
    rows("A007A001", "A0707,A0724,E0705,C0716",
         {"'2014-03-01','10','3',null", "null,null,null,null", "null,null,'1','299'"});
    assessments("A001", 2008, {"15", "12", "12", "12", "12"});
    rows("A004A001", "A0405,A0430", {"'04','2006-06-30'", "'01','2011-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2013,
                          "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ,w.SYQGZ"),
              R"(
2008-09-01 43 15 - - - - 685
2009-09-01 14 11 25 02 380 380 -
2011-01-01 05 11 25 03 380 408 -
2011-08-01 18 11 24 03 410 446 -
2013-01-01 05 11 24 04 410 476 -
)");
    // The post on confirmation stands before the one that the user entered. The empty record is gone, the one
    // with a leading mark stays as it is.
    EXPECT_EQ(text("select ID,Status,A0707,A0724,E0705,C0716,C0717,Status2 from A007A001 where A0100='P' "
                   "order by ID"),
              R"(
50 0000000000 2009-08-01 11 3 211 - INTAKE_ADD_RECORD
100 0000000000 2014-03-01 10 3 210 - -
300 1000000000 - - 1 299 - -
)");
}

// A master is worth post 10 by the standards, but was made a clerk on confirmation: he keeps the grade of his
// education, with the wage of the post that he held. Who starts in the middle of a month is paid from the
// next one on, as whoever starts on its first day.
TEST_F(Transfer, civilServantConfirmedInALowerPostThanTheStandardOne) {
    person("A001", "A0141='2014-08-15',G0144='01'");
    rows("A007A001", "A0707,A0724,E0705", {"'2015-08-01','11','3'", "'2021-05-10','10','3'"});
    assessments("A001", 2014, {"15", "12", "12", "12", "12", "12", "12", "12"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2021,
                          "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ,w.SYQGZ"),
              R"(
2014-09-01 43 1B - - - - 770
2015-09-01 14 11 24 03 380 446 -
2017-01-01 05 11 24 04 380 476 -
2019-01-01 05 11 24 05 380 506 -
2020-01-01 02 11 23 04 380 521 -
2021-01-01 05 11 23 05 380 554 -
2021-06-01 11 11 22 04 410 572 -
)");
}

// Post 10 held for 8 years in 2007 is worth grade 22 (24 less 8/4), one better than the 23 of the reform. The
// failed 2006 withholds the rise of 2007, so it comes a year later. The reminder's own rows stay.
TEST_F(Transfer, civilServantWithAWithheldRise) {
    person("A001", "A0141='1996-08-01',G0144='05',C0117='210',C0108=11,C0101=7,E0106='23',E0104='03'");
    assessments("A001", 2006, {"13", "12"});
    rows("A011A001", "C1104,C1109,Status", {"2010,'1','0000000000'", "2012,'2','1000000000'"});
    const QString reminder = "select ID,Status,C1104,C1105,C1109 from A011A001 where A0100='P' order by ID";
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2008, "w.GZJB,w.GZDC,w.JBGZ"), R"(
2008-01-01 07 11 22 02 498
)");
    EXPECT_EQ(text(reminder), R"(
50 0000000000 2007 1 -
100 0000000000 2010 - 1
200 1000000000 2012 - 2
)");

    cn.Execute("update A025A001 set A2520='12' where A0100='P'");
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2008, "w.GZJB,w.GZDC,w.JBGZ"), R"(
2007-01-01 07 11 22 02 498
2008-01-01 05 11 22 03 535
)");
    EXPECT_EQ(text(reminder), "\n100 0000000000 2010 - 1\n200 1000000000 2012 - 2\n");
}

// Each second record was typed in last and has an earlier date, so it is the one that brings the rise; the
// other repeats it. Of the two results for 2010 the one typed in last holds: two competent years are never
// reached.
TEST_F(Transfer, recordsCountFromTheirDates) {
    // Post 10 begins at grade 24: 374 in 26/03, 380 in 25/02, 386 in 24/01.
    person("A001", "A0141='1996-08-01',G0144='05',C0117='211',C0108=11,C0101=7,E0106='26',E0104='03'");
    rows("A007A001", "A0707,A0724,E0705",
         {"'2000-05-01','11','3'", "'2014-03-01','10','3'", "'2009-05-01','10','3'"});
    rows("A025A001", "A2510,A2520", {"'2010-06-01','12'", "'2011-12-01','12'", "'2010-01-01','13'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2015, "w.GZJB,w.GZDC,w.JBGZ"),
              "\n2009-06-01 11 11 24 01 386\n");

    // 552 in grade 15; 578 is the next in grade 14.
    person("A021", "A0141='1990-02-01',G0144='07',G0114='0204',E0108='03',C0108=17");
    rows("A013A021", "A1305,C1301", {"'2','2012-06-01'", "'2','2008-06-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgJsGrBusiness, "A021", 2015, "w.GRGZDC,w.GWGZ"),
              "\n2008-07-01 16 13 02 578\n");

    // A bachelor is worth scale 4.
    person("A002", "A0141='1996-04-01',G0144='04',C0149='0205',C0184='316',C0172='02'");
    rows("A004A002", "A0405,A0430", {"'04','2012-07-01'", "'04','2009-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyPtgrBusiness, "A002", 2015, "w.XJ,w.XJGZ"),
              "\n2009-08-01 18 24 04 101\n");
}

// A degree that changes nothing delays no step: competent in 2008 and 2009, the person rises in 2010.
TEST_F(Transfer, civilServantWithADegreeThatBringsNothing) {
    person("A001", "A0141='1996-08-01',G0144='05',C0117='210',C0108=11,C0101=7,E0106='23',E0104='03'");
    assessments("A001", 2006, {"12", "12", "12", "12"});
    rows("A028A001", "A2805,A2815,A2825", {"'11','2008-05-20','12'"});
    rows("A004A001", "A0405,A0430", {"'04','2009-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2010, "w.GZJB,w.GZDC,w.JBGZ"), R"(
2007-01-01 07 11 22 02 498
2008-01-01 05 11 22 03 535
2008-06-01 03 11 22 05 609
2009-08-01 18 11 22 05 609
2010-01-01 05 11 22 06 646
)");
}

// Nothing is above the highest grade and its last step, so later years bring nothing.
TEST_F(Transfer, civilServantAtTheHighestGrade) {
    person("A001", "A0141='1970-08-01',G0144='04',C0117='101',C0108=37,C0101=9,E0106='01',E0104='05'");
    assessments("A001", 2006, {"12", "12", "12", "12", "12"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2011, "w.GZJB,w.GZDC,w.JBGZ"), R"(
2008-01-01 05 11 01 06 3820
)");
}

// Half a year on probation and an apprenticeship, then grade 15. Two competent years make a step; the failing
// 2012 and the placement below the standard hold the later ones up.
TEST_F(Transfer, organTechnicalWorker) {
    person("A021", "A0141='2007-03-01',G0144='07'");
    rows("A013A021", "A1305,C1301", {"'2','2011-12-01'"});
    assessments("A021", 2007, {"25", "12", "12", "12", "12", "13", "12", "12"});
    rows("A028A021", "A2805,A2815,A2825", {"'12','2013-04-15','11'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgJsGrBusiness, "A021", 2015,
                          "w.JSDJGZ,w.GRGZDC,w.GWGZ,w.SYQGZ,a.DCJSSJ"),
              R"(
2007-04-01 43 16 0 - - 450 -
2007-10-01 43 17 0 - - 590 -
2008-10-01 14 13 125 01 500 - -
2010-01-01 05 13 125 02 526 - 2010
2012-01-01 16 13 155 01 550 - -
2012-01-01 05 13 155 02 578 - 2012
2013-05-01 04 13 155 01 550 - -
2015-01-01 05 13 155 02 578 - 2015
)");
    EXPECT_EQ(text("select ID,Status,C1301,A1305,C1302,Status2 from A013A021 where A0100='P' order by ID"),
              R"(
50 0000000000 2008-09-01 1 - INTAKE_ADD_RECORD
100 1000000000 2011-12-01 2 2 -
)");
}

// What a new education is worth is a position of its own: 552 in 15/03, 380 in 25/02 with post 11. Somebody
// in a higher technical grade gets the next better step there, not the third one; somebody in a higher post
// keeps it.
TEST_F(Transfer, higherGradesAndPostsGainByANewEducation) {
    person("A021", "A0141='1990-02-01',G0144='07',G0114='0203',E0108='01',C0108=17");
    rows("A004A021", "A0405,A0430", {"'04','2009-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgJsGrBusiness, "A021", 2009, "w.JSDJGZ,w.GRGZDC,w.GWGZ"),
              "\n2009-08-01 18 13 155 02 578\n");

    person("A001", "A0141='1996-08-01',G0144='07',C0117='210',E0106='25',E0104='01'");
    rows("A004A001", "A0405,A0430", {"'04','2009-07-01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2009, "w.GZJB,w.GZDC,w.ZWGZ,w.JBGZ"),
              "\n2009-08-01 18 11 25 02 410 380\n");
}

// Here the second step of grade 15 pays 505. The new grade of 2007 pays 26 more than the third one: more than
// the 5 between the first two steps, but less than the 47 of the worker's own, so 2006 still counts for the
// rise of 2008.
TEST_F(Transfer, organWorkerWhoseNewGradeGainsLessThanHisOwnStep) {
    changeStandards("update SM_WAGE_JG_JSGR_GW_GZBZ set GWGZ=505 where JSDJ='15' and DC='02'");
    person("A021", "A0141='1990-02-01',G0144='07',G0114='0204',E0108='03',C0108=17");
    rows("A013A021", "A1305,C1301", {"'2','2007-05-01'"});
    assessments("A021", 2006, {"12", "12"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgJsGrBusiness, "A021", 2008, "w.GRGZDC,w.GWGZ"), R"(
2007-06-01 16 13 02 578
2008-01-01 05 13 03 606
)");
}

// A region may pay more steps than the national 9 of grade 22 and 19 of ordinary workers.
TEST_F(Transfer, stepsEndWhereTheLoadedWagesEnd) {
    changeStandards("insert into SM_WAGE_JG_GWY_JB_GZBZ(JB,DC,JBGZ) values('22','10',794)");
    changeStandards("insert into SM_WAGE_JG_PTGR_GW_GZBZ(DC,GWGZ) values('20',946)");
    for (const char* category : {"A001", "A021"}) assessments(category, 2006, {"12", "12", "12", "12"});
    person("A001", "A0141='1990-08-01',G0144='05',C0117='210',E0106='22',E0104='09'");
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2010, "w.GZDC,w.JBGZ"),
              "\n2008-01-01 05 11 10 794\n");
    person("A021", "A0141='1990-02-01',G0144='11',G0114='0205',E0108='19'");
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgPtGrBusiness, "A021", 2010, "w.GRGZDC,w.GWGZ"),
              "\n2008-01-01 05 14 20 946\n");
}

// An ordinary worker who gets a technical grade: 708 is the first step there above his 682.
TEST_F(Transfer, organOrdinaryWorker) {
    person("A021", "A0141='1995-02-01',G0144='11',G0114='0205',E0108='05',C0108=12");
    rows("A013A021", "A1305,C1301", {"'6','1996-08-01'", "'1','2010-05-01'"});
    assessments("A021", 2006, {"12", "12", "12", "12"});
    rows("A028A021", "A2805,A2815,A2825", {"'11','2009-06-01','12'", "'11','2010-09-01','12'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgPtGrBusiness, "A021", 2010, "w.JSDJGZ,w.GRGZDC,w.GWGZ"),
              R"(
2008-01-01 05 14 0 06 610
2009-07-01 03 14 0 08 658
2010-01-01 05 14 0 09 682
2010-06-01 16 13 125 09 708
2010-10-01 03 13 125 11 760
)");
}

// Whoever records the post of a confirmation, on its day or a month later, adds no change of post.
TEST_F(Transfer, thePostOfAConfirmationIsNoChange) {
    const struct {
        const char *category, *education;
        bool (clsBusiness::*method)(const QString&, const QString&, const QString&);
        QString set, columns, post;
        QStringList dates;
    } cases[]{
        {"A001",
         "04",
         &clsBusiness::doTransferJgGwyBusiness,
         "A007A001",
         "A0707,A0724,E0705",
         "'11','3'",
         {"2015-08-15", "2015-09-01"}},
        {"A002",
         "04",
         &clsBusiness::doTransferSyXzglBusiness,
         "A030A002",
         "C3002,C3008",
         "'109'",
         {"2015-08-15", "2015-09-01"}},
        {"A002",
         "04",
         &clsBusiness::doTransferSyZyjsBusiness,
         "A030A002",
         "C3002,C3008",
         "'212'",
         {"2015-08-15", "2015-09-01"}},
        {"A002",
         "07",
         &clsBusiness::doTransferSyJsgrBusiness,
         "A030A002",
         "C3002,C3008",
         "'305'",
         {"2016-02-15", "2016-03-01"}},
        {"A021",
         "07",
         &clsBusiness::doTransferJgJsGrBusiness,
         "A013A021",
         "C1301,A1305",
         "'1'",
         {"2016-02-15", "2016-03-01"}},
    };
    for (const auto& [category, education, method, set, columns, post, dates] : cases)
        for (const QString& date : dates) {
            for (const QString& table : {"A001" + QString(category), set})
                cn.Execute("delete from " + table + " where A0100='P'");
            person(category, QString("A0141='2014-08-15',G0144='%1'").arg(education));
            rows(set, columns, {"'" + date + "'," + post});
            transferred(method, category, 2016, "a.ID");
            EXPECT_EQ(
                text("select GZBDYY from GT_A055" + QString(category) + " where A0100='P' and GZBDYY<>'43'"),
                "\n14\n")
                << post.toStdString() << " " << date.toStdString();
        }
}

// A scale for each competent year. The new post of 2010 lifts the scale to its lowest one, so 2011 brings
// none.
TEST_F(Transfer, managementStaff) {
    person("A002", "A0141='1993-08-01',G0144='04',C0146='0308',C0176='119',C0172='16'");
    rows("A030A002", "C3002,C3008", {"'2000-01-01','109'", "'2010-06-01','105'"});
    cn.Execute("update A030A002 set Status='1000000000' where A0100='P' and ID=200");
    assessments("A002", 2006, {"22", "23", "22", "21", "22", "22", "22"});
    rows("A028A002", "A2805,A2815,A2830", {"'11','2012-09-20','12'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyXzglBusiness, "A002", 2013,
                          "w.GLRYGWDJ,w.GWGZ,w.XJ,w.XJGZ,a.XJJSSJ"),
              R"(
2007-01-01 02 21 19 590 17 341 -
2009-01-01 02 21 19 590 18 365 -
2010-01-01 02 21 19 590 19 391 -
2010-07-01 19 21 15 1045 21 443 2011
2012-01-01 02 21 15 1045 22 471 -
2012-10-01 03 21 15 1045 24 527 -
2013-01-01 02 21 15 1045 25 555 -
)");
    EXPECT_EQ(text("select ID,C3009 from A030A002 where A0100='P' order by ID"), "\n100 -\n200 1\n");
}

// Post 12 ends at grade 19: five competent years bring none above. 20/11, the last step, pays 1001. Grade 19
// pays 1043 in step 10; the 42 more are less than a step, so the two years that brought no step in 2008 give
// it now.
TEST_F(Transfer, civilServantAtTheEndsOfGradeAndPost) {
    person("A001", "A0141='1970-08-01',G0144='11',C0117='212',C0108=37,C0101=37,E0106='20',E0104='11'");
    assessments("A001", 2006, QStringList(11, "12"));
    EXPECT_EQ(transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2017, "w.GZJB,w.GZDC,w.JBGZ"), R"(
2011-01-01 02 11 19 10 1043
2011-01-01 05 11 19 11 1092
2013-01-01 05 11 19 12 1141
)");
}

// What happens in December is paid from January on, and counts from its own year. Post 108 begins below scale
// 16, post 105 at scale 21: that has the rise of 2012 in it.
TEST_F(Transfer, YearsCountFromWhatHappenedAndNotFromTheFirstPay) {
    const auto orders = [&](const QString& category) {
        cn.Execute("GT_WageAndWageChange_BackFill '" + category + "','and a.b0110+a.a0100 in(''01P'')'");
        return text("select A5545,A5515,E5504,E5507,E5511 from A055" + category +
                    " where A0100='P' and A5545>='2011-01-01' order by ID");
    };
    person("A002", "A0141='1993-08-01',G0144='04',C0146='0308',C0176='119',C0172='12'");
    rows("A030A002", "C3002,C3008", {"'2000-01-01','109'", "'2010-12-10','108'", "'2011-12-10','105'"});
    assessments("A002", 2006, QStringList(7, "22"));
    transferred(&clsBusiness::doTransferSyXzglBusiness, "A002", 2013, "w.XJ");
    EXPECT_EQ(orders("A002"), R"(
2011-01-01 19 - 2010 -
2011-01-01 02 - 2011 -
2012-01-01 19 - 2012 16
2013-01-01 02 - 2013 -
)");

    person("A001", "A0141='2011-12-10',G0144='04'");
    assessments("A001", 2012, QStringList(4, "12"));
    transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2016, "w.GZJB");
    EXPECT_EQ(orders("A001"), R"(
2012-01-01 43 2006 2006 -
2013-01-01 14 2012 2012 -
2014-01-01 05 2012 2014 -
2016-01-01 05 2012 2016 -
)");
}

// Placements reach scale 60 at most, but lower nobody who is above it already.
TEST_F(Transfer, placementsAtTheHighestScales) {
    person("A002", "A0141='1980-08-01',G0144='04',C0146='0304',C0176='115',C0172='58'");
    assessments("A002", 2006, {"24", "22"});
    rows("A028A002", "A2805,A2815,A2830",
         {"'11','2007-03-01','13'", "'11','2008-03-01','12'", "'12','2008-05-01','11'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyXzglBusiness, "A002", 2008, "w.XJ"), R"(
2007-04-01 03 21 60
2008-01-01 02 21 61
2008-04-01 03 21 61
2008-06-01 04 21 60
)");
}

// A teacher with a master's degree, whose diploma came after the hiring: everything is a tenth higher.
TEST_F(Transfer, professionalStaff) {
    person("A002", "A0141='2009-07-01',G0144='01',C9539='100'");
    rows("A004A002", "A0405,A0430", {"'01','2009-09-10'"});
    rows("A030A002", "C3002,C3008", {"'2013-11-01','207'"});
    assessments("A002", 2009, {"25", "22", "22", "24", "22"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyZyjsBusiness, "A002", 2014,
                          "w.ZYJSRYGWDJ,w.GWGZ,w.XJ,w.XJGZ,w.SYQGZ,a.XJJSSJ"),
              R"(
2009-08-01 43 2F - - - - 847 -
2010-08-01 14 22 22 649 11 237 - -
2011-01-01 02 22 22 649 12 257 - -
2012-01-01 02 22 22 649 13 279 - -
2013-12-01 19 22 17 1023 16 349 - 2014
)");
    EXPECT_EQ(
        text("select ID,Status,C3002,C3008,C3001,C3009,Status2 from A030A002 where A0100='P' order by ID"),
        R"(
50 0000000000 2010-07-01 212 204 - INTAKE_ADD_RECORD
100 1000000000 2013-11-01 207 - 1 -
)");
}

// Three per cent: post 590, scale 767 (790.01 goes up), 540 and 217 of a worker, 450 and 590 of an
// apprentice. Field staff have a post wage of their own, which stays.
TEST_F(Transfer, theOwnRateRaisesAllStaffOfInstitutions) {
    const struct {
        bool (clsBusiness::*method)(const QString&, const QString&, const QString&);
        const char *columns, *wages;
    } cases[]{
        {&clsBusiness::doTransferSyXzglBusiness,
         "A0141='1993-08-01',G0144='04',C0146='0308',C0176='119',C0172='31'",
         "\n2007-01-01 02 21 608 791 -\n"},
        {&clsBusiness::doTransferSyPtgrBusiness,
         "A0141='1996-04-01',G0144='11',C0149='0205',C0184='316',C0172='12'",
         "\n2007-01-01 02 24 557 224 -\n"},
        {&clsBusiness::doTransferSyJsgrBusiness, "A0141='2007-01-10',G0144='07'",
         "\n2007-02-01 43 29 0 - 464\n2007-08-01 43 27 0 - 608\n"},
        {&clsBusiness::doTransferSyZyjsBusiness,
         "A0141='1993-08-01',G0144='04',C0147='0103',C0180='120',C0172='31',A8100='15'",
         "\n2007-01-01 02 22 880 791 -\n"},
    };
    assessments("A002", 2006, {"22"});
    for (const auto& [method, columns, wages] : cases) {
        cn.Execute("delete from A001A002 where A0100='P'");
        person("A002", QString(columns) + ",C9539='30'");
        EXPECT_EQ(transferred(method, "A002", 2007, "w.GWGZ,w.XJGZ,w.SYQGZ"), wages);
    }
}

// Confirmed after probation and apprenticeship; a degree lifts the scale in 2010.
TEST_F(Transfer, institutionTechnicalWorker) {
    person("A002", "A0141='2007-01-10',G0144='07'");
    assessments("A002", 2007, {"25", "22", "22", "22"});
    rows("A004A002", "A0405,A0430", {"'07','2005-06-30'", "'04','2010-06-30'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyJsgrBusiness, "A002", 2011,
                          "w.GRGWDJ,w.GWGZ,w.XJ,w.XJGZ,w.SYQGZ"),
              R"(
2007-02-01 43 29 - 0 - - 450
2007-08-01 43 27 - 0 - - 590
2008-08-01 14 23 15 545 03 90 -
2009-01-01 02 23 15 545 04 101 -
2010-01-01 02 23 15 545 05 112 -
2010-07-01 18 23 15 545 07 136 -
2011-01-01 02 23 15 545 08 148 -
)");
    EXPECT_EQ(text("select ID,Status,C3002,C3008,Status2 from A030A002 where A0100='P'"),
              "\n100 1000000000 2008-07-10 305 INTAKE_ADD_RECORD\n");
}

TEST_F(Transfer, institutionOrdinaryWorker) {
    person("A002", "A0141='1996-04-01',G0144='11',C0149='0205',C0184='316',C0172='12'");
    assessments("A002", 2006, {"22", "22", "24"});
    rows("A028A002", "A2805,A2815,A2830", {"'12','2008-03-05','12'"});
    EXPECT_EQ(
        transferred(&clsBusiness::doTransferSyPtgrBusiness, "A002", 2009, "w.GRGWDJ,w.GWGZ,w.XJ,w.XJGZ"), R"(
2007-01-01 02 24 16 540 13 217
2008-01-01 02 24 16 540 14 232
2008-04-01 04 24 16 540 12 202
)");
}

// A first championship counts from the next month, other results from the next year, each only when it pays
// more.
TEST_F(Transfer, athlete) {
    person("A002", "A0141='2004-07-01',A8100='18',E0104='05',A3102=735,A3103=1120");
    assessments("A002", 2006, {"22", "24", "22", "22", "24"});
    rows("A021A002", "C2107,C2111,C2112,C2115,C2116",
         {"'2008-08-15','103','101','1',null", "'2009-03-10',null,null,null,'12'",
          "'2010-05-01','101','103',null,null", "'2010-06-01','104','101',null,null"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferYDYBusiness, "A002", 2010, "w.JCJTDC,w.JCJT,w.CJJT"), R"(
2007-01-01 26 51 06 755 1120
2008-09-01 25 51 06 755 1350
2009-01-01 26 51 07 775 1350
2009-04-01 03 51 09 825 1350
2010-01-01 26 51 10 850 1350
2011-01-01 25 51 10 850 1440
)");
    cn.Execute("GT_WageAndWageChange_BackFill 'A002','and a.b0110+a.a0100 in(''01P'')'");
    EXPECT_EQ(text("select E5845,I5817,I5818,I5819 from A058A002 where A0100='P' and left(Status,1)='1'"),
              "\n2011-01-01 10 850 1440\n");
}

// The second title on one level adds the lead over second place to the best allowance.
TEST_F(Transfer, athleteWithRepeatedChampionship) {
    person("A002", "A0141='2004-07-01',A8100='1B',E0104='05',A3102=735,A3103=1120");
    rows("A021A002", "C2107,C2111,C2112,C2113,C2115",
         {"'2007-05-01','101','103',null,null", "'2009-08-01','107','101','01','2'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferYDYBusiness, "A002", 2009, "w.CJJT"), R"(
2008-01-01 25 51 1440
2010-01-01 25 51 1560
)");
}

// Unless the rank counts unchanged, it counts one place lower: 700 instead of 990.
TEST_F(Transfer, athleteOnTheSecondScale) {
    person("A002", "A0141='2004-07-01',A8100='19',E0104='05',A3102=735,A3103=600");
    rows("A021A002", "C2107,C2111,C2112,C2114",
         {"'2007-05-01','202','201',null", "'2008-05-01','202','201','01'"});
    EXPECT_EQ(transferred(&clsBusiness::doTransferYDYBusiness, "A002", 2008, "w.CJJT"), R"(
2008-01-01 25 52 700
2009-01-01 25 52 990
)");
}

TEST_F(Transfer, ErrorsShowOneMessageAndLeaveThePersonAsHeWas) {
    const QString standards = installation.folder() + "/salary_standardtable.mdb";
    const auto change = [&](const QString& sql) {
        ado::Connection file;
        file.OpenFile(standards, ado::Connection::ReadWrite);
        file.Execute(sql);
    };
    std::optional<testing::FullDisk> disk;
    const std::pair<const char*, std::function<void()>> cases[]{
        {"a placement that is no number", [&] { cn.Execute("update GT_A028A001 set GDDJB='x'"); }},
        {"no assessments", [&] { cn.Execute("drop table GT_A025A001"); }},
        {"orders that can't be written", [&] { cn.Execute("drop table GT_A055A001"); }},
        {"a wage table missing", [&] { change("drop table SM_WAGE_JG_GWY_JB_GZBZ"); }},
        {"a wage table without its rows", [&] { change("delete from SM_WAGE_JG_GWY_JB_GZBZ"); }},
        {"a full disk", [&] { disk.emplace(1); }},
        {"no standards file", [&] { QFile::remove(standards); }},
    };
    for (const auto& [what, breakIt] : cases) {
        testing::Installation fresh;
        if (!fresh.isFolder() && std::string_view(what) == "a full disk") continue;
        cn.Close();
        fresh.open(cn);
        QFile::remove(standards);
        QFile::copy(fresh.folder() + "/salary_standardtable.mdb", standards);
        person("A001", "A0141='2008-08-01',G0144='04'");
        assessments("A001", 2009, {"12", "12"});
        rows("A028A001", "A2805,A2815,A2820", {"'11','2010-03-10','11'"});
        library.doConnectToMDB();
        transferred(&clsBusiness::doTransferJgGwyBusiness, "A001", 2012, "w.GZJB");
        const auto stored = [&] {
            return text("select * from GT_A058A001") + text("select * from A007A001 where A0100='P'");
        };
        const std::string before = stored();
        ASSERT_EQ(library.takeMessages(), QStringList()) << what;

        breakIt();
        clsBusiness another;
        another.setAppPath(installation.folder());
        another.setCn(&cn);
        library = another;
        library.doConnectToMDB();
        library.doTransferJgGwyBusiness("01", "P", "A001");
        disk.reset();
        EXPECT_EQ(library.takeMessages().size(), 1) << what;
        EXPECT_EQ(stored(), before) << what;
    }
}

// What is missing is said with the person's name. Only a missing wage on probation doesn't stop the transfer.
TEST_F(Transfer, NamesThePersonAndWhatIsMissing) {
    const struct {
        const char* category;
        bool (clsBusiness::*method)(const QString&, const QString&, const QString&);
        QString columns;
        std::function<void()> more;
        bool succeeds;
        QString message;
    } cases[]{
        {"A001", &clsBusiness::doTransferJgGwyBusiness, "A0141='1996-08-01',G0144='04'", [] {}, false,
         "参加工作早于套改，但没有套改职务（岗位）"},
        {"A001", &clsBusiness::doTransferJgGwyBusiness,
         "A0141='1996-08-01',C0117='211',E0106='25',E0104='09'",
         [&] {
             assessments("A001", 2006, {"12", "12"});
         },
         false, "工资标准中没有级别 25 档次 09"},
        {"A001", &clsBusiness::doTransferJgGwyBusiness,
         "A0141='1996-08-01',C0117='211',E0106='25',E0104='09'",
         [&] { rows("A007A001", "A0707,A0724", {"'2007-05-01','10'"}); }, false,
         "按工资标准，级别 25 档次 09 不能变为级别 24"},
        {"A021", &clsBusiness::doTransferJgJsGrBusiness, "A0141='1990-02-01',G0114='0204',E0108='25'",
         [&] { rows("A013A021", "A1305,C1301", {"'2','2006-10-01'"}); }, false,
         "按工资标准，技术等级 15 档次 25 不能变为技术等级 14"},
        {"A002", &clsBusiness::doTransferSyXzglBusiness,
         "A0141='1993-08-01',C0146='0308',C0176='119',C0172='16'",
         [&] { rows("A004A002", "A0430", {"'2008-07-01'"}); }, false, "有一条学历记录没有填写学历"},
        // Hired without the degree of 2008, and what was there before isn't on record
        {"A001", &clsBusiness::doTransferJgGwyBusiness, "A0141='2006-08-01',G0144='01'",
         [&] { rows("A004A001", "A0405,A0430", {"'01','2008-07-01'"}); }, false,
         "没有当时学历的记录，无法确定定级工资"},
        {"A001", &clsBusiness::doTransferJgGwyBusiness, "A0141='2007-08-01',G0144='04'",
         [&] { changeStandards("update SM_WAGE_SYQ_INFO set SYQMONEY=null where XLCODE='04'"); }, true,
         "工资标准中没有学历“大学本科”的见习期工资，按 0 保存"},
    };
    for (const auto& [category, method, columns, more, succeeds, message] : cases) {
        testing::Installation fresh;
        cn.Close();
        fresh.open(cn);
        person(category, columns + ",A0101='邓长生'");
        more();
        transferred(method, category, 2008, "w.ID");
        EXPECT_EQ(library.Succeeded(), succeeds) << message.toStdString();
        EXPECT_EQ(library.takeMessages(), QStringList("邓长生：" + message));
    }
}

TEST_F(Transfer, ABatchKeepsItsMessages) {
    const QStringList people{"赵", "钱", "孙"};
    for (const QString& name : people)
        cn.Execute(
            "insert into A001A001(B0110,A0100,ID,A0101,A0141,C0117,E0106,E0104) values('01',?,100,?,"
            "'1996-08-01',?,'26','03')",
            {name, name, name == "钱" ? "211" : ""});
    cn.Execute("GT_JG_DataImport ' and b0110=''01'''");
    ado::Transaction all(cn);
    QList<bool> succeeded;
    for (const QString& name : people) {
        library.doTransferJgGwyBusiness("01", name, "A001");
        succeeded << library.Succeeded();
    }
    all.commit();
    EXPECT_EQ(succeeded, QList<bool>({false, true, false}));
    EXPECT_EQ(library.takeMessages(), QStringList({"赵：参加工作早于套改，但没有套改职务（岗位）",
                                                   "孙：参加工作早于套改，但没有套改职务（岗位）"}));
    EXPECT_EQ(library.takeMessages(), QStringList());
}

TEST_F(Transfer, NeedsAConnectionAndAReformResult) {
    clsBusiness unconnected;
    EXPECT_FALSE(unconnected.doTransferSyXzglBusiness("01", "P", "A002"));
    EXPECT_EQ(unconnected.takeMessages(), QStringList("传入连接不能为空值！"));
    EXPECT_EQ(transferred(&clsBusiness::doTransferSyXzglBusiness, "A002", 2010, "w.XJ"),
              "\n");  // nobody there
    EXPECT_FALSE(library.Succeeded());
    EXPECT_TRUE(library.takeMessages().isEmpty());
}

// Each case: posts on record (ID, date, post, kind of the unit), the new post of somebody hired in June 2006,
// and what is there afterwards.
TEST_F(Transfer, PostsOfUsersStayAndNewOnesFindTheirPlace) {
    const struct {
        QStringList before;
        const char *date, *post;
        QStringList after;
    } cases[]{
        {{}, "2007-05-10", "305", {"100 2007-05-10 305"}},
        {{"100,'2009-01-01','304',null"}, "2007-05-10", "305", {"50 2007-05-10 305", "100 2009-01-01 304"}},
        {{"100,'2004-03-01','306',null", "200,'2009-01-01','304',null", "300,'2012-01-01','303',null"},
         "2007-05-10",
         "305",
         {"100 2004-03-01 306", "150 2007-05-10 305", "200 2009-01-01 304", "300 2012-01-01 303"}},
        {{"100,'2004-03-01','306',null", "101,'2009-01-01','304',null"},
         "2007-05-10",
         "305",
         {"100 2004-03-01 306", "150 2007-05-10 305", "201 2009-01-01 304"}},  // no ID free between them
        {{"100,'2007-05-20','304',null"}, "2007-05-10", "305", {"50 2007-05-10 305", "100 2007-05-20 304"}},
        {{"100,'2007-05-01','305',null"}, "2007-05-10", "305", {"100 2007-05-01 305"}},  // on record already
        {{"100,null,'305',null"}, "2007-05-10", "305", {"100 2007-05-01 305"}},          // gets its date
        // The present post of the user stays the current one: without a date, or held since the hiring.
        {{"100,'2004-03-01','306',null", "200,null,'304',null"},
         "2007-05-10",
         "305",
         {"100 2004-03-01 306", "150 2007-05-10 305", "200 - 304"}},
        {{"100,'2006-06-01','304',null"}, "2007-05-10", "305", {"100 2006-06-01 304"}},
        // No post, but something that the user entered
        {{"100,null,null,'1'"}, "2007-05-10", "305", {"100 - -", "200 2007-05-10 305"}},
        {{"100,'2006-01-01',null,null", "200,null,null,null"},
         "2007-05-10",
         "305",
         {"100 2006-01-01 -", "200 2007-05-10 305"}},
    };
    const postmove::PostSet posts{"A030", "A002", "C3002", "C3008", "C3009"};
    for (const auto& [before, date, post, after] : cases) {
        cn.Execute("delete from A030A002 where A0100='P'");
        for (const QString& row : before)
            cn.Execute("insert into A030A002(B0110,A0100,ID,C3002,C3008,C3010) values('01','P'," + row + ")");
        cn.Execute("insert into A030A002(B0110,A0100,ID,Status2) values('01','P',900,'INTAKE_ADD_RECORD')");
        postmove::PostRecords records(cn, posts, {"01", "P"});
        records.add(QDate::fromString(date, Qt::ISODate), post, QDate(2006, 6, 15));
        records.close(0);
        EXPECT_EQ(text("select ID,C3002,C3008 from A030A002 where A0100='P' order by ID"),
                  "\n" + after.join('\n').toStdString() + "\n");
        EXPECT_EQ(cn.value("select max(ID) from A030A002 where A0100='P'"),
                  cn.value("select ID from A030A002 where A0100='P' and Status='1000000000'"));
    }
}

// The rows of the last time go. Those of users stay, and the computed ones follow after them.
TEST_F(Transfer, ResultsAreCarriedIntoTheWageSets) {
    person("A002", "A0141='1996-04-01',G0144='11',C0149='0205',C0184='316',C0172='12'");
    assessments("A002", 2006, {"22", "22", "22"});
    rows("A055A002", "A5515,A5545", {"'01','2006-07-01'", "'04','2006-09-01'"});
    rows("A058A002", "I5807,I5808", {"540,'12'", "540,'11'"});
    for (const int year : {2009, 2008}) {
        transferred(&clsBusiness::doTransferSyPtgrBusiness, "A002", year, "w.XJ");
        cn.Execute("GT_WageAndWageChange_BackFill 'A002','and a.b0110+a.a0100 in(''01P'')'");
    }
    EXPECT_EQ(text("select ID,Status,A5510,A5515,A5545,E5507 from A055A002 where A0100='P' order by ID"), R"(
100 0000000000 - 01 2006-07-01 -
200 0000000000 - 04 2006-09-01 -
300 0000000000 24 02 2007-01-01 2007
400 1000000000 24 02 2008-01-01 2008
)");
    EXPECT_EQ(
        text(
            "select ID,Status,C5806,I5816,I5807,I5808,I5809,E5845 from A058A002 where A0100='P' order by ID"),
        R"(
100 0000000000 - - 540 12 - -
200 0000000000 - - 540 11 - -
300 0000000000 306 16 540 13 217 2007-01-01
400 1000000000 306 16 540 14 232 2008-01-01
)");

    cn.Execute("delete from A025A002 where A0100='P'");  // no rise without assessments
    transferred(&clsBusiness::doTransferSyPtgrBusiness, "A002", 2008, "w.XJ");
    cn.Execute("GT_WageAndWageChange_BackFill 'A002','and a.b0110+a.a0100 in(''01P'')'");
    EXPECT_EQ(text("select ID,Status from A055A002 where A0100='P' order by ID"),
              "\n100 0000000000\n200 1000000000\n");
}

// In May the apprenticeship lies ahead: the wage on probation is the current one.
TEST_F(Transfer, TheLastWageThatHoldsIsCarriedAsTheCurrentOne) {
    person("A021", "A0141='2013-03-01',G0144='07'");
    rows("A055A021", "A5510,Status", {"'16','1000000000'"});
    ado::setServerTime(QDateTime(QDate(2013, 5, 2), QTime(12, 0)));
    cn.Execute("GT_JGGR_DataImport ' and b0110+a0100 in(''01P'')'");
    library.doTransferJgJsGrBusiness("01", "P", "A021");
    cn.Execute("GT_WageAndWageChange_BackFill 'A021','and a.b0110+a.a0100 in(''01P'')'");
    EXPECT_EQ(text("select ID,A5515,A5545 from A055A021 where A0100='P' and left(Status,1)='1'"),
              "\n200 43 2013-04-01\n");
}

TEST_F(Transfer, FixedExamplesShowInTheTrace) {
    files::Profile(home.path() + "/suite.ini").setValue("Postmove", "Trace", "transfer.txt");
    library.doConnectToMDB();
    for (const char* word : {"JGGR", "SYPTGR", "SYJSGR", "SYZYJS", "SYXZGL", "JGGWY", "YDY"})
        library.doDebug(word);
    EXPECT_EQ(library.CurrentYear(), 2015);
    QFile trace(home.path() + "/transfer.txt");
    ASSERT_TRUE(trace.open(QFile::ReadOnly));
    // The reform result and the post of August 2012
    EXPECT_EQ(trace.readAll().count("现任职务  = "), 2);
    EXPECT_TRUE(library.takeMessages().isEmpty());
}

}  // namespace
