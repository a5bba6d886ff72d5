#pragma once

#include <QAbstractItemView>
#include <QLabel>

namespace start {

// Stands in the middle of a list that shows nothing, and says what to do next. It belongs to the list.
class EmptyHint : public QLabel {
    Q_OBJECT
  public:
    EmptyHint(QAbstractItemView* list, const QString& text);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void follow();
    QAbstractItemView* list_;
};

}  // namespace start
