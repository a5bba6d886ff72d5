#include "queries/DateBox.h"

#include <QKeyEvent>
#include <QLineEdit>

namespace queries {

DateBox::DateBox(QWidget* parent) : QDateEdit(parent) {
    setCalendarPopup(true);
    setDisplayFormat("yyyy-MM-dd");
    lineEdit()->installEventFilter(this);
}

// After the box has placed its cursor.
bool DateBox::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonRelease)
        QMetaObject::invokeMethod(
            this, [this] { setSelectedSection(currentSection()); }, Qt::QueuedConnection);
    return QDateEdit::eventFilter(watched, event);
}

// The box moves on by itself when a year or month is complete. A "-" behind it must not skip the next one.
void DateBox::keyPressEvent(QKeyEvent* event) {
    if (std::exchange(hasMovedOn_, false) && event->text() == "-") return;
    const Section before = currentSection();
    const bool isDigit = !event->text().isEmpty() && event->text()[0].isDigit();
    QDateEdit::keyPressEvent(event);
    hasMovedOn_ = isDigit && currentSection() != before;
}

}  // namespace queries
