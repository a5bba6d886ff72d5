// What is different for one person who comes from elsewhere. The sample's people, as in the tests of their
// kinds.
#include <gtest/gtest.h>

#include "Office.h"

namespace {

struct Newcomer {
    const char *name, *changes, *fields, *whole, *alone;  // in the reform of an office, and as a newcomer
};

void compare(const char* category, const std::vector<Newcomer>& newcomers) {
    for (const Newcomer& each : newcomers)
        for (const bool isAlone : {false, true}) {
            testing::Office office(category);
            office.cn.Execute("update " + office.main() +
                                  " set A0160=case A0101 when ? then '1' else '2' end," + each.changes,
                              {each.name});
            office.request.persons += QString(" where A0101='%1'").arg(each.name);
            if (isAlone) office.request.options = reform::intake;
            EXPECT_EQ(reform::run(office.cn, office.request).reformed, 1);
            EXPECT_EQ(office.values(each.name, each.fields), isAlone ? each.alone : each.whole)
                << each.changes;
            EXPECT_EQ(office.values(each.name, "A5515", "A055" + QString(category)), isAlone ? "01" : "21");
        }
}

TEST(Newcomers, CivilServants) {
    compare(
        "A001",
        {
            // The former post is the present one: no remark.
            {"程国栋", "C0118='109'", "E0106,E0104,G0127", "20 05 按照低一职务套改", "20 05"},
            // It never takes away what the present one gives.
            {"程国栋", "C0118='109',C0101=9,C0191=4", "E0106,E0104,G0127", "21 05 按照低一职务套改", "20 05"},
            // Another post of the same rank: one grade above its place, for more than its wage.
            {"程国栋", "C0118='209'", "E0106,G0127", "20 按照低一职务套改", "19 按照低一职务套改"},
            // Five years come on top, half of one counts for who began before July.
            {"潘秋菊", "G0103=2.5,A0141='1996-06-01',C0108=null", "C0108", "13", "14"},
            {"潘秋菊", "C0117='213',C0118=null,G0144='04',A0141='2005-06-01'", "E0103,E0131,E0175", "685 685",
             "380 685 685"},
            // On probation he formerly had the one amount of his education.
            {"潘秋菊", "C0117='213',C0118=null,G0144='02',C0116=530,A0141='2005-11-01',C0163=3",
             "E0175,C0106", "710 46", "710 180"},
            // Who left the army in 2007 keeps a local post that is better.
            {"程国栋", "C0158='0',C0300='11',C0409='1998-03-01',C0299='2007-01-01'", "C0117,G0127",
             "210 按部队职务套改", "109 按地方职务套改"},
        });
}

TEST(Newcomers, StaffOfInstitutions) {
    compare(
        "A002",
        {
            {"余慧", "C0170='0105',C9539='100',C0168=null,G0135=null,G0136=null", "E0131", "685", "754"},
            {"余慧",
             "G0144='021',C0108=3,A0141='2004-08-01',C0151='2004-05-01',C0170='0103',C0155=1,C0161=null,C0102=null",
             "C0172", "04", "09"},
        });
}

// Geological field staff earn more on probation, in the wage record and for the years that follow too.
TEST(Newcomers, FieldStaffOnProbationGetTheirOwnWage) {
    testing::Office office("A002");
    office.cn.Execute("update A001A002 set C0170='0105' where A0101='江川'");
    office.request.persons += " where A0101='江川'";
    office.request.options = reform::intake;
    EXPECT_EQ(reform::run(office.cn, office.request).reformed, 1);
    EXPECT_EQ(office.values("江川", "I0114,E0131"), "790 790");
    EXPECT_EQ(office.values("江川", "E5831,C5804,C5877", "A058A002"), "790 790 790");
}

// Whatever results an office has chosen to fill, the years that follow need his wage record.
TEST(Newcomers, WageRecordNeedsNoSettings) {
    std::string records[2];
    for (const bool isChosen : {false, true}) {
        testing::Office office("A002");
        office.request.persons += " where A0101='余慧'";
        office.request.options = reform::intake;
        office.cn.Execute("delete from A058A002 where B0110+A0100 in (" + office.request.persons + ")");
        if (!isChosen) office.request.entries = office.request.sets = "";
        EXPECT_EQ(reform::run(office.cn, office.request).reformed, 1);
        records[isChosen] =
            office.values("余慧", "ID,C5806,I5806,I5807,I5808,I5809,C5804,C5877,E5845,E5881", "A058A002");
    }
    EXPECT_EQ(records[0], records[1]);
    EXPECT_NE(records[0], "");
}

// By the rules of another group he gets nothing, so he is left out.
TEST(Newcomers, OnlyTheRulesOfTheirGroupCount) {
    testing::Office office("A002");
    office.request.persons += " where A0101='余慧'";
    office.request.options = reform::intake;
    office.request.options.group = "13";
    EXPECT_EQ(reform::run(office.cn, office.request).leftOut.size(), 1);
    office.request.options.group = "12";
    EXPECT_EQ(reform::run(office.cn, office.request).reformed, 1);
}

}  // namespace
