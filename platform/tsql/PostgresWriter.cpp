/*
 * Renders selects and expressions as PostgreSQL text, piece by piece at the end of out. select()
 * writes the parts of a union through core(), which sends each column through item() and on to
 * expression(); the methods for single kinds of expression call expression() again for their
 * arguments. Texts are compared without letter case and final blanks, mostly as
 * lower(...)::bpchar, and the methods that compare, group, sort or match keep to that. The shared
 * state is groups_, the texts of the grouped expressions: it is filled only while grouped values
 * may be written, and whoever changes it puts it back.
 */
#include "tsql/PostgresWriter.h"

#include <algorithm>
#include <utility>

#include "tsql/Binder.h"
#include "tsql/PostgresNames.h"
#include "tsql/Values.h"

namespace tsql {

// Both column definitions and casts take their types from here, so the two agree. An exact type of
// length 10 and scale 2 becomes numeric(10,2), and timestamp(0) keeps whole seconds.
std::string storedType(const Type& type) {
    switch (type.family()) {
        case Family::Binary: return "bytea";
        case Family::Bit: return "smallint";
        case Family::Date: return "timestamp(0)";
        case Family::Approximate: return type.code == Code::Real ? "real" : "float8";
        case Family::Whole:
            return type.code == Code::SmallInt ? "smallint"
                   : type.code == Code::BigInt ? "bigint"
                                               : "integer";
        case Family::Exact:
            return "numeric(" + std::to_string(type.length) + "," + std::to_string(type.scale) + ")";
        default: return "text";
    }
}

// The type decides and not the kind, so a name or a parameter that is known to be null counts as
// well as the word itself.
bool isNothing(const Expression& e) {
    return e.type.family() == Family::Null;
}

namespace {

// A pattern of "like" as a regular expression. Blanks at the end count in it and not in the value.
std::string expressionFor(const std::string& pattern) {
    // The result is anchored at both ends, and " *" lets the value have blanks behind the match:
    // "a[bc]_%" becomes "^a[bc]..* *$".
    std::string out = "^";
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        // The search starts two places on, so a set has at least one member and "[]]" holds the
        // closing bracket. Without a closing one the "[" is an ordinary sign and is escaped below.
        const size_t close = c == '[' ? pattern.find(']', i + 2) : pattern.npos;
        if (c == '%') {
            out += ".*";
        } else if (c == '_') {
            out += ".";
        } else if (close != pattern.npos) {
            // Inside a set PostgreSQL gives "[" and the backslash a meaning of their own, so these
            // are escaped. "^" and "-" pass, which keeps "[^a]" and "[a-z]" what they are.
            out += "[";
            for (const char inside : pattern.substr(i + 1, close - i - 1))
                out += inside == '[' || inside == '\\' ? std::string{'\\', inside} : std::string{inside};
            out += "]";
            i = close;
        } else {
            if (std::string_view("\\.^$*+?(){}|[]").find(c) != std::string_view::npos) out += '\\';
            out += c;
        }
    }
    return out + " *$";
}

}  // namespace

void PostgresWriter::select(const Select& select, Form form, const std::vector<Type>& wanted) {
    const bool several = select.cores.size() > 1;
    // unionAll[i-1] tells how part i is joined to the one before. A single plain union is enough
    // to have the texts of all parts written in the distinct form, so that the columns keep one
    // type throughout.
    const bool unites = std::ranges::find(select.unionAll, false) != select.unionAll.end();
    const Core& first = select.cores.front();
    std::vector<Type> types = wanted;
    if (types.empty())
        for (const Column& column : first.columns) types.push_back(column.type);
    if (several && !unites && form == Read && select.orderBy.empty() &&
        std::ranges::all_of(select.cores, isRow))
        return rows(select, types);
    for (size_t i = 0; i < select.cores.size(); ++i) {
        if (i) out += select.unionAll[i - 1] ? " union all " : " union ";
        const Core& part = select.cores[i];
        // Sorted is for a union all with an order: there the order can name a column only by its
        // place, so the column itself must carry the type that sorts without letter case.
        const bool distinct = part.distinct || unites;
        if (several) out += "(";
        core(part,
             form == Compared                     ? Item::Compared
             : distinct                           ? Item::Distinct
             : several && !select.orderBy.empty() ? Item::Sorted
                                                  : Item::Plain,
             types);
        // In a union each part keeps its own limit inside its brackets. A single select gets it
        // after the order, where SQL wants it and where it cuts the sorted rows.
        if (several) limit(part), out += ")";
    }
    order(select, form);
    if (!several) limit(first);
}

