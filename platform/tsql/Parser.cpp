/*
 * Turns the text of one or more T-SQL statements into syntax trees by recursive descent over the
 * token list. Each method reads one construct from the current token on and leaves the index at
 * the first token it didn't use; statement() chooses by the first word, and the expression methods
 * call each other from the loosest binding to the tightest. Values and conditions share one
 * grammar and are told apart only after reading. The first fault throws an Error with its place,
 * so no partial tree comes out. Names are not looked up here.
 */
#include <algorithm>
#include <array>
#include <unordered_set>

#include "tsql/Lexer.h"
#include "tsql/Syntax.h"

namespace tsql {

namespace {

// Words that end an expression or a table, also those of clauses and statements that aren't understood: as an
// alias they would vanish. All others may name columns and aliases.
const std::unordered_set<std::string> reserved{
    "select",   "from",    "where",    "and",    "or",     "not",        "in",        "is",
    "null",     "like",    "between",  "exists", "case",   "when",       "then",      "else",
    "end",      "group",   "order",    "having", "union",  "on",         "join",      "inner",
    "cross",    "as",      "distinct", "all",    "insert", "update",     "delete",    "set",
    "values",   "into",    "create",   "alter",  "drop",   "truncate",   "exec",      "execute",
    "if",       "begin",   "with",     "by",     "go",     "except",     "intersect", "for",
    "option",   "compute", "collate",  "over",   "pivot",  "unpivot",    "declare",   "commit",
    "rollback", "save",    "print",    "return", "while",  "use",        "grant",     "revoke",
    "deny",     "merge",   "open",     "close",  "fetch",  "deallocate", "waitfor",   "raiserror"};

// "left" and "right" are missing from the reserved words because they are functions too, as in
// left(x,1). So whoever reads an alias must ask here first, or "a left join b" would make "left"
// the alias of a.
bool isJoinWord(const Token& token) {
    return token.is("left") || token.is("right") || token.is("inner") || token.is("cross") ||
           token.is("join");
}

// A condition is true or false; T-SQL has no column and no value of that kind.
bool isCondition(const Expression& e) {
    switch (e.kind) {
        case Expression::Not:
        case Expression::Like:
        case Expression::In:
        case Expression::Between:
        case Expression::IsNull:
        case Expression::Exists: return true;
        case Expression::Operator:
            // Comparisons are known by their signs, so "<>" and ">=" count while "+" and "%"
            // don't.
            return e.text.find_first_of("=<>") != std::string::npos || e.text == "and" || e.text == "or";
        default: return false;
    }
}

ExpressionPtr make(Expression::Kind kind, size_t position, std::vector<ExpressionPtr> arguments = {}) {
    auto out = std::make_shared<Expression>();
    out->kind = kind;
    out->position = position;
    out->arguments = std::move(arguments);
    return out;
}

// Holds the position in one text and is used for a single pass over it. Nearly all decisions are
// made by looking ahead; only choice() goes back.
class Parser {
  public:
    explicit Parser(std::string_view text) : text_(text), tokens_(tokens(text)) {}

    std::vector<StatementPtr> all() {
        std::vector<StatementPtr> out;
        while (skipSemicolons(), here().kind != Token::End) out.push_back(statement());
        return out;
    }

