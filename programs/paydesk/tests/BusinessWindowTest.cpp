/*
 * Drives the real login form and main window through a wage business, from the list bar to saved
 * and reported rows, and checks both the screen and the databases. The fixture logs in and shows
 * the main window; a test then opens a business and triggers commands by name, mostly in the order
 * Person, Init, Calc, SaveToBuffer, upSend. Dialog handlers are registered before the command that
 * opens the dialog, because the command returns after the dialog is done. Work in progress is read
 * through session.MainCn, saved rows through session.StandardCn from tables starting with GZ_.
 * Questions are answered from the queue in messages.
 */
#include <gtest/gtest.h>

#include <QAction>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QStatusBar>
#include <QTabWidget>
#include <QTest>
#include <QToolBar>
#include <QTreeWidget>
#include <atomic>

#include "ado/Postgres.h"
#include "cards/Cardpad.h"
#include "common/MediaStore.h"
#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "paydesk/Business.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"
#include "pickstaff/SelPerson.h"
#include "reports/VqxReport.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using namespace paydesk;

namespace {

// Serves both as the text looked up in the list bar and as BIName in GZ_BusinessItem, so it must
// agree with both to the character. Two tests have a local variable of the same name, a line edit,
// that hides it.
constexpr auto step = "1、正常晋升工资";

struct BusinessWindowTest : testing::Test {
    // The ini entries come before the login form, since nothing but name and password is typed
    // there. onBusiness comes before load, or the list would be filled without the businesses that
    // open in this window. A failed assertion in here keeps the body of the test from running.
    void SetUp() override {
        common::registerProcedures();
        const start::SuiteConfig config;
        config.WriteIni("Login", "Server", installation.server());
        config.WriteIni("Login", "Database", "Wage");
        config.WriteIni("Login", "CALDatabase", "WageCalc");
        frmLogin login(session);
        login.findChild<QLineEdit*>("txtUserName")->setText("LI");
        login.findChild<QLineEdit*>("txtPassword")->setText(installation.password());
        login.findChild<QPushButton*>("cmdOK")->click();
        ASSERT_EQ(login.result(), QDialog::Accepted);
        main = std::make_unique<frmmain>(session);
        main->onBusiness(ShowBusiness);
        main->load();
        main->resize(1280, 800);
        main->show();
    }
    // Clicks the entry as a user would. The item must be scrolled into view first, because the
    // click goes to its place in the viewport. A failed assertion leaves just this helper and the
    // test goes on, so tests that need the window check it themselves.
    void open(const QString& business) {
        auto* bar = main->findChild<QTreeWidget*>("ListBar");
        QTreeWidgetItem* item = bar->findItems(business, Qt::MatchExactly | Qt::MatchRecursive).value(0);
        ASSERT_TRUE(item);
        bar->scrollToItem(item);
        QTest::mouseClick(bar->viewport(), Qt::LeftButton, {}, bar->visualItemRect(item).center());
    }
    // Null while no business is open, which several tests rely on. It is looked up anew on each
    // call, so no pointer is kept across a close. grid() and press() dereference the result and
    // need an open business.
    frmBusinessMain* window() { return main->findChild<frmBusinessMain*>(); }
    grid::Rowpad& grid() { return *window()->findChild<grid::Rowpad*>("RowpadBMain"); }
    // Triggering a disabled action does nothing in Qt, so without the check a test would run on as
    // if the command had been carried out.
    void press(const char* command) {
        ASSERT_TRUE(window()->command(command)->isEnabled()) << command;
        window()->command(command)->trigger();
    }
    // Accepts the persons just as the dialog proposes them. The handler has to be there before the
    // press, which doesn't return until the dialog is closed.
    void choosePersons() {
        testing::onDialog("FrmPickstaff", [](QWidget& dialog) {
            testing::picture(dialog, "business-persons");
            dialog.findChild<QPushButton*>("SpbOk")->click();
        });
        press("Person");
    }
    // The text is appended as it stands, so it may carry an alias, a join and a condition after
    // the table name. It reads StandardCn, where results appear once they are saved.
    int count(const QString& from) {
        return session.StandardCn.value("select count(*) from " + from).toInt();
    }

