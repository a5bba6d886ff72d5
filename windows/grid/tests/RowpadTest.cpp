/*
 * Drives a whole Rowpad with keys, clicks and the clipboard against a database, then compares the
 * stored rows with what the grid shows or says. The fixture holds the connection, the grid and a
 * recorder of messages whose answers a test gives beforehand. Usually a test calls show() or
 * showPerson(), goes to a field and types; the keys reach whatever has the focus. Rows and columns
 * of the grid count from 1, indexes of its table views from 0.
 */
#include "grid/Rowpad.h"

#include <gtest/gtest.h>

#include <QAbstractItemModelTester>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QFile>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTableView>
#include <QTest>
#include <future>
#include <thread>

#include "common/Procedures.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "grid/CodePicker.h"
#include "grid/CopiedCells.h"
#include "grid/TabText.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "workbook/Workbook.h"

using grid::Rowpad;

namespace {

class RowpadTest : public testing::Test {
  protected:
    void SetUp() override {
        common::registerProcedures();
        installation.open(cn);
        grid.Cn = &cn;
        grid.UserName = "SA";
        grid.rights = common::Rights::everything();
        grid.ModuleCode = "PM";
        grid.TypeID = "A001";
        grid.AllowEdit = true;
        grid.resize(1280, 640);
        // Listens to the model for the rest of the test. Fatal ends the program at the first
        // signal or index that contradicts the model, so a wrong insert or reset shows at its
        // cause, not later.
        new QAbstractItemModelTester(grid.findChild<QTableView*>()->model(),
                                     QAbstractItemModelTester::FailureReportingMode::Fatal, &grid);
        // Unit and person with a colon between: showPerson() cuts the two apart, and queries on
        // B0110+A0100 take the colon out.
        person = cn.value("select top 1 B0110+':'+A0100 from A001A001 where A0101='陈志明'").toString();
    }

    // SetID must stand before the load. Tests that change a condition, or even the set, later on
    // call ShowData() alone, which reads the new settings too.
    void show(const QString& set) {
        grid.SetID = set;
        grid.OpenData();
        grid.ShowData();
        grid.RefreshGrid();
        grid.show();
        activate();
    }
    void activate() {
        testing::activate(grid);
        grid.setFocus();
    }
    void showPerson(const QString& set) {
        grid.MasterB0110 = person.section(':', 0, 0);
        grid.MasterA0100 = person.section(':', 1);
        show(set);
    }

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        // The focus is asked for at each key: it's in a table while the user moves about and in
        // the editor once a cell is open.
        QTest::keyClick(QApplication::focusWidget(), key, modifiers);
    }
    void type(const QString& text) {
        // toLatin1() knows no Chinese signs; those come through the clipboard or an input method.
        for (const QChar c : text) QTest::keyClick(QApplication::focusWidget(), c.toLatin1());
    }
    // Goes to a field of the current row with the keyboard.
    void goTo(const QString& field) {
        key(Qt::Key_Home);
        // The limit of 100 ends the search when the field isn't shown. The failed ASSERT then
        // leaves this helper but not the test that called it.
        for (int i = 0; i < 100 && grid.ColFieldName() != field; ++i) key(Qt::Key_Right);
        ASSERT_EQ(grid.ColFieldName(), field);
    }
    // Reads past the grid, from the table named by SetID and TypeID, such as A058A001, by the
    // three keys of the current row. A null and a missing row both give an empty text.
    QString stored(const QString& field) {
        return cn
            .value("select " + field + " from " + grid.SetID + grid.TypeID +
                       " where B0110=? and A0100=? and ID=?",
                   {grid.CurrentB0110(), grid.CurrentA0100(), grid.CurrentRecordId()})
            .toString();
    }
    int count(const QString& sql) { return cn.value("select count(*) from " + sql).toInt(); }
    QString reason() {
        const auto* label = grid.findChild<QLabel*>("lblReason");
        // A hidden label may still hold its last text, so it counts as none.
        return label->isVisible() ? label->text() : QString();
    }
    QTableView* cells() { return grid.findChildren<QTableView*>().last(); }
    static void paste(const QString& text) { QApplication::clipboard()->setText(text); }

    // Members are destroyed from the last to the first, so the grid goes while its connection and
    // the messages still exist.
    testing::Installation installation;
    testing::UserFolder home;
    ado::Connection cn;
    desktop::Messages messages;
    Rowpad grid;
    QString person;  // 陈志明
};

TEST_F(RowpadTest, TypingStartsAnEditAndEnterWritesItAndMovesOn) {
    show("A058");
    testing::picture(grid, "Rowpad");
    goTo("E5803");
    const QString before = stored("E5803");
    type("81");
    grid.setFocus(Qt::ActiveWindowFocusReason);  // the user looked at another window
    // Coming back to the window must not close the cell: the two parts join to 812.5 in the same
    // editor.
    type("2.5");
    key(Qt::Key_Return);
    EXPECT_EQ(grid.ColFieldName(), "E5806");
    EXPECT_EQ(stored("E5803"), "812.5");
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(stored("E5803"), before);

    grid.EnterDirection = 8;
    key(Qt::Key_Return);
    EXPECT_EQ(grid.CurrentRow(), 2);
    EXPECT_EQ(grid.ColFieldName(), "B0110");

    show("A001");
    goTo("A0101");
    // Measures the column of the current cell, so the cursor must go back to A0101 after Enter
    // before the second call.
    const auto width = [&] {
        return grid.findChildren<QTableView*>().last()->columnWidth(grid.CurrentCol() - 1);
    };
    const int narrow = width();
    type("ALEXANDER WANG");
    key(Qt::Key_Return);
    goTo("A0101");
    EXPECT_GT(width(), narrow);  // nothing that was typed is cut off
}

TEST_F(RowpadTest, ARefusedValueStaysOpenAndTellsWhy) {
    show("A058");
    goTo("E5845");
    const QString before = stored("E5845");
    // There is no month 13, so the value is refused and the editor keeps it letter for letter.
    type("2026-13-1");
    key(Qt::Key_Return);
    testing::picture(grid, "Rowpad refused");
    EXPECT_EQ(reason(), "“起薪时间”要填日期，例如 2006-07-01。");
    auto* editor = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    ASSERT_TRUE(editor);
    EXPECT_EQ(editor->text(), "2026-13-1");
    QTest::mouseClick(grid.findChildren<QTableView*>().last()->viewport(), Qt::LeftButton, {}, {60, 200});
    EXPECT_EQ(QApplication::focusWidget(), editor);  // the click waits for a sound value
    // Dots instead of dashes are read as a date, too: 2026.3.1 is stored as 2026-03-01.
    editor->setText("2026.3.1");
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "");
    EXPECT_EQ(cn.value("select E5845 from A058A001 where B0110=? and A0100=? and ID=100",
                       {grid.CurrentB0110(), grid.CurrentA0100()})
                  .toDate(),
              QDate(2026, 3, 1));
    const QString sound = stored("E5845");
    EXPECT_NE(sound, before);
    type("x");
    key(Qt::Key_Escape);
    // Escape drops the x silently, while the y is still open when the list is loaded anew. It's
    // refused, and since no cell is left to show the reason, a message tells it.
    type("y");
    grid.OpenData();  // the cell goes, so the value can't wait
    EXPECT_EQ(messages.texts(), QStringList("修改没有保存：“增资额”要填数字。"));
    EXPECT_EQ(stored("E5845"), sound);
}

TEST_F(RowpadTest, ACodedCellPicksByCodeInitialsOrText) {
    show("A001");
    goTo("G0144");
    for (const auto& [typed, code] :
         {std::pair("05", "05"), std::pair("ss", "01"), std::pair("dxbk", "04"), std::pair("1", "01")}) {
        // A whole code, initials, and a code without its leading zero lead to a stored code of two
        // digits: ss becomes 01, and so does 1.
        type(typed);
        if (QString(typed) == "ss")
            testing::picture(*grid.findChild<grid::CodePicker*>()->list(), "Rowpad codes");
        key(Qt::Key_Return);
        key(Qt::Key_Left);
        EXPECT_EQ(stored("G0144"), code) << typed;
    }
    type("qq");
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "“学历”没有代码“qq”。");
    EXPECT_FALSE(grid.findChild<grid::CodePicker*>()->list()->isVisible());
    key(Qt::Key_Escape);
    goTo("C0118");
    type("11");  // 110, 111 and 112 begin so: none of them is meant yet
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "“低一职务”没有代码“11”。");
    key(Qt::Key_Escape);

    goTo("E0122");
    // A department that belongs to another unit; the message speaks of the unit, not of a missing
    // code.
    type("010201");
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "“所在部门”要在本单位中选择。");
    key(Qt::Key_Escape);
    // F2 opens the cell without typing, so the list isn't narrowed by a text and still shows
    // departments of the person's own unit alone.
    key(Qt::Key_F2);
    auto* picker = qobject_cast<grid::CodePicker*>(QApplication::focusWidget());
    ASSERT_TRUE(picker);
    testing::picture(*picker->list(), "Rowpad departments");
    for (int i = 0; i < picker->list()->topLevelItemCount(); ++i)
        EXPECT_TRUE(picker->list()->topLevelItem(i)->text(1).startsWith(grid.CurrentB0110()));
    key(Qt::Key_Escape);
}

