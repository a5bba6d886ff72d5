/*
 * Checks how sorting and grouping schemes are numbered, named, filtered and applied to the list,
 * first through Schemes alone and then through the dialogs that lists::arrange opens. Each test
 * starts with an opened installation and a grid loaded for A001. The dialog tests register their
 * handlers before they call arrange, with the editor's handler nested in the chooser's. What
 * arrange did shows in the grid and in current, the number of the scheme in use.
 */
#include "lists/Schemes.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>

#include "desktop/Messages.h"
#include "lists/dlgSchemes.h"
#include "queries/FieldTree.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/UserFolder.h"

using lists::Scheme;
using lists::Schemes;

namespace {

class SchemesTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        grid.Cn = &cn;
        grid.rights = common::Rights::everything();
        grid.TypeID = "A001", grid.SetID = "A001";
        grid.OpenData();
        grid.ShowData();
    }
    template <class T>
    static T* child(QWidget& dialog, const char* name) {
        return dialog.findChild<T*>(name);
    }
    static void choose(QWidget& dialog, const QString& field) {
        child<queries::FieldTree>(dialog, "tvwFld")->select(field);
        child<QPushButton>(dialog, "CmdAdd")->click();
    }

    testing::UserFolder home;
    testing::Installation installation;
    // Declared before grid, which keeps its address in Cn: members are destroyed in reverse order,
    // so the grid goes first.
    ado::Connection cn;
    grid::Rowpad grid;
    desktop::Messages messages;
};

TEST_F(SchemesTest, AreKeptByCategory) {
    // The wage belongs to another set than the other two, which the check with fewer rights below
    // relies on.
    const Scheme::Part unit{"A001", "B0110", "单位", "UN"}, sex{"A001", "A0107", "性别", "AX", true},
        wage{"A058", "E5803", "职务工资", ""};
    for (const auto kind : {Schemes::Sorting, Schemes::Grouping}) {
        Schemes schemes(cn, kind, "A001");
        for (int id : {1, 2, 3, 4}) EXPECT_EQ(schemes.save({0, "x", {unit}}), id);
        schemes.remove({2, "x", {}});
        // With 2 removed, 1, 3 and 4 are left. A new sorting scheme gets the number after the
        // highest, 5, while a new grouping scheme fills the gap, 2.
        EXPECT_EQ(schemes.save({0, schemes.nameOf({sex, unit}), {sex, unit}}),
                  kind == Schemes::Sorting ? 5 : 2);
        // Number 4 is still stored as x, the former name passed here, so it is changed in place
        // and keeps its number.
        EXPECT_EQ(schemes.save({4, "y", {wage}}, "x"), 4);
        EXPECT_EQ(Schemes(cn, kind, "A002").read(grid.rights).size(), 0);
        const QVector<Scheme> all = schemes.read(grid.rights);
        ASSERT_EQ(all.size(), 4);
        // The schemes come by number: 1, 3, 4, 5 for sorting puts the new one at index 3, and 1,
        // 2, 3, 4 for grouping puts it at index 1.
        const Scheme& two = all[kind == Schemes::Sorting ? 3 : 1];
        EXPECT_EQ(two.name,
                  kind == Schemes::Sorting ? "以  ↓ 性别、 ↑ 单位 排序方式" : "以 性别、单位 分组方式");
        ASSERT_EQ(two.parts.size(), 2);
        EXPECT_EQ(two.parts[0].caption, "性别");
        EXPECT_EQ(two.parts[0].descending, kind == Schemes::Sorting);

        common::Rights few = grid.rights;
        // Scheme 4 now uses a field of A058, which these rights lack, so the whole scheme is left
        // out and three remain.
        few.T_Priv = QStringList{"A001"};
        EXPECT_EQ(schemes.read(few).size(), 3);

        // Somebody deletes the last one, and another gets its number while it's still being edited.
        const Scheme edited = all.last();
        schemes.remove(edited);
        EXPECT_EQ(schemes.save({0, "另一个", {sex}}), edited.id);
        // The number now belongs to a scheme with another name, so the edit is stored under a new
        // number and overwrites nothing.
        EXPECT_NE(schemes.save({edited.id, "改过的", {sex}}, edited.name), edited.id);
        schemes.remove(edited);
        // The removal before this finds another name under the number and deletes nothing: 4 - 1 +
        // 1 + 1 = 5.
        EXPECT_EQ(schemes.read(grid.rights).size(), 5);
    }
}

