/*
 * Lets tests answer modal dialogs, which block the code that opened them. onDialog starts a timer
 * that fires inside the dialog's own event loop, so it must be called before the dialog opens.
 * Waiting timers stand in one shared list; missDialogs reports and removes those whose dialog
 * never came. The other functions wait, type or take pictures.
 */
#include "testing/Dialogs.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QLineEdit>
#include <QPointer>
#include <QTest>
#include <QTimer>
#include <chrono>

namespace testing {

static QList<QTimer*> expected;  // named like their dialogs

// One that refuses what it was told would wait for its user for ever.
static void requireEnd(QWidget& dialog) {
    // The dialog is the timer's context, so nothing fires once it is destroyed.
    QTimer::singleShot(std::chrono::minutes(1), &dialog, [&dialog] {
        // Another answer waiting under the same name may still close it.
        const bool goesOn =
            std::ranges::find(expected, dialog.objectName(), &QObject::objectName) != expected.end();
        if (goesOn || QApplication::activeModalWidget() != &dialog) return;
        ADD_FAILURE() << "The dialog \"" << dialog.objectName().toStdString() << "\" stayed open";
        dialog.close();
    });
}

void onDialog(const QString& name, std::function<void(QWidget&)> act, std::function<bool()> when) {
    auto* timer = new QTimer(qApp);
    timer->setObjectName(name);
    expected << timer;
    QObject::connect(timer, &QTimer::timeout, timer,
                     [timer, name, act = std::move(act), when = std::move(when)] {
                         QWidget* shown = QApplication::activeModalWidget();
                         if (!shown || (when && !when())) return;
                         const QString its = shown->objectName();
                         // Without a name any modal dialog will do except dlgProgress.
                         if (name.isEmpty() ? its == "dlgProgress" : its != name) return;
                         const auto first = std::ranges::find(expected, name, &QObject::objectName);
                         if (*first != timer) return;  // of two with one name the earlier one comes first
                         // Stopped and taken off the list before act runs, because act may open a
                         // further dialog whose event loop would fire this timer again. Deletion
                         // has to wait, as this is the timer's own slot.
                         timer->stop();
                         timer->deleteLater();
                         expected.removeOne(timer);
                         // act may close and destroy the dialog; the pointer is then null.
                         const QPointer<QWidget> dialog = shown;
                         act(*shown);
                         if (dialog && dialog->isVisible() && its != "dlgProgress") requireEnd(*dialog);
                     });
    timer->start(10);
}

void chooseFile(const QString& name, const QString& file) {
    onDialog(name, [file](QWidget& dialog) {
        // As typed: a name that the list doesn't show yet counts too.
        dialog.findChild<QLineEdit*>("fileNameEdit")->setText(file);
        // accept is protected in QFileDialog, so it is called by name.
        QMetaObject::invokeMethod(&dialog, "accept");
    });
}

void missDialogs() {
    // The list is emptied first, so nothing carries over to the next test.
    for (QTimer* timer : std::exchange(expected, {})) {
        ADD_FAILURE() << "The dialog \"" << timer->objectName().toStdString() << "\" never came";
        delete timer;
    }
}

bool waitFor(const std::function<bool()>& condition, int milliseconds) {
    QElapsedTimer time;
    time.start();
    while (!condition()) {
        // Looked at only after the condition failed, so one that already holds succeeds even with
        // a limit of 0.
        if (time.elapsed() > milliseconds) return false;
        QApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    return true;
}

void activate(QWidget& window) {
    window.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
}

void type(const QString& text) {
    QWidget* box = QApplication::focusWidget();
    if (!box) throw std::runtime_error("Nothing has the focus");
    // Equal only for plain ASCII, which can be typed key by key. "é" is one byte in Latin-1 and
    // two in UTF-8, so it arrives as from an input method.
    if (text.toLatin1() == text.toUtf8()) {
        QTest::keyClicks(box, text);
    } else {
        QInputMethodEvent event;
        event.setCommitString(text);
        QApplication::sendEvent(box, &event);
    }
    QTest::keyClick(box, Qt::Key_Return);
    QApplication::processEvents();
}

void picture(QWidget& widget, const QString& name) {
    const QString folder = qEnvironmentVariable("SUITE_PICTURES");
    if (!folder.isEmpty()) widget.grab().save(folder + "/" + name + ".png");
}

}  // namespace testing
