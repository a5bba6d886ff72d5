/*
 * Plays an approval through from the reporting unit's package to the answer that the unit takes
 * back. The fixture has three people computed and reported and shows the approval window to the
 * user LI; the tests then trigger window commands by key and compare the grid, messages, enabled
 * commands and stored wages. File choices and modal dialog handlers are prepared before the
 * command that needs them, because the command returns only after they are done. Receiving opens
 * the business, and the audit must come before approving, sending or saving. Rights are changed in
 * the office's database while the session stays open.
 */
#include <gtest/gtest.h>

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMainWindow>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>
#include <atomic>
#include <thread>

#include "ado/Turn.h"
#include "desktop/Messages.h"
#include "exchange/tests/ReportingUnit.h"
#include "grid/Rowpad.h"
#include "persons/TraPerson.h"
#include "signoff/frmMain.h"
#include "testing/Dialogs.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using namespace signoff;
using testing::wageOf;

namespace {

// 李梅 was reported with an amount that no standard knows.
struct SignoffTest : testing::Test {
    void SetUp() override {
        // Sets E5805 to 1500 for 李梅, where the audit computes 1141, so one of the three fails. A
        // failed ASSERT in SetUp keeps the test body from running, so no test meets a null window.
        ASSERT_EQ(unit.compute({"何俊", "李梅", "陈志明"}, "E5805=1500", "李梅"), 3);
        ASSERT_EQ(unit.report(), 3);
        ASSERT_EQ(open(session, "LI"), 0);
        window = std::make_unique<frmMain>(session);
        window->load();
        window->resize(1280, 760);
        window->show();
    }
    // Passes on the result of Session::open: 0 lets the user in, and the last test expects 105 for
    // WANG.
    int open(Session& session, const QString& user) {
        return session.open(start::suiteProgram("Signoff"),
                            {.login = {office.server(), "Wage", user, office.password()}});
    }
    // A failed ASSERT leaves press but not the test, which goes on with the failure recorded and
    // the command not triggered.
    void press(const char* command) {
        ASSERT_TRUE(window->command(command)->isEnabled()) << command;
        window->command(command)->trigger();
    }
    // The keys come out in the order of this list, so expected lists must keep it too. Commands
    // such as check, checkok, mb and insert are not covered.
    QStringList enabled() {
        QStringList out;
        for (const char* key : {"receive", "count", "audit", "approve", "send", "save", "Checkin", "table"})
            if (window->command(key)->isEnabled()) out << key;
        return out;
    }
    // Looks up the A0100 of the name and moves the current row down from row 1 until the grid
    // stands on that person. A row that already fits is left as it is, and the ASSERT catches a
    // name that is in no row.
    void choose(const QString& name) {
        auto* grid = window->findChild<grid::Rowpad*>("Rowpadmain");
        const QVariant person = session.MainCn.value("select A0100 from A001A001 where A0101=?", {name});
        for (int row = 1; row <= grid->RecordCount() && grid->CurrentA0100() != person; ++row)
            grid->RestorePosition({row, 1, 0});
        ASSERT_EQ(grid->CurrentA0100(), person);
    }
    // Audits, and looks at who fails: "级别工资 1141 1500".
    QString audit() {
        QString seen;
        testing::onDialog("frmAudit", [&](QWidget& dialog) {
            auto* list = dialog.findChild<QTreeWidget*>("lvwAudit");
            // Before sbnBegin is clicked, the list must not yet claim that reported and computed
            // values agree.
            EXPECT_NE(list->topLevelItem(0)->text(0), "报送值与计算值相同");
            dialog.findChild<QPushButton*>("sbnBegin")->click();
            testing::picture(dialog, "signoff-audit");
            for (int column = 0; column < 3; ++column)
                seen += (column ? " " : "") + list->topLevelItem(0)->text(column);
            dialog.findChild<QPushButton*>("SuperBtn1")->click();
        });
        // The handler above runs inside this call and fills seen, which would still be empty if
        // the dialog did not appear.
        press("audit");
        return seen;
    }

