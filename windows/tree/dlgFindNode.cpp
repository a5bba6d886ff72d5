/*
 * Searches the organisation tree while the user types and lists the hits, each with an icon and
 * the names of the nodes above it. Edits restart a timer, and its timeout refills the hits and the
 * list together, so a list row doubles as the index of its hit.
 */
#include "tree/dlgFindNode.h"

#include <QPushButton>

#include "desktop/Messages.h"
#include "start/Icons.h"
#include "tree/OrganisationTree.h"
#include "ui_dlgFindNode.h"

namespace tree {

namespace {

constexpr int most = 100;

// The node without a parent is left out of the path: c under b under a under the top gives "c  —
// a / b".
QString placeOf(const TreeNode& node) {
    QStringList names;
    for (const TreeNode* above = node.parent; above && above->parent; above = above->parent)
        names.prepend(above->text);
    return names.isEmpty() ? node.text : node.text + "  —  " + names.join(" / ");
}

}  // namespace

dlgFindNode::dlgFindNode(OrganisationTree& tree, QWidget* parent)
    : QDialog(parent), tree_(tree), ui_(std::make_unique<Ui::dlgFindNode>()) {
    ui_->setupUi(this);
    pause_.setSingleShot(true);
    connect(&pause_, &QTimer::timeout, this, &dlgFindNode::search);
    // Each edit restarts the 200 ms: edits at 0 and 150 ms cause one search, at 350 ms.
    connect(ui_->txtText, &QLineEdit::textChanged, this, [this] { pause_.start(200); });
    connect(ui_->lstFound, &QListWidget::itemActivated, this, &QDialog::accept);
    connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // Sets the label and disables OK before anything is typed.
    search();
}

dlgFindNode::~dlgFindNode() = default;

const TreeNode* dlgFindNode::found() const {
    const int row = ui_->lstFound->currentRow();
    return row >= 0 && row < int(hits_.size()) ? hits_[size_t(row)] : nullptr;
}

void dlgFindNode::search() {
    const QString text = ui_->txtText->text().trimmed();
    ui_->lstFound->clear();
    hits_.clear();
    // One hit more than the limit is asked for: a 101st only proves that there are more, and is
    // dropped.
    if (!text.isEmpty())
        desktop::attempt(
            this, {}, [&] { hits_ = tree_.search(text, most + 1); }, desktop::Icon::Critical);
    const bool isPart = hits_.size() > most;
    if (isPart) hits_.pop_back();
    for (const TreeNode* node : hits_)
        ui_->lstFound->addItem(new QListWidgetItem(iconOf(*node), placeOf(*node)));
    // Preselects the first hit, so that accepting at once has a result.
    ui_->lstFound->setCurrentRow(0);
    ui_->lblFound->setText(text.isEmpty()  ? ""
                           : hits_.empty() ? "没有找到"
                           : isPart        ? QString("只列出前 %1 项，请多输入几个字").arg(most)
                                           : QString("找到 %1 项").arg(hits_.size()));
    ui_->buttons->button(QDialogButtonBox::Ok)->setEnabled(!hits_.empty());
}

}  // namespace tree
