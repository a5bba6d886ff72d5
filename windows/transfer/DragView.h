#pragma once

#include <QApplication>
#include <QDrag>
#include <QDragMoveEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QTimer>
#include <QToolTip>
#include <functional>
#include <optional>

#include "start/Icons.h"
#include "start/PersonList.h"
#include "tree/VQXAddTree.h"

namespace transfer {

// What the trees and lists of a window agree on while persons are dragged between them.
struct Dragging {
    // Why what is dragged can't go there, if there is more to say than that; nothing when it can.
    std::function<std::optional<QString>(const QWidget* from, const QWidget* to, const QModelIndex& at)>
        refusal;
    std::function<void(QWidget* from)> begin;
    std::function<void(QWidget* from, QWidget* to)> drop;  // the node that was pointed at is the current one
    QWidget* target = nullptr;
};

// A tree or list from which the selected persons can be dragged to the others.
template <class View>
class DragView : public View {
  public:
    explicit DragView(QWidget* parent = nullptr) : View(parent) {
        View::setSelectionMode(QAbstractItemView::ExtendedSelection);
        View::setAcceptDrops(true);
        View::setDropIndicatorShown(false);
        opening_.setSingleShot(true);
        opening_.setInterval(600);
        if constexpr (std::is_base_of_v<QTreeView, View>)
            QObject::connect(&opening_, &QTimer::timeout, this, [this] { View::expand(hovered_); });
    }
    Dragging* dragging = nullptr;

  protected:
    // Whom the window itself chooses stands alone, also while Ctrl is held: it would add him to the others.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override {
        const QItemSelectionModel::SelectionFlags usual = View::selectionCommand(index, event);
        return event || usual == QItemSelectionModel::NoUpdate ? usual : QItemSelectionModel::ClearAndSelect;
    }
    void mousePressEvent(QMouseEvent* event) override {
        pressed_ = event->position().toPoint();
        View::mousePressEvent(event);
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (event->buttons() != Qt::LeftButton ||
            !View::selectionModel()->isSelected(View::indexAt(pressed_)))
            return View::mouseMoveEvent(event);
        const QPoint way = event->position().toPoint() - pressed_;
        if (way.manhattanLength() >= QApplication::startDragDistance()) drag();
    }
    void dragEnterEvent(QDragEnterEvent* event) override { event->setAccepted(isOurs(event)); }
    void dragLeaveEvent(QDragLeaveEvent* event) override {
        opening_.stop();
        View::dragLeaveEvent(event);
    }
    void dragMoveEvent(QDragMoveEvent* event) override {
        View::dragMoveEvent(event);  // scrolls near the edges
        const QPoint at = event->position().toPoint();
        const QModelIndex pointed = View::indexAt(at);
        if (pointed != hovered_) {
            hovered_ = pointed;
            opening_.start();
        }
        const std::optional<QString> refusal = refusalAt(event, pointed);
        if (!refusal && pointed.isValid()) View::setCurrentIndex(pointed);
        QToolTip::showText(View::viewport()->mapToGlobal(at), refusal.value_or(""), View::viewport());
        event->setAccepted(!refusal);
    }
    void dropEvent(QDropEvent* event) override {
        const QModelIndex pointed = View::indexAt(event->position().toPoint());
        opening_.stop();
        View::stopAutoScroll();
        if (!refusalAt(event, pointed)) dragging->target = this;
        event->setDropAction(Qt::MoveAction);
        event->accept();
    }

  private:
    void drag() {
        const QModelIndexList selected = View::selectionModel()->selectedIndexes();
        dragging->target = nullptr;
        dragging->begin(this);
        auto* drag = new QDrag(this);  // Qt deletes it
        auto* data = new QMimeData;
        data->setText(selected.first().data().toString());
        drag->setMimeData(data);
        drag->setPixmap(start::icon(selected.size() > 1 ? "staff" : "person").pixmap(20));
        drag->exec(Qt::MoveAction);
        // Only now is the pointer free for questions.
        if (dragging->target) dragging->drop(this, dragging->target);
    }
    bool isOurs(const QDropEvent* event) const {
        const auto* source = qobject_cast<QWidget*>(event->source());
        return source && source->window() == View::window();
    }
    std::optional<QString> refusalAt(const QDropEvent* event, const QModelIndex& at) const {
        return dragging->refusal(static_cast<QWidget*>(event->source()), this, at);
    }
    QPoint pressed_;
    QPersistentModelIndex hovered_;
    QTimer opening_;  // of the node where the pointer rests
};

using PersonTree = DragView<tree::VQXAddTree>;
using PersonList = DragView<start::PersonList>;

}  // namespace transfer
