#pragma once

#include <QCalendarWidget>
#include <QLineEdit>

#include "common/FieldModel.h"

namespace queries {

// A date, typed in every form that lists and cards take too, or taken from a calendar (arrow down).
class DateBox : public QLineEdit {
  public:
    explicit DateBox(QWidget* parent = nullptr);
    void setType(common::Field::Type type) { type_ = type; }  // Month: year and month, the first day
    void setDate(const QDate& date);
    QDate date() const;  // invalid: what stands there is none

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void openCalendar();
    common::Field::Type type_ = common::Field::Date;
    QCalendarWidget* calendar_ = nullptr;
};

}  // namespace queries
