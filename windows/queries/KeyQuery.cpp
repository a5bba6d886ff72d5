#include "queries/KeyQuery.h"

namespace queries {

bool isForUnits(const QString& category) {
    return category.startsWith('C', Qt::CaseInsensitive);
}

common::SetTable mainSetOf(const QString& category) {
    return {isForUnits(category) ? "B001" : "A001", category};
}

QString keyOf(const QString& category, const QString& table) {
    return table + ".B0110" + (isForUnits(category) ? QString() : "+" + table + ".A0100");
}

static QString joined(const QStringList& conditions) {
    QStringList parts;
    for (const QString& condition : conditions)
        if (!condition.trimmed().isEmpty()) parts << "(" + condition + ")";
    return parts.size() == 1 ? parts[0] : "(" + (parts.isEmpty() ? "1=1" : parts.join(" AND ")) + ")";
}

QString keyQuery(const QString& category, const QStringList& conditions) {
    const QString main = mainSetOf(category).name();
    return "SELECT " + keyOf(category, main) + " FROM " + main + " WHERE " + joined(conditions);
}

QString onlyOf(const QString& category, const common::PersonKey& key) {
    const QString main = mainSetOf(category).name();
    return keyQuery(category, {keyOf(category, main) + "=" + common::quoted(key.joined())});
}

QString among(const QString& category, const QString& query) {
    const QString main = mainSetOf(category).name(), key = keyOf(category, main);
    const QString ours = "SELECT " + key + " FROM " + main + " WHERE ";
    if (query.startsWith(ours)) return query.mid(ours.size());  // the same, and quicker
    return query.trimmed().isEmpty() ? QString() : key + " in (" + query + ")";
}

QString photoQuery(const QString& category, bool withPhoto) {
    const QString media = (isForUnits(category) ? "Bmedia" : "Amedia") + mainSetOf(category).category();
    const QString having = among(category, "select " + keyOf(category, media) + " from " + media + " where " +
                                               media + ".ole1 is not null");
    return keyQuery(category, {withPhoto ? having : "not " + having});
}

QString Scope::condition(const QString& query) const {
    return joined({among(TypeID, query), among(TypeID, persons), rights.clause(mainSet()), treelocal});
}

QString Scope::keyQuery(const QString& query) const {
    return queries::keyQuery(TypeID, {condition(query)});
}

}  // namespace queries
