/*
 * Builds the SQL texts that name persons or units by the key of the main set. Two forms go back
 * and forth: a whole key query, and a condition on the main set. keyQuery() makes the first from
 * the second, among() the second from the first, and Scope uses both to add rights, place and
 * chosen persons to a query.
 */
#include "queries/KeyQuery.h"

namespace queries {

static QString joined(const QStringList& conditions) {
    // Brackets keep an "or" inside one condition from reaching the next: a and b give "((a) AND
    // (b))", a alone "(a)", none "(1=1)", so a WHERE before it is always complete.
    QStringList parts;
    for (const QString& condition : conditions)
        if (!condition.trimmed().isEmpty()) parts << "(" + condition + ")";
    return parts.size() == 1 ? parts[0] : "(" + (parts.isEmpty() ? "1=1" : parts.join(" AND ")) + ")";
}

QString keyQuery(const QString& category, const QStringList& conditions) {
    const common::SetTable main = common::SetTable::mainOf(category);
    return "SELECT " + main.key(main.name()) + " FROM " + main.name() + " WHERE " + joined(conditions);
}

QString onlyOf(const QString& category, const common::PersonKey& key) {
    const common::SetTable main = common::SetTable::mainOf(category);
    return keyQuery(category, {main.key(main.name()) + "=" + common::quoted(key.joined())});
}

QString among(const QString& category, const QString& query) {
    const common::SetTable main = common::SetTable::mainOf(category);
    const QString key = main.key(main.name()), ours = "SELECT " + key + " FROM " + main.name() + " WHERE ";
    // Works on the exact text that keyQuery() writes: "SELECT k FROM m WHERE (x)" comes back as
    // "(x)". Any other spelling goes into a sub-select.
    if (query.startsWith(ours)) return query.mid(ours.size());  // the same, and quicker
    return query.trimmed().isEmpty() ? QString() : key + " in (" + query + ")";
}

QString photoQuery(const QString& category, bool withPhoto) {
    const common::SetTable main = common::SetTable::mainOf(category);
    const QString media = main.media();
    const QString having = among(
        category, "select " + main.key(media) + " from " + media + " where " + media + ".ole1 is not null");
    return keyQuery(category, {withPhoto ? having : "not " + having});
}

QString Scope::condition(const QString& query) const {
    // With no query or no persons among() gives an empty text, which joined() leaves out, so
    // neither narrows the result.
    return joined({among(TypeID, query), among(TypeID, persons), rights.clause(mainSet()), treelocal});
}

QString Scope::keyQuery(const QString& query) const {
    return queries::keyQuery(TypeID, {condition(query)});
}

}  // namespace queries
