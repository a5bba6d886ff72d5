#include "ado/PostgresSetup.h"

#include <QFile>

#include "ado/Postgres.h"
#include "tsql/PostgresNames.h"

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

void finishSetup(Postgres& server, const std::string& name) {
    server.direct("begin");
    server.direct("create schema suite");
    server.direct("create extension citext schema suite");
    server.direct(functions());
    // Each function looks for names in the suite's own schema, whoever calls it.
    server.direct(R"(do $$ declare f record; begin
for f in select p.oid::regprocedure r,p.prosecdef,p.prolang,p.proname from pg_proc p join pg_roles o on o.oid=p.proowner
 where p.pronamespace='suite'::regnamespace and not exists(select from pg_depend d where d.objid=p.oid and d.deptype='e') loop
 if f.prosecdef then execute format('alter function %s set search_path=pg_catalog,suite,pg_temp',f.r); end if;
 execute format('alter function %s owner to %I',f.r,case when f.proname in ('store_login','remove_login') then 'suite_keeper' else 'suite_owner' end);
end loop; end $$)");
    server.direct(
        "alter table suite.databases owner to suite_owner; alter table suite.owners owner to suite_owner;"
        "revoke all on schema public from public; grant usage on schema suite to " +
        name + ",suite_keeper,suite_owner; grant select on suite.databases,suite.owners to " + name +
        ",suite_keeper; revoke usage on language plpgsql,sql from public;"
        "grant usage on language plpgsql,sql to suite_owner,suite_keeper;"
        "grant create on database " +
        name +
        " to suite_owner;"
        "select suite.make_database('master',false); select suite.make_database('tempdb',true);");
    server.direct("commit");
}

}  // namespace

QString roleOf(const QString& installation, const QString& user) {
    return installation + "." + user.toLower();
}

void createServerInstallation(const QString& address, const QString& password) {
    const QString installation = installationName(address);
    const std::string name = quotedName(installation);
    Postgres server(address, {}, {}, "postgres");
    const auto found =
        server.direct("select 1 from pg_database where datname=" + tsql::literal(installation.toStdString()));
    if (PQntuples(found.get()) > 0)
        throw Error(tsql::Refused, "数据库服务器上已经有“" + installation + "”。");
    server.direct(roles);
    server.direct("create role " + name + " nologin");
    try {
        server.direct("create database " + name + " template template0 encoding 'UTF8' locale 'C'");
        server.direct("revoke all on database " + name + " from public");
        server.direct("grant connect,temporary on database " + name + " to " + name);
        Postgres own(address, {}, {});
        finishSetup(own, name);
        own.run("select suite.store_login('SA'," +
                tsql::literal(own.encrypted(password, roleOf(installation, "SA"))) + ")");
    } catch (const Error&) {
        removeServerInstallation(address);
        throw;
    }
}

void removeServerInstallation(const QString& address) {
    const std::string name = installationName(address).toStdString();
    Postgres server(address, {}, {}, "postgres");
    server.direct("drop database if exists " + tsql::quoted(name) + " with (force)");
    const auto members =
        server.direct("select quote_ident(rolname) from pg_roles where rolname=" + tsql::literal(name) +
                      " or starts_with(rolname," + tsql::literal(name + ".") + ")");
    for (int i = 0; i < PQntuples(members.get()); ++i)
        server.direct("drop role " + textOf(members.get(), i, 0));
}

}  // namespace ado
