/*
 * Measures how long the person picker needs to take over a unit of 20,000 persons, beside a plain
 * copy in SQL, and reports both times.
 */
#include <QApplication>
#include <QPushButton>
#include <QTreeView>

#include "pickstaff/SelPerson.h"
#include "testing/Bench.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

// A unit with 20,000 persons is added in the dialog and confirmed, until the control shows them. The
// reference is one statement that copies them.
int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    const testing::Installation installation(20'000);
    ado::Connection cn;
    installation.open(cn);

    pickstaff::SelPerson control;
    control.cn = &cn;
    control.rights = common::Rights::everything();
    control.TblTemp = "##sel";
    // The best of three runs counts, so that a disturbance in one of them doesn't spoil the
    // result.
    double ours = 1e9;
    for (int run = 0; run < 3; ++run) {
        // Fills the table anew, so that the runs start from the same state.
        control.fillTable("");
        control.LoadPersons();
        std::chrono::steady_clock::time_point start;
        testing::onDialog("frmDepartment", [&](QWidget& dialog) {
            auto& tree = *dialog.findChild<QTreeView*>("tvwPerson");
            tree.setCurrentIndex(tree.model()->index(0, 0, tree.model()->index(0, 0)));
            // The clock starts inside the dialog, so opening it isn't measured; it stops when
            // pickstaffMode() has returned.
            start = std::chrono::steady_clock::now();
            dialog.findChild<QPushButton*>("cmdAdd")->click();
            dialog.findChild<QPushButton*>("SupOK")->click();
        });
        control.pickstaffMode(pickstaff::DepartMentSelect);
        ours =
            std::min(ours, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    // A time for fewer persons would mean nothing, so the program fails instead of reporting it.
    if (control.ToTalPerson() < 20'000) return 1;
    const double plain = testing::seconds([&] {
        cn.Execute("delete from ##sel");
        cn.Execute(
            "insert into ##sel(B0110,A0100,E0122,A0101,A0107,ID) select B0110,A0100,E0122,A0101,A0107,ID "
            "from A001A001 where B0110 like '01%'");
    });
    testing::report("tick a unit of 20,000 and confirm", ours, plain);
}
