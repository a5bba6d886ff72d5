#include "standards/Translator.h"

#include <QDate>
#include <initializer_list>

#include "standards/Formula.h"

namespace standards {

namespace {

constexpr const char* passing = "('11','12','21','22')";  // assessed as competent or better

struct Piece {
    Piece(const char* sql) : sql(sql) {}
    Piece(const QString& sql) : sql(sql) {}
    Piece(const Term& term) : sql(term.sql), values(term.values) {}
    QString sql;
    QVariantList values = {};
};

Term join(Type type, std::initializer_list<Piece> pieces) {
    Term out{{}, type};
    for (const Piece& piece : pieces) {
        out.sql += piece.sql;
        out.values += piece.values;
    }
    return out;
}

[[noreturn]] void fail(const Node& node, const QString& text) {
    throw Fault(node.line, node.column, text);
}

class Translator {
  public:
    Translator(const QString& title, const Vocabulary& words, Worksheet& sheet)
        : title_(title), words_(words), sheet_(sheet) {}

    void assign(const Assignment& line) {
        const Node& target = line.target;
        if (target.kind == Node::Name) {
            if (target.text == "今天") fail(target, "“今天”不能改变。");
            names_[target.text] = keep(term(line.value), line.value, true, "“" + target.text + "”");
            return;
        }
        if (target.former) fail(target, "上一条记录不能修改。");
        keep(valueFor(fieldOf(target), line.value), line.value, true);
        sheet_.write(target.set, target.text);
    }

  private:
    struct Function {
        int arguments;
        Term (Translator::*term)(const Node&);
    };
    static const QHash<QString, Function>& functions() {
        static const QHash<QString, Function> all{
            {"若", {-1, &Translator::choice}},      {"空为", {2, &Translator::replaced}},
            {"年", {1, &Translator::year}},         {"年初", {1, &Translator::newYear}},
            {"次月", {1, &Translator::nextMonth}},  {"左", {2, &Translator::part}},
            {"右", {2, &Translator::part}},         {"取整", {1, &Translator::rounded}},
            {"合格年数", {2, &Translator::passes}}, {"套档", {4, &Translator::stepAfter}},
            {"超档差", {4, &Translator::recounts}}, {"加月", {2, &Translator::monthsLater}},
            {"代码", {2, &Translator::padded}},
        };
        return all;
    }

    // A column of its own for the value: it is computed once, however often it is used.
    Term keep(const Term& value, const Node& place, bool needed, const QString& name = {}) {
        if (value.type == Type::Condition) fail(place, "条件要写在“若”里面。");
        return {sheet_.compute({value, QString("%1第%2行%3").arg(title_).arg(place.line).arg(name), needed}),
                value.type};
    }

    // --- what is stored in a field ---

    Term valueFor(const Field& field, const Node& node) {
        if (node.kind == Node::Text) return literalFor(field, node);
        Term value = term(node);
        if (field.type == Type::Number) return number(node, value);
        if (field.type == Type::Text && value.type == Type::Number) {
            if (field.length > 4) fail(node, "这个指标存文字，不能存数值。");
            return code(node, value, field.length);
        }
        if (field.type != value.type)
            fail(node, field.type == Type::Date ? "这个指标存日期。" : "这个指标不存日期。");
        return value;
    }

    Term literalFor(const Field& field, const Node& node) {
        if (field.type != Type::Text) return field.type == Type::Date ? date(node) : number(node, term(node));
        if (node.text.size() > field.length)
            fail(node, QString("“%1”太长，这个指标只有%2个字符。").arg(node.text).arg(field.length));
        if (!field.codes.isEmpty() && !words_.knowsCode(field.codes, node.text))
            fail(node, "代码表中没有“" + node.text + "”。");
        return term(node);
    }

    // --- terms ---

    Term term(const Node& node) {
        switch (node.kind) {
            case Node::Number: return {node.text, Type::Number};
            case Node::Text: return {"?", Type::Text, {node.text}};
            case Node::Name: return name(node);
            case Node::Field: return field(node);
            case Node::Call: return call(node);
            case Node::Operator: return operation(node);
        }
        fail(node, "公式有误。");
    }

    Term name(const Node& node) {
        if (node.text == "今天") return {"cast(? as datetime)", Type::Date, {ado::serverTime().date()}};
        const auto found = names_.constFind(node.text);
        if (found == names_.constEnd()) fail(node, "没有“" + node.text + "”：要先在上面的行里算出来。");
        return *found;
    }

