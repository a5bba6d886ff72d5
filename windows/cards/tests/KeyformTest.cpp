/*
 * Drives a card of input boxes as a user and a host window would, then compares the boxes, the
 * messages and the rows read back from the database. Tests set public members such as SetID,
 * InputType, NodePath and rights, and RefreshData loads the card by them, so a change to them is
 * followed by another RefreshData. Values come in as keystrokes, which go to the widget with the
 * focus and need show() first, or by LetFieldValue, which works on a hidden window too. Other
 * users are played by SQL on the same connection between two calls to the card.
 */
#include "cards/Keyform.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

#include "common/Procedures.h"
#include "common/Records.h"
#include "desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using cards::Keyform;
using common::PersonKey;
using testing::type;

namespace {

// A window with a card for a few fields, as programs host it.
class Cards : public testing::Test {
  protected:
    // The order matters: person() queries through the open connection, and addCard() needs both
    // the layout and the key in li, which it copies into the card.
    void SetUp() override {
        common::registerProcedures();
        installation.open(cn);
        li = person("李梅");
        layout = new QHBoxLayout(&window);
        window.resize(900, 500);
        card = addCard();
    }

    PersonKey person(const char* name) {
        const ado::Recordset found = cn.Execute("select B0110,A0100 from A001A001 where A0101=?", {name});
        return {found.text("B0110"), found.text("A0100")};
    }
    // The layout already belongs to the window, so addWidget makes the window the parent and owner
    // of the card; that is why the plain new has no matching delete. The card starts with full
    // rights, and a test that is about rights narrows them afterwards.
    Keyform* addCard(const QString& set = "A001", cards::Mode mode = cards::Editing) {
        auto* added = new Keyform;
        layout->addWidget(added);
        added->Cn = &cn;
        added->rights = common::Rights::everything();
        added->UserName = "SA";
        added->TypeID = "A001";
        added->SetID = set;
        added->B0110 = li.unit;
        added->A0100 = li.person;
        added->InputType = mode;
        return added;
    }
    // type() takes no target, so the focus has to be inside the card before the first key is sent.
    // Processing the events lets the pending show and focus changes take effect.
    void show() {
        window.show();
        card->setFocus();
        QApplication::processEvents();
    }
    // A box carries its field name as object name. The result is null when the card has no box for
    // the field, and the callers use it unchecked.
    static QLineEdit* box(const Keyform* of, const char* field) { return of->findChild<QLineEdit*>(field); }
    // Reads past the card, straight from the table. The set is put before A001, so "A004" reads
    // A004A001; names of columns and tables can't be bound as parameters, the key can. The query
    // picks no row by itself where a person has several in a set.
    QVariant stored(const char* field, const PersonKey& person, const QString& set = "A001") {
        return cn.value("select " + QString(field) + " from " + set + "A001 where B0110=? and A0100=?",
                        {person.unit, person.person});
    }

    // Members are destroyed from the last to the first: the window takes its cards with it while
    // the connection they point to still exists, and the installation goes after both.
    testing::Installation installation;
    ado::Connection cn;
    PersonKey li;
    QWidget window;
    QHBoxLayout* layout;
    Keyform* card;
    desktop::Messages messages;
};

}  // namespace

TEST_F(Cards, TakeANewPersonFromTheFirstBoxToTheLast) {
    card->InputType = cards::Adding;
    card->NodePath = {"0101", "010102", {}};
    // The values below are typed in the order of these seven fields, one call of type() for a box,
    // since finishing one box moves the focus to the next.
    card->rights.F_Priv = common::Granted({"A0101", "A0107", "A0111", "E0122", "A0141", "G0144", "C0101"});
    ASSERT_TRUE(card->RefreshData());
    show();
    // Read before the save, because this is the number the new person is going to get.
    const int number = cn.value("select PNumber from Sr_PNO").toInt();
    type("王小明");
    type("2");
    type("20050301");
    // Nothing is typed for the department, which therefore keeps 010102 from NodePath.
    type("");
    type("2027.3.1");
    // Letters are taken for a code as well: what is stored in G0144 is 04.
    type("dxbk");
    testing::picture(window, "NewPerson");
    // Finishing the last box brings up the question whether to save. No answer was queued for it,
    // and the save goes ahead.
    type("7");
    EXPECT_EQ(messages.texts(), QStringList({"是否存盘", "存盘成功！"}));
    const PersonKey fresh{card->B0110, card->A0100};
    // The key is the unit filled up to 20 digits and the number filled up to 10: unit 0101 and
    // number 57 would end in 01010000000057.
    EXPECT_EQ(fresh.person, "00000000000000000101" + QString::number(number).rightJustified(10, '0'));
    EXPECT_EQ(stored("A0101", fresh), "王小明");
    EXPECT_EQ(stored("A0107", fresh), "2");
    EXPECT_EQ(stored("A0111", fresh).toDate(), QDate(2005, 3, 1));
    EXPECT_EQ(stored("E0122", fresh), "010102");
    EXPECT_EQ(stored("A0141", fresh).toDate(), QDate(2027, 3, 1));
    EXPECT_EQ(stored("G0144", fresh), "04");
    EXPECT_EQ(stored("C0101", fresh), 7);
}

