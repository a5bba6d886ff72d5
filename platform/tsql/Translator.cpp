#include "tsql/Translator.h"

#include <algorithm>

#include "tsql/Writer.h"

namespace tsql {

namespace {

constexpr std::string_view viewMark = "/*T-SQL ";

// Every table of persons is asked by the joined key, by unit and by unit and person; mostly for the row with
// the greatest ID, which the index then finds at once.
std::vector<std::string> keyIndexes(const std::string& schema, const std::string& table,
                                    const std::vector<Column>& columns, bool hasKey = false) {
    const auto named = [&](std::string_view name) -> const Column* {
        const auto found = std::ranges::find_if(columns, [&](const Column& c) { return same(c.name, name); });
        return found == columns.end() || !found->type.isText() ? nullptr : &*found;
    };
    const Column *unit = named("B0110"), *person = named("A0100");
    const auto id = std::ranges::find_if(columns, [](const Column& c) { return same(c.name, "ID"); });
    const std::string byId = id == columns.end() ? "" : "," + quoted(id->name);
    // Work tables and files of their own ("main") are read as a whole, unless a key was asked for.
    const bool isWorkTable = schema == "tempdb" || schema == "temp";
    if (!unit || schema == "main" || (isWorkTable && !(hasKey && person))) return {};
    const auto make = [&](const char* prefix, const std::string& on) {
        return "create index " + quoted(schema) + "." + quoted(prefix + table) + " on " + quoted(table) +
               "(" + on + ")";
    };
    if (!person) return {make("~unit_", quoted(unit->name))};
    const std::string byPerson =
        make("~person_", "(" + quoted(unit->name) + "||" + quoted(person->name) + ")" + collate + byId);
    if (isWorkTable) return {byPerson};
    return {make("~unit_", quoted(unit->name) + "," + quoted(person->name) + byId), byPerson};
}

std::vector<ColumnDefinition> definitions(const std::vector<Column>& columns) {
    std::vector<ColumnDefinition> out;
    for (const Column& column : columns) {
        if (column.name.empty()) throw Error{Refused, "select into 的每一列都要有名称"};
        out.push_back({column.name, column.type, false, nullptr, false});
    }
    return out;
}

void make(Plan& plan, const std::string& schema, const std::string& name, Plan::Change change) {
    plan.writes = schema;
    plan.target = name;
    plan.change = change;
}

void query(Plan& plan, Statement& statement, Catalogue& catalogue) {
    Core& first = statement.select->cores.front();
    if (first.into.empty()) {
        plan.answers = true;
        plan.columns = first.columns;
        plan.steps = {written(*statement.select)};
        return;
    }
    const std::string schema = catalogue.schemaOf(first.into), name = first.into.back();
    make(plan, schema, name, Plan::Makes);
    plan.steps = {writtenTable(schema, name, definitions(first.columns), {}),
                  "insert into " + quoted(schema) + "." + quoted(name) + " " + written(*statement.select)};
    std::ranges::copy(keyIndexes(schema, name, first.columns), std::back_inserter(plan.steps));
}

void createTable(Plan& plan, const Statement& statement, Catalogue& catalogue) {
    const std::string schema = catalogue.schemaOf(statement.target), name = statement.target.back();
    std::vector<Column> columns;
    for (const ColumnDefinition& column : statement.definitions)
        columns.push_back({column.name, column.type});
    make(plan, schema, name, Plan::Makes);
    plan.steps = {writtenTable(schema, name, statement.definitions, statement.keys)};
    std::ranges::copy(keyIndexes(schema, name, columns, !statement.keys.empty()),
                      std::back_inserter(plan.steps));
}

void createView(Plan& plan, std::string_view text, const Statement& statement, Catalogue& catalogue) {
    const std::string schema = catalogue.schemaOf(statement.target), name = statement.target.back();
    std::string source(text.substr(statement.position, statement.end - statement.position));
    while (!source.empty() && (source.back() == ' ' || source.back() == ';')) source.pop_back();
    if (source.find("*/") != std::string::npos) throw Error{Refused, "视图的语句里不能有“*/”"};
    make(plan, schema, name, Plan::Makes);
    plan.steps = {"create view " + quoted(schema) + "." + quoted(name) + " as " + std::string(viewMark) +
                  source + "*/ " + written(*statement.select, true)};
}

void addColumns(Plan& plan, const Statement& statement, const Table& target) {
    make(plan, target.schema, target.name, Plan::Alters);
    bool constant = true;
    for (const ColumnDefinition& column : statement.definitions) {
        plan.steps.push_back("alter table " + quoted(target.schema) + "." + quoted(target.name) +
                             " add column " + quoted(column.name) + " " + column.type.declared());
        if (column.type.isText()) plan.steps.back() += collate;
        if (column.notNull) plan.steps.back() += " not null";
        if (!column.defaultValue) continue;
        plan.steps.back() += " default (" + written(*column.defaultValue) + ")";
        constant = constant && (column.defaultValue->kind == Expression::Value ||
                                column.defaultValue->kind == Expression::Null);
    }
    // SQLite adds a computed default only to an empty table.
    if (!constant) plan.steps = writtenExchange(target, plan.steps);
}

void addKey(Plan& plan, const Statement& statement, const Table& target) {
    make(plan, target.schema, target.name, Plan::Alters);
    const KeyDefinition& key = statement.keys.front();
    std::string step = "create unique index " + quoted(target.schema) + "." +
                       quoted(key.name.empty() ? "pk_" + target.name : key.name) + " on " +
                       quoted(target.name) + "(";
    for (size_t i = 0; i < key.columns.size(); ++i) step += (i ? "," : "") + quoted(key.columns[i]);
    plan.steps = {step + ")"};
    if (target.schema == "tempdb" || target.schema == "temp")
        std::ranges::copy(keyIndexes(target.schema, target.name, target.columns, true),
                          std::back_inserter(plan.steps));
}

}  // namespace

Plan translate(std::string_view text, Statement& statement, Catalogue& catalogue,
               const std::vector<Code>& parameters) {
    Binder binder(text, catalogue, parameters);
    binder.bind(statement);
    Plan plan;
    plan.tables = binder.tables();
    plan.locks = binder.locks();
    plan.asksWorkTables = binder.asksWorkTables();
    const auto write = [&](Plan::Change change, std::string step) {
        make(plan, binder.target()->schema, binder.target()->name, change);
        plan.steps = {std::move(step)};
    };
    const auto drop = [&](bool view) {
        const Table& target = *binder.target();
        if (target.view != view)
            throw Error{Refused, "“" + target.name + (view ? "”不是视图" : "”是视图，不是表")};
        make(plan, target.schema, target.name, Plan::Drops);
        plan.steps = {std::string("drop ") + (view ? "view " : "table ") + quoted(target.schema) + "." +
                      quoted(target.name)};
    };
    switch (statement.kind) {
        case Statement::Query: query(plan, statement, catalogue); break;
        case Statement::Insert: write(Plan::Inserts, writtenInsert(statement, *binder.target())); break;
        case Statement::Update:
            write(Plan::Updates, writtenUpdate(statement, *binder.target()));
            if (statement.keysLast) plan.steps = writtenUpdateOfKeys(statement, *binder.target());
            break;
        case Statement::Delete: write(Plan::Deletes, writtenDelete(statement, *binder.target())); break;
        case Statement::Truncate:
            write(Plan::Deletes,
                  "delete from " + quoted(binder.target()->schema) + "." + quoted(binder.target()->name));
            break;
        case Statement::CreateTable: createTable(plan, statement, catalogue); break;
        case Statement::CreateView: createView(plan, text, statement, catalogue); break;
        case Statement::AddColumn: addColumns(plan, statement, *binder.target()); break;
        case Statement::AddKey: addKey(plan, statement, *binder.target()); break;
        case Statement::DropTable: drop(false); break;
        case Statement::DropView: drop(true); break;
        default: throw Error{Refused, "这个语句不能翻译"};
    }
    return plan;
}

Plan translateTest(std::string_view text, Statement& statement, Catalogue& catalogue,
                   const std::vector<Code>& parameters) {
    Binder binder(text, catalogue, parameters);
    binder.bind(statement);
    Plan plan;
    plan.tables = binder.tables();
    plan.asksWorkTables = binder.asksWorkTables();
    plan.answers = true;
    plan.columns = {{"", Type::whole()}};
    plan.steps = {writtenTest(*statement.where)};
    return plan;
}

std::string viewText(const std::string& sqliteText) {
    const size_t start = sqliteText.find(viewMark);
    if (start == std::string::npos) return {};
    const size_t begin = start + viewMark.size();
    return sqliteText.substr(begin, sqliteText.find("*/", begin) - begin);
}

std::vector<Column> viewColumns(const std::string& text, Catalogue& catalogue) {
    const std::vector<StatementPtr> made = parse(text);
    return Binder(text, catalogue, {}).bindView(*made.front()->select);
}

}  // namespace tsql
