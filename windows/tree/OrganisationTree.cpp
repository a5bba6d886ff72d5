/*
 * Serves Qt's views a tree of units, departments and posts, with persons below them who are read
 * from the database when needed. load() builds everything in a second tree and swaps it in at the
 * end. The structure comes first; persons are then read by unit and wait in a list of their group,
 * which the views don't count, until fetchMore() turns them into rows. Model indexes point
 * straight at the nodes and take the row stored in them, so each change of a list of children has
 * to renumber it. The map of groups holds bare pointers into the same nodes and must be kept in
 * step when nodes are destroyed.
 */
#include "tree/OrganisationTree.h"

#include <QGuiApplication>
#include <QPalette>
#include <QSet>
#include <algorithm>
#include <functional>

#include "ado/Turn.h"
#include "common/Tables.h"
#include "start/Background.h"
#include "start/Icons.h"
#include "start/dlgProgress.h"

namespace tree {

namespace {

using Nodes = std::vector<std::unique_ptr<TreeNode>>;

// Appends a node and hands its ownership to the list. The stored row has to equal the position in
// the list, because indexOf() makes indexes from it. For a waiting person it is the place among
// those who wait, and it is set again when he becomes a child.
void place(Nodes& nodes, std::unique_ptr<TreeNode> node, TreeNode* parent) {
    node->parent = parent;
    node->row = int(nodes.size());
    nodes.push_back(std::move(node));
}

// Needed after nodes were erased or moved within a list; otherwise indexOf() would give rows of
// other nodes.
void number(Nodes& nodes) {
    for (size_t i = 0; i < nodes.size(); ++i) nodes[i]->row = int(i);
}

TreeNode::Kind kindOf(const ado::Row& row) {
    if (row.text("codeid").trimmed().compare("UN", Qt::CaseInsensitive) == 0) return TreeNode::Unit;
    return row.text("unitflag").trimmed().isEmpty() ? TreeNode::Department : TreeNode::Post;
}

// Leaves out what the user may not see, but for the way to what he may.
void prune(TreeNode& node) {
    // Works from the bottom up, so a group whose children have all gone counts as empty itself. If
    // only 0102 is allowed, 01 stays as the way to it and 0101 goes. The nodes are destroyed here,
    // so the caller has to rebuild groups_.
    for (auto& child : node.children) prune(*child);
    std::erase_if(node.children,
                  [](const auto& child) { return !child->allowed && child->children.empty(); });
    number(node.children);
}

// Calls act for the node first and then for all below it, including persons who are still waiting
// and have no row yet. As the lists are being walked, act must not add or remove nodes.
void visit(TreeNode& node, const std::function<void(TreeNode&)>& act) {
    act(node);
    for (auto& child : node.children) visit(*child, act);
    for (auto& person : node.waiting) act(*person);
}

// The box of a group tells about what lies below it.
void summarise(TreeNode& group) {
    // A group without anybody below keeps its own state. Otherwise the first node sets the state
    // and a different one makes it partial, which then stays: checked, unchecked, checked gives
    // checked, partial, partial.
    Qt::CheckState state = group.check;
    bool isFirst = true;
    for (const Nodes* nodes : {&group.children, &group.waiting}) {
        for (const auto& node : *nodes) {
            if (!isFirst && node->check != state) state = Qt::PartiallyChecked;
            if (isFirst) state = node->check;
            isFirst = false;
        }
    }
    group.check = state;
}

// The children come first, since the box of a group is derived from theirs.
void summariseAll(TreeNode& node) {
    for (auto& child : node.children) summariseAll(*child);
    summarise(node);
}

}  // namespace

// The prefix keeps groups of different kinds apart. A person's code counts only within his unit,
// so the unit is a part of his key: person 0007 of unit 0102 gives "P0102.0007".
QString TreeNode::key() const {
    switch (kind) {
        case Unit: return "UN" + code;
        case Department: return "UM" + code;
        case Post: return "US" + code;
        case Person: return "P" + unit + "." + code;
        default: return "ROOT";
    }
}

OrganisationTree::OrganisationTree(QObject* parent)
    : QAbstractItemModel(parent), root_(std::make_unique<TreeNode>()) {}

QIcon iconOf(const TreeNode& node) {
    switch (node.kind) {
        case TreeNode::Unit: return start::icon("unit");
        case TreeNode::Department: return start::icon("department");
        case TreeNode::Post: return start::icon("post");
        case TreeNode::Person:
            return start::icon(node.sex == "1" ? "male" : node.sex == "2" ? "female" : "person");
        default: return start::icon("root");
    }
}

// It may hold everybody.
OrganisationTree::~OrganisationTree() {
    start::discard(std::shared_ptr<TreeNode>(std::move(root_)));
}

// The views show the former nodes until all is read.
void OrganisationTree::load(const TreeSettings& settings, const QStringList& open) {
    // If the reading ends with an exception, nothing has been swapped yet and this tree keeps its
    // former nodes and settings.
    OrganisationTree fresh;
    fresh.settings_ = settings;
    // The second tree has no parent, so the widget is taken from this one. QObject:: is needed
    // because this class's own parent(index) hides the function without arguments.
    start::finishWithProgress("正在读取组织机构...", qobject_cast<QWidget*>(QObject::parent()),
                              [&] { fresh.read(open); });
    beginResetModel();
    settings_ = fresh.settings_;
    // The former nodes and the former work table pass to the second tree. They are destroyed with
    // it when the function ends, after the views have been told to forget their indexes.
    root_.swap(fresh.root_);
    found_.swap(fresh.found_);
    groups_.swap(fresh.groups_);
    hasPost_ = fresh.hasPost_;
    hasDepartment_ = fresh.hasDepartment_;
    endResetModel();
}

void OrganisationTree::read(const QStringList& open) {
    root_->text = settings_.RootName;
    readStructure();
    // The boxes of units tell about all their persons, shown or not.
    if (settings_.ShowPeo || isMarked()) {
        const QString source = personSource();
        // A column is used only if its level is shown and the table has it. readPersons() and
        // placeOf() both go by these two flags, so that no column is read which wasn't selected.
        hasDepartment_ = settings_.ShowUM && common::hasColumn(*settings_.Cn, source, "E0122");
        hasPost_ = settings_.ShowStation && common::hasColumn(*settings_.Cn, source, "M9021");
        if (!settings_.PersonQuery.isEmpty()) {
            found_ = std::make_unique<common::WorkTable>(*settings_.Cn, "Persons");
            settings_.Cn->Execute("create table " + *found_ +
                                  "(B0110 varchar(20),A0100 varchar(30),primary key(B0110,A0100))");
            findPersons("1=1");
        }
        // The box of a group depends on all persons below it, so with boxes nobody can be left for
        // later.
        if (settings_.IsHaveCheck) readEverybody();
    }
    if (!settings_.ShowPeo) return;
    // Codes that are no longer in the tree are skipped, and so are groups that aren't units, which
    // readUnit() ignores.
    for (const QString& code : open)
        if (TreeNode* group = groups_.value(code)) readUnit(*group);
    if (!open.isEmpty()) return;
    // Follows the nodes as long as there is a single child, and reads the units on the way. With
    // root → 01 → 0101 and 0102 it reads 01 and stops there. Waiting persons don't count as
    // children, so they make no fork.
    for (TreeNode* node = root_.get(); node;  // a new tree opens to its first fork
         node = node->children.size() == 1 ? node->children.front().get() : nullptr)
        readUnit(*node);
}

void OrganisationTree::readStructure() {
    const common::Granted allowed = settings_.rights.units();
    const ado::Recordset rows =
        settings_.Cn->Execute("select code,codeid,description,pptr,unitflag,privilege from " +
                              common::bracketed(settings_.rights.DEP_TREE) +
                              " order by codelevel,codeid,cast(flag as integer),code");
    // The nodes are collected first and joined afterwards, since every possible parent must be in
    // groups_ before it is looked up.
    std::vector<std::pair<QString, std::unique_ptr<TreeNode>>> found;
    for (const ado::Row row : rows) {
        auto node = std::make_unique<TreeNode>();
        node->kind = kindOf(row);
        if (node->kind != TreeNode::Unit && !settings_.ShowUM) continue;
        if (node->kind == TreeNode::Post && !settings_.ShowStation) continue;
        node->code = row.text("code").trimmed();
        if (node->code.startsWith("UP")) continue;  // set apart
        node->text = row.text("description");
        node->allowed = row.text("privilege").trimmed() != "0" && allowed.has(node->code);
        node->check = settings_.IsChecked ? Qt::Checked : Qt::Unchecked;
        groups_.insert(node->code, node.get());
        found.emplace_back(row.text("pptr").trimmed(), std::move(node));
    }
    // A node whose parent isn't there is never attached. It is destroyed with this list, together
    // with whatever was placed below it.
    for (auto& [above, node] : found) {
        TreeNode* parent = above == "UN" ? root_.get() : groups_.value(above);
        if (!parent || parent == node.get()) continue;
        TreeNode& placed = *node;
        place(parent->children, std::move(node), parent);
        // Takes over the parent's unit, so the parent must have been placed before. This relies on
        // the query's order by codelevel. placeOf() later compares this unit with that of a
        // person.
        placed.unit = placed.kind == TreeNode::Unit ? placed.code : parent->unit;
        // Rights name units and departments.
        if (placed.kind == TreeNode::Post) placed.allowed |= parent->allowed;
    }
    // Only nodes whose code begins with Top stay allowed. With "0102" that holds for 010202, while
    // 01 loses its permission and remains only as the way down.
    if (!settings_.Top.isEmpty())
        visit(*root_, [this](TreeNode& node) { node.allowed &= node.code.startsWith(settings_.Top); });
    prune(*root_);
    // The pruning destroyed nodes to which groups_ still points, so the map is made anew from what
    // is left in the tree.
    groups_.clear();
    visit(*root_, [this](TreeNode& node) {
        if (node.kind != TreeNode::Root) groups_.insert(node.code, &node);
    });
}

QString OrganisationTree::personSource() const {
    return settings_.PersonTable.isEmpty() ? common::SetTable("A001", settings_.TypeID).name()
                                           : settings_.PersonTable;
}

// Each unit that opens asks for its own among them, and a query may take a second.
void OrganisationTree::findPersons(const QString& condition, const QVariantList& values) {
    // PersonQuery has to give a single column with unit and person code joined: unit 0102 and
    // person 0007 are looked for as "01020007". It is put into the statement as text, and the
    // values belong to the condition only.
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    settings_.Cn->Execute("insert into " + *found_ + " select distinct B0110,A0100 from " +
                              common::bracketed(personSource()) + " where " + condition +
                              " and B0110+A0100 in (" + settings_.PersonQuery + ")",
                          values);
}

// Whoever hands over a table has chosen himself.
QString OrganisationTree::chosenPersons() const {
    // Each part begins with " and ", so the caller's where clause must already hold a condition;
    // that is why 1=1 is passed for everybody. If a query was given, its stored result is asked
    // here and the query itself doesn't run again.
    QString out;
    if (!settings_.PersonCondition.trimmed().isEmpty()) out += " and (" + settings_.PersonCondition + ")";
    if (found_) {
        const QString source = common::bracketed(personSource());
        out += " and exists(select 1 from " + *found_ + " f where f.B0110=" + source +
               ".B0110 and f.A0100=" + source + ".A0100)";
    }
    if (!settings_.PersonTable.isEmpty()) return out;
    const QString seen = settings_.rights.clause({"A001", settings_.TypeID});
    return seen.isEmpty() ? out : out + " and " + seen;
}

// Under a unit stand only those who have no department here, and so on downwards.
TreeNode* OrganisationTree::placeOf(const ado::Row& person) const {
    const QString unit = person.text("B0110").trimmed();
    // Tries the post, then the department, then the unit. A group is passed over if it isn't in
    // the tree, isn't allowed or belongs to another unit than the person. If none fits, the result
    // is null and readPersons() leaves him out.
    for (const char* column : {"M9021", "E0122", "B0110"}) {
        if ((column[0] == 'M' && !hasPost_) || (column[0] == 'E' && !hasDepartment_)) continue;
        TreeNode* group = groups_.value(person.text(column).trimmed());
        if (group && group->unit == unit && group->allowed) return group;
    }
    return nullptr;
}

// Persons wait below their group until it opens.
void OrganisationTree::readPersons(const QString& condition, const QVariantList& values) {
    // Puts persons below their groups without telling the views, as nothing becomes a row here. It
    // doesn't check who is there already, so callers must not read the same person twice.
    const QString source = personSource();
    QString sql = "select B0110,A0100,A0101,A0107";
    if (hasDepartment_) sql += ",E0122";
    if (hasPost_) sql += ",M9021";
    if (isMarked()) sql += ",checked";
    sql += " from " + common::bracketed(source) + " where " + condition;
    sql += chosenPersons();
    // A table that was handed over may lack this column, and then the order is left to the
    // database.
    if (common::hasColumn(*settings_.Cn, source, "ID")) sql += " order by ID";
    for (const ado::Row row : settings_.Cn->Execute(sql, values)) {
        TreeNode* group = placeOf(row);
        if (!group) continue;
        auto person = std::make_unique<TreeNode>();
        person->kind = TreeNode::Person;
        person->unit = row.text("B0110").trimmed();
        // Kept as stored, while the unit is trimmed. findPerson() compares this code exactly.
        person->code = row.text("A0100");
        person->text = row.text("A0101");
        person->sex = row.text("A0107").trimmed();
        // A marked table brings the state of each person; otherwise all begin with the one from
        // the settings.
        const bool isChecked = isMarked() ? row.text("checked").trimmed() == "1" : settings_.IsChecked;
        person->check = isChecked ? Qt::Checked : Qt::Unchecked;
        place(group->waiting, std::move(person), group);
    }
}

// One query reads the persons of the unit together with those of its departments and posts. The
// flag is set last, so a query that fails is tried again the next time.
void OrganisationTree::readUnit(TreeNode& unit) {
    if (unit.kind != TreeNode::Unit || unit.personsRead) return;
    readPersons("B0110=?", {unit.code});
    unit.personsRead = true;
}

// An unread unit promises persons even if it will turn out to have none. A department or post has
// some to fetch only after its unit was read.
bool OrganisationTree::canFetchMore(const QModelIndex& parent) const {
    if (!settings_.ShowPeo || !parent.isValid()) return false;
    const TreeNode* node = this->node(parent);
    return (node->kind == TreeNode::Unit && !node->personsRead) || !node->waiting.empty();
}

void OrganisationTree::fetchMore(const QModelIndex& parent) {
    if (!parent.isValid()) return;
    TreeNode* node = mutableNode(parent);
    readUnit(*node);
    if (node->waiting.empty()) return;
    // The new rows go behind the existing ones, and Qt wants their range before they are inserted.
    // With 2 departments and 3 persons waiting, these are rows 2 to 4. place() then replaces the
    // rows they had while waiting.
    const int first = int(node->children.size());
    beginInsertRows(parent, first, first + int(node->waiting.size()) - 1);
    for (auto& person : node->waiting) place(node->children, std::move(person), node);
    node->waiting.clear();
    endInsertRows();
}

// Lets the views offer to open a unit before its persons have been read.
bool OrganisationTree::hasChildren(const QModelIndex& parent) const {
    return rowCount(parent) > 0 || canFetchMore(parent);
}

QModelIndex OrganisationTree::index(int row, int column, const QModelIndex& parent) const {
    // The root is itself a row, the only one below the invalid index, so rowCount() gives 1 there.
    if (!hasIndex(row, column, parent)) return {};
    return createIndex(row, column,
                       parent.isValid() ? node(parent)->children[size_t(row)].get() : root_.get());
}

QModelIndex OrganisationTree::indexOf(const TreeNode* node) const {
    return node ? createIndex(node->row, 0, const_cast<TreeNode*>(node)) : QModelIndex();
}

QModelIndex OrganisationTree::parent(const QModelIndex& index) const {
    return index.isValid() ? indexOf(node(index)->parent) : QModelIndex();
}

int OrganisationTree::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? int(node(parent)->children.size()) : 1;
}

