/*
 * Tests conditions of several lines, and the dialog that builds them, against the database that
 * testing::Installation opens. The condition tests mostly run the SQL from keyQuery() and compare
 * the number of hits with that of a handwritten clause, so the two must agree on the data rather
 * than in wording. The dialog tests register a handler with onDialog() before the call that opens
 * the window; the handler then works the window as a user would, and the test checks the answer
 * afterwards.
 */
#include "queries/QueryCenter.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTableWidget>
#include <QTest>
#include <QTreeWidget>

#include "desktop/Messages.h"
#include "queries/QueryCondition.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using namespace queries;

namespace {

class QueryCenterTest : public testing::Test {
  protected:
    // GoogleTest makes a new fixture for each test, so cn is opened anew before a test body runs.
    QueryCenterTest() { installation.open(cn); }

    // Makes a line that is joined by "and" and has no brackets; tests set isOr, opens and closes
    // where they need them. The field must exist, because the result of findField() is
    // dereferenced unchecked.
    Comparison line(const char* field, Operator::Kind kind, const char* value) {
        return {false, 0, *common::findField(cn, field), kind, value, 0};
    }
    int count(const QString& where) {
        return cn.value("select count(*) from A001A001 where " + where).toInt();
    }
    int found(const QueryCondition& condition) {
        // Comparing the text instead of testing for emptiness makes a failure print the reason of
        // the refusal.
        EXPECT_EQ(condition.refusal(codes).toStdString(), "");
        return count("B0110+A0100 in (" + condition.keyQuery(codes) + ")");
    }
    // What callers do with an answer: add conditions, turn it to capitals, use it in brackets.
    int foundByCallers(const QString& query) {
        // The added AND stands directly behind the query, so an "or" inside the query must already
        // be bracketed, and the names and values must survive capitals.
        return count("B0110+A0100 in (" + query.toUpper() + " AND A001A001.A0107='1')");
    }

