// No window may be deaf, however many persons an office has.
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScopeGuard>
#include <QTableView>
#include <QTest>
#include <QThread>

#include "ado/Patience.h"
#include "cards/Cardpad.h"
#include "common/Procedures.h"
#include "common/Records.h"
#include "paydesk/Business.h"
#include "paydesk/FrmCxtj.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmmain.h"
#include "signoff/frmMain.h"
#include "staff/tests/StaffWindow.h"
#include "start/dlgProgress.h"
#include "testing/Program.h"
#include "testing/Pulse.h"
#include "transfer/frmTransfer.h"

namespace {

// Every case drives real windows and hands each slow step to one shared pulse. The base class
// lends the installation, the open window and the message log; the helpers here add the fixed
// clock, the measuring and the login.
class LargeOffice : public staff::StaffWindow {
  protected:
    // The clock stands at 8:00 on 9 March 2026 before any session opens, so that results which
    // depend on the date do not change with the day of the run.
    LargeOffice() {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
    }
    // The clock is set for the whole program and not for this object, so a null time has to give
    // it back, or the next test would inherit March 2026.
    ~LargeOffice() override { ado::setServerTime({}); }

    // Calls may be nested: an act that opens a dialog is measured as a whole, and the button
    // pressed within the dialog is measured again under its own name.
    void measure(const char* name, const std::function<void()>& act) { pulse.measure(name, act); }
    // The office is a parameter because one test logs in to two of them: the one that reports and
    // the superior one that receives. Each brings its own server and password.
    start::Work work(const testing::Installation& office) {
        return {{office.server(), "Wage", "SA", office.password()}, "A001", "", "01", {}};
    }

