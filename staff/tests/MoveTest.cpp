/*
 * Moves a person between categories through the real main window and checks both the list and the
 * database. The answer to the modal dialog is registered before the command that opens it, since
 * that command doesn't return until the dialog has closed.
 */
#include <gtest/gtest.h>

#include <QComboBox>
#include <QPushButton>

#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using namespace staff;

namespace {

class Moves : public testing::Test {
  protected:
    void open() {
        start::Work work;
        work.login = {installation.folder(), "Wage", "SA", installation.password()};
        ASSERT_EQ(session.open(start::suiteProgram("Staffbook"), work), 0);
        window = std::make_unique<MainForm>(session);
        window->load();
        window->show();
    }
    void trigger(const char* command) { window->commands()[command]->trigger(); }
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    // Declared after the session that it refers to, so it is destroyed first.
    std::unique_ptr<MainForm> window;
    desktop::Messages messages;
};

TEST_F(Moves, TheCurrentPersonGoesToAnotherCategory) {
    open();
    const common::PersonKey person = window->list().current();
    const int before = window->list().mainList().RecordCount();
    testing::onDialog("frmTransfer", [](QWidget& dialog) {
        auto* category = dialog.findChild<QComboBox*>("Combo2");
        category->setCurrentIndex(category->findData("A002"));
        for (const char* button : {"cmdTake", "cmdOK"}) dialog.findChild<QPushButton*>(button)->click();
    });
    trigger("mnuLT");
    EXPECT_EQ(window->list().mainList().RecordCount(), before - 1);
    // The row must also have arrived: the table's name ends in the category chosen in the dialog,
    // A002.
    EXPECT_TRUE(
        session.StandardCn.value("select A0101 from A001A002 where A0100=?", {person.person}).isValid());
}

}  // namespace