void PostgresWriter::expression(const Expression& e) {
    // When isGroup answers true it has written the text already.
    if (isGroup(e)) return;
    if (isNothing(e) && (e.kind == Expression::Name || e.kind == Expression::Parameter)) {
        out += "null";
        return;
    }
    write(e);
}

// A null is cast, "(null)::integer" for a whole column, because the server would otherwise have to
// choose a type for it. A text for a binary column becomes its UTF-8 bytes; the rest is written as
// it is.
void PostgresWriter::stored(const Expression& e, const Type& type) {
    const bool bytes = type.family() == Family::Binary && e.type.isText();
    if (bytes) out += "convert_to(";
    if (isNothing(e)) out += "(";
    expression(e);
    if (isNothing(e)) out += ")::" + storedType(type);
    if (bytes) out += ",'UTF8')";
}

void PostgresWriter::storedRow(const std::vector<ExpressionPtr>& values, const std::vector<Type>& types) {
    for (size_t i = 0; i < types.size(); ++i) {
        if (i) out += ",";
        stored(*values[i], types[i]);
    }
}

// An inner query must not take its own expressions for groups of the outer one, so the groups are
// set aside and put back.
void PostgresWriter::nested(const Select& select, Form form) {
    const auto groups = std::exchange(groups_, {});
    this->select(select, form);
    groups_ = groups;
}

// One of several rows is as good as another.
void PostgresWriter::scalar(const Select& select) {
    // A single select with a top ends in a limit already, and a second one would be a syntax
    // error.
    const bool limited = select.cores.size() == 1 && select.cores.front().top;
    // The commas are operators and run from left to right, so the text comes out in the order of
    // reading; many lines below are built like this.
    out += "(", nested(select), out += limited ? ")" : " limit 1)";
}

void PostgresWriter::table(const Source& source) {
    // The first test that fits wins. A written text takes the place of the table and must be able
    // to stand in brackets as a query.
    if (source.kind == Source::Derived)
        out += "(", nested(*source.select), out += ")";
    else if (source.system)
        system(source);
    else if (!source.written.empty())
        out += "(" + source.written + ")";
    else
        out += storedTable(source.schema, source.name);
}

// Values that stand in the text. The server plans many of them quicker as a list than as a query each.
bool PostgresWriter::isRow(const Core& core) {
    // A condition, a top or a having could take the row away, and a name would need a source, so
    // none of them is let through.
    return core.from.empty() && !core.where && !core.distinct && !core.top && core.groupBy.empty() &&
           !core.having && std::ranges::all_of(core.items, [](const tsql::Item& item) {
               return item.expression->kind == Expression::Value || item.expression->kind == Expression::Null;
           });
}

// The server calls the columns of a values list column1, column2 and so on, and the select gives
// them back their names. Rows (1,2) and (3,4) end as "from (values(1,2),(3,4)) as listed".
void PostgresWriter::rows(const Select& select, const std::vector<Type>& types) {
    const std::vector<tsql::Item>& named = select.cores.front().items;
    for (size_t i = 0; i < named.size(); ++i)
        out += (i ? ",column" : "select column") + std::to_string(i + 1) + " as " + nameOf(named, i);
    const char* word = " from (values(";
    for (const Core& core : select.cores) {
        out += std::exchange(word, "),(");
        for (size_t i = 0; i < core.items.size(); ++i) {
            if (i) out += ",";
            item(*core.items[i].expression, Item::Plain, types[i]);
        }
    }
    out += ")) as listed";
}

// The alias comes first, then the last part of a column's path, then a name made from the
// position. An outer query finds the column by this name, so it passes through storedName as in
// name().
std::string PostgresWriter::nameOf(const std::vector<tsql::Item>& items, size_t i) {
    const Expression& e = *items[i].expression;
    const std::string& alias = items[i].alias;
    const std::string& name = alias.empty() && e.kind == Expression::Name ? e.path.back() : alias;
    return quoted(storedName(name.empty() ? unnamed(i) : name));
}

