/*
 * Offers the user's tree to Qt's views and reads it from the database one level at a time. A Level
 * holds the rows below one node and owns the levels further down; an index points to the Level in
 * which its node stands, and the root's index has a null pointer. load() comes first, then
 * fetch(), refresh() or find() bring in levels, and the overridden methods answer from the rows
 * already held. Levels are put in and taken out between Qt's begin and end calls, since the
 * indexes of the views depend on them.
 */
#include "dept/OrganModel.h"

#include <QColor>
#include <QIcon>

#include "common/Names.h"
#include "start/Icons.h"

namespace dept {

namespace {

const QIcon& iconOf(Kind kind) {
    // Made at the first call and not at program start, when there is no application object for
    // pixmaps yet. The order has to match the values of Kind, which serve as the index.
    static const QIcon icons[] = {start::icon("root"), start::icon("unit"), start::icon("department"),
                                  start::icon("post")};
    return icons[int(kind)];
}

// Compares row by row in the order read, so a mere change of order counts as a difference. The
// column's position in the first set is used for both, so they must come from the same select.
bool sameRows(const ado::Recordset& a, const ado::Recordset& b) {
    if (a.RecordCount() != b.RecordCount()) return false;
    for (const QString column : {"code", "description", "codeid", "unitflag", "cptr", "privilege"}) {
        const int at = a.columnIndex(column);
        for (int i = 0; i < a.RecordCount(); ++i)
            if (a.at(i).text(at) != b.at(i).text(at)) return false;
    }
    return true;
}

}  // namespace

void OrganModel::load(ado::Connection& cn, const common::Rights& rights) {
    beginResetModel();
    // Only the address is kept: the connection has to outlive the model or the next load().
    cn_ = &cn;
    tree_ = rights.DEP_TREE;
    units_ = rights.units();
    top_.reset();
    endResetModel();
}

ado::Recordset OrganModel::read(const QString& parent) const {
    // The name of a table can't be a parameter, so it is put into the text in brackets; the
    // parent's code goes as a parameter.
    return cn_->Execute(QString("select ") + shownColumns + " from " + common::bracketed(tree_) +
                            " where pptr=? order by cast(flag as integer),codeid,code,codelevel",
                        {parent});
}

// The root has no level of its own: its index has no pointer.
static bool isRoot(const QModelIndex& index) {
    return index.isValid() && !index.internalPointer();
}

// The index must be valid, since for an invalid one there is no Level to look into.
OrganModel::Level* OrganModel::levelOf(const QModelIndex& parent) const {
    if (isRoot(parent)) return top_.get();
    const auto& below = levelWith(parent)->below;
    const auto found = below.find(parent.row());
    return found == below.end() ? nullptr : found->second.get();
}

OrganModel::Level* OrganModel::levelWith(const QModelIndex& index) {
    return static_cast<Level*>(index.internalPointer());
}

Node OrganModel::node(const QModelIndex& index) const {
    return isRoot(index) ? rootNode() : shownNode(levelWith(index)->rows.at(index.row()));
}

bool OrganModel::mayUse(const QModelIndex& index) const {
    if (!index.isValid()) return false;
    // With rights to everything the privilege mark isn't looked at. Otherwise a node needs both: a
    // mark other than 0 and a code among the user's units.
    if (isRoot(index) || units_.isEverything()) return true;
    const ado::Row row = levelWith(index)->rows.at(index.row());
    return row.text("privilege").trimmed() != "0" && units_.has(row.text("code"));
}

QString OrganModel::code(const QModelIndex& index) const {
    if (!index.isValid()) return {};
    return isRoot(index) ? QString(rootCode) : levelWith(index)->rows.at(index.row()).text("code").trimmed();
}

// Climbs by calling itself with the parent's code until it meets the root, then reads the levels
// on the way back. For 010101 below 0101 below 01, the children of the root, of 01 and of 0101 are
// read in turn, unless they are there already. A code or an ancestor that the tree lacks gives an
// invalid index.
QModelIndex OrganModel::find(const QString& code) {
    QModelIndex at = index(0, 0);
    if (code == rootCode) return at;
    const QVariant parent =
        cn_->value("select pptr from " + common::bracketed(tree_) + " where code=?", {code});
    if (!parent.isValid()) return {};
    at = find(parent.toString().trimmed());
    if (!at.isValid()) return {};
    fetch(at);
    for (int row = 0; row < rowCount(at); ++row)
        if (this->code(index(row, 0, at)) == code) return index(row, 0, at);
    return {};
}

bool OrganModel::refresh(const QModelIndex& index, const common::Rights& rights) {
    units_ = rights.units();
    Level* level = levelOf(index);
    // Equal rows keep their Level and all that was read below it, so nothing collapses in the
    // view.
    if (level && sameRows(level->rows, read(code(index)))) return false;
    if (level) {
        const int count = rowCount(index);
        // Qt wants a last row that isn't before the first, so an empty level is exchanged without
        // the signals.
        if (count > 0) beginRemoveRows(index, 0, count - 1);
        if (isRoot(index))
            top_.reset();
        else
            levelWith(index)->below.erase(index.row());
        if (count > 0) endRemoveRows();
    }
    // Reads only because the old Level is gone; fetch() returns at once for a level that exists.
    fetch(index);
    // The first reading of a level is not a change and gives false.
    return level != nullptr;
}

QModelIndex OrganModel::index(int row, int column, const QModelIndex& parent) const {
    if (!hasIndex(row, column, parent)) return {};
    // hasIndex() goes by rowCount(), so a level below a valid parent has been read here and its
    // pointer isn't null. Null is left for the root.
    return createIndex(row, column, parent.isValid() ? levelOf(parent) : nullptr);
}

QModelIndex OrganModel::parent(const QModelIndex& index) const {
    if (!index.isValid() || isRoot(index)) return {};
    const Level* level = levelWith(index);
    // A Level remembers the row of its node and the Level where that node stands, which is all
    // that an index consists of. At the top "above" is null, and the result is the root's index.
    return createIndex(level->row, 0, level->above);
}

int OrganModel::rowCount(const QModelIndex& parent) const {
    if (!parent.isValid()) return cn_ ? 1 : 0;
    const Level* level = parent.column() == 0 ? levelOf(parent) : nullptr;
    return level ? level->rows.RecordCount() : 0;
}

int OrganModel::columnCount(const QModelIndex&) const {
    return 2;
}

bool OrganModel::hasChildren(const QModelIndex& parent) const {
    // A level that was read tells by its rows. Before that the node's cptr decides, so the view
    // can offer to open it without a query; the root is taken to have children.
    if (!parent.isValid() || levelOf(parent)) return rowCount(parent) > 0;
    return parent.column() == 0 &&
           (isRoot(parent) || levelWith(parent)->rows.at(parent.row()).text("cptr").trimmed() == "1");
}

void OrganModel::fetch(const QModelIndex& parent) {
    if (levelOf(parent)) return;
    auto fresh = std::make_unique<Level>();
    fresh->rows = read(code(parent));
    fresh->above = isRoot(parent) ? nullptr : levelWith(parent);
    fresh->row = parent.row();
    // Counted before the Level is moved into its place. An empty one is stored as well, so that it
    // isn't read again at the next call.
    const int count = fresh->rows.RecordCount();
    if (count > 0) beginInsertRows(parent, 0, count - 1);
    (isRoot(parent) ? top_ : levelWith(parent)->below[parent.row()]) = std::move(fresh);
    if (count > 0) endInsertRows();
}

QVariant OrganModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};
    switch (role) {
        case Qt::DisplayRole: {
            if (isRoot(index)) return index.column() == 0 ? rootNode().name : QString();
            return levelWith(index)->rows.at(index.row()).text(index.column() == 0 ? "description" : "code");
        }
        case Qt::DecorationRole: return index.column() == 0 ? iconOf(node(index).kind) : QVariant();
        // An empty QVariant leaves the colour to the view.
        case Qt::ForegroundRole: return mayUse(index) ? QVariant() : QColor(Qt::gray);
        default: return {};
    }
}

QVariant OrganModel::headerData(int section, Qt::Orientation, int role) const {
    return role == Qt::DisplayRole ? QVariant(section == 0 ? "机构名称" : "机构编码") : QVariant();
}

Qt::ItemFlags OrganModel::flags(const QModelIndex& index) const {
    const Qt::ItemFlags plain = QAbstractItemModel::flags(index);
    // OrganView::startDrag() relies on this flag: the root and grey nodes can't be dragged.
    return index.isValid() && !isRoot(index) && mayUse(index) ? plain | Qt::ItemIsDragEnabled : plain;
}

}  // namespace dept
