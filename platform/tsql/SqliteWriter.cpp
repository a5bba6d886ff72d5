/*
 * Writes parsed statements as SQLite text. Each function at the end that needs to walk a tree
 * makes a SqliteWriter, which appends to out as it goes and shares common clauses with its base.
 * What one step has to tell a later one travels in members: the table that must show its row
 * number, a flag for the items of an IN list, and the sub-selects moved to the front, which
 * statement() puts before the rest. Updates and deletes that read their own target compute their
 * rows first, and a change of keys becomes several statements to be run in order.
 */
#include "tsql/SqliteWriter.h"

#include <algorithm>
#include <span>
#include <utility>

#include "tsql/Clauses.h"
#include "tsql/Values.h"

namespace tsql {

namespace {

// Tables and columns that stand in an expression or a select, however deep.
struct Parts {
    // Pointers into the tree, which therefore has to outlive this. A join is listed itself,
    // besides its two sides.
    std::vector<const Source*> sources;
    std::vector<const Expression*> names;

    void add(const Expression& e) {
        if (e.kind == Expression::Name) names.push_back(&e);
        if (e.select) add(*e.select);
        add(e.arguments);
    }
    void add(const std::vector<ExpressionPtr>& all) {
        for (const ExpressionPtr& e : all) add(*e);
    }
    void add(const Select& select) {
        for (const Core& core : select.cores) {
            for (const SourcePtr& source : core.from) add(*source);
            for (const Item& item : core.items) add(*item.expression);
            if (core.where) add(*core.where);
            add(core.groupBy);
            if (core.having) add(*core.having);
        }
        for (const OrderItem& item : select.orderBy)
            if (!item.ordinal) add(*item.expression);
    }
    void add(const Source& source) {
        sources.push_back(&source);
        if (source.select) add(*source.select);
        if (source.kind == Source::Join) add(*source.left), add(*source.right);
        if (source.on) add(*source.on);
    }
};

// Does the statement's own table, or a view that may read it, stand in a sub-select?
bool reads(const ExpressionPtr& e, const Table& target) {
    Parts parts;
    if (e) parts.add(*e);
    // A view counts whatever it reads, and a table of the same name in another schema counts too.
    // A needless yes costs a longer statement, while a wrong no would let the statement see its
    // own changes.
    return std::ranges::any_of(parts.sources, [&](const Source* s) {
        return s->kind == Source::Table && !s->system && (s->view || same(s->name, target.name));
    });
}

// Does the select use only its own tables?
bool standsAlone(const Select& select) {
    Parts parts;
    parts.add(select);
    // A name whose source isn't among those found belongs to an outer select, and a select that
    // uses one can't be moved away from it.
    return std::ranges::all_of(parts.names, [&](const Expression* name) {
        return std::ranges::find(parts.sources, name->source) != parts.sources.end();
    });
}

// Brackets around a join hide the row numbers of its tables.
constexpr const char* hiddenNumber = "~row";
bool isBracketed(const Source& from, const Source& table, bool inside) {
    // A join counts as bracketed when it stands on the right of another. In a join (b join c), b
    // and c are inside and a is not; in (a join b) join c no table is.
    if (from.kind != Source::Join) return inside && &from == &table;
    return isBracketed(*from.left, table, inside) ||
           isBracketed(*from.right, table, inside || from.right->kind == Source::Join);
}

// SQLite reads a text with a small stack: about 90 open brackets, or ten sub-selects one in the other.
class SqliteWriter : public Clauses<SqliteWriter> {
  public:
    // With the sub-selects that stand in front.
    std::string statement() const {
        // A list is stored when its text is complete, so an inner one stands before the outer one
        // that selects from it.
        std::string common;
        for (size_t i = 0; i < common_.size(); ++i)
            common += (i ? "," : "with ") + listName(i + 1) + " as (" + common_[i] + ")";
        return common.empty() ? out : common + " " + out;
    }