TEST_F(RowpadTest, ChineseComesFromAnInputMethod) {
    show("A001");
    goTo("A0101");
    for (const char* sign : {"陈", "明"}) {
        QInputMethodEvent typed("chen", {}), chosen;
        chosen.setCommitString(sign);
        // The focused widget is asked for again with each event, since the first one may open a
        // cell and the editor then gets the rest. The unfinished chen must not remain in the text.
        QApplication::sendEvent(QApplication::focusWidget(), &typed);
        QApplication::sendEvent(QApplication::focusWidget(), &chosen);
    }
    key(Qt::Key_Return);
    key(Qt::Key_Left);
    EXPECT_EQ(stored("A0101"), "陈明");

    // A commit that comes without any composing text has to open the cell by itself, and it
    // replaces the 陈明 stored before.
    QInputMethodEvent whole;  // without a key before it
    whole.setCommitString("欧阳明");
    QApplication::sendEvent(QApplication::focusWidget(), &whole);
    key(Qt::Key_Return);
    key(Qt::Key_Left);
    EXPECT_EQ(stored("A0101"), "欧阳明");
}

TEST_F(RowpadTest, CellsComeFromASpreadsheetAllOrNone) {
    showPerson("A058");
    goTo("E5803");
    // Two rows of two cells as a spreadsheet copies them. They fill E5803 and E5806 from the
    // current row down, with the CR of each line dropped.
    paste("901\t07\r\n902.25\t08\r\n");
    grid.PasteCells();
    EXPECT_EQ(stored("E5803"), "901");
    key(Qt::Key_Down);
    EXPECT_EQ(stored("E5803"), "902.25");
    EXPECT_EQ(stored("E5806"), "08");

    // Descriptions are taken for codes, so 2级 would pass. Because 99级 fails, neither the 1 nor the
    // 5 may be written.
    paste("1\t2级\n5\t99级\n");  // the last one is no code
    grid.PasteCells();
    EXPECT_EQ(messages.texts().size(), 1);
    EXPECT_EQ(count("A058A001 where E5803 in (1,5)"), 0);
    const int width = cells()->columnWidth(grid.CurrentCol() - 1);
    paste("1\t2级\n999999.25\t3级\n");  // put right, it goes where the first one should have gone
    grid.PasteCells();
    EXPECT_EQ(count("A058A001 where E5803 in (1,999999.25)"), 2);
    EXPECT_GT(cells()->columnWidth(grid.CurrentCol() - 1), width);
    grid.ShowUndoList(false);
    // One line more than there are records can't fit wherever it starts, and the grid adds none by
    // itself.
    paste(QString("7\n").repeated(grid.RecordCount() + 1));
    grid.PasteCells();
    EXPECT_TRUE(messages.texts().last().endsWith("请先增加记录。")) << messages.texts().last().toStdString();

    // The refused paste left no step behind, so this second undo reaches the first paste and takes
    // both its rows back at once.
    grid.ShowUndoList(false);
    EXPECT_EQ(count("A058A001 where E5803 in (901,902.25)"), 0);

    grid.RestorePosition({1, 1, grid.CurrentCol()});
    key(Qt::Key_Down, Qt::ShiftModifier);
    key(Qt::Key_Right, Qt::ShiftModifier);
    grid.CopyCells();
    EXPECT_EQ(QApplication::clipboard()->text().count('\n'), 2);
    EXPECT_EQ(QApplication::clipboard()->text().count('\t'), 2);
    grid.ClearCell();
    EXPECT_EQ(stored("E5806"), "");
}

// Two results are called 优秀, so the text alone doesn't tell which.
TEST_F(RowpadTest, CopiedCodesStayWhatTheyAre) {
    showPerson("A025");
    ASSERT_GE(grid.RecordCount(), 3);
    goTo("A2520");
    const auto at = [&](int row) { grid.RestorePosition({row, 1, grid.CurrentCol()}); };
    // The comma first moves to the row, then reads it, so the grid stays on that row afterwards.
    const auto storedAt = [&](int row) { return at(row), stored("A2520"); };
    type("21");
    key(Qt::Key_Return);
    at(2);
    type("11");
    key(Qt::Key_Return);
    at(1);
    key(Qt::Key_Down, Qt::ShiftModifier);
    grid.CopyCells();
    // On the clipboard both look alike; the codes 21 and 11 travel beside the text and come out
    // again in rows 2 and 3.
    EXPECT_EQ(QApplication::clipboard()->text(), "优秀\n优秀\n");
    at(2);
    grid.PasteCells();
    EXPECT_EQ(storedAt(2), "21");
    EXPECT_EQ(storedAt(3), "11");
    at(1);
    grid.CutCells();
    EXPECT_EQ(storedAt(1), "");
    at(3);
    paste("优秀");  // from another program
    grid.PasteCells();
    // The plain text fits 11 and 21 alike. A cell that has one of them keeps it, but the empty
    // cell of row 1 has nothing to decide by and refuses.
    EXPECT_EQ(storedAt(3), "11");  // it says so already
    at(1);
    grid.PasteCells();
    EXPECT_EQ(
        messages.texts().value(0),
        "没有粘贴任何内容。第 1 行：“考核结果”有几个代码都叫“优秀”：11、21。请输入代码，或从列表中选择。");

    at(1);
    grid.CopyCells();
    at(3);
    grid.PasteCells();
    EXPECT_EQ(storedAt(3), "");  // an empty cell too
    for (const auto& [codeClass, code, expected] :
         {std::tuple("CC", "99", ""), std::tuple("XX", "21", ""), std::tuple("CC", "12", ""),
          std::tuple("CC", "21", "21")}) {
        // The copied code counts only if it means the copied text in the cell's own code class. 99
        // and 12 don't stand for 优秀 and XX is another class, so the cell stays empty until CC 21
        // comes.
        grid::copyCode("优秀", codeClass, code);  // perhaps in another office
        grid.PasteCells();
        EXPECT_EQ(storedAt(3), expected) << codeClass << code;
    }

    // Into an open cell, and out of one.
    at(1);
    key(Qt::Key_F2);
    // The clipboard still holds 21 from the loop above. Pasting into an open editor and copying
    // out of one must keep the code, as the text 优秀 alone would be refused.
    key(Qt::Key_V, Qt::ControlModifier);
    key(Qt::Key_Return);
    EXPECT_EQ(storedAt(1), "21");
    key(Qt::Key_F2);
    key(Qt::Key_C, Qt::ControlModifier);
    key(Qt::Key_Escape);
    at(2);
    grid.ClearCell();
    grid.PasteCells();
    EXPECT_EQ(storedAt(2), "21");

    // What lies between the copied cells stays.
    at(1);
    auto* cells = grid.findChildren<QTableView*>().last();
    const QRect third = cells->visualRect(cells->model()->index(2, grid.CurrentCol() - 1));
    // Rows 1 and 3 are selected with a gap between them. Later row 1 gets its 21 back and the 12
    // typed into row 2 stays, since the gap wasn't copied.
    QTest::mouseClick(cells->viewport(), Qt::LeftButton, Qt::ControlModifier, third.center());
    grid.CopyCells();
    at(1);
    key(Qt::Key_Down, Qt::ShiftModifier);
    grid.ClearCell();
    at(2);
    type("12");
    key(Qt::Key_Return);
    at(1);
    grid.PasteCells();
    EXPECT_EQ(storedAt(1), "21");
    EXPECT_EQ(storedAt(2), "12");
}

TEST_F(RowpadTest, CellsThatWereChosenOneByOneAreFilledAndNoOthers) {
    cn.Execute("update A058A001 set E5803=100");
    showPerson("A058");
    ASSERT_GE(grid.RecordCount(), 4);
    goTo("E5803");
    auto* cells = grid.findChildren<QTableView*>().last();
    const QRect third = cells->visualRect(cells->model()->index(2, grid.CurrentCol() - 1));
    // One value fills both chosen rows. Of four lines, the first and the third belong to the
    // chosen rows 1 and 3, so 6 and 8 are written; 7 and 9 would fall on rows 2 and 4 and are left
    // out.
    for (const auto& [text, changed] : {std::pair("5", 2), std::pair("6\n7\n8\n9", 2)}) {
        grid.RestorePosition({1, 1, grid.CurrentCol()});
        QTest::mouseClick(cells->viewport(), Qt::LeftButton, Qt::ControlModifier, third.center());
        paste(text);
        grid.PasteCells();
        EXPECT_EQ(count("A058A001 where E5803<>100"), changed) << text;
    }
    EXPECT_EQ(count("A058A001 where E5803 in (6,8)"), 2);
}

TEST_F(RowpadTest, WhatMayNotBeEmptiedIsTold) {
    show("A001");
    goTo("A0101");
    // Selects A0101 and A0107 together. The name must stay and the other cell is emptied all the
    // same, so a refusal concerns a single cell here and not the whole selection as in pasting.
    key(Qt::Key_Right, Qt::ShiftModifier);
    const QString name = stored("A0101");
    const int empty = count("A001A001 where A0107 is null");
    grid.ClearCell();
    EXPECT_EQ(stored("A0101"), name);
    EXPECT_EQ(count("A001A001 where A0107 is null"), empty + 1);
    EXPECT_EQ(reason(), "“姓名”不能为空。");
    EXPECT_TRUE(messages.shown().empty());
}

TEST_F(RowpadTest, SeveralRecordsAreEmptiedOnlyWhenTheUserSaysSo) {
    show("A001");
    const int empty = count("A001A001 where A0111 is null");
    for (const auto answer : {desktop::Answer::Cancel, desktop::Answer::Ok}) {
        // In the second round this shows that the Cancel before changed nothing.
        EXPECT_EQ(count("A001A001 where A0111 is null"), empty);
        messages.answer({answer});
        key(Qt::Key_A, Qt::ControlModifier);
        // Cutting the column asks first and names the number of records; loses marks the question
        // as one about lost data.
        key(Qt::Key_X, Qt::ControlModifier);
        EXPECT_TRUE(
            messages.texts().last().startsWith(QString("将清空 %1 条记录的 ").arg(grid.RecordCount())));
        EXPECT_TRUE(messages.shown().back().loses);
    }
    EXPECT_EQ(count("A001A001 where A0111 is null"), count("A001A001"));
}

