#include "common/PersonKeys.h"

namespace common {

PersonKeys::PersonKeys(ado::Connection& cn, const QString& keyQuery) : cn_(cn), table_(cn, "Keys") {
    cn.Execute("create table " + table_ + "(B0110A0100 varchar(50))");
    cn.Execute("insert into " + table_ + " " + keyQuery);
}

}  // namespace common