    // Members are destroyed from the last to the first. So main, which keeps a reference to the
    // session, goes before it, and the session goes before the installation it is connected to.
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    std::unique_ptr<frmmain> main;
    desktop::Messages messages;
};

TEST_F(BusinessWindowTest, PersonsComeFromTheListOfAnotherProgram) {
    ado::Connection& cn = session.StandardCn;
    const auto items = start::wageBusinesses(cn, session.SysCommon, "A001");
    const auto item = std::ranges::find(items, QString(step), &start::BusinessItem::BusinessItemName);
    ASSERT_NE(item, items.end());
    const QString limit = cn.value("select LimitExpr from GZ_BusinessItem where BIName=?", {step}).toString();
    QVector<common::PersonKey> persons;
    // The order of the two conditions matters: persons[0] and persons[1] meet the LimitExpr of the
    // business, persons[2] doesn't. Hence a request with three of them gives a list of 2 and a
    // message with 1 name.
    for (const QString& condition :
         {"top 2 B0110,A0100 from A001A001 where B0110+A0100 in (" + limit + ")",
          "top 1 B0110,A0100 from A001A001 where B0110+A0100 not in (" + limit + ")"})
        for (const ado::Row row : cn.Execute("select " + condition))
            persons << common::PersonKey{row.text(0), row.text(1)};
    // Builds the request as another program would hand it over, with the business and its persons
    // packed into one text. The login is that of the session, so a test that wants a foreign
    // request changes it in the copy.
    const auto ask = [&](const QVector<common::PersonKey>& chosen) {
        start::Work asked{session.login(), "A001", "C001", "", {}};
        asked.more = {start::BusinessRequest::of(cn, *item, chosen).text()};
        return asked;
    };
    session.PersonType = "A021";  // the user worked on others
    main->takeUp(ask(persons));
    ASSERT_TRUE(window());
    EXPECT_EQ(session.PersonType, "A001");
    EXPECT_EQ(grid().RecordCount(), 2);
    ASSERT_EQ(messages.shown().size(), 1);  // the third one isn't due
    EXPECT_EQ(messages.shown()[0].names.size(), 1);
    EXPECT_TRUE(window()->command("Init")->isEnabled());
    // Two number signs make a temporary table global in SQL Server, visible to other connections
    // too. None with this prefix may be left once the persons are taken over.
    EXPECT_EQ(count("tempdb..sysobjects where name like '##businessCode%'"), 0);
    press("Init");
    press("Calc");
    messages.clear();
    // Its papers are for them, wherever the user works.
    session.UserUnitCode = "0102";
    press("hmc");
    EXPECT_NE(main->focusWidget()->objectName(), "ListBar");  // a key would open another business
    const auto& roster = *window()->findChild<reports::VqxReport*>();
    // Two persons were taken over, so the last row has to contain a 2. A roster that followed the
    // unit set just before would have other persons.
    EXPECT_TRUE(roster.GetCellText(roster.RowCount(), 2).contains('2')) << roster.RowCount();
    window()->findChild<QAction*>("back")->trigger();

    // Somebody's unsaved work goes only when he agrees.
    messages.clear();
    // One No is queued for the first request, which leaves the 2 persons. The second request finds
    // the queue empty and gets the default answer, which agrees, so the list changes to 1 person.
    // Both requests ask, which makes two messages.
    messages.answer({desktop::Answer::No});
    main->takeUp(ask({persons[1]}));
    EXPECT_EQ(grid().RecordCount(), 2);
    main->takeUp(ask({persons[1]}));
    EXPECT_EQ(grid().RecordCount(), 1);
    EXPECT_EQ(messages.shown().size(), 2);

    // The user in the request differs from the one logged in. It is turned down with a third
    // message, and the list keeps its 1 person.
    start::Work stranger = ask({persons[0]});
    stranger.login.user = "WANG";
    main->takeUp(stranger);
    EXPECT_EQ(grid().RecordCount(), 1);
    EXPECT_EQ(messages.shown().size(), 3);
}

TEST_F(BusinessWindowTest, WhoMayNotSeeWagesComputesNone) {
    // The rights change in the database after the login, so the session has to read them again
    // before the business is opened.
    installation.change("update SM_User_Privileges set T_Priv='A001,A025' where UserName='LI'");
    session.refresh();
    open(step);
    EXPECT_FALSE(window());
    EXPECT_EQ(messages.texts(), QStringList("您没有查看工资变动的权限。"));
}

TEST_F(BusinessWindowTest, FromLoginToTheSavedResult) {
    open(step);
    ASSERT_TRUE(window());
    EXPECT_TRUE(grid().isAncestorOf(main->focusWidget()));
    testing::picture(*main, "business-opened");
    main->resize(1216, 740);  // its size on a screen of 1280 x 800
    const auto& tools = *window()->findChild<QToolBar*>("tbrBMain");
    EXPECT_TRUE(tools.widgetForAction(window()->command("Close"))->isVisible());
    main->resize(1280, 800);
    // The approval's answer comes in on the home page, also beside an open business.
    auto* pages = main->findChild<QTabWidget*>("pages");
    pages->setCurrentIndex(0);
    EXPECT_TRUE(main->findChild<QToolBar*>("Toolbar1")->isVisible());
    pages->setCurrentIndex(1);
    EXPECT_FALSE(main->findChild<QToolBar*>("Toolbar1")->isVisible());
    choosePersons();
    const int persons = grid().RecordCount();
    EXPECT_GT(persons, 3);
    press("Init");
    press("Calc");
    EXPECT_EQ(grid().RecordCount(), persons);
    testing::picture(*main, "business-calculated");
    messages.clear();
    // The refused question makes close() return false and the business stays open for the steps
    // that follow. The question must also carry the mark that agreeing would lose work.
    messages.answer({desktop::Answer::No});
    EXPECT_FALSE(window()->close());  // nothing is saved yet
    EXPECT_TRUE(messages.shown().back().loses);
    // The checks in a handler don't run if its dialog doesn't appear. The flag turns that into a
    // failure.
    bool isRosterOffered = false;
    testing::onDialog("OpenXlsHMC", [&](QWidget& dialog) {
        isRosterOffered = true;
        testing::picture(dialog, "business-rosters");
        dialog.close();
    });
    press("ywhmc");
    EXPECT_TRUE(isRosterOffered);
    const QString someone = " where left(Status,1)='1' and A0100='" + grid().CurrentA0100() + "'";
    // The former value is kept as a QVariant, so that a null would be written back as a null. Step
    // 99 makes the save fail for the whole list, not just for this person; with the old step back,
    // the same command saves everybody.
    const QVariant right = session.MainCn.value("select E5804 from A058A001" + someone);
    session.MainCn.Execute("update A058A001 set E5804='99'" + someone);  // there is none
    press("SaveToBuffer");
    EXPECT_TRUE(messages.texts().last().startsWith("保存失败，所有人员的业务都没有保存。"));
    session.MainCn.Execute("update A058A001 set E5804=?" + someone, {right});
    press("SaveToBuffer");
    EXPECT_TRUE(messages.texts().last().startsWith(QString("已保存 %1 人的业务数据。").arg(persons)));
    // Continues a table name in count(): n is the saved row, o the current one in the standard
    // data. Together with the condition below, a person counts when the new step is one above the
    // old, such as 07 after 06, and the wage has grown. The count must equal the whole list, so
    // nobody may be missing or doubled.
    const QString saved =
        " n inner join A058A001 o on n.B0110+n.A0100=o.B0110+o.A0100 where left(n.Status,1)='1' and "
        "left(o.Status,1)='1'";
    EXPECT_EQ(count("GZ_A058A001" + saved + " and n.E5804=o.E5804+1 and n.E5805>o.E5805"), persons);
    EXPECT_EQ(count("GZ_A055A001 where left(Status,1)='1' and A5515='05' and M5510='李梅'"), persons);
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
    EXPECT_FALSE(window()->command("HZB")->isEnabled());
    press("Close");
    // A closed window may live on until the event loop deletes it, so its end is awaited rather
    // than checked at once.
    EXPECT_TRUE(testing::waitFor([&] { return !window(); }));
    EXPECT_EQ(main->focusWidget()->objectName(), "ListBar");
}

TEST_F(BusinessWindowTest, NobodySavesWagesOfWhomHeMayNotSeeAnyMore) {
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    // Changes the rights behind the back of the session, which isn't refreshed here. So the save
    // itself has to notice: with unit 0102 it refuses and writes no row, with 0101 the same
    // unsaved work goes through.
    const auto grant = [&](const QString& units) {
        installation.change("update SM_User_Privileges set D_Priv=? where UserName='LI'", {units});
    };
    grant(",0102,");
    press("SaveToBuffer");
    EXPECT_EQ(messages.texts().last(), "您的权限刚被更改，不能再保存这些人员的工资。");
    EXPECT_EQ(count("GZ_A055A001"), 0);
    grant(",0101,");
    press("SaveToBuffer");
    EXPECT_GT(count("GZ_A055A001"), 0);
}

// One lacks a rise of last year. Another one has a wage that began later than the computed one.
TEST_F(BusinessWindowTest, WhoIsLateIsNamed) {
    // The expected texts name years and months, so the date of the server is fixed. With March
    // 2026 the business computes a rise from January 2026, and a last rise counted in 2023 leaves
    // one open from January 2025.
    ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
    const auto isOf = [](const char* name) {
        return QString(" where left(Status,1)='1' and A0100=(select A0100 from A001A001 where A0101='%1')")
            .arg(name);
    };
    // The condition is itself a text within the statement, hence the doubled quotes. It narrows
    // the business to two persons, one for each of the two messages tested.
    installation.change(
        "update GZ_BusinessItem set LimitExpr='select B0110+A0100 from A001A001 where A0101 in "
        "(''李梅'',''何俊'')' where BIName=?",
        {step});
    installation.change("update A055A001 set E5507='2023'" + isOf("李梅"));
    // This wage begins in March 2026, after the January from which the business computes. It
    // doesn't keep the person out of the choice; the calculation is what names him.
    installation.change("update A058A001 set E5845='2026-03-01'" + isOf("何俊"));
    open(step);
    testing::onDialog("FrmPickstaff", [](QWidget& dialog) {
        const QString told = dialog.findChild<QLabel*>("lblCondition")->text();
        EXPECT_TRUE(told.contains("以前年度漏办：李梅（2025年1月起）。")) << told.toStdString();
        testing::picture(dialog, "business-late");
        dialog.findChild<QPushButton*>("SpbOk")->click();
    });
    press("Person");
    press("Init");
    messages.clear();
    press("Calc");
    EXPECT_EQ(messages.shown().back().names, QStringList("何俊（现工资从2026年3月起，本次从2026年1月起）"));
    // The time was set by a free function and not on a member of the fixture, so it has to be
    // taken back here, or later tests would run in March 2026.
    ado::setServerTime({});
}

TEST_F(BusinessWindowTest, OneFieldOfAllPersonsIsChangedAtOnce) {
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    const int persons = grid().RecordCount();
    // The grid's own condition limits the count to the persons in the list. Without it, records of
    // people outside the business could be counted as changed.
    const QString current =
        " from A058A001 where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from A001A001 where " +
        grid().DeptCondition + ")";
    testing::onDialog("DAfrmBatModify", [&](QWidget& dialog) {
        auto& fields = *dialog.findChild<QComboBox*>("cboField");
        fields.setCurrentIndex(fields.findText("档次"));
        auto* step = dialog.findChild<QLineEdit*>("ssCond");
        // A step without an amount is for nobody.
        QTest::keyClicks(step, "14");
        dialog.findChild<QPushButton*>("cmdExec")->click();
        EXPECT_TRUE(messages.texts().last().contains("算不出结果"));
        EXPECT_EQ(session.MainCn.value("select count(*)" + current + " and E5804='14'").toInt(), 0);
        // Selecting the text makes the next keys replace it. Otherwise 04 would be added to the 14
        // that is still there.
        step->selectAll();
        QTest::keyClicks(step, "04");
        dialog.findChild<QPushButton*>("cmdExec")->click();
    });
    press("mnubatmodify");
    EXPECT_EQ(session.MainCn.value("select count(*)" + current + " and E5804='04'").toInt(), persons);
    EXPECT_TRUE(messages.texts().last().contains("可能有误"));  // a rise that lowers the wage
    // The amounts are those of the new step.
    EXPECT_TRUE(testing::waitFor([&] {
        // Persons of one grade now share a step, so their amounts must be equal and the number of
        // distinct ones is 1. The amounts may arrive after the step is written, hence the waiting.
        return session.MainCn.value("select count(distinct E5805)" + current + " and E5806='22'").toInt() ==
               1;
    }));
}

// Before they are saved, the new amounts stand on the approval form, the roster and the statistics.
TEST_F(BusinessWindowTest, PapersShowTheAmountsAsTheyStand) {
    open(step);
    choosePersons();
    press("Init");
    // Reads the wage of the person in front from the work in progress. Called before and after the
    // calculation, it gives the former and the new amount.
    const auto first = [&] {
        return session.MainCn.value("select E5805 from A058A001 where left(Status,1)='1' and B0110+A0100=?",
                                    {grid().CurrentB0110() + grid().CurrentA0100()});
    };
    auto& report = *window()->findChild<reports::VqxReport*>();
    // Looks through the whole sheet, whose rows and columns count from 1. Part of a cell is
    // enough, so an amount is also found next to a unit or other text.
    const auto shows = [&](const QString& text) {
        for (int row = 1; row <= report.RowCount(); ++row)
            for (int column = 1; column <= report.sheet().columnCount(); ++column)
                if (report.GetCellText(row, column).contains(text)) return true;
        return false;
    };
    const auto back = [&] { window()->findChild<QAction*>("back")->trigger(); };
    const QString former = first().toString();
    EXPECT_FALSE(window()->command("djb")->isEnabled());  // it would show the former change
    start::SuiteConfig().WriteIni("Papers " + session.viewer("A001").UserName, "1 A001",
                                  "101");  // last used elsewhere
    press("Calc");
    const QString risen = first().toString();
    // If the amount had stayed the same, finding it on the form would not tell new data from old.
    ASSERT_NE(risen, former);
    press("djb");
    EXPECT_TRUE(shows(risen));
    testing::picture(*main, "business-form");
    back();
    for (const char* paper : {"hmc", "mnutjb"}) {
        press(paper);
        EXPECT_GT(report.RowCount(), 3) << paper;
        EXPECT_TRUE(shows("单位：市人事局")) << paper;
        testing::picture(*main, QString("business-") + paper);
    }
    press("hmc");
    // Opens the cell for typing with a click and F2, and returns the widget that then has the
    // focus. Keys have to go to that editor and not to the report itself.
    const auto edit = [&](const reports::Sheet::Place& cell) {
        QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, report.rectOf(cell).center().toPoint());
        QTest::keyClick(&report, Qt::Key_F2);
        return report.focusWidget();
    };
    // The roster takes over the month up to which it pays.
    const QString month = report.GetCellText(6, 12).chopped(1);
    QTest::keyClick(edit({6, 12}), Qt::Key_Backspace);
    messages.clear();
    window()->findChild<QAction*>("Fill")->trigger();
    EXPECT_EQ(report.GetCellText(6, 12), month);
    EXPECT_EQ(messages.texts(), QStringList());
    // Other typed texts go only when the officer agrees.
    QTest::keyClick(edit({7, 2}), Qt::Key_Escape);  // ends the edit, not the view
    EXPECT_TRUE(report.isVisible());
    QTest::keyClicks(edit({7, 2}), "typed");
    // The one No belongs to the way back, so the typed text and the report stay. The command for
    // the cards below meets an empty queue and goes through with the default answer.
    messages.answer({desktop::Answer::No});
    back();
    EXPECT_TRUE(shows("typed"));
    EXPECT_TRUE(report.isVisible());
    press("mb");  // from one paper to the next
    EXPECT_FALSE(report.isVisible());
    QApplication::processEvents();
    testing::picture(*main, "business-card");
    auto& cards = *window()->findChild<QComboBox*>("cboBCardpad");
    cards.setCurrentIndex(cards.findText("公务员信息卡"));
    // Qt emits activated when a user picks an entry, not when the index is set by code, so the
    // signal is sent by hand.
    emit cards.activated(cards.currentIndex());
    const auto& card = *window()->findChild<cards::Cardpad*>();
    const common::MediaStore media(session.StandardCn, "A001", {card.CurrentB0110(), card.CurrentA0100()});
    // Checked before the comparison, since two empty pictures would be equal as well.
    EXPECT_FALSE(media.content(1).isEmpty());
    EXPECT_EQ(card.findChild<reports::VqxReport*>()->sheet().photos.first(), media.content(1));
    // All cards become one file where there is no printer.
    const QString paper = home.path() + "/cards.pdf";
    testing::onDialog("FrmPD", [&](QWidget& dialog) {
        testing::picture(dialog, "business-batch");
        const auto& persons = *dialog.findChild<QTreeWidget*>("LvwPT");
        const int count = persons.topLevelItemCount();
        messages.clear();
        testing::onDialog("QPrintDialog", [&](QWidget& printing) {
            // Calling the base class directly goes past the print dialog's own accept. The dialog
            // ends as accepted although no printer was chosen.
            dynamic_cast<QPrintDialog&>(printing).QDialog::accept();  // on a printer that isn't there
        });
        dialog.findChild<QPushButton*>("Print")->click();
        // The failed print gives one message and takes nobody off the list, so the same persons
        // can be printed again. The second attempt goes to a file, and the list is then empty.
        EXPECT_EQ(messages.texts().size(), 1);
        EXPECT_EQ(persons.topLevelItemCount(), count);
        testing::onDialog("QPrintDialog", [&](QWidget& printing) {
            dynamic_cast<QPrintDialog&>(printing).printer()->setOutputFileName(paper);
            dynamic_cast<QPrintDialog&>(printing).QDialog::accept();
        });
        dialog.findChild<QPushButton*>("Print")->click();
        EXPECT_EQ(persons.topLevelItemCount(), 0);
        dialog.findChild<QPushButton*>("EXIT")->click();
    });
    window()->findChild<QAction*>("BatchPrint")->trigger();
    EXPECT_TRUE(QFile::exists(paper));
    EXPECT_FALSE(grid().isVisible());
    // There are several actions named back in the window, so the search starts at the parent of
    // the card view to find the one that belongs to it.
    window()->findChild<cards::Cardpad*>()->parent()->findChild<QAction*>("back")->trigger();
    EXPECT_TRUE(grid().isVisible());
}

