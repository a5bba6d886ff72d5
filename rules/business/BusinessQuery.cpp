/*
 * Lists the businesses whose orders wait in the buffers, and builds work tables in which such rows
 * stand beside the settled ones. waitingBusinesses() reduces the marks of the orders to items that
 * a menu can offer. Given one of these, BusinessQuery collects its persons and then, for each wage
 * set, merges the settled rows with the buffered ones. The result is a key query for the persons
 * and a map from set tables to the work tables that replace them.
 */
#include "business/BusinessQuery.h"

#include <algorithm>

#include "ado/Turn.h"
#include "business/BusinessSettings.h"
#include "business/Filing.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"

namespace business {

using common::quoted;
using common::SetTable;

namespace {

// Any other mark, the empty one included, counts as unreported.
WaitingBusiness::Kind kindOf(const QString& reportMark) {
    return reportMark == Reported   ? WaitingBusiness::Reported
           : reportMark == Rejected ? WaitingBusiness::Rejected
                                    : WaitingBusiness::Unreported;
}

// Conditions on the buffered orders.
QString isOf(WaitingBusiness::Kind kind) {
    switch (kind) {
        case WaitingBusiness::Reported: return isReported();
        case WaitingBusiness::Rejected: return isRejected();
        default: return isUnreported();
    }
}

QString isOf(const WaitingBusiness& business) {
    // The item must be the whole mark or be followed by ",#". So "1,1、A" finds "1,1、A,##T" but not
    // "1,1、AB,##T", which a bare prefix would.
    const QString item = quoted(business.item), serial = quoted(business.item + ",#");
    return isOf(business.kind) + QString(" and (Status2=%1 or left(Status2,len(%2))=%2)").arg(item, serial);
}

// A mark ends with the name of a work table; some have none.
QString itemOf(const QString& mark) {
    const qsizetype serial = mark.indexOf('#');
    // Cuts the comma before the '#' as well: in "1,1、A,##T" the '#' is at 6, and the first 5
    // characters give "1,1、A". Without a '#' the mark is taken whole.
    return (serial < 1 ? mark : mark.left(serial - 1)).trimmed();
}

// Searches for one key that occurs twice or has no ID. Finding none means that a primary key can
// be added; an empty table passes too.
bool isNumbered(ado::Connection& cn, const QString& rows) {
    return !cn.value("select top 1 count(*) from " + rows +
                     " group by B0110,A0100,ID having count(*)>1 or max(ID) is null")
                .isValid();
}

}  // namespace

QVector<WaitingBusiness> waitingBusinesses(ado::Connection& cn, const QString& category,
                                           const common::Rights& rights) {
    QVector<WaitingBusiness> out;
    if (!category.startsWith('A', Qt::CaseInsensitive)) return out;
    const SetTable orders("A055", category);
    // An empty clause means no restriction, so the subquery on the main set is then left out.
    const QString main = orders.main().name(), seen = rights.clause(orders.main());
    for (const ado::Row row : cn.Execute("select distinct Status2,isnull(M5504,'') from " + orders.buffer() +
                                         " where isnull(Status2,'')<>'' and not " + common::isHistory() +
                                         (seen.isEmpty() ? QString()
                                                         : " and B0110+A0100 in (select B0110+A0100 from " +
                                                               main + " where " + seen + ")") +
                                         " order by Status2")) {
        const QString item = itemOf(row.text(0));
        const WaitingBusiness::Kind kind = kindOf(row.text(1));
        // Marks of one item can differ in their work table alone, and the menu needs the item once
        // for each kind.
        if (std::ranges::any_of(out, [&](const auto& o) { return o.kind == kind && o.item == item; }))
            continue;
        // "1,1、正常晋升工资" becomes "正常晋升工资". When a separator is missing, indexOf gives -1 and mid(0)
        // keeps the text whole.
        QString caption = item.mid(item.indexOf("、") + 1);
        caption = caption.mid(caption.indexOf(',') + 1);
        out << WaitingBusiness{kind, caption, item};
    }
    // Stable, so that within a kind the order by Status2 from the query remains.
    std::ranges::stable_sort(out, {}, &WaitingBusiness::kind);
    return out;
}

BusinessQuery::BusinessQuery(ado::Connection& cn, const QString& category,
                             const std::optional<WaitingBusiness>& business)
    : cn_(cn), main_(SetTable("A001", category).name()) {
    // One moment for all sets.
    ado::Transaction transaction(cn, ado::Connection::WorkTables);
    const ado::Turn::Part all(0, 1);
    persons_.emplace(cn, "select distinct B0110+A0100 from " + SetTable("A055", category).buffer() +
                             " where isnull(Status2,'')<>''" +
                             (business ? " and " + isOf(*business) : QString()));
    // A set enters when both its own table and its buffer exist; the main set has no rows to
    // merge.
    const QStringList sets = SelectSet(cn, category);
    for (const QString& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        if (const SetTable table(set, category);
            !table.isMain() && common::hasTable(cn, table.name()) && common::hasTable(cn, table.buffer()))
            show(table);
    }
    transaction.commit();
}

// The order matters: settled rows come first, then lose their current mark, then the open rows
// join them, and last the current marks are repaired over the mixture.
void BusinessQuery::show(const SetTable& set) {
    const common::WorkTable open(cn_, "Open");
    common::WorkTable shown(cn_, "Shown");
    const QString having = "B0110+A0100 in (select B0110+A0100 from " + open + ")";
    ado::asPart(0, 0.1, [&] {
        // The history of who comes from elsewhere isn't his yet.
        cn_.Execute("select * into " + open + " from " + set.buffer() + " where not " + common::isHistory() +
                    " and " + persons_->condition());
    });
    // A set without open rows gets no entry in tables_, so readers stay with its real table.
    if (cn_.value("select top 1 B0110 from " + open).isValid()) {
        // The condition 1=0 copies the columns without any rows.
        cn_.Execute("select * into " + shown + " from " + set.name() + " where 1=0");
        {
            const ado::Turn::Part reading(0.1, 0.5);
            persons_->inPortions([&](const common::PersonKeys& some) {
                common::copyRows(
                    cn_, set.name(), shown,
                    some.condition() + " and not " + awaitsApproval());  // they are in the buffers too
            });
        }
        // A list asks for each row by its key. Where two rows have one number it is slow, but works.
        if (ado::asPart(0.5, 0.6, [&] { return isNumbered(cn_, open) && isNumbered(cn_, shown); }))
            cn_.Execute("alter table " + shown + " add primary key(B0110,A0100,ID)");
        ado::asPart(0.6, 0.7, [&] { follow(cn_, open, shown); });
        ado::asPart(0.7, 0.8, [&] {
            // Done before the open rows arrive, or it would strike their current marks too.
            // Persons without open rows in this set keep their settled current row.
            cn_.Execute("update " + shown + " set Status='0000000000' where left(Status,1)='1' and " +
                        having);
        });
        ado::asPart(0.8, 0.9, [&] { common::copyRows(cn_, open, shown); });
        ado::asPart(0.9, 1, [&] { common::repairCurrentRows(cn_, shown); });
        // The name is noted before the move empties the local object. shown_ then keeps the table
        // for as long as this query lives.
        tables_[set.name()] = shown;
        shown_.push_back(std::move(shown));
    }
}

QString BusinessQuery::BusinessQuerySql() const {
    // Column names carry the table's name, so that they stay unambiguous when other tables join
    // the query.
    const QString key = main_ + ".B0110+" + main_ + ".A0100";
    return "SELECT " + key + " FROM " + main_ + " WHERE (" + key + " IN (" + persons_->query() + "))";
}

}  // namespace business
