/*
 * Turns the lines of a query into SQL and says beforehand what is wrong with them. queriedSets()
 * and operatorsFor() supply what can be chosen; refusal() checks the lines; keyQuery() then groups
 * neighbouring lines that mean one row, writes each with comparisonText() and puts the groups
 * together with their brackets. refusal() has to come first, since the SQL part takes the number
 * of values for granted. codesMeant() is used by the check and by the SQL alike, so both read a
 * typed code in the same way.
 */
#include "queries/QueryCondition.h"

#include "common/Categories.h"
#include "queries/KeyQuery.h"

namespace queries {

namespace {

QVector<Operator> chosen(std::initializer_list<Operator::Kind> kinds) {
    // The kind is used as index below, so the order here must be that of Operator::Kind. A new
    // kind needs its place in both.
    static const QVector<Operator> all = {{Operator::Equal, "等于"},
                                          {Operator::NotEqual, "不等于"},
                                          {Operator::Greater, "大于"},
                                          {Operator::GreaterEqual, "大于等于"},
                                          {Operator::Less, "小于"},
                                          {Operator::LessEqual, "小于等于"},
                                          {Operator::Contains, "包含"},
                                          {Operator::Begins, "左包含"},
                                          {Operator::Ends, "右包含"},
                                          {Operator::Empty, "为空"},
                                          {Operator::NotEmpty, "不为空"},
                                          {Operator::In, "在...中"},
                                          {Operator::NotIn, "不在...中"},
                                          {Operator::Between, "介于...之间"},
                                          {Operator::NotBetween, "不介于...之间"}};
    QVector<Operator> out;
    for (const Operator::Kind kind : kinds) out << all[kind];
    return out;
}

QStringList typedValues(const Comparison& line) {
    // Leans on the order of the kinds: In and those behind it take several values. For the others
    // a comma is part of the value: "a,b" is one text with Equal, two values with In.
    if (line.kind < Operator::In) return {line.value.trimmed()};
    // The full-width comma of Chinese keyboards separates too.
    return common::listEntries(QString(line.value).replace("，", ","));
}

bool isPattern(Operator::Kind kind) {
    return kind == Operator::Contains || kind == Operator::Begins || kind == Operator::Ends;
}

bool isRange(Operator::Kind kind) {
    return kind == Operator::Between || kind == Operator::NotBetween;
}

bool isNegative(Operator::Kind kind) {
    // These are met by a field that has no value, as it differs from whatever was typed.
    return kind == Operator::NotEqual || kind == Operator::NotIn || kind == Operator::NotBetween;
}

QStringList literals(const Comparison& line, const common::CodeBook& codes) {
    QStringList out;
    for (const QString& typed : typedValues(line)) {
        const QVariant value =
            line.field.isCoded() ? QVariant() : common::FieldValues(codes).read(line.field, typed).value;
        if (line.field.isCoded())
            for (const QString& code : codesMeant(codes, line.field.codeClass, typed))
                out << common::quoted(code);
        else if (line.field.isNumber())
            out << value.toString();
        else
            out << common::quoted(line.field.isDate() ? value.toDate().toString(Qt::ISODate)
                                                      : value.toString());
    }
    // Dates are ordered as quoted ISO text, where the order of the letters is that of the days;
    // numbers stand without quotes, so they can be compared as amounts.
    if (isRange(line.kind)) orderBounds(line.field, out);
    return out;
}

QString patternText(const QString& column, const Comparison& line, const common::CodeBook& codes) {
    // "ab" becomes 'ab%' for Begins, '%ab' for Ends and '%ab%' for Contains. Wildcards that the
    // user typed are escaped, so they count as plain characters.
    const QString before = line.kind == Operator::Begins ? "" : "%",
                  behind = line.kind == Operator::Ends ? "" : "%", typed = line.value.trimmed();
    QStringList fits;
    for (const QString& text :
         line.field.isCoded() ? codesMeant(codes, line.field.codeClass, typed, true) : QStringList(typed))
        fits << column + " like " + common::quoted(before + common::escapedLike(text) + behind);
    return "(" + fits.join(" or ") + ")";
}

// A missing amount counts as 0. Any other field without a value differs from every value and meets no other
// comparison.
QString comparisonText(const QString& column, const Comparison& line, const common::CodeBook& codes) {
    const bool isNumber = line.field.isNumber();
    const QString filled = "isnull(" + column + (isNumber ? ",0)" : ",'')"),
                  empty = isNumber ? column + " is null" : filled + "=''";
    // Emptiness is settled before literals() is called, as there is no value to read.
    if (line.kind == Operator::Empty) return empty;
    if (line.kind == Operator::NotEmpty) return "not " + empty;
    if (isPattern(line.kind)) return patternText(column, line, codes);
    // In SQL a null compared with anything is neither true nor false, and "not in" would lose the
    // row. With the null filled, "not in ('x')" holds for it. The other comparisons on texts and
    // dates keep the bare column, so that a null fails them.
    const QString subject = isNumber || isNegative(line.kind) ? filled : column;
    const QStringList values = literals(line, codes);
    switch (line.kind) {
        case Operator::Greater: return subject + ">" + values[0];
        case Operator::GreaterEqual: return subject + ">=" + values[0];
        case Operator::Less: return subject + "<" + values[0];
        case Operator::LessEqual: return subject + "<=" + values[0];
        case Operator::Between: return subject + " between " + values.join(" and ");
        case Operator::NotBetween: return subject + " not between " + values.join(" and ");
        case Operator::NotEqual:
        case Operator::NotIn: return subject + " not in (" + values.join(',') + ")";
        // Equal comes here too: one typed name may stand for several codes, and "in" with a single
        // value is the same as "=".
        default: return subject + " in (" + values.join(',') + ")";
    }
}

QString refusalOf(const Comparison& line, const common::CodeBook& codes) {
    const QString name = "“" + line.field.caption + "”";
    const QStringList values = typedValues(line);
    // Must come before the test for missing values, which these two kinds don't have.
    if (line.kind == Operator::Empty || line.kind == Operator::NotEmpty) return {};
    if (values.join("").isEmpty()) return name + "还没有填写值。";
    if (isRange(line.kind) && values.size() != 2) return name + "要填两个值，用逗号隔开。";
    // A part of a value needn't be a valid value itself: a piece of a code or text would fail the
    // check below.
    if (isPattern(line.kind)) return {};
    for (const QString& value : values) {
        // A query may ask for upper codes too, which no record can hold, and for all that are called alike.
        const bool isKnown =
            line.field.isCoded() &&
            codes.knows(line.field.codeClass, codesMeant(codes, line.field.codeClass, value)[0]);
        const common::Checked checked = common::FieldValues(codes).read(line.field, value);
        if (!isKnown && !checked.ok()) return checked.refusal;
    }
    return {};
}

// Persons without a row of a set have no value in it.
bool isMetWithoutValue(const Comparison& line) {
    // Missing amounts count as 0, so a number can be met without a row: "less than 5" holds for a
    // person who has none. NotEmpty is the exception, as it asks for the value to be there.
    return line.kind == Operator::Empty || isNegative(line.kind) ||
           (line.field.isNumber() && line.kind != Operator::NotEmpty);
}

// Neighbouring lines on one set, joined with "并且", ask for one and the same row of it. A second value for a
// field of it is that of another row: "合格" in 2026 and "合格" in 2025.
bool asksSameRow(const QVector<Comparison>& lines, int from, int next) {
    const Comparison &before = lines[next - 1], &line = lines[next];
    // Just Equal and Between start another row. Limits such as ">= 2" and "<= 5" on one field stay
    // together and must hold for the same row.
    const bool isOther = (line.kind == Operator::Equal || line.kind == Operator::Between) &&
                         std::any_of(lines.begin() + from, lines.begin() + next, [&](const Comparison& each) {
                             return each.field.name == line.field.name;
                         });
    // A group becomes one sub-select with its lines joined by "and", so an "or" or a bracket
    // between two lines has to end it.
    return before.field.set == line.field.set && !line.isOr && before.closes == 0 && line.opens == 0 &&
           !isOther;
}

}  // namespace

QStringList codesMeant(const common::CodeBook& codes, const QString& codeClass, const QString& typed,
                       bool isPart) {
    // From the surest reading to the weakest: the code itself, all items of exactly this
    // description, then the single item that the text begins. If none fits, the text comes back
    // unchanged, and the caller finds out that it is unknown.
    const common::CodeItem* code = isPart ? codes.find(codeClass, typed) : codes.typed(codeClass, typed);
    if (code || typed.isEmpty()) return {code ? code->code : typed};
    QStringList out;
    for (const common::CodeItem& item : codes.items(codeClass))
        if (item.description == typed) out << item.code;
    // Left out for a part, which is searched for as it stands. With two or more candidates nothing
    // is guessed.
    if (const auto begun = codes.beginning(codeClass, typed); out.isEmpty() && !isPart && begun.size() == 1)
        out << begun[0]->code;
    return out.isEmpty() ? QStringList(typed) : out;
}

void orderBounds(const common::Field& field, QStringList& bounds) {
    // Needs two bounds. SQL finds nothing between 9 and 3, so they are swapped; compared as
    // numbers, 10 comes after 9, which as text it wouldn't.
    if (field.isNumber() ? bounds[0].toDouble() > bounds[1].toDouble() : bounds[0] > bounds[1])
        bounds.swapItemsAt(0, 1);
}

common::Field unitField(const QString& set, const QString& codeClass) {
    common::Field out;
    out.set = set, out.name = "B0110", out.caption = "单位", out.codeClass = codeClass;
    return out;
}

QVector<QueriedSet> queriedSets(const common::Viewer& viewer, const QString& unitClass) {
    QStringList hidden;
    // The third character of Flag hides a field: "001" does, "010" and a missing flag don't. Names
    // are put in upper case because the search in the list below heeds case.
    for (const ado::Row row :
         viewer.Cn->Execute("select FieldName from sr_sourceitem where substring(isnull(Flag,''),3,1)='1'"))
        hidden << row.text(0).trimmed().toUpper();
    QVector<QueriedSet> out;
    for (const common::NamedSet& each : common::shownSets(viewer)) {
        const common::SetTable table(each.id, viewer.TypeID);
        QueriedSet set{each.id, each.name, {}};
        // The unit is put first by hand, with the code class that the caller names.
        if (table.isMain()) set.fields << unitField(table.set(), unitClass);
        for (const common::Field& field : common::readFields(*viewer.Cn, table, viewer.rights))
            if (!hidden.contains(field.name)) set.fields << field;
        out << set;
    }
    return out;
}

const QVector<Operator>& operatorsFor(const common::Field& field) {
    using enum Operator::Kind;
    // Built once and kept for the whole run, so returning references is sound and callers mustn't
    // expect a copy.
    static const QVector<Operator> coded = chosen({Equal, NotEqual, Begins, In, NotIn, Empty, NotEmpty});
    static const QVector<Operator> numbers = chosen({Equal, NotEqual, Greater, GreaterEqual, Less, LessEqual,
                                                     Between, NotBetween, In, NotIn, Empty, NotEmpty});
    static const QVector<Operator> dates = chosen(
        {Equal, NotEqual, Greater, GreaterEqual, Less, LessEqual, Between, NotBetween, Empty, NotEmpty});
    static const QVector<Operator> texts =
        chosen({Equal, NotEqual, Contains, Begins, Ends, In, NotIn, Empty, NotEmpty});
    // The order counts: a coded field is treated as coded whatever else its type says.
    return field.isCoded() ? coded : field.isNumber() ? numbers : field.isDate() ? dates : texts;
}

QString QueryCondition::refusal(const common::CodeBook& codes) const {
    if (lines.isEmpty()) return "请先选择查询的指标。";
    int depth = 0;
    for (const Comparison& line : lines) {
        const QString reason = refusalOf(line, codes);
        if (!reason.isEmpty()) return reason;
        depth += line.opens - line.closes;
        // A bracket closed before one is open can't be made good by a later line: ")" and then "("
        // would add up to 0. Stopping here leaves the depth at -1, which is refused below.
        if (depth < 0) break;
    }
    return depth == 0 ? QString() : "括号不成对。";
}

QString QueryCondition::keyQuery(const common::CodeBook& codes) const {
    const common::SetTable mainSet = common::SetTable::mainOf(category);
    // With rowsOf set, the rows of that set are asked for and its own table stands in FROM;
    // otherwise persons or units of the main set.
    const QString main = mainSet.name(),
                  asked = rowsOf.isEmpty() ? main : common::SetTable(rowsOf, category).name();
    const auto comparisons = [&](int from, int to, const QString& prefix) {
        QStringList parts;
        for (int i = from; i < to; ++i)
            parts << comparisonText(prefix + lines[i].field.name, lines[i], codes);
        return parts.join(" and ");
    };
    // Only who asks for missing values needs the persons without a row, which takes longer.
    const auto rowsOfSet = [&](const common::SetTable& set, int from, int to) {
        // All lines of the group must hold without a row, as they are joined with "and". "Not
        // equal" alone takes the outer join; next to an "equal" on the same set a person without a
        // row can't meet both, and the inner form is enough.
        const bool isOuter = std::all_of(lines.begin() + from, lines.begin() + to, isMetWithoutValue);
        // Unless history is asked for, a row counts only if its Status begins with "1".
        const QString current = history ? QString() : "left(s.Status,1)='1'";
        if (!isOuter)
            return set.key("s") + " from " + set.name() + " s where " +
                   (history ? QString() : current + " and ");
        return set.key("m") + " from " + main + " m left join " + set.name() + " s on " + set.same("m", "s") +
               (history ? QString() : " and " + current) + " where ";
    };
    QString text;
    for (int from = 0, to; from < lines.size(); from = to) {
        for (to = from + 1; to < lines.size() && asksSameRow(lines, from, to);) ++to;
        const common::SetTable set(lines[from].field.set, category);
        if (from > 0) text += lines[from].isOr ? " or " : " and ";
        // Only the first line of a group can open brackets and only the last can close them, since
        // asksSameRow() ends a group at any other; none gets lost between the two.
        text += QString("(").repeated(lines[from].opens);
        if (!rowsOf.isEmpty())
            text += comparisons(from, to, "");
        else if (set.isMain())
            text += comparisons(from, to, main + ".");
        else
            text += mainSet.key(main) + " in (select " + rowsOfSet(set, from, to) +
                    comparisons(from, to, "s.") + ")";
        text += QString(")").repeated(lines[to - 1].closes);
    }
    // The brackets around the whole keep an "or" among the lines together when among() cuts off
    // the beginning and the rest is joined with other conditions.
    return "SELECT " + mainSet.key(asked) + " FROM " + asked + " WHERE (" + text + ")";
}

}  // namespace queries
