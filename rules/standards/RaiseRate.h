#pragma once

#include <QString>
#include <optional>

namespace standards {

// Some staff of institutions, teachers and nurses above all, have a raise rate of their own: thousandths as a
// text (C9539). Whoever has one is paid so much more than the standards for post, scale and probation. Only
// the post wage of field staff stays: it has standards of its own.

// Of an empty or a negative text it is 0, of one that can't be read there is none.
std::optional<double> raiseRate(const QString& text);
bool isFieldStaff(const QString& group);  // by the special group A8100

// A fraction from a hundredth on goes up to the next yuan.
int raised(double amount, double thousandths);
int addTenPercent(const QString& vOriValue);

// The same in statements. The rate of a text that can't be read is null.
QString raiseRateSql(const QString& text);
QString raisedSql(const QString& amount, const QString& thousandths);

}  // namespace standards
