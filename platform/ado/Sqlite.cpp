#include "ado/Sqlite.h"

#include <fcntl.h>
#include <malloc.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <QThread>
#include <algorithm>

#include "ado/CommitProgress.h"
#include "ado/Error.h"
#include "ado/GroupMask.h"
#include "ado/Parameters.h"
#include "ado/Patience.h"
#include "ado/Turn.h"

namespace ado {

using tsql::Code;

namespace {

constexpr qint64 roomForPages = 48'000'000;  // of each database
constexpr int rowsBetweenLooks = 5000;       // a few megabytes
constexpr int stepsBetweenLooks = 20'000;    // a millisecond or less

// Wages are nobody's business outside the group that works with them. SQLite gives a journal the same rights.
void makeFile(const QString& path) {
    QFile file(path);
    if (file.open(QIODevice::Append))
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::WriteGroup);
}

// Local time without summer time: where clocks went forward at midnight (China, 1949-05-01), a day has no
// 0:00 and a date of birth would read as invalid. It also spares a look at the system's zone file for every
// date.
void fixLocalTime() {
    if (qgetenv("TZ").startsWith("<local>")) return;
    const int behind = -QDateTime::currentDateTime().offsetFromUtc() / 60;
    qputenv("TZ", QString("<local>%1%2:%3")
                      .arg(behind < 0 ? "-" : "")
                      .arg(std::abs(behind) / 60)
                      .arg(std::abs(behind) % 60, 2, 10, QChar('0'))
                      .toLatin1());
    tzset();
}

// Each statement frees what the next one needs again, and to get it back from the system takes up to a fifth of
// the time. A large transaction gives all back at its end.
void keepMemory() {
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
}

// The process that holds one of the files. The system has a line for each lock:
// "7: POSIX  ADVISORY  WRITE 4711 08:01:1234 0 EOF".
int writerOf(sqlite3* database) {
    QStringList files;
    for (int i = 0; const char* schema = sqlite3_db_name(database, i); ++i) {
        struct stat state {};
        const char* path = sqlite3_db_filename(database, schema);
        if (path && stat(path, &state) == 0) files << QString::number(state.st_ino);
    }
    QFile locks("/proc/locks");
    if (!locks.open(QFile::ReadOnly)) return 0;
    for (const QString& line : QString::fromLatin1(locks.readAll()).split('\n')) {
        const QStringList parts = line.simplified().split(' ');
        const int process = parts.value(4).toInt();
        if (parts.value(1) == "POSIX" && parts.value(3) == "WRITE" && process != getpid() &&
            files.contains(parts.value(5).section(':', -1)))
            return process;
    }
    return 0;
}

// The row outlives the run of the statement.
void bind(sqlite3_stmt* statement, const Rows& rows, int row) {
    const int wanted = std::min(sqlite3_bind_parameter_count(statement), int(rows.columns().size()));
    for (int i = 0; i < wanted; ++i) {
        const Rows::Cell& cell = rows.cell(row, i);
        const std::string_view bytes = cell.length > 0 ? rows.bytes(cell) : std::string_view("");
        switch (cell.kind) {
            case Rows::Null: sqlite3_bind_null(statement, i + 1); break;
            case Rows::Whole: sqlite3_bind_int64(statement, i + 1, cell.whole); break;
            case Rows::Real: sqlite3_bind_double(statement, i + 1, cell.real); break;
            case Rows::Text:
                sqlite3_bind_text64(statement, i + 1, bytes.data(), bytes.size(), SQLITE_STATIC, SQLITE_UTF8);
                break;
            case Rows::Binary:
                sqlite3_bind_blob64(statement, i + 1, bytes.data(), bytes.size(), SQLITE_STATIC);
        }
    }
}

}  // namespace

// --- files ---