  private:
    // --- tokens ---
    const Token& here() const { return tokens_[at_]; }
    // Stops at the End token however far it is asked to look; ahead(0) is the current token.
    const Token& ahead(size_t n = 1) const { return tokens_[std::min(at_ + n, tokens_.size() - 1)]; }
    // Moves on only if the word is there. End is neither word nor sign, so it can't be accepted
    // and the index stays inside the list.
    bool accept(std::string_view word) {
        if (!here().is(word)) return false;
        ++at_;
        return true;
    }
    void expect(std::string_view word) {
        if (!accept(word)) fail("这里应该是“" + std::string(word) + "”");
    }
    [[noreturn]] void fail(const std::string& what, size_t position) const {
        throw Error{Refused, "语句有错：" + what + place(text_, position)};
    }
    [[noreturn]] void fail(const std::string& what) const { fail(what, here().position); }
    void skipSemicolons() {
        while (accept(";")) {
        }
    }
    // A name in brackets may be any word, even [select]. Variables with "@" are no names.
    bool atName() const {
        return here().kind == Token::Name || (here().kind == Token::Word && !here().text.starts_with('@') &&
                                              !reserved.contains(lower(here().text)));
    }
    std::string name() {
        if (!atName()) fail("这里应该是一个名称");
        return tokens_[at_++].text;
    }
    // database.owner.name; the owner may be left out between two points
    std::vector<std::string> path() {
        // "db..t" becomes {"db", "", "t"}: the second point adds an empty owner, so the parts keep
        // their places.
        std::vector<std::string> out{name()};
        while (accept(".")) {
            while (accept(".")) out.emplace_back();
            // Leaves the "*" of "a.*" unread; named() looks for the point before it and makes a
            // star of the two.
            if (here().is("*")) break;
            // Behind a point every word is a name.
            if (here().kind == Token::Word || here().kind == Token::Name)
                out.push_back(tokens_[at_++].text);
            else
                fail("这里应该是一个名称");
        }
        return out;
    }

    // --- statements ---
    StatementPtr statement() {
        auto out = std::make_shared<Statement>();
        out->position = here().position;
        if (here().is("select") || here().is("("))
            out->select = select();
        else if (accept("insert"))
            insert(*out);
        else if (accept("update"))
            update(*out);
        else if (accept("delete"))
            remove(*out);
        else if (accept("create"))
            create(*out);
        else if (accept("alter"))
            alter(*out);
        else if (accept("drop"))
            drop(*out);
        else if (accept("truncate")) {
            expect("table");
            out->kind = Statement::Truncate;
            out->target = path();
        } else if (accept("if"))
            choice(*out);
        else if (accept("begin")) {
            // If "end" is missing, statement() meets the End token and fails, which also ends this
            // loop.
            out->kind = Statement::Block;
            while (skipSemicolons(), !accept("end")) out->body.push_back(statement());
        } else if (accept("exec") || accept("execute") || (at_ == 0 && atName()))
            call(*out);  // only the first word of a text may be a procedure: behind a statement it is a slip
        else
            fail("不认识的语句");
        // The place of the next token, or the length of the text after the last statement. Blanks
        // and comments between the two therefore still belong to this one.
        if (out->kind != Statement::CreateView) out->end = here().position;
        return out;
    }

    void insert(Statement& out) {
        out.kind = Statement::Insert;
        accept("into");
        out.target = path();
        // A bracket here opens either a list of columns or a select, as in "insert t (select 1)".
        // The token behind it decides.
        if (here().is("(") && !ahead().is("select") && !ahead().is("(")) {
            ++at_;
            // Of "t.a" only "a" is kept.
            do out.columns.push_back(path().back());
            while (accept(","));
            expect(")");
        }
        if (accept("values")) {
            // Each bracket is one row. Whether the rows are equally long isn't checked here.
            do {
                expect("(");
                out.values.push_back(list());
                expect(")");
            } while (accept(","));
        } else {
            out.select = select();
        }
    }

    void update(Statement& out) {
        out.kind = Statement::Update;
        out.target = path();
        expect("set");
        do {
            // The column is read as a path and not as an expression, which would swallow "a = 1"
            // whole as a comparison.
            std::string column = path().back();
            expect("=");
            out.assignments.push_back({std::move(column), value()});
        } while (accept(","));
        fromAndWhere(out);
    }

    void remove(Statement& out) {
        out.kind = Statement::Delete;
        // In "delete t from t join b on p" the target comes first and fromAndWhere reads the from;
        // in "delete from t" the only from is taken here.
        accept("from");
        out.target = path();
        fromAndWhere(out);
    }

