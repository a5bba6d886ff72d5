#pragma once

#include <QTreeWidget>
#include <functional>

#include "dept/Structure.h"

namespace dept {

// A node in the tree or the list.
class NodeItem : public QTreeWidgetItem {
  public:
    explicit NodeItem(const Node& shown, bool greyed = false);
    Node node;
    bool greyed;          // the user has no right on it
    bool loaded = false;  // the children stand in the tree
};

// The tree of the organisation, also of nodes that tree::OrganisationTree hides from the user. While a
// structural operation is switched on, nodes can be dragged onto others.
class OrganView : public QTreeWidget {
    Q_OBJECT
  public:
    explicit OrganView(QWidget* parent = nullptr);
    NodeItem* current() const { return static_cast<NodeItem*>(currentItem()); }

    // Why the dragged node can't be dropped there; empty when it can.
    std::function<QString(const Node& source, const Node& target)> refusal;
    // After the mouse was released over a node that takes the dragged one.
    std::function<void(const Node& source, const Node& target)> dropped;

  signals:
    void dragged(const QString& text);  // what the node under the pointer means for the drop

  protected:
    void startDrag(Qt::DropActions) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

  private:
    void highlight(const NodeItem* item);
    const NodeItem* dragSource_ = nullptr;
    const NodeItem* dropTarget_ = nullptr;
    const NodeItem* over_ = nullptr;  // the node under the pointer, and why it doesn't take the dragged one
    QString reason_;
};

}  // namespace dept
