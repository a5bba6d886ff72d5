// The list of 25,000 persons with their wage rows: each click against the time that an officer should wait at
// most. Then all wages checked, and a field of all persons changed at once, against the statements alone.
#include <QApplication>
#include <QHeaderView>
#include <QTabBar>
#include <QTableView>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "lists/BatchModify.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

namespace {

constexpr int persons = 25'000;
// In seconds. A step that does more gets a sum: two changes of set may take allWages + click =
// 0.5.
constexpr double click = 0.2, allWages = 0.3;

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    const testing::UserFolder home;
    const testing::Installation installation(persons);
    staff::Session session;
    start::Work work;
    work.login = {installation.server(), "Wage", "SA", installation.password()};
    if (session.open(start::suiteProgram("Staffbook"), work) != 0) return 1;
    ado::Connection& cn = session.StandardCn;
    staff::MainForm window(session);
    window.resize(1600, 1000);
    // Measures an act up to the picture: grab() makes the window draw itself within the measured
    // time, and processEvents() carries out what the act has queued.
    const auto seconds = [&](const std::function<void()>& act) {
        return testing::seconds([&] {
            act();
            window.grab();
            QApplication::processEvents();
        });
    };
    // Measured before anything else touches the window, since later runs would find the tree and
    // the list already filled.
    testing::report("first list", testing::seconds([&] { window.load(), window.show(), window.grab(); }, 1),
                    0.5);
    std::printf("%d persons, %d wage rows\n", cn.value("select count(*) from A001A001").toInt(),
                cn.value("select count(*) from A058A001").toInt());

    staff::frmListInput& list = window.list();
    auto& tree = *list.findChild<tree::VQXAddTree*>();
    // The unit with the most persons, so that the click on a single unit is measured at its
    // slowest.
    const QString unit =
        cn.value("select top 1 B0110 from A001A001 group by B0110 order by count(*) desc").toString();
    // An empty node stands for the top of the tree, which is all units.
    const auto choose = [&](const QString& node) {
        if (node.isEmpty())
            tree.setCurrentIndex(tree.model()->index(0, 0));
        else
            tree.Locate(node);
        // The list window reads its rows in answer to NodeClick, so the signal is sent by hand
        // once the node is selected.
        emit tree.NodeClick(tree.SelectedNode());
    };
    const auto clicks = [&](const char* node, const char* all) {
        testing::report(node, seconds([&] { choose(unit); }), click);
        testing::report(all, seconds([&] { choose({}); }), click);
    };
    clicks("a unit", "all units");
    list.setSubListVisible(true);
    clicks("a unit, with the lower list", "all units, with the lower list");
    auto& tabs = *list.findChild<QTabBar*>("Tab_Rowpad1");
    // The remainder leads from the last tab back to the first: with 6 tabs, (5 + 1) % 6 = 0. The
    // index has to change each time, because QTabBar sends no signal for the tab that is already
    // current.
    testing::report("a tab", seconds([&] { tabs.setCurrentIndex((tabs.currentIndex() + 1) % tabs.count()); }),
                    click);
    // Each run goes one row further down. The same person again would measure nothing, as the
    // window keeps the lower list while the person stays the same.
    testing::report("a person", seconds([&] {
                        const int row = list.mainList().CurrentRow() + 1;
                        list.mainList().RestorePosition({row, row, 1});
                    }),
                    click);
    // setMainSet returns at once for the set that is already shown, so the way leads over A001 and
    // back. Two lists are read, and A058 stays above for the clicks that follow.
    testing::report("all wage rows above", seconds([&] {
                        list.setMainSet("A001");
                        list.setMainSet("A058");
                    }),
                    allWages + click);
    clicks("wages of a unit", "wages of all units");
    desktop::Messages messages;  // says that nothing was found
    // The statements beside it read the distinct values of each field in turn, which gives the
    // cost of the database alone.
    testing::compare(
        "all wage rows checked", {[&] { list.mainList().CheckFields(); }}, {[&] {
            for (const common::Field& field : common::readFields(cn, {"A058", "A001"}, session.rights()))
                cn.Execute("select distinct " + field.name + " from A058A001");
        }});
    list.setMainSet("A001");
    list.mainList().PersonSortKeys[0] = {"A0111", false};
    testing::report("sorted by a field", seconds([&] { list.RefreshView(); }), click);
    // E5803 belongs to the wage set while A001 is shown, so the order has to come from another
    // table; hence the longer limit.
    list.mainList().PersonSortKeys[0] = {"E5803", false};
    testing::report("sorted by a field of another set", seconds([&] { list.RefreshView(); }), allWages);
    list.mainList().PersonSortKeys = {};

    // Built from list.shown(), as is the plain statement below, so that both sides change the same
    // persons.
    lists::BatchModify rows(cn, {"A058", "A001"}, list.shown(), session.rights());
    common::Field wage;
    for (const common::Field& field : rows.fields())
        if (field.name == "E5803") wage = field;
    // Shared by both sides and raised before each run, so that no run writes the value that the
    // former one left.
    int value = 0;
    const QString statement =
        "update A058A001 set E5803=? where B0110+A0100 in (" + list.shown() + ") and left(Status,1)='1'";
    testing::compare("a field of all persons", {[&] {
                         rows.run({wage, lists::BatchModify::Constant, QString::number(++value)});
                     }},
                     {[&] { cn.Execute(statement, {++value}); }});
}
