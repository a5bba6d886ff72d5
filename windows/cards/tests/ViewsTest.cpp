/*
 * Checks saved card views: who sees, loads and changes them, which values each kind of save
 * writes, and how many rows a card column gets. The objects in a test share one connection, so
 * what one of them saves is read back through another, which shows that the values come from the
 * database and not from memory.
 */
#include <gtest/gtest.h>

#include "cards/CardColumns.h"
#include "cards/clsViewParameters.h"
#include "testing/Installation.h"

using cards::clsViewParameters;

namespace {

class Views : public testing::Test {
  protected:
    void SetUp() override { installation.open(cn); }
    testing::Installation installation;
    ado::Connection cn;
};

}  // namespace

TEST_F(Views, BelongToOneUserOrToEverybody) {
    clsViewParameters li(cn, "li"), wang(cn, "WANG");
    li.AddNewViewItem("领导", clsViewParameters::Private, "");
    li.AddNewViewItem("大字", clsViewParameters::Public, "给大家");
    wang.AddNewViewItem("王的", clsViewParameters::Private, "");
    EXPECT_TRUE(wang.ExistsViewName("领导"));

    // Each view becomes "name owner"; the list is sorted here, so the expected texts do not depend
    // on the order in which views() returns them.
    const auto names = [](const clsViewParameters& of) {
        QStringList out;
        for (const clsViewParameters::Listed& view : of.views()) out << view.name + " " + view.owner;
        out.sort();
        return out.join(",");
    };
    EXPECT_EQ(names(li), "大字 PUBLIC_LI,领导 LI");
    EXPECT_EQ(names(wang), "大字 PUBLIC_LI,王的 WANG");

    // A private view of another user counts as existing but does not load: the name stays empty
    // and the defaults stand.
    wang.LoadParameters("领导", "A001A001");
    EXPECT_EQ(wang.ViewName, "");
    EXPECT_EQ(wang.Font, "宋体,9,0,0,0");
    wang.LoadParameters("大字", "A001A001");
    EXPECT_EQ(wang.Memo, "给大家");
    // A public view can be read by everybody, yet only its owner may save or delete it. The delete
    // below has no effect and does not throw.
    EXPECT_THROW(wang.SaveParameters(clsViewParameters::Colours), std::runtime_error);

    wang.DeleteViewItem("大字");
    EXPECT_TRUE(li.ExistsViewName("大字"));
    li.ClearAllViewName();
    EXPECT_EQ(names(li), "");
    EXPECT_EQ(names(wang), "王的 WANG");
}

TEST_F(Views, KeepWhatEachWindowSaves) {
    clsViewParameters view(cn, "LI");
    view.AddNewViewItem("短", clsViewParameters::Private, "");
    view.LoadParameters("短", "A001A001");
    EXPECT_EQ(view.Border, 1);
    EXPECT_EQ(view.MayEnter, 1);

    view.setShownFields("A001A001", {"A0107", "A0101"});
    view.Cols = 2;
    view.LimitChar = "#";
    view.DateFormat = "yyyy年mm月";
    // Cols belongs to neither of the two kinds saved here, which is why it is read back as 0.
    view.SaveParameters(clsViewParameters::Fields);
    view.SaveParameters(clsViewParameters::Validity);

    clsViewParameters read(cn, "li");
    read.LoadParameters("短", "A001A001");
    EXPECT_EQ(read.ItemID, "A001A001.A0107,1.1;A001A001.A0101,1.2;");
    EXPECT_EQ(read.shownFields(), QStringList({"A0107", "A0101"}));
    EXPECT_EQ(read.LimitChar, "#");
    EXPECT_EQ(read.DateFormat, "yyyy年mm月");
    EXPECT_EQ(read.Cols, 0) << "nobody has saved it";
    read.LoadParameters("短", "A001A002");
    EXPECT_EQ(read.ItemID, "") << "each set table has its own fields";

    read.LimitChar.clear();
    read.SaveParameters(clsViewParameters::Validity);
    // Written past the class, to bring in a form that it would not offer itself.
    cn.Execute("update Com_TextParameters set DateFormat='dd/mm/yyyy'");
    read.LoadParameters("短", "A001A001");
    EXPECT_EQ(read.LimitChar, "");
    EXPECT_EQ(read.DateFormat, "") << "no form that a card knows";

    read.DeleteViewItem("短");
    // The object still holds the name of the deleted view; saving must not bring the view back.
    EXPECT_THROW(view.SaveParameters(clsViewParameters::Colours), std::runtime_error);
}

TEST_F(Views, SetTheColumnsOfACard) {
    clsViewParameters view(cn, "SA");
    // 40 lines at 18 a column fill three columns (18, 18, 4); with 2 as the last argument, two
    // columns must take 20 each.
    EXPECT_EQ(cards::rowsPerColumn(view, 40, 5), 18);
    EXPECT_EQ(cards::rowsPerColumn(view, 40, 2), 20) << "a third column has no room";
    view.ViewName = "x";
    view.Rows = 3;
    EXPECT_EQ(cards::rowsPerColumn(view, 30, 5), 6) << "not more than six columns";
    view.Rows = 5;
    EXPECT_EQ(cards::rowsPerColumn(view, 30, 5), 5);
    view.Cols = 8;
    EXPECT_EQ(cards::rowsPerColumn(view, 30, 5), 6);
}
