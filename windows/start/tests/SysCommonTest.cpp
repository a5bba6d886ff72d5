/*
 * Checks the services that the windows share against a real installation: the rights of a user,
 * the log of entries and exits, and numbered messages.
 */
#include "start/SysCommon.h"

#include <gtest/gtest.h>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "testing/Installation.h"

using start::SysCommon;

namespace {

class SysCommonTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        services.setCn(cn);
    }
    testing::Installation installation;
    ado::Connection cn;
    SysCommon services;
};

TEST_F(SysCommonTest, RightsThatCannotBeReadAllowNothing) {
    services.setUserName("WANG");
    EXPECT_TRUE(services.allows("func_work"));
    // The table goes before the user changes, so the rights of LI can't be read. That must deny
    // everything, and the clause (1=0) selects nobody.
    cn.Execute("drop table SM_User_Privileges");
    services.setUserName("LI");
    EXPECT_FALSE(services.allows("FUNC_WORK"));
    EXPECT_EQ(services.rights().clause({"A001", "A001"}), "(1=0)");
}

TEST_F(SysCommonTest, LogKeepsEntryAndExit) {
    services.setUserName("LI");
    const int first = services.LogEnter("FUNC_WORK"), second = services.LogEnter("登 录");
    EXPECT_EQ(second, first + 1);
    services.LogLeave(first);
    // Column 2 is the time of leaving: filled for the first entry, which was closed, and null for
    // the second, which is still open.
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
