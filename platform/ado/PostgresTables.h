#pragma once

#include <string>
#include <unordered_map>

#include "ado/Postgres.h"
#include "tsql/Translator.h"

namespace ado {

struct PostgresTable : tsql::Table {
    Oid id = 0;
    int width = 0;                      // columns that it ever had
    long rows = 0;                      // about so many, when it was read
    std::vector<tsql::TablePtr> basis;  // view: the tables that it shows
};

// The tables of an installation on a server. They are kept as they were read; whether they still are so, the
// server checks with each statement.
class PostgresTables : public tsql::Catalogue {
  public:
    using Ask = std::function<Postgres::Result(const std::string& query)>;
    explicit PostgresTables(Ask ask);

    std::string schema(const std::string& database) override;
    tsql::TablePtr inSchema(const std::string& schema, const std::string& name) override;
    void lookAgain(const tsql::Plan& plan);
    // What this program made, changed or dropped, and every view of it.
    void forget(const std::string& schema, const std::string& name);
    // What the server answers when it makes a table.
    void know(const std::string& schema, const std::string& name, const PGresult* made);
    void forgetChanged();  // after a rollback
    void keepChanged() { changed_.clear(); }
    bool isArchive(const std::string& schema);

  private:
    struct Entry {
        Oid id = 0;
        int width = 0;
        long rows = 0;
        bool view = false;
        std::string schema;  // where it is: the calculation database finds some in the standard one
        std::string note;
        std::shared_ptr<const PostgresTable> table;  // read at the first use
    };
    void readDatabases();
    void readTables();
    Entry* find(const std::string& schema, const std::string& name);
    void drop(const std::string& key);
    void forgetViews();
    static Entry entryAt(const PGresult* rows, int row);
    std::shared_ptr<PostgresTable> made(const Entry& entry);

    Ask ask_;
    std::unordered_map<std::string, bool> schemas_;   // does anybody write there?
    std::unordered_map<std::string, Entry> entries_;  // "schema.name"
    std::vector<std::string> changed_;
};

// A plan's tables with those behind its views.
std::vector<const PostgresTable*> tablesOf(const tsql::Plan& plan);

}  // namespace ado
