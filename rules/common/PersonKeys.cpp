#include "common/PersonKeys.h"

namespace common {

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
