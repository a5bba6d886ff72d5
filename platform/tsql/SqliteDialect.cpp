/*
 * Builds the SQL texts by which SQLite carries out T-SQL statements; nothing is run here.
 * Statements on rows are handed to the written functions, while tables, views, keys and drops are
 * put together in place. Where several steps are returned, their order matters, since a table must
 * exist before it is filled or indexed. makeTable and addKey both take their lookup indexes from
 * keyIndexes, and viewText reads back what makeView has put into a view.
 */
#include <algorithm>

#include "tsql/SqliteWriter.h"
#include "tsql/Translator.h"

namespace tsql {

namespace {

// Shared by makeView and viewText. If it changes, viewText no longer finds the text in views that
// were stored with the old mark.
constexpr std::string_view viewMark = "/*T-SQL ";

// Every table of persons is asked by the joined key, by unit and by unit and person; mostly for the row with
// the greatest ID, which the index then finds at once.
std::vector<std::string> keyIndexes(const std::string& schema, const std::string& table,
                                    const std::vector<ColumnDefinition>& columns, bool hasKey = false) {
    // A column that is not text counts as absent, because the keys are joined as strings. The
    // pointer leads into columns and is good only as long as that list is.
    const auto named = [&](std::string_view name) -> const ColumnDefinition* {
        const auto found =
            std::ranges::find_if(columns, [&](const ColumnDefinition& c) { return same(c.name, name); });
        return found == columns.end() || !found->type.isText() ? nullptr : &*found;
    };
    const ColumnDefinition *unit = named("B0110"), *person = named("A0100");
    const auto id =
        std::ranges::find_if(columns, [](const ColumnDefinition& c) { return same(c.name, "ID"); });
    // Brings its own comma, so it can be appended to a column list as it is, and stays empty for a
    // table without an ID.
    const std::string byId = id == columns.end() ? "" : "," + quoted(id->name);
    // Work tables and files of their own ("main") are read as a whole, unless a key was asked for.
    if (!unit || schema == "main" || (isOfWork(schema) && !(hasKey && person))) return {};
    // SQLite wants the schema before the name of the index, not before the table. Index names are
    // unique within a schema, so the table's name is part of each.
    const auto make = [&](const char* prefix, const std::string& on) {
        return "create index " + quoted(schema) + "." + quoted(prefix + table) + " on " + quoted(table) +
               "(" + on + ")";
    };
    if (!person) return {make("~unit_", quoted(unit->name))};
    // COLLATE binds tighter than the joining operator, so the parentheses are needed to apply it
    // to the whole key. SQLite uses an index on an expression only where a query writes the same
    // expression.
    const std::string byPerson =
        make("~person_", "(" + quoted(unit->name) + "||" + quoted(person->name) + ")" + collate + byId);
    if (isOfWork(schema)) return {byPerson};
    // The first index also serves questions by unit alone, since the unit is its leading column.
    return {make("~unit_", quoted(unit->name) + "," + quoted(person->name) + byId), byPerson};
}

std::string nameOf(const Table& table) {
    return quoted(table.schema) + "." + quoted(table.name);
}

class SqliteDialect : public Dialect {
  public:
    std::string query(const Select& select) const override { return written(select); }
    std::string test(const Expression& condition) const override { return writtenTest(condition); }
    Steps insert(const Statement& statement, const Table& target) const override {
        return {writtenInsert(statement, target)};
    }
    Steps update(const Statement& statement, const Table& target) const override {
        // An update with keysLast may take several steps, an ordinary one is a single statement.
        if (statement.keysLast) return writtenUpdateOfKeys(statement, target);
        return {writtenUpdate(statement, target)};
    }
    Steps remove(const Statement& statement, const Table& target) const override {
        return {writtenDelete(statement, target)};
    }
    // SQLite has no truncate statement, so a delete without a condition empties the table.
    Steps clear(const Table& target) const override { return {"delete from " + nameOf(target)}; }

