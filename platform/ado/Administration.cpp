/*
 * Creates installations and databases and looks after the logins. createInstallation() works
 * directly on a new master.db, the rest on the server behind an open Connection. Functions that
 * change something there take a Turn first, then check the user's rights and the input, and write
 * last, so a refused call changes nothing.
 */
#include <QDir>

#include "ado/Connection.h"
#include "ado/Engine.h"
#include "ado/Passwords.h"
#include "ado/SqliteServer.h"
#include "ado/Turn.h"

namespace ado {

namespace {

// One to 60 characters. Letters of any script pass, so “工资_2” is a name and “a b” is not.
bool isName(const QString& name) {
    return !name.isEmpty() && name.size() <= 60 &&
           std::all_of(name.begin(), name.end(), [](QChar c) { return c.isLetterOrNumber() || c == '_'; });
}

void requireLogin(Server& server, const QString& user) {
    if (!server.hasLogin(user)) throw Error(tsql::Refused, "没有用户“" + user + "”。");
}

// Shared by add() and changePassword(), so neither can store an empty password.
void store(Server& server, const QString& user, const QString& password) {
    if (password.isEmpty()) throw Error(tsql::Refused, "密码不能为空。");
    server.storePassword(user, password);
}

}  // namespace

void createInstallation(const QString& folder, const QString& password) {
    // Checked before the folder is made, so a refusal leaves nothing behind.
    if (password.isEmpty()) throw Error(tsql::Refused, "密码不能为空。");
    if (!QDir().mkpath(folder)) throw Error(tsql::NotReached, "不能建立文件夹：" + folder);
    const QString path = folder + "/master.db";
    makeDatabaseFile(path);
    SqliteServer master(path, Connection::ReadWrite);
    Sqlite& files = master.files();
    // The names compare without regard to case: “wage” can't be added beside “Wage”.
    files.direct(
        "create table \"~databases\"(id integer primary key,name text collate nocase unique,file text,working integer)");
    files.direct("create table \"~logins\"(name text collate nocase primary key,salt blob,hash blob)");
    files.direct("insert into \"~databases\"(name,file,working) values('master','',0),('tempdb','',0)");
    storePassword(files, "SA", password);
}

void createDatabase(Connection& connection, const QString& name, Use use) {
    const Turn turn;
    Logins(connection).requireAdministrator();
    if (!isName(name)) throw Error(tsql::Refused, "数据库名称只能用字母、数字和下划线。");
    connection.engine_->server().createDatabase(name, use);
}

QStringList databases(Connection& connection) {
    QStringList out;
    for (const Row row : connection.Execute("select name from master.dbo.sysdatabases order by name"))
        out << row.text(0);
    return out;
}

bool isArchive(Connection& connection, const QString& name) {
    const Turn turn;
    return connection.engine_->server().isArchive(name);
}

void Logins::requireAdministrator() const {
    // Case doesn't matter here either: who signed in as “sa” is the administrator.
    if (connection_.login().user.compare("SA", Qt::CaseInsensitive) != 0)
        throw Error(tsql::PermissionDenied, "只有管理员 SA 可以这样做。");
}

void Logins::add(const QString& user, const QString& password) {
    const Turn turn;
    requireAdministrator();
    if (!isName(user)) throw Error(tsql::Refused, "用户名只能用字母、数字和下划线。");
    Server& server = connection_.engine_->server();
    if (server.hasLogin(user)) throw Error(tsql::DuplicateKey, "用户“" + user + "”已经存在。");
    store(server, user, password);
}

void Logins::remove(const QString& user) {
    const Turn turn;
    requireAdministrator();
    // Without SA nobody could pass requireAdministrator() any more.
    if (user.compare("SA", Qt::CaseInsensitive) == 0) throw Error(tsql::Refused, "不能删除管理员 SA。");
    Server& server = connection_.engine_->server();
    requireLogin(server, user);
    server.removeLogin(user);
}

void Logins::changePassword(const QString& user, const QString& oldPassword, const QString& newPassword) {
    const Turn turn;
    Server& server = connection_.engine_->server();
    // Who changes their own password must know the old one, SA included. SA needs no old password
    // for somebody else's.
    const bool own = connection_.login().user.compare(user, Qt::CaseInsensitive) == 0;
    if (!own) requireAdministrator();
    if (own && !server.isPasswordOf(user, oldPassword)) throw Error(tsql::LoginFailed, "原密码错误！");
    // Matters when SA names a user: add() stores a new login through the same store(), so an
    // unknown name must stop here.
    requireLogin(server, user);
    store(server, user, newPassword);
}

}  // namespace ado
