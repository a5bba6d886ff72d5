/*
 * Turns the records of persons into figures of their units by SQL. The links of a set say which
 * person field feeds which of its numbers, as a count or a sum. computeTotals() gathers the
 * results of all links in work tables, adds the missing rows of the period, moves later periods
 * behind these and then writes the figures. The steps share one transaction and must keep this
 * order, as each builds on what the former has left.
 */
#include "linkage/Linkage.h"

#include "ado/Turn.h"
#include "common/CurrentRows.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "common/WorkTable.h"

namespace linkage {

using common::SetTable;

namespace {

// Units and their totals of one category of persons.
QString totalsOf(ado::Connection& cn, const Link& link, const QString& category) {
    // The main set is read as it is. Rows of another set count when they are current and their
    // person stands in the main table under the same unit.
    const SetTable source(link.sourceSet, category);
    const QString column = "s." + link.sourceField, main = source.main().name();
    const auto field = common::findField(cn, link.sourceField);
    // Text is missing when null or empty; numbers, dates and fields that findField() does not know
    // are tested for null alone.
    const bool isText = field && !field->isNumber() && !field->isDate();
    return "select s.B0110," + (link.method == Link::Sum ? "sum(" + column + ")" : QString("count(*)")) +
           " from " + source.name() + " s" +
           (source.isMain() ? QString()
                            : " inner join " + main + " m on m.B0110=s.B0110 and m.A0100=s.A0100") +
           " where " + (isText ? "isnull(" + column + ",'')<>''" : column + " is not null") +
           (source.isMain() ? QString() : " and left(s.Status,1)='1'") + " group by s.B0110";
}

QString columnType(const ado::Row& field) {
    const int length = int(field.integer("FieldLen"));
    switch (common::fieldTypeOf(field.text("FieldType"))) {
        case common::Field::Whole: return "int";
        case common::Field::Number:
            return QString("numeric(%1,%2)").arg(length).arg(field.integer("FieldDec"));
        case common::Field::Date:
        case common::Field::Month: return "datetime";
        case common::Field::Memo: return "text";
        default: return QString("varchar(%1)").arg(length);
    }
}

// New rows stand behind all others. Where there are later periods, these go on behind them, and the last one
// is the current row again.
void putBeforeLater(ado::Connection& cn, const PeriodSet& set, const QString& period) {
    // New rows are known by being current although their unit has a later period. When a run has
    // added none, both updates find nothing to change. Periods compare as text, which works
    // because of their fixed width: 202607 follows 202512.
    const QString table = set.table.name(), later = " from " + table + " where " + set.field + ">?",
                  added = set.field + "=? and left(Status,1)='1' and B0110 in (select B0110" + later + ")";
    // Moves the later rows behind the new one and keeps the gaps between them. With later rows at
    // ID 300 and 400 and the new one at 500, first is 300 and they go to 600 and 700.
    cn.Execute("update t set ID=t.ID-l.first+n.ID+100 from " + table +
                   " t inner join (select B0110,ID from " + table + " where " + added +
                   ") n on n.B0110=t.B0110 inner join (select B0110,min(ID) first" + later +
                   " group by B0110) l on l.B0110=t.B0110 where t." + set.field + ">?",
               {period, period, period, period});
    // Must follow the shift, because clearing Status removes the mark by which both statements
    // find the new rows.
    cn.Execute("update " + table + " set Status='0000000000' where " + added, {period, period});
    common::repairCurrentRows(cn, table);
}

}  // namespace

QVector<PeriodSet> periodSets(ado::Connection& cn, const QString& category) {
    QVector<PeriodSet> out;
    // SQL counts characters from 1 and mid() from 0, so substring(flag,3,1) and mid(2,1) read the
    // same one: 1 is yearly, anything higher monthly. The five characters after it name the period
    // field. The category is passed twice, for the comparison and for the test whether it is
    // empty.
    for (const ado::Row row : cn.Execute(
             "select setid,typeid,description,flag from sr_builtcollect where substring(flag,3,1)>'0' and "
             "left(typeid,1)='C' and (typeid=? or ?='') and setid in (select setid from sr_sourceitem "
             "where fieldtype in ('INT','FLOAT','NUMERIC')) order by typeid,setid",
             {category, category}))
        out << PeriodSet{{row.text(0).trimmed(), row.text(1).trimmed()},
                         row.text(2).trimmed(),
                         row.text(3).mid(3, 5),
                         row.text(3).mid(2, 1) == "1"};
    return out;
}

// Reads with full rights whoever asks, because links() drops a link whose field is not in this
// list. With a user's own rights, fields hidden from him would lose their links at the next
// storeLinks().
QVector<common::Field> numbersOf(ado::Connection& cn, const PeriodSet& set) {
    QVector<common::Field> out;
    for (const common::Field& field : common::readFields(cn, set.table, common::Rights::everything()))
        if (field.isNumber()) out << field;
    return out;
}

// Officers write them. A name that is no number of the set would become a part of statements.
QVector<Link> links(ado::Connection& cn, const PeriodSet& set) {
    QVector<Link> out;
    const QVector<common::Field> numbers = numbersOf(cn, set);
    for (const ado::Row row : cn.Execute("select fieldname,method,sourcetype,sourceset,sourcefield from "
                                         "sr_linkage where typeid=? and setid=? order by fieldname",
                                         {set.table.category(), set.table.set()}))
        if (std::ranges::find(numbers, row.text(0), &common::Field::name) != numbers.end())
            out << Link{row.text(0), row.text(1) == "sum" ? Link::Sum : Link::Count, row.text(2).trimmed(),
                        row.text(3).trimmed(), row.text(4)};
    return out;
}

// Replaces the whole list of the set, so the caller must also pass the links that stay; an empty
// list removes them all. One transaction covers both steps, so a failed insert does not cost the
// former links.
void storeLinks(ado::Connection& cn, const PeriodSet& set, const QVector<Link>& links) {
    ado::Transaction transaction(cn);
    cn.Execute("delete from sr_linkage where typeid=? and setid=?", {set.table.category(), set.table.set()});
    for (const Link& link : links)
        cn.Execute(
            "insert into sr_linkage(typeid,setid,fieldname,method,sourcetype,sourceset,sourcefield) "
            "values(?,?,?,?,?,?,?)",
            {set.table.category(), set.table.set(), link.field, link.method == Link::Sum ? "sum" : "count",
             link.category, link.sourceSet, link.sourceField});
    transaction.commit();
}

QStringList categoriesWith(ado::Connection& cn, const Link& link) {
    QStringList out;
    // Asks the dictionary, not the data. If the one category of a link lacks the field, the list
    // is empty and computeTotals() gathers nothing for it.
    for (const ado::Row row : cn.Execute("select typeid from sr_builtitem where setid=? and fieldname=? and "
                                         "left(typeid,1)='A' and (typeid=? or ?='') order by typeid",
                                         {link.sourceSet, link.sourceField, link.category, link.category}))
        out << row.text(0).trimmed();
    return out;
}

int unitsWithTotals(ado::Connection& cn, const PeriodSet& set, const common::Rights& rights,
                    const QDate& day) {
    QStringList filled;
    // Fields X and Y give (X is not null or Y is not null), so a stored 0 counts as a total too.
    for (const Link& link : links(cn, set)) filled << link.field + " is not null";
    const QString seen = rights.clause(set.table.main()), units = set.table.main().name();
    return filled.isEmpty()
               ? 0
               : cn.value("select count(distinct B0110) from " + set.table.name() + " where " + set.field +
                              "=? and (" + filled.join(" or ") + ")" +
                              (seen.isEmpty()
                                   ? QString()
                                   : " and B0110 in (select B0110 from " + units + " where " + seen + ")"),
                          {set.period(day)})
                     .toInt();
}

void computeTotals(ado::Connection& cn, const PeriodSet& set, const common::Rights& rights,
                   const QDate& day) {
    const QVector<Link> all = links(cn, set);
    // Without a link there would be no work table to name, and the statements below would be
    // incomplete.
    if (all.isEmpty()) return;
    const QString table = set.table.name(), units = set.table.main().name(), period = set.period(day),
                  clause = rights.clause(set.table.main()),
                  seen = clause.isEmpty() ? QString() : " and " + clause;
    ado::Transaction transaction(cn);
    std::vector<common::WorkTable> tables;
    QStringList totals;
    for (const Link& link : all) {
        const auto part = ado::Turn::Part::of(all, link, ado::Turn::Part::OneStatement);
        totals << tables.emplace_back(cn, "Totals");
        cn.Execute("create table " + totals.last() + "(B0110 varchar(20),Value numeric(18,4))");
        // A unit can get a row from each category. Counts of 12 and 3 stay apart here until the
        // update below sums them to 15.
        for (const QString& category : categoriesWith(cn, link))
            cn.Execute("insert into " + totals.last() + " " + totalsOf(cn, link, category));
    }
    // Whoever has persons gets a row. Whose persons left during the period keeps it, with 0.
    common::Records(cn, set.table)
        .addForAll("select B0110 from " + units + " where B0110 in (select B0110 from " +
                       totals.join(" union select B0110 from ") + ") and B0110 not in (select B0110 from " +
                       table + " where " + set.field + "=" + common::quoted(period) + ")" + seen,
                   {{set.field, period}});
    // Matters when the period is not the latest: if 202605 is computed while a unit has 202606,
    // the added row stands last and would stay current.
    putBeforeLater(cn, set, period);
    for (qsizetype i = 0; i < all.size(); ++i) {
        // Rows that existed before are overwritten too, and units without a total get 0. The units
        // table is joined under its own name because the condition in seen was made for it; units
        // outside the user's rights keep their values.
        cn.Execute("update t set " + all[i].field + "=isnull((select sum(Value) from " + totals[i] +
                       " v where v.B0110=t.B0110),0) from " + table + " t inner join " + units + " on " +
                       units + ".B0110=t.B0110 where t." + set.field + "=?" + seen,
                   {period});
    }
    transaction.commit();
}

void createTable(ado::Connection& cn, const PeriodSet& set) {
    const QString table = set.table.name();
    ado::Transaction transaction(cn);
    if (!common::hasTable(cn, table))
        cn.Execute("create table " + table +
                   "(B0110 varchar(20),ID int,Status varchar(10),Status2 varchar(250))");
    // columnType() reads type, length and decimals by these column names, so the query must
    // deliver them under the same names.
    for (const ado::Row row : cn.Execute(
             "select FieldName,FieldType,FieldLen,FieldDec from SR_ViewBItem where TypeId=? and SetId=?",
             {set.table.category(), set.table.set()}))
        common::addSetColumn(cn, set.table, row.text(0).trimmed(), columnType(row));
    transaction.commit();
}

}  // namespace linkage
