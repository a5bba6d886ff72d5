/*
 * Turns parsed statements into the texts that PostgreSQL runs, as a list of steps where one is not
 * enough. Statements about rows are built around a fresh PostgresWriter, which renders selects,
 * conditions and values into its out. Tables of the schema "temp" are made by plain statements and
 * carry a note of their spelling and types, while others go through functions of the schema suite.
 * Steps depend on those before them and have to run in the order of the list.
 */
#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <utility>

#include "tsql/PostgresNames.h"
#include "tsql/PostgresWriter.h"
#include "tsql/Translator.h"
#include "tsql/Values.h"

namespace tsql {

// Statements that make a column and those that use it both come here, so a name must give the same
// answer each time. 63 bytes stay as they are in small letters; 64 become "~" and the 32 hex
// digits of the MD5, 33 bytes in all. The hash is taken after lower, so spellings that differ in
// case still meet.
std::string storedName(std::string_view name) {
    constexpr size_t longest = 63;  // bytes; PostgreSQL cuts what is longer, without a word
    std::string out = lower(name);
    if (out.size() <= longest) return out;
    std::array<unsigned char, EVP_MAX_MD_SIZE> hash;
    unsigned length = 0;
    EVP_Digest(out.data(), out.size(), hash.data(), &length, EVP_md5(), nullptr);
    out = "~";
    for (unsigned i = 0; i < length; ++i) {
        out += "0123456789abcdef"[hash[i] >> 4];
        out += "0123456789abcdef"[hash[i] & 15];
    }
    return out;
}

std::string storedTable(const std::string& schema, std::string_view name) {
    return (schema == "temp" ? "pg_temp" : quoted(schema)) + "." + quoted(storedName(name));
}

// The names stand here as they were spelled, not as storedName makes them, so a hashed one can
// still be read.
std::string tableNote(std::string_view name, const std::vector<Column>& columns) {
    std::string out(name);
    for (const Column& column : columns) out += "\n" + column.name + "\t" + column.type.declared();
    return out;
}

namespace {

// Answers the types of the columns.
std::vector<Type> beginInsert(PostgresWriter& writer, const Statement& statement, const Table& target) {
    std::vector<Type> types;
    std::string columns;
    for (const std::string& name : statement.columns) {
        types.push_back(target.column(name)->type);
        columns += (columns.empty() ? "" : ",") + quoted(storedName(name));
    }
    // This sets out instead of appending, so it has to come before anything else is written; the
    // callers add the rows behind it.
    writer.out = "insert into " + storedTable(target.schema, target.name) + "(" + columns + ") ";
    return types;
}

class PostgresDialect : public Dialect {
  public:
    std::string query(const Select& select) const override {
        PostgresWriter writer;
        writer.select(select);
        return writer.out;
    }

    std::string test(const Expression& condition) const override {
        PostgresWriter writer;
        writer.out = "select ";
        writer.expression(condition);
        return writer.out;
    }

    // The target's types go along with both kinds of rows, so a null is cast to the type of its
    // column. A row of values needs an entry for each column, since storedRow counts by the types.
    Steps insert(const Statement& statement, const Table& target) const override {
        PostgresWriter writer;
        const std::vector<Type> types = beginInsert(writer, statement, target);
        if (statement.select) {
            writer.select(*statement.select, PostgresWriter::Read, types);
            return {writer.out};
        }
        for (size_t row = 0; row < statement.values.size(); ++row) {
            writer.out += row ? ",(" : "values(";
            writer.storedRow(statement.values[row], types);
            writer.out += ")";
        }
        return {writer.out};
    }

    // An empty answer means that the statement does not fit this form: it has a select, not
    // exactly one row, or a value with a query inside.
    std::string insertLists(const Statement& statement, const Table& target) const override {
        if (statement.select || statement.values.size() != 1) return {};
        PostgresWriter writer;
        writer.parameter = "r.p";
        const std::vector<Type> types = beginInsert(writer, statement, target);
        writer.out += "select ";
        // Taken behind the outer "select ", or the search below would find that one each time.
        const size_t begin = writer.out.size();
        writer.storedRow(statement.values[0], types);
        // What looks into a table may see the rows before.
        return writer.out.find("select ", begin) == std::string::npos ? writer.out : std::string();
    }

