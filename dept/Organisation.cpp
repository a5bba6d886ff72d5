/*
 * Carries out changes to the organisation, from creating and editing nodes to merging, moving and
 * deleting them. A typical operation opens a transaction, reads the Structure, throws when a rule
 * forbids the change, alters the databases through everywhere and commits at the end. Where codes
 * change, they are planned in a CodeChange first, and the overload of everywhere that takes one
 * puts prepare before the steps and finish after them. Inside a step the order counts: a merged
 * node is removed before codes change, while rights, order and child marks follow afterwards,
 * because they look nodes up by their new codes.
 */
#include "dept/Organisation.h"

#include <QScopeGuard>
#include <algorithm>

#include "common/Initials.h"
#include "common/Names.h"
#include "common/Tables.h"
#include "dept/CodeChange.h"

namespace dept {

namespace {

[[noreturn]] void refuse(const QString& text) {
    throw ado::Error(tsql::Refused, text);
}

bool isNumber(const QString& text) {
    // Just the ASCII digits count, and an empty text is no number.
    return !text.isEmpty() &&
           std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

QString marks(qsizetype count) {
    return QStringList(count, "?").join(',');
}

// Statements take a limited number of values.
template <typename Step>
void inPortions(const QStringList& codes, Step step) {
    // 1200 codes come in portions of 500, 500 and 200. Without codes step isn't called, so no
    // statement gets an empty in().
    for (qsizetype from = 0; from < codes.size(); from += 500) {
        QVariantList portion;
        for (const QString& code : codes.mid(from, 500)) portion << code;
        step(portion);
    }
}

}  // namespace

QString refusal(const Structure& structure, DragOperation operation, const QString& source,
                const QString& target) {
    const Node &from = structure.node(source), &to = structure.node(target);
    // Move changes the order among siblings, so kinds and levels don't matter. A node dropped on
    // itself passes and leaves the order as it is.
    if (operation == DragOperation::Move)
        return from.parent == to.parent ? QString() : "只能在同一上级机构内移动！";
    if (source == target) return "不能选择机构本身！";
    // Otherwise the subtree would hang below one of its own nodes.
    if (structure.isBelow(target, source)) return "不能选择机构自己的下级机构！";
    if (from.kind == Kind::Post) return "岗位不能进行此操作！";
    // Bars targets deeper than the source; one at the same level is allowed.
    if (to.kind == Kind::Post || from.level < to.level) return "不能选择下层的机构或岗位！";
    if (operation == DragOperation::Merge) {
        if (to.kind == Kind::Root || (from.kind == Kind::Unit && to.kind != Kind::Unit))
            return "单位只能并入单位，部门只能并入单位或部门！";
        // The children go over to the target, so they must be allowed there too, not just the node
        // that vanishes.
        for (const Node& child : structure.children(source))
            if (!mayStandUnder(child.kind, to.kind)) return "有岗位的部门只能并入部门！";
        return {};
    }
    if (!mayStandUnder(from.kind, to.kind)) return "单位只能放在单位下面，部门只能放在单位或部门下面！";
    if (from.parent == target) return "机构已经在此上级机构下面！";
    // The node would get to.level + 1, which must be less than before: from level 3, a target at
    // level 1 gives 2 and passes, one at level 2 gives 3 and doesn't.
    if (operation == DragOperation::Upgrade && to.level + 1 >= from.level)
        return "升格时请选择更高一级的上级机构！";
    // Deeper targets were refused above, so this leaves those at the source's own level: a node of
    // level 2 goes under another of level 2 and gets level 3.
    if (operation == DragOperation::Downgrade && to.level + 1 <= from.level)
        return "降格时请选择同级的机构！";
    return {};
}

Organisation::Organisation(ado::Connection& cn, const QStringList& databases, const QString& user,
                           SetRight mayDelete)
    : cn_(cn), databases_(databases), user_(user.trimmed().toUpper()), mayDelete_(std::move(mayDelete)) {}

void Organisation::everywhere(const std::function<void()>& step) const {
    // Notes the current database before the loop and puts it back even when a step throws.
    const auto back = qScopeGuard([this, own = cn_.DefaultDatabase()] { cn_.setDefaultDatabase(own); });
    for (const QString& database : databases_) {
        cn_.setDefaultDatabase(database);
        step();
    }
}

void Organisation::everywhere(const CodeChange& change, const std::function<void()>& step) const {
    // prepare must look persons up before a step changes their codes. It runs once, in the
    // database that is current now.
    change.prepare(cn_);
    everywhere(step);
    change.finish(cn_);
}

// An open wage business keeps its persons under their present codes and would write them back.
void Organisation::refuseWhileBusinessRuns() const {
    // Tables with ## are visible to other connections and go when their session ends, so their
    // names show work under way elsewhere. [_] stands for a real underscore.
    if (cn_.Execute("select name from tempdb.dbo.sysobjects where name like '##GZ[_][0-9]%' or "
                    "name like '##GZLock[_]%'")
            .RecordCount() > 0)
        refuse("有其他用户正在进行相关的业务工作，请稍候再执行此操作！");
}

// The organisation as it stands, when the operation is possible.
Structure Organisation::structureFor(DragOperation operation, const QString& source,
                                     const QString& target) const {
    // A new order leaves codes alone, so running business doesn't hinder it. The rules are tested
    // on the structure read here, inside the caller's transaction.
    if (operation != DragOperation::Move) refuseWhileBusinessRuns();
    Structure structure(cn_);
    const QString reason = refusal(structure, operation, source, target);
    if (!reason.isEmpty()) refuse(reason);
    return structure;
}

bool Organisation::CheckCodesNumeric() const {
    try {
        // The server does the test: one code that can't be cast makes the whole statement fail.
        // Other errors are passed on, so a lost connection isn't reported as a bad code.
        cn_.Execute("select cast(code as numeric) from sr_department where left(pptr,2)<>'UP'");
        return true;
    } catch (const ado::Error& error) {
        if (error.number() == tsql::CannotConvert) return false;
        throw;
    }
}

// Offers types that have the set B001, as a node's main set is found by its type. A pair holds the
// id and its description.
QVector<std::pair<QString, QString>> Organisation::types(Kind kind) const {
    QVector<std::pair<QString, QString>> out;
    for (const ado::Row row :
         cn_.Execute("select typeid,description from sr_unittype where typeidtype=? and typeid in"
                     "(select typeid from sr_builtcollect where setid='B001') order by typeid",
                     {kind == Kind::Post ? "3" : "1"}))
        out.push_back({row.text(0).trimmed(), row.text(1)});
    return out;
}

// Of a new node, or of one that had the code "self".
void Organisation::checkNode(const Structure& structure, const Node& node, const QString& self) const {
    if (node.name.trimmed().isEmpty()) refuse("机构名称不能为空！");
    // A code that stays isn't tested, so a node with an irregular code can still be renamed.
    if (node.code == self) return;
    const QString segment = Structure::segment(node);
    // Under 01, 0103 passes with the segment 03, while 0203 and 01A are refused. Nodes directly
    // below the root have no front part to match.
    if (!node.code.startsWith(node.parent == rootCode ? QString() : node.parent) || !isNumber(segment))
        refuse("机构编码由上级机构的编码和后面的数字组成！");
    if (node.code.size() > 20) refuse("机构编码不能超过20位！");
    if (structure.has(node.code)) refuse("编码“" + node.code + "”已经存在！");
    // Beside 0101, a new 01003 is refused. The node's old self doesn't count, so an only child may
    // change its length.
    for (const Node& sibling : structure.children(node.parent))
        if (sibling.code != self && sibling.code.size() != node.code.size())
            refuse(QString("同级机构的编码长度必须相同，请输入%1位数字！")
                       .arg(Structure::segment(sibling).size()));
}

void Organisation::create(const QString& parent, const Node& draft) {
    ado::Transaction transaction(cn_);
    Structure structure(cn_);
    Node node = draft;
    // The parent given here wins over the one in the draft; level and order are worked out by add.
    node.parent = parent;
    add(structure, node);
    transaction.commit();
}

void Organisation::add(Structure& structure, Node node) const {
    const Node& above = structure.node(node.parent);
    if (!mayStandUnder(node.kind, above.kind))
        refuse("“" + node.name + "”不能建立在“" + above.name + "”下面！");
    checkNode(structure, node, {});
    const QVector<Node> siblings = structure.children(node.parent);
    // The new node goes behind the last sibling, so children has to return them sorted by order.
    node.level = above.level + 1;
    node.order = siblings.isEmpty() ? 1 : siblings.last().order + 1;
    everywhere([&] {
        // The insert comes first: markParents looks for the child's row, and rename updates it by
        // its code.
        insertNode(node);
        markParents({node.parent});
        rename(node);
    });
    // receive adds several nodes with one Structure, and the next may be a child of this one.
    structure.add(node);
}

void Organisation::insertNode(const Node& node) const {
    // The row starts without name, children and privilege; grant and then the steps in add fill
    // these in. Departments and posts share the codeid UM, while unitflag is derived from the
    // kind.
    for (const QString& tree : treeTables(cn_))
        cn_.Execute("insert into " + tree +
                        "(code,codeid,pptr,codelevel,dtype,flag,unitflag,cptr,privilege) "
                        "values(?,?,?,?,?,?,?,'0','0')",
                    {node.code, node.kind == Kind::Unit ? "UN" : "UM", node.parent, node.level, node.type,
                     QString::number(node.order), unitFlag(node.kind)});
    grant(node.code, node.parent);
}

// Whoever may use the parent may use what comes below it, and so may the user who puts it there.
void Organisation::grant(const QString& code, const QString& parent) const {
    for (const QString& tree : treeTables(cn_)) {
        const bool own =
            tree == "sr_department" || tree.compare("[dep_" + user_ + "]", Qt::CaseInsensitive) == 0;
        // In another user's tree the node opens if its parent is open there, so parents have to be
        // granted before their children.
        if (own || cn_.value("select privilege from " + tree + " where code=?", {parent}).toInt() == 1)
            cn_.Execute("update " + tree + " set privilege='1' where code=?", {code});
    }
    // The code goes behind the last comma: ",01," becomes ",01,0103,". Commas on both sides keep
    // 01 from being found in 0101. Blank lists are skipped, since they allow everything and one
    // appended code would narrow them to it.
    for (const QString column : {"D_Priv", "D_Priv4"})
        cn_.Execute("update SM_User_Privileges set " + column + "=" + column + "+? where isnull(" + column +
                        ",'')<>'' and (UserName=? or " + column + " like ?) and " + column + " not like ?",
                    {code + ",", user_, "%," + parent + ",%", "%," + code + ",%"});
}

void Organisation::grant(const CodeChange& moved) const {
    // Uses new codes, so apply must have run. places gives parents first, as the lookup of the
    // parent's privilege needs. A merged node has no row left to open.
    for (const CodeChange::Place& place : moved.places())
        if (!place.merged) grant(place.newCode, place.parent);
}

// Names stand in the trees, in the main set of the node's type and in the working environments.
void Organisation::rename(const Node& node) const {
    // The order must follow the columns in the statement below. aliases.value gives an empty text
    // where fewer than five are set.
    QVariantList values{node.name, node.shortName, node.addCode, node.type, common::initials(node.name)};
    for (int i = 0; i < 5; ++i) values << node.aliases.value(i);
    for (const QString& tree : treeTables(cn_))
        cn_.Execute("update " + tree +
                        " set "
                        "description=?,shortname=?,addcode=?,dtype=?,spell=?,alias1=?,alias2=?,alias3=?,"
                        "alias4=?,alias5=? where code=?",
                    values + QVariantList{node.code});
    cn_.Execute("update GZ_InitPD set DptName=? where DptID=?", {node.name, node.code});
    const QString main = common::SetTable("B001", node.type).name();
    // Without a set for this type, the work ends with the trees and GZ_InitPD.
    if (!common::hasTable(cn_, main)) return;
    // Makes the record when there is none, so a new node gets its row in the main set through this
    // method too.
    cn_.Execute("if not exists(select B0110 from " + main + " where B0110=?) insert into " + main +
                    "(B0110,Status,ID) values(?,'1000000000',100)",
                {node.code, node.code});
    cn_.Execute("update " + main + " set B0105=? where B0110=?", {node.name, node.code});
}

void Organisation::modify(const QString& code, const Node& draft) {
    ado::Transaction transaction(cn_);
    const Structure structure(cn_);
    // Parent, kind, level and order are kept from the stored node; the draft supplies the rest.
    Node node = structure.node(code);
    const QString oldType = node.type;
    node.code = draft.code;
    node.name = draft.name;
    node.shortName = draft.shortName;
    node.addCode = draft.addCode;
    node.type = draft.type;
    node.aliases = draft.aliases;
    checkNode(structure, node, code);
    // The change keeps a reference to structure, which must outlive it. When the code stays, the
    // change is empty and the steps run without recoding.
    CodeChange change(structure);
    if (node.code != code) {
        refuseWhileBusinessRuns();
        change.move(code, node.code, node.parent);
    }
    everywhere(change, [&] {
        // Recoding comes first, as the set's rows are then looked up by the new code. rename comes
        // last: run earlier, it would put a row of its own into the new type's table before the
        // old one is copied.
        if (node.code != code) change.apply(cn_);
        // A node that came from another office may have had a type without a set.
        if (node.type != oldType && common::hasTable(cn_, "B001" + oldType)) {
            const QString from = common::SetTable("B001", oldType).name();
            common::copyRows(cn_, from, common::SetTable("B001", node.type).name(), "B0110=?", {node.code});
            cn_.Execute("delete from " + from + " where B0110=?", {node.code});
        }
        rename(node);
    });
    transaction.commit();
}

void Organisation::changeCodeWidth(const QString& code, int width) {
    ado::Transaction transaction(cn_);
    refuseWhileBusinessRuns();
    const Structure structure(cn_);
    const QString parent = structure.node(code).parent;
    CodeChange change(structure);
    // The siblings are changed together, because their codes must have equal lengths.
    for (const Node& node : structure.children(parent)) {
        const QString number = Structure::segment(node);
        if (!isNumber(number)) refuse("机构设置中有非法数据,请修改了所有的非法编码后再进行此操作！");
        // Leading zeros are dropped and refilled up to the width: 007 becomes 07 at width 2, while
        // 123 stays longer than that and is refused.
        const QString segment = QString::number(number.toLongLong()).rightJustified(width, '0');
        if (segment.size() > width) refuse(QString("编码“%1”不能缩短到%2位！").arg(node.code).arg(width));
        if (segment != number) change.move(node.code, Structure::join(parent, segment), parent);
    }
    everywhere(change, [&] { change.apply(cn_); });
    transaction.commit();
}

bool Organisation::UnitInUse(const QString& code) const {
    // Asks for the whole subtree, in the connection's current database alone.
    const QStringList codes = Structure(cn_).subtree(code);
    for (const CodeColumn& each : codeColumns(cn_)) {
        if (!each.ofPersons || !each.table.startsWith("[A001", Qt::CaseInsensitive)) continue;
        bool found = false;
        inPortions(codes, [&](const QVariantList& portion) {
            // Once something is found, the left side spares the remaining portions their query.
            found = found || cn_.Execute("select top 1 B0110 from " + each.table + " where " + each.column +
                                             " in(" + marks(portion.size()) + ")",
                                         portion)
                                     .RecordCount() > 0;
        });
        if (found) return true;
    }
    return false;
}

bool Organisation::hasUnitData(const QString& code) const {
    const QVector<CodeColumn> columns = codeColumns(cn_);
    // Looks for the node's own record; nodes below it aren't asked about.
    return std::any_of(columns.begin(), columns.end(), [&](const CodeColumn& each) {
        return each.table.startsWith("[B001", Qt::CaseInsensitive) && each.column == "[B0110]" &&
               cn_.Execute("select B0110 from " + each.table + " where B0110=?", {code}).RecordCount() > 0;
    });
}

void Organisation::refuseWithoutRight(const QString& code) const {
    // Without a record the right isn't asked for. Otherwise it must cover the sets listed below,
    // not just those with rows of this node.
    if (!hasUnitData(code)) return;
    for (const ado::Row row :
         cn_.Execute("select distinct setid from sr_builtcollect where left(setid,1)='B' and typeid in"
                     "(select typeid from sr_unittype where typeidtype not in('2','3','4'))"))
        if (!mayDelete_(row.text(0).trimmed())) refuse("有的单位数据库表您没有删除权限，请与系统管理员联系");
}

void Organisation::DeleteUnitData(const QString& code) {
    ado::Transaction transaction(cn_);
    const Structure structure(cn_);
    const Node& node = structure.node(code);
    // A person anywhere in the subtree stops the deletion, before a row has been touched.
    if (UnitInUse(code)) refuse("您选择的机构下面还有人员！");
    refuseWithoutRight(code);
    const QStringList codes = structure.subtree(code);
    everywhere([&] {
        removeNodes(codes);
        // Runs once the rows are gone, so that the parent loses its mark with its last child.
        markParents({node.parent});
        for (const char* column : {"D_Priv", "D_Priv4"})
            for (const ado::Row row :
                 cn_.Execute("select UserName," + QString(column) + " from SM_User_Privileges")) {
                const QString list = withoutCodes(row.text(1), codes);
                if (list != row.text(1))
                    cn_.Execute("update SM_User_Privileges set " + QString(column) + "=? where UserName=?",
                                {list, row.text(0)});
            }
        // removeNodes passes GZ_InitPD by, since its column is DptID; the rows stay and lose code
        // and name.
        inPortions(codes, [&](const QVariantList& portion) {
            cn_.Execute(
                "update GZ_InitPD set DptID='',DptName='' where DptID in(" + marks(portion.size()) + ")",
                portion);
        });
    });
    transaction.commit();
}

void Organisation::removeNodes(const QStringList& codes) const {
    QVector<std::pair<QString, QString>> places;
    for (const QString& tree : treeTables(cn_)) places << std::pair{tree, "code"};
    // Person tables are left out: removing a node must not delete persons.
    for (const CodeColumn& each : codeColumns(cn_))
        if (!each.ofPersons && each.column == "[B0110]") places << std::pair{each.table, each.column};
    for (const auto& [table, column] : places)
        inPortions(codes, [&](const QVariantList& portion) {
            cn_.Execute("delete from " + table + " where " + column + " in(" + marks(portion.size()) + ")",
                        portion);
        });
}

// cptr is worked out per tree from the rows as they stand, so call it after inserting, removing or
// recoding children, with the present codes of the parents.
void Organisation::markParents(const QStringList& codes) const {
    for (const QString& tree : treeTables(cn_))
        for (const QString& code : codes)
            cn_.Execute(
                "update " + tree + " set cptr=? where code=?",
                {cn_.Execute("select top 1 code from " + tree + " where pptr=?", {code}).RecordCount() > 0
                     ? "1"
                     : "0",
                 code});
}

// With first 4, two codes get 4 and 5 in the order given; flag takes them as text.
void Organisation::setOrder(const QStringList& codes, int first) const {
    for (const QString& tree : treeTables(cn_))
        for (qsizetype i = 0; i < codes.size(); ++i)
            cn_.Execute("update " + tree + " set flag=? where code=?",
                        {QString::number(first + i), codes[i]});
}

void Organisation::ChangeUnitOrder(const QString& code, const QString& sibling) {
    ado::Transaction transaction(cn_);
    const Structure structure = structureFor(DragOperation::Move, code, sibling);
    QStringList order;
    for (const Node& node : structure.children(structure.node(code).parent)) order << node.code;
    // The node takes the sibling's place and the rest close up: in A, B, C, D, dropping A on C
    // gives B, C, A, D, and dropping D on B gives A, D, B, C.
    order.move(order.indexOf(code), order.indexOf(sibling));
    everywhere([&] { setOrder(order, 1); });
    transaction.commit();
}

void Organisation::MergeUnit(const QString& code, const QString& into) {
    ado::Transaction transaction(cn_);
    const Structure structure = structureFor(DragOperation::Merge, code, into);
    refuseWithoutRight(code);
    const QVector<Node> children = structure.children(code), present = structure.children(into);
    // The children's new segments are asked for in their present width, taken from the first
    // child.
    const int width = children.isEmpty() ? 0 : int(Structure::segment(children.first()).size());
    const QStringList segments = structure.freeSegments(into, int(children.size()), width);
    // The loop below takes one segment per child, so there must be enough of them.
    if (segments.size() < children.size()) refuse("目标机构下的编码已经用完，请先修改码长！");
    CodeChange change(structure);
    QStringList moved;
    for (qsizetype i = 0; i < children.size(); ++i) {
        moved << Structure::join(into, segments[i]);
        change.move(children[i].code, moved.last(), into);
    }
    // The children have places of their own, so this covers just the node itself.
    change.merge(code, into);
    everywhere(change, [&] {
        // The old node must go first; apply would otherwise give its row the code of the target,
        // which already has one.
        removeNodes({code});
        change.apply(cn_);
        grant(change);
        // The arrivals are numbered behind the target's present children and keep their order
        // among themselves.
        setOrder(moved, present.isEmpty() ? 1 : present.last().order + 1);
        markParents({structure.node(code).parent, into});
        // apply has given the node's rows in GZ_InitPD the target's code, but they still bear the
        // old name.
        cn_.Execute("update GZ_InitPD set DptName=? where DptID=?", {structure.node(into).name, into});
    });
    transaction.commit();
}

QString Organisation::TransferUnit(const QString& code, const QString& under) {
    ado::Transaction transaction(cn_);
    // Tests the plain Transfer rules; the limits on levels apply where refusal is asked with
    // Upgrade or Downgrade.
    const Structure structure = structureFor(DragOperation::Transfer, code, under);
    const Node& node = structure.node(code);
    const QVector<Node> present = structure.children(under);
    const QStringList segments = structure.freeSegments(under, 1, int(Structure::segment(node).size()));
    if (segments.isEmpty()) refuse("目标机构下的编码已经用完，请先修改码长！");
    const QString newCode = Structure::join(under, segments.first());
    CodeChange change(structure);
    change.move(code, newCode, under);
    everywhere(change, [&] {
        change.apply(cn_);
        grant(change);
        setOrder({newCode}, present.isEmpty() ? 1 : present.last().order + 1);
        // Neither parent lies in the moved subtree, so both still have the codes read before the
        // change.
        markParents({node.parent, under});
    });
    transaction.commit();
    return newCode;
}

void Organisation::receive(const QVector<Node>& nodes) {
    ado::Transaction transaction(cn_);
    Structure structure(cn_);
    // Parents must precede their children, as add looks the parent up. A refusal on the way keeps
    // the whole batch from reaching commit.
    for (const Node& node : nodes) {
        if (!common::isId(node.type)) refuse("机构“" + node.name + "”没有类别！");
        if (!structure.has(node.code)) {
            add(structure, node);
            continue;
        }
        const Node& known = structure.node(node.code);
        // A known code may bring new names, but not another kind or parent.
        if (known.kind != node.kind || known.parent != node.parent)
            refuse("编码“" + node.code + "”已经用于“" + known.name + "”！");
        Node renamed = node;
        // The type stays the one stored here, so no rows have to change from one set to another.
        renamed.type = known.type;
        everywhere([&] { rename(renamed); });
    }
    transaction.commit();
}

QStringList Organisation::SyncUnitBaseSet() {
    const QString withSet = "(select typeid from sr_builtcollect where setid='B001')",
                  own = "left(code,2)<>'UP'";
    ado::Transaction transaction(cn_);
    everywhere([&] {
        for (const ado::Row row : cn_.Execute("select typeid from sr_builtcollect where setid='B001'")) {
            const QString main = common::SetTable("B001", row.text(0)).name();
            // Adds a record for nodes that have none in the set of their type; existing records
            // aren't touched.
            cn_.Execute("insert into " + main +
                            "(B0110,B0105,Status,ID) select code,description,'1000000000',100 from "
                            "sr_department where dtype=? and " +
                            own + " and code not in(select B0110 from " + main + ")",
                        {row.text(0)});
        }
    });
    transaction.commit();
    QStringList out;
    // Collects the topmost nodes whose type has no set: sorted by code, 02 comes before 0201,
    // which is skipped for starting with 02, and 03 is listed again. If no type has the set, the
    // list stays empty.
    if (cn_.Execute("select typeid from sr_builtcollect where setid='B001'").RecordCount() > 0)
        for (const ado::Row row : cn_.Execute("select code from sr_department where " + own +
                                              " and dtype not in" + withSet + " order by code"))
            if (out.isEmpty() || !row.text(0).startsWith(out.last())) out << row.text(0);
    return out;
}

}  // namespace dept
