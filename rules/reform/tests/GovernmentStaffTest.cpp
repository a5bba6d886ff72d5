// Everything below was worked out by hand from the reform tables and wages of the sample:
//   civil servants: grade = lowest of the post - years in post / 4, step = 1 + reform years / 4;
//   technical workers: step = 1 + reform years / 4 + years in grade / 4; ordinary ones: 1 + reform years / 3.
#include <gtest/gtest.h>

#include "Office.h"
#include "common/Tables.h"
#include "testing/Program.h"

namespace {

// A person like one of the sample, but for some fields, and what he gets.
struct Reformed {
    QString name, like, changes, due;
};

struct Government : testing::Office {
    using Office::Office;
    void add(const Reformed& person) {
        if (person.like.isEmpty()) return;  // one of the sample
        const QString key = "0109" + QString::number(++added);
        cn.Execute("select * into ##One from " + main() + " where A0101=?", {person.like});
        cn.Execute("update ##One set A0101=?,A0100=?,ID=?", {person.name, key, 90000 + added});
        cn.Execute("update ##One set " + person.changes);
        common::copyRows(cn, "##One", main());
        cn.Execute("drop table ##One");
    }
    void compare(const std::vector<Reformed>& persons, const QString& fields) {
        for (const Reformed& person : persons)
            EXPECT_EQ(values(person.name, fields), person.due.toStdString()) << person.name.toStdString();
    }
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }
    QString leftOut(const reform::Outcome& outcome) {
        QStringList out;
        for (const reform::LeftOut& person : outcome.leftOut) out << person.name + "：" + person.reason;
        return out.join('\n');
    }
    int added = 0;
};

constexpr auto civilResult = "E0106,E0104,E0105,E0103,E0175,C0106,G0127";
// Chen: post 109 for 4 years, 110 for 9; 16 years count; formerly 867. Pan: 211 for 6, 212 for 11; 11; 664.
const std::vector<Reformed> civilServants{
    {"程国栋", "", "", "21 05 668 510 1178 311"},
    {"潘秋菊", "", "", "26 03 374 380 754 90"},
    {"同级低职", "程国栋", "C0118='209'", "20 05 731 510 1241 374 按照低一职务套改"},
    {"低职更高", "程国栋", "C0101=1,C0191=16,G0127='破格,高定'",
     "19 04 749 510 1259 392 破格,按照低一职务套改"},
    {"高定", "潘秋菊", "C0124='11',C0137='12',C0145='11'", "24 02 416 380 796 132 高定"},
    {"硕士", "潘秋菊", "G0144='01'", "24 03 446 410 856 192 按照学历套改"},
    {"见习", "潘秋菊", "C0117='213',C0118=null,G0144='04',A0141='2005-08-01'", "685 186"},
    {"多算一年", "程国栋", "G0110=17", "21 05 668 510 1178 312"},
    {"领导科员", "潘秋菊", "C0117='111'", "26 03 374 380 754 90"},
    // 19 06 by 208 for 7 years; two grades up, each to the first step that pays more, then three steps
    {"高定级别", "程国栋",
     "C0117='208',C0101=7,G0102=22,C0118='209',C0191=9,C0124='11',C0137='12',C0145='13',G0141=900",
     "17 07 1061 590 1651 751 高定"},
    // 207 in the army for 9 years, 208 for 13
    {"军转", "程国栋", "C0158='0',C0300='08',C0400='09',C0409='1998-03-01',C0410='1994-05-01'",
     "16 05 1030 760 1790 923 按部队职务套改"},
};