TEST_F(BusinessWindowTest, SavedResultsAreReportedAndTakenBack) {
    const QString file = home.path() + "/report.gzb";
    // Answers the next file dialog with the same path. It is called again before the second
    // transfer, as one handler serves one dialog.
    const auto choose = [&] { testing::chooseFile("RemoteTransfer", file); };
    open(step);
    choosePersons();
    const int persons = grid().RecordCount();
    press("Init");
    press("Calc");
    EXPECT_FALSE(window()->command("upSend")->isEnabled());
    press("SaveToBuffer");
    choose();
    press("upSend");
    EXPECT_TRUE(messages.texts().last().startsWith(QString("已上报 %1 人的业务").arg(persons)));
    EXPECT_TRUE(QFile::exists(file));
    // A 2 in M5504 marks a row as reported. While the whole list has it, there is nothing left to
    // send and upSend is disabled.
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), persons);
    EXPECT_FALSE(window()->command("upSend")->isEnabled());

    // The file was lost: the report is sent again, and taken back in the end.
    QFile source(file);
    ASSERT_TRUE(source.open(QFile::ReadOnly));
    // The content is kept and the file removed, so that the file found later must be a new one.
    // Both have to be equal to the byte, although the second is written from rows already marked
    // as reported.
    const QByteArray sent = source.readAll();
    source.remove();
    choose();
    testing::onDialog("dlgSent", [&](QWidget& dialog) {
        testing::picture(dialog, "business-sent");
        dialog.findChild<QPushButton*>("cmdSend")->click();
        dialog.findChild<QPushButton*>("cmdTakeBack")->click();
        dialog.findChild<QPushButton*>("cmdClose")->click();
    });
    main->findChild<QAction*>("mnuSent")->trigger();
    ASSERT_TRUE(source.open(QFile::ReadOnly));
    EXPECT_EQ(source.readAll(), sent);
    EXPECT_EQ(messages.texts().last(), QString("已撤回 %1 人的业务。").arg(persons));
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), 0);
    // The rows were taken back outside the business window. It looks at the data again when the
    // main window becomes active, and in a test that event has to be sent by hand.
    QEvent back(QEvent::WindowActivate);
    QApplication::sendEvent(main.get(), &back);
    EXPECT_TRUE(window()->command("upSend")->isEnabled());
    // The next file has a name of its own, and who can't go along is named, or waits with another business.
    session.StandardCn.Execute(
        "update GZ_A055A001 set M5504='3' where A0100=(select min(A0100) from GZ_A055A001)");
    // The first person got a 3 in M5504 and is named as one who can't go along. The last one now
    // belongs to another business and is counted there. The two are told from each other by the
    // lowest and the highest A0100.
    session.StandardCn.Execute(
        "update GZ_A055A001 set Status2='1,8、级别晋升工资,##' where A0100=(select max(A0100) from "
        "GZ_A055A001)");
    QString proposed;
    testing::onDialog("RemoteTransfer", [&](QWidget& dialog) {
        // The proposal is noted before another name is typed over it, because the next steps need
        // it.
        proposed = dynamic_cast<QFileDialog&>(dialog).selectedFiles().value(0);
        dialog.findChild<QLineEdit*>("fileNameEdit")->setText(home.path() + "/second.gzb");
        // QFileDialog declares accept as protected, so it is called by its name through the meta
        // object.
        QMetaObject::invokeMethod(&dialog, "accept");
    });
    press("upSend");
    EXPECT_EQ(messages.shown().back().names.size(), 1);
    EXPECT_TRUE(messages.texts().last().contains("还没有上报的业务：\n8、级别晋升工资（"))
        << messages.texts().last().toStdString();
    // An empty file takes the proposed name. The next proposal must then avoid it: a name ending
    // in .gzb becomes one ending in (2).gzb, with a space before the bracket.
    QFile(proposed).open(QFile::WriteOnly);
    session.StandardCn.Execute("update GZ_A055A001 set M5504=null");
    press("Refresh");
    testing::onDialog("RemoteTransfer", [&](QWidget& dialog) {
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).selectedFiles().value(0),
                  QString(proposed).replace(".gzb", " (2).gzb"));
        dynamic_cast<QDialog&>(dialog).reject();
    });
    press("upSend");
}

