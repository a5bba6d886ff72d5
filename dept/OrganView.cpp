/*
 * Shows the organisation as a tree and lets a node be dragged onto another. startDrag keeps the
 * source and blocks in exec; meanwhile dragMoveEvent asks refusal about the node under the
 * pointer, and dropEvent merely notes the target. The callback dropped runs after exec has
 * returned. Both callbacks must be set before a drag, since calling an empty std::function throws.
 */
#include "dept/OrganView.h"

#include <QDrag>
#include <QDragMoveEvent>
#include <QMimeData>

#include "start/Icons.h"

namespace dept {

namespace {

QIcon iconOf(Kind kind) {
    constexpr const char* names[] = {"root", "unit", "department", "post"};
    // Indexed by the value of Kind, so the names must stand in the order of that enumeration.
    return start::icon(names[int(kind)]);
}

}  // namespace

NodeItem::NodeItem(const Node& shown, bool greyed) : node(shown), greyed(greyed) {
    setText(0, shown.name);
    setText(1, shown.kind == Kind::Root ? QString() : shown.code);
    setIcon(0, iconOf(shown.kind));
    if (greyed) setForeground(0, Qt::gray);
    // The arrow is shown even while the children aren't there as items, so the node can be opened
    // to load them.
    setChildIndicatorPolicy(shown.hasChildren ? ShowIndicator : DontShowIndicatorWhenChildless);
}

OrganView::OrganView(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setAcceptDrops(true);
    setDropIndicatorShown(false);
    setAutoScrollMargin(24);
}

void OrganView::startDrag(Qt::DropActions) {
    dragSource_ = current();
    dropTarget_ = over_ = nullptr;
    if (!dragSource_ || dragSource_->greyed || dragSource_->node.kind == Kind::Root) return;
    auto* drag = new QDrag(this);
    auto* data = new QMimeData;
    data->setText(dragSource_->node.name);
    drag->setMimeData(data);
    drag->setPixmap(dragSource_->icon(0).pixmap(20));
    drag->exec(Qt::MoveAction);
    // The pointer is free again, so the operation may ask questions.
    const NodeItem *source = std::exchange(dragSource_, nullptr),
                   *target = std::exchange(dropTarget_, nullptr);
    highlight(source);
    // Handed over as copies, so dropped may rebuild the tree and delete both items.
    if (target) dropped(Node(source->node), Node(target->node));
}

// The selection follows the pointer without being a choice of the user.
void OrganView::highlight(const NodeItem* item) {
    const QSignalBlocker quiet(this);
    setCurrentItem(const_cast<NodeItem*>(item));
}

void OrganView::dragEnterEvent(QDragEnterEvent* event) {
    event->setAccepted(event->source() == this);
}

void OrganView::dragMoveEvent(QDragMoveEvent* event) {
    QAbstractItemView::dragMoveEvent(event);  // scrolls near the edges
    // The base class may have accepted the move; from here on it stays refused unless reason_
    // turns out empty.
    event->ignore();
    const auto* target = static_cast<const NodeItem*>(itemAt(event->position().toPoint()));
    if (!dragSource_ || !target) return;
    // refusal is asked once per node entered, not at each movement; reason_ serves until the
    // pointer reaches another node.
    if (std::exchange(over_, target) != target) {
        highlight(target);
        reason_ = target->greyed ? "您没有此机构的权限！" : refusal(dragSource_->node, target->node);
        emit dragged(reason_.isEmpty() ? dragSource_->node.name + " → " + target->node.name : reason_);
    }
    if (reason_.isEmpty()) event->accept();
}

// Qt delivers a drop after an accepted move, so the target has passed refusal. The base class
// isn't called, as it would move the items itself.
void OrganView::dropEvent(QDropEvent* event) {
    dropTarget_ = static_cast<const NodeItem*>(itemAt(event->position().toPoint()));
    event->setDropAction(Qt::MoveAction);
    event->accept();
}

}  // namespace dept
