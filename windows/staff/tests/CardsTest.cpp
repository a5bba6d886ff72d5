/*
 * Tests the windows and dialogs that deal with one person at a time: the view window with its two
 * cards, the template window, photos and media files. Commands of the staff window open them, the
 * tree or a list moves between persons, and the database is compared with what is shown. Many of
 * the tests change codes, names or the current person while a window is open, since reading and
 * writing must follow the person in front. The last test needs no window and covers how photos are
 * turned and scaled.
 */
#include <QBuffer>
#include <QCheckBox>
#include <QDir>
#include <QFileDialog>
#include <QImageWriter>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPushButton>
#include <QTest>
#include <QToolBar>
#include <QToolButton>
#include <QTreeWidget>

#include "cards/Cardpad.h"
#include "cards/Keyform.h"
#include "common/MediaStore.h"
#include "reports/Picture.h"
#include "staff/PhotoBox.h"
#include "staff/RecordGrid.h"
#include "staff/frmEditMedia.h"
#include "staff/frm_photo.h"
#include "staff/tests/StaffWindow.h"
#include "start/PersonList.h"
#include "start/SuiteConfig.h"

using namespace staff;
using cards::Keyform;
using common::PersonKey;

namespace {

// The temporary folder goes with the fixture after each test, so paths from picture() and file()
// mustn't outlive it.
class PersonWindows : public StaffWindow {
  protected:
    // Reads a single row of the answer, so the name should occur only once in A001A001. The key
    // has to be asked for again after a unit's code has changed, because the unit is part of it.
    PersonKey keyOf(const char* name) {
        const ado::Recordset found =
            session.StandardCn.Execute("select B0110,A0100 from A001A001 where A0101=?", {name});
        return {found.text("B0110"), found.text("A0100")};
    }
    // A file of the test's own folder: a picture in one colour, or any bytes.
    QString picture(const QString& name, QColor colour, QSize size = {60, 80}) {
        QImage image(size, QImage::Format_RGB32);
        image.fill(colour);
        EXPECT_TRUE(image.save(files.filePath(name)));
        return files.filePath(name);
    }
    QString file(const QString& name, const QByteArray& bytes) {
        QFile out(files.filePath(name));
        // The order matters: open first, then write, and a short write fails the test too. The
        // file is closed when the function returns, so its content is complete for whoever gets
        // the path.
        EXPECT_TRUE(out.open(QFile::WriteOnly) && out.write(bytes) == bytes.size());
        return out.fileName();
    }
    static QByteArray bytesOf(const QString& path) {
        QFile in(path);
        // A file that can't be read gives no bytes, so a comparison with real content fails.
        return in.open(QFile::ReadOnly) ? in.readAll() : QByteArray();
    }
    QTemporaryDir files;
};

}  // namespace

TEST_F(PersonWindows, GoThroughTheTreeOnTwoCards) {
    open();
    const PersonKey li = keyOf("李梅");
    action("menu_StView")->trigger();
    auto* view = window->active();
    const auto pressed = [&](const char* key) { view->findChild<QAction*>(key)->trigger(); };
    pressed("potho");
    // child is a switch: triggering it while it's checked would turn the lower card off.
    if (!view->findChild<QAction*>("child")->isChecked()) pressed("child");

    auto& tree = *view->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate(li));
    // Locate moves the tree to the person; the signal then stands for the user's click, by which
    // the window shows that person.
    emit tree.NodeClick(tree.SelectedNode());
    testing::picture(*window, "ViewWindow");
    const auto& above = *view->findChild<Keyform*>("hnd_main");
    const auto& below = *view->findChild<Keyform*>("hnd_child");
    // Each round compares both cards and the photo with the database for the person who is current
    // now, and then moves on with the Down key. The last check makes sure that four different
    // steps are tested and not one person four times.
    for (int i = 0; i < 4; ++i) {
        const PersonKey shown = view->current();
        EXPECT_EQ(above.GetFieldValue("A0101"),
                  session.StandardCn.value("select A0101 from A001A001 where A0100=?", {shown.person}));
        EXPECT_EQ(below.A0100, shown.person);
        EXPECT_EQ(view->findChild<PhotoBox*>()->photo(),
                  common::MediaStore(session.StandardCn, "A001", shown).content(1));
        QTest::keyClick(&tree, Qt::Key_Down);
        EXPECT_NE(view->current(), shown);
    }

    view->findChild<QCheckBox*>("chk_Grid")->click();
    const auto& rows = *view->findChild<RecordGrid*>();
    // The table is named by the lower card's set and the category, for example A004A001. The grid
    // has to show all of the person's rows there, not just the current one.
    EXPECT_EQ(rows.rowCount(), session.StandardCn
                                   .value("select count(*) from " + below.SetID + "A001 where A0100=?",
                                          {view->current().person})
                                   .toInt());
    testing::picture(*window, "ViewGrid");
}