    // Outermost results need neither names nor collations.
    void select(const Select& select, bool nested) {
        const bool several = select.cores.size() > 1;
        for (size_t i = 0; i < select.cores.size(); ++i) {
            if (i) out += select.unionAll[i - 1] ? " union all " : " union ";
            const Core& part = select.cores[i];
            // SQLite takes a limit only at the end of a whole union, so a limited member is
            // wrapped as select * from (…).
            const bool wrapped = several && part.top;
            if (wrapped) out += "select * from (";
            // Named results also get their collation, which union and distinct need to find equal
            // texts.
            core(part, nested || several || part.distinct);
            if (wrapped) limit(part), out += ")";
        }
        for (size_t i = 0; i < select.orderBy.size(); ++i) {
            out += i ? "," : " order by ";
            const OrderItem& item = select.orderBy[i];
            const Core& first = select.cores.front();
            if (item.ordinal) {
                out += std::to_string(item.ordinal);
                const size_t place = size_t(item.ordinal) - 1;
                if (place < first.columns.size() && first.columns[place].type.isText()) out += collate;
            } else {
                text(*item.expression);
            }
            if (item.descending) out += " desc";
        }
        // A single select has its limit behind the order by, where it picks the first rows of the
        // sorted result.
        if (!several) limit(select.cores.front());
    }

    void expression(const Expression& e) { write(e); }

    // The row number of a table in "from".
    void rowNumber(const std::vector<SourcePtr>& from, const Source& table) {
        const bool bracketed = std::ranges::any_of(
            from, [&](const SourcePtr& source) { return isBracketed(*source, table, false); });
        // table() looks at this pointer, so the row number has to be written before the from
        // clause, by the same writer. A bracketed table then appears as a sub-select that shows
        // rowid as a column; any other is asked for rowid directly.
        numbered_ = bracketed ? &table : nullptr;
        out += table.handle + (numbered_ ? "." + quoted(hiddenNumber) : ".rowid");
    }

  private:
    friend Clauses<SqliteWriter>;
    static constexpr char parameter = '?';

    void name(const Expression& e) { out += e.source->handle + "." + quoted(e.text); }
    void star(const Expression& e) { out += e.source ? e.source->handle + ".*" : "*"; }
    void nested(const Select& select) { this->select(select, true); }
    void scalar(const Select& select) { out += "(", nested(select), out += ")"; }

    void table(const Source& source) {
        if (source.kind == Source::Derived)
            out += "(", nested(*source.select), out += ")";
        else if (source.system)
            system(source);
        else if (&source == numbered_)
            out += "(select rowid as " + quoted(hiddenNumber) + ",* from " + quoted(source.schema) + "." +
                   quoted(source.name) + ")";
        else
            out += source.schema.empty() ? quoted(source.name)
                                         : quoted(source.schema) + "." + quoted(source.name);
    }

    void core(const Core& core, bool named) {
        out += core.distinct ? "select distinct " : "select ";
        for (size_t i = 0; i < core.items.size(); ++i) {
            if (i) out += ",";
            const Expression& e = *core.items[i].expression;
            if (!named || e.kind == Expression::Star) {
                expression(e);
                continue;
            }
            text(e);
            const std::string& alias = core.items[i].alias;
            // A column without an alias keeps its own name; anything else without one is called
            // unnamed(i).
            const std::string& name = alias.empty() && e.kind == Expression::Name ? e.path.back() : alias;
            out += " as " + quoted(name.empty() ? unnamed(i) : name);
        }
        from(core.from);
        where(core.where);
        for (size_t i = 0; i < core.groupBy.size(); ++i)
            out += i ? "," : " group by ", text(*core.groupBy[i]);
        if (core.having) out += " having ", expression(*core.having);
    }

    void limit(const Core& core) {
        if (core.top) out += " limit ", expression(*core.top);
    }

    // A text that has to be compared, grouped or sorted by somebody else.
    void text(const Expression& e) {
        expression(e);
        if (e.type.isText() && !e.collated) out += collate;
    }

    void value(const Expression& e) {
        // Negative numbers go in brackets because 3--5 would begin a comment after the 3. The text
        // of a binary value already holds its hex digits.
        if (e.type.isText() || e.type.isDate())
            out += literal(e.text);
        else if (e.type.family() == Family::Binary)
            out += "x'" + e.text + "'";
        else
            out += e.text.starts_with('-') ? "(" + e.text + ")" : e.text;
    }

