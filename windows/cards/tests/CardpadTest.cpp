/*
 * Drives a whole Cardpad as a user would, with real focus changes and keys, and compares the boxes
 * with what the database holds afterwards. The fixture opens a test installation and points the
 * card at one person, 李梅. Most tests call open(), move with go(), type, and read back with
 * stored() or rows(), which bypass the card. Answers to message boxes are queued in messages
 * before the step that asks, and are used up in order.
 */
#include "cards/Cardpad.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QFile>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>

#include "cards/CardPages.h"
#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using cards::Cardpad;
using common::PersonKey;
using desktop::Answer;

namespace {

// Tests may change card before open(), which builds the template from its settings. Changes made
// later need RefreshView() or RefreshTemplate().
class CardsByTemplate : public testing::Test {
  protected:
    void SetUp() override {
        common::registerProcedures();
        installation.open(cn);
        // The keys are looked up by name, so the tests don't depend on how persons are numbered.
        const ado::Recordset found = cn.Execute("select B0110,A0100 from A001A001 where A0101='李梅'");
        li = {found.text("B0110"), found.text("A0100")};
        card.Cn = &cn;
        card.rights = common::Rights::everything();
        card.UserName = "SA";
        card.TypeID = "A001";
        card.TemplateID = 1;
        card.LockEdit = false;
        card.resize(1100, 800);
    }

    // A failed ASSERT in here ends this function but not the test that called it. The same goes
    // for go().
    void open() {
        ASSERT_TRUE(card.RefreshTemplate());
        ASSERT_TRUE(card.OpenTemplate(li.unit, li.person));
        card.show();
        // Qt gives the keyboard focus only within an active window, and saving hangs on the focus
        // leaving a box.
        testing::activate(card);
    }
    // "A0724.2" stands in the second line of its table.
    QLineEdit* box(const QString& name) { return card.findChild<QLineEdit*>(name); }
    void go(const QString& name) {
        ASSERT_TRUE(box(name)) << name.toStdString();
        // With this reason a QLineEdit normally selects its content, so typing replaces it.
        box(name)->setFocus(Qt::TabFocusReason);
    }
    // Reads the row whose Status begins with 1 straight from the table. The set "A007" becomes the
    // table A007A001.
    QVariant stored(const QString& field, const QString& set = "A001") {
        return cn.value("select " + field + " from " + set +
                            "A001 where B0110=? and A0100=? and "
                            "left(Status,1)='1'",
                        {li.unit, li.person});
    }
    // Counts every row of the person, whatever its Status, unlike stored().
    int rows(const QString& set) {
        return cn
            .value("select count(*) from " + set + "A001 where B0110=? and A0100=?", {li.unit, li.person})
            .toInt();
    }

    // Members are destroyed in reverse order, so the card goes before the connection it points to.
    testing::Installation installation;
    ado::Connection cn;
    PersonKey li;
    Cardpad card;
    desktop::Messages messages;
};

}  // namespace

TEST_F(CardsByTemplate, AreReadableAtEverySize) {
    // Takes every template of the database with the category it applies to. Nobody is opened, yet
    // a unit has to be current after RefreshTemplate() alone.
    for (const ado::Row row : cn.Execute("select mb_id,mb_applyflag from mb_basicinfo order by mb_id")) {
        card.TemplateID = int(row.integer(0));
        card.TypeID = row.text(1);
        ASSERT_TRUE(card.RefreshTemplate());
        EXPECT_FALSE(card.CurrentB0110().isEmpty()) << card.TemplateID;
        card.show();
        testing::picture(card, "Card" + row.text(0));
    }
    card.TemplateID = 1;
    card.TypeID = "A001";
    card.ShowSubSets = true;
    card.BackgroundStyle = 0;
    open();
    testing::picture(card, "CardWithSubSets");
    card.ShowTree = card.ShowSubSets = false;
    card.RefreshView();
    card.resize(420, 700);
    testing::picture(card, "CardNarrow");
}