    void fromAndWhere(Statement& out) {
        if (accept("from")) out.from = sources();
        if (accept("where")) out.where = condition();
    }

    void create(Statement& out) {
        if (accept("view")) {
            out.kind = Statement::CreateView;
            out.target = path();
            expect("as");
            // Moves the start from "create" to the select, so that position and end enclose just
            // the select of the view.
            out.position = here().position;
            out.select = select();
            out.end = here().position;
            return;
        }
        expect("table");
        out.kind = Statement::CreateTable;
        out.target = path();
        expect("(");
        do {
            // Bare words only: a column called [primary] is still read as a column.
            if (here().is("constraint") || here().is("primary"))
                out.keys.push_back(key());
            else
                out.definitions.push_back(definition());
        } while (accept(","));
        expect(")");
        fileGroup();
    }

    ColumnDefinition definition() {
        ColumnDefinition out;
        out.name = name();
        out.type = type();
        // The options may come in any order. The first token that is none of them, such as "," or
        // ")", ends the column; a plain "null" is read and changes nothing.
        for (;;) {
            if (accept("not")) {
                expect("null");
                out.notNull = true;
            } else if (accept("default")) {
                // A sum ends before "not", so in "default 0 not null" the rest is left for the
                // next round.
                out.defaultValue = sum();
            } else if (here().is("primary")) {
                ++at_;
                expect("key");
                out.primaryKey = true;
            } else if (!accept("null")) {
                return out;
            }
        }
    }

    KeyDefinition key() {
        KeyDefinition out;
        if (accept("constraint")) out.name = name();
        expect("primary");
        expect("key");
        // Clustering, the direction of the columns and the file group are read but not kept.
        if (!accept("clustered")) accept("nonclustered");
        expect("(");
        do {
            out.columns.push_back(name());
            if (!accept("asc")) accept("desc");
        } while (accept(","));
        expect(")");
        fileGroup();
        return out;
    }

    void fileGroup() {
        if (accept("on")) name();
    }

    Type type() {
        // Copied before reading on, since an unknown type is reported at its first word.
        const Token start = here();
        std::string text = name();
        if (accept("(")) {
            // The pieces are joined without blanks, so "decimal ( 12 , 2 )" reaches typeFromText
            // as "decimal(12,2)".
            text += "(";
            while (!here().is(")")) {
                // Needed because End is no ")": the loop would otherwise run out of the token
                // list.
                if (here().kind == Token::End) fail("类型没有写完");
                text += tokens_[at_++].text;
            }
            ++at_;
            text += ")";
        }
        const auto out = typeFromText(text);
        if (!out) throw Error{Refused, "不认识的数据类型“" + text + "”" + place(text_, start.position)};
        return *out;
    }

    void alter(Statement& out) {
        expect("table");
        out.target = path();
        expect("add");
        accept("column");
        // One statement adds either a single key or one or more columns, not a mixture.
        if (here().is("constraint") || here().is("primary")) {
            out.kind = Statement::AddKey;
            out.keys.push_back(key());
            return;
        }
        out.kind = Statement::AddColumn;
        do out.definitions.push_back(definition());
        while (accept(","));
    }

    void drop(Statement& out) {
        if (accept("view")) {
            out.kind = Statement::DropView;
        } else {
            expect("table");
            out.kind = Statement::DropTable;
        }
        out.target = path();
    }

    void choice(Statement& out) {
        out.kind = Statement::If;
        out.where = condition();
        skipSemicolons();
        out.body.push_back(statement());
        // Semicolons may stand before "else". If there is none, they are given back, so that the
        // statement ends before them. With nested ifs the inner one sees the "else" first and
        // takes it.
        const size_t before = at_;
        skipSemicolons();
        if (!accept("else")) {
            at_ = before;
            return;
        }
        out.otherwise.push_back(statement());
    }