TEST_F(PersonWindows, KeepWhomTheyShowWhenHisUnitGetsAnotherCode) {
    open();
    testing::activate(*window);
    const PersonKey li = keyOf("李梅");
    QString code = li.unit;
    // Gives the unit 019 and its last digit plus one: 0101 becomes 0192, then 0193 and so on, so
    // each call brings a new code. It returns the code just replaced, which the tree may still be
    // showing.
    const auto changeCode = [&] {
        const QString former = code;
        giveCode(former, code = "019" + QString::number(former.right(1).toInt() + 1));
        return former;
    };
    // Looks in the database first and then waits for the window, which may need some events to
    // catch up. The person's own code never changes, only the unit's.
    const auto isNow = [&](const char* name) {
        return keyOf(name) == PersonKey{code, li.person} && testing::waitFor([&] {
                   return window->active()->current() == PersonKey{code, li.person};
               });
    };
    // The command's name is also typed as the person's new name. Each round therefore looks for a
    // name that the round before can't have written.
    for (const char* command : {"menu_StView", "mnuTempLate"}) {
        action(command)->trigger();
        ChildWindow* child = window->active();
        // Only the template window has this box. Qt doesn't emit activated when the index is set
        // by code, so the test sends it, as a choice by the user would.
        if (auto* templates = child->findChild<QComboBox*>("cboCardpad")) {
            templates->setCurrentIndex(0);
            emit templates->activated(0);
        }
        auto& tree = *child->findChild<tree::VQXAddTree*>();
        const auto click = [&] {
            QTest::mouseClick(tree.viewport(), Qt::LeftButton, {},
                              tree.visualRect(tree.currentIndex()).center());
        };
        ASSERT_TRUE(tree.Locate({code, li.person}));
        click();
        // The two windows have different actions for editing: lock is taken where it exists,
        // otherwise edit.
        auto* edit = child->findChild<QAction*>("lock");
        (edit ? edit : child->findChild<QAction*>("edit"))->trigger();
        // The card is open under the former code when the unit gets a new one, so saving has to
        // reach the person under the new key.
        changeCode();
        ASSERT_TRUE(child->findChild<QLineEdit*>("A0101"));
        // With the Tab reason a line edit selects its text, so what is typed replaces the name
        // instead of being added to it.
        child->findChild<QLineEdit*>("A0101")->setFocus(Qt::TabFocusReason);
        testing::type(command);
        action("mnuSave")->trigger();
        EXPECT_TRUE(isNow(command));
        // The tree still has the code that was just replaced. A click on that unit must bring in
        // the new code, after which the person can be found under it.
        ASSERT_TRUE(tree.Locate(changeCode()));
        click();
        EXPECT_TRUE(testing::waitFor([&] { return tree.Locate({code, li.person}); }));
        click();
        EXPECT_TRUE(isNow(command));
    }
}

TEST_F(PersonWindows, ShowWhatHappenedElsewhereWhenTheyComeToTheFront) {
    open();
    action("menu_StView")->trigger();
    auto* view = window->active();
    auto& tree = *view->findChild<tree::VQXAddTree*>();
    const PersonKey li = keyOf("李梅");
    ASSERT_TRUE(tree.Locate(li));
    emit tree.NodeClick(tree.SelectedNode());

    auto& windows = *window->findChild<QMdiArea*>();
    // The list comes to the front first, so the name changes while the view is behind. Only its
    // return to the front can bring the new name in.
    windows.setActiveSubWindow(qobject_cast<QMdiSubWindow*>(list().parentWidget()));
    session.StandardCn.Execute("update A001A001 set A0101='李小梅' where A0100=?", {li.person});
    windows.setActiveSubWindow(qobject_cast<QMdiSubWindow*>(view->parentWidget()));
    QCoreApplication::processEvents();
    // The tree is read anew without losing its place: the same person is current, with the new
    // name.
    EXPECT_EQ(view->current(), li);
    ASSERT_TRUE(tree.SelectedNode());
    EXPECT_EQ(tree.SelectedNode()->text, "李小梅");
}

