// No window may be deaf, however many persons an office has. On the sample this only goes the ways; with
// SUITE_SAMPLE, the folder of a large installation with the sample's password, it measures there:
//
//   SUITE_PASSWORD=sample build/bin/suitedb create /tmp/city --sample --year 2026 --persons 200000
//   SUITE_SAMPLE=/tmp/city build/test_programs_journeys --gtest_filter='LargeOffice*'
#include <QPushButton>
#include <QTableView>

#include "common/Procedures.h"
#include "duewatch/frmMain.h"
#include "paydesk/Business.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmmain.h"
#include "signoff/frmMain.h"
#include "staff/tests/StaffWindow.h"
#include "testing/Pulse.h"

namespace {

class LargeOffice : public staff::StaffWindow {
  protected:
    LargeOffice() {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
    }
    ~LargeOffice() override { ado::setServerTime({}); }

    // Does something as the user would, and says how long it took and how long the windows were deaf.
    void measure(const char* name, const std::function<void()>& act) {
        QElapsedTimer time;
        time.start();
        pulse.longest();
        act();
        const qint64 taken = time.elapsed();
        QApplication::processEvents();
        const qint64 deaf = pulse.longest();
        if (!isLarge) return;
        std::printf("%-28s %7.2f s, deaf %5lld ms\n", name, double(taken) / 1000, deaf);
        std::fflush(stdout);
        EXPECT_LE(deaf, 200) << name;
    }
    start::Work work(const testing::Installation& office) {
        return {{office.folder(), "Wage", "SA", office.password()}, "A001", "", "01", {}};
    }

    const bool isLarge = qEnvironmentVariableIsSet("SUITE_SAMPLE");
    testing::Pulse pulse;
};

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
    const auto item =
        std::ranges::find(items, QString("1、正常晋升工资"), &start::BusinessItem::BusinessItemName);
    ASSERT_NE(item, items.end());
    desk.business = *item;
    desk.BusinessTypeCode = "UB";
    measure("open a business", [&] { paydesk::ShowBusiness(desk, *main); });
    auto* business = main->findChild<paydesk::frmBusinessMain*>();
    ASSERT_TRUE(business);
    const auto press = [&](const char* key) {
        ASSERT_TRUE(business->command(key)->isEnabled()) << key;
        business->command(key)->trigger();
    };
    measure("choose persons", [&] {
        testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
            measure("confirm them", [&] { dialog.findChild<QPushButton*>("SpbOk")->click(); });
        });
        press("Person");
    });
    const int persons = business->findChild<grid::Rowpad*>("RowpadBMain")->RecordCount();
    EXPECT_GT(persons, 3);
    measure("prepare", [&] { press("Init"); });
    measure("compute", [&] { press("Calc"); });
    measure("save", [&] { press("SaveToBuffer"); });
    EXPECT_TRUE(messages.texts().last().startsWith(QString("已保存 %1 人的业务数据。").arg(persons)));
    const QString file = home.path() + "/report.gzb";
    testing::chooseFile("RemoteTransfer", file);
    measure("report", [&] { press("upSend"); });
    measure("close the business", [&] { business->close(); });

    const testing::Installation superior;
    signoff::Session approval;
    ASSERT_EQ(approval.open(start::suiteProgram("Signoff"), work(superior)), 0);
    signoff::frmMain signoff(approval);
    signoff.load();
    signoff.show();
    testing::chooseFile("RemoteTransfer", file);
    measure("receive", [&] { signoff.command("receive")->trigger(); });
    EXPECT_EQ(signoff.findChild<grid::Rowpad*>("Rowpadmain")->RecordCount(), persons);
    testing::onDialog("frmAudit", [&](QWidget& dialog) {
        measure("audit", [&] { dialog.findChild<QPushButton*>("sbnBegin")->click(); });
        dialog.findChild<QPushButton*>("SuperBtn1")->click();
    });
    signoff.command("audit")->trigger();
    EXPECT_TRUE(signoff.command("save")->isEnabled());
    measure("give up", [&] { signoff.close(); });
}

TEST_F(LargeOffice, ChecksWhoIsDue) {
    duewatch::Session watch;
    std::unique_ptr<duewatch::frmMain> main;
    measure("Duewatch", [&] {
        ASSERT_EQ(watch.open(start::suiteProgram("Duewatch"), work(installation)), 0);
        main = std::make_unique<duewatch::frmMain>(watch);
        main->load();
        main->show();
    });
    measure("check", [&] { main->findChild<QAction*>("check")->trigger(); });
    EXPECT_GE(messages.shown().size(), 2);
}

TEST_F(LargeOffice, ListsEverybody) {
    measure("Staffbook", [&] { open(); });
    grid::Rowpad& grid = list().mainList();
    const int persons = grid.RecordCount();
    measure("list of a sub-set", [&] { list().setMainSet("A025"); });
    EXPECT_GT(grid.RecordCount(), persons);
    measure("its rest", [&] {
        QTableView& view = *grid.findChild<QTableView*>();
        view.scrollToBottom();
        const QModelIndex last = view.model()->index(view.model()->rowCount() - 1, 0);
        EXPECT_TRUE(testing::waitFor([&] { return !last.data().toString().isEmpty(); }, 60'000));
    });
    list().setMainSet("A001");
    measure("list as workbook", [&] { grid.ExportData(grid::Rowpad::Workbook, home.path() + "/list.xlsx"); });
    EXPECT_TRUE(QFile::exists(home.path() + "/list.xlsx"));
}

}  // namespace