TEST_F(CardsByTemplate, NameWhoseNumberIsTyped) {
    open();
    // Read before anything is typed, to tell later whether the stored number was left alone.
    const QString own = stored("C0139").toString(),
                  other = cn.value("select C0139 from A001A001 where A0101='何俊'").toString();
    go("C0139");
    // One answer for each step below: Cancel when the box is left, No at the first CommitEdit(),
    // which therefore fails, and Yes at the second, which puts the former number back.
    messages.answer({Answer::Cancel, Answer::No, Answer::Yes});
    testing::type(other);
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_TRUE(messages.shown()[0].names.value(1).contains("何俊（"));
    EXPECT_EQ(stored("C0139"), own);
    EXPECT_EQ(box("C0139")->text(), other);  // to be corrected
    EXPECT_FALSE(card.CommitEdit());
    EXPECT_TRUE(card.CommitEdit());
    EXPECT_EQ(box("C0139")->text(), own);

    // A click into the tree leaves the box and ends the card: one question.
    for (const Answer answer : {Answer::Cancel, Answer::Ok}) {
        messages.clear();
        messages.answer({answer});
        go("C0139");
        box("C0139")->selectAll();
        QTest::keyClicks(box("C0139"), other);
        // Both calls have to deal with the number still in the box, but together they may ask just
        // once. Cancel brings the focus back to it.
        card.FocusTree();
        EXPECT_EQ(card.CommitEdit(), answer == Answer::Ok);
        EXPECT_EQ(messages.shown().size(), 1u);
        EXPECT_EQ(box("C0139")->hasFocus(), answer == Answer::Cancel);
    }
    // After Ok the number is stored although 何俊 has it too.
    EXPECT_EQ(stored("C0139"), other);
}

TEST_F(CardsByTemplate, WriteEachValueWhenItsCellIsLeft) {
    open();
    go("A0101");
    testing::type("李小梅");
    EXPECT_EQ(stored("A0101"), "李小梅");
    // Typing ends by leaving the box, which saves the value and goes on to the next field.
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "A0107");

    const int jobs = rows("A007");
    // The first empty line of the table: with 3 rows this is ".4".
    const QString line = "." + QString::number(jobs + 1);
    const QVariant former = stored("A0724", "A007");
    go("A0707" + line);
    testing::type("2026.5.1");
    EXPECT_EQ(rows("A007"), jobs + 1);
    // stored() reads the row whose Status begins with 1, so the added row must have become that
    // one.
    EXPECT_EQ(stored("A0707", "A007").toDate(), QDate(2026, 5, 1));
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "A0724" + line);
    testing::type("11");
    EXPECT_EQ(stored("A0724", "A007"), "11");
    // The second value belongs to the row that the first one made and must not add another.
    EXPECT_EQ(rows("A007"), jobs + 1);
    EXPECT_TRUE(box("A0707." + QString::number(jobs + 2)));  // the next empty line
    testing::picture(card, "CardTyped");

    // Two steps: the value of A0724, then A0707 together with its row. Afterwards the former row
    // must be found by its Status again.
    card.UndoEdit(2);
    EXPECT_EQ(rows("A007"), jobs);
    EXPECT_EQ(stored("A0724", "A007"), former);
    card.UndoEdit();
    EXPECT_EQ(stored("A0101"), "李梅");
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(CardsByTemplate, PutWhatIsTypedInThePlaceOfTheFormerAmount) {
    card.TemplateID = 21;
    open();
    // A click instead of go(), because it normally just places the cursor. The amount must still
    // be replaced: typing 600 before a former 500 would otherwise give 600500.
    QTest::mouseClick(box("E5803"), Qt::LeftButton, {}, {3, 3});
    testing::type("600");
    // Goes into E5805, where the focus went after the first amount.
    testing::type("1300");
    EXPECT_EQ(stored("E5803", "A058").toDouble(), 600);
    EXPECT_EQ(stored("E5805", "A058").toDouble(), 1300);
}

