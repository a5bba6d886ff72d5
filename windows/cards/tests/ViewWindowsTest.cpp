// The settings of a card as a user changes them.
#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QTest>
#include <QTreeWidget>

#include "cards/CardDialogs.h"
#include "cards/Keyform.h"
#include "cards/ViewDialogs.h"
#include "desktop/Messages.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using cards::clsViewParameters;

namespace {

class ViewWindows : public testing::Test {
  protected:
    void SetUp() override { installation.open(cn); }
    // Works for push buttons and check boxes alike, as both are abstract buttons. A check box is
    // toggled by it, so the result depends on its state before.
    static void click(QWidget& window, const char* button) {
        window.findChild<QAbstractButton*>(button)->click();
    }
    static void fill(QWidget& window, const char* box, const QString& text) {
        window.findChild<QLineEdit*>(box)->setText(text);
    }
    testing::Installation installation;
    ado::Connection cn;
    desktop::Messages messages;
};

}  // namespace

TEST_F(ViewWindows, MakeAViewForTheCardsOfAFunction) {
    cards::Keyform card;
    card.Cn = &cn;
    card.rights = common::Rights::everything();
    card.UserName = "LI";
    card.TypeID = card.SetID = "A001";
    card.FunctionCode = "FUNC_WORK";
    card.resize(900, 600);
    ASSERT_TRUE(card.RefreshData());
    // Two boxes with the same x stand in one column. The test uses this to see the layout change
    // from one column for both fields to two.
    const auto left = [](cards::Keyform& of, const char* field) {
        return of.findChild<QLineEdit*>(field)->x();
    };
    ASSERT_EQ(left(card, "A0101"), left(card, "A0111"));

    testing::onDialog("frmViewName", [&](QWidget& window) {
        testing::activate(window);
        click(window, "cmdNew");
        fill(window, "txtNewName", "两栏");
        // Return in the name box creates the view, which gives the first of the three messages.
        QTest::keyClick(window.findChild<QLineEdit*>("txtNewName"), Qt::Key_Return);
        // The handler for an inner dialog must be set before the click that opens it, because the
        // click doesn't return until that dialog is closed.
        testing::onDialog("frmSetRowCol", [&](QWidget& columns) {
            fill(columns, "txtRows", "2");
            testing::picture(columns, "frmSetRowCol");
            click(columns, "cmdSave");
        });
        click(window, "cmdRowsCols");
        testing::onDialog("dlgRowpadFields", [&](QWidget& fields) {
            // Starts from no field at all, so that the four checked below are the whole choice,
            // whatever was checked before.
            click(fields, "cmdNone");
            auto* list = fields.findChild<QListWidget*>("lstFields");
            for (int i : {0, 1, 2, 6}) list->item(i)->setCheckState(Qt::Checked);
            fields.findChild<QComboBox*>("cmbSel")->setCurrentIndex(1);
            testing::picture(fields, "ChosenFields");
            EXPECT_EQ(fields.findChild<QListWidget*>("lstDisp")->count(), 4);
            click(fields, "cmdOK");
        });
        click(window, "cmdFields");
        testing::picture(window, "frmViewName");
        click(window, "cmdApply");
    });
    card.SetupView();
    EXPECT_EQ(messages.texts(), QStringList({"创建成功！", "保存成功！", "更换视图默认设置？"}));
    EXPECT_EQ(card.findChildren<QLineEdit*>().size(), 5);
    EXPECT_LT(left(card, "A0101"), left(card, "A0111"));

    cards::Keyform next;
    // Copies the settings part alone, not the boxes. The second card has to build its own in
    // RefreshData and arrive at the same view.
    static_cast<cards::CardSettings&>(next) = card;
    next.resize(900, 600);
    ASSERT_TRUE(next.RefreshData());
    EXPECT_EQ(next.findChildren<QLineEdit*>().size(), 5);

    // The user's own view goes; everything is as it was before.
    testing::onDialog("frmViewName", [&](QWidget& window) {
        click(window, "cmdDelete");
        click(window, "cmdExit");
    });
    next.SetupView();
    // With the view deleted the card falls back to its full set of fields, and the function has no
    // default view left.
    EXPECT_GT(next.findChildren<QLineEdit*>().size(), 50);
    EXPECT_EQ(cards::defaultView("FUNC_WORK"), "");
}

