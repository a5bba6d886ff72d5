#include "duewatch/YearCheck.h"

#include <gtest/gtest.h>

#include "duewatch/DueList.h"
#include "standards/Rise.h"
#include "standards/Standards.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using namespace duewatch;

namespace {

constexpr auto badAssessment = "年度考核结果基本合格及以下影响晋档";
constexpr auto postChange = "岗位变动影响正常晋升";

class YearCheckTest : public testing::Test {
  protected:
    void SetUp() override { installation.open(cn); }
    // Rows of a person of unit 0199, the last one current.
    void add(const QString& table, const QString& person, const QString& columns,
             const std::vector<QVariantList>& rows) {
        QString marks;
        for (qsizetype i = 0; i <= columns.count(','); ++i) marks += ",?";
        for (size_t i = 0; i < rows.size(); ++i)
            cn.Execute(
                "insert into " + table + "(B0110,A0100,ID,Status," + columns + ") values('0199',?,?,?" +
                    marks + ")",
                QVariantList{person, int(i + 1) * 100, i + 1 == rows.size() ? "1000000000" : "0000000000"} +
                    rows[i]);
    }
    void addPerson(const QString& category, const QString& person) {
        cn.Execute("insert into A001" + category + "(B0110,A0100,ID,A0101) values('0199',?,100,?)",
                   {person, person});
    }
    // "2023 12, 2024 11": year and result of each assessment
    void assess(const QString& category, const QString& person, const QString& results) {
        std::vector<QVariantList> rows;
        for (const QString& each : results.split(", ", Qt::SkipEmptyParts))
            rows.push_back({each.left(4) + "-12-01", each.mid(5)});
        add("A025" + category, person, "A2510,A2520", rows);
    }
    QString query(const QString& category, const QString& unit = "0199", int year = 2026) {
        return personQuery(category, unit, year, common::Rights::everything());
    }
    void check(const QString& category, int year = 2026, const QString& unit = "0199") {
        YearCheck(cn, category, *standards).run(query(category, unit, year), year);
    }
    QString values(const QString& sql) {
        QStringList out;
        for (const ado::Row row : cn.Execute(sql)) {
            QStringList texts;
            for (int i = 0; i < int(cn.Execute(sql).columns().size()); ++i) texts << row.text(i);
            out << texts.join(' ');
        }
        return out.join(" | ");
    }