TEST_F(CardsByTemplate, KeepWhatCantBeSaved) {
    open();
    const QVariant birth = stored("A0111");
    go("A0111");
    // Month 13 and day 41 make no date, so the focus stays in the box and the text remains.
    testing::type("20051341");
    EXPECT_EQ(QApplication::focusWidget(), box("A0111"));
    EXPECT_EQ(box("A0111")->text(), "20051341");
    // The wrong text doesn't lock the card: another box can be entered and saved, while the date
    // in the database stays as it was.
    go("A0101");
    testing::type("李小梅");
    EXPECT_EQ(stored("A0101"), "李小梅");
    EXPECT_EQ(box("A0111")->text(), "20051341");
    EXPECT_EQ(stored("A0111"), birth);

    messages.clear();
    // Each attempt to open somebody else asks about the unsaved text. No keeps the person and the
    // text, Yes drops it and changes the person.
    messages.answer({Answer::No, Answer::Yes});
    const ado::Recordset other =
        cn.Execute("select top 1 B0110,A0100 from A001A001 where A0100<>?", {li.person});
    EXPECT_FALSE(card.OpenTemplate(other.text("B0110"), other.text("A0100")));
    EXPECT_EQ(card.CurrentA0100(), li.person);
    EXPECT_TRUE(card.OpenTemplate(other.text("B0110"), other.text("A0100")));
    EXPECT_EQ(messages.texts().value(0), "“出生日期”的内容“20051341”还没有保存。放弃它吗？");
    EXPECT_NE(box("A0111")->text(), "20051341");
}

TEST_F(CardsByTemplate, AskBeforeTheyWriteOverOthers) {
    for (const auto& [answer, left] : {std::pair(Answer::No, "李红"), std::pair(Answer::Yes, "李小梅")}) {
        open();
        // Written behind the back of the card, which still holds 李梅 from open(). The difference is
        // noticed when the box is saved.
        cn.Execute("update A001A001 set A0101='李红' where A0100=?", {li.person});
        messages.answer({answer});
        go("A0101");
        testing::type("李小梅");
        EXPECT_EQ(stored("A0101"), left);
        // After No the box shows the name the other user wrote, and neither the typed nor the
        // former one.
        EXPECT_EQ(box("A0101")->text(), left);
        // Restores the start for the second round; without Reload() the card would still hold the
        // name of the first.
        cn.Execute("update A001A001 set A0101='李梅' where A0100=?", {li.person});
        card.Reload();
    }
    const QString question = "“姓名”已被其他人改为“李红”。\n仍要保存您填写的“李小梅”吗？";
    EXPECT_EQ(messages.texts(), QStringList({question, question}));
}

TEST_F(CardsByTemplate, KeepToTheRights) {
    // Two fields may be written, and T_Priv3 names just A004. So the existing row of A007 can be
    // changed in A0707, but the empty line below it can't, as a value there would add a row.
    card.rights.F_Priv2 = common::Granted({"A0101", "A0707"});
    card.rights.T_Priv3 = common::Granted({"A004"});
    open();
    EXPECT_FALSE(box("A0101")->isReadOnly());
    EXPECT_TRUE(box("A0107")->isReadOnly());
    EXPECT_FALSE(box("A0707.1")->isReadOnly());
    EXPECT_TRUE(box("A0707." + QString::number(rows("A007") + 1))->isReadOnly());
    // The lock overrides the rights to single fields, and adding is refused with a message.
    card.LockEdit = true;
    card.RefreshView();
    EXPECT_TRUE(box("A0101")->isReadOnly());
    card.AddRecord();
    EXPECT_EQ(messages.texts(), QStringList("这里不能增加记录。"));

    // Somebody else's person isn't shown, and can't be deleted.
    card.rights.D_Priv = {{common::Granted({"0102"}), {}}};
    card.LockEdit = false;
    ASSERT_TRUE(card.RefreshTemplate());
    EXPECT_FALSE(card.OpenTemplate(li.unit, li.person));
    EXPECT_EQ(card.CurrentA0100(), "");
    EXPECT_FALSE(box("A0101"));
    // With nobody opened this must neither delete nor ask: the one message counted below is still
    // that of AddRecord().
    card.DeleteRecord();
    EXPECT_EQ(stored("A0101"), "李梅");
    EXPECT_EQ(messages.shown().size(), 1u);
}

