/*
 * Drives the window of wage records, FrmCxtj, against a test database: browsing, editing, batch
 * changes, queries and rights. A test calls open() first, which logs the session in and builds the
 * window on it. Then it triggers actions and combo boxes by object name and compares the grid's
 * row count with a count taken straight from the tables. Modal dialogs are answered by handlers
 * that testing::onDialog registers before the action that opens them, and messages gathers what
 * the user would have been told or asked.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

#include "cards/Keyform.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "paydesk/FrmCxtj.h"
#include "paydesk/Session.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using namespace paydesk;

namespace {

// A main window with nothing behind it: the calls for status, panels and progress are dropped, and
// widget() gives the window itself.
struct Frame : QMainWindow, MainWindow {
    void SetStatusText(Panel, const QString&) override {}
    void setUnitPanel(QWidget*, const QString&) override {}
    void ShowProgress(int) override {}
    void showChild(QWidget*) override {}
    QWidget* widget() override { return this; }
};

struct WageRecords : testing::Test {
    // Returns void because ASSERT_EQ can't be used in a function that returns a value. Events are
    // processed once so that work queued by show() is done before the first check.
    void open(const QString& user) {
        ASSERT_EQ(session.open({installation.server(), "Wage", user, installation.password()}, "WageCalc"),
                  0);
        window = std::make_unique<FrmCxtj>(session, frame);
        window->resize(1180, 700);
        window->show();
        QApplication::processEvents();
    }
    grid::Rowpad& grid() { return *window->findChild<grid::Rowpad*>("Rowpad2"); }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    // setCurrentIndex doesn't emit activated, which Qt keeps for choices made by the user, so the
    // signal is sent by hand. The value is looked up in the items' data, not in their text.
    void choose(const char* box, const QString& value) {
        auto& list = *window->findChild<QComboBox*>(box);
        list.setCurrentIndex(list.findData(value));
        emit list.activated(list.currentIndex());
    }
    int count(const QString& from) {
        return session.StandardCn.value("select count(*) from " + from).toInt();
    }

    // Members are destroyed from the bottom up, so the window goes before the frame and the
    // session that it was built on, and those go before the installation.
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    Frame frame;
    std::unique_ptr<FrmCxtj> window;
    desktop::Messages messages;
};

TEST_F(WageRecords, AreBrowsedCountedAndMended) {
    open("SA");
    EXPECT_EQ(grid().RecordCount(), count("A001A001"));
    EXPECT_FALSE(action("Edit")->isEnabled());  // persons are changed in the personnel program
    choose("cmb_zj", "A055");
    EXPECT_EQ(grid().RecordCount(), count("A055A001"));
    choose("cmb_filter", "1");
    EXPECT_EQ(grid().RecordCount(), count("A055A001 where M5503='1'"));
    // Another set starts without the filter of the last one: all of A058A001 is counted again, not
    // a part of it.
    choose("cmb_zj", "A058");
    EXPECT_EQ(grid().RecordCount(), count("A058A001"));
    testing::picture(*window, "WageRecords");
    action("currec")->trigger();
    EXPECT_EQ(grid().RecordCount(), count("A058A001 where left(Status,1)='1'"));
    EXPECT_FALSE(action("Add")->isEnabled());
    action("Edit")->trigger();
    EXPECT_TRUE(action("Delete")->isEnabled());
    EXPECT_FALSE(action("mnuundo")->isEnabled());
    // Add writes its row to the table at once, so the count grows by one before anything is saved.
    // Hiding the window takes that row back without asking, which the empty list of messages
    // confirms.
    const int before = count("A058A001");
    action("Add")->trigger();
    EXPECT_EQ(grid().RecordCount(), count("A058A001 where left(Status,1)='1'"));
    EXPECT_EQ(count("A058A001"), before + 1);
    window->hide();  // for a business
    EXPECT_EQ(count("A058A001"), before);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(WageRecords, FollowAUnitThatGetsAnotherCode) {
    open("SA");
    auto& tree = *window->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate("0101"));
    // Locate is followed by the signal of a click, so that the window takes the unit as if the
    // user had chosen it.
    emit tree.NodeClick(tree.SelectedNode());
    // Only the first four characters change, so the departments below move along: 010102 becomes
    // 019002. The parent codes in pptr need the same change, or the branches would hang on a code
    // that is gone.
    installation.change("update sr_department set code='0190'+substring(code,5,20) where code like '0101%'");
    installation.change("update sr_department set pptr='0190'+substring(pptr,5,20) where pptr like '0101%'");
    for (const char* set : {"A001", "A058"})
        installation.change(QString("update %1A001 set B0110='0190' where B0110='0101'").arg(set));
    choose("cmb_zj", "A058");
    // The tree may catch up after choose() has returned, so the count is awaited instead of being
    // compared once.
    EXPECT_TRUE(testing::waitFor([&] { return grid().RecordCount() == count("A058A001"); }));
    EXPECT_EQ(tree.SelectedCode(), "0190");
    choose("cmb_zj", "A001");
    EXPECT_EQ(grid().RecordCount(), count("A001A001"));
    EXPECT_EQ(messages.texts(), QStringList());
}

// A command for all is for those rows that the officer sees.
TEST_F(WageRecords, OneValueOrOneRowIsGivenToAllShown) {
    open("SA");
    // Gives the filter something to leave out. The two assertions on rows make sure that it shows
    // some records but not all, otherwise a change to the whole table would pass unnoticed.
    session.StandardCn.Execute("update A055A001 set M5503='2' where ID=100");
    choose("cmb_zj", "A055");
    choose("cmb_filter", "1");
    action("Edit")->trigger();
    const int rows = grid().RecordCount();
    ASSERT_GT(rows, 0);
    ASSERT_LT(rows, count("A055A001"));
    testing::onDialog("DAfrmBatModify", [](QWidget& dialog) {
        auto& fields = *dialog.findChild<QComboBox*>("cboField");
        for (const char* mark : {"审核标志", "上报标志", "审批结果"})  // approvals write them
            EXPECT_EQ(fields.findText(mark), -1) << mark;
        fields.setCurrentIndex(fields.findText("审核意见"));
        // The quote checks that the typed value is escaped on its way into SQL. In the query below
        // it is doubled, so the stored text is 同意 and one quote.
        dialog.findChild<QLineEdit*>("ssCond")->setText("同意'");
        dialog.findChild<QCheckBox*>("ChkHis")->setChecked(true);
        dialog.findChild<QPushButton*>("cmdExec")->click();
    });
    action("plxg")->trigger();
    // As many records carry the text as were shown, so those hidden by the filter were left alone.
    EXPECT_EQ(count("A055A001 where M5502='同意'''"), rows);

    choose("cmb_zj", "A058");
    // Changing the set ends editing, so it has to be switched on anew before the batch command.
    EXPECT_FALSE(action("Edit")->isChecked());
    action("Edit")->trigger();
    auto& tree = *window->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree.Locate("010102"));
    emit tree.NodeClick(tree.SelectedNode());
    // Both numbers are taken before the run, because it adds to the table that they are compared
    // with.
    const int persons = count("A001A001 where E0122 like '010102%'"), former = count("A058A001");
    testing::onDialog("frmBatAdd", [](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QComboBox*>()->count(), 1);
        dialog.findChild<QPushButton*>("Next")->click();
    });
    testing::onDialog("frmbddViewWindow", [](QWidget& dialog) {
        dialog.findChild<cards::Keyform*>()->LetFieldValue("E5803", "123");
        testing::picture(dialog, "WageRecordForAll");
        dialog.findChild<QAction*>("save")->trigger();
        dialog.findChild<QAction*>("exit")->trigger();
    });
    // Makes the question of this command the first text. value(0) yields an empty string if none
    // came, where an index would be out of range.
    messages.clear();
    action("plzj")->trigger();
    EXPECT_EQ(messages.texts().value(0), QString("将为所显示的 %1 人各增加一条“工资”记录。").arg(persons));
    // The new record becomes the one in force for each person shown. The next check proves that
    // earlier records were kept, not overwritten.
    EXPECT_EQ(count("A058A001 where E5803=123 and left(Status,1)='1'"), persons);
    EXPECT_EQ(count("A058A001"), former + persons);
    EXPECT_EQ(grid().RecordCount(), count("A058A001 where B0110+A0100 in (select B0110+A0100 from A001A001 "
                                          "where E0122 like '010102%')"));
}

TEST_F(WageRecords, ARecordThatCameSinceIsLeftAlone) {
    open("SA");
    choose("cmb_zj", "A058");
    action("currec")->trigger();
    action("Edit")->trigger();
    const int rows = grid().RecordCount();
    // The handler runs while the dialog is open, after rows was counted, and so plays a second
    // user who adds a record in between.
    testing::onDialog("DAfrmBatModify", [&](QWidget& dialog) {
        const QString current =
            " where left(Status,1)='1' and A0100=(select A0100 from A001A001 where A0101='何俊')";
        // The copy gets the mark 'new' for a moment. The next update finds the old record by its
        // leading 1 and would take the copy too if it already had one. Only then does the copy
        // become the record in force.
        installation.change(
            "insert into A058A001(B0110,A0100,ID,Status,Status2,E5803) select B0110,A0100,ID+100,'new','',700 "
            "from A058A001" +
            current);
        installation.change("update A058A001 set Status='0000000000'" + current);
        installation.change("update A058A001 set Status='1000000000' where Status='new'");
        auto& fields = *dialog.findChild<QComboBox*>("cboField");
        fields.setCurrentIndex(fields.findText("职务工资"));
        dialog.findChild<QLineEdit*>("ssCond")->setText("1");
        dialog.findChild<QPushButton*>("cmdExec")->click();
    });
    action("plxg")->trigger();
    // One fewer than the rows counted: the old record of that person is no longer in force, and
    // the new one, which the officer never saw, keeps its 700.
    EXPECT_EQ(count("A058A001 where E5803=1"), rows - 1);
    EXPECT_EQ(count("A058A001 where E5803=700"), 1);
}

TEST_F(WageRecords, PersonsFoundStayWhenTheirRecordsChange) {
    open("SA");
    choose("cmb_zj", "A058");
    // The condition repeats in SQL what the dialog is given below, so persons is the number that
    // the question must name.
    const QString high = "A058A001 where left(Status,1)='1' and E5805>1200";
    const int persons = count(high);
    ASSERT_GT(persons, 0);
    testing::onDialog("frmJDCX", [](QWidget& dialog) {
        auto& fields = *dialog.findChild<QComboBox*>("cboZBX");
        fields.setCurrentIndex(fields.findText("级别工资"));
        dialog.findChild<QComboBox*>("cboOperator")->setCurrentIndex(1);
        dialog.findChild<QLineEdit*>("txtValue")->setText("1200");
        dialog.findChild<QPushButton*>("cmdEnter")->click();
    });
    action("jdquery")->trigger();
    EXPECT_EQ(messages.texts(), QStringList(QString("共查询出%1个人员,要显示查询结果吗？").arg(persons)));
    // A person may have several records, so there can be more rows than persons found.
    const int rows = grid().RecordCount();
    EXPECT_GE(rows, persons);
    EXPECT_LT(rows, count("A058A001"));
    // No record fulfils the condition any more. The same number of rows after reloading shows that
    // the persons found are kept, and that the query isn't run again.
    session.StandardCn.Execute("update A058A001 set E5805=0");
    action("allrec")->trigger();
    EXPECT_EQ(grid().RecordCount(), rows);
}

TEST_F(WageRecords, FollowTheUsersRights) {
    open("WANG");  // may look and query
    EXPECT_TRUE(action("jdquery")->isEnabled());
    EXPECT_FALSE(action("single")->isEnabled());
    // Edit is disabled in A001 for SA too, so only another set can show that the user's rights are
    // what disables it.
    choose("cmb_zj", "A058");
    EXPECT_FALSE(action("Edit")->isEnabled());
}

}  // namespace
