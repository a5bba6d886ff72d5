/*
 * Paints a photo fitted and centred within a thin frame. setPhoto just stores the bytes and
 * forgets the size, so the next painting decodes them; later ones reuse the image until the size
 * changes.
 */
#include "staff/PhotoBox.h"

#include <QPainter>

#include "reports/Picture.h"

namespace staff {

PhotoBox::PhotoBox(QWidget* parent) : QWidget(parent) {
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
}

void PhotoBox::setPhoto(const QByteArray& file) {
    photo_ = file;
    shownFor_ = {};
    update();
}

void PhotoBox::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect room = rect().adjusted(1, 1, -1, -1);
    // In device pixels: at a ratio of 1.5, a room of 200 by 250 asks for 300 by 375.
    const QSize pixels = room.size() * devicePixelRatio();
    if (shownFor_ != pixels) {
        shown_ = photo_.isEmpty() ? QImage() : reports::pictureOf(photo_, pixels);
        shownFor_ = pixels;
    }
    if (!shown_.isNull()) {
        QRect place(QPoint(), shown_.size().scaled(room.size(), Qt::KeepAspectRatio));
        place.moveCenter(room.center());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(place, shown_);
    } else if (photo_.isEmpty()) {
        painter.drawText(room, Qt::AlignCenter, "没有照片");
    }
    painter.setPen(palette().color(QPalette::Mid));
    // One less, as the pen draws the right and bottom edges outside the rectangle's size.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

}  // namespace staff
