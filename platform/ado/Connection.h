#pragma once

#include <QDateTime>
#include <QString>
#include <QVariant>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "ado/Error.h"
#include "ado/Recordset.h"

namespace ado {

class Engine;

// An archive is a database that no running business writes to.
enum class Use { Working, Archive };

// With what a connection opens. The server is the folder of an installation, or "postgresql://HOST/NAME": one
// of those on a database server.
struct Login {
    QString server;
    QString database;
    QString user;
    QString password;
};
bool isServerAddress(const QString& server);

// Talks T-SQL to the databases of an installation, or to one file. All connections of a process to one
// installation share one handle: a transaction holds the statements of all. Threads take turns (Turn.h).
class Connection {
  public:
    Connection();
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    void Open(const Login& login);             // checks user and password
    void OpenBeside(const Connection& other);  // with its login, which is proven already
    enum Access { ReadOnly, ReadWrite, Create };
    // A file of its own: standards, packages. Nothing that the file brings along is run.
    void OpenFile(const QString& path, Access access = ReadOnly);
    void Close();       // rolls back what this connection began, drops its "##" tables
    int State() const;  // 0 closed, 1 open
    // The way to the server broke: what wasn't committed is gone, and only a new login helps.
    bool isLost() const;
    const Login& login() const { return login_; }
    // Where a file lies that belongs to the installation, such as the wage standards.
    QString file(const QString& name) const;
    // Names of shared tables lead to the standard database, so nobody copies them.
    bool sharesTables() const;
    // Does a database server let this user change rows of the table? In a folder everybody may.
    bool mayWrite(const QString& table) const;
    // No other program, of whomever, works with the installation.
    bool isAlone() const;
    // Another text as soon as somebody, on whatever machine, has written into one of these tables of the own
    // database. A folder doesn't tell its tables apart.
    QString versionOf(const QStringList& tables) const;
    qint64 rowsWritten() const;  // into all databases, by this process so far
    qint64 rollbacks() const;    // on all connections that share the transaction
    // A "##" table that nobody needs any more and that waits for the next one who does, with its rows.
    struct Spare {
        QString table;
        qint64 rows = 0;   // written since it was made
        qint64 since = 0;  // a rollback after this one may have taken the table along
    };
    std::optional<Spare> takeSpare();
    void giveSpare(const Spare& spare);
    QString DefaultDatabase() const;
    void setDefaultDatabase(const QString& name);

    // Runs a text of one or more statements; answers the last result, closed when there is none.
    Recordset Execute(const QString& sql, const QVariantList& parameters = {});
    std::vector<Recordset> ExecuteAll(const QString& sql, const QVariantList& parameters = {});
    // The columns of a table or view, whose name may carry its database; nothing when there is none.
    std::optional<QStringList> Columns(const QString& table);
    // Asks a query once for each row of parameters, in one go; answers the rows of each.
    std::vector<Recordset> ExecuteEach(const QString& sql, const std::vector<QVariantList>& rows);
    // Runs an insert, update or delete once for each row of parameters, in one go: all of them or none.
    void WriteRows(const QString& sql, const std::vector<QVariantList>& rows);
    // The same for each row that a query of another connection answers: the way of rows between a file of its
    // own and an installation. Only a part of them is in memory at a time. They are checked like typed
    // values, and nothing else that a file from elsewhere holds comes along. All of them come or none, but
    // into a
    // "##" table portion by portion, so that nobody waits for it.
    // "Copied" is told how many came with each portion, and may throw.
    void CopyRows(const QString& sql, Connection& source, const QString& query,
                  const QVariantList& parameters = {}, const std::function<void(int rows)>& copied = {});
    // The rows of a query in portions, for those who keep less of each than the database answers.
    void ReadRows(const QString& sql, const QVariantList& parameters,
                  const std::function<void(const Recordset& some)>& take);
    // First value of the first row; invalid when there is none.
    QVariant value(const QString& sql, const QVariantList& parameters = {});
    // A stored procedure by its name, with or without the database in front.
    Recordset Call(const QString& procedure, const QVariantList& arguments = {});

    // Inside an open transaction these make a savepoint. Prefer Transaction.
    // Large: more than should lie in memory until the commit. On a folder other programs neither read nor
    // write meanwhile.
    enum Writes { Everything, WorkTables, Large };
    void BeginTrans(Writes writes = Everything);
    // Writes only what belongs to the persons of one category, and work tables: on a database server those
    // who write other categories needn't wait.
    void BeginTrans(const QString& category, Writes writes = Everything);
    void CommitTrans();
    void RollbackTrans();

    // Asked before each write to a table; False refuses it with PermissionDenied. Empty: no check.
    enum Write { Insert, Update, Delete };
    void setWriteGuard(std::function<bool(const QString& table, Write kind)> guard) {
        guard_ = std::move(guard);
    }

  private:
    friend class Borrowed;
    friend class Engine;
    friend class Logins;
    friend void createDatabase(Connection& connection, const QString& name, Use use);
    friend bool isArchive(Connection& connection, const QString& name);
    void begin(std::shared_ptr<Engine> engine, const QString& database);
    std::shared_ptr<Engine> engine_;
    Login login_;
    qint64 number_ = 0;  // by which the owner of a "##" table is known
    std::string own_;    // schema of the default database
    std::vector<int> begun_;
    std::vector<Spare> spare_;
    std::function<bool(const QString&, Write)> guard_;
};

// Rolls back by itself unless commit was reached. One that only writes "##" tables waits for nobody who
// writes the databases.
class Transaction {
  public:
    explicit Transaction(Connection& connection, Connection::Writes writes = Connection::Everything)
        : connection_(&connection) {
        connection.BeginTrans(writes);
    }
    Transaction(Connection& connection, const QString& category,
                Connection::Writes writes = Connection::Everything)
        : connection_(&connection) {
        connection.BeginTrans(category, writes);
    }
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    void commit();

  private:
    Connection* connection_;
};

// While this lives, all connections of the process that read these tables read those of the same name in
// another database. Nobody can change them under the borrowed name.
class Borrowed {
  public:
    Borrowed(const Connection& connection, const QStringList& tables, const QString& database);
    ~Borrowed();
    Borrowed(const Borrowed&) = delete;
    Borrowed& operator=(const Borrowed&) = delete;

  private:
    const std::weak_ptr<Engine> engine_;
    std::vector<std::string> names_;
};

// Stored procedures are functions registered by name. They run in the caller's transaction or one of their
// own.
using Procedure = std::function<Recordset(Connection&, const QVariantList& arguments)>;
void registerProcedure(const QString& name, Procedure procedure);

// The clock of all connections. Tests set it; nothing = the machine's time.
QDateTime serverTime();
void setServerTime(const std::optional<QDateTime>& time);

// A recordset made by code, for procedures that answer values.
Recordset recordsetOf(const std::vector<tsql::Column>& columns, const std::vector<QVariantList>& rows);

// --- administration ---

// Makes the files of an installation with the login SA.
void createInstallation(const QString& folder, const QString& password);
void createDatabase(Connection& connection, const QString& name, Use use = Use::Working);
QStringList databases(Connection& connection);
bool isArchive(Connection& connection, const QString& name);

// Logins of an installation. SA may do everything, others change their own password.
class Logins {
  public:
    explicit Logins(Connection& connection) : connection_(connection) {}
    void add(const QString& user, const QString& password);
    void remove(const QString& user);
    void changePassword(const QString& user, const QString& oldPassword, const QString& newPassword);
    void requireAdministrator() const;  // throws for anybody else

  private:
    Connection& connection_;
};

}  // namespace ado