    void call(Statement& out) {
        if (here().is("(")) {
            out.kind = Statement::ExecuteText;
            // primary() takes off the brackets and returns what was inside. 'a'+'b' would come
            // back as an operator and is refused below.
            out.values.push_back({primary()});
            const Expression::Kind given = out.values[0][0]->kind;
            if (given != Expression::Value && given != Expression::Parameter)
                fail("exec 的括号里只能写一个文本", out.position);
            return;
        }
        out.kind = Statement::Call;
        out.target = path();
        // A call has exactly one row of values, which stays empty without arguments.
        out.values.emplace_back();
        const bool bracketed = accept("(");
        if (here().kind == Token::End || here().is(";")) return;
        // Without a separator the next word may already begin another statement, as in "exec p
        // select 1". So only a token that surely starts a value opens the arguments.
        if (!startsValue()) {
            if (bracketed) expect(")");
            return;
        }
        out.values.back() = list();
        if (bracketed) expect(")");
    }

    bool startsValue() const {
        return here().kind == Token::Text || here().kind == Token::Whole || here().kind == Token::Decimal ||
               here().kind == Token::Binary || here().kind == Token::Parameter || here().is("-") ||
               here().is("+") || here().is("null") || here().is("(");
    }

    // --- select ---
    SelectPtr select() {
        auto out = std::make_shared<Select>();
        // All parts of a union are read before "order by", so the order belongs to the whole.
        // Within the brackets of a part it is refused, as cores() doesn't read it.
        cores(*out);
        if (accept("order")) {
            expect("by");
            do {
                OrderItem item{value(), false, 0};
                if (accept("desc"))
                    item.descending = true;
                else
                    accept("asc");
                out->orderBy.push_back(std::move(item));
            } while (accept(","));
        }
        return out;
    }

    // Keeps one entry in unionAll for each gap: unionAll[i] stands between cores[i] and cores[i +
    // 1]. "(a union b) union all c" gives three cores with false and true, because brackets in
    // front can be dissolved without changing the result.
    void cores(Select& out) {
        for (;;) {
            if (accept("(")) {
                Select inner;
                cores(inner);
                expect(")");
                // "a union all (b union c)": what stands in brackets behind a union is a whole of its own.
                if (out.cores.empty())
                    out = std::move(inner);
                else
                    out.cores.push_back(inner.cores.size() == 1 ? inner.cores[0] : allRowsOf(inner));
            } else {
                out.cores.push_back(core());
            }
            if (!accept("union")) return;
            out.unionAll.push_back(accept("all"));
        }
    }

    // Wraps a select as "select * from (...)" and moves it out of its argument, which is not to be
    // used afterwards. With a = {1,1}, b = {1} and c = {1}, "a union all (b union c)" has three
    // rows; laid out flat, the last union would leave one.
    Core allRowsOf(Select& select) const {
        auto source = std::make_shared<Source>();
        source->kind = Source::Derived;
        source->select = std::make_shared<Select>(std::move(select));
        Core out;
        out.items = {{make(Expression::Star, here().position), {}}};
        out.from = {source};
        return out;
    }

    Core core() {
        expect("select");
        Core out;
        if (accept("distinct"))
            out.distinct = true;
        else
            accept("all");
        // "top" isn't reserved and may be a column, as in "select top from t". Only a whole
        // number, a parameter or a bracket behind it makes it a limit.
        if (here().is("top") &&
            (ahead().kind == Token::Whole || ahead().kind == Token::Parameter || ahead().is("("))) {
            ++at_;
            // Must not be read as a full value: in "top 10 * from t" the star would be taken for a
            // multiplication.
            out.top = primary();
        }
        do out.items.push_back(item());
        while (accept(","));
        if (accept("into")) out.into = path();
        if (accept("from")) out.from = sources();
        if (accept("where")) out.where = condition();
        if (accept("group")) {
            expect("by");
            out.groupBy = list();
        }
        if (accept("having")) out.having = condition();
        return out;
    }