QVariant OrganisationTree::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};  // Ctrl+C where nothing is current
    const TreeNode& node = *this->node(index);
    switch (role) {
        case Qt::DisplayRole: return node.text;
        case Qt::ToolTipRole: return node.kind == TreeNode::Root ? QVariant() : node.code;
        case Qt::DecorationRole: return iconOf(node);
        case Qt::ForegroundRole:
            return node.allowed ? QVariant()
                                : QGuiApplication::palette().brush(QPalette::Disabled, QPalette::Text);
        case Qt::CheckStateRole: return settings_.IsHaveCheck ? QVariant(node.check) : QVariant();
        default: return {};
    }
}

Qt::ItemFlags OrganisationTree::flags(const QModelIndex& index) const {
    if (!index.isValid()) return {};
    // A node that is kept only as the way to others stays enabled, so that it can be opened, but
    // it can't be selected.
    Qt::ItemFlags out = Qt::ItemIsEnabled;
    if (node(index)->allowed) out |= Qt::ItemIsSelectable;
    if (settings_.IsHaveCheck) out |= Qt::ItemIsUserCheckable;
    return out;
}

bool OrganisationTree::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::CheckStateRole || !index.isValid()) return false;
    // A user can only set or clear a box. The partial state comes from summarise() alone.
    setCheck(*mutableNode(index), value.toInt() == Qt::Checked ? Qt::Checked : Qt::Unchecked);
    emit checked(index);
    return true;
}

