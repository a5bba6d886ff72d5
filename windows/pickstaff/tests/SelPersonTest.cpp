/*
 * Drives the control and its dialogs by clicks and keys on a real database. The fixture opens the
 * database, gives the control its viewer and names the table ##sel, which holds the persons and
 * their Checked marks. Tests fill that table and call LoadPersons where they look at the control's
 * own list or tree. Steps inside a modal dialog are handed to onDialog first, then the call that
 * opens the dialog is made. Results are read from the table through chosen() as well as from the
 * widgets, so a view that shows the right thing but doesn't write it fails.
 */
#include "pickstaff/SelPerson.h"

#include <gtest/gtest.h>

#include <QAbstractItemModelTester>
#include <QAction>
#include <QCheckBox>
#include <QDialog>
#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalSpy>
#include <QTest>

#include "desktop/Messages.h"
#include "pickstaff/PersonList.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "tree/VQXAddTree.h"

using namespace pickstaff;

namespace {

// The order of the members matters: the control keeps using the connection, so cn is declared
// before it and destroyed after it, and the installation outlives both.
class SelPersonTest : public testing::Test {
  protected:
    SelPersonTest() {
        installation.open(cn);
        control.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
        control.TblTemp = "##sel";
        control.resize(600, 400);
        // The tester belongs to the control and watches the list's model through every test. With
        // Fatal, a wrong row signal or index stops the run at once, even where a test checks
        // nothing of the kind.
        new QAbstractItemModelTester(list().persons(), QAbstractItemModelTester::FailureReportingMode::Fatal,
                                     &control);
    }
    PersonList& list() { return *control.findChild<PersonList*>("lvwPerson"); }
    static PersonList& list(QWidget& dialog, const char* name) {
        return *dialog.findChild<PersonList*>(name);
    }
    static void press(QWidget& dialog, const char* button) {
        dialog.findChild<QPushButton*>(button)->click();
    }
    // Finding a person also makes that row the current one, which the next cmdAdd or cmdRemove
    // works on. A failed ASSERT leaves only this helper, not the test that called it.
    static void select(PersonList& list, const QString& name) {
        ASSERT_TRUE(list.find(name, 1)) << name.toStdString();
    }
    // Asks the table and not the model, so only what has really been written counts. The names
    // come in the sort order of the database, and expected lists must be written in that order.
    QStringList chosen() {
        QStringList out;
        for (const ado::Row row : cn.Execute("select A0101 from ##sel where Checked='1' order by A0101"))
            out << row.text(0);
        return out;
    }