Sqlite::Sqlite(const QString& path, int flags, bool isInstallation)
    : folder_(isInstallation ? path.section('/', 0, -2) : QString()), lastOpened_(path) {
    fixLocalTime();
    keepMemory();
    schemas_ = {{"main", "main"}};
    if (isInstallation) schemas_.insert({{"master", "main"}, {"temp", "temp"}});
    if (!(flags & SQLITE_OPEN_CREATE))
        requireFile(path);
    else if (!QFileInfo::exists(path))
        makeFile(path);
    try {
        const int code = sqlite3_open_v2(path.toUtf8().constData(), &database_, flags, nullptr);
        if (code != SQLITE_OK) fail(code);
        sqlite3_extended_result_codes(database_, 1);
        sqlite3_busy_handler(database_, waitForOthers, this);
        const auto look = [](void* self) {
            if (const auto& scan = static_cast<Sqlite*>(self)->scan_) scan->tell();
            return int(Turn::takeStop());
        };
        sqlite3_progress_handler(database_, stepsBetweenLooks, look, this);
        direct(
            "pragma main.journal_mode=truncate");  // the first look into the file: a damaged one fails here
        direct("pragma temp_store=memory");
        // Else a long transaction would shut out all readers before its commit. A file of its own has none.
        if (isInstallation) direct("pragma cache_spill=off");
        // Some builds of SQLite write zeros over each page that becomes free, which takes longer than all the
        // rest of a work table. A file that travels shall keep nothing; here who reads one may read them all.
        if (isInstallation) direct("pragma secure_delete=fast");
    } catch (...) {
        sqlite3_close(database_);
        throw;
    }
}

Sqlite::~Sqlite() {
    own_.clear();
    sqlite3_close(database_);
}

void Sqlite::attach(const std::string& schema, const QString& file) {
    lastOpened_ = file;
    direct("attach ? as " + tsql::quoted(schema), {file});
    direct("pragma " + tsql::quoted(schema) + ".journal_mode=truncate");
    limitPages(schema, roomForPages);
}

void Sqlite::attachTempdb() {
    const QString file = folder_ + "/tempdb.db";
    if (!QFileInfo::exists(file)) makeFile(file);
    attach("tempdb", file);
    // Work tables needn't survive a power cut.
    direct("pragma tempdb.synchronous=off");
    direct("create table if not exists tempdb.\"~lock\"(n integer)");
    schemas_["tempdb"] = "tempdb";
}

void Sqlite::attachDatabases() {
    for (const Row row :
         direct("select name,file,working from main.\"~databases\" where file<>'' order by id")) {
        const std::string name = tsql::lower(row.text(0).toStdString());
        if (schemas_.contains(name)) continue;
        requireFile(folder_ + "/" + row.text(1));
        attach(name, folder_ + "/" + row.text(1));
        schemas_[name] = name;
        (row.integer(2) ? working_ : archives_).push_back(name);
    }
}

std::string Sqlite::schema(const std::string& database) {
    if (!schemas_.contains(database) && !folder_.isEmpty() && level_ == 0) attachDatabases();
    const auto found = schemas_.find(database);
    return found == schemas_.end() ? std::string() : found->second;
}

bool Sqlite::isArchive(const std::string& schema) const {
    return std::ranges::find(archives_, schema) != archives_.end();
}

// --- statements ---

Prepared Sqlite::prepare(const std::string& sql) const {
    sqlite3_stmt* statement = nullptr;
    const int code = sqlite3_prepare_v3(database_, sql.c_str(), int(sql.size()), SQLITE_PREPARE_PERSISTENT,
                                        &statement, nullptr);
    if (code != SQLITE_OK) fail(code);
    return Prepared(statement);
}

sqlite3_stmt* Sqlite::prepared(const std::string& sql) {
    Prepared& kept = own_[sql];
    if (!kept) kept = prepare(sql);
    return kept.get();
}

void Sqlite::run(sqlite3_stmt* statement, const Rows& parameters, int row, const EachRow& each) {
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> ended(statement, sqlite3_reset);
    bind(statement, parameters, row);
    const auto scanned = qScopeGuard([this] { scan_.reset(); });
    int code = SQLITE_ROW;
    while ((code = sqlite3_step(statement)) == SQLITE_ROW)
        if (each) each();
    if (code != SQLITE_DONE) fail(code);
    makeRoom();
}

Recordset Sqlite::direct(const std::string& sql, const QVariantList& parameters) {
    const Prepared statement = prepare(sql);
    std::vector<tsql::Column> columns;
    for (int i = 0; i < sqlite3_column_count(statement.get()); ++i)
        columns.push_back({sqlite3_column_name(statement.get(), i), {}});
    auto rows = std::make_shared<Rows>(columns);
    run(statement.get(), packed(std::span(&parameters, 1)), 0, [&] { readRow(statement.get(), *rows); });
    return Recordset(rows);
}

