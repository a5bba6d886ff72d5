/*
 * Gives callers a database connection in the manner of ADO on top of an engine that several
 * connections may share. Opening finds the engine and picks a database; statements, bulk writes,
 * stored procedures and transactions then go through that engine. Methods that touch the engine
 * first take a Turn, which its holder can take again, since these methods call one another. Open
 * transaction levels are stacked in begun_, innermost last, and Close() undoes what is left of
 * them. The server clock and the table of procedures belong to the process, not to one connection.
 */
#include "ado/Connection.h"

#include <QMap>
#include <QRegularExpression>
#include <exception>

#include "ado/Engine.h"
#include "ado/Patience.h"
#include "ado/Rows.h"
#include "ado/Server.h"
#include "ado/Turn.h"

namespace ado {

namespace {

// While set, this replaces the running clock, and clockAhead has no effect.
std::optional<QDateTime> setTime;
// In milliseconds: 60000 puts serverTime() one minute ahead of the system clock, a negative value
// puts it behind.
qint64 clockAhead = 0;

// Built on first use, so a registration made during static initialisation finds it ready. Keys are
// in lower case, and both registerProcedure() and Call() lower the name before they look.
QMap<QString, Procedure>& procedures() {
    static QMap<QString, Procedure> all{
        {"getlongdate", [](Connection&, const QVariantList&) {
             return recordsetOf({{"LongDate", tsql::Type::date()}}, {{serverTime()}});
         }}};
    return all;
}

// A stop may hit a statement whose failure somebody tolerates. It is meant for all of the work.
void requireUnstopped() {
    if (Turn::isStopIgnored()) throw stopped();
}

}  // namespace

QDateTime serverTime() {
    return setTime.value_or(QDateTime::currentDateTime().addMSecs(clockAhead));
}
void setServerTime(const std::optional<QDateTime>& time) {
    setTime = time;
}
const std::optional<QDateTime>& fixedTime() {
    return setTime;
}
void setClockAhead(qint64 milliseconds) {
    clockAhead = milliseconds;
}
// A name registered before, in whatever case, gets the new procedure.
void registerProcedure(const QString& name, Procedure procedure) {
    procedures()[name.toLower()] = std::move(procedure);
}

Connection::Connection() = default;
Connection::~Connection() {
    try {
        Close();
    } catch (const Error&) {
        // The process may end while another program holds the file; its next sweep removes the tables.
    }
}

void Connection::Open(const Login& login) {
    const Turn turn;
    Close();
    // Engine and password are settled before any member changes, so a refused login leaves the
    // connection closed.
    std::shared_ptr<Engine> engine = patiently(true, [&] {
        const std::shared_ptr<Engine> found = Engine::ofLogin(login);
        if (!found->server().isPasswordOf(login.user, login.password))
            throw Error(tsql::LoginFailed, "用户名或密码错误！");
        return found;
    });
    login_ = login;
    begin(std::move(engine), login.database);
}

// Shares the engine of the other connection and starts in its current database. The other one must
// be open, because begin() uses the engine without asking.
void Connection::OpenBeside(const Connection& other) {
    const Turn turn;
    Close();
    login_ = other.login_;
    begin(other.engine_, other.DefaultDatabase());
}

void Connection::OpenFile(const QString& path, Access access) {
    const Turn turn;
    Close();
    login_ = {path, "", "Admin", ""};
    engine_ = Engine::ofFile(path, access);
    // Such a connection doesn't enter the server for a number. The 0 also tells CommitTrans() not
    // to ask whether it may commit.
    number_ = 0;
    own_ = "main";
}

// Serves both a fresh opening and a change of database. The name is resolved first, so an unknown
// one throws while engine_ and own_ are still as before. An empty name means master.
void Connection::begin(std::shared_ptr<Engine> engine, const QString& database) {
    try {
        engine->server().tables().own = "main";
        own_ = engine->server().tables().schema(database.isEmpty() ? "master" : database.toStdString());
    } catch (const tsql::Error& error) {
        throw Error(error.number, QString::fromStdString(error.text));
    }
    // Only a connection without an engine enters the server; a mere change of database keeps its
    // number.
    if (!engine_) number_ = engine->server().enter();
    engine_ = std::move(engine);
}

void Connection::Close() {
    const Turn turn;
    if (!engine_) return;
    // Taken out first, so the connection counts as closed whatever happens next, while the local
    // pointer keeps the engine alive for the rollback.
    const std::shared_ptr<Engine> engine = std::exchange(engine_, nullptr);
    // The outermost level; with 1, 2 and 3 begun, a single rollback to 1 covers the inner ones
    // too.
    const int first = begun_.empty() ? 0 : begun_.front();
    begun_.clear();
    spare_.clear();
    if (first > 0) engine->rollback(first);
    engine->server().leave(number_);
}

int Connection::State() const {
    return engine_ ? 1 : 0;
}

bool Connection::isLost() const {
    return engine_ && engine_->server().isBroken();
}

QString Connection::file(const QString& name) const {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    return engine_->server().file(name);
}

bool Connection::sharesTables() const {
    return engine_ && engine_->server().sharesTables();
}

bool Connection::isAlone() const {
    const Turn turn;
    return engine_ && engine_->server().isAlone();
}

bool Connection::mayWrite(const QString& table) const {
    const Turn turn;
    return engine_ && engine_->server().mayWrite(table);
}

QString Connection::versionOf(const QStringList& tables) const {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    Server& server = engine_->server();
    return patiently(server.holdsNothing(), [&] { return server.versionOf(own_, tables); });
}

qint64 Connection::rowsWritten() const {
    const Turn turn;
    return engine_ ? engine_->server().rowsWritten() : 0;
}

qint64 Connection::rollbacks() const {
    const Turn turn;
    return engine_ ? engine_->rollbacks() : 0;
}

// The one given back last comes first, and nothing is answered when none is left. Close() drops
// them all.
std::optional<Connection::Spare> Connection::takeSpare() {
    const Turn turn;
    if (spare_.empty()) return {};
    const Spare out = spare_.back();
    spare_.pop_back();
    return out;
}

void Connection::giveSpare(const Spare& spare) {
    const Turn turn;
    spare_.push_back(spare);
}

QString Connection::DefaultDatabase() const {
    return QString::fromStdString(own_);
}

void Connection::setDefaultDatabase(const QString& name) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    begin(engine_, name);
}