// What is written for the person in front must never reach the one before.
TEST_F(PersonWindows, PhotosAndRowsFollowThePersonOnTheCards) {
    open();
    action("menu_StView")->trigger();
    auto* view = window->active();
    if (!view->findChild<QAction*>("child")->isChecked()) view->findChild<QAction*>("child")->trigger();
    auto& tree = *view->findChild<tree::VQXAddTree*>();
    const auto go = [&](const PersonKey& key) {
        ASSERT_TRUE(tree.Locate(key));
        emit tree.NodeClick(tree.SelectedNode());
    };
    const PersonKey li = keyOf("李梅");
    go(li);
    action("mnuEditPicture")->trigger();
    // The photo dialog stays open beside the view window, so the person can change while it is
    // there.
    auto& dialog = *window->findChild<frm_photo*>();
    const QString red = picture("red.png", Qt::red);
    const auto take = [&] {
        testing::chooseFile("", red);
        // The buttons are taken by position: the first reads a picture from a file, the second,
        // used in another test, removes it. The file has to be chosen before the click, because
        // the click asks for it.
        dialog.findChildren<QPushButton*>()[0]->click();
    };
    // Moves on with the dialog still open. The picture taken next belongs to the new person,
    // though the dialog was opened for the one before.
    QTest::keyClick(&tree, Qt::Key_Down);
    const PersonKey next = view->current();
    ASSERT_NE(next, li);
    take();
    EXPECT_EQ(common::MediaStore(session.StandardCn, "A001", next).content(1), bytesOf(red));
    EXPECT_NE(common::MediaStore(session.StandardCn, "A001", li).content(1), bytesOf(red));

    // A card that waits for a new person is nobody's.
    ASSERT_TRUE(tree.Locate("010102"));
    emit tree.NodeClick(tree.SelectedNode());
    view->findChild<QAction*>("add")->trigger();
    view->findChild<Keyform*>("hnd_main")->LetFieldValue("A0101", "王小明");
    view->findChild<QAction*>("save")->trigger();
    // After saving, the card waits for another new person. There is no key to write a photo under,
    // so the button has to be off.
    EXPECT_TRUE(view->current().isEmpty());
    EXPECT_FALSE(dialog.findChildren<QPushButton*>()[0]->isEnabled());

    // In another category the lower card reads its tables.
    go(li);
    auto& sets = *view->findChild<QComboBox*>("cmb_SetID");
    sets.setCurrentIndex(sets.findData("A004"));
    emit sets.activated(sets.currentIndex());
    // Tables carry the category at their end: with A002 the lower card must read A004A002 and no
    // longer A004A001.
    action("A002")->trigger();
    // Picks somebody whose A0410 is filled; an empty field on the card could otherwise pass as
    // equal.
    const ado::Recordset school = session.StandardCn.Execute(
        "select top 1 B0110,A0100,A0410 from A004A002 where Status like '1%' and A0410>'' order by A0100");
    go({school.text("B0110"), school.text("A0100")});
    EXPECT_EQ(view->findChild<Keyform*>("hnd_child")->GetFieldValue("A0410"), school.text("A0410"));
}

TEST_F(PersonWindows, TakeANewPersonWhereTheTreeStands) {
    open();
    action("menu_StView")->trigger();
    auto* view = window->active();
    auto& tree = *view->findChild<tree::VQXAddTree*>();
    // A department is selected and no person. The new person has to get this code as E0122.
    ASSERT_TRUE(tree.Locate("010102"));
    emit tree.NodeClick(tree.SelectedNode());
    EXPECT_TRUE(view->current().isEmpty());
    view->findChild<QAction*>("add")->trigger();
    auto& card = *view->findChild<Keyform*>("hnd_main");
    card.LetFieldValue("A0101", "王小明");
    view->findChild<QAction*>("save")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("存盘成功！"));
    EXPECT_EQ(session.StandardCn.value("select E0122 from A001A001 where A0101='王小明'"), "010102");
    EXPECT_EQ(card.GetFieldValue("A0101"), "") << "ready for the next one";

    // What isn't saved is the user's decision.
    card.LetFieldValue("A0101", "李小明");
    // One answer for each attempt to leave. Cancel keeps the card with the name typed; No drops
    // that name and goes to the person clicked.
    messages.answer({desktop::Answer::Cancel, desktop::Answer::No});
    const PersonKey li = keyOf("李梅");
    const auto go = [&] {
        ASSERT_TRUE(tree.Locate(li));
        emit tree.NodeClick(tree.SelectedNode());
    };
    go();
    EXPECT_EQ(card.GetFieldValue("A0101"), "李小明");
    go();
    EXPECT_EQ(card.GetFieldValue("A0101"), "李梅");
}

