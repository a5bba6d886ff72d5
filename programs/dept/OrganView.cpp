/*
 * Lets the user choose a target for a source node, by dragging or with the keys. While a drag
 * runs, pointed_ and reason_ follow the pointer and a permitted drop leaves its target in
 * dropped_; startDrag() reports it after the drag is over. With a source set, Enter chooses the
 * current node and Escape cancels. Either way refusal() decides, and an empty reason means that
 * the target will do.
 */
#include "dept/OrganView.h"

#include <QDrag>
#include <QDragMoveEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QTimer>
#include <QToolTip>

namespace dept {

OrganView::OrganView(QWidget* parent) : NodeView(parent) {
    setHeaderHidden(true);
    // Spares the tree measuring row after row; it requires that all rows have the same height.
    setUniformRowHeights(true);
    setAcceptDrops(true);
    setDropIndicatorShown(false);
    setAutoScrollMargin(24);
}

void OrganView::setSource(const QModelIndex& source) {
    source_ = source;
    setDragEnabled(source.isValid());
    // The bold source is painted by the view and not known to the model, so no signal of the model
    // would cause the repaint.
    viewport()->update();
}

// The source stands out, and so does the node that a drag points at.
void OrganView::drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                        const QModelIndex& index) const {
    QStyleOptionViewItem row = option;
    if (index == source_) row.font.setBold(true);
    if (index == pointed_) row.state |= QStyle::State_Selected;
    QTreeView::drawRow(painter, row, index);
}

void OrganView::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Without a source these keys keep their usual meaning in the tree.
    if (!source_.isValid() || !(isEnter || event->key() == Qt::Key_Escape))
        return QTreeView::keyPressEvent(event);
    if (!isEnter) return void(emit cancelled());
    const QModelIndex target = currentIndex();
    const QString reason = refusal(source_, target);
    if (reason.isEmpty()) return void(emit targetChosen(target));
    const QRect row = visualRect(target);
    // The rectangle ties the tip to the row: it goes away when the mouse leaves it.
    QToolTip::showText(viewport()->mapToGlobal(row.bottomLeft()), reason, viewport(), row);
}

void OrganView::startDrag(Qt::DropActions) {
    const QModelIndex dragged = currentIndex();
    // The current node may be the root or a grey one, which the model doesn't let go.
    if (!(model()->flags(dragged) & Qt::ItemIsDragEnabled)) return;
    setSource(dragged);
    auto* drag = new QDrag(this);
    auto* data = new QMimeData;
    data->setText(dragged.data().toString());
    drag->setMimeData(data);
    drag->setPixmap(dragged.data(Qt::DecorationRole).value<QIcon>().pixmap(20));
    selectionModel()->clearSelection();  // only the pointed node is highlighted
    // Returns when the drag has ended. Until then the drag and drop handlers below run and fill
    // pointed_, reason_ and dropped_.
    drag->exec(Qt::MoveAction);
    // The pointer is free again, so the operation may ask questions.
    pointed_ = QModelIndex();
    selectionModel()->select(currentIndex(), QItemSelectionModel::Select | QItemSelectionModel::Rows);
    emit targetMoved();
    // Emptied before the signal goes out, or a later drag that ends nowhere would find the old
    // target.
    const QModelIndex target = std::exchange(dropped_, QPersistentModelIndex());
    if (target.isValid())
        emit targetChosen(target);
    else if (!reason_.isEmpty())
        // Releasing the mouse would take it away at once.
        QTimer::singleShot(100, this, [this] { QToolTip::showText(QCursor::pos(), reason_, viewport()); });
}

void OrganView::dragEnterEvent(QDragEnterEvent* event) {
    // Drags from other widgets or programs are turned away, since the source is a node of this
    // view.
    event->setAccepted(event->source() == this);
}

void OrganView::dragMoveEvent(QDragMoveEvent* event) {
    QAbstractItemView::dragMoveEvent(event);  // scrolls near the edges
    const QPoint at = event->position().toPoint();
    // The name and the code in one row are the same node, so both lead to column 0.
    const QModelIndex target = indexAt(at).siblingAtColumn(0);
    // Move events come in quick succession; refusal() is asked only when another row is reached.
    if (target != pointed_) {
        pointed_ = target;
        reason_ = target.isValid() ? refusal(source_, target) : QString();
        viewport()->update();
        emit targetMoved();
    }
    if (reason_.isEmpty())
        QToolTip::hideText();
    else
        QToolTip::showText(viewport()->mapToGlobal(at), reason_, viewport());
    // Set last, as it replaces the answer that the base class has given.
    event->setAccepted(target.isValid() && reason_.isEmpty());
}

void OrganView::dropEvent(QDropEvent* event) {
    // Asked anew: the tree may have scrolled below a pointer that stood still.
    const QModelIndex target = indexAt(event->position().toPoint()).siblingAtColumn(0);
    reason_ = target.isValid() ? refusal(source_, target) : QString();
    // Beside the rows the target is invalid and the reason empty; startDrag() then finds neither
    // and does nothing more.
    if (reason_.isEmpty()) dropped_ = target;
    event->setDropAction(Qt::MoveAction);
    event->accept();
}

}  // namespace dept