void OrganisationTree::setCheck(TreeNode& changed, Qt::CheckState state) {
    // Persons who are waiting get the state too and bring it along when they become rows. Only
    // children are reported to the views, since the others have no index yet.
    visit(changed, [&](TreeNode& node) {
        node.check = state;
        if (!node.children.empty())
            emit dataChanged(indexOf(node.children.front().get()), indexOf(node.children.back().get()));
    });
    emit dataChanged(indexOf(&changed), indexOf(&changed));
    // Goes upwards one group at a time, because each takes its state from those directly below it.
    for (TreeNode* above = changed.parent; above; above = above->parent) {
        summarise(*above);
        emit dataChanged(indexOf(above), indexOf(above));
    }
}

void OrganisationTree::readEverybody() {
    readPersons("1=1");
    // All units count as read now. Without this, opening one would read its persons a second time
    // and show them twice.
    for (TreeNode* group : std::as_const(groups_)) group->personsRead = true;
    summariseAll(*root_);
}

QModelIndex OrganisationTree::find(const QString& code) const {
    return code == "UN" ? indexOf(root_.get()) : indexOf(groups_.value(code.trimmed()));
}

// Reads the person's unit if that hasn't happened and looks for him among rows and waiting persons
// alike. An invalid index means that his unit or he himself isn't in this tree.
QModelIndex OrganisationTree::findPerson(const common::PersonKey& key) {
    TreeNode* unit = groups_.value(key.unit.trimmed());
    if (!unit || !settings_.ShowPeo) return {};
    readUnit(*unit);
    TreeNode* found = nullptr;
    visit(*unit, [&](TreeNode& node) {
        if (node.kind == TreeNode::Person && node.code == key.person && node.unit == unit->code)
            found = &node;
    });
    if (!found) return {};
    // He may still be waiting, so his group is fetched first. His index is made only afterwards,
    // because his row changes when he becomes a child.
    const QModelIndex group = indexOf(found->parent);
    while (canFetchMore(group)) fetchMore(group);
    return indexOf(found);
}