void PostgresWriter::core(const Core& core, Item form, const std::vector<Type>& types) {
    const auto groups = std::exchange(groups_, {});
    std::vector<std::string> grouped;
    // These texts are written without regard to groups_ and serve twice: as what group by is made
    // of and as what isGroup looks for.
    for (const ExpressionPtr& group : core.groupBy) grouped.push_back(plain(*group));
    groups_ = grouped;
    out += core.distinct ? "select distinct " : "select ";
    for (size_t i = 0; i < core.items.size(); ++i) {
        if (i) out += ",";
        const Expression& e = *core.items[i].expression;
        item(e, form, i < types.size() ? types[i] : e.type);
        out += " as " + nameOf(core.items, i);
    }
    // Source, condition and group by come before grouping. With groups_ still filled, a grouped
    // text in them would be written as min(...), which the server refuses there.
    groups_.clear();
    from(core.from);
    where(core.where);
    for (size_t i = 0; i < core.groupBy.size(); ++i) {
        out += i ? "," : " group by ";
        // Texts are grouped by their key, so 'A ' and 'a' fall into one group; other types are
        // grouped by their value.
        out += core.groupBy[i]->type.isText() ? keyOf(*core.groupBy[i], grouped[i]) : grouped[i];
    }
    groups_ = grouped;
    if (core.having) out += " having ", expression(*core.having);
    groups_ = groups;
}

void PostgresWriter::item(const Expression& e, Item form, const Type& type) {
    // What is no text needs no form, and a text that is just read goes out unchanged. A text for a
    // binary column is the exception and falls through to stored() at the end.
    if (!e.type.isText() || (form == Item::Plain && type.family() != Family::Binary))
        return isNothing(e) || type.family() == Family::Binary ? stored(e, type) : expression(e);
    if (form == Item::Compared) return compared(e);
    // Without the rtrim two texts that differ in final blanks would both stay in a distinct
    // result.
    if (form == Item::Distinct) return out += "rtrim(", expression(e), out += ")::suite.citext", void();
    if (form == Item::Sorted) return out += "(", expression(e), out += ")::suite.citext", void();
    stored(e, type);
}

void PostgresWriter::order(const Select& select, Form form) {
    const Core& first = select.cores.front();
    // The groups are known to the order only for a single select; in a union each part has its
    // own.
    const auto groups = std::exchange(groups_, {});
    if (select.cores.size() == 1)
        for (const ExpressionPtr& group : first.groupBy) groups_.push_back(plain(*group));
    const char* word = " order by ";
    for (const OrderItem& item : select.orderBy) {
        // In a union or a distinct select the number is kept, since the order must refer to a
        // column of the result. Elsewhere it is replaced by the column's expression, counted from
        // 1, so that a text is sorted by its key.
        const bool byPlace = item.ordinal && (select.cores.size() > 1 || first.distinct);
        const Expression& e =
            item.ordinal && !byPlace ? *first.items[size_t(item.ordinal) - 1].expression : *item.expression;
        // A constant sorts nothing, and PostgreSQL would read a bare whole number as a column's
        // place. If all items are skipped, " order by " is not written at all.
        const bool fixed = e.kind == Expression::Value || e.kind == Expression::Null;
        if (fixed && !byPlace) continue;
        out += std::exchange(word, ",");
        // For a distinct select the server demands sort expressions that stand in its list, so the
        // text below has to match the distinct form in item() letter by letter.
        if (byPlace)
            out += std::to_string(item.ordinal);
        else if (first.distinct && form == Read && e.type.isText())
            out += "rtrim(", expression(e), out += ")::suite.citext";
        else
            compared(e);
        // T-SQL holds null for the smallest value and PostgreSQL for the largest, so the place of
        // nulls is always said.
        out += item.descending ? " desc nulls last" : " nulls first";
    }
    groups_ = groups;
}

void PostgresWriter::limit(const Core& core) {
    if (core.top) out += " limit ", expression(*core.top);
}

// A new writer has no groups, so an expression gives the same text inside and outside of them. Two
// expressions count as the same group if these texts are equal.
std::string PostgresWriter::plain(const Expression& e) const {
    PostgresWriter writer;
    writer.expression(e);
    return writer.out;
}

