#include "persons/RetiredPersons.h"

#include "common/Changes.h"
#include "common/KeptRows.h"
#include "common/Tables.h"
#include "persons/Deletion.h"

namespace persons {

namespace {

// What came for him from elsewhere needn't be everything: photo and sets that he lacks there go along, and
// the rest is kept as for anybody who is moved.
void keepRecords(ado::Connection& cn, const QString& category, const QVector<common::PersonKey>& persons) {
    const common::PersonKeys keys(cn, persons);
    const QStringList known = common::tablesOfCategory(cn, retiredCategory);
    for (const QString& table : common::tablesOfCategory(cn, category))
        if (const QString there = table.chopped(category.size()) + retiredCategory;
            !table.startsWith("GZ_") && known.contains(there))
            common::copyRows(
                cn, table, there,
                keys.condition() + " and B0110+A0100 not in (select B0110+A0100 from " + there + ")");
    common::KeptRows kept(cn, category, retiredCategory);
    for (const common::PersonKey& person : persons) kept.keep(person);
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
    for (const QString& category : formerCategories()) {
        QVector<common::PersonKey> keys;
        for (const RetiredPerson& person : persons) {
            if (person.category != category) continue;
            common::requireDecided(cn, category, person.key);
            keys << person.key;
        }
        if (keys.isEmpty()) continue;
        keepRecords(cn, category, keys);
        remove(cn, {"A001", category}, common::PersonKeys(cn, keys), rights);
    }
    transaction.commit();
}

}  // namespace persons