    Item item() {
        // 'name'=value is the same as value as name
        if ((here().kind == Token::Text || atName()) && ahead().is("=")) {
            // Taken before value() can see it, which would read "a = 1" as a comparison and refuse
            // it.
            const std::string alias = here().text;
            at_ += 2;
            return {value(), alias};
        }
        Item out{value(), {}};
        // Behind "as" any word will do, even a reserved one. Without "as" it must be a free name
        // or a text, or "select a from t" would call its column "from".
        if (accept("as")) {
            if (here().kind == Token::Text || here().kind == Token::Word || here().kind == Token::Name)
                out.alias = tokens_[at_++].text;
            else
                fail("这里应该是一个列名");
        } else if (atName() || here().kind == Token::Text) {
            out.alias = tokens_[at_++].text;
        }
        return out;
    }

    std::vector<SourcePtr> sources() {
        std::vector<SourcePtr> out;
        do out.push_back(joined());
        while (accept(","));
        return out;
    }

    // Joins grow to the left: "a join b on p left join c on q" is a left join whose left side is
    // the whole join of a and b.
    SourcePtr joined() {
        SourcePtr left = source();
        while (isJoinWord(here())) {
            auto join = std::make_shared<Source>();
            join->kind = Source::Join;
            join->position = here().position;
            if (accept("left"))
                join->join = Source::Left;
            else if (accept("right"))
                join->join = Source::Right;
            else if (accept("cross"))
                join->join = Source::Cross;
            else
                accept("inner");
            accept("outer");
            expect("join");
            join->left = left;
            join->right = source();
            // A cross join has no condition; all others must have one.
            if (join->join != Source::Cross) {
                expect("on");
                join->on = condition();
            }
            left = join;
        }
        return left;
    }

    SourcePtr source() {
        // A bracket without a select inside groups joins, as in "a left join (b join c on p) on
        // q". It leaves no node of its own, only the tree within.
        if (here().is("(") && !startsSelect()) {
            ++at_;
            SourcePtr out = joined();
            expect(")");
            return out;
        }
        auto out = std::make_shared<Source>();
        out->position = here().position;
        if (accept("(")) {
            out->kind = Source::Derived;
            out->select = select();
            expect(")");
        } else {
            out->path = path();
        }
        accept("as");
        if (atName() && !isJoinWord(here())) out->alias = name();
        if (accept("with")) {
            // Both "with (nolock)" and the bare "(nolock)" are understood; the bare form is
            // recognised by its first hint.
            hints(*out);
        } else if (here().is("(") &&
                   (ahead().is("nolock") || ahead().is("tablock") || ahead().is("holdlock"))) {
            hints(*out);
        }
        return out;
    }

    // "((select" opens a derived table too, "((A join B" doesn't.
    bool startsSelect() const {
        // Only looks and doesn't move. Counting starts at the current token, so it may stand on
        // the first bracket or on the select itself.
        size_t n = 0;
        while (ahead(n).is("(")) ++n;
        return ahead(n).is("select");
    }

    void hints(Source& out) {
        expect("(");
        while (!accept(")")) {
            const std::string hint = lower(name());
            // These two ask for less locking and are dropped; every other hint marks the source as
            // one to lock.
            if (hint != "nolock" && hint != "readpast") out.lock = true;
            accept(",");
        }
    }

    // --- expressions, loosest binding first ---
    std::vector<ExpressionPtr> list() {
        std::vector<ExpressionPtr> out;
        do out.push_back(value());
        while (accept(","));
        return out;
    }

    // A bracket may hold a value or a condition, "(a+1)*2" or "(a=1 or b=2)", and that shows only
    // once it has been read. So expression() takes both, and the callers check here which one they
    // got.
    ExpressionPtr checkedValue(ExpressionPtr e) const {
        if (isCondition(*e)) fail("这里应该是一个值，不能是条件", e->position);
        return e;
    }
    ExpressionPtr checkedCondition(ExpressionPtr e) const {
        if (!isCondition(*e)) fail("这里应该是一个条件", e->position);
        return e;
    }
    ExpressionPtr value() { return checkedValue(expression()); }
    ExpressionPtr condition() { return checkedCondition(expression()); }