TEST_F(PersonWindows, TakeANewPersonWhoseUnitGetsAnotherCodeMeanwhile) {
    // This user's rights name units in D_Priv, so they have to change together with the unit's
    // code.
    open("Staffbook", "LI");
    action("menu_StView")->trigger();
    auto* view = window->active();
    auto& tree = *view->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate("010102"));
    emit tree.NodeClick(tree.SelectedNode());
    view->findChild<QAction*>("add")->trigger();
    auto& card = *view->findChild<Keyform*>("hnd_main");
    card.LetFieldValue("A0101", "王小明");
    // The new card still holds 0101 when the unit becomes 0190. The next line gives the user the
    // new codes, so that the second save can succeed under them.
    giveCode("0101", "0190");
    installation.change("update SM_User_Privileges set D_Priv=',0190,019002,' where UserName=?", {"LI"});
    view->findChild<QAction*>("save")->trigger();
    // The first save is refused and names the code that is gone; the card stays open for the
    // correction.
    EXPECT_TRUE(messages.texts().value(0).startsWith("单位“0101”已被其他用户撤消或更改编码"));
    // Puts in both codes the way a user does: the old text is selected and typed over, and Tab
    // leaves the box so that the card takes the code in.
    for (const auto& [name, code] : {std::pair("B0110", "0190"), {"E0122", "019002"}}) {
        auto* box = card.findChild<QLineEdit*>(name);
        box->setFocus(Qt::TabFocusReason);
        box->selectAll();
        QTest::keyClicks(box, code);
        QTest::keyClick(box, Qt::Key_Tab);
    }
    view->findChild<QAction*>("save")->trigger();
    // The refusal is the first text, so mid(1) leaves just what came after it.
    EXPECT_EQ(messages.texts().mid(1), QStringList("存盘成功！"));
    EXPECT_EQ(keyOf("王小明").unit, "0190");
}

TEST_F(PersonWindows, OpenForANewRecordOfWhatTheListShows) {
    open();
    choose("010102");
    const PersonKey first = list().current();
    const int persons = list().shownCount();
    action("menu_EviewAdd")->trigger();
    // Looks up the active window at each press, because it's another one after each command.
    const auto press = [&](const char* key) { window->active()->findChild<QAction*>(key)->trigger(); };
    window->active()->findChild<Keyform*>("hnd_main")->LetFieldValue("A0101", "王小明");
    press("save");
    EXPECT_EQ(session.StandardCn.value("select E0122 from A001A001 where A0101='王小明'"), "010102");
    press("exit");
    // Back in the list, the new person has already been read in, without any command to refresh.
    EXPECT_EQ(list().shownCount(), persons + 1);

    action("subset")->trigger();
    // Tells the window that the rows of the sub-set are in use. The same command then adds a
    // record for the current person, where it added a new person before.
    emit control<grid::Rowpad>("Rowpad1").GotFocus();
    action("menu_EviewAdd")->trigger();
    window->active()->findChild<Keyform*>("hnd_child")->LetFieldValue("A0410", "党校");
    press("save");
    EXPECT_EQ(session.StandardCn.value("select A0100 from A004A001 where A0410='党校'"), first.person);
}

