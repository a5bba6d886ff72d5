/*
 * Builds and runs the SQL by which a business moves rows between its persons' sets and the two
 * buffers of each set. Before a calculation the drop methods and takeBack thin out persons and
 * buffers, then showUnreported puts the remaining buffered rows behind the settled ones;
 * afterwards copyTo carries the item's current rows into a buffer. Persons are matched by the
 * joined key B0110+A0100, businesses by the mark in Status2, and a leading '1' in Status tells a
 * current row.
 */
#include "business/BusinessRows.h"

#include "business/BusinessUndo.h"
#include "common/Tables.h"

namespace business {

namespace {

using common::PersonKeys;
using common::SetTable;

// What approval and calculation write, by set.
const std::pair<const char*, QStringList> results[]{
    {"A055",
     {"M5502", "M5503", "M5504", "M5510", "M5511", "M5512", "M5513", "M5522", "M5523", "M5524", "E5504",
      "E5507"}},
    {"A058", {"M5802", "M5803", "M5804", "M5824"}},
};

QString personsIn(const QString& query) {
    return "B0110+A0100 in (" + query + ")";
}

}  // namespace

// The third part of a mark names a work table that lives as long as its business is open.
bool BusinessRows::areInUse() const {
    for (const auto& [set, fields] : results)
        for (const ado::Row row : cn_.Execute("select distinct Status2 from " + settings_.table(set).name() +
                                              " where left(Status,1)='1' and isnull(Status2,'')<>''")) {
            const auto mark = common::BusinessMark::of(row.text(0).trimmed());
            if (mark && mark->serial.startsWith("##") && common::hasTable(cn_, mark->serial)) return true;
        }
    return false;
}

// A wage row counts as shown when set and buffer hold the same person and ID and the set's row has
// a mark; one such row is enough.
bool BusinessRows::areBuffersShown() const {
    const SetTable wages = settings_.table("A058");
    return cn_
        .value("select top 1 a.ID from " + wages.name() + " a inner join " + wages.buffer() +
               " b on a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID where isnull(a.Status2,'')<>''")
        .isValid();
}

// What is filed at once can't build on changes that an approval may still refuse.
QString BusinessRows::reportedKeys() const {
    // With overstate only orders with M5504 '2' hold a person back; without it each buffered order
    // does, a null one too, unless it was refused with '3'.
    return "select B0110+A0100 from " + orders().buffer() +
           (settings_.overstate ? " where M5504='2'" : " where isnull(M5504,'')<>'3'");
}

// The empty serial makes this a prefix: compared by left(Status2,len(mark)), it finds the rows of
// earlier runs whatever work table they name.
QString BusinessRows::ownMark() const {
    return common::BusinessMark{QString::number(settings_.BusinessId), settings_.BusinessItemName, ""}.text();
}

// Orders in the buffer, as "o": those of this item, and those that follow them.
QString BusinessRows::ownAndLater() const {
    // The join starts at the person's lowest ID with this item's mark. If the buffer holds IDs 4
    // to 6 and 5 is the item's, own.ID is 5, so 5 and 6 are found and 4 stays out.
    const QString mark = common::quoted(ownMark());
    return QString(
               "%1 o inner join (select B0110+A0100 person,min(ID) ID from %1 where left(Status2,len(%2))=%2"
               " group by B0110+A0100) own on o.B0110+o.A0100=own.person and o.ID>=own.ID")
        .arg(orders().buffer(), mark);
}

QStringList BusinessRows::names(const QString& condition) const {
    QStringList names;
    for (const ado::Row row : cn_.Execute("select A0101 from " + settings_.mainTable().name() + " where " +
                                          condition + " order by B0110,ID"))
        names << row.text(0);
    return names;
}

QStringList BusinessRows::reported(const QString& persons) const {
    return names(personsIn(persons) + " and " + personsIn(reportedKeys()));
}

QStringList BusinessRows::builtUpon(const QString& persons) const {
    const QString mark = common::quoted(ownMark());
    // Reported persons are excluded because an initialisation leaves them out anyway; for the
    // others one row with a different mark, after the first own one, is enough.
    return names(personsIn(persons) + " and not " + personsIn(reportedKeys()) + " and " +
                 personsIn("select o.B0110+o.A0100 from " + ownAndLater() + " where left(o.Status2,len(" +
                           mark + "))<>" + mark));
}

QStringList BusinessRows::leaveOut(const PersonKeys& persons, const QString& keys) {
    const PersonKeys out(cn_,
                         "select B0110A0100 from " + persons.table() + " where B0110A0100 in (" + keys + ")");
    // Names come from the main table, so they are read before the next statement deletes the
    // persons there.
    const QStringList found = names(out.condition());
    cn_.Execute("delete from " + settings_.mainTable().name() + " where " + out.condition());
    cn_.Execute("delete from " + persons.table() + " where B0110A0100 in (" + out.query() + ")");
    return found;
}

void BusinessRows::dropRejected(const PersonKeys& persons) {
    const QString rejected = "M5504='3' and " + persons.condition();
    // The orders come last: the other sets find the refused persons by M5504 in the orders buffer,
    // and would miss them if it were cleared first.
    for (const QString& set : sets_) {
        const SetTable table = settings_.table(set);
        if (table.isMain() || set == orders().set()) continue;
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where " +
                        personsIn("select B0110+A0100 from " + orders().buffer() + " where " + rejected));
    }
    for (const QString& buffer : {orders().buffer(), orders().calculation()})
        cn_.Execute("delete from " + buffer + " where " + rejected);
}

