// The engine, by a kind of staff whose wage simply grows.
#include "reform/Reform.h"

#include <gtest/gtest.h>

#include "reform/StaffReform.h"
#include "standards/Codes.h"
#include "testing/Installation.h"

namespace {

// Three persons wait with 500 and code 10, everybody else is settled, and a small kind of staff
// with four steps computes their wages. Each test may change request, kind or the rows before it
// calls run(). The snapshot in before is taken after the fixture's own edits, so a test that edits
// more rows has to take it again before comparing.
struct Engine : testing::Test {
    void SetUp() override {
        installation.open(cn);
        cn.Execute("update A001A001 set A0160='2'");
        cn.Execute(
            "update A001A001 set A0160='1',G0141=500,G0106='10' where A0101 in('刘建华','周秀英','杨卫东')");
        before = persons();
        request.category = "A001";
        request.persons = "select B0110+A0100 from A001A001";
        request.rights = common::Rights::everything();
    }
    // Everything in the main records, person by person.
    QStringList persons() {
        // All columns are taken, so a change anywhere in a record shows. The fixed order lets two
        // snapshots be compared index by index.
        QStringList out;
        const ado::Recordset all = cn.Execute("select * from A001A001 order by ID,A0100");
        for (const ado::Row row : all) {
            QStringList values;
            for (size_t i = 0; i < all.columns().size(); ++i) values << row.value(int(i)).toString();
            out << values.join('|');
        }
        return out;
    }
    QString namesOf(const QString& condition) {
        QStringList names;
        for (const ado::Row row :
             cn.Execute("select A0101 from A001A001 where " + condition + " order by ID"))
            names << row.text(0);
        return names.join(',');
    }
    reform::Outcome run() { return reform::run(cn, request, kind); }

    testing::Installation installation;
    ado::Connection cn;
    QStringList before;
    reform::Request request;
    // The steps run in this order and build on each other: results are emptied, the total is
    // computed, the increase is taken from the total, and settling comes last. For 500 and code 10
    // that makes 500 + 10 * 10 = 600 and an increase of 600 - 500 = 100.
    reform::StaffReform kind{
        .category = "A001",
        .opening = "正在处理...",
        .whom = reform::whoWaits,
        .tables = {"tjGwy_zwgz_new"},
        .standards = {&standards::JgGwyTgb},
        .steps = {
            {"", nullptr, reform::changed("E0175=null,C0106=null")},
            {"正在计算工资合计...", nullptr,
             [](reform::Run& run) {
                 // Reads the two named fields of each person and puts the returned value in place
                 // of the question mark.
                 run.judge("G0141,G0106", {}, "E0175=?", [](const ado::Row& person) -> QVariantList {
                     return {person.number("G0141") + 10 * standards::number(person.text("G0106"))};
                 });
             }},
            {"正在计算增资额...", nullptr, reform::changed("C0106=E0175-G0141")},
            {"", reform::settles, reform::settle},
        }};
};

TEST_F(Engine, TakesWhoWaitsIsShownAndMayBeSeen) {
    request.persons += " where A0101<>'刘建华'";
    // The request drops one of the three who wait and the rights another, which leaves 周秀英 alone.
    request.rights.D_Priv = {{common::Granted::everything(), "#$%&.A0101<>'杨卫东'"}};
    QStringList steps;
    request.progress = [&](const QString& caption, int done, int of) {
        steps << QString("%1 %2/%3").arg(caption).arg(done).arg(of);
    };
    const reform::Outcome outcome = run();
    EXPECT_EQ(outcome.reformed, 1);
    // Those outside the request or the rights aren't reported as left out; they just go on
    // waiting.
    EXPECT_TRUE(outcome.leftOut.isEmpty());
    EXPECT_EQ(namesOf("E0175=600 and C0106=100 and A0160='2'"), "周秀英");
    EXPECT_EQ(namesOf("A0160='1'"), "刘建华,杨卫东");
    // A step without a caption keeps the one shown before: the first keeps the opening, the last
    // the caption of the increase. The count ends at 4/4, after the last step.
    EXPECT_EQ(
        steps.join(';'),
        "正在处理... 0/4;正在计算工资合计... 1/4;正在计算增资额... 2/4;正在计算增资额... 3/4;正在计算增资额... 4/4");
    // The one person within reach is settled by now, so a second run finds nobody.
    EXPECT_EQ(run().reformed, 0);
}

TEST_F(Engine, WhoIsLeftOutKeepsWhatHeHadAndIsNamed) {
    cn.Execute("update A001A001 set G0106='X' where A0101='周秀英'");
    // Taken again, or the edit of G0106 would count as a change made by the run.
    before = persons();
    // Put in just before settling, when his total and increase are already computed, so leaving
    // him out has to bring back his old values too.
    kind.steps.insert(kind.steps.end() - 1,
                      {"", nullptr, [](reform::Run& run) { run.leaveOut("A0101='杨卫东'", "没有学历"); }});
    const reform::Outcome outcome = run();
    EXPECT_EQ(outcome.reformed, 1);
    ASSERT_EQ(outcome.leftOut.size(), 2);
    EXPECT_EQ(outcome.leftOut[0].name, "周秀英");
    EXPECT_EQ(outcome.leftOut[1].name, "杨卫东");
    EXPECT_EQ(outcome.leftOut[1].reason, "没有学历");
    int changed = 0;
    const QStringList after = persons();
    // Of the three who waited, only 刘建华 may differ: one has a code that gives no number, the other
    // was left out by the added step.
    for (int i = 0; i < after.size(); ++i) changed += after[i] != before[i];
    EXPECT_EQ(changed, 1);
    EXPECT_EQ(namesOf("A0160='1'"), "周秀英,杨卫东");
}

TEST_F(Engine, ErrorStopAndMissingAmountsLeaveEverybodyAsBefore) {
    // Not derived from std::exception, so it shows that an exception of any such foreign type
    // reaches the caller unchanged.
    struct Stop {};
    request.progress = [](const QString&, int done, int) {
        // By then three of the four steps are done and wages have been written, so there is
        // something to take back.
        if (done == 3) throw Stop();
    };
    EXPECT_THROW(run(), Stop);
    EXPECT_EQ(persons(), before);

    // Without this the next run would throw Stop again, which refusal() doesn't catch.
    request.progress = {};
    const auto refusal = [&]() -> QString {
        try {
            run();
        } catch (const std::exception& error) {
            return error.what();
        }
        return {};
    };
    // Added after settling, so even a finished reform has to be undone when a later step fails.
    // The column doesn't exist, and the message must name the step by its caption.
    kind.steps.push_back({"正在计算试用期...", nullptr, reform::changed("Nothing=1")});
    EXPECT_TRUE(refusal().contains("步骤：正在计算试用期...")) << refusal().toStdString();
    EXPECT_EQ(persons(), before);

    // This is the table listed in kind.tables. The failing step is still in place, yet the message
    // is about the missing amounts, so they are checked before that step is reached.
    cn.Execute("delete from tjGwy_zwgz_new");
    EXPECT_TRUE(refusal().contains("还没有装入这类人员的工资标准")) << refusal().toStdString();
    EXPECT_EQ(persons(), before);
}

}  // namespace
