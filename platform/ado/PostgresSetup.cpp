/*
 * Creates an installation as a database of its own on a PostgreSQL server, stores its logins and
 * removes it again. Creation goes through two sessions: the first, in the database "postgres",
 * makes the roles and the database, the second fills the new database with the schema, the
 * extension and the functions. A failure after the group role exists takes back what was made and
 * passes the error on. storeServerLogin calls a function from that second step, so the
 * installation has to be prepared first.
 */
#include "ado/PostgresSetup.h"

#include <QFile>

#include "ado/Postgres.h"
#include "tsql/PostgresNames.h"

// Q_INIT_RESOURCE can't be used inside a namespace, hence this function outside of ado.
static void initialiseFunctions() {
    Q_INIT_RESOURCE(ado);
}

namespace ado {

namespace {

// Roles belong to the whole server. "suite_keeper" makes logins and "suite_owner" has the tables; nobody can
// log in as one of them. Each installation has a role of its own name, to which its logins belong.
constexpr auto roles = R"(do $$ begin
perform pg_advisory_xact_lock(5120);
if not exists(select from pg_roles where rolname='suite_keeper') then create role suite_keeper nologin createrole; end if;
if not exists(select from pg_roles where rolname='suite_owner') then create role suite_owner nologin; end if;
end $$;)";

std::string functions() {
    initialiseFunctions();
    QFile file(":/ado/postgres.sql");
    if (!file.open(QFile::ReadOnly)) qFatal("postgres.sql is not part of the program");
    return file.readAll().toStdString();
}

std::string quotedName(const QString& name) {
    return tsql::quoted(name.toStdString());
}

// Drops the database only: another one may need the logins.
void dropDatabase(Postgres& server, const QString& installation) {
    server.direct("drop database if exists " + quotedName(installation) + " with (force)");
}

}  // namespace

QString roleOf(const QString& office, const QString& user) {
    return user.isEmpty() ? QString()
                          : office + "." + QString::fromStdString(tsql::lower(user.toStdString()));
}

bool hasServerInstallation(Postgres& server, const QString& name) {
    const auto found =
        server.direct("select 1 from pg_database where datname=" + tsql::literal(name.toStdString()));
    return PQntuples(found.get()) > 0;
}

void prepareServerInstallation(const QString& address, const QString& office) {
    // The limit counts bytes: 13 Chinese characters take 39 and pass, 14 take 42 and are refused.
    // PostgreSQL keeps 63 bytes of a name, which leaves 22 for the user behind the dot.
    const QString installation = installationName(address), owner = office.isEmpty() ? installation : office;
    // Logins begin with it and a dot, and the server cuts long names without a word.
    if (owner.contains('.') || owner.toUtf8().size() > 40)
        throw Error(tsql::Refused, "安装的名称不能有“.”，也不能太长：" + owner);
    const std::string name = quotedName(installation), group = quotedName(owner);
    Postgres server(address, {}, {}, "postgres");
    if (hasServerInstallation(server, installation))
        throw Error(tsql::Refused, "数据库服务器上已经有“" + installation + "”。");
    server.direct(roles);
    // With an office given, its role must exist already, since the grant below names it.
    if (office.isEmpty()) server.direct("create role " + group + " nologin");
    try {
        // Only template0 may be copied with an encoding or locale that differs from the
        // template's.
        server.direct("create database " + name + " template template0 encoding 'UTF8' locale 'C'");
        server.direct("revoke all on database " + name +
                      " from public; grant connect,temporary on database " + name + " to " + group);
        Postgres own(address, {}, {});
        own.direct(
            "begin; create schema suite; create extension citext schema suite;"
            "create function suite.office() returns text language sql immutable as $$ select " +
            tsql::literal(owner.toStdString()) + " $$;" + functions() + "commit");
    } catch (const Error&) {
        // Without an office the group role was made here and goes too. Otherwise role and logins
        // belong to the other installation and must stay.
        office.isEmpty() ? removeServerInstallation(address) : dropDatabase(server, installation);
        throw;
    }
}

void storeServerLogin(Postgres& server, const QString& office, const QString& user, const QString& password) {
    server.run("select suite.store_login(" + tsql::literal(user.toStdString()) + "," +
               tsql::literal(server.encrypted(password, roleOf(office, user))) + ")");
}

void createServerInstallation(const QString& address, const QString& password) {
    prepareServerInstallation(address);
    Postgres server(address, {}, {});
    storeServerLogin(server, installationName(address), "SA", password);
}

void removeServerInstallation(const QString& address) {
    Postgres server(address, {}, {}, "postgres");
    removeServerInstallation(server, installationName(address));
}

void removeServerInstallation(Postgres& server, const QString& name) {
    const std::string plain = name.toStdString();
    dropDatabase(server, name);
    // The database goes first, because a role that still has rights on one can't be dropped. For
    // "firma" this finds "firma" and "firma.li", but not "firma2".
    const auto members = server.direct(
        "select string_agg(quote_ident(rolname),',') from pg_roles where rolname=" + tsql::literal(plain) +
        " or starts_with(rolname," + tsql::literal(plain + ".") + ")");
    if (const std::string logins = textOf(members.get(), 0, 0); !logins.empty())
        server.direct("drop role " + logins);
}

}  // namespace ado
