#include "persons/RetiredPersons.h"

#include "ado/Turn.h"
#include "common/Changes.h"
#include "common/KeptRows.h"
#include "persons/Deletion.h"
#include "persons/FormerRecords.h"

namespace persons {

const QStringList& formerCategories() {
    static const QStringList all{"A001", "A002", "A021"};
    return all;
}

QString isSame(const QString& one, const QString& other) {
    QStringList parts;
    for (const char* field : {"A0101", "C0139"})
        parts << QString("(isnull(%1.%3,'')<>'' and %1.%3=isnull(%2.%3,''))").arg(one, other, field);
    return "(" + parts.join(" or ") + ")";
}

QVector<RetiredPerson> retiredPersons(ado::Connection& cn, const common::Rights& rights) {
    QVector<RetiredPerson> out;
    for (const QString& category : formerCategories()) {
        const common::SetTable main("A001", category);
        const QString allowed = rights.clause(main);
        for (const ado::Row row : cn.Execute(
                 "select B0110,A0100,A0101,C0139 from " + main.name() + " where exists(select * from " +
                 common::SetTable("A001", retiredCategory).name() + " r where r.B0110=" + main.name() +
                 ".B0110 and r.A0100=" + main.name() + ".A0100 and " + isSame("r", main.name()) + ")" +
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
