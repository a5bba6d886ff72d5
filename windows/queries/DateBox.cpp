/*
 * Edits a date as text, with a calendar as a second way in. The text is the one place where the
 * date is kept: setDate() writes it, date() parses it anew at each call, and the calendar goes
 * through both.
 */
#include "queries/DateBox.h"

#include <QAction>
#include <QKeyEvent>

#include "start/Icons.h"

namespace queries {

DateBox::DateBox(QWidget* parent) : QLineEdit(parent) {
    QAction* open = addAction(start::icon("calendar"), QLineEdit::TrailingPosition);
    open->setToolTip("日历（向下键）");
    connect(open, &QAction::triggered, this, &DateBox::openCalendar);
}

void DateBox::setDate(const QDate& date) {
    setText(date.toString(type_ == common::Field::Month ? "yyyy-MM" : "yyyy-MM-dd"));
    selectAll();  // what is typed takes its place
}

QDate DateBox::date() const {
    // A field made up for the call carries the type, so the shared date check reads the text. A
    // value that is no date turns into an invalid QDate.
    common::Field field;
    field.type = type_;
    return common::checkedDate(field, text().trimmed()).value.toDate();
}

void DateBox::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Down) return openCalendar();
    QLineEdit::keyPressEvent(event);
}

void DateBox::openCalendar() {
    // Made at the first opening and then reused; the box owns it.
    if (!calendar_) {
        calendar_ = new QCalendarWidget(this);
        calendar_->setWindowFlags(Qt::Popup);
        calendar_->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        for (const auto taken : {&QCalendarWidget::clicked, &QCalendarWidget::activated})
            connect(calendar_, taken, this, [this](const QDate& date) {
                setDate(date);
                calendar_->close();
            });
    }
    // Without a valid date in the box the calendar starts at the server's day, not at that of this
    // computer.
    calendar_->setSelectedDate(date().isValid() ? date() : ado::serverTime().date());
    calendar_->move(mapToGlobal(rect().bottomLeft()));
    calendar_->show();
    calendar_->setFocus();
}

}  // namespace queries