TEST(GovernmentStaff, CivilServantsGetGradeStepAndWages) {
    Government office("A001");
    for (const Reformed& person : civilServants) office.add(person);
    office.add({"无职务", "程国栋", "C0117=null,G0105=null,C0118=null", ""});
    office.add({"无标准", "程国栋", "C0117='204'", ""});
    office.add({"已上报", "程国栋", "G0127='旧'", ""});
    office.cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,M5504) select B0110,A0100,100,'2' from A001A001 where "
        "A0101='已上报'");
    office.cn.Execute("insert into GZ_A058A001(B0110,A0100,ID) select B0110,A0100,100 from A001A001");
    office.cn.Execute("update A001A001 set A0160='1' where A0101='刘建华'");
    const std::string liu = office.values("刘建华", "*"), reported = office.values("已上报", "*");

    int waiting = 0;
    for (const int persons : reform::waiting(office.cn, office.request)) waiting += persons;
    EXPECT_EQ(waiting, int(civilServants.size()) + 4);
    const reform::Outcome outcome = reform::run(office.cn, office.request);
    office.compare(civilServants, civilResult);
    EXPECT_EQ(outcome.reformed, int(civilServants.size()));
    EXPECT_EQ(office.leftOut(outcome),
              "刘建华：已有套改以后的工资记录\n已上报：工资变动已上报，正在审批\n"
              "无标准：职务“204”没有职务工资标准\n无职务：请填写“现任职务”");
    EXPECT_EQ(office.values("刘建华", "*"), liu);
    EXPECT_EQ(office.values("已上报", "*"), reported);
    EXPECT_EQ(office.count("A001A001 where A0160='1'"), 4);

    // Each has one order of the reform, one current wage record, and nothing open.
    const QString done =
        "B0110+A0100 in (select B0110+A0100 from A001A001 where A0160='2' and (A0101 in('程国栋','潘秋菊') or "
        "A0100 like '0109%'))";
    EXPECT_EQ(office.count("A055A001 where A5515='21' and M5510='李梅' and " + done), outcome.reformed);
    EXPECT_EQ(office.count("A058A001 where left(Status,1)='1' and " + done), outcome.reformed);
    EXPECT_EQ(office.count("GZ_A058A001 where " + done), 0);
    EXPECT_EQ(office.count("GZ_A055A001 where M5504='2'"), 1);

    // Set back to wait, they get the same again.
    office.cn.Execute(
        "update A001A001 set A0160='1' where A0160='2' and E0175>0 and (A0101 in('程国栋','潘秋菊') or "
        "A0100 like '0109%')");
    office.cn.Execute("update A058A001 set C5801=88 where left(Status,1)='1'");
    EXPECT_EQ(reform::run(office.cn, office.request).reformed, int(civilServants.size()));
    office.compare(civilServants, civilResult);
    EXPECT_EQ(office.values("程国栋", "C5801,C5804", "A058A001"), "88 1178");
}

// By the stored standards alone: no education, no placement. Nobody is marked.
TEST(GovernmentStaff, StaffbookReformsCivilServantsByTheTables) {
    Government office("A001");
    office.request.options = reform::staffbook;
    const std::vector<Reformed> persons{
        {"程国栋", "", "", "21 05 668 510 1178 311"},
        {"同级低职", "程国栋", "C0118='209'", "20 05 731 510 1241 374 按照低一职务套改"},
        {"低职更高", "程国栋", "C0101=1,C0191=16", "19 04 749 510 1259 392 按照低一职务套改"},
        {"硕士", "潘秋菊", "G0144='01',C0124='11'", "26 03 374 380 754 90"},
    };
    for (const Reformed& person : persons) office.add(person);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(reform::run(office.cn, office.request).reformed, 5);
        office.compare(persons, civilResult);
    }
}

TEST(GovernmentStaff, AnAmountThatTheOfficeChangedCountsForAllPrograms) {
    Government office("A001");
    office.cn.Execute("update tjGwy_zwgz_new set dc05=700 where jb='21'");
    for (const reform::Options& options : {reform::staffbook, reform::payreform}) {
        office.request.options = options;
        reform::run(office.cn, office.request);
        office.compare({{"程国栋", "", "", "21 05 700 510 1210 343"}}, civilResult);
    }
}

