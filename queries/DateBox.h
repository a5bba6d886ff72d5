#pragma once

#include <QDateEdit>

namespace queries {

// A date with a calendar. A click selects year, month or day, so that typing replaces it.
class DateBox : public QDateEdit {
  public:
    explicit DateBox(QWidget* parent = nullptr);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};

}  // namespace queries
