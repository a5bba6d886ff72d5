#pragma once

#include <QImage>
#include <QWidget>

namespace staff {

// Shows the photo of a person or unit as large as the box allows.
class PhotoBox : public QWidget {
    Q_OBJECT
  public:
    explicit PhotoBox(QWidget* parent = nullptr);

    void setPhoto(const QByteArray& file);  // read when the box is painted
    const QByteArray& photo() const { return photo_; }

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    QByteArray photo_;
    QImage shown_;
    QSize shownFor_;
};

}  // namespace staff
