#include "reports/WageItems.h"

namespace reports {

std::vector<WageItem> wageItems(const QVector<common::Field>& amounts, bool hasWhole) {
    std::vector<WageItem> out;
    QStringList parts{"0"};
    for (const common::Field& field : amounts) {
        out.push_back({field.caption, "#" + field.name});
        parts << "空为(#" + field.name + ",0)";
    }
    const QString rest = "(空为(#C5877,0)-(" + parts.join('+') + "))";
    if (hasWhole)
        out.push_back(
            {out.empty() ? "工资总额" : "其他工资", "若(空为(#C5877,0)*" + rest + "<>0," + rest + ")"});
    return out;
}

QString increase(const QString& before, const QString& now) {
    return QString("若(空为(%1,0)<>0,空为(%2,0)-%1)").arg(before, now);
}

void addWageNames(forms::Form& form, const std::vector<WageItem>& items) {
    QStringList now, former;
    for (const WageItem& item : items) now << item.now(), former << item.former();
    const auto add = [&](const QString& name, const QString& value) {
        if (!form.names.contains(name)) form.names[name] = standards::parseValue(value);
    };
    if (items.empty()) return;
    add("工资合计", now.join('+'));
    add("原工资合计", former.join('+'));
    add("增资额", increase("原工资合计", "工资合计"));
}

}  // namespace reports