    // Both sides must be values: "(a=1)+2" is refused here.
    ExpressionPtr binary(std::string_view sign, const ExpressionPtr& left, const ExpressionPtr& right,
                         size_t position) {
        ExpressionPtr out = make(Expression::Operator, position, {checkedValue(left), checkedValue(right)});
        out->text = sign;
        return out;
    }

    // From here down the binding tightens: or, and, not, comparisons and predicates, sums,
    // products, signs, single values.
    ExpressionPtr expression() { return terms("or", &Parser::conjunction); }
    ExpressionPtr conjunction() { return terms("and", &Parser::negation); }

    // "a or b or (c or d)" is one node with four arguments: conditions may have thousands.
    ExpressionPtr terms(std::string_view word, ExpressionPtr (Parser::*term)()) {
        const size_t position = here().position;
        ExpressionPtr first = (this->*term)();
        // A lone term goes back as it is and unchecked, which is how plain values get through.
        if (!here().is(word)) return first;
        ExpressionPtr out = make(Expression::Operator, position);
        out->text = word;
        const auto add = [&](const ExpressionPtr& each) {
            checkedCondition(each);
            // Only the same word is merged: in "a or (b and c)" the "and" stays a node below the
            // "or".
            if (each->kind == Expression::Operator && each->text == word)
                std::ranges::copy(each->arguments, std::back_inserter(out->arguments));
            else
                out->arguments.push_back(each);
        };
        add(first);
        while (accept(word)) add((this->*term)());
        return out;
    }

    ExpressionPtr negation() {
        const size_t position = here().position;
        // "not" reaches over a whole comparison: "not a = 1" denies "a = 1", and "not not a = 1"
        // works by recursion.
        if (accept("not")) return make(Expression::Not, position, {checkedCondition(negation())});
        return comparison();
    }

    ExpressionPtr comparison() {
        ExpressionPtr left = sum();
        const size_t position = here().position;
        static constexpr std::array signs{"=", "<>", "<", ">", "<=", ">=", "!="};
        const auto sign = std::ranges::find_if(signs, [&](const char* s) { return here().is(s); });
        if (sign != signs.end()) {
            ++at_;
            // "!=" is stored as "<>", so the tree has a single spelling for it.
            return binary(std::string_view(*sign) == "!=" ? "<>" : *sign, left, sum(), position);
        }
        if (accept("is")) {
            const bool negated = accept("not");
            expect("null");
            return predicate(Expression::IsNull, position, negated, {left});
        }
        // "not" is taken only with one of these words behind it; otherwise it stays unread for the
        // caller.
        const bool negated =
            here().is("not") && (ahead().is("in") || ahead().is("like") || ahead().is("between"));
        if (negated) ++at_;
        if (accept("like")) return predicate(Expression::Like, position, negated, {left, sum()});
        if (accept("between")) {
            // Reading a sum keeps the "and" for the range: in "a between 1 and 2 and b = 3" only
            // the second "and" joins conditions.
            const ExpressionPtr low = sum();
            expect("and");
            return predicate(Expression::Between, position, negated, {left, low, sum()});
        }
        if (!accept("in")) return left;
        // The tested value is the first argument. A list adds its values behind it, while a select
        // goes into its own field.
        ExpressionPtr out = predicate(Expression::In, position, negated, {left});
        if (!here().is("(")) fail("in 后面应该是括号");
        const bool fromSelect = startsSelect();
        ++at_;
        if (fromSelect)
            out->select = select();
        else
            std::ranges::copy(list(), std::back_inserter(out->arguments));
        expect(")");
        return out;
    }

    ExpressionPtr predicate(Expression::Kind kind, size_t position, bool negated,
                            std::vector<ExpressionPtr> values) {
        for (const ExpressionPtr& value : values) checkedValue(value);
        ExpressionPtr out = make(kind, position, std::move(values));
        out->negated = negated;
        return out;
    }