    void caseOf(const Expression& e) {
        out += "case";
        const Expression* part = &e;
        for (bool more = true; more;) {
            // The arguments are pairs of condition and result with the else value last, so their
            // count is odd: a, b, c is when a then b else c. Because a nested else adds its pairs
            // here, a long chain costs no depth.
            for (size_t i = 0; i + 1 < part->arguments.size(); i += 2) {
                out += " when ", expression(*part->arguments[i]);
                out += " then ", expression(*part->arguments[i + 1]);
            }
            // "else case …" goes on with the same list.
            part = part->arguments.back().get();
            more = part->kind == Expression::Case;
        }
        out += " else ", expression(*part), out += " end";
    }

    void operation(const Expression& e) {
        const Expression *left = e.arguments[0].get(), *right = e.arguments[1].get();
        if (e.text == "and" || e.text == "or") {
            out += "(", terms(e.arguments, " " + e.text + " "), out += ")";
        } else if (isConcatenation(e)) {
            out += "(", operands(e), out += ")";
        } else if (e.type.code == Code::Bit && (left->type.isText() || right->type.isText())) {
            compareTexts(e.text, left, right);
        } else if (e.text == "/" || e.text == "%") {
            division(e);
        } else {
            // Numerics are computed as doubles, so 0.1+0.2 gives 0.30000000000000004; rounding to
            // the scale of the result brings back 0.3.
            const bool exact = e.type.family() == Family::Exact && e.type.scale > 0;
            out += exact ? "tsql_round(" : "(", operands(e);
            out += exact ? "," + std::to_string(e.type.scale) + ")" : ")";
        }
    }

    void division(const Expression& e) {
        // The names must match the functions registered on the connection. Ten divided by three
        // with scale 2 becomes tsql_cut(tsql_quotient(10,3),2), which is 3.33; a remainder is
        // rounded instead. Whole numbers need neither.
        const bool exact = e.type.family() == Family::Exact, whole = e.type.family() == Family::Whole;
        if (exact) out += e.text == "/" ? "tsql_cut(" : "tsql_round(";
        out += std::string("tsql_") + (whole ? "whole" : "") + (e.text == "/" ? "quotient" : "remainder");
        out += "(", expression(*e.arguments[0]), out += ",", expression(*e.arguments[1]), out += ")";
        if (exact) out += "," + std::to_string(e.type.scale) + ")";
    }

    // Every term of a flat list is one level for SQLite, and it allows 1000: long lists are halved.
    void terms(std::span<const ExpressionPtr> all, const std::string& sign) {
        // 500 terms become 250 and 250, then four groups of 125. Grouping doesn't change the
        // answer of a chain of "and" or of "or".
        if (all.size() > 200) {
            const size_t half = all.size() / 2;
            out += "(", terms(all.first(half), sign), out += ")" + sign + "(", terms(all.subspan(half), sign),
                out += ")";
            return;
        }
        for (size_t i = 0; i < all.size(); ++i) {
            if (i) out += sign;
            expression(*all[i]);
        }
    }

    // "a+b+c" without a bracket for each.
    void operands(const Expression& e) {
        const auto isSum = [](const Expression& x) {
            return x.kind == Expression::Operator && (x.text == "+" || x.text == "-");
        };
        const Expression& left = *e.arguments[0];
        // Only the left side is unfolded, since a-(b-c) isn't a-b-c. Joining and adding don't mix,
        // because || binds tighter than +. An unfolded sum loses its own rounding and is rounded
        // once with the whole.
        const bool flat = isSum(e) && isSum(left) && isConcatenation(e) == isConcatenation(left);
        flat ? operands(left) : expression(left);
        out += isConcatenation(e) ? "||" : e.text;
        expression(*e.arguments[1]);
    }

    void compareTexts(const std::string& sign, const Expression* left, const Expression* right) {
        // The index on the person key serves only with the joined key on the left and a bare value on the
        // right.
        if (sign == "=" && isConcatenation(*right) && !isConcatenation(*left)) std::swap(left, right);
        const bool equality = sign == "=" || sign == "<>";
        // No collation is written where a side is already collated or where isExactPiece allows
        // leaving it out. A joined text on the left is the exception: it gets one unless
        // isExactPiece holds.
        const bool plain = (equality && (isExactPiece(*left, *right) || isExactPiece(*right, *left))) ||
                           ((left->collated || right->collated) && !isConcatenation(*left));
        out += "(", expression(*left);
        if (!plain) out += collate;
        out += sign;
        if (isConcatenation(*left))
            bare(*right);
        else
            expression(*right);
        out += ")";
    }

