#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "ado/Sqlite.h"
#include "tsql/Translator.h"

namespace ado {

class WorkTables;

// The tables of all databases, as they are now: other programs make and change them too.
class Schemas : public tsql::Catalogue {
  public:
    Schemas(Sqlite& files, WorkTables* workTables) : files_(files), workTables_(workTables) {}

    std::string schema(const std::string& database) override;
    tsql::TablePtr inSchema(const std::string& schema, const std::string& name) override;
    void lookAgain(const tsql::Plan& plan);  // marks its tables that have changed as stale
    void forgetVersions();                   // after a rollback

  private:
    struct Entry {
        std::string name, definition;
        bool view = false;
        tsql::TablePtr table;  // read at the first use
    };
    struct Schema {
        int version = -1;
        std::unordered_map<std::string, Entry> entries;
    };
    void refresh(const std::string& schema);
    int version(const std::string& schema);
    tsql::TablePtr read(const std::string& schema, const Entry& entry);

    Sqlite& files_;
    WorkTables* workTables_;  // of an installation
    std::unordered_map<std::string, Schema> schemas_;
};

}  // namespace ado
