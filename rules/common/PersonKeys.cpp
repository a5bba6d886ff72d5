#include "common/PersonKeys.h"

#include <algorithm>

#include "ado/Turn.h"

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

void PersonKeys::inPortions(const Portion& work, int most) const {
    const int all = count();
    if (all <= most) return work(*this);
    const WorkTable sorted(cn_, "Sorted");
    cn_.Execute("create table " + sorted + "(B0110A0100 varchar(50),primary key(B0110A0100))");
    cn_.Execute("insert into " + sorted + " select distinct B0110A0100 from " + table_);
    QString last;
    for (int begun = 0; begun < all; begun += most) {
        const PersonKeys some(
            cn_, QString("select top %1 B0110A0100 from %2 where B0110A0100>%3 order by B0110A0100")
                     .arg(QString::number(most), sorted.name(), quoted(last)));
        last = cn_.value("select max(B0110A0100) from " + some.table()).toString();
        if (last.isEmpty()) return;
        const ado::Turn::Part part(double(begun) / all, std::min(1.0, double(begun + most) / all));
        work(some);
    }
}

}  // namespace common
