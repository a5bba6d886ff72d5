#pragma once

#include <QMouseEvent>
#include <QPersistentModelIndex>
#include <QTreeView>
#include <functional>

namespace dept {

// Nodes of which one is always marked: a click beside them changes nothing.
class NodeView : public QTreeView {
    Q_OBJECT
  public:
    using QTreeView::QTreeView;

  protected:
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override {
        return index.isValid() ? QTreeView::selectionCommand(index, event) : QItemSelectionModel::NoUpdate;
    }
    // A right click beside the name, on the arrow, means the node too.
    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::RightButton) return QTreeView::mousePressEvent(event);
        if (const QModelIndex index = indexAt(event->position().toPoint()); index.isValid())
            setCurrentIndex(index);
    }
};

// The tree of the organisation. While a structural operation is on, one node is its source, and the user
// chooses another as its target: drags the source there, or goes there and presses Enter.
class OrganView : public NodeView {
    Q_OBJECT
  public:
    explicit OrganView(QWidget* parent = nullptr);

    // An invalid index: no operation is on.
    void setSource(const QModelIndex& source);
    QModelIndex source() const { return source_; }
    // The node below the pointer while the source is dragged, else the current one.
    QModelIndex target() const { return pointed_.isValid() ? QModelIndex(pointed_) : currentIndex(); }

    // Why the source can't go to the target; empty when it can.
    std::function<QString(const QModelIndex& source, const QModelIndex& target)> refusal;

  signals:
    void targetMoved();                            // while the source is dragged
    void targetChosen(const QModelIndex& target);  // one that isn't refused
    void cancelled();

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void startDrag(Qt::DropActions) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override;

  private:
    QPersistentModelIndex source_;
    QPersistentModelIndex pointed_;
    QPersistentModelIndex dropped_;
    QString reason_;  // why the source can't go there
};

}  // namespace dept
