/*
 * Drives the department window as a user would, through its actions, keys and dialogs, and checks
 * the outcome in the views, in the messages shown and in the database behind them. The first test
 * needs no window: it compares the enabled commands with a table. The others share a fixture that
 * opens a session on a test installation and shows frmOrgan. What a dialog is to do, and how a
 * message is to be answered, is set up before the trigger or key press that leads to it, because
 * both are handled while that call is still running. Many tests build on the codes left by their
 * own earlier steps, so the steps can't be reordered.
 */
#include <gtest/gtest.h>

#include <QAbstractItemModelTester>
#include <QAction>
#include <QComboBox>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include "dept/CodeExchange.h"
#include "dept/Commands.h"
#include "dept/OrganView.h"
#include "dept/frmOrgan.h"
#include "desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Pulse.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using namespace dept;

namespace {

TEST(Commands, FollowKindAndRights) {
    const auto enabled = [](Selection selection, const QString& missing = {}) {
        // The predicate grants each right but the missing one, so a row shows what the loss of a
        // single right takes away.
        QStringList out =
            enabledCommands(selection, [&](const QString& right) { return right != missing; }).values();
        // Strips the prefix of the action names, so that mnuCreateDept stands in the table as
        // CreateDept.
        out.replaceInStrings("mnu", "", Qt::CaseInsensitive);
        // Sorting gives the names one fixed order, so the expected text can be compared as a
        // whole; new names in the table must be put in alphabetical order too.
        out.sort(Qt::CaseInsensitive);
        return out.join(' ').toStdString();
    };
    // Rows are meant to be read against each other. For the root, the second row turns two flags
    // off and loses DepartmentOut and SendCode; the third has these two but, without
    // FUNC_DEPT_RECV, not CreateUnit, DepartmentIn and ReceiveCode. ModifyLength appears just
    // where the last flag is true. The final row differs from the full Unit row in its first flag
    // alone, and nothing stays enabled.
    const struct {
        Selection selection;
        const char *missing, *enabled;
    } cases[] = {
        {{Kind::Root, false, true, true, false},
         "",
         "CreateUnit DepartmentIn DepartmentOut ReceiveCode SendCode"},
        {{Kind::Root, false, false, false, false}, "", "CreateUnit DepartmentIn ReceiveCode"},
        {{Kind::Root, false, true, false, false}, "FUNC_DEPT_RECV", "DepartmentOut SendCode"},
        {{Kind::Unit, false, true, true, true},
         "",
         "CreateDept CreateUnit DepartmentIn DepartmentOut Down Modify ModifyLength Move OrganRevoke "
         "OrganUnit ReceiveCode SendCode Trans Up"},
        {{Kind::Department, false, true, true, false},
         "FUNC_DEPT_UNIT",
         "CreateDept CreateStation DepartmentIn DepartmentOut Down Modify Move OrganRevoke Trans Up"},
        {{Kind::Post, false, false, false, true},
         "",
         "DepartmentIn DepartmentOut Modify ModifyLength Move OrganRevoke"},
        {{Kind::Unit, true, true, true, true}, "", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(enabled(each.selection, each.missing), each.enabled);
}

// Holds what a window test needs and finds the widgets by object name, so renaming a widget or an
// action in the form breaks these tests. The window isn't made by the fixture itself: a test calls
// open() with the user it wants, after any change to the rights of that user.
class WindowTest : public testing::Test {
  protected:
    // Has to return void because ASSERT_EQ leaves the function with a plain return. The session
    // comes first, as the window is built on it.
    void open(const QString& user) {
        ASSERT_EQ(session.open(start::suiteProgram("dept"),
                               {{installation.server(), "Wage", user, installation.password()}}),
                  0);
        window = std::make_unique<frmOrgan>(session);
        // Attached before load(), so that the filling of the model is checked as well. A broken
        // model ends the run at once because of Fatal. The model is the parent and deletes the
        // tester with itself.
        new QAbstractItemModelTester(tree()->model(), QAbstractItemModelTester::FailureReportingMode::Fatal,
                                     tree()->model());
        window->load();
        window->show();
    }
    OrganView* tree() { return window->findChild<OrganView*>("tvTreeView"); }
    QTreeView* list() { return window->findChild<QTreeView*>("lvListView"); }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    // The current index may lie in another column, so the name is read from column 0 of the same
    // row. Without a current row the result is empty.
    QString current(QTreeView* view) { return view->currentIndex().siblingAtColumn(0).data().toString(); }
    // Gives the names a user sees in the list, in row order and separated by spaces. Rows hidden
    // in the view are left out, though the model still has them; with no visible row the text is
    // empty.
    QString listed() {
        QStringList out;
        const QModelIndex root = list()->rootIndex();
        for (int row = 0; row < list()->model()->rowCount(root); ++row)
            if (!list()->isRowHidden(row, root))
                out << list()->model()->index(row, 0, root).data().toString();
        return out.join(' ');
    }
    // Commands act on the view that has the focus, so tests call this before they trigger one for
    // a certain view. Focus arrives through the event loop, hence the wait.
    void workIn(QWidget* view) {
        window->activateWindow();
        view->setFocus();
        ASSERT_TRUE(testing::waitFor([&] { return view->hasFocus(); }));
    }
    // Returns the code with the greatest number of rows in A001A001. It asks the database and not
    // the window, so it proves that the persons' records followed a change of code.
    QString largest() {
        return session.MainCn.value("select top 1 B0110 from A001A001 group by B0110 order by count(*) desc")
            .toString();
    }
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    // Members are destroyed in reverse order, so the window goes before the session it was built
    // on. Keep it declared after session.
    std::unique_ptr<frmOrgan> window;
    desktop::Messages messages;
};

// Most of the persons belong to one unit, which goes through all that changes codes.
TEST_F(WindowTest, LivesWhileCodesOfALargeOfficeChange) {
    testing::Pulse pulse;
    pulse.measure("dept", [this] { open("SA"); });
    // The same persons are followed through the whole test: their code becomes 0120, then 010301,
    // 0103 and finally 01003. Each step starts from the code the one before has left.
    const QString unit = largest();
    ASSERT_TRUE(window->select(unit));
    testing::onDialog("Dialog", [&](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtUnitCode")->setText("0120");
        // Just the click is measured, not the opening of the dialog or the typing.
        pulse.measure("another code", [&] { dialog.findChild<QPushButton*>("cmdOK")->click(); });
    });
    action("mnuModify")->trigger();
    EXPECT_EQ(largest(), "0120");
    // Carries out a move or merge by keyboard: choose the source, start the operation, choose the
    // target, then confirm with Return in the tree. The source has to be selected before the
    // action, since the action takes up the current node.
    const auto drag = [&](const char* name, const char* operation, const QString& from, const QString& to) {
        ASSERT_TRUE(window->select(from));
        action(operation)->trigger();
        ASSERT_TRUE(window->select(to));
        workIn(tree());
        pulse.measure(name, [&] { QTest::keyClick(tree(), Qt::Key_Return); });
    };
    // Below 0103 the unit gets the parent's code plus a number of two digits, 01, which makes
    // 010301.
    drag("below another unit", "mnuTrans", "0120", "0103");
    EXPECT_EQ(largest(), "010301");
    // Merging gives no new code: the persons of 010301 take over the code of the target, 0103.
    drag("merged", "mnuOrganUnit", "010301", "0103");
    EXPECT_EQ(largest(), "0103");
    testing::onDialog("", [&](QWidget& dialog) {
        static_cast<QInputDialog&>(dialog).setIntValue(3);
        static_cast<QInputDialog&>(dialog).accept();
    });
    // The width applies to the level of the selected node. 0103 consists of 01 and 03; with three
    // digits the second part becomes 003, hence 01003.
    pulse.measure("longer codes", [this] { action("mnuModifyLength")->trigger(); });
    EXPECT_EQ(largest(), "01003");
}

TEST_F(WindowTest, LivesWhileEverybodyLeavesTheirUnit) {
    open("SA");
    const QString unit = largest();
    ASSERT_TRUE(window->select(unit));
    testing::Pulse pulse;
    testing::onDialog("frmTransfer", [&](QWidget& dialog) {
        const auto press = [&](const char* name, const char* button) {
            pulse.measure(name, [&] { dialog.findChild<QPushButton*>(button)->click(); });
        };
        // One round may not move everybody, so target, cmdTake and cmdOK are repeated until the
        // dialog has closed itself. The count limits this to five rounds if it never does.
        for (int categories = 5; categories > 0 && dialog.isVisible(); --categories) {
            dialog.findChild<tree::VQXAddTree*>("TreeView1")->Locate("0103");
            press("take them", "cmdTake");
            press("move them", "cmdOK");
        }
    });
    pulse.measure("revoke their unit", [this] { action("mnuOrganRevoke")->trigger(); });
    EXPECT_EQ(largest(), "0103");
    EXPECT_FALSE(session.organisation().structure().has(unit));
}

TEST_F(WindowTest, NodesAreMadeChangedAndRevoked) {
    open("SA");
    EXPECT_EQ(listed(), "示例市");
    ASSERT_TRUE(window->select("0103"));
    testing::onDialog("Dialog", [](QWidget& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "新建部门");
        // A new node shows just its own number within the parent: 01 below 0103 gives 010301. When
        // the node is modified later, the same field holds the full code.
        EXPECT_EQ(dialog.findChild<QLineEdit*>("txtUnitCode")->text(), "01");
        // This click is refused with a message and the dialog stays open, so the name can be
        // filled in and the second click creates the node.
        dialog.findChild<QPushButton*>("cmdOK")->click();  // without a name
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("田径队");
        testing::picture(dialog, "Dialog");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuCreateDept")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("机构名称不能为空！"));
    EXPECT_EQ(listed(), "田径队");
    // The name is already taken by 010301, which leads to a question. No creates nothing and
    // leaves the dialog open, which is why the handler presses cmdCancel after cmdOK.
    messages.answer({desktop::Answer::No});
    testing::onDialog("Dialog", [](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("田径队");
        for (const char* button : {"cmdOK", "cmdCancel"}) dialog.findChild<QPushButton*>(button)->click();
    });
    action("mnuCreateDept")->trigger();
    EXPECT_EQ(messages.shown().back().names, QStringList("010301 田径队"));
    EXPECT_EQ(listed(), "田径队");

    ASSERT_TRUE(window->select("010301"));
    testing::onDialog("Dialog", [this](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>("txtUnitCode")->text(), "010301");
        // What a colleague enters meanwhile stays.
        Node node = session.organisation().structure().node("010301");
        node.shortName = "田径";
        session.organisation().modify("010301", node);
        // The dialog was filled before the colleague's change to the short name. As the user
        // changes the name alone, saving must not write the old short name back.
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("游泳队");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuModify")->trigger();
    EXPECT_EQ(current(tree()), "游泳队");
    EXPECT_EQ(session.organisation().structure().node("010301").shortName, "田径");

    // And what both enter is asked about.
    messages.clear();
    // Both sides now change the same field. The first cmdOK is answered with No, so the
    // colleague's name stays and the dialog remains open; the second asks again, and Yes puts the
    // user's name in its place.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    testing::onDialog("Dialog", [this](QWidget& dialog) {
        Node node = session.organisation().structure().node("010301");
        node.name = "体操队";
        session.organisation().modify("010301", node);
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("跳水队");
        dialog.findChild<QPushButton*>("cmdOK")->click();
        EXPECT_EQ(session.organisation().structure().node("010301").name, "体操队");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuModify")->trigger();
    ASSERT_EQ(messages.shown().size(), 2);
    EXPECT_EQ(messages.shown()[0].names, QStringList("部门名称：体操队"));
    EXPECT_EQ(current(tree()), "跳水队");
    testing::picture(*window, "frmOrgan");

    messages.clear();
    // No keeps the department, so the same action can be triggered again and carried out with Yes.
    // Afterwards the parent is the current node and has no children left.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    for (int i = 0; i < 2; ++i) action("mnuOrganRevoke")->trigger();
    EXPECT_EQ(messages.texts().filter("您确实要撤消当前选中的机构吗？").size(), 2);
    EXPECT_EQ(current(tree()), "市体育运动学校");
    EXPECT_EQ(listed(), "");
}

TEST_F(WindowTest, PersonsLeaveBeforeTheirDepartmentIsRevoked) {
    open("SA");
    const auto here = [&](const QString& code) { return session.organisation().persons({code}); };
    // Both counts are taken before anything moves; their sum is what 010202 must hold in the end.
    const int persons = here("010203"), others = here("010202");
    ASSERT_GT(persons, 0);
    const auto press = [](const char* button) {
        // The name of the button is captured by value, since the handler runs after press() has
        // returned.
        return [button](QWidget& dialog) { dialog.findChild<QPushButton*>(button)->click(); };
    };
    ASSERT_TRUE(window->select("010203"));
    testing::onDialog("frmTransfer", press("cmdCancel"));
    action("mnuOrganRevoke")->trigger();
    // Cancelling the transfer ends the revocation before the user is asked to confirm it.
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_EQ(here("010203"), persons);

    // Some go elsewhere, the others along.
    action("mnuOrganUnit")->trigger();
    ASSERT_TRUE(window->select("010204"));
    workIn(tree());
    // Other leads to the transfer dialog, which is cancelled here, and No to the second question
    // gives up the merge. 010203 keeps its persons, as the steps below rely on.
    messages.answer({desktop::Answer::Other, desktop::Answer::No});
    testing::onDialog("frmTransfer", press("cmdCancel"));
    QTest::keyClick(tree(), Qt::Key_Return);
    EXPECT_EQ(messages.texts().size(), 2);

    messages.clear();
    ASSERT_TRUE(window->select("010203"));
    testing::onDialog("frmTransfer", [](QWidget& dialog) {
        for (int left = 5; left > 0 && dialog.isVisible(); --left) {
            dialog.findChild<tree::VQXAddTree*>("TreeView1")->Locate("010202");
            for (const char* button : {"cmdTake", "cmdOK"}) dialog.findChild<QPushButton*>(button)->click();
        }
    });
    action("mnuOrganRevoke")->trigger();
    EXPECT_TRUE(messages.texts().last().startsWith("您确实要撤消当前选中的机构吗？"));
    EXPECT_FALSE(session.organisation().structure().has("010203"));
    EXPECT_EQ(here("010202"), others + persons);
}

TEST_F(WindowTest, ListStaysWhereTheUserWorks) {
    open("SA");
    ASSERT_TRUE(window->select("0102"));
    workIn(list());
    // End and then Up select the last row but one, the third of the four names expected below.
    QTest::keyClick(list(), Qt::Key_End);
    QTest::keyClick(list(), Qt::Key_Up);
    testing::onDialog("Dialog", [](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("理科组");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    // The list has the focus, so the row chosen there is modified and not 0102, which is current
    // in the tree.
    action("mnuModify")->trigger();
    EXPECT_EQ(listed(), "校长办公室 语文组 理科组 总务处");
    EXPECT_EQ(current(list()), "理科组");

    // In the tree, what was open stays open.
    workIn(tree());
    ASSERT_TRUE(window->select("010102"));
    // Opened before its parent 0101 is modified, to show that the refresh of the tree keeps nodes
    // expanded.
    tree()->expand(tree()->currentIndex());
    ASSERT_TRUE(window->select("0101"));
    messages.answer({desktop::Answer::No});
    testing::onDialog("Dialog", [](QWidget& dialog) {
        auto* name = dialog.findChild<QLineEdit*>("txtUnitName");
        // Replacing the selection counts as an edit, while setText would clear the modified mark
        // and emit no textEdited. The question on closing depends on it, and so does the short
        // name, which is expected to follow although nobody fills it in.
        name->selectAll();
        name->insert("市人社局");
        // No to the question keeps the dialog open with its contents, so cmdOK can still save
        // them.
        dialog.close();  // asks
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuModify")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("录入的内容还没有保存。放弃它吗？"));
    EXPECT_EQ(session.organisation().structure().node("0101").shortName, "市人社局");
    ASSERT_TRUE(window->select("010102"));
    EXPECT_TRUE(tree()->isExpanded(tree()->currentIndex()));

    // The menu of a right click is that of the row, also on its arrow.
    const QPoint arrow = tree()->visualRect(tree()->currentIndex()).topLeft() + QPoint(-8, 8);
    // Another row is made current first, so the click has to bring the selection back to 工资福利科
    // itself. The point lies 8 pixels left of that row's rectangle, where a click could also fold
    // the node.
    ASSERT_TRUE(window->select("0101"));
    QTest::mouseClick(tree()->viewport(), Qt::RightButton, {}, arrow);
    EXPECT_EQ(current(tree()), "工资福利科");
    EXPECT_TRUE(tree()->isExpanded(tree()->currentIndex()));

    // A wrong width can be put right at once.
    ASSERT_TRUE(window->select("0102"));
    workIn(list());
    QTest::keyClick(list(), Qt::Key_End);
    for (QTreeView* view : {list(), static_cast<QTreeView*>(tree())}) {
        workIn(view);
        // Compared by name, because the change of width gives the node another code.
        const QString chosen = current(view);
        testing::onDialog("", [](QWidget& dialog) {
            static_cast<QInputDialog&>(dialog).setIntValue(4);
            static_cast<QInputDialog&>(dialog).accept();
        });
        action("mnuModifyLength")->trigger();
        EXPECT_EQ(current(view), chosen);
    }
    // Two changes add up here: from the list the children of 0102 got four digits, from the tree
    // 0102 itself did. The parts are 01, 0002 and 0004.
    EXPECT_TRUE(session.organisation().structure().has("0100020004"));
}

// A message from here would come again with the focus that it gives back.
TEST_F(WindowTest, APostThatSomebodyElseDeletedIsNoTrap) {
    open("LI");
    ASSERT_TRUE(window->select("0102"));
    workIn(list());
    const QString code = list()->currentIndex().siblingAtColumn(1).data().toString();
    ASSERT_FALSE(code.isEmpty());
    // Deleted past the session, so the window can't know of it until it looks again.
    installation.change("delete from sr_department where code='" + code + "'");
    workIn(tree());
    // Coming back to the list makes the window notice that the post is gone. It disables the
    // command without a message.
    workIn(list());
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_FALSE(action("mnuMove")->isEnabled());
    installation.change("drop table sr_department");
    workIn(tree());
    const int told = int(messages.texts().size());
    // This is the focus event a window gets when it becomes active again, for instance after a
    // message box closes. With the table gone, a message for each such event would never come to
    // an end, so the count must stay the same.
    QFocusEvent back(QEvent::FocusIn, Qt::ActiveWindowFocusReason);
    QApplication::sendEvent(tree(), &back);
    EXPECT_EQ(messages.texts().size(), told);
}

TEST_F(WindowTest, DamagedTableEndsTheStart) {
    open("SA");
    for (const char* table : {"sr_department", "sr_unittype"}) {
        session.MainCn.Execute(QString("drop table ") + table);
        // load() hands the error on to its caller and shows no message of its own.
        EXPECT_THROW(frmOrgan(session).load(), ado::Error) << table;
        EXPECT_EQ(messages.texts(), QStringList());
    }
}

TEST_F(WindowTest, NodesAreMovedWithTheKeyboard) {
    open("SA");
    ASSERT_TRUE(window->select("010102"));
    workIn(tree());
    const auto state = [&] { return window->findChild<QLabel*>("state")->text(); };
    EXPECT_EQ(state(), "工资福利科");
    action("mnuTrans")->trigger();
    EXPECT_TRUE(state().contains("按回车")) << qPrintable(state());
    QTest::keyClick(tree(), Qt::Key_Escape);
    EXPECT_EQ(window->operation(), DragOperation::None);

    action("mnuTrans")->trigger();
    ASSERT_TRUE(window->select("0101"));
    // 0101 is already the parent of 010102, so the transfer is refused. The reason appears in the
    // state label instead of a message, and the operation goes on until a valid target or Escape.
    QTest::keyClick(tree(), Qt::Key_Return);
    EXPECT_EQ(window->operation(), DragOperation::Transfer);  // refused, and the user can go on
    EXPECT_TRUE(state().endsWith("机构已经在此上级机构下面！")) << qPrintable(state());
    EXPECT_EQ(messages.texts(), QStringList());
    QTest::keyClick(tree(), Qt::Key_Down);
    ASSERT_TRUE(window->select("0102"));
    QTest::keyClick(tree(), Qt::Key_Return);
    // Counted after the move, when the department has its new code 010206; the question shown
    // before the move must have named the same number.
    const QString persons = QString::number(session.organisation().persons({"010206"}));
    EXPECT_EQ(messages.texts(),
              QStringList("您确实要将“市人事局 工资福利科”转到“市第一中学”下面吗？\n人员（" + persons +
                          "人）一起转入。"));
    EXPECT_TRUE(messages.shown()[0].loses);
    EXPECT_EQ(current(tree()), "工资福利科");
    EXPECT_EQ(listed(), "工资科科长 工资科科员");
    EXPECT_EQ(window->operation(), DragOperation::None);

    // A condition that can't follow is told, and the change waits for consent.
    session.MainCn.Execute("update SM_User_Privileges set CONDITION_PRIV=? where UserName in ('LI','WANG')",
                           {"left(#$%&.B0110,4)='0102'"});
    // No has to come first: it leaves 010206 in place, so the second round can repeat the merge
    // and carry it out. The first answer in each round is for the usual question, the second for
    // the conditions.
    for (const desktop::Answer answer : {desktop::Answer::No, desktop::Answer::Yes}) {
        messages.clear();
        messages.answer({desktop::Answer::Yes, answer});
        ASSERT_TRUE(window->select("010206"));
        action("mnuOrganUnit")->trigger();
        ASSERT_TRUE(window->select("010101"));
        QTest::keyClick(tree(), Qt::Key_Return);
        ASSERT_EQ(messages.shown().size(), 2u);
        // Both users are listed with their condition, shown without the prefix in front of B0110.
        EXPECT_EQ(messages.shown().back().names, QStringList({"用户“LI”的人员范围：left(B0110,4)='0102'",
                                                              "用户“WANG”的人员范围：left(B0110,4)='0102'"}));
        EXPECT_EQ(session.organisation().structure().has("010206"), answer == desktop::Answer::No);
    }
}

TEST_F(WindowTest, NodesOfOthersAreOpened) {
    open("SA");
    ASSERT_TRUE(window->select("0103"));
    Node node;
    node.code = "010301", node.name = "田径队", node.kind = Kind::Department, node.type = "C001";
    session.organisation().create("0103", node);
    // The node was created past the window. Leaving 0103 and returning to it makes the list show
    // the new child.
    ASSERT_TRUE(window->select("0102"));
    ASSERT_TRUE(window->select("0103"));
    EXPECT_EQ(listed(), "田径队");
    // Activates the row through column 1, to show that a row opens from a column other than the
    // name as well.
    emit list()->activated(list()->model()->index(0, 1, list()->rootIndex()));
    EXPECT_EQ(current(tree()), "田径队");
    EXPECT_EQ(listed(), "");
}

TEST_F(WindowTest, UserSeesOwnUnits) {
    // The rights are changed as SA before the window's user logs in. The connection is closed
    // again because open() makes its own as WANG.
    session.MainCn.Open({installation.server(), "Wage", "SA", installation.password()});
    session.MainCn.Execute(
        "update SM_User_Privileges set OperPriv=',FUNC_DEPT_MOD,FUNC_DEPT_MOVE,FUNC_DEPT_RECV,' where "
        "UserName='WANG'");
    session.MainCn.Close();
    open("WANG");
    EXPECT_TRUE(list()->findChild<QLabel*>("hint")->text().startsWith("您没有这里各机构的权限。"));
    ASSERT_TRUE(window->select("01"));
    EXPECT_EQ(listed(), "市第一中学");
    EXPECT_EQ(tree()->model()->rowCount(tree()->currentIndex()), 3);  // the others stand greyed in the tree
    // Having the right isn't enough: 01 isn't among this user's units, while 010203 below is, and
    // there the same command is enabled.
    EXPECT_FALSE(action("mnuModify")->isEnabled());
    ASSERT_TRUE(window->select("010203"));
    EXPECT_TRUE(action("mnuModify")->isEnabled());
    EXPECT_FALSE(action("mnuOrganRevoke")->isEnabled());
    action("mnuMove")->trigger();
    EXPECT_EQ(window->operation(), DragOperation::Move);
    // Moving the focus to the list gives up the operation begun in the tree.
    workIn(list());
    EXPECT_EQ(window->operation(), DragOperation::None);
    EXPECT_FALSE(action("mnuMove")->isEnabled());

    // Nor do codes arrive in other units.
    workIn(tree());
    const QString file = home.filePath("codes.mdb");
    const auto receive = [&] {
        ASSERT_TRUE(window->select("0102"));
        testing::onDialog("", [&](QWidget& dialog) {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(file);
            // The handler knows the dialog as a plain QWidget, so the slot is called by name.
            QMetaObject::invokeMethod(&dialog, "accept");
        });
        action("mnuReceiveCode")->trigger();
    };
    for (const auto& [unit, answer] :
         {std::pair{"0101", "您没有“市人事局”的权限！"}, {"0102", "5 个机构编码已经接收。"}}) {
        // The file is written anew in each round. Codes of 0101 are refused as another's unit,
        // those of 0102 are received. The last round leaves a file with 0102 under its present
        // name, which the next part uses as the older file.
        writeCodes(session.organisation().structure(), unit, file);
        receive();
        EXPECT_EQ(messages.texts().last(), answer);
    }

    // An older file doesn't take back a new name by itself.
    const auto name = [&] { return session.organisation().structure().node("0102").name; };
    session.MainCn.Execute("update sr_department set description='市实验中学' where code='0102'");
    // Cancel keeps the new name, so the second round meets the same difference again; Ok then
    // takes the name from the file.
    for (const auto& [answer, left] :
         {std::pair{desktop::Answer::Cancel, "市实验中学"}, {desktop::Answer::Ok, "市第一中学"}}) {
        messages.clear();
        messages.answer({answer});
        receive();
        // Shows the code, the present name and the name that would replace it.
        EXPECT_EQ(messages.shown()[0].names, QStringList("0102 市实验中学 → 市第一中学"));
        EXPECT_TRUE(messages.shown()[0].loses);
        EXPECT_EQ(name(), left);
    }
}

}  // namespace
