#pragma once

#include <functional>
#include <string>
#include <vector>

#include "tsql/Binder.h"

struct sqlite3;

namespace tsql {

// How a database says what a bound statement asks: the steps of a plan. Each has its own.
class Dialect {
  public:
    using Steps = std::vector<std::string>;
    virtual ~Dialect() = default;

    virtual std::string query(const Select& select) const = 0;
    virtual std::string test(const Expression& condition) const = 0;
    virtual Steps insert(const Statement& statement, const Table& target) const = 0;
    virtual std::string insertLists(const Statement& /*statement*/, const Table& /*target*/) const {
        return {};
    }
    virtual Steps update(const Statement& statement, const Table& target) const = 0;
    virtual Steps remove(const Statement& statement, const Table& target) const = 0;
    virtual Steps clear(const Table& target) const = 0;

    virtual Steps makeTable(const std::string& schema, const std::string& name,
                            const std::vector<ColumnDefinition>& columns,
                            const std::vector<KeyDefinition>& keys) const = 0;
    virtual Steps makeTableFrom(const std::string& schema, const std::string& name,
                                const std::vector<ColumnDefinition>& columns, const Select& rows) const = 0;
    virtual Steps makeView(const std::string& schema, const std::string& name, const std::string& text,
                           const Select& select) const = 0;
    virtual Steps addColumns(const Statement& statement, const Table& target) const = 0;
    virtual Steps addKey(const KeyDefinition& key, const Table& target) const = 0;
    virtual Steps drop(const Table& target) const = 0;
};
const Dialect& sqliteDialect();
const Dialect& postgresDialect();

// What a database has to do for one statement.
struct Plan {
    std::vector<std::string> steps;  // in this order; values by their numbers
    // An insert of single values once more, for many rows: it takes them from "r", with columns p1, p2 … in
    // place of the parameters. Empty: not possible.
    std::string lists;
    std::vector<Code> parameters;
    bool answers = false;  // the last step answers rows
    std::vector<Column> columns;
    std::vector<TablePtr> tables;    // once one of them is stale, the plan is too
    std::string writes;              // schema that changes; empty: reads only
    std::vector<std::string> locks;  // schemas whose write lock the statement asks for
    bool asksWorkTables = false;

    // What happens to the table "target" in the schema "writes".
    enum Change { None, Inserts, Updates, Deletes, Makes, Drops, Alters };
    Change change = None;
    std::string target;
};

// For every kind but If, Block, ExecuteText and Call, which the connection runs itself.
// Binding changes the tree: parse anew for another translation.
Plan translate(std::string_view text, Statement& statement, Catalogue& catalogue,
               const std::vector<Code>& parameters, const Dialect& dialect);
// The test of an If, as a query for one number.
Plan translateTest(std::string_view text, Statement& statement, Catalogue& catalogue,
                   const std::vector<Code>& parameters, const Dialect& dialect);

// Columns of a view from the text that SQLite keeps for it; the T-SQL stands there in a comment.
std::string viewText(const std::string& sqliteText);
std::vector<Column> viewColumns(const std::string& text, Catalogue& catalogue);

// Collation and functions that the written statements use. The clock answers the stored form of a date.
void registerFunctions(sqlite3* database, Catalogue& catalogue, std::function<std::string()> clock);

}  // namespace tsql
