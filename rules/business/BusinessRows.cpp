/*
 * Handles the rows of one business as they move between the set tables, their buffers and the
 * calculation tables. Two tests decide what belongs to it: ownItem() as the beginning of a mark
 * finds rows from any run of the item, while own() asks for the exact mark and a current row.
 * Queries on the buffered orders tell who can be saved, redone or must be left out. The rest takes
 * orders back, shows buffered rows, copies the finished ones, and signs or marks them.
 */
#include "business/BusinessRows.h"

#include "business/BusinessUndo.h"
#include "business/Filing.h"
#include "business/OrderMarks.h"
#include "common/Tables.h"
#include "common/WorkTable.h"
#include "files/Log.h"
#include "standards/Entry.h"

namespace business {

using common::PersonKeys;
using common::SetTable;

namespace {

// What approval and calculation write, by set, and the years in a grade that the next yearly check counts.
const std::pair<const char*, QStringList> resultFields[]{
    {"A055",
     {"M5502", "M5503", "M5504", "M5510", "M5511", "M5512", "M5513", "M5522", "M5523", "M5524", "E5504",
      "E5507"}},
    {"A058", {"M5802", "M5803", "M5804", "M5824"}},
    {"A013", {"G1301"}},
};

// The fields that SetApprovalMark writes. areInUse reads the same two sets, but looks at Status2
// there.
const std::pair<const char*, const char*> approvalMarks[]{{"A055", "M5503"}, {"A058", "M5803"}};

}  // namespace

// The third part of a mark names a work table that lives as long as its business is open.
bool BusinessRows::areInUse() const {
    // A current row counts when its mark names a "##" table that still exists and isn't one of
    // approval. A mark left behind by a program that has ended names a table that is gone, and so
    // blocks nobody.
    for (const auto& [set, mark] : approvalMarks)
        for (const ado::Row row : cn_.Execute("select distinct Status2 from " + settings_.table(set).name() +
                                              " where left(Status,1)='1' and isnull(Status2,'')<>''")) {
            const auto business = common::BusinessMark::of(row.text(0).trimmed());
            if (business && business->serial.startsWith("##") &&
                !business->serial.startsWith(QString("##") + ApprovalTable) &&
                common::hasTable(cn_, business->serial))
                return true;
        }
    return false;
}

// A wage row that has the same person and ID in both the buffer and the set, with a mark in the
// set, shows that buffered rows were put there.
bool BusinessRows::areBuffersShown() const {
    const SetTable wages = settings_.table("A058");
    return cn_
        .value("select top 1 b.ID from " + wages.buffer() + " b where exists(select * from " + wages.name() +
               " a where a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID and isnull(a.Status2,'')<>'')")
        .isValid();
}

// --- buffered orders ---

// What is filed at once can't build on changes that an approval may still refuse.
QString BusinessRows::reported(const QString& orders) const {
    // With overstate just the reported orders count; without it the unreported ones do too.
    return "select B0110+A0100 from " + orders + " where " +
           (settings_.overstate ? isReported() : "not " + isRejected());
}

// From a person's first order on that was rejected or belongs to this item. "other": it doesn't.
QString BusinessRows::takenBack(const QString& orders, const QString& persons) const {
    // Takes for each person the lowest ID that is rejected or the item's own, and from there on
    // every order. With orders 3 (other item), 4 (own) and 5 (other item), it begins at 4: rows 4
    // and 5 come out, 5 with other=1, and 3 stays. Later orders must be included because they were
    // built on the earlier ones.
    const QString item = common::quoted(ownItem()), mine = QString("left(Status2,len(%1))=%1").arg(item);
    // One arg call with all the texts replaces them in a single pass, so a percent sign inside an
    // inserted text isn't taken for a placeholder.
    return QString(
               "(select B0110+A0100 person,Status2,case when %3 then 1 else 0 end rejected,case when %2 "
               "then 0 else 1 end other from %1 o inner join (select B0110+A0100 first,min(ID) begun from %1 "
               "where (%2 or %3)%4 group by B0110+A0100) f on f.first=o.B0110+o.A0100 where o.ID>=f.begun) t")
        .arg(orders, mine, isRejected(), persons.isEmpty() ? QString() : " and " + persons);
}

QString BusinessRows::saved(const QString& orders) const {
    // The sum is 0 just for own orders that weren't rejected, and a single other row lifts the
    // maximum. In the example above, order 5 makes it 1 and the person drops out.
    return "select person from " + takenBack(orders) + " group by person having max(rejected+other)=0";
}

QString BusinessRows::isOwn(const QString& mark) const {
    const QString item = common::quoted(ownItem());
    return "left(" + mark + ",len(" + item + "))=" + item;
}

// Unlike saved(), this also finds persons whose own order was rejected or has later orders upon
// it.
QString BusinessRows::done(const QString& orders) const {
    return "select B0110+A0100 from " + orders + " where " + isOwn("Status2");
}

QString BusinessRows::builtUpon(const QString& orders) const {
    // Persons who would lose an order of another item along with this one. A rejected order of
    // another item counts here as well.
    return "select person from " + takenBack(orders) + " where other=1";
}

QString BusinessRows::isTakenBack(const QString& orders, const QString& persons) const {
    // Person and mark are compared as one text, so that the person's earlier orders under other
    // marks aren't hit.
    return "B0110+A0100+Status2 in (select person+Status2 from " + takenBack(orders, persons) + ")";
}

QStringList BusinessRows::names(const QString& keyQuery) const {
    QStringList names;
    for (const ado::Row row : cn_.Execute("select A0101 from " + settings_.mainTable().name() +
                                          " where B0110+A0100 in (" + keyQuery + ") order by B0110,ID"))
        names << row.text(0);
    return names;
}

QStringList BusinessRows::leaveOut(const PersonKeys& persons, const QString& out) {
    // Keeps those of "out" who are among the persons, so that nobody outside the selection is
    // removed or named.
    const PersonKeys leaving(
        cn_, "select B0110A0100 from " + persons.table() + " where B0110A0100 in (" + out + ")");
    // Read before the deletes, since the names come from the very rows that go.
    const QStringList found = names(leaving.query());
    if (found.isEmpty()) return found;
    cn_.Execute("delete from " + settings_.mainTable().name() + " where " + leaving.condition());
    cn_.Execute("delete from " + persons.table() + " where B0110A0100 in (" + leaving.query() + ")");
    return found;
}

// --- rows ---

void BusinessRows::takeBack(const PersonKeys& persons) {
    // The choice is written down first, because removing orders changes what takenBack would find.
    // With nothing chosen, removeBusinesses isn't called.
    const common::WorkTable chosen(cn_, "Undo");
    cn_.Execute("select person,Status2 into " + chosen + " from " + takenBack(orders(), persons.condition()));
    if (cn_.value("select person from " + chosen).isValid())
        removeBusinesses(cn_, settings_.PersonType, chosen);
}

// One query for each set apart from the main one, whose persons have rows in its buffer.
QStringList BusinessRows::buffered() const {
    QStringList queries;
    for (const QString& set : sets_)
        if (const SetTable table = settings_.table(set); !table.isMain())
            queries << "select B0110+A0100 from " + table.buffer();
    return queries;
}

void BusinessRows::showBuffered(const PersonKeys& persons) {
    QVector<SetTable> tables;
    QStringList queries, filled;
    for (const QString& set : sets_) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        tables << table;
        // Two queries for each table, so table i has its answers at 2*i for calculation rows and
        // 2*i+1 for buffered ones. The second table's are found[2] and found[3].
        queries << "select * from " + table.calculation()
                << "select * from " + table.buffer() + " where " + persons.condition();
    }
    const QVector<bool> found = common::findRows(cn_, queries);
    for (int i = 0; i < tables.size(); ++i) {
        const SetTable& table = tables[i];
        // Clears calculation rows of persons who have nothing buffered in this set. Those with
        // buffered rows are left to the step below.
        if (found[2 * i])
            cn_.Execute("delete from " + table.calculation() + " where " + persons.condition() +
                        " and B0110+A0100 not in (select B0110+A0100 from " + table.buffer() + " where " +
                        persons.condition() + ")");
        if (!found[2 * i + 1]) continue;
        filled << table.set();
        follow(cn_, table.buffer(), table.name(), persons.condition(), table.calculation());
    }
    // The procedure gets the filled sets as a list with a closing comma, such as "A055,A058,", and
    // is skipped when no set had rows.
    if (!filled.isEmpty())
        cn_.Call("VQX_HTSJ", {persons.query(), filled.join(',') + ",", settings_.PersonType});
}

