/*
 * Keeps a catalogue of an installation's tables and views, so that statements can be translated
 * without asking the server about each table again. Entries hold what the server said, mostly the
 * note stored as the table's description; the table object is built from it at the first use, and
 * for a view that means translating its text, which calls back into this catalogue. Tables handed
 * out stay with their holders, so a change marks them stale and removes them here. Changes are
 * also listed by key, for a rollback to drop them again until keepChanged() clears the list.
 */
#include "ado/PostgresTables.h"

#include <algorithm>

#include "tsql/PostgresNames.h"

namespace ado {

namespace {

// Ends in "and", so each user adds a condition. entryAt() reads the columns by position, so both
// must change together. relnatts still counts dropped columns, and reltuples is an estimate.
constexpr auto entryColumns =
    "select n.nspname,c.relname,c.oid,c.relnatts,c.relkind='v',d.description,c.reltuples::bigint from pg_class c "
    "join pg_namespace n on n.oid=c.relnamespace left join pg_description d on d.objoid=c.oid and "
    "d.classoid='pg_class'::regclass and d.objsubid=0 where c.relkind in ('r','v') and ";

std::string keyOf(const std::string& schema, std::string_view name) {
    return schema + "." + tsql::storedName(name);
}

// Puts a view before the tables it shows. The search by address keeps a table that several views
// share from appearing twice. The cast requires that the plan's tables come from this catalogue.
void collect(const tsql::TablePtr& table, std::vector<const PostgresTable*>& out) {
    const auto* own = static_cast<const PostgresTable*>(table.get());
    if (std::ranges::find(out, own) != out.end()) return;
    out.push_back(own);
    for (const tsql::TablePtr& below : own->basis) collect(below, out);
}

// Lines "name<tab>type" behind the first, with a "~" behind those without capital letters; a view's text
// follows after an empty line.
std::vector<tsql::Column> columnsOf(std::string_view note) {
    // From "Orders", "id<tab>T<tab>~" and "Name<tab>T" on three lines come two columns: "id",
    // folded, and "Name", not folded. The first line is the table's own name and is skipped. A
    // type that typeFromText() doesn't know becomes text of 8000.
    std::vector<tsql::Column> out;
    note = note.substr(0, note.find("\n\n"));
    for (size_t end = note.find('\n'); end != note.npos;) {
        const size_t next = note.find('\n', end + 1);
        std::string_view line = note.substr(end + 1, next == note.npos ? next : next - end - 1);
        const bool folded = line.ends_with("\t~");
        if (folded) line.remove_suffix(2);
        const size_t tab = line.find('\t');
        if (tab != line.npos)
            out.push_back({std::string(line.substr(0, tab)),
                           tsql::typeFromText(line.substr(tab + 1)).value_or(tsql::Type::text(8000)),
                           folded});
        end = next;
    }
    return out;
}

}  // namespace

std::vector<const PostgresTable*> tablesOf(const tsql::Plan& plan) {
    std::vector<const PostgresTable*> out;
    for (const tsql::TablePtr& table : plan.tables) collect(table, out);
    return out;
}

PostgresTables::PostgresTables(Ask ask) : ask_(std::move(ask)) {
    // A prepared statement lives as long as its session, so ask_ has to stay with the session that
    // ran this; find() executes it.
    ask_(std::string("prepare entry(text,text) as ") + entryColumns + "c.oid=suite.relation($1,$2)");
    readDatabases();
    readTables();
}

void PostgresTables::readDatabases() {
    const auto rows = ask_("select schema,working from suite.databases");
    schemas_.clear();
    for (int i = 0; i < PQntuples(rows.get()); ++i)
        schemas_[textOf(rows.get(), i, 0)] = textOf(rows.get(), i, 1) == "t";
}

// In one go: a program asks for some hundred of them right away.
void PostgresTables::readTables() {
    // Tables in tempdb are left out here and looked up one by one in find().
    const auto rows = ask_(std::string(entryColumns) +
                           "n.nspname in (select schema from suite.databases where schema<>'tempdb')");
    for (int i = 0; i < PQntuples(rows.get()); ++i) {
        Entry entry = entryAt(rows.get(), i);
        entries_[entry.schema + "." + textOf(rows.get(), i, 1)] = std::move(entry);
    }
}

// A server can report -1 rows for a table that was never analysed, which counts as 0 here.
// Temporary tables lie in schemas such as "pg_temp_3"; all of these become "temp".
PostgresTables::Entry PostgresTables::entryAt(const PGresult* rows, int row) {
    const std::string schema = textOf(rows, row, 0);
    return {Oid(std::strtoul(PQgetvalue(rows, row, 2), nullptr, 10)),
            std::atoi(PQgetvalue(rows, row, 3)),
            std::max(0L, std::atol(PQgetvalue(rows, row, 6))),
            textOf(rows, row, 4) == "t",
            schema.starts_with("pg_temp") ? "temp" : schema,
            textOf(rows, row, 5),
            nullptr};
}

std::string PostgresTables::schema(const std::string& database) {
    if (database.empty() || tsql::same(database, "dbo")) return own;
    const std::string name = tsql::lower(database);
    // Another session may have added the database since the last reading, so an unknown name is
    // looked up afresh once before it is refused.
    if (!schemas_.contains(name)) readDatabases();
    if (!schemas_.contains(name)) throw tsql::Error{tsql::Refused, "找不到数据库“" + database + "”"};
    return name;
}

bool PostgresTables::isArchive(const std::string& schema) {
    const auto found = schemas_.find(schema);
    return found != schemas_.end() && !found->second && schema != "master";
}

// The pointer survives insertions into the map, but not the removal of its entry. A table that
// isn't found leaves no entry, so the next call asks the server again.
PostgresTables::Entry* PostgresTables::find(const std::string& schema, const std::string& name) {
    const std::string key = keyOf(schema, name);
    if (const auto known = entries_.find(key); known != entries_.end()) return &known->second;
    const auto rows = ask_("execute entry(" + tsql::literal(schema) + "," + tsql::literal(name) + ")");
    if (PQntuples(rows.get()) == 0) return nullptr;
    return &(entries_[key] = entryAt(rows.get(), 0));
}

tsql::TablePtr PostgresTables::inSchema(const std::string& schema, const std::string& name) {
    Entry* entry = find(schema, name);
    if (!entry) return nullptr;
    if (!entry->table) {
        // A view's tables may change the map.
        const std::shared_ptr<PostgresTable> table = made(Entry(*entry));
        entries_[keyOf(schema, name)].table = table;
        return table;
    }
    return entry->table;
}

std::shared_ptr<PostgresTable> PostgresTables::made(const Entry& entry) {
    auto table = std::make_shared<PostgresTable>();
    table->schema = entry.schema;
    table->name = entry.note.substr(0, entry.note.find('\n'));
    table->id = entry.id;
    table->width = entry.width;
    table->rows = entry.rows;
    table->view = entry.view;
    if (!entry.view) {
        table->columns = columnsOf(entry.note);
        return table;
    }
    table->text = entry.note.substr(std::min(entry.note.size(), entry.note.find("\n\n") + 2));
    table->alone = entry.schema;
    // Names without a database in a view's text mean the view's own schema, so schema() has to
    // answer with that one during the translation. Views on views come through here again, each
    // with its own schema.
    const std::string before = std::exchange(own, entry.schema);
    try {
        const std::vector<tsql::StatementPtr> made = tsql::parse(table->text);
        const tsql::Plan plan =
            tsql::translate(table->text, *made.front(), *this, {}, tsql::postgresDialect());
        // A view must be one single query. This error, like any tsql::Error from the translation,
        // ends up in the table's fault and doesn't reach the caller.
        if (made.size() > 1 || !plan.answers) throw tsql::Error{tsql::Refused, "不是查询"};
        table->written = plan.steps.front();
        table->columns = plan.columns;
        table->basis = plan.tables;
    } catch (const tsql::Error& error) {
        table->fault = error.text;  // it can still be dropped
    }
    own = before;
    return table;
}

// Also where another database finds it.
void PostgresTables::drop(const std::string& key) {
    // One table can be known under several keys, so all entries with its id go. The id is copied
    // first, since erasing destroys the entry it came from.
    const auto found = entries_.find(key);
    if (found == entries_.end()) return;
    const Oid id = found->second.id;
    std::erase_if(entries_, [&](const auto& each) {
        if (each.second.id == id && each.second.table) each.second.table->stale = true;
        return each.second.id == id;
    });
}

void PostgresTables::forget(const std::string& schema, const std::string& name) {
    const std::string key = keyOf(schema, name);
    // Noted even if there is no entry now: one may be read before a rollback, and forgetChanged()
    // must find it then.
    changed_.push_back(key);
    drop(key);
    forgetViews();
}

// Any of them may show what has changed.
void PostgresTables::forgetViews() {
    // The entries keep their id and note; the next use translates the view's text again.
    for (auto& [other, entry] : entries_)
        if (entry.table && entry.view) {
            entry.table->stale = true;
            entry.table = nullptr;
        }
}

// Expects one row with the id and the note. Each column has a line behind the name, so the line
// breaks give the width: three lines have two breaks and mean two columns.
void PostgresTables::know(const std::string& schema, const std::string& name, const PGresult* made) {
    Entry entry;
    entry.id = Oid(std::strtoul(PQgetvalue(made, 0, 0), nullptr, 10));
    entry.note = textOf(made, 0, 1);
    entry.width = int(std::ranges::count(entry.note, '\n'));
    entry.schema = schema;
    entries_[keyOf(schema, name)] = std::move(entry);
}

void PostgresTables::forgetChanged() {
    for (const std::string& key : changed_) drop(key);
    if (!changed_.empty()) forgetViews();
}

// A table that was dropped and made again has another id, and an added column raises relnatts, so
// either difference makes it forgotten. The early return avoids "in ()", which is a syntax error.
void PostgresTables::lookAgain(const tsql::Plan& plan) {
    const std::vector<const PostgresTable*> all = tablesOf(plan);
    if (all.empty()) return;
    std::string ids;
    for (const PostgresTable* table : all) ids += (ids.empty() ? "" : ",") + std::to_string(table->id);
    const auto rows = ask_("select oid,relnatts from pg_class where oid in (" + ids + ")");
    for (const PostgresTable* table : all) {
        bool same = false;
        for (int i = 0; i < PQntuples(rows.get()); ++i)
            same |= textOf(rows.get(), i, 0) == std::to_string(table->id) &&
                    std::atoi(PQgetvalue(rows.get(), i, 1)) == table->width;
        if (!same) forget(table->schema, table->name);
    }
}

}  // namespace ado
