#include "exchange/Moves.h"

#include "common/Categories.h"

namespace exchange {

void followMoves(ado::Connection& cn, const QString& table, const QString& category) {
    const QString here = common::SetTable("A001", category).name();
    cn.Execute("update t set B0110=m.B0110 from " + table +
               " t inner join (select A0100,max(B0110) B0110 from " + here +
               " group by A0100 having count(*)=1) m on m.A0100=t.A0100 where t.B0110+t.A0100 not in (select "
               "B0110+A0100 from " +
               here + ")");
}

QStringList otherCategories(ado::Connection& cn, const QString& category) {
    QStringList out = common::categoriesWith(cn, "A001");
    out.removeAll(category);
    return out;
}

}  // namespace exchange
