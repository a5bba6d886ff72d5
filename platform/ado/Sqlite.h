#pragma once

#include <sqlite3.h>

#include <QString>
#include <QVariant>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "ado/Recordset.h"
#include "ado/Scan.h"

namespace ado {

struct Finalize {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Prepared = std::unique_ptr<sqlite3_stmt, Finalize>;

// Adds the row at which a statement stands.
void readRow(sqlite3_stmt* statement, Rows& rows);

// One SQLite handle: the files of an installation, or a file of its own. Statements are SQLite's own words,
// and what fails is thrown as ado::Error.
//
// Attached in every process in the same order, master first, then tempdb, then the databases by their number.
// Readers and committers take their locks in that order, so none waits for the other in a ring.
// Writers take the write locks of the working databases at the start of a transaction, tempdb's last.
class Sqlite {
  public:
    Sqlite(const QString& path, int flags, bool isInstallation);
    ~Sqlite();
    Sqlite(const Sqlite&) = delete;
    Sqlite& operator=(const Sqlite&) = delete;

    void attachTempdb();
    void attachDatabases();  // those that master lists and that aren't attached yet
    // Under which name SQLite knows the file of a database (in small letters); empty: there is none.
    std::string schema(const std::string& database);
    bool isArchive(const std::string& schema) const;

    Recordset direct(const std::string& sql, const QVariantList& parameters = {});
    Prepared prepare(const std::string& sql) const;
    sqlite3_stmt* prepared(const std::string& sql);  // kept for ever: a few texts of our own
    // Runs to the end with one row of parameters.
    using EachRow = std::function<void()>;
    void run(sqlite3_stmt* statement, const Rows& parameters, int row, const EachRow& each = {});
    // The next run of this statement tells how far it is.
    void follow(sqlite3_stmt* statement) { scan_.emplace(*this, statement); }
    sqlite3* handle() const { return database_; }
    [[noreturn]] void fail(int code) const;

    int begin(bool onlyWorkTables = false);  // answers the level: 1 = transaction, above = savepoint
    int beginLarge();  // for more than memory should hold: the others wait until its end
    void commit(int level);
    void rollback(int level);
    // A lone statement's, for one work table: it waits for nobody who writes the databases.
    void beginAlone(const std::string& schema);
    void endAlone(bool isDone);

    int level() const { return level_; }
    bool writesOnlyWorkTables() const { return level_ > 0 && onlyWorkTables_; }
    // SQLite gave up the transaction: nothing may run until the caller rolls back.
    bool isLost() const { return lost_; }
    void noteLoss();
    void lock(const std::string& schema);
    void holdTempdb();

  private:
    void attach(const std::string& schema, const QString& file);
    [[noreturn]] void failDamaged(const QString& path) const;
    QString damagedFile() const;
    void requireFile(const QString& path) const;  // throws for a missing and for an empty one
    static int waitForOthers(void* self, int tries);
    void endLarge();
    void makeRoom();
    void endRoom();
    void limitPages(const std::string& schema, qint64 bytes);
    qint64 freePages(const std::string& schema);

    sqlite3* database_ = nullptr;
    std::optional<Scan> scan_;  // of the running statement, if somebody waits for it
    const QString folder_;      // of an installation
    QString lastOpened_;
    std::vector<std::string> working_;            // schemas whose write locks a transaction takes
    std::vector<std::string> archives_;           // those that nobody writes
    std::map<std::string, std::string> schemas_;  // database in small letters -> schema
    std::unordered_map<std::string, Prepared> own_;
    int level_ = 0;
    bool holdsTempdb_ = false;     // the transaction has its write lock
    bool onlyWorkTables_ = false;  // and may write nothing else
    bool lost_ = false;
    bool isLarge_ = false;
    std::map<std::string, qint64> free_;  // pages of each schema when it was locked
    int counted_ = 0;                     // rows written when makeRoom() looked last
    bool hasMoreRoom_ = false;            // it raised a limit
    qint64 changed_ = 0;                  // bytes that a commit would write, if they are many
    qint64 waitingSince_ = 0;
};

}  // namespace ado
