#include "ado/Engine.h"

#include <sqlite3.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QThread>
#include <algorithm>
#include <chrono>
#include <span>

#include "ado/GroupMask.h"
#include "ado/Journals.h"
#include "ado/Overhaul.h"
#include "ado/Rows.h"

namespace ado {

using tsql::Code;
using tsql::Plan;
using tsql::Statement;

namespace {

constexpr size_t keptBatches = 600;
constexpr size_t longestKept = 8000;    // bytes; longer texts carry lists of keys and hardly come again
constexpr qint64 longestWait = 40'000;  // milliseconds

qint64 milliseconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::milliseconds>(steady_clock::now().time_since_epoch()).count();
}

// Wages are nobody's business outside the group that works with them. SQLite gives a journal the same rights.
void makeFile(const QString& path) {
    QFile file(path);
    if (file.open(QIODevice::Append))
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::WriteGroup);
}

// After a crash, before the first one opens a file.
void settle(const QString& folder) {
    undoOverhaul(folder);
    settleJournals(folder);
    // Nobody owns a work table now, and a damaged file would shut everybody out.
    for (const char* name : {"/tempdb.db", "/tempdb.db-journal"})
        if (QFile::exists(folder + name)) QFile::resize(folder + name, 0);
}

Code codeOf(const QVariant& value) {
    switch (value.typeId()) {
        case QMetaType::UnknownType: return Code::Null;
        case QMetaType::Bool:
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
        case QMetaType::ULongLong: return Code::Int;
        case QMetaType::Float:
        case QMetaType::Double: return Code::Float;
        case QMetaType::QDate: return value.toDate().isValid() ? Code::DateTime : Code::Null;
        case QMetaType::QDateTime: return value.toDateTime().isValid() ? Code::DateTime : Code::Null;
        case QMetaType::QByteArray: return Code::VarBinary;
        default: return Code::VarChar;
    }
}