    ExpressionPtr sum() {
        ExpressionPtr left = product();
        while (here().is("+") || here().is("-")) {
            const Token sign = tokens_[at_++];
            // Works from left to right: 10-3-2 becomes (10-3)-2, which is 5. A recursive right
            // side would give 9.
            left = binary(sign.text, left, product(), sign.position);
        }
        return left;
    }

    ExpressionPtr product() {
        ExpressionPtr left = unary();
        // A "*" behind a value multiplies. Where a value should begin, as in count(*), primary()
        // gets it and makes a star.
        while (here().is("*") || here().is("/") || here().is("%")) {
            const Token sign = tokens_[at_++];
            left = binary(sign.text, left, unary(), sign.position);
        }
        return left;
    }

    ExpressionPtr unary() {
        const size_t position = here().position;
        if (accept("+")) return unary();
        if (accept("-")) {
            ExpressionPtr number = checkedValue(unary());
            // The sign of a constant number goes into its text, so -5 is one value and - -5 is 5
            // again. Everything else gets a node for the negation.
            if (number->kind != Expression::Value || !number->type.isNumber())
                return make(Expression::Negate, position, {number});
            number->text = number->text.starts_with('-') ? number->text.substr(1) : "-" + number->text;
            return number;
        }
        return primary();
    }

    ExpressionPtr primary() {
        const Token token = here();
        switch (token.kind) {
            case Token::Text:
            case Token::Whole:
            case Token::Decimal:
            case Token::Binary: ++at_; return constant(token);
            case Token::Parameter: {
                ++at_;
                ExpressionPtr out = make(Expression::Parameter, token.position);
                // Parameters count from 1 in the order of the text and run on over all its
                // statements.
                out->number = ++parameters_;
                return out;
            }
            case Token::Sign: return signedPrimary();
            case Token::Word:
            case Token::Name: return named();
            case Token::End: break;
        }
        fail("语句没有写完");
    }

    static ExpressionPtr constant(const Token& token) {
        ExpressionPtr out = make(Expression::Value, token.position);
        out->text = token.text;
        if (token.kind == Token::Text) {
            // Bytes of the form 10xxxxxx continue a UTF-8 character and aren't counted, so the
            // length is in characters.
            const auto characters =
                std::ranges::count_if(token.text, [](char c) { return (c & 0xC0) != 0x80; });
            out->type = Type::text(int(characters));
        } else if (token.kind == Token::Binary) {
            // Two digits are one byte. A bare "0x" has none and still gets length 1.
            out->type = {Code::VarBinary, std::max(1, int(token.text.size() / 2)), 0};
        } else if (token.kind == Token::Whole) {
            // The digits are counted, not the value: nine always fit into 32 bits and eighteen
            // into 64. 2147483647 has ten and therefore becomes a BigInt.
            const int digits = int(token.text.size());
            out->type = digits > 18  ? Type{Code::Numeric, digits, 0}
                        : digits > 9 ? Type{Code::BigInt, 19, 0}
                                     : Type::whole();
        } else if (token.text.find_first_of("eE") != std::string::npos) {
            out->type = Type::number();
        } else {
            // 12.345 has 3 digits behind the point and 5 in all, so it is Numeric with precision 5
            // and scale 3; .5 gets 1 and 1.
            const int scale = int(token.text.size() - token.text.find('.') - 1);
            out->type = {Code::Numeric, std::max(int(token.text.size()) - 1, 1), scale};
        }
        return out;
    }

    ExpressionPtr signedPrimary() {
        const size_t position = here().position;
        if (accept("*")) return make(Expression::Star, position);
        if (!here().is("(")) fail("这里应该是一个值");
        // Only a select right behind this bracket is a scalar. "((select 1) + 2)" goes on below,
        // where the outer bracket is taken off first.
        if (startsSelect() && ahead().is("select")) {
            ++at_;
            ExpressionPtr out = make(Expression::Scalar, position);
            out->select = select();
            expect(")");
            return out;
        }
        ++at_;
        // May be a condition as well; whoever uses the result checks it. The brackets themselves
        // leave no trace in the tree.
        ExpressionPtr out = expression();
        expect(")");
        return out;
    }