// The others are saved and reported, and the list keeps her. She has no grade yet.
TEST_F(BusinessWindowTest, WhoCantBeComputedKeepsNobodyElseFromBeingSaved) {
    // Two persons remain, and one of them can't be computed. So 1 is saved, 1 stays in the list,
    // and the messages of both the save and the report have to name the one left over.
    installation.change(
        "update GZ_BusinessItem set LimitExpr='select B0110+A0100 from A001A001 where A0101 in "
        "(''李梅'',''韩雪'')' where BIName=?",
        {step});
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    messages.clear();
    press("SaveToBuffer");
    EXPECT_TRUE(messages.texts().last().startsWith("已保存 1 人的业务数据。"));
    EXPECT_EQ(messages.shown().back().names, QStringList("韩雪"));
    EXPECT_EQ(count("GZ_A058A001"), 1);
    EXPECT_EQ(grid().RecordCount(), 1);
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
    testing::chooseFile("RemoteTransfer", home.path() + "/report.gzb");
    press("upSend");
    EXPECT_TRUE(messages.texts().last().startsWith("已上报 1 人的业务"));
    EXPECT_EQ(messages.shown().back().names, QStringList("韩雪"));
    // Her row goes only when the officer agrees.
    messages.answer({desktop::Answer::No});
    // The No turns down the loss of the remaining row. The choice of persons doesn't begin, and
    // the list is still ready for a calculation.
    press("Person");
    EXPECT_EQ(grid().RecordCount(), 1);
    EXPECT_TRUE(window()->command("Calc")->isEnabled());
}

// The superior office refused what the list shows as saved.
TEST_F(BusinessWindowTest, ARefreshReadsWhatOthersWrote) {
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    press("SaveToBuffer");
    // Writes the refusal straight into the saved tables, as another user would, and then lets the
    // window become active. The list itself isn't touched, so the new reason appears there only
    // after a refresh.
    const auto refuse = [&](const QString& reason) {
        session.StandardCn.Execute("update GZ_A055A001 set M5504='3'");
        session.StandardCn.Execute("update GZ_A058A001 set M5802=?", {reason});
        QEvent back(QEvent::WindowActivate);
        QApplication::sendEvent(window(), &back);
    };
    const auto shown = [&](const QString& reason) {
        return session.MainCn
            .value("select count(*) from A058A001 where left(Status,1)='1' and M5802=?", {reason})
            .toInt();
    };
    // Any label of the main window counts, so the test doesn't depend on where the hint stands.
    const auto isHinted = [&] {
        return std::ranges::any_of(main->findChildren<QLabel*>(),
                                   [](const QLabel* each) { return each->text().contains("请刷新列表"); });
    };
    refuse("年限不足");
    EXPECT_TRUE(isHinted());
    press("Refresh");
    EXPECT_FALSE(isHinted());
    EXPECT_EQ(shown("年限不足"), grid().RecordCount());
    // Work that isn't saved stays.
    press("Init");
    refuse("考核不足");
    // Init has begun new work that isn't saved. The same command that took over the first reason
    // must now leave the rows as they are, so the second reason is found 0 times.
    press("Refresh");
    EXPECT_EQ(shown("考核不足"), 0);
    EXPECT_TRUE(window()->command("Calc")->isEnabled());
}