// A new person with the number of somebody on file raises a question that names the other one.
// Cancel leaves the table as it was and puts the focus on the number; a second Save without a
// queued answer goes through.
TEST_F(Cards, NameWhoSeemsToBeHereAlready) {
    const QString number = stored("C0139", li).toString();
    ASSERT_FALSE(number.isEmpty());
    card->InputType = cards::Adding;
    card->NodePath = {"0101", "010102", {}};
    ASSERT_TRUE(card->RefreshData());
    show();
    card->LetFieldValue("A0101", "王小明");
    card->LetFieldValue("C0139", number);
    messages.answer({desktop::Answer::Cancel});
    EXPECT_FALSE(card->Save());
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_EQ(messages.shown()[0].names, QStringList("可能已经录入：李梅（市人事局，机关公务员）"));
    EXPECT_EQ(box(card, "C0139")->text(), number);
    EXPECT_EQ(QApplication::focusWidget(), box(card, "C0139"));
    EXPECT_FALSE(cn.value("select A0100 from A001A001 where A0101='王小明'").isValid());
    EXPECT_TRUE(card->Save());
    messages.clear();
    // The card now stands on the person just added. The success message is the single one
    // expected, so a number that wasn't touched doesn't raise the question about 李梅 again.
    card->LetFieldValue("A0107", "");
    card->LetFieldValue("A0101", "王晓明");
    EXPECT_TRUE(card->Save());
    EXPECT_EQ(messages.texts(), QStringList("存盘成功！"));  // his number stays as it is
}

TEST_F(Cards, KeepAWrongValueInItsBoxUntilItIsRight) {
    ASSERT_TRUE(card->RefreshData());
    show();
    box(card, "A0111")->setFocus(Qt::TabFocusReason);
    // There is no month 13. The text has to stay as typed, with the focus on it, so that the user
    // can correct it.
    type("2005.13.1");
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_TRUE(messages.texts()[0].startsWith("日期不合法！"));
    EXPECT_EQ(box(card, "A0111")->text(), "2005.13.1");
    EXPECT_EQ(QApplication::focusWidget(), box(card, "A0111"));

    box(card, "A0101")->setFocus(Qt::TabFocusReason);
    type("李小梅");
    EXPECT_EQ(messages.shown().size(), 1u) << "told once";
    // One wrong box holds back the whole save: the new name is valid, yet the table still has the
    // old one.
    EXPECT_FALSE(card->Save());
    EXPECT_EQ(box(card, "A0111")->text(), "2005.13.1");
    EXPECT_EQ(box(card, "A0101")->text(), "李小梅");
    EXPECT_EQ(stored("A0101", li), "李梅");

    // This has no setFocus before it: the refused Save has put the focus back into the wrong box,
    // and the date typed here ends up in A0111.
    type("1969-12-9");
    EXPECT_TRUE(card->Save());
    EXPECT_EQ(stored("A0101", li), "李小梅");
    EXPECT_EQ(stored("A0111", li).toDate(), QDate(1969, 12, 9));
}

