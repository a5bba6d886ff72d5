#pragma once

#include <QAbstractItemView>
#include <QLabel>
#include <functional>

namespace start {

// Stands in the middle of something that shows nothing yet, and says what to do next. It belongs to it.
class EmptyHint : public QLabel {
    Q_OBJECT
  public:
    EmptyHint(QAbstractItemView* list, const QString& text);  // while the list has no rows, and none to come
    EmptyHint(QAbstractScrollArea* area, const QString& text, std::function<bool()> isEmpty);
    void follow();  // after the answer may have changed

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void moveEvent(QMoveEvent*) override { move(0, 0); }  // rows that scroll away take all with them

  private:
    QAbstractScrollArea* area_;
    std::function<bool()> isEmpty_;
};

}  // namespace start
