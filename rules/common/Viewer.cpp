#include "common/Viewer.h"

#include "common/Records.h"

namespace common {

namespace {

// Whoever isn't found has gone, or his unit has another code, to which rights have followed.
bool hasStranger(ado::Connection& cn, const SetTable& main, const QString& clause,
                 const QVector<PersonKey>& whose) {
    const QString strangers =
        "select top 1 B0110 from " + main.name() + " where case when " + clause + " then 1 else 0 end=0 and ";
    if (whose.size() > 1)
        return cn.value(strangers + main.key() + " in (" + PersonKeys(cn, whose).query() + ")").isValid();
    return cn.value(strangers + main.keyIs(), main.valuesOf(whose[0])).isValid();
}

}  // namespace

void Viewer::requireStill(const SetTable& table, const QVector<PersonKey>& whose,
                          Granted Rights::*kind) const {
    if (isAlone || changes.isEmpty()) return;
    Rights now = Rights::read(*Cn, UserName);
    for (PersonGrant& grant : now.D_Priv) grant.condition.clear();  // a newcomer meets none yet
    const QString clause = now.clause(table.main());
    if (!now.OperPriv.has(changes) || !now.TYPE_PRIV.has(TypeID) || !(now.*kind).has(table.set()) ||
        (!clause.isEmpty() && !whose.isEmpty() && hasStranger(*Cn, table.main(), clause, whose)))
        throw PlaceGone("您的权限刚被更改，不能再这样做。");
}

}  // namespace common