// Emptying a box is an edit like others: the table keeps the date until the save, and then holds
// null. That save covers two fields but is a single step, so one Undo restores both and a second
// finds nothing to take back.
TEST_F(Cards, EmptyAFieldWithTheSaveAndTakeItBack) {
    const QVariant birth = stored("A0111", li), wage = stored("E0105", li);
    ASSERT_TRUE(card->RefreshData());
    show();
    box(card, "A0111")->setFocus(Qt::TabFocusReason);
    // Takes no field name; it works on the box with the focus, hence show() and setFocus() before
    // it.
    card->clearFieldToEmpty();
    EXPECT_EQ(box(card, "A0111")->text(), "");
    EXPECT_EQ(stored("A0111", li), birth);
    card->LetFieldValue("A0101", "李改");
    ASSERT_TRUE(card->SaveInformation());
    EXPECT_FALSE(stored("A0111", li).isValid());

    // Undo must write back the fields of its own step and leave the rest of the row alone. If it
    // restored the whole row, this 1 would be lost.
    cn.Execute("update A001A001 set E0105=1 where A0100=?", {li.person});  // somebody else, another field
    ASSERT_TRUE(card->Undo(false));
    EXPECT_EQ(stored("A0111", li), birth);
    EXPECT_EQ(stored("A0101", li), "李梅");
    EXPECT_EQ(stored("E0105", li), 1);
    EXPECT_EQ(box(card, "A0101")->text(), "李梅");
    EXPECT_FALSE(card->Undo(false));
}

// The card is moved to another row between the save and the Undo. Undo has to go back to the row
// it changes, or the user wouldn't see what happened; GetNext() returning false shows that the
// card is on the last row again.
TEST_F(Cards, ShowTheRecordThatIsTakenBack) {
    Keyform* wage = addCard("A058", cards::Editing);
    ASSERT_TRUE(wage->RefreshData());
    const QString before = box(wage, "E5803")->text();
    wage->LetFieldValue("E5803", "4200");
    ASSERT_TRUE(wage->SaveInformation());
    ASSERT_TRUE(wage->RsMove(Keyform::Previous));
    ASSERT_TRUE(wage->Undo(false));
    EXPECT_FALSE(wage->GetNext());
    EXPECT_EQ(box(wage, "E5803")->text(), before);
}

TEST_F(Cards, SaveTheSameFieldsAgainAndAgain) {
    ASSERT_TRUE(card->RefreshData());
    // The rounds write the same three fields in different notations: dates with dashes, without
    // separators, empty and with dots, an amount with a thousands comma, a text ending in a blank.
    // An empty message list at the end means that no round took the values stored by the one
    // before for somebody else's change. The last round decides what is compared: 2003-04-05, and
    // an amount of 0 that must not turn into null.
    for (const auto& [date, amount, text] : {std::tuple("2001-02-03", "12.5", "甲 "),
                                             {"20020304", "1,200", "乙"},
                                             {"", "", ""},
                                             {"2003.4.5", "0", "丙"}}) {
        card->LetFieldValue("A0141", date);
        card->LetFieldValue("E0105", amount);
        card->LetFieldValue("A0114", text);
        EXPECT_TRUE(card->SaveInformation());
    }
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_EQ(stored("A0141", li).toDate(), QDate(2003, 4, 5));
    EXPECT_EQ(stored("E0105", li), 0);
}

TEST_F(Cards, TakeBackANewRecordAndNothingElse) {
    Keyform* education = addCard("A004", cards::Adding);
    ASSERT_TRUE(education->RefreshData());
    // The current row of a person is the one whose Status starts with 1. A new row gets the next
    // number in steps of 100: if the current one is 300, the save makes 400, and after the Undo
    // 300 must be current again.
    const int before =
        cn.value("select ID from A004A001 where left(Status,1)='1' and A0100=?", {li.person}).toInt();
    education->LetFieldValue("A0410", "北京大学");
    ASSERT_TRUE(education->SaveInformation());
    EXPECT_EQ(cn.value("select ID from A004A001 where left(Status,1)='1' and A0100=?", {li.person}),
              before + 100);
    // A save without changes succeeds but may not add a row or a step, otherwise the single Undo
    // below would not remove the new record.
    ASSERT_TRUE(education->SaveInformation()) << "nothing new";
    ASSERT_TRUE(education->Undo(false));
    EXPECT_EQ(cn.value("select max(ID) from A004A001 where left(Status,1)='1' and A0100=?", {li.person}),
              before);
    EXPECT_EQ(box(education, "A0410")->text(), "北京大学") << "can be saved again";

    card->InputType = cards::Adding;
    card->NodePath = {"0101", "", {}};
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("A0101", "新人");
    ASSERT_TRUE(card->SaveInformation());
    // The two answers serve the two calls of Undo. After Cancel the step must still be there to be
    // tried again.
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Ok});
    EXPECT_FALSE(card->Undo(false));
    EXPECT_EQ(messages.texts(), QStringList("将删除刚才增加的“新人”。是否继续？"));
    // With a row in another set the person is no longer just what this card has added. Undo then
    // refuses, even with Ok queued, since deleting him would strand or lose that row.
    common::Records(cn, {"A004", "A001"}).add({card->B0110, card->A0100});
    EXPECT_FALSE(card->Undo(false)) << "he has other rows by now";
    EXPECT_EQ(stored("A0101", {card->B0110, card->A0100}), "新人");
}

