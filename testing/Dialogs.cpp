#include "testing/Dialogs.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTest>
#include <QTimer>

namespace testing {

void onDialog(const QString& name, std::function<void(QWidget&)> act) {
    auto* timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [timer, name, act = std::move(act)] {
        QWidget* shown = QApplication::activeModalWidget();
        if (!shown || (!name.isEmpty() && shown->objectName() != name)) return;
        timer->stop();
        timer->deleteLater();
        act(*shown);
    });
    timer->start(10);
}

bool waitFor(const std::function<bool()>& condition, int milliseconds) {
    QElapsedTimer time;
    time.start();
    while (!condition()) {
        if (time.elapsed() > milliseconds) return false;
        QApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    return true;
}

void type(const QString& text) {
    QWidget* box = QApplication::focusWidget();
    if (!box) throw std::runtime_error("Nothing has the focus");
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