TEST_F(ViewWindows, SaveOnlyWhatACardCanUse) {
    clsViewParameters view(cn, "LI");
    view.AddNewViewItem("试", clsViewParameters::Public, "");
    view.LoadParameters("试", "A001A001");

    testing::onDialog("frmSetRowCol", [&](QWidget& window) {
        // 7 is beyond the limit of 6. The dialog says so and stays open, so it needs cmdExit to
        // close; the function then returns false and the view keeps its 0.
        fill(window, "txtCols", "7");
        click(window, "cmdSave");
        EXPECT_EQ(messages.texts(), QStringList{"列数非法，必须在0-6之间"});
        click(window, "cmdExit");
    });
    EXPECT_FALSE(cards::editRowsAndColumns(nullptr, view));
    EXPECT_EQ(view.Cols, 0);

    messages.clear();
    testing::onDialog("frmValidate", [&](QWidget& window) {
        auto* format = window.findChild<QComboBox*>("cboDateFormat");
        // The first format is refused and the dialog stays open, the second is accepted in the
        // same run. That is why two messages are expected from one call.
        format->setEditText("dd/mm/yyyy");
        click(window, "cmdSave");
        format->setEditText("yyyy年mm月");
        fill(window, "txtMaxValue", "100");
        testing::picture(window, "frmValidate");
        click(window, "cmdSave");
    });
    EXPECT_TRUE(cards::editValidity(nullptr, view));
    EXPECT_EQ(messages.texts(), QStringList({"日期格式不正确！", "保存成功！"}));
    EXPECT_EQ(view.MaxValue, 100);

    testing::onDialog("frmSetColor", [&](QWidget& window) {
        window.findChild<QComboBox*>("cboName")->setEditText("黑体");
        window.findChild<QComboBox*>("cboSize")->setEditText("12");
        click(window, "chkBold");
        testing::picture(window, "frmSetColor");
        click(window, "cmdSave");
    });
    EXPECT_TRUE(cards::editFont(nullptr, view));
    // Name, size and then the switches, of which bold is the first: clicking chkBold turned it to
    // 1, the others stay 0.
    EXPECT_EQ(view.Font, "黑体,12,1,0,0");
    EXPECT_EQ(view.BakColor, "80000000");

    testing::onDialog("frmSetDisp", [&](QWidget& window) {
        testing::picture(window, "frmSetDisp");
        window.findChild<QComboBox*>("cboBorder")->setCurrentText("无边框");
        click(window, "cmdSave");
    });
    EXPECT_TRUE(cards::editDisplay(nullptr, view));
    EXPECT_EQ(view.Border, 0);
    // The border alone was changed, so the other setting of this dialog has to come back as it
    // was.
    EXPECT_EQ(view.Shape, 1);

    testing::onDialog("frmSetOper", [&](QWidget& window) {
        testing::picture(window, "frmSetOper");
        // The click toggles, and the 0 expected below shows that the box was checked when the
        // dialog opened. MayEnter isn't touched and stays 1.
        click(window, "chkPopup");
        click(window, "cmdSave");
    });
    EXPECT_TRUE(cards::editOperation(nullptr, view));
    EXPECT_EQ(view.MayPopup, 0);
    EXPECT_EQ(view.MayEnter, 1);
}

TEST_F(ViewWindows, ChooseDownToWhichStepToUndo) {
    testing::onDialog("frmHistory", [&](QWidget& window) {
        // Without a chosen step cmdOK gives a message and leaves the dialog open.
        click(window, "cmdOK");
        EXPECT_EQ(messages.texts(), QStringList{"请选择取消的操作！"});
        auto* steps = window.findChild<QTreeWidget*>("lvwHistory");
        EXPECT_EQ(steps->topLevelItem(0)->text(0), "(03)一");
        // Three steps are numbered 03, 02 and 01 from the top. Choosing the second also checks the
        // one below it, as a step can't be taken back without those after it; the first stays
        // unchecked. Two steps are checked, hence the result 2.
        steps->setCurrentItem(steps->topLevelItem(1));
        EXPECT_EQ(steps->topLevelItem(0)->checkState(0), Qt::Unchecked);
        EXPECT_EQ(steps->topLevelItem(2)->checkState(0), Qt::Checked);
        steps->clearSelection();  // a click below the steps
        EXPECT_EQ(steps->topLevelItem(2)->checkState(0), Qt::Unchecked);
        click(window, "cmdOK");
        EXPECT_EQ(messages.texts().size(), 2);
        steps->setCurrentItem(steps->topLevelItem(1));
        // clearSelection leaves the current item in place, so making it current again is no
        // change; the item is selected explicitly.
        steps->topLevelItem(1)->setSelected(true);
        testing::picture(window, "frmHistory");
        click(window, "cmdOK");
    });
    EXPECT_EQ(cards::chooseSteps(nullptr, {"一", "二", "三"}, cards::Way::Undo), 2);

    testing::onDialog("frmMemo", [&](QWidget& window) {
        testing::picture(window, "frmMemo");
        click(window, "cmdCancel");
    });
    // Cancel gives no value at all, which a caller can tell from a memo that was emptied on
    // purpose.
    EXPECT_FALSE(cards::editMemo(nullptr, "很长的文字").has_value());
}