// Two cards in one window, where a save in either reloads both, as a host may wire them. The
// reload must spare what is typed but not saved in the other card, and must not move the focus.
TEST_F(Cards, DontDisturbEachOther) {
    Keyform* education = addCard("A004");
    for (Keyform* each : {card, education}) {
        ASSERT_TRUE(each->RefreshData());
        QObject::connect(each, &Keyform::DataSaved, &window, [this, education] {
            card->RefreshData();
            education->RefreshData();
        });
    }
    show();
    const QVariant school = stored("A0410", li, "A004");
    box(education, "A0410")->setFocus(Qt::TabFocusReason);
    type("清华大学");
    box(card, "A0101")->setFocus(Qt::TabFocusReason);
    // A line edit that gets the focus with the tab reason selects its text, so the X replaces the
    // name instead of being added to it. Ctrl+S then saves the card with the focus; the school
    // typed in the other one has to wait for its own Save.
    QTest::keyClicks(QApplication::focusWidget(), "X");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(messages.texts(), QStringList{"存盘成功！"});
    EXPECT_EQ(stored("A0101", li), "X");
    EXPECT_EQ(QApplication::focusWidget(), box(card, "A0101"));
    EXPECT_EQ(box(education, "A0410")->text(), "清华大学");
    EXPECT_EQ(stored("A0410", li, "A004"), school);
    EXPECT_TRUE(education->Save());
    EXPECT_EQ(stored("A0410", li, "A004"), "清华大学");
    testing::picture(window, "TwoCards");
}

TEST_F(Cards, AskBeforeTheyLeaveWhatIsntSaved) {
    const PersonKey other = person("张文斌");
    ASSERT_TRUE(card->RefreshData());
    // The host changes the key in the card directly and then calls ShowRecord. The card must
    // therefore remember whose data it has loaded: on Cancel it puts the old key back and keeps
    // the edit.
    const auto showOther = [&] {
        card->LetFieldValue("A0101", "改名");
        card->B0110 = other.unit;
        card->A0100 = other.person;
        return card->ShowRecord();
    };
    // One answer for each way out, in this order: Cancel stays on 李梅, No moves on without saving,
    // No in CommitEdit gives the edit up and shows the stored name, Yes in UnloadData saves.
    messages.answer(
        {desktop::Answer::Cancel, desktop::Answer::No, desktop::Answer::No, desktop::Answer::Yes});
    EXPECT_FALSE(showOther());
    EXPECT_EQ(card->A0100, li.person);
    EXPECT_EQ(box(card, "A0101")->text(), "改名");
    EXPECT_TRUE(showOther());
    EXPECT_EQ(stored("A0101", li), "李梅");
    EXPECT_EQ(box(card, "A0101")->text(), "张文斌");
    card->LetFieldValue("A0101", "李四");
    EXPECT_TRUE(card->CommitEdit());
    EXPECT_EQ(box(card, "A0101")->text(), "张文斌") << "given up";
    card->LetFieldValue("A0101", "张三");
    EXPECT_TRUE(card->UnloadData());
    EXPECT_EQ(stored("A0101", other), "张三");
    EXPECT_EQ(messages.texts(), QStringList({"是否存盘", "是否存盘", "是否存盘", "是否存盘"}));
}

TEST_F(Cards, TellWhatOthersHaveChangedMeanwhile) {
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("A0101", "甲");
    // Somebody else changes the edited field and an untouched one. The first needs a warning, and
    // the second Save then overwrites it; the second is simply taken over into its box, so 9
    // appears there.
    cn.Execute("update A001A001 set A0101='乙',C0101=9 where A0100=?", {li.person});
    EXPECT_FALSE(card->Save());
    EXPECT_EQ(messages.texts(), QStringList{"“姓名”已被其他人改为“乙”。\n再次保存，将保存您填写的内容。"});
    EXPECT_EQ(box(card, "C0101")->text(), "9");
    EXPECT_TRUE(card->Save());
    EXPECT_EQ(stored("A0101", li), "甲");

    card->LetFieldValue("A0101", "丙");
    // With the row gone there is nothing to save into. Save fails, but the typed text stays in the
    // box.
    common::Records(cn, {"A001", "A001"}).removePerson(li);
    EXPECT_FALSE(card->Save());
    EXPECT_EQ(box(card, "A0101")->text(), "丙");
}

