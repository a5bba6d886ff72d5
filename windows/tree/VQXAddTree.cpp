/*
 * Joins the organisation model to a tree view and keeps the user's place in it. LoadTree notes
 * what is open and selected, lets the model load anew with the view's own settings, and finds the
 * noted nodes again by code, person or name. Choices made in code stay silent, while clicks, keys
 * and the find dialog end in announce, which emits the signals. Conditions and places for queries
 * come from the selection, not from the current index, since the two can differ.
 */
#include "tree/VQXAddTree.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QMouseEvent>
#include <QSet>
#include <algorithm>

#include "common/Records.h"
#include "desktop/Messages.h"
#include "tree/dlgFindNode.h"

namespace tree {

VQXAddTree::VQXAddTree(QWidget* parent) : QTreeView(parent), model_(new OrganisationTree(this)) {
    setModel(model_);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setContextMenuPolicy(Qt::PreventContextMenu);  // hosts open their own at MouseUp
    connect(model_, &OrganisationTree::checked, this, [this](const QModelIndex& index) {
        select(index);
        emit NodeCheck(OrganisationTree::node(index));
    });
}

// Follows single children: if the root holds one unit with three departments, root and unit are
// expanded and the departments stay closed. A leaf has no rows and ends the loop too.
void openToFork(QTreeView& view, QModelIndex node) {
    while (node.isValid()) {
        view.expand(node);
        node = view.model()->rowCount(node) == 1 ? view.model()->index(0, 0, node) : QModelIndex();
    }
}

bool VQXAddTree::LoadTree() {
    QStringList open;
    // Puts parents before their children. It stops at a closed node, so what was open beneath that
    // one isn't restored.
    const auto note = [&](const auto& self, const QModelIndex& index) -> void {
        if (!isExpanded(index)) return;
        open << OrganisationTree::node(index)->code;
        for (int row = 0; row < model_->rowCount(index); ++row) self(self, model_->index(row, 0, index));
    };
    note(note, model_->index(0, 0));
    const TreeNode* selected = SelectedNode();
    // When a person has gone, the next one takes his place, or the one before, or the group that he was in.
    QVector<common::PersonKey> persons;
    QString code = selected ? SelectedCode() : CurrentUnit;
    const TreeNode* group = selected;
    if (selected && selected->kind == TreeNode::Person) {
        group = selected->parent;
        code = group->code;
        persons << common::PersonKey{selected->unit, selected->code};
        // The keys are tried later in this order: the person, the next one, the one before. The
        // inner loop steps over selected rows, the person's own among them, and ends at the latest
        // past the first or last row.
        for (const int step : {1, -1}) {
            QModelIndex other = model_->indexOf(selected);
            while (selectionModel()->isSelected(other)) other = other.siblingAtRow(other.row() + step);
            if (const TreeNode* node = OrganisationTree::node(other); node && node->kind == TreeNode::Person)
                persons << common::PersonKey{node->unit, node->code};
        }
    }
    const TreeNode::Kind kind = group ? group->kind : TreeNode::Root;
    const QString name = group ? group->text : QString();
    // Must be asked before the load, while the old nodes exist. After it only such copies are
    // used, no longer selected or group.
    const QStringList namesakes = model_->codesOf(kind, name);
    if (!desktop::attempt(
            this, {}, [&] { model_->load(*this, open); }, desktop::Icon::Critical))
        return false;
    open.isEmpty() ? openToFork(*this, model_->index(0, 0)) : expand(model_->index(0, 0));
    for (const QString& each : std::as_const(open)) expand(model_->find(each));
    const auto goTo = [this](const common::PersonKey& key) {
        return select(model_->findPerson(key)) ||
               (!TypeID.isEmpty() &&
                select(model_->findPerson(common::Records(*Cn, mainSet()).present(key))));
    };
    if (std::ranges::any_of(persons, goTo) || select(model_->find(code))) return true;
    // Its code may be another one now: then one more node has its name.
    QStringList now = model_->codesOf(kind, name);
    // If 0101 and 0102 had the name before and 0102 and 0201 have it now, 0201 remains and is
    // selected. With none or several left there is no clear successor, and the root is taken.
    now.removeIf([&](const QString& each) { return namesakes.contains(each); });
    if (now.size() != 1 || !select(model_->find(now[0]))) select(model_->index(0, 0));
    return true;
}

// False, with nothing changed, for an invalid or disallowed node, so callers can chain attempts.
// scrollTo also expands closed parents of the node.
bool VQXAddTree::select(const QModelIndex& index) {
    if (!index.isValid() || !OrganisationTree::node(index)->allowed) return false;
    setCurrentIndex(index);
    scrollTo(index);
    return true;
}

void VQXAddTree::announce() {
    const TreeNode* node = SelectedNode();
    if (!node) return;
    // The lookup is made only when something is connected to PlaceGone. For a person it's the unit
    // that is looked up.
    if (node->kind != TreeNode::Root && isSignalConnected(QMetaMethod::fromSignal(&VQXAddTree::PlaceGone)) &&
        !common::Records::hasPlace(*Cn, node->kind == TreeNode::Person ? node->unit : node->code))
        return emit PlaceGone();
    emit NodeClick(node);
    emit NodeSelected();
}

QItemSelectionModel::SelectionFlags VQXAddTree::selectionCommand(const QModelIndex& index,
                                                                 const QEvent* event) const {
    // NoUpdate keeps the selection, though the current index may still move here; SelectedNode
    // therefore reads the selection.
    if (!index.isValid() || !OrganisationTree::node(index)->allowed) return QItemSelectionModel::NoUpdate;
    return QTreeView::selectionCommand(index, event);
}

void VQXAddTree::keyPressEvent(QKeyEvent* event) {
    const TreeNode* before = SelectedNode();
    QTreeView::keyPressEvent(event);
    if (SelectedNode() != before) announce();
}

void VQXAddTree::mouseReleaseEvent(QMouseEvent* event) {
    QTreeView::mouseReleaseEvent(event);
    const QModelIndex hit = indexAt(event->position().toPoint());
    // After a click on a disallowed node, hit differs from the selected node and nothing is
    // announced. MouseUp comes after NodeClick, so its slots find the new selection.
    if (event->button() == Qt::LeftButton && hit.isValid() && OrganisationTree::node(hit) == SelectedNode())
        announce();
    const int button = event->button() == Qt::RightButton ? 2 : event->button() == Qt::LeftButton ? 1 : 4;
    emit MouseUp(button, event->modifiers().testFlag(Qt::ShiftModifier), int(event->position().x()),
                 int(event->position().y()));
}

bool VQXAddTree::Locate(const QString& code) {
    return select(model_->find(code));
}

bool VQXAddTree::Locate(const common::PersonKey& person) {
    return select(model_->findPerson(person));
}

void VQXAddTree::FindNode() {
    dlgFindNode dialog(*model_, this);
    if (dialog.exec() == QDialog::Accepted && select(model_->indexOf(dialog.found()))) announce();
}

bool VQXAddTree::FirstPeop() {
    setCurrentIndex(model_->index(0, 0));
    return NextPeop();
}

// Goes through the tree in its order, and into groups that never were open.
bool VQXAddTree::NextPeop() {
    QModelIndex at = currentIndex();
    while (at.isValid()) {
        // Has to precede index(0, 0, at), or a group not yet read would look empty and be passed
        // over. Without a child, the walk takes the next sibling of the node or of its nearest
        // ancestor that has one.
        if (model_->canFetchMore(at)) model_->fetchMore(at);
        QModelIndex next = model_->index(0, 0, at);
        for (QModelIndex above = at; !next.isValid() && above.isValid(); above = above.parent())
            next = above.siblingAtRow(above.row() + 1);
        at = next;
        if (at.isValid() && OrganisationTree::node(at)->kind == TreeNode::Person) return select(at);
    }
    return false;
}

void VQXAddTree::UpdatePersonNode(const QString& unit, const QString& person) {
    // Asked before the update, which may move the node and so lose the selection.
    const bool isCurrent = CurrentB0110() == unit && CurrentA0100() == person;
    model_->updatePerson({unit, person});
    if (isCurrent) select(model_->findPerson({unit, person}));
}

void VQXAddTree::RemoveNode(const common::PersonKey& person) {
    model_->remove(model_->findPerson(person));
}

const TreeNode* VQXAddTree::SelectedNode() const {
    const QModelIndexList selected = selectionModel()->selectedIndexes();
    return selected.isEmpty() ? nullptr : OrganisationTree::node(selected.first());
}

QString VQXAddTree::SelectedCode() const {
    const TreeNode* node = SelectedNode();
    return !node ? QString() : node->kind == TreeNode::Root ? "UN" : node->code;
}

QString VQXAddTree::NodeCondition() const {
    const TreeNode* node = SelectedNode();
    if (!node) return "1=0";
    if (node->kind == TreeNode::Root) return {};
    const bool isPerson = node->kind == TreeNode::Person;
    const QString code = isPerson ? node->unit : node->code;
    // unit sets know B0110 alone
    const bool isUnit = isPerson || node->kind == TreeNode::Unit || TypeID.isEmpty() || isForUnits();
    const QString column = isUnit ? "B0110" : node->kind == TreeNode::Post ? "M9021" : "E0122";
    // Outside unit sets, department 0101 gives E0122 like '0101%', which also matches 010102, or
    // E0122='0101' without DepHaveChild. A person's node gives the condition of his unit.
    return column + (DepHaveChild ? " like " + common::quoted(common::escapedLike(code) + "%")
                                  : "=" + common::quoted(code));
}

QString VQXAddTree::TreeLocation() const {
    const QString condition = NodeCondition();
    // Here the condition is 1=0, which names no column and can't take the set's name in front.
    if (!SelectedNode()) return condition;
    return condition.isEmpty() ? "1=1" : mainSet().name() + "." + condition;
}

common::Place VQXAddTree::NodePath() const {
    common::Place out;
    const TreeNode* const chosen = SelectedNode();
    if (chosen) out.unit = chosen->unit;
    for (const TreeNode* node = chosen; node; node = node->parent) {
        // The walk goes upwards, so the first department met is the innermost; the check keeps
        // those above from replacing it.
        if (node->kind == TreeNode::Department && out.department.isEmpty()) out.department = node->code;
        if (node->kind == TreeNode::Post) out.post = node->code;
    }
    return out;
}

QString VQXAddTree::CurrentB0110() const {
    const TreeNode* node = SelectedNode();
    return node && node->kind == TreeNode::Person ? node->unit : QString();
}

QString VQXAddTree::CurrentA0100() const {
    const TreeNode* node = SelectedNode();
    return node && node->kind == TreeNode::Person ? node->code : QString();
}

}  // namespace tree
