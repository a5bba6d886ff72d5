/*
 * Checks which commands a selection enables, then drives the real window against a test
 * installation. A window test opens the session as one user through the fixture, selects nodes by
 * code and triggers menu actions by name. Handlers for dialogs are set before the action that
 * raises them. Results are read back from the tree, the list, the messages and the current drag
 * operation.
 */
#include <gtest/gtest.h>

#include <QAction>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>

#include "dept/CodeExchange.h"
#include "dept/Commands.h"
#include "dept/frmOrgan.h"
#include "platform/desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using namespace dept;

namespace {

TEST(Commands, FollowKindAndRights) {
    const auto enabled = [](Selection selection, const QString& missing = {}) {
        QStringList out =
            enabledCommands(selection, [&](const QString& right) { return right != missing; }).values();
        // Names are shortened and sorted so that each case compares with one string, whatever
        // order values() yields.
        out.replaceInStrings("mnu", "");
        out.sort(Qt::CaseInsensitive);
        return out.join(' ').toStdString();
    };
    const struct {
        Selection selection;
        const char *missing, *enabled;
    } cases[] = {
        {{Kind::Root, false, true, true, false}, "", "CreateUnit ReceiveCode SendCode"},
        {{Kind::Root, false, false, false, false}, "", "CreateUnit ReceiveCode"},
        {{Kind::Root, false, true, false, false}, "FUNC_DEPT_RECV", "SendCode"},
        {{Kind::Unit, false, true, true, true},
         "",
         "CreateDept CreateUnit Down Modify ModifyLength Move OrganRevoke OrganUnit ReceiveCode SendCode "
         "Trans Up"},
        {{Kind::Department, false, true, true, false},
         "FUNC_DEPT_UNIT",
         "CreateDept CreateStation Down Modify Move OrganRevoke Trans Up"},
        {{Kind::Post, false, false, false, true}, "", "Modify ModifyLength Move OrganRevoke"},
        {{Kind::Unit, true, true, true, true}, "", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(enabled(each.selection, each.missing), each.enabled);
}

class WindowTest : public testing::Test {
  protected:
    void SetUp() override { qputenv("SUITE_HOME", home.path().toUtf8()); }
    void open(const QString& user) {
        ASSERT_EQ(session.open(start::suiteProgram("dept"),
                               {{installation.folder(), "Wage", user, installation.password()}}),
                  0);
        window = std::make_unique<frmOrgan>(session);
        window->load();
        window->show();
    }
    QTreeWidget* view(const char* name) { return window->findChild<QTreeWidget*>(name); }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    // Joins the first column of the top rows with blanks, so that one string checks both the
    // entries and their order.
    QString list() {
        QStringList out;
        for (int i = 0; i < view("lvListView")->topLevelItemCount(); ++i)
            out << view("lvListView")->topLevelItem(i)->text(0);
        return out.join(' ');
    }
    QTemporaryDir home;
    testing::Installation installation;
    Session session;
    // Declared after the session, which the window holds by reference, so that the window is
    // destroyed first.
    std::unique_ptr<frmOrgan> window;
    desktop::Messages messages;
};

TEST_F(WindowTest, NodesAreMadeChangedAndRevoked) {
    open("SA");
    EXPECT_EQ(list(), "示例市");
    ASSERT_TRUE(window->select("0103"));
    testing::onDialog("Dialog", [](QWidget& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "新建部门");
        EXPECT_EQ(dialog.findChild<QLineEdit*>("txtUnitCode")->text(), "1");
        // This click is refused with a message and leaves the dialog open, so the handler can go
        // on to fill in the fields and click again.
        dialog.findChild<QPushButton*>("cmdOK")->click();  // without a name
        dialog.findChild<QLineEdit*>("txtUnitCode")->setText("01");
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("田径队");
        testing::picture(dialog, "Dialog");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuCreateDept")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("机构名称不能为空！"));
    EXPECT_EQ(list(), "田径队");

    ASSERT_TRUE(window->select("010301"));
    testing::onDialog("Dialog", [](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>("txtUnitCode")->text(), "010301");
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("游泳队");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuModify")->trigger();
    EXPECT_EQ(view("tvTreeView")->currentItem()->text(0), "游泳队");
    testing::picture(*window, "frmOrgan");

    messages.clear();
    // One answer for each pass: No leaves the node in place, so the second trigger asks the same
    // question again, and Yes revokes it.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    for (int i = 0; i < 2; ++i) action("mnuOrganRevoke")->trigger();
    EXPECT_EQ(messages.texts(), QStringList(2, "您确实要撤消当前选中的机构吗？"));
    EXPECT_EQ(view("tvTreeView")->currentItem()->text(0), "市体育运动学校");
    EXPECT_EQ(list(), "");
}

TEST_F(WindowTest, ListStaysWhereTheUserWorks) {
    open("SA");
    ASSERT_TRUE(window->select("0102"));
    window->activateWindow();
    view("lvListView")->setFocus();
    // Focus arrives through events, so the test waits for it; the commands are to work on the
    // list's row because the list had the focus last.
    ASSERT_TRUE(testing::waitFor([&] { return view("lvListView")->hasFocus(); }));
    // Index 2 is the third row, the one renamed below. It must be current again after the change,
    // with the list still showing the children of 0102.
    view("lvListView")->setCurrentItem(view("lvListView")->topLevelItem(2));
    testing::onDialog("Dialog", [](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtUnitName")->setText("理科组");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuModify")->trigger();
    EXPECT_EQ(list(), "校长办公室 语文组 理科组 总务处");
    EXPECT_EQ(view("lvListView")->currentItem()->text(0), "理科组");
}

TEST_F(WindowTest, DraggedDepartmentIsFoundAtItsNewPlace) {
    open("SA");
    ASSERT_TRUE(window->select("010102"));
    action("mnuTrans")->trigger();
    auto* tree = static_cast<OrganView*>(view("tvTreeView"));
    const Structure structure = session.organisation().structure();
    // An empty text allows the drop. 010102 already stands under 0101, so that target is refused,
    // while 0102 accepts it.
    EXPECT_EQ(tree->refusal(structure.node("010102"), structure.node("0102")), "");
    EXPECT_NE(tree->refusal(structure.node("010102"), structure.node("0101")), "");
    tree->dropped(structure.node("010102"), structure.node("0102"));
    EXPECT_EQ(messages.texts(), QStringList("您确实要将“工资福利科”转到“市第一中学”下面吗？"));
    // The code follows the new parent: 010102 becomes 010206, its last two digits changing from 02
    // to 06.
    EXPECT_EQ(tree->current()->node.code, "010206");
    EXPECT_EQ(list(), "工资科科长 工资科科员");
    EXPECT_EQ(window->operation(), DragOperation::None);
}

TEST_F(WindowTest, UserSeesOwnUnits) {
    session.MainCn.Open({installation.folder(), "Wage", "SA", installation.password()});
    // Written as SA before WANG opens the window. Under these rights mnuModify is enabled on
    // 010203 below and mnuOrganRevoke is not.
    session.MainCn.Execute(
        "update SM_User_Privileges set OperPriv=',FUNC_DEPT_MOD,FUNC_DEPT_MOVE,FUNC_DEPT_RECV,' where "
        "UserName='WANG'");
    session.MainCn.Close();
    open("WANG");
    ASSERT_TRUE(window->select("01"));
    // The list shows just one unit under 01, while the tree keeps all three children.
    EXPECT_EQ(list(), "市第一中学");
    EXPECT_EQ(view("tvTreeView")->currentItem()->childCount(), 3);  // the others stand greyed in the tree
    EXPECT_FALSE(action("mnuModify")->isEnabled());
    ASSERT_TRUE(window->select("010203"));
    EXPECT_TRUE(action("mnuModify")->isEnabled());
    EXPECT_FALSE(action("mnuOrganRevoke")->isEnabled());
    action("mnuMove")->trigger();
    EXPECT_EQ(window->operation(), DragOperation::Move);
    window->activateWindow();
    // Focus on the list ends the drag operation that mnuMove began and disables that command.
    view("lvListView")->setFocus();
    ASSERT_TRUE(testing::waitFor([&] { return view("lvListView")->hasFocus(); }));
    EXPECT_EQ(window->operation(), DragOperation::None);
    EXPECT_FALSE(action("mnuMove")->isEnabled());

    // Nor do codes arrive in other units.
    const QString file = home.filePath("codes.mdb");
    // Both passes select 0102 and differ only in the unit whose codes the file holds: those of
    // 0101 are refused, those of 0102 are received.
    for (const auto& [unit, answer] :
         {std::pair{"0101", "您没有“市人事局”的权限！"}, {"0102", "机构编码已经接收。"}}) {
        writeCodes(session.organisation().structure(), unit, file);
        ASSERT_TRUE(window->select("0102"));
        testing::onDialog("", [&](QWidget& dialog) {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(file);
            // Called by name, since the handler sees the dialog as a plain QWidget.
            QMetaObject::invokeMethod(&dialog, "accept");
        });
        action("mnuReceiveCode")->trigger();
        EXPECT_EQ(messages.texts().last(), answer);
    }
}

}  // namespace