void readRow(sqlite3_stmt* statement, Rows& rows) {
    const int columns = int(rows.columns().size());
    for (int i = 0; i < columns; ++i) {
        switch (sqlite3_column_type(statement, i)) {
            case SQLITE_NULL: rows.addNull(); break;
            case SQLITE_INTEGER: rows.addWhole(sqlite3_column_int64(statement, i)); break;
            case SQLITE_FLOAT: rows.addReal(sqlite3_column_double(statement, i)); break;
            case SQLITE_TEXT: {
                const unsigned char* text = sqlite3_column_text(statement, i);
                rows.addBytes(Rows::Text, text, size_t(sqlite3_column_bytes(statement, i)));
                break;
            }
            default: {
                const void* blob = sqlite3_column_blob(statement, i);
                rows.addBytes(Rows::Binary, blob, size_t(sqlite3_column_bytes(statement, i)));
            }
        }
    }
}

// --- failures ---

int Sqlite::waitForOthers(void* engine, int tries) {
    auto& self = *static_cast<Sqlite*>(engine);
    if (tries == 0) self.waitingSince_ = Patience::clock();
    const bool holdsFile = sqlite3_txn_state(self.database_, nullptr) == SQLITE_TXN_WRITE;
    const int patience = holdsFile ? std::min(Patience::now(), Patience::usual) : Patience::now();
    if (Patience::clock() - self.waitingSince_ > patience || Turn::takeStop()) return 0;
    Patience::tell(self.waitingSince_, [&] { return writerOf(self.database_); });
    QThread::msleep(1 + QRandomGenerator::global()->bounded(std::min(2 + tries, 20)));
    return 1;
}

// An installation is restored from a backup; a file from elsewhere may be no database at all.
void Sqlite::failDamaged(const QString& path) const {
    throw Error(tsql::NotReached, !folder_.isEmpty() ? "数据库文件“" + path + "”已损坏，请从备份恢复。"
                                                     : "文件“" + path + "”已损坏，或者不是数据文件。");
}

// SQLite would take an empty file, left by a failed copy, for a new database.
void Sqlite::requireFile(const QString& path) const {
    if (!QFileInfo::exists(path)) throw Error(tsql::NotReached, "找不到文件：" + path);
    if (QFileInfo(path).size() == 0) failDamaged(path);
}

// SQLite doesn't tell which of its files it means.
QString Sqlite::damagedFile() const {
    const auto note = [](void* isWhole, int, char** texts, char**) {
        *static_cast<bool*>(isWhole) = texts[0] && std::string_view(texts[0]) == "ok";
        return 0;
    };
    for (int i = 0; const char* schema = sqlite3_db_name(database_, i); ++i) {
        bool isWhole = false;
        const std::string check = "pragma " + tsql::quoted(schema) + ".quick_check(1)";
        sqlite3_exec(database_, check.c_str(), note, &isWhole, nullptr);
        if (!isWhole) return QString::fromUtf8(sqlite3_db_filename(database_, schema));
    }
    return lastOpened_;  // it never got in
}

void Sqlite::fail(int code) const {
    const QString told = database_ ? QString::fromUtf8(sqlite3_errmsg(database_)) : QString();
    if (code == SQLITE_READONLY_DBMOVED)
        throw Error(tsql::NotReached, "数据库文件已经不在原来的位置，请检查服务器文件夹。");
    switch (code & 0xff) {
        case SQLITE_BUSY:
        case SQLITE_LOCKED:
            if (Turn::isStopIgnored()) throw stopped();
            throw Error(tsql::TimedOut, "其他程序正在写数据库，等待超时，请稍后再试。");
        case SQLITE_INTERRUPT: throw stopped();
        case SQLITE_FULL: throw Error(tsql::NotReached, "磁盘已满，数据没有写入。");
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB: failDamaged(damagedFile());
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_IOERR: throw Error(tsql::NotReached, "无法读写数据库文件（" + told + "）。");
        case SQLITE_READONLY: throw Error(tsql::PermissionDenied, "数据库文件只能读，不能写。");
        case SQLITE_CONSTRAINT:
            if (code == SQLITE_CONSTRAINT_NOTNULL)
                throw Error(tsql::MissingValue, "必须填写的列没有值（" + told.section(": ", 1) + "）。",
                            Error::Makers);
            throw Error(tsql::DuplicateKey, "此关键字的数据已经存在（" + told.section(": ", 1) + "）。",
                        Error::Makers);
        default: break;
    }
    if (told.startsWith("convert:")) throw Error(tsql::CannotConvert, told.mid(8));
    if (told.endsWith("already exists"))
        throw Error(tsql::Refused, "已经有这个名称的表或视图（" + told + "）。");
    throw Error(tsql::Refused, "数据库拒绝了这个语句：" + told, Error::Makers);
}

