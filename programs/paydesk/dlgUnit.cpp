/*
 * Lets the user choose the unit that he works on, or all units. The tree opens at the session's
 * present unit, and after the dialog was accepted store hands the choice to the session.
 */
#include "paydesk/dlgUnit.h"

#include <QPushButton>

#include "paydesk/Session.h"
#include "ui_dlgUnit.h"

namespace paydesk {

dlgUnit::dlgUnit(Session& session, QWidget* parent) : QDialog(parent), ui_(std::make_unique<Ui::dlgUnit>()) {
    ui_->setupUi(this);
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(session.viewer({}));
    tree.CurrentUnit = session.UserUnitCode;
    tree.RootName = "全部单位";
    tree.ShowUM = false;
    tree.LoadTree();
    ui_->chkSubUnits->setChecked(session.IncludeSubUnits);
    connect(&tree, &QAbstractItemView::doubleClicked, this, [this] {
        // A double click beside the entries selects nothing and doesn't close the dialog.
        if (ui_->AddTree1->SelectedNode()) accept();
    });
    connect(ui_->cmdFind, &QPushButton::clicked, &tree, &tree::VQXAddTree::FindNode);
    connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

dlgUnit::~dlgUnit() = default;

void dlgUnit::store(Session& session) const {
    const tree::TreeNode* node = ui_->AddTree1->SelectedNode();
    // Whatever isn't a unit, such as the root or no selection, becomes an empty code, which
    // chooseUnit takes for all units. The session isn't saved here.
    const bool isOne = node && node->kind == tree::TreeNode::Unit;
    session.chooseUnit(isOne ? node->code : QString(), ui_->chkSubUnits->isChecked());
}

}  // namespace paydesk
