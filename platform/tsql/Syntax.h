#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "tsql/Types.h"

// The tree of a statement. The parser builds it; the binder fills in what stands under "bound".
namespace tsql {

struct Select;
struct Source;

struct Expression {
    enum Kind {
        Null,
        Value,      // text: the value, binary ones in hex digits; type tells text or number
        Parameter,  // number: position from 1
        Name,       // path: database, owner, table, column as far as given
        Star,       // path: table or empty
        Operator,   // text: + - * / % = <> < > <= >=, and or with two arguments or more
        Negate,
        Not,
        Like,     // arguments: value, pattern
        In,       // arguments: value, items; or value and select
        Between,  // arguments: value, low, high
        IsNull,
        Exists,
        Case,    // arguments: condition, result, condition, result …, else (or Null)
        Call,    // text: function in small letters
        Cast,    // to type
        Scalar,  // select that answers one value
        Convert  // made by the binder: argument in another type; lenient: what doesn't fit becomes NULL
    };
    Kind kind = Null;
    std::string text;
    std::vector<std::string> path;
    std::vector<std::shared_ptr<Expression>> arguments;
    std::shared_ptr<Select> select;
    Type type;
    int number = 0;
    bool negated = false;   // not like, not in, not between, is not null
    bool distinct = false;  // count(distinct x)
    size_t position = 0;

    // bound
    bool bound = false;              // an expression may stand in several places: "x between a and b"
    const Source* source = nullptr;  // Name: where the column comes from; Star: null = all tables
    bool lenient = false;
    bool collated = false;  // text that carries the suite's collation by itself
    bool folded = false;    // Name: as its column
};
using ExpressionPtr = std::shared_ptr<Expression>;

struct Item {
    ExpressionPtr expression;
    std::string alias;
};
// What a column without a name is called between the parts of a statement.
inline std::string unnamed(size_t place) {
    return "_" + std::to_string(place + 1);
}

struct OrderItem {
    ExpressionPtr expression;
    bool descending = false;
    int ordinal = 0;  // bound: place in the select list, 0 = the expression itself
};

struct Source {
    enum Kind { Table, Derived, Join };
    enum JoinKind { Inner, Left, Right, Cross };  // bound: a right one is a left one with its sides swapped
    Kind kind = Table;
    std::vector<std::string> path;  // Table: database, owner, name as far as given
    std::string alias;
    std::shared_ptr<Select> select;       // Derived
    JoinKind join = Inner;                // Join
    std::shared_ptr<Source> left, right;  // Join
    ExpressionPtr on;                     // Join
    bool lock = false;                    // TABLOCK, HOLDLOCK …
    size_t position = 0;

    // bound
    std::string schema;   // Table: that of its database; empty inside a view
    std::string name;     // Table: as it was made; system tables: "sysobjects" …
    bool system = false;  // a catalogue table
    bool view = false;
    std::string written;  // view: what stands for it, where the database itself keeps none
    std::string handle;   // unique alias in the written text
    std::vector<Column> columns;
    const std::string& shownName() const { return alias.empty() && !path.empty() ? path.back() : alias; }
};
using SourcePtr = std::shared_ptr<Source>;

struct Core {
    bool distinct = false;
    ExpressionPtr top;
    std::vector<Item> items;
    std::vector<std::string> into;  // path of the table to make
    std::vector<SourcePtr> from;
    ExpressionPtr where;
    std::vector<ExpressionPtr> groupBy;
    ExpressionPtr having;

    // bound
    std::vector<Column> columns;
};

struct Select {
    std::vector<Core> cores;
    std::vector<bool> unionAll;  // between core i and i + 1
    std::vector<OrderItem> orderBy;
};
using SelectPtr = std::shared_ptr<Select>;

struct Assignment {
    std::string column;
    ExpressionPtr value;
};

struct ColumnDefinition {
    std::string name;
    Type type;
    bool notNull = false;
    ExpressionPtr defaultValue = {};
    bool primaryKey = false;
};

struct KeyDefinition {
    std::string name;
    std::vector<std::string> columns;
};

struct Statement;
using StatementPtr = std::shared_ptr<Statement>;

struct Statement {
    enum Kind {
        Query,
        Insert,
        Update,
        Delete,
        CreateTable,
        CreateView,
        AddColumn,
        AddKey,
        DropTable,
        DropView,
        Truncate,
        If,
        Block,
        ExecuteText,
        Call
    };
    Kind kind = Query;
    std::vector<std::string> target;  // table, view or procedure
    SelectPtr select;                 // Query, Insert from select, CreateView
    std::vector<std::string> columns;
    std::vector<std::vector<ExpressionPtr>> values;  // Insert; Call and ExecuteText: one row of arguments
    std::vector<Assignment> assignments;
    std::vector<SourcePtr> from;
    ExpressionPtr where;  // also the test of If
    std::vector<ColumnDefinition> definitions;
    std::vector<KeyDefinition> keys;
    std::vector<StatementPtr> body, otherwise;
    size_t position = 0, end = 0;  // bytes in the text; CreateView: of its select
    bool keysLast = false;         // Update: rows are taken out and put back, so only the new keys meet

    // bound
    const Source* changed = nullptr;  // Update, Delete: the source in "from" whose rows change
};

// The statements of one text, with or without ";" between them.
std::vector<StatementPtr> parse(std::string_view text);

// Is it one query and nothing else? What somebody kept in the database runs with the rights of whoever opens it.
bool isQuery(std::string_view text);

}  // namespace tsql
