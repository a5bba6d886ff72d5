/*
 * Checks three reports on a unit's staff: the review table in its institution and city kinds, the
 * city's staff register and the list of welfare posts. Most tests write the same persons with
 * addStaff, save a report to path() and compare its rows, so the sums below rest on that one list.
 * Some then retire persons or replace their wages in 2026 and expect the figures for 2025 to stay
 * as they were. One test also builds a Register, to see that a retired person is paid in one
 * report and not in both.
 */
#include "reportkit/ReviewTable.h"

#include <gtest/gtest.h>

#include "reportkit/Register.h"
#include "reportkit/StaffRegister.h"
#include "reportkit/WelfareList.h"
#include "reportkit/tests/Office.h"

using namespace reportkit;

namespace {

class ReviewTableTest : public testing::Test, public Office {
  protected:
    // With no results there is no assessment record, as for 己. The kind goes to C3010, where 0101
    // keeps a person out of the institution's table but not out of the city's.
    void staff(const QString& name, const QString& results, const QString& wage, const QString& kind = "02") {
        add("A001A002", name, "A0107=1");
        add("A030A002", name, "C3001=203 C3010=" + kind);
        add("A058A002", name, wage);
        assess("A002", name, results);
    }
    void retired(const QString& name, const QString& date, const QString& wage) {
        add("A001A003", name, "G0124=" + date);
        add("A058A003", name, wage);
    }
    // Changing a person here changes the expected numbers in several tests.
    void addStaff() {
        staff("甲", "2025:21", "I5807=1000 I5809=500");
        staff("乙", "2025:22 2024:23", "I5807=1000 I5809=600 C5865=100 C5866=100 C5868=100 C5869=100");
        staff("丙", "2025:23 2025:22", "I5807=800");  // counts twice, his wage once for each result
        staff("丁", "2025:25", "E5831=900");
        staff("戊", "2025:24", "I5807=700");
        staff("己", "", "I5807=700");
        staff("庚", "2025:21", "I5807=900", "0101");  // compulsory education
        staff("辛", "2025:28", "I5807=700");
        staff("壬", "2025:26", "I5807=700");
        retired("子", "2025-01-31", "I5807=600");
        retired("丑", "2025-03-01", "I5807=650 C5868=50");
        retired("寅", "2024-12-31", "I5807=600");
    }
    // Cells that hold something, by row.
    QString filled(int number) const {
        QStringList out = row(number, 38).split('|');
        out.removeAll("");
        return out.join(' ');
    }
};

// Nine take part in the review: seven assessments and two retired persons.
TEST_F(ReviewTableTest, CountsAndPaysByResult) {
    addStaff();
    // Keeps the third number of the last call of progress.
    int leftOut = 0;
    order.progress = [&](int, int, int persons) { leftOut = persons; };
    writeReviewTable(order, institutionReview(), path());
    EXPECT_EQ(leftOut, 1);
    EXPECT_EQ(filled(1), "'2025年度事业单位岗位考核审核表");
    EXPECT_EQ(filled(4), "'单位名称 '测试局 '单位性质 '全额拨款事业单位 '编制人数 20");
    // Of nine staff 庚 isn't counted, which leaves 8. Taking part are 甲, 乙, 丙 twice, 丁, 戊 and 辛,
    // and the retired 子 and 丑. 壬, whose result is 26, is the one who doesn't.
    EXPECT_EQ(filled(5), "'在职人数 8 '参加考核人数 9 '未参加考核人数 1 '当年退休人数 2");
    // The shares are parts of the 9 who take part: 1/9 is 11.11% and 4/9 is 44.44%.
    EXPECT_EQ(filled(8), "1 '11.11% 4 '44.44% 1 '11.11% 1 '11.11% 1 '11.11% 1 '11.11% 0 '0.00% 0 '0.00%");
    EXPECT_EQ(workbook::Workbook(path()).cell(9, 9),
              "丙　基本合格  戊　不合格  辛　处分期考核不定等次  壬　不参加考核  ");
    EXPECT_EQ(filled(10), "'优秀 1 '月工资合计 1500 '考核奖总额");
    // 乙 brings 1600 and four allowances of 100, 丙 800, and 丑 650 + 50, together 3500. 子, who
    // retired in January, is counted among the 4 but adds no money. The whole bonus is 1500 + 3500
    // + 450 = 5450.
    EXPECT_EQ(filled(11), "'合格（含当年退休） 4 '月工资合计 3500 5450");
    EXPECT_EQ(filled(12), "'见习期不定等次 1 '月工资合计的50% 450");
}

// A cell holds 32,767 letters.
TEST_F(ReviewTableTest, NamesThatHaveNoRoomAreCounted) {
    std::vector<QVariantList> names;
    // One name takes 11 letters with its result and the two spaces after it, so 3000 of them would
    // need 33,000.
    for (int i = 0; i < 3000; ++i) names.push_back({QString::number(1000 + i), QString::number(1000 + i)});
    cn.WriteRows("insert into A001A002(B0110,A0100,A0101,ID,Status) values('09',?,?,100,'1000000000')",
                 names);
    // The same pairs serve both tables: the second value is the name in the first and the ID in
    // this one.
    cn.WriteRows(
        "insert into A025A002(B0110,A0100,ID,Status,A2510,A2520) values('09',?,?,'1000000000','2025-12-01','23')",
        names);
    writeReviewTable(order, cityReview(), path());
    const QString told = workbook::Workbook(path()).cell(9, 9).toString();
    // The names run from 1000 to 3999. Up to 3909 there are 2910, so 90 are left to be counted.
    EXPECT_TRUE(told.endsWith("3909　基本合格  另有90人")) << qPrintable(told.right(40));
}

TEST_F(ReviewTableTest, WhoRetiredAfterTheYearStillCountsAmongTheStaff) {
    addStaff();
    // The wages get a date within the year, so that they can be told from the pension that begins
    // in 2026.
    cn.Execute("update A058A002 set E5845='2025-01-01' where B0110='09'");
    const auto table = [&](const ReviewKind& kind) {
        writeReviewTable(order, kind, path());
        QStringList out;
        for (const int each : {5, 8, 10, 11, 12, 13}) out << filled(each);
        return out << workbook::Workbook(path()).cell(9, 9).toString().split("  ", Qt::SkipEmptyParts);
    };
    // Those who retired may be named in another order than before, so the lines are compared
    // without regard to order. The comma sorts the copy first and then returns it.
    const auto sorted = [](QStringList lines) { return lines.sort(), lines; };
    // Both tables have to be taken before anybody retires, since the records are changed for good
    // below and path() is written over by each table.
    const QStringList institution = table(institutionReview()), city = table(cityReview());
    for (const char* name : {"甲", "丙", "丁", "庚", "壬"}) retire("A002", name, {2026, 1, 31});
    cn.Execute("update A058A003 set Status='0000000000' where A0100='甲'");
    add("A058A003", "甲", "I5807=5000 E5845=2026-02-01");  // his pension
    EXPECT_EQ(sorted(table(institutionReview())), sorted(institution));
    EXPECT_EQ(sorted(table(cityReview())), sorted(city));
    // 卯 has no assessment but retired after the year, so he raises those who take part from 9 to
    // 10 and the retired from 2 to 3. The staff stay at 8.
    retired("卯", "2026-02-01", "I5807=100");  // nobody knows his result
    EXPECT_EQ(table(institutionReview())[0],
              "'在职人数 8 '参加考核人数 10 '未参加考核人数 1 '当年退休人数 3");
}

// Else their bonus would be paid twice.
TEST_F(ReviewTableTest, TheRetiredCountWhereTheyWorked) {
    // A5510 decides the report: 22 puts 子 into the review table with 930 + 984 = 1914, while 11
    // and 13 put 丑 and 寅 into the register.
    retired("子", "2025-08-01", "I5807=930 I5809=984");
    add("A055A003", "子", "A5510=22");
    retired("丑", "2025-08-01", "E5803=510 E5805=1000");
    add("A055A003", "丑", "A5510=11");
    retired("寅", "2025-08-01", "I5807=1000 E5811=200");
    add("A055A003", "寅", "A5510=13");
    writeReviewTable(order, institutionReview(), path());
    EXPECT_EQ(filled(11), "'合格（含当年退休） 1 '月工资合计 1914 1914");
    const Register others(order);
    ASSERT_EQ(others.count(), 2);
    EXPECT_EQ(others.values(0)[1], "丑");
}

TEST_F(ReviewTableTest, ARiseSinceTheYearDoesNotCount) {
    addStaff();
    // The old wage is closed and a current one of 5000 follows in 2026. The expected sums are
    // those of the unchanged list.
    for (const auto& [category, name] : {std::pair("A002", "甲"), {"A003", "丑"}}) {
        const QString wages = QString("A058") + category;
        cn.Execute("update " + wages + " set Status='0000000000',E5845='2025-01-01' where A0100=?", {name});
        add(wages, name, "I5807=5000 E5845=2026-01-01");
    }
    writeReviewTable(order, institutionReview(), path());
    EXPECT_EQ(filled(10), "'优秀 1 '月工资合计 1500 '考核奖总额");
    EXPECT_EQ(filled(11), "'合格（含当年退休） 4 '月工资合计 3500 5450");
}

// Nobody is left out here, and the retired of January don't count: eight in all.
TEST_F(ReviewTableTest, TheCityPaysBasicResultsToo) {
    addStaff();
    writeReviewTable(order, cityReview(), path());
    // The 7 are results of the staff, with 丙 again counted twice and 庚 now included. 丑 makes it 8,
    // on which the shares are based: 3/8 is 37.50%.
    EXPECT_EQ(filled(5), "'在职人数 9 '参加考核人数 7 '未参加考核人数 2 '当年退休人数 1");
    EXPECT_EQ(filled(8), "2 '25.00% 3 '37.50% 1 '12.50% 1 '12.50% 1 '12.50% 0 '0.00%");
    EXPECT_EQ(workbook::Workbook(path()).cell(9, 9), "丙　基本合格  戊　不合格  壬　不参加考核  ");
    EXPECT_EQ(filled(10), "'优秀 2 '月工资合计 2400 '考核奖总额");
    // 2400 + 3500 + 480 + 450 = 6830, where 480 is 60% of 丙's 800 for his result 23 and 450 is
    // half of 丁's 900.
    EXPECT_EQ(filled(11), "'合格（含当年退休） 3 '月工资合计 3500 6830");
    EXPECT_EQ(filled(12), "'基本合格 1 '月工资合计的60% 480");
    EXPECT_EQ(filled(13), "'见习期不定等次 1 '月工资合计的50% 450");
}

TEST_F(ReviewTableTest, AUnitWithoutAnybodyHasNoShares) {
    writeReviewTable(order, institutionReview(), path());
    EXPECT_EQ(filled(5), "'在职人数 0 '参加考核人数 0 '未参加考核人数 0 '当年退休人数 0");
    // With nobody to divide by, the eight shares read 0.00%.
    EXPECT_EQ(filled(8).count("0 '0.00%"), 8);
    EXPECT_EQ(filled(11), "'合格（含当年退休） 0 '月工资合计 0 0");
}

TEST_F(ReviewTableTest, CountsOnlyWhomTheUserMaySee) {
    addStaff();
    order.viewer.rights.TYPE_PRIV = common::Granted({"A002"});
    order.viewer.rights.D_Priv = {{common::Granted::everything(), "#$%&.A0101 in ('甲','戊')"}};
    writeReviewTable(order, institutionReview(), path());
    EXPECT_EQ(filled(5), "'在职人数 2 '参加考核人数 2 '未参加考核人数 0 '当年退休人数 0");
    // Of the two whom he may see, 甲 brings 1500 and 戊, with result 24, nothing.
    EXPECT_EQ(filled(11), "'合格（含当年退休） 0 '月工资合计 0 1500");
    order.viewer.rights.TYPE_PRIV = common::Granted({"A003"});
    EXPECT_THROW(writeReviewTable(order, institutionReview(), path()), std::runtime_error);
}

// Both lists begin in row 7. The last assessment of the year holds.
TEST_F(ReviewTableTest, TheCitysRegisterNamesEverybody) {
    addStaff();
    retire("A002", "戊", {2026, 1, 31});
    writeStaffRegister(order, path());
    EXPECT_EQ(row(1, 1), "'事业单位工作人员2025年度考核结果审核名册");
    // The excellent stand in columns 2 to 4 and the others beside them, three to a row. 丙 has 23
    // and then 22, and is listed once, with the 22.
    EXPECT_EQ(row(7, 12), "|'甲|'男|'中级|'戊|'不合格||'乙|'合格||'丙|'合格");
    EXPECT_EQ(row(8, 12), "|'庚|'男|'中级|'丁|'见习期不定等次||||||");
    EXPECT_EQ(row(18, 2).left(8), "|'单位负责人：");
    // With 甲 and 庚 there are now 14 excellent persons in rows 7 to 20, past row 18, where the
    // signatures stood before.
    for (int i = 0; i < 12; ++i) staff(QString("人%1").arg(i), "2025:21", "I5807=1");
    writeStaffRegister(order, path());
    EXPECT_EQ(row(20, 4), "|'人11|'男|'中级");
}

// Numbers run on from A023 to A024: two persons, then twelve, in rows 4 to 17. The total follows
// directly in row 18, or in row 4 when there is nobody. It is 1500.5 + 12 * 1000 = 13500.5; 乙 has
// no wage, and his cell stays empty.
TEST_F(ReviewTableTest, WelfarePostsFollowEachOther) {
    WelfareList(order).save(path());
    EXPECT_EQ(row(4, 9), "'合计||||||||0");
    add("A001A023", "甲", "A0107=1 A0111=1970-05-01 C0139=990101197005010011 C9587=02");
    add("A058A023", "甲", "C5877=1500.5");
    assess("A023", "甲", "2024:21 2025:22");
    add("A001A023", "乙");
    for (int i = 0; i < 12; ++i) {
        const QString name = QString("人%1").arg(i);
        add("A001A024", name, "A0107=2");
        add("A058A024", name, "C5877=1000");
    }
    WelfareList(order).save(path());
    EXPECT_EQ(row(2, 3), "'单位名称：||'测试局");
    EXPECT_EQ(row(4, 9), "1|'甲|'男|'1970-05-01|'990101197005010011||'保安|'合格|1500.5");
    EXPECT_EQ(row(5, 9), "2|'乙|||||||");
    EXPECT_EQ(row(6, 9), "3|'人0|'女||||||1000");
    EXPECT_EQ(row(18, 9), "'合计||||||||13500.5");
}

}  // namespace