// What was saved by mistake needn't be reported.
TEST_F(BusinessWindowTest, ASavedBusinessIsDropped) {
    open(step);
    choosePersons();
    press("Init");
    EXPECT_FALSE(window()->command("congzuo")->isEnabled());
    press("Calc");
    press("SaveToBuffer");
    const int persons = grid().RecordCount();
    // Ticks the first row that carries the name of the business, at whatever depth of the tree.
    // That drops one person: the saved rows fall by 1, while the list keeps its number.
    testing::onDialog("frmchexiaoCheck", [&](QWidget& dialog) {
        QAbstractItemModel& rows = *dialog.findChild<QTreeView*>("TW")->model();
        const QModelIndexList found =
            rows.match(rows.index(0, 0), Qt::DisplayRole, step, 1, Qt::MatchExactly | Qt::MatchRecursive);
        rows.setData(found.value(0), Qt::Checked, Qt::CheckStateRole);
        dialog.findChild<QPushButton*>("Command1")->click();
    });
    // The list follows, and nobody can stop that. It waits here until its window is seen.
    std::atomic<bool> isFollowing = false, isSeen = false;
    session.MainCn.setWriteGuard([&](const QString& table, ado::Connection::Write) {
        if (table.endsWith("A001A001")) isFollowing = true, isSeen.wait(false);
        return true;
    });
    const auto look = [&](QWidget& dialog) {
        EXPECT_FALSE(dialog.findChild<QPushButton*>("cmdStop")->isEnabled());
        isSeen = true;
        isSeen.notify_all();
    };
    // The last argument holds the handler back until the list has begun to follow. A progress
    // shown before that could still be one that can be stopped.
    testing::onDialog("dlgProgress", look, [&] { return isFollowing.load(); });
    press("congzuo");
    // The guard refers to local variables of this test, while the session lives on until the
    // fixture is destroyed. It must be gone before they are.
    session.MainCn.setWriteGuard({});
    EXPECT_TRUE(isSeen);
    EXPECT_EQ(count("GZ_A055A001"), persons - 1);
    EXPECT_EQ(grid().RecordCount(), persons);
    EXPECT_TRUE(window()->command("Init")->isEnabled());
}

// Without an approval from outside the officer decides, for those whom he selects.
TEST_F(BusinessWindowTest, OnlyTheSelectedPersonsAreDecided) {
    installation.change("update GZ_BusinessItem set overstate=0 where BIName=?", {step});
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    const QString wages = "A058A001 where left(Status,1)='1' and isnull(Status2,'')=''";
    const int persons = grid().RecordCount();
    // Without a selection the decision is for the person in front, so 1 name is shown. After
    // Ctrl+A the same command names the whole list.
    press("checkok");
    EXPECT_EQ(messages.shown().back().names.size(), 1);
    testing::activate(*main);
    grid().setFocus();
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::ControlModifier);
    press("checkok");
    EXPECT_EQ(messages.shown().back().names.size(), persons);
    // The decision before has ended the selection, so the refusal hits 1 person again. That one is
    // left out below: of the persons in the list, one fewer is archived.
    press("checkcancel");
    const QString refused = messages.shown().back().names.value(0);
    EXPECT_EQ(messages.shown().back().names.size(), 1);
    // Read before the archiving and compared after it: the current wage of the refused person must
    // be the same in the standard data.
    const QVariant before =
        session.StandardCn.value("select E5805 from " + wages + " and A0100=?", {grid().CurrentA0100()});
    press("insert");
    EXPECT_EQ(messages.texts().last(), QString("已存档 %1 人的工资。").arg(persons - 1));
    EXPECT_EQ(
        session.StandardCn.value("select E5805 from " + wages + " and A0100=?", {grid().CurrentA0100()}),
        before)
        << refused.toStdString();
}

// The officer may go on without those whose changes wait for an approval.
TEST_F(BusinessWindowTest, ReportedPersonsAreNamed) {
    // Gives nine persons of this business a saved row with a 2 in M5504, the mark of a report that
    // is under way. The condition is read from the settings, so the nine are sure to be among
    // those who can be chosen.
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
    // Init is pressed twice and asks each time. The No leaves the list as it was, with no
    // calculation possible; the Yes goes on without the nine, so the list shrinks from persons to
    // persons - 9.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    press("Init");
    EXPECT_FALSE(window()->command("Calc")->isEnabled());
    EXPECT_EQ(messages.shown()[0].names.size(), 9);
    EXPECT_TRUE(messages.shown()[0].loses);
    press("Init");
    EXPECT_EQ(grid().RecordCount(), persons - 9);
}

TEST_F(BusinessWindowTest, PersonsWithinTheUsersRightsGetTheirFirstWageRecord) {
    installation.change(
        "update GZ_BusinessItem set LimitExpr='select B0110+A0100 from A001A001 where left(C0139,1)=9' "
        "where BIName='01、职务变动'");
    installation.change(
        "update SM_User_Privileges set CONDITION_PRIV='#$%&.A0101=''程国栋''' where UserName='LI'");
    // The restriction to one person was written after the login, so the rights have to be loaded
    // again before the business opens.
    session.SysCommon.LoadPrivileges();
    open("01、职务变动");
    choosePersons();
    // The chosen person has no wage record yet and the list shows records, so it is empty although
    // somebody was chosen. Init creates the first one.
    EXPECT_EQ(grid().RecordCount(), 0);
    press("Init");
    EXPECT_EQ(grid().RecordCount(), 1);
}

