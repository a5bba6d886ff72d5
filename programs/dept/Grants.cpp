/*
 * Keeps the lists of codes in SM_User_Privileges and the privilege marks in the users' trees in
 * step with the nodes. The constructor reads the lists that aren't empty; follow() and add()
 * rework them in memory and flag those that changed. Nothing is stored before write(), so it has
 * to be called last. It stores the lists first and then marks the new nodes in the trees.
 */
#include "dept/Grants.h"

#include <algorithm>
#include <optional>

#include "common/Names.h"
#include "dept/CodeChange.h"

namespace dept {

namespace {

// An empty list would allow everything.
QString listOf(const QStringList& codes) {
    // The codes 0101 and 0102 give ",0101,0102,", with a comma at both ends; no codes give a
    // single comma.
    return codes.isEmpty() ? QString(",") : "," + codes.join(',') + ",";
}

// Gives one list as it reads after the change. If 0101 moves to 0201, ",0101,0102," becomes
// ",0201,0102,". Codes in the change whose fate isn't Moved drop out, and so do those that
// isLost() finds.
QString followed(const QString& list, const CodeChange& change, const QString& newParent) {
    const QStringList codes = common::listEntries(list);
    QStringList out;
    bool heldSome = false;
    const bool holdsParent = codes.contains(newParent);
    // What leaves the unit that it belonged to was listed with it.
    const auto isLost = [&](const CodeChange::Place& place) {
        // Who holds 01 and 0101 but not 02 loses 0101 when it goes below 02. If the unit left
        // behind is itself part of the change, the node hasn't really left it and the right stays.
        return !change.find(place.left) && !holdsParent && codes.contains(place.left);
    };
    for (const QString& code : codes) {
        const CodeChange::Place* place = change.find(code);
        heldSome |= place != nullptr;
        if (!place)
            out << code;
        else if (place->fate == CodeChange::Moved && !isLost(*place))
            out << place->newCode;
    }
    if (!heldSome && holdsParent)
        for (const CodeChange::Place& place : change.places())
            if (place.fate == CodeChange::Moved) out << place.newCode;
    // The same codes give back the old text itself. follow() compares texts, and another spacing
    // would otherwise count as a change.
    return out == codes ? list : listOf(out);
}

}  // namespace

Grants::Grants(ado::Connection& cn) : cn_(cn) {
    const QStringList columns{"D_Priv", "D_Priv4"};
    for (const ado::Row row : cn.Execute("select UserName," + columns.join(',') + " from SM_User_Privileges"))
        for (const QString& column : columns)
            if (const QString list = row.text(column); !list.trimmed().isEmpty())
                grants_ << Grant{row.text(0).trimmed(), column, list};
}

void Grants::follow(const CodeChange& change, const QString& newParent) {
    QHash<QString, QString> known;  // many have the same rights
    for (Grant& grant : grants_) {
        if (!known.contains(grant.list)) known[grant.list] = followed(grant.list, change, newParent);
        // Has to come before the list is replaced, as it compares with the old text.
        grant.changed = known[grant.list] != grant.list;
        grant.list = known[grant.list];
    }
}

void Grants::add(const QVector<Node>& nodes, const QString& maker) {
    QStringList makers{maker};
    const bool hasOwn = std::any_of(grants_.begin(), grants_.end(), [&](const Grant& grant) {
        return grant.owner.compare(maker, Qt::CaseInsensitive) == 0;
    });
    // The groups count only for a maker without a list of his own who is not allowed everything
    // anyway.
    if (!hasOwn && !common::Rights::read(cn_, maker).units().isEverything())
        for (const ado::Row row :
             cn_.Execute("select UserGroup_Name from SM_UserGroup where UserName=?", {maker}))
            makers << row.text(0).trimmed();
    for (Grant& grant : grants_) {
        QStringList codes = common::listEntries(grant.list);
        QSet<QString> held{codes.begin(), codes.end()};
        const bool isMaker = makers.contains(grant.owner, Qt::CaseInsensitive);
        for (const Node& node : nodes) {
            // "held" grows within the loop: with 01 in the list, the new 0102 is added first, and
            // 010201 then finds its parent there. In the other order 010201 would be left out.
            if (held.contains(node.code) ||
                !(held.contains(node.parent) || (isMaker && node.parent == rootCode)))
                continue;
            held.insert(node.code);
            codes << node.code;
            grant.changed = true;
        }
        if (grant.changed) grant.list = listOf(codes);
    }
    for (const Node& node : nodes) fresh_ << node.code;
}

std::vector<std::pair<common::Granted, QStringList>> treesByUnits(ado::Connection& cn) {
    const QStringList trees = treeTables(cn);
    QStringList users;
    // The user's name is inside the name of the tree: without the first five characters and the
    // last one. The tree sr_department is the one of SA.
    for (const QString& tree : trees) users << (tree == "sr_department" ? "SA" : tree.mid(5).chopped(1));
    const std::vector<common::Granted> units = common::unitsOf(cn, users);
    std::vector<std::pair<common::Granted, QStringList>> out;
    for (qsizetype i = 0; i < trees.size(); ++i) {
        // The units are in the order of the trees, so the same index serves both. A tree joins the
        // first group with equal rights or opens a new one.
        auto found = std::ranges::find(out, units[size_t(i)], [](const auto& each) { return each.first; });
        if (found == out.end()) found = out.insert(found, {units[size_t(i)], {}});
        found->second << trees[i];
    }
    return out;
}

void Grants::write() {
    QMap<QString, std::vector<QVariantList>> changed;
    for (const Grant& grant : std::as_const(grants_))
        if (grant.changed) changed[grant.column].push_back({grant.list, grant.owner});
    // A column name can't be a parameter, so the rows are gathered by column and written with one
    // statement for each.
    for (const auto& [column, rows] : changed.asKeyValueRange())
        cn_.WriteRows("update SM_User_Privileges set " + column + "=? where UserName=?", rows);
    if (fresh_.isEmpty()) return;
    // The lists must be stored by now: the rights are asked for through the connection, not taken
    // from grants_.
    for (const auto& [allowed, trees] : treesByUnits(cn_)) {
        QStringList codes = fresh_;  // those that the user may use first
        // Puts the allowed codes in front, so one number separates the two groups in #Codes. With
        // three codes, two of them allowed, places 0 and 1 get the mark 1 and place 2 gets 0. An
        // empty group costs no statement, and rows that have their mark already are left alone.
        const auto others =
            std::ranges::stable_partition(codes, [&](const QString& code) { return allowed.has(code); });
        listCodes(cn_, codes);
        const int count = int(codes.size() - others.size());
        for (const auto& [privilege, which, any] :
             {std::tuple("1", "<", count > 0), std::tuple("0", ">=", !others.empty())})
            for (const QString& tree : any ? trees : QStringList())
                cn_.Execute("update " + tree + " set privilege='" + privilege +
                                "' where isnull(privilege,'')<>'" + privilege +
                                "' and code in(select code from #Codes where place" + which + "?)",
                            {count});
    }
}

}  // namespace dept