    // Members are destroyed in reverse order, so the window goes before the session it was built
    // on, and home is there before the unit and the office are set up.
    testing::UserFolder home;
    testing::ReportingUnit unit;
    testing::Installation office;
    Session session;
    std::unique_ptr<frmMain> window;
    desktop::Messages messages;
};

TEST_F(SignoffTest, FromTheReportToTheAnswer) {
    EXPECT_EQ(enabled(), QStringList("receive"));
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    // The commands approve, send and save stay disabled until the audit has run. The grid can be
    // edited until then and is locked afterwards.
    EXPECT_EQ(enabled(), QStringList({"count", "audit", "Checkin", "table"}));
    auto* grid = window->findChild<grid::Rowpad*>("Rowpadmain");
    EXPECT_EQ(grid->RecordCount(), 3);
    EXPECT_TRUE(grid->AllowEdit);
    testing::picture(*window, "signoff-received");
    press("count");
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_EQ(audit(), "级别工资 1141 1500");
    EXPECT_TRUE(messages.texts().last().contains("共上报 3人"));
    EXPECT_EQ(enabled(), QStringList({"count", "audit", "approve", "send", "save", "Checkin", "table"}));
    EXPECT_FALSE(grid->AllowEdit);
    constexpr int besideTheName = 5;
    grid->RestorePosition({1, 1, besideTheName});
    EXPECT_EQ(grid->ColFieldName(), "M5824");
    press("check");
    // This form does not hold up its command, so it is looked for in the window afterwards instead
    // of through onDialog.
    auto* check = window->findChild<QDialog*>("frmCheck");
    ASSERT_TRUE(check);
    testing::picture(*check, "signoff-check");
    EXPECT_EQ(check->findChild<QComboBox*>("CboP")->count(), 3);

    // The first round takes the approval right away and tries to send; the second begins with O,
    // not r, and so just gives the right back. The session was opened before both, so send has to
    // read the rights afresh.
    for (const char* change :
         {"replace(OperPriv,'FUNC_APPROVE_A001,','')", "OperPriv+'FUNC_APPROVE_A001,'"}) {
        office.change(QString("update SM_User_Privileges set OperPriv=%1 where UserName='LI'").arg(change));
        if (*change == 'r') press("send");
    }
    EXPECT_EQ(messages.texts().last(), "你没有此人员类别的审批权限!");
    const QString answer = unit.folder.filePath("answer.gzb");
    testing::chooseFile("RemoteTransfer", answer);
    press("send");
    // Two of three are filed, since 李梅 failed the audit; she is the one refused in the answer that
    // the unit takes below.
    EXPECT_TRUE(messages.texts().last().startsWith("已存档 2 人的工资。"));
    EXPECT_EQ(enabled(), QStringList("receive"));
    EXPECT_TRUE(grid->isAncestorOf(window->focusWidget()));
    EXPECT_EQ(grid->RecordCount(), 0);
    EXPECT_EQ(wageOf(session.MainCn, "何俊"), "22 06 646");
    exchange::Package decided(answer);
    EXPECT_EQ(unit.sent.takeAnswer(decided).refused.size(), 1);

    // Received once more, the package brings its answer again.
    QFile::remove(answer);
    // The choices are used up in order: first the package to receive, then the place for the
    // answer. The earlier answer was removed, so finding the file proves that it was written
    // again.
    testing::chooseFile("RemoteTransfer", unit.file);
    testing::chooseFile("RemoteTransfer", answer);
    press("receive");
    EXPECT_TRUE(QFile::exists(answer));
    EXPECT_EQ(enabled(), QStringList("receive"));
}

// Else the program would end with the business open, and give it up without a window.
TEST_F(SignoffTest, WhoStopsTheGivingUpStaysInTheWindow) {
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    std::atomic<bool> isHeld = false, isAsked = false;
    std::thread other([&] {
        // Holding the Turn makes the closing window wait and show its progress dialog. The test
        // goes on only once isHeld is set, or the window might close before there is anything to
        // wait for.
        const ado::Turn turn;
        isHeld = true;
        while (!isAsked) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    });
    while (!isHeld) std::this_thread::yield();
    testing::onDialog("dlgProgress", [&](QWidget& dialog) {
        dialog.findChild<QPushButton*>("cmdStop")->click();
        // Set after the click, so that the Turn is not released before the stop has been asked
        // for.
        isAsked = true;
    });
    EXPECT_FALSE(window->close());
    other.join();
    EXPECT_TRUE(session.CurrentBusiness->isOpen());
    EXPECT_EQ(window->findChild<grid::Rowpad*>("Rowpadmain")->RecordCount(), 3);
    // With the Turn free again, the same window closes and gives the business up.
    EXPECT_TRUE(window->close());
    EXPECT_FALSE(session.CurrentBusiness->isOpen());
}

// Rosters and cards show it too.
TEST_F(SignoffTest, WhatWasJustTypedIsStoredBeforeACommand) {
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    auto* grid = window->findChild<grid::Rowpad*>("Rowpadmain");
    // Key clicks go to the focus widget, so the window must be active and the grid focused first.
    testing::activate(*window);
    grid->setFocus();
    // At most 20 steps to the right, so a missing column ends in a failure and not in an endless
    // loop.
    for (int i = 0; i < 20 && grid->ColFieldName() != "E5803"; ++i)
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_7);
    // Triggering an action moves no focus, so the cell is still being edited here and the command
    // itself has to store the 7.
    press("check");
    EXPECT_EQ(session.MainCn.value("select E5803 from A058A001 where B0110=? and A0100=? and ID=?",
                                   {grid->CurrentB0110(), grid->CurrentA0100(), grid->CurrentRecordId()}),
              7);
}

