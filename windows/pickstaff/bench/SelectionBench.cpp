#include <QApplication>
#include <QPushButton>
#include <QTreeView>

#include "pickstaff/SelPerson.h"
#include "testing/Bench.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "tree/VQXAddTree.h"

namespace {

void tickInTree(ado::Connection& cn) {
    pickstaff::SelPerson control;
    control.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
    control.TblTemp = "##ticks";
    control.IsHaveCheck = control.AutoUpdateChecked = true;
    control.ListStyle = pickstaff::spTree;
    control.fillTable("select B0110+A0100 from A001A001", "0");
    control.LoadPersons();
    tree::OrganisationTree& nodes = control.findChild<tree::VQXAddTree*>("AddTree1")->nodes();
    testing::compare("tick a unit of 20,000 in the tree",
                     {[&] { nodes.setData(nodes.find("01"), Qt::Checked, Qt::CheckStateRole); }},
                     {[&] { cn.Execute("update ##ticks set Checked='1' where B0110 like '01%'"); }});
}

}  // namespace

// A unit with 20,000 persons is added in the dialog and confirmed, until the control shows them. The
// reference: one statement reads them for the dialog, one copies whom it lists, one reads them for the
// control.
int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    const testing::Installation installation(20'000);
    ado::Connection cn;
    installation.open(cn);

    pickstaff::SelPerson control;
    control.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
    control.TblTemp = "##sel";
    double ours = 1e9;
    for (int run = 0; run < 3; ++run) {
        control.fillTable("");
        control.LoadPersons();
        std::chrono::steady_clock::time_point start;
        testing::onDialog("frmDepartment", [&](QWidget& dialog) {
            auto& tree = *dialog.findChild<QTreeView*>("tvwPerson");
            tree.setCurrentIndex(tree.model()->index(0, 0, tree.model()->index(0, 0)));
            start = std::chrono::steady_clock::now();
            dialog.findChild<QPushButton*>("cmdAdd")->click();
            dialog.findChild<QPushButton*>("SupOK")->click();
        });
        control.pickstaffMode(pickstaff::DepartMentSelect);
        ours =
            std::min(ours, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    if (control.ToTalPerson() < 20'000) return 1;
    // The officer may have taken some out again, so the keys on his list decide who is copied.
    const QString columns = "select B0110,A0100,A0101,E0122,A0107 from ", order = " order by B0110,E0122,ID";
    const auto read = [&](const QString& from) {
        std::vector<QStringList> persons;
        for (const ado::Row row : cn.Execute(columns + from + order))
            persons.push_back({row.text(0), row.text(1), row.text(2), row.text(3), row.text(4)});
        return persons;
    };
    const double plain = testing::seconds([&] {
        std::vector<QVariantList> keys;
        for (const QStringList& person : read("A001A001 where B0110 like '01%'"))
            keys.push_back({person[0] + person[1]});
        cn.Execute("create table ##keys(person varchar(50))");
        cn.WriteRows("insert into ##keys values(?)", keys);
        cn.Execute("delete from ##sel");
        cn.Execute(
            "insert into ##sel(B0110,A0100,E0122,A0101,A0107,ID) select B0110,A0100,E0122,A0101,A0107,ID "
            "from A001A001 where B0110+A0100 in (select person from ##keys)");
        cn.Execute("drop table ##keys");
        read("##sel");
    });
    testing::report("add a unit of 20,000 and confirm", ours, plain);
    tickInTree(cn);
}