// Types for all rows of parameters; none when they differ.
std::vector<Code> codesOf(std::span<const QVariantList> rows) {
    std::vector<Code> out(size_t(rows.front().size()), Code::Null);
    for (const QVariantList& row : rows) {
        if (size_t(row.size()) != out.size()) return {};
        for (size_t i = 0; i < out.size(); ++i) {
            const Code code = codeOf(row[qsizetype(i)]);
            const bool numbers =
                (code == Code::Int || code == Code::Float) && (out[i] == Code::Int || out[i] == Code::Float);
            if (out[i] == Code::Null || (numbers && code == Code::Float))
                out[i] = code;
            else if (code != Code::Null && code != out[i] && !numbers)
                return {};
        }
    }
    return out;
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

void bind(sqlite3_stmt* statement, int place, const QVariant& value) {
    switch (codeOf(value)) {
        case Code::Null: sqlite3_bind_null(statement, place); break;
        case Code::Int: sqlite3_bind_int64(statement, place, value.toLongLong()); break;
        case Code::Float: sqlite3_bind_double(statement, place, value.toDouble()); break;
        case Code::VarBinary: {
            const QByteArray bytes = value.toByteArray();
            sqlite3_bind_blob64(statement, place, bytes.constData(), sqlite3_uint64(bytes.size()),
                                SQLITE_TRANSIENT);
            break;
        }
        default: {
            const QByteArray text = value.typeId() == QMetaType::QDate
                                        ? value.toDate().toString(Qt::ISODate).toLatin1() + " 00:00:00"
                                    : value.typeId() == QMetaType::QDateTime
                                        ? value.toDateTime().toString("yyyy-MM-dd HH:mm:ss").toLatin1()
                                        : value.toString().toUtf8();
            sqlite3_bind_text(statement, place, text.constData(), int(text.size()), SQLITE_TRANSIENT);
        }
    }
}

void readRow(sqlite3_stmt* statement, Rows& rows, int columns) {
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

bool isStale(const Plan& plan) {
    return std::ranges::any_of(plan.tables, [](const tsql::TablePtr& table) { return table->stale; });
}

bool isWorkTable(const Plan& plan) {
    return plan.writes == "tempdb" || plan.writes == "temp";
}

tsql::StatementPtr statementAt(const std::vector<tsql::StatementPtr>& statements, const Statement& wanted) {
    for (const tsql::StatementPtr& statement : statements) {
        if (statement->kind == wanted.kind && statement->position == wanted.position) return statement;
        if (const auto found = statementAt(statement->body, wanted)) return found;
        if (const auto found = statementAt(statement->otherwise, wanted)) return found;
    }
    return nullptr;
}

}  // namespace

struct Engine::Unit {
    explicit Unit(tsql::StatementPtr statement) : statement(std::move(statement)) {
        for (const auto& inner : this->statement->body) body.emplace_back(inner);
        for (const auto& inner : this->statement->otherwise) otherwise.emplace_back(inner);
    }
    Unit(Unit&& other) noexcept
        : statement(std::move(other.statement)),
          translated(other.translated),
          plan(std::move(other.plan)),
          step(std::exchange(other.step, nullptr)),
          body(std::move(other.body)),
          otherwise(std::move(other.otherwise)) {}
    ~Unit() { release(); }
    void release() { sqlite3_finalize(std::exchange(step, nullptr)); }

    tsql::StatementPtr statement;
    bool translated = false;
    Plan plan;
    sqlite3_stmt* step = nullptr;  // kept between runs when the plan has just one
    std::vector<Unit> body, otherwise;
};

struct Engine::Batch {
    std::string text;
    std::vector<Code> codes;
    std::vector<Unit> units;
};

struct Engine::SchemaNames {
    struct Entry {
        std::string name, definition;
        bool view = false;
        tsql::TablePtr table;  // read at the first use
    };
    int version = -1;
    std::unordered_map<std::string, Entry> entries;
};

struct Engine::Running {
    Connection& connection;
    Batch& batch;
    std::span<const QVariantList> rows;  // of parameters: one, or many for a single write
    std::vector<Recordset> results;
    QVariant parameter(int number) const { return rows.front().value(number - 1); }
};

// --- files ---

std::shared_ptr<Engine> Engine::ofInstallation(const QString& folder) {
    static std::map<QString, std::weak_ptr<Engine>> open;
    const QString path = QDir(folder).canonicalPath();
    if (path.isEmpty() || folder.isEmpty()) throw Error(tsql::NotReached, "找不到服务器文件夹：" + folder);
    if (std::shared_ptr<Engine> engine = open[path].lock()) return engine;
    std::shared_ptr<Engine> engine(new Engine);
    engine->folder_ = path;
    if (!QFile::exists(path + "/master.db")) throw Error(tsql::NotReached, "不是服务器文件夹：" + path);
    engine->presence_ = std::make_unique<Presence>(path);
    if (engine->presence_->isFirst()) settle(path);
    engine->open(path + "/master.db", SQLITE_OPEN_READWRITE);
    engine->schemas_ = {{"master", "main"}, {"main", "main"}, {"tempdb", "tempdb"}, {"temp", "temp"}};
    engine->openTempdb();
    engine->attachDatabases();
    engine->presence_->enter();
    engine->presence_->openDoor();
    open[path] = engine;
    return engine;
}

std::shared_ptr<Engine> Engine::ofFile(const QString& path, Connection::Access access) {
    std::shared_ptr<Engine> engine(new Engine);
    const int flags = access == Connection::ReadOnly    ? SQLITE_OPEN_READONLY
                      : access == Connection::ReadWrite ? SQLITE_OPEN_READWRITE
                                                        : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    engine->open(path, flags);
    // The file may come from outside: nothing in it is run.
    sqlite3_db_config(engine->database_, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(engine->database_, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_db_config(engine->database_, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(engine->database_, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    engine->schemas_ = {{"main", "main"}};
    return engine;
}

Engine::~Engine() {
    batches_.clear();
    recent_.clear();
    for (const auto& [sql, statement] : own_) sqlite3_finalize(statement);
    sqlite3_close(database_);
}

void Engine::open(const QString& path, int flags) {
    fixLocalTime();
    if (!(flags & SQLITE_OPEN_CREATE))
        requireFile(path);
    else if (!QFileInfo::exists(path))
        makeFile(path);
    lastOpened_ = path;
    const int code = sqlite3_open_v2(path.toUtf8().constData(), &database_, flags, nullptr);
    if (code != SQLITE_OK) fail(code);
    sqlite3_extended_result_codes(database_, 1);
    sqlite3_busy_handler(database_, waitForOthers, this);
    tsql::registerFunctions(database_, *this,
                            [] { return serverTime().toString("yyyy-MM-dd HH:mm:ss").toStdString(); });
    direct("pragma main.journal_mode=truncate");  // the first look into the file: a damaged one fails here
    direct("pragma temp_store=memory");
    // Else a large transaction would shut out all readers long before its commit.
    direct("pragma cache_spill=off");
}

void Engine::attach(const std::string& schema, const QString& file) {
    lastOpened_ = file;
    direct("attach ? as " + tsql::quoted(schema), {file});
    direct("pragma " + tsql::quoted(schema) + ".journal_mode=truncate");
    direct("pragma " + tsql::quoted(schema) + ".cache_size=-16000");
}

void Engine::openTempdb() {
    const QString file = folder_ + "/tempdb.db";
    if (!QFileInfo::exists(file)) makeFile(file);
    attach("tempdb", file);
    // Work tables needn't survive a power cut.
    direct("pragma tempdb.synchronous=off");
    direct("create table if not exists tempdb.\"~owners\"(name text primary key,owner integer)");
    direct("create table if not exists tempdb.\"~lock\"(n integer)");
    sweep();
}

void Engine::attachDatabases() {
    for (const Row row :
         direct("select name,file,working from main.\"~databases\" where file<>'' order by id")) {
        const std::string name = tsql::lower(row.text(0).toStdString());
        if (schemas_.contains(name)) continue;
        requireFile(folder_ + "/" + row.text(1));
        attach(name, folder_ + "/" + row.text(1));
        schemas_[name] = name;
        if (row.integer(2)) working_.push_back(name);
    }
}

std::string Engine::schema(const std::string& database) {
    if (database.empty() || tsql::same(database, "dbo")) return own;
    const std::string name = tsql::lower(database);
    if (!schemas_.contains(name) && schemas_.contains("master") && level_ == 0) attachDatabases();
    const auto found = schemas_.find(name);
    if (found == schemas_.end()) throw tsql::Error{tsql::Refused, "找不到数据库“" + database + "”"};
    return found->second;
}

// --- small statements of the layer's own ---

sqlite3_stmt* Engine::prepare(const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    const int code = sqlite3_prepare_v3(database_, sql.c_str(), int(sql.size()), SQLITE_PREPARE_PERSISTENT,
                                        &statement, nullptr);
    if (code != SQLITE_OK) fail(code);
    return statement;
}

sqlite3_stmt* Engine::prepared(const std::string& sql) {
    sqlite3_stmt*& kept = own_[sql];
    if (!kept) kept = prepare(sql);
    return kept;
}

Recordset Engine::direct(const std::string& sql, const QVariantList& parameters) {
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepare(sql), sqlite3_finalize);
    for (int i = 0; i < parameters.size(); ++i) bind(statement.get(), i + 1, parameters[i]);
    const int count = sqlite3_column_count(statement.get());
    std::vector<tsql::Column> columns;
    for (int i = 0; i < count; ++i) columns.push_back({sqlite3_column_name(statement.get(), i), {}});
    auto rows = std::make_shared<Rows>(columns);
    int code = SQLITE_ROW;
    while ((code = sqlite3_step(statement.get())) == SQLITE_ROW) readRow(statement.get(), *rows, count);
    if (code != SQLITE_DONE) fail(code);
    return Recordset(rows);
}

int Engine::waitForOthers(void* engine, int tries) {
    auto& self = *static_cast<Engine*>(engine);
    if (tries == 0) self.waitingSince_ = milliseconds();
    if (milliseconds() - self.waitingSince_ > longestWait) return 0;
    QThread::msleep(1 + QRandomGenerator::global()->bounded(std::min(2 + tries, 20)));
    return 1;
}

// An installation is restored from a backup; a file from elsewhere may be no database at all.
void Engine::failDamaged(const QString& path) const {
    throw Error(tsql::NotReached, presence_ ? "数据库文件“" + path + "”已损坏，请从备份恢复。"
                                            : "文件“" + path + "”已损坏，或者不是数据文件。");
}

// SQLite would take an empty file, left by a failed copy, for a new database.
void Engine::requireFile(const QString& path) const {
    if (!QFileInfo::exists(path)) throw Error(tsql::NotReached, "找不到文件：" + path);
    if (QFileInfo(path).size() == 0) failDamaged(path);
}

// SQLite doesn't tell which of its files it means.
QString Engine::damagedFile() const {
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

void Engine::fail(int code) const {
    const QString told = database_ ? QString::fromUtf8(sqlite3_errmsg(database_)) : QString();
    if (code == SQLITE_READONLY_DBMOVED)
        throw Error(tsql::NotReached, "数据库文件已经不在原来的位置，请检查服务器文件夹。");
    switch (code & 0xff) {
        case SQLITE_BUSY:
        case SQLITE_LOCKED: throw Error(tsql::TimedOut, "其他程序正在写数据库，等待超时，请稍后再试。");
        case SQLITE_FULL: throw Error(tsql::NotReached, "磁盘已满，数据没有写入。");
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB: failDamaged(damagedFile());
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_IOERR: throw Error(tsql::NotReached, "无法读写数据库文件（" + told + "）。");
        case SQLITE_READONLY: throw Error(tsql::PermissionDenied, "数据库文件只能读，不能写。");
        case SQLITE_CONSTRAINT:
            if (code == SQLITE_CONSTRAINT_NOTNULL)
                throw Error(tsql::MissingValue, "必须填写的列没有值（" + told.section(": ", 1) + "）。");
            throw Error(tsql::DuplicateKey, "此关键字的数据已经存在（" + told.section(": ", 1) + "）。");
        default: break;
    }
    if (told.startsWith("convert:")) throw Error(tsql::CannotConvert, told.mid(8));
    if (told.endsWith("already exists"))
        throw Error(tsql::Refused, "已经有这个名称的表或视图（" + told + "）。");
    throw Error(tsql::Refused, "数据库拒绝了这个语句：" + told);
}

// --- transactions ---

void Engine::lock(const std::string& schema) {
    sqlite3_stmt* statement = prepared("update " + tsql::quoted(schema) + ".\"~lock\" set n=n where n<0");
    const int code = sqlite3_step(statement);
    sqlite3_reset(statement);
    if (code != SQLITE_DONE) fail(code);
}

// Who reads tempdb in a transaction keeps the others from committing work tables. With the write lock from
// the first look on, none of them holds it already and waits for us while we wait for them.
void Engine::holdTempdb() {
    if (level_ == 0 || holdsTempdb_) return;
    lock("tempdb");
    holdsTempdb_ = true;
}

int Engine::begin(bool onlyWorkTables) {
    if (lost_) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    if (level_ > 0) {
        direct("savepoint level" + std::to_string(level_ + 1));
        return ++level_;
    }
    direct(working_.empty() && !schemas_.contains("master") ? "begin immediate" : "begin");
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

void Engine::commit(int level) {
    if (level > level_ || lost_) throw Error(tsql::Refused, "事务已经中断，数据没有写入。");
    const GroupMask shared;
    direct(level == 1 ? "commit" : "release level" + std::to_string(level));
    level_ = level - 1;
}

void Engine::rollback(int level) {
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
    // Version numbers go back too and will come again for other tables.
    for (auto& [schema, names] : names_) names->version = -1;
}

// --- catalogue ---

int Engine::schemaVersion(const std::string& schema) {
    sqlite3_stmt* statement = prepared("pragma " + tsql::quoted(schema) + ".schema_version");
    const int code = sqlite3_step(statement);
    const int version = code == SQLITE_ROW ? sqlite3_column_int(statement, 0) : 0;
    sqlite3_reset(statement);
    if (code != SQLITE_ROW) fail(code);
    return version;
}

void Engine::refresh(const std::string& schema) {
    if (schema == "tempdb") holdTempdb();
    std::unique_ptr<SchemaNames>& names = names_[schema];
    if (!names) names = std::make_unique<SchemaNames>();
    const int version = schemaVersion(schema);
    if (names->version == version) return;
    auto before = std::exchange(names->entries, {});
    names->version = version;
    for (const Row row :
         direct("select name,type,sql from " + tsql::quoted(schema) +
                ".sqlite_master where type in ('table','view') and name not like 'sqlite~_%' escape '~'")) {
        SchemaNames::Entry entry{row.text(0).toStdString(), row.text(2).toStdString(), row.text(1) == "view",
                                 nullptr};
        const std::string key = tsql::lower(entry.name);
        const auto old = before.find(key);
        // A view shows the columns of other tables, so it is read anew with every change.
        if (old != before.end() && !entry.view && old->second.definition == entry.definition)
            entry.table = std::exchange(old->second.table, nullptr);
        names->entries.emplace(key, std::move(entry));
    }
    for (const auto& [key, entry] : before)
        if (entry.table) entry.table->stale = true;
}

tsql::TablePtr Engine::inSchema(const std::string& schema, const std::string& name) {
    if (schema == "tempdb") {
        if (!schemas_.contains("tempdb")) return nullptr;
        sweep();
    }
    refresh(schema);
    const auto found = names_[schema]->entries.find(tsql::lower(name));
    if (found == names_[schema]->entries.end() || name.starts_with("~")) return nullptr;
    if (found->second.table) return found->second.table;

    auto table = std::make_shared<tsql::Table>();
    table->schema = schema;
    table->name = found->second.name;
    table->view = found->second.view;
    if (table->view) table->text = tsql::viewText(found->second.definition);
    if (!table->text.empty()) {
        table->alone = schema;
        const std::string before = std::exchange(own, schema);
        try {
            table->columns = tsql::viewColumns(table->text, *this);
        } catch (const tsql::Error& error) {
            table->fault = error.text;  // it can still be dropped
        }
        own = before;
    } else {
        const auto info = direct("select name,type from pragma_table_info(?,?)",
                                 {QString::fromStdString(table->name), QString::fromStdString(schema)});
        for (const Row row : info)
            table->columns.push_back(
                {row.text(0).toStdString(),
                 tsql::typeFromText(row.text(1).toStdString()).value_or(tsql::Type::text(8000))});
    }
    // Reading a view's tables may have changed the map.
    return names_[schema]->entries[tsql::lower(name)].table = table;
}

// --- "##" tables ---

qint64 Engine::enter() {
    return presence_ ? presence_->enter() : 0;
}

// From here on everybody sees that the connection's tables have no owner, also when they can't be dropped
// now.
void Engine::leave(qint64 number) {
    if (!presence_) return;
    presence_->leave(number);
    if (!lost_) sweep();
}

// Tables of programs that are gone would keep a business locked for ever.
void Engine::sweep() {
    if (sqlite3_db_readonly(database_, "tempdb") == 1) return;  // an installation that may only be read
    holdTempdb();
    for (sqlite3_stmt* s = nullptr; (s = sqlite3_next_stmt(database_, s));)
        if (sqlite3_stmt_busy(s)) return;  // a table can't be dropped while a statement runs
    sqlite3_stmt* owners = prepared("select distinct owner from tempdb.\"~owners\"");
    std::vector<qint64> gone;
    int code = SQLITE_ROW;
    while ((code = sqlite3_step(owners)) == SQLITE_ROW)
        if (const qint64 owner = sqlite3_column_int64(owners, 0); !presence_->isHere(owner))
            gone.push_back(owner);
    sqlite3_reset(owners);
    if (code != SQLITE_DONE) fail(code);
    for (const qint64 owner : gone) {
        for (const Row row : direct("select name from tempdb.\"~owners\" where owner=?", {owner}))
            direct("drop table if exists tempdb." + tsql::quoted(row.text(0).toStdString()));
        direct("delete from tempdb.\"~owners\" where owner=?", {owner});
    }
}

void Engine::noteOwner(const Running& running, const Plan& plan) {
    if (plan.writes != "tempdb") return;
    const QString name = QString::fromStdString(plan.target);
    if (plan.change == Plan::Makes)
        direct("insert or replace into tempdb.\"~owners\" values(?,?)", {name, running.connection.number_});
    else if (plan.change == Plan::Drops)
        direct("delete from tempdb.\"~owners\" where name=? collate nocase", {name});
}

// --- running a text ---

std::shared_ptr<Engine::Batch> Engine::batch(const std::string& text, const std::vector<Code>& codes) {
    std::string key = own;
    key += '\0';
    for (Code code : codes) key += char(int(code) & 0xff);
    key += '\0';
    key += text;
    const auto found = batches_.find(key);
    if (found != batches_.end()) {
        recent_.splice(recent_.begin(), recent_, found->second);
        return found->second->second;
    }
    auto made = std::make_shared<Batch>(Batch{text, codes, {}});
    for (const tsql::StatementPtr& statement : tsql::parse(made->text)) made->units.emplace_back(statement);
    if (text.size() > longestKept) return made;
    recent_.emplace_front(key, made);
    batches_[key] = recent_.begin();
    if (recent_.size() > keptBatches) {
        batches_.erase(recent_.back().first);
        recent_.pop_back();
    }
    return made;
}

// Names without a database mean that of the connection.
template <typename Work>
auto Engine::asOwn(const Connection& connection, Work work) {
    if (lost_) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    struct Restore {
        Engine& engine;
        std::string before;
        ~Restore() { engine.own = before; }
    } restore{*this, std::exchange(own, connection.own_)};
    try {
        return work();
    } catch (const tsql::Error& error) {
        throw Error(error.number, QString::fromStdString(error.text));
    }
}

std::vector<Recordset> Engine::run(Connection& connection, const std::string& text,
                                   const QVariantList& parameters) {
    return asOwn(connection, [&] {
        const std::span row(&parameters, 1);
        const std::shared_ptr<Batch> found = batch(text, codesOf(row));
        Running running{connection, *found, row, {}};
        runUnits(running, found->units);
        return std::move(running.results);
    });
}

bool Engine::runForAll(Connection& connection, const std::string& text,
                       const std::vector<QVariantList>& rows) {
    const std::vector<Code> codes = codesOf(rows);
    if (codes.empty()) return false;
    return asOwn(connection, [&] {
        const std::shared_ptr<Batch> found = batch(text, codes);
        const auto kind = found->units.front().statement->kind;
        if (found->units.size() > 1 ||
            (kind != Statement::Insert && kind != Statement::Update && kind != Statement::Delete))
            return false;
        Running running{connection, *found, rows, {}};
        runUnits(running, found->units);
        return true;
    });
}

void Engine::runUnits(Running& running, std::vector<Unit>& units) {
    for (Unit& unit : units) runUnit(running, unit);
}

void Engine::runUnit(Running& running, Unit& unit) {
    switch (unit.statement->kind) {
        case Statement::Block: return runUnits(running, unit.body);
        case Statement::Call: return call(running, unit);
        case Statement::ExecuteText: {
            const tsql::Expression& given = *unit.statement->values[0][0];
            const QString text = given.kind == tsql::Expression::Parameter
                                     ? running.parameter(given.number).toString()
                                     : QString::fromStdString(given.text);
            for (Recordset& result : run(running.connection, text.toStdString(), {}))
                running.results.push_back(result);
            return;
        }
        case Statement::If: {
            const std::shared_ptr<const Rows> answer = runPlan(running, unit);
            const Rows::Cell& cell = answer->cell(0, 0);
            return runUnits(running, cell.kind == Rows::Whole && cell.whole ? unit.body : unit.otherwise);
        }
        default:
            if (const std::shared_ptr<const Rows> rows = runPlan(running, unit))
                running.results.push_back(Recordset(rows));
    }
}

void Engine::translate(Running& running, Unit& unit) {
    const Batch& batch = running.batch;
    if (unit.translated) {
        // Binding has changed the tree: take a fresh one from the same place.
        unit.release();
        unit.translated = false;
        unit.statement = statementAt(tsql::parse(batch.text), *unit.statement);
    }
    const bool test = unit.statement->kind == Statement::If;
    unit.translated = true;
    unit.plan = {};
    unit.plan = test ? tsql::translateTest(batch.text, *unit.statement, *this, batch.codes)
                     : tsql::translate(batch.text, *unit.statement, *this, batch.codes);
}

void Engine::checkRight(const Running& running, const Plan& plan) const {
    const auto& guard = running.connection.guard_;
    if (!guard || plan.change < Plan::Inserts || plan.change > Plan::Deletes) return;
    const auto kind = Connection::Write(plan.change - Plan::Inserts);
    const QString table = QString::fromStdString(plan.target);
    if (!guard(table, kind)) throw Error(tsql::PermissionDenied, "您没有对指标集 " + table + " 的操作权限！");
}

void Engine::lookAgain(const Plan& plan) {
    const std::string* last = nullptr;
    for (const tsql::TablePtr& table : plan.tables) {
        if (!last || *last != table->schema) refresh(table->schema);
        last = &table->schema;
    }
}

std::shared_ptr<const Rows> Engine::runPlan(Running& running, Unit& unit) {
    for (int tries = 0;; ++tries) {
        // What a write does to its values follows the types of the columns, so it never runs on a table of
        // old shape.
        if (unit.translated && !unit.plan.writes.empty()) lookAgain(unit.plan);
        if (!unit.translated || unit.plan.steps.empty() || isStale(unit.plan)) translate(running, unit);
        const Plan& plan = unit.plan;
        checkRight(running, plan);
        if (level_ > 0 && onlyWorkTables_ && !plan.writes.empty() && !isWorkTable(plan))
            throw Error(tsql::Refused,
                        "此事务只能写工作表，不能写“" + QString::fromStdString(plan.target) + "”。");
        // A name that an ended program took is free again.
        const bool makesWorkTable = plan.writes == "tempdb" && plan.change >= Plan::Makes;
        if ((plan.asksWorkTables || makesWorkTable) && schemas_.contains("tempdb")) sweep();
        if (level_ > 0)
            for (const std::string& schema : plan.locks) lock(schema);

        // What touches several files or takes several steps is one transaction; a lone work table doesn't
        // wait for the working databases. Inside a transaction SQLite takes back a failed step by itself.
        const bool onlyWorkTable = isWorkTable(plan);
        const bool severalSteps = plan.steps.size() > 1 || running.rows.size() > 1 || makesWorkTable;
        const bool severalFiles =
            std::ranges::any_of(plan.tables, [&](const auto& t) { return t->schema != plan.writes; });
        const bool several = !plan.writes.empty() && (severalSteps || (level_ == 0 && severalFiles));
        const bool wrapped = several && (level_ > 0 || !onlyWorkTable);
        const bool alone = several && !wrapped;
        const int level = wrapped ? begin() : 0;
        if (alone) direct("begin");
        bool moved = false;
        std::shared_ptr<const Rows> out;
        try {
            if (alone && plan.writes == "tempdb") lock("tempdb");
            out = runSteps(running, unit, moved);
            noteOwner(running, plan);
            if (wrapped) commit(level);
            if (alone) direct("commit");
        } catch (const Error& error) {
            if (wrapped) rollback(level);
            if (alone && !sqlite3_get_autocommit(database_)) direct("rollback");
            if (level_ > 0 && sqlite3_get_autocommit(database_)) lost_ = true;
            unit.release();
            moved = true;
            lookAgain(plan);
            if (tries < 2 && !lost_ && isStale(plan)) continue;
            const bool keysMet = error.number() == tsql::DuplicateKey && plan.change == Plan::Updates;
            if (!keysMet || lost_ || unit.statement->keysLast) throw;
            Unit again(statementAt(tsql::parse(running.batch.text), *unit.statement));
            again.statement->keysLast = true;
            return runPlan(running, again);
        }
        if (moved && plan.answers) {
            // The tables changed under the statement; a result of their old shape is no result.
            lookAgain(plan);
            if (tries < 2 && isStale(plan)) continue;
        }
        return out;
    }
}

std::shared_ptr<const Rows> Engine::runSteps(Running& running, Unit& unit, bool& moved) {
    const Plan& plan = unit.plan;
    if (std::ranges::any_of(plan.tables, [](const auto& table) { return table->schema == "tempdb"; }))
        holdTempdb();
    std::shared_ptr<Rows> rows;
    for (const QVariantList& parameters : running.rows)
        for (const std::string& step : plan.steps) {
            const bool kept = plan.steps.size() == 1;
            sqlite3_stmt* statement = kept && unit.step ? unit.step : prepare(step);
            if (kept) unit.step = statement;
            const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> ended(
                statement, kept ? sqlite3_reset : sqlite3_finalize);
            const int wanted = std::min(sqlite3_bind_parameter_count(statement), int(parameters.size()));
            for (int n = 0; n < wanted; ++n) bind(statement, n + 1, parameters[n]);
            const bool answers = plan.answers && &step == &plan.steps.back();
            if (answers) rows = std::make_shared<Rows>(plan.columns);
            const int columns = int(plan.columns.size());
            int code = SQLITE_ROW;
            while ((code = sqlite3_step(statement)) == SQLITE_ROW)
                if (answers) readRow(statement, *rows, columns);
            if (code != SQLITE_DONE) fail(code);
            if (sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_REPREPARE, 1) > 0) moved = true;
        }
    return rows;
}

// Arguments are constants or parameters: a procedure is called, not computed.
void Engine::call(Running& running, Unit& unit) {
    QVariantList arguments;
    for (const tsql::ExpressionPtr& given : unit.statement->values[0]) {
        const tsql::Expression& value = *given;
        const QString text = QString::fromStdString(value.text);
        switch (value.kind) {
            case tsql::Expression::Null: arguments << QVariant(); break;
            case tsql::Expression::Parameter: arguments << running.parameter(value.number); break;
            case tsql::Expression::Value:
                if (value.type.isNumber())
                    arguments << (value.type.family() == tsql::Family::Whole ? QVariant(text.toLongLong())
                                                                             : QVariant(text.toDouble()));
                else
                    arguments << text;
                break;
            default: throw Error(tsql::Refused, "存储过程的参数只能是常量。");
        }
    }
    QStringList path;
    for (const std::string& part : unit.statement->target) path << QString::fromStdString(part);
    const Recordset result = running.connection.Call(path.join('.'), arguments);
    if (result.State()) running.results.push_back(result);
}

}  // namespace ado
