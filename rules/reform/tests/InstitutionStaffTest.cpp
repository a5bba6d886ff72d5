// Staff of institutions, computed by hand from the rules and the standards of the sample.
#include <gtest/gtest.h>

#include "Office.h"
#include "postmove/TransferTables.h"
#include "postmove/clsBusiness.h"

namespace {

struct Institution : testing::Office {
    Institution() : Office("A002") {}
    reform::Outcome reform(const QString& name, const QString& changes) {
        cn.Execute("update A001A002 set A0160='2' where A0101<>?", {name});
        if (!changes.isEmpty()) cn.Execute("update A001A002 set " + changes + " where A0101=?", {name});
        return reform::run(cn, request);
    }
    std::string nextRise(const QString& name) {
        return Office::nextRise("2、正常晋升工资", name, "I5808,I5809,C5804");
    }
    // What the transfer library makes of him in the year after the reform.
    std::string nextState(const QString& name, const QString& fields,
                          bool (postmove::clsBusiness::*transfer)(const QString&, const QString&,
                                                                  const QString&)) {
        postmove::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2007, 3, 1), QTime(8, 0)));
        const ado::Recordset found = cn.Execute("select B0110,A0100 from A001A002 where A0101=?", {name});
        const ado::Row person = found.row();
        cn.Call("GT_SY_DataImport", {" and A0100='" + person.text(1) + "'"});
        postmove::clsBusiness library;
        library.setCn(&cn);
        library.doConnectToMDB();
        library.doConnectToSQL();
        (library.*transfer)(person.text(0), person.text(1), "A002");
        const ado::Recordset states = cn.Execute(
            "select a.GZBDYY," + fields +
                " from GT_A055A002 a,GT_A058A002 w where a.A0100=? and w.A0100=a.A0100 and w.ID=a.ID order by a.ID",
            {person.text(1)});
        QStringList out;
        for (const ado::Row row : states)
            for (size_t i = 0; i < states.columns().size(); ++i) out << row.text(int(i));
        return out.join(' ').toStdString();
    }
};

TEST(InstitutionStaff, WagesAreThoseComputedByHand) {
    struct Case {
        const char *name, *changes;
        const char* result;  // post wage, scale, scale wage, total, increase, remark
        const char* rise;
    };
    // Scales: 1 + reform years / 2 + years in post / 2 + 2 for each post grade above the lowest.
    const std::vector<Case> cases{
        // Management, grade 7 of 10 since 2003, at work since 1990: 1 + 8 + 2 + 6.
        {"薛振华", "", "720 17 341 1061 543", "18 365 1085"},
        // Professional, grade 10 of 13 since 2000, at work since 1994: 1 + 6 + 3 + 6.
        {"余慧", "", "680 16 317 997 552", "17 341 1021"},
        // Two scales high, one floating.
        {"余慧", "C0124='11',C0133='12',C0416='11'", "680 19 391 1071 626 高定,浮动薪级", "20 417 1097"},
        // Grade 7 for 9 years, 25 count: 1 + 12 + 4 + 6; two scales low, three floating.
        {"余慧",
         "C0170='0102',C0155=9,C0108=25,C0161='0103',C0102=8,G0144='01',C0124='12',C0133='12',C0416='13'",
         "680 24 527 1207 762 低定,浮动薪级", "25 555 1235"},
        // A doctor in his second year, grade 12: 1 + 1 + 0 + 2, but no less than 14.
        {"余慧", "G0144='00',C0108=3,C0170='0103',C0155=1,C0161=null,C0102=null",
         "590 14 273 863 418 按照学历套改", "15 295 885"},
        // Geological field staff, grade 10 since 1999, at work since 1992: 1 + 7 + 4 + 6.
        {"江川", "", "880 18 365 1245 789", "19 391 1271"},
        // Worker, grade 4 of 5 since 1999, at work since 1990: 1 + 8 + 4 + 2.
        {"孟大山", "", "575 15 248 823 153", "16 264 839"},
        // For two years only, after 13 years in grade 5: 1 + 8 + 1 + 2 is less than 1 + 8 + 6.
        {"孟大山", "C0156=2,C0109=13", "575 15 248 823 153 按照低一职务套改", "16 264 839"},
        // 0304 in the army since 1998 is grade 5, above his local grade 7: 1 + 8 + 4 + 10.
        {"薛振华", "C0158='0',C0300='08',C0400='09',C0409='1998-03-01',C0410='1994-05-01'",
         "1045 23 499 1544 1026 按部队职务套改", "24 527 1572"},
        // On probation after university; 420 before. Field staff earn more.
        {"余慧", "C0170='0105',C0168=null,G0135=null,G0136=null,C0116=420", "685 265", ""},
        {"江川", "C0170='0105'", "790 334", ""},
        // Learning a trade: without an education by the year of it.
        {"孟大山", "C0170='0207',G0144='05'", "620 -50", ""},
        {"孟大山", "C0170='0207',G0144=null,C0123='1023'", "610 -60", ""},
        {"孟大山", "C0170='0206',A0141='2006-03-01'", "450 -220", ""},
    };
    for (const Case& each : cases) {
        Institution office;
        // Who is set back to wait gets the same again.
        for (const char* changes : {each.changes, "A0160='1'"}) {
            EXPECT_EQ(office.reform(each.name, changes).reformed, 1) << each.name;
            EXPECT_EQ(office.values(each.name, "I0107,C0172,I0109,I0114,C0106,G0127"), each.result)
                << each.name << " " << each.changes;
        }
        EXPECT_EQ(office.values(each.name, "A5515,E5507,M5510", "A055A002"), "21 2006 李梅");
        EXPECT_EQ(office.nextRise(each.name), each.rise) << each.name << " " << each.changes;
    }
}