    testing::Installation installation;
    ado::Connection cn;
    SelPerson control;
    desktop::Messages messages;
    // A fill query gives one column, the unit's key joined with the person's key. This one yields
    // the persons of a single department.
    const QString office = "select B0110+A0100 from A001A001 where E0122='010101'";
};

// There is no check after the keys: copying from an empty list passes if nothing crashes and the
// model tester stays quiet.
TEST_F(SelPersonTest, NobodyCanBeCopied) {
    ASSERT_EQ(list().persons()->rowCount(), 0);
    QTest::keyClick(&list(), Qt::Key_C, Qt::ControlModifier);
    QTest::keyRelease(&list(), Qt::Key_Control);  // or the next click has it, too
}

TEST_F(SelPersonTest, PersonsMoveBetweenTheListsByHand) {
    // The signal's first argument is the number of chosen persons. The spy is made before the
    // first dialog, so last() always has an entry below.
    QSignalSpy total(&control, &SelPerson::TotalPickstaff);
    testing::onDialog("frmManure", [&](QWidget& dialog) {
        PersonList &waiting = list(dialog, "lvwNotChoose"), &chosen = list(dialog, "lvwChoose");
        const int all = waiting.persons()->rowCount();
        // Each person is added with a press of its own, because the row must be found again after
        // the lists have changed.
        for (const char* name : {"刘建华", "李梅", "何俊"}) {
            select(waiting, name);
            press(dialog, "cmdAdd");
        }
        select(chosen, "李梅");
        press(dialog, "cmdRemove");
        // Three have left the waiting list and one has come back: with 20 at the start, 18 are
        // waiting and 2 are chosen.
        EXPECT_EQ(waiting.persons()->rowCount(), all - 2);
        EXPECT_EQ(dialog.findChild<QGroupBox*>("fraSelect")->title(), "已选择人员(2)：");
        testing::picture(dialog, "frmManure");
        press(dialog, "SupOK");
    });
    EXPECT_EQ(control.pickstaffMode(ManureSelect), SelPerson::Changed);
    EXPECT_EQ(chosen(), QStringList({"何俊", "刘建华"}));
    EXPECT_EQ(list().persons()->rowCount(), 2);
    EXPECT_EQ(total.last()[0].toInt(), 2);

    // Cancel and the close box change nothing, also after changes.
    for (const bool closes : {true, false}) {
        testing::onDialog("frmManure", [&](QWidget& dialog) {
            // The list is emptied first, so that leaving the dialog has a change to throw away.
            // Without this the test would also pass if cancelling stored the lists.
            press(dialog, "cmdClear");
            // close() returns a bool and press() nothing. The cast gives both branches the type
            // void, which the conditional operator needs.
            closes ? void(dialog.close()) : press(dialog, "SupCancel");
        });
        EXPECT_EQ(control.pickstaffMode(ManureSelect), SelPerson::Unchanged);
        EXPECT_EQ(total.last()[0].toInt(), 2);
    }
    EXPECT_EQ(chosen().size(), 2);
}

TEST_F(SelPersonTest, TheLimitRefusesOneTooMany) {
    // The limit is a text. A whole number such as this one is a number of persons.
    control.CheckedScope = "2";
    const QString refusal = "已经达到限定的人数(2人),请去掉部分人员后再进行选择！";
    testing::onDialog("frmManure", [&](QWidget& dialog) {
        // The limit is 2, yet a third person can be added. It is checked when the dialog is
        // confirmed: the dialog stays open, and exactly one message has appeared after three
        // additions and one confirmation.
        for (int i = 0; i < 3; ++i) press(dialog, "cmdAdd");
        press(dialog, "SupOK");
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(messages.texts(), QStringList(refusal));
        // Taking one out brings the list from 3 back to 2, which is just allowed, so the same
        // button now closes the dialog.
        press(dialog, "cmdRemove");
        press(dialog, "SupOK");
    });
    EXPECT_EQ(control.pickstaffMode(ManureSelect), SelPerson::Changed);
    EXPECT_EQ(chosen().size(), 2);

    control.IsHaveCheck = control.AutoUpdateChecked = true;
    // The second argument leaves two of the office's persons checked, so the limit is already used
    // up when the list is loaded.
    control.fillTable(office, "2");
    control.LoadPersons();
    messages.clear();
    PersonListModel& model = *list().persons();
    // Rows 0 and 1 carry the two checks, so row 2 would be the third. The model refuses it with
    // the same words as the dialog and keeps its two checks.
    model.setData(model.index(2, 0), Qt::Checked, Qt::CheckStateRole);
    EXPECT_EQ(messages.texts(), QStringList(refusal));
    EXPECT_EQ(model.keys(true).size(), 2);
    model.setData(model.index(0, 0), Qt::Unchecked, Qt::CheckStateRole);
    EXPECT_EQ(chosen().size(), 1);  // also with a limit, the table follows the checks
}

TEST_F(SelPersonTest, FindGoesOnToTheNextNamesake) {
    // The blank inside the name is part of the test: the search below is typed without it and must
    // find this person and the true namesake alike.
    cn.Execute("update A001A001 set A0101='何 俊' where A0101='李梅'");
    control.fillTable("select B0110+A0100 from A001A001");
    control.LoadPersons();
    QStringList found;
    testing::onDialog("frmFind", [&](QWidget& dialog) {
        testing::picture(dialog, "frmFind");
        dialog.findChild<QLineEdit*>("txtName")->setText("何俊");
        // Two persons match and the button is pressed three times: the first press finds one, the
        // second the other, and the third starts over at the first. That is why found[0] equals
        // found[2].
        for (int i = 0; i < 3; ++i) {
            press(dialog, "cmdFind");
            found << control.CurrentA0100();
        }
        // A name without a match gives a message and leaves the dialog open, so it has to be
        // cancelled for find() to return.
        dialog.findChild<QLineEdit*>("txtName")->setText("没有此人");
        press(dialog, "cmdFind");
        press(dialog, "cmdCancel");
    });
    control.find();
    EXPECT_NE(found[0], found[1]);
    EXPECT_EQ(found[0], found[2]);
    EXPECT_EQ(messages.texts(), QStringList("没有查询到结果！"));
}

TEST_F(SelPersonTest, PersonsOfAConditionAreAddedOrReplaceTheOthers) {
    control.fillTable(office);
    // Runs one fuzzy query through both dialogs. Without a value for replace the box is left as
    // the dialog set it, which tests the default. A ticked chkAppend replaces the persons chosen
    // before, an empty one keeps them.
    const auto fuzzy = [&](const QString& name, std::optional<bool> replace = {}) {
        testing::onDialog("frmCondition", [=, this](QWidget& dialog) {
            // Set up inside the outer steps, because the inner dialog opens only with the click on
            // the button named fuzzy further down.
            testing::onDialog("frmMatching", [=](QWidget& matching) {
                // The first two presses mustn't close the dialog, for the key and the method are
                // still to be filled in. Only the third press has both.
                press(matching, "SupOK");  // nothing typed
                matching.findChild<QLineEdit*>("txtKey")->setText(name);
                press(matching, "SupOK");  // no method
                matching.findChild<QCheckBox*>("chkName")->setChecked(true);
                testing::picture(matching, "frmMatching");
                press(matching, "SupOK");
            });
            dialog.findChild<QPushButton*>("fuzzy")->click();
            if (replace) dialog.findChild<QCheckBox*>("chkAppend")->setChecked(*replace);
            testing::picture(dialog, "frmCondition");
            press(dialog, "SupOK");
        });
        // The query builder is closed with nothing entered, so the persons come from the fuzzy
        // query alone.
        testing::onDialog("dlgCompoundQuery", [](QWidget& builder) { builder.close(); });
        EXPECT_EQ(control.pickstaffMode(ConditionSelect), SelPerson::Changed);
    };
    // Whom the host proposed makes way for the found ones; whom the user chose stays.
    fuzzy("玉珍");
    EXPECT_EQ(chosen().size(), 1);
    // The first person was found by the user, so this one joins: 1 + 1 = 2. The fill before had
    // only proposed its persons, and they were gone after the first query.
    fuzzy("李梅");
    EXPECT_EQ(chosen().size(), 2);
    fuzzy("何俊", true);
    EXPECT_EQ(chosen(), QStringList("何俊"));
    control.fillTable(office);
    // The new fill makes all chosen persons proposals again. With the box emptied by hand even
    // proposals stay, so the one found is added to all of them.
    const int proposed = int(chosen().size());
    fuzzy("玉珍", false);
    EXPECT_EQ(chosen().size(), proposed + 1);
}

TEST_F(SelPersonTest, UnitsGiveAllTheirPersonsAndTakeThemBack) {
    const int bureau = cn.value("select count(*) from A001A001 where B0110='0101'").toInt();
    testing::onDialog("frmDepartment", [&](QWidget& dialog) {
        auto& tree = *dialog.findChild<QTreeView*>("tvwPerson");
        PersonList& chosen = list(dialog, "lvwChoose");
        // Makes the node with exactly this text the current one and tells whether it exists. The
        // tree is expanded first, since the search sees only nodes that have been read. If nothing
        // is found, the current node stays as it was.
        const auto select = [&](const QString& text) {
            tree.expandAll();
            const QModelIndexList found = tree.model()->match(tree.model()->index(0, 0), Qt::DisplayRole,
                                                              text, 1, Qt::MatchExactly | Qt::MatchRecursive);
            if (!found.isEmpty()) tree.setCurrentIndex(found.first());
            return !found.isEmpty();
        };
        tree.expandAll();
        tree.expandAll();  // what the first pass has read
        EXPECT_TRUE(select("李梅"));
        press(dialog, "cmdAdd");
        EXPECT_FALSE(select("李梅"));  // chosen, so no longer in the tree
        EXPECT_TRUE(select("市人事局"));
        press(dialog, "cmdAdd");
        // One person was already chosen when the whole unit was added. The count is that of the
        // unit and not one more, so nobody is entered twice.
        EXPECT_EQ(chosen.persons()->rowCount(), bureau);
        ASSERT_TRUE(chosen.find("李梅", 1));
        // Taking a person out puts the node back into the tree, and the unit's total falls by one.
        // The final count of bureau - 1 relies on this step.
        press(dialog, "cmdRemove");
        EXPECT_TRUE(select("李梅"));
        testing::picture(dialog, "frmDepartment");
        press(dialog, "SupOK");
    });
    EXPECT_EQ(control.pickstaffMode(DepartMentSelect), SelPerson::Changed);
    EXPECT_EQ(chosen().size(), bureau - 1);
    EXPECT_FALSE(chosen().contains("李梅"));
}

// What the user may see, and what the host's department range leaves of it.
TEST_F(SelPersonTest, TheTreeKeepsToRightsAndToTheDepartmentRange) {
    // All three cases lead to the same office. Limited rights keep the root of the organisation as
    // the way down to it, while a department range makes the department itself the top node.
    const struct {
        common::Granted units;
        QString range, top;
    } cases[] = {{QStringList{"010101"}, "", "组织机构"},
                 {common::Granted::everything(), "010101", "办公室"},
                 {common::Granted::everything(), "010101$", "办公室"}};
    for (const auto& c : cases) {
        control.rights.D_Priv = {{c.units, {}}};
        control.DepRange = c.range;
        testing::onDialog("frmDepartment", [&](QWidget& dialog) {
            auto& tree = *dialog.findChild<QTreeView*>("tvwPerson");
            // The node is asked for below the view's root and not below the model's, because a
            // range may let the view begin deeper in the tree.
            const QModelIndex top = tree.model()->index(0, 0, tree.rootIndex());
            EXPECT_EQ(top.data().toString(), c.top);
            EXPECT_EQ(tree.model()->rowCount(tree.rootIndex()), 1);
            tree.setCurrentIndex(top);
            // Adding the top node takes only whom the case allows. In the first case that is the
            // root of the whole organisation, and still only the office's persons are chosen.
            press(dialog, "cmdAdd");
            press(dialog, "SupOK");
        });
        EXPECT_EQ(control.pickstaffMode(DepartMentSelect), SelPerson::Changed);
        EXPECT_EQ(chosen().size(), cn.value("select count(*) from A001A001 where E0122='010101'").toInt());
    }
}

TEST_F(SelPersonTest, NamesakesAreOfferedInTheTree) {
    cn.Execute("update A001A001 set A0101='何 俊' where A0101='李梅'");
    testing::onDialog("frmDepartment", [&](QWidget& dialog) {
        // Types a name into the search that the department dialog opens. A search with a result
        // closes it by itself, so it is cancelled only if it is still visible.
        const auto find = [&](const QString& name) {
            testing::onDialog("frmFind", [name](QWidget& find) {
                find.findChild<QLineEdit*>("txtName")->setText(name);
                press(find, "cmdFind");
                if (find.isVisible()) press(find, "cmdCancel");  // it stays when nobody was found
            });
            // The slot is called by its name, as only a QWidget is known here. In the same thread
            // the call is direct and returns after the search is over, so its result can be
            // checked in the next line.
            QMetaObject::invokeMethod(&dialog, "openFind");
        };
        // This has to be ready before the search starts, since two persons with the same name open
        // the list of results during that call.
        testing::onDialog("frmResult", [](QWidget& result) {
            PersonListModel& found = *list(result, "lvwPerson").persons();
            EXPECT_EQ(found.rowCount(), 2);
            // Both namesakes come ticked. One tick is taken away, so one of two persons reaches
            // the chosen list.
            found.setChecked(0, false);  // only ticked ones are taken
            testing::picture(result, "frmResult");
            press(result, "SupOK");
        });
        find("何俊");
        EXPECT_EQ(list(dialog, "lvwChoose").persons()->rowCount(), 1);
        find("没有此人");
        EXPECT_EQ(messages.texts().last(), "没有查询到姓名为没有此人的人员！");
        press(dialog, "SupOK");
    });
    EXPECT_EQ(control.pickstaffMode(DepartMentSelect), SelPerson::Changed);
    EXPECT_EQ(chosen().size(), 1);
}

TEST_F(SelPersonTest, ListAndTreeShowTheSamePersonAndTheTreeTicksUnits) {
    control.IsHaveCheck = control.AutoUpdateChecked = true;
    // The second argument leaves everybody in the table but nobody checked, so later counts come
    // only from the tick in the tree.
    control.fillTable("select B0110+A0100 from A001A001", "0");
    control.LoadPersons();
    ASSERT_TRUE(list().find("李梅", 1));
    // The tree's key of a person is the letter P, the unit, a dot and the person. It is built from
    // the list's current row to prove that the tree takes over the same person.
    const QString key = control.CurrentB0110() + "." + control.CurrentA0100();
    control.ListStyle = spTree;
    // A new ListStyle is followed by LoadPersons, which fills the view that is now shown.
    control.LoadPersons();
    EXPECT_EQ(control.getTreeKey(), "P" + key);
    auto& tree = *control.findChild<tree::VQXAddTree*>("AddTree1");
    testing::picture(control, "SelPersonTree");
    // Units have keys without the letter P. One tick on the department is written for all its
    // persons at once, because AutoUpdateChecked is on.
    tree.nodes().setData(tree.nodes().find("010101"), Qt::Checked, Qt::CheckStateRole);
    // Hides the fixture's query of the same name: in this test it is the number of persons in the
    // department.
    const int office = cn.value("select count(*) from A001A001 where E0122='010101'").toInt();
    EXPECT_EQ(chosen().size(), office);

    // The person goes from the table as well as from the tree. She wasn't among those ticked, so
    // the number of checked persons stays the same after the return to the list.
    control.RemoveListItem("P" + key);
    EXPECT_NE(control.getTreeKey(), "P" + key);
    control.ListStyle = splist;
    control.LoadPersons();
    EXPECT_EQ(list().persons()->keys(true).size(), office);
    EXPECT_EQ(cn.value("select count(*) from ##sel where A0101='李梅'").toInt(), 0);
}

TEST_F(SelPersonTest, AUnitTicksWhomTheTreeShows) {
    control.IsHaveCheck = control.AutoUpdateChecked = true;
    control.ListStyle = spTree;
    // The last column is the SQL condition for those whom a tick on unit 0101 must reach. In the
    // third case only one department is granted, and the unit above it is shown just as the way
    // there.
    const struct {
        common::Granted units;
        const char *condition, *ticked;
    } cases[] = {{common::Granted::everything(), "", "1=1"},
                 {common::Granted::everything(), "#$%&.A0107='2'", "A0107='2'"},
                 {QStringList{"010101"}, "", "E0122='010101'"}};  // the unit only leads there
    for (const auto& c : cases) {
        control.rights = common::Rights::everything();
        control.ConditionPower = "";
        // The fill runs under full rights, before the case's own limits are set. So the table also
        // holds persons whom the tree then hides, and a tick that reached them would show in the
        // count.
        control.fillTable("select B0110+A0100 from A001A001", "0");
        control.rights.D_Priv = {{c.units, {}}};
        control.ConditionPower = c.condition;
        control.LoadPersons();
        auto& nodes = control.findChild<tree::VQXAddTree*>("AddTree1")->nodes();
        nodes.setData(nodes.find("0101"), Qt::Checked, Qt::CheckStateRole);
        EXPECT_EQ(
            chosen().size(),
            cn.value(QString("select count(*) from A001A001 where B0110='0101' and ") + c.ticked).toInt())
            << c.ticked;
    }
}

// A host's own table may lack columns and hold persons whom the user may not see.
TEST_F(SelPersonTest, BothViewsTakeAHostsTableAndKeepToRights) {
    // The host's table has five columns and none named Checked. Its persons count as chosen from
    // the start, on which the last check of this test builds.
    cn.Execute("select B0110,A0100,E0122,A0101,A0107 into ##sel from A001A001");
    control.IsHaveCheck = true;
    control.ConditionPower = "#$%&.A0107='2'";
    control.LoadPersons();
    EXPECT_EQ(list().persons()->rowCount(),
              cn.value("select count(*) from A001A001 where A0107='2'").toInt());

    control.ListStyle = spTree;
    control.ShowPeo = false;  // the boxes of units still stand for their persons
    control.LoadPersons();
    auto& nodes = control.findChild<tree::VQXAddTree*>("AddTree1")->nodes();
    // Unticking the root reaches only the persons in view, those with A0107='2'. The next line
    // ticks one department again, so the result is everybody hidden plus that department.
    nodes.setData(nodes.find("UN"), Qt::Unchecked, Qt::CheckStateRole);
    nodes.setData(nodes.find("010101"), Qt::Checked, Qt::CheckStateRole);
    // The boxes are carried over into the table here, so the count below comes after it.
    EXPECT_TRUE(control.commitPickstaff());
    EXPECT_EQ(chosen().size(),
              cn.value("select count(*) from A001A001 where A0107<>'2' or E0122='010101'").toInt())
        << "who isn't shown stays chosen";
}

TEST_F(SelPersonTest, SchemesAreWrittenStepByStep) {
    // Reads a column without naming the scheme, which works as long as the table has a single row.
    const auto stored = [&](const char* column) {
        return cn.value(QString("select %1 from Rs_Pickstaff").arg(column)).toString();
    };
    control.designScheme();
    // This dialog doesn't hold up the caller: designScheme returns while it is open. So it is
    // looked up as a child and used directly, without onDialog.
    auto& dialog = *control.findChild<QDialog*>("frmScheme");
    auto &name = *dialog.findChild<QLineEdit*>("txtName"),
         &description = *dialog.findChild<QLineEdit*>("txtDescription");
    auto &offered = *dialog.findChild<QListWidget*>("lvwMainSet"),
         &shown = *dialog.findChild<QListWidget*>("lvwSelect");
    // Real key presses are needed, since setText isn't held to what a user may type. The first key
    // is refused and the other two arrive, and the description follows the name.
    QTest::keyClicks(&name, "1a2");  // a name doesn't begin with a digit
    EXPECT_EQ(name.text(), "a2");
    EXPECT_EQ(description.text(), "a2");
    press(dialog, "cmdNew");
    // The second press meets the name just stored. It gives the message and adds no second scheme.
    press(dialog, "cmdNew");
    EXPECT_EQ(messages.texts(), QStringList("对不起，您所添加的a2已经存在！"));
    EXPECT_EQ(shown.count(), 4);
    EXPECT_EQ(stored("FieldsScheme"), "");

    offered.setCurrentRow(0);
    // An item's text goes on with a bracket after the field's name, so the part before the bracket
    // is what the table stores.
    const QString field = offered.item(0)->text().section('(', 0, 0);
    press(dialog, "cmdAdd");
    EXPECT_EQ(stored("FieldsScheme"), "B0110,E0122,A0101,A0107," + field);
    // Counted from 0, row 2 is A0101, one of the four fixed fields. It can't be taken out, so 4 +
    // 1 = 5 fields remain.
    shown.setCurrentRow(2);
    press(dialog, "cmdRemove");  // the name stays
    EXPECT_EQ(shown.count(), 5);
    testing::picture(dialog, "frmScheme");
    // Both lists now serve the sort order. The new scheme has none, so the right list is empty,
    // and the field added next is stored without the four fixed ones.
    dialog.findChild<QRadioButton*>("OptOrder")->click();
    EXPECT_EQ(shown.count(), 0);
    offered.setCurrentRow(0);
    press(dialog, "cmdAdd");
    EXPECT_EQ(stored("[Order]"), "A0101");
    press(dialog, "cmdDelete");
    EXPECT_EQ(cn.value("select count(*) from Rs_Pickstaff").toInt(), 0);
}

// Hosts take the person of the last click.
TEST_F(SelPersonTest, ATickGoesToItsPersonWhereverTheRowIsPressed) {
    control.IsHaveCheck = control.AutoUpdateChecked = true;
    control.fillTable(office);
    control.LoadPersons();
    control.show();
    QSignalSpy clicked(&control, &SelPerson::Click);
    const int all = int(chosen().size());
    // Clicks a point in a cell, x pixels from its left edge. The click goes to the viewport,
    // because that is where an item view receives the mouse.
    const auto press = [&](int row, int column, int x) {
        const QRect cell = list().visualRect(list().model()->index(row, column));
        QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, {cell.left() + x, cell.center().y()});
    };
    press(2, 0, 10);  // the box
    // The signal's second argument is the person's key. It must belong to the row whose box was
    // pressed, even if another row was current before.
    EXPECT_EQ(clicked.last()[1].toString(), list().persons()->persons()[2].key.person);
    EXPECT_EQ(chosen().size(), all - 1);
    // A click beside the box ticks nothing, it only makes row 4 current. The space bar then takes
    // off its tick, so two of all are gone.
    press(4, 1, 10);
    QTest::keyClick(&list(), Qt::Key_Space);
    EXPECT_FALSE(list().persons()->persons()[4].checked);
    EXPECT_EQ(chosen().size(), all - 2);
}