// Ren: grade 0202 for 2 years, 0203 for 8; 16 years count; formerly 433. Ding: an ordinary worker, 11 years;
// 343.
TEST(GovernmentStaff, OrganWorkersGetStepAndWages) {
    Government office("A021");
    const std::vector<Reformed> workers{
        {"任铁柱", "", "", "05 730 195 925 492"},
        {"丁秀兰", "", "", "04 562  562 219"},
        {"低级更高", "任铁柱", "I0139=12", "06 760 195 955 522 按照低一职务套改"},
        {"大专", "任铁柱", "G0114='0204',C0122=null,I0139=null,C0101=1,C0108=2,G0144='05'",
         "02 526 125 651 218 按照学历套改"},
        {"本科", "任铁柱", "G0114='0204',C0122=null,I0139=null,C0101=1,C0108=2,G0144='03'",
         "03 552 125 677 244 按照学历套改"},
        {"低定", "任铁柱", "C0124='12',C0145='14'", "01 610 195 805 372 低定"},
        // Step 6 by 0203 for 5 years and 19 in all; 0204 for 10 would pay less.
        {"低定两档", "任铁柱",
         "G0114='0203',C0101=5,C0108=19,C0122='0204',I0139=10,C0124='12',C0145='12',G0141=600",
         "04 634 155 789 189 低定"},
        {"熟练期", "任铁柱", "G0114='0207',C0122=null,I0139=null,A0141='2006-02-01',G0144='05'", "450 17"},
        {"学徒", "任铁柱", "G0114='0206',C0122=null,I0139=null,A0141='2004-09-01',G0144='12'", "550 117"},
    };
    for (const Reformed& person : workers) office.add(person);
    office.add({"无等级", "任铁柱", "G0114=null,C0122=null", ""});
    office.add({"学历不明", "任铁柱", "G0114='0204',C0122=null,I0139=null,C0101=1,C0108=2,G0144=null", ""});
    // His order is from the time when he worked for an institution.
    office.cn.Execute(
        "insert into A055A021(B0110,A0100,ID,Status,A5510) select B0110,A0100,100,'1000000000','23' from "
        "A001A021 where A0101='低定'");
    const reform::Outcome outcome = reform::run(office.cn, office.request);
    office.compare(workers, "E0108,C0110,E0111,E0175,C0106,G0127");
    EXPECT_EQ(office.values("低定", "A5510", "A055A021"), "13");
    EXPECT_EQ(office.leftOut(outcome),
              "学历不明：请填写“学历”，套改的结果与学历有关\n无等级：请填写“现技术等级”");
}

TEST(GovernmentStaff, StaffbookReformsWorkersAndRetiredByTheTables) {
    Government workers("A021"), retired("A003");
    workers.request.options = retired.request.options = reform::staffbook;
    const std::vector<Reformed> persons{
        {"丁秀兰", "", "", "04 562  562 219"},
        {"低级更高", "任铁柱", "I0139=12,C0124='11',C0145='12'", "06 760 195 955 522 按照低一职务套改"},
    };
    for (const Reformed& person : persons) workers.add(person);
    EXPECT_EQ(reform::run(workers.cn, workers.request).reformed, 3);
    workers.compare(persons, "E0108,C0110,E0111,E0175,C0106,G0127");
    EXPECT_EQ(workers.values("丁秀兰", "E5811,C5804", "A058A021"), "0 562");  // the next rise asks for both
    // Staffbook only compares what there is.
    EXPECT_EQ(reform::run(retired.cn, retired.request).leftOut.size(), 1);
    retired.cn.Execute("update A001A003 set E0175=1300 where A0101='石宝玉'");
    EXPECT_EQ(reform::run(retired.cn, retired.request).reformed, 1);
    EXPECT_EQ(retired.values("石宝玉", "C0106,A0160"), "288 1");
}