// --- memory ---

namespace {

sqlite3_file* fileOf(sqlite3* database, const std::string& schema, int which) {
    sqlite3_file* file = nullptr;
    sqlite3_file_control(database, schema.c_str(), which, &file);
    return file && file->pMethods ? file : nullptr;
}

qint64 sizeOf(sqlite3* database, const std::string& schema, int which) {
    sqlite3_int64 size = 0;
    if (sqlite3_file* file = fileOf(database, schema, which)) file->pMethods->xFileSize(file, &size);
    return size;
}

// A commit waits until the disk has the journal. Here the disk begins with it, and nobody waits.
void startWriting(const char* journal) {
    QFile file(QFile::decodeName(journal));
    if (file.open(QFile::ReadOnly)) sync_file_range(file.handle(), 0, 0, SYNC_FILE_RANGE_WRITE);
}

// What is left of it, so that the bar moves.
void finishWriting(const char* journal) {
    constexpr qint64 some = 32'000'000;
    constexpr auto written = SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    QFile file(QFile::decodeName(journal));
    if (!file.open(QFile::ReadOnly)) return;
    for (qint64 at = 0; at < file.size(); at += some) {
        sync_file_range(file.handle(), at, some, written);
        Turn::Part::advance(double(at) / double(file.size()));
    }
}

}  // namespace

// Only speed depends on it, so a limit that can't be set at the moment fails nothing.
void Sqlite::limitPages(const std::string& schema, qint64 bytes) {
    const std::string pragma =
        "pragma " + tsql::quoted(schema) + ".cache_size=-" + std::to_string(bytes / 1000);
    sqlite3_exec(database_, pragma.c_str(), nullptr, nullptr, nullptr);
}

qint64 Sqlite::freePages(const std::string& schema) {
    sqlite3_stmt* statement = prepared("pragma " + tsql::quoted(schema) + ".freelist_count");
    const qint64 pages = sqlite3_step(statement) == SQLITE_ROW ? sqlite3_column_int64(statement, 0) : 0;
    sqlite3_reset(statement);
    return pages;
}

// Changed pages wait in memory for the commit, and SQLite counts them with those that it only reads. Beyond
// the limit it would fetch each of these anew for every row, so the limit goes up by what has changed: new
// pages, those that were free, and those whose former state is in the journal.
void Sqlite::makeRoom() {
    const int changes = sqlite3_total_changes(database_);
    if (level_ == 0 || isLarge_ || folder_.isEmpty() || changes - counted_ < rowsBetweenLooks) return;
    counted_ = changes;
    changed_ = 0;
    // Only files that are locked already: a look takes a lock too.
    std::vector<std::string> schemas = onlyWorkTables_ ? std::vector<std::string>() : working_;
    if (holdsTempdb_) schemas.push_back("tempdb");
    for (const std::string& schema : schemas) {
        const std::string pragma = "pragma " + tsql::quoted(schema);
        const qint64 page = direct(pragma + ".page_size").integer("page_size"),
                     all = direct(pragma + ".page_count").integer("page_count") * page,
                     added = all - sizeOf(database_, schema, SQLITE_FCNTL_FILE_POINTER),
                     reused = (free_[schema] - freePages(schema)) * page,
                     changed = std::max(added, qint64(0)) + std::max(reused, qint64(0)) +
                               sizeOf(database_, schema, SQLITE_FCNTL_JOURNAL_POINTER);
        if (changed <= roomForPages / 4) continue;
        limitPages(schema, roomForPages + changed);
        hasMoreRoom_ = true;
        if (schema == "tempdb") continue;  // it needn't reach the disk
        changed_ += changed;
        startWriting(sqlite3_filename_journal(sqlite3_db_filename(database_, schema.c_str())));
    }
}

void Sqlite::endRoom() {
    constexpr qint64 portion = 500'000'000;
    counted_ = sqlite3_total_changes(database_);
    const qint64 changed = std::exchange(changed_, 0);
    if (!std::exchange(hasMoreRoom_, false)) return;
    // The system can take a second to get such a portion back.
    for (qint64 left = changed - changed % portion; left >= 0; left -= portion) {
        for (const std::string& schema : working_) limitPages(schema, roomForPages + left);
        limitPages("tempdb", roomForPages);
        malloc_trim(0);  // the pages of a large transaction lie between what is still in use
        if (Turn::Part::isOneStatement()) Turn::Part::advance(1 - 0.2 * double(left) / double(changed + 1));
    }
}

