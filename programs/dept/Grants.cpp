#include "dept/Grants.h"

#include <algorithm>
#include <optional>

#include "common/Names.h"
#include "dept/CodeChange.h"

namespace dept {

Grants::Grants(ado::Connection& cn) : cn_(cn) {
    for (const QString column : {"D_Priv", "D_Priv4"})
        for (const ado::Row row : cn.Execute("select UserName," + column +
                                             " from SM_User_Privileges where isnull(" + column + ",'')<>''"))
            grants_ << Grant{row.text(0).trimmed(), column, common::listEntries(row.text(1))};
}

void Grants::follow(const CodeChange& change, const QString& newParent) {
    QStringList arrived;
    for (const CodeChange::Place& place : change.places())
        if (place.fate == CodeChange::Moved) arrived << place.newCode;
    if (!newParent.isEmpty()) concerned_ = arrived;
    for (Grant& grant : grants_) {
        QStringList codes;
        bool heldSome = false;
        const bool holdsParent = grant.codes.contains(newParent);
        // A department that leaves its unit was listed with it.
        const auto isLost = [&](const CodeChange::Place& place) {
            return place.unit != place.newUnit && !change.find(place.unit) && !holdsParent &&
                   grant.codes.contains(place.unit);
        };
        for (const QString& code : std::as_const(grant.codes)) {
            const CodeChange::Place* place = change.find(code);
            heldSome |= place != nullptr;
            if (!place)
                codes << code;
            else if (place->fate == CodeChange::Moved && !isLost(*place))
                codes << place->newCode;
        }
        if (!heldSome && holdsParent) codes += arrived;
        grant.changed |= codes != grant.codes;
        grant.codes = codes;
    }
}

void Grants::add(const QVector<Node>& nodes, const QString& maker) {
    QStringList makers{maker};
    const bool hasOwn = std::any_of(grants_.begin(), grants_.end(), [&](const Grant& grant) {
        return grant.owner.compare(maker, Qt::CaseInsensitive) == 0;
    });
    if (!hasOwn && !common::Rights::read(cn_, maker).units().isEverything())
        for (const ado::Row row :
             cn_.Execute("select UserGroup_Name from SM_UserGroup where UserName=?", {maker}))
            makers << row.text(0).trimmed();
    for (Grant& grant : grants_) {
        QSet<QString> held{grant.codes.begin(), grant.codes.end()};
        const bool isMaker = makers.contains(grant.owner, Qt::CaseInsensitive);
        for (const Node& node : nodes) {
            if (held.contains(node.code) ||
                !(held.contains(node.parent) || (isMaker && node.parent == rootCode)))
                continue;
            held.insert(node.code);
            grant.codes << node.code;
            grant.changed = true;
        }
    }
    for (const Node& node : nodes) concerned_ << node.code;
}

// The trees, grouped by what their users may use: many have the same rights.
std::vector<std::pair<common::Granted, QStringList>> Grants::treesByUnits() const {
    const QStringList trees = treeTables(cn_);
    QStringList users;
    for (const QString& tree : trees) users << (tree == "sr_department" ? "SA" : tree.mid(5).chopped(1));
    const std::vector<common::Granted> units = common::unitsOf(cn_, users);
    std::vector<std::pair<common::Granted, QStringList>> out;
    for (qsizetype i = 0; i < trees.size(); ++i) {
        auto found = std::ranges::find(out, units[size_t(i)], [](const auto& each) { return each.first; });
        if (found == out.end()) found = out.insert(found, {units[size_t(i)], {}});
        found->second << trees[i];
    }
    return out;
}

void Grants::write() {
    QMap<QString, std::vector<QVariantList>> changed;
    for (const Grant& grant : std::as_const(grants_))
        if (grant.changed)  // an empty list would allow everything
            changed[grant.column].push_back(
                {grant.codes.isEmpty() ? "," : "," + grant.codes.join(',') + ",", grant.owner});
    for (const auto& [column, rows] : changed.asKeyValueRange())
        cn_.WriteRows("update SM_User_Privileges set " + column + "=? where UserName=?", rows);
    if (concerned_.isEmpty()) return;
    for (const auto& [allowed, trees] : treesByUnits()) {
        QStringList codes = concerned_;  // those that the user may use first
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
