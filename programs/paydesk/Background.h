#pragma once

#include <QPixmap>
#include <QWidget>

namespace paydesk {

// What the main window shows while no other window is open in it: the user's picture, or a plain face with
// the unit.
class Background : public QWidget {
  public:
    using QWidget::QWidget;
    void setPicture(const QString& file);  // empty: none
    void setTexts(const QString& title, const QString& subtitle);

  protected:
    void paintEvent(QPaintEvent*) override;

  private:
    QPixmap picture_;
    QString title_, subtitle_;
};

}  // namespace paydesk
