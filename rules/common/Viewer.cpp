#include "common/Viewer.h"

#include <algorithm>

#include "common/Records.h"

namespace common {

namespace {

// Persons keep their own code, whatever that of their unit is now.
bool seesAll(ado::Connection& cn, const SetTable& main, const QString& clause,
             const QVector<PersonKey>& whose) {
    std::vector<QVariantList> asked;
    for (const PersonKey& key : whose) {
        const QVariantList code{main.isOfUnits() ? Records::presentPlace(cn, key.unit) : key.person};
        if (std::ranges::find(asked, code) == asked.end()) asked.push_back(code);
    }
    const std::vector<ado::Recordset> found =
        cn.ExecuteEach("select case when " + clause + " then 1 else 0 end from " + main.name() + " where " +
                           (main.isOfUnits() ? "B0110" : "A0100") + "=?",
                       asked);
    // Who is gone is for the writer to tell.
    return std::ranges::all_of(found, [](const ado::Recordset& rows) {
        return rows.RecordCount() == 0 || rows.row().integer(0) == 1;
    });
}

}  // namespace

void Viewer::requireStill(const SetTable& table, const QVector<PersonKey>& whose,
                          Granted Rights::*kind) const {
    if (isAlone || changes.isEmpty()) return;
    Rights now = Rights::read(*Cn, UserName);
    for (PersonGrant& grant : now.D_Priv) grant.condition.clear();  // a newcomer meets none yet
    const QString clause = now.clause(table.main());
    if (!now.OperPriv.has(changes) || !now.TYPE_PRIV.has(TypeID) || !(now.*kind).has(table.set()) ||
        (!clause.isEmpty() && !seesAll(*Cn, table.main(), clause, whose)))
        throw PlaceGone("您的权限刚被更改，不能再这样做。");
}

}  // namespace common
