#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <sqlite3.h>

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QHash>
#include <QThread>

#include "ado/Connection.h"
#include "ado/Engine.h"
#include "ado/Passwords.h"

namespace ado {

namespace {

constexpr int rounds = 210'000;

QByteArray randomBytes(int count) {
    QByteArray out(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(out.data()), count) != 1)
        throw Error(tsql::NotReached, "系统不能提供随机数。");
    return out;
}

QByteArray hashed(const QString& password, const QByteArray& salt) {
    const QByteArray bytes = password.toUtf8();
    QByteArray out(32, '\0');
    PKCS5_PBKDF2_HMAC(bytes.constData(), int(bytes.size()),
                      reinterpret_cast<const unsigned char*>(salt.constData()), int(salt.size()), rounds,
                      EVP_sha256(), int(out.size()), reinterpret_cast<unsigned char*>(out.data()));
    return out;
}

bool equal(const QByteArray& a, const QByteArray& b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.constData(), b.constData(), size_t(a.size())) == 0;
}

bool isName(const QString& name) {
    return !name.isEmpty() && name.size() <= 60 &&
           std::all_of(name.begin(), name.end(), [](QChar c) { return c.isLetterOrNumber() || c == '_'; });
}

// Guessing takes its time.
bool refused() {
    QThread::msleep(1000);
    return false;
}

bool hasLogin(Engine& engine, const QString& user) {
    return engine.files()
               .direct("select 1 from main.\"~logins\" where name=? collate nocase", {user})
               .RecordCount() > 0;
}

void requireLogin(Engine& engine, const QString& user) {
    if (!hasLogin(engine, user)) throw Error(tsql::Refused, "没有用户“" + user + "”。");
}

void makeDatabase(const QString& path) {
    if (QFile::exists(path)) throw Error(tsql::Refused, "文件已经存在：" + path);
    const std::shared_ptr<Engine> file = Engine::ofFile(path, Connection::Create);
    file->files().direct("create table \"~lock\"(n integer)");
}

}  // namespace

bool isPasswordOf(Engine& engine, const QString& user, const QString& password) {
    const Recordset found =
        engine.files().direct("select salt,hash from main.\"~logins\" where name=? collate nocase", {user});
    if (found.RecordCount() == 0) {
        (void)hashed(password, "no such user");  // takes as long as a wrong password
        return refused();
    }
    const QByteArray salt = found.at(0).value(0).toByteArray(), hash = found.at(0).value(1).toByteArray();
    // A program opens several connections with one login; the slow hash is needed once.
    static const QByteArray secret = randomBytes(32);
    static QHash<QByteArray, QByteArray> proven;
    const QByteArray quick = QCryptographicHash::hash(secret + password.toUtf8(), QCryptographicHash::Sha256);
    if (proven.contains(hash)) return equal(proven[hash], quick) || refused();
    if (!equal(hashed(password, salt), hash)) return refused();
    proven[hash] = quick;
    return true;
}

void storePassword(Engine& engine, const QString& user, const QString& password) {
    if (password.isEmpty()) throw Error(tsql::Refused, "密码不能为空。");
    const QByteArray salt = randomBytes(16);
    engine.files().direct("insert or replace into main.\"~logins\"(name,salt,hash) values(?,?,?)",
                          {user.toUpper(), salt, hashed(password, salt)});
}

void createInstallation(const QString& folder, const QString& password) {
    if (!QDir().mkpath(folder)) throw Error(tsql::NotReached, "不能建立文件夹：" + folder);
    const QString path = folder + "/master.db";
    makeDatabase(path);
    const std::shared_ptr<Engine> master = Engine::ofFile(path, Connection::ReadWrite);
    master->files().direct(
        "create table \"~databases\"(id integer primary key,name text collate nocase unique,file text,working integer)");
    master->files().direct(
        "create table \"~logins\"(name text collate nocase primary key,salt blob,hash blob)");
    master->files().direct(
        "insert into \"~databases\"(name,file,working) values('master','',0),('tempdb','',0)");
    storePassword(*master, "SA", password);
}

void createDatabase(Connection& connection, const QString& name, Use use) {
    Logins(connection).requireAdministrator();
    if (!isName(name)) throw Error(tsql::Refused, "数据库名称只能用字母、数字和下划线。");
    const std::shared_ptr<Engine> engine = Engine::ofInstallation(connection.login().server);
    const QString file = name.toLower() + ".db";
    makeDatabase(connection.login().server + "/" + file);
    engine->files().direct("insert into main.\"~databases\"(name,file,working) values(?,?,?)",
                           {name, file, use == Use::Working});
    engine->files().attachDatabases();
}

QStringList databases(Connection& connection) {
    QStringList out;
    for (const Row row : connection.Execute("select name from master.dbo.sysdatabases order by name"))
        out << row.text(0);
    return out;
}

bool isArchive(Connection& connection, const QString& name) {
    const Recordset row =
        Engine::ofInstallation(connection.login().server)
            ->files()
            .direct("select working from main.\"~databases\" where name=? collate nocase", {name});
    return row.RecordCount() > 0 && row.row().integer(0) == 0;
}

void Logins::requireAdministrator() const {
    if (connection_.login().user.compare("SA", Qt::CaseInsensitive) != 0)
        throw Error(tsql::PermissionDenied, "只有管理员 SA 可以这样做。");
}

void Logins::add(const QString& user, const QString& password) {
    requireAdministrator();
    if (!isName(user)) throw Error(tsql::Refused, "用户名只能用字母、数字和下划线。");
    if (hasLogin(*connection_.engine_, user)) throw Error(tsql::DuplicateKey, "用户“" + user + "”已经存在。");
    storePassword(*connection_.engine_, user, password);
}

void Logins::remove(const QString& user) {
    requireAdministrator();
    if (user.compare("SA", Qt::CaseInsensitive) == 0) throw Error(tsql::Refused, "不能删除管理员 SA。");
    requireLogin(*connection_.engine_, user);
    connection_.engine_->files().direct("delete from main.\"~logins\" where name=? collate nocase", {user});
}

void Logins::changePassword(const QString& user, const QString& oldPassword, const QString& newPassword) {
    const bool own = connection_.login().user.compare(user, Qt::CaseInsensitive) == 0;
    if (!own) requireAdministrator();
    if (own && !isPasswordOf(*connection_.engine_, user, oldPassword))
        throw Error(tsql::LoginFailed, "原密码错误！");
    requireLogin(*connection_.engine_, user);
    storePassword(*connection_.engine_, user, newPassword);
}

}  // namespace ado
