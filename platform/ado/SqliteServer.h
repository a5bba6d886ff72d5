#pragma once

#include <QString>
#include <functional>
#include <memory>

#include "ado/Connection.h"
#include "ado/Schemas.h"
#include "ado/WorkTables.h"

namespace ado {

// What a database server does for the texts that Engine runs, done here by SQLite in this process: it knows
// the tables, runs plans, keeps transactions and who is present.
class SqliteServer {
  public:
    explicit SqliteServer(const QString& folder);  // an installation
    SqliteServer(const QString& path, Connection::Access access);
    ~SqliteServer();

    Schemas& tables() { return *tables_; }
    // Once for each row of parameters: all or none. What the plan keeps prepared stays in "kept"; "changed"
    // tells that a table had another shape than the plan thought.
    std::shared_ptr<const Rows> run(const tsql::Plan& plan, Prepared& kept, const Rows& parameters,
                                    qint64 connection, bool& changed);
    // Rows of a query in portions, so that they needn't all be in memory.
    void read(const tsql::Plan& plan, const Rows& parameters,
              const std::function<void(const Rows&)>& portion);

    int begin(bool onlyWorkTables) { return files_->begin(onlyWorkTables); }
    int beginLarge() { return files_->beginLarge(); }
    void commit(int level) { files_->commit(level); }
    void rollback(int level);
    bool isLost() const { return files_->isLost(); }

    qint64 enter() { return workTables_ ? workTables_->enter() : 0; }
    void leave(qint64 connection);
    Sqlite& files() { return *files_; }

  private:
    void openTables();
    void requireWritable(const tsql::Plan& plan) const;
    std::shared_ptr<const Rows> runSteps(const tsql::Plan& plan, Prepared& kept, const Rows& parameters,
                                         bool& changed);

    std::unique_ptr<Presence> presence_;  // of an installation, like the next but one
    std::unique_ptr<Sqlite> files_;
    std::unique_ptr<WorkTables> workTables_;
    std::unique_ptr<Schemas> tables_;
};

}  // namespace ado
