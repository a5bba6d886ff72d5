// Newcomers of the sample office in March 2026. Everything was worked out by hand: the reform by its tables
// and wages, the years since as in the tests of the transfer library.
#include "newcomers/Intake.h"

#include <gtest/gtest.h>

#include "business/CBusiness.h"
#include "common/Identity.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "files/Profile.h"
#include "testing/Installation.h"

namespace {

using newcomers::Intake;

// Searches by the caption an officer sees, which in these tests also documents the case. A
// misspelt caption throws and fails the test that used it.
const newcomers::Kind& kindOf(const char* caption) {
    for (const newcomers::Kind& kind : newcomers::kinds)
        if (QString(kind.caption) == caption) return kind;
    throw std::runtime_error(caption);
}

// Stands for an officer at the wizard. The standard database is cn, and calculation is where the
// newcomer is worked on. A test calls open, then enter, then reform or beginWithoutReform, then
// assess and compute; save or keepEntries carry the result over to cn. Later steps rely on records
// of the earlier ones: compute, for one, needs the assessments that assess stores.
struct NewOffice : testing::Test {
    NewOffice() {
        common::registerProcedures();
        installation.open(cn);
        installation.open(calculation, "WageCalc");
    }
    // The time set by open would otherwise last beyond this test and reach the next one in the
    // same process.
    ~NewOffice() override { ado::setServerTime({}); }

    // The day is fixed at 9 March of the given year, as the history runs up to today and its
    // expected rows would grow with the calendar. Can be called again within a test for another
    // kind or another day; the databases stay as they are.
    void open(const char* caption, int year) {
        ado::setServerTime(QDateTime(QDate(year, 3, 9), QTime(8, 0)));
        const newcomers::Kind& kind = kindOf(caption);
        // The category decides which of the three businesses the newcomer belongs to, and with it
        // the settings read below.
        const ado::Recordset item = cn.Execute(
            "select BusinessID,BIName from GZ_BusinessItem where BusinessID in(9,10,11) and Typeid=?",
            {kind.category});
        const auto settings = business::BusinessSettings::read(cn, int(item.row().integer(0)),
                                                               item.row().text(1), "C001", kind.category);
        // The sets to be filled come from the settings of Payreform itself, so that the test
        // follows them when they change.
        const files::Profile profile(TEST_FOLDER "/../../../programs/payreform/beside/suite.ini");
        const auto setting = [&](const QString& key) {
            return profile.value("FILL_SUB_SETID", key + kind.category);
        };
        // Without this, make_unique would build the new intake while the former one still lives,
        // and a category takes one at a time, as OneProgramWorksOnACategory shows.
        intake.reset();
        intake =
            std::make_unique<Intake>(Intake::Place{calculation, cn, "SA", "李梅"}, settings,
                                     Intake::ReformSettings{setting("ST_2006_"), setting("fillSubSetIds_")});
        intake->begin(kind);
    }
    // As the card stores him.
    void enter(const QString& fields, const Intake::Start& start = {}) {
        const common::SetTable main = intake->table("A001");
        // The name is what several tests later use to find him in the standard database, where he
        // gets other keys than they could know beforehand.
        const common::PersonKey person =
            common::Records(calculation, main).addPerson("0101", {{"A0101", "新同志"}});
        // Without a where clause: the calculation database holds this one person.
        calculation.Execute("update " + main.name() + " set " + fields);
        intake->enter(person, start);
    }
    // As the page of the years has them, but for some.
    void assess(const QMap<int, QString>& others = {}) {
        // The proposed years are the starting point; others replaces the results of the years it
        // names, and the rest keep what was proposed. A year that isn't among the proposed ones
        // has no effect.
        QVector<newcomers::Assessment> years = assessments(calculation, intake->kind(), intake->person());
        for (newcomers::Assessment& each : years) each.result = others.value(each.year, each.result);
        store(calculation, intake->kind(), intake->person(), years);
    }
    // Each row begins with a line break and its cells are parted by blanks, which is why the
    // expected texts begin with a line break too. Empty cells show as "-", so that a missing value
    // can't shift the columns. No rows at all give an empty text.
    std::string text(ado::Connection& from, const QString& query) {
        QString out;
        const ado::Recordset found = from.Execute(query);
        for (const ado::Row row : found) {
            QStringList line;
            for (size_t i = 0; i < found.columns().size(); ++i)
                line << (row.text(int(i)).isEmpty() ? "-" : row.text(int(i)));
            out += "\n" + line.join(' ');
        }
        return out.toStdString();
    }
    // Orders and wages of one change share their ID, which is enough for the join with a single
    // person. The first three columns are the date, the code of the change and the post; the
    // caller names the rest.
    std::string history(const QString& wages) {
        const QString orders = intake->table("A055").name();
        return text(calculation, "select o.A5545,o.A5515,o.A5510," + wages + " from " + orders +
                                     " o inner join " + intake->table("A058").name() +
                                     " w on w.ID=o.ID order by o.ID");
    }