TEST(InstitutionStaff, AthletesGetTheirAllowances) {
    Institution office;
    // Four years make the third step, 700; the winner of a provincial championship gets 730.
    EXPECT_EQ(office.reform("田野", "").reformed, 1);
    EXPECT_EQ(office.values("田野", "E0104,A3102,A3103,C0174,A0160"), "03 700 730 1430 2");
    EXPECT_EQ(office.values("田野", "I5817,I5818,I5819,C5877", "A058A002"), "03 700 730 1430");
    // Each year one step more.
    EXPECT_EQ(office.Office::nextRise("9、运动员年度升档", "田野", "I5817,I5818,C5804,E5881"),
              "04 715 1445 15");
    EXPECT_EQ(
        office.nextState("田野", "w.JCJTDC,w.JCJT,w.CJJT", &postmove::clsBusiness::doTransferYDYBusiness),
        "26 04 715 730");
}

// One group rises like the others, another gets a fixed allowance for ever.
TEST(InstitutionStaff, AllAthletesHaveTheirWholeWageAndOnlyStepsRise) {
    const struct {
        const char *group, *wage, *rise;
    } cases[] = {{"19", "53 03 700 1100 1100", "04 715 1115 15"}, {"1B", "55 600 600 600", ""}};
    for (const auto& [group, wage, rise] : cases) {
        Institution office;
        office.reform("田野", QString("A3105='204',A3104='205',C0125=null,A8100='%1'").arg(group));
        EXPECT_EQ(office.values("田野", "A5510", "A055A002") + " " +
                      office.values("田野", "I5817,I5818,C5804,C5877", "A058A002"),
                  wage);
        office.cn.Execute("update A055A002 set A5510='51' where A5510='55'");
        EXPECT_EQ(office.Office::nextRise("9、运动员年度升档", "田野", "I5817,I5818,C5804,E5881"), rise);
    }
}

// Teachers and nurses earn ten per cent more, which counts for the increase too: 445 before. The main record
// keeps the standards.
TEST(InstitutionStaff, WageRecordsAreRaisedByTheOwnRate) {
    for (const reform::Options& options : {reform::payreform, reform::staffbook}) {
        Institution office;
        office.request.options = options;
        office.reform("余慧", "C9539='100'");
        EXPECT_EQ(office.values("余慧", "I0107,I0109,I0114,E0175,C0106"), "680 317 997 1097 652");
        EXPECT_EQ(office.values("余慧", "C5806,I5806,I5807,I5808,I5809,C5804,C5877,E5831", "A058A002"),
                  "210 20 748 16 349 1097 1097 0");
        // Allowances entered since then stay.
        office.cn.Execute("update A058A002 set C5865=100 where left(Status,1)='1'");
        office.reform("余慧", "A0160='1'");
        EXPECT_EQ(office.values("余慧", "C5804,C5865,C5877", "A058A002"), "1097 100 1197");
    }
    Institution office;
    EXPECT_EQ(office.reform("余慧", "C9539='一成'").leftOut.size(), 1);
    // The tenth of the tables is the same one.
    office.request.options = reform::staffbook;
    office.reform("余慧", "C9539='100',G0146='0'");
    EXPECT_EQ(office.values("余慧", "I5807,I5809,C5804", "A058A002"), "748 349 1097");
}

