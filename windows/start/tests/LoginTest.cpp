/*
 * Types a name and a password into the login dialog and checks that the focus moves on and that
 * the callback gets both.
 */
#include "start/frmLogin.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QTest>

#include "start/SysCommon.h"
#include "testing/Dialogs.h"
#include "testing/UserFolder.h"

namespace {

TEST(Login, EnterGoesFromBoxToBoxAndLogsInFromThePassword) {
    const testing::UserFolder home;
    start::SysCommon services;
    QString who;
    start::frmLogin login(services, [&](const ado::Login& typed) {
        who = typed.user + "/" + typed.password;
        // With 0 as answer the dialog closes as accepted, which the last check relies on.
        return 0;
    });
    const auto box = [&](const char* name) { return login.findChild<QLineEdit*>(name); };
    box("txtServer")->setText("office");
    box("txtDatabase")->setText("Wage");
    login.show();
    testing::activate(login);
    box("txtUserName")->setFocus();
    // Typing replaces what is selected, so a name already in the box can't mix with LI.
    box("txtUserName")->selectAll();
    testing::type("LI");
    EXPECT_EQ(login.focusWidget(), box("txtPassword"));
    testing::type("secret");
    EXPECT_EQ(who, "LI/secret");
    EXPECT_EQ(login.result(), QDialog::Accepted);
}

}  // namespace
