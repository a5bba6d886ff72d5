#include "payreform/Edition.h"
#include "staff/tests/StaffWindow.h"
#include "testing/Print.h"

namespace {

class Payreform : public staff::StaffWindow {
  protected:
    Payreform() : StaffWindow(payreform::edition()) {}
};

}  // namespace

TEST_F(Payreform, ShowsEveryFieldAndNoWageBusiness) {
    open("Payreform");
    testing::picture(*window, "Payreform");
    EXPECT_TRUE(window->windowTitle().startsWith("工资套改"));
    grid::Rowpad& persons = list().mainList();
    EXPECT_EQ(persons.RecordCount(), session.StandardCn.value("select count(*) from A001A001").toInt());
    EXPECT_EQ(persons.ModuleCode, "TG");
    session.StandardCn.Execute("update TJTGFilter set FFilter='A0101' where FName='TGFilterN'");
    EXPECT_EQ(session.hiddenFields(), "");
    for (const char* command : {"business", "menu_Business", "mnubusinessquery", "mnuDispResult"})
        EXPECT_FALSE(action(command)) << command;
    EXPECT_TRUE(action("mnuPeoMove")->isVisible());
}

TEST_F(Payreform, KeepsOutWhoMayNotReform) {
    start::Work work;
    work.login = {installation.server(), "Wage", "WANG", installation.password()};
    EXPECT_EQ(session.open(start::suiteProgram("Payreform"), work), 105);
}
