/*
 * Fills the empty main window with the user's picture, or else with an icon and two lines of text;
 * each setter asks for a repaint.
 */
#include "paydesk/Background.h"

#include <QPainter>

#include "start/Icons.h"

namespace paydesk {

void Background::setPicture(const QString& file) {
    picture_ = file.isEmpty() ? QPixmap() : QPixmap(file);
    update();
}

void Background::setTexts(const QString& title, const QString& subtitle) {
    title_ = title;
    subtitle_ = subtitle;
    update();
}

void Background::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.fillRect(rect(), palette().base());
    if (!picture_.isNull()) {
        // The picture covers the whole area and loses what sticks out: 200x100 in a window of
        // 400x400 becomes 800x400, drawn from x = -200.
        const QSize size = picture_.size().scaled(this->size(), Qt::KeepAspectRatioByExpanding);
        return painter.drawPixmap(
            QRect(QPoint((width() - size.width()) / 2, (height() - size.height()) / 2), size), picture_);
    }
    // At a height of 600 the icon starts at 196, the title at 304 and the subtitle at 344.
    const int side = 96, top = height() / 2 - side - 8;
    start::icon("wage").paint(&painter, (width() - side) / 2, top, side, side);
    QFont large = font();
    large.setPointSizeF(large.pointSizeF() * 1.7);
    painter.setFont(large);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(QRect(0, top + side + 12, width(), 40), Qt::AlignCenter, title_);
    painter.setFont(font());
    painter.setOpacity(0.6);
    painter.drawText(QRect(0, top + side + 52, width(), 28), Qt::AlignCenter, subtitle_);
}

}  // namespace paydesk
