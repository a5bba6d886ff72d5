/*
 * Reads rates of raise in thousandths and applies them, in C++ and as SQL expressions for whole
 * statements. The two ways follow the same rules, so a change to one needs the same in the other.
 */
#include "standards/RaiseRate.h"

#include <QRegularExpression>

#include "standards/Codes.h"
#include "tsql/Values.h"

namespace standards {

std::optional<double> raiseRate(const QString& text) {
    static const QRegularExpression number("^[0-9]+(\\.[0-9]*)?$");
    const QString rate = text.trimmed();
    if (rate.isEmpty() || rate.startsWith('-')) return 0;
    return number.match(rate).hasMatch() ? std::optional(rate.toDouble()) : std::nullopt;
}

bool isFieldStaff(const QString& group) {
    return group == "15" || group == "16";
}

int raised(double amount, double thousandths) {
    // Any fraction from 0.01 up reaches the next whole number: 1001 raised by 100 is 1101.1, then
    // 1101.59, then 1102.
    return int(tsql::roundedAt(amount * (1000 + thousandths) / 1000 + 0.49, 0));
}

int addTenPercent(const QString& vOriValue) {
    return raised(amount(vOriValue), 100);
}

// No else: what is no rate gives null, as raiseRate() gives nullopt.
QString raiseRateSql(const QString& text) {
    return QString(
               "case when isnull(%1,'')='' or %1 like '-%' then 0 when %1 like '[0-9]%' and rtrim(%1) not like "
               "'%[^0-9.]%' and %1 not like '%.%.%' then cast(%1 as numeric(20,2)) end")
        .arg(text);
}

QString raisedSql(const QString& amount, const QString& thousandths) {
    return "round(cast(" + amount + " as float)*(1000+" + thousandths + ")/1000+0.49,0)";
}

}  // namespace standards
