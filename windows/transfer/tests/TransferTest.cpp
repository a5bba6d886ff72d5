// The transfer window over the sample, used with the keyboard and by dragging.
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>
#include <algorithm>
#include <thread>

#include "ado/Turn.h"
#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "transfer/frmTransfer.h"

using namespace transfer;
using common::PersonKey;
using desktop::Answer;

namespace {

// Members are destroyed in reverse order, so the window goes before the connection that its viewer
// points to. Keep window declared after cn.
struct Transfer : testing::Test {
    void SetUp() override {
        common::registerProcedures();
        installation.open(cn);
    }
    // Each call replaces the former window, so references that a test took from that one must be
    // fetched again. The window is shown without exec(), which lets the test go on while it is
    // open. TransferSettings is filled by position, and offersFiling keeps its default of true.
    void open(Use use, const QString& category = "A001", const QString& from = {},
              const QVector<PersonKey>& persons = {}) {
        window = std::make_unique<frmTransfer>(viewer(cn.login().user, category),
                                               TransferSettings{use, from, persons});
        window->load();
        window->show();
    }
    common::Viewer viewer(const QString& user, const QString& category) {
        // The rights are read anew for each viewer. A test that changes them in the database sees
        // the effect with the next window.
        return {&cn, user, common::Rights::read(cn, user), category};
    }
    // Finds the view by its object name. The result is dereferenced at once, so the name has to
    // exist in the form.
    PersonTree& tree(const char* name) { return *window->findChild<PersonTree*>(name); }
    PersonList& list(const char* name) { return *window->findChild<PersonList*>(name); }
    // A disabled button ignores click(), so a test may also click where nothing is expected to
    // happen.
    void click(const char* button) { window->findChild<QAbstractButton*>(button)->click(); }
    // The window system gives the focus with a delay, so the key is sent only once the view has
    // it. A failed ASSERT leaves just this helper; the test itself goes on.
    void press(QWidget& view, Qt::Key key) {
        window->activateWindow();
        view.setFocus();
        ASSERT_TRUE(testing::waitFor([&] { return view.hasFocus(); }));
        QTest::keyClick(&view, key);
    }
    // Persons below a node of the target tree.
    QStringList placed(const QString& code) {
        // Persons become rows only through fetchMore(), so all are fetched before the rows are
        // read. Departments below the same node are skipped by their kind. A code that isn't in
        // the tree also gives an empty list: the invalid index has one row, the root, and that is
        // no person.
        tree::OrganisationTree& nodes = tree("TreeView1").nodes();
        const QModelIndex group = nodes.find(code);
        while (nodes.canFetchMore(group)) nodes.fetchMore(group);
        QStringList out;
        for (int row = 0; row < nodes.rowCount(group); ++row)
            if (const QModelIndex at = nodes.index(row, 0, group);
                tree::OrganisationTree::node(at)->kind == tree::TreeNode::Person)
                out << at.data().toString();
        return out;
    }
    QStringList names(const PersonList& list) {
        QStringList out;
        for (int row = 0; row < list.count(); ++row) out << list.nameAt(row);
        return out;
    }
    // The category's code is the end of the table's name, so "A002" reads A001A002. The order by
    // ID is also the one in which the tree reads persons, so the results can be compared row by
    // row.
    QStringList here(const QString& condition, const QString& category = "A001") {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select A0101 from A001" + category + " where " + condition + " order by ID"))
            out << row.text(0);
        return out;
    }
    // Asks by name and without an order, so the name should occur once in the category. The unit
    // is the present one: after a move the same name gives another key.
    PersonKey key(const QString& name, const QString& category = "A001") {
        const ado::Recordset row =
            cn.Execute("select B0110,A0100 from A001" + category + " where A0101=?", {name});
        return {row.text("B0110"), row.text("A0100")};
    }
    testing::UserFolder home;
    testing::Installation installation;
    ado::Connection cn;
    std::unique_ptr<frmTransfer> window;
    desktop::Messages messages;
};

TEST_F(Transfer, PersonsAndDepartmentsGoToNewPlacesByKeyboard) {
    const QStringList office = here("E0122='010101'"), others = here("E0122='010103'");
    const QString post = "B0110='0101' and E0122='010102' and M9021='01010201'";
    // Others may hold this post already, so the end is compared with this count and not with a
    // fixed one.
    const qsizetype before = here(post).size();
    // The test needs a second person in the office, to whom the selection can step on.
    ASSERT_GT(office.size(), 1);
    QWidget keyboard;
    QTest::keyClick(&keyboard, Qt::Key_M, Qt::ControlModifier);  // Ctrl is still held
    open(Use::Places, "A001", "", {key(office[0])});
    PersonTree &from = tree("TreeView2"), &to = tree("TreeView1");
    EXPECT_EQ(from.currentIndex().data().toString(), office[0]);
    // With Ctrl held, a Qt view with extended selection can move the current row without selecting
    // it. Both are compared, so that the person who was handed over is really selected.
    EXPECT_EQ(from.selectionModel()->selectedIndexes(), QModelIndexList{from.currentIndex()});
    // A key without modifier ends the held Ctrl, which would otherwise reach into the steps below.
    QTest::keyClick(&keyboard, Qt::Key_M);

    // A unit with departments takes nobody, and the window says so.
    ASSERT_TRUE(to.Locate("0102"));
    EXPECT_FALSE(window->findChild<QPushButton*>("cmdTake")->isEnabled());
    EXPECT_EQ(window->findChild<QLabel*>("labelCount")->text(), "请选择单位下面的部门或岗位！");
    ASSERT_TRUE(to.Locate("010202"));
    press(from, Qt::Key_Return);
    EXPECT_EQ(placed("010202"), QStringList(office[0]));
    EXPECT_EQ(from.currentIndex().data().toString(), office[1]);  // the next one
    EXPECT_EQ(to.currentIndex().data().toString(), office[0]);

    // The current row on the right is now the person just placed, so the next target has to be
    // located again. On the left a whole department is current this time, and Enter takes everyone
    // in it.
    ASSERT_TRUE(from.Locate("010103"));
    ASSERT_TRUE(to.Locate("01010201"));
    press(from, Qt::Key_Return);
    EXPECT_EQ(placed("01010201").size(), others.size());
    // Esc doesn't throw the work away.
    messages.answer({Answer::No});
    window->reject();
    EXPECT_TRUE(window->isVisible());
    EXPECT_TRUE(messages.shown().back().loses);
    // Without this the text compared below would stand behind the question about closing.
    messages.clear();
    // One of them stays after all.
    press(to, Qt::Key_Delete);
    EXPECT_EQ(messages.texts(), QStringList("不对 " + others.last() + " 进行变动？"));
    testing::picture(*window, "frmTransfer");

    messages.clear();
    click("cmdOK");
    // Nothing was scripted for this question, and the transfer goes through. ASSERT stops here if
    // a message is lacking, because the next lines read both by position.
    ASSERT_EQ(messages.shown().size(), 2u);
    EXPECT_EQ(messages.shown()[0].names[0], office[0] + "（市人事局 办公室） → 市第一中学 语文组");
    EXPECT_EQ(messages.texts()[1], "转换完毕！");
    EXPECT_TRUE(window->m_ok);
    EXPECT_FALSE(window->isVisible());
    // He went to a department and not to a post, so his post is empty afterwards.
    EXPECT_EQ(here("B0110='0102' and E0122='010202' and M9021=''"), QStringList(office[0]));
    // All of the others were placed and one was taken back: with 3 persons before and 4 others, 3
    // + 4 - 1 = 6 hold the post.
    EXPECT_EQ(here(post).size(), before + others.size() - 1);
    EXPECT_EQ(here("E0122='010103'"), QStringList(others.last()));
}

// More than one portion: a stop between two of them.
TEST_F(Transfer, AStopWhileManyAreChosenLeavesNobodyChosen) {
    // Three copies of the table are crossed to get enough rows, and their codes joined give the
    // new ones. The sample needs at least 28 persons in this category: 28 × 28 × 28 = 21952, while
    // 27 would give only 19683.
    cn.Execute(
        "insert into A001A001(B0110,A0100,A0101,ID) select top 20000 '0101','Z'+a.A0100+b.A0100+c.A0100,"
        "'多',a.ID from A001A001 a,A001A001 b,A001A001 c");
    Chosen chosen(cn);
    {
        // The stop belongs to this turn. The block ends it, so that the second add() below isn't
        // stopped as well.
        const ado::Turn turn;
        // Plays the user from a second thread, since add() keeps this one busy. It waits until
        // half is done, so that some persons have been chosen when the stop comes.
        std::thread user([] {
            while (ado::Turn::done() < 0.5) std::this_thread::yield();
            ado::Turn::stop();
        });
        EXPECT_THROW(chosen.add("A001", "A0101='多'"), std::exception);
        // A std::thread that is destroyed before join() ends the program. EXPECT_THROW doesn't
        // leave the test on failure, so this line is reached either way.
        user.join();
    }
    // What was chosen before the stop is gone too. The same object then takes all 20000, with
    // nothing left over from the first attempt.
    EXPECT_EQ(chosen.count(), 0);
    EXPECT_EQ(chosen.add("A001", "A0101='多'"), 20000);
    EXPECT_EQ(chosen.count(), 20000);
}

// WANG keeps the school alone.
TEST_F(Transfer, RightsHoldOnBothSides) {
    // open() always uses the user of the connection, so the window is made here directly. It
    // needn't be shown, as no key is pressed.
    window = std::make_unique<frmTransfer>(viewer("WANG", "A002"), TransferSettings{});
    window->load();
    PersonTree &from = tree("TreeView2"), &to = tree("TreeView1");
    EXPECT_FALSE(from.Locate("0103"));
    // Asks the same question as a drag over the node. An empty optional means that persons may be
    // dropped there.
    const auto refusal = [&](const char* code) {
        return from.dragging->refusal(&from, &to, to.nodes().find(code));
    };
    EXPECT_EQ(refusal("01").value_or(""), "您对此单位/部门无权限！");
    EXPECT_TRUE(refusal("010101"));
    EXPECT_FALSE(refusal("010202"));

    // Of a unit's departments he may see none: persons don't lose theirs there.
    cn.Execute("update SM_User_Privileges set D_Priv=',0102,',D_Priv4=',0102,' where UserName='WANG'");
    // The tree treats privilege '0' as not allowed and leaves out such nodes when nothing allowed
    // lies below them. So 0102 stands there without departments.
    cn.Execute("update sr_department set privilege='0' where pptr='0102'");
    // This destroys the first window. The references from and to, and with them the lambda above,
    // must not be used any more.
    window = std::make_unique<frmTransfer>(viewer("WANG", "A002"), TransferSettings{});
    window->load();
    PersonTree& target = tree("TreeView1");
    EXPECT_FALSE(target.nodes().find("010202").isValid());
    // The departments exist but aren't visible to him. The unit is refused all the same, so the
    // answer can't rest on the nodes of the tree alone.
    EXPECT_EQ(target.dragging->refusal(&tree("TreeView2"), &target, target.nodes().find("0102")).value_or(""),
              "请选择单位下面的部门或岗位！");
}

// Enter takes one after the other; the last one's department doesn't follow with all that are left.
TEST_F(Transfer, TheLastOfADepartmentLeavesTheOneBeforeSelected) {
    const QStringList office = here("E0122='010101'");
    open(Use::Category, "A001", "", {key(office.last())});
    // There is nobody after the last one, so the selection has to step back to the one before. If
    // the department became current instead, the second Enter would take everyone left in it.
    for (int i = 0; i < 2; ++i) press(tree("TreeView2"), Qt::Key_Return);
    EXPECT_EQ(names(list("listdes")), QStringList({office.last(), office[office.size() - 2]}));
}

TEST_F(Transfer, WhoCannotMoveStaysInTheWindowWithTheReason) {
    const QStringList office = here("E0122='010101'");
    open(Use::Places, "A001", "", {key(office[0]), key(office[1])});
    EXPECT_EQ(names(list("List1")), office.mid(0, 2));
    ASSERT_TRUE(tree("TreeView1").Locate("010202"));
    click("cmdTake");
    // Another row with his code appears in the new unit only after he was placed, so the clash
    // comes up during the transfer itself.
    cn.Execute("insert into A001A001(B0110,A0100,ID) values('0102',?,1)", {key(office[0]).person});
    click("cmdOK");
    EXPECT_EQ(messages.texts().last(), "1人已经变动，1人没有变动。");
    EXPECT_EQ(messages.shown().back().names[0], office[0] + "没有变动：目的单位中已有相同编码的人员！");
    EXPECT_TRUE(window->isVisible());
    // Who was moved has left the window, and who failed still stands in his new place.
    EXPECT_EQ(placed("010202"), QStringList(office[0]));
}

// Open businesses go along; only some programs offer to file them first.
TEST_F(Transfer, FilingBeforeAMoveIsOffered) {
    const PersonKey person = key(here("E0122='010101'")[0]);
    cn.Execute("insert into GZ_A055A001(B0110,A0100,ID,Status,Status2) values(?,?,900,'1','9,x,##1')",
               {person.unit, person.person});
    // Moves the person to a department and tells whether filing was offered: 1 if the second
    // message is about it, else 0. The answers are used in order, Ok for the transfer and Cancel
    // for the offer.
    const auto questions = [&](const char* to, bool offersFiling) {
        messages.clear();
        messages.answer({Answer::Ok, Answer::Cancel});
        window = std::make_unique<frmTransfer>(
            viewer(cn.login().user, "A001"),
            TransferSettings{.persons = {key(here("A0100='" + person.person + "'")[0])},
                             .offersFiling = offersFiling});
        window->load();
        window->show();
        EXPECT_TRUE(tree("TreeView1").Locate(to));
        click("cmdTake");
        click("cmdOK");
        const bool isAsked = messages.texts().size() > 1 && messages.texts()[1].contains("入库");
        if (isAsked) EXPECT_EQ(messages.shown()[1].names, here("A0100='" + person.person + "'"));
        return int(isAsked);
    };
    EXPECT_EQ(questions("010202", false), 0);
    EXPECT_EQ(questions("010203", true), 1);
    // The open row went with him to the new unit in the first call, where nothing was asked.
    EXPECT_EQ(cn.value("select B0110 from GZ_A055A001 where ID=900").toString(), "0102");
}

TEST_F(Transfer, AnotherCategoryTellsWhatStays) {
    const QStringList office = here("E0122='010101'");
    open(Use::Category);
    // No target category is chosen yet. This click gives the first of the four messages compared
    // below.
    click("cmdOK");
    ASSERT_TRUE(tree("TreeView2").Locate("010101"));
    // With this box the department's persons stand in a list, from which single ones can be taken.
    window->findChild<QCheckBox*>("ChkMany")->click();
    EXPECT_EQ(names(list("List1")), office);
    list("List1").setCurrentRow(1);
    press(list("List1"), Qt::Key_Return);
    EXPECT_EQ(names(list("listdes")), QStringList(office[1]));
    auto* category = window->findChild<QComboBox*>("Combo2");
    category->setCurrentIndex(category->findData("A002"));
    // The row is added after he was taken but before the confirmation, so the window has to look
    // for open wages when it confirms. The date 2026-01-01 comes back in the message as 2026年1月.
    cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,A5545) values(?,?,900,'1','9,x,##1','2026-01-01')",
        {key(office[1]).unit, key(office[1]).person});
    click("cmdOK");
    EXPECT_EQ(
        messages.texts(),
        QStringList(
            {"请选择调转的目的类别！",
             "是否确认进行这个转换操作？\n以下人员转为“事业单位工作人员”，删除原类别“机关公务员”中的记录。\n"
             "“事业单位工作人员”没有以下指标集，或者缺少其中一些指标。这些内容将为他们保存，转回“机关公务员”时恢复"
             "：\n基本情况（1条）、职务（4条）、工资（13条）。",
             "以下人员有未入库的工资业务，不能带到其他类别：\nx（2026年1月）：1 人\n按“确定”将这些业务入库；按“放弃业务”则删除这些业务，"
             "不再保留。",
             "转换完毕！"}));
    EXPECT_EQ(messages.shown()[2].names, QStringList(office[1]));
    EXPECT_EQ(here("E0122='010101'", "A002"), QStringList(office[1]));
    EXPECT_EQ(here("E0122='010101'").size(), office.size() - 1);
}

