#include "sheetroll/Settings.h"

#include "common/Names.h"

namespace sheetroll {

QString Settings::GetTableName(const QString& set, const QString& category) const {
    const common::SetTable table(set, category);
    return IsApprove ? table.viewAll() : table.name();
}

QString Settings::keyQuery(const QString& category) const {
    const common::SetTable main("A001", category);
    QStringList conditions{"1=1"};
    const QString seen = rights.clause(main), chosen = Condition.trimmed();
    if (!seen.isEmpty()) conditions << seen;
    // A grid that shows everybody says "UN".
    if (!chosen.isEmpty() && chosen.compare("UN", Qt::CaseInsensitive) != 0)
        conditions << "B0110+A0100 in (" + chosen + ")";
    return "select B0110+A0100 from " + main.name() + " where " + conditions.join(" and ");
}

}  // namespace sheetroll