// The order is the office's own.
TEST_F(PersonWindows, FindSomebodyInTheAnswerOfAQuery) {
    open();
    const QString folder = files.path();
    // The file names A0111 for A001, and the answer is compared below with a query in that order.
    // It has to be in the folder before setAppPath points there and the window asks for it.
    file("A001Sort.TXT", "\"A001&&%%A0111&&%%0\"\r\nA099&&%%X&&%%0,A004&&%%A0410&&%%1");
    start::SuiteConfig::setAppPath(folder);
    action("menu_StView")->trigger();
    auto* view = window->active();
    EXPECT_FALSE(control<QWidget>("Toolbar1").isVisible());
    EXPECT_EQ(view->place(), "");
    auto& tree = *view->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate(keyOf("李梅")));
    emit tree.NodeClick(tree.SelectedNode());
    // Gives the window a query's answer directly, without the dialog for it. The statement yields
    // unit and person code joined, the form in which persons are looked up; ShowQuery then fills
    // the list.
    view->result.offer(view->scope(),
                       {"SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE (A001A001.A0107='2')"}, {},
                       queries::QueryResult::First);
    view->ShowQuery();
    const auto& found = *view->findChild<start::PersonList*>("datalst_ID");
    const ado::Recordset women =
        session.StandardCn.Execute("select A0101 from A001A001 where A0107='2' order by A0111");
    ASSERT_EQ(found.count(), women.RecordCount());
    for (int i = 0; i < found.count(); ++i) EXPECT_EQ(found.nameAt(i), women.at(i).text(0));
    // The person shown before is in the answer too, so she stays the selected one instead of the
    // first in the list.
    EXPECT_EQ(found.nameAt(found.currentRow()), "李梅");

    int hits = 0;
    const QString last = found.nameAt(found.count() - 1);
    testing::onDialog("dlgFindNode", [&](QWidget& dialog) {
        auto& text = *dialog.findChild<QLineEdit*>("txtText");
        auto& list = *dialog.findChild<QListWidget*>("lstFound");
        // He isn't in the answer, so nothing may be found: the search is limited to the persons in
        // the list.
        text.setText("刘建华");  // a man
        EXPECT_TRUE(
            testing::waitFor([&] { return dialog.findChild<QLabel*>("lblFound")->text() == "没有找到"; }));
        text.setText(last);
        // The search runs on after the text is set, hence the wait. hits is assigned inside the
        // condition because the dialog's list can't be asked any more after the action has
        // returned.
        EXPECT_TRUE(testing::waitFor([&] { return (hits = list.count()) > 0; }));
        emit list.itemActivated(list.currentItem());
    });
    action("menuFind")->trigger();
    EXPECT_EQ(hits, 1);
    // The last person was chosen so that the selection has to move, and the card has to follow it.
    EXPECT_EQ(found.currentRow(), found.count() - 1);
    EXPECT_EQ(view->findChild<Keyform*>("hnd_main")->GetFieldValue("A0101"), last);
}

TEST_F(PersonWindows, AreCalculatedForTheirPersonAlone) {
    open();
    // Everybody starts from zero, so a value above zero shows who has been calculated.
    session.StandardCn.Execute("update A058A001 set C5804=0");
    // Goes to the second row, so that a calculation for the first person instead of the current
    // one would be noticed.
    list().mainList().RestorePosition({2, 1, 1});
    action("menu_StView")->trigger();
    testing::onDialog("frmFieldCalc", [&](QWidget& dialog) {
        auto& fields = *dialog.findChild<QTreeWidget*>("tree_SetID");
        fields.findItems("工资", Qt::MatchExactly).value(0)->setCheckState(0, Qt::Checked);
        dialog.findChild<QPushButton*>("cmd_Calc")->click();
    });
    action("mnuFieldCal")->trigger();
    const ado::Recordset paid = session.StandardCn.Execute("select A0100 from A058A001 where C5804>0");
    // Exactly one person may have been calculated; the check after it tells that it's the right
    // one.
    ASSERT_EQ(paid.RecordCount(), 1);
    EXPECT_EQ(paid.text("A0100"), window->active()->current().person);
}

TEST_F(PersonWindows, AddARowForThoseShownOnceTheirNumberWasNamed) {
    open();
    choose("010102");
    session.StandardCn.Execute(
        "update A004A001 set Status2='1,正常晋升,##SPP1' where left(Status,1)='1' and A0100=?",
        {list().current().person});
    // The person whose record is being approved is left out, so one less than the list has.
    const int count = list().mainList().RecordCount() - 1;
    testing::onDialog("frmBatAdd", [](QWidget& dialog) {
        auto& sets = *dialog.findChild<QComboBox*>();
        sets.setCurrentIndex(sets.findData("A004"));
        dialog.findChild<QPushButton*>("Next")->click();
    });
    // The second dialog follows from the first within one action, so both handlers must be
    // registered before it is triggered.
    testing::onDialog("frmbddViewWindow", [](QWidget& dialog) {
        auto* card = dialog.findChild<Keyform*>();
        card->LetFieldValue("A0410", "党校");
        dialog.findChild<QAction*>("save")->trigger();
        dialog.findChild<QAction*>("exit")->trigger();
    });
    action("menu_BatAdd")->trigger();
    // Two texts and no more: the first names how many get a record and how many are left out, the
    // second reports the end.
    EXPECT_EQ(
        messages.texts(),
        QStringList(
            {QString("将为所显示的 %1 人各增加一条“学历学位”记录。\n另有 1 人的当前记录正在审批，不增加。")
                 .arg(count),
             "增加完毕！"}));
    // As many new rows as the first text announced.
    EXPECT_EQ(session.StandardCn.value("select count(*) from A004A001 where A0410='党校'"), count);
}