    // With partners the table is changed directly under its own handle. Otherwise the values are
    // computed first and brought back by the row's place: a=b+1 on handle t sets a to computed.c0,
    // from a subselect that gives t.ctid as r and the sum as c0.
    Steps update(const Statement& statement, const Table& target) const override {
        PostgresWriter writer;
        const std::optional<Partners> partners = partnersOf(statement);
        const std::string table = storedTable(target.schema, target.name);
        // The keys must be loosened before the update runs, so this step stands in front of it.
        Steps steps = statement.keysLast ? keysLoosened(target) : Steps();
        writer.out = "update " + table + " as " + (partners ? statement.changed->handle : "target") + " set ";
        for (size_t i = 0; i < statement.assignments.size(); ++i) {
            const Assignment& assignment = statement.assignments[i];
            if (i) writer.out += ",";
            writer.out += quoted(storedName(assignment.column)) + "=";
            if (partners)
                writer.stored(*assignment.value, target.column(assignment.column)->type);
            else
                writer.out += "computed.c" + std::to_string(i);
        }
        if (partners) {
            writer.from(partners->sources);
            writer.where(partners->conditions);
            steps.push_back(writer.out);
            return steps;
        }
        // Both loops number the assignments by the same i, so c0 above is c0 here, and neither
        // order may change alone. Where joins yield a row several times, PostgreSQL uses one of
        // the matches.
        writer.out += " from (select " + statement.changed->handle + ".ctid as r";
        for (size_t i = 0; i < statement.assignments.size(); ++i) {
            const Assignment& assignment = statement.assignments[i];
            writer.out += ",";
            writer.stored(*assignment.value, target.column(assignment.column)->type);
            writer.out += " as c" + std::to_string(i);
        }
        writer.from(statement.from);
        writer.where(statement.where);
        writer.out += ") as computed where computed.r=target.ctid";
        steps.push_back(writer.out);
        return steps;
    }

    Steps remove(const Statement& statement, const Table& target) const override {
        PostgresWriter writer;
        const std::string table = storedTable(target.schema, target.name);
        const std::string& handle = statement.changed->handle;
        if (const std::optional<Partners> partners = partnersOf(statement)) {
            writer.out = "delete from " + table + " as " + handle;
            writer.from(partners->sources, " using ");
            writer.where(partners->conditions);
            return {writer.out};
        }
        // The places of the rows are gathered in an array, so a row that the joins yield twice is
        // listed twice and still deleted once.
        writer.out = "delete from " + table + " where ctid=any(array(select " + handle + ".ctid";
        writer.from(statement.from);
        writer.where(statement.where);
        writer.out += "))";
        return {writer.out};
    }

    Steps clear(const Table& target) const override {
        return {"delete from " + storedTable(target.schema, target.name)};
    }

    // The order is fixed: the table, for "temp" its note, then the keys, and last the index step
    // where the schema is not one of work. makeTableFrom places its insert by position and relies
    // on this beginning.
    Steps makeTable(const std::string& schema, const std::string& name,
                    const std::vector<ColumnDefinition>& columns,
                    const std::vector<KeyDefinition>& keys) const override {
        std::vector<Column> plain;
        std::vector<KeyDefinition> all = keys;
        const auto isNeeded = [&](const ColumnDefinition& column) {
            return column.notNull || column.primaryKey || std::ranges::any_of(keys, [&](const auto& key) {
                       return std::ranges::any_of(key.columns,
                                                  [&](const auto& c) { return same(c, column.name); });
                   });
        };
        for (const ColumnDefinition& column : columns) {
            plain.push_back({column.name, column.type});
            // A key given at the column becomes a key of one column and takes the same way as the
            // others.
            if (column.primaryKey) all.push_back({"", {column.name}});
        }
        Steps steps;
        if (schema == "temp") {
            std::string list;
            for (const ColumnDefinition& column : columns)
                list += (list.empty() ? "" : ",") + quoted(storedName(column.name)) + " " +
                        storedType(column.type) + (isNeeded(column) ? " not null" : "") + defaultOf(column);
            // With fillfactor=10 an insert fills a page to a tenth, which leaves room in it for
            // the new versions of updated rows.
            steps = {"create temp table " + quoted(storedName(name)) + "(" + list + ") with (fillfactor=10)",
                     note(name, plain)};
        } else {
            // The server gets four lists side by side, so each column must add one entry to each
            // of them, nulls included.
            std::string names, types, needed, defaults;
            for (const ColumnDefinition& column : columns) {
                const char* comma = names.empty() ? "" : ",";
                names += comma + literal(column.name);
                types += comma + literal(column.type.declared());
                needed += std::string(comma) + (isNeeded(column) ? "true" : "false");
                defaults += comma + givenDefault(column);
            }
            // The cast gives the defaults their type even where all of them are null.
            steps = {"select * from suite.make_table(" + literal(schema) + "," + literal(name) + ",array[" +
                     names + "],array[" + types + "],array[" + needed + "],array[" + defaults + "]::text[])"};
        }
        for (const KeyDefinition& key : all) steps.push_back(keyStep(schema, name, key));
        if (!isOfWork(schema))
            steps.push_back("select suite.index_table(" + literal(schema) + "," + literal(name) + ")");
        return steps;
    }

