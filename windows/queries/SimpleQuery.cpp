#include "queries/SimpleQuery.h"

#include <QDate>
#include <cmath>

#include "queries/KeyQuery.h"

namespace queries {

namespace {

// A code by itself or by its description; of several that are called alike the last one.
QString codeOf(const common::CodeBook& codes, const QString& codeClass, const QString& typed) {
    if (typed.isEmpty() || codes.knows(codeClass, typed)) return typed;
    const QVector<common::CodeItem>& items = codes.items(codeClass);
    const auto named = std::find_if(items.rbegin(), items.rend(),
                                    [&](const common::CodeItem& item) { return item.description == typed; });
    return named == items.rend() ? typed : named->code;
}

bool isDate(const QString& text) {
    return QDate::fromString(text, "yyyy-M-d").isValid();
}

bool isNumeric(const QString& text) {
    bool ok = false;
    const double number = text.toDouble(&ok);
    return ok && std::isfinite(number);
}

QString comparison(const SimpleQuery& asked) {
    static const char* const signs[] = {" = ", " > ", " >= ", " < ", " <> ", " <= "};
    // An equal long text is one that fits the pattern.
    if (asked.field.type == common::Field::Memo && asked.oper == SimpleQuery::Equal) return " like ";
    if (asked.field.type == common::Field::Memo && asked.oper == SimpleQuery::NotEqual) return " not like ";
    return signs[asked.oper];
}

}  // namespace

const QStringList& SimpleQuery::operators() {
    static const QStringList captions{"等于",      "大于",        "大于等于",     "小于",   "不等于",
                                      "小于等于",  "子串函数",    "左包含",       "右包含", "在...中",
                                      "不在...中", "介于...之间", "不介于...之间"};
    return captions;
}

ComposedQuery ComposeJdcxQuery(const common::CodeBook& codes, const SimpleQuery& asked) {
    const common::Field& field = asked.field;
    const common::SetTable set(asked.SetID, asked.typeId);
    const QString main = mainSetOf(asked.typeId).name(), table = set.name();
    const bool isList = asked.oper >= SimpleQuery::In, isNumber = field.isNumber();
    const bool isPattern = asked.oper >= SimpleQuery::Sub && !isList;

    QStringList values =
        isList ? QString(asked.value).replace("，", ",").split(',') : QStringList(asked.value);
    for (QString& value : values) {
        if (field.isCoded()) value = codeOf(codes, field.codeClass, value.trimmed());
        if (isNumber) value = value.trimmed();
        if (isNumber && !isPattern && !isNumeric(value)) return {{}, "你输入的不是有效数据！"};
        if (field.isDate() && !isPattern && !value.isEmpty() && !isDate(value.trimmed()))
            return {{}, "你输入的不是日期型数据！"};
    }
    if (SimpleQuery::isRange(asked.oper) && values.size() != 2) return {{}, "你输入的不是有效数据！"};

    const auto literal = [&](const QString& value) { return isNumber ? value : common::quoted(value); };
    QStringList literals;
    for (const QString& value : values) literals << literal(value);
    QString meets;
    switch (asked.oper) {
        case SimpleQuery::Sub: meets = " LIKE " + common::quoted("%" + values[0] + "%"); break;
        case SimpleQuery::Left: meets = " LIKE " + common::quoted(values[0] + "%"); break;
        case SimpleQuery::Right: meets = " LIKE " + common::quoted("%" + values[0]); break;
        case SimpleQuery::In: meets = " IN(" + literals.join(',') + ")"; break;
        case SimpleQuery::NotIn: meets = " NOT IN(" + literals.join(',') + ")"; break;
        case SimpleQuery::Between: meets = " BETWEEN " + literals.join(" AND "); break;
        case SimpleQuery::NotBetween: meets = " NOT BETWEEN " + literals.join(" AND "); break;
        default: meets = comparison(asked) + literals[0];
    }

    QString from = "Select " + keyOf(asked.typeId, main) + " From " + main;
    if (!set.isMain()) {
        from += " LEFT JOIN " + table + " ON " + main + ".B0110=" + table + ".B0110";
        if (!isForUnits(asked.typeId)) from += " AND " + main + ".A0100=" + table + ".A0100";
        if (!asked.history) from += " AND Left(" + table + ".Status,1)='1'";
    }
    return {from + " Where ISNULL(" + table + "." + field.name + (isNumber && !isPattern ? ",0)" : ",'')") +
                meets,
            {}};
}

}  // namespace queries
