/*
 * Sorts the number fields of the wage set A058 into amounts and the totals that add them up, and
 * keeps both in step when rows are written. The constructor fills the two lists, which stay
 * unchanged afterwards. following() picks the totals that a write touches; totals() applies it to
 * a row in memory, assignments() to many rows in SQL. requireAgreement() handles the opposite
 * case, a total written without its parts.
 */
#include "common/WageAmounts.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "common/Refuse.h"
#include "common/TransferMark.h"

namespace common {

namespace {

constexpr auto wholeWage = "C5877", increase = "E5881";
const QStringList welfarePosts{"A023", "A024"};

// The fields that a formula such as "A058.E5803+A058.E5805" adds up; none when it does anything else.
QStringList summands(const QString& formula) {
    static const QRegularExpression summand(R"(^\s*A058(?:[A-Z]\d{3})?\.([A-Z]\d{4})\s*$)",
                                            QRegularExpression::CaseInsensitiveOption);
    QStringList out;
    for (const QString& part : formula.split('+')) {
        const QRegularExpressionMatch found = summand.match(part);
        // One part of another kind, as in "A058.E5803*2+A058.E5805", makes the whole formula count
        // as none, so no incomplete sum gets into a total.
        if (!found.hasMatch()) return {};
        out << found.captured(1).toUpper();
    }
    return out;
}

}  // namespace

WageAmounts::WageAmounts(ado::Connection& cn, const SetTable& table) {
    if (table.set() != "A058") return;
    for (const Field& field : readFields(cn, table, Rights::everything())) {
        // E5881 goes into neither list: no sum counts it, and a basic wage whose formula names it
        // is dropped below.
        if (!field.isNumber() || field.name == increase) continue;
        if (isTotal(table, field.name))
            totals_.push_back({field, field.name == basicWage ? summands(field.formula) : QStringList()});
        else
            amounts_ << field;
    }
    // Only now is amounts_ complete. Totals aren't in it, so C5877 doesn't count C5804 on top of
    // its parts.
    const QStringList all = names();
    for (Total& total : totals_)
        if (total.field.name == wholeWage) total.parts = all;
    // Another formula is left to who computes it.
    std::erase_if(totals_, [&](const Total& total) {
        // Empty parts need their own test, because all_of is true for them.
        return total.parts.isEmpty() ||
               !std::ranges::all_of(total.parts, [&](const QString& part) { return all.contains(part); });
    });
}

QStringList WageAmounts::names() const {
    QStringList out;
    for (const Field& field : amounts_) out << field.name;
    return out;
}

bool WageAmounts::addsUp(const QString& field) const {
    return std::ranges::any_of(totals_, [&](const Total& total) { return total.field.name == field; });
}

QStringList WageAmounts::basicParts() const {
    for (const Total& total : totals_)
        if (total.field.name == basicWage) return total.parts;
    return {};
}

bool WageAmounts::hasWhole() const {
    return addsUp(wholeWage);
}

QString WageAmounts::sum(const QString& row) const {
    // The leading 0 keeps the SQL valid without amounts; isnull keeps one empty field from making
    // the sum null.
    QString out = "0";
    for (const Field& field : amounts_) out += "+isnull(" + row + field.name + ",0)";
    return "(" + out + ")";
}

std::vector<WageAmounts::Total> WageAmounts::following(const QStringList& written) const {
    std::vector<Total> out;
    for (const Total& total : totals_)
        if (!written.contains(total.field.name) &&
            std::ranges::any_of(total.parts, [&](const QString& part) { return written.contains(part); }))
            out.push_back(total);
    return out;
}

QVector<Field> WageAmounts::totals(const QStringList& written) const {
    QVector<Field> out;
    for (const Total& total : following(written)) out << total.field;
    return out;
}

double WageAmounts::sumOf(const Total& total, const Values& row) {
    double sum = 0;
    for (const QString& part : total.parts) sum += row.value(part).toDouble();
    // Rounding to cents removes the remainders of binary fractions, on which the exact comparison
    // in requireAgreement() would fail.
    return std::round(sum * 100) / 100;
}

Values WageAmounts::totals(const QStringList& written, const Values& row) const {
    Values out;
    for (const Total& total : following(written)) out[total.field.name] = sumOf(total, row);
    return out;
}

void WageAmounts::requireAgreement(const Values& written, const Values& row) const {
    for (const Total& total : totals_) {
        const auto isWritten = [&](const QString& part) { return written.contains(part); };
        // Zero counts as unknown, like an empty field. With 1000 and 200.5 in the row a total of
        // 1300 is refused; with zeros only it passes.
        const auto isKnown = [&](const QString& part) { return row.value(part).toDouble() != 0; };
        if (!written.contains(total.field.name) || std::ranges::any_of(total.parts, isWritten) ||
            std::ranges::none_of(total.parts, isKnown))
            continue;
        const double sum = sumOf(total, row);
        if (written[total.field.name].toDouble() != sum)
            refuse(QString("“%1”是各项金额的合计（%2），请修改其中的金额。")
                       .arg(total.field.caption, QString::number(sum, 'f', 2)));
    }
}

QString WageAmounts::assignments(const QMap<QString, QString>& written, const QString& row) const {
    QString out;
    for (const auto& [total, parts] : following(written.keys())) {
        QStringList sum;
        // An update reads the old row on its right side, so a part written by the same statement
        // must stand here with its new SQL, the others with their column.
        for (const QString& part : parts) sum << "isnull(" + written.value(part, row + part) + ",0)";
        // These marks must stay the same as in isSettled(); rows with another mark keep their
        // total.
        out += "," + total.name + "=case when isnull(" + row + "Status2,'') in ('','" + transferMark +
               "') then " + sum.join('+') + " else " + row + total.name + " end";
    }
    return out;
}

bool WageAmounts::isTotal(const SetTable& table, const QString& field) {
    // For A023 and A024 the constructor therefore takes C5877 as an amount, and hasWhole() is
    // false.
    return table.set() == "A058" &&
           (field == basicWage || (field == wholeWage && !welfarePosts.contains(table.category())));
}

bool WageAmounts::isSettled(const QString& mark) {
    return mark.isEmpty() || mark == transferMark;
}

}  // namespace common
