#include "common/Identity.h"

#include <QRegularExpression>

#include "common/Categories.h"
#include "common/CodeBook.h"
#include "common/Tables.h"

namespace common {

namespace {

// The last character of a number proves the others.
QChar proofOf(const QString& number) {
    int sum = 0;
    for (int i = 0; i < 17; ++i) sum += number[i].digitValue() * ((1 << (17 - i)) % 11);
    return "10X98765432"[sum % 11];
}

}  // namespace

Identity::Identity(const Values& main)
    : name(main.value("A0101").toString().trimmed()),
      number(main.value("C0139").toString().trimmed().toUpper()),
      birthday(main.value("A0111").toDate()) {}

QString Identity::mistake() const {
    static const QRegularExpression form("^[0-9]{17}[0-9X]$"), former("^[0-9]{15}$");
    if (number.isEmpty()) return {};
    const bool isFormer = former.match(number).hasMatch();
    if (!isFormer && !form.match(number).hasMatch()) return "身份证号应为18位";
    const QDate born = QDate::fromString(isFormer ? "19" + number.mid(6, 6) : number.mid(6, 8), "yyyyMMdd");
    // The first may stand for its month.
    const bool isMonth = birthday.day() == 1 && birthday == QDate(born.year(), born.month(), 1);
    if (birthday.isValid() && born != birthday && !isMonth) return "身份证号与出生日期不符";
    return isFormer || number.back() == proofOf(number) ? "" : "身份证号有错，校验码不符";
}

bool Identity::isAnother(const Identity& other) const {
    const auto differ = [](const auto& one, const auto& two) {
        return one != two && one != std::decay_t<decltype(one)>() && two != std::decay_t<decltype(two)>();
    };
    return differ(name, other.name) && (differ(number, other.number) || differ(birthday, other.birthday));
}

QStringList Identity::others(ado::Connection& cn, const PersonKey& himself, const Rights& rights) const {
    QStringList same, out;
    QVariantList values{himself.person};
    if (!number.isEmpty()) {
        same << "C0139=?";
        values << number;
    }
    if (!name.isEmpty() && birthday.isValid()) {
        same << "A0101=? and A0111=?";
        values << name << birthday.startOfDay();
    }
    if (same.isEmpty()) return {};
    const CodeBook codes(cn);
    for (const QString& category : categoriesWith(cn, "A001")) {
        const SetTable main("A001", category);
        if (!hasColumn(cn, main.name(), "C0139")) continue;
        const QString clause = rights.TYPE_PRIV.has(category) ? rights.clause(main) : "1=0",
                      seen = clause.isEmpty() ? "1" : "case when " + clause + " then 1 else 0 end";
        for (const ado::Row row :
             cn.Execute("select A0101,B0110," + seen + " from " + main.name() + " where A0100<>? and (" +
                            same.join(" or ") + ") order by ID",
                        values))
            out << (row.integer(2) == 0
                        ? QString("其他单位或类别的一名人员")
                        : row.text(0).trimmed() + "（" + codes.description("UN", row.text(1)) + "，" +
                              categoryName(cn, category) + "）");
    }
    return out;
}

}  // namespace common
