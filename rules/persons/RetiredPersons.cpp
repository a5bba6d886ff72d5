/*
 * Finds persons who stand among the retired while a category where they worked still has records
 * of theirs, and merges those records into the retired category before deleting them.
 * retiredPersons pairs main rows by key and by isSame, and removeFormerRecords takes its result;
 * both walk formerCategories, so they look in the same places. The wage functions work on one
 * category at a time: laterWages compares its wage records with the day of retirement, and
 * restoreWages tells wages from pensions by the columns that the pension table lacks.
 */
#include "persons/RetiredPersons.h"

#include "ado/Turn.h"
#include "common/Changes.h"
#include "common/KeptRows.h"
#include "common/Tables.h"
#include "persons/Deletion.h"
#include "persons/FormerRecords.h"

namespace persons {

void noteRetirements(ado::Connection& cn, const QVector<Retirement>& retirements) {
    // The values follow the question marks of the statement: here the date comes first, in
    // laterWages it comes last.
    std::vector<QVariantList> rows;
    for (const auto& [person, date] : retirements)
        rows.push_back({date.startOfDay(), person.unit, person.person});
    cn.WriteRows("update " + common::SetTable("A001", retiredCategory).name() +
                     " set G0124=? where B0110=? and A0100=?",
                 rows);
}

QStringList laterWages(ado::Connection& cn, const QString& category, const QVector<Retirement>& retirements) {
    std::vector<QVariantList> rows;
    for (const auto& [person, date] : retirements)
        rows.push_back({person.unit, person.person, date.startOfDay()});
    QStringList out;
    // The query runs once for each retirement, and only records whose Status begins with 1 count.
    // The comparison is strict: a wage that begins on the very day of retirement isn't listed, one
    // from the day after is.
    for (const ado::Recordset& found :
         cn.ExecuteEach("select a.A0101,w.E5845 from " + common::SetTable("A058", category).name() +
                            " w inner join " + common::SetTable("A001", category).name() +
                            " a on a.B0110=w.B0110 and a.A0100=w.A0100 where w.B0110=? and w.A0100=? and "
                            "left(w.Status,1)='1' and w.E5845>?",
                        rows))
        for (const ado::Row row : found)
            out << row.text(0).trimmed() + row.value(1).toDateTime().toString("（yyyy年M月起）");
    return out;
}

// A record counts as a real wage if it fills at least one column that the pension table doesn't
// have. The newest of these lends its values to the current record, if that one is later. With
// records 1 to 5, of which 1 to 3 fill such a column and 5 is current, 5 takes the values of 3. If
// 3 itself is current, nothing changes.
void restoreWages(ado::Connection& cn, const QString& category, const common::PersonKeys& persons) {
    const common::SetTable wages("A058", category), pensions("A058", retiredCategory);
    const QStringList known = common::columnsOf(cn, pensions.name());
    QStringList own, values;
    for (const QString& column : common::columnsOf(cn, wages.name())) {
        // Keys, order, status and beginning belong to the record itself: the current one keeps its
        // own and takes over only the rest.
        if (QStringList{"B0110", "A0100", "ID", "Status", "Status2", "E5845"}.contains(column)) continue;
        if (!known.contains(column)) own << column + " is not null";
        values << column + "=s." + column;
    }
    // Without a column of its own a wage can't be told from a pension, so everything stays as it
    // is.
    if (own.isEmpty()) return;
    const common::WorkTable last(cn, "Last");
    cn.Execute("select B0110,A0100,max(ID) ID into " + last + " from " + wages.name() + " where " +
               persons.condition() + " and (" + own.join(" or ") + ") group by B0110,A0100");
    // All columns are taken over, also those that both tables have and those that are null in the
    // source; otherwise parts of the pension would remain in the wage.
    cn.Execute("update t set " + values.join(',') + " from " + wages.name() + " t inner join " + last +
               " l on l.B0110=t.B0110 and l.A0100=t.A0100 inner join " + wages.name() +
               " s on s.B0110=l.B0110 and s.A0100=l.A0100 and s.ID=l.ID where left(t.Status,1)='1' and "
               "t.ID>l.ID");
}

const QStringList& formerCategories() {
    static const QStringList all{"A001", "A002", "A021"};
    return all;
}

// An empty or null field proves nothing: two rows that both lack the identity number aren't the
// same for that. One equal field is enough, so a changed name does no harm while the identity
// number agrees.
QString isSame(const QString& one, const QString& other) {
    QStringList parts;
    for (const char* field : {"A0101", "C0139"})
        parts << QString("(isnull(%1.%3,'')<>'' and %1.%3=isnull(%2.%3,''))").arg(one, other, field);
    return "(" + parts.join(" or ") + ")";
}

QVector<RetiredPerson> retiredPersons(ado::Connection& cn, const common::Rights& rights,
                                      const QString& keys) {
    QVector<RetiredPerson> out;
    for (const QString& category : formerCategories()) {
        if (!rights.TYPE_PRIV.has(category)) continue;
        const common::SetTable main("A001", category);
        const QString allowed = rights.clause(main);
        // Somebody with former records in two categories comes twice, once for each. Without a
        // restriction by rights "1=1" stands in, so that the key condition can follow with "and".
        for (const ado::Row row :
             cn.Execute("select " + main.name() + ".B0110," + main.name() + ".A0100," + main.name() +
                        ".E0122," + main.name() + ".A0101," + main.name() + ".C0139 from " + main.name() +
                        " inner join " + common::SetTable("A001", retiredCategory).name() +
                        " r on r.B0110=" + main.name() + ".B0110 and r.A0100=" + main.name() + ".A0100 and " +
                        isSame("r", main.name()) + " where " + (allowed.isEmpty() ? "1=1" : allowed) +
                        (keys.isEmpty() ? QString() : " and r.B0110+r.A0100 in (" + keys + ")") +
                        " order by " + main.name() + ".ID"))
            out.append({{row.text(0), row.text(1)},
                        category,
                        row.text(2).trimmed(),
                        row.text(3).trimmed(),
                        row.text(4).trimmed()});
    }
    return out;
}

// Persons are handled category by category within one transaction. Entries whose category isn't
// among formerCategories are passed over.
void removeFormerRecords(ado::Connection& cn, const QVector<RetiredPerson>& persons,
                         const common::Rights& rights) {
    ado::Transaction transaction(cn);
    qsizetype done = 0;
    for (const QString& category : formerCategories()) {
        QVector<common::PersonKey> chosen;
        for (const RetiredPerson& person : persons)
            if (person.category == category) chosen << person.key;
        if (chosen.isEmpty()) continue;
        const auto count = double(persons.size()), begun = double(done);
        done += chosen.size();
        // Writing gets nine tenths of the progress, shared out by persons: with 4 of 10 in the
        // first category and 6 in the second, they take 0 to 0.36 and 0.36 to 0.9.
        const ado::Turn::Part part(0.9 * begun / count, 0.9 * double(done) / count);
        const common::PersonKeys keys(cn, chosen);
        // This comes before anything of the category is written. One person found is enough to
        // hand to requireDecided.
        for (const ado::Row waiting :
             cn.Execute("select top 1 B0110,A0100 from A001" + category + " where " + keys.condition() +
                        " and B0110+A0100 in (" + common::beingApproved(cn, category) + ")"))
            common::requireDecided(cn, category, {waiting.text(0), waiting.text(1)});
        {
            // The block ends this part of the progress before the removal begins its own. Merging
            // and keeping both need the former rows, so they must be through for all portions
            // before remove is called.
            const ado::Turn::Part keeping(0, 0.6);
            keys.inPortions([&](const common::PersonKeys& some) {
                mergeRecords(cn, category, retiredCategory, some);
                common::KeptRows(cn, category, retiredCategory).keep(some);
            });
        }
        const ado::Turn::Part removal(0.6, 1);
        remove(cn, {"A001", category}, keys, rights);
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
}

}  // namespace persons
