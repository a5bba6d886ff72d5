/*
 * Lays a photo over a card that the user can drag and resize by a context menu. Every change of
 * place or size goes through place(), which keeps the photo inside the card and, until it's first
 * dragged, in the top right corner.
 */
#include "staff/FloatingPhoto.h"

#include <QContextMenuEvent>
#include <QMenu>

#include "reports/Picture.h"

namespace staff {

namespace {

constexpr QSize usual(100, 120);
constexpr int margin = 6;

}  // namespace

FloatingPhoto::FloatingPhoto(QWidget* card) : PhotoBox(card) {
    setObjectName("pic_Picture");
    setCursor(Qt::SizeAllCursor);
    resize(usual);
    card->installEventFilter(this);
}

// Only watches; false lets the card handle its event as usual.
bool FloatingPhoto::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) place(pos());
    return false;
}

void FloatingPhoto::showEvent(QShowEvent*) {
    place(pos());
}

void FloatingPhoto::hideEvent(QHideEvent*) {
    parentWidget()->setContentsMargins({});
}

// Until the user moves it, the fields leave it a place of its own on the right.
void FloatingPhoto::place(QPoint corner) {
    // A photo 100 wide takes a margin of 112. On a card 800 wide its left edge is then at 800 -
    // 100 - 6 = 694.
    if (isVisible()) parentWidget()->setContentsMargins(0, 0, isMoved_ ? 0 : width() + 2 * margin, 0);
    if (!isMoved_) corner = {parentWidget()->width() - width() - margin, margin};
    const QSize room = parentWidget()->size() - size();
    // If the card is smaller than the photo, room is negative; the zero keeps the bounds in the
    // order std::clamp requires.
    move(std::clamp(corner.x(), 0, std::max(room.width(), 0)),
         std::clamp(corner.y(), 0, std::max(room.height(), 0)));
}

void FloatingPhoto::mousePressEvent(QMouseEvent* event) {
    grip_ = event->pos();
}

void FloatingPhoto::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton)) return;
    isMoved_ = true;
    // Subtracting the grip keeps the point first pressed under the mouse.
    place(mapToParent(event->pos()) - grip_);
}

void FloatingPhoto::contextMenuEvent(QContextMenuEvent* event) {
    QMenu menu;
    const auto add = [&](const char* caption, const std::function<QSize()>& size) {
        menu.addAction(caption, this, [this, size] {
            resize(size().boundedTo(parentWidget()->size()));
            place(pos());
        });
    };
    add("实际尺寸",
        [this] { return photo().isEmpty() ? usual : reports::pictureSize(photo()) + QSize(2, 2); });
    add("缺省尺寸", [] { return usual; });
    menu.exec(event->globalPos());
}

}  // namespace staff