TEST_F(PersonWindows, ShowWhatTheQuestionAtTheEndHasAddedForAll) {
    open();
    choose("010102");
    list().setMainSet("A004");
    // The list shows rows of the sub-set, and a person can have several. The persons are therefore
    // counted from the statement, as each of them gets one row.
    const int before = list().shownCount(),
              persons = session.StandardCn.Execute(list().shown()).RecordCount();
    testing::onDialog("frmBatAdd", [](QWidget& dialog) { dialog.findChild<QPushButton*>("Next")->click(); });
    testing::onDialog("frmbddViewWindow", [](QWidget& dialog) {
        dialog.findChild<Keyform*>()->LetFieldValue("A0410", "党校");
        // Leaves without saving, which brings up the question. No answer is queued, and the
        // records are saved all the same.
        dialog.findChild<QAction*>("exit")->trigger();
    });
    action("menu_BatAdd")->trigger();
    EXPECT_EQ(messages.texts().last(), "是否存盘");
    EXPECT_EQ(list().shownCount(), before + persons);
}

TEST_F(PersonWindows, FillTheFormOfATemplate) {
    open();
    // Starts from the third row, so that a form opened for the first person would be noticed.
    list().mainList().RestorePosition({3, 1, 1});
    action("mnuTempLate")->trigger();
    auto* form = window->active();
    auto& templates = *form->findChild<QComboBox*>("cboCardpad");
    EXPECT_EQ(templates.findText("(新建模板)"), -1);  // there is no program for it
    EXPECT_FALSE(form->findChild<QAction*>("edit")->isVisible());
    EXPECT_FALSE(form->findChild<cards::Cardpad*>()->isVisible());
    templates.setCurrentIndex(0);
    emit templates.activated(0);
    testing::picture(*window, "TemplateWindow");
    EXPECT_FALSE(form->current().isEmpty());
    EXPECT_EQ(form->current(), list().current());
    // The form opens for reading only; lock switches editing on, and the commands for rows follow
    // it.
    EXPECT_FALSE(action("mnuAddRec")->isEnabled());
    form->findChild<QAction*>("lock")->trigger();
    EXPECT_TRUE(action("mnuAddRec")->isEnabled());
    EXPECT_FALSE(form->findChild<QLineEdit*>("A0101")->isReadOnly());

    // The rows of sub-sets follow the same rights and commands.
    form->findChild<QAction*>("childset")->trigger();
    auto& rows = *form->findChild<grid::Rowpad*>();
    // Gives the states of the three buttons in the order in which they stand, so {true, true,
    // false} means that only deleting is barred.
    const auto mayDo = [&] {
        QList<bool> out;
        for (const auto* button : rows.parentWidget()->findChildren<QToolButton*>())
            if (QStringList{"增加", "插入", "删除"}.contains(button->text())) out << button->isEnabled();
        return out;
    };
    EXPECT_EQ(mayDo(), QList<bool>({true, true, true}));
    const int persons = list().shownCount(), before = rows.RecordCount();
    emit rows.GotFocus();
    action("mnuAddRec")->trigger();
    EXPECT_EQ(rows.RecordCount(), before + 1);
    ChildWindow& cards = *window->active();
    window->showChild(list());  // which would have an empty current record
    // Going to the list drops the row that is still empty, so the number is back where it was.
    EXPECT_EQ(rows.RecordCount(), before);
    window->showChild(cards);
    emit rows.GotFocus();
    action("mnuAddRec")->trigger();
    EXPECT_EQ(rows.RecordCount(), before + 1);
    // The command went to the rows of the sub-set; as many persons as before means that it added
    // none to the main set.
    EXPECT_EQ(session.StandardCn.value("select count(*) from A001A001"), persons);
    action("mnuDeleteRec")->trigger();
    EXPECT_EQ(rows.RecordCount(), before);
    auto& card = *form->findChild<cards::Cardpad*>();
    // Takes away deleting alone; the states are compared after the sub-sets have been refreshed
    // with it.
    card.MayDelete = false;
    card.RefreshSubSets();
    EXPECT_EQ(mayDo(), QList<bool>({true, true, false}));
    // Now only A001 is granted, and the sub-set on show isn't that one, so all three buttons go
    // off.
    card.rights.T_Priv3 = common::Granted(QStringList{"A001"});
    card.RefreshTemplate();
    EXPECT_EQ(mayDo(), QList<bool>({false, false, false}));
    form->findChild<QAction*>("childset")->trigger();

    testing::onDialog("frmEditOption", [&](QWidget& dialog) {
        for (const char* box : {"columnHeads", "rowHeads", "centreCodes"})
            dialog.findChild<QCheckBox*>(box)->setChecked(true);
        testing::picture(dialog, "TemplateOptions");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuOption")->trigger();
    testing::picture(*window, "TemplateHeads");

    // The form's parent is the window that closes. Nothing taken from form is used after this; the
    // next lines ask for the active window again.
    form->parentWidget()->close();
    action("mnuTempLate")->trigger();  // with the template of the last time
    EXPECT_EQ(window->active()->current(), list().current());
    const PersonKey li = keyOf("李梅");
    // If this were the list's person, the checks below couldn't tell where a window takes its
    // person from.
    ASSERT_NE(li, list().current());
    auto& tree = *window->active()->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate(li));
    QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(tree.currentIndex()).center());
    // This person is current on the card alone and not in the list, so each window has to take
    // over from the one that was active before it.
    for (const char* command : {"menu_StView", "mnuTempLate"}) {  // from card to card
        action(command)->trigger();
        EXPECT_EQ(window->active()->current(), li) << command;
    }
}