    // Without the column's affinity, which would keep SQLite from the index on the person key.
    void bare(const Expression& e) {
        // A unary plus drops the affinity that columns, casts and scalar sub-selects carry.
        // Literals have none, so they stay as they are.
        if (e.kind == Expression::Name || e.kind == Expression::Cast || e.kind == Expression::Scalar)
            out += "+";
        expression(e);
    }

    void like(const Expression& e) {
        const Expression &value = *e.arguments[0], &pattern = *e.arguments[1];
        out += e.negated ? "(not " : "(";
        const std::string& text = pattern.text;
        // A constant pattern with a single "%" at its end becomes a range, which an index can
        // serve: "ab%" turns into >= "ab" and < "ab" followed by the highest code point. This
        // needs some text before the "%", and that text may not end in a space, because the
        // collation treats "A " and "A" as equal. Other patterns go to tsql_like, which takes the
        // pattern first.
        const size_t end = text.find_first_of("%_[");
        if (pattern.kind == Expression::Value && value.collated && end != std::string::npos && end > 0 &&
            end == text.size() - 1 && text[end] == '%' && text[end - 1] != ' ') {
            const std::string start = text.substr(0, end);
            out += "(", expression(value), out += ">=" + literal(start) + " and ";
            expression(value), out += "<" + literal(start + "\U0010FFFF") + ")";
        } else {
            out += "tsql_like(", expression(pattern), out += ",", expression(value), out += ")";
        }
        out += ")";
    }

    void in(const Expression& e) {
        const Expression& value = *e.arguments[0];
        out += "(", expression(value);
        // For IN, SQLite compares by the collation of the left side, so it has to be written here.
        if (value.type.isText() && (!value.collated || isConcatenation(value))) out += collate;
        out += e.negated ? " not in (" : " in (";
        if (e.select) {
            // inSelect() takes this flag. A joined key is compared with columns that must lose
            // their affinity, as in bare().
            bareItems_ = isConcatenation(value);
            nestedList(*e.select);
        } else {
            for (size_t i = 1; i < e.arguments.size(); ++i) {
                if (i > 1) out += ",";
                expression(*e.arguments[i]);
            }
        }
        out += "))";
    }

    // No table has such a name.
    static std::string listName(size_t number) { return quoted("~list" + std::to_string(number)); }

    // Searching in the results of a search nests the lists ever deeper: the inner ones go in front of the
    // statement.
    void nestedList(const Select& select) {
        // A list inside three others moves to the front, unless it uses a column of an outer
        // select, which it couldn't see from there.
        const bool inFront = depth_ == 3 && standsAlone(select);
        // out is emptied so that the list is written alone, and its depth starts again at 0.
        // Afterwards the earlier text is put back and goes on with a select from the list's name.
        // The number in that name is the place in common_ counted from 1, as in statement().
        const std::string before = inFront ? std::exchange(out, {}) : std::string();
        const int depth = std::exchange(depth_, inFront ? 0 : depth_ + 1);
        inSelect(select);
        depth_ = depth;
        if (!inFront) return;
        common_.push_back(std::exchange(out, before));
        out += "select * from " + listName(common_.size());
    }

    void inSelect(const Select& select) {
        // The flag is cleared before anything is written; otherwise a list inside this one would
        // take it over.
        const bool bareItems = std::exchange(bareItems_, false);
        if (bareItems && select.cores.size() == 1) {
            const Core& core = select.cores.front();
            const Expression& item = *core.items.front().expression;
            if (item.kind == Expression::Name) {
                out += core.distinct ? "select distinct +" : "select +", expression(item);
                from(core.from);
                where(core.where);
                for (size_t i = 0; i < core.groupBy.size(); ++i)
                    out += i ? "," : " group by ", text(*core.groupBy[i]);
                if (core.having) out += " having ", expression(*core.having);
                // Order matters here only if a limit picks the rows, as membership doesn't depend
                // on it. An ordinal can only mean the single item.
                if (core.top) {
                    for (size_t i = 0; i < select.orderBy.size(); ++i) {
                        out += i ? "," : " order by ";
                        text(select.orderBy[i].ordinal ? item : *select.orderBy[i].expression);
                        if (select.orderBy[i].descending) out += " desc";
                    }
                    limit(core);
                }
                return;
            }
        }
        this->select(select, true);
    }

