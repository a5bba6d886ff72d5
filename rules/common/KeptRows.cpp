/*
 * Compares the set tables of two categories by their columns and moves what the other side lacks
 * into KEPT_ tables and back. The constructor works out both directions: leaving_ serves of and
 * keep, returning_ serves giveBack. keep must run while the rows still stand in the old category,
 * giveBack once the main rows stand in the new one, since each finds the persons there. A set that
 * is missing on the other side is copied back as rows; of a set that exists on both, fill writes
 * the missing fields into the rows that match best.
 */
#include "common/KeptRows.h"

#include <algorithm>
#include <numeric>

#include "common/Categories.h"
#include "common/Records.h"
#include "common/Tables.h"

namespace common {

namespace {

constexpr auto ofPerson = "B0110=? and A0100=?";

QStringList keptTables(ado::Connection& cn) {
    QStringList out;
    // In a pattern a bare underscore stands for one character of whatever kind; in brackets it is
    // itself.
    for (const ado::Row row :
         cn.Execute("select name from sysobjects where xtype='U' and name like 'KEPT[_]A%' order by name"))
        out << row.text(0);
    return out;
}

// How much two rows have in common: above 0 they are more alike than not.
int likeness(const ado::Row& one, const ado::Row& other, const QStringList& columns) {
    int out = 0;
    for (const QString& column : columns) {
        const QString a = one.text(column), b = other.text(column);
        // Columns empty in both rows say nothing and don't count. Two equal columns and one
        // different give 1 + 1 - 1 = 1.
        if (!a.isEmpty() || !b.isEmpty()) out += a == b ? 1 : -1;
    }
    return out;
}

}  // namespace

// For the fields X and Y this is "([X] is not null or [Y] is not null)". Without fields it would
// be no valid condition, so gaps leaves out sets that lack nothing.
QString KeptRows::Gap::filled() const {
    return isWhole ? "1=1" : "([" + fields.join("] is not null or [") + "] is not null)";
}

QVector<KeptRows::Gap> KeptRows::gaps(ado::Connection& cn, const QString& from, const QString& to) {
    const QStringList keys{"B0110", "A0100", "ID", "STATUS", "STATUS2"};
    QVector<Gap> out;
    for (const QString& table : tablesOfCategory(cn, from)) {
        if (!isSetTable(table)) continue;
        // From A001 to A002, A058A001 is compared with A058A002. If that table doesn't exist, all
        // columns but the keys count as fields and none as shared.
        const QString other = table.left(4) + to;
        Gap gap{{table.left(4), from}, {}, {}, !hasTable(cn, other)};
        const QStringList there = gap.isWhole ? QStringList() : columnsOf(cn, other);
        for (const QString& column : columnsOf(cn, table))
            if (!keys.contains(column.toUpper()))
                (there.contains(column, Qt::CaseInsensitive) ? gap.shared : gap.fields) << column;
        if (!gap.fields.isEmpty()) out << gap;
    }
    return out;
}

KeptRows::KeptRows(ado::Connection& cn, const QString& from, const QString& to)
    : cn_(cn), leaving_(gaps(cn, from, to)) {
    const QStringList kept = keptTables(cn);
    // The direction is turned round: what the new category has and the old one lacks is what an
    // earlier leave from the new one may have put aside.
    for (const Gap& gap : gaps(cn, to, from))
        if (kept.contains(gap.set.kept())) returning_ << gap;
}

QVector<KeptRows::Set> KeptRows::of(const PersonKeys& persons) const {
    QVector<Set> out;
    for (const Gap& gap : leaving_)
        if (const int rows = cn_.value("select count(*) from " + gap.set.name() + " where " +
                                       persons.condition() + " and " + gap.filled())
                                 .toInt())
            out << Set{setName(cn_, gap.set.set()), rows};
    return out;
}

void KeptRows::keep(const PersonKeys& persons) {
    for (const Gap& gap : leaving_) {
        const QString table = gap.set.name(), kept = gap.set.kept(),
                      rows = persons.condition() + " and " + gap.filled();
        if (!cn_.value("select top 1 ID from " + table + " where " + rows).isValid()) continue;
        // The condition 0=1 takes over the columns without a row.
        cn_.Execute("if object_id('" + kept + "') is null select * into " + kept + " from " + table +
                    " where 0=1");
        // What was kept at an earlier leave gives way to the present rows, else both would come
        // back. It is matched by A0100, as the unit may have changed since.
        cn_.Execute("delete from " + kept + " where A0100 in (select A0100 from " + table + " where " + rows +
                    ")");
        copyRows(cn_, table, kept, rows);
    }
}

void KeptRows::giveBack(const PersonKeys& persons) {
    for (const Gap& gap : returning_) {
        const QString kept = gap.set.kept(), main = gap.set.main().name(),
                      theirs = "A0100 in (select A0100 from " + main + " where " + persons.condition() + ")";
        const ado::Recordset owners =
            cn_.Execute("select B0110,A0100 from " + main + " where " + persons.condition() +
                        " and A0100 in (select A0100 from " + kept + ")");
        if (owners.RecordCount() == 0) continue;
        if (gap.isWhole) {
            // The kept rows still have the unit of the time when they were put aside. They must
            // get the present one before they are copied, or they would come back under the old
            // unit.
            cn_.Execute("update k set B0110=m.B0110 from " + kept + " k inner join " + main +
                        " m on m.A0100=k.A0100 where m.B0110+m.A0100 in (" + persons.query() + ")");
            copyRows(cn_, kept, gap.set.name(), theirs);
        } else {
            for (const ado::Row row : owners) fill(gap, {row.text(0), row.text(1)});
        }
        // This comes last, because both ways above read the kept rows. Those for which fill found
        // no match go too.
        cn_.Execute("delete from " + kept + " where " + theirs);
    }
}

// The rows were in the other category meanwhile, where some were corrected, renumbered or deleted, and new
// ones got free numbers. Each kept row belongs to the one that is most like it.
void KeptRows::fill(const Gap& gap, const PersonKey& person) {
    const ado::Recordset kept = cn_.Execute("select * from " + gap.set.kept() + " where A0100=? order by ID",
                                            {person.person}),
                         now = cn_.Execute(
                             "select * from " + gap.set.name() + " where " + ofPerson + " order by ID",
                             {person.unit, person.person});
    QVector<int> free(now.RecordCount());
    std::iota(free.begin(), free.end(), 0);
    for (const ado::Row row : kept) {
        const auto rank = [&](int i) {
            const bool isSameId = now.at(i).integer("ID") == row.integer("ID");
            // Doubling lets the ID decide between equally alike rows but never outweigh a column:
            // likeness 1 with another ID ranks 2, likeness 0 with the same ID ranks 1.
            return 2 * likeness(row, now.at(i), gap.shared) + isSameId;
        };
        const auto best = std::ranges::max_element(free, {}, rank);
        // A main set takes the best row however unlike it is; in other sets a rank of 0 or less
        // means that the row is a different one.
        if (best == free.end() || (!gap.set.isMain() && rank(*best) <= 0)) continue;
        Values values;
        for (const QString& field : gap.fields) values[field] = row.value(field);
        Records(cn_, gap.set).update(person, int(now.at(*best).integer("ID")), values);
        // A row that has got its fields is out of the choice, so that a second kept row can't
        // overwrite them.
        free.erase(best);
    }
}

void KeptRows::remove(ado::Connection& cn, const QString& persons) {
    const QStringList tables = keptTables(cn);
    if (tables.isEmpty()) return;
    QString gone = " where A0100 in (" + persons + ")";
    // One more condition for each category with a main set of persons: an A0100 found in one of
    // them keeps its rows.
    for (const QString& category : categoriesWith(cn, "A001"))
        gone += " and A0100 not in (select A0100 from " + SetTable("A001", category).name() + ")";
    for (const QString& table : tables) cn.Execute("delete from " + table + gone);
}

}  // namespace common
