/*
 * Checks that a connection text opens a connection whatever characters the password holds, and
 * that a missing server gives an empty text and a message.
 */
#include "start/ConnBuilder.h"

#include <gtest/gtest.h>

#include "desktop/Messages.h"
#include "testing/Installation.h"

namespace {

TEST(ConnBuilderTest, AnyPasswordTravelsInTheText) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    // Unquoted, the first semicolon would end the password and the rest would name x as the
    // server.
    const QString password = "a;b 'c';Data Source=x";
    ado::Logins(cn).changePassword("LI", "", password);
    for (const int kind : {1, 2}) {
        ado::Connection own;
        own.Open(
            start::ConnBuilder().BuildConnectionString(installation.folder(), "WAGE", "LI", password, kind));
        EXPECT_EQ(own.State(), 1);
    }
}

TEST(ConnBuilderTest, WhatIsMissingIsSaid) {
    desktop::Messages messages;
    EXPECT_EQ(start::ConnBuilder().BuildConnectionString("", "Wage", "LI", ""), "");
    EXPECT_EQ(messages.texts(), QStringList("没有服务器名，请先设置数据库。"));
}

}  // namespace
