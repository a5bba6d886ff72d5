/*
 * Reads the whole department table into memory once and answers questions about the tree from
 * there. Nodes are keyed by code, and a second map lists the child codes of a parent in the order
 * of the query. Below the root's own children a code is the parent's code plus a segment;
 * splitting, joining and proposing codes all rely on that. What others change after construction
 * is not seen.
 */
#include "dept/Structure.h"

#include <algorithm>

namespace dept {

namespace {

// codeid decides first. Only for rows that are no unit does an empty unitflag mean a department
// and a filled one a post.
Kind kindOf(const ado::Row& row) {
    if (row.text("codeid").trimmed().compare("UN", Qt::CaseInsensitive) == 0) return Kind::Unit;
    return row.text("unitflag").trimmed().isEmpty() ? Kind::Department : Kind::Post;
}

QString padded(qint64 number, int width) {
    return QString::number(number).rightJustified(width, '0');
}

}  // namespace

Node shownNode(const ado::Row& row) {
    Node node;
    node.code = row.text("code").trimmed();
    node.parent = row.text("pptr").trimmed();
    node.name = row.text("description");
    node.type = row.text("dtype").trimmed();
    node.kind = kindOf(row);
    node.hasChildren = row.text("cptr").trimmed() == "1";
    node.allowed = row.text("privilege").trimmed() != "0";
    return node;
}

Node nodeOf(const ado::Row& row) {
    Node node = shownNode(row);
    node.shortName = row.text("shortname");
    node.addCode = row.text("addcode");
    for (int i = 1; i <= 5; ++i) node.aliases << row.text("alias" + QString::number(i));
    node.level = int(row.integer("codelevel"));
    node.order = row.text("flag").toInt();
    return node;
}

Node rootNode() {
    Node root;
    root.code = rootCode;
    root.name = "机构设置";
    root.kind = Kind::Root;
    return root;
}

QString unitFlag(Kind kind) {
    return kind == Kind::Unit ? "1" : kind == Kind::Post ? "3" : "";
}

bool mayStandUnder(Kind child, Kind parent) {
    switch (child) {
        case Kind::Unit: return parent == Kind::Root || parent == Kind::Unit;
        case Kind::Department: return parent == Kind::Unit || parent == Kind::Department;
        case Kind::Post: return parent == Kind::Department;
        default: return false;
    }
}

Structure::Structure(ado::Connection& cn) {
    nodes_.insert(rootCode, rootNode());
    for (const ado::Row row : cn.Execute("select * from sr_department where left(code,2)<>'UP' "
                                         "order by cast(flag as integer),codeid,code,codelevel")) {
        const Node node = nodeOf(row);
        // Apart from children of the root, a code has to extend its parent's: 0101 under 01
        // passes, 01 under 01 does not.
        const bool wellFormed = node.parent == rootCode ||
                                (node.code.startsWith(node.parent) && node.code.size() > node.parent.size());
        if (wellFormed) add(node);  // else a ring of parents would never end
    }
    // When the connection is alone, no former codes are read and isOfAnother answers false
    // throughout.
    isAlone_ = cn.isAlone();
    if (isAlone_) return;
    for (const ado::Row row :
         cn.Execute("select Code,Holder from GZ_FormerCode where Since>?", {ado::serverTime().addDays(-1)}))
        former_.insert(row.text(0), row.text(1));
}

bool Structure::isOfAnother(const QString& code, const QString& self) const {
    // A code without a record falls back to self and counts as free. A recorded one is free only
    // for the node that now bears the code self.
    return code != self && !isAlone_ && (has(code) || former_.value(code, self) != self);
}

void Structure::add(const Node& node) {
    // Appending makes the order of calls the order of siblings, which nextOrder relies on when it
    // takes the last.
    children_[node.parent] << node.code;
    nodes_.insert(node.code, node);
}

const Node& Structure::node(const QString& code) const {
    const auto found = nodes_.constFind(code);
    if (found == nodes_.constEnd())
        throw std::runtime_error(("没有编码为“" + code + "”的机构，可能已被其他用户修改。").toStdString());
    return *found;
}

QVector<Node> Structure::children(const QString& code) const {
    QVector<Node> out;
    for (const QString& child : children_.value(code)) out << nodes_[child];
    return out;
}

QStringList Structure::subtree(const QString& code) const {
    QStringList out{code};
    // The list is its own queue: children are appended while the index walks on. An index survives
    // that growth, an iterator might not.
    for (qsizetype i = 0; i < out.size(); ++i) out += children_.value(out[i]);
    return out;
}

bool Structure::isBelow(const QString& code, const QString& above) const {
    // A node counts as below itself, and an unknown code is below nothing.
    for (QString at = code; nodes_.contains(at); at = nodes_[at].parent)
        if (at == above) return true;
    return false;
}

QString Structure::unitOf(const QString& code) const {
    QString at = code;
    // A parent that was not loaded ends the walk too, so the result may be a code that has()
    // denies.
    while (nodes_.contains(at) && (nodes_[at].kind == Kind::Department || nodes_[at].kind == Kind::Post))
        at = nodes_[at].parent;
    return at;
}

QString Structure::fullName(const QString& code) const {
    const QString unit = unitOf(code), name = node(code).name;
    return unit == code || !has(unit) ? name : node(unit).name + " " + name;
}

int Structure::nextOrder(const QString& parent) const {
    const QStringList codes = children_.value(parent);
    return codes.isEmpty() ? 1 : nodes_[codes.last()].order + 1;
}

QString Structure::segment(const Node& node) {
    return node.parent == rootCode ? node.code : node.code.mid(node.parent.size());
}

QString Structure::join(const QString& parent, const QString& segment) {
    return parent == rootCode ? segment : parent + segment;
}

QStringList Structure::freeSegments(const QString& parent, int count, int width) const {
    // With segments 01, 02 and 05 the greatest is 5: first 07, 09 and so on up to 99 are offered,
    // then the gaps 03, 04, 06. Without children it stays -1, so the offers start at 1. A segment
    // that is no number counts as 0.
    qint64 greatest = -1;
    for (const QString& code : children_.value(parent)) {
        const QString segment = Structure::segment(nodes_[code]);
        greatest = std::max(greatest, segment.toLongLong());
        width = int(segment.size());
    }
    const auto fits = [&](qint64 number) { return QString::number(number).size() <= width; };
    QStringList out;
    const auto offer = [&](qint64 number) {
        const QString segment = padded(number, width), code = join(parent, segment);
        if (!out.contains(segment) && !has(code) && !isOfAnother(code)) out << segment;
    };
    for (qint64 number = greatest + 2; out.size() < count && fits(number); number += 2) offer(number);
    for (qint64 number = 1; out.size() < count && fits(number); ++number) offer(number);
    return out;
}

}  // namespace dept
