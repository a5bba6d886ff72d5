/*
 * Finds the businesses in the order buffer that can still be taken back, and deletes chosen ones
 * together with what the same person did later. all() lists them for the user, named() describes a
 * choice, and remove() carries it out. Since time may pass between the list and the removal,
 * remove() works out anew what is open and compares it with the choice before it deletes. Persons
 * and marks travel between the statements in work tables of (person, Status2), the form that
 * removeBusinesses() expects.
 */
#include "business/BusinessUndo.h"

#include <algorithm>
#include <tuple>

#include "ado/Turn.h"
#include "business/BusinessSettings.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/SavedOrders.h"
#include "common/Tables.h"
#include "common/TransferMark.h"

namespace business {

QString OpenBusiness::item() const {
    const auto parts = common::BusinessMark::of(mark);
    return parts ? parts->itemName : QString();
}

QString BusinessUndo::persons() const {
    return "select B0110+A0100 from " + common::SetTable("A001", category_).name() + " where " + QueryString_;
}

// Orders in the buffer, as "b", of the persons "a".
QString BusinessUndo::open(const QString& persons) const {
    // The inner query starts at the row itself (c.ID>=b.ID), so a reported order or a transfer
    // closes itself and all below it. Of the orders 1, 2 and 3 with 2 reported, only 3 is open.
    const common::SetTable orders("A055", category_);
    const QString buffer = orders.buffer();
    return orders.main().name() + " a inner join " + buffer +
           " b on a.B0110=b.B0110 and a.A0100=b.A0100 where a.B0110+a.A0100 in (" + persons +
           ") and isnull(b.Status2,'')<>'' and not exists(select * from " + buffer +
           " c where c.B0110=b.B0110 and c.A0100=b.A0100 and c.ID>=b.ID and (" + isReported("c.") + " or " +
           common::marksTransfer("c.Status2") + "))";
}

QVector<OpenBusiness> BusinessUndo::all() const {
    QVector<OpenBusiness> out;
    common::PersonKeys(cn_, persons()).inPortions([&](const common::PersonKeys& some) {
        for (const ado::Row row : cn_.Execute("select a.B0110,a.E0122,a.A0100,a.A0101,a.ID,b.Status2 from " +
                                              open(some.query()) + " order by a.B0110,a.A0100,b.ID")) {
            const OpenBusiness found{row.text(0), row.text(1).trimmed(), {row.text(0), row.text(2)},
                                     row.text(3), int(row.integer(4)),   row.text(5)};
            // A business may have several orders. They count once where they follow each other,
            // which the order by b.ID within a person shows.
            if (out.isEmpty() || out.last().key() != found.key()) out << found;
        }
    });
    // The sort has to be stable: it compares no mark, so the businesses of a person keep the order
    // of their IDs from the query.
    std::ranges::stable_sort(
        out, {}, [](const OpenBusiness& each) { return std::tie(each.unit, each.department, each.place); });
    return out;
}

common::WorkTable BusinessUndo::table(const QVector<OpenBusiness>& businesses) const {
    common::WorkTable out(cn_, "Undo");
    cn_.Execute("create table " + out + "(person varchar(50),Status2 varchar(250))");
    std::vector<QVariantList> rows;
    for (const OpenBusiness& each : businesses) rows.push_back({each.person.joined(), each.mark});
    cn_.WriteRows("insert into " + out + " values(?,?)", rows);
    return out;
}

QStringList BusinessUndo::named(const QVector<OpenBusiness>& businesses) const {
    return common::savedOrders(
        cn_, category_, "B0110+A0100+Status2 in (select person+Status2 from " + table(businesses) + ")");
}

void BusinessUndo::remove(const QVector<OpenBusiness>& businesses) {
    const common::WorkTable first(cn_, "Undo"), all(cn_, "Undo");
    const QString buffer = common::SetTable("A055", category_).buffer();
    ado::Transaction transaction(cn_, category_);
    const common::WorkTable chosen = table(businesses);
    // The oldest chosen row of each person is where the removal starts: with 4 and 7 chosen,
    // everything open from 4 on goes, also an unchosen 5.
    cn_.Execute("select f.B0110,f.A0100,min(f.ID) ID into " + first + " from " + buffer +
                " f where f.B0110+f.A0100+f.Status2 in (select person+Status2 from " + chosen +
                ") group by f.B0110,f.A0100");
    cn_.Execute("alter table " + first + " add primary key(B0110,A0100)");
    ado::asPart(0, 0.3, [&] {
        // For a person who wasn't chosen the inner select gives null, and the comparison with it
        // leaves him out.
        cn_.Execute("select distinct b.B0110+b.A0100 person,b.Status2 into " + all + " from " +
                    open(persons()) + " and b.ID>=(select f.ID from " + first +
                    " f where f.B0110=b.B0110 and f.A0100=b.A0100)");
    });
    // A chosen business that is no longer open stops everything here, before the first row is
    // deleted.
    if (cn_.value("select top 1 n.person from " + chosen + " n left join " + all +
                  " t on t.person=n.person and t.Status2=n.Status2 where t.person is null")
            .isValid())
        throw std::runtime_error("部分业务刚被上报或撤消，请重新选择。");
    const ado::Turn::Part removal(0.3, 1);
    removeBusinesses(cn_, category_, all);
    transaction.commit();
}

// The sets of all items of the category are visited, because a later business that goes too may
// have written into other sets than the chosen one.
void removeBusinesses(ado::Connection& cn, const QString& category, const QString& chosen) {
    const QStringList sets = SelectSet(cn, category);
    for (const QString& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        const common::SetTable table(set, category);
        if (!common::ensureSetBuffers(cn, table)) continue;
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn.Execute("delete from " + buffer + " where B0110+A0100 in (select person from " + chosen +
                       ") and B0110+A0100+Status2 in (select person+Status2 from " + chosen + ")");
        common::clsModifyStatus(cn).doModifySetId(set, category, "select person from " + chosen);
    }
}

}  // namespace business