    void cast(const Expression& e) {
        const Expression& argument = *e.arguments[0];
        // Looks through the conversion to the value it started from, because a whole number turned
        // into text isn't cut.
        const Expression& original = argument.kind == Expression::Convert ? *argument.arguments[0] : argument;
        // Casting a longer column to 10 characters gives substr(…,1,10). A column whose declared
        // length already fits needs no cut, and lengths of 8000 or more aren't enforced.
        const bool cut = e.type.isText() && e.type.length < 8000 && original.type.family() != Family::Whole &&
                         !(argument.kind == Expression::Name && argument.type.length <= e.type.length);
        if (cut) out += "substr(";
        expression(argument);
        if (cut) out += ",1," + std::to_string(e.type.length) + ")";
    }

    void convert(const Expression& e, const Type& type, bool lenient) {
        // This is the family the value has; type is the one it should get. The order of the tests
        // matters: dates turn into text or dates first, and any other use of one is refused. With
        // lenient, text that isn't a number becomes NULL through tsql_number instead of raising an
        // error.
        const Family from = e.type.family();
        const auto wrap = [&](const char* before, const std::string& after) {
            out += before, expression(e), out += after;
        };
        if (type.isText()) {
            if (from == Family::Date)
                wrap("tsql_showndate(", ")");
            else if (from == Family::Whole || from == Family::Bit || from == Family::Binary)
                wrap("cast(", " as text)");
            else
                wrap("tsql_shownnumber(", ")");
        } else if (type.isDate()) {
            wrap("tsql_date(", ")");
        } else if (from == Family::Date) {
            throw Error{CannotConvert, "日期不能当作数字使用"};
        } else if (type.family() == Family::Bit) {
            wrap(lenient ? "tsql_lenientbit(" : "tsql_bit(", ")");
        } else if (lenient && from == Family::Text) {
            wrap("tsql_number(", ")");
        } else if (type.family() == Family::Whole) {
            wrap("tsql_whole(", "," + std::to_string(type.length) + ")");
        } else if (type.family() == Family::Exact) {
            wrap("tsql_exact(", "," + std::to_string(type.length) + "," + std::to_string(type.scale) + ")");
        } else {
            wrap("tsql_strictnumber(", ")");
        }
    }

    // SQLite reads no more than nine digits here.
    static bool isLength(const Expression& e) {
        // The size is tested first, so atoi gets at most nine digits and can't overflow. Zero,
        // negative and computed lengths go to the tsql_ functions, since substr gives a negative
        // length another meaning.
        return e.kind == Expression::Value && e.text.size() < 10 && std::atoi(e.text.c_str()) > 0;
    }

    void call(const Expression& e) {
        const std::string& name = e.text;
        if (name == "isnull") return arguments(e, "ifnull");
        if (name == "nullif")
            return out += "nullif(", text(*e.arguments[0]), out += ",", expression(*e.arguments[1]),
                   out += ")", void();
        if (name == "left" && isLength(*e.arguments[1]))
            return out += "substr(", expression(*e.arguments[0]), out += ",1," + e.arguments[1]->text + ")",
                   void();
        if (name == "right" && isLength(*e.arguments[1]))
            return out += "substr(", expression(*e.arguments[0]), out += ",-" + e.arguments[1]->text + ")",
                   void();
        if (name == "substring" && isLength(*e.arguments[1]) && isLength(*e.arguments[2]))
            return arguments(e, "substr");
        if (name == "len") return out += "length(rtrim(", expression(*e.arguments[0]), out += "))", void();
        if (name == "ltrim" || name == "rtrim" || name == "upper" || name == "lower" || name == "abs")
            return arguments(e, name);
        if (name == "year" || name == "month" || name == "day") {
            // Dates are text with fixed places: of 2024-03-15 the month is the 2 characters from
            // place 6, read as 3.
            const char* piece = name == "year" ? ",1,4)" : name == "month" ? ",6,2)" : ",9,2)";
            return out += "cast(substr(", expression(*e.arguments[0]), out += piece, out += " as integer)",
                   void();
        }
        if (isAggregate(name)) return aggregate(e);
        // Any other name has to be registered as tsql_… on the connection, or SQLite won't prepare
        // the statement.
        arguments(e, "tsql_" + name);
    }

