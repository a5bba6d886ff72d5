#pragma once

#include <QDialog>
#include <QTimer>
#include <memory>

namespace Ui {
class dlgFindNode;
}

namespace tree {

class OrganisationTree;
struct TreeNode;

// Finds units, departments, posts and persons while the user types.
class dlgFindNode : public QDialog {
    Q_OBJECT
  public:
    explicit dlgFindNode(OrganisationTree& tree, QWidget* parent = nullptr);
    ~dlgFindNode() override;
    const TreeNode* found() const;  // after the dialog was accepted

  private:
    void search();

    OrganisationTree& tree_;
    std::unique_ptr<Ui::dlgFindNode> ui_;
    QTimer pause_;
    std::vector<const TreeNode*> hits_;
};

}  // namespace tree