    Field fieldOf(const Node& node) const {
        const std::optional<Field> found = words_.field(node.set, node.text);
        if (!found) fail(node, "这类人员没有指标“" + node.set + "." + node.text + "”。");
        return *found;
    }

    Term field(const Node& node) {
        const Type type = fieldOf(node).type;
        return {sheet_.read(node.set, node.former, node.text, type), type};
    }

    Term call(const Node& node) {
        const auto function = functions().constFind(node.text);
        if (function == functions().constEnd()) return lookUp(node);
        if (function->arguments >= 0) requireParts(node, function->arguments);
        return (this->*function->term)(node);
    }
    static void requireParts(const Node& node, qsizetype count) {
        if (qsizetype(node.parts.size()) != count)
            fail(node, QString("“%1”的括号里要写%2项。").arg(node.text).arg(count));
    }

    Term operation(const Node& node) {
        const Node &left = node.parts[0], &right = node.parts[1];
        if (node.text == "且" || node.text == "或")
            return join(Type::Condition,
                        {"(", condition(left), node.text == "且" ? " and " : " or ", condition(right), ")"});
        if (QString("+-*/").contains(node.text)) {
            const Term dividend = number(left, term(left));
            const Term second = number(right, term(right));
            if (node.text != "/") return join(Type::Number, {"(", dividend, node.text, second, ")"});
            // Two whole numbers would lose what stands behind the point. Who has a zero there gets no value
            // and is named, while an error would name nobody.
            return join(Type::Number, {"(cast(", dividend, " as numeric(18,4))/nullif(", second, ",0))"});
        }
        Term first = term(left), second = term(right);
        if (first.type == Type::Date || second.type == Type::Date) {
            first = date(left);
            second = date(right);
        } else {
            alike(left, first, right, second);
        }
        return join(Type::Condition, {"(", first, node.text, second, ")"});
    }

    // A text that meets a number counts as one: step "03" is 3.
    Term number(const Node& node, const Term& given) {
        if (given.type == Type::Number) return given;
        if (given.type != Type::Text) fail(node, "这里要写数值。");
        if (bool right = false; node.kind == Node::Text && (node.text.toDouble(&right), !right))
            fail(node, "“" + node.text + "”不是数值。");
        return join(Type::Number, {"cast(", given, " as numeric(18,4))"});
    }
    void alike(const Node& one, Term& first, const Node& other, Term& second) {
        if (first.type == second.type && first.type != Type::Condition) return;
        first = number(one, first);
        second = number(other, second);
    }
    Term date(const Node& node) {
        if (node.kind == Node::Text) {
            const QDate day = QDate::fromString(node.text, "yyyy-M-d");
            if (!day.isValid()) fail(node, "日期要写成“2006-07-01”的样子。");
            return {"cast(? as datetime)", Type::Date, {day}};
        }
        const Term value = term(node);
        if (value.type != Type::Date) fail(node, "这里要写日期。");
        return value;
    }
    Term condition(const Node& node) {
        const Term value = term(node);
        if (value.type != Type::Condition) fail(node, "这里要写条件。");
        return value;
    }

    // Codes have leading zeros: 4 becomes "04". A number with more digits has no code.
    Term code(const Node& node, const Term& given, int length) {
        if (given.type == Type::Text) return given;
        const QString value = keep(number(node, given), node, false).sql;
        const QString zeros = QString(length, '0');
        return {"case when " + value + ">=0 and " + value + "<1" + zeros + " then right('" + zeros +
                    "'+cast(cast(" + value + " as int) as varchar(10))," + QString::number(length) + ") end",
                Type::Text};
    }

    // --- standard tables ---

    NamedStandard standard(const Node& node) const {
        const std::optional<NamedStandard> found = words_.standard(node.text);
        if (!found) fail(node, "没有标准表或函数“" + node.text + "”。");
        return *found;
    }
    // " where k1=… and k2=…"
    Term keys(const Node& node, size_t first, qsizetype count, const NamedStandard& standard) {
        Term out{{}, Type::Condition};
        for (qsizetype i = 0; i < count; ++i) {
            const Node& key = node.parts[first + size_t(i)];
            out = join(Type::Condition, {out, i ? " and k" : " where k", QString::number(i + 1), "=",
                                         code(key, term(key), standard.keyLengths[i])});
        }
        return out;
    }
    Term lookUp(const Node& node) {
        const NamedStandard table = standard(node);
        requireParts(node, table.keys.size());
        return join(Type::Number, {"(select amount from ", sheet_.standard(table),
                                   keys(node, 0, table.keys.size(), table), ")"});
    }
    // 套档(级别工资, 级别, 档次, 新级别): what the move between two grades gives.
    Term moved(const Node& node, const char* result) {
        const NamedStandard table = standard(node.parts[0]);
        if (table.keys.size() != 2) fail(node.parts[0], "这里要写按级别和档次查的标准表。");
        const auto part = [&](size_t i) { return number(node.parts[i], term(node.parts[i])); };
        return join(Type::Number, {"(select ", result, " from ", sheet_.moves(table), " where grade=",
                                   part(1), " and step=", part(2), " and fresh=", part(3), ")"});
    }
    Term stepAfter(const Node& node) { return moved(node, "reached"); }
    Term recounts(const Node& node) { return join(Type::Condition, {"(", moved(node, "recounts"), "=1)"}); }