TEST_F(SelPersonTest, ItemsAreCheckedByTheirPlaces) {
    control.IsHaveCheck = true;
    control.fillTable("select top 7 B0110+A0100 from A001A001");
    control.LoadPersons();
    // Places count from 1, rows from 0, and an appending case builds on the one before. Of 7
    // persons 0.5 gives 3.5, rounded to 4. The range 5..4 also runs backwards and adds rows 3 and
    // 4 to 0 and 1. Place 99 doesn't exist and is passed over. A text without any place leaves the
    // checks alone, even when it isn't meant to append.
    const struct {
        const char* places;
        bool append;
        QVector<int> rows;
    } cases[] = {{"0.5", false, {0, 1, 2, 3}},    {"2", false, {0, 1}}, {"5..4", true, {0, 1, 3, 4}},
                 {"@2, @@4,,@99", false, {1, 3}}, {" ", false, {1, 3}}, {"x", true, {1, 3}}};
    for (const auto& c : cases) {
        control.setItemCheck(c.places, true, c.append);
        QVector<int> rows;
        for (int row = 0; row < 7; ++row)
            if (list().persons()->persons()[row].checked) rows << row;
        EXPECT_EQ(rows, c.rows) << c.places;
        // The table must agree after every case, so the new checks are written without a separate
        // commit.
        EXPECT_EQ(chosen().size(), c.rows.size());
    }
}

TEST_F(SelPersonTest, FailuresAreShownAndChangeNothing) {
    control.fillTable(office);
    const QStringList before = chosen();
    // The faulty query is reported by the return value and a message, not by an exception. The
    // table keeps the persons of the fill before.
    EXPECT_FALSE(control.fillTable("select nothing from nowhere"));
    EXPECT_TRUE(messages.texts().last().startsWith("错误号："));
    EXPECT_EQ(chosen(), before);
    control.rights.DEP_TREE = "dep_nobody";  // told once, not by every cell
    messages.clear();
    control.refreshPerson();
    EXPECT_EQ(messages.texts().size(), 1);
    control.TblTemp = "";
    EXPECT_FALSE(control.fillTable(""));
    EXPECT_EQ(messages.texts().last(), "临时表的名称为空或不合法！");
}

}  // namespace