// A text without letter case and blanks at its end, as indexes hold it.
std::string PostgresWriter::keyOf(const Expression& e, const std::string& text) {
    // The expression only decides whether lower is needed; what is written is the text given.
    return (isFolded(e) ? "(" : "lower(") + text + ")::bpchar";
}

// A concatenation is in small letters when each of its parts is. The constant '12a' passes, '12A'
// does not.
bool PostgresWriter::isFolded(const Expression& e) {
    if (isConcatenation(e))
        return std::ranges::all_of(e.arguments, [](const auto& a) { return isFolded(*a); });
    return e.folded || (e.kind == Expression::Value && e.text == lower(e.text));
}

// What the rows are grouped by. To be read, one of the texts that are the same is as good as another.
bool PostgresWriter::isGroup(const Expression& e, Form form) {
    // On true the text has been written, on false nothing has. Numbers and dates are grouped by
    // themselves and can be written as usual.
    if (groups_.empty() || !e.type.isText() || e.kind == Expression::Value) return false;
    const std::string text = plain(e);
    if (std::ranges::find(groups_, text) == groups_.end()) return false;
    // Group by holds the key and not the text, so the server would refuse the bare text in the
    // select list; min picks one of the group.
    out += form == Read ? "rtrim(min(" + text + "))" : keyOf(e, text);
    return true;
}

// A constant is made small here and costs the server nothing: 'Abc' becomes 'abc'::bpchar, a type
// whose comparison ignores final blanks. Binary values are turned into text first.
void PostgresWriter::compared(const Expression& e) {
    if (isGroup(e, Compared)) return;
    if (e.kind == Expression::Value && e.type.isText()) {
        out += literal(lower(e.text)) + "::bpchar";
    } else if (e.type.isText() || e.type.family() == Family::Binary) {
        const bool bytes = !e.type.isText();
        out += bytes         ? "lower(suite.text("
               : isFolded(e) ? "("
                             : "lower(",
            expression(e), out += bytes ? "))::bpchar" : ")::bpchar";
    } else {
        expression(e);
    }
}

void PostgresWriter::name(const Expression& e) {
    out += e.source->handle + "." + quoted(storedName(e.text));
    // Results that were made distinct carry a type of their own.
    if (e.type.isText() && (e.source->kind == Source::Derived || e.source->view)) out += "::text";
}

// Texts and dates carry a cast so that the server need not guess their type. Binary digits must
// come in pairs, so "abc" is written as "0abc". A negative number is put in brackets: 5 minus -1
// would otherwise contain "--", which begins a comment.
void PostgresWriter::value(const Expression& e) {
    if (e.type.isText())
        out += literal(e.text) + "::text";
    else if (e.type.isDate())
        out += literal(e.text) + "::timestamp";
    else if (e.type.family() == Family::Binary)
        out += "'\\x" + (e.text.size() % 2 ? "0" + e.text : e.text) + "'::bytea";
    else
        out += e.text.starts_with('-') ? "(" + e.text + ")" : e.text;
}

void PostgresWriter::caseOf(const Expression& e) {
    out += "case";
    // The arguments are pairs of condition and result with the else at the end: of five, 0 to 3
    // make two pairs and 4 is the else.
    for (size_t i = 0; i + 1 < e.arguments.size(); i += 2) {
        out += " when ", expression(*e.arguments[i]);
        out += " then ", expression(*e.arguments[i + 1]);
    }
    out += " else ", expression(*e.arguments.back()), out += " end";
}

void PostgresWriter::operation(const Expression& e) {
    const Expression &left = *e.arguments[0], &right = *e.arguments[1];
    // These may have more than two arguments and take them all; the branches below use the first
    // two.
    if (e.text == "and" || e.text == "or") {
        out += "(", terms(e.arguments, " " + e.text + " "), out += ")";
    } else if (isConcatenation(e)) {
        out += "(", operands(e), out += ")";
    } else if (e.type.code == Code::Bit) {
        comparison(e.text, left, right);
    } else if (e.text == "/" || e.text == "%") {
        division(e);
    } else {
        // One cast side is enough, as the server then computes in the wider type: whole numbers
        // give (a::bigint+b), an exact product of scale 2 gives round((a::numeric*b),2).
        const bool exact = e.type.family() == Family::Exact && e.type.scale > 0;
        // A sum may leave the range of its parts.
        const bool whole = e.type.family() == Family::Whole;
        out += exact ? "round((" : "(", expression(left),
            out += whole   ? "::bigint"
                   : exact ? "::numeric"
                           : "";
        out += e.text, expression(right);
        out += exact ? ")," + std::to_string(e.type.scale) + ")" : ")";
    }
}

