/*
 * Checks the rights, the log and the messages of SysCommon against a database of its own for each
 * test. Rights are read at the first question after setUserName, so a test first prepares its
 * rows, then names the user, then asks. The expected texts are compared literally, because their
 * brackets and quotes matter to statements built from them.
 */
#include "start/SysCommon.h"

#include <gtest/gtest.h>

#include "common/Procedures.h"
#include "platform/desktop/Messages.h"
#include "testing/Installation.h"

using start::SysCommon;

namespace {

class SysCommonTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        services.setCn(cn);
    }
    // The values go into the statement as SQL, so texts bring their own quotes and null can be
    // given. Their order must be that of the columns.
    void give(const QString& user, const QString& columns, const QString& values) {
        cn.Execute("insert into SM_User_Privileges(UserName," + columns + ") values('" + user + "'," +
                   values + ")");
    }
    testing::Installation installation;
    ado::Connection cn;
    SysCommon services;
};

TEST_F(SysCommonTest, RightsAreClosedByDefault) {
    services.setUserName("nobody");
    EXPECT_EQ(services.GetPriv("OperPriv", "FUNC_WORK"), "FALSE");
    EXPECT_EQ(services.GetPriv("D_PRIVS"), "('')");
    EXPECT_EQ(services.GetPriv("CONDITION_PRIV"), "1=0");
    EXPECT_FALSE(services.maySee("A001"));

    // Also when they can't be read.
    services.setUserName("LI");
    // Naming another user has discarded the rights kept so far, so the next question has to read
    // and meets the missing table.
    cn.Execute("drop table SM_User_Privileges");
    EXPECT_EQ(services.GetPriv("operpriv", "FUNC_WORK"), "FALSE");
    EXPECT_EQ(services.GetPriv("T_Priv"), "('')");
}

TEST_F(SysCommonTest, AdministratorMayDoEverything) {
    // Small letters on purpose: the name is capitalised before it is compared.
    services.setUserName("sa");
    EXPECT_EQ(services.GetPriv("operpriv", "FUNC_WHATEVER"), "TRUE");
    for (const char* kind : {"D_Priv", "D_PRIVS", "TYPE_PRIV", "T_Priv", "F_Priv2", "CONDITION_PRIV"})
        EXPECT_EQ(services.GetPriv(kind), "") << kind;
    EXPECT_EQ(services.GetPriv("DEP_TREE"), "sr_department");
}

TEST_F(SysCommonTest, TextsOfAUserInTheFormThatCallersPutIntoStatements) {
    services.setUserName("WANG");
    EXPECT_EQ(services.GetPriv("operpriv", "func_Work"), "TRUE");
    // The beginning of a held code isn't enough here; only allowsAny compares beginnings.
    EXPECT_EQ(services.GetPriv("operpriv", "FUNC_WOR"), "FALSE");
    EXPECT_EQ(services.GetPriv("D_Priv"), "('0102','010201','010202','010203','010204')");
    EXPECT_EQ(services.GetPriv("D_PRIVS"), "'0102','010201','010202','010203','010204'");
    EXPECT_EQ(services.GetPriv("dep_tree").toUpper(), "DEP_WANG");
    EXPECT_TRUE(services.maySee("A055"));
    EXPECT_FALSE(services.mayChange("A055"));
    EXPECT_EQ(services.GetPriv("F_Priv"), "");  // nothing said: no restriction
}

TEST_F(SysCommonTest, GroupsAddToAUsersRights) {
    give("payroll", "D_Priv,OperPriv,CONDITION_PRIV", "',0103,',',FUNC_SALY,',null");
    // The user has unit 0102 but no functions, the group has unit 0103 and FUNC_SALY. Units are
    // expected joined, the function inherited, and the group's null condition must add nothing to
    // the user's own.
    give("ZHAO", "D_Priv,OperPriv,CONDITION_PRIV,T_Priv", "',0102,',null,'#$%&.A0107=''1''',''");
    cn.Execute("insert into SM_UserGroup(UserName,UserGroup_Name) values('ZHAO','payroll')");
    services.setUserName("zhao");
    EXPECT_EQ(services.GetPriv("D_PRIVS"), "'0102','0103'");
    EXPECT_TRUE(services.allows("FUNC_SALY"));
    EXPECT_TRUE(services.allowsAny("FUNC_SAL"));
    EXPECT_EQ(services.GetPriv("CONDITION_PRIV"), "(#$%&.A0107='1')");
    EXPECT_EQ(services.GetPriv("T_Priv"), "");
    EXPECT_EQ(services.GetPriv("DEP_TREE"), "sr_department");  // has no tree of his own
}

TEST_F(SysCommonTest, LogKeepsEntryAndExit) {
    services.setUserName("LI");
    const int first = services.LogEnter("FUNC_WORK"), second = services.LogEnter("登 录");
    EXPECT_EQ(second, first + 1);
    // Only the first entry is closed, so column 2, the time of leaving, must be filled in its row
    // and still null in the second.
    services.LogLeave(first);
    const ado::Recordset rows = cn.Execute("select module,[user],leave from SM_OperationLog order by id");
    ASSERT_EQ(rows.RecordCount(), 2);
    EXPECT_FALSE(rows.at(0).isNull(2));
    EXPECT_EQ(rows.at(1).text(0), "登 录");
    EXPECT_TRUE(rows.at(1).isNull(2));
}

TEST_F(SysCommonTest, NumberedMessages) {
    desktop::Messages messages;
    services.ShowMessage(105);
    EXPECT_EQ(messages.texts(), QStringList("您没有此功能的权限！"));
}

}  // namespace