    testing::Installation installation;
    ado::Connection cn;
    std::shared_ptr<standards::Standards> standards = standards::Standards::open(installation.folder());
};

// 王五, a civil servant, holds grade 20, step 5: 551 + 4 × 45 = 731.
// - Grade last changed for 2021. Competent in 2021, 2022, 2023, 2024 and 2025, five times: a grade is due.
//   Grade 19 pays 602, 651, 700, 749 …: step 4 is the first above 731.
// - Step last changed for 2024. Competent in 2024 and 2025, twice: a step is due. Step 5 of grade 19 pays
// 798.
TEST_F(YearCheckTest, CivilServantsRiseByFiveAndTwoCompetentYears) {
    addPerson("A001", "王五");
    add("A007A001", "王五", "A0707,A0724", {{"2006-07-01", "12"}});
    add("A055A001", "王五", "A5510,A5515,A5545,E5504,E5507",
        {{"11", "02", "2021-01-01", "2021", "2021"}, {"11", "05", "2024-01-01", "2021", "2024"}});
    add("A058A001", "王五", "E5806,E5804", {{"20", "04"}, {"20", "05"}});
    assess("A001", "王五", "2020 12, 2021 12, 2022 11, 2023 12, 2024 12, 2025 12");
    const auto result = [&] {
        return values(
            "select C1104,C1109,C1101,C1102,C1103,ID,left(Status,1) from A011A001 where B0110='0199'"
            " order by ID");
    };
    check("A001");
    EXPECT_EQ(result(), "2026 3 19 05 798 100 1");
    check("A001");  // again: the same, once
    EXPECT_EQ(result(), "2026 3 19 05 798 100 1");

    // The current order tells from which year on years count, whatever stands in a former one.
    cn.Execute("update A055A001 set E5504='2025',E5507='2025' where A0100='王五' and ID=100");
    check("A001");
    EXPECT_EQ(result(), "2026 3 19 05 798 100 1");
    // Nobody raised him in 2026.
    cn.Execute("update A058A001 set E5845='2024-01-01' where A0100='王五'");
    check("A001", 2027);
    EXPECT_EQ(values("select C1104,C1109,C1106 from A011A001 where A0100='王五' order by ID"),
              "2026 3  | 2027 3 以前年度漏办");

    // Last year the fifth competent year was missing, and so was the second. That check takes back the later
    // one.
    check("A001", 2025);
    EXPECT_EQ(result(), "2025     100 1");
    // A step that was due in 2025 already, and that nobody gave him, is due still.
    cn.Execute("update A011A001 set C1109='2' where B0110='0199'");
    check("A001");
    EXPECT_EQ(result(), "2025 2    100 0 | 2026 3 19 05 798 200 1");

    cn.Execute("update A058A001 set E5804='' where B0110='0199'");
    check("A001");
    EXPECT_EQ(values("select C1109,C1101,C1106 from A011A001 where B0110='0199' and C1104=2026"),
              "3  工资子集级别工资标准数据有问题");
    // Assessments bring no grade above 19 in post 12.
    cn.Execute("update A058A001 set E5806='19',E5804='04' where B0110='0199'");
    check("A001");
    EXPECT_EQ(result(), "2025 2    100 0 | 2026 2 19 05 798 200 1");
}

// 冯 holds grade 20, step 5, and both rises are due. The one of the grade has been saved already: 19/04. The
// step from there pays 798.
TEST_F(YearCheckTest, SavedRisesCountAndThoseHereForApprovalDont) {
    const auto person = [&](const char* name) {
        addPerson("A001", name);
        add("A007A001", name, "A0707,A0724", {{"2006-07-01", "12"}});
        add("A055A001", name, "A5510,A5515,A5545,E5504,E5507", {{"11", "05", "2024-01-01", "2021", "2024"}});
        add("A058A001", name, "E5806,E5804", {{"20", "05"}});
        assess("A001", name, "2021 12, 2022 11, 2023 12, 2024 12, 2025 12");
    };
    const auto rise = [&](const char* prefix, const char* name, const char* mark) {
        cn.Execute(QString("insert into %1A055A001(B0110,A0100,ID,Status,Status2,A5510,A5545,E5504,E5507) "
                           "values('0199',?,200,'1000000000',?,'11','2026-01-01','2026','2024')")
                       .arg(prefix),
                   {name, mark});
        cn.Execute(QString("insert into %1A058A001(B0110,A0100,ID,Status,Status2,E5806,E5804) "
                           "values('0199',?,200,'1000000000',?,'19','04')")
                       .arg(prefix),
                   {name, mark});
    };
    person("冯");
    rise("GZ_", "冯", "1,8、级别晋升工资,##Persons1");
    person("陈");
    for (const char* table : {"A055A001", "A058A001"})
        cn.Execute(QString("update %1 set Status='0000000000' where A0100='陈'").arg(table));
    for (const char* prefix : {"", "GZ_"}) rise(prefix, "陈", "1,8、级别晋升工资,##SPP1");
    check("A001");
    EXPECT_EQ(values("select A0100,C1109,C1101,C1102,C1103 from A011A001 where B0110='0199' order by A0100"),
              "冯 2 19 05 798 | 陈 3 19 05 798");
}

// 马, at the reform: post 10 since May 2003, so 4 years in it, 10 reform years, grade 23. The step rose in
// 2008 to the fourth, which pays 422 + 3 × 33 = 521.
// - In 2010 the years are 8 and 14, for which the reform's table gives grade 22. It pays 461, 498, 535 …:
// step 3
//   is the first above 521. The 14 more are less than a step of grade 23.
// - Competent in 2008 and 2009, twice since the last step: step 4 of grade 22 pays 572.
TEST_F(YearCheckTest, UpTo2010TheReformTableDecidesAboutGrades) {
    addPerson("A001", "马");
    cn.Execute("update A001A001 set C0108=10,C0101=4,G0144='05' where A0100='马'");
    add("A007A001", "马", "A0707,A0724", {{"2003-05-01", "10"}});
    add("A055A001", "马", "A5510,A5515,A5545,E5504,E5507",
        {{"11", "01", "2006-07-01", "2006", "2006"}, {"11", "05", "2008-01-01", "2006", "2008"}});
    add("A058A001", "马", "E5806,E5804,E5845", {{"23", "03", "2006-07-01"}, {"23", "04", "2008-01-01"}});
    assess("A001", "马", "2006 12, 2007 12, 2008 11, 2009 12");
    const auto check = [&](int year) {
        YearCheck(cn, "A001", *standards).run("select B0110+A0100 from A001A001 where B0110='0199'", year);
        return values("select C1104,C1109,C1101,C1102,C1103,C1105,C1106 from A011A001 where B0110='0199'");
    };
    EXPECT_EQ(check(2009), "");
    EXPECT_EQ(check(2010), "2010 3 22 04 572  ");
    EXPECT_EQ(values("select C0703,C0717 from A007A001 where A0100='马'"), "8 0");
    // A year that failed withholds the grade, but not the step: 422 + 4 × 33.
    cn.Execute("update A025A001 set A2520='13' where A0100='马' and year(A2510)=2007");
    EXPECT_EQ(check(2010), "2010 2 23 05 554 1 年度考核结果基本称职及以下影响晋级");
    // The reform has no grades for post 13. Its years count all the same.
    cn.Execute("update A007A001 set A0724='13',C0703=null where A0100='马'");
    EXPECT_EQ(check(2010), "");
    EXPECT_EQ(values("select C0703,C0717 from A007A001 where A0100='马'"), "8 1");
}

TEST_F(YearCheckTest, RisesEndAtTheTop) {
    const struct {
        int grade, step;
        bool gradeDue, stepDue;
        const char* rise;
    } cases[] = {
        {20, 5, false, true, "2 20 6 776"},    // 551 + 5 × 45
        {20, 11, false, true, " 20 11 1001"},  // the top step of grade 20
        {20, 11, true, true, "3 19 11 1092"},  // 1001 → 1043, step 10, and the next
        {23, 1, true, true, "1 22 1 461"},     // 39 more: a step of grade 23 is 33
        {5, 9, false, true, "2 5 10 3258"},    // 2070 + 9 × 132
        {1, 6, true, true, " 1 6 3820"},       // nothing above
        {1, 5, true, true, "2 1 6 3820"},
        {27, 6, true, true, "3 26 6 455"},  // 420 → 428, step 5, and the next
        {27, 7, true, false, "1 0 0 0"},    // no such step
    };
    for (const auto& each : cases) {
        const standards::Rise rise =
            riseFrom(standards->grades(), each.grade, each.step, each.gradeDue, each.stepDue);
        EXPECT_EQ(QString("%1 %2 %3 %4").arg(rise.kind()).arg(rise.grade).arg(rise.step).arg(rise.wage),
                  each.rise);
    }
    // Loaded standards without amounts for the next grade lead nowhere.
    EXPECT_FALSE(
        standards::riseFrom(standards::Grades({{5, {100, 200}}, {4, {}}}), 5, 1, true, false).ofGrade);
}

// Staff of institutions rise by one salary scale a year after a competent year ("21" or "22"; "11" or "12" as
// a civil servant). Years without such a result count since the reform: for 赵 of 2006 to 2025 only 2024 and
// 2025 were competent, so 18.
TEST_F(YearCheckTest, InstitutionStaffRiseAfterACompetentYear) {
    const struct {
        const char *name, *kind, *reason, *state, *date, *assessments;
        const char* reminder;  // kind and remark
    } cases[] = {
        {"赵", "22", "02", "17", "2025-01-01", "2024 21, 2025 22", "1 "},
        {"钱", "21", "02", "17", "2025-01-01", "2024 22, 2025 23", " 年度考核结果基本合格及以下影响晋档"},
        {"褚", "21", "02", "17", "2025-01-01", "2025 22, 2025 ", " 年度考核结果基本合格及以下影响晋档"},
        {"卫", "21", "02", "17", "2025-01-01", "2025 23, 2025 22", "1 "},  // the later result holds
        {"严", "21", "02", "17", "2025-01-01", "2025 12", "1 "},
        {"华", "21", "02", "17", "2025-01-01", "2025 14", " 年度考核结果基本合格及以下影响晋档"},
        {"金", "21", "02", "17", "2024-01-01", "2024 22, 2025 23", "1 以前年度漏办"},
        {"孙", "23", "02", "17", "2025-01-01", "2024 22", " 年度考核结果基本合格及以下影响晋档"},
        {"李", "24", "02", "17", "2026-01-01", "2025 22", " "},  // has had the rise of 2026
        {"周", "22", "14", "13", "2026-03-01", "2025 22", " "},
        {"吴", "22", "19", "16", "2026-01-01", "2025 22", " 岗位变动影响正常晋升"},
        {"郑", "22", "19", "16", "2025-01-01", "2025 22", "1 "},  // in force since December 2024
        {"王", "51", "26", "17", "2025-01-01", "2025 21", "2 "},  // a team's athlete: a step
        {"冯", "52", "26", "17", "2025-01-01", "2025 24", " 年度考核结果基本合格及以下影响晋档"},
        {"魏", "51", "26", "17", "2026-01-01", "2025 22", " "},  // has had the step of 2026
        {"陈", "26", "43", "17", "2025-08-01", "2025 22", ""},   // on probation
        {"蒋", "22", "02", "17", "2025-01-01", "2025 22", " "},  // at the last scale
        {"沈", "24", "02", "17", "2025-01-01", "2025 22", " "},
        {"韩", "51", "26", "17", "2025-01-01", "2025 22", " "},
        {"杨", "53", "26", "17", "2025-01-01", "2025 21", "2 "},
        {"朱", "51", "21", "17", "2006-07-01", "2025 21", ""},  // paid a fixed allowance, without steps
    };
    add("A058A002", "赵", "I5808", {{"40"}});
    add("A058A002", "蒋", "I5808", {{"65"}});
    add("A058A002", "沈", "I5808", {{"40"}});
    add("A058A002", "韩", "I5817", {{"20"}});
    add("A058A002", "金", "I5808,E5845", {{"30", "2024-01-01"}});
    for (const auto& each : cases) {
        addPerson("A002", each.name);
        add("A055A002", each.name, "A5510,A5515,E5511,A5545,E5507",
            {{"21", "01", "17", "2006-07-01", "2006"},
             {each.kind, each.reason, each.state, each.date, QString(each.date).left(4)}});
        add("A030A002", each.name, "C3009", {{QVariant()}});
        assess("A002", each.name, each.assessments);
    }
    add("A021A002", "王", "C2107", {{"2019-08-01"}, {"2023-08-01"}});
    cn.Execute("update A001A002 set A8100='1B' where A0100='朱'");
    // Confirmed in a post that lifted the scale
    addPerson("A002", "许");
    add("A055A002", "许", "A5510,A5515,E5511,A5545,E5507", {{"22", "14", "17", "2025-08-01", "2026"}});
    assess("A002", "许", "2025 22");
    // New standards are no rise, and hide none that was forgotten.
    addPerson("A002", "尤");
    add("A055A002", "尤", "A5510,A5515,E5511,A5545,E5507",
        {{"21", "02", "17", "2024-01-01", "2024"}, {"21", "1F", "17", "2026-01-01", "2024"}});
    assess("A002", "尤", "2024 22, 2025 22");
    check("A002");
    EXPECT_EQ(values("select C1109,C1106 from A011A002 where A0100='许'"), " 岗位变动影响正常晋升");
    EXPECT_EQ(values("select C1109,C1106 from A011A002 where A0100='尤'"), "1 以前年度漏办");
    for (const auto& each : cases)
        EXPECT_EQ(values(QString("select C1109,C1106 from A011A002 where A0100='%1'").arg(each.name)),
                  each.reminder)
            << each.name;
    const auto counted = [&](const char* person) {
        return values(QString("select C3009 from A030A002 where A0100='%1'").arg(person));
    };
    EXPECT_EQ(counted("赵"), "18");
    EXPECT_EQ(counted("李"), "");  // neither due nor refused
    // 2023 and 2024, since the last competition
    EXPECT_EQ(values("select C2109 from A021A002 where A0100='王' order by ID"), " | 2");
}

// 刘, an organ worker: the step last changed for 2024, competent in 2024 and 2025, so a step is due. The
// years of a new grade aren't counted.
TEST_F(YearCheckTest, OrganWorkersRiseByTwoCompetentYears) {
    for (const char* name : {"刘", "关", "张", "黄"}) {
        addPerson("A021", name);
        add("A055A021", name, "A5510,A5515,A5545,E5507", {{"13", "05", "2024-01-01", "2024"}});
    }
    assess("A021", "刘", "2024 22, 2025 21");
    assess("A021", "黄", "2024 22, 2025 21");  // at the last step of his grade
    add("A013A021", "黄", "A1305", {{"3"}});
    add("A058A021", "黄", "E5808", {{"17"}});
    assess("A021", "关", "2023 22, 2024 22, 2025 22, 2025 23");
    assess("A021", "张", "2024 12, 2025 12");  // as a civil servant
    add("A013A021", "刘", "A1305,C1301,G1301", {{"2", "1999-05-01", 0}, {"3", "2012-05-01", 0}});
    cn.Execute("update A013A021 set G1301=null where B0110='0199' and A1305='3'");  // it is new
    // Rows that repeat a grade held at the reform go on from the first, later ones begin anew.
    add("A013A021", "关", "A1305,C1301,G1301",
        {{"3", "2001-05-01", 0}, {"3", "2007-03-01", 0}, {"3", "2009-06-01", 0}});
    // 张's row is with an open business.
    add("A013A021", "张", "A1305,C1301,G1301", {{"3", "2007-03-01", 0}});
    for (const char* copy : {"GZ_A013A021", "GZ_CAL_A013A021"})
        add(copy, "张", "A1305,C1301,G1301", {{"3", "2009-06-01", 0}});

    check("A021");
    const QString rows = "select A0100,%1 from %2 where B0110='0199' and left(Status,1)='1' order by A0100";
    EXPECT_EQ(values(rows.arg("C1104,C1109", "A011A021")), "关 2026  | 刘 2026 2 | 张 2026 2 | 黄 2026 ");
    EXPECT_EQ(values(rows.arg("G1301,C1302", "A013A021")), "关 26 18 | 刘   | 张 0  | 黄  ");
    EXPECT_EQ(values(rows.arg("G1301,C1302", "GZ_A013A021")), "张 18 18");
    EXPECT_EQ(values(rows.arg("G1301,C1302", "GZ_CAL_A013A021")), "张 18 18");
}

TEST_F(YearCheckTest, WritesAllOrNothingAndOnlyTheUnit) {
    check("A001", 2025, "01");
    const QString all = "select B0110,A0100,C1104,C1109,Status from A011A001 order by A0100,ID";
    const QString before = values(all);
    EXPECT_FALSE(before.isEmpty());

    cn.setWriteGuard(
        [](const QString&, ado::Connection::Write kind) { return kind != ado::Connection::Insert; });
    EXPECT_THROW(YearCheck(cn, "A001", *standards).run(query("A001", "01"), 2026), ado::Error);
    cn.setWriteGuard({});
    EXPECT_EQ(values(all), before);
    check("A001", 2026, "0199");  // nobody belongs to it
    EXPECT_EQ(values(all), before);

    common::Rights rights = common::Rights::everything();
    rights.D_Priv = {{common::Granted({"0102"}), {}}};
    EXPECT_EQ(cn.Execute(personQuery("A001", "01", 2026, rights)).RecordCount(), 0);
    // Whoever has an order of a later year is done.
    EXPECT_LT(cn.Execute(query("A001", "01", 2024)).RecordCount(),
              cn.Execute(query("A001", "01", 2025)).RecordCount());
}

TEST_F(YearCheckTest, ListTellsTheYearInWords) {
    addPerson("A001", "王五");
    cn.Execute("update A001A001 set B0110='0101',A0107='1' where A0100='王五'");
    cn.Execute(
        "insert into A011A001(B0110,A0100,ID,C1104,C1109,C1101,C1102,C1103,C1106)"
        " values('0101','王五',100,2015,'3','19','05',731,',甲, 乙,,甲')");
    cn.Execute("insert into A011A001(B0110,A0100,ID,C1104,C1106) values('0101','王五',200,2016,'甲')");
    const common::CodeBook codes(cn);
    const auto list = [&](int year) {
        return DueList::read(cn, codes, "A001", common::Rights::everything(), query("A001", "01"), year);
    };
    EXPECT_EQ(
        list(2015).text(),
        "所属单位\t\t所属部门\t\t姓名\t\t性别\t\t变动类型\t\t新级别\t\t新档次\t\t新级别工资标准\t\t备注\r\n" +
            codes.description("UN", "0101") +
            "\t\t\t\t王五\t\t男\t\t级别和档次晋升\t\t19级\t\t5档\t\t731\t\t甲,乙\r\n");
    EXPECT_TRUE(list(2016).rows.empty());  // a reason only
    cn.Execute("update A011A001 set C1101=null,C1102=null,C1103=0 where A0100='王五'");
    EXPECT_EQ(list(2015).rows.at(0).value(7), "");
}

}  // namespace
