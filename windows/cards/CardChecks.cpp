/*
 * Checks what is typed into a card's boxes and words the refusals, and turns stored values into
 * the text a card shows. Typed text goes first against the limits of the field, then, when a named
 * view is in use, against the stricter ones of that view. An empty optional means there is no
 * objection. Nothing here keeps state.
 */
#include "cards/CardChecks.h"

#include <QDateTime>
#include <QLocale>
#include <limits>

#include "files/Files.h"

namespace cards {

namespace {

// The range of whole numbers, also named in the refusal.
constexpr int least = std::numeric_limits<int>::min(), greatest = std::numeric_limits<int>::max();

// Text that is no number gives 0, so the range checks don't report it as such.
double numberOf(QString text) {
    return text.remove(',').toDouble();  // 1,234.50 comes from spreadsheets
}

Refusal tooGreat(const QString& text, const QVariant& limit) {
    return {text + limit.toString(), "视图设置", desktop::Icon::Critical};
}

// Limits that a view sets beyond those of the field. Uncoded text is measured by length alone,
// numbers by value and decimals, and other types pass.
std::optional<Refusal> checkView(const QString& text, const common::Field& field,
                                 const clsViewParameters& view) {
    if (field.type == common::Field::Text && !field.isCoded()) {
        if (view.LimitLength > 0 && files::oldLength(text) > view.LimitLength)
            return tooGreat("大于视图设置的最大长度", view.LimitLength);
        return std::nullopt;
    }
    if (!field.isNumber()) return std::nullopt;
    const double value = numberOf(text);
    // A greatest value of 1 or less counts as no limit, and so does a least value of 0 or less.
    if (view.MaxValue > 1 && value > view.MaxValue) return tooGreat("大于视图设置的最大值", view.MaxValue);
    if (view.MinValue > 0 && value < view.MinValue) return tooGreat("小于视图设置的最大值", view.MinValue);
    // Counts the signs after the point: "12.345" has three and is refused when two are allowed.
    if (view.DecimalDigits > 0 && text.contains('.') && text.section('.', 1).size() > view.DecimalDigits)
        return tooGreat("大于视图设置的最大精度值", view.DecimalDigits);
    return std::nullopt;
}

}  // namespace

// Looks at the single sign only, not at its place: a minus in the middle of a number passes here.
// Types without a list of their own take everything.
bool ValidForType(const QString& sign, const common::Field& field) {
    switch (field.type) {
        case common::Field::Date:
        case common::Field::Month: return QString("0123456789-./年月日").contains(sign);
        case common::Field::Whole: return QString("0123456789-").contains(sign);
        case common::Field::Number: return QString("0123456789-.").contains(sign);
        default: return true;
    }
}

bool isOnlyShown(const common::Field& field) {
    return common::isOrderMark(field) ||
           QStringList{"B001.B0105", "A059.C5901"}.contains(field.set + "." + field.name);
}

std::optional<Refusal> CheckFieldBox(const QString& text, const common::Field& field,
                                     const clsViewParameters& view) {
    // Empty text is never refused here, and coded fields are left to the check of their code.
    if (text.trimmed().isEmpty() || field.isCoded()) return std::nullopt;
    // Only whole numbers are held to the int range; for other types the 0 always passes. A double
    // is used so that 3000000000 can be compared without overflowing.
    const double value = field.type == common::Field::Whole ? numberOf(text) : 0;
    if (value < least || value > greatest)
        return Refusal{
            QString("输入值不合法\n“%1”要在 %2 到 %3 之间。").arg(field.caption).arg(least).arg(greatest),
            "信息提示"};
    if (field.type == common::Field::Text && field.length > 0 &&
        files::oldLength(text.trimmed()) > field.length)
        return Refusal{QString("长度超长，最长为%1字符").arg(field.length), "长度检测",
                       desktop::Icon::Critical};
    return view.ViewName.isEmpty() ? std::nullopt : checkView(text, field, view);
}

Refusal refusedValue(const common::FieldValues& texts, const common::Field& field, const QString& typed,
                     const QString& reason) {
    if (field.isDate()) return {"日期不合法！\n" + reason, "提示信息"};
    if (!field.isCoded()) return {"输入值不合法\n" + reason, "信息提示"};
    const common::CodeItem* known = texts.codes().find(field.codeClass, typed);
    if (!known) return {"【" + field.caption + "】的代码值不存在\n" + reason, "数据检测"};
    // A code with others below it is refused unless it may be entered itself or its class begins
    // with U.
    if (known->hasChildren && !known->mayBeEntered && !field.codeClass.startsWith('U'))
        return {"请录入到代码的最底层", "数据录入"};
    return {reason, "数据检测"};
}

QString cardText(const common::FieldValues& texts, const common::Field& field, const QVariant& value,
                 const QString& dateFormat) {
    if (field.isDate() && value.isValid() && !dateFormat.isEmpty())
        return QLocale::c().toString(value.toDateTime(), QString(dateFormat).toLower().replace('m', 'M'));
    const QString text = texts.text(field, value);
    if (!field.isNumber()) return text;
    // A bare "0" leaves the box empty, while "0.00" stays as it is.
    if (text == "0") return {};
    if (text.toDouble() == 0) return text;
    // The zero before the point is dropped: "0.50" becomes ".50" and "-0.50" becomes "-.50".
    return text.startsWith("0.") ? text.mid(1) : text.startsWith("-0.") ? "-" + text.mid(2) : text;
}

}  // namespace cards