TEST_F(RowpadTest, AFieldIsFoundAgainInTheRowsOfTheNextPerson) {
    showPerson("A025");
    goTo("A2520");
    grid.MasterA0100 = cn.value("select top 1 A0100 from A001A001 where A0101='李梅'").toString();
    // The current field survives the load for another person. A set without it, such as A007,
    // starts at column 1.
    grid.ShowData();
    EXPECT_EQ(grid.ColFieldName(), "A2520");
    show("A007");
    EXPECT_EQ(grid.CurrentCol(), 1);
}

// Paydesk computes from them then, and a list that paints meanwhile can't ask for its cells.
TEST_F(RowpadTest, PastedCellsAreOnTheScreenBeforeTheHostHearsOfThem) {
    showPerson("A058");
    goTo("E5803");
    QString seen;
    QObject::connect(&grid, &Rowpad::Edited, &grid, [&] {
        std::promise<void> begun, ended;
        // The other thread takes the turn and holds it while the handler reads. Had the model to
        // ask the database for the cell, it couldn't get at it, so the new value must be in the
        // model already.
        std::thread others([&] {
            const ado::Turn turn;
            begun.set_value();
            ended.get_future().wait();
        });
        // Waits until the turn is really taken; otherwise the read might win the race and prove
        // nothing.
        begun.get_future().wait();
        seen = grid.findChild<QTableView*>()->model()->index(0, grid.CurrentCol() - 1).data().toString();
        ended.set_value();
        others.join();
    });
    const QString before = grid.CurrentID();
    paste("901.00");
    grid.PasteCells();
    EXPECT_EQ(seen, "901.00");
    grid.ShowUndoList(false);
    EXPECT_EQ(seen, before);
}

TEST(TabText, CellsMayHoldTabsLinesAndQuotes) {
    // Tab, line feed and a leading quote force quoting; the empty cell and the quote in the middle
    // of 5" f do not. Both directions together must give back the same cells, and the CR LF ends
    // the row before x.
    const QStringList cells{"a\tb", "\"c\"", "d\ne", "", "5\" f"};
    EXPECT_EQ(grid::cellsOf(grid::tabLine(cells) + "\r\nx"), (QVector<QStringList>{cells, {"x"}}));
    // These quotes belong to the text.
    EXPECT_EQ(grid::cellsOf("\"三八\"红旗手\t\"优秀\"\n\"一\t二\n"),
              (QVector<QStringList>{{"\"三八\"红旗手", "\"优秀\""}, {"\"一", "二"}}));
}

TEST_F(RowpadTest, RightsAndLocksKeepCellsAsTheyAre) {
    // F_Priv names what is seen, F_Priv2 what may be changed. C0139 is missing from the first, so
    // the query doesn't even read it; A0101 is missing from the second, so typing only brings a
    // reason.
    grid.rights.F_Priv = QStringList{"A001.A0101", "A001.A0107", "A001.E0122"};
    grid.rights.F_Priv2 = QStringList{"A0107"};
    show("A001");
    EXPECT_FALSE(grid.CurrSqlExpress().contains("C0139"));
    goTo("A0101");
    type("x");
    EXPECT_EQ(reason(), "“姓名”不能在这里修改。");
    goTo("A0107");
    grid.AllowEdit = false;
    type("2");
    EXPECT_EQ(reason(), "列表处于锁定状态，不能修改。");

    // Without the right to the set, or to any department, the list is empty.
    grid.rights.T_Priv = QStringList{"A058"};
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), 0);
    grid.rights.T_Priv = common::Granted::everything();
    grid.rights.D_Priv.clear();
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), 0);
}

TEST_F(RowpadTest, ConditionsHoldTogether) {
    const int all = count("A001A001");
    show("A001");
    EXPECT_EQ(grid.RecordCount(), all);
    // Each condition narrows the list further: a department, then a query of person keys, then
    // conditions on the rows of A058.
    grid.DeptCondition = "A001A001.E0122 like '010101%'";
    grid.ShowData();
    const int office = grid.RecordCount();
    EXPECT_EQ(office, count("A001A001 where E0122 like '010101%'"));
    grid.Condition = " select b0110+a0100 from a001a001 where a0107='2'";
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), count("A001A001 where E0122 like '010101%' and A0107='2'"));
    grid.SetID = "A058";
    grid.HistoryCondition = "B0110+A0100 in (select B0110+A0100 from A058A001 where E5803>500)";
    grid.PeriodFilter = "year(E5845)=2006";
    grid.ShowData();
    EXPECT_GT(grid.RecordCount(), 0);
    EXPECT_LT(grid.RecordCount(), office);
    // Keys nobody has. The list must be empty, and the host hears once that there is no current
    // row: row 0 with empty keys.
    grid.MasterB0110 = QString(40, 'A');
    grid.MasterA0100 = QString(39, 'A');
    QSignalSpy rows(&grid, &Rowpad::RowChanged);
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), 0);
    ASSERT_EQ(rows.size(), 1);
    EXPECT_EQ(rows[0], QVariantList({0, "", ""}));
}

// Programs cut the query at its "order by" and use it as a table.
TEST_F(RowpadTest, ThePresentQueryServesAsATable) {
    // With one current record a person, the rows of the grid and the persons found in the cut
    // query can be counted against each other.
    grid.CurrentRecordsOnly = true;
    grid.PersonSortKeys[0] = {"A0111", true};
    for (const QString set : {"A001", "A058"}) {
        show(set);
        const QString query = grid.CurrSqlExpress();
        EXPECT_EQ(query.count("order by", Qt::CaseInsensitive), 1);
        const QString cut = query.left(query.indexOf("order by", 0, Qt::CaseInsensitive));
        // select into needs a name of its own for every column, so this also proves that the query
        // has no two alike.
        cn.Execute("Select * into ##grid" + set + " From (" + cut + ") t");
        EXPECT_EQ(count("A001A001 where B0110+A0100 in (Select mB0110+mA0100 From ##grid" + set + ")"),
                  grid.RecordCount());
    }
}

TEST_F(RowpadTest, RowsAreSortedAndGrouped) {
    grid.PersonSortKeys[0] = {"A0107"};
    // true sorts downwards: among those whose A0107 is 1 the highest wage comes first, which the
    // maximum below confirms.
    grid.PersonSortKeys[1] = {"E5803", true};  // of the person's current row in another set
    show("A001");
    const auto wage = [&] {
        return cn
            .value("select E5803 from A058A001 where left(Status,1)='1' and B0110=? and A0100=?",
                   {grid.CurrentB0110(), grid.CurrentA0100()})
            .toDouble();
    };
    const double first = wage();
    EXPECT_EQ(first, cn.value("select max(E5803) from A058A001 where left(Status,1)='1' and B0110+A0100 in "
                              "(select B0110+A0100 from A001A001 where A0107='1')")
                         .toDouble());

    grid.PersonGroupField = {"E0122", "A0107"};
    grid.ResetLayout();
    show("A001");
    testing::picture(grid, "Rowpad groups");
    // Two levels of headings: one for each department and one for each pair of department and
    // A0107 in it.
    EXPECT_EQ(grid.GroupCount(), count("(select distinct E0122 from A001A001) t") +
                                     count("(select distinct E0122,A0107 from A001A001) t"));
    EXPECT_EQ(grid.CurrentRow(), 1);
    auto* cells = grid.findChildren<QTableView*>().last();
    const auto isHeading = [&](int line) { return !cells->model()->index(line, 0).flags(); };
    int heading = 2;
    while (!isHeading(heading)) ++heading;
    for (const int top : {heading, 0}) {  // a reload shows the same lines again
        cells->verticalScrollBar()->setValue(top);
        const Rowpad::Place place = grid.Position();
        grid.ShowData();
        // After the reload the list is scrolled away first, so that the same top line can come
        // from RestorePosition() alone.
        cells->verticalScrollBar()->setValue(1);
        grid.RestorePosition({place.top, place.top, place.column});
        EXPECT_EQ(cells->rowAt(0), top);
    }
    grid.RestorePosition({1, 1, 1});
    // A click on a heading takes no place; a column with its headings is pasted from the first row on.
    QTest::mouseClick(cells->viewport(), Qt::LeftButton, Qt::ShiftModifier, {200, 3});
    EXPECT_EQ(grid.CurrentRow(), 1);
    goTo("A0111");
    const int scrolled = cells->horizontalScrollBar()->value();
    // Choosing a whole column must not scroll sideways. One date then goes to all its records,
    // while the heading lines in the selection are passed over.
    cells->selectColumn(grid.CurrentCol() - 1);
    EXPECT_EQ(cells->horizontalScrollBar()->value(), scrolled);
    paste("1970-02-03");
    grid.PasteCells();
    EXPECT_EQ(count("A001A001 where A0111='1970-02-03'"), grid.RecordCount());
    key(Qt::Key_End, Qt::ControlModifier);
    EXPECT_EQ(grid.CurrentRow(), grid.RecordCount());
    key(Qt::Key_Home, Qt::ControlModifier);
    EXPECT_EQ(cells->rowAt(0), 0);
}