// One date for all; somebody's own one is kept.
TEST_F(Transfer, WhoRetiresGetsHisDate) {
    const QStringList office = here("E0122='010101'").mid(0, 2);
    open(Use::Category);
    ASSERT_TRUE(tree("TreeView2").Locate("010101"));
    window->findChild<QCheckBox*>("ChkMany")->click();
    // Whoever is taken leaves the list, so row 0 is the first person in the first round and the
    // second one in the next.
    for (int i = 0; i < 2; ++i) {
        list("List1").setCurrentRow(0);
        press(list("List1"), Qt::Key_Return);
    }
    auto* category = window->findChild<QComboBox*>("Combo2");
    category->setCurrentIndex(category->findData("A003"));
    // Set up before the click on cmdOK further down, since the dialog opens within that click and
    // has to be served from there.
    testing::onDialog("dlgRetirement", [&](QWidget& dialog) {
        auto& persons = *dialog.findChild<QTreeWidget*>("persons");
        ASSERT_EQ(persons.topLevelItemCount(), 2);
        // Column 1 holds a person's own date. This one is written with dots and must outlast the
        // common date that is set below.
        persons.topLevelItem(1)->setText(1, "2026.9.30");
        EXPECT_TRUE(dialog.findChild<QLineEdit*>("date")->hasSelectedText());
        persons.setCurrentItem(persons.topLevelItem(0));
        // Enter in the list must open the editor and not press the dialog's default button, so the
        // dialog has to be still visible.
        QTest::keyClick(&persons, Qt::Key_Return);  // opens his date
        ASSERT_TRUE(dialog.isVisible());
        dialog.findChild<QLineEdit*>("date")->setFocus();
        dialog.findChild<QLineEdit*>("date")->setText("某日");
        const auto ok = [&] { dialog.findChild<QDialogButtonBox*>()->buttons()[0]->click(); };
        ok();
        EXPECT_TRUE(messages.texts().last().startsWith(office[0])) << messages.texts().last().toStdString();
        // A valid date, but so far ahead that a mistyped year is likely. It is refused like the
        // text that is no date, and the dialog stays open.
        dialog.findChild<QLineEdit*>("date")->setText("2062-7-1");
        ok();
        EXPECT_EQ(messages.texts().last(),
                  persons.topLevelItem(0)->text(0) + "的离退休时间在一年以后，请检查年份。");
        dialog.findChild<QLineEdit*>("date")->setText("2026-7-1");
        testing::picture(dialog, "dlgRetirement");
        ok();
    });
    // His present wage now begins on 2026-08-01, after he retires on 2026-07-01. The confirmation
    // has to point this out.
    cn.Execute("update A058A001 set E5845='2026-08-01' where left(Status,1)='1' and B0110=? and A0100=?",
               {key(office[0]).unit, key(office[0]).person});
    click("cmdOK");
    EXPECT_TRUE(messages.texts().join("").contains("\n\n以下人员的现工资从离退休以后才开始，请先核对：" +
                                                   office[0] + "（2026年8月起）。"))
        << messages.texts().first().toStdString();
    EXPECT_TRUE(std::ranges::any_of(messages.shown(), [](const desktop::Message& message) {
        return message.loses && message.text.contains("的现工资从离退休以后才开始");
    }));
    QStringList dates;
    for (const ado::Row row : cn.Execute("select A0101,G0124 from A001A003 where A0101 in ('" +
                                         office.join("','") + "') order by G0124"))
        dates << row.text(0) + row.date(1).toString(" yyyy-MM-dd");
    // Only the first one got the common date. The second keeps 2026-09-30, which was entered in
    // his own row.
    EXPECT_EQ(dates, QStringList({office[0] + " 2026-07-01", office[1] + " 2026-09-30"}));
}

