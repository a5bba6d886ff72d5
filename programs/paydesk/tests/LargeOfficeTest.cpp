// No window may be deaf, however many persons an office has. With SUITE_SAMPLE, the folder of a large
// installation, this measures there.
#include <QAction>
#include <QLineEdit>
#include <QPushButton>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "paydesk/Business.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmmain.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Pulse.h"
#include "testing/UserFolder.h"

namespace {

// Members are built from the top down, so the user folder exists before the installation and
// outlives it, and the pulse is the last to start and the first to go.
class LargeOffice : public testing::Test {
  protected:
    void SetUp() override {
        common::registerProcedures();
        ado::setServerTime(QDateTime::currentDateTime());
    }
    // Does something as the user would, and says how long it took and how long the windows were deaf.
    void measure(const char* name, const std::function<void()>& act) {
        QElapsedTimer time;
        time.start();
        // This result is dropped: what counts is the reading after the act.
        pulse.longest();
        act();
        // Taken before the leftover events run, so the time printed covers the act alone, while
        // the deaf time also includes whatever the act left in the queue.
        const qint64 taken = time.elapsed();
        QApplication::processEvents();
        const qint64 deaf = pulse.longest();
        std::printf("%-28s %7.2f s, deaf %5lld ms\n", name, double(taken) / 1000, deaf);
        std::fflush(stdout);
        // Only the deaf time is bounded. A miss is reported under the step's name, and the later
        // steps are still measured.
        EXPECT_LE(deaf, longestDeaf) << name;
    }

    static constexpr qint64 longestDeaf = 200;
    testing::UserFolder home;
    testing::Installation installation;
    desktop::Messages messages;
    testing::Pulse pulse;
};

TEST_F(LargeOffice, WageBusinessForEverybody) {
    paydesk::Session session;
    ASSERT_EQ(session.open({installation.folder(), "Wage", "SA", installation.password()}, "WageCalc"), 0);
    session.PersonType = "A001";
    std::unique_ptr<paydesk::frmmain> main;
    measure("Paydesk", [&] {
        main = std::make_unique<paydesk::frmmain>(session);
        main->onBusiness(paydesk::ShowBusiness);
        main->load();
        main->resize(1280, 800);
        main->show();
    });
    const auto items = start::wageBusinesses(session.StandardCn, session.SysCommon, "A001", "C001");
    const auto item = std::ranges::find(items, QString("1、正常晋升工资"), &start::BusinessItem::BusinessItemName);
    ASSERT_NE(item, items.end());
    session.business = *item;
    session.BusinessTypeCode = "B";
    measure("open a business", [&] { paydesk::ShowBusiness(session, *main); });
    auto* window = main->findChild<paydesk::frmBusinessMain*>();
    ASSERT_TRUE(window);
    // A disabled command ends only this lambda, so the test fails but goes on with its next step.
    const auto press = [&](const char* key) {
        ASSERT_TRUE(window->command(key)->isEnabled()) << key;
        window->command(key)->trigger();
    };
    measure("choose persons", [&] {
        // Set up before the press that opens the dialog. The confirmation is measured within the
        // outer step, so its time is part of that of "choose persons" as well.
        testing::onDialog("FrmPickstaff", [&](QWidget& dialog) {
            measure("confirm them", [&] { dialog.findChild<QPushButton*>("SpbOk")->click(); });
        });
        press("Person");
    });
    const int persons = window->findChild<grid::Rowpad*>("RowpadBMain")->RecordCount();
    EXPECT_GT(persons, 3);
    std::printf("%d persons\n", persons);
    measure("prepare", [&] { press("Init"); });
    measure("compute", [&] { press("Calc"); });
    measure("save", [&] { press("SaveToBuffer"); });
    EXPECT_TRUE(messages.texts().last().startsWith(QString("已保存 %1 人的业务数据。").arg(persons)));
    testing::chooseFile("RemoteTransfer", home.path() + "/report.gzb");
    measure("report", [&] { press("upSend"); });
    // Events are run within the act, so that what closing the window puts off counts in the time
    // taken too.
    measure("close", [&] { press("Close"); QApplication::processEvents(); });
}

}  // namespace