TEST_F(RowpadTest, RecordsAreAddedInsertedMovedAndDeleted) {
    showPerson("A058");
    const int before = grid.RecordCount();
    messages.answer({desktop::Answer::Cancel});
    grid.DeleteRecord();
    // The question names the person and the record's date, cut to ten signs, so a time of day is
    // left off.
    EXPECT_EQ(messages.texts().back(), "将删除“陈志明”的这条记录（起薪时间：" + stored("E5845").left(10) +
                                           "）。删除后不能撤消，确定要删除吗？");
    EXPECT_EQ(grid.RecordCount(), before);
    grid.AddRecord();
    EXPECT_EQ(grid.CurrentRow(), before + 1);
    grid.InsertRecord();
    // The inserted record takes the place of the added one and pushes it down, so the row number
    // stays the same.
    EXPECT_EQ(grid.CurrentRow(), before + 1);
    EXPECT_EQ(stored("Status"), "0000000000");
    grid.MarkMoveRow();
    grid.RestorePosition({1, 1, 0});
    grid.InsertMovedRow();
    EXPECT_EQ(grid.CurrentRow(), 1);
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Ok});
    grid.DeleteRecord();
    EXPECT_TRUE(messages.shown().back().loses);
    // One was added and one inserted, and the first answer was Cancel. With Ok one goes, leaving
    // before + 1, and DeleteHistory() then takes two more.
    EXPECT_EQ(grid.RecordCount(), before + 2);
    grid.DeleteRecord();
    EXPECT_EQ(grid.RecordCount(), before + 1);
    grid.DeleteHistory(Rowpad::FromLast, 2, 2, "B0110+A0100='" + QString(person).remove(':') + "'");
    EXPECT_EQ(grid.RecordCount(), before - 1);
    // After deletions one record is still the current one; there may be neither none nor two.
    EXPECT_EQ(
        count("A058A001 where left(Status,1)='1' and B0110+A0100='" + QString(person).remove(':') + "'"), 1);
    // 0 means that it was done; a refusal gives 1.
    EXPECT_EQ(grid.BatchDelete(), 0);
    EXPECT_EQ(grid.RecordCount(), 0);
}

// An empty wage would be the current one for every form.
TEST_F(RowpadTest, AnAddedRecordStaysOnlyWithSomethingInIt) {
    showPerson("A058");
    const QString whose = "A058A001 where B0110+A0100='" + QString(person).remove(':') + "'";
    const int before = grid.RecordCount();
    ASSERT_GT(before, 1);
    grid.RestorePosition({before, 1, 0});
    grid.MarkMoveRow();
    grid.RestorePosition({1, 1, 0});
    // The last record, which was the current one, now stands first. From here on the current one
    // can't be mistaken for the last.
    grid.InsertMovedRow();  // the current one isn't the last one
    const int current = grid.CurrentRecordId();
    ASSERT_EQ(stored("Status").left(1), "1");
    const QString now = whose + " and left(Status,1)='1'";
    grid.AddRecord();
    grid.AddRecord();
    EXPECT_EQ(grid.RecordCount(), before + 2);
    EXPECT_EQ(cn.value("select ID from " + now).toInt(), current);  // also for others, and after a crash
    goTo("E5803");
    type("7");
    key(Qt::Key_Return);
    // The first value makes the empty record the current one, and taking the value back hands that
    // to the old one again.
    EXPECT_EQ(cn.value("select E5803 from " + now).toInt(), 7);
    grid.ShowUndoList(false);
    EXPECT_EQ(cn.value("select ID from " + now).toInt(), current);
    // Both added records are empty once the 7 was undone, so both go.
    grid.DropEmpty();
    EXPECT_EQ(grid.RecordCount(), before);
    EXPECT_EQ(count(whose), before);
    EXPECT_EQ(cn.value("select ID from " + now).toInt(), current);

    // Somebody else's record may have the number of one that was deleted.
    grid.AddRecord();
    const int id = grid.CurrentRecordId();
    messages.answer({desktop::Answer::Ok});
    grid.DeleteRecord();
    EXPECT_EQ(count(whose), before);
    const common::PersonKey key{person.section(':', 0, 0), person.section(':', 1)};
    common::Records others(cn, {"A058", "A001"});
    // The colleague's record gets the number that the deleted one had. DropEmpty() must have
    // forgotten it, or it would take away a stranger's row.
    EXPECT_EQ(others.add(key), id);
    grid.DropEmpty();
    EXPECT_EQ(count(whose), before + 1);
    others.remove(key, id);
    grid.ShowData();

    grid.RestorePosition({before, 1, 0});
    // Nine records squeezed in before the last one use up the numbers between; DropEmpty() must
    // still know its own after the renumbering.
    for (int i = 0; i < 9; ++i) grid.InsertRecord();  // until the others get new numbers
    EXPECT_EQ(count(whose), before + 9);
    grid.DropEmpty();
    EXPECT_EQ(count(whose), before);

    grid.AddRecord();
    const int filled = grid.CurrentRecordId();
    grid.AddRecord();
    grid.RestorePosition({before + 1, 1, 0});
    ASSERT_EQ(grid.CurrentRecordId(), filled);
    goTo("E5803");
    type("5");
    // The 5 isn't stored yet, but its record counts as filled. The other added one goes, and the
    // load then writes the open cell, so one record more than before is left.
    grid.DropEmpty();  // not what is being typed
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), before + 1);
    EXPECT_EQ(cn.value("select E5803 from " + now).toInt(), 5);

    grid.AddRecord();
    goTo("C5804");  // who knows the total alone
    type("2000");
    grid.CommitEdit();
    grid.DropEmpty();
    EXPECT_EQ(cn.value("select C5804 from " + now).toInt(), 2000);
}

// A colleague's 插入 gives rows new numbers, and then another year has the number of the one on the screen.
TEST_F(RowpadTest, RowsThatSomebodyElseMovedAreNeitherChangedNorDeleted) {
    const common::PersonKey key{person.section(':', 0, 0), person.section(':', 1)};
    const auto rows = [&] {  // without their numbers
        QStringList out;
        for (const ado::Row row : cn.Execute("select E5845,E5803,E5805,C5804 from A058A001 where B0110=? and "
                                             "A0100=? order by ID",
                                             {key.unit, key.person}))
            out << row.text(0) + '|' + row.text(1) + '|' + row.text(2) + '|' + row.text(3);
        return out;
    };
    const auto type = [&](const char* text) {
        // The lambda hides the fixture's type(), hence this->. It also commits, so the value meets
        // the changed rows at once.
        this->type(text);
        grid.CommitEdit();
    };
    const std::pair<const char*, std::function<void()>> acts[]{
        {"type", [&] { type("777"); }},
        {"type before",
         [&] {
             type("777");
             grid.ShowUndoList(false);
         }},
        {"paste", [&] { paste("777"), grid.PasteCells(); }},
        {"clear", [&] { grid.ClearCell(); }},
        {"insert", [&] { grid.InsertRecord(); }},
        {"move", [&] { grid.InsertMovedRow(); }},
        {"delete", [&] { grid.DeleteRecord(); }},
        {"delete all", [&] { grid.BatchDelete(); }},
    };
    showPerson("A058");
    ASSERT_GT(grid.RecordCount(), 3);
    for (const auto& [name, act] : acts) {
        SCOPED_TRACE(name);
        grid.ShowData();
        grid.RestorePosition({3, 1, 0});
        grid.MarkMoveRow();
        grid.RestorePosition({2, 1, 0});
        goTo("E5803");
        const QString day = stored("E5845");
        // Where the records are 100, 200 and 300, they become 200, 300 and 400. The 200 on the
        // screen now names what was the first row, so an act that went by number alone would hit
        // the wrong record.
        cn.Execute("update A058A001 set ID=ID+100 where A0100=?", {key.person});
        const QStringList before = rows();
        messages.clear();
        act();
        EXPECT_EQ(rows(), before);
        // Some acts may tell it in a message, others below the cell; either will do.
        EXPECT_TRUE((messages.texts().join("") + reason()).contains("刚被其他人修改、移动或删除"));
        EXPECT_EQ(grid.RecordCount(), before.size());  // as they are now
        // The list was read anew, and the same record is current although its number has changed;
        // its date tells.
        if (name != QString("delete all")) EXPECT_EQ(stored("E5845"), day) << "the same one is current";
    }

    // An act of one's own is taken back in its own row or not at all.
    grid.ShowData();
    goTo("E5803");
    type("777");
    // The row that now has the old number holds 777 as well, so comparing the value wouldn't be
    // enough to tell it from the one that was changed.
    cn.Execute("update A058A001 set ID=ID+100,E5803=777 where A0100=?", {key.person});
    const QStringList before = rows();
    grid.ShowUndoList(false);
    EXPECT_EQ(rows(), before);
}

// In a main set the number is only a place.
TEST_F(RowpadTest, PersonsStayWhoTheyAreWhenSomebodyElseInsertsOne) {
    show("A001");
    const int all = grid.RecordCount();
    grid.RestorePosition({3, 1, 0});
    goTo("A0101");
    const QString third = grid.CurrentA0100();
    cn.Execute("update A001A001 set ID=ID+100");
    grid.ReadAgain();
    // A0100 tells who the third person is. The renumbering must not lead this name to somebody
    // else.
    type("LI");
    grid.CommitEdit();
    EXPECT_EQ(cn.value("select A0101 from A001A001 where A0100=?", {third}).toString(), "LI");
    grid.DeleteRecord();
    EXPECT_EQ(messages.texts(),
              QStringList("将删除“LI”的全部信息，包括所有子集和照片。删除后不能撤消，确定要删除吗？"));
    EXPECT_EQ(count("A001A001"), all - 1);
    EXPECT_EQ(count("A001A001 where A0100='" + third + "'"), 0);

    // Somebody who isn't there any more leaves no blank line, and what's blank deletes nobody.
    const QString next = grid.CurrentA0100();
    cn.Execute("delete from A001A001 where A0100=?", {next});
    grid.ReadAgain();
    // The current person is gone already. Deleting now must not hit the next one: the count stays
    // at the two who were taken away.
    grid.DeleteRecord();
    EXPECT_EQ(messages.texts().size(), 2);
    EXPECT_EQ(count("A001A001"), all - 2);
    EXPECT_EQ(grid.RecordCount(), all - 2);
    cn.Execute("delete from A001A001 where A0100=?", {grid.CurrentA0100()});
    grid.ReadAgain();
    // The missing row may leave the list only after ReadAgain() has returned, hence the waiting.
    EXPECT_TRUE(testing::waitFor([&] { return grid.RecordCount() == all - 3; }));
    // Nobody else gets what was meant for him.
    EXPECT_EQ(grid.CurrentRow(), 0);
    EXPECT_TRUE(messages.texts().last().startsWith("当前的人员或机构刚被其他用户删除"));
    key(Qt::Key_Down);
    EXPECT_GT(grid.CurrentRow(), 0);
}