QStringList OrganisationTree::codesOf(TreeNode::Kind kind, const QString& name) const {
    QStringList out;
    for (const TreeNode* node : groups_)
        if (node->kind == kind && node->text == name) out << node->code;
    return out;
}

// Groups come first and persons fill what remains up to the limit. Each person found is brought
// into the tree, so the returned nodes have valid rows.
std::vector<const TreeNode*> OrganisationTree::search(const QString& text, int most) {
    std::vector<const TreeNode*> out;
    visit(*root_, [&](TreeNode& node) {
        const bool isGroup = node.kind != TreeNode::Root && node.kind != TreeNode::Person;
        if (isGroup && node.allowed && int(out.size()) < most &&
            (node.text.contains(text, Qt::CaseInsensitive) || node.code == text))
            out.push_back(&node);
    });
    if (!settings_.ShowPeo) return out;
    const size_t groups = out.size();
    // A letter may stand in many names. All are read only when most of the first ones aren't in this tree.
    const int first = 10 * most;
    // With most = 20 the first round asks for 200 persons. If fewer come, there are no more and
    // the second round is skipped; else it asks without a limit.
    for (const QString& limit : {"top " + QString::number(first) + " ", QString()}) {
        // Drops the persons of the first round, who would be found again in the second.
        out.resize(groups);
        const ado::Recordset persons = settings_.Cn->Execute(
            "select " + limit + "B0110,A0100 from " + common::bracketed(personSource()) +
                " where A0101 like ?" + chosenPersons() + " order by B0110,A0100",
            {"%" + common::escapedLike(text) + "%"});
        for (const ado::Row row : persons) {
            if (int(out.size()) >= most) return out;
            if (const QModelIndex person = findPerson({row.text(0), row.text(1)}); person.isValid())
                out.push_back(node(person));
        }
        if (persons.RecordCount() < first) break;
    }
    return out;
}

