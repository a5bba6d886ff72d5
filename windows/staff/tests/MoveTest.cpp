/*
 * Moves people to another category or unit through the transfer dialog and checks that list, cards
 * and database agree afterwards. Each test opens the main window on a fresh session, registers a
 * handler that fills in the dialog, and then triggers the command that shows it. The handler must
 * be there first, since the next line already reads the result.
 */
#include <gtest/gtest.h>

#include <QComboBox>
#include <QPushButton>
#include <QTemporaryFile>

#include "cards/Keyform.h"
#include "common/MediaStore.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "transfer/frmTransfer.h"

using namespace staff;

namespace {

// Members are destroyed in reverse order, so the window goes before the session it was built on,
// and the session before the installation it is connected to.
class Moves : public testing::Test {
  protected:
    void open() {
        start::Work work;
        work.login = {installation.server(), "Wage", "SA", installation.password()};
        // A result of 0 means the session is open. A failed assertion leaves only this method, and
        // the window is then still null.
        ASSERT_EQ(session.open(start::suiteProgram("Staffbook"), work), 0);
        window = std::make_unique<MainForm>(session);
        window->load();
        window->show();
    }
    void trigger(const char* command) { window->commands()[command]->trigger(); }
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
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
    EXPECT_EQ(window->list().mainList().RecordCount(), before - 1)
        << messages.texts().join(" | ").toStdString();
    // A valid value means that a row was found in the other category's table; together with the
    // shorter list this shows a move and not a copy.
    EXPECT_TRUE(
        session.StandardCn.value("select A0101 from A001A002 where A0100=?", {person.person}).isValid());
}

TEST_F(Moves, WhoIsMovedStaysOnTheCardsAndKeepsThePhoto) {
    open();
    const common::PersonKey before = window->list().current();
    trigger("menu_StView");
    ASSERT_EQ(window->active()->current(), before);
    testing::onDialog("frmTransfer", [](QWidget& dialog) {
        ASSERT_TRUE(dialog.findChild<transfer::PersonTree*>("TreeView1")->Locate("010202"));
        for (const char* button : {"cmdTake", "cmdOK"}) dialog.findChild<QPushButton*>(button)->click();
    });
    trigger("mnudz");
    // The chosen node 010202 lies below 0102, so the unit in the key changes to 0102 while the
    // person's number stays the same.
    EXPECT_EQ(window->active()->current(), (common::PersonKey{"0102", before.person}));
    EXPECT_NE(window->active()->findChild<cards::Keyform*>("hnd_main")->GetFieldValue("A0101"), "");

    // From another category he is gone: the card shows whom the tree shows.
    testing::onDialog("frmTransfer", [](QWidget& dialog) {
        auto* category = dialog.findChild<QComboBox*>("Combo2");
        category->setCurrentIndex(category->findData("A002"));
        for (const char* button : {"cmdTake", "cmdOK"}) dialog.findChild<QPushButton*>(button)->click();
    });
    trigger("mnuLT");
    EXPECT_NE(window->active()->current().person, before.person);
    EXPECT_EQ(window->active()->current().person,
              window->active()->findChild<tree::VQXAddTree*>()->CurrentA0100());

    // Nobody has the former key any more.
    QTemporaryFile photo;
    // The file really exists, so the exception can't come from a missing photo.
    ASSERT_TRUE(photo.open());
    EXPECT_THROW(common::MediaStore(session.StandardCn, "A001", before).write(1, photo.fileName(), ""),
                 std::runtime_error);
}

}  // namespace
