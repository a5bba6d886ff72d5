/*
 * Checks the yearly bonus register of a unit: who is in it, which wage and result hold for 2025,
 * and what the bonus and totals come to. Persons are written through Office and the helpers below;
 * then a Register is built from the order and either saved and read back by row, or asked directly
 * through count and values. UnitSets is asked about persons whom the register leaves out or can't
 * pay. A Register is built after the records are written, and anew when they change.
 */
#include "reportkit/Register.h"

#include <gtest/gtest.h>

#include "reportkit/tests/Office.h"

using namespace reportkit;

namespace {

// Office is a base, so its constructor has opened cn and written unit 09 before SetUp adds the
// department.
class RegisterTest : public testing::Test, public Office {
  protected:
    void SetUp() override {
        cn.Execute(
            "insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag,codelevel) "
            "values('0901','UM','09','财务科','C001','1','',2)");
    }
    // E0122=0901 points at the department from SetUp, which the fifth column shows by its name.
    // What stands in main joins the main record; when it's empty, the trailing space is skipped by
    // add.
    void servant(const QString& name, const QString& wage, const QString& results, const QString& main = {}) {
        add("A001A001", name, "A0107=1 A0111=1970-05-01 E0122=0901 " + main);
        add("A007A001", name, "C0716=211");
        add("A058A001", name, wage);
        assess("A001", name, results);
    }
    void worker(const QString& name, const QString& wage, const QString& results) {
        add("A001A021", name, "A0107=2 A0111=1980-01-02 E0122=0901");
        add("A013A021", name, "A1305=3");
        add("A058A021", name, wage);
        assess("A021", name, results);
    }
    void retired(const QString& name, const QString& date, const QString& wage) {
        add("A001A003", name, "A0107=2 A0111=1965-06-30 E0122=0901 G0124=" + date);
        add("A058A003", name, wage);
    }
};

// Columns 7 to 9 hold the results of 2023 to 2025, 10 to 13 the parts of the wage, 14 the bonus
// and 15 the remark. For 甲 that is 510 + 900 + 300 = 1710; his result of 2022 is too old to
// appear.
TEST_F(RegisterTest, TellsWagesResultsAndBonus) {
    servant("甲", "E5803=510 E5805=900 C5801=300", "2022:14 2023:11 2024:12 2025:12");
    servant("乙", "E5831=1000", "2025:14");  // on probation: half, whatever the result
    // An E5831 of zero doesn't hide E5803: 400 is shown, and half of it, 200, is paid.
    servant("丙", "E5831=0.00 E5803=400", "2025:12", "C0125=1A");
    servant("丁", "E5803=400 E5805=800", "2024:13 2025:12");
    // A 14 in 2025 sets the parts of the wage to 0, while 丁's 13 in 2024 costs him nothing and is
    // merely remarked on.
    servant("戊", "E5803=400 E5805=800 C5801=10", "2023:13 2025:14");
    servant("己", "E5803=400", "2023:14 2024:12");
    // Both results have the same date, so the one written last, 22, holds. The bonus is 200 + 600
    // = 800.
    worker("庚", "E5811=200 I5807=600", "2025:21 2025:22");
    worker("辛", "E5831=450", "2025:25");
    // The last day of June is the border: 壬 gets half of 650, which is 325, and 癸, one day later,
    // the full 1000. 子 left before the year began and isn't listed.
    retired("壬", "2025-06-30", "E5811=100 I5807=500 C5801=50");
    retired("癸", "2025-07-01", "E5803=300 E5805=700");
    retired("子", "2024-12-31", "E5803=300");
    add("A058A001", "甲", "E5803=1", false);  // a former wage

    Register(order).save("( 2025 )名册", path());
    const char* rows[] = {
        "'( 2025 )名册||||||||||||||",
        "'单位名称：|||'测试局|||||||||'金额单位：元||",
        "1|'甲|'1970-05-01|'男|'财务科 科员|'1|'优秀|'称职|'称职|510|900|300||1710|",
        "2|'乙|'1970-05-01|'男|'财务科 科员|'1|||'不称职|1000||||500|'试用期考核奖50% ",
        "3|'丙|'1970-05-01|'男|'财务科 科员|'1|||'称职|400|0|0||200|'试用期考核奖50% ",
        "4|'丁|'1970-05-01|'男|'财务科 科员|'1||'基本称职|'称职|400|800|||1200|'2024年基本称职",
        "5|'戊|'1970-05-01|'男|'财务科 科员|'1|'基本称职||'不称职|0|0|0||0|'2023年基本称职2025年不称职",
        "6|'己|'1970-05-01|'男|'财务科 科员|'1|'不称职|'称职||0||||0|'2025年无考核结果",
        "7|'庚|'1980-01-02|'女|'财务科 高级工|'2|||'合格|200|600|||800|",
        "8|'辛|'1980-01-02|'女|'财务科 高级工|'2|||'见习期不定等次|450||0||225|'试用期考核奖50%",
        "9|'壬|'1965-06-30|'女|'财务科|'3||||100|500|50||325|'6月30日之前到龄退休考核奖50%",
        "10|'癸|'1965-06-30|'女|'财务科|'3||||300|700|0||1000|",
    };
    // The first two lines are the title and the unit. Row 4 has the years as headings, so from the
    // third line on the persons stand three rows below their index, beginning in row 5.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(row(i + 1, 15), rows[i]);
    EXPECT_EQ(row(4, 9), "||||||'2023|'2024|'2025");
    for (int i = 2; i < int(std::size(rows)); ++i) EXPECT_EQ(row(i + 3, 15), rows[i]);
    EXPECT_EQ(row(15, 15), "||||||||||||||");
    // Ten persons end in row 14, yet the totals stay in row 19. The bonuses add up to 1710 + 500 +
    // 200 + 1200 + 800 + 225 + 325 + 1000 = 5960.
    EXPECT_EQ(row(19, 15), "'合计|||||||||3360|3500|350||5960|");
}

// They were at work all year: with the result that they had then, if anybody knows it. Nobody counts twice.
TEST_F(RegisterTest, WhoRetiredAfterTheYearHasHisBonus) {
    servant("甲", "E5803=510 E5805=900 C5801=300", "2024:13 2025:12");
    servant("乙", "E5803=400 E5805=800", "2025:14");
    worker("丙", "E5811=200 I5807=600", "2025:21");
    servant("丁", "E5803=400", "2025:12");
    retired("丁", "2026-01-31", "E5803=400");  // his former records still stay where he worked
    // He has no result at all, but retired after 2025, so he gets the whole 300 + 700.
    retired("戊", "2028-01-31", "E5803=300 E5805=700");
    retire("A001", "甲", {2026, 1, 31});
    retire("A001", "乙", {2028, 1, 31});
    retire("A021", "丙", {2026, 1, 31});
    Register(order).save("", path());
    const char* rows[] = {
        "1|'丁|'1970-05-01|'男|'财务科 科员|'1|||'称职|400||||400|",
        "2|'甲|'1970-05-01|'男|'财务科|'1||'基本称职|'称职|510|900|300||1710|'2024年基本称职",
        "3|'乙|'1970-05-01|'男|'财务科|'1|||'不称职|0|0|||0|'2025年不称职",
        "4|'丙|'1980-01-02|'女|'财务科|'2|||'优秀|200|600|||800|",
        "5|'戊|'1965-06-30|'女|'财务科|'3||||300|700|0||1000|"};
    for (int i = 0; i < int(std::size(rows)); ++i) EXPECT_EQ(row(i + 5, 15), rows[i]);
    EXPECT_EQ(row(19, 15), "'合计|||||||||1410|2200|300||3910|");
}

// gone names those who were assessed in a category for 2025 and are now in another. 丁 has a result
// for 2024 alone and isn't named. 丙 retired from A001 and isn't named either, whereas 辛, who
// retired from A023, is.
TEST_F(RegisterTest, WhoChangedTheCategorySinceTheYearIsNamed) {
    for (const char* name : {"甲", "乙", "丙"}) servant(name, "E5803=510 E5805=900", "2024:12 2025:12");
    servant("丁", "E5803=510", "2024:12");
    worker("庚", "E5811=200 I5807=600", "2025:21");
    move("A001", "甲", "A002");
    move("A001", "乙", "A022");
    move("A001", "丁", "A022");  // before the assessment
    retire("A001", "丙", {2026, 1, 31});
    move("A021", "庚", "A001");
    add("A001A023", "辛");
    assess("A023", "辛", "2025:22");
    retire("A023", "辛", {2026, 1, 31});
    const UnitSets sets(order);
    EXPECT_EQ(sets.gone("A001"), QStringList({"甲（现为事业单位工作人员）", "乙（现为机关离岗退养人员）"}));
    EXPECT_EQ(sets.gone("A021"), QStringList("庚（现为机关公务员）"));
    EXPECT_EQ(sets.gone("A023"), QStringList("辛（现为离退休人员）"));
    EXPECT_EQ(sets.gone("A002"), QStringList());
}

// A probation wage that starts in 2026 (甲) or an A0141 in 2026 (丙) keeps a person out. 乙, 丁 and 戊
// remain.
TEST_F(RegisterTest, WhoBeganAfterTheYearIsNotInIt) {
    servant("甲", "E5831=685 E5845=2026-01-01", "");
    servant("乙", "E5831=685 E5845=2025-12-01", "");
    add("A001A001", "丙", "A0141=2026-01-15");
    servant("丁", "E5803=510 E5881=30 E5845=2026-01-01", "");  // his former wage was replaced
    add("A001A021", "戊");
    assess("A021", "戊", "2025:22");
    const Register all(order);
    ASSERT_EQ(all.count(), 3);
    EXPECT_EQ(all.values(0)[1], "乙");
    // values counts from 0, so 13 is the bonus that the sheet has in column 14: half of 685 is
    // 342.5.
    EXPECT_EQ(all.values(0)[13], 342.5);
    EXPECT_EQ(all.values(1)[1], "丁");
    EXPECT_EQ(all.values(2)[14], "没有工资记录");
    const UnitSets sets(order);
    EXPECT_EQ(sets.unpaid("A001", sets.staff("A001")), QStringList());
    EXPECT_EQ(sets.unpaid("A021", sets.staff("A021")), QStringList("戊（没有工资记录）"));
}

// The wage that had begun by the end of 2025 counts. 甲 has 480 from 2021, 500 from July 2025 and
// 510 from 2026, so 500 is paid.
TEST_F(RegisterTest, ARiseSinceTheYearDoesNotCount) {
    servant("甲", "E5803=510 E5845=2026-01-01", "2025:12");
    for (const char* former : {"E5803=480 E5845=2021-01-01", "E5803=500 E5845=2025-07-01"})
        add("A058A001", "甲", former, false);
    servant("乙", "E5803=400 E5845=2025-12-01", "2025:12");
    servant("丙", "E5803=380 E5845=2026-01-01", "2025:12");  // nothing before it is known
    const Register all(order);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(all.values(i)[13], QList<int>({500, 400, 380})[i]);
}

// The form has room for 14 persons in rows 5 to 18. Forty persons fill rows 5 to 44 and push the
// totals down to row 45.
TEST_F(RegisterTest, TotalsStandBelowAnyNumberOfPersons) {
    Register(order).save("", path());
    EXPECT_EQ(row(19, 15), "'合计|||||||||0|0|0||0|");
    for (int i = 0; i < 40; ++i) servant(QString("人%1").arg(i), "E5803=100", "2025:12");
    Register(order).save("", path());
    EXPECT_EQ(row(44, 15).left(8), "40|'人39|");
    EXPECT_EQ(row(45, 15), "'合计|||||||||4000|0|0||4000|");
}

TEST_F(RegisterTest, ShowsWhatTheUserMaySee) {
    servant("甲", "E5803=100", "2025:12");
    servant("乙", "E5803=100", "2025:12");
    worker("庚", "E5811=200", "2025:21");
    // The condition hides 甲 and the granted category shuts out 庚, which leaves 乙.
    order.viewer.rights.D_Priv = {{common::Granted::everything(), "#$%&.A0101<>'甲'"}};
    order.viewer.rights.TYPE_PRIV = common::Granted({"A001"});
    const Register some(order);
    ASSERT_EQ(some.count(), 1);
    EXPECT_EQ(some.values(0)[1], "乙");
    order.viewer.rights.F_Priv = common::Granted({"A001", "A0101"});
    // Braces are needed here: Register(order) as a statement of its own would declare a new
    // variable named order.
    EXPECT_THROW(Register{order}, std::runtime_error);
}

}  // namespace
