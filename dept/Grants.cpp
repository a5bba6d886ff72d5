/*
 * Works out what a user may do from the stored rights, and keeps the lists of permitted nodes in
 * step when the organisation changes. Grants loads the nonempty lists into grants_; follow and add
 * change them in memory and collect in opened_ the codes that may have to be opened in the trees.
 * write stores the changed lists first and then sets the privilege in the trees, because for that
 * it reads the users' rights anew from the database.
 */
#include "dept/Grants.h"

#include <algorithm>
#include <optional>

#include "common/Names.h"
#include "common/Privileges.h"
#include "dept/CodeChange.h"

namespace dept {

UserRights::UserRights(ado::Connection& cn, const QString& user)
    : isAdministrator_(user.compare("SA", Qt::CaseInsensitive) == 0) {
    const ado::Recordset rows = common::storedPrivileges(cn, user);
    const auto listed = [&](const char* kind) {  // without a row nothing is allowed
        // A list with one empty string in it isn't empty, so the tests below don't take a missing
        // row for a right to everything.
        return rows.RecordCount() == 0 ? QStringList("")
                                       : common::quotedCodes(common::allowedList(rows, kind));
    };
    const QStringList nodes = listed("D_Priv");
    allNodes_ = isAdministrator_ || nodes.isEmpty();
    nodes_ = {nodes.begin(), nodes.end()};
    deletable_ = listed("T_Priv4");
    // Functions add up over the rows, and an empty result allows none, unlike the lists above.
    for (const ado::Row row : rows) functions_ += common::listEntries(row.text("OperPriv"));
}

bool UserRights::mayDelete(const QString& set) const {
    return isAdministrator_ || deletable_.isEmpty() || deletable_.contains(set, Qt::CaseInsensitive);
}

bool UserRights::allows(const QString& function) const {
    return isAdministrator_ || functions_.contains(function, Qt::CaseInsensitive);
}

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
    for (Grant& grant : grants_) {
        QStringList codes;
        bool heldSome = false;
        for (const QString& code : std::as_const(grant.codes)) {
            const CodeChange::Place* place = change.find(code);
            heldSome |= place != nullptr;
            if (!place || place->fate == CodeChange::Moved) codes << (place ? place->newCode : code);
        }
        // heldSome covers moved and merged nodes alike, so who had just a part of them keeps that
        // part and gains nothing. newParent is looked up among the codes from before the change.
        if (!heldSome && grant.codes.contains(newParent)) {
            codes += arrived;
            opened_ = arrived;
        }
        grant.changed |= codes != grant.codes;
        grant.codes = codes;
    }
}

void Grants::add(const QVector<Node>& nodes, const QString& maker) {
    QStringList makers{maker};
    // Owners whose lists are blank aren't in grants_. Groups count for a maker who has neither a
    // list of his own nor the right to everything.
    const bool hasOwn = std::any_of(grants_.begin(), grants_.end(), [&](const Grant& grant) {
        return grant.owner.compare(maker, Qt::CaseInsensitive) == 0;
    });
    if (!hasOwn && !UserRights(cn_, maker).mayUseAll())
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
            // Entered at once so that a later node finds its parent here: who holds 01 gets 0102
            // and then 010201 below it.
            held.insert(node.code);
            grant.codes << node.code;
            grant.changed = true;
        }
    }
    for (const Node& node : nodes) opened_ << node.code;
}

void Grants::write() {
    for (const Grant& grant : std::as_const(grants_))
        if (grant.changed)  // an empty list would allow everything
            cn_.Execute("update SM_User_Privileges set " + grant.column + "=? where UserName=?",
                        {grant.codes.isEmpty() ? "," : "," + grant.codes.join(',') + ",", grant.owner});
    if (opened_.isEmpty()) return;
    // Without a value at first, it differs even from an empty list, so listCodes runs for the
    // first tree. A following tree with the same codes uses #Codes again.
    std::optional<QStringList> written;
    for (const QString& tree : treeTables(cn_)) {
        // The name inside [dep_NAME] is the user. The organisation's own tree goes by SA, who may
        // use everything.
        const UserRights rights(cn_, tree == "sr_department" ? "SA" : tree.mid(5).chopped(1));
        QStringList codes;
        std::copy_if(opened_.begin(), opened_.end(), std::back_inserter(codes),
                     [&](const QString& code) { return rights.mayUse(code); });
        if (codes != written) listCodes(cn_, codes);
        written = codes;
        cn_.Execute("update " + tree + " set privilege='1' where code in(select code from #Codes)");
    }
}

}  // namespace dept
