/*
 * Runs the setup dialog for the reform of category A021 through its real widgets, found by object
 * name. Each test starts from a stored choice of formula 19 and two sets, acts as the officer
 * would, and then compares the recorded messages and the stored settings. Answers to questions are
 * set beforehand.
 */
#include <gtest/gtest.h>

#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

#include "distribution/Choice.h"
#include "distribution/dlgSetup.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/UserFolder.h"

namespace distribution {

namespace {

// The members are built in the order below and destroyed in reverse. The dialog keeps a reference
// to cn and so must go before it; messages exists before the constructor body loads the dialog.
class ReformSetup : public testing::Test {
  protected:
    ReformSetup() {
        installation.open(cn);
        // Stored before load(), which reads the choice; CalYear likewise has to be set first, or
        // the dialog would show the choice of the yearly check.
        chooseItems("A021", "F19,", 2006);
        chooseSets("A021", "A055,A058");
        dialog = std::make_unique<dlgSetup>(cn, "A021");
        dialog->CalYear = 2006;
        dialog->load();
        dialog->show();
    }
    QTreeWidget& tree() { return *dialog->findChild<QTreeWidget*>("tvwST"); }
    QTreeWidget& items() { return *dialog->findChild<QTreeWidget*>("lvwRight"); }
    QLineEdit& sets() { return *dialog->findChild<QLineEdit*>("txtSetId"); }
    void save() { dialog->findChild<QPushButton*>("cmd_Save")->click(); }

    testing::UserFolder home;
    testing::Installation installation;
    ado::Connection cn;
    std::unique_ptr<dlgSetup> dialog;
    desktop::Messages messages;
};

TEST_F(ReformSetup, BeginsWithWhatIsChosenAndRefusesSetsThatCannotBeFilled) {
    EXPECT_EQ(tree().currentItem()->text(0), "套改结果");
    EXPECT_EQ(sets().text(), ",A055,A058,");
    testing::picture(*dialog, "ReformSetup");
    testing::activate(*dialog);
    // One text for each ground of refusal: the basic set, a set that this category lacks, and a
    // text that is no id. Return in the field sets off a save.
    for (const char* refused : {"a001,A058", "A055,A007", "A055,x;y"}) {
        sets().setText(refused);
        QTest::keyClick(&sets(), Qt::Key_Return);
    }
    EXPECT_EQ(messages.texts(), QStringList({"基本情况集（A001）不能作为关联子集。",
                                             "这类人员没有指标集 A007。", "这类人员没有指标集 X;Y。"}));
    EXPECT_EQ(chosenSets("A021"), "A055,A058");

    messages.clear();
    // A single set is too few to fill data, yet it is only warned about and stored as typed.
    sets().setText(",A058,");
    save();
    EXPECT_EQ(messages.texts(),
              QStringList({"确认要修改设置吗？\n选中标准表或公式，并且至少有两个关联子集，套改后才填充数据。",
                           "保存成功!"}));
    EXPECT_EQ(chosenSets("A021"), ",A058,");
}

TEST_F(ReformSetup, RefusesWhatOnlyOtherStaffCanBeGiven) {
    QTreeWidgetItem* others = items().findItems("9 - 公务员套改结果", Qt::MatchExactly).at(0);
    others->setCheckState(0, Qt::Checked);
    save();
    ASSERT_EQ(messages.shown().size(), 1);
    EXPECT_EQ(messages.shown().front().text, "　　下列内容不能用于“机关工人”，请取消勾选。");
    EXPECT_EQ(messages.shown().front().names, QStringList{"9 - 公务员套改结果"});
    EXPECT_EQ(chosenItems("A021", 2006), "F19,");
    // A single No is prepared: the first close is held back by it, the second goes through.
    messages.answer({desktop::Answer::No});
    for (const bool stays : {true, false}) {
        dialog->close();
        EXPECT_EQ(dialog->isVisible(), stays);
    }
}

TEST_F(ReformSetup, AsksBeforeARiseFollowsTheReform) {
    // Moving to another set makes the question mention the replacement. The rise is also used by a
    // wage business, so it is named, and Cancel must leave F19 stored.
    tree().setCurrentItem(tree().findItems("机关工人工资标准", Qt::MatchRecursive).at(0));
    QTreeWidgetItem* rise = items().findItems("11 - 机关工人晋升档次", Qt::MatchExactly).at(0);
    rise->setCheckState(0, Qt::Checked);
    messages.answer({desktop::Answer::Cancel});
    save();
    ASSERT_EQ(messages.shown().size(), 1);
    const desktop::Message& question = messages.shown().front();
    EXPECT_TRUE(question.text.contains("“套改结果”中原来的选择将被替换"));
    EXPECT_EQ(question.names, QStringList{"11 - 机关工人晋升档次"});
    EXPECT_TRUE(question.loses);
    EXPECT_EQ(chosenItems("A021", 2006), "F19,");
}

}  // namespace

}  // namespace distribution
