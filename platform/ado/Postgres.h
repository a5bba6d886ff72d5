#pragma once

#include <libpq-fe.h>

#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ado/Error.h"
#include "ado/Rows.h"

namespace ado {

// The last part of "postgresql://HOST/NAME".
QString installationName(const QString& address);

// One session with a PostgreSQL server. Commands go out together and cost one trip; statements are
// PostgreSQL's own words, and what fails is thrown as ado::Error.
class Postgres {
  public:
    // Who opens it without a user is whom the server's own rules let in, for making installations.
    Postgres(const QString& address, const QString& user, const QString& password,
             const QString& database = {});
    ~Postgres();
    Postgres(const Postgres&) = delete;
    Postgres& operator=(const Postgres&) = delete;

    struct Clear {
        void operator()(PGresult* result) const { PQclear(result); }
    };
    using Result = std::unique_ptr<PGresult, Clear>;
    struct Command {
        std::string text;
        const std::vector<tsql::Code>* types = nullptr;  // of the parameters
        const Rows* rows = nullptr;
        int row = 0;
        enum Way {
            Once,
            Prepare,
            Prepared,
            Lists
        } way = Once;           // Lists: a parameter has the values of all rows
        std::string name = {};  // of a prepared one
    };
    // All or, outside a transaction, none. When one fails the others behind it don't run; "done" tells how
    // many did.
    std::vector<Result> run(const std::vector<Command>& commands, size_t* done = nullptr);
    Result run(const std::string& command);
    // Several statements in one text, or a copy: outside the usual way.
    Result direct(const std::string& text);
    void copyIn(const std::string& command, const std::function<bool(std::string& portion)>& next);

    // What the server keeps in place of a password, which itself never leaves this machine.
    std::string encrypted(const QString& password, const QString& role);

    bool isBroken() const { return broken_; }
    bool isAlive();      // looks whether the server has ended it, between two commands
    void requireOpen();  // throws when the way to the server was cut
    // How the commands begin that wait for other programs.
    static constexpr std::string_view lock = "select pg_advisory_xact_lock";
    // The table had another shape than the plan thought.
    static constexpr const char* outdated = "TS001";
    static constexpr const char* firstCapital = "23514";  // the only condition that tables have
    const std::string& state() const { return state_; }   // SQLSTATE of the last failure

  private:
    void send(const Command& command);
    void sendLists(const Command& command);
    // For the next result; answers whether the user stopped the work meanwhile.
    bool wait(bool isForOthers);
    [[noreturn]] void fail(const PGresult* result);
    [[noreturn]] void failBroken();

    PGconn* session_ = nullptr;
    bool broken_ = false;
    std::string state_;
};

// Reads one row of a result.
void readRow(const PGresult* result, int row, Rows& rows);
std::string textOf(const PGresult* result, int row, int column);
QByteArray bytesOf(const PGresult* result, int row, int column);

}  // namespace ado
