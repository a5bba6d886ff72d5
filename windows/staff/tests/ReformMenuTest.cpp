/*
 * Runs the reform commands of the menu and checks both their effect on the wage rows and who may
 * use them. The tests differ in the user that opens the window and in the rights set before that.
 */
#include "staff/tests/StaffWindow.h"
#include "testing/Print.h"

namespace staff {

namespace {

using ReformMenuTest = StaffWindow;

// The menu reforms its own kind, whichever the list shows, at the place that is chosen there.
TEST_F(ReformMenuTest, ReformsAKindAtTheChosenPlaceWithoutAMark) {
    open();
    choose("0102");
    action("mnuSY")->trigger();
    // No answer is queued, so the question is agreed to: the first text is the question, the
    // second the result.
    ASSERT_EQ(messages.shown().size(), 2) << messages.texts().join('\n').toStdString();
    EXPECT_EQ(
        messages.texts()[0],
        "将对市第一中学的 3 人（事业单位工作人员）进行工资套改。是否继续？\n这里只按套改表计算，不处理高低定、"
        "学历等规定，并且替换已有的2006年7月工资。正式套改请用“工资套改”程序。");
    EXPECT_TRUE(messages.texts()[1].startsWith("计算完成。共套改 3 人。\n这是2006年7月的工资。"));
    ado::Connection& cn = session.StandardCn;
    EXPECT_EQ(cn.value("select I0107 from A001A002 where A0101='余慧' and A0160='1'").toInt(), 680);
    // The neighbouring unit must stay without such wages, which shows that the reform kept to the
    // chosen place.
    EXPECT_EQ(cn.value("select count(*) from A001A002 where B0110='0103' and I0107>0 and A0160='1'").toInt(),
              0);
    testing::picture(*window, "ReformMenu");
}

TEST_F(ReformMenuTest, NeedsTheRightToReform) {
    open("Staffbook", "WANG");
    EXPECT_FALSE(action("mnuCs")->isEnabled());
    for (const char* reform : {"mnuJG", "mnuSY", "mnuJGGR"})
        EXPECT_FALSE(action(reform)->isEnabled()) << reform;
}

TEST_F(ReformMenuTest, WhoMayNotSeeWagesReformsNone) {
    // Changed before the window opens, so that the session starts with these rights.
    installation.change("update SM_User_Privileges set T_Priv='A001,A004' where UserName='LI'");
    open("Staffbook", "LI");
    action("mnuSY")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("您没有查看工资变动的权限。"));
}

}  // namespace

}  // namespace staff
