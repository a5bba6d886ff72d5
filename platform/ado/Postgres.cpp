/*
 * Speaks to a PostgreSQL server through one libpq connection that stands in pipeline mode between
 * calls. run() sends a batch of commands, ends it with a sync and gathers the results in the same
 * order; direct() and copyIn() leave the pipeline for their command and enter it again. Server
 * errors go through fail(), which turns the SQLSTATE into the numbers of Error; a lost connection
 * ends in failBroken(), after which requireOpen() refuses further work. The free functions at the
 * end read cells from results in text form.
 */
#include "ado/Postgres.h"

#include <poll.h>

#include <QMap>
#include <QUrl>
#include <QUrlQuery>
#include <array>
#include <cstring>

#include "ado/Connection.h"
#include "ado/Patience.h"
#include "ado/Turn.h"

namespace ado {

using tsql::Code;

namespace {

constexpr auto lost = "与数据库服务器的连接已中断，没有保存的内容需要重新录入。请重新登录。";

// What the server itself calls the types; these numbers never change.
Oid typeOf(Code code) {
    switch (code) {
        case Code::Int: return 20;
        case Code::Float: return 701;
        case Code::DateTime: return 1114;
        case Code::VarBinary: return 17;
        default: return 25;
    }
}

Oid listOf(Oid type) {
    switch (type) {
        case 20: return 1016;
        case 701: return 1022;
        case 1114: return 1115;
        default: return 1009;
    }
}

std::string numberText(const Rows::Cell& cell) {
    // 17 digits bring a finite double back exactly: 0.1 goes as 0.10000000000000001.
    return cell.kind == Rows::Whole ? std::to_string(cell.whole)
                                    : QByteArray::number(cell.real, 'g', 17).toStdString();
}

QString field(const PGresult* result, int code) {
    // A field that the server didn't send comes as null and gives an empty text, which fail()
    // tests for.
    return QString::fromUtf8(PQresultErrorField(result, code));
}

// Before anybody is let in, all that is known is the SQLSTATE.
[[noreturn]] void refuseLogin(PGconn* session, const QString& database, bool isAdministrator) {
    // The message belongs to the session, so it is copied before PQfinish(). The session must be
    // closed here, because the destructor doesn't run for a constructor that throws. The states
    // stand in the text because the constructor sets the verbosity to SQLSTATE while it logs in.
    const QString told = QString::fromUtf8(PQerrorMessage(session)).trimmed();
    PQfinish(session);
    const auto says = [&](const char* state) { return told.contains(state); };
    if (isAdministrator && (says("28P01") || says("28000") || says("no password supplied")))
        throw Error(
            tsql::LoginFailed,
            "这要由数据库服务器的管理员来做：请在服务器上用 sudo -u postgres 运行，或设置 PGUSER 和 PGPASSWORD。");
    if (says("28P01") || says("28000")) throw Error(tsql::LoginFailed, "用户名或密码错误！");
    if (says("3D000") || says("42501"))
        throw Error(tsql::Refused, "数据库服务器上没有安装“" + database + "”，或者您不能使用它。");
    throw Error(tsql::NotReached, "无法连接数据库服务器（" + told + "）。");
}

}  // namespace

bool isServerAddress(const QString& server) {
    return server.startsWith("postgresql://", Qt::CaseInsensitive) ||
           server.startsWith("postgres://", Qt::CaseInsensitive);
}

QString installationName(const QString& address) {
    const QString name = QUrl(address).path().mid(1);
    if (name.isEmpty()) throw Error(tsql::Refused, "请按 postgresql://服务器/名称 填写服务器。");
    return name;
}

Postgres::Postgres(const QString& address, const QString& user, const QString& password,
                   const QString& database) {
    const QUrl url(address);
    const QUrlQuery query(url);
    const QString host = query.hasQueryItem("host") ? query.queryItemValue("host", QUrl::FullyDecoded)
                                                    : url.host(QUrl::FullyDecoded);
    // libpq takes a host that begins with a slash for the folder of a Unix socket. Such a
    // connection doesn't leave the machine and goes without TLS.
    const bool isLocal = host.isEmpty() || host.startsWith('/');
    const QString name = database.isEmpty() ? installationName(address) : database;
    // Empty values are left out below, and libpq then takes its environment variables or defaults.
    // A silent peer is given up after 60 + 4 × 15 = 120 seconds, and lock_timeout is the same 40
    // seconds as Patience::usual.
    QMap<QByteArray, QString> settings{
        {"host", host},
        {"port", url.port() > 0 ? QString::number(url.port()) : query.queryItemValue("port")},
        {"user", user.isEmpty() ? url.userName(QUrl::FullyDecoded) : user},
        {"password", password},
        {"dbname", name},
        {"client_encoding", "UTF8"},
        {"application_name", "suite"},
        {"connect_timeout", "15"},
        // A machine that vanished is noticed within two minutes, on both sides.
        {"keepalives_idle", "60"},
        {"keepalives_interval", "15"},
        {"keepalives_count", "4"},
        {"options",
         // The tables that matter are in memory, so an index costs no more than reading along.
         "-c jit=off -c work_mem=64MB -c temp_buffers=64MB -c random_page_cost=1.1 "
         "-c default_statistics_target=10 -c lock_timeout=40s -c standard_conforming_strings=on "
         "-c datestyle=ISO,MDY -c search_path=suite -c tcp_keepalives_idle=60 -c tcp_keepalives_interval=15 "
         "-c tcp_keepalives_count=4"},
        {"gssencmode", "disable"},
        {"sslmode", isLocal ? "disable" : "require"},
    };
    // Whoever names a certificate wants the server to have it, for its very name.
    if (const QString certificate = query.queryItemValue("sslrootcert", QUrl::FullyDecoded);
        !isLocal && !certificate.isEmpty()) {
        settings["sslrootcert"] = certificate;
        settings["sslmode"] = "verify-full";
    }
    // The password is proven to the server that knows it, through this very line: nobody can stand between.
    if (!isLocal && !user.isEmpty()) settings["channel_binding"] = "require";
    std::vector<QByteArray> texts;
    std::vector<const char*> keys, values;
    for (auto each = settings.cbegin(); each != settings.cend(); ++each) {
        if (each.value().isEmpty()) continue;
        texts.push_back(each.value().toUtf8());
        keys.push_back(each.key().constData());
    }
    // Pointers are taken only when texts is complete. Keys and texts grew in step, so each value
    // meets its key; libpq finds the end by the null in each list.
    for (const QByteArray& text : texts) values.push_back(text.constData());
    keys.push_back(nullptr), values.push_back(nullptr);

    // The 0 makes libpq take dbname for a plain name, even if it looks like a connection string.
    session_ = PQconnectStartParams(keys.data(), values.data(), 0);
    if (!session_ || PQstatus(session_) == CONNECTION_BAD) refuseLogin(session_, name, user.isEmpty());
    PQsetErrorVerbosity(session_, PQERRORS_SQLSTATE);
    // The first round waits for writing, as libpq requires after the start. connect_timeout has no
    // effect with PQconnectPoll(), so each step has its own limit of 20 seconds.
    for (PostgresPollingStatusType state = PGRES_POLLING_WRITING; state != PGRES_POLLING_OK;
         state = PQconnectPoll(session_)) {
        if (state == PGRES_POLLING_FAILED) refuseLogin(session_, name, user.isEmpty());
        pollfd wait{PQsocket(session_), short(state == PGRES_POLLING_READING ? POLLIN : POLLOUT), 0};
        if (poll(&wait, 1, 20'000) <= 0) {
            PQfinish(session_);
            throw Error(tsql::NotReached, "数据库服务器没有回答：" + host);
        }
    }
    PQsetErrorVerbosity(session_, PQERRORS_DEFAULT);
    // Without this libpq would write the server's notices to stderr.
    PQsetNoticeProcessor(
        session_, [](void*, const char*) {}, nullptr);
    PQenterPipelineMode(session_);
}

Postgres::~Postgres() {
    PQfinish(session_);
}

void Postgres::failBroken() {
    // Nothing here sets it back: the object stays unusable, and requireOpen() throws the same
    // error from now on.
    broken_ = true;
    state_.clear();
    throw Error(tsql::NotReached, lost);
}

// Its last words come first, then the end.
bool Postgres::isAlive() {
    for (int i = 0; i < 2 && !broken_; ++i)
        broken_ = !PQconsumeInput(session_) || PQstatus(session_) == CONNECTION_BAD;
    return !broken_;
}

void Postgres::requireOpen() {
    if (broken_) failBroken();
}

void Postgres::fail(const PGresult* result) {
    const QString state = field(result, PG_DIAG_SQLSTATE), told = field(result, PG_DIAG_MESSAGE_PRIMARY);
    // A missing result has no state either and so counts as a lost connection. 57P01, a server
    // being shut down, belongs here too, while 57014, a cancelled command, doesn't begin with 57P
    // and is handled below.
    if (state.isEmpty() || state.startsWith("08") || state.startsWith("57P") ||
        PQstatus(session_) == CONNECTION_BAD)
        failBroken();
    state_ = state.toStdString();
    const QString name = field(result, PG_DIAG_CONSTRAINT_NAME);
    if (state == "23505" || state == "23P01") {
        // A constraint with this prefix belongs to the server's own catalogs: the clash is over
        // the name of an object, not over a row of data.
        if (name.startsWith("pg_")) throw Error(tsql::Refused, "已经有这个名称的表或视图。");
        throw Error(tsql::DuplicateKey,
                    "此关键字的数据已经存在（" + field(result, PG_DIAG_TABLE_NAME) + "）。", Error::Makers);
    }
    if (state == "23502")
        throw Error(tsql::MissingValue, "必须填写的列没有值（" + field(result, PG_DIAG_COLUMN_NAME) + "）。",
                    Error::Makers);
    if (state.startsWith("22")) throw Error(tsql::CannotConvert, told);
    if (state == "57014") throw stopped();
    // Who belongs to the office may look into all its schemas.
    if ((state == "42704" && told.startsWith("role ")) ||
        (state == "42501" && told.startsWith("permission denied for schema ")))
        throw Error(tsql::PermissionDenied, "您的用户已被删除，请与系统管理员联系。");
    // Must follow the test above, which first takes out the 42501 about a schema.
    if (state == "42501") throw Error(tsql::PermissionDenied, "您没有这样做的权限（" + told + "）。");
    if (state == "55P03" || state == "40P01")
        throw Error(tsql::TimedOut, "其他程序正在写数据库，等待超时，请稍后再试。");
    if (state == "42P07") throw Error(tsql::Refused, "已经有这个名称的表或视图（" + told + "）。");
    if (state == "53100") throw Error(tsql::NotReached, "数据库服务器的磁盘已满，数据没有写入。");
    throw Error(tsql::Refused, "数据库拒绝了这个语句：" + told, Error::Makers);
}

void Postgres::sendLists(const Command& command) {
    const Rows& rows = *command.rows;
    const size_t count = rows.columns().size();
    std::vector<Oid> types(count);
    // Each column travels as one array literal, so the count of parameters doesn't grow with the
    // rows: 1, null, 2 becomes {1,NULL,2}.
    std::vector<std::string> texts(count, "{");
    std::vector<const char*> values(count);
    for (size_t i = 0; i < count; ++i) {
        types[i] = listOf(typeOf((*command.types)[i]));
        std::string& out = texts[i];
        for (int row = 0; row < rows.count(); ++row) {
            if (row) out += ',';
            const Rows::Cell& cell = rows.cell(row, int(i));
            if (cell.kind == Rows::Null) {
                out += "NULL";
            } else if (cell.kind != Rows::Text) {
                out += numberText(cell);
            } else {
                // In quotes a comma or the word NULL stays part of the text; a"b becomes "a\"b".
                out += '"';
                for (const char c : rows.bytes(cell)) {
                    if (c == '"' || c == '\\') out += '\\';
                    out += c;
                }
                out += '"';
            }
        }
        out += '}';
        values[i] = out.c_str();
    }
    if (!PQsendQueryParams(session_, command.text.c_str(), int(count), types.data(), values.data(), nullptr,
                           nullptr, 0))
        failBroken();
}

void Postgres::send(const Command& command) {
    if (command.way == Command::Lists) return sendLists(command);
    const size_t count = command.rows ? command.rows->columns().size() : 0;
    std::vector<Oid> types(count);
    std::vector<std::string> texts(count);
    std::vector<const char*> values(count);
    std::vector<int> lengths(count), formats(count);
    for (size_t i = 0; i < count; ++i) {
        types[i] = typeOf((*command.types)[i]);
        if (command.way == Command::Prepare) continue;
        const Rows::Cell& cell = command.rows->cell(command.row, int(i));
        switch (cell.kind) {
            // values[i] stays nullptr, which libpq sends as null; an empty text has a pointer and
            // the length 0.
            case Rows::Null: continue;
            case Rows::Whole:
            case Rows::Real: texts[i] = numberText(cell); break;
            default:
                texts[i] = command.rows->bytes(cell);
                // Bytes as they are: a text with the sign 0 is refused, not cut.
                formats[i] = types[i] == typeOf(Code::VarBinary) || types[i] == typeOf(Code::VarChar);
        }
        values[i] = texts[i].data();
        lengths[i] = int(texts[i].size());
    }
    // The 0 at the end of both query calls asks for results as text, which readRow() relies on.
    const int sent =
        command.way == Command::Prepare
            ? PQsendPrepare(session_, command.name.c_str(), command.text.c_str(), int(count), types.data())
        : command.way == Command::Prepared
            ? PQsendQueryPrepared(session_, command.name.c_str(), int(count), values.data(), lengths.data(),
                                  formats.data(), 0)
            : PQsendQueryParams(session_, command.text.c_str(), int(count), types.data(), values.data(),
                                lengths.data(), formats.data(), 0);
    if (!sent) failBroken();
}

// Returns when the next result can be fetched without blocking. A stop only asks the server to
// cancel; the loop goes on until an answer comes, because the command may still finish. True says
// that a cancel was tried, not that it worked.
bool Postgres::wait(bool isForOthers) {
    constexpr int betweenLooks = 20;  // milliseconds
    bool isStopped = false;
    const qint64 since = isForOthers ? Patience::clock() : 0;
    while (PQisBusy(session_)) {
        if (isForOthers) Patience::tell(since);
        pollfd socket{PQsocket(session_), POLLIN, 0};
        if (poll(&socket, 1, betweenLooks) > 0) {
            if (!PQconsumeInput(session_)) failBroken();
        } else if (Turn::takeStop()) {
            const std::unique_ptr<PGcancel, decltype(&PQfreeCancel)> cancel(PQgetCancel(session_),
                                                                            PQfreeCancel);
            std::array<char, 256> reason;
            PQcancel(cancel.get(), reason.data(), int(reason.size()));
            isStopped = true;
        }
    }
    return isStopped;
}

// One result per command, in order, or an exception. Say the third of five commands fails: two
// results are kept and "done" becomes 2, the server skips the last two as aborted, and the loop
// still reads on to the sync, so that the connection is ready for the next batch. Only then does
// fail() throw.
std::vector<Postgres::Result> Postgres::run(const std::vector<Command>& commands, size_t* done) {
    requireOpen();
    state_.clear();
    const auto isLock = [&](size_t i) { return i < commands.size() && commands[i].text.starts_with(lock); };
    for (size_t i = 0; i < commands.size(); ++i) {
        send(commands[i]);
        // For A, lock, B the flushes stand after A and after the lock. The server could otherwise
        // hold A's result back, and waiting for A couldn't be told from waiting for the lock.
        if (isLock(i) || isLock(i + 1)) PQsendFlushRequest(session_);  // we hear when it waits and has it
    }
    if (!PQpipelineSync(session_)) failBroken();
    std::vector<Result> out;
    Result failure;
    bool isStopped = false;
    for (;;) {
        // Each success adds one result, so out.size() is the index of the command now awaited.
        // After a failure the rest is only skipped and waits for nobody.
        isStopped |= wait(!failure && isLock(out.size()));
        Result result(PQgetResult(session_));
        if (!result) {
            if (PQstatus(session_) == CONNECTION_BAD) failBroken();
            continue;  // between two commands
        }
        const ExecStatusType status = PQresultStatus(result.get());
        if (status == PGRES_PIPELINE_SYNC) break;
        if (status == PGRES_FATAL_ERROR && !failure) {
            if (done) *done = out.size();
            failure = std::move(result);
            if (PQstatus(session_) == CONNECTION_BAD) break;
        } else if (status != PGRES_PIPELINE_ABORTED) {
            out.push_back(std::move(result));
        }
    }
    if (failure) fail(failure.get());
    // Reached only if no command failed: the cancel came too late.
    if (isStopped) Turn::missStop();
    if (done) *done = out.size();
    return out;
}

Postgres::Result Postgres::run(const std::string& command) {
    return std::move(run(std::vector<Command>{{command}}).front());
}

Postgres::Result Postgres::direct(const std::string& text) {
    requireOpen();
    // PQexec() isn't allowed in pipeline mode, and the mode can be left only with no results
    // pending, which run() sees to by reading up to the sync. It is entered again before fail()
    // can throw.
    PQexitPipelineMode(session_);
    Result result(PQexec(session_, text.c_str()));
    PQenterPipelineMode(session_);
    if (!result || PQresultStatus(result.get()) == PGRES_FATAL_ERROR) fail(result.get());
    return result;
}

// next() fills the portion and returns false at the end; what it leaves there with false isn't
// sent. If the server refuses the command, next() isn't called at all.
void Postgres::copyIn(const std::string& command, const std::function<bool(std::string& portion)>& next) {
    requireOpen();
    PQexitPipelineMode(session_);
    Result result(PQexec(session_, command.c_str()));
    if (PQresultStatus(result.get()) == PGRES_COPY_IN) {
        for (std::string portion; next(portion); portion.clear())
            if (PQputCopyData(session_, portion.data(), int(portion.size())) != 1) failBroken();
        PQputCopyEnd(session_, nullptr);
        result.reset(PQgetResult(session_));
        // libpq takes the command for finished only when it has given null.
        while (const Result more{PQgetResult(session_)}) {
        }
    }
    PQenterPipelineMode(session_);
    if (!result || PQresultStatus(result.get()) == PGRES_FATAL_ERROR) fail(result.get());
}

std::string Postgres::encrypted(const QString& password, const QString& role) {
    // The hash is made on this side, so the password itself isn't sent. With the method named,
    // libpq needn't ask the server for it, which it couldn't do in pipeline mode.
    const std::unique_ptr<char, decltype(&PQfreemem)> out(
        PQencryptPasswordConn(session_, password.toUtf8().constData(), role.toUtf8().constData(),
                              "scram-sha-256"),
        PQfreemem);
    if (!out) throw Error(tsql::Refused, "这个密码不能使用。");
    return out.get();
}

std::string textOf(const PGresult* result, int row, int column) {
    return {PQgetvalue(result, row, column), size_t(PQgetlength(result, row, column))};
}

QByteArray bytesOf(const PGresult* result, int row, int column) {
    // The text form \x4142 gives the two bytes AB. The size comes from the unescaping, as the
    // bytes may contain 0.
    const char* text = PQgetvalue(result, row, column);
    size_t size = 0;
    const std::unique_ptr<unsigned char, decltype(&PQfreemem)> raw(
        PQunescapeBytea(reinterpret_cast<const unsigned char*>(text), &size), &PQfreemem);
    return {reinterpret_cast<const char*>(raw.get()), qsizetype(size)};
}

// Adds one cell for each column, so the result must have the columns of "rows" in the same order.
void readRow(const PGresult* result, int row, Rows& rows) {
    constexpr Oid truth = 16, bytes = 17;
    const std::vector<tsql::Column>& columns = rows.columns();
    for (int i = 0; i < int(columns.size()); ++i) {
        if (PQgetisnull(result, row, i)) {
            rows.addNull();
            continue;
        }
        const char* text = PQgetvalue(result, row, i);
        const size_t length = size_t(PQgetlength(result, row, i));
        const Oid type = PQftype(result, i);
        const tsql::Family family = columns[size_t(i)].type.family();
        // The server's type goes before the declared one: truth values come as "t" or "f", and
        // strtoll() would make 0 of both.
        if (type == truth) {
            rows.addWhole(*text == 't');
        } else if (type == bytes) {
            const QByteArray raw = bytesOf(result, row, i);
            rows.addBytes(Rows::Binary, raw.constData(), size_t(raw.size()));
        } else if (family == tsql::Family::Whole || family == tsql::Family::Bit) {
            rows.addWhole(std::strtoll(text, nullptr, 10));
        } else if (family == tsql::Family::Exact || family == tsql::Family::Approximate) {
            rows.addReal(std::strtod(text, nullptr));
        } else {
            rows.addBytes(Rows::Text, text, length);
        }
    }
}

}  // namespace ado
