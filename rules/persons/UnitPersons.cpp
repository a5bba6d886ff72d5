/*
 * Counts who belongs to some nodes of the hierarchy or to anything below them. withLower widens
 * the nodes to all their descendants, personsIn puts these codes into a work table and asks each
 * category's main table against it.
 */
#include "persons/UnitPersons.h"

#include <QMultiHash>

#include "common/Tables.h"
#include "common/WorkTable.h"

namespace persons {

namespace {

QStringList withLower(ado::Connection& cn, const QStringList& nodes) {
    QMultiHash<QString, QString> below;
    for (const ado::Row row : cn.Execute("select pptr,code from sr_department"))
        below.insert(row.text(0).trimmed(), row.text(1).trimmed());
    QStringList out = nodes;
    // The list grows while it is walked, so children appended here get their own children in turn.
    // This relies on a hierarchy without circles.
    for (qsizetype i = 0; i < out.size(); ++i) out += below.values(out[i]);
    // A node given together with one above it turns up twice, and the code is the primary key of
    // the work table.
    out.removeDuplicates();
    return out;
}

}  // namespace

std::vector<Remaining> personsIn(ado::Connection& cn, const QStringList& nodes) {
    const common::WorkTable codes(cn, "Nodes");
    cn.Execute("create table " + codes + "(code varchar(70) primary key)");
    std::vector<QVariantList> rows;
    for (const QString& node : withLower(cn, nodes)) rows.push_back({node});
    cn.WriteRows("insert into " + codes + " values(?)", rows);
    std::vector<Remaining> out;
    for (const common::Category& category : common::personCategories(cn)) {
        const QString main = common::SetTable("A001", category.id).name();
        QStringList belongs;
        // Not every category has all three columns. They are joined by "or" in one count, so
        // somebody whose unit and department both match counts once.
        for (const QString column : {"B0110", "E0122", "M9021"})
            if (common::hasColumn(cn, main, column))
                belongs << column + " in (select code from " + codes + ")";
        const int count = cn.value("select count(*) from " + main + " where " + belongs.join(" or ")).toInt();
        if (count > 0) out.push_back({category, count});
    }
    return out;
}

}  // namespace persons
