#include <QComboBox>
#include <QTabBar>
#include <QTest>

#include "staff/tests/StaffWindow.h"
#include "testing/Print.h"

using namespace staff;

TEST_F(StaffWindow, TheLowerListBelongsToThePersonAbove) {
    open();
    const int everybody = list().mainList().RecordCount();
    EXPECT_EQ(everybody, session.StandardCn.value("select count(*) from A001A001").toInt());
    auto& subList = control<grid::Rowpad>("Rowpad1");
    auto& tabs = control<QTabBar>("Tab_Rowpad1");
    action("subset")->trigger();
    testing::picture(*window, "Staffbook");
    const auto rowsOfCurrent = [&] {
        const common::PersonKey person = list().current();
        return session.StandardCn
            .value("select count(*) from " + subList.SetID + "A001 where B0110=? and A0100=?",
                   {person.unit, person.person})
            .toInt();
    };
    EXPECT_GT(subList.RecordCount(), 0);
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());
    list().mainList().RestorePosition({5, 1, 1});
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());
    tabs.setCurrentIndex(2);
    EXPECT_EQ(subList.SetID, tabs.tabData(2).toString());
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());

    choose("010101");
    EXPECT_GT(list().mainList().RecordCount(), 0);
    EXPECT_LT(list().mainList().RecordCount(), everybody);
    EXPECT_EQ(session.StandardCn.Execute(list().shown()).RecordCount(), list().mainList().RecordCount());

    session.StandardCn.Execute("delete from A001A001 where E0122 like '010101%'");
    action("refresh")->trigger();
    EXPECT_EQ(list().mainList().RecordCount(), 0);
    EXPECT_EQ(subList.RecordCount(), 0);
    action("YnEdit")->trigger();
    EXPECT_FALSE(subList.AllowRecordEdit);
}

TEST_F(StaffWindow, EverybodyHasACurrentRecordAfterTheStart) {
    {
        ado::Connection cn;
        installation.open(cn);
        cn.Execute("update A058A001 set Status='0000000000'");  // as a crash may leave it
    }
    open();
    EXPECT_EQ(session.StandardCn.value("select count(*) from A058A001 where Status='1000000000'"),
              session.StandardCn.value("select count(distinct B0110+A0100) from A058A001"));
}

TEST_F(StaffWindow, RightsOpenCommandsAndSets) {
    open("Staffbook", "WANG");
    EXPECT_TRUE(action("mnuAddRec")->isVisible());
    EXPECT_FALSE(action("mnuAddRec")->isEnabled());
    action("YnEdit")->trigger();
    EXPECT_TRUE(action("mnuAddRec")->isEnabled());
    EXPECT_FALSE(action("mnuInsertRec")->isEnabled());
    EXPECT_FALSE(action("mnuDeleteRec")->isEnabled());
    for (const common::NamedSet& set : list().sets()) EXPECT_TRUE(session.rights().T_Priv.has(set.id));
    EXPECT_EQ(control<QComboBox>("cmb_zj").count(), int(list().sets().size()));
}

TEST_F(StaffWindow, TypingGoesOnInTheListAfterACommand) {
    open();
    action("YnEdit")->trigger();
    choose("010102");
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    control<tree::VQXAddTree>("AddTree1").setFocus();
    action("mnuAddRec")->trigger();
    for (const char key : {'L', 'i', '\r'}) QTest::keyClick(QApplication::focusWidget(), key);
    EXPECT_EQ(session.StandardCn.value("select E0122 from A001A001 where A0101='Li'"), "010102");
}

TEST_F(StaffWindow, AnotherCategoryBringsItsPersons) {
    open();
    action("A002")->trigger();
    EXPECT_EQ(session.CurrentTypeId, "A002");
    EXPECT_EQ(list().mainList().RecordCount(),
              session.StandardCn.value("select count(*) from A001A002").toInt());
    EXPECT_TRUE(action("A002")->isChecked());
    EXPECT_EQ(session.StandardCn.value("select PersonType from GZ_InitPD where Users='SA'"), "A002");
}

TEST_F(StaffWindow, UnitsHaveAModeOfTheirOwn) {
    open("Staffbook 0");
    testing::picture(*window, "Units");
    EXPECT_EQ(session.CurrentTypeId, "C001");
    EXPECT_EQ(list().mainSet(), "B001");
    EXPECT_GT(list().mainList().RecordCount(), 0);
    action("YnEdit")->trigger();
    EXPECT_FALSE(action("mnuAddRec")->isEnabled());  // units are made in the organisation program
    testing::onDialog("", [](QWidget& dialog) {
        EXPECT_TRUE(dialog.findChild<QWidget*>("dephavechild")->isHidden());
        dialog.close();
    });
    action("mnuOption")->trigger();
}
