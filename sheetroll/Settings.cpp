/*
 * Turns the settings into SQL: the table or view to read for a set, and a condition on persons.
 */
#include "sheetroll/Settings.h"

#include "common/Names.h"

namespace sheetroll {

QString Settings::GetTableName(const QString& set, const QString& category) const {
    const common::SetTable table(set, category);
    return IsApprove ? table.viewAll() : table.name();
}

// A grid that shows everybody says "UN".
bool Settings::isEverybody() const {
    const QString query = Condition.trimmed();
    return query.isEmpty() || query.compare("UN", Qt::CaseInsensitive) == 0;
}

// For everybody it gives 1=1, so that callers can join it with "and" without a special case.
QString Settings::persons() const {
    return isEverybody() ? QString("1=1") : "B0110+A0100 in (" + Condition + ")";
}

}  // namespace sheetroll
