#pragma once

#include <map>
#include <set>

#include "ado/Patience.h"
#include "ado/PostgresTables.h"
#include "ado/Server.h"

namespace ado {

// An installation on a PostgreSQL server, in one session of one user. The server itself checks passwords and
// rights.
class PostgresServer : public Server {
  public:
    PostgresServer(const QString& address, const QString& user, const QString& password);
    ~PostgresServer() override;

    tsql::Catalogue& tables() override { return tables_; }
    tsql::TablePtr table(const std::vector<std::string>& path) override;
    const tsql::Dialect& dialect() const override { return tsql::postgresDialect(); }
    Answers run(const tsql::Plan& plan, std::unique_ptr<Kept>& kept, const Rows& parameters,
                qint64 connection) override;
    void read(const tsql::Plan& plan, const Rows& parameters,
              const std::function<void(const Rows&)>& portion) override;
    void lookAgain(const tsql::Plan& plan) override { tables_.lookAgain(plan); }

    int begin(bool onlyWorkTables) override;
    int beginCategory(const QString& category) override;
    bool holdsNothing() const override { return level_ == 0 || unsent_; }
    void commit(int level) override;
    void rollback(int level) override;
    bool isLost() const override { return lost_; }
    bool isBroken() const override { return session_.isBroken(); }
    bool isAlive() override { return session_.isAlive(); }
    QString versionOf(const std::string& schema, const QStringList& tables) override;
    qint64 rowsWritten() const override { return written_; }

    qint64 enter() override;
    void leave(qint64 connection) override;

    QString file(const QString& name) override;
    bool sharesTables() const override { return true; }
    bool mayWrite(const QString& table) override;
    bool isAlone() override;
    void createDatabase(const QString& name, Use use) override;
    bool isArchive(const QString& database) override;
    bool isPasswordOf(const QString& user, const QString& password) override;
    bool hasLogin(const QString& user) override;
    void storePassword(const QString& user, const QString& password) override;
    void removeLogin(const QString& user) override;

  private:
    struct Prepared;
    struct Filling {
        long rows = 0, counted = 0;  // there, and when the planner last looked
    };
    void requireWritable(const tsql::Plan& plan);
    std::vector<Postgres::Command> commandsBefore(const tsql::Plan& plan, qint64 connection) const;
    void prepare(const tsql::Plan& plan, const Rows& parameters, int rows, Prepared& prepared,
                 std::vector<Postgres::Command>& commands);
    void takeCapitals(const tsql::Plan& plan);
    bool isHeld(const tsql::Plan& plan) const;
    void throwIfOutdated(const tsql::Plan& plan);
    void noteTables(const tsql::Plan& plan, const std::vector<Postgres::Result>& results);
    std::vector<Postgres::Result> send(std::vector<Postgres::Command> commands, size_t own);
    void beginAgain(const std::vector<std::string>& commands);
    void later(const std::string& command) { waiting_.push_back(command); }
    void tellTime();
    void tellPatience();
    void noteFilling(const tsql::Plan& plan, long rows);
    void countFilled(const std::string& growing = {});  // but not the one that grows now
    void undo();
    std::string sweeping() const;
    void unlessBroken(const std::function<void()>& step);

    const QString address_, user_;
    QString password_;
    Postgres session_;
    std::vector<std::string> waiting_;  // go out with the next command
    std::map<std::string, Filling> fillings_;
    std::set<std::string> uncounted_;  // commands that look at filled tables, before somebody reads them
    std::map<Oid, bool> seen_;         // tables that the transaction looked at: did it use them?
    std::shared_ptr<std::vector<std::string>> unused_ = std::make_shared<std::vector<std::string>>();
    std::set<qint64> connections_;  // those that entered
    std::string time_;
    int patience_ = Patience::usual;  // that the server knows
    int level_ = 0, prepared_ = 0;
    qint64 written_ = 0;
    bool onlyWorkTables_ = false, lost_ = false;
    QString category_;     // whose tables alone the transaction writes
    bool unsent_ = false;  // the transaction hasn't begun at the server
    PostgresTables tables_;
};

}  // namespace ado