// Long: post 110 for 13 years, 31 count. Wan: post 211, 28 years. Whoever left early is reformed each time.
TEST(GovernmentStaff, EarlyRetiredGetTheWagesOfCivilServants) {
    Government office("A022");
    const std::vector<Reformed> persons{{"龙长江", "", "", "21 08 791 430 1221 775"},
                                        {"万红霞", "", "", "26 06 455 380 835 54"}};
    // 23 07 by his post for 6 years, 20 07 by one of the same rank for 26.
    office.add({"低职更高", "龙长江", "C0101=6,C0104=20,C0108=27,C0118='210',G0144='05'", ""});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(reform::run(office.cn, office.request).reformed, 3);
        office.compare(persons, "E0106,E0104,E0105,E0103,E0175,C0106");
        EXPECT_EQ(office.values("低职更高", "E0106,E0104,E0105,E0103,E0175,C0106"), "20 07 821 430 1251 777");
    }
}

TEST(GovernmentStaff, RetiredGetTheAmountOfTheirPost) {
    Government office("A003");
    office.add({"县处级副职", "石宝玉", "C0105='0305',G0141=1100", ""});
    office.add({"乡科级正职", "石宝玉", "C0117='109'", ""});
    office.add({"无原工资", "石宝玉", "G0141=null", ""});
    const reform::Outcome outcome = reform::run(office.cn, office.request);
    EXPECT_EQ(outcome.reformed, 3);
    EXPECT_EQ(office.leftOut(outcome), "无原工资：请填写“原工资合计”");
    EXPECT_EQ(office.values("石宝玉", "E0175,C0106,A0160"), "1282 270 2");
    EXPECT_EQ(office.values("石宝玉", "E5803,E5881", "A058A003"), "1282 270");
    EXPECT_EQ(office.values("县处级副职", "E0175,C0106"), "1520 420");
    EXPECT_EQ(office.values("乡科级正职", "C0106"), "330");
}

// After the reform of 2006 the next rise gives one step more.
TEST(GovernmentStaff, TheNextOrdinaryRiseFindsThem) {
    Government civil("A001"), workers("A021");
    civil.add(civilServants.back());
    reform::run(civil.cn, civil.request);
    reform::run(workers.cn, workers.request);
    const auto rise = [&](const QString& name) {
        return civil.nextRise("1、正常晋升工资", name, "E5806,E5804,E5805,C5804");
    };
    EXPECT_EQ(civil.values("程国栋", "E5806,E5804,C5804,E5881", "A058A001"), "21 05 1178 0");
    EXPECT_EQ(rise("程国栋"), "21 06 709 1219");
    EXPECT_EQ(rise("潘秋菊"), "26 04 401 781");
    EXPECT_EQ(workers.nextRise("3、正常晋升工资", "任铁柱", "E5808,I5807,E5811"), "06 760 195");
    // The army post counted for the reform only; years and date are his own again.
    EXPECT_EQ(civil.values("军转", "C0117,C0101,C0191,year(G0132)"), "207 4 9 2003");
}

// Killed when all is written but not yet settled.
TEST(GovernmentStaff, AKilledRunLeavesEverybodyAsBefore) {
    Government office("A001");
    const auto all = [&] {
        QStringList out;
        for (const QString& table : common::tablesOfCategory(office.cn, "A001")) {
            const ado::Recordset rows = office.cn.Execute("select * from " + table);
            for (const ado::Row row : rows)
                for (size_t i = 0; i < rows.columns().size(); ++i) out << row.value(int(i)).toString();
        }
        out.sort();
        return out;
    };
    const QStringList before = all();
    office.cn.Close();
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    testing::Program child([&] {
        office.installation.open(office.cn);
        office.request.progress = [&](const QString&, int done, int steps) {
            if (done == steps && write(ready[1], "x", 1) == 1) pause();
        };
        reform::run(office.cn, office.request);
    });
    char signal = 0;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    child.kill();
    office.installation.open(office.cn);
    EXPECT_EQ(all(), before);
    EXPECT_EQ(reform::run(office.cn, office.request).reformed, 2);
}

}  // namespace
