/*
 * Works the business window as an officer would, from the login to the saved result, and checks
 * the grid, the messages and the databases. SetUp() writes the settings, signs in through the
 * login dialog and shows the main window. The tests then go through open(), choosePersons() and
 * press(), usually in the order Person, Init, Calc, SaveToBuffer. Answers to questions are put
 * into messages beforehand, and a handler for a dialog is set before the command that opens it,
 * because the command waits for the dialog.
 */
#include <gtest/gtest.h>

#include <QAction>
#include <QComboBox>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

#include "common/Procedures.h"
#include "grid/Rowpad.h"
#include "paydesk/Business.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"
#include "pickstaff/SelPerson.h"
#include "platform/desktop/Messages.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "tree/VQXAddTree.h"

using namespace paydesk;

namespace {

constexpr auto step = "1、正常晋升工资";

struct BusinessWindowTest : testing::Test {
    void SetUp() override {
        // Comes first, so that the settings made below belong to this test's temporary folder.
        qputenv("SUITE_HOME", home.path().toUtf8());
        common::registerProcedures();
        const start::SuiteConfig config;
        config.WriteIni("Login", "Server", installation.folder());
        config.WriteIni("Login", "Database", "Wage");
        config.WriteIni("Login", "CALDatabase", "WageCalc");
        frmLogin login(session);
        login.findChild<QLineEdit*>("txtUserName")->setText("LI");
        login.findChild<QLineEdit*>("txtPassword")->setText(installation.password());
        login.findChild<QPushButton*>("cmdOK")->click();
        // A fatal failure in SetUp() keeps the test body from running, so no test goes on without
        // a session.
        ASSERT_EQ(login.result(), QDialog::Accepted);
        main = std::make_unique<frmmain>(session);
        main->onBusiness(ShowBusiness);
        main->load();
        main->resize(1280, 800);
        main->show();
    }
    void open(const QString& business) {
        auto* bar = main->findChild<QTreeWidget*>("ListBar");
        QTreeWidgetItem* item = bar->findItems(business, Qt::MatchExactly | Qt::MatchRecursive).value(0);
        ASSERT_TRUE(item);
        // An item outside the visible part has its rectangle outside the viewport, and the click
        // would miss it.
        bar->scrollToItem(item);
        QTest::mouseClick(bar->viewport(), Qt::LeftButton, {}, bar->visualItemRect(item).center());
    }
    // Null while no business window is open; tests use that to see whether one was opened or has
    // gone.
    frmBusinessMain* window() { return main->findChild<frmBusinessMain*>(); }
    grid::Rowpad& grid() { return *window()->findChild<grid::Rowpad*>("RowpadBMain"); }
    void press(const char* command) {
        // Triggering a disabled action does nothing, so without this check a test would go on as
        // if the command had run.
        ASSERT_TRUE(window()->command(command)->isEnabled()) << command;
        window()->command(command)->trigger();
    }
    void choosePersons() {
        testing::onDialog("FrmPickstaff", [](QWidget& dialog) {
            testing::picture(dialog, "business-persons");
            dialog.findChild<QPushButton*>("SpbOk")->click();
        });
        press("Person");
    }
    int count(const QString& from) {
        return session.StandardCn.value("select count(*) from " + from).toInt();
    }