TEST_F(CardsByTemplate, AddAndDeletePersons) {
    open();
    const int before = cn.value("select count(*) from A001A001").toInt();
    card.AddRecord();
    // The person is in the database as soon as AddRecord() returns, with a key of its own in the
    // unit of the former one.
    const PersonKey fresh{card.CurrentB0110(), card.CurrentA0100()};
    EXPECT_EQ(fresh.unit, li.unit);
    EXPECT_NE(fresh.person, li.person);
    EXPECT_EQ(QApplication::focusWidget(), box("A0101"));
    testing::type("王小明");
    EXPECT_EQ(cn.value("select A0101 from A001A001 where A0100=?", {fresh.person}), "王小明");
    // A wage entry that isn't in effect yet. Its Status2 and the month of A5545 return in the
    // question as "1、正常晋升工资（2026年1月）".
    cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,A5545) values(?,?,100,'1000000000',?,?)",
        {fresh.unit, fresh.person, "1,1、正常晋升工资,##a", "2026-01-01"});
    card.DeleteRecord();
    EXPECT_EQ(messages.texts(),
              QStringList("将删除“王小明”的全部信息，包括所有子集和照片。删除后不能撤消，确定要删除吗？\n\n"
                          "还没有生效的工资业务也将删除：\n1、正常晋升工资（2026年1月）：1 人"));
    EXPECT_EQ(cn.value("select count(*) from A001A001").toInt(), before);
    EXPECT_NE(card.CurrentA0100(), fresh.person);
}

TEST_F(CardsByTemplate, KeepNobodyWithoutAName) {
    open();
    const auto persons = [&] { return cn.value("select count(*) from A001A001").toInt(); };
    const auto leave = [&] { return card.OpenTemplate(li.unit, li.person); };
    const int before = persons();
    // The row is inserted at once, before there is a name. Leaving without having typed anything
    // takes it out again, without a question.
    card.AddRecord();
    EXPECT_EQ(persons(), before + 1);
    EXPECT_TRUE(leave());
    EXPECT_EQ(persons(), before);

    card.AddRecord();
    const QString added = card.CurrentA0100();
    testing::type("王小明");
    EXPECT_TRUE(leave());
    EXPECT_EQ(persons(), before + 1);
    // Taking back the name leads from 李梅 back to the added person, who is now nameless again and
    // is removed by the next call.
    card.UndoEdit();
    EXPECT_EQ(card.CurrentA0100(), added);
    EXPECT_TRUE(card.SettleNewcomer());  // before a command
    EXPECT_EQ(persons(), before);
    EXPECT_EQ(card.CurrentA0100(), "");
    EXPECT_EQ(card.CurrentNodeKey().left(2), "UM");
    card.AddRecord();
    // Gives the same result as leaving, for somebody who holds nothing.
    card.DropEmpty();  // another window is in front
    EXPECT_EQ(persons(), before);
    EXPECT_EQ(messages.texts(), QStringList());

    // Who holds something stays until the user has decided.
    for (const auto& [field, text, held] :
         {std::tuple("A0107", "2", "性别：女"), std::tuple("A0707.1", "2026.5.1", "子集中的记录")}) {
        messages.clear();
        // For the two calls of leave() that follow: No keeps the person and puts the focus on the
        // missing name, Yes deletes the person.
        messages.answer({Answer::No, Answer::Yes});
        card.AddRecord();
        go(field);
        testing::type(text);
        // Asks nothing and keeps the person, who now holds a value or a row. The two messages
        // counted at the end both come from leave().
        card.DropEmpty();
        EXPECT_FALSE(leave());
        EXPECT_EQ(QApplication::focusWidget(), box("A0101"));
        EXPECT_EQ(persons(), before + 1);
        EXPECT_TRUE(leave());
        EXPECT_EQ(persons(), before);
        ASSERT_EQ(messages.shown().size(), 2u);
        EXPECT_EQ(messages.shown()[0].names, QStringList(held));
    }
}

TEST_F(CardsByTemplate, FollowTheRowsOfTheirSubSets) {
    card.ShowSubSets = true;
    open();
    auto* rows = card.findChild<grid::Rowpad*>();
    ASSERT_EQ(rows->SetID, "A004");
    const int before = rows->RecordCount();
    // The local variable hides the function rows() of the fixture, hence this->.
    EXPECT_EQ(before, this->rows("A004"));
    // Typed in the empty line of the card, not in the table; the table must show the new row by
    // itself.
    go("A0405." + QString::number(before + 1));
    testing::type("04");
    EXPECT_EQ(rows->RecordCount(), before + 1);
    // Where the focus was last, there commands belong.
    rows->RestorePosition({before + 1, 1, 1});
    // Emitted by hand, to stand for the table having got the focus.
    emit rows->GotFocus();
    const QVariant name = stored("A0101");
    QApplication::clipboard()->setText("1234");
    // Has to go to the table. If it went to the card, the name could be overwritten.
    card.PasteCells();
    EXPECT_EQ(stored("A0101"), name);
    // Deletes the new row of the table, not the person, and the line of the card is empty again.
    card.DeleteRecord();
    EXPECT_EQ(box("A0405." + QString::number(before + 1))->text(), "");
}

