// 5,000 units opened level by level, against the same rows read plainly and put into a ready-made model.
#include <QApplication>
#include <QStandardItemModel>

#include "testing/Bench.h"
#include "testing/Installation.h"
#include "tree/VQXAddTree.h"

namespace {

// One city, 50 counties, 99 offices each.
void createUnits(ado::Connection& cn) {
    // Replaces the table's rows with 1 + 50 + 50 * 99 = 5,001 units. The inserts share one
    // transaction, so they aren't committed one by one.
    cn.Execute("delete from sr_department");
    const QString insert =
        "insert into "
        "sr_department(code,codeid,pptr,cptr,codelevel,description,dtype,flag,unitflag,privilege) "
        "values(?,'UN',?,?,?,?,'C001',?,'1','1')";
    const auto add = [&](const QString& above, int number, int level) {
        // Each level adds two digits: office 12 of county 7 becomes 010712, with 0107 as its pptr.
        // 99 is the last number that fits, a limit for the loops below.
        const QString code = above + QString("%1").arg(number, 2, 10, QChar('0'));
        cn.Execute(insert, {code, above.isEmpty() ? "UN" : above, level < 3 ? "1" : "0", level, "单位" + code,
                            QString::number(number)});
        return code;
    };
    ado::Transaction transaction(cn);
    const QString city = add("", 1, 1);
    for (int i = 1; i <= 50; ++i) {
        const QString county = add(city, i, 2);
        for (int j = 1; j <= 99; ++j) add(county, j, 3);
    }
    transaction.commit();
}

void openLevels(QTreeView& view) {
    for (int depth = 0; depth < 4; ++depth) {
        view.expandToDepth(depth);
        // Paints the view although its window is never shown, so drawing the opened rows counts in
        // the time.
        view.grab();
    }
}

// The rows as items of Qt's own model.
void fill(QStandardItemModel& model, ado::Connection& cn) {
    model.clear();
    // The top row has UN as its pptr and so lands at the invisible root, which must be fetched
    // after clear because that replaces it. Ordering by codelevel puts a parent into items before
    // its children look for it; otherwise value would give null.
    QHash<QString, QStandardItem*> items{{"UN", model.invisibleRootItem()}};
    for (const ado::Row row :
         cn.Execute("select code,codeid,description,pptr,unitflag,privilege from sr_department "
                    "order by codelevel,codeid,cast(flag as integer),code")) {
        auto* item = new QStandardItem(row.text(2));
        items.value(row.text(3))->appendRow(item);
        items.insert(row.text(0), item);
    }
}

// What the search shows while somebody types, against the bare search of the names.
void findLetter() {
    const testing::Installation installation(20'000);
    ado::Connection cn;
    installation.open(cn);
    tree::TreeSettings settings;
    settings.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
    settings.ShowPeo = true;
    tree::OrganisationTree nodes;
    // Loading stays outside the comparison. ShowPeo has to be set before it, as settings count
    // from the next load.
    nodes.load(settings);
    testing::compare(
        "20,000 persons: find a letter", {[&] { nodes.search("王", 100); }}, {[&] {
            cn.Execute("select B0110,A0100 from A001A001 where A0101 like '%王%' order by B0110,A0100");
        }});
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    createUnits(cn);

    tree::VQXAddTree tree;
    tree.Cn = &cn;
    tree.rights = common::Rights::everything();
    QStandardItemModel model;
    QTreeView plain;
    plain.setModel(&model);
    plain.setUniformRowHeights(true);
    // The same size for both, so that grab paints equal areas.
    for (QTreeView* view : {static_cast<QTreeView*>(&tree), &plain}) view->resize(400, 700);
    testing::report("5,000 units: read the tree", testing::seconds([&] { tree.LoadTree(); }),
                    testing::seconds([&] { fill(model, cn); }));
    // Needs the models that the report above has filled. openLevels leaves the branches open,
    // hence the collapseAll passed along with it.
    testing::report("5,000 units: open level by level",
                    testing::seconds([&] { openLevels(tree); }, 5, [&] { tree.collapseAll(); }),
                    testing::seconds([&] { openLevels(plain); }, 5, [&] { plain.collapseAll(); }));
    findLetter();
}
