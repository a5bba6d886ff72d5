#include "persons/RetiredPersons.h"

#include "ado/Turn.h"
#include "common/Changes.h"
#include "common/CurrentRows.h"
#include "common/KeptRows.h"
#include "common/Tables.h"
#include "persons/Deletion.h"

namespace persons {

namespace {

// Of a set also the row of the same number, or one that says the same.
QString isThere(ado::Connection& cn, const common::SetTable& main, const QString& table,
                const QString& there) {
    QString out = "exists(select * from " + there + " t where t.B0110=" + table +
                  ".B0110 and t.A0100=" + table + ".A0100";
    if (table != main.name() && table != main.media()) {
        QStringList shared;
        for (const QString& column : common::columnsOf(cn, table))
            if (!QStringList{"B0110", "A0100", "ID", "Status", "Status2"}.contains(column) &&
                common::hasColumn(cn, there, column))
                shared << column;
        out += " and (t.ID=" + table + ".ID or " + common::agree("t", table, shared) + ")";
    }
    return out + ")";
}

// What came for them from elsewhere needn't be everything: photos and rows that they lack there go along, and
// the rest is kept as for anybody who is moved.
void keepRecords(ado::Connection& cn, const QString& category, const common::PersonKeys& keys) {
    const common::SetTable main("A001", category);
    const QStringList known = common::tablesOfCategory(cn, retiredCategory);
    for (const QString& table : common::tablesOfCategory(cn, category)) {
        const QString there = table.chopped(category.size()) + retiredCategory;
        if (table.startsWith("GZ_") || !known.contains(there)) continue;
        common::copyRows(cn, table, there, keys.condition() + " and not " + isThere(cn, main, table, there));
        if (table != main.media()) common::repairCurrentRows(cn, there, keys.query());
    }
    common::KeptRows(cn, category, retiredCategory).keep(keys);
}

}  // namespace

const QStringList& formerCategories() {
    static const QStringList all{"A001", "A002", "A021"};
    return all;
}

QVector<RetiredPerson> retiredPersons(ado::Connection& cn, const common::Rights& rights) {
    QVector<RetiredPerson> out;
    for (const QString& category : formerCategories()) {
        const common::SetTable main("A001", category);
        const QString allowed = rights.clause(main);
        for (const ado::Row row : cn.Execute("select B0110,A0100,A0101,C0139 from " + main.name() +
                                             " where B0110+A0100 in (select B0110+A0100 from " +
                                             common::SetTable("A001", retiredCategory).name() + ")" +
                                             (allowed.isEmpty() ? "" : " and " + allowed) + " order by ID"))
            out.append({{row.text(0), row.text(1)}, category, row.text(2).trimmed(), row.text(3).trimmed()});
    }
    return out;
}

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
        const ado::Turn::Part part(0.9 * begun / count, 0.9 * double(done) / count);
        const common::PersonKeys keys(cn, chosen);
        for (const ado::Row waiting :
             cn.Execute("select top 1 B0110,A0100 from A001" + category + " where " + keys.condition() +
                        " and B0110+A0100 in (" + common::beingApproved(cn, category) + ")"))
            common::requireDecided(cn, category, {waiting.text(0), waiting.text(1)});
        {
            const ado::Turn::Part keeping(0, 0.6);
            keys.inPortions([&](const common::PersonKeys& some) { keepRecords(cn, category, some); });
        }
        const ado::Turn::Part removal(0.6, 1);
        remove(cn, {"A001", category}, keys, rights);
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
}

}  // namespace persons
