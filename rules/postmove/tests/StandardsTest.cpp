/*
 * Checks the lookups of clsGzbz, the translation of codes and the allowances of athletes. Each
 * test gets an installation of its own, whose standards file it may change before anything reads
 * it. SetUp points gzbz at that folder, and messages collects what is shown to the user, so a test
 * can tell a quiet empty answer from a reported error.
 */
#include <gtest/gtest.h>

#include "desktop/Messages.h"
#include "postmove/clsAthlete.h"
#include "postmove/clsGzbz.h"
#include "testing/Installation.h"

namespace {

class StandardsTest : public testing::Test {
  protected:
    void SetUp() override { gzbz.setAppPath(installation.folder()); }
    // Changes the standards file, as an administrator would.
    void change(const QString& sql) {
        ado::Connection file;
        file.OpenFile(installation.folder() + "/salary_standardtable.mdb", ado::Connection::ReadWrite);
        file.Execute(sql);
    }
    testing::Installation installation;
    postmove::clsGzbz gzbz;
    desktop::Messages messages;
};

TEST_F(StandardsTest, AnswersSingleAmounts) {
    // Without this amount the last case has nothing to answer and gives an empty text.
    change("update SM_WAGE_SY_ZYJS_GW_GZBZ set Geologic=null where GWDJ='23'");
    // The lookup of SyqInfo below spells the type in capitals and still finds 770: case doesn't
    // count in this key.
    change("update SM_WAGE_SYQ_INFO set TYPEID='SY_Xzgl_SYQ' where TYPEID='SY_XZGL_SYQ'");
    // What isn't in a table gives "0" in some methods and an empty text in others, so callers have
    // to expect both: grade 28 pays "0", post 13 has an empty reform result.
    const std::pair<QString, QString> cases[]{
        {gzbz.JgGwyJbGzbz("5", "3"), "2334"},  // any form of a number
        {gzbz.JgGwyJbGzbz("28", "01"), "0"},
        {gzbz.JgGwyZwGzbz("08", " 1 "), "640"},
        {gzbz.JgGwyZwGzbz("08", "2"), "590"},       // all but "1" is no leading post
        {gzbz.JgGwyTgb("09", "50", "20"), "1813"},  // as 48 and 16 years
        {gzbz.JgGwyTgb("11", "08", "77"), "2603"},  // years in the post don't matter
        {gzbz.JgGwyTgb("13", "08", "02"), ""},
        {gzbz.JgGwyTgb("09", "8", "02"), ""},  // years have two digits
        {gzbz.JgJsgrJsdjGzbz("15"), "125"},
        {gzbz.JgJsgrGwGzbz("15", "02"), "526"},
        {gzbz.JgPtgrGwGzbz("02"), "514"},
        {gzbz.SyJsgrGwGzbz("13", true), "615"},
        {gzbz.SyJsgrGwGzbz("13", false, true), "780"},
        {gzbz.SyXzglXJGzbz("14"), "273"},
        {gzbz.SyZyjsXJGzbz("14", true), "301"},  // 273 × 1.1 = 300.3
        {gzbz.SyZyjsGwGzbz("20", true), "748"},
        {gzbz.SyZyjsGwGzbz("20", true, true), "880"},  // no raise for geological staff
        {gzbz.SyZyjsGwGzbz("23", false, true), ""},
    };
    for (const auto& [answer, expected] : cases) EXPECT_EQ(answer, expected);
    // Institutions have reform tables too: 60 and 20 years count as 47 and 16.
    const auto standards = standards::Standards::open(installation.folder());
    EXPECT_EQ((*standards)[standards::SyXzglTgb].getStandard({"19", "60", "20"}), "34");
    EXPECT_EQ((*standards)[standards::SyqInfo].getStandard({"SY_XZGL_SYQ", "01"}), "770");
    EXPECT_TRUE(messages.shown().empty());
}

TEST_F(StandardsTest, ReportsWhatCantBeAnsweredOnceAQuestion) {
    // A text that is no number is an error and is shown, unlike the single digit "8" in the cases
    // above, which quietly finds nothing.
    EXPECT_EQ(gzbz.JgGwyTgb("09", "八", "02"), "");
    EXPECT_EQ(messages.texts(), QStringList("发生如下错误：“八”不是数字"));
    messages.clear();
    // A folder that isn't there: each of the two questions gives its usual answer for nothing
    // found and one message, hence 2.
    postmove::clsGzbz lost;
    lost.setAppPath(installation.folder() + "/nowhere");
    EXPECT_EQ(lost.JgGwyJbGzbz("05", "03"), "0");
    EXPECT_EQ(lost.JgGwyTgb("09", "08", "02"), "");
    ASSERT_EQ(messages.texts().size(), 2);
    EXPECT_TRUE(messages.texts()[0].startsWith("发生如下错误："));
}

TEST_F(StandardsTest, TranslatesCodesBothWays) {
    change("insert into sm_wage_fieldname_codeid values('GZBDYY','BY','GZBDYY_B')");
    // Two codes, 7A and 7B, share the business code 05, so the way back isn't unique; the test
    // expects 7A.
    change("insert into Sm_Wage_Business_Code values('BY','7A','GZBDYY_B','05','两年晋档')");
    change("insert into Sm_Wage_Business_Code values('BY','7B','GZBDYY_B','05','其他晋档')");
    // Opened after the inserts, so that they are loaded.
    const auto standards = standards::Standards::open(installation.folder());
    EXPECT_EQ(standards->getBusinessCode(" gzbdyy ", "7a"), "05");
    EXPECT_EQ(standards->getDBCode("GZBDYY", "05"), "7A");
    EXPECT_EQ(standards->getBusinessDescription("GZBDYY", "05"), "两年晋档");
    // A code without a translation comes back unchanged instead of empty.
    EXPECT_EQ(standards->getBusinessCode("GZBDYY", "99"), "99");
    EXPECT_EQ(standards->getDBCode("XL", "04"), "04");
}

TEST_F(StandardsTest, AthletesHaveFixedScales) {
    const postmove::clsAthlete scales;
    // Step 25 counts as 20 and pays 1170. At level 202 rank 201 moves past the equally paid 202 to
    // 203, 700; level 201 with rank 205 has nothing lower and stays at 700.
    const std::pair<int, int> cases[]{
        {scales.getYDY_DC(0).toInt(), 1},
        {scales.getYDY_DC(6).toInt(), 4},
        {scales.getYDY_DC(40).toInt(), 14},
        {scales.getYDY_JCJT("7"), 775},
        {scales.getYDY_JCJT("25"), 1170},
        {scales.getYDY_JCJT(""), 0},
        {scales.getYDY_JCJTmoney("07"), 775},
        {scales.getYDY_JCJTmoney("7"), 260},
        {scales.getYDY_CJJT("114", "108"), 340},
        {scales.getYDY_CJJT("119", "101"), 260},
        {scales.getYDY_CJJT("101", "109"), 260},
        {scales.getDSYDY_CJJT("202", "201"), 990},
        {scales.getDSYDY_CJJT("202", "201", true), 700},
        {scales.getDSYDY_CJJT("201", "205", true), 700},
        {scales.getDSYDY_CJJT("204", "999", true), 400},
        {scales.getDSYDY_CJJT("204", "999"), 0},
        {scales.getYDY_YCXJJ("101", "101"), 200000},
        {scales.getYDY_YCXJJ("114", "101"), 0},
    };
    for (const auto& [answer, expected] : cases) EXPECT_EQ(answer, expected);
}

// Kind, years, level, rank and placement of each row, and the allowances that follow.
TEST_F(StandardsTest, RepairsTheAllowancesOfAthletes) {
    ado::Connection cn;
    installation.open(cn);
    // Rows of the sample would show up in the comparison, which reads the whole table.
    cn.Execute("delete from A001A002");
    // Row a: 20 - 1 = 19 years give step 14 and 965; rank 103 lowered to 104 at level 102 pays
    // 960, together 1925. Row b: step 7 and 3 more make 10, 850; its '1' in A8115 turns level 105
    // and rank 102 into 101, 2000.
    const QStringList athletes{
        "'a','18',null,20,1,null,'102','103','02',null,null",   // a count from two others, one rank lower
        "'b','1A',9,null,null,'1','105','102',null,'11','13'",  // counts as the highest result; three steps
                                                                // up
        "'c','19',9,null,null,null,'204','201','02','12','19'",
        "'d','1B',9,null,null,null,'101','101',null,null,null",
        "'e','18',9,null,null,null,'101','1X','02',null,null",  // unreadable: stays
        "'f','15',9,null,null,null,'101','101',null,null,null",
    };
    for (const QString& athlete : athletes)
        cn.Execute(
            "insert into "
            "A001A002(A0100,A8100,C0108,G0102,G0104,A8115,A3105,A3104,A3107,C0124,C0145,B0110,A0141) "
            "values(" +
            athlete + ",'01','2000-1-1')");
    postmove::clsAthlete(&cn).doDealSyAthlete(" and B0110='01'");
    QStringList found;
    for (const ado::Row row : cn.Execute("select * from A001A002 order by A0100"))
        found << QStringList{row.text("A0100"), row.text("C0108"), row.text("E0104"), row.text("A3102"),
                             row.text("A3103"), row.text("C0174"), row.text("A8114"), row.text("A0160")}
                     .join(' ');
    // Row d has 600 twice, as the total and in A8114, with blanks for the step and the two parts.
    EXPECT_EQ(found, QStringList({"a 19 14 965 960 1925  2", "b 9 10 850 2000 2850  2",
                                  "c 9 01 670 400 1070  2", "d 9    600 600 2", "e 9      2", "f 9      "}));
}

}  // namespace
