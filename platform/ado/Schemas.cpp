/*
 * Tells which tables and views a schema has and what columns they show, from a map that each
 * lookup first checks against SQLite's schema version. Columns are read at the first use of an
 * entry. After a change, tables with the same definition keep their object and the other objects
 * are marked stale, which shows in plans that still point to them. The columns of a view are found
 * through this same catalogue, so reading one can lead back into inSchema().
 */
#include "ado/Schemas.h"

#include "ado/WorkTables.h"

namespace ado {

std::string Schemas::schema(const std::string& database) {
    // While read() works on a view, own is the schema of that view.
    if (database.empty() || tsql::same(database, "dbo")) return own;
    const std::string found = files_.schema(tsql::lower(database));
    if (found.empty()) throw tsql::Error{tsql::Refused, "找不到数据库“" + database + "”"};
    return found;
}

int Schemas::version(const std::string& schema) {
    sqlite3_stmt* statement = files_.prepared("pragma " + tsql::quoted(schema) + ".schema_version");
    const int code = sqlite3_step(statement);
    const int version = code == SQLITE_ROW ? sqlite3_column_int(statement, 0) : 0;
    // The statement is kept for the next call, and without the reset it would stay open after a
    // row and go on holding its read lock.
    sqlite3_reset(statement);
    if (code != SQLITE_ROW) files_.fail(code);
    return version;
}

void Schemas::refresh(const std::string& schema) {
    // Before the version is read, so that within a transaction nobody can change tempdb after this
    // look.
    if (schema == "tempdb") files_.holdTempdb();
    Schema& known = schemas_[schema];
    const int version = this->version(schema);
    if (known.version == version) return;
    auto before = std::exchange(known.entries, {});
    known.version = version;
    // The escaped underscore stands for itself: sqlite_sequence is left out, a table named sqlited
    // is not.
    for (const Row row : files_.direct(
             "select name,type,sql from " + tsql::quoted(schema) +
             ".sqlite_master where type in ('table','view') and name not like 'sqlite~_%' escape '~'")) {
        Entry entry{row.text(0).toStdString(), row.text(2).toStdString(), row.text(1) == "view", nullptr};
        const std::string key = tsql::lower(entry.name);
        const auto old = before.find(key);
        // A view shows the columns of other tables, so it is read anew with every change.
        if (old != before.end() && !entry.view && old->second.definition == entry.definition)
            entry.table = std::exchange(old->second.table, nullptr);
        known.entries.emplace(key, std::move(entry));
    }
    // Tables that were taken over have left a null here. What remains was dropped, has another
    // definition or is a view.
    for (const auto& [key, entry] : before)
        if (entry.table) entry.table->stale = true;
}

tsql::TablePtr Schemas::inSchema(const std::string& schema, const std::string& name) {
    if (schema == "tempdb") {
        if (!workTables_) return nullptr;
        workTables_->sweep();
    }
    refresh(schema);
    const std::string key = tsql::lower(name);
    const auto found = schemas_[schema].entries.find(key);
    // Names that begin with "~", such as "~lock", are in the map but count as not found.
    if (found == schemas_[schema].entries.end() || name.starts_with("~")) return nullptr;
    if (found->second.table) return found->second.table;
    const tsql::TablePtr table = read(schema, found->second);
    // Reading a view's tables may have changed the map.
    return schemas_[schema].entries[key].table = table;
}

tsql::TablePtr Schemas::read(const std::string& schema, const Entry& entry) {
    auto table = std::make_shared<tsql::Table>();
    table->schema = schema;
    table->name = entry.name;
    table->view = entry.view;
    if (table->view) table->text = tsql::viewText(entry.definition);
    // A plain table, or a view whose definition gave no text: SQLite itself lists the columns, and
    // a declared type that isn't understood becomes text.
    if (table->text.empty()) {
        for (const Row row :
             files_.direct("select name,type from pragma_table_info(?,?)",
                           {QString::fromStdString(table->name), QString::fromStdString(schema)}))
            table->columns.push_back(
                {row.text(0).toStdString(),
                 tsql::typeFromText(row.text(1).toStdString()).value_or(tsql::Type::text(8000))});
        return table;
    }
    table->alone = schema;
    // Names without a database inside the view mean the schema of the view, so own points there
    // until its columns are known.
    const std::string before = std::exchange(own, schema);
    try {
        table->columns = tsql::viewColumns(table->text, *this);
    } catch (const tsql::Error& error) {
        table->fault = error.text;  // it can still be dropped
    }
    own = before;
    return table;
}

void Schemas::lookAgain(const tsql::Plan& plan) {
    const std::string* last = nullptr;
    for (const tsql::TablePtr& table : plan.tables) {
        // One look is enough for neighbours in the same schema: main, main, tempdb makes two.
        if (!last || *last != table->schema) refresh(table->schema);
        last = &table->schema;
    }
}

// Version numbers go back too and will come again for other tables.
void Schemas::forgetVersions() {
    // SQLite's version won't match -1, so the next refresh() reads the list again. The entries
    // stay, so that it can still take over tables with the same definition.
    for (auto& [name, schema] : schemas_) schema.version = -1;
}

}  // namespace ado
