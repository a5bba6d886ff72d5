/*
 * Puts the Server interface on top of one Sqlite handle, either for the folder of an installation
 * or for a single file. Only an installation has presence_ and workTables_, so a null pointer
 * tells the two forms apart. Transactions are mostly passed straight to files_ and questions about
 * tables to tables_, while run() goes through the private runOnce() and runSteps().
 */
#pragma once

#include <QString>
#include <map>
#include <memory>

#include "ado/Schemas.h"
#include "ado/Server.h"
#include "ado/WorkTables.h"

namespace ado {

// A folder of files, or a file of its own: SQLite does the work of a server in this process.
class SqliteServer : public Server {
  public:
    explicit SqliteServer(const QString& folder);  // an installation
    SqliteServer(const QString& path, Connection::Access access);
    ~SqliteServer() override;

    tsql::Catalogue& tables() override { return *tables_; }
    const tsql::Dialect& dialect() const override { return tsql::sqliteDialect(); }
    Answers run(const tsql::Plan& plan, std::unique_ptr<Kept>& kept, const Rows& parameters,
                qint64 connection) override;
    void read(const tsql::Plan& plan, const Rows& parameters,
              const std::function<void(const Rows&)>& portion) override;
    void lookAgain(const tsql::Plan& plan) override { tables_->lookAgain(plan); }

    int begin(bool onlyWorkTables) override { return files_->begin(onlyWorkTables); }
    int beginLarge(const QString& /*category*/) override { return files_->beginLarge(); }
    bool holdsNothing() const override { return files_->level() == 0; }
    void commit(int level) override { files_->commit(level); }
    void rollback(int level) override;
    bool isLost() const override { return files_->isLost(); }

    QString versionOf(const std::string& schema, const QStringList& tables) override;
    // Counts from the opening of the handle, so only the difference between two calls tells what
    // was written between them.
    qint64 rowsWritten() const override { return sqlite3_total_changes(files_->handle()); }

    // A lone file has no work tables to own: the connection gets 0, and leave() does nothing.
    qint64 enter() override { return workTables_ ? workTables_->enter() : 0; }
    void leave(qint64 connection) override;

    QString file(const QString& name) override { return folder_ + "/" + name; }
    void createDatabase(const QString& name, Use use) override;
    bool isAlone() override { return !presence_ || presence_->isAlone(); }
    bool isArchive(const QString& database) override;
    bool isPasswordOf(const QString& user, const QString& password) override;
    bool hasLogin(const QString& user) override;
    void storePassword(const QString& user, const QString& password) override;
    void removeLogin(const QString& user) override;

    // What is written directly through this handle isn't counted in writes_, so versionOf()
    // doesn't notice it.
    Sqlite& files() { return *files_; }

  private:
    void openTables();
    void requireWritable(const tsql::Plan& plan) const;
    Answers runOnce(const tsql::Plan& plan, Prepared& kept, const Rows& parameters, qint64 connection,
                    bool& changed);
    Answers runSteps(const tsql::Plan& plan, Prepared& kept, const Rows& parameters, bool& changed);

    const QString folder_;
    // Keep the order of these four: they are destroyed from the last to the first, and the later
    // ones hold on to the earlier, as WorkTables does to files_ and presence_.
    std::unique_ptr<Presence> presence_;  // of an installation, like the next but one
    std::unique_ptr<Sqlite> files_;
    std::unique_ptr<WorkTables> workTables_;
    std::unique_ptr<Schemas> tables_;
    static inline int opened = 0;
    const int number_ = ++opened;           // counts begin anew with each handle
    std::map<std::string, qint64> writes_;  // statements of this process, by database
    qint64 rollbacks_ = 0;
};

void makeDatabaseFile(const QString& path);  // an empty database of a folder

}  // namespace ado
