#pragma once

#include <QApplication>
#include <QTimer>

namespace start {

// Runs a step later, and not while a mouse button is down: a question would take the click away from what was
// clicked.
template <class Step>
void afterClick(QObject* owner, const Step& step) {
    constexpr int moment = 20;  // milliseconds
    const bool isDown = QApplication::mouseButtons() != Qt::NoButton;
    QTimer::singleShot(isDown ? moment : 0, owner, [owner, step] {
        QApplication::mouseButtons() == Qt::NoButton ? step() : afterClick(owner, step);
    });
}

}  // namespace start
