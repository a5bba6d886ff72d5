/*
 * Tests the organisation tree, model and view together, on a database that is opened for each
 * test. A test sets fields of the tree, calls LoadTree so that they take effect, and compares node
 * texts, selection and signals with fixed values or with counts read over the same connection.
 * Codes nest by prefix: unit 0102 lies below 01, and its department 010203 below 0102.
 */
#include "tree/OrganisationTree.h"

#include <gtest/gtest.h>

#include <QAbstractItemModelTester>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>

#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "tree/VQXAddTree.h"

using tree::OrganisationTree;
using tree::TreeNode;
using tree::VQXAddTree;

namespace {

class OrganisationTreeTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        tree.Cn = &cn;
        tree.TypeID = "A002";
        tree.rights = common::Rights::everything();
        tree.resize(360, 480);
        // The tester is a child of the tree and goes with it. In Fatal mode the first broken model
        // rule aborts the run.
        auto* tester = new QAbstractItemModelTester(
            &tree.nodes(), QAbstractItemModelTester::FailureReportingMode::Fatal, &tree);
        tester->setUseFetchMore(false);  // it would begin in the middle of a reset
    }
    // Texts below a node as they stand, opened.
    QStringList below(const QString& code) {
        const QModelIndex node = tree.nodes().find(code);
        // Children are loaded on demand, so they must be fetched before the rows are counted.
        if (tree.nodes().canFetchMore(node)) tree.nodes().fetchMore(node);
        QStringList out;
        for (int row = 0; row < tree.nodes().rowCount(node); ++row)
            out << tree.nodes().index(row, 0, node).data().toString();
        return out;
    }
    // The order matters: members are destroyed in reverse, so the tree, which holds a pointer to
    // cn, goes before the connection.
    testing::Installation installation;
    ado::Connection cn;
    VQXAddTree tree;
};

TEST_F(OrganisationTreeTest, ShowsTheStructureThatIsAskedFor) {
    tree.LoadTree();
    EXPECT_EQ(below("UN"), QStringList("示例市"));
    EXPECT_EQ(below("0101"), QStringList({"办公室", "工资福利科", "人事任免科"}));
    EXPECT_TRUE(below("010102").isEmpty());
    tree.ShowStation = true;
    // 010102 was already opened and found empty, so this also checks that posts reach a node that
    // was fetched before, without another LoadTree.
    tree.RefreshStations();
    EXPECT_EQ(below("010102"), QStringList({"工资科科长", "工资科科员"}));
    tree.ShowUM = false;
    tree.LoadTree();
    EXPECT_TRUE(below("0101").isEmpty());
}

TEST_F(OrganisationTreeTest, NodesWithoutRightOnlyLeadToOthers) {
    EXPECT_EQ(tree.TreeLocation(), "1=0");  // nothing is chosen
    tree.rights.DEP_TREE = "dep_WANG";
    // With rights on 0102 and 010201 only, 01 remains as the way to 0102 but cannot be located,
    // and the other departments of 0102 disappear.
    tree.rights.D_Priv = {{QStringList{"0102", "010201"}, {}}};
    tree.LoadTree();
    EXPECT_EQ(below("01"), QStringList("市第一中学"));
    EXPECT_EQ(below("0102"), QStringList("校长办公室"));
    EXPECT_FALSE(tree.Locate("01"));
    EXPECT_TRUE(tree.Locate("0102"));
    EXPECT_EQ(tree.TreeLocation(), "A001A002.B0110 like '0102%'");
    // Without any right there is nothing left to lead to, so the path nodes go as well.
    tree.rights.D_Priv.clear();
    tree.LoadTree();
    EXPECT_TRUE(below("UN").isEmpty());
}

TEST_F(OrganisationTreeTest, PersonsStandWhereTheyWork) {
    tree.ShowPeo = true;
    tree.LoadTree();
    const int all = cn.value("select count(*) from A001A002 where B0110='0102'").toInt();
    // The children of 0102 are its four departments and the persons directly under the unit. Those
    // persons plus the ones in each department must add up to the whole unit, so nobody is left
    // out or shown twice.
    int shown = int(below("0102").size()) - 4;  // the departments
    for (const char* department : {"010201", "010202", "010203", "010204"}) {
        const int there = cn.value("select count(*) from A001A002 where E0122=?", {department}).toInt();
        EXPECT_EQ(below(department).size(), there) << department;
        shown += there;
    }
    EXPECT_EQ(shown, all);

    const ado::Recordset person =
        cn.Execute("select top 1 B0110,A0100,A0101 from A001A002 where E0122='010203' order by ID");
    ASSERT_TRUE(tree.Locate({person.text("B0110"), person.text("A0100")}));
    EXPECT_EQ(tree.SelectedNode()->key(), "P" + person.text("B0110") + "." + person.text("A0100"));
    EXPECT_EQ(tree.SelectedNode()->parent->code, "010203");
    EXPECT_EQ(tree.CurrentA0100(), person.text("A0100"));

    // An update without changed data must leave the person in the same row. After the change of
    // name and department the node has to move to 010204 and stay selected; its key is built from
    // B0110 and A0100, which both stay the same.
    const int place = tree.SelectedNode()->row;
    tree.UpdatePersonNode(person.text("B0110"), person.text("A0100"));
    EXPECT_EQ(tree.SelectedNode()->row, place);
    cn.Execute("update A001A002 set A0101='改名',E0122='010204' where A0100=?", {person.text("A0100")});
    tree.UpdatePersonNode(person.text("B0110"), person.text("A0100"));
    EXPECT_EQ(tree.SelectedNode()->text, "改名");
    EXPECT_EQ(tree.SelectedNode()->parent->code, "010204");
    testing::picture(tree, "organisation-tree");
}