TEST_F(Transfer, ARevokedUnitIsEmptiedCategoryByCategory) {
    // Puts one person of the first category into the department, so that more than one category
    // has somebody to move out.
    cn.Execute("update A001A001 set B0110='0102',E0122='010204' where A0101=?", {here("E0122='010101'")[0]});
    open(Use::Revoke, "", "010204");
    auto* category = window->findChild<QComboBox*>("Combo1");
    EXPECT_EQ(category->currentData().toString(), "A001");
    PersonTree &from = tree("TreeView2"), &to = tree("TreeView1");
    EXPECT_EQ(from.SelectedCode(), "010204");
    EXPECT_FALSE(from.Locate("010203"));  // others aren't concerned
    click("cmdTake");                     // not back into the department itself
    EXPECT_EQ(placed("010204"), QStringList());
    ASSERT_TRUE(to.Locate("010203"));
    click("cmdTake");
    EXPECT_EQ(placed("010203").size(), 1);

    // Another category drops what wasn't confirmed, but asks before.
    messages.answer({Answer::No});
    category->setCurrentIndex(category->findData("A002"));
    // setCurrentIndex() alone doesn't emit activated(), which Qt sends only for a choice by the
    // user. The signal is sent by hand to stand for one.
    emit category->activated(category->currentIndex());
    EXPECT_EQ(category->currentData().toString(), "A001");
    messages.clear();
    click("cmdOK");
    EXPECT_TRUE(messages.texts().last().startsWith(
        "1人已经变动。\n在以下类别中有尚未处理的人员：\n事业单位工作人员"));
    // As nobody of the first category is left in the department, the window goes on to the next
    // one by itself.
    EXPECT_EQ(category->currentData().toString(), "A002");
    // The window closes when the department is empty. The count only keeps the test from running
    // on forever if it doesn't.
    for (int left = 3; left > 0 && window->isVisible(); --left) {
        ASSERT_TRUE(to.Locate("010203"));
        click("cmdTake");
        click("cmdOK");
    }
    EXPECT_EQ(messages.texts().last(), "转换成功！");
    EXPECT_TRUE(window->m_ok);
    EXPECT_EQ(here("E0122='010204'", "A002"), QStringList());
}