// A year too early is paid back a year too much, or brings the next step too early. But a late step may be
// right.
TEST_F(SignoffTest, AnotherStartOfTheWageIsTold) {
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    // Both the table and its GZ_ counterpart are changed, after receiving and before the audit
    // that compares them.
    for (const char* table : {"A058A001", "GZ_A058A001"})
        session.MainCn.Execute(
            QString("update %1 set E5845='2025-01-01' where E5805=646 and Status2<>''").arg(table));
    for (const char* table : {"A055A001", "GZ_A055A001"})
        session.MainCn.Execute(
            QString("update %1 set E5507='2024' where Status2<>'' and A0100=(select A0100 from "
                    "A001A001 where A0101='何俊')")
                .arg(table));
    audit();
    const desktop::Message& summary = messages.shown().back();
    EXPECT_TRUE(summary.text.contains("起薪时间或者下次晋升的计算年度与计算的不同"))
        << summary.text.toStdString();
    EXPECT_EQ(
        summary.names,
        QStringList(
            "何俊（档次（薪级）计算年度上报2024，计算为2026；起薪时间上报2025-01-01，计算为2026-01-01）"));
    // The difference is told but does not fail him: 何俊 is still among those who pass.
    EXPECT_EQ(session.CurrentBusiness->names(true), QStringList({"陈志明", "何俊"}));
}

// A change that comes late builds on a wage that began after it.
TEST_F(SignoffTest, ALaterWageOfTheOfficeIsTold) {
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    // Picks the person's row with the highest ID under the opposite Status2 condition to the test
    // above, and lets it begin in March 2026, two months after the reported change of January.
    session.MainCn.Execute(
        "update A058A001 set E5845='2026-03-01' where Status2='' and ID=(select max(f.ID) from A058A001 f where "
        "f.A0100=A058A001.A0100 and f.Status2='') and A0100=(select A0100 from A001A001 where A0101='何俊')");
    audit();
    EXPECT_EQ(messages.shown().back().names, QStringList("何俊（现工资从2026年3月起，本次从2026年1月起）"));
}