TEST_F(OrganisationTreeTest, ChecksReachWholeGroups) {
    // The tree takes its persons from this temporary table, where everyone starts with checked at
    // '0'. It lasts as long as the session of cn that made it.
    cn.Execute("select B0110,A0100,E0122,A0101,A0107,ID,'0' checked into ##sel from A001A002");
    tree.PersonTable = "##sel";
    tree.ShowPeo = tree.IsHaveCheck = true;
    tree.LoadTree();
    OrganisationTree& nodes = tree.nodes();
    QSignalSpy checked(&tree, &VQXAddTree::NodeCheck);
    nodes.setData(nodes.find("010202"), Qt::Checked, Qt::CheckStateRole);
    // Checking a department changes all its persons but is told once.
    EXPECT_EQ(checked.count(), 1);
    // The other departments of 0102 are still unchecked, hence the partial state.
    EXPECT_EQ(nodes.find("0102").data(Qt::CheckStateRole).toInt(), Qt::PartiallyChecked);
    // Asked from the top, the answer still holds only the checked persons, those of 010202.
    const auto persons = nodes.personsBelow(*OrganisationTree::node(nodes.find("UN")), true);
    EXPECT_EQ(persons.size(), cn.value("select count(*) from A001A002 where E0122='010202'").toInt());
}

TEST_F(OrganisationTreeTest, StaysOpenWhenItIsLoadedOutOfSight) {
    const auto isOpen = [&](const char* code) { return tree.isExpanded(tree.nodes().find(code)); };
    tree.LoadTree();
    tree.show();
    QApplication::processEvents();
    ASSERT_TRUE(isOpen("UN") && isOpen("01"));
    tree.hide();
    // This load happens while the view is hidden; the open nodes must be open again once it is
    // shown.
    tree.LoadTree();
    tree.show();
    QApplication::processEvents();
    EXPECT_TRUE(isOpen("UN"));
    EXPECT_TRUE(isOpen("01"));
    // A tree view gives a valid rectangle only for an item whose ancestors are all expanded, so
    // this checks the layout as well as the flags.
    EXPECT_TRUE(tree.visualRect(tree.nodes().find("0102")).isValid());
}

TEST_F(OrganisationTreeTest, ActsOfTheUserAreTold) {
    tree.LoadTree();
    tree.show();
    QSignalSpy clicked(&tree, &VQXAddTree::NodeClick), selected(&tree, &VQXAddTree::NodeSelected);
    // A selection made by code must not count as a click; the mouse and the arrow key below each
    // must.
    tree.Locate("01");
    EXPECT_EQ(clicked.count(), 0);
    QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(tree.nodes().find("01")).center());
    EXPECT_EQ(clicked.count(), 1);
    QTest::keyClick(&tree, Qt::Key_Up);
    EXPECT_EQ(clicked.count(), 2);
    EXPECT_EQ(selected.count(), 2);
    EXPECT_EQ(tree.SelectedCode(), "UN");
    // The top node sets no limit, so its condition holds for every row.
    EXPECT_EQ(tree.TreeLocation(), "1=1");
}

TEST_F(OrganisationTreeTest, FindsUnitsAndPersonsByName) {
    tree.ShowPeo = true;
    // Each round copies the persons whose A0100 starts with 0 and replaces that first digit, so
    // 0123 becomes 1123. The keys stay distinct and later rounds don't copy the copies. From 26
    // such persons on, four rounds pass the dialog's limit of 100.
    for (const char* first : {"1", "2", "3", "4"})
        cn.Execute(
            "insert into A001A002(B0110,E0122,A0100,ID,A0101) select B0110,E0122,?+substring(A0100,2,50),"
            "ID,'王伟' from A001A002 where left(A0100,1)='0'",
            {first});
    tree.LoadTree();
    // The handler is set up before FindNode, as it has to be ready when the dialog opens.
    testing::onDialog("dlgFindNode", [](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtText")->setText("王");
        auto* found = dialog.findChild<QLabel*>("lblFound");
        // The label stays empty until the dialog's typing pause is over and the search has run.
        testing::waitFor([&] { return !found->text().isEmpty(); });
        EXPECT_EQ(found->text(), "只列出前 100 项，请多输入几个字");
        EXPECT_EQ(dialog.findChild<QWidget*>("lstFound")->property("count"), 100);
        dynamic_cast<QDialog&>(dialog).reject();
    });
    tree.FindNode();
    testing::onDialog("dlgFindNode", [](QWidget& dialog) {
        QTest::keyClicks(dialog.findChild<QWidget*>("txtText"), "0102");
        QWidget* list = dialog.findChild<QWidget*>("lstFound");
        // Return has an effect only after hits have arrived, because OK is disabled until then. It
        // takes the preselected first row, so 0102 itself must be the first hit.
        testing::waitFor([&] { return list->property("count").toInt() > 0; });
        testing::picture(dialog, "dlgFindNode");
        QTest::keyClick(dialog.findChild<QWidget*>("txtText"), Qt::Key_Return);
    });
    tree.FindNode();
    EXPECT_EQ(tree.SelectedCode(), "0102");
}

}  // namespace
