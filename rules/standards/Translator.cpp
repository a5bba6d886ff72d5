/*
 * Turns the lines of a wage formula into SQL for a worksheet. The translator walks the tree of a
 * line from the top, and each node gives back a term, an SQL text with its type; the callers check
 * that type and convert it where the formula allows. Finished values become columns of the
 * worksheet, and names lead later lines to them, so the lines have to be taken in their order. A
 * mistake in the formula throws a Fault with the place of the node.
 */
#include "standards/Translator.h"

#include <QDate>

#include "standards/Formula.h"
#include "standards/RaiseRate.h"
#include "standards/StaffKinds.h"

namespace standards {

namespace {

// As it doesn't return, functions may end with it and callers may use what they checked without an
// else.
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
            // The right side is translated before the name is entered: in 甲=甲+1 the right 甲 is the
            // value of an earlier line, and a fault if there is none. Later lines get the new
            // column.
            names_[target.text] = keep(term(line.value), line.value, true, "“" + target.text + "”");
            return;
        }
        if (target.former) fail(target, "上一条记录不能修改。");
        // The field is looked up first, as its type, length and codes decide how the value is
        // translated.
        keep(valueFor(fieldOf(target), line.value), line.value, true);
        sheet_.write(target.set, target.text);
    }

  private:
    struct Function {
        // The exact number of parts in the brackets; -1 leaves the check to the function, as 若
        // takes two or three.
        int arguments;
        Term (Translator::*term)(const Node&);
    };
    static const QHash<QString, Function>& functions() {
        static const QHash<QString, Function> all{
            {"若", {-1, &Translator::choice}},        {"空为", {2, &Translator::replaced}},
            {"年", {1, &Translator::year}},           {"年初", {1, &Translator::newYear}},
            {"次月", {1, &Translator::nextMonth}},    {"左", {2, &Translator::part}},
            {"右", {2, &Translator::part}},           {"取整", {1, &Translator::rounded}},
            {"合格年数", {2, &Translator::passes}},   {"套档", {4, &Translator::stepAfter}},
            {"超档差", {4, &Translator::recounts}},   {"加月", {2, &Translator::monthsLater}},
            {"代码", {2, &Translator::padded}},       {"提高", {2, &Translator::raised}},
            {"合格满年", {2, &Translator::fullYear}}, {"可升年", {2, &Translator::possibleYear}},
        };
        return all;
    }

    // A column of its own for the value: it is computed once, however often it is used.
    Term keep(const Term& value, const Node& place, bool needed, const QString& name = {}) {
        // SQL has no column type for a condition, so it can stand only where a condition is asked
        // for.
        if (value.type == Type::Condition) fail(place, "条件要写在“若”里面。");
        // Such an expression names the row "f" of an inner query, which a column of the worksheet
        // couldn't see. So the expression itself is passed on.
        if (isOfTheTime_) return value;  // another one for each wage
        return {sheet_.compute({value, QString("%1第%2行%3").arg(title_).arg(place.line).arg(name), needed}),
                value.type};
    }

    // --- what is stored in a field ---

    Term valueFor(const Field& field, const Node& node) {
        // A literal is known now, so its length and code can be checked here; other values show
        // theirs when the statement runs.
        if (node.kind == Node::Text) return literalFor(field, node);
        Term value = term(node);
        if (field.type == Type::Number) return number(node, value);
        // A number in a short text field is taken for a code: 7 becomes "07" in a field of two
        // characters. Above four characters the field is taken to hold words, and a number is
        // refused.
        if (field.type == Type::Text && value.type == Type::Number) {
            if (field.length > 4) fail(node, "这个指标存文字，不能存数值。");
            return code(node, value, field.length);
        }
        if (field.type != value.type)
            fail(node, field.type == Type::Date ? "这个指标存日期。" : "这个指标不存日期。");
        return value;
    }

    Term literalFor(const Field& field, const Node& node) {
        // A literal for a number field may be written as a text, as long as it reads as a number.
        if (field.type != Type::Text) return field.type == Type::Date ? date(node) : number(node, term(node));
        if (node.text.size() > field.length)
            fail(node, QString("“%1”太长，这个指标只有%2个字符。").arg(node.text).arg(field.length));
        // A field without a code table takes any literal that fits its length.
        if (!field.codes.isEmpty() && !words_.knowsCode(field.codes, node.text))
            fail(node, "代码表中没有“" + node.text + "”。");
        return term(node);
    }

    // --- terms ---

    Term term(const Node& node) {
        switch (node.kind) {
            case Node::Number: return {node.text, Type::Number};
            case Node::Text: return {common::quoted(node.text), Type::Text};
            case Node::Name: return name(node);
            case Node::Field: return field(node);
            case Node::Call: return call(node);
            case Node::Operator: return operation(node);
        }
        fail(node, "公式有误。");
    }

    Term name(const Node& node) {
        // The day is written into the SQL as a literal, so it is that of the translation, not that
        // of a later run.
        if (node.text == "今天") return day(ado::serverTime().date());
        const auto found = names_.constFind(node.text);
        // A name that the formula itself assigned goes before the built-in ones, here and in the
        // next case.
        if (found == names_.constEnd() && (node.text == "全部工资" || node.text == "原全部工资"))
            return wholeWage(node.text.startsWith(u'原'));
        if (found == names_.constEnd() && node.text == "工资改动") return wageChange();
        if (found == names_.constEnd()) fail(node, "没有“" + node.text + "”：要先在上面的行里算出来。");
        return *found;
    }

    Term wholeWage(bool former) {
        // The leading 0 gives the amounts something to be added to. One that is null counts as 0,
        // or it would make the whole sum null.
        QString sum = "0";
        for (const QString& amount : words_.wageAmounts())
            sum += "+isnull(" + sheet_.read("A058", former, amount, Type::Number) + ",0)";
        return {"(" + sum + ")", Type::Number};
    }

    Term wageChange() {
        QStringList changes;
        // Null counts as 0 on both sides, as a comparison with null isn't true: an amount that
        // goes from null to 50 is a change, one from null to 0 is none.
        for (const QString& amount : words_.wageAmounts())
            changes << "isnull(" + sheet_.read("A058", false, amount, Type::Number) + ",0)<>isnull(" +
                           sheet_.read("A058", true, amount, Type::Number) + ",0)";
        const QString change = "case when " + changes.join(" or ") + " then 1 else 0 end";
        return {sheet_.compute({{change, Type::Number}, title_, false, "工资的各项金额"}), Type::Number};
    }

    Field fieldOf(const Node& node) const {
        const std::optional<Field> found = words_.field(node.set, node.text);
        if (!found) fail(node, "这类人员没有指标“" + node.set + "." + node.text + "”。");
        return *found;
    }

    Term field(const Node& node) {
        // The lookup comes first in both cases, so a field that this kind of staff lacks is a
        // fault inside 可升年, too.
        const Type type = fieldOf(node).type;
        // An empty text becomes null, since a cast of it to a number would fail in the statement.
        if (isOfTheTime_)
            return {type == Type::Text ? "nullif(" + ofTheTime(node) + ",'')" : ofTheTime(node), type};
        return {sheet_.read(node.set, node.former, node.text, type), type};
    }

    Term call(const Node& node) {
        const auto function = functions().constFind(node.text);
        // Functions go before standard tables: a table that bears the name of a function can't be
        // reached. An unknown name gets its fault in the lookup of tables.
        if (function == functions().constEnd()) return lookUp(node);
        if (function->arguments >= 0) requireParts(node, function->arguments);
        return (this->*function->term)(node);
    }
    static void requireParts(const Node& node, qsizetype count) {
        if (qsizetype(node.parts.size()) != count)
            fail(node, QString("“%1”的括号里要写%2项。").arg(node.text).arg(count));
    }

    Term operation(const Node& node) {
        // Both sides are read without a check, so an operator node has to come with two parts.
        const Node &left = node.parts[0], &right = node.parts[1];
        if (node.text == "且" || node.text == "或")
            return {"(" +
                        QStringList{condition(left), condition(right)}.join(node.text == "且" ? " and "
                                                                                              : " or ") +
                        ")",
                    Type::Condition};
        // What is left after this are comparisons, whose sign goes into the SQL as it stands in
        // the formula.
        if (QString("+-*/").contains(node.text)) {
            const QString dividend = number(left), second = number(right);
            if (node.text != "/") return {"(" + dividend + node.text + second + ")", Type::Number};
            // Two whole numbers would lose what stands behind the point. Who has a zero there gets no value
            // and is named, while an error would name nobody.
            return {"(cast(" + dividend + " as numeric(18,4))/nullif(" + second + ",0))", Type::Number};
        }
        Term first = term(left), second = term(right);
        // One date makes the other side a date as well. A literal such as "2006-7-1" was
        // translated as a text above and is translated once more here, as a day.
        if (first.type == Type::Date || second.type == Type::Date) {
            first = date(left);
            second = date(right);
        } else {
            alike(left, first, right, second);
        }
        return {"(" + first.sql + node.text + second.sql + ")", Type::Condition};
    }

    // A text that meets a number counts as one: step "03" is 3.
    Term number(const Node& node, const Term& given) {
        if (given.type == Type::Number) return given;
        if (given.type != Type::Text) fail(node, "这里要写数值。");
        // Only a literal can be tested now. The text of a field is cast when the statement runs.
        if (bool right = false; node.kind == Node::Text && (node.text.toDouble(&right), !right))
            fail(node, "“" + node.text + "”不是数值。");
        return {"cast(" + given.sql + " as numeric(18,4))", Type::Number};
    }
    QString number(const Node& node) { return number(node, term(node)).sql; }
    void alike(const Node& one, Term& first, const Node& other, Term& second) {
        // Two texts are compared as texts, so "03" and "3" differ, while "03" and the number 3 are
        // equal. Two conditions go on to the conversion, which refuses them, and so does a date
        // beside another type.
        if (first.type == second.type && first.type != Type::Condition) return;
        first = number(one, first);
        second = number(other, second);
    }
    static Term day(const QDate& date) {
        return {"cast('" + date.toString("yyyy-MM-dd") + "' as datetime)", Type::Date};
    }
    Term date(const Node& node) {
        if (node.kind == Node::Text) {
            // Month and day may have one digit or two. A day that the calendar lacks, such as
            // 2006-02-30, is invalid and becomes a fault.
            const QDate given = QDate::fromString(node.text, "yyyy-M-d");
            if (!given.isValid()) fail(node, "日期要写成“2006-07-01”的样子。");
            return day(given);
        }
        const Term value = term(node);
        if (value.type != Type::Date) fail(node, "这里要写日期。");
        return value;
    }
    QString condition(const Node& node) {
        const Term value = term(node);
        if (value.type != Type::Condition) fail(node, "这里要写条件。");
        return value.sql;
    }

    // Codes have leading zeros: 4 becomes "04". A number with more digits has no code.
    Term code(const Node& node, const Term& given, int length) {
        // A text is taken as a finished code and isn't padded.
        if (given.type == Type::Text) return given;
        // The value appears three times in the expression below, so it gets a column first.
        const QString value = keep(number(node, given), node, false).sql;
        const QString zeros = QString(length, '0');
        // For length 2 the value must be from 0 to below 100: 4 gives '00' and '4', of which the
        // right two characters are "04". A fraction is cut off, so 4.7 gives "04" as well. Outside
        // the range the case has no branch and the result is null.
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
    Term lookUp(const Node& node) {
        const NamedStandard table = standard(node);
        // The count of keys comes from the table, and the loop relies on it when it reads the
        // parts.
        requireParts(node, table.keys.size());
        QStringList keys;
        for (qsizetype i = 0; i < table.keys.size(); ++i) {
            const Node& key = node.parts[size_t(i)];
            // The columns are called k1, k2 and so on in the order of the table's keys, so the
            // parts of the formula have to follow that order.
            keys << "k" + QString::number(i + 1) + "=" + code(key, term(key), table.keyLengths[i]).sql;
        }
        // A key without a row makes the value null, not 0.
        return {"(select amount from " + sheet_.standard(table) + " where " + keys.join(" and ") + ")",
                Type::Number};
    }
    // 套档(级别工资, 级别, 档次, 新级别): what the move between two grades gives.
    Term moved(const Node& node, const char* result) {
        // The first part is the name of a table and is looked up as such; translating it as a
        // value would be a fault. The other three are numbers.
        const NamedStandard table = standard(node.parts[0]);
        if (table.keys.size() != 2) fail(node.parts[0], "这里要写按级别和档次查的标准表。");
        const QStringList keys{"grade=" + number(node.parts[1]), "step=" + number(node.parts[2]),
                               "fresh=" + number(node.parts[3])};
        return {QString("(select ") + result + " from " + sheet_.moves(table) + " where " +
                    keys.join(" and ") + ")",
                Type::Number};
    }
    Term stepAfter(const Node& node) { return moved(node, "reached"); }
    // Without a row for the move this compares null with 1, which isn't true, so a choice goes to
    // its second value.
    Term recounts(const Node& node) { return {"(" + moved(node, "recounts").sql + "=1)", Type::Condition}; }

    // --- functions ---

    // Without the second value those who don't meet the condition get none.
    Term choice(const Node& node) {
        if (node.parts.size() != 2) requireParts(node, 3);
        const QString when = "case when " + condition(node.parts[0]) + " then ";
        Term first = term(node.parts[1]);
        if (node.parts.size() == 2) return {when + first.sql + " end", first.type};
        Term second = term(node.parts[2]);
        // A case has one type for both results: a text beside a number becomes a number, and a
        // date beside a number is a fault.
        alike(node.parts[1], first, node.parts[2], second);
        return {when + first.sql + " else " + second.sql + " end", first.type};
    }
    Term replaced(const Node& node) {
        Term value = term(node.parts[0]), other = term(node.parts[1]);
        alike(node.parts[0], value, node.parts[1], other);
        return {"isnull(" + value.sql + "," + other.sql + ")", value.type};
    }
    Term year(const Node& node) { return {"year(" + date(node.parts[0]).sql + ")", Type::Number}; }
    Term newYear(const Node& node) {
        const Node& given = node.parts[0];
        // The year is used three times below. It is no must, since a year that is missing just
        // leaves the date empty.
        const QString year = keep(number(given, term(given)), given, false).sql;
        // SQL Server's datetime begins with 1753 and ends with 9999. Years outside give null here,
        // where the cast would stop the whole statement.
        return {"case when " + year + ">=1753 and " + year + "<10000 then cast(cast(cast(" + year +
                    " as int) as varchar(4))+'-01-01' as datetime) end",
                Type::Date};
    }
    Term nextMonth(const Node& node) {
        // Style 120 begins with yyyy-mm-dd, and eight characters of it keep "2006-07-". With 01
        // that is the first of the month, and a month more gives 2006-08-01 for each day of July.
        return {
            "dateadd(month,1,cast(convert(varchar(8)," + date(node.parts[0]).sql + ",120)+'01' as datetime))",
            Type::Date};
    }
    Term monthsLater(const Node& node) {
        // The day stays the same unless the month reached is shorter: a month after 31 January is
        // the last day of February.
        return {"dateadd(month," + number(node.parts[1]) + "," + date(node.parts[0]).sql + ")", Type::Date};
    }
    Term padded(const Node& node) {
        // The length must be a literal because the zeros and the upper limit of the code are
        // written into the SQL now.
        const Node& length = node.parts[1];
        if (length.kind != Node::Number || length.text.toInt() < 1 || length.text.toInt() > 4)
            fail(length, "这里要写1到4的位数。");
        const Node& given = node.parts[0];
        // A text is turned into a number before it is padded, so "3" with length 2 becomes "03";
        // handed on as a text it would stay "3".
        return code(given, number(given, term(given)), length.text.toInt());
    }
    Term part(const Node& node) {
        const Term text = term(node.parts[0]);
        if (text.type != Type::Text) fail(node.parts[0], "这里要写文字。");
        // Both names share this method, so the text of the node tells which end is meant.
        return {(node.text == "左" ? "left(" : "right(") + text.sql + "," + number(node.parts[1]) + ")",
                Type::Text};
    }
    Term rounded(const Node& node) { return {"round(" + number(node.parts[0]) + ",0)", Type::Number}; }
    Term raised(const Node& node) {
        const Term rate = term(node.parts[1]);
        if (rate.type != Type::Text) fail(node.parts[1], "这里要写文字。");
        // The rate is worked out in a column of its own; a text that can't be read has the rate
        // null.
        const Term thousandths = keep({raiseRateSql(rate.sql), Type::Number}, node.parts[1], true);
        return {raisedSql(number(node.parts[0]), thousandths.sql), Type::Number};
    }
    // Rows "q", one for each year in which the person was assessed as competent or better. Of several results
    // in a year the last one holds.
    QString passedYears(const Node& node) {
        // The result isn't used: the call is there for its fault, when this kind of staff has no
        // assessments.
        fieldOf({Node::Field, "A2510", node.line, node.column, "A025"});
        const QString table = sheet_.table("A025");
        // The later result shuts out the earlier one whatever it says: with '11' in January and
        // '13' in December the year doesn't count. The text ends inside its where clause, so that
        // callers can add conditions with "and".
        return table + " q where q.B0110+q.A0100=person and q.A2520 in (" + passingResults +
               ") and not exists(select 1 from " + table +
               " l where l.B0110+l.A0100=person and year(l.A2510)=year(q.A2510) and "
               "(l.A2510>q.A2510 or l.A2510=q.A2510 and l.ID>q.ID)) and year(q.A2510)>=" +
               number(node.parts[0]);
    }
    Term passes(const Node& node) {
        // Both ends count, so from 2006 to 2008 there are at most three years.
        return {"(select count(*) from " + passedYears(node) +
                    " and year(q.A2510)<=" + number(node.parts[1]) + ")",
                Type::Number};
    }
    Term fullYear(const Node& node) {
        const Node& count = node.parts[1];
        // The count goes into "top" as it was written, so it has to be a literal of at least 1.
        if (count.kind != Node::Number || count.text.toInt() < 1) fail(count, "这里要写年数。");
        // The first passed years are taken in order, and the last of these is the answer. With
        // 2006, 2008 and 2009 passed, a count of 3 gives 2009; a count of 4 finds too few rows and
        // gives null.
        return {"(select case when count(*)=" + count.text + " then max(y.Passed) end from (select top " +
                    count.text + " year(q.A2510) Passed from " + passedYears(node) + " order by q.A2510) y)",
                Type::Number};
    }

    // A rise may have become possible only after its years were full, by a better post: the first January
    // from that year on whose wage met the condition. In it fields mean the records of the time.
    Term possibleYear(const Node& node) {
        // This has to come before the flag is set, as it becomes a column only then; the inner
        // query refers to it from outside.
        const QString full = keep({number(node.parts[0]), Type::Number}, node.parts[0], false).sql;
        isOfTheTime_ = true;
        const QString possible = condition(node.parts[1]);
        // If the condition is faulty the flag stays set, which does no harm to other entries
        // because each has its own translator.
        isOfTheTime_ = false;
        // The first January on which a wage was paid: eleven months after 2006-01 is still 2006,
        // while eleven months after 2006-07 is 2007.
        const auto january = [](const QString& row) { return "year(dateadd(month,11," + row + "E5845))"; };
        const auto wages = [&](const QString& row) {
            return " from " + sheet_.table("A058") + " " + row + " where " + row + ".B0110+" + row +
                   ".A0100=person and " + row + ".ID<" + sheet_.wageEnd();
        };
        // The later one of the full year and the wage's first January is the earliest year in
        // which this wage can count.
        const QString year =
            "case when " + full + ">" + january("f.") + " then " + full + " else " + january("f.") + " end";
        const QString began = sheet_.read("A058", true, "E5845", Type::Date);
        // A search is needed only if the former wage reached its first January after the full
        // year. Say that is 2008, and wages began in July 2007 and July 2009: the first stands for
        // 2008, the second for 2010. If just the second meets the condition, the result is 2010.
        // "Not exists" drops a wage that a later one had replaced by that year. Where no wage
        // fits, the full year itself is the result.
        return {"isnull(case when year(dateadd(month,11," + began + "))>" + full + " then (select min(" +
                    year + ")" + wages("f") + " and not exists(select n.ID" + wages("n") +
                    " and n.ID>f.ID and " + january("n.") + "<=" + year + ") and " + possible + ") end," +
                    full + ")",
                Type::Number};
    }
    // Of the wage "f", or the post that was held when it began.
    QString ofTheTime(const Node& node) const {
        if (node.set == "A058" && !node.former) return "f." + node.text;
        // The date field decides which sets are possible here: one without it has no order in time
        // by which to find the record.
        const QString date = postDate(node.set);
        if (date.isEmpty() || node.former) fail(node, "这里要写工资或者职务的指标。");
        // The post must have begun before the wage did; one of the same day doesn't count. Of
        // several with one date the last entered, by its ID, is taken.
        return "(select top 1 p." + node.text + " from " + sheet_.table(node.set) +
               " p where p.B0110+p.A0100=person and p." + date + "<f.E5845 order by p." + date +
               " desc,p.ID desc)";
    }

    QString title_;
    bool isOfTheTime_ = false;  // see possibleYear
    const Vocabulary& words_;
    Worksheet& sheet_;
    QHash<QString, Term> names_;
};

}  // namespace

// Names hold within one entry, as each gets its own translator. When a line is faulty, the columns
// of the lines before it are in the sheet already, so a caller that catches the fault has a sheet
// filled in part.
void translate(const Entry& entry, const Vocabulary& vocabulary, Worksheet& sheet) {
    Translator translator(entry.title(), vocabulary, sheet);
    for (const Assignment& line : parse(entry.formula)) translator.assign(line);
}

}  // namespace standards
