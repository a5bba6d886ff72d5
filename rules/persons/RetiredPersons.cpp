#include "persons/RetiredPersons.h"

#include "common/Changes.h"
#include "persons/Deletion.h"

namespace persons {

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
        if (!keys.isEmpty()) remove(cn, {"A001", category}, common::PersonKeys(cn, keys), rights);
    }
    transaction.commit();
}

}  // namespace persons
