#include "common/PersonKeys.h"

namespace common {

QString isOneOf(const QVector<PersonKey>& persons) {
    QStringList keys;
    for (const PersonKey& person : persons) keys << quoted(person.joined());
    return keys.isEmpty() ? "1=0" : "B0110+A0100 in (" + keys.join(',') + ")";
}

PersonKeys::PersonKeys(ado::Connection& cn, const QString& keyQuery) : cn_(cn), table_(cn, "Keys") {
    cn.Execute("create table " + table_ + "(B0110A0100 varchar(50))");
    cn.Execute("insert into " + table_ + " " + keyQuery);
}

PersonKeys::PersonKeys(ado::Connection& cn, const QVector<PersonKey>& persons) : cn_(cn), table_(cn, "Keys") {
    cn.Execute("create table " + table_ + "(B0110A0100 varchar(50))");
    std::vector<QVariantList> rows;
    for (const PersonKey& person : persons) rows.push_back({person.joined()});
    cn.WriteRows("insert into " + table_ + " values(?)", rows);
}

}  // namespace common
