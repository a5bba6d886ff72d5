#pragma once

#include <QTreeView>

#include "tree/OrganisationTree.h"

namespace tree {

// Opens a branch down to the first level with several nodes, where there is something to choose.
void openToFork(QTreeView& view, QModelIndex node);

// The organisation tree as a control: set the settings, then LoadTree.
class VQXAddTree : public QTreeView, public TreeSettings {
    Q_OBJECT
  public:
    explicit VQXAddTree(QWidget* parent = nullptr);

    bool DepHaveChild = true;  // a node's condition takes in what lies below it

    // Anew; what was open and selected stays so, also after it got another code. False after a failure, which
    // it has shown.
    bool LoadTree();
    void RefreshStations() { LoadTree(); }
    void LoadPersonNodes() { LoadTree(); }

    // Selects the node of a unit, department or post, or of a person.
    bool Locate(const QString& code);
    bool Locate(const common::PersonKey& person);
    void FindNode();  // dialog
    bool FirstPeop();
    bool NextPeop();
    void UpdatePersonNode(const QString& unit, const QString& person);
    void RemoveNode(const common::PersonKey& person);

    const TreeNode* SelectedNode() const;  // none: null
    QString SelectedCode() const;          // "UN" for the root, empty when none is selected
    // Condition on the main set without its name: "B0110 like '0101%'". Empty: all. Nobody without a node.
    QString NodeCondition() const;
    // The same for queries, with its name: "A001A001.B0110 like '0101%'"; "1=1" for all.
    QString TreeLocation() const;
    // The place that is chosen, where new persons begin.
    common::Place NodePath() const;
    QString CurrentB0110() const;  // of a person's node, else empty
    QString CurrentA0100() const;
    OrganisationTree& nodes() { return *model_; }

  signals:
    // For clicks and keys of the user; the node is already selected. NodeSelected follows NodeClick.
    void NodeClick(const tree::TreeNode* node);
    void NodeSelected();
    // In place of both, where it's connected: the node has another code by now, or is no more.
    void PlaceGone();
    void NodeCheck(const tree::TreeNode* node);
    void MouseUp(int button, int shift, int x, int y);  // button 2 = right

  protected:
    // A click beside the nodes or on one without right leaves the chosen one.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

  private:
    bool select(const QModelIndex& index);
    void announce();

    OrganisationTree* model_;
};

}  // namespace tree