void PostgresWriter::terms(std::span<const ExpressionPtr> all, const std::string& sign) {
    for (size_t i = 0; i < all.size(); ++i) {
        if (i) out += sign;
        expression(*all[i]);
    }
}

// "a+b+c" without a bracket for each.
void PostgresWriter::operands(const Expression& e) {
    const Expression& left = *e.arguments[0];
    // A left part that is itself grouped goes through expression(), or isGroup would not get to
    // replace it.
    isConcatenation(left) && !isGrouped(left) ? operands(left) : expression(left);
    out += "||";
    expression(*e.arguments[1]);
}

// Asks the same as isGroup but writes nothing, whatever the answer.
bool PostgresWriter::isGrouped(const Expression& e) const {
    return !groups_.empty() && std::ranges::find(groups_, plain(e)) != groups_.end();
}

// Whole numbers divide as bigint, which drops the fraction. PostgreSQL has no % for float8, so a
// remainder of other numbers is taken as numeric. An exact quotient is cut and not rounded: with
// scale 2 it is trunc(((a)::numeric/(b)::numeric),2).
void PostgresWriter::division(const Expression& e) {
    const Family family = e.type.family();
    const bool quotient = e.text == "/";
    const char* type = family == Family::Whole                ? "::bigint"
                       : family == Family::Exact || !quotient ? "::numeric"
                                                              : "::float8";
    if (family == Family::Exact) out += quotient ? "trunc(" : "round(";
    out += "((", expression(*e.arguments[0]), out += std::string(")") + type + e.text + "(";
    expression(*e.arguments[1]), out += std::string(")") + type + ")";
    if (family == Family::Exact) out += "," + std::to_string(e.type.scale) + ")";
}

void PostgresWriter::comparison(const std::string& sign, const Expression& left, const Expression& right) {
    // The bracket is open from here on, so each way out has to close it.
    out += "(";
    if (const Expression* piece = pieceWithDigit(left, right); piece && sign == "=") {
        expression(*piece), out += "=" + literal(right.text) + ")";
        return;
    }
    const bool equality = sign == "=" || sign == "<>";
    const bool exact = equality && (isExactPiece(left, right) || isExactPiece(right, left));
    // On false comparesPlainly has written nothing, so the ordinary way can go on from the same
    // place.
    if (equality && !exact && comparesPlainly(sign, left, right)) return;
    // A text that is no number stands there as null.
    const auto isText = [](const Expression& e) { return e.type.isText() && e.kind != Expression::Null; };
    // If one side is a text, both are compared as texts. For two text columns and "<>" the plain
    // inequality goes first: equal bytes settle it without lower, and different ones still need
    // the second test.
    const bool texts = (isText(left) || isText(right)) && !exact;
    // Most columns that are compared so hold the same bytes.
    if (texts && sign == "<>" && left.kind == Expression::Name && right.kind == Expression::Name &&
        left.type.isText() && right.type.isText())
        expression(left), out += "<>", expression(right), out += " and ";
    texts ? compared(left) : expression(left);
    out += sign;
    texts ? compared(right) : expression(right);
    out += ")";
}

