/*
 * Checks how wages are computed anew from the standards, whom the correction leaves alone and what
 * its log says. Each test puts persons into the database of Office, builds a Correction, which
 * decides at once who is changed or kept, and looks at the wages after write(). The expected
 * amounts depend on the standards in that database.
 */
#include "reportkit/Correction.h"

#include <gtest/gtest.h>

#include "common/Tables.h"
#include "reportkit/tests/Office.h"

using namespace reportkit;

namespace {

class CorrectionTest : public testing::Test, public Office {
  protected:
    // Both texts are pairs of field and value, separated by blanks; main goes to the person's own
    // record, wage to his wage record.
    void staff(const QString& name, const QString& wage, const QString& main = {}) {
        add("A001A002", name, main);
        add("A058A002", name, wage);
    }
    QString wageOf(const QString& name) {
        // Post, scale, their sum and the whole wage, in this order. An amount that is missing
        // reads as 0.
        const ado::Recordset row = cn.Execute(
            "select I5807,I5809,C5804,C5877 from A058A002 where A0100=? and left(Status,1)='1'", {name});
        QStringList out;
        for (int column = 0; column < 4; ++column) out << QString::number(row.row().number(column));
        return out.join(' ');
    }
};

TEST_F(CorrectionTest, WagesFollowTheStandards) {
    // For 甲 the standards 2130 and 197 rise by 50 thousandths to 2236.5 and 206.85, rounded 2237
    // and 207, together 2444. For 乙 the allowances come on top: 652 + 12.3 + 1 + 2 + 3 = 670.3.
    const struct {
        const char *name, *wage, *main, *right;
    } cases[] = {
        {"甲", "C5806=102 I5808=10 I5807=1", "C9539=50", "2237 207 2444 2444"},
        {"乙", "C5806=306 I5808=5 C5865=12.3 C5866=1 C5868=2 C5869=3", "", "540 112 652 670.3"},
        {"丙", "C5806=213 I5808=65", "C9539=-10", "550 2600 3150 3150"},
        {"丁", "C5806=301 I5808=40", "C9539=100", "913 1007 1920 1920"},
        // Whose wage can't be computed keeps it.
        {"戊", "C5806=301 I5808=41 I5807=7", "", "7 0 0 0"},
        {"己", "E5831=900 C5877=900", "", "0 0 0 900"},
        {"庚", "C5806=109 I5808=03 I5807=8", "C9539=x", "8 0 0 0"},
        {"辛", "C5806=111 I5808=03 I5807=9", "", "9 0 0 0"},
        {"壬", "C5806=109 I5808=03 I5807=6", "", "6 0 0 0"},
    };
    for (const auto& each : cases) staff(each.name, each.wage, each.main);
    add("A055A002", "壬");
    // This open business alone keeps the wage of 壬 from being corrected.
    cn.Execute("insert into GZ_A055A002(B0110,A0100,ID,Status,Status2) values('09','壬',1,'1000000000',?)",
               {"1,4、正常晋升,##1"});
    // He has no wage record, so he is missing in the cases and shows up among the kept.
    add("A001A002", "癸");

    Correction correction(order);
    EXPECT_EQ(correction.changed(), QStringList({"甲（岗位工资1改为2237）", "乙（岗位工资0改为540）",
                                                 "丙（岗位工资0改为550）", "丁（岗位工资0改为913）"}));
    EXPECT_EQ(correction.kept(),
              QStringList({"戊：标准中没有薪级“41”", "己：没有岗位等级", "庚：工资提高千分比“x”不是数字",
                           "辛：标准中没有岗位等级“111”", "壬：有未办结的工资业务", "癸：没有当前工资记录"}));
    correction.write();
    for (const auto& each : cases) EXPECT_EQ(wageOf(each.name), each.right) << each.name;
    // A second correction computes the same amounts and finds nothing to do.
    EXPECT_TRUE(Correction(order).changed().isEmpty());

    // An entry may hold several lines; joining and splitting gives one index to each. The 10 in
    // the first counts the nine cases and 癸, kept persons included.
    const QStringList log = correction.log().join('\n').split('\n');
    EXPECT_EQ(log[0], "测试局校正总记录数：#- 10  -#人次");
    EXPECT_EQ(log[1], "##   1          姓名: 甲         出生日期:");
    EXPECT_EQ(
        log[2],
        "原工资项目:   岗位等级: 102   岗位工资: 1       薪级: 10   薪级工资:    基本工资:    工资合计:");
    EXPECT_EQ(log[3], "提高:5.00");
    EXPECT_EQ(log[4],
              "修改后工资:   岗位等级: ### 岗位工资: 2237       薪级: ###  薪级工资: 207   基本工资: 2444   "
              "工资合计: 2444");
}

// An allowance of the office's own belongs to the wage like the others.
TEST_F(CorrectionTest, NoAllowanceIsLost) {
    common::addSetColumn(cn, {"A058", "A002"}, "C5801", "numeric(10,2)");
    cn.Execute("insert into sr_builtitem(setid,typeid,fieldname) values('A058','A002','C5801')");
    // 2130 + 197 = 2327, and 300 of the new allowance make 2627. So 甲 is right already and stands
    // in neither list.
    const QString wage = "C5806=102 I5808=10 I5807=2130 I5809=197 C5804=2327 C5877=2627 C5801=300";
    staff("甲", wage);
    staff("乙", wage, "C9539=50");
    staff("丙", "C5806=212 I5808=07 E5831=590 C5804=590 C5877=590");
    const Correction correction(order);
    EXPECT_EQ(correction.changed(), QStringList("乙（岗位工资2130改为2237）"));
    EXPECT_EQ(correction.kept(), QStringList("丙：在领见习期工资"));
    correction.write();
    // 2237 + 207 = 2444, and the 300 are still in the 2744.
    EXPECT_EQ(wageOf("乙"), "2237 207 2444 2744");
}

TEST_F(CorrectionTest, FieldStaffHaveStandardsOfTheirOwn) {
    staff("甲", "C5806=212 I5808=10", "A8100=15");
    // Post 212 is row 22 of the standards, 12 + 10. With 197 for the scale the sum is 974.
    cn.Execute("update ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE set dzyw=777 where [岗位]='22'");
    Correction(order).write();
    EXPECT_EQ(wageOf("甲"), "777 197 974 974");
}

TEST_F(CorrectionTest, AChangeMeanwhileStopsAll) {
    staff("甲", "C5806=102 I5808=10");
    staff("乙", "C5806=102 I5808=10");
    // The first change stays in the database, and the second correction is built on top of it.
    for (const char* change : {"update A058A002 set I5808='11' where A0100='乙'",
                               "update A001A002 set C9539='100' where A0100='甲'"}) {
        Correction correction(order);
        cn.Execute(change);
        EXPECT_THROW(correction.write(), std::runtime_error) << change;
        // 甲 isn't written even when the change concerned 乙: one difference stops the whole
        // correction.
        EXPECT_EQ(wageOf("甲"), "0 0 0 0");
    }
}

}  // namespace
