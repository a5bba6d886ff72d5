#include "persons/clsSalaryRecordToDb.h"

#include "business/BusinessRows.h"
#include "business/OrderMarks.h"
#include "common/TransferMark.h"

namespace persons {

using common::PersonKeys;
using common::SetTable;

// Joined keys of those whose orders may be settled.
QString clsSalaryRecordToDb::waiting(const PersonKeys& persons) const {
    using namespace business;
    const QString orders = SetTable("A055", category_).buffer();
    return QString(
               "select distinct B0110+A0100 from %1 where %2 and B0110+A0100 not in (select B0110+A0100 "
               "from %1 where %3 or not %4)")
        .arg(orders, persons.condition(), hasFailed(), isUnreported());
}

bool clsSalaryRecordToDb::hasBufferedRows(const PersonKeys& persons) const {
    return cn_.value(waiting(persons)).isValid();
}

void clsSalaryRecordToDb::toStandard(const PersonKeys& persons) {
    ado::Transaction transaction(cn_);
    const PersonKeys filed(cn_, waiting(persons));
    business::BusinessSettings settings;
    settings.PersonType = category_;
    const QStringList sets = business::SelectSet(cn_, category_);
    business::BusinessRows(cn_, settings, sets, {}).showBuffered(filed);
    for (const QString& set : sets) {
        const SetTable table(set, category_);
        if (table.isMain()) continue;
        cn_.Execute("update " + table.name() + " set Status2=null where isnull(Status2,'')<>? and " +
                        filed.condition(),
                    {common::transferMark});
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where " + filed.condition());
    }
    transaction.commit();
}

}  // namespace persons
