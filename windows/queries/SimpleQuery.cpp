/*
 * Turns one field, operator and value into a SELECT of keys, or into a refusal. The value is
 * split, checked against the field's type and translated into codes; then the column is guarded
 * against nulls, the comparison is written and the tables are joined around it. The first value
 * that fails ends the work with an empty query.
 */
#include "queries/SimpleQuery.h"

#include <QDate>
#include <cmath>

#include "queries/KeyQuery.h"
#include "queries/QueryCondition.h"

namespace queries {

namespace {

bool isDate(const QString& text) {
    return QDate::fromString(text, "yyyy-M-d").isValid();
}

bool isNumeric(const QString& text) {
    bool ok = false;
    const double number = text.toDouble(&ok);
    return ok && std::isfinite(number);
}

QString comparison(const SimpleQuery& asked) {
    // Indexed by Oper, so the order must match the enum. Only the first six operators get here;
    // the others have their own branches below.
    static const char* const signs[] = {" = ", " > ", " >= ", " < ", " <> ", " <= "};
    // An equal long text is one that fits the pattern.
    if (asked.field.type == common::Field::Memo && asked.oper == SimpleQuery::Equal) return " like ";
    if (asked.field.type == common::Field::Memo && asked.oper == SimpleQuery::NotEqual) return " not like ";
    return signs[asked.oper];
}

}  // namespace

// Each caption stands at the index of its Oper; both lists must change together.
const QStringList& SimpleQuery::operators() {
    static const QStringList captions{"等于",      "大于",        "大于等于",     "小于",   "不等于",
                                      "小于等于",  "子串函数",    "左包含",       "右包含", "在...中",
                                      "不在...中", "介于...之间", "不介于...之间"};
    return captions;
}

ComposedQuery ComposeJdcxQuery(const common::CodeBook& codes, const SimpleQuery& asked) {
    const common::Field& field = asked.field;
    const common::SetTable set(asked.SetID, asked.typeId);
    const QString main = set.main().name(), table = set.name();
    const auto is = [&](std::initializer_list<SimpleQuery::Oper> opers) {
        return std::ranges::find(opers, asked.oper) != opers.end();
    };
    using enum SimpleQuery::Oper;
    // Relies on In, NotIn, Between and NotBetween being the last of the enum.
    const bool isList = asked.oper >= In, isNumber = field.isNumber(), isPattern = is({Sub, Left, Right});

    QStringList values;
    // A full-width comma separates too: "1，5" gives 1 and 5. Without a list operator, commas stay
    // part of the value.
    for (const QString& each :
         isList ? QString(asked.value).replace("，", ",").split(',') : QStringList(asked.value)) {
        const QString value = each.trimmed();
        if (isNumber && !isPattern && !isNumeric(value)) return {{}, "你输入的不是有效数据！"};
        if (field.isDate() && !isPattern && !value.isEmpty() && !isDate(value))
            return {{}, "你输入的不是日期型数据！"};
        const QStringList meant =
            field.isCoded() ? codesMeant(codes, field.codeClass, value, isPattern) : QStringList(value);
        // codesMeant gives the typed text back when nothing is called so, hence meant[0] exists
        // and an unknown text is refused here. Patterns skip this, as part of a code need not be a
        // code.
        if (field.isCoded() && !isPattern && !value.isEmpty() && !codes.knows(field.codeClass, meant[0]))
            return {{}, "“" + field.caption + "”没有代码“" + value + "”。"};
        // Only equality and patterns can mean several codes.
        is({Equal, NotEqual, In, NotIn}) || isPattern ? values += meant : values << meant.last();
    }
    if (SimpleQuery::isRange(asked.oper)) {
        if (values.size() != 2) return {{}, "你输入的不是有效数据！"};
        orderBounds(field, values);
    }

    const QString column = table + "." + field.name;
    // NULL meets neither = nor <>. With ISNULL, a missing number counts as 0 and does meet "<> 5".
    QString subject = "ISNULL(" + column + (isNumber && !isPattern ? ",0)" : ",'')");
    // A missing date is no early one.
    if (field.isDate() && !is({NotEqual, NotIn, NotBetween}) && !(is({Equal, In}) && values.contains("")))
        subject = isPattern ? "CONVERT(varchar(10)," + column + ",120)" : column;
    QStringList literals;
    for (const QString& value : values) literals << (isNumber ? value : common::quoted(value));
    const bool areSeveral = literals.size() > 1;
    QString meets;
    if (isPattern) {
        QStringList fits;
        // For "ab", Left gives 'ab%', Right '%ab' and Sub '%ab%'.
        for (const QString& value : values)
            fits << subject + " LIKE " +
                        common::quoted((asked.oper == Left ? "" : "%") + value +
                                       (asked.oper == Right ? "" : "%"));
        meets = areSeveral ? "(" + fits.join(" OR ") + ")" : fits[0];
    } else if (asked.oper == In || (asked.oper == Equal && areSeveral)) {
        meets = subject + " IN(" + literals.join(',') + ")";
    } else if (asked.oper == NotIn || (asked.oper == NotEqual && areSeveral)) {
        meets = subject + " NOT IN(" + literals.join(',') + ")";
    } else if (SimpleQuery::isRange(asked.oper)) {
        meets = subject + (asked.oper == Between ? " BETWEEN " : " NOT BETWEEN ") + literals.join(" AND ");
    } else {
        meets = subject + comparison(asked) + literals[0];
    }

    QString from = "Select " + set.key(main) + " From " + main;
    // The status test belongs in ON: in WHERE it would drop those without a current row, who must
    // stay with nulls. QueryResult::find looks for this text to give its hint on former records.
    if (!set.isMain()) {
        from += " LEFT JOIN " + table + " ON " + set.same(main, table);
        if (!asked.history) from += " AND Left(" + table + ".Status,1)='1'";
    }
    return {from + " Where " + meets, {}};
}

}  // namespace queries