// 不通过 is for the selected person, with the reason that the unit reads.
TEST_F(SignoffTest, OnePersonIsRefusedByHand) {
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    audit();
    auto* grid = window->findChild<grid::Rowpad*>("Rowpadmain");
    choose("何俊");
    // Ok stays disabled until a reason is typed, so nobody is refused without one.
    testing::onDialog("frmReason", [](QWidget& dialog) {
        const QPushButton* ok = dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
        EXPECT_FALSE(ok->isEnabled());
        dialog.findChild<QLineEdit*>()->setText("考核结果待定");
        EXPECT_TRUE(ok->isEnabled());
        testing::picture(dialog, "signoff-reason");
        dynamic_cast<QDialog&>(dialog).accept();
    });
    press("checkcancel");
    EXPECT_EQ(session.CurrentBusiness->names(true), QStringList("陈志明"));
    // A new audit must not overturn the refusal made by hand; checkok below does. 何俊 is not chosen
    // again, so the audit must also leave the selection on him.
    audit();
    EXPECT_EQ(session.CurrentBusiness->names(true), QStringList("陈志明"));
    press("checkok");
    EXPECT_EQ(session.CurrentBusiness->names(true), QStringList({"陈志明", "何俊"}));

    press("mb");
    auto* card = window->findChild<QMainWindow*>("frm_peombinfo");
    ASSERT_TRUE(card);
    EXPECT_TRUE(card->isMaximized());
    testing::picture(*card, "signoff-card");
    // Deleting from the card takes the person out of the business too: the grid goes from 3 rows
    // to 2, and 何俊 is no longer among those who pass.
    card->findChild<QAction*>("delete")->trigger();
    EXPECT_EQ(grid->RecordCount(), 2);
    EXPECT_EQ(session.CurrentBusiness->names(true), QStringList("陈志明"));
    testing::picture(*window, "signoff-decided");
}

TEST_F(SignoffTest, OnlyWhoCanPassIsAskedAbout) {
    const QString refusal = "　　下列人员没有通过审核，不能审批通过。";
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    audit();
    messages.clear();
    choose("李梅");
    // With 李梅 alone selected there is nobody to approve, so the refusal is shown and no question
    // follows.
    press("checkok");
    EXPECT_EQ(messages.texts(), QStringList(refusal));
    messages.clear();
    testing::activate(*window);
    window->findChild<grid::Rowpad*>("Rowpadmain")->setFocus();
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::ControlModifier);
    press("checkok");
    // The messages were cleared before, so both come from this command: first the refusal for 李梅,
    // then the question about the two who can pass.
    ASSERT_EQ(messages.shown().size(), 2u);
    EXPECT_EQ(messages.shown()[0].names, QStringList("李梅"));
    EXPECT_EQ(messages.shown()[1].names, QStringList({"陈志明", "何俊"}));
}

TEST_F(SignoffTest, WhatIsNotFiledGoesWithTheWindow) {
    const std::string before = wageOf(session.MainCn, "何俊");
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    audit();
    // Answering No keeps the window and the business open. The second close has no answer prepared
    // and goes through, leaving the wage as it was before receiving.
    messages.answer({desktop::Answer::No});
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(messages.shown().back().loses);
    window->close();
    EXPECT_EQ(wageOf(session.MainCn, "何俊"), before);
    EXPECT_FALSE(session.CurrentBusiness->isOpen());
}

// The approver gives the package up, or refuses everybody and lets the unit know.
TEST_F(SignoffTest, WhenNobodyPasses) {
    office.change("update GZ_SendScheme set Fields=''");
    const std::string before = wageOf(session.MainCn, "何俊");
    for (const auto kept : {desktop::Answer::No, desktop::Answer::Yes}) {
        testing::chooseFile("RemoteTransfer", unit.file);
        press("receive");
        // No gives the package up and Yes keeps it. The first round has to close the business, or
        // receive would be disabled in the second; the second leaves it open for insert below.
        messages.answer({desktop::Answer::Ok, kept});
        // The notice fills just the first of the three columns, so audit() adds two trailing
        // spaces that trimmed() removes.
        EXPECT_EQ(audit().trimmed(), "没有设置此业务的审批对比指标");
        EXPECT_EQ(session.CurrentBusiness->isOpen(), kept == desktop::Answer::Yes);
    }
    messages.clear();
    const QString answer = unit.folder.filePath("answer.gzb");
    testing::chooseFile("RemoteTransfer", answer);
    press("insert");
    EXPECT_TRUE(messages.texts().join('\n').contains("已存档 0 人的工资。"));
    EXPECT_EQ(wageOf(session.MainCn, "何俊"), before);
    exchange::Package decided(answer);
    EXPECT_EQ(unit.sent.takeAnswer(decided).refused.size(), 3);
}