// Gives the item's rows from earlier runs the present mark, in the set, its buffer and its
// calculation table. own() compares whole marks and would miss them otherwise.
void BusinessRows::takeOver(const PersonKeys& persons) {
    for (const QString& set : settings_.sets) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        for (const QString& name : {table.name(), table.buffer(), table.calculation()})
            cn_.Execute(
                "update " + name + " set Status2=? where left(Status2,len(?))=? and " + persons.condition(),
                {mark_.text(), ownItem(), ownItem()});
    }
}

// Current rows of the business.
QString BusinessRows::own(const PersonKeys& persons) const {
    return "left(Status,1)='1' and Status2=" + common::quoted(mark_.text()) + " and " + persons.condition();
}

QMap<QString, QStringList> BusinessRows::results() const {
    QMap<QString, QStringList> out;
    for (const auto& [set, fields] : resultFields) out[set] = fields;
    // E5504 is a result for category A001 alone.
    if (settings_.PersonType != "A001") out["A055"].removeAll("E5504");
    // A transfer, a pension or a typed wage is no rise: the next one counts from the same year as before.
    QStringList computed;
    // What is wrong with its formulas the item tells when it's computed.
    if (!settings_.SF_List.isEmpty())
        files::tolerate("fields of a business",
                        [&] { computed = standards::results(cn_, settings_.SF_List, settings_.PersonType); });
    for (const QString year : {"E5504", "E5507"})
        if (!computed.contains("A055." + year)) out["A055"].removeAll(year);
    return out;
}

