#pragma once

#include <QString>
#include <QVariant>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "ado/Connection.h"
#include "ado/Presence.h"
#include "tsql/Translator.h"

struct sqlite3;
struct sqlite3_stmt;

namespace ado {

// The one SQLite handle of a process for an installation, or for a file of its own.
//
// Attached in every process in the same order, master first, then tempdb, then the databases by their number.
// Readers and committers take their locks in that order, so none waits for the other in a ring.
// Writers take the write locks of the working databases at the start of a transaction, tempdb's last.
class Engine : public tsql::Catalogue, public std::enable_shared_from_this<Engine> {
  public:
    static std::shared_ptr<Engine> ofInstallation(const QString& folder);
    static std::shared_ptr<Engine> ofFile(const QString& path, Connection::Access access);
    ~Engine() override;

    std::vector<Recordset> run(Connection& connection, const std::string& text,
                               const QVariantList& parameters);
    // One translation for many rows of parameters. False, and nothing done, when their types differ or the
    // text is more than one insert, update or delete.
    bool runForAll(Connection& connection, const std::string& text, const std::vector<QVariantList>& rows);

    int begin(bool onlyWorkTables = false);  // answers the level: 1 = transaction, above = savepoint
    void commit(int level);
    void rollback(int level);

    std::string schema(const std::string& database) override;
    tsql::TablePtr inSchema(const std::string& schema, const std::string& name) override;

    // Own statements in SQLite's words, for the master and the layer's own tables.
    Recordset direct(const std::string& sql, const QVariantList& parameters = {});
    void attachDatabases();
    // Connections of an installation have numbers, to which their "##" tables belong.
    qint64 enter();
    void leave(qint64 number);
    const QString& folder() const { return folder_; }
    std::string own;  // schema of the connection whose statement runs

  private:
    struct Unit;
    struct Batch;
    struct SchemaNames;
    struct Running;

    Engine() = default;
    void open(const QString& path, int flags);
    void attach(const std::string& schema, const QString& file);
    void openTempdb();

    template <typename Work>
    auto asOwn(const Connection& connection, Work work);
    std::shared_ptr<Batch> batch(const std::string& text, const std::vector<tsql::Code>& codes);
    void runUnits(Running& running, std::vector<Unit>& units);
    void runUnit(Running& running, Unit& unit);
    void translate(Running& running, Unit& unit);
    std::shared_ptr<const class Rows> runPlan(Running& running, Unit& unit);
    std::shared_ptr<const class Rows> runSteps(Running& running, Unit& unit, bool& schemaMoved);
    void call(Running& running, Unit& unit);
    void checkRight(const Running& running, const tsql::Plan& plan) const;
    void noteOwner(const Running& running, const tsql::Plan& plan);

    sqlite3_stmt* prepare(const std::string& sql);
    sqlite3_stmt* prepared(const std::string& sql);  // kept for ever: a few texts of our own
    void lock(const std::string& schema);
    void holdTempdb();
    void refresh(const std::string& schema);
    void lookAgain(const tsql::Plan& plan);  // marks its tables that have changed as stale
    int schemaVersion(const std::string& schema);
    void sweep();
    [[noreturn]] void fail(int code) const;
    [[noreturn]] void failDamaged(const QString& path) const;
    QString damagedFile() const;
    void requireFile(const QString& path) const;  // throws for a missing and for an empty one
    static int waitForOthers(void* engine, int tries);

    std::unique_ptr<Presence> presence_;  // of an installation
    sqlite3* database_ = nullptr;
    QString folder_, lastOpened_;
    std::vector<std::string> working_;            // schemas whose write locks a transaction takes
    std::map<std::string, std::string> schemas_;  // database in small letters -> schema
    std::unordered_map<std::string, sqlite3_stmt*> own_;
    std::unordered_map<std::string, std::unique_ptr<SchemaNames>> names_;
    std::list<std::pair<std::string, std::shared_ptr<Batch>>> recent_;
    std::unordered_map<std::string, decltype(recent_)::iterator> batches_;
    int level_ = 0;
    bool holdsTempdb_ = false;     // the transaction has its write lock
    bool onlyWorkTables_ = false;  // and may write nothing else
    bool lost_ = false;  // SQLite gave up the transaction: nothing may run until the caller rolls back
    qint64 waitingSince_ = 0;
};

}  // namespace ado
