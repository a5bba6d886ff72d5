/*
 * Tests single conditions from the composed SQL up to the window that asks for them. The first
 * tests compare the text from ComposeJdcxQuery() or count its hits, and one of them holds the
 * results against QueryCondition, which must find the same people. The later ones drive the window
 * through onDialog() handlers registered before it opens, and try the date and code boxes by
 * keyboard. Tests that change rows do so through cn before they count.
 */
#include "queries/SimpleQuery.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <QTest>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "queries/CodeBox.h"
#include "queries/DateBox.h"
#include "queries/QueryCenter.h"
#include "queries/QueryCondition.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using namespace queries;
using Oper = SimpleQuery::Oper;

namespace {

class SimpleQueryTest : public testing::Test {
  protected:
    SimpleQueryTest() { installation.open(cn); }
    // The set is taken from the field, so a field of a sub-set such as E5805 asks its own table
    // while the type stays A001.
    ComposedQuery compose(const char* field, Oper oper, const char* value, bool history = false) {
        const common::Field asked = *common::findField(cn, field);
        return ComposeJdcxQuery(codes, {"A001", asked.set, asked, oper, value, history});
    }
    int count(const QString& where) {
        return cn.value("select count(*) from A001A001 where " + where).toInt();
    }
    int found(const QString& query) { return count("B0110+A0100 in (" + query + ")"); }

