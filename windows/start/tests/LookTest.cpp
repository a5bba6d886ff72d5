/*
 * Checks how windows look and answer the keyboard, on real widgets that are shown and driven by
 * simulated keys and clicks. The tests share no fixture, but a style belongs to the whole
 * application. Those that need start::Look as the style therefore set it before they make their
 * widgets and put Fusion back at the end. QApplication::setStyle takes over the object, so nothing
 * here deletes it.
 */
#include "start/Look.h"

#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QPushButton>
#include <QScrollArea>
#include <QTableWidget>
#include <QTest>
#include <QToolBar>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "start/Commands.h"
#include "start/EmptyHint.h"
#include "testing/Dialogs.h"

namespace {

// However many fields a dialog has, its buttons stay on the screen.
TEST(Look, NoWindowIsLargerThanTheScreen) {
    constexpr QSize screen(640, 400);
    // Three fields need at least 3*24=72 pixels and fit; forty need 40*24=960, more than the 400
    // of the screen, so only then the contents must move into the scroll area.
    for (const int fields : {3, 40}) {
        QDialog dialog;
        auto* rows = new QVBoxLayout(&dialog);
        for (int i = 0; i < fields; ++i) {
            auto* field = new QLabel("字段");
            field->setMinimumHeight(24);
            rows->addWidget(field);
        }
        auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
        rows->addWidget(buttons);
        dialog.adjustSize();
        start::fitScreen(dialog, screen);
        dialog.show();
        EXPECT_LE(dialog.height(), screen.height());
        EXPECT_EQ(dialog.findChild<QScrollArea*>("scrolled") != nullptr, fields == 40);
        // The place of the buttons is translated into the dialog's coordinates, because they may
        // sit inside another widget by now.
        EXPECT_TRUE(dialog.rect().contains(QRect(buttons->mapTo(&dialog, QPoint()), buttons->size())));
    }
}

TEST(Look, ALongMessageKeepsItsButton) {
    start::Look look;
    // Here the look works as an event filter, not as the style. Qt forgets the filter when the
    // local object is destroyed.
    qApp->installEventFilter(&look);
    // This has to be arranged before MsgBox, which doesn't return until the box is closed.
    testing::onDialog("", [](QWidget& box) {
        const auto* ok = box.findChild<QPushButton*>();
        EXPECT_TRUE(box.rect().contains(QRect(ok->mapTo(&box, QPoint()), ok->size())));
        box.close();
    });
    desktop::MsgBox(nullptr, QString("请先填写他的工资记录。").repeated(20), "提示");
}

TEST(Look, AnEmptyListSaysWhatToDo) {
    QTableWidget list(0, 1);
    const auto* hint = new start::EmptyHint(&list, "请先选择人员。");
    list.show();
    EXPECT_TRUE(hint->isVisible());
    list.insertRow(0);
    EXPECT_FALSE(hint->isVisible());
    // clearContents empties the cells but keeps the row; it is setRowCount(0) that leaves the list
    // without entries.
    list.clearContents();
    list.setRowCount(0);
    EXPECT_TRUE(hint->isVisible());
}

TEST(Look, AHintStaysWhereItIsWhenRowsScrollAway) {
    QTableWidget list(100, 1);
    const auto* hint = new start::EmptyHint(&list, "请先选择人员。");
    list.show();
    list.scrollToBottom();
    list.setRowCount(0);
    // Lets events that are still queued from the scrolling and the removal take effect before the
    // position is read.
    QCoreApplication::processEvents();
    EXPECT_EQ(hint->pos(), QPoint());
}

TEST(Look, EnterPressesAButtonInAToolBar) {
    QApplication::setStyle(new start::Look);
    QWidget window;
    start::Commands commands(&window, "");
    int printed = 0;
    commands.add({"print", "打印", [&] { ++printed; }});
    QToolBar bar(&window);
    commands.placeAlone(&bar, {"print"});
    window.show();
    QTest::keyClick(bar.widgetForAction(commands["print"]), Qt::Key_Return);
    EXPECT_EQ(printed, 1);
    QApplication::setStyle("Fusion");
}

TEST(Look, AButtonThatTurnsGreyGivesTheKeysBack) {
    QWidget window;
    start::Commands commands(&window, "");
    commands.add({"send", "发送", [&] { commands.enable("send", false); }});
    commands.add({"setup", "设置", [] {}});
    QToolBar bar(&window);
    commands.placeAlone(&bar, {"send", "setup"});
    QComboBox list(&window);
    window.show();
    testing::activate(window);
    list.setFocus();
    QWidget* send = bar.widgetForAction(commands["send"]);
    send->setFocus();
    // Space triggers the command, which disables its own button while that has the focus. The
    // focus must return to the list, where it was before, and not pass on to the neighbouring
    // button.
    QTest::keyClick(send, Qt::Key_Space);
    EXPECT_TRUE(list.hasFocus());
}

TEST(Look, EscClosesAListBeforeTheWindow) {
    QApplication::setStyle(new start::Look);
    QWidget window;
    start::Commands commands(&window, "");
    int closed = 0;
    window.addAction(commands.add({"back", "返回", [&] { ++closed; }, "", "Esc"}));
    QComboBox box(&window);
    box.addItems({"登记表", "花名册"});
    window.show();
    testing::activate(window);
    box.setFocus();
    box.showPopup();
    QTest::keyClick(box.view(), Qt::Key_Escape);
    EXPECT_EQ(closed, 0);
    // The list may vanish a little later than the key, and the second Esc counts for the window
    // only once it is gone.
    EXPECT_TRUE(testing::waitFor([&] { return !box.view()->isVisible(); }));
    QTest::keyClick(&box, Qt::Key_Escape);
    EXPECT_EQ(closed, 1);
    QApplication::setStyle("Fusion");
}

TEST(Look, AListOfChoicesBeginsWithItsFirstEntry) {
    QApplication::setStyle(new start::Look);
    QComboBox box;
    box.addItems({"登记表", "花名册"});
    // Without a current entry nothing would be marked in the opened list, and Enter would have
    // nothing to take.
    box.setCurrentIndex(-1);
    box.show();
    testing::activate(box);
    box.showPopup();
    EXPECT_EQ(box.view()->selectionModel()->selectedIndexes().size(), 1);
    QTest::keyClick(box.view(), Qt::Key_Return);
    EXPECT_EQ(box.currentText(), "登记表");
    QApplication::setStyle("Fusion");
}

TEST(Look, AWindowShowsWhereTheKeysGoUnlessItWasClickedOpen) {
    QApplication::setStyle(new start::Look);
    QPushButton button;
    button.show();
    for (const bool isClicked : {true, false}) {
        // Both ways press the same button; the window opened next must show the focus after the
        // key and not after the click.
        isClicked ? QTest::mouseClick(&button, Qt::LeftButton) : QTest::keyClick(&button, Qt::Key_Space);
        QWidget window;
        window.show();
        EXPECT_NE(window.testAttribute(Qt::WA_KeyboardFocusChange), isClicked);
    }
    QApplication::setStyle("Fusion");
}

TEST(Look, AWarningCanBeReadOnLightAndDark) {
    for (const QColor& back : {QColor(Qt::white), QColor(0x1E1E1E)}) {
        // Button and window colour are the same, so the background is clear whichever of them is
        // read.
        const QPalette palette(back, back);
        // White has lightness 255, so the red must stay below 135; the dark background has 30, so
        // there it must be above 150.
        EXPECT_GT(std::abs(start::warningRed(palette).lightness() - back.lightness()), 120);
    }
}

TEST(Look, TheSameCommandHasTheSamePicture) {
    QWidget window;
    start::Commands commands(&window, "");
    const auto picture = [&](const start::Command& command) {
        // Icons that are copies of one another share their cache key, so equal keys mean the same
        // picture.
        return commands.add(command)->icon().cacheKey();
    };
    const qint64 refresh = picture({"a", "刷新", [] {}});
    // Space, mnemonic and dots don't count when the picture is sought by the caption, but a
    // picture named in the command comes before the caption.
    EXPECT_EQ(picture({"b", "刷 新(&R)…", [] {}}), refresh);
    EXPECT_NE(picture({"c", "刷新", [] {}, "undo"}), refresh);
    EXPECT_TRUE(commands.add({"d", "编辑(&E)"})->icon().isNull());  // a menu of the menu bar
    EXPECT_EQ(commands.add({"e", "打印(&P)…", [] {}})->iconText(), "打印");
}

}  // namespace