TEST_F(Cards, AddARowForEveryChosenPerson) {
    card->SetID = "A004";
    card->InputType = cards::Batch;
    // Limits the user to department 010102. The query given below names persons without regard to
    // departments, so the expected number of new rows is the number of persons in this one.
    card->rights.D_Priv = {{common::Granted({"010102"}), {}}};
    const int count = cn.value("select count(*) from A001A001 where E0122='010102'").toInt();
    const auto current = [&] {
        return cn.value("select count(*) from A004A001 where left(Status,1)='1' and A0410='党校'").toInt();
    };
    // BakAddWhere is a query that yields unit and person number joined to one key. It is set
    // before RefreshData, and an empty one chooses nobody, which makes Save fail.
    const auto add = [&](const QString& persons) {
        card->BakAddWhere = persons;
        EXPECT_TRUE(card->RefreshData());
        card->LetFieldValue("A0410", "党校");
        return card->Save();
    };
    EXPECT_FALSE(add("")) << "nobody is chosen";
    EXPECT_EQ(current(), 0);
    card->NewRecord();
    EXPECT_TRUE(add("select B0110+A0100 from A004A001 where left(Status,1)='1'"));
    EXPECT_EQ(current(), count) << "only whom the user may see";
    // Counts persons with more than one current row. There may be none: adding a row has to take
    // the current status from the one before.
    EXPECT_EQ(
        cn.value("select count(*) from (select A0100 from A004A001 where left(Status,1)='1' group by A0100 "
                 "having count(*)>1) twice"),
        0);
    EXPECT_FALSE(card->Save()) << "not twice";
    EXPECT_EQ(current(), count);
}

TEST_F(Cards, KeepToTheRights) {
    const auto editable = [&](const char* field) { return !box(card, field)->isReadOnly(); };
    // How far an order is on its way is nobody's to type, not even in a new row.
    for (const cards::Mode mode : {cards::Editing, cards::Adding}) {
        Keyform* orders = addCard("A055", mode);
        ASSERT_TRUE(orders->RefreshData());
        EXPECT_TRUE(box(orders, "M5504")->isReadOnly());
        EXPECT_FALSE(box(orders, "E5507")->isReadOnly());
        delete orders;
    }
    // Rights to fields can be given with the set in front. One granted field leaves its box open
    // and makes the name read-only.
    card->rights.F_Priv2 = common::Granted({"A001.A0107"});
    ASSERT_TRUE(card->RefreshData());
    EXPECT_TRUE(editable("A0107"));
    EXPECT_FALSE(editable("A0101"));

    // Without a right to the set itself the card falls back to Viewing, and the granted field is
    // locked with the rest. The mode stays that way, so the steps below set InputType anew before
    // they try to add.
    card->rights.T_Priv2 = common::Granted({"A004"});
    ASSERT_TRUE(card->RefreshData());
    EXPECT_EQ(messages.texts(), QStringList{"您没有修改本指标集的权限"});
    EXPECT_EQ(card->InputType, cards::Viewing);
    EXPECT_FALSE(editable("A0107"));

    card->rights.D_Priv = {{common::Granted({"0102"}), {}}};
    ASSERT_TRUE(card->RefreshData());
    EXPECT_EQ(box(card, "A0101")->text(), "") << "not a person of this user";
    messages.clear();
    card->InputType = cards::Adding;
    // The node lies in 010102 and the user has 0102, so adding is refused before a box can be
    // filled.
    card->NodePath = {"0101", "010102", {}};
    EXPECT_FALSE(card->RefreshData());
    EXPECT_EQ(messages.texts(), QStringList{"没有部门或岗位的权限！"});
    EXPECT_EQ(card->InputType, cards::Viewing);

    // Nor may the unit be typed on the card.
    const int before = cn.value("select count(*) from A001A001").toInt();
    messages.clear();
    card->InputType = cards::Adding;
    // Without a node RefreshData can't know the unit yet and succeeds. The check has to come again
    // in SaveInformation, once the unit has been typed.
    card->NodePath = {};
    ASSERT_TRUE(card->RefreshData());
    show();
    box(card, "B0110")->setFocus(Qt::TabFocusReason);
    type("0101");
    type("2");
    EXPECT_FALSE(card->SaveInformation());
    // Earlier messages don't matter here, just the last. value() gives an empty text for an empty
    // list, so a missing message fails the comparison instead of reading out of range.
    EXPECT_EQ(messages.texts().value(messages.texts().size() - 1), "没有部门或岗位的权限！");
    EXPECT_EQ(cn.value("select count(*) from A001A001").toInt(), before);
}

