/*
 * Writes formulas in the language of forms from lists of wage fields; nothing is calculated here.
 * wageItems gives each field a present and a former text, formerAmounts finds the fields that can
 * serve as its former ones, and addWageNames joins the texts of the items into sums that the form
 * then knows by name. A former amount goes by the field's name with 原 in front.
 */
#include "reports/WageItems.h"

#include <algorithm>

#include "common/FormerWage.h"

namespace reports {

std::vector<WageItem> wageItems(const QVector<common::Field>& amounts, const QVector<common::Field>& former,
                                bool hasWhole) {
    std::vector<WageItem> out;
    // The 0 keeps the bracketed sum in rest complete when there are no parts.
    QStringList now{"0"}, before{"0"};
    for (const common::Field& field : former) {
        out.push_back({field.caption, "''", "原" + field.name, field.name});
        before << "空为(原" + field.name + ",0)";
    }
    for (const common::Field& field : amounts) {
        out.push_back({field.caption, field.name, "原" + field.name, field.name});
        now << "空为(" + field.name + ",0)";
        before << "空为(原" + field.name + ",0)";
    }
    // The condition is a product, so it fails when the total is missing or 0 as well as when the
    // parts reach it. A total of 3000 with parts of 2800 gives 3000*200<>0 and a rest of 200; a
    // total of 0 gives 0.
    const auto rest = [](const QString& whole, const QStringList& parts) {
        const QString sum = "(空为(" + whole + ",0)-(" + parts.join('+') + "))";
        return "若(空为(" + whole + ",0)*" + sum + "<>0," + sum + ")";
    };
    if (hasWhole)
        out.push_back(
            {amounts.isEmpty() ? "工资总额" : "其他工资", rest("C5877", now), rest("原C5877", before)});
    return out;
}

QVector<common::Field> formerAmounts(ado::Connection& cn, const QString& category,
                                     const common::Rights& rights) {
    const QStringList parts = common::FormerWage(category).parts();
    QVector<common::Field> out;
    if (parts.isEmpty()) return out;
    for (const common::Field& field : common::readFields(cn, {"A001", category}, rights))
        if (parts.contains(field.name)) out << field;
    // Brings the fields into the order of parts(), whatever order they were read in.
    std::ranges::sort(out, {}, [&](const common::Field& field) { return parts.indexOf(field.name); });
    return out;
}

// The first text stands behind a minus without brackets, so it must be a single name or bracketed:
// a+b would take off a and add b.
QString increase(const QString& before, const QString& now) {
    return QString("若(空为(%1,0)<>0,空为(%2,0)-%1)").arg(before, now);
}

void addWageNames(forms::Form& form, const std::vector<WageItem>& items) {
    QStringList now, former;
    for (const WageItem& item : items) now << item.now, former << item.former;
    const auto add = [&](const QString& name, const QString& value) {
        if (!form.names.contains(name)) form.names[name] = standards::parseValue(value);
    };
    if (items.empty()) return;
    add("工资合计", now.join('+'));
    add("原工资合计", former.join('+'));
    add("增资额", increase("原工资合计", "工资合计"));
}

}  // namespace reports
