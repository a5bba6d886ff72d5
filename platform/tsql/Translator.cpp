/*
 * Turns a parsed statement into a Plan for one database. A Binder first resolves the tree against
 * the catalogue, and since the target, the tables and the result columns come from it, binding
 * must precede everything else. The kind of statement then picks the Dialect method that writes
 * the steps, and setChange records beside them which table changes and how. The test of an If and
 * the columns of a view take shorter paths through the same Binder.
 */
#include "tsql/Translator.h"

namespace tsql {

namespace {

// Types for the table that a select into makes. Its columns take over name and type alone: they
// allow null and have no default and no key.
std::vector<ColumnDefinition> definitions(const std::vector<Column>& columns) {
    std::vector<ColumnDefinition> out;
    for (const Column& column : columns) {
        // An expression without an alias arrives here with an empty name, which a real column
        // can't have.
        if (column.name.empty()) throw Error{Refused, "select into 的每一列都要有名称"};
        out.push_back({column.name, column.type, false, nullptr, false});
    }
    return out;
}

// A plan that passes through here no longer counts as reading only, because "writes" gets its
// schema.
void setChange(Plan& plan, Plan::Change change, const std::string& schema, const std::string& name,
               Dialect::Steps steps) {
    plan.writes = schema;
    plan.target = name;
    plan.change = change;
    plan.steps = std::move(steps);
}

// In a union the first core speaks for the whole: its "into" decides between answering rows and
// making a table, and its columns describe the result. With "into", "answers" stays false.
void query(Plan& plan, const Select& select, Catalogue& catalogue, const Dialect& dialect) {
    const Core& first = select.cores.front();
    if (first.into.empty()) {
        plan.answers = true;
        plan.columns = first.columns;
        plan.steps = {dialect.query(select)};
        return;
    }
    const std::string schema = catalogue.schemaOf(first.into), name = first.into.back();
    setChange(plan, Plan::Makes, schema, name,
              dialect.makeTableFrom(schema, name, definitions(first.columns), select));
}

std::string textOfView(std::string_view text, const Statement& statement) {
    // For a view, position and end enclose its select alone. Blanks and semicolons at the end go:
    // "select a from t ; " is kept as "select a from t".
    std::string source(text.substr(statement.position, statement.end - statement.position));
    while (!source.empty() && (source.back() == ' ' || source.back() == ';')) source.pop_back();
    // The text is kept inside a comment of the written view, which this sequence would end too
    // early.
    if (source.find("*/") != std::string::npos) throw Error{Refused, "视图的语句里不能有“*/”"};
    return source;
}

}  // namespace

Plan translate(std::string_view text, Statement& statement, Catalogue& catalogue,
               const std::vector<Code>& parameters, const Dialect& dialect) {
    Binder binder(text, catalogue, parameters);
    binder.bind(statement);
    Plan plan;
    plan.parameters = parameters;
    plan.tables = binder.tables();
    plan.locks = binder.locks();
    plan.asksWorkTables = binder.asksWorkTables();
    const auto change = [&](Plan::Change kind, Dialect::Steps steps) {
        setChange(plan, kind, binder.target()->schema, binder.target()->name, std::move(steps));
    };
    // What is to be made has no bound target yet, so schema and name come from the path in the
    // statement.
    const auto makeNew = [&](const auto& steps) {
        const std::string schema = catalogue.schemaOf(statement.target), name = statement.target.back();
        setChange(plan, Plan::Makes, schema, name, steps(schema, name));
    };
    // Tables and views share one lookup, so the kind is compared here: drop table on a view is
    // refused, and so is the reverse.
    const auto drop = [&](bool view) {
        const Table& target = *binder.target();
        if (target.view != view)
            throw Error{Refused, "“" + target.name + (view ? "”不是视图" : "”是视图，不是表")};
        change(Plan::Drops, dialect.drop(target));
    };
    switch (statement.kind) {
        case Statement::Query: query(plan, *statement.select, catalogue, dialect); break;
        case Statement::Insert:
            change(Plan::Inserts, dialect.insert(statement, *binder.target()));
            plan.lists = dialect.insertLists(statement, *binder.target());
            break;
        case Statement::Update: change(Plan::Updates, dialect.update(statement, *binder.target())); break;
        case Statement::Delete: change(Plan::Deletes, dialect.remove(statement, *binder.target())); break;
        // Emptying a table counts as deleting, though the dialect has a method of its own for it.
        case Statement::Truncate: change(Plan::Deletes, dialect.clear(*binder.target())); break;
        case Statement::CreateTable:
            makeNew([&](const auto& schema, const auto& name) {
                return dialect.makeTable(schema, name, statement.definitions, statement.keys);
            });
            break;
        case Statement::CreateView:
            makeNew([&](const auto& schema, const auto& name) {
                return dialect.makeView(schema, name, textOfView(text, statement), *statement.select);
            });
            break;
        case Statement::AddColumn:
            change(Plan::Alters, dialect.addColumns(statement, *binder.target()));
            break;
        case Statement::AddKey:
            change(Plan::Alters, dialect.addKey(statement.keys.front(), *binder.target()));
            break;
        case Statement::DropTable: drop(false); break;
        case Statement::DropView: drop(true); break;
        default: throw Error{Refused, "这个语句不能翻译"};
    }
    return plan;
}

// The statement must carry its condition in "where". The plan answers one nameless whole number
// and names no change.
Plan translateTest(std::string_view text, Statement& statement, Catalogue& catalogue,
                   const std::vector<Code>& parameters, const Dialect& dialect) {
    Binder binder(text, catalogue, parameters);
    binder.bind(statement);
    Plan plan;
    plan.parameters = parameters;
    plan.tables = binder.tables();
    plan.asksWorkTables = binder.asksWorkTables();
    plan.answers = true;
    plan.columns = {{"", Type::whole()}};
    plan.steps = {dialect.test(*statement.where)};
    return plan;
}

// The text must begin with a statement that has a select. "made" holds the tree while the binder
// works on it. No parameters are passed.
std::vector<Column> viewColumns(const std::string& text, Catalogue& catalogue) {
    const std::vector<StatementPtr> made = parse(text);
    return Binder(text, catalogue, {}).bindView(*made.front()->select);
}

}  // namespace tsql