    testing::Installation installation;
    ado::Connection cn;
    common::CodeBook codes{cn};
};

TEST_F(QueryCenterTest, ComparisonsFindWhatTheySay) {
    // Left open on purpose: the cases below add their own comparison and the closing bracket. The
    // Status test limits the sub-set to current rows.
    const QString wage = "B0110+A0100 in (select B0110+A0100 from A058A001 where left(Status,1)='1' and ";
    // A code may be given as itself or by its name, so "2" and "女" expect the same people. A typed
    // % is looked for as a character and finds nobody, a list may use the full-width comma, and
    // 1970-1-1 is read as 1970-01-01. An empty E5806 also covers people without a current row in
    // the sub-set, hence the "not" around the query.
    const struct {
        const char* field;
        Operator::Kind kind;
        const char* value;
        QString where;
    } cases[] = {
        {"A0107", Operator::Equal, "2", "A0107='2'"},
        {"A0107", Operator::Equal, "女", "A0107='2'"},
        {"E0122", Operator::Begins, "0101", "E0122 like '0101%'"},
        {"E0122", Operator::Empty, "", "isnull(E0122,'')=''"},
        {"E0122", Operator::NotEqual, "010101", "isnull(E0122,'')<>'010101'"},
        {"A0101", Operator::Contains, "玉", "A0101 like '%玉%'"},
        {"A0101", Operator::Contains, "%", "1=0"},
        {"A0101", Operator::In, "李梅，何俊", "A0101 in ('李梅','何俊')"},
        {"A0101", Operator::Equal, "O'x", "1=0"},
        {"A0111", Operator::Less, "1970-1-1", "A0111<'1970-01-01'"},
        {"A0111", Operator::Between, "1970-01-01,1979-12-31", "A0111 between '1970-01-01' and '1979-12-31'"},
        {"E5806", Operator::Empty, "", "not " + wage + "isnull(E5806,'')<>'')"},
        {"E5805", Operator::Greater, "500", wage + "E5805>500)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(found({"A001", false, {line(c.field, c.kind, c.value)}}), count(c.where))
            << c.field << c.value;
}

TEST_F(QueryCenterTest, LinesJoinWithBracketsAndAskForOneRow) {
    const Comparison office = line("E0122", Operator::Equal, "010101"),
                     woman = line("A0107", Operator::Equal, "2");
    Comparison orTeam = line("E0122", Operator::Equal, "010102");
    orTeam.isOr = true;
    QueryCondition condition{"A001", false, {woman, office, orTeam}};
    // "and" binds tighter than "or", so this means the women of 010101 plus anybody of 010102.
    EXPECT_EQ(found(condition), count("A0107='2' and E0122='010101' or E0122='010102'"));
    // Brackets from the second to the third line change this to the women of either office.
    condition.lines[1].opens = condition.lines[2].closes = 1;
    EXPECT_EQ(found(condition), count("A0107='2' and E0122 in ('010101','010102')"));
    // The condition asks for A0107='2' and the caller adds A0107='1', so nobody may remain.
    EXPECT_EQ(foundByCallers(condition.keyQuery(codes)), 0);
    EXPECT_TRUE(
        condition.keyQuery(codes).startsWith("SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE ("));

    // The year of one assessment and the result of another aren't a hit.
    const QueryCondition history{
        "A001",
        true,
        {line("A2510", Operator::Between, "2012-01-01,2012-12-31"), line("A2520", Operator::Equal, "13")}};
    EXPECT_EQ(
        found(history),
        count("B0110+A0100 in (select B0110+A0100 from A025A001 where year(A2510)=2012 and A2520='13')"));
    // Keeps the comparison above from passing merely because both counts are 0.
    EXPECT_GT(found(history), 0);

    // A second value for a field is that of another row.
    cn.Execute(
        "insert into A025A001(B0110,A0100,ID,Status,A2510,A2520) select B0110,A0100,ID+9000,'0000000000',"
        "'1999-12-01','13' from A001A001 where A0101 in ('何俊','李梅') union all select "
        "B0110,A0100,ID+9100,'0000000000','2000-12-01','13' from A001A001 where A0101='何俊'");
    const Comparison competent = line("A2520", Operator::Equal, "13"),
                     first = line("A2510", Operator::Equal, "1999-12-01"),
                     second = line("A2510", Operator::Equal, "2000-12-01");
    // One row has to fit both lines; 何俊 and 李梅 each have one for 1999.
    EXPECT_EQ(found({"A001", true, {competent, first}}), 2);
    // The second A2520 starts a new row: result and 1999 in one, result and 2000 in another. Only
    // 何俊 has both. The next check puts the date first and expects the same split.
    EXPECT_EQ(found({"A001", true, {competent, first, competent, second}}), 1);
    EXPECT_EQ(found({"A001", true, {first, competent, second, competent}}), 1);
}

TEST_F(QueryCenterTest, UnitsAreFoundByTheirCodeAlone) {
    const auto units = [&](const QString& where) {
        return cn.value("select count(*) from B001C001 where " + where).toInt();
    };
    // The key of a unit is B0110 alone. One line asks the main table and the other a sub-set,
    // where the expected clause takes a row in B002C001 as a sign that D0299 is filled.
    const QueryCondition staffed{
        "C001", false, {line("B0105", Operator::Begins, "市"), line("D0299", Operator::NotEmpty, "")}};
    ASSERT_EQ(staffed.refusal(codes).toStdString(), "");
    EXPECT_EQ(units("B0110 in (" + staffed.keyQuery(codes) + ")"),
              units("B0105 like '市%' and B0110 in (select B0110 from B002C001)"));
    EXPECT_FALSE(queriedSets({&cn, "SA", common::Rights::everything(), "C001"}, "UN").isEmpty());
}

TEST_F(QueryCenterTest, WhatCannotBeAskedIsRefused) {
    Comparison open = line("A0107", Operator::Equal, "2"), closed = open;
    open.opens = 1;
    closed.closes = 1;
    // In this order: no line at all, a bracket left open, one closed before it is opened although
    // the numbers balance, an unknown code name, a text that is no date, a missing date, and a
    // range with one end.
    const QVector<QVector<Comparison>> cases = {{},
                                                {open},
                                                {closed, open},
                                                {line("A0107", Operator::Equal, "没有")},
                                                {line("A0111", Operator::Less, "昨天")},
                                                {line("A0111", Operator::Less, "")},
                                                {line("A0111", Operator::Between, "1970-01-01")}};
    for (const auto& lines : cases)
        EXPECT_FALSE((QueryCondition{"A001", false, lines}).refusal(codes).isEmpty());
}

TEST_F(QueryCenterTest, TheDialogBuildsAConditionLineByLine) {
    QueryCenter center;
    center.setViewer({&cn, "LI", common::Rights::everything(), "A001"});
    // The viewer may see three fields of the set, which with the unit makes the four entries
    // checked below.
    center.rights.F_Priv = QStringList{"A001.A0101", "A001.A0107", "A001.G0144"};
    desktop::Messages messages;
    testing::onDialog("dlgCompoundQuery", [this](QWidget& dialog) {
        auto& fields = *dialog.findChild<QTreeWidget*>();
        auto& lines = *dialog.findChild<QTableWidget*>("lines");
        const auto button = [&](const char* name) { return dialog.findChild<QPushButton*>(name); };
        QTreeWidgetItem* main = fields.topLevelItem(0);
        EXPECT_EQ(main->childCount(), 4);  // the unit and what the rights allow
        dialog.findChild<QLineEdit*>("find")->setText("性");
        EXPECT_TRUE(main->child(0)->isHidden());
        button("cmdOK")->click();  // nothing to ask yet
        button("cmdAdd")->click();
        // Key events need the dialog to be active again after the message box from the first OK.
        testing::waitFor([&] { return dialog.isActiveWindow(); });
        QTest::keyClick(&fields, Qt::Key_Return);  // adds the field and presses no button
        // One line comes from the button and one from the Return key.
        EXPECT_EQ(lines.rowCount(), 2);
        button("cmdOK")->click();  // no value yet
        EXPECT_EQ(QApplication::focusWidget(), lines.cellWidget(0, 4));
        // The limit of 12 steps makes a broken tab order fail instead of looping forever.
        for (int i = 0; i < 12 && QApplication::focusWidget() != button("cmdRemove"); ++i)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        EXPECT_EQ(QApplication::focusWidget(), button("cmdRemove")) << "behind the last cell";
        for (const auto& [line, text] : {std::pair(0, "女"), std::pair(1, "没有")}) {
            lines.cellWidget(line, 4)->setFocus();
            testing::type(text);
        }
        testing::picture(dialog, "dlgCompoundQuery");
        lines.setCurrentCell(1, 2);
        button("cmdRemove")->click();
        // Leaves no women, so the next OK finds nobody and the dialog must stay; giving 李梅 the
        // code back lets the last OK succeed.
        cn.Execute("update A001A001 set A0107='1' where A0107='2'");
        dialog.findChild<QLineEdit*>("txtName")->setText("女");
        button("cmdOK")->click();  // kept under its name, and nobody fits
        EXPECT_TRUE(dialog.isVisible());
        cn.Execute("update A001A001 set A0107='2' where A0101='李梅'");
        button("cmdOK")->click();
    });
    EXPECT_TRUE(center.ShowCompoundQuery());
    // The messages stand in the order of the steps: OK without a line, OK without a value, the
    // unknown code typed in the second line, and the OK that found nobody.
    EXPECT_EQ(messages.texts(),
              QStringList({"请先选择查询的指标。", "“性别”还没有填写值。", "“性别”没有代码“没有”。",
                           "没有符合这种条件的记录"}));
    EXPECT_EQ(count("B0110+A0100 in (" + center.Condition() + ")"), count("A0107='2'"));

    testing::onDialog("dlgCompoundQuery", [](QWidget& dialog) { dialog.close(); });
    EXPECT_FALSE(center.ShowCompoundQuery());
    // A cancelled dialog leaves an empty condition, not the answer of the round before.
    EXPECT_TRUE(center.Condition().isEmpty());
}

// Hosts take what follows WHERE and put it behind the bare name of the set's table.
TEST_F(QueryCenterTest, RowsOfOneSetAreAskedForWhenTheConditionIsRead) {
    QueryCenter center;
    center.setViewer({&cn, {}, common::Rights::everything(), "A001"});
    center.HistorySet = "a058";
    testing::onDialog("dlgCompoundQuery", [](QWidget& dialog) {
        auto& fields = *dialog.findChild<QTreeWidget*>();
        EXPECT_EQ(fields.topLevelItemCount(), 1);
        dialog.findChild<QLineEdit*>("find")->setText("级别工资");
        dialog.findChild<QPushButton*>("cmdAdd")->click();
        auto& lines = *dialog.findChild<QTableWidget*>("lines");
        qobject_cast<QComboBox*>(lines.cellWidget(0, 3))->setCurrentText("大于");
        qobject_cast<QLineEdit*>(lines.cellWidget(0, 4))->setText("500");
        testing::picture(dialog, "dlgCompoundQueryRows");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    // Reading Condition() is what opens the dialog here. section() cuts at the first " WHERE " and
    // keeps the rest, even if the word occurs again.
    const QString answer = center.Condition(), rows = answer.section(" WHERE ", 1);
    // One handler is registered for one window, so this second reading has to come from the kept
    // answer.
    EXPECT_EQ(center.Condition(), answer);  // without a second question
    const QString found = "select count(*) from A058A001 where ";
    EXPECT_GT(cn.value(found + rows).toInt(), 0);
    EXPECT_EQ(rows.toStdString(), "(isnull(E5805,0)>500)");
}

}  // namespace
