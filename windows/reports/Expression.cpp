/*
 * Turns the parsed nodes of a form's values into a tree of expressions and computes it for one
 * place after the other. Reading a node registers its fields in FormData, so the expressions must
 * be built before the data is loaded. Afterwards value walks the tree, aggregate runs over all
 * persons and shown makes a text of the result. An empty QVariant stands for what is missing.
 */
#include "reports/Expression.h"

#include <cmath>

namespace reports {

using standards::Node;

namespace {

bool isEmpty(const QVariant& value) {
    return !value.isValid() || (value.typeId() == QMetaType::QString && value.toString().isEmpty());
}
bool isDate(const QVariant& value) {
    return value.typeId() == QMetaType::QDate || value.typeId() == QMetaType::QDateTime;
}

// Codes are compared as texts; a number turns the other side into one. An empty value is only equal to
// another.
bool compared(const QString& sign, const QVariant& left, const QVariant& right) {
    // Two empty values fulfil =, <= and >=. An empty and a filled one fulfil <> and nothing else,
    // so an empty amount is not below 100.
    if (isEmpty(left) || isEmpty(right)) {
        const bool equal = isEmpty(left) == isEmpty(right);
        return sign == "<>" ? !equal : equal && sign.contains('=');
    }
    int order = 0;
    if (isDate(left) || isDate(right)) {
        const QDate a = left.toDate(), b = right.toDate();
        order = a < b ? -1 : b < a;
    } else if (left.typeId() == QMetaType::QString && right.typeId() == QMetaType::QString) {
        order = left.toString().compare(right.toString(), Qt::CaseInsensitive);
    } else {
        // The text 05 equals the number 5 here, while the texts 05 and 5 differ above.
        const double a = left.toDouble(), b = right.toDouble();
        order = a < b ? -1 : b < a;
    }
    if (sign == "=") return order == 0;
    if (sign == "<>") return order != 0;
    return (order < 0 && sign[0] == u'<') || (order > 0 && sign[0] == u'>') ||
           (order == 0 && sign.size() == 2);
}

// What is missing counts as 0 in a sum.
QVariant computed(QChar sign, const QVariant& left, const QVariant& right) {
    const bool missing = isEmpty(left) || isEmpty(right);
    // 5 + empty is 5 and empty - 5 is -5, but 5 * empty is empty, and so is the sum of two empty
    // values.
    if ((isEmpty(left) && isEmpty(right)) || (missing && (sign == u'*' || sign == u'/'))) return {};
    const double a = left.toDouble(), b = right.toDouble();
    switch (sign.unicode()) {
        case u'+': return a + b;
        case u'-': return a - b;
        case u'*': return a * b;
        default: return b == 0 ? QVariant() : a / b;
    }
}

}  // namespace

QString amountText(double amount) {
    // 12.004 becomes 12 and 12.5 becomes 12.50; the limit keeps out a text such as 12.00.
    const bool whole = std::abs(amount - std::round(amount)) < 0.005;
    return QString::number(whole ? std::round(amount) : amount, 'f', whole ? 0 : 2);
}

Expression::Expression(const Node& node, const forms::Form& form, FormData& data) {
    // Drops the parts read so far, so that a formula with one forbidden field is empty as a whole.
    if (!read(node, form, data)) *this = {};
}

bool Expression::read(const Node& node, const forms::Form& form, FormData& data) {
    name_ = node.text;
    switch (node.kind) {
        case Node::Number: kind_ = Constant, constant_ = node.text.toDouble(); return true;
        case Node::Text: kind_ = Constant, constant_ = node.text; return true;
        case Node::Field: former_ = node.former; break;
        // A name defined by the form goes before the built-in words and is read as its definition.
        // Definitions must not lead back to themselves, or the recursion has no end.
        case Node::Name:
            if (const auto own = form.names.constFind(name_); own != form.names.constEnd())
                return read(*own, form, data);
            if (name_ == "人数") {
                kind_ = Call;  // of everybody
                return true;
            }
            if (name_ == "今天" || name_ == "单位" || name_ == "类别" || name_ == "序号" || name_ == "照片") {
                kind_ = Word;
                return true;
            }
            former_ = name_.startsWith(u'原');
            // former_ serves as 0 or 1 here: 原e5805 becomes E5805, and e5805 loses no character.
            name_ = name_.mid(former_).toUpper();
            break;
        case Node::Operator:
        case Node::Call:
            kind_ = node.kind == Node::Call ? Call : Operator;
            for (const Node& part : node.parts)
                if (!parts_.emplace_back().read(part, form, data)) return false;
            return true;
    }
    kind_ = Field;
    field_ = data.use(name_);
    if (field_ >= 0 && former_) data.useFormer(field_);
    return field_ >= 0;
}

bool Expression::needsData() const {
    if (kind_ == Word) return name_ == "序号" || name_ == "照片";
    return kind_ == Field || name_ == "人数" || std::ranges::any_of(parts_, &Expression::needsData);
}

QVariant Expression::value(const FormData& data, const FormData::Place& place, const Report& report) const {
    const auto part = [&](size_t i) { return parts_[i].value(data, place, report); };
    switch (kind_) {
        case Nothing: return {};
        case Constant: return constant_;
        case Field: return data.value(field_, place, former_);
        // 序号 starts at 1 and counts records if the place lies in a set, otherwise persons. 照片 has
        // no value here; isPhoto tells it.
        case Word:
            return name_ == "今天"   ? QVariant(report.today)
                   : name_ == "单位" ? QVariant(report.place)
                   : name_ == "类别" ? QVariant(report.category)
                   : name_ == "序号" ? QVariant((place.set < 0 ? place.person : place.record) + 1)
                                     : QVariant();
        case Operator:
            if (name_ == "且") return part(0).toBool() && part(1).toBool();
            if (name_ == "或") return part(0).toBool() || part(1).toBool();
            if (name_[0] == u'=' || name_[0] == u'<' || name_[0] == u'>')
                return compared(name_, part(0), part(1));
            return computed(name_[0], part(0), part(1));
        case Call: break;
    }
    // These come before part(0) is computed, because 人数 may have no parts.
    if (name_ == "人数" || name_ == "合计" || name_ == "平均") return aggregate(data, report);
    // For other calls chosen gives back this very expression and the work goes on below. Null
    // means a choice without a fitting part.
    if (const Expression* one = chosen(data, place, report); one != this)
        return one ? one->value(data, place, report) : QVariant();
    const QVariant first = part(0);
    if (isEmpty(first)) return {};
    const QDate date = first.toDate();
    if (name_ == "年") return date.year();
    // 2012-12-15 gives 2013-01-01.
    if (name_ == "次月") return QDate(date.year(), date.month(), 1).addMonths(1);
    if (name_ == "日期") return date.toString(part(1).toString());
    // Somebody born on 1966-05-14 is 43 on 2010-05-13: 2010 - 1966 is 44, less 1 because 514 is
    // greater than 513.
    if (name_ == "岁")
        return report.today.year() - date.year() -
               (date.month() * 100 + date.day() > report.today.month() * 100 + report.today.day());
    if (name_ == "取整") return std::round(first.toDouble());
    const int length = part(1).toInt();
    return name_ == "左" ? first.toString().left(length) : first.toString().right(length);
}

QVariant Expression::aggregate(const FormData& data, const Report& report) const {
    const bool counts = name_ == "人数";
    // The condition is the first part of 人数, but the second of 合计 and 平均, whose first part is the
    // amount.
    const size_t condition = counts ? 0 : 1;
    double sum = 0;
    int count = 0;
    for (FormData::Place place; place.person < data.count(); ++place.person) {
        if (parts_.size() > condition && !parts_[condition].value(data, place, report).toBool()) continue;
        const QVariant value = counts ? QVariant(1) : parts_[0].value(data, place, report);
        // Whoever has no value isn't counted either: 300, empty and 500 have the average 400.
        if (isEmpty(value)) continue;
        sum += value.toDouble();
        ++count;
    }
    // Of nobody the average is empty, but the sum is 0.
    if (name_ == "平均") return count ? QVariant(sum / count) : QVariant();
    return counts ? QVariant(count) : QVariant(sum);
}

// The part that a choice comes down to; it is shown as it would be alone.
const Expression* Expression::chosen(const FormData& data, const FormData::Place& place,
                                     const Report& report) const {
    if (kind_ != Call || (name_ != "若" && name_ != "空为")) return this;
    const QVariant first = parts_[0].value(data, place, report);
    // 空为(a, b) takes part 0, or part 1 if a is empty. 若(c, a, b) takes part 1 if c holds, else
    // part 2, which may be absent.
    const size_t part = name_ == "空为" ? isEmpty(first) : first.toBool() ? 1 : 2;
    return part < parts_.size() ? parts_[part].chosen(data, place, report) : nullptr;
}

Expression::Shown Expression::shown(const FormData& data, const FormData::Place& place,
                                    const Report& report) const {
    const Expression* shown = chosen(data, place, report);
    const QVariant value = shown ? shown->value(data, place, report) : QVariant();
    if (isEmpty(value)) return {};
    // FormData knows the name behind a code and the format of a date; the bare value would show
    // neither.
    if (shown->kind_ == Field && !data.field(shown->field_).isNumber())
        return {data.text(shown->field_, place, shown->former_)};
    if (isDate(value)) return {value.toDate().toString("yyyy-MM-dd")};
    if (value.typeId() == QMetaType::QString) return {value.toString()};
    return {amountText(value.toDouble()), true};
}

}  // namespace reports