TEST_F(PersonWindows, NeedNoMouse) {
    open();
    testing::activate(*window);
    // Sends the key to whatever has the focus, lets the events run and returns the widget that has
    // it afterwards. That way a shortcut and the place it leads to are checked in one expression.
    // Ctrl is held unless another modifier is given.
    const auto press = [](Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::ControlModifier) {
        QTest::keyClick(QApplication::focusWidget(), key, modifiers);
        QCoreApplication::processEvents();
        return QApplication::focusWidget();
    };
    for (const char* command : {"menu_StView", "mnuTempLate"}) {
        SCOPED_TRACE(command);
        action(command)->trigger();
        auto* form = window->active();
        if (auto* templates = form->findChild<QComboBox*>("cboCardpad")) {
            EXPECT_TRUE(templates->hasFocus());
            templates->setCurrentIndex(0);
            emit templates->activated(0);
        }
        press(Qt::Key_F4, {});
        // The view window has its rows on the lower card, the template window in a grid.
        const QWidget* rows = form->findChild<Keyform*>("hnd_child");
        if (!rows) rows = form->findChild<grid::Rowpad*>();
        // Ctrl with 3, 1 and 2 leads to the rows, the tree and the card; after the last one the
        // first field of the card has to be ready for typing.
        EXPECT_TRUE(rows->isAncestorOf(press(Qt::Key_3)));
        EXPECT_TRUE(qobject_cast<tree::VQXAddTree*>(press(Qt::Key_1)));
        auto* name = qobject_cast<QLineEdit*>(press(Qt::Key_2));
        ASSERT_TRUE(name);
        ASSERT_EQ(name->objectName(), "A0101");
        // What is being typed goes first, then the card's last change.
        const QString former = name->text();
        QTest::keyClicks(name, "ab");
        press(Qt::Key_Z);
        EXPECT_EQ(name->text(), former);
        QTest::keyClicks(name, "ab");
        // Tab hands the text over to the card, so this time Ctrl+Z has to take back a change of
        // the card and not of the box.
        press(Qt::Key_Tab, {});
        EXPECT_EQ(name->text(), "ab");
        press(Qt::Key_Z);
        EXPECT_EQ(name->text(), former);
        EXPECT_TRUE(action("mnuAddRec")->isEnabled());
        // Buttons with a text must be reachable with Tab; those without one are left out of the
        // check.
        for (const auto* button : form->findChild<QToolBar*>("Toolbar1")->findChildren<QToolButton*>())
            EXPECT_TRUE(button->text().isEmpty() || button->focusPolicy() & Qt::TabFocus);
    }
}

TEST_F(PersonWindows, KeepFilesByteForByte) {
    open();
    common::MediaStore media(session.StandardCn, "A001", keyOf("李梅"));
    // The length is given because of the zero byte, at which a plain string would end. The line
    // break and the byte 0xff would suffer if the content were handled as text.
    const QByteArray letter("a\0b\r\n\xff", 6);
    for (const char* name : {"2.doc", "3.PDF", "4.txt", "5.sh"}) {
        ASSERT_TRUE(media.add(file(name, letter), name));
    }
    // The photo has number 1 and the four files take 2 to 5. Another one is refused, here and in
    // the dialog below.
    EXPECT_FALSE(media.add(file("6", letter), "6"));
    frmEditMedia dialog(media, {.isEditable = true}, window.get());
    auto& list = *dialog.findChild<QListWidget*>();
    const auto press = [&](const char* button) { dialog.findChild<QPushButton*>(button)->click(); };
    press("cmdMediaIn");
    EXPECT_EQ(messages.texts(), QStringList("数据库中的多媒体信息已经足够多！"));

    list.setCurrentRow(1);
    // The name is chosen without an ending. Row 1 is 3.PDF, so the file is written as saved.pdf.
    testing::chooseFile("", files.filePath("saved"));
    press("cmdSaveAs");
    EXPECT_EQ(bytesOf(files.filePath("saved.pdf")), letter);

    messages.clear();
    // The last row is 5.sh, which must bring a message and not be opened.
    list.setCurrentRow(3);
    press("cmdOpen");
    ASSERT_EQ(messages.shown().size(), 1u) << "a script isn't started";
    EXPECT_TRUE(messages.texts()[0].startsWith("“.sh”不是文档"));
    press("cmdDelete");
    // The dialog lists the files without the photo, so three are left there, while the store still
    // has four numbers, the photo's among them.
    EXPECT_EQ(list.count(), 3);
    EXPECT_EQ(media.titles().keys(), QList<int>({1, 2, 3, 4}));
}