// --- transactions ---

void Sqlite::lock(const std::string& schema) {
    sqlite3_stmt* statement = prepared("update " + tsql::quoted(schema) + ".\"~lock\" set n=n where n<0");
    const int code = sqlite3_step(statement);
    sqlite3_reset(statement);
    if (code != SQLITE_DONE) fail(code);
    free_[schema] = freePages(schema);
}

// Who reads tempdb in a transaction keeps the others from committing work tables. With the write lock from
// the first look on, none of them holds it already and waits for us while we wait for them.
void Sqlite::holdTempdb() {
    if (level_ == 0 || holdsTempdb_) return;
    lock("tempdb");
    holdsTempdb_ = true;
}

int Sqlite::begin(bool onlyWorkTables) {
    if (lost_) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    if (level_ > 0) {
        direct("savepoint level" + std::to_string(level_ + 1));
        return ++level_;
    }
    direct(folder_.isEmpty() ? "begin immediate" : "begin");
    try {
        if (onlyWorkTables)
            lock("tempdb");
        else
            for (const std::string& schema : working_) lock(schema);
    } catch (...) {
        if (!sqlite3_get_autocommit(database_)) direct("rollback");
        throw;
    }
    holdsTempdb_ = onlyWorkTables_ = onlyWorkTables;
    return level_ = 1;
}

// It has all files for itself, so that changes needn't wait in memory for the commit. Who writes at the
// moment may still want a file that we have already: then all are given back for a while.
int Sqlite::beginLarge() {
    if (level_ > 0 || lost_ || folder_.isEmpty()) return begin();
    direct("pragma cache_spill=on");
    const int patience = Patience::now();
    const Patience little(std::min(patience, Patience::aMoment));
    for (const qint64 since = Patience::clock(); level_ == 0;) try {
            direct("begin exclusive");
            level_ = 1;
        } catch (const Error& error) {
            if (error.number() != tsql::TimedOut || Patience::clock() - since > patience) {
                endLarge();
                throw;
            }
            Patience::tell(since, [this] { return writerOf(database_); });
            QThread::msleep(50 + QRandomGenerator::global()->bounded(200));
        }
    isLarge_ = holdsTempdb_ = true;
    onlyWorkTables_ = false;
    return level_;
}

void Sqlite::endLarge() {
    isLarge_ = false;
    direct("pragma cache_spill=off");
}

void Sqlite::commit(int level) {
    if (level > level_ || lost_) throw Error(tsql::Refused, "操作已经中断，数据没有写入。请再做一次。");
    const GroupMask shared;
    std::optional<Turn::Part> pages;
    std::optional<CommitProgress> progress;
    if (level == 1 && changed_ > 0 && Turn::Part::isOneStatement()) {
        std::vector<sqlite3_file*> files;
        {
            const Turn::Part journals(0, 0.3);
            for (const std::string& schema : working_) {
                const auto part = Turn::Part::of(working_, schema);
                files.push_back(fileOf(database_, schema, SQLITE_FCNTL_FILE_POINTER));
                finishWriting(sqlite3_filename_journal(sqlite3_db_filename(database_, schema.c_str())));
            }
        }
        pages.emplace(0.3, 0.8);
        progress.emplace(files, changed_);
    }
    direct(level == 1 ? "commit" : "release level" + std::to_string(level));
    progress.reset();
    pages.reset();
    level_ = level - 1;
    if (level_ == 0) endRoom();
    if (isLarge_ && level_ == 0) endLarge();
}

void Sqlite::rollback(int level) {
    if (level > level_) return;  // an outer level went back already
    level_ = level - 1;
    if (sqlite3_get_autocommit(database_)) {
        lost_ = level_ > 0;
    } else if (level == 1) {
        direct("rollback");
    } else {
        direct("rollback to level" + std::to_string(level));
        direct("release level" + std::to_string(level));
    }
    if (level_ == 0) endRoom();
    if (isLarge_ && level_ == 0) endLarge();
}

void Sqlite::beginAlone(const std::string& schema) {
    direct("begin");
    try {
        if (schema == "tempdb") lock(schema);
    } catch (...) {
        endAlone(false);
        throw;
    }
}

void Sqlite::endAlone(bool isDone) {
    if (isDone)
        direct("commit");
    else if (!sqlite3_get_autocommit(database_))
        direct("rollback");
}

void Sqlite::noteLoss() {
    if (level_ > 0 && sqlite3_get_autocommit(database_)) lost_ = true;
}

}  // namespace ado