    ExpressionPtr named() {
        const size_t position = here().position;
        if (accept("null")) return make(Expression::Null, position);
        if (accept("case")) return caseOf(position);
        if (here().is("exists") && ahead().is("(")) {
            at_ += 2;
            ExpressionPtr out = make(Expression::Exists, position);
            out->select = select();
            expect(")");
            return out;
        }
        // A name in brackets isn't taken for a function, even with "(" behind it.
        if (here().kind == Token::Word && ahead().is("(")) return function(position);
        ExpressionPtr out = make(Expression::Name, position);
        out->path = path();
        // The point must be the last token read, or the multiplication in "a * b" would turn into
        // a star.
        if (tokens_[at_ - 1].is(".") && accept("*")) out->kind = Expression::Star;
        return out;
    }

    // The arguments are pairs of condition and result with the else value last, so their number is
    // odd. "case x when 1 then 'a' when 2 then 'b' end" gives x=1, 'a', x=2, 'b', null.
    ExpressionPtr caseOf(size_t position) {
        ExpressionPtr out = make(Expression::Case, position);
        // Read once and then shared by all the comparisons: they point to the same node, and a
        // parameter here keeps a single number. A change to that node shows in every branch.
        const ExpressionPtr subject = here().is("when") ? nullptr : value();
        while (accept("when")) {
            const size_t place = here().position;
            out->arguments.push_back(subject ? binary("=", subject, value(), place) : condition());
            expect("then");
            out->arguments.push_back(value());
        }
        if (out->arguments.empty()) fail("case 里应该有 when");
        out->arguments.push_back(accept("else") ? value() : make(Expression::Null, here().position));
        expect("end");
        return out;
    }

    ExpressionPtr function(size_t position) {
        const std::string called = lower(here().text);
        // Key words with a bracket behind them, such as "in (", must not pass as calls.
        if (reserved.contains(called)) fail("这里应该是一个值");
        at_ += 2;
        if (called == "cast") {
            ExpressionPtr out = make(Expression::Cast, position, {value()});
            expect("as");
            out->type = type();
            expect(")");
            return out;
        }
        if (called == "convert") {
            // Becomes the same node as a cast, though the type stands first here. The format is
            // checked and then dropped.
            ExpressionPtr out = make(Expression::Cast, position);
            out->type = type();
            expect(",");
            out->arguments.push_back(value());
            if (accept(",")) {
                if (here().text != "120") fail("convert 只支持格式 120");
                ++at_;
            }
            expect(")");
            return out;
        }
        ExpressionPtr out = make(Expression::Call, position);
        out->text = called;
        // Accepted for every function here, not just for count(distinct x).
        out->distinct = accept("distinct");
        if (!here().is(")")) out->arguments = list();
        expect(")");
        return out;
    }

    // A view, used for the places in error messages; the text has to outlive the parser.
    std::string_view text_;
    std::vector<Token> tokens_;
    // The next unread token. It may rest on End but doesn't go past it.
    size_t at_ = 0;
    int parameters_ = 0;
};

}  // namespace

std::vector<StatementPtr> parse(std::string_view text) {
    return Parser(text).all();
}

// Whether the text is exactly one select that doesn't write its rows "into" a table. Text that
// can't be read gives false instead of an Error, and so does an empty one, having no statement.
bool isQuery(std::string_view text) {
    try {
        const std::vector<StatementPtr> statements = parse(text);
        return statements.size() == 1 && statements.front()->kind == Statement::Query &&
               statements.front()->select->cores.front().into.empty();
    } catch (const Error&) {
        return false;
    }
}

}  // namespace tsql
