/*
 * Decides what a user gets to see of the sets and which table or query stands for them. seesColumn
 * checks rights against the SQL that is really run, GetTableName chooses between filed, pending
 * and historical rows, and keyQuery combines the user's rights with the chosen condition.
 */
#include "sheetroll/Settings.h"

#include <QRegularExpression>
#include <algorithm>

#include "common/Tables.h"
#include "common/TransferMark.h"

namespace sheetroll {

bool Settings::seesColumn(const QString& column, const QString& sql) const {
    // A field is a letter with four digits, such as E5805; a table is a set followed by a
    // category, such as A007A001, of which only the set is captured.
    static const QRegularExpression field("\\b[A-Z]\\d{4}\\b"), table("([A-Z]\\d{3})A\\d{3}");
    static const QStringList keys{"A0100", "B0110"};
    QStringList sets{column.section('.', 0, 0)};
    for (const QRegularExpressionMatch& match : table.globalMatch(sql)) sets << match.captured(1);
    for (const QRegularExpressionMatch& match : field.globalMatch(sql)) {
        const QString name = match.captured();
        // The SQL doesn't tell which set a field belongs to, so it's enough that one of the sets
        // shows it. The two key fields need no right.
        if (!keys.contains(name) &&
            std::ranges::none_of(sets, [&](const QString& set) { return rights.seesField(set, name); }))
            return false;
    }
    return std::ranges::all_of(sets, [&](const QString& set) { return rights.T_Priv.has(set); });
}

QString Settings::GetTableName(const QString& set, const QString& category) const {
    const common::SetTable table(set, category);
    if (IsApprove) return common::withBusinesses(table);
    const QString orders = common::SetTable("A055", category).buffer();
    // The table is looked for before it's queried, so a database without it causes no failing
    // statement.
    const bool hasHistories =
        (set == "A055" || set == "A058") && common::hasTable(*Cn, orders) &&
        Cn->value("select top 1 ID from " + orders + " where " + common::isReportedTransfer()).isValid();
    return hasHistories ? common::withHistories(table) : table.name();
}

QString Settings::keyQuery(const QString& category) const {
    const common::SetTable main("A001", category);
    // The first condition is true for everybody and keeps the where clause valid when neither
    // rights nor a choice add one.
    QStringList conditions{"1=1"};
    const QString seen = rights.clause(main), chosen = Condition.trimmed();
    if (!seen.isEmpty()) conditions << seen;
    // A grid that shows everybody says "UN".
    if (!chosen.isEmpty() && chosen.compare("UN", Qt::CaseInsensitive) != 0)
        conditions << "B0110+A0100 in (" + chosen + ")";
    return "select B0110+A0100 from " + main.name() + " where " + conditions.join(" and ");
}

}  // namespace sheetroll