// The member pointer picks the target, for example the buffer or the calculation table, so that
// both are filled by the same steps.
void BusinessRows::copyTo(QString (SetTable::*buffer)() const, const PersonKeys& persons) {
    for (const QString& set : settings_.sets) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        const QString target = (table.*buffer)();
        // Removes the item's earlier rows, whatever their serial, so that copying again replaces
        // them instead of doubling them.
        cn_.Execute("delete from " + target + " where left(Status2,len(?))=? and " + persons.condition(),
                    {ownItem(), ownItem()});
        // Runs between the delete and the copy: what is left stops being current, and the copied
        // rows, current by own(), take its place. After the copy it would strike those too.
        cn_.Execute("update " + target + " set Status='0000000000' where left(Status,1)='1' and " +
                    persons.condition());
        common::copyRows(cn_, table.name(), target, own(persons));
    }
}

// Without a row among the users the orders stay unsigned.
void BusinessRows::sign(const QString& user, const PersonKeys& persons) {
    // A user without a real name signs with the user name.
    const ado::Recordset name =
        cn_.Execute("select isnull(RealName,UserName) from SM_UserId where UserName=?", {user});
    if (name.RecordCount() == 0) return;
    cn_.Execute("update " + settings_.table("A055").name() + " set M5510=?,M5511=? where " + own(persons),
                {name.row().text(0), ado::serverTime().toString("yyyy-MM-dd")});
}

// --- approval ---

void BusinessRows::SetApprovalMark(const QVariant& approval, const PersonKeys& persons) {
    // A null approval clears the mark, and then rows that have none already are left untouched.
    for (const auto& [set, field] : approvalMarks)
        cn_.Execute("update " + settings_.table(set).name() + " set " + field + "=? where " + own(persons) +
                        (approval.isNull() ? QString(" and %1 is not null").arg(field) : QString()),
                    {approval});
}

}  // namespace business
