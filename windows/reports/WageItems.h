#pragma once

#include "common/WageAmounts.h"
#include "forms/Form.h"

namespace reports {

// A part of the wage as papers show it: what it is called, and its amount in the language of forms. In front
// of each field stands "#": nothing for the present wage, 原 for the former one.
struct WageItem {
    QString caption, amount;
    QString now() const { return QString(amount).remove('#'); }
    QString former() const { return QString(amount).replace('#', "原"); }
};

// Everything that these fields add up to. Where the recorded total says more than its parts, the rest is an
// item of its own.
std::vector<WageItem> wageItems(const QVector<common::Field>& amounts, bool hasWhole);

// What the second of two sums has more. Who had no wage before, or none that is known, has no increase.
QString increase(const QString& before, const QString& now);

// What a form may say of them without naming any: 工资合计, 原工资合计, and between them 增资额. Names of the
// form's own stay.
void addWageNames(forms::Form& form, const std::vector<WageItem>& items);

}  // namespace reports
