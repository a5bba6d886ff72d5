/*
 * Checks the wage standards from the outside: single amounts, the raise in code against the raise
 * in SQL, messages, the choice between folder and database, the translation of codes and the
 * joining of lacks. Each test of the fixture has an installation of its own, with gzbz pointing to
 * its folder. As gzbz opens the file at its first question and then keeps it, change must be
 * called before that.
 */
#include <gtest/gtest.h>

#include "standards/Entry.h"
#include "standards/RaiseRate.h"
#include "standards/clsGzbz.h"
#include "testing/Installation.h"

namespace {

class StandardsTest : public testing::Test {
  protected:
    void SetUp() override { gzbz.setAppPath(installation.folder()); }
    // Changes the standards file, as an administrator would.
    void change(const QString& sql) {
        // Local, so the connection is gone before anything else opens the file.
        ado::Connection file;
        file.OpenFile(installation.folder() + "/salary_standardtable.mdb", ado::Connection::ReadWrite);
        file.Execute(sql);
    }
    testing::Installation installation;
    standards::clsGzbz gzbz;
};

TEST_F(StandardsTest, AnswersSingleAmounts) {
    // The row stays but its geological amount is empty. The last case below therefore expects an
    // empty text, where a missing row would give "0".
    change("update SM_WAGE_SY_ZYJS_GW_GZBZ set Geologic=null where GWDJ='23'");
    // Stored in another case than the key asked for at the end of this test, which must find it
    // all the same.
    change("update SM_WAGE_SYQ_INFO set TYPEID='SY_Xzgl_SYQ' where TYPEID='SY_XZGL_SYQ'");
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
    // Missing rows and empty amounts are answers, not errors: messages come only from exceptions.
    EXPECT_EQ(gzbz.takeMessages(), QStringList());
}

// Statements and code give everybody the same wage.
TEST_F(StandardsTest, TheOwnRateRaisesInOneWay) {
    // Rates are thousandths, so 30 means 767 × 1.03. An excess of 0.01 yuan already goes up to the
    // next whole one, but 0.005 is dropped.
    EXPECT_EQ(standards::raised(767, 30), 791);   // 790.01 goes up
    EXPECT_EQ(standards::raised(450, 30), 464);   // 463.5
    EXPECT_EQ(standards::raised(1001, 5), 1006);  // 1006.005 doesn't
    ado::Connection cn;
    installation.open(cn);
    // Code and SQL each decide for themselves what is a number, so the list has blanks, fractions,
    // a negative rate, a bare decimal point and plain text. Where the code finds no number, the
    // SQL must give null, which reads as an empty text.
    for (const QString rate : {"", "0", "5", "30 ", "33.5", "100", "-10", "一成", ".5", "1.2.3"}) {
        // Sets every row, so that the "top 1" below gets this rate whichever row it takes.
        cn.Execute("update A001A002 set C9539=?", {rate});
        const std::optional<double> thousandths = standards::raiseRate(rate);
        const ado::Recordset scales =
            cn.Execute("select gzbz," + standards::raisedSql("gzbz", standards::raiseRateSql("C9539")) +
                       " from ZZ_01_SYDW_GLRY_XJGZ,(select top 1 C9539 from A001A002) own");
        // Without the count, an empty result would pass, as the loop would compare nothing.
        EXPECT_EQ(scales.RecordCount(), 65);
        for (const ado::Row scale : scales)
            EXPECT_EQ(scale.text(1), thousandths
                                         ? QString::number(standards::raised(scale.number(0), *thousandths))
                                         : QString())
                << rate.toStdString();
    }
}

TEST_F(StandardsTest, ReportsWhatCantBeAnsweredOnceAQuestion) {
    EXPECT_EQ(gzbz.JgGwyTgb("09", "八", "02"), "");
    EXPECT_EQ(gzbz.takeMessages(), QStringList("“八”不是数字"));
    standards::clsGzbz lost;
    lost.setAppPath(installation.folder() + "/nowhere");
    EXPECT_EQ(lost.JgGwyJbGzbz("05", "03"), "0");
    EXPECT_EQ(lost.JgGwyTgb("09", "08", "02"), "");
    // One message for each question: the failed opening isn't remembered, so the second question
    // tries it again and fails again.
    EXPECT_EQ(lost.takeMessages().size(), 2);
}

TEST_F(StandardsTest, OfAnInstallationAreThoseOfItsDatabase) {
    ado::Connection cn;
    installation.open(cn);
    // Each call needs a new object, because one keeps the standards that it opened. With held
    // still alive, an opening that shared its standards would answer 273 after the update too.
    const auto wage = [&] {
        standards::clsGzbz own;
        own.setCn(&cn);
        return own.SyXzglXJGzbz("14");
    };
    const auto held = standards::Standards::open(cn);  // another holder keeps what he read
    EXPECT_EQ(wage(), "273");
    cn.Execute("update ZZ_01_SYDW_GLRY_XJGZ set gzbz=280 where xj='14'");
    EXPECT_EQ(wage(), "280");
}

TEST_F(StandardsTest, TranslatesCodesBothWays) {
    // The first row ties the field to its list of codes, the other two fill that list. 7A and 7B
    // both stand for 05, so the way back has to choose, and 7A is expected along with its
    // description.
    change("insert into sm_wage_fieldname_codeid values('GZBDYY','BY','GZBDYY_B')");
    change("insert into Sm_Wage_Business_Code values('BY','7A','GZBDYY_B','05','两年晋档')");
    change("insert into Sm_Wage_Business_Code values('BY','7B','GZBDYY_B','05','其他晋档')");
    const auto standards = standards::Standards::open(installation.folder());
    EXPECT_EQ(standards->getBusinessCode(" gzbdyy ", "7a"), "05");
    EXPECT_EQ(standards->getDBCode("GZBDYY", "05"), "7A");
    EXPECT_EQ(standards->getBusinessDescription("GZBDYY", "05"), "两年晋档");
    // A code without a translation comes back as it was, in both directions.
    EXPECT_EQ(standards->getBusinessCode("GZBDYY", "99"), "99");
    EXPECT_EQ(standards->getDBCode("XL", "04"), "04");
}

TEST(Lacks, EachReasonIsOneLineHoweverManyPortionsHaveIt) {
    // The first and third portion have the same reason, so they become one line at the place of
    // the first. Their counts add up to 1 + 40 = 41, while only three of the four names are shown.
    // The second portion names both of its persons, so it needs no count.
    const QVector<standards::Lack> found{{"级别：", "没有标准。", {"何俊"}, 1},
                                         {"", "没有记录。", {"李梅", "刘建华"}, 2},
                                         {"级别：", "没有标准。", {"王芳", "赵敏", "韩雪"}, 40}};
    EXPECT_EQ(standards::texts(found),
              QStringList({"级别：何俊、王芳、赵敏等41人没有标准。", "李梅、刘建华没有记录。"}));
}

}  // namespace
