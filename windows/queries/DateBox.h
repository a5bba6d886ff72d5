#pragma once

#include <QDateEdit>

namespace queries {

// A date with a calendar. A click selects year, month or day, so that typing replaces it; 20110630,
// 2011-06-30 and 2011-6-30 are the same date.
class DateBox : public QDateEdit {
  public:
    explicit DateBox(QWidget* parent = nullptr);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    bool hasMovedOn_ = false;
};

}  // namespace queries