std::vector<Recordset> Connection::ExecuteAll(const QString& sql, const QVariantList& parameters) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    requireUnstopped();
    const std::shared_ptr<Engine> engine = engine_;  // stays while a procedure closes the connection
    return engine->run(*this, sql.toStdString(), parameters);
}

// Of several results only the last is answered, and an empty recordset if there is none.
Recordset Connection::Execute(const QString& sql, const QVariantList& parameters) {
    std::vector<Recordset> all = ExecuteAll(sql, parameters);
    return all.empty() ? Recordset() : std::move(all.back());
}

std::optional<QStringList> Connection::Columns(const QString& table) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    return patiently(engine_->server().holdsNothing(),
                     [&] { return engine_->columns(*this, table.toStdString()); });
}

std::vector<Recordset> Connection::ExecuteEach(const QString& sql, const std::vector<QVariantList>& rows) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    if (rows.empty()) return {};
    // The engine may decline to run all rows together by answering nothing; then they run one by
    // one, and of each row only the last result is kept.
    if (auto all = engine_->runForAll(*this, sql.toStdString(), rows)) return std::move(*all);
    std::vector<Recordset> out;
    for (const QVariantList& row : rows) out.push_back(Execute(sql, row));
    return out;
}

void Connection::WriteRows(const QString& sql, const std::vector<QVariantList>& rows) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    if (rows.empty() || engine_->runForAll(*this, sql.toStdString(), rows)) return;
    // Row by row, a failure in the third row must also undo the first two, so one transaction
    // spans them all.
    Transaction all(*this);
    for (const QVariantList& row : rows) Execute(sql, row);
    all.commit();
}

void Connection::CopyRows(const QString& sql, Connection& source, const QString& query,
                          const QVariantList& parameters, const std::function<void(int rows)>& copied) {
    const Turn turn;
    if (!engine_ || !source.engine_) throw Error(tsql::NotReached, "连接没有打开。");
    // Case counts here: "insert into [##a]" matches and is copied without a transaction of its
    // own, "INSERT INTO ##a" gets one.
    static const QRegularExpression work("^insert into \\[?##");
    std::optional<Transaction> all;
    if (!sql.contains(work)) all.emplace(*this);
    const std::string text = sql.toStdString();
    // Rows are written portion by portion while the source is still being read. If reading,
    // writing or the callback throws, the transaction, where there is one, rolls back on the way
    // out.
    source.engine_->read(source, query.toStdString(), parameters, [&](const Rows& rows) {
        engine_->write(*this, text, rows);
        if (copied) copied(rows.count());
    });
    if (all) all->commit();
}

void Connection::ReadRows(const QString& sql, const QVariantList& parameters,
                          const std::function<void(const Recordset& some)>& take) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    // Every portion is wrapped in a Rows object of its own, so the recordset doesn't refer to the
    // one the reader passes in. The callback runs while the Turn is held.
    engine_->read(*this, sql.toStdString(), parameters,
                  [&](const Rows& rows) { take(Recordset(std::make_shared<Rows>(rows))); });
}