// Sees persons who have been read, whether they are rows yet or not. Those of a unit that was
// never read are missing, unless boxes have made the tree read everybody.
QVector<common::PersonKey> OrganisationTree::personsBelow(const TreeNode& node, bool checkedOnly) const {
    QVector<common::PersonKey> out;
    visit(*mutableNode(indexOf(&node)), [&](TreeNode& below) {
        if (below.kind == TreeNode::Person && (below.check == Qt::Checked || !checkedOnly))
            out << common::PersonKey{below.unit, below.code};
    });
    return out;
}

int OrganisationTree::checkedPersons() const {
    int count = 0;
    visit(*root_,
          [&](const TreeNode& node) { count += node.kind == TreeNode::Person && node.check == Qt::Checked; });
    return count;
}

// Gives the codes of the units only if they stand for everything below the node. One unit that
// isn't allowed makes the result empty, and so does starting from a department, a post or a
// person.
QStringList OrganisationTree::unitsBelow(const TreeNode& node) const {
    QStringList out;
    bool isWhole = node.kind == TreeNode::Root || node.kind == TreeNode::Unit;
    visit(*mutableNode(indexOf(&node)), [&](TreeNode& below) {
        if (below.kind != TreeNode::Unit) return;
        out << below.code;
        isWhole &= below.allowed;  // otherwise some of its departments may be
    });
    return isWhole ? out : QStringList();
}