// He would be paid twice.
TEST_F(SignoffTest, WhoRetiredLeavesWhereHeWorked) {
    const ado::Recordset person = unit.cn.Execute(
        "select top 1 B0110,A0100,A0101 from A001A001 where A0101 not in ('何俊','李梅','陈志明') order by ID");
    // The transfer is made in the unit's database, so the office still has the person under A001
    // until the answer is sent.
    persons::TraPerson(unit.cn, "A001")
        .TransferTo("A003", {{person.text("B0110"), person.text("A0100")}}, persons::TraPerson::Delete);
    // Category, item and entered values must be set before compute and report, which build the new
    // package from them.
    unit.category = "A003";
    unit.item = "4、离退休费调整";
    unit.entered = "update A058A003 set C5866=1234.5 where Status2<>''";
    ASSERT_EQ(unit.compute({person.text("A0101")}), 1);
    ASSERT_EQ(unit.report(), 1);

    window.reset();
    Session leader;
    ASSERT_EQ(open(leader, "SA"), 0);
    window = std::make_unique<frmMain>(leader);
    window->load();
    window->show();
    testing::chooseFile("RemoteTransfer", unit.file);
    press("receive");
    // The audit command opens two dialogs here: this one lists the person whose category changed
    // and imports the change, then frmAudit follows.
    testing::onDialog("frmClassTypeChg", [&](QWidget& dialog) {
        const auto* list = dialog.findChild<QTreeWidget*>("lvwResults");
        ASSERT_EQ(list->topLevelItemCount(), 1);
        EXPECT_EQ(list->topLevelItem(0)->text(2), person.text("A0101"));
        testing::picture(dialog, "signoff-retired");
        dialog.findChild<QPushButton*>("sbnImport")->click();
    });
    testing::onDialog("frmAudit", [&](QWidget& dialog) {
        for (const char* button : {"sbnBegin", "SuperBtn1"}) dialog.findChild<QPushButton*>(button)->click();
    });
    press("audit");
    const auto stands = [&](const char* main) {
        return leader.MainCn
            .value(QString("select A0101 from %1 where A0100=?").arg(main), {person.text("A0100")})
            .isValid();
    };
    // Importing and auditing do not move the person yet; send does, from A001A001 to A001A003.
    EXPECT_TRUE(stands("A001A001"));
    testing::chooseFile("RemoteTransfer", unit.folder.filePath("answer.gzb"));
    press("send");
    EXPECT_TRUE(messages.texts().last().startsWith("已存档 1 人的工资。"))
        << messages.texts().last().toStdString();
    EXPECT_FALSE(stands("A001A001"));
    EXPECT_TRUE(stands("A001A003"));
    // The window was built on leader, a local that ends before the fixture's members, so it must
    // be destroyed here.
    window.reset();
}

// Rights change with the codes of units, also during an approval.
TEST_F(SignoffTest, OnlyWhoMayApproveReceives) {
    const auto change = [this](const char* right) {
        office.change(QString("update SM_User_Privileges set %1 where UserName='LI'").arg(right));
    };
    const auto receive = [this] {
        testing::chooseFile("RemoteTransfer", unit.file);
        press("receive");
    };
    // A refused receive must leave the command enabled, because press would fail in the next
    // attempt.
    change("OperPriv=replace(OperPriv,'FUNC_APPROVE_A001,','')");
    receive();
    EXPECT_EQ(messages.texts().last(), "你没有此人员类别的审批权限!");
    change("OperPriv=OperPriv+'FUNC_APPROVE_A001,',D_Priv=',0102,'");
    receive();
    EXPECT_TRUE(messages.texts().last().contains("您没有下列人员的权限"));
    EXPECT_FALSE(session.CurrentBusiness->isOpen());
    change("D_Priv=',0101,'");
    receive();
    auto* grid = window->findChild<grid::Rowpad*>("Rowpadmain");
    EXPECT_EQ(grid->RecordCount(), 3);
    // The right to the unit is withdrawn after three people were received, and the next count
    // empties the grid.
    change("D_Priv=',0102,'");
    press("count");
    EXPECT_EQ(grid->RecordCount(), 0);
    Session other;
    EXPECT_EQ(open(other, "WANG"), 105);
}

}  // namespace
