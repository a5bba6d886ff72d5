#include "business/Filing.h"

#include "common/Tables.h"

namespace business {

void fileRows(ado::Connection& cn, const QString& rows, const QString& set, Filing filing,
              const QString& condition, const QVariantList& parameters) {
    const QString former = " where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from " + rows +
                           " where " + condition + ")";
    cn.Execute(filing == Filing::Overwrite ? "delete from " + set + former
                                           : "update " + set + " set Status='0000000000'" + former,
               parameters);
    common::copyRows(cn, rows, set, condition, parameters);
}

void follow(ado::Connection& cn, const QString& rows, const QString& set, const QString& condition,
            const QString& alike) {
    for (const QString& table : {alike, rows})
        if (!table.isEmpty())
            cn.Execute(QString("update b set ID=b.ID+n.higher from %1 b,"
                               "(select g.B0110,g.A0100,max(a.ID)-g.lowest+100 higher from"
                               " (select B0110,A0100,min(ID) lowest from %2 where %3 group by B0110,A0100) g"
                               " inner join %4 a on a.B0110=g.B0110 and a.A0100=g.A0100"
                               " group by g.B0110,g.A0100,g.lowest having max(a.ID)>=g.lowest) n"
                               " where b.B0110=n.B0110 and b.A0100=n.A0100")
                           .arg(table, rows, condition, set));
}

}  // namespace business
