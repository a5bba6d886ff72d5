#pragma once

#include <QString>
#include <functional>
#include <memory>

#include "ado/Connection.h"
#include "ado/Rows.h"
#include "tsql/Translator.h"

namespace ado {

// A table has another shape than the plan thought. Nothing was done: translate anew.
struct Outdated {};

// What stands below Engine: it knows the tables, runs plans, keeps transactions, logins and who is present.
class Server {
  public:
    virtual ~Server() = default;

    virtual tsql::Catalogue& tables() = 0;
    // As it is now; null: there is none.
    virtual tsql::TablePtr table(const std::vector<std::string>& path) { return tables().find(path); }
    virtual const tsql::Dialect& dialect() const = 0;
    // What a plan keeps prepared for its next run.
    struct Kept {
        virtual ~Kept() = default;
    };
    // Once for each row of parameters: all or none. A query has an answer for each.
    using Answers = std::vector<std::shared_ptr<const Rows>>;
    virtual Answers run(const tsql::Plan& plan, std::unique_ptr<Kept>& kept, const Rows& parameters,
                        qint64 connection) = 0;
    // Rows of a query in portions, so that they needn't all be in memory.
    virtual void read(const tsql::Plan& plan, const Rows& parameters,
                      const std::function<void(const Rows&)>& portion) = 0;
    virtual void lookAgain(const tsql::Plan& plan) = 0;  // marks its tables that have changed as stale

    virtual int begin(bool onlyWorkTables) = 0;  // answers the level: 1 = transaction, above = savepoint
    virtual int beginCategory(const QString& /*category*/) { return begin(false); }
    // For more than memory should hold. Without a category: of the whole office.
    virtual int beginLarge(const QString& category) {
        return category.isEmpty() ? begin(false) : beginCategory(category);
    }
    // No transaction has begun, or none that others notice.
    virtual bool holdsNothing() const = 0;
    virtual void commit(int level) = 0;
    virtual void rollback(int level) = 0;
    // The transaction is gone: nothing may run until the caller rolls back.
    virtual bool isLost() const = 0;
    // The way to it is cut: whoever logs in anew gets another one.
    virtual bool isBroken() const { return false; }
    virtual bool isAlive() { return true; }  // the same, also when nobody has asked since
    virtual QString versionOf(const std::string& schema, const QStringList& tables) = 0;
    virtual qint64 rowsWritten() const = 0;  // by this process so far

    // Connections have numbers, by which everybody knows whether they are still there. The "##" tables of one
    // go with it.
    virtual qint64 enter() = 0;
    virtual void leave(qint64 connection) = 0;

    // --- of an installation ---

    // Where a file lies that belongs to it, such as the wage standards.
    virtual QString file(const QString& name) = 0;
    virtual bool sharesTables() const { return false; }
    virtual bool mayWrite(const QString& /*table*/) { return true; }
    virtual bool isAlone() = 0;
    virtual void createDatabase(const QString& name, Use use) = 0;
    virtual bool isArchive(const QString& database) = 0;
    virtual bool isPasswordOf(const QString& user, const QString& password) = 0;
    virtual bool hasLogin(const QString& user) = 0;
    virtual void storePassword(const QString& user, const QString& password) = 0;  // of a new login too
    virtual void removeLogin(const QString& user) = 0;
};

// What tests set, and how far the clock of the server is ahead of this machine's.
const std::optional<QDateTime>& fixedTime();
void setClockAhead(qint64 milliseconds);

}  // namespace ado