TEST_F(Cards, TellOfLinkedFields) {
    cn.Execute(
        "insert into sr_tkp_relation(relationsetid,typeid,relationfield) values('A004','A001','A0410')");
    // Reads the reported changes and empties the table, so that each check sees what was reported
    // since the one before. The form is set, field and mode, as in "A004.A0410 1".
    const auto told = [&] {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select setid,fieldname,mode from sr_tkp_change order by changed"))
            out << row.text(0) + "." + row.text(1) + " " + row.text(2);
        cn.Execute("delete from sr_tkp_change");
        return out;
    };
    card->SetID = "A004";
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("A0410", "北京大学");
    ASSERT_TRUE(card->SaveInformation());
    EXPECT_EQ(told(), QStringList()) << "not asked for";
    // Reporting is off until this is set. Of the two fields changed next, A0415 has no entry in
    // the relation table and must not be reported.
    card->IsContractField = true;
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("A0410", "清华大学");
    card->LetFieldValue("A0415", "法律");
    ASSERT_TRUE(card->SaveInformation());
    EXPECT_EQ(told(), QStringList{"A004.A0410 1"});
    card->InputType = cards::Adding;
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("A0415", "会计");
    ASSERT_TRUE(card->SaveInformation());
    // A new row reports the linked field with mode 0, although just A0415 was filled in; the
    // changed row above gave mode 1.
    EXPECT_EQ(told(), QStringList{"A004.A0410 0"});
}

// The total has followed when the user looks at it, and says nothing else than its parts.
TEST_F(Cards, ShowTheTotalsOfWhatWasSaved) {
    // Makes the parts and the total agree at the start: 510 + 1092 = 1602. With 640 as the new
    // part the total has to become 640 + 1092 = 1732, and a typed total of 1800 is refused because
    // it contradicts the parts.
    cn.Execute("update A058A001 set E5803=510,E5805=1092,C5804=1602 where A0100=?", {li.person});
    card->SetID = "A058";
    ASSERT_TRUE(card->RefreshData());
    card->LetFieldValue("E5803", "640");
    EXPECT_TRUE(card->SaveInformation());
    EXPECT_EQ(card->GetFieldValue("C5804"), "1732.00");
    card->LetFieldValue("C5804", "1800");
    EXPECT_FALSE(card->SaveInformation());
    EXPECT_EQ(messages.texts(), QStringList("“基本工资”是各项金额的合计（1732.00），请修改其中的金额。"));
}

TEST_F(Cards, GoThroughTheRowsOfASubSet) {
    card->SetID = "A058";
    ASSERT_TRUE(card->RefreshData());
    const int count = cn.value("select count(*) from A058A001 where A0100=?", {li.person}).toInt();
    ASSERT_GT(count, 2);
    EXPECT_FALSE(card->GetNext()) << "the current wage comes first, and not that of long ago";
    ASSERT_TRUE(card->RsMove(Keyform::First));
    EXPECT_FALSE(card->GetTop());
    // Moving on with an unsaved edit asks first. The unscripted answer saves, which the 77.00
    // confirms after a round to the last row and back.
    card->LetFieldValue("E5881", "77");
    ASSERT_TRUE(card->RsMove(Keyform::Next));
    EXPECT_EQ(messages.texts(), QStringList{"是否存盘"});
    EXPECT_TRUE(card->RsMove(Keyform::Last));
    EXPECT_TRUE(card->RsMove(Keyform::First));
    EXPECT_EQ(card->GetFieldValue("E5881"), "77.00");

    // A host puts a serial number in the place of the first column.
    const ado::Recordset rows = cn.Execute("select '1' 序号," + card->SelectField().section(',', 1));
    // Cutting SelectField at its first comma drops the first column but keeps the other columns,
    // the tables and the conditions. One row must come back for each row of the person.
    EXPECT_EQ(rows.RecordCount(), count);
    EXPECT_EQ(rows.text("A0101"), "李梅");
    // These texts run parallel to the columns of the query, parted by &&%%. A host finds a
    // column's entry by position, so their lengths must agree.
    for (const QString& list :
         {card->SelectFieldDes(), card->SelectFieldCode(), card->SelectFieldDec(), card->SelectFieldType()})
        EXPECT_EQ(list.split("&&%%").size(), qsizetype(rows.columns().size()));

    // Ties the card to one row: 200 is the second of more than two, and still there is no next.
    card->ChildSetID = 200;
    ASSERT_TRUE(card->RefreshData());
    EXPECT_FALSE(card->GetNext());
    card->SetID = "A028";
    card->ChildSetID = 0;
    ASSERT_TRUE(card->RefreshData());
    EXPECT_FALSE(box(card, "A2810")->isEnabled()) << "no row, nothing to fill in";
}

