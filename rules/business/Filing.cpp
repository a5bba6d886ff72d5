#include "business/Filing.h"

#include "common/PersonKeys.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"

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

void giveWay(ado::Connection& cn, const QString& set, const QString& history, const QString& condition) {
    const common::PersonKeys renewed(cn, "select distinct B0110+A0100 from " + history + " where " +
                                             common::isHistory() + " and " + condition);
    if (!renewed.isEmpty())
        cn.Execute("delete from " + set + " where isnull(Status2,'')='' and " + renewed.condition());
}

void follow(ado::Connection& cn, const QString& rows, const QString& set, const QString& condition,
            const QString& alike) {
    const common::WorkTable places(cn, "Places");
    cn.Execute("select B0110,A0100,lowest,(select max(a.ID) from " + set +
               " a where a.B0110=g.B0110 and a.A0100=g.A0100) latest into " + places +
               " from (select B0110,A0100,min(ID) lowest from " + rows + " where " + condition +
               " group by B0110,A0100) g");
    for (const QString& table : {alike, rows})
        if (!table.isEmpty())
            cn.Execute("update b set ID=b.ID+p.latest-p.lowest+100 from " + table + " b inner join " +
                       places + " p on p.B0110=b.B0110 and p.A0100=b.A0100 where p.latest>=p.lowest");
}

}  // namespace business