void BusinessRows::takeBack(const PersonKeys& persons) {
    const QString chosen = common::workTable("Undo");
    // The keys are set aside in a work table because removeBusinesses deletes from the orders
    // buffer that ownAndLater reads; a later set would otherwise find nothing to remove.
    cn_.Execute("select o.B0110+o.A0100+o.Status2 BUSINESSID into " + chosen + " from " + ownAndLater() +
                " where own.person in (" + persons.query() + ")");
    removeBusinesses(cn_, settings_.PersonType, chosen);
    common::dropWorkTable(cn_, chosen);
}

QStringList BusinessRows::dropSettled(const PersonKeys& persons) {
    if (settings_.LimitExpr.isEmpty()) return {};
    return leaveOut(persons, "select B0110A0100 from " + persons.table() + " where B0110A0100 not in (" +
                                 settings_.LimitExpr + ")");
}

// Buffered IDs that overlap the settled ones are shifted behind them. With a highest settled ID of
// 7 and buffered IDs 5 and 6 the shift is 7-5+100=102, giving 107 and 108. The shift is worked out
// from the buffer, so the calculation buffer moves first; once the buffer had moved, its lowest ID
// 107 would exceed 7 and the calculation rows would stay at 5 and 6.
void BusinessRows::showUnreported(const PersonKeys& persons) {
    for (const QString& set : sets_) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        cn_.Execute("delete from " + table.calculation() +
                    " where B0110+A0100 not in (select B0110+A0100 from " + table.buffer() + ")");
        // Both buffers keep the same IDs: a saved row and its computed one are found by them.
        for (const QString& buffer : {table.calculation(), table.buffer()})
            cn_.Execute(QString("update b set ID=b.ID+n.higher from %1 b,"
                                "(select g.B0110,g.A0100,max(a.ID)-g.lowest+100 higher from"
                                " (select B0110,A0100,min(ID) lowest from %2 where %3 group by B0110,A0100) g"
                                " inner join %4 a on a.B0110=g.B0110 and a.A0100=g.A0100"
                                " group by g.B0110,g.A0100,g.lowest having max(a.ID)>=g.lowest) n"
                                " where b.B0110=n.B0110 and b.A0100=n.A0100")
                            .arg(buffer, table.buffer(), persons.condition(), table.name()));
    }
    cn_.Call("VQX_HTSJ", {persons.query(), sets_.join(',') + ",", settings_.PersonType});
}

void BusinessRows::clearResults(const PersonKeys& persons) {
    for (const auto& [set, fields] : results) {
        const QString table = settings_.table(set).name();
        QStringList values;
        // Only columns that the category's table has are reset, and E5504 just for A001, since
        // naming a missing column would fail the whole statement.
        for (const QString& column : common::columnsOf(cn_, table))
            if (fields.contains(column, Qt::CaseInsensitive) &&
                (column != "E5504" || settings_.PersonType == "A001"))
                values << column + "=null";
        cn_.Execute("update " + table + " set " + values.join(',') + " where left(Status,1)='1' and " +
                    persons.condition());
    }
}

void BusinessRows::copyTo(QString (SetTable::*buffer)() const, const QString& persons, const QString& mark) {
    const QString condition = personsIn("select B0110+A0100 from " + persons);
    const QString item = ownMark();
    for (const QString& set : settings_.sets) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        const QString target = (table.*buffer)();
        // An earlier run goes first, then the remaining current rows lose the leading '1' before
        // the new ones arrive. Doing this after the copy would clear the new rows as well.
        cn_.Execute("delete from " + target + " where left(Status2,len(?))=? and " + condition, {item, item});
        cn_.Execute("update " + target + " set Status='0000000000' where left(Status,1)='1' and " +
                    condition);
        common::copyRows(cn_, table.name(), target, "Status2=? and left(Status,1)='1'", {mark});
    }
}

// Without a row among the users the orders stay unsigned.
void BusinessRows::sign(const QString& user, const QString& mark) {
    const ado::Recordset name =
        cn_.Execute("select isnull(RealName,UserName) from SM_UserId where UserName=?", {user});
    if (name.RecordCount() == 0) return;
    cn_.Execute("update " + orders().name() + " set M5510=?,M5511=? where left(Status,1)='1' and Status2=?",
                {name.row().text(0), ado::serverTime().toString("yyyy-MM-dd"), mark});
}

void BusinessRows::SetApprovalMark(const QString& approval, const QString& mark) {
    for (const auto& [set, field] : {std::pair("A055", "M5503"), std::pair("A058", "M5803")})
        cn_.Execute("update " + settings_.table(set).name() + " set " + field +
                        "=? where left(Status,1)='1' and Status2=?",
                    {approval, mark});
}

}  // namespace business