TEST_F(RowpadTest, NothingIsLeftToUndoAfterRowsCameOrWent) {
    showPerson("A058");
    for (const auto act : {&Rowpad::AddRecord, &Rowpad::InsertRecord, &Rowpad::DeleteRecord}) {
        grid.RestorePosition({1, 1, 0});
        goTo("E5803");
        type("555");
        grid.CommitEdit();
        (grid.*act)();
        // Counted after the act, because deleting the record takes its 555 along. From then on the
        // undo must find no step.
        const int before = count("A058A001 where E5803=555");
        grid.ShowUndoList(false);
        EXPECT_EQ(count("A058A001 where E5803=555"), before);
    }
}

TEST_F(RowpadTest, AGridWithoutDataDoesNothing) {
    Rowpad empty;
    empty.rights = common::Rights::everything();
    // No connection is set here, so each command has to cope with having nothing to work on, and
    // do so without a message.
    for (const auto command :
         {&Rowpad::AddRecord,   &Rowpad::InsertRecord,    &Rowpad::DeleteRecord,  &Rowpad::DropEmpty,
          &Rowpad::MarkMoveRow, &Rowpad::InsertMovedRow,  &Rowpad::CutCells,      &Rowpad::CopyCells,
          &Rowpad::PasteCells,  &Rowpad::ClearCell,       &Rowpad::FindRecord,    &Rowpad::AdjustFields,
          &Rowpad::CheckFields, &Rowpad::CalculateFields, &Rowpad::ExportToExcel, &Rowpad::PrintGrid,
          &Rowpad::ReadAgain,   &Rowpad::RefreshGrid,     &Rowpad::ResetLayout,   &Rowpad::UnloadData})
        (empty.*command)();
    empty.ShowUndoList(false);
    EXPECT_FALSE(empty.ExportData(Rowpad::TextFile, home.filePath("list.txt")));
    EXPECT_EQ(empty.BatchDelete(), 1);
    empty.DeleteHistory(Rowpad::FromFirst, 1, 1, "1=1");
    QMap<int, QString> titles;
    EXPECT_EQ(empty.GetMediaFields(titles), "");
    EXPECT_EQ(empty.CurrentID() + empty.ColFieldName() + empty.CurrentB0110(), "");
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(RowpadTest, TabLeavesAnEmptyList) {
    QWidget window;
    Rowpad empty(&window);
    QLineEdit next(&window);
    window.show();
    testing::activate(window);
    // With two widgets in the window, both directions lead to the other one.
    for (const Qt::Key leaves : {Qt::Key_Tab, Qt::Key_Backtab}) {
        empty.setFocus();
        key(leaves);
        EXPECT_TRUE(next.hasFocus());
    }
}

TEST_F(RowpadTest, WhoStopsTooLateIsNotToldThatNothingChanged) {
    showPerson("A058");
    QObject::connect(&grid, &Rowpad::Progress, [this](int percent) {
        // At 100 the work is done. A stop after that comes too late to count, so the export still
        // answers true and the deletion 0, and no message appears.
        if (percent < 100) return;
        QTest::qSleep(200);  // until its window would appear
        grid.findChild<QDialog*>("dlgProgress")->reject();
    });
    EXPECT_TRUE(grid.ExportData(Rowpad::TextFile, installation.folder() + "/list.txt"));
    EXPECT_EQ(grid.BatchDelete(), 0);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(RowpadTest, ANewPersonGoesToTheChosenUnit) {
    show("A001");
    const int before = grid.RecordCount();
    // Without a chosen unit no person is added and the user is told; with one, the new person
    // stands last and gets the given department.
    grid.AddRecordValues = {};
    grid.AddRecord();
    EXPECT_EQ(messages.texts().size(), 1);
    grid.AddRecordValues = {grid.CurrentB0110(), "010102", {}};
    grid.AddRecord();
    EXPECT_EQ(grid.CurrentRow(), before + 1);
    EXPECT_EQ(stored("E0122"), "010102");
    grid.rights.T_Priv4 = QStringList{"A058"};
    grid.DeleteRecord();
    EXPECT_EQ(messages.texts().last(), "您没有删除这个子集记录的权限。");
    EXPECT_EQ(count("A001A001"), before + 1);
}

// He got this list while he might still see everybody.
TEST_F(RowpadTest, NobodyDeletesAllRowsOfStrangers) {
    cn.Execute(
        "insert into SM_User_Privileges(UserName,TYPE_PRIV,T_Priv4,D_Priv,OperPriv) "
        "values('ZHAO','A001','A004',',0201,','FUNC_WORK_EDIT')");
    const int before = count("A004A001");
    grid.UserName = "ZHAO";
    grid.changes = "FUNC_WORK_EDIT";
    // The grid's own rights still allow everything and show the rows. BatchDelete() must go by the
    // rights stored for ZHAO, which cover another department, so it answers 1 and deletes nothing.
    showPerson("A004");
    ASSERT_GT(grid.RecordCount(), 0);
    EXPECT_EQ(grid.BatchDelete(), 1);
    EXPECT_EQ(messages.texts().last(), "您的权限刚被更改，不能再这样做。");
    EXPECT_EQ(count("A004A001"), before);
}

TEST_F(RowpadTest, HostsAreToldAfterEachClick) {
    show("A001");
    QStringList told;
    QObject::connect(&grid, &Rowpad::PointerClick,
                     [&](int button) { told << QString("click %1").arg(button); });
    QObject::connect(&grid, &Rowpad::StateChanged, [&](int first, int second) {
        told << (first == 0 && second != 0 ? "may delete" : "no");
    });
    QWidget* cells = grid.findChildren<QTableView*>().last()->viewport();
    QTest::mouseClick(cells, Qt::RightButton, {}, {60, 10});
    QTest::mouseClick(cells, Qt::RightButton, {}, {60, 10});
    // The second click hits the same row, so nothing changes, and yet the host hears both signals
    // again in the same order.
    EXPECT_EQ(told.mid(told.size() - 4), QStringList({"click 2", "may delete", "click 2", "may delete"}));
}

TEST_F(RowpadTest, FrozenColumnsBelongToTheSameGrid) {
    show("A001");
    grid.setFixedCols(4);
    QApplication::processEvents();
    goTo("A0101");
    for (int i = 0; i < 25; ++i) key(Qt::Key_Right);
    testing::picture(grid, "Rowpad frozen");
    goTo("A0101");
    key(Qt::Key_F2);
    ASSERT_TRUE(qobject_cast<QLineEdit*>(QApplication::focusWidget()));
    qobject_cast<QLineEdit*>(QApplication::focusWidget())->setText("刘建国");
    key(Qt::Key_Return);
    EXPECT_EQ(stored("A0101"), "刘建国");

    grid.setFixedCols(0);
    goTo("A0101");
    // The current cell changes from one part to the other; the keys must go along with it, or Down
    // would reach the wrong view.
    grid.setFixedCols(3);
    key(Qt::Key_Down);
    EXPECT_EQ(grid.CurrentRow(), 2);

    // From a name over the border, two fields and two rows on.
    const QList<QTableView*> parts = grid.findChildren<QTableView*>();
    const auto at = [](const QTableView* part, int row, int column) {
        return part->visualRect(part->model()->index(row, column)).center();
    };
    QWidget *names = parts.first()->viewport(), *others = parts.last()->viewport();
    QTest::mousePress(names, Qt::LeftButton, {}, at(parts.first(), 0, 2));
    const QPoint end = others->mapToGlobal(at(parts.last(), 2, 5));
    // A pressed mouse keeps sending to the widget where it was pressed, so the move goes to the
    // frozen part with a point outside it and the left button held.
    QMouseEvent drag(QEvent::MouseMove, names->mapFromGlobal(end), end, Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(names, &drag);
    QTest::mouseRelease(names, Qt::LeftButton, {}, names->mapFromGlobal(end));
    grid.CopyCells();
    EXPECT_EQ(QApplication::clipboard()->text().count('\n'), 3);
    // Three lines of three fields, so two tabs a line, though the parts are separate tables.
    EXPECT_EQ(QApplication::clipboard()->text().count('\t'), 6);
}

// Ctrl moves a table's cursor away from what is selected, and so does the border of the frozen columns.
TEST_F(RowpadTest, KeysMoveTheSelectionAlong) {
    const QString wage = "(select E5803 from A058A001 where E5803 is null) t";
    cn.Execute("update A058A001 set E5803=100 where E5803 is null");
    grid.setFixedCols(4);
    show("A058");
    goTo("E5803");
    // The selection has to follow to row 2; if it stayed behind, ClearCell() would empty row 1.
    // One empty wage and an empty current cell show that it went along.
    key(Qt::Key_Down, Qt::ControlModifier);
    EXPECT_EQ(grid.CurrentRow(), 2);
    grid.ClearCell();
    EXPECT_EQ(count(wage), 1);
    EXPECT_EQ(stored("E5803"), "");
    for (const Qt::KeyboardModifier modifier : {Qt::NoModifier, Qt::ControlModifier}) {
        key(Qt::Key_End, modifier);
        // Home ends on a locked field. Should a wage still be selected after crossing the border,
        // it would be emptied and the count would rise.
        key(Qt::Key_Home, modifier);
        grid.ClearCell();  // the unit is locked
    }
    EXPECT_EQ(count(wage), 1);
}

TEST_F(RowpadTest, FindsTextsAlsoBehindCodes) {
    show("A001");
    // The steps are laid down first, because they run while FindRecord() has its dialog open.
    testing::onDialog("dlgRowpadFind", [&](QWidget& dialog) {
        testing::picture(dialog, "dlgRowpadFind");
        dialog.findChild<QLineEdit*>("txtText")->setText("志明");
        dialog.findChild<QPushButton*>("cmdNext")->click();
        EXPECT_EQ(grid.CurrentID(), "陈志明");
        dialog.findChild<QLineEdit*>("txtText")->setText("研究生");
        dialog.findChild<QPushButton*>("cmdNext")->click();
        EXPECT_EQ(grid.ColFieldName(), "G0144");
        dialog.findChild<QLineEdit*>("txtText")->setText("没有这个");
        dialog.findChild<QPushButton*>("cmdNext")->click();
        dialog.findChild<QPushButton*>("cmdClose")->click();
    });
    grid.FindRecord();
    EXPECT_EQ(messages.texts(), QStringList("没有找到“没有这个”。"));
    // As it's shown, with its zeros.
    cn.Execute("update A058A001 set E5805=830 where A0100=(select max(A0100) from A001A001)");
    show("A058");
    testing::onDialog("dlgRowpadFind", [&](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtText")->setText("830.00");
        dialog.findChild<QPushButton*>("cmdNext")->click();
        dialog.findChild<QPushButton*>("cmdClose")->click();
    });
    grid.FindRecord();
    EXPECT_EQ(grid.CurrentID(), "830.00");
}

TEST_F(RowpadTest, ChosenFieldsAreKept) {
    show("A001");
    testing::onDialog("dlgRowpadFields", [&](QWidget& dialog) {
        testing::picture(dialog, "dlgRowpadFields");
        dialog.findChild<QPushButton*>("cmdNone")->click();
        auto* list = dialog.findChild<QListWidget*>("lstFields");
        for (int i : {0, 3}) list->item(i)->setCheckState(Qt::Checked);
        list->setCurrentRow(3);
        // Three steps up bring the fourth field from index 3 to 0, so the order changes as well as
        // the choice.
        for (int i = 0; i < 3; ++i) dialog.findChild<QPushButton*>("cmdUp")->click();
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    grid.AdjustFields();
    Rowpad again;
    // Copies the settings alone, connection and chosen fields among them, but no rows; hence the
    // load that follows.
    static_cast<grid::RowpadSettings&>(again) = grid;
    again.OpenData();
    again.ShowData();
    EXPECT_EQ(again.CurrSqlExpress().section(" FROM ", 0, 0), grid.CurrSqlExpress().section(" FROM ", 0, 0));
    EXPECT_EQ(again.CurrSqlExpress().section(" FROM ", 0, 0).count(','), 6);
}

TEST_F(RowpadTest, TheUndoListTakesSeveralStepsBack) {
    show("A058");
    goTo("E5803");
    const QString before = stored("E5803");
    for (const char* value : {"1", "2", "3"}) {
        type(value);
        key(Qt::Key_Return);
        key(Qt::Key_Left);
    }
    testing::onDialog("dlgRowpadUndo", [&](QWidget& dialog) {
        testing::picture(dialog, "dlgRowpadUndo");
        // The newest step stands on top, so index 2 is the oldest of the three. Undoing it takes
        // the newer ones back, too, and leads to the value before the 1.
        dialog.findChild<QListWidget*>("lstActs")->setCurrentRow(2);
        dialog.findChild<QPushButton*>("cmdUndo")->click();
    });
    grid.ShowUndoList(true);
    EXPECT_EQ(stored("E5803"), before);
    // What somebody else changed meanwhile isn't overwritten.
    activate();
    type("7");
    key(Qt::Key_Return);
    key(Qt::Key_Left);
    cn.Execute("update A058A001 set E5803=8");
    for (int i = 0; i < 2; ++i) grid.ShowUndoList(false);  // the step is tried once and then forgotten
    EXPECT_EQ(messages.texts(), QStringList("“职务工资”已被其他人修改，请核对。"));
    EXPECT_EQ(stored("E5803"), "8");
    // Steps name rows by numbers that a move may give to others.
    type("9");
    key(Qt::Key_Return);
    grid.MarkMoveRow();
    grid.RestorePosition({3, 1, 0});
    grid.InsertMovedRow();
    grid.ShowUndoList(false);
    // The move has cleared the steps, so the 9 stays.
    EXPECT_EQ(count("A058A001 where E5803=9"), 1);
}

// Only his rows are read again, so they must stand where a list read anew has them.
TEST_F(RowpadTest, ChangedRowsOfAPersonKeepTheirPlaceInTheListOfEverybody) {
    show("A058");
    const auto rows = [&] {
        QStringList out;
        const Rowpad::Place here = grid.Position();
        for (int row = 1; row <= grid.RecordCount(); ++row) {
            grid.RestorePosition({row, 1, 0});
            out << grid.CurrentB0110() + grid.CurrentA0100() + ":" + QString::number(grid.CurrentRecordId());
        }
        grid.RestorePosition(here);
        return out;
    };
    const int all = grid.RecordCount();
    grid.RestorePosition({all / 2, 1, 0});
    const QString who = grid.CurrentB0110() + grid.CurrentA0100();
    grid.AddRecord();
    EXPECT_EQ(grid.CurrentB0110() + grid.CurrentA0100(), who);
    grid.MarkMoveRow();
    grid.InsertRecord();
    grid.InsertMovedRow();
    grid.InsertRecord();
    grid.DeleteRecord();
    EXPECT_EQ(grid.RecordCount(), all + 2);
    // Gives the new records a value, since the load would drop them while empty and the lists
    // couldn't be compared.
    cn.Execute("update A058A001 set E5803=1 where E5803 is null");  // what is empty goes
    const QStringList shown = rows();
    grid.ShowData();
    EXPECT_EQ(shown, rows());
}

// The first rows are there before the others are read, and a cell may be changed meanwhile.
TEST_F(RowpadTest, RowsOnTheScreenKeepTheirPlaceWhenTheOthersCome) {
    grid.PersonSortKeys[0] = {"E5803"};
    show("A058");
    ASSERT_GT(grid.RecordCount(), 200);
    const auto person = [&](int row) {
        grid.RestorePosition({row, 1, 0});
        return grid.CurrentB0110() + grid.CurrentA0100() + ":" + QString::number(grid.CurrentRecordId());
    };
    const QString third = person(3);
    person(1);
    goTo("E5803");
    // The \r is Enter. In the order by E5803 the 9999 would move this row far down, so rows read
    // afterwards could repeat or skip one; the set of keys is as large as the list only if none
    // comes twice.
    type("9999\r");
    EXPECT_EQ(person(3), third);
    QSet<QString> all;
    for (int row = grid.RecordCount(); row > 0; --row) all << person(row);
    EXPECT_EQ(all.size(), grid.RecordCount());
    EXPECT_EQ(person(3), third);
}

TEST_F(RowpadTest, TheCurrentRowStaysOnTheScreenWhenAnotherListOpensBelow) {
    show("A001");
    grid.RestorePosition({20, 1, 0});
    // The smaller height would leave row 20 below the edge unless the grid scrolls after it.
    grid.resize(1280, 300);
    const auto* table = grid.findChildren<QTableView*>().last();
    EXPECT_TRUE(table->viewport()->rect().contains(table->visualRect(table->currentIndex())));
}

// A host may load the list after a change, so its reading can be stopped and the data has changed all the
// same.
TEST_F(RowpadTest, AStoppedListTellsNothingOfTheData) {
    // Joining one table with itself six times keeps the query busy long enough for the stop to
    // come before the first row.
    grid.HistoryCondition =
        "ID=(select count(*) from sr_department a,sr_department b,sr_department c,sr_department d,"
        "sr_department e,sr_department f where a.code+b.code+c.code+d.code+e.code+f.code='x')";
    testing::onDialog("dlgProgress",
                      [](QWidget& dialog) { dialog.findChild<QPushButton*>("cmdStop")->click(); });
    show("A058");
    EXPECT_EQ(messages.texts(), QStringList("已停止读取，列表没有显示完整。"));
    EXPECT_EQ(grid.RecordCount(), 0);
}

// Hosts change their settings while a cell is open, and empty a filter after the load.
TEST_F(RowpadTest, WhatIsShownStaysUntilTheHostLoadsAgain) {
    ado::Connection elsewhere;
    installation.open(elsewhere, "WageCalc");
    grid.HistoryCondition = "ID=100";
    show("A058");
    const int shown = grid.RecordCount(), all = count("A058A001");
    ASSERT_LT(shown, all);
    goTo("E5803");
    type("777");
    grid.HistoryCondition.clear();
    grid.SetID = "A055";
    grid.DataCn = &elsewhere;
    // The cell was opened in A058 through cn, and it's written there although the settings now
    // name another set and connection.
    EXPECT_TRUE(grid.CommitEdit());
    EXPECT_EQ(count("A058A001 where E5803=777"), 1);
    grid.DeleteRecord();
    EXPECT_EQ(grid.RecordCount(), shown - 1);
    EXPECT_EQ(grid.BatchDelete(), 0);
    // Of 10 rows with 3 shown, one goes by DeleteRecord() and two by BatchDelete(), which leaves
    // 7: the emptied filter doesn't widen what is deleted.
    EXPECT_EQ(count("A058A001"), all - shown);
    grid.DataCn = &cn;
    grid.ShowData();
    EXPECT_EQ(grid.RecordCount(), count("A055A001"));
}

TEST_F(RowpadTest, NewRowsBelongToSomebody) {
    grid.MasterB0110 = grid.MasterA0100 = "AAAAAAAAAA";  // nobody is chosen
    show("A058");
    grid.AddRecord();
    EXPECT_EQ(messages.texts(), QStringList("请先选择一个人员。"));
    grid.MasterB0110 = grid.MasterA0100 = "";
    show("A001");
    grid.AddRecordValues = {"0101", "010102", {}};  // of the last one added
    const int other = cn.value("select top 1 ID from A001A001 where E0122='010103' order by ID").toInt();
    while (grid.CurrentRecordId() != other) grid.RestorePosition({grid.CurrentRow() + 1, 1, 0});
    // An insert takes the department of the row it is made at, 010103, and not the 010102 kept
    // from the last adding.
    grid.InsertRecord();
    EXPECT_EQ(stored("E0122"), "010103");
}

TEST_F(RowpadTest, HistoryIsDeletedOnlyOfPersonsWhoMayBeSeen) {
    show("A058");
    grid.rights.D_Priv = {{QStringList{"010102"}, {}}};
    const QString hidden =
        "A058A001 where B0110+A0100 not in (select B0110+A0100 from A001A001 where E0122='010102')";
    const int before = count(hidden), all = count("A058A001");
    // The condition names everybody, so what spares the hidden rows is the rights, here narrowed
    // after the list was loaded.
    grid.DeleteHistory(Rowpad::FromFirst, 2, 1, "B0110+A0100 in (select B0110+A0100 from A001A001)");
    EXPECT_EQ(count(hidden), before);
    EXPECT_LT(count("A058A001"), all);
}

TEST_F(RowpadTest, ATypedValueIsNeitherLostNorWrittenOverAnothersUntold) {
    show("A058");
    goTo("E5803");
    type("777");
    cn.Execute("update A058A001 set E5803=555");
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "“职务工资”刚被其他人改为“555.00”。再按一次回车键，仍保存您的内容。");
    EXPECT_FALSE(grid.CommitEdit());  // a click elsewhere is no consent
    EXPECT_EQ(count("A058A001 where E5803=777"), 0);
    key(Qt::Key_Return);
    EXPECT_EQ(count("A058A001 where E5803=777"), 1);

    // Also when the list has been read anew since the cell was opened.
    key(Qt::Key_Left);
    type("776");
    cn.Execute("update A058A001 set E5803=556");
    // The grid has read the 556, but the typed value is held against what stood there when the
    // cell was opened, so the change is still noticed.
    grid.ReadAgain();
    key(Qt::Key_Return);
    EXPECT_EQ(reason(), "“职务工资”刚被其他人改为“556.00”。再按一次回车键，仍保存您的内容。");
    key(Qt::Key_Escape);
    EXPECT_EQ(count("A058A001 where E5803<>556"), 0);

    type("778");
    // A click on the header ends the edit and writes, as Down does below; nobody else has changed
    // the value this time.
    QTest::mouseClick(grid.findChildren<QTableView*>().last()->horizontalHeader()->viewport(),
                      Qt::LeftButton);
    EXPECT_EQ(count("A058A001 where E5803=778"), 1);

    goTo("E5803");
    type("779");
    key(Qt::Key_Down);
    EXPECT_EQ(grid.CurrentRow(), 2);
    EXPECT_EQ(count("A058A001 where E5803=779"), 1);
}

TEST_F(RowpadTest, AHalfTypedCellIsStoredAtClosingOnlyWhenTheUserSaysSo) {
    show("A058");
    goTo("E5803");
    type("777");
    // Cancel keeps the cell open and gives false; No drops the value and gives true. The third
    // time it's stored, and the last call finds no open cell and asks nothing, so there are three
    // questions.
    messages.answer({desktop::Answer::Cancel, desktop::Answer::No});
    EXPECT_FALSE(grid.CloseEdit());
    EXPECT_TRUE(grid.CloseEdit());
    EXPECT_EQ(count("A058A001 where E5803=777"), 0);
    type("777");
    EXPECT_TRUE(grid.CloseEdit());
    EXPECT_EQ(count("A058A001 where E5803=777"), 1);
    EXPECT_TRUE(grid.CloseEdit());
    EXPECT_EQ(messages.texts().size(), 3);
}

TEST_F(RowpadTest, ATableThatVanishesIsToldOnce) {
    show("A058");
    cn.Execute("drop table A058A001");
    // Going to the end needs rows that haven't been read yet, and reading them fails.
    key(Qt::Key_End, Qt::ControlModifier);
    EXPECT_TRUE(testing::waitFor([&] { return grid.RecordCount() == 0; }));
    QApplication::processEvents();
    EXPECT_EQ(messages.texts().size(), 1);
}

TEST_F(RowpadTest, StoredValuesAreCheckedAndFormulasComputed) {
    showPerson("A058");
    grid.CheckFields();
    EXPECT_EQ(messages.texts(), QStringList("指标审核完毕!\n没有发现问题。"));
    messages.clear();
    cn.Execute("update A058A001 set E5804='77' where ID=200 and B0110+A0100='" + QString(person).remove(':') +
               "'");
    cn.Execute(
        "update sr_builtitem set formula='A058.E5803+A058.E5805*2+A001.C0163' where fieldname='C5804' and "
        "typeid='A001'");
    grid.ShowData();
    testing::onDialog("dlgRowpadFindings", [&](QWidget& dialog) {
        testing::picture(dialog, "dlgRowpadFindings");
        EXPECT_EQ(dialog.findChild<QListWidget*>("lstFindings")->item(0)->text(),
                  "第 2 行 陈志明：“档次”没有代码“77”。");
        dialog.findChild<QPushButton*>("cmdGo")->click();
    });
    grid.CheckFields();
    EXPECT_EQ(grid.CurrentRow(), 2);
    EXPECT_EQ(grid.ColFieldName(), "E5804");
    grid.CalculateFields();
    EXPECT_EQ(messages.texts(), QStringList());
    // The formula also adds C0163 of the main set, which counts as 0 here.
    EXPECT_EQ(stored("C5804").toDouble(), stored("E5803").toDouble() + 2 * stored("E5805").toDouble());
}

// A value is checked once for all rows that have it; descriptions differ in letter case, codes don't.
TEST_F(RowpadTest, WrongValuesOfAWholeSetAreFoundInTheOrderOfTheList) {
    show("A058");
    const auto store = [&](int row, const QString& value) {
        grid.RestorePosition({row, 1, 0});
        cn.Execute("update A058A001 set " + value + " where B0110=? and A0100=? and ID=?",
                   {grid.CurrentB0110(), grid.CurrentA0100(), grid.CurrentRecordId()});
    };
    cn.Execute("update sr_codeitem set description='Ab' where codeid='QI' and code='01'");
    cn.Execute("update sr_sourceitem set FieldLen=6 where FieldName='E5805'");
    store(9, "E5804='77'");
    store(1, "E5806='Ab'");
    // Ab is a description and passes, aB differs in case and is found. Rows 3, 5 and 9 fail by
    // length, date and code, and the findings follow the list, not the order of storing.
    store(7, "E5806='aB'");
    store(5, "E5845='1850-01-01'");
    store(3, "E5805=10000");
    grid.OpenData();
    grid.ShowData();
    QStringList found;
    testing::onDialog("dlgRowpadFindings", [&](QWidget& dialog) {
        const auto& list = *dialog.findChild<QListWidget*>("lstFindings");
        for (int i = 0; i < list.count(); ++i) found << list.item(i)->text().section(' ', 1, 1);
        dialog.close();
    });
    grid.CheckFields();
    EXPECT_EQ(found, QStringList({"3", "5", "7", "9"}));
}

TEST_F(RowpadTest, WhatNoLongerFitsTheListIsCheckedWhileItStandsThere) {
    const common::RowKey row{{person.section(':', 0, 0), person.section(':', 1)}, 200};
    cn.Execute("update A058A001 set E5804='77' where B0110=? and A0100=? and ID=200",
               {row.person.unit, row.person.person});
    int findings = 0;
    for (const char* amount : {"5", "6"}) {  // among everybody's rows, and among his
        grid.HistoryCondition = QString("isnull(E5805,0)<>") + amount;
        amount == QString("5") ? show("A058") : showPerson("A058");
        grid.RestorePosition({1, 1, 0, row});
        goTo("E5805");
        type(amount);
        // The row has met its filter until now; with 5 typed, 5<>5 no longer holds, though the row
        // still stands in the list. The next round filters by 6, so the same row with its 5 is
        // shown again.
        key(Qt::Key_Return);
        testing::onDialog("dlgRowpadFindings", [&](QWidget& dialog) {
            findings += dialog.findChild<QListWidget*>("lstFindings")->count();
            dialog.close();
        });
        grid.CheckFields();
    }
    EXPECT_EQ(findings, 2);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(RowpadTest, ExportsTextAndWorkbook) {
    showPerson("A058");
    ASSERT_TRUE(grid.ExportData(Rowpad::Workbook, home.filePath("list.xlsx")));
    const workbook::Workbook list(home.filePath("list.xlsx"));
    EXPECT_EQ(list.cell(1, 2), "姓名");
    EXPECT_EQ(list.cell(2, 2), "陈志明");
    ASSERT_TRUE(grid.ExportData(Rowpad::TextFile, home.filePath("list.txt")));
    QFile text(home.filePath("list.txt"));
    ASSERT_TRUE(text.open(QFile::ReadOnly));
    EXPECT_EQ(text.readAll().count('\n'), grid.RecordCount() + 1);
    EXPECT_FALSE(grid.ExportData(Rowpad::Workbook, "/nowhere/list.xlsx"));
    EXPECT_EQ(messages.texts().size(), 1);
}

TEST_F(RowpadTest, MediaOfTheCurrentRecord) {
    showPerson("A001");
    QFile photo(home.filePath("刘.JPG"));
    ASSERT_TRUE(photo.open(QFile::WriteOnly));
    // The length is given because the zero byte would end the text.
    photo.write(QByteArray("\xff\xd8\0\x01", 4));
    photo.close();
    QMap<int, QString> titles;
    grid.DeletePhoto(1);
    EXPECT_EQ(grid.GetMediaFields(titles), "");
    grid.SavePhoto(photo.fileName(), "", 1);
    grid.SavePhoto(photo.fileName(), "证书", 4);
    // The digits of the filled places, 1 and 4, in one text. Without a title place 1 is called 照片.
    EXPECT_EQ(grid.GetMediaFields(titles), "14");
    EXPECT_EQ(titles[1], "照片");
    QString file = home.filePath("Media");
    grid.LoadPhoto(file, 4);
    // The ending is added to the given name, in small letters although the photo came as JPG.
    EXPECT_EQ(file, home.filePath("Media.jpg"));
    EXPECT_EQ(QFile(file).size(), 4);
    grid.DeletePhoto(1);
    file = "same";
    grid.LoadPhoto(file, 1);
    EXPECT_EQ(file, "same");
}

TEST_F(RowpadTest, UnitsHaveTheirOwnLists) {
    grid.TypeID = "C001";
    show("B001");
    EXPECT_EQ(grid.RecordCount(), count("B001C001"));
    grid.AddRecord();
    // B001 takes no new record here, unlike B002 below, where the chosen unit gets its first one
    // with the number 100.
    EXPECT_EQ(messages.texts().size(), 1);
    grid.MasterB0110 = grid.CurrentB0110();
    show("B002");
    grid.AddRecord();
    EXPECT_EQ(grid.RecordCount(), 1);
    EXPECT_EQ(grid.CurrentRecordId(), 100);
    EXPECT_EQ(grid.CurrentB0110(), grid.MasterB0110);

    // Under its new code the empty record goes, too.
    for (const char* change :
         {"update sr_department set code='0199' where code=?",
          "update B001C001 set B0110='0199' where B0110=?", "update B002C001 set B0110='0199' where B0110=?",
          "insert into GZ_FormerCode values(?,'0199',getdate())"})
        cn.Execute(change, {grid.MasterB0110});
    // Still there under the new code, so it's DropEmpty() that removes it.
    EXPECT_EQ(count("B002C001 where B0110='0199'"), 1);
    grid.DropEmpty();
    EXPECT_EQ(count("B002C001 where B0110='0199'"), 0);
}

// The dictionary is ours, the rows lie in a file that holds some of the columns.
TEST_F(RowpadTest, ShowsAReceivedPackage) {
    ado::Connection package;
    package.OpenFile(home.filePath("senddata.mdb"), ado::Connection::Create);
    package.Execute(
        "create table A001A001(B0110 varchar(20),A0100 varchar(30),ID int,A0101 varchar(50),A0107 "
        "varchar(2))");
    package.Execute(
        "create table A058A001(B0110 varchar(20),A0100 varchar(30),ID int,Status varchar(10),E5804 "
        "varchar(2))");
    package.Execute("insert into A001A001 values('0101','P1',100,'张三','1')");
    package.Execute("insert into A058A001 values('0101','P1',100,'1000000000','03')");
    grid.DataCn = &package;
    for (const auto& [set, text] : {std::pair("A001", "男"), std::pair("A058", "3档")}) {
        // The file holds codes alone; the texts for 1 and 03 come from the dictionary behind cn.
        show(set);
        ASSERT_EQ(grid.RecordCount(), 1);
        key(Qt::Key_End);
        EXPECT_EQ(grid.CurrentID(), text);
    }
    // The package is destroyed before the grid, so the grid must let go of it here.
    grid.UnloadData();
}

// Rows of open businesses stand in work tables. They are shown like the set's own, and nobody changes them.
TEST_F(RowpadTest, ShowsWorkTablesInPlaceOfASet) {
    cn.Execute("select * into ##shown from A058A001 where left(Status,1)='1'");
    cn.Execute("update ##shown set E5803=1234");
    grid.Instead["A058A001"] = "##shown";
    grid.HistoryCondition = "E5803=1234";
    show("A058");
    EXPECT_EQ(grid.RecordCount(), count("##shown"));
    goTo("E5803");
    EXPECT_EQ(grid.CurrentID(), "1234.00");
    type("5");
    key(Qt::Key_Return);
    const int settled = count("A058A001");
    grid.AddRecord();
    grid.DeleteRecord();
    EXPECT_EQ(count("A058A001"), settled);
    // Neither the 5 typed nor the 1234 of the work table may have reached the set itself.
    EXPECT_EQ(count("A058A001 where E5803 in (5,1234)"), 0);
    EXPECT_EQ(count("##shown where E5803=1234"), grid.RecordCount());
    grid.UnloadData();
}

TEST_F(RowpadTest, LayoutFilesOfBothForms) {
    const auto write = [&](const QString& line) {
        QFile file(home.filePath("RowpadBMain.Txt"));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(line.toUtf8());
    };
    write("\"宋体\",10.5,1,0,14671839,-2147483624,-2147483643,5,3,255\r\n");
    grid::RowpadLook look;
    look.read("", "RowpadBMain");
    EXPECT_EQ(look.FontName, "宋体");
    EXPECT_EQ(look.FontSize, 10.5);
    EXPECT_TRUE(look.FontBold);
    // The sixth field is the code color: -2147483624 has the same bits as 0x80000018.
    EXPECT_EQ(look.CodeColor, int(0x80000018));
    EXPECT_EQ(look.IntervalRows, 3);
    grid::RowpadLook eight;
    eight.write("", "RowpadBMain", grid::RowpadLook::EightFields);
    look.read("", "RowpadBMain");
    EXPECT_EQ(look.EnterDirection, 4);
    // The file now holds eight fields, and the color of the intervals isn't among them, so 255
    // remains from the first reading.
    EXPECT_EQ(look.IntervalColor, 255);
    write("\"黑体\",x,1");
    look.read("", "RowpadBMain");
    EXPECT_EQ(look.FontName, "黑体");
    // A size that is no number becomes 0, and a line that breaks off early is read as far as it
    // goes.
    EXPECT_EQ(look.FontSize, 0);
}

// Li Mei's number and her name with her birthday, typed and pasted for others.
TEST_F(RowpadTest, WhoSeemsToBeHereAlreadyIsNamed) {
    cn.Execute("update A001A001 set C0139='990101197001010011',A0111='1970-01-01' where A0101='李梅'");
    cn.Execute("update A001A001 set C0139=null,A0111='1980-01-01' where A0101<>'李梅'");
    grid.Condition = "select B0110+A0100 from A001A001 where A0101<>'李梅'";
    show("A001");
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Cancel, desktop::Answer::Ok});
    goTo("C0139");
    type("990101197001010011");
    key(Qt::Key_Return);
    // The number says 1970-01-01 and the row 1980-01-01, hence the first line. The second finds
    // the same number with somebody whom the condition keeps out of the list.
    EXPECT_EQ(messages.shown().back().names, QStringList({"身份证号与出生日期不符：990101197001010011",
                                                          "可能已经录入：李梅（市人事局，机关公务员）"}));
    EXPECT_TRUE(messages.shown().back().loses);
    EXPECT_TRUE(reason().contains("没有保存"));
    EXPECT_FALSE(grid.CommitEdit());  // a click elsewhere asks no more
    EXPECT_EQ(messages.shown().size(), 1u);
    key(Qt::Key_Escape);
    messages.clear();
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Cancel, desktop::Answer::Ok});
    type("990101197001010011");
    QWidget elsewhere(&grid);
    elsewhere.setFocusPolicy(Qt::StrongFocus);
    elsewhere.show();
    // The press goes through the window and not straight to the widget, so the focus moves as with
    // a real mouse.
    QTest::mousePress(grid.windowHandle(), Qt::LeftButton, {}, elsewhere.geometry().center());
    QTest::qWait(50);
    EXPECT_TRUE(elsewhere.hasFocus());
    EXPECT_TRUE(messages.texts().isEmpty());  // the click would be lost
    QTest::mouseRelease(grid.windowHandle(), Qt::LeftButton, {}, elsewhere.geometry().center());
    EXPECT_FALSE(grid.CommitEdit());  // a click that ends the cell itself asks once, too
    QTest::qWait(50);
    EXPECT_EQ(messages.shown().size(), 1u);
    key(Qt::Key_Escape);
    paste("990101197001010011");
    grid.PasteCells();
    EXPECT_EQ(count("A001A001 where C0139 is not null"), 1);
    // The answer before was Cancel and this one is Ok, so now the number is written a second time.
    grid.PasteCells();
    EXPECT_EQ(count("A001A001 where C0139 is not null"), 2);

    messages.clear();
    key(Qt::Key_Down);
    paste("990101198001010014\n990101198001010014");  // one number for two
    // The two rows are compared with each other, too, not only with those already stored.
    grid.PasteCells();
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_EQ(messages.shown()[0].names.size(), 2);
    messages.clear();
    const QString name = stored("A0101");
    goTo("A0101");
    paste("李梅");
    grid.PasteCells();
    EXPECT_TRUE(messages.texts().isEmpty());  // with another birthday
    goTo("A0111");
    type("1970-01-01");
    key(Qt::Key_Return);
    // The name alone passed with another birthday; now both agree.
    EXPECT_EQ(messages.shown().size(), 1u);
}

}  // namespace
