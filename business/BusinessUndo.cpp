/*
 * Lists the open businesses in the orders buffer and takes chosen ones out of a category's
 * buffers. A business is named by person key plus mark, the form in which OpenBusiness::key gives
 * it, remove stores it and removeBusinesses compares it. remove wraps its work in one transaction,
 * while removeBusinesses starts none and leaves the key table for its caller to drop.
 */
#include "business/BusinessUndo.h"

#include "business/BusinessSettings.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"

namespace business {

QString OpenBusiness::item() const {
    const auto parts = common::BusinessMark::of(mark);
    // A mark that can't be parsed gives an empty name.
    return parts ? parts->itemName : QString();
}

QVector<OpenBusiness> BusinessUndo::all() const {
    const common::SetTable orders("A055", category_);
    const QString main = orders.main().name(), buffer = orders.buffer();
    QVector<OpenBusiness> out;
    // Persons whose current order carries the transfer mark are left out with all their
    // businesses.
    for (const ado::Row row : cn_.Execute(
             "select a.B0110,a.E0122,a.A0100,a.A0101,b.Status2 from " + main + " a inner join " + buffer +
             " b on a.B0110=b.B0110 and a.A0100=b.A0100 where a.B0110+a.A0100 in (select B0110+A0100 from " +
             main + " where " + QueryString_ + ") and a.B0110+a.A0100 in (select B0110+A0100 from " + buffer +
             " where isnull(M5504,'1')<>'2')"
             " and a.B0110+a.A0100 not in (select B0110+A0100 from " +
             buffer +
             " where Status like '1%' and Status2 like '%调动（转岗）管理%') order by "
             "a.B0110,a.E0122,a.ID,a.A0100,b.ID")) {
        const OpenBusiness found{
            row.text(0), row.text(1).trimmed(), {row.text(0), row.text(2)}, row.text(3), row.text(4)};
        // Rows arrive sorted by person and ID, so comparing with the last entry merges neighbours:
        // marks A, A, B give A, B, while A, B, A stay three.
        if (out.isEmpty() || out.last().key() != found.key()) out << found;
    }
    return out;
}

void BusinessUndo::remove(const QStringList& keys) {
    const QString chosen = common::workTable("Undo");
    ado::Transaction transaction(cn_);
    cn_.Execute("create table " + chosen + "(BUSINESSID varchar(300))");
    std::vector<QVariantList> rows;
    for (const QString& key : keys) rows.push_back({key});
    cn_.WriteRows("insert into " + chosen + " values(?)", rows);
    removeBusinesses(cn_, category_, chosen);
    common::dropWorkTable(cn_, chosen);
    transaction.commit();
}

void removeBusinesses(ado::Connection& cn, const QString& category, const QString& chosen) {
    for (const QString& set : SelectSet(cn, category)) {
        const common::SetTable table(set, category);
        if (!common::ensureSetBuffers(cn, table)) continue;
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn.Execute("delete from " + buffer + " where B0110+A0100+Status2 in (select BUSINESSID from " +
                       chosen + ")");
        common::clsModifyStatus(cn).doModifySetId(set, category);
    }
}

}  // namespace business
