/*
 * Resolves a parsed statement in place, so that it can be written for SQLite: names find their
 * source and column, expressions get a type, and conversions that T-SQL makes silently become
 * nodes of the tree. bind() branches by kind of statement; selects go through core(), where the
 * sources come first because all else looks names up in their scope. expression() works from the
 * inside out and does each node once. What isn't supported throws with its position. On the way
 * the tables used, the locks asked for and any look at work tables are noted.
 */
#include "tsql/Binder.h"

#include <algorithm>
#include <array>
#include <utility>

#include "tsql/Lexer.h"
#include "tsql/Values.h"

namespace tsql {

namespace {

struct Function {
    std::string_view name;
    size_t least, most;
    std::string_view arguments;  // t text, i whole number, n number, d date, x as it is; the last one repeats
    char result;                 // t text, i whole number, n number, d date, = as the first argument
};

// dateadd and datediff aren't here: call() handles them before it searches this table, since their
// first argument is no value.
constexpr std::array functions{
    Function{"left", 2, 2, "ti", '='},      Function{"right", 2, 2, "ti", '='},
    Function{"substring", 3, 3, "ti", '='}, Function{"len", 1, 1, "t", 'i'},
    Function{"ltrim", 1, 1, "t", '='},      Function{"rtrim", 1, 1, "t", '='},
    Function{"upper", 1, 1, "t", '='},      Function{"lower", 1, 1, "t", '='},
    Function{"year", 1, 1, "d", 'i'},       Function{"month", 1, 1, "d", 'i'},
    Function{"day", 1, 1, "d", 'i'},        Function{"getdate", 0, 0, "", 'd'},
    Function{"newid", 0, 0, "", 't'},       Function{"charindex", 2, 2, "t", 'i'},
    Function{"replace", 3, 3, "t", '='},    Function{"round", 2, 2, "ni", '='},
    Function{"abs", 1, 1, "n", '='},        Function{"object_id", 1, 2, "t", 'i'},
    Function{"col_length", 2, 2, "t", 'i'}, Function{"objectproperty", 2, 2, "it", 'i'},
    Function{"count", 1, 1, "x", 'i'},      Function{"sum", 1, 1, "n", '='},
    Function{"avg", 1, 1, "n", '='},        Function{"max", 1, 1, "x", '='},
    Function{"min", 1, 1, "x", '='},        Function{"isnull", 2, 2, "x", '='},
    Function{"nullif", 2, 2, "x", '='},
};

struct SystemTable {
    std::string_view name;
    std::vector<Column> columns;
};

// The columns listed are the ones a query can name; another one fails like an unknown column of a
// table.
const std::vector<SystemTable>& systemTables() {
    static const Type name{Code::NVarChar, 128, 0};
    static const std::vector<SystemTable> all{
        {"sysobjects", {{"name", name}, {"id", Type::whole()}, {"xtype", {Code::Char, 2, 0}}}},
        {"syscolumns", {{"name", name}, {"id", Type::whole()}}},
        {"sysdatabases", {{"name", name}}},
        {"tables", {{"table_name", name}}},
    };
    return all;
}

// Leaves the type to the caller. A node put into a part that is bound already needs it set at
// once, because expression() doesn't come by again.
ExpressionPtr node(Expression::Kind kind, std::string text, size_t position,
                   std::vector<ExpressionPtr> arguments) {
    auto out = std::make_shared<Expression>();
    out->kind = kind;
    out->text = std::move(text);
    out->position = position;
    out->arguments = std::move(arguments);
    return out;
}

// Equal after binding: used to find an order column in the select list.
bool equal(const Expression& a, const Expression& b) {
    // Subqueries count as equal just when they are the same object; their content isn't compared.
    if (a.kind != b.kind || a.text != b.text || a.source != b.source || a.number != b.number ||
        a.select != b.select || a.arguments.size() != b.arguments.size())
        return false;
    // The source is the same by now, so "a.name" and "name" are equal: what stands before the
    // column doesn't matter.
    if (a.kind == Expression::Name && !same(a.path.back(), b.path.back())) return false;
    return std::ranges::equal(a.arguments, b.arguments,
                              [](const ExpressionPtr& x, const ExpressionPtr& y) { return equal(*x, *y); });
}

// One row for all: "exists" is true for it even without rows.
bool aggregates(const Expression& e) {
    // Looks at arguments but not into subqueries, whose totals don't group the select around them.
    return (e.kind == Expression::Call && isAggregate(e.text)) ||
           std::ranges::any_of(e.arguments, [](const ExpressionPtr& x) { return aggregates(*x); });
}

// A total without "group by" groups as well: it makes one row of the whole table.
bool isGrouped(const Core& core) {
    return !core.groupBy.empty() || core.having ||
           std::ranges::any_of(core.items, [](const Item& i) { return aggregates(*i.expression); });
}

bool isComparison(const std::string& sign) {
    return sign == "=" || sign == "<>" || sign == "<" || sign == ">" || sign == "<=" || sign == ">=";
}

// The text takes the table's spelling of the column, while the path keeps that of the query, which
// nameColumns shows in the result.
void bindName(Expression& name, const Source& source, const Column& column) {
    name.bound = true;
    name.source = &source;
    name.type = column.type;
    name.text = column.name;
    name.collated = column.type.isText();
    name.folded = column.folded;
}

// The expression as a column of this type keeps it: a number must fit.
ExpressionPtr kept(const ExpressionPtr& value, const Type& column) {
    const Type& from = value->type;
    const bool checked = column.family() == Family::Whole || column.family() == Family::Exact;
    // Dates and texts need no check of size, so a plain conversion does.
    if (!checked || (!from.isNumber() && !from.isText())) return converted(value, column, false);
    // Of constants and columns of tables the type tells how large they get, of sums it doesn't.
    const bool known =
        value->kind == Expression::Value ||
        (value->kind == Expression::Name && value->source->kind == Source::Table && !value->source->view);
    // Digits before the point and behind it are compared apart. A numeric(5,2) goes into
    // numeric(8,2) without a check: 3 digits before the point against 6. A numeric(8,2) doesn't go
    // so into numeric(7,2), with 6 against 5.
    if (known && from.family() == column.family() && from.scale <= column.scale &&
        from.length - from.scale <= column.length - column.scale)
        return value;
    // converted() returns a value of the same family unchanged, so the check needs this node made
    // here.
    ExpressionPtr out = node(Expression::Convert, "", value->position, {value});
    out->type = column;
    return out;
}

// Beside a decimal number a whole constant counts with its digits.
Type operandType(const Expression& e) {
    // In price * 2 the 2 counts as a number of one digit and not with the full width of an int,
    // which would make the result needlessly wide.
    const bool constant = e.kind == Expression::Value && e.type.family() == Family::Whole;
    return constant ? Type{e.type.code, int(e.text.size()), 0} : e.type;
}

}  // namespace

// Compares exactly, so the name must come in lower case, as in the table of functions.
bool isAggregate(const std::string& function) {
    return function == "count" || function == "sum" || function == "avg" || function == "max" ||
           function == "min";
}

// Null when there is none. The pointer leads into the table's own list and holds as long as that
// isn't changed.
const Column* Table::column(std::string_view wanted) const {
    const auto found = std::ranges::find_if(columns, [&](const Column& c) { return same(c.name, wanted); });
    return found == columns.end() ? nullptr : &*found;
}

std::vector<std::string> pathOf(std::string_view name) {
    // Starts with one empty part, so back() works even for an empty name. A dot opens the next
    // part: "db..staff" gives "db", "" and "staff".
    std::vector<std::string> path{""};
    for (const Token& token : tokens(name)) {
        if (token.is("."))
            path.emplace_back();
        else if (token.kind != Token::End)
            path.back() += token.text;
    }
    return path;
}

std::string Catalogue::schemaOf(const std::vector<std::string>& path) {
    // Has to come before the test for one sign, which such a name would pass too.
    if (path.back().starts_with("##")) return "tempdb";
    if (path.back().starts_with("#")) return "temp";
    // Three parts are needed to name a database; of two the first is not looked at.
    return schema(path.size() > 2 ? path[0] : std::string());
}

Catalogue::Place Catalogue::placeOf(const std::vector<std::string>& path) {
    const std::string schema = schemaOf(path), &name = path.back();
    if (borrowed.empty() && replaced.empty()) return {schema, name};
    const std::string key = schema + "." + lower(name);
    // Just a bare name is replaced; one with a database or owner before it means the real table.
    if (const auto work = replaced.find(key); work != replaced.end() && path.size() == 1)
        return {"tempdb", work->second};
    // A borrowed table keeps its name and is looked for in another schema.
    const auto found = borrowed.find(key);
    return {found == borrowed.end() ? schema : found->second, name};
}

TablePtr Catalogue::find(const std::vector<std::string>& path) {
    const auto [schema, name] = placeOf(path);
    return inSchema(schema, name);
}

// Returns the same node when nothing has to be done, so callers can assign the result without
// asking. With lenient, a text that is no number becomes NULL instead of an error.
ExpressionPtr converted(const ExpressionPtr& expression, const Type& type, bool lenient) {
    const Family from = expression->type.family(), to = type.family();
    if (from == Family::Null || to == Family::Null || from == to || to == Family::Binary) return expression;
    if (from == Family::Binary && to != Family::Text)
        throw Error{CannotConvert, "二进制值不能当作数字或日期使用"};
    // Relies on the order of the number families: a value goes into a later one as it is, and just
    // the way back needs a conversion.
    if (expression->type.isNumber() && type.isNumber() && to > from) return expression;
    const bool constant = expression->kind == Expression::Value && from == Family::Text;
    // A constant is converted here once, so a wrong date fails before the statement runs.
    if (constant && type.isDate()) {
        const auto date = storedDate(expression->text);
        if (!date) throw Error{CannotConvert, "“" + expression->text + "”不是日期"};
        ExpressionPtr out = node(Expression::Value, *date, expression->position, {});
        out->type = type;
        return out;
    }
    if (constant && to == Family::Approximate && lenient) {
        const auto number = numberOf(expression->text);
        ExpressionPtr out = node(number ? Expression::Value : Expression::Null,
                                 number ? shownNumber(*number) : "", expression->position, {});
        // A text that is no number becomes NULL but keeps its text type. inList() knows it by that
        // and tells it from a NULL that was written.
        out->type = number ? type : expression->type;
        return out;
    }
    ExpressionPtr out = node(Expression::Convert, "", expression->position, {expression});
    out->type = type;
    out->lenient = lenient;
    return out;
}

Binder::Binder(std::string_view text, Catalogue& catalogue, std::vector<Code> parameters)
    : text_(text), catalogue_(catalogue), parameters_(std::move(parameters)) {}

// Doesn't return, and callers rely on it: they use a pointer right after the check that calls
// this.
void Binder::fail(const std::string& what, size_t position) const {
    throw Error{Refused, what + place(text_, position)};
}

TablePtr Binder::table(const std::vector<std::string>& path, size_t position) {
    TablePtr found = catalogue_.find(path);
    if (!found) fail("找不到表“" + path.back() + "”", position);
    // A table used several times is noted once.
    if (std::ranges::find(tables_, found) == tables_.end()) tables_.push_back(found);
    return found;
}

// Sets target_, which insert, update and remove read afterwards, so this has to come before they
// look at it.
void Binder::changes(const std::vector<std::string>& path, size_t position) {
    if (catalogue_.isBorrowed(path)) fail("“" + path.back() + "”现在只能查询，不能修改", position);
    target_ = table(path, position);
}

void Binder::bind(Statement& statement) {
    switch (statement.kind) {
        case Statement::Query: {
            const std::vector<Column> columns = select(*statement.select, nullptr);
            // Without "into" it is a plain query, and binding is all it needs.
            if (statement.select->cores.front().into.empty()) break;
            requireOwnName(statement.select->cores.front().into, statement.position);
            // The new table takes its columns from the whole union, so the rows of each part have
            // to fit the common types.
            for (Core& core : statement.select->cores) storeRow(core.items, columns, statement.position);
            break;
        }
        case Statement::Insert: insert(statement); break;
        case Statement::Update: update(statement); break;
        case Statement::Delete: remove(statement); break;
        case Statement::CreateView:
            requireOwnName(statement.target, statement.position);
            bindView(*statement.select);
            break;
        case Statement::CreateTable:
            requireOwnName(statement.target, statement.position);
            defaults(statement);
            break;
        // The defaults are bound first; then the table is looked up and noted as the one to
        // change, as for the kinds below.
        case Statement::AddColumn: defaults(statement); [[fallthrough]];
        case Statement::Truncate:
        case Statement::AddKey:
        case Statement::DropTable:
        case Statement::DropView: changes(statement.target, statement.position); break;
        case Statement::If: {
            // A condition on its own has no tables, so columns can be named just inside its
            // subqueries.
            const Scope none;
            expression(*statement.where, none);
            break;
        }
        default: break;
    }
}

std::vector<Column> Binder::bindView(Select& view) {
    // Stays set, so whatever this Binder binds later keeps its stars too.
    keepStars_ = true;
    return select(view, nullptr);
}

// --- select ---

std::vector<Column> Binder::select(Select& select, const Scope* outer) {
    for (Core& part : select.cores) {
        Scope scope;
        // The link to the select around it, through which name() looks further out.
        scope.outer = outer;
        core(part, scope);
        // A single select may be ordered by columns of its tables, so this needs the scope, and it
        // comes after core() because it compares with the bound items.
        if (select.cores.size() == 1) order(select, scope);
    }
    if (select.cores.size() > 1) {
        // Before the order, which names columns of the common result and is given an empty scope.
        alignUnion(select);
        Scope none;
        order(select, none);
    }
    // The first part gives the names; alignUnion has put the common types there.
    return select.cores.front().columns;
}

void Binder::core(Core& core, Scope& scope) {
    for (const SourcePtr& from : core.from) source(*from, scope);
    if (core.top) expression(*core.top, scope);
    if (core.where) expression(*core.where, scope);
    // Before the items are bound: a star becomes names that already know their source.
    unfoldStars(core, scope);
    // Stars that are left belong to a view, and expression() would refuse them.
    for (const Item& item : core.items)
        if (item.expression->kind != Expression::Star) expression(*item.expression, scope);
    for (const ExpressionPtr& group : core.groupBy) {
        expression(*group, scope);
        // SQLite would take a number here for the place of a column in the result.
        if (group->kind == Expression::Value) fail("不能按常量分组", group->position);
    }
    if (core.having) expression(*core.having, scope);
    // Before bringInOuter, which replaces parts of the groups: after it an item could no longer be
    // found equal to its group.
    if (isGrouped(core)) {
        for (const Item& item : core.items) requireGroup(*item.expression, core, scope);
        if (core.having) requireGroup(*core.having, core, scope);
    }
    for (ExpressionPtr& group : core.groupBy) bringInOuter(group, core, scope);
    nameColumns(core, scope);
}

// SQLite would take the value of any row.
void Binder::requireGroup(const Expression& e, const Core& core, const Scope& scope) const {
    // Goes from the whole expression down and stops at what is grouped. With "group by year(d)",
    // year(d) + 1 passes because its part year(d) is a group, and d alone does not.
    if ((e.kind == Expression::Call && isAggregate(e.text)) ||
        std::ranges::any_of(core.groupBy, [&](const ExpressionPtr& group) { return equal(*group, e); }))
        return;
    // A name from an outer select passes, since it has one value for all rows here.
    if (e.kind == Expression::Name && std::ranges::find(scope.sources, e.source) != scope.sources.end())
        fail("“" + e.path.back() + "”既没有分组，也没有汇总", e.position);
    for (const ExpressionPtr& argument : e.arguments) requireGroup(*argument, core, scope);
}

// SQLite looks for no columns of an outer select in "group by" and "order by": a source of one row brings
// them in.
void Binder::bringInOuter(ExpressionPtr& e, Core& core, const Scope& scope) {
    // Arguments come first, so an expression keeps its form and just the outer names in it are
    // exchanged.
    for (ExpressionPtr& argument : e->arguments) bringInOuter(argument, core, scope);
    if (e->kind != Expression::Name || std::ranges::find(scope.sources, e->source) != scope.sources.end())
        return;
    const Column column{"outer", e->type};
    auto one = std::make_shared<Source>();
    one->kind = Source::Derived;
    one->handle = "t" + std::to_string(++handles_);
    one->columns = {column};
    one->select = std::make_shared<Select>();
    // Makes a derived table with one column from the outer name. The old node moves in there, and
    // a new name that points to this column takes its place.
    one->select->cores.emplace_back().items = {{e, column.name}};
    ExpressionPtr name = node(Expression::Name, "", e->position, {});
    name->path = {column.name};
    // Keeps the address of the source, which stays the same when the pointer moves into the list
    // below.
    bindName(*name, *one, column);
    core.from.push_back(std::move(one));
    e = std::move(name);
}

void Binder::source(Source& source, Scope& scope) {
    if (source.kind == Source::Join) {
        // Both sides have to be in the scope before the condition, which may name either.
        this->source(*source.left, scope);
        this->source(*source.right, scope);
        if (source.on) expression(*source.on, scope);
        if (source.join == Source::Right) {
            // SQLite 3.40 forgets conditions beside a right join.
            source.join = Source::Left;
            // Names hold the source itself and not its place, so the exchange doesn't disturb
            // them. A star lists the columns in the written order, as the scope was filled before.
            std::swap(source.left, source.right);
        }
        return;
    }
    // Counted through the whole statement, so a subquery can't have a handle that stands outside
    // it too.
    source.handle = "t" + std::to_string(++handles_);
    if (source.kind == Source::Derived) {
        // Gets the outer scope and not this one: a derived table doesn't see the tables beside it.
        source.columns = select(*source.select, scope.outer);
        for (size_t i = 0; i < source.columns.size(); ++i)
            if (source.columns[i].name.empty()) source.columns[i].name = unnamed(i);
    } else if (!systemTable(source)) {
        const TablePtr found = table(source.path, source.position);
        // A view can be broken and still be listed; it fails when a statement reads it.
        if (!found->fault.empty())
            fail("视图“" + found->name + "”不能使用：" + found->fault, source.position);
        source.schema = keepStars_ ? "" : found->schema;
        source.name = found->name;
        source.view = found->view;
        source.written = found->written;
        source.columns = found->columns;
        if (source.lock) locks_.push_back(found->schema);
    }
    // The scope holds plain pointers; the sources themselves belong to the statement.
    scope.sources.push_back(&source);
}

bool Binder::systemTable(Source& source) {
    const auto found = std::ranges::find_if(
        systemTables(), [&](const SystemTable& table) { return same(table.name, source.path.back()); });
    if (found == systemTables().end()) return false;
    // "tables" is a system table just under information_schema, and the others just outside it. So
    // a user's table may be called "tables".
    const bool schemaTables =
        source.path.size() > 1 && same(source.path[source.path.size() - 2], "information_schema");
    if ((found->name == "tables") != schemaTables) return false;
    source.system = true;
    source.name = found->name;
    source.columns = found->columns;
    source.schema = catalogue_.schema(source.path.size() > 2 ? source.path[0] : std::string());
    // Such a list can show work tables, and that is noted for whoever runs the statement.
    asksWorkTables_ |= schemaTables || source.schema == "tempdb";
    return true;
}

// Nobody could read what is called like a system table.
void Binder::requireOwnName(const std::vector<std::string>& path, size_t position) {
    // Filled by systemTable and then dropped; the answer is all that counts.
    Source made;
    made.path = path;
    if (systemTable(made)) fail("“" + path.back() + "”是系统表的名称", position);
}

// In a view stars stay, so that it shows columns added later.
void Binder::unfoldStars(Core& core, const Scope& scope) {
    std::vector<Item> out;
    for (Item& item : core.items) {
        if (item.expression->kind != Expression::Star) {
            out.push_back(std::move(item));
            continue;
        }
        const std::vector<std::string>& path = item.expression->path;
        bool found = false;
        for (const Source* source : scope.sources) {
            // A star alone takes all sources, "a.*" those shown as "a".
            if (!path.empty() && !same(path.back(), source->shownName())) continue;
            found = true;
            if (keepStars_) {
                // One star for each source, with the source noted, so that nameColumns knows whose
                // columns it stands for.
                out.push_back({node(Expression::Star, "", item.expression->position, {}), ""});
                out.back().expression->source = source;
                continue;
            }
            for (const Column& column : source->columns) {
                ExpressionPtr name = node(Expression::Name, "", item.expression->position, {});
                name->path = {column.name};
                bindName(*name, *source, column);
                // The column's name becomes the alias, by which order() finds it.
                out.push_back({name, column.name});
            }
        }
        // Also reached by "select *" without any table.
        if (!found) fail("“*”前面没有这样的表", item.expression->position);
    }
    core.items = std::move(out);
}

void Binder::nameColumns(Core& core, const Scope& scope) {
    core.columns.clear();
    for (const Item& item : core.items) {
        const Expression& expression = *item.expression;
        // One star is one item but as many columns as its source has, so in a view the two lists
        // can differ in length.
        if (expression.kind == Expression::Star) {
            for (const Source* source : scope.sources)
                if (!expression.source || expression.source == source)
                    std::ranges::copy(source->columns, std::back_inserter(core.columns));
            continue;
        }
        // A plain name keeps the query's spelling. Any other expression without an alias has an
        // empty name.
        const bool plain = item.alias.empty() && expression.kind == Expression::Name;
        core.columns.push_back({plain ? expression.path.back() : item.alias, expression.type});
    }
}

// All parts of a union answer the same types.
void Binder::alignUnion(Select& select) {
    // A reference into the first part, so the types widened here are what select() returns.
    std::vector<Column>& columns = select.cores.front().columns;
    for (const Core& core : select.cores) {
        if (core.columns.size() != columns.size())
            fail("union 两边的列数不同", core.items.front().expression->position);
        for (size_t i = 0; i < columns.size(); ++i)
            columns[i].type = commonType(columns[i].type, core.columns[i].type);
    }
    // Where a star was kept, items and columns don't stand at the same places; such a part is left
    // as it is.
    for (Core& core : select.cores)
        if (core.items.size() == columns.size())
            for (size_t i = 0; i < columns.size(); ++i)
                if (core.items[i].expression->kind != Expression::Star)
                    core.items[i].expression = converted(core.items[i].expression, columns[i].type, false);
}

void Binder::order(Select& select, Scope& scope) {
    Core& core = select.cores.front();
    const bool several = select.cores.size() > 1;
    for (OrderItem& item : select.orderBy) {
        const Expression& wanted = *item.expression;
        // "order by 2" means the second column. Places count from 1, and 0 says that none was
        // found.
        if (wanted.kind == Expression::Value && wanted.type.isNumber()) {
            item.ordinal = std::atoi(wanted.text.c_str());
            if (item.ordinal < 1) fail("结果里没有这一列", wanted.position);
            continue;
        }
        // A plain name means a column of the result first, then one of the tables.
        if (wanted.kind == Expression::Name && (wanted.path.size() == 1 || several)) {
            // After a union just the result's columns can be named. A single select goes by the
            // aliases of its items.
            const size_t count = several ? core.columns.size() : core.items.size();
            for (size_t i = 0; i < count && !item.ordinal; ++i)
                if (same(several ? core.columns[i].name : core.items[i].alias, wanted.path.back()))
                    item.ordinal = int(i) + 1;
            if (item.ordinal) continue;
        }
        if (several) fail("union 只能按结果里的列排序", wanted.position);
        // Tells cast() that it works inside an order, where a text without a number has a place
        // instead of failing.
        ordering_ = true;
        expression(*item.expression, scope);
        ordering_ = false;
        // An expression that stands in the select list is ordered by its place there. Not in a
        // view, where a kept star shifts the places.
        for (size_t i = 0; i < core.items.size() && !item.ordinal; ++i)
            if (!keepStars_ && equal(*core.items[i].expression, *item.expression)) item.ordinal = int(i) + 1;
        if (!item.ordinal) bringInOuter(item.expression, core, scope);
    }
}

// --- expressions ---

void Binder::expression(Expression& e, const Scope& scope) {
    // A node can hang in the tree twice, like the value of a "between" below; the second visit
    // must not convert it again.
    if (e.bound) return;
    e.bound = true;
    if (e.kind == Expression::Between) {
        // x between a and b is x >= a and x <= b; each side finds its own conversion.
        const ExpressionPtr value = e.arguments[0];
        // Both comparisons share the value. They are new and get their types with the arguments
        // further down.
        e.arguments = {node(Expression::Operator, ">=", e.position, {value, e.arguments[1]}),
                       node(Expression::Operator, "<=", e.position, {value, e.arguments[2]})};
        // The negated form is "not" around one "and": x not between 1 and 5 becomes not (x >= 1
        // and x <= 5).
        if (e.negated) e.arguments = {node(Expression::Operator, "and", e.position, e.arguments)};
        e.kind = e.negated ? Expression::Not : Expression::Operator;
        e.text = "and";
    }
    // Before the arguments are bound, because the "month" of dateadd and the star of count(*) are
    // no columns.
    if (e.kind == Expression::Call) return call(e, scope);
    for (const ExpressionPtr& argument : e.arguments) expression(*argument, scope);
    switch (e.kind) {
        case Expression::Parameter:
            // Parameters count from 1.
            if (size_t(e.number) > parameters_.size()) fail("参数不够", e.position);
            e.type = {parameters_[size_t(e.number) - 1], 4000, 0};
            if (e.type.code == Code::Int) e.type = Type::whole();
            break;
        case Expression::Name: name(e, scope); break;
        // Stars that have a meaning don't get here: core() passes over those of the select list
        // and call() over that of count.
        case Expression::Star: fail("这里不能用“*”", e.position);
        case Expression::Negate:
            e.arguments[0] = converted(e.arguments[0], Type::number(), false);
            e.type = e.arguments[0]->type;
            break;
        case Expression::Operator:
            if (isComparison(e.text)) {
                compare(e.arguments[0], e.arguments[1]);
                e.type = {Code::Bit, 1, 0};
            } else if (e.text == "and" || e.text == "or") {
                e.type = {Code::Bit, 1, 0};
            } else {
                arithmetic(e);
            }
            break;
        case Expression::Like:
            // Numbers and dates are matched by their text as well.
            for (ExpressionPtr& argument : e.arguments)
                argument = converted(argument, Type::text(8000), false);
            e.type = {Code::Bit, 1, 0};
            break;
        case Expression::In: inList(e, scope); break;
        case Expression::Exists:
            // What the rows hold doesn't matter, so a constant takes the place of the items. When
            // one part is grouped all keep theirs, or the parts of a union would differ in their
            // number of columns.
            if (std::ranges::none_of(e.select->cores, isGrouped))
                for (Core& core : e.select->cores) {
                    ExpressionPtr one = node(Expression::Value, "1", e.position, {});
                    one->type = Type::whole();
                    core.items = {{one, "found"}};
                }
            // The order has no effect on whether a row exists, and it might name items that were
            // just replaced.
            e.select->orderBy.clear();
            select(*e.select, &scope);
            e.type = {Code::Bit, 1, 0};
            break;
        case Expression::Scalar: {
            const std::vector<Column> columns = select(*e.select, &scope);
            if (columns.size() != 1) fail("这个子查询应该只有一列", e.position);
            e.type = columns[0].type;
            break;
        }
        case Expression::Case: caseOf(e); break;
        case Expression::Cast: cast(e); break;
        case Expression::Not:
        case Expression::IsNull: e.type = {Code::Bit, 1, 0}; break;
        default: break;
    }
}

void Binder::name(Expression& e, const Scope& scope) {
    const std::string& column = e.path.back();
    const std::string table = e.path.size() > 1 ? e.path[e.path.size() - 2] : std::string();
    // Goes from the inner select outwards and ends where a source was found, so an inner column
    // hides an outer one of the same name.
    for (const Scope* here = &scope; here && !e.source; here = here->outer) {
        for (const Source* source : here->sources) {
            if (!table.empty() && !same(table, source->shownName())) continue;
            const auto found =
                std::ranges::find_if(source->columns, [&](const Column& c) { return same(c.name, column); });
            if (found == source->columns.end()) continue;
            // Already found at this same level, since the outer loop ends with the first level
            // that has the column.
            if (e.source) fail("列名“" + column + "”不明确", e.position);
            bindName(e, *source, *found);
        }
    }
    if (!e.source) fail("找不到列“" + column + "”", e.position);
}

void Binder::arithmetic(Expression& e) {
    const Type a = e.arguments[0]->type, b = e.arguments[1]->type;
    // A plus joins when one side is text and the other is text or NULL. Beside a number it adds:
    // '1' + 1 is 2.
    const bool texts =
        (a.isText() || b.isText()) && !a.isNumber() && !b.isNumber() && !a.isDate() && !b.isDate();
    if (e.text == "+" && texts) {
        // Two texts of 20 and 30 characters make one of 50, up to the limit of 8000.
        e.type = Type::text(std::min(8000, a.length + b.length));
        return;
    }
    if (a.isDate() || b.isDate()) fail("日期不能直接加减，请用 dateadd", e.position);
    Type common = commonType(a, b);
    // Gets here for signs other than plus: '5' - '2' is reckoned in numbers.
    if (common.isText()) common = Type::number();
    for (ExpressionPtr& argument : e.arguments) argument = converted(argument, common, false);
    e.type = common;
    // Digits and scale of a decimal result depend on the sign and on both operands, so the common
    // type isn't enough.
    if (common.code == Code::Numeric)
        e.type = numericResult(e.text[0], operandType(*e.arguments[0]), operandType(*e.arguments[1]));
}

// A date decides over its other side, and a number over a text. A text that is no number then
// matches nothing instead of ending the query, while a wrong date is an error. Two texts or two
// numbers stay as they are.
void Binder::compare(ExpressionPtr& left, ExpressionPtr& right) {
    const Type a = left->type, b = right->type;
    if (a.isDate() || b.isDate()) {
        left = converted(left, Type::date(), false);
        right = converted(right, Type::date(), false);
    } else if (a.isText() && b.isNumber()) {
        left = converted(left, b.code == Code::Bit ? b : Type::number(), true);
    } else if (b.isText() && a.isNumber()) {
        right = converted(right, a.code == Code::Bit ? a : Type::number(), true);
    }
}

void Binder::inList(Expression& e, const Scope& scope) {
    e.type = {Code::Bit, 1, 0};
    ExpressionPtr& value = e.arguments[0];
    if (e.select) {
        const std::vector<Column> columns = select(*e.select, &scope);
        if (columns.size() != 1) fail("in 里的子查询应该只有一列", e.position);
        // Stands for the subquery's column, so that compare() can decide what each side needs. It
        // is a parameter and no constant, because converted() would try to read the text of a
        // constant.
        ExpressionPtr sample = node(Expression::Parameter, "", e.position, {});
        sample->type = columns[0].type;
        compare(value, sample);
        // The subquery's side needs nothing; what the value needed is done.
        if (sample->kind != Expression::Convert) return;
        // Each part of a union gets the conversion that the sample got.
        for (Core& core : e.select->cores) {
            ExpressionPtr& item = core.items[0].expression;
            const ExpressionPtr text = std::exchange(item, converted(item, sample->type, true));
            if (!sample->type.isNumber()) continue;
            // A text that is no number stays one: it matches nothing, and as a NULL it would spoil "not in".
            item = node(Expression::Call, "isnull", e.position, {item, text});
            item->type = sample->type;
        }
        return;
    }
    Type common;
    for (const ExpressionPtr& argument : e.arguments) common = commonType(common, argument->type);
    // A list of texts is compared as texts.
    if (!common.isNumber() && !common.isDate()) return;
    // One number type for all, to which texts in the list are converted as well; bits stay bits.
    if (common.isNumber() && common.code != Code::Bit) common = Type::number();
    // A wrong date in the list is an error, a text that is no number isn't.
    for (ExpressionPtr& argument : e.arguments) argument = converted(argument, common, !common.isDate());
    // A text that is no number matches nothing; as a NULL it would spoil "not in".
    const auto noNumber = [](const ExpressionPtr& x) {
        return x->kind == Expression::Null && x->type.isText();
    };
    // Starts behind the value itself, which is the first argument: code in (1, 'x') becomes code
    // in (1). A NULL that was written has no text type and stays.
    e.arguments.erase(std::remove_if(e.arguments.begin() + 1, e.arguments.end(), noNumber),
                      e.arguments.end());
}

// The results stand at the odd places and an else at the end: with two conditions they are 1, 3
// and 4. The first loops find the type that fits them all, the later ones convert to it.
void Binder::caseOf(Expression& e) {
    Type common;
    const size_t last = e.arguments.size() - 1;
    for (size_t i = 1; i <= last; i += 2) common = commonType(common, e.arguments[i]->type);
    common = commonType(common, e.arguments[last]->type);
    for (size_t i = 1; i <= last; i += 2) e.arguments[i] = converted(e.arguments[i], common, false);
    e.arguments[last] = converted(e.arguments[last], common, false);
    e.type = common;
}

void Binder::cast(Expression& e) {
    const ExpressionPtr argument = e.arguments[0];
    // The type asked for is in the node already.
    const Type wanted = e.type;
    if (wanted.isText()) {
        const bool fits = argument->type.isText() && argument->kind == Expression::Name &&
                          argument->type.length <= wanted.length;
        if (fits) return;
        e.arguments[0] = converted(argument, wanted, false);  // the writer cuts to the length
        return;
    }
    if (!ordering_ || !argument->type.isText() || !wanted.isNumber()) {
        // Outside an order the value has to fit the type.
        e.arguments[0] = kept(argument, wanted);
        return;
    }
    // In an order the rows without a number come first, as 0.
    ExpressionPtr number = node(Expression::Convert, "", e.position, {argument});
    number->type = wanted;
    // A text like "A12" gives NULL here, and the isnull around it makes that 0.
    number->lenient = true;
    ExpressionPtr zero = node(Expression::Value, "0", e.position, {});
    zero->type = Type::whole();
    // The node is bound already, so name, arguments and types are set here by hand. Its own type
    // stays the one asked for.
    e.kind = Expression::Call;
    e.text = "isnull";
    e.arguments = {number, zero};
}

void Binder::call(Expression& e, const Scope& scope) {
    if (e.text == "dateadd" || e.text == "datediff") {
        if (e.arguments.size() != 3 || e.arguments[0]->kind != Expression::Name)
            fail("函数 " + e.text + " 的参数不对", e.position);
        const std::string part = lower(e.arguments[0]->path.back());
        if (part != "m" && part != "mm" && part != "month") fail("只支持按月计算", e.arguments[0]->position);
        // The word "month" was parsed as a name and goes before the binding, which would look for
        // such a column. What stays of dateadd(month, 3, d) is 3 and d.
        e.arguments.erase(e.arguments.begin());
        for (const ExpressionPtr& argument : e.arguments) expression(*argument, scope);
        const bool add = e.text == "dateadd";
        e.arguments[0] = converted(e.arguments[0], add ? Type::whole() : Type::date(), false);
        e.arguments[1] = converted(e.arguments[1], Type::date(), false);
        e.type = add ? Type::date() : Type::whole();
        return;
    }
    const auto function = std::ranges::find(functions, e.text, &Function::name);
    if (function == functions.end()) fail("不认识的函数“" + e.text + "”", e.position);
    if (e.arguments.size() < function->least || e.arguments.size() > function->most)
        fail("函数 " + e.text + " 的参数个数不对", e.position);
    // The star counts rows and has no type to convert.
    if (e.text == "count" && e.arguments[0]->kind == Expression::Star) {
        e.type = Type::whole();
        return;
    }
    for (size_t i = 0; i < e.arguments.size(); ++i) {
        expression(*e.arguments[i], scope);
        // The last letter serves all further arguments: in "ti" for substring the second and third
        // are both whole numbers. A function without arguments doesn't enter the loop.
        const char wanted = function->arguments[std::min(i, function->arguments.size() - 1)];
        if (wanted == 't') e.arguments[i] = converted(e.arguments[i], Type::text(8000), false);
        if (wanted == 'd') e.arguments[i] = converted(e.arguments[i], Type::date(), false);
        if (wanted == 'i') e.arguments[i] = converted(e.arguments[i], Type::whole(), false);
        // A number keeps its own type here, so a sum of whole numbers stays whole.
        if (wanted == 'n' && !e.arguments[i]->type.isNumber())
            e.arguments[i] = converted(e.arguments[i], Type::number(), false);
    }
    if (e.text == "object_id" || e.text == "col_length" || e.text == "objectproperty") {
        const Expression& table = *e.arguments[0];
        // A name that isn't constant could turn out to be that of a work table, so it counts as
        // one.
        asksWorkTables_ |= e.text != "objectproperty" &&
                           (table.kind != Expression::Value || table.text.find('#') != std::string::npos);
        // Puts the schema in use before the written arguments, where it is one more than the table
        // of functions counts. The check of their number is done by now.
        ExpressionPtr own = node(Expression::Value, catalogue_.schema(""), e.position, {});
        own->type = Type::text(128);
        e.arguments.insert(e.arguments.begin(), own);
    }
    switch (function->result) {
        case 'i': e.type = Type::whole(); return;
        case 'd': e.type = Type::date(); return;
        case 't': e.type = Type::text(38); return;
        default: e.type = e.arguments[0]->type;
    }
    if (e.text == "isnull" || e.text == "nullif") {
        // In isnull(null, x) the first argument has no type to give, so the second one decides.
        if (e.type.family() == Family::Null) e.type = e.arguments[1]->type;
        e.arguments[1] = converted(e.arguments[1], e.type, false);
    } else if ((e.text == "left" || e.text == "right") && e.arguments[1]->kind == Expression::Value) {
        // left(name, 2) is at most 2 long. A count above the text's own length doesn't make it
        // longer, and zero or less counts as 1.
        e.type.length = std::clamp(std::atoi(e.arguments[1]->text.c_str()), 1, std::max(1, e.type.length));
    } else if (e.text == "replace") {
        // The new parts can be longer than the old ones, so the first argument's length is no
        // bound.
        e.type.length = 8000;
    } else if ((e.text == "sum" || e.text == "avg") && e.type.code == Code::SmallInt) {
        // A total soon outgrows a small whole number.
        e.type = Type::whole();
    } else if ((e.text == "sum" || e.text == "avg") && e.type.family() == Family::Exact) {
        // A sum can have far more digits than its summands and gets the greatest width. The
        // average of a numeric(8,2) gets 6 decimals, that of a numeric(12,8) keeps 8.
        e.type.length = 38;
        if (e.text == "avg" && e.type.code == Code::Numeric) e.type.scale = std::max(6, e.type.scale);
    }
}

// --- writing ---

void Binder::storeRow(std::vector<Item>& items, const std::vector<Column>& columns, size_t position) {
    // Checked first, since the loop below takes the column at the same place for each item.
    if (items.size() != columns.size())
        fail("要写入 " + std::to_string(columns.size()) + " 列，却给了 " + std::to_string(items.size()) +
                 " 个值",
             position);
    for (size_t i = 0; i < items.size(); ++i)
        items[i].expression = kept(items[i].expression, columns[i].type);
}

void Binder::insert(Statement& statement) {
    changes(statement.target, statement.position);
    if (target_->view) fail("不能向视图插入", statement.position);
    std::vector<Column> given;
    // Bound before the columns are chosen, because the names of its result may decide their order.
    if (statement.select) given = select(*statement.select, nullptr);

    std::vector<Column> columns;
    for (const std::string& name : statement.columns) {
        const Column* column = target_->column(name);
        if (!column) fail("表“" + target_->name + "”没有列“" + name + "”", statement.position);
        // Compares the table's spelling, so a column written once in capitals and once without is
        // noticed.
        if (std::ranges::count(columns, column->name, &Column::name))
            fail("列“" + column->name + "”写了两次", statement.position);
        columns.push_back(*column);
    }
    if (columns.empty()) {
        columns = target_->columns;
        // Two tables with the same columns in another order: the names decide, not the places.
        const bool sameNames =
            given.size() == columns.size() &&
            std::ranges::all_of(given, [&](const Column& c) { return target_->column(c.name) != nullptr; });
        // For a table (a, b), "select b, a" writes b to b and a to a. If one name of the result
        // isn't in the table, the places decide.
        if (sameNames)
            for (size_t i = 0; i < given.size(); ++i) columns[i] = *target_->column(given[i].name);
    }
    // The columns are written out even when the statement named none, so the order found above
    // holds.
    statement.columns.clear();
    for (const Column& column : columns) statement.columns.push_back(column.name);

    if (statement.select)
        for (Core& core : statement.select->cores) storeRow(core.items, columns, statement.position);
    // A row of values has no tables to take columns from.
    const Scope none;
    for (std::vector<ExpressionPtr>& row : statement.values) {
        std::vector<Item> items;
        for (ExpressionPtr& value : row) {
            expression(*value, none);
            items.push_back({value, ""});
        }
        storeRow(items, columns, statement.position);
        // Converting may have replaced nodes, so the results go back into the row.
        std::ranges::transform(items, row.begin(), &Item::expression);
    }
}

// The target stands in "from" by its name or its alias, or not at all; then it becomes the first source.
void Binder::findTarget(Statement& statement, Scope& scope) {
    for (const SourcePtr& from : statement.from) source(*from, scope);
    const std::string& wanted = statement.target.back();
    const auto isTable = [](const Source* s) { return s->kind == Source::Table && !s->system; };
    // The name shown in "from" goes before the table's own, so in "update a ... from staff a" the
    // alias is found first.
    auto found = std::ranges::find_if(
        scope.sources, [&](const Source* s) { return isTable(s) && same(s->shownName(), wanted); });
    if (found == scope.sources.end())
        found = std::ranges::find_if(
            scope.sources, [&](const Source* s) { return isTable(s) && same(s->path.back(), wanted); });
    // Not in "from" at all: the table is bound like the others and put first. It went into the
    // scope last, so it is found at the end there.
    if (found == scope.sources.end()) {
        auto own = std::make_shared<Source>();
        own->path = statement.target;
        own->position = statement.position;
        source(*own, scope);
        statement.from.insert(statement.from.begin(), own);
        found = scope.sources.end() - 1;
    }
    // Can be true just for the source made above, since both searches pass over system tables.
    if ((*found)->system) fail("不能写系统表“" + wanted + "”", statement.position);
    statement.changed = *found;
    // Takes the path of the source found, because the statement may have named an alias.
    changes(statement.changed->path, statement.position);
}

void Binder::update(Statement& statement) {
    Scope scope;
    findTarget(statement, scope);
    if (target_->view) fail("不能修改视图", statement.position);
    if (statement.where) expression(*statement.where, scope);
    for (Assignment& assignment : statement.assignments) {
        const Column* column = target_->column(assignment.column);
        if (!column) fail("表“" + target_->name + "”没有列“" + assignment.column + "”", statement.position);
        assignment.column = column->name;
        // Names spelled otherwise are made alike one after another, so a double one is noticed at
        // its second place at the latest.
        if (std::ranges::count(statement.assignments, column->name, &Assignment::column) > 1)
            fail("列“" + column->name + "”写了两次", statement.position);
        // Bound with all sources in the scope, so a value may come from another table of the
        // statement.
        expression(*assignment.value, scope);
        assignment.value = kept(assignment.value, column->type);
    }
}

// Each of its rows is one of a table, and each column that has a name of the table's is the table's own.
bool Binder::showsRowsOfOneTable(const Core& core, const Table& view) {
    if (core.from.size() != 1 || core.from[0]->kind != Source::Table || core.distinct || core.top ||
        isGrouped(core))
        return false;
    // Looks in the view's own schema, which may not be the one in use.
    const TablePtr shown = catalogue_.find({view.alone, "", core.from[0]->path.back()});
    // An alias must not hide another column of the table. In "select a as b" a condition on b
    // means a for the view, but would mean the table's b once the table takes its place.
    return shown && !shown->view && std::ranges::all_of(core.items, [&](const Item& item) {
               const bool isColumn = item.expression->kind == Expression::Name;
               return item.expression->kind == Expression::Star || item.alias.empty() ||
                      (isColumn && same(item.alias, item.expression->path.back())) ||
                      !shown->column(item.alias);
           });
}

void Binder::remove(Statement& statement) {
    // With a "from" the target may be an alias, so just a statement without one is looked up here.
    const TablePtr named = statement.from.empty() ? table(statement.target, statement.position) : nullptr;
    if (named && named->view) {
        // A view of one table stands for that table.
        const std::vector<StatementPtr> made = parse(named->text);
        const Core& core = made.front()->select->cores.front();
        if (made.front()->select->cores.size() != 1 || !showsRowsOfOneTable(core, *named))
            fail("不能从这个视图删除", statement.position);
        core.from[0]->path = {named->alone, "", core.from[0]->path.back()};
        // The view's name becomes the alias, so conditions written for the view still find their
        // columns and findTarget finds the target.
        core.from[0]->alias = named->name;
        statement.from = core.from;
        // The view's own condition has to stay, or rows that it doesn't show would be deleted.
        // Both parts are still unbound and get their names below.
        if (core.where)
            statement.where = statement.where
                                  ? node(Expression::Operator, "and", 0, {core.where, statement.where})
                                  : core.where;
    }
    Scope scope;
    // Names the table to change, which for a view is now the one behind it, and refuses a borrowed
    // one.
    findTarget(statement, scope);
    if (statement.where) expression(*statement.where, scope);
}

void Binder::defaults(Statement& statement) {
    // A default is reckoned without a row, so it can't name a column.
    const Scope none;
    for (ColumnDefinition& column : statement.definitions) {
        if (!column.defaultValue) continue;
        expression(*column.defaultValue, none);
        // A default has to fit its column like a value that is written.
        column.defaultValue = kept(column.defaultValue, column.type);
    }
}

}  // namespace tsql