    testing::Pulse pulse;
};

// One long path whose steps build on each other: persons are chosen, prepared, computed, corrected
// and saved, then reported to a file, which a second installation receives and audits. No step can
// be left out or moved without changing what the later ones find.
TEST_F(LargeOffice, ComputesReportsAndAuditsTheWagesOfEverybody) {
    paydesk::Session desk;
    ASSERT_EQ(desk.open(work(installation).login, "WageCalc"), 0);
    desk.PersonType = "A001";
    std::unique_ptr<paydesk::frmmain> main;
    measure("Paydesk", [&] {
        main = std::make_unique<paydesk::frmmain>(desk);
        main->load();
        main->show();
    });
    const auto items = start::wageBusinesses(desk.StandardCn, desk.SysCommon, "A001", "C001");
    // The name has to match in full, number and punctuation included. The iterator is compared
    // with the end before it is dereferenced.
    const auto item =
        std::ranges::find(items, QString("1、正常晋升工资"), &start::BusinessItem::BusinessItemName);
    ASSERT_NE(item, items.end());
    desk.business = *item;
    desk.BusinessTypeCode = "UB";
    measure("open a business", [&] { paydesk::ShowBusiness(desk, *main); });
    auto* business = main->findChild<paydesk::frmBusinessMain*>();
    ASSERT_TRUE(business);
    // The assertion leaves only this lambda. A disabled command therefore marks the test as failed
    // and is not triggered, but the steps after it still run.
    const auto press = [&](const char* key) {
        ASSERT_TRUE(business->command(key)->isEnabled()) << key;
        business->command(key)->trigger();
    };
    // What the dialog is to be answered with is arranged before the command that opens it; the
    // same order holds for every dialog and file choice below.
    measure("choose persons", [&] {
        testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
            measure("confirm them", [&] { dialog.findChild<QPushButton*>("SpbOk")->click(); });
        });
        press("Person");
    });
    // This count is the yardstick for the rest: the message after saving and the list of the
    // superior office must both give the same number.
    const int persons = business->findChild<grid::Rowpad*>("RowpadBMain")->RecordCount();
    EXPECT_GT(persons, 3);
    measure("prepare", [&] { press("Init"); });
    measure("compute", [&] { press("Calc"); });
    measure("a roster of them", [&] { press("hmc"); });
    business->findChild<QAction*>("back")->trigger();
    auto& grid = *business->findChild<grid::Rowpad*>("RowpadBMain");
    // The cursor goes to the first column and then right until it stands on E5805; the limit of
    // 100 steps ends the search if there is no such column. The focus widget is asked for anew at
    // each key because an editor may take the focus in between. Events are processed inside the
    // measure, so that what the entry sets off counts too.
    measure("type a cell", [&] {
        testing::activate(*main);
        grid.setFocus();
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Home);
        for (int i = 0; i < 100 && grid.ColFieldName() != "E5805"; ++i)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
        QTest::keyClicks(QApplication::focusWidget(), "7001");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QApplication::processEvents();
    });
    measure("a person's card", [&] { press("mb"); });
    // The search starts at the card's parent, since an action called "back" is also found from the
    // business window itself.
    business->findChild<cards::Cardpad*>()->parent()->findChild<QAction*>("back")->trigger();
    measure("save", [&] { press("SaveToBuffer"); });
    EXPECT_TRUE(messages.texts().last().startsWith(QString("已保存 %1 人的业务数据。").arg(persons)));
    // Only the ticking is measured. The dialog is then closed without another button being
    // pressed.
    testing::onDialog("frmchexiaoCheck", [&](QWidget& dialog) {
        measure("choose all of these", [&] { dialog.findChild<QCheckBox*>("Check1")->click(); });
        dialog.close();
    });
    measure("what can be done again", [&] { press("congzuo"); });
    // One path serves both ends: upSend writes the report there, and the superior office is given
    // the same file to receive.
    const QString file = home.path() + "/report.gzb";
    testing::chooseFile("RemoteTransfer", file);
    measure("report", [&] { press("upSend"); });
    measure("close the business", [&] { business->close(); });
    // A deferred deletion is not carried out by merely going on in the test, so it is forced here.
    // Otherwise the closed window could still be a child of main, and the search after the next
    // opening might find the old one.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    measure("open the next", [&] { paydesk::ShowBusiness(desk, *main); });
    EXPECT_TRUE(main->findChild<paydesk::frmBusinessMain*>()->close());

    // A second installation with its own server, so the persons counted there can only have come
    // through the file.
    const testing::Installation superior;
    signoff::Session approval;
    ASSERT_EQ(approval.open(start::suiteProgram("Signoff"), work(superior)), 0);
    signoff::frmMain signoff(approval);
    signoff.load();
    signoff.show();
    testing::chooseFile("RemoteTransfer", file);
    measure("receive", [&] { signoff.command("receive")->trigger(); });
    EXPECT_EQ(signoff.findChild<grid::Rowpad*>("Rowpadmain")->RecordCount(), persons);
    // The audit runs while "open the audit" is still being measured, because the dialog is
    // answered from within that command.
    testing::onDialog("frmAudit", [&](QWidget& dialog) {
        measure("audit", [&] { dialog.findChild<QPushButton*>("sbnBegin")->click(); });
        dialog.findChild<QPushButton*>("SuperBtn1")->click();
    });
    measure("open the audit", [&] { signoff.command("audit")->trigger(); });
    EXPECT_TRUE(signoff.command("save")->isEnabled());
    measure("give up", [&] { signoff.close(); });
}

// Looks for wage records by a condition and gives all that were found one amount, then asks the
// database, not the window, whether any was missed.
TEST_F(LargeOffice, FindsAndMendsWageRecords) {
    paydesk::Session desk;
    ASSERT_EQ(desk.open(work(installation).login, "WageCalc"), 0);
    paydesk::frmmain main(desk);
    main.load();
    main.show();
    measure("wage records", [&] { main.findChild<QAction*>("mnuXcxx")->trigger(); });
    auto& records = *main.findChild<paydesk::FrmCxtj*>();
    const auto press = [&](const char* key) { records.findChild<QAction*>(key)->trigger(); };
    auto& sets = *records.findChild<QComboBox*>("cmb_zj");
    // Setting the index from code does not emit activated, which Qt keeps for a choice by the
    // user, so the signal is emitted by hand in the measured step.
    sets.setCurrentIndex(sets.findData("A058"));
    measure("another set", [&] { emit sets.activated(sets.currentIndex()); });
    testing::onDialog("frmJDCX", [](QWidget& dialog) {
        auto& fields = *dialog.findChild<QComboBox*>("cboZBX");
        fields.setCurrentIndex(fields.findText("级别工资"));
        dialog.findChild<QComboBox*>("cboOperator")->setCurrentIndex(1);
        dialog.findChild<QLineEdit*>("txtValue")->setText("800");
        dialog.findChild<QPushButton*>("cmdEnter")->click();
    });
    measure("a query", [&] { press("jdquery"); });
    press("Edit");
    testing::onDialog("DAfrmBatModify", [&](QWidget& dialog) {
        auto& fields = *dialog.findChild<QComboBox*>("cboField");
        fields.setCurrentIndex(fields.findText("级别工资"));
        QTest::keyClicks(dialog.findChild<QLineEdit*>("ssCond"), "1234");
        measure("one amount for all", [&] { dialog.findChild<QPushButton*>("cmdExec")->click(); });
    });
    measure("the window for it", [&] { press("plxg"); });
    // The new amount 1234 is itself above 800, so changed records still meet the first condition
    // and have to be excluded by the second. What would remain is a current record above 800 that
    // the change passed over.
    EXPECT_EQ(desk.StandardCn.value("select count(*) from A058A001 where left(Status,1)='1' and E5805>800 "
                                    "and E5805<>1234"),
              0);
}

