#pragma once

#include <QString>
#include <QVariant>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "ado/Connection.h"
#include "ado/Server.h"

namespace ado {

// Runs the texts of all connections of a process to one installation, or to a file of its own: keeps their
// translations, decides an "if", calls procedures and asks who may write.
class Engine {
  public:
    static std::shared_ptr<Engine> ofInstallation(const QString& folder);
    // The same, or a database server; there each user has a session of his own.
    static std::shared_ptr<Engine> ofLogin(const Login& login);
    static std::shared_ptr<Engine> ofFile(const QString& path, Connection::Access access);
    static const std::shared_ptr<Engine>& of(const Connection& connection) { return connection.engine_; }

    std::vector<Recordset> run(Connection& connection, const std::string& text,
                               const QVariantList& parameters);
    // One translation for many rows of parameters; a query has a result for each. Nothing, and nothing done,
    // when their types differ or the text is more than one query, insert, update or delete.
    using Results = std::vector<Recordset>;
    std::optional<Results> runForAll(Connection& connection, const std::string& text,
                                     const std::vector<QVariantList>& rows);

    std::optional<QStringList> columns(Connection& connection, const std::string& table);

    // A query's rows in portions, and a write once for each row.
    void read(Connection& connection, const std::string& query, const QVariantList& parameters,
              const std::function<void(const Rows&)>& portion);
    void write(Connection& connection, const std::string& text, const Rows& rows);

    Server& server() { return *server_; }
    void rollback(int level) {
        ++rollbacks_;
        server_->rollback(level);
    }
    qint64 rollbacks() const { return rollbacks_; }

  private:
    struct Unit;
    struct Batch;
    struct Running;

    explicit Engine(std::unique_ptr<Server> server);
    std::optional<Results> runForAll(Connection& connection, const std::string& text,
                                     const std::vector<tsql::Code>& codes, const Rows& rows);
    template <typename Work>
    auto asOwn(const Connection& connection, Work work);
    std::shared_ptr<Batch> batch(const std::string& text, const std::vector<tsql::Code>& codes);
    void runUnits(Running& running, std::vector<Unit>& units);
    void runUnit(Running& running, Unit& unit);
    void translate(Running& running, Unit& unit);
    Server::Answers runPlan(Running& running, Unit& unit);
    void call(Running& running, Unit& unit);
    void checkRight(const Running& running, const tsql::Plan& plan) const;

    std::unique_ptr<Server> server_;
    qint64 rollbacks_ = 0;
    std::list<std::pair<std::string, std::shared_ptr<Batch>>> recent_;
    std::unordered_map<std::string, decltype(recent_)::iterator> batches_;
};

}  // namespace ado