TEST_F(Transfer, SelectionIsForTheCallerAndOnlyWhenConfirmed) {
    const QStringList office = here("E0122='010101'");
    for (const char* button : {"cmdCancel", "cmdOK"}) {
        open(Use::Selection);
        ASSERT_TRUE(tree("TreeView2").Locate("010101"));
        click("cmdTake");
        click(button);
        EXPECT_EQ(window->selection.size(), button == QString("cmdOK") ? office.size() : 0);
    }
    // Neither button asks anything here. Even Cancel with persons chosen closes without the
    // question that the other uses put.
    EXPECT_EQ(messages.texts(), QStringList());
    open(Use::Selection);
    ASSERT_TRUE(tree("TreeView2").Locate("0103"));  // nobody of this category
    click("cmdTake");
    click("cmdOK");
    EXPECT_EQ(messages.texts(), QStringList({"所选的机构中没有可以选入的人员。", "请选择人员！"}));
}

TEST_F(Transfer, DraggingEndsOnDepartmentsAndLists) {
    const QStringList office = here("E0122='010101'");
    open(Use::Places);
    PersonTree &from = tree("TreeView2"), &to = tree("TreeView1");
    Dragging& dragging = *from.dragging;
    const auto at = [&](const char* code) { return to.nodes().find(code); };
    EXPECT_EQ(dragging.refusal(&from, &to, at("0102")).value(), "请选择单位下面的部门或岗位！");
    // A unit without departments takes persons itself, unlike 0102 above.
    EXPECT_FALSE(dragging.refusal(&from, &to, at("0103")));  // has no departments
    EXPECT_TRUE(dragging.refusal(&from, &from, {}));
    EXPECT_TRUE(dragging.refusal(&from, &list("List1"), {}));

    ASSERT_TRUE(from.Locate("010101"));
    // begin() comes before Locate(), as in a real drag: what is selected then is taken along, and
    // the current node at the time of drop() is the target.
    dragging.begin(&from);
    ASSERT_TRUE(to.Locate("010202"));
    dragging.drop(&from, &to);
    EXPECT_EQ(placed("010202"), office);
    // On to another department, then back.
    dragging.begin(&to);
    ASSERT_TRUE(to.Locate("010203"));
    dragging.drop(&to, &to);
    EXPECT_EQ(placed("010203"), QStringList(office.last()));
    dragging.begin(&to);
    // Dropping on the left tree takes him out of the transfer; he doesn't return to 010202, where
    // he stood before.
    dragging.drop(&to, &from);
    EXPECT_EQ(placed("010203"), QStringList());
    EXPECT_EQ(placed("010202").size(), office.size() - 1);
}

}  // namespace