    Steps makeTableFrom(const std::string& schema, const std::string& name,
                        const std::vector<ColumnDefinition>& columns, const Select& rows) const override {
        // The first step for a schema other than "temp" must go on ending with the bracket of its
        // call: ",false" is put right before it, as the last argument.
        Steps steps = makeTable(schema, name, columns, {});
        // The rows come at once, with whatever letters they have.
        if (schema != "temp") steps.front().insert(steps.front().size() - 1, ",false");
        // A column that is nothing but null has no type to cast to, so its values are written as
        // null of a whole type.
        std::vector<Type> types;
        for (const ColumnDefinition& column : columns)
            types.push_back(column.type.family() == Family::Null ? Type::whole() : column.type);
        PostgresWriter writer;
        writer.out = "insert into " + storedTable(schema, name) + " ";
        writer.select(rows, PostgresWriter::Read, types);
        const size_t filled = schema == "temp" ? 2 : 1;  // the table is there, its indexes aren't
        steps.insert(steps.begin() + long(filled), writer.out);
        return steps;
    }

    Steps makeView(const std::string& schema, const std::string& name, const std::string& text,
                   const Select& select) const override {
        const Core& first = select.cores.front();
        return {"select suite.make_view(" + literal(schema) + "," + literal(name) + "," +
                literal(tableNote(name, first.columns)) + "," + literal(text) + ")"};
    }

    Steps addColumns(const Statement& statement, const Table& target) const override {
        Steps steps;
        // A comment on a table replaces the one before, so the note is written once more at the
        // end, with old and new columns together.
        std::vector<Column> columns = target.columns;
        for (const ColumnDefinition& column : statement.definitions) {
            columns.push_back({column.name, column.type});
            if (target.schema == "temp")
                steps.push_back("alter table " + storedTable(target.schema, target.name) + " add column " +
                                quoted(storedName(column.name)) + " " + storedType(column.type) +
                                (column.notNull ? " not null" : "") + defaultOf(column));
            else
                steps.push_back("select suite.add_column(" + literal(target.schema) + "," +
                                literal(target.name) + "," + literal(column.name) + "," +
                                literal(column.type.declared()) + "," + (column.notNull ? "true" : "false") +
                                "," + givenDefault(column) + ")");
        }
        if (target.schema == "temp") steps.push_back(note(target.name, columns));
        return steps;
    }

    Steps addKey(const KeyDefinition& key, const Table& target) const override {
        return {keyStep(target.schema, target.name, key)};
    }

    Steps drop(const Table& target) const override {
        if (target.schema == "temp") return {"drop table " + storedTable(target.schema, target.name)};
        return {"select suite.drop(" + literal(target.schema) + "," + literal(target.name) + ")"};
    }

  private:
    // Those of work tables let an update pass through equal ones only when they are told to.
    static Steps keysLoosened(const Table& target) {
        // PostgreSQL checks an ordinary unique key row by row. Raising the keys 1 and 2 by one can
        // make the first a 2 while the other still is one, and the update would fail halfway.
        if (!isOfWork(target.schema)) return {};
        return {"select suite." + std::string(target.schema == "temp" ? "loosen_own" : "loosen_table") + "(" +
                literal(storedTable(target.schema, target.name)) + ")"};
    }

    static std::string note(const std::string& name, const std::vector<Column>& columns) {
        return "comment on table " + storedTable("temp", name) + " is " + literal(tableNote(name, columns));
    }

    // The server computes it once, as a text; the clock is asked for each row.
    static std::string givenDefault(const ColumnDefinition& column) {
        // Three forms go to the server: null for no default, 'now' for the clock, and "=" followed
        // by the computed value. The sign keeps them apart: a text default of now arrives as
        // "=now". The cast binds tighter than ||, so the value becomes a text before it is joined.
        if (!column.defaultValue || isNothing(*column.defaultValue)) return "null";
        if (isClock(*column.defaultValue)) return "'now'";
        PostgresWriter writer;
        writer.out = "'='||(";
        writer.stored(*column.defaultValue, column.type);
        return writer.out + ")::text";
    }
    static std::string defaultOf(const ColumnDefinition& column) {
        if (!column.defaultValue || isNothing(*column.defaultValue)) return {};
        PostgresWriter writer;
        // Set before the value is written, because call() copies the clock's text into out at that
        // moment. Here the default stays an expression of the column.
        writer.clock = "suite.getdate()";
        writer.out = " default (";
        writer.stored(*column.defaultValue, column.type);
        return writer.out + ")";
    }
    static bool isClock(const Expression& e) { return e.kind == Expression::Call && e.text == "getdate"; }

    static std::string keyStep(const std::string& schema, const std::string& table,
                               const KeyDefinition& key) {
        // The columns go over as they were spelled and not through storedName.
        std::string columns;
        for (const std::string& column : key.columns)
            columns += (columns.empty() ? "" : ",") + literal(column);
        return "select suite." + std::string(schema == "temp" ? "add_own_key" : "add_key") + "(" +
               literal(schema) + "," + literal(table) + "," + literal(key.name) + ",array[" + columns + "])";
    }
};

}  // namespace

const Dialect& postgresDialect() {
    // Made at the first call and shared from then on; it has no fields, and the writers are local
    // to the methods.
    static const PostgresDialect dialect;
    return dialect;
}

}  // namespace tsql