// A colleague's 插入 gives rows new numbers.
TEST_F(Cards, SaveOnlyIntoTheRowThatStandsOnThem) {
    card->SetID = "A058";
    ASSERT_TRUE(card->RefreshData());
    ASSERT_TRUE(card->RsMove(Keyform::First));
    ASSERT_TRUE(card->RsMove(Keyform::Next));
    // Finds the row by the new value and returns its date. The date tells which row was hit,
    // whatever number it has by now; an invalid date means that none was.
    const auto raised = [&] {
        return cn.value("select E5845 from A058A001 where E5881=77 and A0100=?", {li.person}).toDate();
    };
    const QDate day = cn.value("select E5845 from A058A001 where ID=200 and A0100=?", {li.person}).toDate();
    card->LetFieldValue("E5881", "77");
    // Row 200 becomes 300, and a row numbered 100 now answers to 200. A save that trusted the
    // number alone would raise the wrong wage.
    cn.Execute("update A058A001 set ID=ID+100 where A0100=?", {li.person});
    EXPECT_FALSE(card->SaveInformation());
    EXPECT_EQ(raised(), QDate());
    EXPECT_EQ(messages.texts(), QStringList("这条记录刚被其他人修改、移动或删除，请核对。"));
    EXPECT_TRUE(card->SaveInformation());  // it has followed
    EXPECT_EQ(raised(), day);

    // The same shift after the save: Undo must refuse too, and the 77 stays in the row with the
    // date.
    cn.Execute("update A058A001 set ID=ID+100 where A0100=?", {li.person});
    EXPECT_FALSE(card->Undo(false));
    EXPECT_EQ(raised(), day);

    // Who insists has read what else was changed.
    ASSERT_TRUE(card->RefreshData());
    messages.clear();
    card->LetFieldValue("E5881", "78");
    cn.Execute("update A058A001 set E5803=999 where A0100=?", {li.person});
    EXPECT_FALSE(card->SaveInformation());
    EXPECT_EQ(messages.texts(),
              QStringList("“职务工资”已被其他人改为“999.00”。\n再次保存，将保存您填写的内容。"));
    EXPECT_TRUE(card->SaveInformation());
    // Both changes survive: saving again writes the edited field and leaves the 999 of the other
    // user.
    EXPECT_EQ(cn.value("select count(*) from A058A001 where E5881=78 and E5803=999").toInt(), 1);
}