TEST_F(SchemesTest, TheListIsSortedAsChosen) {
    int current = 0;
    testing::onDialog("DAfrmSetSort", [&](QWidget& chooser) {
        testing::onDialog("DAfrmEditSort", [&](QWidget& editor) {
            // A disabled button ignores click(), so it is enabled first to reach the check for an
            // empty name and empty fields.
            child<QPushButton>(editor, "cmdSave")->setEnabled(true);
            child<QPushButton>(editor, "cmdSave")->click();
            EXPECT_EQ(messages.texts().last(), "排序名为空排序项为空");
            choose(editor, "A0107");
            child<QRadioButton>(editor, "OptSort2")->click();
            choose(editor, "A0111");
            choose(editor, "A0107");  // once is enough
            testing::picture(editor, "Scheme");
            EXPECT_EQ(child<QListWidget>(editor, "lstChosen")->count(), 2);
            child<QPushButton>(editor, "cmdSave")->click();
        });
        child<QPushButton>(chooser, "cmdNew")->click();
        testing::picture(chooser, "Schemes");
        child<QPushButton>(chooser, "cmdOK")->click();
    });
    lists::arrange(grid, Schemes::Sorting, current);
    EXPECT_EQ(current, 1);
    EXPECT_EQ(grid.PersonSortKeys[0].field, "A0107");
    // Both fields are expected in descending order, though the radio button was clicked after the
    // first was added: it turns the row already there and holds for the next one.
    EXPECT_EQ(grid.CurrentA0100(),
              cn.value("select top 1 A0100 from A001A001 order by A0107 desc,A0111 desc,ID").toString());

    testing::onDialog("DAfrmSetSort", [&](QWidget& chooser) {
        EXPECT_TRUE(child<QLabel>(chooser, "Label1")->text().startsWith("当前排序方式: 1 : 以"));
        child<QPushButton>(chooser, "cmdDelete")->click();
        EXPECT_EQ(messages.texts().last(), "不能删除正在使用的排序记录");
        // Row 0 stands for no scheme, so current goes back to 0 and the first sort key is empty.
        child<QListWidget>(chooser, "lstSchemes")->setCurrentRow(0);
        child<QPushButton>(chooser, "cmdOK")->click();
    });
    lists::arrange(grid, Schemes::Sorting, current);
    EXPECT_EQ(current, 0);
    EXPECT_EQ(grid.PersonSortKeys[0].field, "");
}

TEST_F(SchemesTest, FieldsOfTheShownSetComeFirst) {
    grid.SetID = "A058";
    int current = 0;
    testing::onDialog("DAfrmSetSort", [](QWidget& chooser) {
        testing::onDialog("DAfrmEditSort", [](QWidget& editor) {
            const auto first = child<queries::FieldTree>(editor, "tvwFld")->current();
            EXPECT_EQ(first ? first->set : QString(), "A058");
            child<QPushButton>(editor, "cmdExit")->click();
        });
        child<QPushButton>(chooser, "cmdNew")->click();
        child<QPushButton>(chooser, "cmdCancel")->click();
    });
    lists::arrange(grid, Schemes::Sorting, current);
}

TEST_F(SchemesTest, TheListIsGroupedByCodes) {
    Schemes(cn, Schemes::Grouping, "A001").save({0, "x", {{"A001", "A0107", "性别", "AX"}}});
    int current = 0;
    testing::onDialog("DAfrmSetGroup", [&](QWidget& chooser) {
        // The saved scheme is in row 1, behind the row for none.
        child<QListWidget>(chooser, "lstSchemes")->setCurrentRow(1);
        testing::onDialog("DAfrmEditGroup", [&](QWidget& editor) {
            EXPECT_FALSE(child<queries::FieldTree>(editor, "tvwFld")->find("A0111"));
            child<QPushButton>(editor, "cmdExit")->click();
        });
        child<QPushButton>(chooser, "cmdEdit")->click();
        child<QPushButton>(chooser, "cmdOK")->click();
    });
    lists::arrange(grid, Schemes::Grouping, current);
    EXPECT_EQ(grid.GroupCount(), 2);
}

}  // namespace