// Beside a constant without letters a text needs no small ones, and the planner knows how often it stands
// in a column, also in "isnull(x,'')=''". A column beside another one than '' may have an index of small
// letters.
bool PostgresWriter::comparesPlainly(const std::string& sign, const Expression& left,
                                     const Expression& right) {
    if (!left.type.isText() || !hasNoLetters(right) || isGrouped(left)) return false;
    const bool isEmpty = right.text.find_first_not_of(' ') == std::string::npos;
    const bool given = left.kind == Expression::Call && left.text == "isnull" &&
                       left.arguments[0]->kind == Expression::Name && left.arguments[0]->type.isText() &&
                       hasNoLetters(*left.arguments[1]);
    // Here the key form is left to comparison(), since an index can serve only the expression it
    // was built on.
    if (sign == "=" && !isEmpty && (left.kind == Expression::Name || isConcatenation(left))) return false;
    const Expression& value = given ? *left.arguments[0] : left;
    if (given) {
        const std::string &replacement = left.arguments[1]->text, &wanted = right.text;
        const auto length = [](const std::string& text) { return text.find_last_not_of(' ') + 1; };
        // The replacement takes the place of a null, so whether it equals the constant, final
        // blanks aside, tells what a null answers. isnull(x,'0')='0' becomes (x is null or
        // (x)::bpchar='0'::bpchar); with "<>" the same pair gives "is not null and".
        const bool same = replacement.substr(0, length(replacement)) == wanted.substr(0, length(wanted));
        expression(value), out += same == (sign == "=") ? " is null or " : " is not null and ";
    }
    out += "(", expression(value), out += ")::bpchar" + sign + literal(right.text) + "::bpchar)";
    return true;
}

bool PostgresWriter::hasNoLetters(const Expression& e) {
    // Setting the bit 32 turns 'A' (65) into 'a' (97), so one range covers both cases of the ASCII
    // letters.
    return e.kind == Expression::Value && e.type.isText() &&
           std::ranges::none_of(e.text, [](char c) { return (c | 32) >= 'a' && (c | 32) <= 'z'; });
}

// left(x,1)=1: no text of one sign but '1' is that number, and as texts the planner guesses well.
const Expression* PostgresWriter::pieceWithDigit(const Expression& left, const Expression& right) {
    if (left.kind != Expression::Convert || !left.lenient || right.kind != Expression::Value ||
        right.text.size() != 1 || right.text[0] < '1' || right.text[0] > '9')
        return nullptr;
    // A copy of the number is given the type of a one-letter text, as isExactPiece is to judge a
    // comparison of texts. What is returned points into left and lives as long as it does.
    Expression digit = right;
    digit.type = Type::text(1);
    return isExactPiece(*left.arguments[0], digit) ? left.arguments[0].get() : nullptr;
}

void PostgresWriter::like(const Expression& e) {
    const Expression &value = *e.arguments[0], &pattern = *e.arguments[1];
    out += e.negated ? "(not " : "(";
    const std::string& text = pattern.text;
    const size_t end = text.find_first_of("%_[");
    // A pattern that is known only when the query runs is left to a function of the server.
    if (pattern.kind != Expression::Value) {
        out += "suite.is_like(", expression(value), out += ",", expression(pattern), out += ")";
    } else if (end != std::string::npos && end > 0 && end == text.size() - 1 && text[end] == '%' &&
               text[end - 1] != ' ') {
        // A fixed beginning becomes a range, which an index on the key can answer: 'Abc%' asks for
        // keys from 'abc' up to, but without, 'abc' followed by the highest code point. A
        // beginning with a final blank is kept out above, because bpchar ignores such blanks.
        const std::string start = lower(text.substr(0, end));
        out += "(", compared(value), out += ">=" + literal(start) + " and ";
        compared(value), out += "<" + literal(start + "\U0010FFFF") + ")";
    } else if (text.find('[') == std::string::npos && !text.ends_with('_') && !text.ends_with(' ')) {
        // The empty escape makes the backslash an ordinary sign. The rtrim would take away a blank
        // that a final "_" or " " has to meet, so such patterns go to the regular expression.
        out += "rtrim(", expression(value), out += ") ilike " + literal(text) + " escape ''";
    } else {
        out += "(", expression(value), out += ") ~* " + literal(expressionFor(text));
    }
    out += ")";
}

// All rows of one work table. They are few beside those of persons, and seldom have an index.
bool PostgresWriter::isWorkTable(const Select& select) {
    // Whatever could narrow, order or join the rows answers false.
    const Core& core = select.cores.front();
    if (select.cores.size() > 1 || !select.orderBy.empty() || core.top || core.where ||
        !core.groupBy.empty() || core.from.size() != 1)
        return false;
    const Source& from = *core.from.front();
    return from.kind == Source::Table && isOfWork(from.schema);
}

