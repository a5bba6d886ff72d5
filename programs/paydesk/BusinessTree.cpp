/*
 * Presents a flat list of open businesses as a tree of units, departments and persons with check
 * marks. The constructor sorts the list once and builds the nodes level by level; each node covers
 * a range of the list, from inclusive, to exclusive. A model index carries the node's position in
 * nodes_, and 0 is the root. Marks are kept for the businesses alone, and the state of a group is
 * worked out from its range.
 */
#include "paydesk/BusinessTree.h"

#include <algorithm>
#include <tuple>

namespace paydesk {

// Persons of a unit who belong to none of its departments stand before these.
BusinessTree::BusinessTree(QVector<business::OpenBusiness> all, const common::CodeBook& codes)
    : codes_(codes), all_(std::move(all)) {
    // A department that the code book does not know counts as none. The empty code sorts first,
    // and below() recognises it.
    for (business::OpenBusiness& each : all_)
        if (!codes.knows("UM", each.department)) each.department.clear();
    // Persons are no sort key. Being stable, the sort keeps the given order within a department,
    // so the list must arrive with each person's businesses side by side, the oldest first:
    // setData() relies on that.
    std::ranges::stable_sort(
        all_, {}, [](const business::OpenBusiness& each) { return std::tie(each.unit, each.department); });
    checked_.resize(size_t(all_.size()));
    nodes_.push_back({Root, 0, 0, int(all_.size())});
    // The vector grows while it is walked, which puts the children of a node next to each other.
    // Two businesses of one person without a department give root 0, unit 1 and person 2, each
    // with range 0 to 2, then businesses 3 (0 to 1) and 4 (1 to 2). Node 2 gets first 3 and 2
    // children.
    for (size_t i = 0; i < nodes_.size(); ++i) {
        // A copy, since push_back() below may move the nodes and leave a reference dangling.
        const Node group = nodes_[i];
        if (group.kind == Business) continue;
        const auto first = int(nodes_.size());
        for (int from = group.from, to; from < group.to; from = to) {
            const Kind kind = below(group, from);
            for (to = from + 1; to < group.to && areTogether(kind, from, to);) ++to;
            nodes_.push_back({kind, int(i), from, to});
        }
        nodes_[i].first = first;
        nodes_[i].children = int(nodes_.size()) - first;
    }
}

BusinessTree::Kind BusinessTree::below(const Node& group, int first) const {
    // Decided for each run anew, so one unit can have persons and departments as children.
    // Otherwise the next level is the next value of Kind, whose order therefore matters.
    if (group.kind == Unit && all_[first].department.isEmpty()) return Person;
    return Kind(group.kind + 1);
}

bool BusinessTree::areTogether(Kind kind, int one, int other) const {
    const business::OpenBusiness &a = all_[one], &b = all_[other];
    switch (kind) {
        case Unit: return a.unit == b.unit;
        case Department: return a.department == b.department;
        case Person: return a.person == b.person;
        default: return false;
    }
}

QModelIndex BusinessTree::index(int row, int column, const QModelIndex& parent) const {
    if (!hasIndex(row, column, parent)) return {};
    return createIndex(row, column, quintptr(node(parent).first + row));
}

QModelIndex BusinessTree::parent(const QModelIndex& index) const {
    const int above = index.isValid() ? node(index).above : 0;
    // The row is the parent's distance from the first child of its own parent. Nodes right below
    // the root have no parent index, as the root is not shown.
    return above == 0
               ? QModelIndex()
               : createIndex(above - nodes_[size_t(nodes_[size_t(above)].above)].first, 0, quintptr(above));
}

Qt::CheckState BusinessTree::state(const Node& node) const {
    const auto first = checked_.begin() + node.from, end = checked_.begin() + node.to;
    // Looks for a mark unlike the first one. The range must not be empty; every node below the
    // root covers at least one business.
    if (std::find(first, end, !*first) != end) return Qt::PartiallyChecked;
    return *first ? Qt::Checked : Qt::Unchecked;
}

QVariant BusinessTree::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};  // Ctrl+C where nothing is current
    const Node& here = node(index);
    if (role == Qt::CheckStateRole) return state(here);
    if (role != Qt::DisplayRole) return {};
    const business::OpenBusiness& shown = all_[here.from];
    switch (here.kind) {
        case Unit: return codes_.description("UN", shown.unit);
        case Department: return codes_.description("UM", shown.department);
        case Person: return shown.name;
        default: return shown.item();
    }
}

Qt::ItemFlags BusinessTree::flags(const QModelIndex& index) const {
    return QAbstractItemModel::flags(index) | Qt::ItemIsUserCheckable;
}

bool BusinessTree::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::CheckStateRole) return false;
    const Node& changed = node(index);
    const bool isChecked = value.toInt() == Qt::Checked;
    int from = changed.from, to = changed.to;
    // Keeps the chosen ones of a person the newest. With a person's range 0 to 3, checking
    // business 1 marks 1 and 2, and unchecking it clears 0 and 1. For a group the whole range is
    // set.
    if (changed.kind == Business) {
        const Node& person = nodes_[size_t(changed.above)];
        (isChecked ? to : from) = isChecked ? person.to : person.from;
    }
    std::fill(checked_.begin() + from, checked_.begin() + to, isChecked);
    // Marks above, below and beside the index may have changed as well, so no single index is
    // named.
    emit dataChanged({}, {});
    return true;
}

void BusinessTree::checkAll(bool checked) {
    std::ranges::fill(checked_, checked);
    emit dataChanged({}, {});
}

QVector<business::OpenBusiness> BusinessTree::chosen() const {
    QVector<business::OpenBusiness> out;
    for (qsizetype i = 0; i < all_.size(); ++i)
        if (checked_[size_t(i)]) out << all_[i];
    return out;
}

}  // namespace paydesk