TEST_F(Cards, TakeBackWhatWasTyped) {
    ASSERT_TRUE(card->RefreshData());
    show();
    bool canUndo = false;
    QObject::connect(card, &Keyform::UndoStateChanged, &window, [&](bool enabled) { canUndo = enabled; });
    type("一");
    type("1");
    EXPECT_TRUE(canUndo);
    // Registered before Undo(true), which opens the dialog and returns after it is closed. The
    // steps stand with the oldest on top, numbered by how many are taken back: choosing (02)
    // undoes the sex and the name. Redo(false) then repeats one step without a dialog, beginning
    // with the name.
    testing::onDialog("frmHistory", [](QWidget& dialog) {
        auto* steps = dialog.findChild<QTreeWidget*>("lvwHistory");
        EXPECT_EQ(steps->topLevelItem(0)->text(0), "(02)指标项姓名的值由 李梅 修改为： 一");
        steps->setCurrentItem(steps->topLevelItem(0));
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    EXPECT_TRUE(card->Undo(true));
    EXPECT_EQ(box(card, "A0101")->text(), "李梅");
    EXPECT_EQ(box(card, "A0107")->text(), "女");
    EXPECT_FALSE(canUndo);
    EXPECT_TRUE(card->Redo(false));
    EXPECT_EQ(box(card, "A0101")->text(), "一");
}

// Typing what is already there changes no value, but the code 2 must still be replaced by its name
// in the box.
TEST_F(Cards, NameACodeThatIsTypedAgain) {
    ASSERT_TRUE(card->RefreshData());
    show();
    type("李梅");
    type("2");
    EXPECT_EQ(box(card, "A0107")->text(), "女");
}

// Keys that aren't text.
// What is typed next must not become the name.
TEST_F(Cards, AreEditedWhereTheUserLooksAtThem) {
    // Switching from viewing to editing keeps the focus in the birth date. From the unit, which a
    // person's card passes over, it goes to the name.
    for (const auto& [from, to] : {std::pair("A0111", "A0111"), {"B0110", "A0101"}}) {
        card->InputType = cards::Viewing;
        ASSERT_TRUE(card->RefreshData());
        show();
        box(card, from)->setFocus(Qt::TabFocusReason);
        card->InputType = cards::Editing;
        ASSERT_TRUE(card->RefreshData());
        EXPECT_EQ(QApplication::focusWidget(), box(card, to));
    }
}

TEST_F(Cards, GoFromBoxToBoxWithTheKeys) {
    ASSERT_TRUE(card->RefreshData());
    show();
    // Returns where the focus is after the key, so that a check covers the key and its effect in
    // one line.
    const auto press = [](Qt::Key key) {
        QTest::keyClick(QApplication::focusWidget(), key);
        return QApplication::focusWidget()->objectName();
    };
    EXPECT_EQ(press(Qt::Key_Down), "A0107");
    EXPECT_EQ(press(Qt::Key_Tab), "A0111");
    EXPECT_EQ(press(Qt::Key_Up), "A0107");
    // F2 opens the list of codes in the same box. From then on Up moves through the list and not
    // to the box above, and Escape brings back the value from before.
    EXPECT_EQ(press(Qt::Key_F2), "A0107");
    EXPECT_EQ(press(Qt::Key_Up), "A0107") << "in the list";
    EXPECT_EQ(box(card, "A0107")->text(), "男");
    EXPECT_EQ(press(Qt::Key_Escape), "A0107");
    EXPECT_EQ(box(card, "A0107")->text(), "女");
    const QString last = press(Qt::Key_End);
    EXPECT_EQ(last, card->findChildren<QLineEdit*>().last()->objectName());
    EXPECT_EQ(press(Qt::Key_Home), "A0101") << "the unit of a person stays";

    QTest::keyClicks(QApplication::focusWidget(), "A-1.5(b)");
    EXPECT_EQ(box(card, "A0101")->text(), "A-1.5(b)");
    box(card, "A0101")->setText("");
    // One character more than the field holds: the 51st is dropped with a message, the first 50
    // stay.
    QTest::keyClicks(QApplication::focusWidget(), QString("n").repeated(51));
    EXPECT_EQ(messages.texts(), QStringList{"长度超长，最长为50字符"});
    EXPECT_EQ(box(card, "A0101")->text().size(), 50);
    box(card, "E0122")->setFocus(Qt::TabFocusReason);
    press(Qt::Key_Backspace);
    press(Qt::Key_Return);
    EXPECT_EQ(box(card, "E0122")->text(), "工资福利科") << "never empty";
}

// Pictures for a look at a whole card, wide, narrow and with large letters.
TEST_F(Cards, ShowAWholeRecordAtEverySize) {
    // A size of 0 points leaves the font alone. The large font comes last because it stays set on
    // the window for the rounds after it.
    for (const auto& [name, width, points] :
         {std::tuple("Wide", 1300, 0), {"Narrow", 420, 0}, {"Large", 1300, 14}}) {
        if (points) window.setFont(QFont("Noto Sans CJK SC", points));
        window.resize(width, 700);
        ASSERT_TRUE(card->RefreshData());
        show();
        testing::picture(window, QString("Card") + name);
        for (const QLineEdit* each : card->findChildren<QLineEdit*>())
            EXPECT_FALSE(each->geometry().isEmpty()) << each->objectName().toStdString();
    }
}