    QTemporaryDir home;
    testing::Installation installation;
    // Stands before main, which refers to it, so that main is destroyed first.
    Session session;
    std::unique_ptr<frmmain> main;
    desktop::Messages messages;
};

TEST_F(BusinessWindowTest, FromLoginToTheSavedResult) {
    open(step);
    ASSERT_TRUE(window());
    EXPECT_TRUE(grid().isAncestorOf(main->focusWidget()));
    testing::picture(*main, "business-opened");
    choosePersons();
    const int persons = grid().RecordCount();
    EXPECT_GT(persons, 3);
    press("Init");
    int moves = 0;
    QObject::connect(main->findChild<QProgressBar*>(), &QProgressBar::valueChanged, [&] { ++moves; });
    press("Calc");
    EXPECT_GT(moves, 5);
    EXPECT_EQ(grid().RecordCount(), persons);
    testing::picture(*main, "business-calculated");
    // Calculated but unsaved work makes closing ask; the answer No keeps the window.
    messages.answer({desktop::Answer::No});
    EXPECT_FALSE(window()->close());  // nothing is saved yet
    press("SaveToBuffer");
    EXPECT_EQ(messages.texts().size(), 3);  // the questions
    // Pairs each person's current row in the buffer (n) with the current record in the set (o).
    const QString saved =
        " n inner join A058A001 o on n.B0110+n.A0100=o.B0110+o.A0100 where left(n.Status,1)='1' and "
        "left(o.Status,1)='1'";
    // The new grade is one higher and the amount larger for each person. The sum makes this a
    // comparison of numbers: '08'+1 is 9, and the new '09' counts as 9 too.
    EXPECT_EQ(count("GZ_A058A001" + saved + " and n.E5804=o.E5804+1 and n.E5805>o.E5805"), persons);
    EXPECT_EQ(count("GZ_A055A001 where left(Status,1)='1' and A5515='05' and M5510='李梅'"), persons);
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
    press("Close");
    // The window may go only after further events are handled, hence the waiting.
    EXPECT_TRUE(testing::waitFor([&] { return !window(); }));
    EXPECT_EQ(main->focusWidget()->objectName(), "ListBar");
}

// The officer may go on without those whose changes wait for an approval.
TEST_F(BusinessWindowTest, ReportedPersonsAreNamedFourALine) {
    // Gives nine persons of this business a current row marked as reported. LimitExpr is the
    // business's own condition, so the nine are among those that choosePersons() brings in.
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,M5504) select top 9 B0110,A0100,5000,'1000000000','2' "
        "from A001A001 "
        "where B0110+A0100 in (" +
        business::BusinessSettings::read(session.StandardCn, 1, step, "C001", "A001").LimitExpr +
        ") order by ID");
    open(step);
    choosePersons();
    const int persons = grid().RecordCount();
    messages.clear();
    // The first Init is answered with No and must leave Calc disabled; the second, with Yes, goes
    // on without the nine.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    press("Init");
    EXPECT_FALSE(window()->command("Calc")->isEnabled());
    // Nine names at four a line make lines of 4, 4 and 1. Three lines with a break before, between
    // and after them have four breaks.
    EXPECT_EQ(messages.texts().value(0).section("----------", 1, 1).count("\n\n"), 4);
    press("Init");
    EXPECT_EQ(grid().RecordCount(), persons - 9);
}

TEST_F(BusinessWindowTest, PersonsWithinTheUsersRightsGetTheirFirstWageRecord) {
    session.StandardCn.Execute(
        "update GZ_BusinessItem set LimitExpr='select B0110+A0100 from A001A001 where left(C0139,1)=9' "
        "where BIName='01、职务变动'");
    session.StandardCn.Execute(
        "update SM_User_Privileges set CONDITION_PRIV='#$%&.A0101=''程国栋''' where UserName='LI'");
    // The session read the rights at login, before the update above, so they are loaded again.
    session.SysCommon.LoadPrivileges();
    open("01、职务变动");
    choosePersons();
    // The chosen person has no wage record yet and appears in the grid only when Init makes the
    // first one.
    EXPECT_EQ(grid().RecordCount(), 0);
    press("Init");
    EXPECT_EQ(grid().RecordCount(), 1);
}

TEST_F(BusinessWindowTest, OnePersonAtATimeIsChosenInTheTree) {
    session.StandardCn.Execute("update GZ_BusinessItem set InitLoad='CARDPAD' where BIName=?", {step});
    open(step);
    choosePersons();
    EXPECT_EQ(grid().RecordCount(), 1);
    press("Init");
    press("Calc");
    testing::picture(*main, "business-single");
    // The answer No makes the second Init give way, so the result is still there to be saved.
    messages.answer({desktop::Answer::No});
    press("Init");  // would begin anew without the result
    press("SaveToBuffer");
    EXPECT_EQ(count("GZ_A058A001"), 1);
}