    // Destroyed in reverse order: the intake before the connections it uses, and these before the
    // installation they were opened on.
    testing::Installation installation;
    ado::Connection cn, calculation;
    std::unique_ptr<Intake> intake;
};

// Post 10 for 7 years is worth grade 24 less 7/4, 17 years make step 5. Formerly 230 + 17 + 280 + 340 = 867.
// After 8 years in the post 572 of grade 22 is the next above 554; two competent years make a step.
TEST_F(NewOffice, CivilServant) {
    open("机关公务员", 2010);
    enter("A0141='1990-08-01',G0144='04',C0125='11',C0117='210',G0132='2000-05-01',G0107='10',G0142='4'");
    EXPECT_EQ(intake->reform(), QStringList());
    // With the proposed results all years count as competent, which gives the steps of 2008 and
    // 2010.
    assess();
    EXPECT_EQ(intake->compute(), QStringList());
    // The first rise is 964 - 867 = 97. In 2007 the seventh year in the post becomes the eighth,
    // and 24 - 8/4 makes grade 22. The last two columns are the years from which the next grade
    // and the next step count: the new grade moves the first to 2007 but leaves the second at
    // 2006, so the step still comes in 2008.
    EXPECT_EQ(history("w.E5806,w.E5804,w.E5803,w.E5805,w.C5804,w.E5881,o.E5504,o.E5507"), R"(
2006-07-01 01 11 23 05 410 554 964 97 2006 2006
2007-01-01 07 11 22 04 410 572 982 18 2007 2006
2008-01-01 05 11 22 05 410 609 1019 37 2007 2008
2010-01-01 05 11 22 06 410 646 1056 37 2007 2010)");
}

// Post grade 10 of 13 for 7 years, 13 reform years: 1 + 6 + 3 + 6 = scale 16. Teachers have a tenth more: 680
// and 317 are 748 and 349. The failed year brings no scale.
TEST_F(NewOffice, Teacher) {
    open("事业专业技术人员", 2009);
    enter("A0141='1994-08-01',G0144='04',C0125='22',C0147='0102',C0151='2000-05-01',C9539='100',G0135=430");
    EXPECT_EQ(intake->reform(), QStringList());
    // The failed 2007 would have brought the scale of January 2008; that row is missing below, and
    // scale 18 comes in 2009.
    assess({{2007, "24"}});
    intake->compute();
    // Without C0130 the former wage is 430 and three sevenths of it, rounded up to 615, hence 1097
    // - 615 = 482.
    EXPECT_EQ(history("w.C5806,w.I5807,w.I5808,w.I5809,w.C5804,w.E5881,o.E5507"), R"(
2006-07-01 01 22 210 748 16 349 1097 482 2006
2007-01-01 02 22 210 748 17 376 1124 27 2007
2009-01-01 02 22 210 748 18 402 1150 26 2009)");
}

// A tenth of 430 more, and three sevenths of both: 676 before.
TEST_F(NewOffice, ATeachersFormerTenthCounts) {
    open("事业专业技术人员", 2009);
    enter(
        "A0141='1994-08-01',G0144='04',C0125='22',C0147='0102',C0151='2000-05-01',C9539='100',G0135=430,"
        "C0130=43");
    intake->reform();
    // Both former amounts make 473, and three sevenths more are 675.7, rounded up to 676. The rise
    // is 1097 - 676 = 421.
    EXPECT_EQ(text(calculation, "select C0130,C0168,E0175,C0106 from A001A002"), "\n43 676 1097 421");
    calculation.Execute("update A001A002 set C9539=null");
    // With the raise gone, the former tenth must go as well: C0130 is cleared and the former wage
    // falls back to 615, the rise to 997 - 615 = 382.
    intake->reform();
    EXPECT_EQ(text(calculation, "select C0130,C0168,E0175,C0106 from A001A002"), "\n- 615 997 382");
}

// Storing the years must reuse the records that are there instead of putting new ones beside them.
TEST_F(NewOffice, AssessmentsAreCorrectedInTheirPlace) {
    open("机关公务员", 2010);
    enter("A0141='2007-08-01',C0125='11'");
    const QString rows = "select ID,Status,A2510,A2520 from A025A001 order by ID";
    common::Records records(calculation, {"A025", "A001"});
    // Four records to meet each case: one before the reform, one before he began to work, one
    // inside the years with an unusual day, and one of the current year.
    for (const char* day : {"2005-12-01", "2006-12-01", "2008-06-30", "2010-02-01"})
        records.add(intake->person(), {{"A2510", day}, {"A2520", "11"}});
    // The second round finds what the first one stored, and must neither add a record nor move
    // one.
    for (int i = 0; i < 2; ++i) {
        assess({{2008, "13"}});
        // The record of 2006 now serves 2007, the one of 2008 keeps its day and gets the new
        // result, and 2009 is put between its neighbours as 350. The first and the last stay as
        // typed.
        EXPECT_EQ(text(calculation, rows), R"(
100 0000000000 2005-12-01 11
200 0000000000 2007-12-01 12
300 0000000000 2008-06-30 13
350 0000000000 2009-12-01 12
400 1000000000 2010-02-01 11)");
    }
}

// Seven years make step 5; second in a competition of level 110 is worth 750. A step for each year.
TEST_F(NewOffice, Athlete) {
    open("运动员", 2009);
    enter("A0141='2000-08-01',G0144='06',C0125='51',A3105='110',A3104='102'");
    // A8100 is still missing. After the refusal the same intake goes on with the completed card.
    EXPECT_THROW(intake->reform(), std::runtime_error);
    calculation.Execute("update A001A002 set A8100='18'");
    EXPECT_EQ(intake->reform(), QStringList());
    assess();
    intake->compute();
    // Step 5 is worth 735, and with 750 for the competition 1485. The 750 stays the same through
    // the years, so the rises of 20, 20 and 25 come from the steps alone.
    EXPECT_EQ(history("w.I5817,w.I5818,w.I5819,w.C5804,w.C5877,w.E5881,o.E5507"), R"(
2006-07-01 01 51 05 735 750 1485 1485 - 2006
2007-01-01 26 51 06 755 750 1505 1505 20 2007
2008-01-01 26 51 07 775 750 1525 1525 20 2008
2009-01-01 26 51 08 800 750 1550 1550 25 2009)");
}

// A bachelor has 685 on probation, then grade 25 step 2 in post 11. Two competent years make a step.
TEST_F(NewOffice, WhoBeganAfterTheReform) {
    open("机关公务员", 2011);
    // The flag after2006 goes with beginWithoutReform, which takes the place of reform for him.
    enter("A0141='2007-07-01',G0144='04',C0125='11'", {.after2006 = true});
    intake->beginWithoutReform();
    // beginWithoutReform has made the record of his education from the card, but without a date it
    // doesn't count yet. The update below needs that record to be there.
    EXPECT_FALSE(intake->hasEducation());
    calculation.Execute("update A004A001 set A0430='2007-06-30'");
    EXPECT_TRUE(intake->hasEducation());
    // The year of probation doesn't count towards a step. The competent 2008 and 2009 do, hence
    // step 3 in January 2010.
    assess({{2007, "15"}});
    intake->compute();
    // He began on 1 July, and his wages start with the following month. The confirmation a year
    // later brings 380 + 380 = 760, which is 75 more than 685; the step makes it 788.
    EXPECT_EQ(history("w.E5806,w.E5804,w.E5803,w.E5805,w.C5804,w.E5831,w.E5881,o.E5504,o.E5507"), R"(
2007-08-01 43 15 - - - - 685 685 - 2006 2006
2008-08-01 14 11 25 02 380 380 760 - 75 2008 2008
2010-01-01 05 11 25 03 380 408 788 - 28 2008 2010)");
}

// The first education and post follow the card, whatever the officer put beside them or behind.
TEST_F(NewOffice, WhatTheReformFilledFollowsTheCard) {
    open("机关公务员", 2010);
    enter("A0141='1990-08-01',G0144='01',C0125='11',C0117='210',G0132='2000-05-01'");
    intake->reform();
    // The officer completes the education that the reform filled in from the card; this date must
    // survive the next reform.
    calculation.Execute("update A004A001 set A0430='1990-06-30'");
    common::Records(calculation, {"A007", "A001"})
        .add(intake->person(), {{"A0707", "2010-01-01"}, {"A0724", "09"}});
    // Education and posts in one list ordered by date. The two IDs of 100 are from different
    // tables.
    const char* records =
        "select ID,A0405,A0430 from A004A001 union all select ID,A0724,A0707 from A007A001 order by 3";
    intake->leaveReform();
    calculation.Execute("update A001A001 set G0144='05',C0117='211',G0132='2001-05-01'");
    intake->reform();
    // The records made by the reform took over the corrected degree, post and date. The date of
    // the education and the post of 2010 were typed by the officer and stay.
    EXPECT_EQ(text(calculation, records), "\n100 05 1990-06-30\n100 11 2001-05-01\n200 09 2010-01-01");
    assess();
    intake->compute();
    // 27 less 6/4 and step 5 are 428 of grade 26, 455 in 2008. Post 9 leads to grade 22, over 464, 476 and
    // 488.
    EXPECT_EQ(
        text(
            calculation,
            "select E5806,E5804,C5804 from A058A001 where E5845='2006-07-01' or left(Status,1)='1' order by ID"),
        "\n26 05 808\n22 02 978");

    // Who began later has no post of the reform.
    intake->leaveReform();
    // With a start after the reform the post that came from the card has lost its ground, while
    // education applies to him as before.
    calculation.Execute("update A001A001 set A0141='2007-08-01'");
    intake->enter(intake->person(), {.after2006 = true});
    intake->beginWithoutReform();
    // His own post of 2010 remains although the first one is gone, and it keeps its ID.
    EXPECT_EQ(text(calculation, records), "\n100 05 1990-06-30\n200 09 2010-01-01");
}

// Entered as somebody who began later, he got the post of a confirmation.
TEST_F(NewOffice, ACorrectedStartBringsThePostOfTheReform) {
    // First the wrong way: with a start in 2007 compute confirms him in 2008 and writes a post for
    // it.
    open("机关公务员", 2010);
    enter("A0141='2007-08-01',G0144='04',C0125='11'", {.after2006 = true});
    intake->beginWithoutReform();
    calculation.Execute("update A004A001 set A0430='1990-06-30'");
    assess();
    intake->compute();
    EXPECT_EQ(text(calculation, "select A0707,A0724 from A007A001"), "\n2008-08-01 11");
    // The corrected card needs enter again without after2006, since that decides which way he
    // goes.
    calculation.Execute("update A001A001 set A0141='1990-08-01',C0117='210',G0132='2000-05-01'");
    intake->enter(intake->person(), {});
    intake->reform();
    assess();
    intake->compute();
    // The confirmation must not stay beside the post of 2000: it would count as a later change of
    // post. The one that is left is in force.
    EXPECT_EQ(text(calculation, "select A0707,A0724,Status from A007A001"), "\n2000-05-01 10 1000000000");
}

// 572 and 410 in 2007, 609 in 2008.
TEST_F(NewOffice, TotalsAndIncreasesFollowCorrectedAmounts) {
    open("机关公务员", 2009);
    enter("A0141='1990-08-01',G0144='04',C0125='11',C0117='210',G0132='2000-05-01'");
    intake->reform();
    assess();
    intake->compute();
    // An amount is changed behind the back of compute, as an officer would in the table;
    // followAmounts then has to bring the sums into line.
    calculation.Execute("update A058A001 set E5803=430 where E5845='2007-01-01'");
    intake->followAmounts();
    // 430 + 572 = 1002 is 38 above the 964 of 2006. The row after it keeps its total of 1019, but
    // its rise shrinks to 1019 - 1002 = 17.
    EXPECT_EQ(text(calculation, "select E5803,E5805,C5804,E5881 from A058A001 where E5845>'2006-07-01'"),
              "\n430 572 1002 38\n410 609 1019 17");
    EXPECT_TRUE(intake->isCorrected());

    // A corrected step brings its amount; one that the grade doesn't have is refused.
    const auto correct = [&](const char* step) {
        // The wrong step is already written when followAmounts looks at it, so a refusal has to
        // take it back, too.
        calculation.Execute("update A058A001 set E5804=? where E5845='2007-01-01'", {step});
        intake->followAmounts();
    };
    const char* query = "select E5804,E5805,C5804,E5881 from A058A001 where E5845>'2006-07-01' order by ID";
    correct("06");
    // Step 6 brings 646, and with the corrected 430 that makes 1076, up by 112 from 964. The next
    // year then falls by 57; a negative rise is written as it is.
    EXPECT_EQ(text(calculation, query), "\n06 646 1076 112\n05 609 1019 -57");
    EXPECT_THROW(correct("14"), std::runtime_error);
    // The same as before the refusal: step 14 is gone and step 6 is back, with its amounts.
    EXPECT_EQ(text(calculation, query), "\n06 646 1076 112\n05 609 1019 -57");
}

// Other kinds keep their place on the scales in fields of their own, and each must lead to its
// amount.
TEST_F(NewOffice, CorrectedPlacesBringTheirAmounts) {
    struct Case {
        // The correction is SQL for the set clause, and amounts names the columns to compare with
        // due.
        const char *kind, *fields, *correction, *amounts, *due;
    };
    // The worker's step 9 is worth 774, which with the 155 of his grade makes 929. For the teacher
    // both post and scale change, and 803 + 459 = 1262.
    for (const Case& each : {
             Case{"机关技术工人", "A0141='1990-08-01',G0144='07',C0125='13',G0114='0203',G0115='2000-05-01'",
                  "E5808='09'", "I5807,C5804", "\n774 929"},
             Case{"事业专业技术人员",
                  "A0141='1994-08-01',G0144='04',C0125='22',C0170='0102',C0147='0102',C0151='2000-05-01',"
                  "C9539='100'",
                  "C5806='209',I5808='20'", "I5807,I5809,C5804", "\n803 459 1262"},
         }) {
        open(each.kind, 2007);
        enter(each.fields);
        intake->reform();
        assess();
        intake->compute();
        const QString wages = intake->table("A058").name();
        // Changes all records of the history at once; the check looks at the one of July 2006.
        calculation.Execute("update " + wages + " set " + each.correction);
        intake->followAmounts();
        EXPECT_EQ(text(calculation,
                       QString("select ") + each.amounts + " from " + wages + " where E5845='2006-07-01'"),
                  each.due);
    }
}

// Mistyped years: the promotion would count nowhere.
TEST_F(NewOffice, APostOutsideTheYearsIsNoticed) {
    // Today is 9 March 2009, so the years that count run from July 2006 to that day.
    open("机关公务员", 2009);
    enter("A0141='1990-08-01',G0144='04',C0125='11',C0117='210',G0132='2000-05-01'");
    intake->reform();
    common::Records posts(calculation, {"A007", "A001"});
    const int id = posts.add(intake->person(), {{"A0724", "09"}});
    // The same record gets three dates in turn. April 2009 is still to come, June 2005 lies after
    // the post of the card but before the reform, and June 2008 is in order. A 2 means the second
    // post, behind the one from the reform, and 0 that there is nothing to report.
    for (const auto& [date, future, beside] :
         {std::tuple("2009-04-01", 2, 0), {"2005-06-01", 0, 2}, {"2008-06-01", 0, 0}}) {
        posts.update(intake->person(), id, {{"A0707", date}});
        EXPECT_EQ(intake->futureRecord("A007"), future) << date;
        EXPECT_EQ(intake->postBesideReform(), beside) << date;
    }
}

// Both the post and the education that hold now were typed first.
TEST_F(NewOffice, TheLatestRecordHoldsInAnyOrder) {
    open("机关公务员", 2021);
    enter("A0141='2007-07-01',G0144='04',C0125='11'", {.after2006 = true});
    intake->beginWithoutReform();
    // The first record of education gets the later date on purpose, and the earlier one is added
    // behind it.
    calculation.Execute("update A004A001 set A0430='2013-07-01'");
    common::Records(calculation, {"A004", "A001"})
        .add(intake->person(), {{"A0405", "05"}, {"A0430", "2007-06-30"}});
    common::Records posts(calculation, {"A007", "A001"});
    // Again the later post first, so that the order of typing and the order of dates disagree.
    posts.add(intake->person(), {{"A0707", "2020-05-01"}, {"A0724", "09"}});
    posts.add(intake->person(), {{"A0707", "2014-03-01"}, {"A0724", "10"}});
    assess();
    intake->compute();
    // After compute the IDs follow the dates, and just the last record is in force.
    EXPECT_EQ(text(calculation, "select A0430,A0405,left(Status,1) from A004A001 order by ID"),
              "\n2007-06-30 05 0\n2013-07-01 04 1");
    // The post of 2008 wasn't typed: it comes from the confirmation, a year after he began.
    EXPECT_EQ(text(calculation, "select A0707,A0724,left(Status,1) from A007A001 order by ID"),
              "\n2008-07-01 11 0\n2014-03-01 10 0\n2020-05-01 09 1");
}

// Doubts don't stop anybody, unlike the reasons of a refused reform; the officer may go on. Cards
// that are unusual but possible must therefore give none.
TEST_F(NewOffice, ProbableSlipsAreNamed) {
    struct Slip {
        const char *caption, *fields, *doubt;
    };
    // The number of somebody who is already in the sample, for the duplicate further down.
    const QString number = cn.value("select C0139 from A001A001 where A0101='李梅'").toString();
    // An empty text means no doubt. The digits of the first number, weighted, add up to 126, which
    // leaves 5 when divided by 11 and calls for a 7 at the end; with an 8 the check fails. A post
    // held since 1999 counts 8 years in 2006, so 6 years since a lower one can't be right. C9539
    // is in thousandths: 100 is a tenth, 1000 doubles the wage.
    for (const auto& [caption, fields, doubt] : std::initializer_list<Slip>{
             {"机关公务员", "A0111='1990-01-01',C0139='110101199001011237'", ""},
             {"机关公务员", "A0111='1990-01-01',C0139='110101199001101232'", ""},  // known to the month
             {"机关公务员", "A0111='1990-01-01',C0139='110101199001011238'", "身份证号有错，校验码不符。"},
             {"机关公务员", "A0111='1991-01-01',C0139='110101199001011237'", "身份证号与出生日期不符。"},
             {"机关公务员", "A0111='1958-01-01'", "已满65岁，请检查“出生日期”。"},
             {"机关公务员", "C0117='109',C0118='110',G0132='1999-03-01',C0191=6",
              "“低职任职年限”是6年，少于现职的8年。应从担任低一职务时起，一直算到2006年。"},
             {"事业专业技术人员", "C9539='100',G0103=3", ""},
             {"事业专业技术人员", "C9539='1000'", "“工资提高千分比”是1000，工资提高100%。"},
             {"事业专业技术人员", "G0103=30", "“增加年限”是30年。"}}) {
        open(caption, 2026);
        enter(fields);
        // All doubts are joined, so an additional one fails the case as well as a missing one.
        EXPECT_EQ(intake->doubts().join('|').toStdString(), doubt) << fields;
    }
    open("机关公务员", 2026);
    // Another unit than the one enter uses, and one without people of this category.
    intake->enter(common::Records(calculation, intake->table("A001")).addPerson("01"), {});
    EXPECT_EQ(intake->doubts(), QStringList("“示例市”还没有这类人员，请检查“单位”。"));
    // Opened for another category than the person with this number belongs to: the search has to
    // go beyond the newcomer's own tables.
    open("事业专业技术人员", 2026);
    enter("C0139='" + number + "'");
    EXPECT_EQ(intake->doubts(),
              QStringList(
                  "可能已经录入：李梅（市人事局，机关公务员）。同一个人请用“选择人员”办理，不要重复录入。"));
    common::Rights school = common::Rights::everything();
    // With rights to another unit alone, the officer learns that there is somebody, but not who or
    // where.
    school.D_Priv = {{common::Granted({"0102"}), {}}};
    EXPECT_EQ(common::othersLike(cn, school, intake->table("A001"), {{"", {{"C0139", number}}}}),
              QStringList("其他单位或类别的一名人员"));
}

// He comes again, with another start of work: the post that the first run found is known by its name.
TEST_F(NewOffice, PostsOfTheHistoryBelongToThePerson) {
    open("机关公务员", 2015);
    enter("A0141='2007-08-01',G0144='04',C0125='11'", {.after2006 = true});
    const common::PersonKey person = intake->person();
    // The whole way without a reform, as it is gone through again on each visit.
    const auto run = [&] {
        intake->beginWithoutReform();
        calculation.Execute("update A004A001 set A0430='2007-06-30'");
        assess();
        intake->compute();
    };
    run();
    intake->save();
    // The post reaches the standard database at the first save, with no mark in Status2.
    EXPECT_EQ(text(cn, "select A0707,A0724,C0716,isnull(Status2,'') from A007A001 where A0100='" +
                           person.person + "'"),
              "\n2008-08-01 11 211 -");
    // Until somebody approves his wages they only wait, also when they are corrected another day.
    const QString his = " where A0100='" + person.person + "'";
    // The length of the history, against which the later saves are measured.
    const int records = calculation.value("select count(*) from A058A001").toInt();
    // On both days the wages are in the buffer and not yet in A058A001. The save of the first day
    // must be replaced by that of the next, or the count would double.
    for (int day = 0; day < 2; ++day) {
        EXPECT_EQ(cn.value("select count(*) from A058A001" + his).toInt(), 0);
        EXPECT_EQ(cn.value("select count(*) from GZ_A058A001" + his).toInt(), records);
        open("机关公务员", 2015);
        // From now on he is an existing person and is taken from the standard database instead of
        // being added.
        intake->take(person);
        intake->enter(person, {.after2006 = true});
        run();
        intake->save();
    }
    intake->take(person);
    // A start in October would put the confirmation in October 2008. The post is already on record
    // for August, so it keeps its date, and no second one is added beside it.
    for (const char* start : {"2007-10-01", "2007-07-01"}) {
        calculation.Execute("update A001A001 set A0141=?", {start});
        intake->enter(person, {.after2006 = true});
        run();
        EXPECT_EQ(text(calculation, "select A0707,A0724 from A007A001"), "\n2008-08-01 11") << start;
        // Neither start may lengthen the history.
        EXPECT_EQ(calculation.value("select count(*) from A058A001").toInt(), records) << start;
    }
}

// The main record still names his post as a manager.
TEST_F(NewOffice, AManagerBecomesATeacher) {
    open("事业专业技术人员", 2009);
    enter("A0141='1994-08-01',G0144='04',C0125='21',C0170='0306',C0146='0306',C0150='2003-05-01',A8100='18'");
    // He is still marked as a manager by C0125, which doesn't fit the kind that was opened.
    EXPECT_THROW(intake->reform(), std::runtime_error);
    calculation.Execute("update A001A002 set C0125='22'");
    // C0125 is right now, but the card names no post as a teacher, and the manager's one in C0170
    // must not be taken for it.
    EXPECT_THROW(intake->reform(), std::runtime_error);
    calculation.Execute("update A001A002 set C0147='0102',C0151='2000-05-01'");
    intake->reform();
    // C0170 now follows C0147. The rise stays empty because no former wage was entered; a 0 or the
    // full 997 would be wrong.
    EXPECT_EQ(text(calculation,
                   "select C0170,C5804,C5877,E5881 from A001A002 m inner join A058A002 w on "
                   "w.A0100=m.A0100"),
              "\n0102 997 997 -")
        << "nobody knows what he earned before";
    // A complete record, but its post isn't one of a teacher. That is why the first check finds
    // nothing and the second names record 2.
    common::Records(calculation, {"A030", "A002"})
        .add(intake->person(), {{"C3002", "2008-01-01"}, {"C3008", "106"}});
    EXPECT_EQ(intake->incompleteRecord("A030"), 0);
    EXPECT_EQ(intake->postOfOtherStaff(), 2);
}

// The army's posts 08 and 07 are both 0304 there: he counts by the longer one.
TEST_F(NewOffice, AnArmyCadreWithTwoPostsOfOneLevel) {
    open("事业军转干部", 2009);
    enter(
        "A0141='1990-08-01',G0144='04',C0125='21',C0300='08',C0409='2003-03-01',C0400='1E',C0410='1996-03-"
        "01'");
    intake->reform();
    // One post dates from 1996 and counts 11 years, the other from 2003 and counts 4. The 11 go
    // with the post he is paid by, and the 4 are kept as the years in the lower one.
    EXPECT_EQ(text(calculation, "select C0146,C0160,C0153,C0199 from A001A002"), "\n0304 0304 11 4");
}

// Began in March 2005: on probation in July 2006, he is confirmed then. An athlete who began later starts
// with the first step.
TEST_F(NewOffice, NobodyLacksHisFirstRecord) {
    // Two changes fall on the same day, first the reform at 685 and then the confirmation at 760.
    // The order by ID keeps them apart.
    open("机关公务员", 2007);
    enter("A0141='2005-03-01',G0144='04',C0125='15',C0117='213'", {});
    intake->reform();
    assess();
    intake->compute();
    EXPECT_EQ(history("w.C5804"), "\n2006-07-01 01 15 685\n2006-07-01 14 11 760");
    open("运动员", 2009);
    enter("A0141='2007-08-01',G0144='06',C0125='51',A8100='18',A3105='110',A3104='102'", {.after2006 = true});
    intake->beginWithoutReform();
    assess();
    intake->compute();
    // He began in August 2007 and is paid from September with step 1. Each January brings one more
    // step, worth 15.
    EXPECT_EQ(history("w.I5817,w.C5804"),
              "\n2007-09-01 1A 51 01 1420\n2008-01-01 26 51 02 1435\n2009-01-01 26 51 03 1450");
}

// At a sports school he has a fixed allowance, without steps.
TEST_F(NewOffice, AnAthleteWithAFixedAllowance) {
    open("运动员", 2009);
    enter("A0141='2000-08-01',G0144='06',C0125='55',A8100='1B'");
    intake->reform();
    assess();
    intake->compute();
    // The years are assessed as for any other athlete, but without a step there is nothing to
    // raise, so the history ends with its first row.
    EXPECT_EQ(history("w.I5817,w.C5804"), "\n2006-07-01 01 55 - 600");
    open("运动员", 2009);
    enter("A0141='2007-08-01',G0144='06',C0125='55',A8100='1B'", {.after2006 = true});
    intake->beginWithoutReform();
    assess();
    intake->compute();
    // The same for one who began later: a single row from the month after his start, where
    // NobodyLacksHisFirstRecord has three.
    EXPECT_EQ(history("w.I5817,w.C5804"), "\n2007-09-01 1A 51 - 600");
}

// Who comes from an institution was assessed by its codes.
TEST_F(NewOffice, AssessmentsOfAnotherCategoryKeepTheirMeaning) {
    open("机关公务员", 2010);
    enter("A0141='2007-08-01',C0125='11'");
    common::Records(calculation, {"A025", "A001"})
        .add(intake->person(), {{"A2510", "2008-12-01"}, {"A2520", "21"}});
    // The years begin with 2007, so index 1 is 2008. The stored 21 is shown as the 11 of this
    // category, not as a result unknown to it.
    EXPECT_EQ(assessments(calculation, intake->kind(), intake->person())[1].result, "11");
}

// What the standard database has of everybody.
QStringList everything(ado::Connection& cn, const QString& category) {
    QStringList out;
    for (const QString& table : common::tablesOfCategory(cn, category)) {
        const ado::Recordset all = cn.Execute("select * from " + table + " order by B0110,A0100");
        for (const ado::Row row : all) {
            QStringList values{table};
            for (int i = 0; i < int(all.columns().size()); ++i) values << row.text(i);
            out << values.join('|');
        }
    }
    out.sort();
    return out;
}

// An existing person goes through all steps, back and forth. Nothing reaches the standard database before the
// save.
TEST_F(NewOffice, OnlySavingChangesTheStandardDatabase) {
    open("机关公务员", 2026);
    // Taken before the first step, and compared both before and after the save.
    const QStringList before = everything(cn, "A001");
    const ado::Recordset found = cn.Execute("select B0110,A0100 from A001A001 where A0101='刘建华'");
    const common::PersonKey liu{found.text("B0110"), found.text("A0100")};
    // Taking somebody who isn't there must leave no half-loaded person behind.
    EXPECT_THROW(intake->take({liu.unit, "走了"}), std::runtime_error);
    EXPECT_TRUE(intake->isEmpty());
    intake->take(liu);
    intake->enter(liu, {});
    // Nothing has been reformed in this intake yet, whatever wages he already has.
    EXPECT_FALSE(intake->isReformCurrent());
    intake->reform();
    assess();
    intake->compute();
    const std::string first = history("w.E5806,w.E5804,w.C5804");

    // Back to the card: it shows what was typed, and the same card needs no new reform.
    newcomers::MainRecord card(calculation, intake->table("A001"), liu);
    // The reform is compared with the card as typed. Leaving it therefore has to put back what it
    // filled in, or the unchanged card would look like a new one.
    intake->leaveReform();
    EXPECT_TRUE(intake->isReformCurrent());
    // Takes the place of a second reform; compute must then arrive at the same history.
    intake->keepReform();
    intake->compute();
    EXPECT_EQ(history("w.E5806,w.E5804,w.C5804"), first);
    intake->leaveReform();
    // Eight years more change the result, so the kept reform no longer counts as current.
    card.write({{"G0103", 8}});
    EXPECT_FALSE(intake->isReformCurrent());
    intake->reform();
    intake->compute();
    EXPECT_NE(history("w.E5806,w.E5804,w.C5804"), first);

    // What can't be reformed leaves the former result.
    intake->leaveReform();
    // Read before the two attempts, so that exactly these values can be put back.
    const common::Values typed = card.read();
    card.write({{"C0117", "204"}});
    EXPECT_THROW(intake->reform(), std::runtime_error);
    card.write({{"C0125", "22"}});
    EXPECT_THROW(intake->reform(), std::runtime_error);
    // After two refusals the restored card goes through, so neither of them has left the intake
    // unusable.
    card.write({{"C0117", typed["C0117"]}, {"C0125", typed["C0125"]}});
    intake->reform();
    intake->compute();
    // So far everything happened in the calculation database. Had a step written to the standard
    // one, it would show here.
    EXPECT_EQ(everything(cn, "A001"), before);

    const int former = intake->formerRecords(),
              records = calculation.value("select count(*) from A058A001").toInt();
    EXPECT_GT(former, 0);
    // Unit and number are joined as in liu.joined(), and serve all queries about him below.
    const QString own = " where B0110+A0100=" + common::quoted(liu.joined());
    EXPECT_EQ(intake->openBusinesses(), QStringList());
    cn.Execute("insert into GZ_A055A001(B0110,A0100,ID,Status,Status2) values(?,?,9,'1000000000',?)",
               {liu.unit, liu.person, "6,转正定级,##1"});
    // The officer is told the name of the business, which is the middle part of Status2.
    EXPECT_EQ(intake->openBusinesses(), QStringList("转正定级"));
    // Removed again, because the waiting orders are counted after the save.
    cn.Execute("delete from GZ_A055A001" + own + " and ID=9");
    intake->save();
    // His wages stay in force; all new ones wait for the approval.
    const auto wages = [](QStringList rows) {
        // Rows of the buffers begin with GZ_, so the filter leaves just the wages and orders that
        // are settled.
        rows.removeIf([](const QString& row) { return !row.startsWith("A055") && !row.startsWith("A058"); });
        return rows;
    };
    EXPECT_EQ(wages(everything(cn, "A001")), wages(before));
    // The whole history waits in the GZ_ tables, while each GZ_CAL_ table has a single row for
    // him.
    for (const auto& [waiting, count] : {std::pair("GZ_A055A001", records),
                                         {"GZ_CAL_A055A001", 1},
                                         {"GZ_A058A001", records},
                                         {"GZ_CAL_A058A001", 1}})
        EXPECT_EQ(cn.value("select count(*) from " + QString(waiting) + own).toInt(), count) << waiting;
    // Among the waiting wages one alone is marked as in force, namely the one he will have after
    // the approval.
    EXPECT_EQ(cn.value("select count(*) from GZ_A058A001" + own + " and left(Status,1)='1'").toInt(), 1);
    // Posts need no approval and must not turn up in a buffer.
    EXPECT_EQ(cn.value("select count(*) from GZ_A007A001" + own).toInt(), 0);
    const auto ofOthers = [&](QStringList rows) {
        // Removes each row in which his number occurs, in whatever column; the rest must be as it
        // was.
        rows.removeIf([&](const QString& row) { return row.contains(liu.person); });
        return rows;
    };
    EXPECT_EQ(ofOthers(everything(cn, "A001")), ofOthers(before));

    // Somebody else works on him meanwhile.
    cn.Execute("update A001A001 set A0114='示例县'" + own);
    // His main record has changed since he was taken. Saving now would overwrite the work of the
    // other, so it is refused.
    EXPECT_THROW(intake->save(), std::runtime_error);
}

// Without wages, when the officer leaves before the end.
TEST_F(NewOffice, EntriesCanBeKeptWithoutWages) {
    open("事业行政管理人员", 2026);
    // Both are noted before he is added: the number of persons shows whether he arrived, the
    // greatest ID where he was put.
    const int persons = cn.value("select count(*) from A001A002").toInt(),
              greatest = cn.value("select max(ID) from A001A002").toInt();
    enter("A0141='1990-08-01',G0144='04',C0125='21',C0170='0306',C0150='2003-05-01'");
    intake->reform();
    assess();
    intake->compute();
    // Somebody has revoked his department meanwhile.
    calculation.Execute("update A001A002 set E0122='010199'");
    // Saving with wages and keeping the entries alone both check the department, and both refuse
    // before they have written a person.
    EXPECT_THROW(intake->save(), common::PlaceGone);
    EXPECT_THROW(intake->keepEntries(), common::PlaceGone);
    EXPECT_EQ(cn.value("select count(*) from A001A002").toInt(), persons);
    calculation.Execute("update A001A002 set E0122='010101'");
    intake->keepEntries();
    EXPECT_EQ(cn.value("select count(*) from A001A002").toInt(), persons + 1);
    // He is put at the end, 100 after the last ID. I0107 and A0160 stay empty, as he has no wages
    // in force.
    EXPECT_EQ(text(cn, "select ID,C0170,I0107,A0160 from A001A002 where A0101='新同志'"),
              "\n" + std::to_string(greatest + 100) + " 0306 - -");
    const QString own = " where A0100 in (select A0100 from A001A002 where A0101='新同志')";
    for (const char* wages : {"A055A002", "A058A002", "GZ_A055A002"})
        EXPECT_EQ(cn.value("select count(*) from " + QString(wages) + own).toInt(), 0) << wages;
    // The assessments are kept, one for each year from 2006 to 2025; the current year 2026 has
    // none yet.
    EXPECT_EQ(cn.value("select count(*) from A025A002" + own).toInt(), 20);
}

// An office that approves for itself has no use for buffers.
TEST_F(NewOffice, WhatNeedsNoApprovalIsSettledAtOnce) {
    // Must come before open, which reads the settings of the business from this table.
    cn.Execute("update GZ_BusinessItem set overstate=0 where BusinessID=9");
    open("机关公务员", 2010);
    enter("A0141='1990-08-01',G0144='04',C0125='11',C0117='210',G0132='2000-05-01'");
    intake->reform();
    assess();
    intake->compute();
    intake->save();
    const QString own = " where A0100 in (select A0100 from A001A001 where A0101='新同志')";
    // The last step of the history is in force at once, grade 22 step 6 as in the test
    // CivilServant, and nothing in Status2 marks it as waiting.
    EXPECT_EQ(
        text(cn, "select E5806,E5804,isnull(Status2,'') from A058A001" + own + " and left(Status,1)='1'"),
        "\n22 06 -");
    // With no approval to come, a row left in a buffer would stay there for good.
    for (const char* buffer : {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001", "GZ_CAL_A058A001"})
        EXPECT_EQ(cn.value("select count(*) from " + QString(buffer) + own).toInt(), 0) << buffer;
}

// The intake holds its category as long as it lives. Neither another business of the same user nor
// an intake of a second user may start beside it, as they would share one calculation database.
TEST_F(NewOffice, OneProgramWorksOnACategory) {
    open("机关公务员", 2026);
    // A copy, because the settings are handed on while the intake is still in use.
    const auto settings = intake->settings();
    EXPECT_THROW(business::CBusiness({calculation, cn, "SA"}, settings), business::BusinessRefused);
    EXPECT_THROW(Intake({calculation, cn, "WANG", "王芳"}, settings, {}), business::BusinessRefused);
}

}  // namespace
