/*
 * Finds the persons of a category who reach their retirement age up to a given day. Rules from the
 * database sort them into kinds of staff; sex, kind and month of birth give the age, and the age
 * gives the day. The query only narrows the candidates by birth, and the day itself decides.
 */
#include "retirewatch/Retirements.h"

#include <algorithm>

namespace retirewatch {

RetirementAges::RetirementAges(ado::Connection& cn) {
    for (const ado::Row row : cn.Execute("select sex,staff,born,months from sr_retireage")) {
        const int months = int(row.integer("months"));
        ages_[row.text("sex").trimmed() + row.text("staff")][int(row.integer("born"))] = months;
        lowest_ = lowest_ == 0 ? months : std::min(lowest_, months);
    }
}

int RetirementAges::months(const QString& sex, const QString& staff, const QDate& born) const {
    const auto ages = ages_.constFind(sex.trimmed() + staff);
    if (ages == ages_.constEnd()) return 0;
    // The last step at or before the month of birth holds: with steps at 196501 and 196505, March
    // 1965 gets the first.
    const auto next = ages->upper_bound(born.year() * 100 + born.month());
    return next == ages->begin() ? 0 : std::prev(next)->second;
}

QVector<Retirement> retirements(ado::Connection& cn, const QString& category, const QString& condition,
                                const QDate& until) {
    const QString main = common::SetTable("A001", category).name();
    QString staff;
    // In a case the first condition that holds wins, so the order of these rows matters.
    for (const ado::Row row : cn.Execute(
             "select staff,limitexpr from sr_retirestaff where typeid=? order by ordersame", {category}))
        staff += " when " + common::withMainSet(row.text(1), main) + " then " + common::quoted(row.text(0));
    QVector<Retirement> out;
    if (staff.isEmpty()) return out;

    const RetirementAges ages(cn);
    // The brackets keep an "or" within the condition from undoing the limit on birth.
    for (const ado::Row row :
         cn.Execute("select B0110,A0100,E0122,A0101,A0107,A0111,case" + staff + " end staff from " + main +
                        " where A0111<=?" + (condition.isEmpty() ? QString() : " and (" + condition + ")"),
                    {ages.latestBirth(until).startOfDay()})) {
        Retirement each{{row.text("B0110"), row.text("A0100")},
                        row.text("E0122"),
                        row.text("A0101"),
                        row.text("A0107"),
                        row.text("staff"),
                        row.date("A0111").date(),
                        {}};
        each.age = ages.months(each.sex, each.staff, each.born);
        each.day = each.born.addMonths(each.age);
        // With the unknown age 0 the day would be the day of birth and pass the comparison.
        if (each.age > 0 && each.day <= until) out << each;
    }
    std::stable_sort(out.begin(), out.end(), [](const auto& a, const auto& b) { return a.day < b.day; });
    return out;
}

}  // namespace retirewatch