void PostgresWriter::in(const Expression& e) {
    const Expression& value = *e.arguments[0];
    // One text in the list is enough to have the value and all entries compared as texts.
    const bool texts = value.type.isText() ||
                       std::ranges::any_of(e.arguments, [](const auto& a) { return a->type.isText(); });
    out += "(", texts ? compared(value) : expression(value);
    out += e.negated ? " not in (" : " in (";
    if (e.select && e.negated) {
        // Otherwise the planner thinks that half of the list is enough.
        out += "with list as materialized (", nested(*e.select, Compared), out += ") select * from list";
    } else if (e.select) {
        // Small letters are made once for each key, not again for each row that it is compared with.
        Select list = *e.select;
        // Dropping doubles does not change what "in" answers. The copy is needed because the
        // expression is const.
        list.cores.front().distinct |= texts && isWorkTable(list);
        nested(list, Compared);
    } else {
        for (size_t i = 1; i < e.arguments.size(); ++i) {
            if (i > 1) out += ",";
            texts ? compared(*e.arguments[i]) : expression(*e.arguments[i]);
        }
        // An empty list is a syntax error, while a list of null alone is true for no value, with
        // or without "not".
        if (e.arguments.size() == 1) out += "null";
    }
    out += "))";
}

void PostgresWriter::cast(const Expression& e) {
    const Expression& argument = *e.arguments[0];
    if (isNothing(argument)) return out += "null::" + storedType(e.type), void();
    // Looks behind a conversion to the type the value had before: whole numbers made into text are
    // not cut.
    const Expression& original = argument.kind == Expression::Convert ? *argument.arguments[0] : argument;
    // A column that fits already is left alone: one of length 5 needs no cut for 10, but for 3 it
    // becomes "left"(x,3).
    const bool cut = e.type.isText() && e.type.length < 8000 && original.type.family() != Family::Whole &&
                     !(argument.kind == Expression::Name && argument.type.length <= e.type.length);
    if (cut) out += "\"left\"(";
    expression(argument);
    if (cut) out += "," + std::to_string(e.type.length) + ")";
}

void PostgresWriter::wrap(const std::string& before, const Expression& e, const std::string& after) {
    out += before, expression(e), out += after;
}

void PostgresWriter::convert(const Expression& e, const Type& type, bool lenient) {
    const Family from = e.type.family();
    const bool isText = from == Family::Text;
    if (type.isText()) {
        if (from == Family::Whole || from == Family::Bit) return wrap("(", e, ")::text");
        if (from == Family::Binary) return wrap("suite.text(", e, ")");
        return wrap("suite.shown(", e, from == Family::Date ? "::timestamp)" : "::numeric)");
    }
    // Text and date targets are dealt with before the check below, so a date is refused only where
    // a number or a bit is wanted.
    if (type.isDate()) return wrap("suite.date(", e, isText ? ")" : "::numeric)");
    if (from == Family::Date) throw Error{CannotConvert, "日期不能当作数字使用"};
    if (type.family() == Family::Bit)
        return wrap("suite.bit(", e, !isText ? "::numeric)" : lenient ? ",true)" : ",false)");
    // This returns before the target's type is added, so a lenient conversion does not cast to it.
    if (lenient && isText) return wrap("suite.number(", e, ")");
    if (type.family() == Family::Whole) {
        // A bare cast would round 2.7 to 3; trunc comes first and gives 2. Texts go through
        // suite.whole instead.
        const std::string kept = "::" + storedType(type);
        if (type.length == 3) return wrap("suite.tiny(", e, isText ? ")" : "::numeric)");
        return isText ? wrap("suite.whole(", e, ")" + kept) : wrap("trunc((", e, ")::numeric)" + kept);
    }
    const std::string kept = type.family() == Family::Exact ? "::" + storedType(type) : "::float8";
    isText ? wrap("suite.strict_number(", e, ")" + kept) : wrap("(", e, ")" + kept);
}

// The argument as a length: a negative one gives an empty text.
void PostgresWriter::length(const Expression& e) {
    // PostgreSQL's left takes a negative count as signs to leave off the end, and substr refuses a
    // negative length. So -1 is raised to 0, and a constant without a minus needs no such
    // wrapping.
    if (e.kind == Expression::Value && !e.text.starts_with('-'))
        expression(e);
    else
        wrap("greatest((", e, ")::int,0)");
}

