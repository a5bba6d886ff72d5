#pragma once

#include "staff/PhotoBox.h"

namespace staff {

// A photo that lies over a card. The mouse moves it; the right button offers its sizes.
class FloatingPhoto : public PhotoBox {
    Q_OBJECT
  public:
    explicit FloatingPhoto(QWidget* card);

  protected:
    bool eventFilter(QObject* card, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    void place(QPoint corner);  // stays within the card

    QPoint grip_;
    bool isMoved_ = false;
};

}  // namespace staff