    void aggregate(const Expression& e) {
        const bool average = e.text == "avg", exact = e.type.family() == Family::Exact;
        const auto plain = [&](const std::string& name) {
            out += name + (e.distinct ? "(distinct " : "("), text(*e.arguments[0]), out += ")";
        };
        if (!average && (!exact || e.text != "sum")) return plain(e.text);
        // An average is the sum divided by the count. For whole numbers that is a whole division:
        // 1 and 2 give 3/2 = 1. Other types are multiplied by 1.0 first, because SQLite may keep
        // 499.00 as an integer; as numerics with scale 2 the same values give tsql_cut(1.0*3/2,2)
        // = 1.5. Without rows the sum is NULL and so is the average.
        out += !exact ? "(" : average ? "tsql_cut(" : "tsql_round(";
        if (average && e.type.family() != Family::Whole) out += "1.0*";
        plain("sum");
        if (average) out += "/", plain("count");
        out += exact ? "," + std::to_string(e.type.scale) + ")" : ")";
    }

    // Tables whose names begin with "~" belong to the layer itself.
    void system(const Source& source) {
        const std::string schema = quoted(source.schema);
        // The tilde escapes the sign behind it: the first pattern hides names that begin with
        // sqlite_, the second those that begin with a tilde.
        const std::string kept =
            "type in ('table','view') and name not like 'sqlite~_%' escape '~' and name not like '~~%' escape '~'";
        // The id is computed from the name as in tsql_object_id, so the two can be compared.
        const std::string objects =
            "select name" + std::string(collate) +
            " as \"name\",tsql_name_id(name) as \"id\",case type when 'view' then 'V' else 'U' end" +
            collate + " as \"xtype\" from ";
        if (source.name == "sysobjects") {
            out += "(" + objects + schema + ".sqlite_master where " + kept;
            // "#" tables are found by a pattern that counts the signs behind the name.
            if (source.schema == "tempdb")
                out +=
                    " union all select substr(name||tsql_filling(),1,128)" + std::string(collate) +
                    ",tsql_name_id(name),'U' from temp.sqlite_master where type='table' and name like '#%'";
            out += ")";
        } else if (source.name == "syscolumns") {
            // Each table is joined with its own column list, and id is that of the table, so it
            // matches sysobjects.
            out += "(select c.name" + std::string(collate) +
                   " as \"name\",tsql_name_id(m.name) as \"id\" from (select name from " + schema +
                   ".sqlite_master where " + kept + ") m,pragma_table_info(m.name," + literal(source.schema) +
                   ") c)";
        } else if (source.name == "sysdatabases") {
            out += "(select name" + std::string(collate) + " as \"name\" from main.\"~databases\")";
        } else {
            // Any other system name ends up here: the tables and views of the schema together with
            // those of tempdb.
            out += "(select name" + std::string(collate) + " as \"table_name\" from " + schema +
                   ".sqlite_master where " + kept +
                   " union all select name from tempdb.sqlite_master where " + kept + ")";
        }
    }

