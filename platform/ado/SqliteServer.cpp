/*
 * Carries out plans on SQLite files in the calling process. run() guards against tables that
 * changed shape, runOnce() decides which transaction the plan needs, and runSteps() prepares and
 * executes the steps for each row of parameters. These calls share the one handle in files_, and
 * with it the transaction level, the locks and the note of a lost transaction. Writes and
 * rollbacks are counted on the way, and versionOf() builds its answer from these counts. read()
 * goes past this chain and hands out a long result in portions.
 */
#include "ado/SqliteServer.h"

#include <QFile>
#include <QFileInfo>
#include <algorithm>

#include "ado/Journals.h"
#include "ado/Overhaul.h"
#include "ado/Passwords.h"
#include "ado/Rows.h"
#include "ado/Turn.h"

namespace ado {

using tsql::Plan;

namespace {

// After a crash, before the first one opens a file.
void settle(const QString& folder) {
    undoOverhaul(folder);
    settleJournals(folder);
    // Nobody owns a work table now, and a damaged file would shut everybody out.
    for (const char* name : {"/tempdb.db", "/tempdb.db-journal"})
        if (QFile::exists(folder + name)) QFile::resize(folder + name, 0);
}

// run() casts the Kept it is handed to this type without a check, so it must come from an earlier
// run() of this class.
struct KeptStatement : Server::Kept {
    Prepared statement;
};

// Reads only the flags, so callers go through tables_->lookAgain() first.
bool hasStaleTable(const Plan& plan) {
    return std::ranges::any_of(plan.tables, [](const tsql::TablePtr& table) { return table->stale; });
}

}  // namespace

// The steps build on each other: the work tables need the handle and the presence, openTables()
// needs the work tables, and the databases are attached last to keep the lock order. An exception
// on the way leaves before enter() and openDoor().
SqliteServer::SqliteServer(const QString& folder) : folder_(folder) {
    if (!QFile::exists(folder + "/master.db")) throw Error(tsql::NotReached, "不是服务器文件夹：" + folder);
    if (!QFileInfo(folder + "/master.db").isReadable())
        throw Error(tsql::NotReached, "您没有使用服务器文件夹“" + folder + "”的权限，请管理员检查。");
    presence_ = std::make_unique<Presence>(folder);
    // Must come before the handle is opened and only for the first process: settle() cuts
    // tempdb.db to 0 bytes, which would ruin it for anybody at work in it.
    if (presence_->isFirst()) settle(folder);
    files_ = std::make_unique<Sqlite>(folder + "/master.db", SQLITE_OPEN_READWRITE, true);
    workTables_ = std::make_unique<WorkTables>(*files_, *presence_);
    openTables();
    workTables_->open();
    files_->attachDatabases();
    presence_->enter();
    presence_->openDoor();
}

// Here presence_ and workTables_ stay null and folder_ empty, so file() and the methods that read
// master's tables belong to an installation. Create also opens a file that exists.
SqliteServer::SqliteServer(const QString& path, Connection::Access access) {
    const int flags = access == Connection::ReadOnly    ? SQLITE_OPEN_READONLY
                      : access == Connection::ReadWrite ? SQLITE_OPEN_READWRITE
                                                        : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    files_ = std::make_unique<Sqlite>(path, flags, false);
    openTables();
    // The file may come from outside: nothing in it is run.
    sqlite3_db_config(files_->handle(), SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(files_->handle(), SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_db_config(files_->handle(), SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    // This one is switched on, not off: it keeps plain SQL from damaging the file's inner
    // structures.
    sqlite3_db_config(files_->handle(), SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
}

SqliteServer::~SqliteServer() = default;

// Passes on the pointer as it is now, so an installation must have made workTables_ before; for a
// lone file it is null.
void SqliteServer::openTables() {
    tables_ = std::make_unique<Schemas>(*files_, workTables_.get());
    tsql::registerFunctions(files_->handle(), *tables_,
                            [] { return serverTime().toString("yyyy-MM-dd HH:mm:ss").toStdString(); });
}

void SqliteServer::leave(qint64 connection) {
    if (workTables_) workTables_->leave(connection);
}

// Counting matters for versionOf(): a result read after write 5 inside the transaction would
// otherwise still pass as current once that write is undone.
void SqliteServer::rollback(int level) {
    files_->rollback(level);
    ++rollbacks_;
    tables_->forgetVersions();
}

// runOnce() calls this before it locks or begins anything, so a refusal leaves nothing to undo.
void SqliteServer::requireWritable(const Plan& plan) const {
    const auto named = [](const std::string& name) { return "“" + QString::fromStdString(name) + "”"; };
    if (plan.writes.empty()) return;
    if (files_->writesOnlyWorkTables() && !tsql::isOfWork(plan.writes))
        throw Error(tsql::Refused, "此事务只能写工作表，不能写" + named(plan.target) + "。");
    // Tables come into an archive whole, and stay as they are.
    if (files_->isArchive(plan.writes) && plan.change != Plan::Makes)
        throw Error(tsql::PermissionDenied, named(plan.writes) + "是存档数据库，只能查询，不能修改。");
}

Server::Answers SqliteServer::run(const Plan& plan, std::unique_ptr<Kept>& kept, const Rows& parameters,
                                  qint64 connection) {
    // What a write does to its values follows the types of the columns, so it never runs on a table of old
    // shape.
    if (!plan.writes.empty()) {
        tables_->lookAgain(plan);
        if (hasStaleTable(plan)) throw Outdated();
    }
    if (!kept) kept = std::make_unique<KeptStatement>();
    bool changed = false;
    try {
        const auto out =
            runOnce(plan, static_cast<KeptStatement&>(*kept).statement, parameters, connection, changed);
        if (!changed || !plan.answers) return out;
        // The tables changed under the statement; a result of their old shape is no result.
        tables_->lookAgain(plan);
        if (hasStaleTable(plan)) throw Outdated();
        return out;
    } catch (const Error& error) {
        // The next run prepares afresh instead of reusing a statement that failed.
        kept.reset();
        if (error.number() == tsql::TimedOut) throw;
        tables_->lookAgain(plan);
        // After a lost transaction the caller must roll back first, so it gets the real error and
        // not Outdated.
        if (!isLost() && hasStaleTable(plan)) throw Outdated();
        throw;
    }
}

Server::Answers SqliteServer::runOnce(const Plan& plan, Prepared& kept, const Rows& parameters,
                                      qint64 connection, bool& changed) {
    requireWritable(plan);
    // A name that an ended program took is free again.
    const bool makesWorkTable = plan.writes == "tempdb" && plan.change >= Plan::Makes;
    // Done before begin(), so a rollback of this plan doesn't bring the swept tables back.
    if (workTables_ && (plan.asksWorkTables || makesWorkTable)) workTables_->sweep();
    if (files_->level() > 0)
        for (const std::string& schema : plan.locks) files_->lock(schema);

    // What touches several files or takes several steps is one transaction; a lone work table doesn't
    // wait for the working databases. Inside a transaction SQLite takes back a failed step by itself.
    const bool severalSteps = plan.steps.size() > 1 || parameters.count() > 1 || makesWorkTable;
    const bool severalFiles =
        std::ranges::any_of(plan.tables, [&](const auto& t) { return t->schema != plan.writes; });
    // Several files matter only at level 0, as an open transaction already spans them. A plan of
    // one step, one row and one schema stays unwrapped and relies on SQLite's own transaction.
    const bool several = !plan.writes.empty() && (severalSteps || (files_->level() == 0 && severalFiles));
    const bool wrapped = several && (files_->level() > 0 || !tsql::isOfWork(plan.writes));
    const bool alone = several && !wrapped;
    // Example: at level 1, three rows of parameters give level 2, a savepoint. If the third row
    // fails, rollback(2) undoes the first two and the outer transaction stays.
    const int level = wrapped ? begin(false) : 0;
    if (alone) files_->beginAlone(plan.writes);
    try {
        const Answers out = runSteps(plan, kept, parameters, changed);
        // Noted before the commit, so a failure here still undoes the steps.
        if (workTables_) workTables_->noteOwner(connection, plan);
        if (wrapped) commit(level);
        if (alone) files_->endAlone(true);
        return out;
    } catch (const Error&) {
        if (wrapped) rollback(level);
        if (alone) files_->endAlone(false);
        files_->noteLoss();
        throw;
    }
}

Server::Answers SqliteServer::runSteps(const Plan& plan, Prepared& kept, const Rows& parameters,
                                       bool& changed) {
    if (std::ranges::any_of(plan.tables, [](const auto& table) { return table->schema == "tempdb"; }))
        files_->holdTempdb();
    // Counted before the steps run, so even a failed write changes the version; that costs a
    // needless reading at worst.
    if (!plan.writes.empty()) ++writes_[plan.writes];
    Answers out;
    // Without parameter columns the plan runs once; with columns but no rows it doesn't run at
    // all.
    const int times = parameters.columns().empty() ? 1 : parameters.count();
    for (int row = 0; row < times; ++row)
        for (const std::string& step : plan.steps) {
            Prepared once;
            // Only a plan of one step keeps its statement. With several, each is prepared when its
            // turn comes, since SQLite can't prepare a step on a table that an earlier step has
            // yet to make.
            Prepared& statement = plan.steps.size() == 1 ? kept : once;
            if (!statement) statement = files_->prepare(step);
            if (times == 1 && Turn::Part::isOneStatement()) files_->follow(statement.get());
            // Compares addresses, not texts, so an earlier step with the same words isn't taken
            // for the last.
            if (plan.answers && &step == &plan.steps.back()) {
                const auto rows = std::make_shared<Rows>(plan.columns);
                files_->run(statement.get(), parameters, row, [&] { readRow(statement.get(), *rows); });
                out.push_back(rows);
            } else {
                files_->run(statement.get(), parameters, row);
            }
            // The 1 resets SQLite's counter, so a kept statement reports only what happened in
            // this run.
            if (sqlite3_stmt_status(statement.get(), SQLITE_STMTSTATUS_REPREPARE, 1) > 0) changed = true;
        }
    return out;
}

// SQLite notices what others have committed, and not what came through its own handle.
QString SqliteServer::versionOf(const std::string& schema, const QStringList&) {
    const Recordset others = files_->direct("pragma " + tsql::quoted(schema) + ".data_version");
    return QString("%1.%2.%3.%4").arg(number_).arg(others.row().text(0)).arg(writes_[schema]).arg(rollbacks_);
}

// Runs only the last step, with the first row of parameters. 4500 small rows arrive as 2000, 2000
// and 500; an empty result never calls portion.
void SqliteServer::read(const Plan& plan, const Rows& parameters,
                        const std::function<void(const Rows&)>& portion) {
    constexpr int mostRows = 2000;
    constexpr size_t mostBytes = 8 << 20;  // they may hold photos
    const Prepared statement = files_->prepare(plan.steps.back());
    Rows rows(plan.columns);
    if (Turn::Part::isOneStatement()) files_->follow(statement.get());
    files_->run(statement.get(), parameters, 0, [&] {
        readRow(statement.get(), rows);
        // Tested after the row is added, so a portion has at least one row and may pass the limit
        // by its last one.
        if (rows.count() < mostRows && rows.size() < mostBytes) return;
        portion(rows);
        rows = Rows(plan.columns);
    });
    if (rows.count() > 0) portion(rows);
}

// --- of an installation ---

void makeDatabaseFile(const QString& path) {
    if (QFile::exists(path)) throw Error(tsql::Refused, "文件已经存在：" + path);
    // SQLite leaves a new file empty until something is stored, and Sqlite::requireFile() throws
    // for an empty one; the table gives it content. The temporary server closes at the end of this
    // line.
    SqliteServer(path, Connection::Create).files().direct("create table \"~lock\"(n integer)");
}

// The file must exist and be listed in master before attachDatabases() can find it. "Sales"
// becomes sales.db, while the list keeps the spelling given.
void SqliteServer::createDatabase(const QString& name, Use use) {
    const QString database = name.toLower() + ".db";
    makeDatabaseFile(file(database));
    files_->direct("insert into main.\"~databases\"(name,file,working) values(?,?,?)",
                   {name, database, use == Use::Working});
    files_->attachDatabases();
}

// Asks master's list by database name, where Sqlite::isArchive() takes a schema. An unknown name
// answers false.
bool SqliteServer::isArchive(const QString& database) {
    const Recordset row =
        files_->direct("select working from main.\"~databases\" where name=? collate nocase", {database});
    return row.RecordCount() > 0 && row.row().integer(0) == 0;
}

bool SqliteServer::isPasswordOf(const QString& user, const QString& password) {
    // Needs the ado:: because the member of the same name hides the free function.
    return ado::isPasswordOf(*files_, user, password);
}

bool SqliteServer::hasLogin(const QString& user) {
    return files_->direct("select 1 from main.\"~logins\" where name=? collate nocase", {user})
               .RecordCount() > 0;
}

void SqliteServer::storePassword(const QString& user, const QString& password) {
    ado::storePassword(*files_, user, password);
}

void SqliteServer::removeLogin(const QString& user) {
    files_->direct("delete from main.\"~logins\" where name=? collate nocase", {user});
}

}  // namespace ado