TEST_F(BusinessWindowTest, OnePersonAtATimeIsChosenInTheTree) {
    installation.change("update GZ_BusinessItem set InitLoad='CARDPAD' where BIName=?", {step});
    open(step);
    choosePersons();
    auto& tree = *window()->findChild<tree::VQXAddTree*>();
    // The argument is the result of a tree method that has already moved the current entry. The
    // real click on that entry follows because the window should react as it does to a user.
    const auto clickOn = [&](bool found) {
        ASSERT_TRUE(found);
        tree.scrollTo(tree.currentIndex());
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(tree.currentIndex()).center());
    };
    const QString first = tree.CurrentA0100();
    press("Init");
    press("Calc");
    testing::picture(*main, "business-single");
    // He stands on the card, and what is typed there goes into the business.
    const auto& card = *window()->findChild<cards::Cardpad*>("entryCard");
    EXPECT_FALSE(grid().isVisible());
    EXPECT_EQ(card.CurrentA0100(), first);
    testing::activate(*main);
    EXPECT_TRUE(card.findChild<QLineEdit*>("A0101")->isReadOnly());
    // Types into the step on the card and confirms with Return. The old text is selected first so
    // that the keys replace it.
    const auto enter = [&](const char* value) {
        auto* step = card.findChild<QLineEdit*>("E5804");
        step->setFocus();
        step->selectAll();
        QTest::keyClicks(step, value);
        QTest::keyClick(step, Qt::Key_Return);
    };
    const auto wage = [&](const char* field) {
        return session.MainCn
            .value(QString("select %1 from A058A001 where left(Status,1)='1' and A0100=?").arg(field),
                   {first})
            .toString();
    };
    // A step that the standards lack is told once.
    messages.clear();
    enter("20");
    EXPECT_TRUE(testing::waitFor([&] { return !messages.texts().isEmpty(); }));
    card.findChild<QLineEdit*>("E5803")->setFocus();  // the keys come back to the card
    // A second message can't be waited for, as it must not come. The pause gives it time to appear
    // before the count is checked.
    QTest::qWait(100);
    EXPECT_EQ(messages.texts().size(), 1);
    EXPECT_FALSE(window()->command("djb")->isEnabled());
    const QString amount = wage("E5805");
    enter("01");
    // The step and the amount that follows from it needn't be written together, so both are
    // awaited. The amount is compared with the one read before the typing.
    EXPECT_TRUE(testing::waitFor([&] { return wage("E5804") == "01" && wage("E5805") != amount; }));
    EXPECT_TRUE(window()->command("djb")->isEnabled());
    // Compared as numbers, since the card and the database may write the same amount differently.
    EXPECT_TRUE(testing::waitFor(
        [&] { return card.findChild<QLineEdit*>("E5805")->text().toDouble() == wage("E5805").toDouble(); }));
    testing::picture(*main, "business-single-typed");
    // The No keeps the result of the first person when Init is pressed a second time. It is needed
    // later: the count reaches 2 when this person is saved as well.
    messages.answer({desktop::Answer::No});
    press("Init");  // would begin anew without the result
    // The next one begins for himself, and the first keeps his result.
    clickOn(tree.NextPeop());
    EXPECT_NE(grid().CurrentA0100(), first);
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
    EXPECT_FALSE(window()->command("mnucut")->isEnabled());
    press("Init");
    press("Calc");
    // The next person is a key away, also when a progress stood in front.
    card.findChild<QLineEdit*>("E5804")->setFocus();
    {
        // Another window is in front while the command saves. It is gone at the end of the block,
        // and the main window must then have put the focus in the tree and not back in the card.
        QWidget progress;
        progress.show();
        testing::activate(progress);
        press("SaveToBuffer");
    }
    testing::activate(*main);
    EXPECT_EQ(QApplication::focusWidget(), &tree);
    EXPECT_EQ(count("GZ_A058A001"), 1);
    // A unit leaves the person on the screen, also after a refresh.
    const QString shown = grid().CurrentA0100();
    // Clicking a unit leaves the tree without a current person. The grid must still hold the one
    // who was shown, and Refresh has to find that person without help from the tree.
    clickOn(tree.Locate(grid().CurrentB0110()));
    EXPECT_TRUE(tree.CurrentA0100().isEmpty());
    press("Refresh");
    EXPECT_EQ(grid().CurrentA0100(), shown);
    EXPECT_FALSE(window()->command("Init")->isEnabled());
    clickOn(tree.FirstPeop());
    auto* inCard = card.findChild<QLineEdit*>("E5804");
    testing::activate(*main);
    inCard->setFocus();
    // The shortcut has to work from inside a field of the card. The first person still has the
    // earlier result, so the number of saved rows goes from 1 to 2.
    QTest::keyClick(inCard, Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(count("GZ_A058A001"), 2);
    // All who are saved go into one report, and the one in work is named.
    clickOn(tree.Locate(common::PersonKey{grid().CurrentB0110(), shown}));
    // Moves on to a third person and begins there. That work isn't saved, so the report has the 2
    // saved ones and its message names this 1.
    clickOn(tree.NextPeop());
    press("Init");
    testing::chooseFile("RemoteTransfer", home.path() + "/report.gzb");
    press("upSend");
    EXPECT_TRUE(messages.texts().last().startsWith("已上报 2 人的业务"));
    EXPECT_EQ(messages.shown().back().names.size(), 1);
}

// The formulas need them, and the card is the only place where one person's can be entered.
TEST_F(BusinessWindowTest, CardsHaveTheNewPostAndItsDate) {
    for (const auto& [item, fields] : {std::pair("01、职务变动", QStringList{"{A0724}", "{A0707}"}),
                                       {"02、岗位变动", {"{C3008}", "{C3002}"}},
                                       {"03、技术等级变动", {"{A1305}", "{C1301}"}}}) {
        // CardpadList holds card numbers separated by commas. The first one is taken, and its
        // template must contain the fields in braces.
        const QString first =
            session.StandardCn.value("select CardpadList from GZ_BusinessItem where BIName=?", {item})
                .toString()
                .section(',', 0, 0);
        const QString text =
            session.StandardCn.value("select mb_text from mb_basicinfo where mb_id=?", {first.toInt()})
                .toString();
        for (const QString& field : fields) EXPECT_TRUE(text.contains(field)) << item << field.toStdString();
    }
}

TEST_F(BusinessWindowTest, AFailedCalculationSaysWhyAndLeavesTheWindowUsable) {
    open("8、级别晋升工资");
    choosePersons();
    press("Init");
    // Both changes go past the list into the work in progress, so that the calculation finds
    // values it can't use. The second also counts as a change by hand, which brings the question
    // before the failure.
    session.MainCn.Execute("update A007A001 set A0724='99'");
    session.MainCn.Execute("update A058A001 set E5806='01'");
    messages.clear();
    press("Calc");
    // The question about what was changed by hand, and the reason.
    ASSERT_EQ(messages.shown().size(), 2u);
    EXPECT_EQ(messages.shown()[1].title, "工资管理");
    EXPECT_TRUE(window()->command("Calc")->isEnabled());
    EXPECT_FALSE(window()->command("SaveToBuffer")->isEnabled());
}

