/*
 * Checks the window for browsing wage records under users with different rights. open() signs a
 * user in and shows the window in a bare frame, choose() and action() work its boxes and commands,
 * and the number of rows in the grid is compared with a count straight from the database.
 */
#include <gtest/gtest.h>

#include <QComboBox>

#include "grid/Rowpad.h"
#include "paydesk/FrmCxtj.h"
#include "paydesk/Session.h"
#include "platform/desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using namespace paydesk;

namespace {

// Stands in for the main window; status, progress and child windows don't matter to these tests.
struct Frame : QMainWindow, MainWindow {
    void SetStatusText(int, const QString&) override {}
    void setUnitPanel(const QString&) override {}
    void ShowProgress(int) override {}
    void showChild(QWidget*) override {}
    QWidget* widget() override { return this; }
};

struct WageRecords : testing::Test {
    void open(const QString& user) {
        ASSERT_EQ(session.open({installation.folder(), "Wage", user, installation.password()}, "WageCalc"),
                  0);
        window = std::make_unique<FrmCxtj>(session, frame);
        window->resize(1180, 700);
        window->show();
        QApplication::processEvents();
    }
    grid::Rowpad& grid() { return *window->findChild<grid::Rowpad*>("Rowpad2"); }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    void choose(const char* box, const QString& value) {
        auto& list = *window->findChild<QComboBox*>(box);
        list.setCurrentIndex(list.findData(value));
        // Setting the index from code doesn't emit activated, which stands for a choice by the
        // user, so it is sent by hand.
        emit list.activated(list.currentIndex());
    }
    int count(const QString& from) {
        return session.StandardCn.value("select count(*) from " + from).toInt();
    }

    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    Frame frame;
    // Declared after session and frame, which it refers to, and so destroyed before them.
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
    choose("cmb_zj", "A058");
    // The filter chosen for A055 no longer applies once another set is shown.
    EXPECT_EQ(grid().RecordCount(), count("A058A001"));
    testing::picture(*window, "WageRecords");
    action("currec")->trigger();
    EXPECT_EQ(grid().RecordCount(), count("A058A001 where left(Status,1)='1'"));
    EXPECT_FALSE(action("Add")->isEnabled());
    // Add becomes available only through Edit. After it, grid and database must still agree on the
    // number of current rows.
    action("Edit")->trigger();
    action("Add")->trigger();
    EXPECT_EQ(grid().RecordCount(), count("A058A001 where left(Status,1)='1'"));
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(WageRecords, FollowTheUsersRights) {
    open("WANG");  // may look and query
    EXPECT_TRUE(action("jdquery")->isEnabled());
    EXPECT_FALSE(action("single")->isEnabled());
    choose("cmb_zj", "A058");
    EXPECT_FALSE(action("Edit")->isEnabled());
}

}  // namespace
