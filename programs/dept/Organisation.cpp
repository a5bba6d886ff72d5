/*
 * Changes the tree of units, departments and posts in the database and keeps the tables that hold
 * its codes in step. Each public change opens a transaction, reads a Structure, checks the
 * operation and the user's rights against it, and commits at its end, so a refusal on the way
 * leaves nothing committed. New nodes and new texts go through store(); changed codes, mergers and
 * deletions are collected in a CodeChange and go through carryOut(). Both repeat their work by
 * everywhere(), which switches the default database of the one shared connection, so the helpers
 * called in it work on whichever database is current.
 */
#include "dept/Organisation.h"

#include <QScopeGuard>
#include <algorithm>

#include "ado/Turn.h"
#include "common/Categories.h"
#include "common/Initials.h"
#include "common/Names.h"
#include "common/Refuse.h"
#include "common/Rights.h"
#include "common/Tables.h"
#include "common/WorkLock.h"
#include "dept/CodeChange.h"
#include "dept/Grants.h"
#include "persons/UnitPersons.h"

namespace dept {

using common::refuse;

namespace {

// A known node takes the texts of a received one. Answers what they replace.
QString takeTexts(const Node& known, Node& node) {
    // Both lists grow together, so the first old text belongs to the first new one.
    QStringList before, after;
    const auto take = [&](const QString& here, QString& there) {
        // An empty received text is filled from the known node, so the later update writes the old
        // text back instead of clearing it. It then equals the old one and isn't reported; nor is
        // a text that was empty here and is only added.
        if (there.trimmed().isEmpty()) there = here;
        if (here.isEmpty() || here == there) return;
        before << here;
        after << there;
    };
    for (QString Node::*text : {&Node::name, &Node::shortName, &Node::addCode}) take(known.*text, node.*text);
    // Received nodes may bring fewer than five aliases; node.aliases[i] below needs all five to
    // exist, while value(i) on the known side gives an empty text for a missing one.
    node.aliases.resize(5);
    for (int i = 0; i < 5; ++i) take(known.aliases.value(i), node.aliases[i]);
    // One line for each node: with a changed name and short name it reads "0102 oldName、oldShort →
    // newName、newShort". An empty answer means that nothing is replaced.
    return before.isEmpty() ? QString() : node.code + " " + before.join("、") + " → " + after.join("、");
}

// Accepts only the digits 0 to 9; QChar::isDigit would let digits of other scripts through too. An
// empty text is no number.
bool isNumber(const QString& text) {
    return !text.isEmpty() &&
           std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

}  // namespace

// The order of the tests matters. Move is settled first, since it needs nothing but a common
// parent; what follows holds for the operations that put the source, or what is below it,
// somewhere else.
QString refusal(const Structure& structure, DragOperation operation, const QString& source,
                const QString& target) {
    const Node &from = structure.node(source), &to = structure.node(target);
    if (operation == DragOperation::Move)
        return from.parent == to.parent ? QString()
                                        : "只能在同一上级机构内移动！要转到别的机构下面，请使用“并转”。";
    if (source == target) return "不能选择机构本身！";
    if (structure.isBelow(target, source)) return "不能选择机构自己的下级机构！";
    if (from.kind == Kind::Post) return "岗位不能进行此操作！";
    // The target may be on the source's level or higher, not deeper: a source of level 3 can go to
    // a target of level 3, 2 or 1. The test for downgrading below relies on this.
    if (to.kind == Kind::Post || from.level < to.level) return "不能选择下层的机构或岗位！";
    if (operation == DragOperation::Merge) {
        // The top can't take in anything by a merger, and a unit can't vanish into a department,
        // though a department may vanish into a unit.
        if (to.kind == Kind::Root || (from.kind == Kind::Unit && to.kind != Kind::Unit))
            return "单位只能并入单位，部门只能并入单位或部门！";
        // In a merger the children become children of the target, so each of them must be allowed
        // there, not only the source itself.
        for (const Node& child : structure.children(source))
            if (!mayStandUnder(child.kind, to.kind)) return "有岗位的部门只能并入部门！";
        return {};
    }
    if (!mayStandUnder(from.kind, to.kind)) return "单位只能放在单位下面，部门只能放在单位或部门下面！";
    if (from.parent == target) return "机构已经在此上级机构下面！";
    // The source would get the level to.level + 1, which must be a smaller number than its present
    // one. From level 4, a target of level 2 gives 3 and passes; one of level 3 gives 4 and is
    // refused.
    if (operation == DragOperation::Upgrade && to.level + 1 >= from.level)
        return "升格时请选择更高一级的上级机构！";
    // Deeper targets are already refused above, so what passes here is exactly a target of the
    // source's own level: from level 3 under another node of level 3 makes it level 4. A plain
    // transfer has neither of these two limits.
    if (operation == DragOperation::Downgrade && to.level + 1 <= from.level)
        return "降格时请选择同级的机构！";
    return {};
}

// The conditions are kept as a list beside the message, so that a caller can show them and, after
// leaveConditions(), try the operation again.
ConditionsStay::ConditionsStay(const QStringList& left)
    : std::runtime_error(("下列条件不能随编码改变：\n" + left.join('\n')).toStdString()), conditions(left) {}

// The list can be handed back to receive() as what the user agreed to, so it must stay as it is,
// order included.
NamesChange::NamesChange(const QStringList& changed)
    : std::runtime_error(("机构名称将改变：\n" + changed.join('\n')).toStdString()), names(changed) {}

// The connection is held by reference and must outlive this object. The list needs at least one
// database, because apply() asks for the first.
Organisation::Organisation(ado::Connection& cn, const QStringList& databases, const QString& user)
    : cn_(cn), databases_(databases), user_(user.trimmed().toUpper()) {
    // Else each change would come twice. What remains are copies of persons, made anew by each business.
    if (cn.sharesTables()) databases_.resize(1);
}

// Runs the step once for each database. The guard has copied the present default database before
// the loop and restores it even when a step throws; otherwise later reads would go to the wrong
// database.
void Organisation::everywhere(const std::function<void()>& step) const {
    const auto back = qScopeGuard([this, own = cn_.DefaultDatabase()] { cn_.setDefaultDatabase(own); });
    for (const QString& database : databases_) {
        cn_.setDefaultDatabase(database);
        step();
    }
}

// Answers the conditions that can't follow.
QStringList Organisation::prepare(CodeChange& change) const {
    // The parts of the work join up: 0 to 0.05 here, then 0.05 to 0.95 and 0.95 to 1 in apply().
    const ado::Turn::Part part(0, 0.05);
    change.prepare(cn_);
    QStringList left;
    // The conditions are looked at in each database before any code changes, so one list can name
    // those of all databases. The same condition may turn up in several of them, hence
    // removeDuplicates().
    everywhere([&] { left += change.changeConditions(cn_); });
    left.removeDuplicates();
    return left;
}

// The step changes what the change itself doesn't know of, and applies it. The parents lose or get children.
void Organisation::carryOut(CodeChange& change, const QStringList& parents, const QString& newParent,
                            const std::function<void()>& step) const {
    const QStringList left = prepare(change);
    // Thrown before the first step runs; the caller's transaction stays uncommitted.
    if (!left.isEmpty() && !leavesConditions_) throw ConditionsStay(left);
    // Within a database the order counts: the step comes first, then the grants, then the trees.
    // markParents() has to be last, because it looks for children in the trees as the change has
    // left them.
    everywhere([&] {
        step();
        Grants grants(cn_);
        grants.follow(change, newParent);
        grants.write();
        change.applyToTrees(cn_);
        if (!parents.isEmpty()) markParents(parents);
    });
}

// Nearly all of the work is in the first database.
void Organisation::apply(const CodeChange& change) const {
    // The step gets no argument from everywhere(), so the connection itself has to tell which
    // database it is in.
    const bool isFirst = cn_.DefaultDatabase().compare(databases_.first(), Qt::CaseInsensitive) == 0;
    const ado::Turn::Part part(isFirst ? 0.05 : 0.95, isFirst ? 0.95 : 1);
    change.apply(cn_);
}

// An open wage business keeps its persons under their present codes and would write them back.
void Organisation::refuseWhileBusinessRuns() const {
    // The patterns look for global temporary tables. [_] stands for a real underscore, as a bare
    // one would match any character.
    const QStringList holders = common::holdersOf(cn_, {"##GZ[_][0-9]%", "##GZLock[_]%"});
    if (!holders.isEmpty())
        refuse("有其他用户正在进行相关的业务工作，请稍候再执行此操作！\n打开业务窗口的用户：" +
               holders.join("、"));
}

// The top belongs to those who may use one of its units.
void Organisation::requireNodes(const Structure& structure, const QStringList& codes) const {
    const common::Granted allowed = common::Rights::read(cn_, user_).units();
    // With no units at all everybody may use the top, else nobody with limited rights could create
    // the first one. Otherwise a right to one of the top's direct children is enough.
    const QStringList tops = structure.childCodes(rootCode);
    const bool mayUseTop =
        allowed.isEverything() || tops.isEmpty() ||
        std::any_of(tops.begin(), tops.end(), [&](const QString& top) { return allowed.has(top); });
    // The first code without a right ends the operation, and an empty list passes.
    for (const QString& code : codes)
        if (code == rootCode ? !mayUseTop : !allowed.has(code))
            refuse("您没有“" + structure.node(code).name + "”的权限！");
}

// The organisation as it stands, when the operation is possible.
Structure Organisation::structureFor(DragOperation operation, const QString& source,
                                     const QString& target) const {
    // Moving among siblings changes their order but no code, so open businesses needn't stop it.
    if (operation != DragOperation::Move) refuseWhileBusinessRuns();
    Structure structure(cn_);
    // The rules are applied again to a structure read just now, inside the caller's transaction:
    // what the user saw when choosing may have changed since.
    const QString reason = refusal(structure, operation, source, target);
    if (!reason.isEmpty()) refuse(reason);
    requireNodes(structure, {source, target});
    return structure;
}

bool Organisation::CheckCodesNumeric() const {
    try {
        // The server does the test: one code that can't be converted makes the whole query fail.
        // The rows themselves aren't looked at. Only the conversion error means "no"; any other
        // goes on to the caller.
        cn_.Execute("select cast(code as numeric) from sr_department where left(pptr,2)<>'UP'");
        return true;
    } catch (const ado::Error& error) {
        if (error.number() == tsql::CannotConvert) return false;
        throw;
    }
}

QVector<std::pair<QString, QString>> Organisation::types(Kind kind) const {
    QVector<std::pair<QString, QString>> out;
    // There are just two groups, posts and the rest, so units and departments are offered the same
    // categories.
    for (const common::Category& each : common::unitCategories(cn_))
        if (each.isOfPosts == (kind == Kind::Post)) out.push_back({each.id, each.name});
    return out;
}

// Of a new node, or of one that had the code "self".
void Organisation::checkNode(const Structure& structure, const Node& node, const QString& self) const {
    if (node.name.trimmed().isEmpty()) refuse("机构名称不能为空！");
    // A node that keeps its code isn't tested further, so one whose code breaks today's rules can
    // still be renamed.
    if (node.code == self) return;
    // Nodes directly under the top don't have its code in front of theirs, so their whole code
    // must be digits. Under "01", "0103" passes with the segment "03", while "010A" and "0203" are
    // refused.
    const QString above = node.parent == rootCode ? QString() : node.parent;
    if (!node.code.startsWith(above) || !isNumber(Structure::segment(node)))
        refuse(above.isEmpty() ? "机构编码由数字组成！"
                               : "机构编码由上级机构的编码“" + above + "”和后面的数字组成！");
    // The code columns of #Nodes in store() hold 20 characters too.
    if (node.code.size() > 20) refuse("机构编码不能超过20位！");
    if (structure.has(node.code)) refuse("编码“" + node.code + "”已经存在！");
    // Siblings must have codes of one length: beside "0101", the code "01003" is refused with the
    // advice to use 2 digits. The node's own old code is passed over, so an only child may change
    // its length alone.
    for (const QString& sibling : structure.childCodes(node.parent))
        if (sibling != self && sibling.size() != node.code.size())
            refuse(QString("“%1”的编码“%2”长度不对：同级机构的编码%3是%4位数字。请改用%4位，或者先修改码长。")
                       .arg(node.name, node.code, above.isEmpty() ? QString() : "在“" + above + "”后面",
                            QString::number(sibling.size() - above.size())));
}

// Gives a new node its place behind its siblings.
void Organisation::place(Structure& structure, Node& node) const {
    const Node& above = structure.node(node.parent);
    if (!mayStandUnder(node.kind, above.kind))
        refuse("“" + node.name + "”不能建立在“" + above.name + "”下面！");
    checkNode(structure, node, {});
    requireUnknown(structure, node.code);
    // Level and order come from the structure, not from the draft. Adding the node at once lets
    // later nodes of the same batch find it as parent, and makes a second use of its code fail in
    // checkNode().
    node.level = above.level + 1;
    node.order = structure.nextOrder(node.parent);
    structure.add(node);
}

void Organisation::create(const QString& parent, const Node& draft) {
    ado::Transaction transaction(cn_);
    Structure structure(cn_);
    // The right is asked for the parent, since the node itself doesn't exist yet.
    requireNodes(structure, {parent});
    Node node = draft;
    node.parent = parent;
    place(structure, node);
    store({node});
    transaction.commit();
}

// Writes new nodes and the names of known ones into the trees, the main sets of their types and the working
// environments. Parents come first.
void Organisation::store(const QVector<Node>& nodes) const {
    // The order must be that of the values from node.name onwards in the rows below. The same list
    // builds the update and the insert.
    const QStringList names{"description", "shortname", "addcode", "dtype",  "spell",
                            "alias1",      "alias2",    "alias3",  "alias4", "alias5"};
    // A temporary table belongs to the connection, not to a database: it may still be there from
    // an earlier call, hence the test and the delete, and one filling serves all databases in the
    // loop below.
    cn_.Execute(
        "if object_id('tempdb..#Nodes') is null create table #Nodes(code varchar(20),codeid varchar(2),pptr "
        "varchar(20),codelevel int,flag varchar(10),unitflag char(1),description varchar(100),shortname "
        "varchar(70),addcode varchar(20),dtype char(4),spell varchar(50),alias1 varchar(70),alias2 "
        "varchar(70),alias3 varchar(70),alias4 varchar(70),alias5 varchar(70),primary key(code))");
    cn_.Execute("delete from #Nodes");
    std::vector<QVariantList> rows;
    for (const Node& node : nodes) {
        // Sixteen values in the order of the table's columns: eleven here and five aliases, which
        // are empty where the node has fewer. "UM" stands for every kind but units; unitflag is
        // made from the kind itself.
        QVariantList values{node.code,
                            node.kind == Kind::Unit ? "UN" : "UM",
                            node.parent,
                            node.level,
                            QString::number(node.order),
                            unitFlag(node.kind),
                            node.name,
                            node.shortName,
                            node.addCode,
                            node.type,
                            common::initials(node.name)};
        for (int i = 0; i < 5; ++i) values << node.aliases.value(i);
        rows.push_back(values);
    }
    cn_.WriteRows("insert into #Nodes values(?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)", rows);
    QStringList assignments;
    for (const QString& name : names) assignments << name + "=n." + name;
    const QString columns = "code,codeid,pptr,codelevel,flag,unitflag," + names.join(',');
    everywhere([&] {
        // Must be read before the inserts, after which no node would count as new. It is read in
        // each database anew, as a node may be missing in one and known in another.
        QSet<QString> fresh;
        for (const ado::Row row :
             cn_.Execute("select code from #Nodes where code not in(select code from sr_department)"))
            fresh << row.text(0);
        for (const QString& tree : treeTables(cn_)) {
            // Known nodes get only their texts and type; parent, level and order in the tree stay.
            cn_.Execute("update " + tree + " set " + assignments.join(',') + " from " + tree +
                        ",#Nodes n where " + tree + ".code=n.code");
            // New nodes start as childless with cptr '0'. The update after it sets '1' for the
            // parents of all nodes in the batch, including parents that have just come in
            // themselves.
            cn_.Execute("insert into " + tree + "(" + columns + ",cptr,privilege) select " + columns +
                        ",'0','0' from #Nodes where code not in(select code from " + tree + ")");
            cn_.Execute("update " + tree + " set cptr='1' where code in(select pptr from #Nodes)");
        }
        // Takes its nodes from sr_department, so the trees have to be written before. Rows it adds
        // bear the new name already; the update that follows is for those that were there.
        fillMainSets();
        for (const common::SetTable& main : mainSets())
            cn_.Execute("update " + main.name() + " set B0105=n.description from " + main.name() +
                        ",#Nodes n where " + main.name() + ".B0110=n.code");
        cn_.Execute(
            "update GZ_InitPD set DptName=n.description from GZ_InitPD,#Nodes n where GZ_InitPD.DptID=n.code");

        // Grants are extended only for nodes new to this database; a renamed node keeps what it
        // has.
        QVector<Node> added;
        std::copy_if(nodes.begin(), nodes.end(), std::back_inserter(added),
                     [&](const Node& node) { return fresh.contains(node.code); });
        Grants grants(cn_);
        grants.add(added, user_);
        grants.write();
    });
}

QVector<common::SetTable> Organisation::mainSets() const {
    QVector<common::SetTable> out;
    // One table for each category that has the set B001.
    for (const QString& category : common::categoriesWith(cn_, "B001"))
        out << common::SetTable("B001", category);
    return out;
}

// Every node has a row in the main set of its type.
void Organisation::fillMainSets() const {
    // Adds only missing rows, so it may be called repeatedly and leaves existing data alone.
    for (const common::SetTable& main : mainSets())
        cn_.Execute("insert into " + main.name() +
                        "(B0110,B0105,Status,ID) select code,description,'1000000000',100 from sr_department "
                        "where dtype=? and left(code,2)<>'UP' and code not in(select B0110 from " +
                        main.name() + ")",
                    {main.category()});
}

void Organisation::modify(const QString& code, const Node& draft) {
    ado::Transaction transaction(cn_);
    const Structure structure(cn_);
    requireNodes(structure, {code});
    // Starts from the stored node and takes over only code, texts and type. Kind, parent, level
    // and order in the draft are ignored, so a node can't be moved by this call.
    Node node = structure.node(code);
    const QString oldType = node.type;
    node.code = draft.code;
    node.name = draft.name;
    node.shortName = draft.shortName;
    node.addCode = draft.addCode;
    node.type = draft.type;
    node.aliases = draft.aliases;
    checkNode(structure, node, code);
    // The code has to change before store() runs, because store() finds nodes by code and would
    // insert one under the new code as a new node. No parents are given: none gains or loses a
    // child.
    if (node.code != code) {
        refuseWhileBusinessRuns();
        CodeChange change(structure);
        change.move(code, node.code, node.parent);
        carryOut(change, {}, {}, [&] { apply(change); });
    }
    // A node that came from another office may have had a type without a set.
    if (node.type != oldType)
        everywhere([&] {
            // The row moves to the main set of the new type, looked up by node.code because the
            // code has changed by now. It is copied before it is deleted, and before store(),
            // which would otherwise add a bare row there.
            if (!common::hasTable(cn_, "B001" + oldType)) return;
            const QString from = common::SetTable("B001", oldType).name();
            common::copyRows(cn_, from, common::SetTable("B001", node.type).name(), "B0110=?", {node.code});
            cn_.Execute("delete from " + from + " where B0110=?", {node.code});
        });
    store({node});
    transaction.commit();
}

bool Organisation::ownsSurroundings(const QString& code, const common::Granted& own) const {
    if (own.isEverything()) return true;
    const Structure structure(cn_);
    if (!structure.has(code)) return false;  // somebody else has deleted it
    // The subtree of the parent starts with the parent, which mid(1) drops: its own code doesn't
    // change. What is left is the node, its siblings and all below them, the same set that
    // changeCodeWidth() demands.
    return std::ranges::all_of(structure.subtree(structure.node(code).parent).mid(1),
                               [&](const QString& each) { return own.has(each); });
}

QString Organisation::changeCodeWidth(const QString& code, int width) {
    ado::Transaction transaction(cn_);
    refuseWhileBusinessRuns();
    const Structure structure(cn_);
    const QString parent = structure.node(code).parent;
    requireNodes(structure, structure.subtree(parent).mid(1));
    CodeChange change(structure);
    for (const Node& node : structure.children(parent)) {
        const QString number = Structure::segment(node);
        if (!isNumber(number)) refuse("机构设置中有非法数据,请修改了所有的非法编码后再进行此操作！");
        // Leading zeros are dropped, then added again up to the width: for width 3 "07" becomes
        // "007", for width 2 "0012" becomes "12". rightJustified() doesn't cut, so "0123" gives
        // "123", which is longer than 2 and refused.
        const QString segment = QString::number(number.toLongLong()).rightJustified(width, '0');
        if (segment.size() > width) refuse(QString("编码“%1”不能缩短到%2位！").arg(node.code).arg(width));
        // Codes that have the width already aren't entered in the change.
        if (segment != number) change.move(node.code, Structure::join(parent, segment), parent);
    }
    carryOut(change, {}, {}, [&] { apply(change); });
    transaction.commit();
    // Nothing is found when the node's code was left as it is; then the old code is still the
    // right answer.
    const CodeChange::Place* place = change.find(code);
    return place ? place->newCode : code;
}

Organisation::Persons Organisation::count(const QStringList& codes) const {
    const common::Granted own = common::Rights::read(cn_, user_).TYPE_PRIV;
    Persons out;
    // The persons come grouped by category: all of them count, but only those in the user's
    // categories are movable.
    for (const persons::Remaining& each : persons::personsIn(cn_, codes)) {
        out.all += each.count;
        if (own.has(each.category.id)) out.movable += each.count;
    }
    return out;
}

// Who may not delete from every set of units can't delete a unit that has data.
void Organisation::requireDeletion(const QStringList& codes) const {
    // A row in any main set counts as data; without one no right to delete is needed.
    bool hasData = false;
    listCodes(cn_, codes);
    for (const common::SetTable& main : mainSets())
        hasData |=
            cn_.Execute("select top 1 B0110 from " + main.name() + " where B0110 in(select code from #Codes)")
                .RecordCount() > 0;
    if (!hasData) return;
    const common::Rights rights = common::Rights::read(cn_, user_);
    // Sets of post categories don't matter here. For the others each set must be allowed, not only
    // those in which rows were found.
    for (const common::Category& category : common::unitCategories(cn_))
        for (const QString& set : common::allSets(cn_, category.id))
            if (!category.isOfPosts && !rights.T_Priv4.has(set))
                refuse("有的单位数据库表您没有删除权限，请与系统管理员联系");
}

void Organisation::requireEmpty(const QStringList& codes) const {
    const Persons here = count(codes);
    if (here.all == 0) return;
    // With 7 persons of whom 5 are movable, the message names 7 and adds that 2 are of categories
    // the user has no right to.
    const int others = here.all - here.movable;
    refuse(QString("“%1”下面还有人员，共%2人！").arg(structure().node(codes.first()).name).arg(here.all) +
           (others > 0 ? QString("\n您没有其中%1人的类别的权限，请系统管理员先把他们调出。").arg(others)
                       : QString()));
}

void Organisation::DeleteUnitData(const QStringList& codes) {
    ado::Transaction transaction(cn_);
    const Structure structure(cn_);
    requireNodes(structure, codes);
    CodeChange change(structure);
    QStringList all, parents;
    requireEmpty(codes);
    for (const QString& code : codes) {
        // Revoking a node enters its whole subtree in the change, so a selected node below it is
        // found here and isn't listed twice.
        if (change.find(code)) continue;  // below another one
        change.revoke(code);
        all += structure.subtree(code);
        parents << structure.node(code).parent;
    }
    requireDeletion(codes);
    // The step deletes rows instead of calling apply(), as no code gets a successor. The former
    // parents are marked anew, for they may have lost their last child.
    carryOut(change, parents, {}, [&] {
        removeNodes(all);
        cn_.Execute("update GZ_InitPD set DptID='',DptName='' where DptID in(select code from #Places)");
    });
    transaction.commit();
}

void Organisation::removeNodes(const QStringList& codes) const {
    listCodes(cn_, codes);
    for (const QString& tree : treeTables(cn_))
        cn_.Execute("delete from " + tree + " where code in(select code from #Codes)");
    // Besides the trees, rows go from tables that hold the code in B0110 and aren't about persons.
    // Tables with codes in other columns keep their rows.
    for (const CodeColumn& each : codeColumns(cn_))
        if (!each.ofPersons && each.column == "[B0110]")
            cn_.Execute("delete from " + each.table + " where B0110 in(select code from #Codes)");
}

void Organisation::markParents(const QStringList& codes) const {
    listCodes(cn_, codes);
    // The mark is worked out from the children actually present, so the same statement serves
    // parents that gained and parents that lost some.
    for (const QString& tree : treeTables(cn_))
        cn_.Execute("update " + tree + " set cptr=case when exists(select 1 from " + tree +
                    " c where c.pptr=" + tree +
                    ".code) then '1' else '0' end where code in(select code from #Codes)");
}

void Organisation::setOrder(const QStringList& codes) const {
    listCodes(cn_, codes);
    // Numbers the nodes by their place in the list; flag is a text column, so the number is cast.
    for (const QString& tree : treeTables(cn_))
        cn_.Execute("update " + tree + " set flag=cast(c.place+1 as varchar(10)) from " + tree +
                    ",#Codes c where " + tree + ".code=c.code");
}

void Organisation::ChangeUnitOrder(const QString& code, const QString& sibling) {
    ado::Transaction transaction(cn_);
    const Structure structure = structureFor(DragOperation::Move, code, sibling);
    QStringList order = structure.childCodes(structure.node(code).parent);
    // The source lands on the sibling's index and those between close up: in A B C D, A onto C
    // gives B C A D, and D onto B gives A D B C. Both indexes exist, because refusal() has
    // demanded a common parent. All siblings are then numbered anew.
    order.move(order.indexOf(code), order.indexOf(sibling));
    everywhere([&] { setOrder(order); });
    transaction.commit();
}

void Organisation::MergeUnit(const QString& code, const QString& into) {
    ado::Transaction transaction(cn_);
    const Structure structure = structureFor(DragOperation::Merge, code, into);
    // The node's own data are deleted in a merger, so the user needs the same rights as for a
    // deletion. Its persons go over, so requireEmpty() isn't asked.
    requireDeletion({code});
    const QVector<Node> children = structure.children(code);
    // The first child can speak for all, as checkNode() keeps siblings at one length. Without
    // children the width is 0 and no segments are asked for.
    const int width = children.isEmpty() ? 0 : int(Structure::segment(children.first()).size());
    const QStringList segments = structure.freeSegments(into, int(children.size()), width);
    if (segments.size() < children.size()) refuse("目标机构下的编码已经用完，请先修改码长！");
    CodeChange change(structure);
    // Read once from the structure, which doesn't grow here, so each child adds its index. With
    // "05" and "06" free under "03", the children "0201" and "0202" become "0305" and "0306",
    // behind the target's own children.
    const int next = structure.nextOrder(into);
    for (qsizetype i = 0; i < children.size(); ++i)
        change.move(children[i].code, Structure::join(into, segments[i]), into, next + int(i));
    change.merge(code, into);
    carryOut(change, {structure.node(code).parent, into}, into, [&] {
        // The node's own rows must go while they still bear its code; then apply() rewrites the
        // codes. Last, entries that have come to the target get its name in place of the old one.
        removeNodes({code});
        apply(change);
        cn_.Execute("update GZ_InitPD set DptName=? where DptID=?", {structure.node(into).name, into});
    });
    transaction.commit();
}

QString Organisation::TransferUnit(const QString& code, const QString& under) {
    ado::Transaction transaction(cn_);
    const Structure structure = structureFor(DragOperation::Transfer, code, under);
    const Node& node = structure.node(code);
    // One segment is needed, and the present length is passed along. With "04" free under "03",
    // the node "0102" becomes "0304".
    const QStringList segments = structure.freeSegments(under, 1, int(Structure::segment(node).size()));
    if (segments.isEmpty()) refuse("目标机构下的编码已经用完，请先修改码长！");
    const QString newCode = Structure::join(under, segments.first());
    CodeChange change(structure);
    change.move(code, newCode, under, structure.nextOrder(under));
    // Both parents are marked: the old one may have lost its last child, the new one may have got
    // its first.
    carryOut(change, {node.parent, under}, under, [&] { apply(change); });
    transaction.commit();
    return newCode;
}

QVector<Node> Organisation::receive(const QVector<Node>& nodes, const QStringList& agreed) {
    ado::Transaction transaction(cn_);
    Structure structure(cn_);
    // "before" stays as the database had it, while "structure" grows with each new node. The first
    // tells known nodes from new ones, the second lets a new node stand under another new one.
    const Structure before = structure;
    QStringList touched, names;  // nodes that the file changes or adds to
    QVector<Node> accepted;
    for (Node node : nodes) {
        if (!common::isId(node.type)) refuse("机构“" + node.name + "”没有类别！");
        if (before.has(node.code)) {
            const Node& known = before.node(node.code);
            // The same code under another parent or of another kind is a different node, and
            // overwriting it would mix up two.
            if (known.kind != node.kind || known.parent != node.parent)
                refuse("编码“" + node.code + "”已经用于“" + known.name + "”！");
            // Type, level and order stay as they are here; only texts are taken from outside.
            node.type = known.type;
            node.level = known.level;
            node.order = known.order;
            touched << node.code;
            if (const QString changed = takeTexts(known, node); !changed.isEmpty()) names << changed;
        } else {
            place(structure, node);
            // A parent that came with the same file needs no right of its own: the nearest node
            // that was already here has been entered for it.
            if (before.has(node.parent)) touched << node.parent;
        }
        accepted << node;
    }
    // The top is touched when a node comes directly under it, which takes a special right besides
    // the one to the nodes.
    if (touched.contains(rootCode) && !common::Rights::read(cn_, user_).OperPriv.has("FUNC_DEPT_NEW_UNIT"))
        refuse("您没有新建单位的权限！");
    requireNodes(before, touched);
    // Compared as whole lists. If the names here have changed since the user agreed, the lists
    // differ and the question comes again. With nothing to replace, the default empty list
    // matches.
    if (names != agreed) throw NamesChange(names);
    store(accepted);
    // Read after store() but before the commit, so the new nodes are included and a failure here
    // still undoes the whole.
    const QVector<Node> out = withoutSet();
    transaction.commit();
    return out;
}

// Nodes whose type has no set at all, and what lies below them.
QVector<Node> Organisation::withoutSet() const {
    QSet<QString> types, found;
    for (const ado::Row row : cn_.Execute("select distinct typeid from sr_builtcollect"))
        types << row.text(0).trimmed();
    QVector<Node> out;
    const Structure structure(cn_);
    for (const QString& code : structure.subtree(rootCode).mid(1)) {
        const Node& node = structure.node(code);
        // With no types listed at all, nothing is reported. Parents come before their children in
        // the subtree, so one node without a set draws in all below it: "01" is found, then "0101"
        // through it, then "010101" through that.
        if (types.isEmpty() || (types.contains(node.type) && !found.contains(node.parent))) continue;
        found << code;
        out << node;
    }
    return out;
}

}  // namespace dept