// Goes through the list in the ways that touch all its rows: a sub-set, the last row, the check of
// values, a search and a workbook.
TEST_F(LargeOffice, ListsEverybody) {
    measure("Staffbook", [&] { open(); });
    grid::Rowpad& grid = list().mainList();
    const int persons = grid.RecordCount();
    measure("list of a sub-set", [&] { list().setMainSet("A025"); });
    // A person can have several records in a sub-set, so there must be more rows than there were
    // persons.
    EXPECT_GT(grid.RecordCount(), persons);
    // The last row may still be empty right after scrolling, as its text can arrive later. The
    // step ends when that text is there, not when the scrolling is done.
    measure("its rest", [&] {
        QTableView& view = *grid.findChild<QTableView*>();
        view.scrollToBottom();
        const QModelIndex last = view.model()->index(view.model()->rowCount() - 1, 0);
        EXPECT_TRUE(testing::waitFor([&] { return !last.data().toString().isEmpty(); }, 60'000));
    });
    measure("check its values", [&] { grid.CheckFields(); });
    // The text is one that should not occur, so the search cannot stop early at a match.
    testing::onDialog("dlgRowpadFind", [&](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtText")->setText("没有这个");
        measure("find a text", [&] { dialog.findChild<QPushButton*>("cmdNext")->click(); });
        dialog.close();
    });
    grid.FindRecord();
    list().setMainSet("A001");
    measure("list as workbook", [&] { grid.ExportData(grid::Rowpad::Workbook, home.path() + "/list.xlsx"); });
    EXPECT_TRUE(QFile::exists(home.path() + "/list.xlsx"));
}

TEST_F(LargeOffice, ChangesMovesAndDeletesEverybody) {
    open();
    action("YnEdit")->trigger();
    list().setMainSet("A058");
    // Counts in the database itself, so the window's own idea of its list plays no part in the
    // checks.
    const auto count = [&](const char* table) {
        return session.StandardCn.value("select count(*) from " + QString(table)).toInt();
    };
    const int records = count("A058A001"), persons = count("A001A001"), others = count("A001A002");
    measure("copy records", [&] { action("menu_BatCopy")->trigger(); });
    EXPECT_GT(count("A058A001"), records);

    testing::onDialog("frmTransfer", [&](QWidget& dialog) {
        testing::activate(dialog);
        auto& from = *dialog.findChild<transfer::PersonTree*>("TreeView2");
        const QModelIndex first = from.nodes().find("0101");
        from.setCurrentIndex(first);
        auto& category = *dialog.findChild<QComboBox*>("Combo2");
        category.setCurrentIndex(category.findData("A002"));
        measure("take a unit", [&] { dialog.findChild<QPushButton*>("cmdTake")->click(); });
        measure("move it", [&] { dialog.findChild<QPushButton*>("cmdOK")->click(); });
    });
    action("mnuLT")->trigger();
    // The number moved is taken from what A001A001 lost and must equal what A001A002 gained: with
    // 50 and 10 before and 38 left, 12 have moved and the other table must hold 22.
    const int moved = persons - count("A001A001");
    EXPECT_GT(moved, 0);
    EXPECT_EQ(count("A001A002"), others + moved);

    // The list still stands on the wage set A058, so it is brought back to A001 before persons are
    // deleted.
    list().setMainSet("A001");
    measure("delete everybody", [&] { action("mnuBathDelete")->trigger(); });
    EXPECT_EQ(count("A001A001"), 0);
}

TEST_F(LargeOffice, MovesAListToAnotherPlace) {
    open();
    const auto here = [&] {
        return session.StandardCn.value("select count(*) from A001A001 where E0122='010202'").toInt();
    };
    const int before = here();
    // Unlike the move of a whole unit, this one lists the persons below "01", selects all of them
    // and names a target in the other tree. The target must be current before cmdTake is clicked.
    testing::onDialog("frmTransfer", [&](QWidget& dialog) {
        testing::activate(dialog);
        const auto press = [&](const char* name, const char* button) {
            measure(name, [&] { dialog.findChild<QAbstractButton*>(button)->click(); });
        };
        auto& from = *dialog.findChild<transfer::PersonTree*>("TreeView2");
        auto& to = *dialog.findChild<transfer::PersonTree*>("TreeView1");
        from.setCurrentIndex(from.nodes().find("01"));
        press("list those of a unit", "ChkMany");
        dialog.findChild<QListView*>("List1")->selectAll();
        to.setCurrentIndex(to.nodes().find("010202"));
        press("take them", "cmdTake");
        press("move them", "cmdOK");
    });
    action("mnudz")->trigger();
    EXPECT_GT(here(), before);
}

TEST_F(LargeOffice, LooksAtTheOpenBusinessesOfEverybody) {
    open();
    // Gives each person one open business straight in the table, without computing any. Afterwards
    // the list must show as many as before, neither losing nor doubling anybody.
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2) select B0110,A0100,5000,'1000000000',"
        "'1,1、正常晋升工资,##1' from A001A001");
    const int persons = list().shownCount();
    measure("open businesses", [&] { action("mnulookall")->trigger(); });
    EXPECT_EQ(list().shownCount(), persons);
    measure("leave them", [&] { action("back")->trigger(); });
    EXPECT_FALSE(list().showsBusinesses());
}