// The value is typed and Enter not pressed yet.
TEST_F(BusinessWindowTest, AnOpenCellIsWrittenBeforeACommandLocksTheList) {
    installation.change("update GZ_BusinessItem set overstate=0 where BIName=?", {step});
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    // Goes to the wage column and types without Enter, so the cell stays open. Each key is sent to
    // the widget that has the focus at that moment, because the first one opens an editor that
    // takes the rest. The limit of 100 steps ends the search if the column isn't there.
    const auto type = [&](const char* amount) {
        testing::activate(*main);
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
    messages.clear();
    type("7001");
    press("History");
    EXPECT_EQ(written("7001"), 1);
    // The second press hides the former records again, so the next amount is typed into the same
    // view as the first.
    press("History");
    type("7002");
    press("checkok");
    EXPECT_EQ(written("7002"), 1);
    EXPECT_EQ(messages.texts().size(), 1);  // for whom he decides
}

// 何俊 has 587 in grade 23, step 06, and 410 for his post; each further step brings 33.
TEST_F(BusinessWindowTest, CellsCorrectedByHand) {
    const QString who =
        " where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from A001A001 where "
        "A0101='何俊')";
    session.StandardCn.Execute("update A055A001 set E5504=2021,E5507=2024" + who);
    session.StandardCn.Execute("update A058A001 set E5806='23',E5804='06',E5803=410,E5805=587,C5804=997" +
                               who);
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    // The values follow from the figures above. The calculation gives step 07 with 587 + 33 = 620
    // and a total of 620 + 410 = 1030. Typing 08 gives 653 and 1063, and typing 05 gives 587 - 33
    // = 554 and 964.
    const auto wage = [&] {
        const ado::Recordset row = session.MainCn.Execute("select E5804,E5805,C5804 from A058A001" + who);
        return (row.row().text(0) + " " + row.row().text(1) + " " + row.row().text(2)).toStdString();
    };
    const auto goTo = [&](const QString& field) {
        testing::activate(*main);
        grid().setFocus();
        // The search goes downward and has no limit, so the person must stand in the current row
        // or below it. Later calls begin where the last one ended, on that same person.
        while (grid().CurrentA0100() !=
               session.StandardCn.value("select A0100 from A001A001 where A0101='何俊'").toString())
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Home);
        for (int i = 0; i < 100 && grid().ColFieldName() != field; ++i)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
    };
    goTo("E5804");
    for (const char key : {'0', '8'}) QTest::keyClick(QApplication::focusWidget(), key);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(testing::waitFor([&] { return wage() == "08 653 1063"; })) << wage();
    // The officer decides whether a calculation may take it back.
    messages.clear();
    // One answer for each of the three calculations. Cancel stops the first, Yes keeps the typed
    // step 08 in the second, and No lets the third compute step 07 again.
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Yes, desktop::Answer::No});
    press("Calc");
    press("Calc");
    EXPECT_EQ(wage(), "08 653 1063");
    EXPECT_EQ(messages.shown()[0].names, QStringList("何俊"));
    press("Calc");
    EXPECT_EQ(wage(), "07 620 1030");
    // What the program computed isn't an edit that can be taken back, and nobody else is blamed for it.
    EXPECT_FALSE(window()->command("mnuundo")->isEnabled());

    // A paper that is opened from within the cell has the new amount, too.
    goTo("E5804");
    for (const char key : {'0', '8'}) QTest::keyClick(QApplication::focusWidget(), key);
    press("djb");
    const reports::Sheet& form = window()->findChild<reports::VqxReport*>()->sheet();
    bool isShown = false;
    for (int row = 1; row <= form.rowCount(); ++row)
        for (int column = 1; column <= form.columnCount(); ++column)
            isShown |= form.text(row, column).contains("653");
    EXPECT_TRUE(isShown);
    window()->findChild<QAction*>("back")->trigger();

    // So has the list when the officer is asked whether to save it.
    goTo("E5804");
    for (const char key : {'0', '5'}) QTest::keyClick(QApplication::focusWidget(), key);
    // Cancel stops the save, but the open cell was already written when the question came. So step
    // 05 and its amounts are in the list although nothing was saved.
    messages.answer({desktop::Answer::Cancel});
    press("SaveToBuffer");
    EXPECT_EQ(wage(), "05 554 964");

    // The text is written past the list, so a refresh must bring it in before the Delete key can
    // clear it. The check below takes null and an empty text as the same.
    session.MainCn.Execute("update A058A001 set M5802='同意'" + who);
    press("Refresh");
    goTo("M5802");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Delete);
    EXPECT_EQ(session.MainCn.value("select isnull(M5802,'') from A058A001" + who).toString(), "");
}

TEST_F(BusinessWindowTest, TheSamePersonStaysInFrontWhenFormerRecordsAreShown) {
    open(step);
    choosePersons();
    const int persons = grid().RecordCount();
    // Moves away from the first row, where a person could stay in front by chance. Further down,
    // former records push the rows apart, and the position has to follow the person and not the
    // row number.
    grid().RestorePosition({persons - 1, 1, 0});
    const QString who = grid().CurrentA0100();
    press("History");
    EXPECT_GT(grid().RecordCount(), persons);
    EXPECT_EQ(grid().CurrentA0100(), who);
    press("History");
    EXPECT_EQ(grid().CurrentA0100(), who);
}

TEST_F(BusinessWindowTest, ABusinessWithoutAConditionSaysHowToChoose) {
    open("01、职务变动");
    testing::onDialog("FrmPickstaff", [](QWidget& dialog) {
        const auto* hint = dialog.findChild<QLabel*>("hint");
        EXPECT_TRUE(hint && hint->isVisible());
        dynamic_cast<QDialog&>(dialog).reject();
    });
    press("Person");
}

TEST_F(BusinessWindowTest, OnlyPersonsOfTheUnitAreProposed) {
    // Opens the business for unit 01, with or without the units below it, notes what the dialog
    // proposes and closes both again. The number starts at -1, so a dialog that didn't appear
    // can't pass for one that proposes 0 persons.
    const auto proposed = [&](bool withSubUnits) {
        session.chooseUnit("01", withSubUnits);
        session.saveEnvironment();
        open(step);
        int persons = -1;
        QString reason;
        testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
            persons = dialog.findChild<pickstaff::SelPerson*>()->ToTalPerson();
            EXPECT_EQ(dialog.findChild<QLabel*>("lblCount")->text(), QString("已选择 %1 人").arg(persons));
            reason = dialog.findChild<QLabel*>("lblCondition")->text();
            testing::picture(dialog, "business-nobody");
            dynamic_cast<QDialog&>(dialog).reject();
        });
        press("Person");
        press("Close");
        EXPECT_TRUE(testing::waitFor([&] { return !window(); }));
        return std::pair(persons, reason);
    };
    // From here to the loop, four persons each get a reason of their own to be left out: no
    // assessment for last year, a first grading not yet approved, no year to count from, and a
    // transfer not yet approved.
    session.StandardCn.Execute(
        "delete from A025A001 where year(A2510)=year(getdate())-1 and A0100=(select A0100 from A001A001 "
        "where A0101='钱晓东')");
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,A5515) select B0110,A0100,100,'1000000000',"
        "'4,04、转正定级,##GZ1','14' from A001A001 where A0101='韩雪'");
    session.StandardCn.Execute(
        "update A055A001 set E5507=null where left(Status,1)='1' and A0100=(select A0100 from A001A001 where "
        "A0101='郑海燕')");
    const QString newcomer = "A0100=(select A0100 from A001A001 where A0101='冯小宁')";
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2) select "
        "B0110,A0100,200,'1000000000','9,12、工作调动人员工资确定,##GZ2' from A001A001 "
        "where A0101='冯小宁'");
    // The person who was transferred has no wage records either. That alone would be a reason as
    // well, but the name may appear just once, with the transfer.
    for (const char* set : {"A055A001", "A058A001"})
        session.StandardCn.Execute(QString("delete from %1 where ").arg(set) + newcomer);
    const auto [all, rule] = proposed(true);
    EXPECT_GT(all, 3);
    EXPECT_TRUE(rule.contains("没有“档次（薪级）计算年度”：郑海燕。")) << rule.toStdString();
    EXPECT_EQ(rule.count("年度考核累计两年称职以上"), 1);
    EXPECT_TRUE(rule.contains("年度的考核结果：钱晓东。")) << rule.toStdString();
    EXPECT_TRUE(rule.contains("转正定级还没有批准：韩雪。")) << rule.toStdString();
    EXPECT_TRUE(rule.contains("调入人员的工资还没有批准：冯小宁。")) << rule.toStdString();
    EXPECT_EQ(rule.count("冯小宁"), 1) << "nobody should type his wage";
    // The unit may have no persons of its own, so the expected text depends on this number. If
    // there are some, they are made unfit next: one year lies far ahead, and their wage records
    // are deleted.
    const int own = count("A001A001 where B0110='01'");
    session.StandardCn.Execute("update A055A001 set E5507=2099 where B0110='01'");
    session.StandardCn.Execute("delete from A058A001 where B0110='01'");
    const auto [persons, reason] = proposed(false);
    EXPECT_EQ(persons, 0);
    EXPECT_TRUE(reason.contains(own ? "都不符合本业务的条件" : "没有机关公务员")) << reason.toStdString();
    const QString first =
        session.StandardCn.value("select top 1 A0101 from A001A001 where B0110='01' order by B0110,ID")
            .toString();
    // Compares two truths: the first person is named as having no wage record exactly if the unit
    // has persons. With none, the name is empty and the text must be missing altogether.
    EXPECT_EQ(reason.contains("没有“工资”记录：" + first), own > 0) << reason.toStdString();
}