TEST_F(PersonWindows, ShowThePhotoOfWhoeverIsCurrent) {
    open();
    common::MediaStore media(session.StandardCn, "A001", list().current());
    action("mnuEditPicture")->trigger();
    auto& dialog = *window->findChild<frm_photo*>();
    const QByteArray former = media.content(1);
    const auto& photo = *dialog.findChild<PhotoBox*>();
    const auto take = [&](const QString& path) {
        testing::chooseFile("", path);
        dialog.findChildren<QPushButton*>()[0]->click();
    };
    // The name ends like a picture but the content is none. It's the content that decides, and the
    // former photo stays.
    take(file("no.jpg", "<svg>"));
    EXPECT_TRUE(messages.texts().value(0).endsWith("不是完整的图片，没有保存。"));
    EXPECT_EQ(media.content(1), former);
    const QString red = picture("red.jpg", Qt::red);
    take(red);
    // The picture is stored as the file has it and not encoded again, so the bytes can be compared
    // directly.
    EXPECT_EQ(media.content(1), bytesOf(red));
    EXPECT_EQ(photo.photo(), bytesOf(red));
    // Goes to another person and back: the open dialog has to show each one's own photo without
    // being opened again.
    list().mainList().RestorePosition({2, 1, 1});
    EXPECT_EQ(photo.photo(), common::MediaStore(session.StandardCn, "A001", list().current()).content(1));
    list().mainList().RestorePosition({1, 1, 1});
    EXPECT_EQ(photo.photo(), bytesOf(red));
    // Cancel comes first, because after Ok there would be no photo left that could be kept.
    for (const auto& [answer, left] :
         {std::pair{desktop::Answer::Cancel, bytesOf(red)}, {desktop::Answer::Ok, QByteArray()}}) {
        messages.answer({answer});
        dialog.findChildren<QPushButton*>()[1]->click();
        EXPECT_EQ(photo.photo(), left);
    }
}

// Phones note how they were held.
TEST(Photos, StandUprightWithinTheirRoom) {
    QImage lying(400, 300, QImage::Format_RGB32);
    lying.fill(Qt::blue);
    lying.setPixelColor(0, 0, Qt::blue);
    for (int x = 0; x < 100; ++x)
        for (int y = 0; y < 300; ++y) lying.setPixelColor(x, y, Qt::red);  // on the left: above, when upright
    QBuffer bytes;
    QImageWriter writer(&bytes, "jpg");
    // JPEG keeps this as a note beside the pixels, which stay lying; whoever reads the picture has
    // to turn it.
    writer.setTransformation(QImageIOHandler::TransformationRotate90);
    ASSERT_TRUE(writer.write(lying));
    // The size is the one after turning: 400 x 300 becomes 300 x 400.
    EXPECT_EQ(reports::pictureSize(bytes.data()), QSize(300, 400));
    // The height decides the scale: 400 goes down to 90, and 300 to about 67, which is within the
    // width allowed.
    const QImage shown = reports::pictureOf(bytes.data(), {90, 90});
    EXPECT_LE(shown.width(), 90);
    EXPECT_EQ(shown.height(), 90);
    // The red strip was a quarter of the width and is now the upper quarter, about 22 of 90 rows.
    // Row 5 is therefore red and row 80 blue. JPEG changes colours a little, hence a limit of 200
    // and not an exact value.
    EXPECT_GT(shown.pixelColor(shown.width() / 2, 5).red(), 200);
    EXPECT_GT(shown.pixelColor(shown.width() / 2, 80).blue(), 200);
    // Bytes that are no picture give an empty image, which callers can test with isNull.
    EXPECT_TRUE(reports::pictureOf("no picture", {90, 90}).isNull());
}