// Who changes everybody's wages again and again.
TEST_F(LargeOffice, GoesOnBesideASecondUser) {
    // The loop has no end of its own and goes on until the program object ends it. Each round
    // holds its transaction for 400 ms after touching every wage row and leaves 200 ms free, so
    // whoever comes beside it often has to wait. Setting E5803 to itself keeps the amounts as they
    // are.
    testing::Program other([&] {
        ado::Connection own;
        installation.open(own, "Wage", "LI");
        for (;;) {
            ado::Transaction all(own, "A001");
            own.Execute("update A058A001 set E5803=E5803");
            QThread::msleep(400);
            all.commit();
            QThread::msleep(200);
        }
    });
    start::showWaits();
    // The handler for waits belongs to the whole program, so the guard removes it however the test
    // is left.
    const auto shown = qScopeGuard([] { ado::onWait({}); });
    measure("start beside another one", [&] { open(); });
    common::Records wages(session.StandardCn, {"A058", "A001"});
    for (const char* unit : {"0101", "0102"}) {
        measure("another unit beside him", [&] { choose(unit); });
        const common::PersonKey person{list().mainList().CurrentB0110(), list().mainList().CurrentA0100()};
        // The number of the current record is read before the addition; a higher one afterwards
        // shows that the new record was written and has become the current one.
        const int before = wages.currentId(person);
        measure("a record beside him", [&] { wages.add(person, {{"E5803", 600}}); });
        EXPECT_GT(wages.currentId(person), before);
    }
}

// A list that paints asks for no row while others have the databases, and shows it as soon as it can.
TEST_F(LargeOffice, ListsArePaintedWhileOthersWork) {
    open();
    // The condition is never true, so this simply waits out its 100 ms and lets the opened window
    // settle.
    testing::waitFor([] { return false; }, 100);
    grid::Rowpad& grid = list().mainList();
    const QAbstractItemModel& rows = *grid.findChild<QTableView*>()->model();
    const QString name = grid.CurrentID();
    // This reading is dropped; the limit of 200 is meant for what happens from here on.
    pulse.longest();
    start::withProgress("正在计算...", nullptr, [&] {
        // The rereading is handed to the thread that owns the grid, while the work sleeps 600 ms.
        // If that sleep held up the window, the longest pause would exceed 200.
        QMetaObject::invokeMethod(&grid, [&grid] { grid.ReadAgain(); });
        QThread::msleep(600);
    });
    EXPECT_LE(pulse.longest(), 200);
    EXPECT_FALSE(name.isEmpty());
    EXPECT_EQ(grid.CurrentID(), name);
    // The grid counts columns from 1 and the model from 0, hence the subtraction.
    EXPECT_FALSE(rows.index(0, grid.CurrentCol() - 1).data().toString().isEmpty());
}

}  // namespace
