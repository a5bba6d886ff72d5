/*
 * Gives tests a running main window on an installation of their own, with short ways to reach its
 * commands, controls and lists. A test may first change the database through installation; open()
 * then logs in and builds the window, and the helpers that go through window work from then on.
 */
#pragma once

#include <gtest/gtest.h>

#include <QAction>
#include <QComboBox>

#include "common/Tables.h"
#include "reports/VqxReport.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

namespace staff {

// The personnel program at work on a copy of the sample.
class StaffWindow : public testing::Test {
  protected:
    explicit StaffWindow(Edition edition = Edition::staffbook()) : session(std::move(edition)) {}

    // Separate from the constructor, so that a test can set rights and data before the login reads
    // them.
    void open(const char* program = "Staffbook", const QString& user = "SA") {
        start::Work work;
        work.login = {installation.server(), "Wage", user, installation.password()};
        ASSERT_EQ(session.open(start::suiteProgram(program), work), 0);
        window = std::make_unique<MainForm>(session);
        window->load();
        window->show();
    }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    template <class Widget>
    Widget& control(const char* name) {
        return *window->findChild<Widget*>(name);
    }
    frmListInput& list() { return window->list(); }
    void choose(const QString& node) {
        auto* tree = list().findChild<tree::VQXAddTree*>();
        ASSERT_TRUE(tree->Locate(node));
        // Locate only moves the selection; the signal is what a user's click would send, and the
        // list reacts to that.
        emit tree->NodeClick(tree->SelectedNode());
    }

    // As the organisation program does it.
    void giveCode(const QString& unit, const QString& code) {
        // Replaces the front part of each code and keeps the rest. From 0101 to 0190 the tail
        // starts at character 5, so 010103 becomes 019003.
        const auto change = [&](const QString& table, const QString& column) {
            installation.change(QString("update %1 set %2=?+substring(%2,%3,20) where %2 like ?")
                                    .arg(table, column)
                                    .arg(unit.size() + 1),
                                {code, unit + "%"});
        };
        for (const char* tree : {"sr_department", "dep_LI"})
            for (const char* column : {"code", "pptr"}) change(tree, column);
        change("A001A001", "E0122");
        for (const QString& table : common::tablesOfCategory(session.StandardCn, "A001"))
            change(table, "B0110");
    }

    // In the window of registration forms and rosters.
    void chooseForm(int form) {
        auto& forms = *window->active()->findChild<QComboBox*>("cboRegistry");
        ASSERT_GT(forms.count(), form);
        forms.setCurrentIndex(form);
        // QComboBox emits activated for a user's choice, not for setCurrentIndex, so it is emitted
        // by hand.
        emit forms.activated(form);
    }
    bool shows(const QString& text) {
        const reports::Sheet& sheet = window->active()->findChild<reports::VqxReport*>()->sheet();
        for (int row = 1; row <= sheet.rowCount(); ++row)
            for (int column = 1; column <= sheet.columnCount(); ++column)
                if (sheet.text(row, column).contains(text)) return true;
        return false;
    }

    // Built from top to bottom and destroyed in reverse: the window goes before its session, and
    // the session before the installation.
    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    std::unique_ptr<MainForm> window;
    desktop::Messages messages;
};

}  // namespace staff