TEST_F(BusinessWindowTest, AFailedCalculationSaysWhyAndLeavesTheWindowUsable) {
    open("8、级别晋升工资");
    choosePersons();
    press("Init");
    // Changed after Init in the working copies, so that it is Calc that meets the values and
    // fails.
    session.MainCn.Execute("update A007A001 set A0724='99'");
    session.MainCn.Execute("update A058A001 set E5806='01'");
    messages.clear();
    press("Calc");
    // Must be fatal, because the next line takes the first message.
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_EQ(messages.shown()[0].title, "工资管理");
    EXPECT_TRUE(window()->command("Calc")->isEnabled());
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
}

// The value is typed and Enter not pressed yet.
TEST_F(BusinessWindowTest, AnOpenCellIsWrittenBeforeACommandLocksTheList) {
    session.StandardCn.Execute("update GZ_BusinessItem set overstate=0 where BIName=?", {step});
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    // Goes to the amount column by keyboard and types without Enter, which leaves the cell open.
    // The limit of 100 steps ends the search if the column isn't there. The focus widget is asked
    // for anew at each key, since typing may open an editor that takes the focus.
    const auto type = [&](const char* amount) {
        grid().setFocus();
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Home);
        for (int i = 0; i < 100 && grid().ColFieldName() != "E5805"; ++i)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
        for (; *amount; ++amount) QTest::keyClick(QApplication::focusWidget(), *amount);
    };
    const auto written = [&](const QString& amount) {
        return session.MainCn
            .value("select count(*) from A058A001 where left(Status,1)='1' and E5805=" + amount)
            .toInt();
    };
    // Without an active window there is no focus widget to send the keys to.
    main->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(main.get()));
    messages.clear();
    type("7001");
    // The command itself has to write the open cell; the count that follows finds the value in the
    // database.
    press("History");
    EXPECT_EQ(written("7001"), 1);
    press("History");
    type("7002");
    press("checkok");
    EXPECT_EQ(written("7002"), 1);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(BusinessWindowTest, AFailedChoiceKeepsThoseWhoWereNotChosen) {
    open(step);
    testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
        const QString table = dialog.findChild<pickstaff::SelPerson*>()->TblTemp;
        // Unticks one person, so that the choice has somebody to leave out.
        session.StandardCn.Execute("update " + table +
                                   " set Checked='0' where A0100=(select min(A0100) from " + table + ")");
        const int all = count(table);
        // Refuses each write to the calculation database, which makes taking the persons over fail
        // after the question was answered.
        session.MainCn.setWriteGuard([](const QString&, ado::Connection::Write) { return false; });
        messages.clear();
        dialog.findChild<QPushButton*>("SpbOk")->click();
        session.MainCn.setWriteGuard({});
        EXPECT_EQ(messages.texts().size(), 2);  // the question and the failure
        // The unticked person is still in the table, so the officer can tick again after the
        // failure.
        EXPECT_EQ(count(table), all);
        // The dialog stays open after the failed choice and has to be closed here, or the command
        // that opened it would not return.
        dynamic_cast<QDialog&>(dialog).reject();
    });
    press("Person");
}

TEST_F(BusinessWindowTest, ASecondUserIsSentAway) {
    Session other;
    ASSERT_EQ(other.open({installation.folder(), "Wage", "SA", installation.password()}, "WageCalc"), 0);
    // Takes the lock directly on the connection of another session and holds it to the end of the
    // test.
    const business::BusinessLock lock(other.MainCn, "A001");
    open(step);
    EXPECT_FALSE(window());
    EXPECT_EQ(messages.texts(), QStringList("有其他用户正在操作，请稍后再试。"));
    // The mark must be clear after a refusal too, not only after a window was closed.
    EXPECT_FALSE(session.BusinessWindowOpen);
}

}  // namespace