    Steps makeTable(const std::string& schema, const std::string& name,
                    const std::vector<ColumnDefinition>& columns,
                    const std::vector<KeyDefinition>& keys) const override {
        Steps steps{writtenTable(schema, name, columns, keys)};
        std::ranges::copy(keyIndexes(schema, name, columns, !keys.empty()), std::back_inserter(steps));
        return steps;
    }

    Steps makeTableFrom(const std::string& schema, const std::string& name,
                        const std::vector<ColumnDefinition>& columns, const Select& rows) const override {
        Steps steps = makeTable(schema, name, columns, {});
        const std::string insert = "insert into " + quoted(schema) + "." + quoted(name) + " ";
        // Goes in right after the creation of the table and before its indexes, so that these are
        // built once over the full table: table, unit, person becomes table, insert, unit, person.
        // The insert names no columns, so the rows must deliver them in the order of the
        // definitions.
        steps.insert(steps.begin() + 1, insert + written(rows));
        return steps;
    }

    Steps makeView(const std::string& schema, const std::string& name, const std::string& text,
                   const Select& select) const override {
        // SQLite keeps the text of a view with its comments, so the T-SQL source placed behind
        // "as" survives in the database and viewText can fetch it.
        return {"create view " + quoted(schema) + "." + quoted(name) + " as " + std::string(viewMark) + text +
                "*/ " + written(select, true)};
    }

    Steps addColumns(const Statement& statement, const Table& target) const override {
        Steps steps;
        bool constant = true;
        for (const ColumnDefinition& column : statement.definitions) {
            // SQLite adds one column per alter statement, so each definition gets a step of its
            // own.
            std::string& step = steps.emplace_back("alter table " + nameOf(target) + " add column " +
                                                   quoted(column.name) + " " + column.type.declared());
            if (column.type.isText()) step += collate;
            if (column.notNull) step += " not null";
            if (!column.defaultValue) continue;
            step += " default (" + written(*column.defaultValue) + ")";
            // One computed default is enough to send all the steps through writtenExchange: with
            // the defaults 0 and a function call, the first column goes that way too. Columns
            // without a default do not count.
            constant = constant && (column.defaultValue->kind == Expression::Value ||
                                    column.defaultValue->kind == Expression::Null);
        }
        // SQLite adds a computed default only to an empty table.
        return constant ? steps : writtenExchange(target, steps);
    }

    Steps addKey(const KeyDefinition& key, const Table& target) const override {
        // SQLite cannot add a primary key to an existing table, so a unique index takes its place.
        // A key without a name on table T is called pk_T.
        std::string step = "create unique index " + quoted(target.schema) + "." +
                           quoted(key.name.empty() ? "pk_" + target.name : key.name) + " on " +
                           quoted(target.name) + "(";
        for (size_t i = 0; i < key.columns.size(); ++i) step += (i ? "," : "") + quoted(key.columns[i]);
        Steps steps{step + ")"};
        // Other tables got their lookup indexes in makeTable, with or without a key; making them
        // again would fail on the names already taken.
        if (!isOfWork(target.schema)) return steps;
        std::vector<ColumnDefinition> columns;
        for (const Column& column : target.columns) columns.push_back({column.name, column.type});
        std::ranges::copy(keyIndexes(target.schema, target.name, columns, true), std::back_inserter(steps));
        return steps;
    }

    Steps drop(const Table& target) const override {
        // SQLite refuses to drop a view as a table or a table as a view, so the kind must be
        // right.
        return {(target.view ? "drop view " : "drop table ") + nameOf(target)};
    }
};

}  // namespace

const Dialect& sqliteDialect() {
    // Made at the first call and then shared; it has no fields, so callers cannot disturb each
    // other.
    static const SqliteDialect dialect;
    return dialect;
}

std::string viewText(const std::string& sqliteText) {
    const size_t start = sqliteText.find(viewMark);
    if (start == std::string::npos) return {};
    const size_t begin = start + viewMark.size();
    // Without a mark the result is empty. If the mark stands at 0 and "select 1" follows, begin is
    // 8 and the comment closes at 16, which leaves 8 characters.
    return sqliteText.substr(begin, sqliteText.find("*/", begin) - begin);
}

}  // namespace tsql