TEST(InstitutionStaff, FieldStaffEarnMoreOnProbation) {
    Institution office;
    office.reform("江川", "C0170='0105',A0141='2005-08-01',G0144='01'");
    EXPECT_EQ(office.values("江川", "E0131,I0114"), "890 890");
}

TEST(InstitutionStaff, ProbationEndsAfterAYear) {
    Institution office;
    office.reform("余慧", "C0170='0105',A0141='2005-08-01'");
    // His post has grade 10, whose lowest scale is 9: 680 + 181 after 685.
    EXPECT_EQ(office.Office::nextRise("05、转正定级", "余慧", "C5806,I5808,C5804,E5881", 4),
              "210 09 861 176");
    // The transfer library goes by the education alone: grade 12, then a scale each year.
    EXPECT_EQ(office.nextState("余慧", "w.SYQGZ,w.ZYJSRYGWDJ,w.GWGZ,w.XJ,w.XJGZ",
                               &postmove::clsBusiness::doTransferSyZyjsBusiness),
              "14  22 590 07 151 02  22 590 08 165");
}

TEST(InstitutionStaff, ArmyCadresGetTheirOwnDatesBack) {
    const char* army =
        "C0158='0',C0300='08',C0400='09',C0409='1998-03-01',C0410='1994-05-01',C0150='2003-05-01',C0153=4";
    const char* kept = "C0146,C0153,convert(varchar(10),C0150,120),C0160,C0199,C0170";
    {
        Institution office;
        office.reform("薛振华", army);
        EXPECT_EQ(office.values("薛振华", kept), "0306 4 2003-05-01 0307 9 0304");
    }
    {
        Institution office;  // without a local post
        office.reform("薛振华", QString(army) + ",C0146=null");
        EXPECT_EQ(office.values("薛振华", kept), "0304 9 1998-03-01 0307 9 0304");
    }
    Institution office;  // the local post is higher
    office.reform("薛振华", QString(army).replace("'08'", "'12'"));
    EXPECT_EQ(office.values("薛振华", "I0114,G0127"), "1061 按地方职务套改");
}

// The kind of staff follows from the post; what an athlete was paid ends with his results.
TEST(InstitutionStaff, AnAthleteBecomesATeacher) {
    Institution office;
    office.reform("田野", "");
    office.cn.Execute("delete from A058A002 where A0100 in (select A0100 from A001A002 where A0101='田野')");
    office.reform("田野",
                  "A0160='1',A8100=null,C0125='51',C0170='0103',C0151='2003-05-01',G0144='04',G0132=null");
    EXPECT_EQ(office.values("田野", "A5510", "A055A002"), "22");
    EXPECT_EQ(office.values("田野", "I5807,I5818,I5819", "A058A002"), "590 0 0");
}

TEST(InstitutionStaff, WhoGetsNoResultKeepsWhatHeHadAndGoesOnWaiting) {
    Institution office;
    const reform::Outcome outcome = office.reform("余慧", "C0170=null,C0147=null,C0106=7");
    EXPECT_EQ(outcome.reformed, 0);
    ASSERT_EQ(outcome.leftOut.size(), 1);
    EXPECT_EQ(outcome.leftOut[0].name, "余慧");
    EXPECT_EQ(office.values("余慧", "A0160,C0106,C0168"), "1 7 445");
}

TEST(InstitutionStaff, StaffbookReformsByTheTables) {
    Institution office;
    office.request.options = reform::staffbook;
    office.reform("薛振华", "");
    EXPECT_EQ(office.values("薛振华", "I0107,C0172,I0109,I0114,C0106,A0160"), "720 17 341 1061 543 1");
    // Twice, with the tenths of a special group: 792 + 375 and once more a tenth, less 499 and its tenth.
    for (int run = 0; run < 2; ++run) {
        office.reform("薛振华", "G0131='19',G0146='0'");
        EXPECT_EQ(office.values("薛振华", "I0107,C0172,I0109,I0114,C0106"), "792 17 375 1284 735");
        EXPECT_EQ(office.values("薛振华", "C5806,I5815,I5807,I5808,I5809,C5804", "A058A002"),
                  "107 17 871 17 413 1284");
        EXPECT_EQ(office.cn
                      .value("select count(*) from A058A002 where E5845='2006-07-01' and B0110+A0100 in "
                             "(select B0110+A0100 from A001A002 where A0101='薛振华')")
                      .toInt(),
                  1);
    }
}

}  // namespace