    // --- functions ---

    // Without the second value those who don't meet the condition get none.
    Term choice(const Node& node) {
        if (node.parts.size() != 2) requireParts(node, 3);
        const Term when = condition(node.parts[0]);
        Term first = term(node.parts[1]);
        if (node.parts.size() == 2) return join(first.type, {"case when ", when, " then ", first, " end"});
        Term second = term(node.parts[2]);
        alike(node.parts[1], first, node.parts[2], second);
        return join(first.type, {"case when ", when, " then ", first, " else ", second, " end"});
    }
    Term replaced(const Node& node) {
        Term value = term(node.parts[0]), other = term(node.parts[1]);
        alike(node.parts[0], value, node.parts[1], other);
        return join(value.type, {"isnull(", value, ",", other, ")"});
    }
    Term year(const Node& node) { return join(Type::Number, {"year(", date(node.parts[0]), ")"}); }
    Term newYear(const Node& node) {
        const Node& given = node.parts[0];
        const QString year = keep(number(given, term(given)), given, false).sql;
        return {"case when " + year + ">=1753 and " + year + "<10000 then cast(cast(cast(" + year +
                    " as int) as varchar(4))+'-01-01' as datetime) end",
                Type::Date};
    }
    Term nextMonth(const Node& node) {
        return join(Type::Date, {"dateadd(month,1,cast(convert(varchar(8),", date(node.parts[0]),
                                 ",120)+'01' as datetime))"});
    }
    Term monthsLater(const Node& node) {
        return join(Type::Date, {"dateadd(month,", number(node.parts[1], term(node.parts[1])), ",",
                                 date(node.parts[0]), ")"});
    }
    Term padded(const Node& node) {
        const Node& length = node.parts[1];
        if (length.kind != Node::Number || length.text.toInt() < 1 || length.text.toInt() > 4)
            fail(length, "这里要写1到4的位数。");
        const Node& given = node.parts[0];
        return code(given, number(given, term(given)), length.text.toInt());
    }
    Term part(const Node& node) {
        const Term text = term(node.parts[0]);
        if (text.type != Type::Text) fail(node.parts[0], "这里要写文字。");
        return join(Type::Text, {node.text == "左" ? "left(" : "right(", text, ",",
                                 number(node.parts[1], term(node.parts[1])), ")"});
    }
    Term rounded(const Node& node) {
        return join(Type::Number, {"round(", number(node.parts[0], term(node.parts[0])), ",0)"});
    }
    // Years from the first to the last one in which the person was assessed as competent or better. Of
    // several results in a year the last one holds.
    Term passes(const Node& node) {
        const Node from{Node::Field, "A2510", node.line, node.column, "A025"};
        fieldOf(from);
        const QString table = sheet_.table("A025"),
                      later = " and not exists(select 1 from " + table +
                              " l where l.B0110+l.A0100=person and year(l.A2510)=year(q.A2510) and "
                              "(l.A2510>q.A2510 or l.A2510=q.A2510 and l.ID>q.ID))";
        return join(Type::Number,
                    {"(select count(*) from ", table, " q where q.B0110+q.A0100=person and q.A2520 in ",
                     passing, later, " and year(q.A2510)>=", number(node.parts[0], term(node.parts[0])),
                     " and year(q.A2510)<=", number(node.parts[1], term(node.parts[1])), ")"});
    }

    QString title_;
    const Vocabulary& words_;
    Worksheet& sheet_;
    QHash<QString, Term> names_;
};

}  // namespace

void translate(const Entry& entry, const Vocabulary& vocabulary, Worksheet& sheet) {
    Translator translator(entry.title(), vocabulary, sheet);
    for (const Assignment& line : parse(entry.formula)) translator.assign(line);
}

}  // namespace standards