void PostgresWriter::call(const Expression& e) {
    const std::string& name = e.text;
    const auto argument = [&](size_t i) -> const Expression& { return *e.arguments[i]; };
    if (isAggregate(name)) return aggregate(e);
    if (name == "isnull") {
        // The result must stay a number, so a replacement text that is there becomes NaN, and one
        // that is null leaves null.
        if (argument(0).type.isNumber() && argument(1).type.isText()) {
            // A text that is no number equals none.
            out += "coalesce((", expression(argument(0)), out += ")::numeric,case when ";
            return expression(argument(1)), out += " is not null then 'NaN'::numeric end)", void();
        }
        return arguments(e, "coalesce");
    }
    // Written as a case so that comparison() decides with its own rules for texts; the server's
    // nullif would use plain equality.
    if (name == "nullif") {
        out += "case when ", comparison("=", argument(0), argument(1)), out += " then null else ";
        return expression(argument(0)), out += " end", void();
    }
    // The names are quoted because both are also words of a join.
    if (name == "left" || name == "right") {
        out += "\"" + name + "\"(", expression(argument(0)), out += ",", length(argument(1)), out += ")";
        return;
    }
    if (name == "substring") {
        out += "substr(", expression(argument(0)), out += ",", wrap("(", argument(1), ")::int,");
        return length(argument(2)), out += ")", void();
    }
    // Final blanks do not count: 'ab  ' has the length 2.
    if (name == "len") return wrap("length(rtrim(", argument(0), "))");
    if (name == "ltrim" || name == "rtrim" || name == "upper" || name == "lower" || name == "abs")
        return arguments(e, name);
    if (name == "round")
        return wrap("round((", argument(0), ")::numeric,("), expression(argument(1)), out += ")::int)",
               void();
    // date_part answers a float8, hence the cast.
    if (name == "year" || name == "month" || name == "day")
        return wrap("date_part('" + name + "',(", argument(0), ")::timestamp)::int");
    if (name == "getdate") return out += clock, void();
    if (name == "objectproperty") return wrap("suite.is_table(", argument(1), ")");
    if (name == "object_id")
        return wrap("suite.object_id(", argument(0), ","), expression(argument(1)), out += ")", void();
    // Any other name is expected as a function in the schema suite.
    arguments(e, "suite." + name);
}

void PostgresWriter::aggregate(const Expression& e) {
    // A grouped text would be written with min inside the aggregate, and aggregates can't be
    // nested, so the groups are set aside here.
    const auto groups = std::exchange(groups_, {});
    const Expression& argument = *e.arguments[0];
    // A plain count asks only whether a value is there, so its text is not converted; for the
    // rest, equal and smallest must ignore letter case.
    const bool text = argument.type.isText() && (e.distinct || e.text != "count");
    const auto of = [&](const std::string& function) {
        out += function + (e.distinct ? "(distinct " : "(");
        if (text) out += "rtrim(";
        isNothing(argument)&& argument.kind != Expression::Star ? out += "null::int",
            void()                                              : expression(argument);
        out += text ? ")::suite.citext)" : ")";
    };
    // The smallest or largest text comes back as citext and is made a plain text again; a count is
    // a number already.
    if (e.text != "avg") {
        of(e.text);
        if (text && e.text != "count") out += "::text";
    } else if (e.type.family() == Family::Whole) {
        // The server's avg would keep a fraction. Dividing sum by count in bigint drops it: 1 and
        // 2 give 3/2, which is 1.
        out += "(", of("sum"), out += "::bigint/", of("count"), out += ")";
    } else {
        // An exact average is cut to its scale and not rounded.
        const bool exact = e.type.family() == Family::Exact;
        out += exact ? "trunc(" : "(", of("avg");
        out += exact ? "," + std::to_string(e.type.scale) + ")" : ")";
    }
    groups_ = groups;
}

void PostgresWriter::system(const Source& source) {
    // The list of databases belongs to no schema and takes no argument; the other sources are
    // functions of one, with suite.tables for a name not tested here.
    if (source.name == "sysdatabases") return out += "suite.databases", void();
    const std::string schema = literal(source.schema);
    out += source.name == "sysobjects"   ? "suite.objects(" + schema + ")"
           : source.name == "syscolumns" ? "suite.columns(" + schema + ")"
                                         : "suite.tables(" + schema + ")";
}

}  // namespace tsql