// Takes the person out, reads him again and puts him back where he stood if his group is still the
// same. If he no longer fits or his unit isn't shown, he just disappears.
void OrganisationTree::updatePerson(const common::PersonKey& key) {
    const QModelIndex old = findPerson(key);
    const TreeNode* const group = old.isValid() ? node(old)->parent : nullptr;
    const int place = old.row();
    if (old.isValid()) remove(old);
    TreeNode* unit = groups_.value(key.unit.trimmed());
    if (!unit || !settings_.ShowPeo) return;
    const QString ofPerson = "B0110=? and A0100=?";
    const QVariantList values{key.unit, key.person};
    if (found_) {
        // His changed data may fit the query no longer, or only now, so his entry is deleted and
        // asked for again.
        settings_.Cn->Execute("delete from " + *found_ + " where " + ofPerson, values);
        findPersons(ofPerson, values);
    }
    // findPerson() above has already read the unit and the old node is removed, so this adds him
    // only once.
    readPersons(ofPerson, values);
    const QModelIndex now = findPerson(key);  // behind the others
    if (!now.isValid() || node(now)->parent != group || now.row() == place) return;
    std::vector<std::unique_ptr<TreeNode>>& persons = mutableNode(now)->parent->children;
    beginMoveRows(now.parent(), now.row(), now.row(), now.parent(), place);
    // He was appended last and is turned back to his former place. From A, B, C, D with B read
    // again comes A, C, D, B, and with place 1 this becomes A, B, C, D.
    std::rotate(persons.begin() + place, persons.end() - 1, persons.end());
    number(persons);
    endMoveRows();
}

void OrganisationTree::remove(const QModelIndex& index) {
    if (!index.isValid() || !node(index)->parent) return;
    TreeNode* parent = mutableNode(index)->parent;
    // The codes of the node and of all groups below it leave the map while the nodes still exist;
    // afterwards it would point at destroyed ones.
    visit(*mutableNode(index), [this](TreeNode& node) {
        if (node.kind != TreeNode::Person) groups_.remove(node.code);
    });
    beginRemoveRows(index.parent(), index.row(), index.row());
    parent->children.erase(parent->children.begin() + index.row());
    number(parent->children);
    endRemoveRows();
}

}  // namespace tree