    testing::Installation installation;
    ado::Connection cn;
    common::CodeBook codes{cn};
};

TEST_F(SimpleQueryTest, ConditionsReadAsTheOperatorsSay) {
    // A quote is doubled, blanks around list entries are dropped, and names become codes: "男,2"
    // gives '1','2'. A range typed backwards is put in order. Numbers stand without quotes and
    // count a missing one as 0, except for Left, which compares them as text. Left on a date works
    // on its yyyy-mm-dd form, so "1970-" finds the whole year.
    const struct {
        const char* field;
        Oper oper;
        const char *value, *where;
    } cases[] = {
        {"A0101", Oper::Equal, "O'x", "ISNULL(A001A001.A0101,'') = 'O''x'"},
        {"A0101", Oper::Sub, "玉", "ISNULL(A001A001.A0101,'') LIKE '%玉%'"},
        {"A0101", Oper::In, "李梅,何俊", "ISNULL(A001A001.A0101,'') IN('李梅','何俊')"},
        {"A0101", Oper::In, "李梅, 何俊 ", "ISNULL(A001A001.A0101,'') IN('李梅','何俊')"},
        {"A0107", Oper::NotEqual, "女", "ISNULL(A001A001.A0107,'') <> '2'"},
        {"A0107", Oper::In, "男,2", "ISNULL(A001A001.A0107,'') IN('1','2')"},
        {"A0111", Oper::Between, "1979-12-31,1970-01-01",
         "A001A001.A0111 BETWEEN '1970-01-01' AND '1979-12-31'"},
        {"A0111", Oper::Equal, "", "ISNULL(A001A001.A0111,'') = ''"},
        {"A0111", Oper::Left, "1970-", "CONVERT(varchar(10),A001A001.A0111,120) LIKE '1970-%'"},
        {"E5805", Oper::GreaterEqual, "500", "ISNULL(A058A001.E5805,0) >= 500"},
        {"E5805", Oper::NotIn, "1,2", "ISNULL(A058A001.E5805,0) NOT IN(1,2)"},
        {"E5805", Oper::Left, "5", "ISNULL(A058A001.E5805,'') LIKE '5%'"},
    };
    for (const auto& each : cases) {
        const ComposedQuery composed = compose(each.field, each.oper, each.value);
        EXPECT_EQ(composed.refusal.toStdString(), "") << each.where;
        // Takes what follows the first " Where ". For E5805 this is the comparison alone, so the
        // limit to the current row has to come earlier in the query.
        EXPECT_EQ(composed.query.section(" Where ", 1).toStdString(), each.where);
        // Runs the query as well, since a matching text doesn't prove that the server accepts it.
        EXPECT_NO_THROW(found(composed.query)) << each.where;
    }
    // Turns a copy of a text field into a memo. SQL Server can't compare its text columns with =
    // or <>, so these become "like" and "not like", while > is kept. The query is only compared
    // here and never run.
    common::Field remark = *common::findField(cn, "A0101");
    remark.type = common::Field::Memo;
    for (const auto& [oper, where] :
         {std::pair(Oper::Equal, " like '张%'"), std::pair(Oper::NotEqual, " not like '张%'"),
          std::pair(Oper::Greater, " > '张%'")})
        EXPECT_TRUE(ComposeJdcxQuery(codes, {"A001", "A001", remark, oper, "张%"}).query.endsWith(where));
}

// A missing amount is 0, a missing date none, and a name means every code that is called so.
TEST_F(SimpleQueryTest, BothQueriesFindTheSame) {
    // Prepares the gaps that the cases are about: a missing date, missing amounts, and people
    // without a row in the sub-set.
    cn.Execute("update A001A001 set A0111=null where A0101='何俊'");
    cn.Execute("update A058A001 set C5852=null where A0100 like '%1'");
    cn.Execute("delete from A058A001 where A0100 like '%2'");
    // Without a name that stands for several codes the cases for 优秀 would prove nothing.
    ASSERT_GT(codes.named("CC", "优秀").size(), 1);
    const int all = count("1=1"), excellent = count(
                                      "B0110+A0100 in (select B0110+A0100 from A025A001 where "
                                      "left(Status,1)='1' and A2520 in (select code from "
                                      "sr_codeitem where codeid='CC' and description='优秀'))");
    const int steps = count(
        "B0110+A0100 in (select B0110+A0100 from A058A001 where left(Status,1)='1' and "
        "E5804 in ('02','03'))");
    // With a count of 0 the cases below could pass without finding anybody.
    ASSERT_GT(excellent, 0);
    ASSERT_GT(steps, 0);
    // A missing C5852 counts as 0, so it is below 100000, between 0 and 100000, and neither -1 nor
    // -2: these cases expect everybody. "Not 优秀" includes people without a row, hence all -
    // excellent. The missing date of 何俊 isn't before 2026, which leaves all - 1, but it does
    // differ from 2026-01-01, which gives all.
    const struct {
        const char* field;
        Oper oper;
        Operator::Kind kind;
        const char* value;
        int found;
    } cases[] = {
        {"C5852", Oper::Less, Operator::Less, "100000", all},
        {"C5852", Oper::Between, Operator::Between, "100000,0", all},
        {"C5852", Oper::Greater, Operator::Greater, "100000", 0},
        {"C5852", Oper::NotIn, Operator::NotIn, "-1, -2", all},
        {"A2520", Oper::Equal, Operator::Equal, "优秀", excellent},
        {"A2520", Oper::NotEqual, Operator::NotEqual, "优秀", all - excellent},
        {"E5804", Oper::In, Operator::In, "2,3", steps},  // 02 and 03
        {"A0111", Oper::Less, Operator::Less, "2026-01-01", all - 1},
        {"A0111", Oper::NotEqual, Operator::NotEqual, "2026-01-01", all},
    };
    for (const auto& each : cases) {
        const Comparison line{false, 0, *common::findField(cn, each.field), each.kind, each.value, 0};
        EXPECT_EQ(found(compose(each.field, each.oper, each.value).query), each.found)
            << each.field << each.value;
        // The same question as a one-line condition; both ways are held against one expected
        // number, so they can't drift apart together unnoticed.
        EXPECT_EQ(found(QueryCondition{"A001", false, {line}}.keyQuery(codes)), each.found)
            << each.field << each.value;
    }
}

TEST_F(SimpleQueryTest, SubSetsAreAskedForTheirCurrentRowOrForAll) {
    // sets stays open at the end: adding current limits it to current rows and closes it, a plain
    // bracket takes the history as well.
    const QString sets = "B0110+A0100 in (select B0110+A0100 from A025A001 where A2520='13'",
                  current = " and left(Status,1)='1')";
    EXPECT_EQ(found(compose("A2520", Oper::Equal, "13").query), count(sets + current));
    EXPECT_EQ(found(compose("A2520", Oper::Equal, "13", true).query), count(sets + ")"));
    // Shows that the data tells the two questions apart; with equal counts the checks above would
    // also pass if history were ignored.
    EXPECT_GT(count(sets + ")"), count(sets + current));
    // Who has no row counts as empty.
    cn.Execute("delete from A025A001 where A0100=(select max(A0100) from A001A001)");
    // The one hit is the person whose rows were just deleted, which requires that people without a
    // row are kept in the result.
    EXPECT_EQ(found(compose("A2520", Oper::Equal, "").query), 1);
    const common::Field unit = *common::findField(cn, "B0110");
    // For units the key is B0110 alone, with no A0100 added to it.
    EXPECT_EQ(ComposeJdcxQuery(codes, {"C001", "B001", unit, Oper::Equal, "0101"}).query.toStdString(),
              "Select B001C001.B0110 From B001C001 Where ISNULL(B001C001.B0110,'') = '0101'");
}

TEST_F(SimpleQueryTest, WhatIsNoValueIsRefused) {
    // A number can't be empty, unlike a date or a text, and must be a number as a whole, so "1 or
    // 1=1" is refused. The same holds for single entries of a list. A range needs exactly two
    // ends: one is too few, three are too many.
    for (const auto& [field, oper, value] :
         {std::tuple("E5805", Oper::Equal, ""), std::tuple("E5805", Oper::Greater, "1 or 1=1"),
          std::tuple("E5805", Oper::In, "1,x"), std::tuple("E5805", Oper::Between, "100"),
          std::tuple("A0111", Oper::Between, "1970-01-01"), std::tuple("A0101", Oper::NotBetween, "a,b,c")})
        EXPECT_EQ(compose(field, oper, value).refusal.toStdString(), "你输入的不是有效数据！")
            << field << value;
    // Dates and codes have messages of their own; the one for codes names the field and the typed
    // text.
    EXPECT_EQ(compose("A0111", Oper::Less, "昨天").refusal.toStdString(), "你输入的不是日期型数据！");
    EXPECT_EQ(compose("A0107", Oper::Equal, "大学本科").refusal.toStdString(), "“性别”没有代码“大学本科”。");
}

TEST_F(SimpleQueryTest, TheWindowBeginsWithTheCurrentCell) {
    const testing::UserFolder home;
    common::registerProcedures();
    grid::Rowpad grid;
    grid.setViewer({&cn, {}, common::Rights::everything(), "A001"});
    grid.ModuleCode = "PM";
    // Opens a set and walks along the third row until the wanted field is current. The check at
    // the end reports a field that the grid doesn't show; a failed ASSERT leaves only this lambda,
    // not the test.
    const auto goTo = [&](const QString& set, const QString& field) {
        grid.SetID = set;
        grid.OpenData();
        grid.ShowData();
        auto* view = grid.findChild<QTableView*>();
        for (int column = 0; column < view->model()->columnCount() && grid.ColFieldName() != field; ++column)
            view->setCurrentIndex(view->model()->index(2, column));
        ASSERT_EQ(grid.ColFieldName(), field);
    };
    QueryCenter center;
    center.setViewer(grid);

    goTo("A001", "A0107");
    const QString sex =
        cn.value("select A0107 from A001A001 where A0100=?", {grid.CurrentA0100()}).toString();
    // Presses nothing but the confirmation, so field and value must both come from the current
    // cell.
    testing::onDialog("frmJDCX", [](QWidget& window) {
        testing::picture(window, "frmJDCX");
        window.findChild<QPushButton*>("cmdEnter")->click();
    });
    EXPECT_TRUE(center.ShowSimpleQuery(grid));
    EXPECT_EQ(found(center.Condition()), count("A0107='" + sex + "'"));

    // Of a sub-set the row in question, whatever its number.
    goTo("A058", "E5845");
    // Looks the row up by person and ID, because the window must start with this row of the
    // sub-set and not with another one of the same person.
    const QString stored = cn.value("select E5845 from A058A001 where A0100=? and ID=?",
                                    {grid.CurrentA0100(), grid.CurrentRecordId()})
                               .toDate()
                               .toString(Qt::ISODate);
    testing::onDialog("frmJDCX", [&](QWidget& window) {
        EXPECT_EQ(window.findChild<DateBox*>("DTPDate")->text(), stored);
        // A range shows the second date box. Changing to the unit, which is no date, must then
        // hide the date boxes again.
        window.findChild<QComboBox*>("cboOperator")->setCurrentText("介于...之间");
        EXPECT_TRUE(window.findChild<DateBox*>("DTPDate2")->isVisible());
        testing::picture(window, "frmJDCX range");
        window.findChild<QComboBox*>("cboZBX")->setCurrentText("单位");
        EXPECT_FALSE(window.findChild<DateBox*>("DTPDate")->isVisible());
        window.findChild<QPushButton*>("cmdCancel")->click();
    });
    EXPECT_FALSE(center.ShowSimpleQuery(grid));
    // Cancelling also clears the condition that the first window had left in the center.
    EXPECT_TRUE(center.Condition().isEmpty());

    // Who finds nobody corrects what he typed.
    desktop::Messages messages;
    goTo("A001", "A0101");
    testing::onDialog("frmJDCX", [&](QWidget& window) {
        auto& name = *window.findChild<QLineEdit*>("txtValue");
        name.setText("李没");
        // Nobody has this name, so the window must stay open and keep the text for correction; the
        // corrected name then closes it.
        window.findChild<QPushButton*>("cmdEnter")->click();
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(name.text(), "李没");
        name.setText("李梅");
        window.findChild<QPushButton*>("cmdEnter")->click();
    });
    EXPECT_TRUE(center.ShowSimpleQuery(grid));
    // One message in total: the successful second try adds none.
    EXPECT_EQ(messages.texts(), QStringList("没有符合这种条件的记录"));
    EXPECT_EQ(found(center.Condition()), count("A0101='李梅'"));
}

// Needs no database, so it does without the fixture.
TEST(DateBoxTest, ADateIsTakenHoweverItIsTyped) {
    DateBox box;
    box.show();
    // Starts from another valid date, so a text that isn't taken can't pass by way of an old
    // value. Selecting the text first makes the typed keys replace it.
    const auto typed = [&](const char* text) {
        box.setDate({2026, 12, 31});
        box.selectAll();
        QTest::keyClicks(&box, text);
        return box.date();
    };
    for (const char* text : {"1970-11-21", "19701121", "1970.11.21"})
        EXPECT_EQ(typed(text), QDate(1970, 11, 21)) << text;
    // There is no 31 November, and a year alone isn't complete; both give an invalid date instead
    // of a corrected one.
    for (const char* text : {"1970-11-31", "1970", "x"}) EXPECT_FALSE(typed(text).isValid()) << text;
    box.setType(common::Field::Month);
    // A month stands for its first day.
    EXPECT_EQ(typed("1970-11"), QDate(1970, 11, 1));

    box.setDate({2026, 12, 1});
    QTest::keyClick(&box, Qt::Key_Down);
    auto* calendar = box.findChild<QCalendarWidget*>();
    ASSERT_TRUE(calendar);
    testing::picture(*calendar, "DateBox calendar");
    // Stands in for a click on a day. The box is still set to months, so the 9th is dropped from
    // the text.
    emit calendar->activated({2025, 3, 9});
    EXPECT_EQ(box.text(), "2025-03");
}

TEST_F(SimpleQueryTest, KeysOpenTheListOfCodes) {
    CodeBox box(codes, "AX");
    box.show();
    // Escape closes the list after each round, so the second key also starts from a closed one.
    for (const Qt::Key key : {Qt::Key_F2, Qt::Key_Down}) {
        QTest::keyClick(&box, key);
        EXPECT_TRUE(box.isOpen());
        QTest::keyClick(&box, Qt::Key_Escape);
    }
    // The first Down opens the list, the second moves within it, and Return takes the entry.
    QTest::keyClick(&box, Qt::Key_Down);
    QTest::keyClick(&box, Qt::Key_Down);
    QTest::keyClick(&box, Qt::Key_Return);
    EXPECT_EQ(box.code(), "1");
}

TEST_F(SimpleQueryTest, ACodeIsPickedOrNone) {
    testing::onDialog("frmJDCXVal", [&](QWidget& window) {
        auto& box = *window.findChild<CodeBox*>();
        // The list opens without a key or click here, so the handler waits for it before it looks
        // inside.
        testing::waitFor([&] { return box.isOpen(); });
        // Units only, and what doesn't exist isn't taken.
        EXPECT_TRUE(box.list()->findItems("综合", Qt::MatchContains | Qt::MatchRecursive).isEmpty());
        // An unknown code must keep the window open when the first button is pressed; the existing
        // 0101 then closes it and becomes the result.
        box.setCode("没有", "没有");
        window.findChildren<QPushButton*>()[0]->click();
        EXPECT_TRUE(window.isVisible());
        box.setCode("0101");
        window.findChildren<QPushButton*>()[0]->click();
    });
    EXPECT_EQ(pickCode(codes, "UN", nullptr), QString("0101"));
    testing::onDialog("frmJDCXVal", [](QWidget& window) { window.close(); });
    // Closing gives nullopt, which callers can tell apart from a picked code, even an empty one.
    EXPECT_EQ(pickCode(codes, "UN", nullptr), std::nullopt);
}

}  // namespace