TEST_F(CardsByTemplate, WriteIntoNoRowThatSomebodyElseMovedThere) {
    open();
    ASSERT_GE(rows("A007"), 2);
    // Ordered by ID, so that adding 100 to all of them leaves the order as it was.
    const auto all = [&] {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select A0707,A0724 from A007A001 where A0100=? order by ID", {li.person}))
            out << row.text(0) + row.text(1);
        return out;
    };
    go("A0707.2");
    // The card has read the old IDs, so the row it means to write is no longer where it was.
    cn.Execute("update A007A001 set ID=ID+100 where A0100=?", {li.person});
    const QStringList before = all();
    testing::type("2026.5.1");
    EXPECT_EQ(all(), before);
    EXPECT_EQ(messages.texts(),
              QStringList("这条记录刚被其他人修改、移动或删除，请核对。“2026-05”没有保存。"));
    // After the refusal the card must know the new places, as the same input now reaches the
    // second row.
    go("A0707.2");
    testing::type("2026.5.1");
    EXPECT_TRUE(all()[1].startsWith("2026-05-01"));
}

TEST_F(CardsByTemplate, TabGoesFromThePageToItsCells) {
    open();
    auto* page = card.findChild<cards::CardPages*>();
    page->setFocus();
    // The page itself can hold the focus, and one Tab must lead to the first cell.
    QTest::keyClick(page, Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget(), box("A0101"));
}

// Undo belongs where the focus was last, as the other commands do.
TEST_F(CardsByTemplate, TakeBackTheStepsOfTheirSubSets) {
    card.ShowSubSets = true;
    open();
    // No possible count, so a signal that never came can't pass for 0.
    int steps = -1;
    QObject::connect(&card, &Cardpad::UndoStateChanged, &card, [&](int count) { steps = count; });
    go("A0101");
    testing::type("李小梅");
    EXPECT_EQ(steps, 1);
    auto* rows = card.findChild<grid::Rowpad*>();
    ASSERT_GT(rows->RecordCount(), 0);
    const QVariant school = stored("A0410", "A004");
    rows->setFocus();
    // The count now belongs to the table, where nothing has been done yet; the step of the card
    // isn't lost but waits.
    EXPECT_EQ(steps, 0);
    // Stops after 50 keys if the column is never reached. The keys go to whatever widget has the
    // focus at that moment.
    for (int i = 0; i < 50 && rows->ColFieldName() != "A0410"; ++i)
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
    QApplication::clipboard()->setText("党校");
    card.PasteCells();
    ASSERT_EQ(stored("A0410", "A004"), "党校");
    EXPECT_EQ(steps, 1);
    // Takes back the pasted school and leaves the name, although the card has a step as well.
    card.UndoEdit();
    EXPECT_EQ(stored("A0410", "A004"), school);
    EXPECT_EQ(stored("A0101"), "李小梅");
    EXPECT_EQ(steps, 0);
    go("A0101");
    // Back in the card, its own step counts again and can still be undone.
    EXPECT_EQ(steps, 1);
    card.UndoEdit();
    EXPECT_EQ(stored("A0101"), "李梅");
}

TEST_F(CardsByTemplate, AreExported) {
    open();
    QTemporaryDir folder;
    for (const char* name : {"card.htm", "card.txt", "card.xlsx", "card.pdf"}) {
        ASSERT_TRUE(card.ExportData(folder.filePath(name))) << name;
        // The bound is there to tell a written card from an empty or nearly empty file.
        EXPECT_GT(QFile(folder.filePath(name)).size(), 500) << name;
    }
    QFile page(folder.filePath("card.htm"));
    ASSERT_TRUE(page.open(QFile::ReadOnly));
    const QString text = QString::fromUtf8(page.readAll());
    // Title and name must be the end of a table cell, so they are found as text of the page.
    EXPECT_TRUE(text.contains(">公务员信息卡</td>"));
    EXPECT_TRUE(text.contains(">李梅</td>"));
    EXPECT_TRUE(text.contains("base64"));
}
