#include "sheetroll/Settings.h"

#include <QRegularExpression>
#include <stdexcept>

#include "common/Names.h"

namespace sheetroll {

bool Settings::seesColumn(const QString& column, const QString& sql) const {
    static const QRegularExpression field("\\b[A-Z]\\d{4}\\b");
    const QString set = column.section('.', 0, 0);
    if (!rights.T_Priv.has(set)) return false;
    for (const QRegularExpressionMatch& match : field.globalMatch(sql))
        if (const QString name = match.captured();
            name != "A0100" && !rights.seesField(set, name) && !rights.seesField("A055", name))
            return false;
    return true;
}

void Settings::requireWages() const {
    for (const char* set : {"A055", "A058"})
        if (!rights.T_Priv.has(set)) throw std::runtime_error("您没有查看工资变动的权限。");
}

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
