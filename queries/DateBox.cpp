/*
 * Watches the date box's inner line edit for mouse releases and then selects the section under the
 * cursor.
 */
#include "queries/DateBox.h"

#include <QLineEdit>

namespace queries {

DateBox::DateBox(QWidget* parent) : QDateEdit(parent) {
    setCalendarPopup(true);
    setDisplayFormat("yyyy-MM-dd");
    lineEdit()->installEventFilter(this);
}

// After the box has placed its cursor.
bool DateBox::eventFilter(QObject* watched, QEvent* event) {
    // Selecting right here would come before the line edit has handled the release.
    if (event->type() == QEvent::MouseButtonRelease)
        QMetaObject::invokeMethod(
            this, [this] { setSelectedSection(currentSection()); }, Qt::QueuedConnection);
    return QDateEdit::eventFilter(watched, event);
}

}  // namespace queries
