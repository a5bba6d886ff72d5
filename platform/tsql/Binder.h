#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "tsql/Syntax.h"

namespace tsql {

struct Table {
    std::string schema;  // name under which the database server knows the database
    std::string name;    // as it was made
    std::vector<Column> columns;
    bool view = false;
    std::string text;            // view: its select, as it was sent
    std::string alone;           // view: database whose tables it reads
    std::string written;         // view: its select for a database that keeps no views
    std::string fault;           // view: why it can't be read, as when its table is gone
    mutable bool stale = false;  // changed or dropped since; what was prepared with it must go

    const Column* column(std::string_view name) const;
};
using TablePtr = std::shared_ptr<const Table>;

// Of "##" tables, or of "#" tables.
inline bool isOfWork(std::string_view schema) {
    return schema == "tempdb" || schema == "temp";
}

// "tempdb..[##x]", "[dbo].[x]" or "x": database, owner and name as far as given.
std::vector<std::string> pathOf(std::string_view name);

// Which tables there are. One statement runs at a time; "own" is the schema of its connection's database.
class Catalogue {
  public:
    virtual ~Catalogue() = default;
    // The schema of a database, empty = the connection's own; throws for an unknown one.
    virtual std::string schema(const std::string& database) = 0;
    // Null: no such table.
    virtual TablePtr inSchema(const std::string& schema, const std::string& name) = 0;
    std::string own = "main";
    // "wagecalc.a025a001" -> "wage": tables that are read in another schema than the one that a name means.
    std::multimap<std::string, std::string> borrowed;
    // "wage.a001a001" -> "##work": a work table is read and changed in place of the table. Only a name with
    // its database still means that one.
    std::map<std::string, std::string> replaced;

    // "##" and "#" names are found without a database.
    std::string schemaOf(const std::vector<std::string>& path);
    struct Place {
        std::string schema, name;
    };
    Place placeOf(const std::vector<std::string>& path);  // where it really is
    TablePtr find(const std::vector<std::string>& path);
    bool isBorrowed(const std::vector<std::string>& path) {
        return borrowed.contains(schemaOf(path) + "." + lower(path.back()));
    }
};

// Gives every name its table and every expression its type, unfolds "*" and puts in the conversions that
// comparisons, unions and writes need. Changes the tree of the statement.
class Binder {
  public:
    Binder(std::string_view text, Catalogue& catalogue, std::vector<Code> parameters);

    void bind(Statement& statement);
    // Columns of a view, from the select that made it.
    std::vector<Column> bindView(Select& select);

    // After bind: what the statement reads; and whether it asks which "##" tables there are or wants a write
    // lock.
    const std::vector<TablePtr>& tables() const { return tables_; }
    bool asksWorkTables() const { return asksWorkTables_; }
    const std::vector<std::string>& locks() const { return locks_; }
    // The table that an insert, update, delete or schema change works on.
    const TablePtr& target() const { return target_; }

  private:
    struct Scope {
        std::vector<Source*> sources;
        const Scope* outer = nullptr;
    };

    [[noreturn]] void fail(const std::string& what, size_t position) const;
    TablePtr table(const std::vector<std::string>& path, size_t position);
    void changes(const std::vector<std::string>& path, size_t position);

    std::vector<Column> select(Select& select, const Scope* outer);
    void core(Core& core, Scope& scope);
    void source(Source& source, Scope& scope);
    void bringInOuter(ExpressionPtr& expression, Core& core, const Scope& scope);
    bool systemTable(Source& source);
    void unfoldStars(Core& core, const Scope& scope);
    void requireGroup(const Expression& expression, const Core& core, const Scope& scope) const;
    void nameColumns(Core& core, const Scope& scope);
    void alignUnion(Select& select);
    void order(Select& select, Scope& scope);

    void expression(Expression& expression, const Scope& scope);
    void name(Expression& expression, const Scope& scope);
    void arithmetic(Expression& expression);
    void call(Expression& expression, const Scope& scope);
    void inList(Expression& expression, const Scope& scope);
    void caseOf(Expression& expression);
    void compare(ExpressionPtr& left, ExpressionPtr& right);
    void cast(Expression& expression);

    void insert(Statement& statement);
    void update(Statement& statement);
    void remove(Statement& statement);
    bool showsRowsOfOneTable(const Core& core, const Table& view);
    void defaults(Statement& statement);
    void findTarget(Statement& statement, Scope& scope);
    void requireOwnName(const std::vector<std::string>& path, size_t position);
    void storeRow(std::vector<Item>& items, const std::vector<Column>& columns, size_t position);

    std::string_view text_;
    Catalogue& catalogue_;
    std::vector<Code> parameters_;
    std::vector<TablePtr> tables_;
    std::vector<std::string> locks_;
    TablePtr target_;
    int handles_ = 0;
    bool asksWorkTables_ = false;
    bool keepStars_ = false;
    bool ordering_ = false;
};

// count, sum, avg, max, min
bool isAggregate(const std::string& function);

// The expression in another type; itself when nothing changes. Lenient: what doesn't fit becomes NULL.
ExpressionPtr converted(const ExpressionPtr& expression, const Type& type, bool lenient);

}  // namespace tsql