    const Source* numbered_ = nullptr;  // shows its row number in a column
    // Handed from in() to the next inSelect(), which clears it.
    bool bareItems_ = false;
    int depth_ = 0;  // lists around the present one
    std::vector<std::string> common_;
};

bool isPlain(const Statement& statement) {
    return statement.from.size() == 1 && statement.from[0]->kind == Source::Table;
}

// All columns of one table in their order, without conditions or conversions.
bool isWholeTable(const Select& select) {
    const Core& core = select.cores.front();
    if (select.cores.size() > 1 || core.distinct || core.top || core.where || !core.groupBy.empty() ||
        core.from.size() != 1 || core.from[0]->kind != Source::Table || core.from[0]->system ||
        core.from[0]->view || core.items.size() != core.from[0]->columns.size())
        return false;
    for (size_t i = 0; i < core.items.size(); ++i) {
        const Expression& item = *core.items[i].expression;
        if (item.kind != Expression::Name || item.text != core.from[0]->columns[i].name) return false;
    }
    return true;
}

std::string tableName(const Table& table) {
    return quoted(table.schema) + "." + quoted(table.name);
}

}  // namespace

std::string written(const Select& select, bool named) {
    SqliteWriter writer;
    writer.select(select, named);
    return writer.statement();
}

std::string written(const Expression& expression) {
    SqliteWriter writer;
    writer.expression(expression);
    return writer.out;
}

std::string writtenTest(const Expression& condition) {
    SqliteWriter writer;
    writer.out = "select ";
    writer.expression(condition);
    return writer.statement();
}

std::string writtenInsert(const Statement& statement, const Table& target) {
    SqliteWriter writer;
    // The columns must be all of the target's in its own order, because select * assigns by place.
    const bool allColumns = std::ranges::equal(statement.columns, target.columns, {}, {}, &Column::name);
    if (statement.select && allColumns && isWholeTable(*statement.select)) {
        // In this form SQLite copies the records as they are, indexes included.
        const Source& from = *statement.select->cores.front().from[0];
        return "insert into " + tableName(target) + " select * from " + quoted(from.schema) + "." +
               quoted(from.name);
    }
    writer.out = "insert into " + tableName(target) + "(";
    for (size_t i = 0; i < statement.columns.size(); ++i) {
        if (i) writer.out += ",";
        writer.out += quoted(statement.columns[i]);
    }
    writer.out += ")";
    if (statement.select) {
        writer.out += " ";
        writer.select(*statement.select, false);
        return writer.statement();
    }
    for (size_t row = 0; row < statement.values.size(); ++row) {
        writer.out += row ? ",(" : " values(";
        for (size_t i = 0; i < statement.values[row].size(); ++i) {
            if (i) writer.out += ",";
            writer.expression(*statement.values[row][i]);
        }
        writer.out += ")";
    }
    return writer.statement();
}

// SQLite shows a sub-select the rows that the same update has changed already. So whatever reads the target
// or other tables is an "update … from", which computes all new rows first.
std::string writtenUpdate(const Statement& statement, const Table& target) {
    // True if the rows have to be computed before the first is changed: with joins or derived
    // tables, or when the condition or a value reads the target.
    const bool computedFirst = !isPlain(statement) || reads(statement.where, target) ||
                               std::ranges::any_of(statement.assignments, [&](const Assignment& a) {
                                   return reads(a.value, target);
                               });
    // With partners the target stands outside the from clause under its own handle; without them
    // the second form joins it to a sub-select by row number.
    const std::optional<Partners> partners = partnersOf(statement);
    SqliteWriter writer;
    const auto assign = [&](const auto& value) {
        for (size_t i = 0; i < statement.assignments.size(); ++i) {
            writer.out += (i ? "," : " set ") + quoted(statement.assignments[i].column) + "=";
            value(i);
        }
    };
    const auto compute = [&](size_t i) { writer.expression(*statement.assignments[i].value); };
    writer.out = "update " + tableName(target) + " as ";
    if (partners) {
        writer.out += statement.changed->handle;
        assign(compute);
        // With nothing to join, a select of one row still makes this an update … from, and a
        // single row doesn't multiply those of the target.
        if (partners->sources.empty() && computedFirst) writer.out += " from (select 1)";
        writer.from(partners->sources);
        writer.where(partners->conditions);
        return writer.statement();
    }
    // SQLite can't join its target to the left of others. With a limit the sub-select stays one: merged into
    // the update it may be looked up row by row of the target.
    writer.out += "target";
    // c0, c1 and so on follow the order of the assignments, here and in the sub-select below.
    assign([&](size_t i) { writer.out += "computed.c" + std::to_string(i); });
    writer.out += " from (select ";
    writer.rowNumber(statement.from, *statement.changed);
    writer.out += " as r";
    for (size_t i = 0; i < statement.assignments.size(); ++i) {
        writer.out += ",";
        compute(i);
        writer.out += " as c" + std::to_string(i);
    }
    writer.from(statement.from);
    writer.where(statement.where);
    // -1 means no limit, so no row is lost.
    writer.out += " limit -1) as computed where computed.r=target.rowid";
    return writer.statement();
}

std::vector<std::string> writtenExchange(const Table& target, const std::vector<std::string>& between,
                                         std::string rows) {
    // The statements belong in one transaction and in this order: between the delete and the
    // insert the rows exist only in the temporary table.
    std::string columns;
    for (const Column& column : target.columns) columns += "," + quoted(column.name);
    // Given rows have to be r followed by the target's columns in their order, since they return
    // by select *. Without any, the whole table is exchanged.
    if (rows.empty()) rows = "select rowid as r" + columns + " from " + tableName(target);
    std::vector<std::string> out{
        "create temp table \"~rows\" as " + rows,
        "delete from " + tableName(target) + " where rowid in (select r from temp.\"~rows\")"};
    std::ranges::copy(between, std::back_inserter(out));
    out.push_back("insert into " + tableName(target) + "(rowid" + columns + ") select * from temp.\"~rows\"");
    out.push_back("drop table temp.\"~rows\"");
    return out;
}

// SQLite checks a key after every row, so "k=k+1" may meet a row that is still to change. Here the changed
// rows leave the table and come back together.
std::vector<std::string> writtenUpdateOfKeys(const Statement& statement, const Table& target) {
    SqliteWriter writer;
    writer.out = "select ";
    writer.rowNumber(statement.from, *statement.changed);
    writer.out += " as r";
    // Each column is listed, assigned or not, because whole rows are put back. With k=k+1 the rows
    // 1 and 2 leave together and return as 2 and 3, while changing 1 in place would meet the old
    // 2.
    for (const Column& column : target.columns) {
        const auto assigned = std::ranges::find(statement.assignments, column.name, &Assignment::column);
        writer.out += ",";
        if (assigned == statement.assignments.end())
            writer.out += statement.changed->handle + "." + quoted(column.name);
        else
            writer.expression(*assigned->value);
    }
    writer.from(statement.from);
    writer.where(statement.where);
    writer.out += " group by 1";  // several partners: any one wins
    return writtenExchange(target, {}, writer.statement());
}

std::string writtenDelete(const Statement& statement, const Table& target) {
    SqliteWriter writer;
    writer.out = "delete from " + tableName(target) + " as " + statement.changed->handle;
    // When the choice depends on more than the row itself, a sub-select gathers the row numbers
    // before any row goes. The where clause below then lands inside its brackets.
    const bool chosenFirst = !isPlain(statement) || reads(statement.where, target);
    if (chosenFirst) {
        writer.out += " where " + statement.changed->handle + ".rowid in (select ";
        writer.rowNumber(statement.from, *statement.changed);
        writer.from(statement.from);
    }
    writer.where(statement.where);
    if (chosenFirst) writer.out += ")";
    return writer.statement();
}

std::string writtenTable(const std::string& schema, const std::string& name,
                         const std::vector<ColumnDefinition>& columns,
                         const std::vector<KeyDefinition>& keys) {
    std::string out = "create table " + quoted(schema) + "." + quoted(name) + "(";
    for (size_t i = 0; i < columns.size(); ++i) {
        const ColumnDefinition& column = columns[i];
        if (i) out += ",";
        out += quoted(column.name) + " " + column.type.declared();
        if (column.type.isText()) out += collate;
        // SQLite lets NULL into most primary keys, so key columns are declared not null, whether
        // the key stands at the column or in the list.
        const bool inKey = column.primaryKey || std::ranges::any_of(keys, [&](const KeyDefinition& key) {
                               return std::ranges::any_of(
                                   key.columns, [&](const auto& name) { return same(name, column.name); });
                           });
        if (column.notNull || inKey) out += " not null";
        if (column.defaultValue) out += " default (" + written(*column.defaultValue) + ")";
        if (column.primaryKey) out += " primary key";
    }
    for (const KeyDefinition& key : keys) {
        out += key.name.empty() ? ",primary key(" : ",constraint " + quoted(key.name) + " primary key(";
        for (size_t i = 0; i < key.columns.size(); ++i) out += (i ? "," : "") + quoted(key.columns[i]);
        out += ")";
    }
    return out + ")";
}

}  // namespace tsql
