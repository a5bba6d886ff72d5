#pragma once

#include <QComboBox>
#include <QWheelEvent>

namespace start {

// A list of choices inside a table: the wheel scrolls the table and changes no choice.
class CellBox : public QComboBox {
  public:
    CellBox() { setFocusPolicy(Qt::StrongFocus); }

  protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

}  // namespace start
