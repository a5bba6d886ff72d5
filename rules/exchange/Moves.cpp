/*
 * Gives rows a new unit code when their person is no longer found under the old one, and lists the
 * other categories for a further search.
 */
#include "exchange/Moves.h"

#include "common/Categories.h"
#include "common/PersonKeys.h"

namespace exchange {

// Mostly everybody is where he was.
void followMoves(ado::Connection& cn, const QString& table, const QString& category) {
    const QString here = common::SetTable("A001", category).name();
    const common::PersonKeys gone(cn, "select distinct B0110+A0100 from " + table +
                                          " where B0110+A0100 not in (select B0110+A0100 from " + here + ")");
    if (gone.isEmpty()) return;
    const common::WorkTable places(cn, "Places");
    // A number that stands in several units gives no clear answer and is left alone: found only in
    // 02, the person gets 02; found in 02 and 03, the old code stays.
    cn.Execute("select A0100,max(B0110) B0110 into " + places + " from " + here +
               " where A0100 in (select A0100 from " + table + " where " + gone.condition() +
               ") group by A0100 having count(*)=1");
    cn.Execute("alter table " + places + " add primary key(A0100)");
    // Without the last condition, persons missing from Places would get null as their unit.
    cn.Execute("update " + table + " set B0110=(select p.B0110 from " + places + " p where p.A0100=" + table +
               ".A0100) where " + gone.condition() + " and A0100 in (select A0100 from " + places + ")");
}

QStringList otherCategories(ado::Connection& cn, const QString& category) {
    QStringList out = common::categoriesWith(cn, "A001");
    out.removeAll(category);
    return out;
}

}  // namespace exchange
