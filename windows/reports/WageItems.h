#pragma once

#include "common/WageAmounts.h"
#include "forms/Form.h"

namespace reports {

// A part of the wage as papers show it: what it is called, and its present and former amount in the language
// of forms.
struct WageItem {
    QString caption, now, former;
    QString field = {};  // empty: several
};

// Everything that these fields of wages add up to, and those of the main record that only the wage before the
// reform had. Where the recorded total says more than its parts, the rest is an item of its own.
std::vector<WageItem> wageItems(const QVector<common::Field>& amounts, const QVector<common::Field>& former,
                                bool hasWhole);
// These fields of the main record, as far as the user may see them.
QVector<common::Field> formerAmounts(ado::Connection& cn, const QString& category,
                                     const common::Rights& rights);

// What the second of two sums has more. Who had no wage before, or none that is known, has no increase.
QString increase(const QString& before, const QString& now);

// What a form may say of them without naming any: 工资合计, 原工资合计, and between them 增资额. Names of the
// form's own stay.
void addWageNames(forms::Form& form, const std::vector<WageItem>& items);

}  // namespace reports
