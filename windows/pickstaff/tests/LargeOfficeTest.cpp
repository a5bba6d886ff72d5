// Whom a large office chooses: no window may be deaf.
#include <QPushButton>
#include <QTreeView>

#include "pickstaff/PersonList.h"
#include "pickstaff/SelPerson.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Pulse.h"

// onDialog has to name its steps before pickstaffMode is called, since that call comes back only
// after the dialog has been closed. The number of persons in the first fill is the measure for
// both round trips.
TEST(LargeOffice, EverybodyAndWholeUnitsAreChosen) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    testing::Pulse pulse;
    pickstaff::SelPerson control;
    control.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
    control.TblTemp = "##sel";
    control.IsHaveCheck = true;
    control.resize(600, 400);
    control.show();
    pulse.measure("fill", [&] { control.fillTable("select B0110+A0100 from A001A001"); });
    pulse.measure("show", [&] { control.LoadPersons(); });
    const int all = control.ToTalPerson();
    const auto press = [&](QWidget& dialog, const char* button, const char* name) {
        pulse.measure(name, [&] { dialog.findChild<QPushButton*>(button)->click(); });
    };
    testing::onDialog("frmDepartment", [&](QWidget& dialog) {
        // The model is fetched once and stays the same through all presses, so its row count can
        // be read after each of them.
        const auto* chosen = dialog.findChild<pickstaff::PersonList*>("lvwChoose")->persons();
        auto& tree = *dialog.findChild<QTreeView*>("tvwPerson");
        press(dialog, "cmdClear", "take all out");
        // The inner index is the first top node, the outer one its first child, so a unit below
        // the root is added and not the whole tree.
        tree.setCurrentIndex(tree.model()->index(0, 0, tree.model()->index(0, 0)));
        press(dialog, "cmdAdd", "add a unit");
        EXPECT_GT(chosen->rowCount(), 0);
        press(dialog, "cmdClear", "take it out");
        press(dialog, "cmdAddALL", "choose everybody");
        EXPECT_EQ(chosen->rowCount(), all);
        dialog.findChild<QTreeView*>("lvwChoose")->selectAll();
        press(dialog, "cmdRemove", "take the selected out");
        EXPECT_EQ(chosen->rowCount(), 0);
        press(dialog, "cmdAddALL", "choose everybody again");
        press(dialog, "SupOK", "confirm");
    });
    pulse.measure("by units", [&] { control.pickstaffMode(pickstaff::DepartMentSelect); });
    // Everybody was taken out and chosen again, so the total must be the one from the start.
    EXPECT_EQ(control.ToTalPerson(), all);
    testing::onDialog("frmManure", [&](QWidget& dialog) {
        press(dialog, "cmdClear", "take all out by hand");
        press(dialog, "cmdAddALL", "choose all by hand");
        dialog.findChild<QTreeView*>("lvwChoose")->selectAll();
        press(dialog, "cmdRemove", "move the selected");
        auto& others = *dialog.findChild<QTreeView*>("lvwNotChoose");
        others.selectAll();
        // After selectAll the current row alone is deselected, with all its columns. Of 500 rows
        // 499 move back and one remains, which the next check counts.
        others.selectionModel()->select(others.currentIndex(),
                                        QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
        press(dialog, "cmdAdd", "move all but one back");
        EXPECT_EQ(others.model()->rowCount(), 1);
        press(dialog, "cmdAddALL", "move the last one");
        press(dialog, "SupOK", "confirm");
    });
    pulse.measure("by hand", [&] { control.pickstaffMode(pickstaff::ManureSelect); });
    EXPECT_EQ(control.ToTalPerson(), all);
    pulse.measure("destroy", [&] { control.destroyTbl(); });
}
