/*
 * Moves computed rows into a set table and tidies what stands beside them, all in SQL and without
 * a transaction of its own, so several steps hold together only inside the caller's. fileRows
 * makes the new row current; settleBeside starts from that current row and therefore comes after
 * it. giveWay clears settled history, and follow shifts IDs so that rows can be appended.
 */
#include "business/Filing.h"

#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"

namespace business {

using common::SetTable;

void fileRows(ado::Connection& cn, const QString& rows, const QString& set, Filing filing,
              const QString& condition, const QVariantList& parameters) {
    // The former row goes before the copy comes: afterwards both would be current, and the new one
    // would be hit too. Persons without a row that meets the condition keep theirs.
    const QString former = " where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from " + rows +
                           " where " + condition + ")";
    cn.Execute(filing == Filing::Overwrite ? "delete from " + set + former
                                           : "update " + set + " set Status='0000000000'" + former,
               parameters);
    common::copyRows(cn, rows, set, condition, parameters);
}

void settleBeside(ado::Connection& cn, const SetTable& table, const common::PersonKeys& persons) {
    const QString rows = table.name(), main = table.main().name(),
                  own = " where left(n.Status,1)='1' and n.B0110+n.A0100 in (" + persons.query() + ") and ";
    if (table.set() == "A055" && common::hasColumn(cn, main, "C0125"))
        cn.Execute("update m set C0125=n.A5510 from " + main + " m inner join " + rows +
                   " n on n.B0110=m.B0110 and n.A0100=m.A0100" + own +
                   "n.A5510<>'' and n.A5510<>m.C0125 and m.C0125 in (select Kind from StaffKinds where "
                   "Probation<>'')");
    if (table.isMain() || table.set() == "A055" || table.set() == "A058") return;
    QStringList same;
    for (const QString& column : common::columnsOf(cn, rows))
        if (!QStringList{"B0110", "A0100", "ID", "STATUS", "STATUS2", "FILLED"}.contains(column.toUpper()))
            same << QString("(f.%1 is null or f.%1=n.%1)").arg(column);
    // With IDs 100, 200 and a current 300, only 200 is compared. Its nulls count as equal; a value
    // that the current row lacks or has otherwise keeps it.
    cn.Execute("delete f from " + rows + " f inner join " + rows +
               " n on n.B0110=f.B0110 and n.A0100=f.A0100" + own + "f.ID=(select max(b.ID) from " + rows +
               " b where b.B0110=n.B0110 and b.A0100=n.A0100 and b.ID<n.ID) and " + same.join(" and "));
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
    // Lowest 100 and latest 300 turn 100 and 200 into 400 and 500. Without rows in the set, latest
    // is null and nothing moves.
    for (const QString& table : {alike, rows})
        if (!table.isEmpty())
            cn.Execute("update b set ID=b.ID+p.latest-p.lowest+100 from " + table + " b inner join " +
                       places + " p on p.B0110=b.B0110 and p.A0100=b.A0100 where p.latest>=p.lowest");
}

}  // namespace business