TEST_F(BusinessWindowTest, TheListShowsTheOpenBusinessAndFollowsTheCategory) {
    auto* bar = main->findChild<QTreeWidget*>("ListBar");
    const QPoint place = bar->mapTo(main.get(), QPoint());
    open(step);
    EXPECT_EQ(bar->mapTo(main.get(), QPoint()), place);  // where a second click goes
    // A business is open already, so the click on another one must not change it, and the mark in
    // the list stays on the open one.
    open("8、级别晋升工资");
    EXPECT_EQ(bar->currentItem()->text(0), step);
    main->findChild<QAction*>("mnuXcxx")->trigger();
    open(step);
    EXPECT_TRUE(window()->isVisible());
    // The keys have to stay on the businesses: Up from the first one doesn't reach the heading
    // above it. A double click on that heading must not fold the list either.
    bar->setCurrentItem(bar->topLevelItem(0)->child(0));
    QTest::keyClick(bar, Qt::Key_Up);
    EXPECT_EQ(bar->currentItem(), bar->topLevelItem(0)->child(0));
    const auto* last = bar->topLevelItem(0)->child(bar->topLevelItem(0)->childCount() - 1);
    QTest::keyClick(bar, Qt::Key_End);
    while (bar->currentItem()->parent() != bar->topLevelItem(0)) QTest::keyClick(bar, Qt::Key_Up);
    EXPECT_EQ(bar->currentItem(), last);
    QTest::mouseDClick(bar->viewport(), Qt::LeftButton, {},
                       bar->visualItemRect(bar->topLevelItem(0)).center());
    EXPECT_TRUE(bar->topLevelItem(0)->isExpanded());
    // Asks whether a label in the status bar begins with the text. The bar tells the row while the
    // business is in front and the unit on the home page, though the business remains open.
    const auto says = [&](const QString& text) {
        return std::ranges::any_of(main->findChild<QStatusBar*>()->findChildren<QLabel*>(),
                                   [&](const QLabel* panel) { return panel->text().startsWith(text); });
    };
    EXPECT_TRUE(says("行："));
    auto* pages = main->findChild<QTabWidget*>("pages");
    pages->setCurrentIndex(0);
    EXPECT_TRUE(says("单位："));
    press("Close");  // from there
    EXPECT_TRUE(testing::waitFor([&] { return !window(); }));
    // The unit can be changed again once no page stands beside the home page, so the second one
    // has to go too.
    delete pages->widget(1);  // the wage records
    EXPECT_TRUE(main->findChild<QWidget*>("cmdUnit")->isEnabled());
    // The same user chose another category at another desk, and then loses the right to it.
    session.StandardCn.Execute(
        "update GZ_InitPD set PersonType='A002',PT_Dec='事业单位工作人员' where Users='LI'");
    messages.clear();
    // The first click meets the changed category: it opens nothing and says so, but the session
    // takes the new category over. That is why a business of the other category can be opened
    // next.
    open(step);
    EXPECT_FALSE(window());
    EXPECT_EQ(messages.texts(), QStringList("当前人员类别已改为“事业单位工作人员”，请重新选择。"));
    open("2、正常晋升工资");
    ASSERT_TRUE(window());
    press("Close");
    EXPECT_TRUE(testing::waitFor([&] { return !window(); }));
    // The right to the new category is taken away while the session still works in it. The next
    // click opens nothing, and the session falls back to A001, which is still allowed.
    installation.change("update SM_User_Privileges set TYPE_PRIV='(''A001'',''C001'')' where UserName='LI'");
    open("2、正常晋升工资");
    EXPECT_FALSE(window());
    EXPECT_EQ(session.PersonType, "A001");
}

TEST_F(BusinessWindowTest, AFailedChoiceKeepsThoseWhoWereNotChosen) {
    open(step);
    testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
        const QString table = dialog.findChild<pickstaff::SelPerson*>()->TblTemp;
        // Takes the mark from one person, who would be dropped from the table by a successful
        // choice. The count is taken with that person in it and must be the same after the
        // failure.
        session.StandardCn.Execute("update " + table +
                                   " set Checked='0' where A0100=(select min(A0100) from " + table + ")");
        const int all = count(table);
        // The guard refuses every write on this connection, so the choice fails after the question
        // is answered. It is removed before the checks so that the rest of the test can write
        // again.
        session.MainCn.setWriteGuard([](const QString&, ado::Connection::Write) { return false; });
        messages.clear();
        dialog.findChild<QPushButton*>("SpbOk")->click();
        session.MainCn.setWriteGuard({});
        EXPECT_EQ(messages.texts().size(), 2);  // the question and the failure
        EXPECT_EQ(count(table), all);
        dynamic_cast<QDialog&>(dialog).reject();
    });
    press("Person");
}

TEST_F(BusinessWindowTest, AfterACutANewLoginGoesOn) {
    // The test ends connections on a server, and an installation in a folder has none.
    if (installation.isFolder()) GTEST_SKIP() << "nothing to cut";
    open(step);
    choosePersons();
    press("Init");
    press("Calc");
    // Ends the other connections to this database but not the one that sends the statement. The
    // session learns of it with its next command, here the save.
    ado::Postgres(installation.server(), {}, {})
        .direct(
            "select pg_terminate_backend(pid) from pg_stat_activity where datname=current_database() and "
            "pid<>pg_backend_pid()");
    messages.clear();
    press("SaveToBuffer");
    // Becoming active makes the window look at its data, which can't work now. It must not add a
    // message of its own to the two that are there.
    QEvent activation(QEvent::WindowActivate);  // when the message closes
    QApplication::sendEvent(window(), &activation);
    ASSERT_EQ(messages.shown().size(), 2);  // the other one is about printing
    EXPECT_TRUE(messages.texts().last().contains("重新登录"));
    ASSERT_TRUE(window());
    testing::onDialog("frmLogin", [&](QWidget& login) {
        login.findChild<QLineEdit*>("txtPassword")->setText(installation.password());
        login.findChild<QPushButton*>("cmdOK")->click();
    });
    main->findChild<QAction*>("mnuLogin")->trigger();
    EXPECT_EQ(messages.shown().size(), 2);
    ASSERT_TRUE(main->goesOn());
    // The pointer is moved out of the old window, which is then replaced. The new window refers to
    // this session, so the session must live as long as the window does.
    const std::unique_ptr<Session> next = main->takeNext();
    main = std::make_unique<frmmain>(*next);
    main->onBusiness(ShowBusiness);
    main->load();
    main->show();
    open(step);
    choosePersons();
    EXPECT_GT(grid().RecordCount(), 3);
    // The save failed when the connection was cut, so no row of it may be found through the new
    // connection.
    EXPECT_EQ(next->StandardCn.value("select count(*) from GZ_A058A001").toInt(), 0);
    // main belongs to the fixture and would outlive next, which is local to this test. It has to
    // go first, as it keeps a reference to that session.
    main.reset();
}

TEST_F(BusinessWindowTest, ASecondUserIsSentAway) {
    Session other;
    ASSERT_EQ(other.open({installation.server(), "Wage", "SA", installation.password()}, "WageCalc"), 0);
    // A second session holds the lock for this category as long as the variable lives. It is
    // declared after the session, so it is released while that connection is still open.
    const business::BusinessLock lock(other.MainCn, "A001");
    open(step);
    EXPECT_FALSE(window());
    EXPECT_EQ(messages.texts(),
              QStringList("有其他用户正在操作，请稍后再试。\n打开业务窗口的用户：系统管理员（SA）"));
    // The refused attempt must not leave the session marked as having a business open.
    EXPECT_FALSE(session.BusinessWindowOpen);
}

}  // namespace
