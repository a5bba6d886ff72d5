/*
 * Checks the dialog that takes saved wage businesses back out of the buffers GZ_A055A001 and
 * GZ_CAL_A055A001. The fixture fills both tables through plain SQL, then a test builds a
 * BusinessUndo over the same connection and hands it to the dialog. Widgets are found by object
 * name and driven as a user would, and the outcome is read from the message texts and from the
 * tables. Checks in the tree have to be set before Command1 is clicked, because that click deletes
 * at once after the question.
 */
#include <gtest/gtest.h>

#include <QAbstractItemModelTester>
#include <QCheckBox>
#include <QPushButton>
#include <QTest>
#include <QTreeView>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "paydesk/frmchexiaoCheck.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using namespace paydesk;

namespace {

// Three businesses of one person and one of another wait in the buffers.
struct UndoTest : testing::Test {
    UndoTest() {
        common::registerProcedures();
        installation.open(cn);
        for (const char* buffer : {"GZ_A055A001", "GZ_CAL_A055A001"}) {
            const QString into =
                "insert into " + QString(buffer) + "(B0110,A0100,ID,Status,Status2) select B0110,A0100,";
            const QString from =
                " from A001A001 where isnull(E0122,'')<>'' and B0110+A0100=(select min(B0110+A0100) from "
                "A001A001 where isnull(E0122,'')<>'')";
            // A leading 1 in Status marks the record in force. The first person has it on ID 300
            // alone, so taking back 300 and 200 must hand it down to 100.
            cn.Execute(into + "100,'0000000000','1,1、晋升,##a'" + from);
            cn.Execute(into + "200,'0000000000','2,2、职务,变动,##b'" + from);
            cn.Execute(into + "300,'1000000000','3,3、调整,##c'" + from);
            // QString::replace changes the string in place, so it works on a copy and leaves from
            // as it was.
            cn.Execute(into + "100,'1000000000','1,1、晋升,##a'" + QString(from).replace("min(", "max("));
        }
    }
    // Declared before cn, so the connection closes before the installation it was opened on goes
    // away.
    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(UndoTest, TheNewestBusinessesGoFirst) {
    const common::CodeBook codes(cn);
    frmchexiaoCheck dialog(business::BusinessUndo(cn, "A001", "1=1"), codes);
    auto& tree = *dialog.findChild<QTreeView*>("TW");
    QAbstractItemModel& rows = *tree.model();
    const QAbstractItemModelTester rules(&rows);
    // The name holds a comma although Status2 is itself divided by commas, so a careless split
    // would find nothing here. Asking for up to two hits lets the next line prove there is just
    // one.
    const QModelIndexList found = rows.match(rows.index(0, 0), Qt::DisplayRole, "2、职务,变动", 2,
                                             Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_EQ(found.size(), 1);
    const QModelIndex person = found[0].parent(), department = person.parent();
    tree.expandAll();
    const auto check = [&](const QModelIndex& row, Qt::CheckState state) {
        rows.setData(row, state, Qt::CheckStateRole);
    };
    const auto checks = [&] {
        QString text;
        for (int i = 0; i < rows.rowCount(person); ++i)
            text += rows.index(i, 0, person).data(Qt::CheckStateRole).toInt() ? "x" : "-";
        return text;
    };
    check(department, Qt::Checked);
    EXPECT_EQ(checks(), "xxx");
    // Businesses are undone from the newest back. Keeping the second one keeps the first too,
    // hence --x, and checking the second again later brings in the third, hence -xx.
    check(found[0], Qt::Unchecked);
    EXPECT_EQ(checks(), "--x");
    EXPECT_EQ(department.data(Qt::CheckStateRole), Qt::PartiallyChecked);
    auto* everybody = dialog.findChild<QCheckBox*>("Check1");
    everybody->setChecked(true);
    EXPECT_EQ(checks(), "xxx");
    check(department, Qt::Unchecked);
    check(rows.index(2, 0, person), Qt::Checked);
    // Clearing the box clears a choice made by hand in the tree as well.
    everybody->setChecked(false);
    EXPECT_EQ(checks(), "---");
    check(found[0], Qt::Checked);
    EXPECT_EQ(checks(), "-xx");
    testing::picture(dialog, "frmchexiaoCheck");

    desktop::Messages messages;
    dialog.findChild<QPushButton*>("Command1")->click();
    // Both businesses belong to one person, so each is listed with 1 and the total is 1, not 2.
    EXPECT_EQ(messages.texts(), QStringList({"即将删除选定人员的业务数据，是否继续？\n\n"
                                             "2、职务,变动：1 人\n3、调整：1 人",
                                             "成功完成！已删除 1 人的业务数据。"}));
    // The first person's ID 100 began with 0 and now carries the mark, beside the other person's
    // ID 100, which had it from the start.
    for (const char* buffer : {"GZ_A055A001", "GZ_CAL_A055A001"})
        EXPECT_EQ(cn.value("select count(*) from " + QString(buffer) + " where ID=100 and left(Status,1)='1'")
                      .toInt(),
                  2);
    EXPECT_EQ(cn.value("select count(*) from GZ_A055A001").toInt(), 2);
}

// One of them belongs to the unit itself, beside its departments.
TEST_F(UndoTest, EverybodyIsChosenAndEnterConfirms) {
    const QString who =
        " from A001A001 where B0110+A0100=(select max(B0110+A0100) from A001A001 where B0110=(select "
        "min(B0110) from GZ_A055A001))";
    cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2) select B0110,A0100,400,'1000000000',"
        "'3,3、调整,##d'" +
        who);
    // The condition of the insert serves again. The new row has the same unit, so min(B0110) is
    // unchanged and the same person is found.
    cn.Execute("update A001A001 set E0122=null" + who.mid(who.indexOf(" where")));
    const common::CodeBook codes(cn);
    frmchexiaoCheck dialog(business::BusinessUndo(cn, "A001", "1=1"), codes);
    dialog.show();
    testing::activate(dialog);
    dialog.findChild<QCheckBox*>("Check1")->setChecked(true);
    auto* confirm = dialog.findChild<QPushButton*>("Command1");
    confirm->setFocus();
    testing::picture(dialog, "frmchexiaoCheck-all");
    desktop::Messages messages;
    QTest::keyClick(confirm, Qt::Key_Return);
    EXPECT_EQ(messages.texts().last(), "成功完成！已删除 3 人的业务数据。");
    EXPECT_EQ(cn.value("select count(*) from GZ_A055A001").toInt(), 0);
}

}  // namespace