// A null QVariant stands for no row at all as well as for a null in the first column.
QVariant Connection::value(const QString& sql, const QVariantList& parameters) {
    const Recordset rows = Execute(sql, parameters);
    return rows.RecordCount() > 0 ? rows.at(0).value(0) : QVariant();
}

Recordset Connection::Call(const QString& procedure, const QVariantList& arguments) {
    const Turn turn;
    const QString name = procedure.section('.', -1);
    const auto found = procedures().constFind(name.toLower());
    if (found == procedures().constEnd()) throw Error(tsql::Refused, "找不到存储过程“" + name + "”。");
    // "sales.dbo.GetLongDate" gives the database sales and the procedure GetLongDate.
    // "dbo.GetLongDate" and "GetLongDate" stay in the current database.
    const QString database = procedure.contains('.') ? procedure.section('.', 0, 0) : QString();
    if (database.isEmpty() || database.compare("dbo", Qt::CaseInsensitive) == 0)
        return (*found)(*this, arguments);
    // Puts the former database back even when the procedure throws.
    struct Restore {
        Connection& connection;
        std::string before;
        ~Restore() { connection.own_ = before; }
    } restore{*this, own_};
    setDefaultDatabase(database);
    return (*found)(*this, arguments);
}

void Connection::BeginTrans(Writes writes) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    Server& server = engine_->server();
    // The level is stacked only once the server has begun it, so a failed begin leaves nothing to
    // roll back.
    begun_.push_back(patiently(server.holdsNothing(), [&] {
        return writes == Large ? server.beginLarge({}) : server.begin(writes == WorkTables);
    }));
}

void Connection::BeginTrans(const QString& category, Writes writes) {
    const Turn turn;
    if (!engine_) throw Error(tsql::NotReached, "连接没有打开。");
    Server& server = engine_->server();
    begun_.push_back(patiently(server.holdsNothing(), [&] {
        // The kind of writes matters here only when it is Large; otherwise the category alone
        // decides.
        return writes == Large ? server.beginLarge(category) : server.beginCategory(category);
    }));
}

void Connection::CommitTrans() {
    const Turn turn;
    if (!engine_ || begun_.empty()) throw Error(tsql::Refused, "没有可以提交的事务。");
    requireUnstopped();
    // Only level 1 of a numbered connection asks for leave to commit; an inner level such as 2
    // doesn't.
    const int level = begun_.back();
    // Nothing interrupts a commit, however long it takes.
    if (level == 1 && number_ != 0 && !Turn::mayCommit()) throw stopped();
    engine_->server().commit(level);
    // Dropped only after success. A refused or failed commit leaves the level in place for
    // RollbackTrans().
    begun_.pop_back();
}

void Connection::RollbackTrans() {
    const Turn turn;
    if (!engine_ || begun_.empty()) throw Error(tsql::Refused, "没有可以回滚的事务。");
    const int level = begun_.back();
    // Dropped before the rollback, so a level whose rollback fails isn't tried again. Unlike a
    // commit, this doesn't ask about a stop.
    begun_.pop_back();
    engine_->rollback(level);
}

Transaction::~Transaction() {
    if (!connection_) return;
    try {
        connection_->RollbackTrans();
    } catch (const Error&) {
        // Closed meanwhile: the connection has rolled back itself.
    }
}

// Lets go of the connection only after the commit succeeded; if it throws, the destructor still
// rolls back. To be called once at most.
void Transaction::commit() {
    connection_->CommitTrans();
    connection_ = nullptr;
}

// Enters each table under the database current now, so "Orders" in main becomes "main.orders" and
// points to the other schema. A later change of the connection's database doesn't move these
// entries.
Borrowed::Borrowed(const Connection& connection, const QStringList& tables, const QString& database)
    : engine_(connection.engine_) {
    const Turn turn;
    if (!connection.engine_) throw Error(tsql::NotReached, "连接没有打开。");
    tsql::Catalogue& all = connection.engine_->server().tables();
    const std::string schema = all.schema(database.toStdString());
    for (const QString& table : tables) {
        names_.push_back(connection.own_ + "." + tsql::lower(table.toStdString()));
        all.borrowed.emplace(names_.back(), schema);
    }
}

Borrowed::~Borrowed() {
    const Turn turn;
    // The engine isn't kept alive by a borrowing; if it is gone, its entries went with it.
    const std::shared_ptr<Engine> engine = engine_.lock();
    if (!engine) return;
    auto& all = engine->server().tables().borrowed;
    for (const std::string& name : names_) all.erase(all.find(name));  // another one may need it still
}

}  // namespace ado
