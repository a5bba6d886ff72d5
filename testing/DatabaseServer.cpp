#include "testing/DatabaseServer.h"

#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <stdexcept>

#include "ado/Postgres.h"
#include "ado/PostgresSetup.h"
#include "testing/Relay.h"

namespace testing {

void startServer(const QString& folder, int port) {
    qputenv("PGUSER", "keeper");
    qputenv("PGPASSWORD", "keeper");
    QStringList where{folder};
    if (port) where << QString::number(port);
    if (QProcess::execute(SUITE_SOURCE "/testing/server", where) != 0)
        throw std::runtime_error("no database server");
}

// All tests of one "./test" share a server. A program that runs alone has its own.
static QString startedServer() {
    const QString shared = SUITE_SERVER;
    if (QFile::exists(shared + "/.s.PGSQL.5432")) return shared;
    const QString own =
        QDir::tempPath() + "/suite-server-" + QString::number(QCoreApplication::applicationPid());
    startServer(own);
    return own;
}

static QString addressOf(const QString& installation, const QString& folder) {
    return "postgresql:///" + installation + "?host=" + folder;
}

ServerInstallation::ServerInstallation() {
    static const QString folder = relayTo(startedServer());
    static int number = 0;
    qputenv("PGUSER", "keeper");
    qputenv("PGPASSWORD", "keeper");
    address_ = addressOf(QString("t%1_%2").arg(getpid()).arg(++number), folder);
    folder_ = folder;
}

// Copying a database takes a moment, making the sample some seconds. Its logins stay behind.
void ServerInstallation::copySample(const QString& password) {
    const QString name = ado::installationName(address_), sample = addressOf("sample", folder_);
    const std::string quoted = tsql::quoted(name.toStdString());
    ado::Postgres server(address_, {}, {}, "postgres");
    if (PQntuples(server.direct("select from pg_database where datname='sample'").get()) == 0) {
        qputenv("SUITE_PASSWORD", password.toUtf8());
        if (QProcess::execute(SUITE_BUILD "/bin/suitedb", {"create", sample, "--sample", "--year", "2026"}) !=
            0)
            throw std::runtime_error("no sample installation on the server");
    }
    server.direct("create database " + quoted + " template sample strategy file_copy");
    server.direct("create role " + quoted + " in role sample");
    server.direct("grant connect,temporary on database " + quoted + " to " + quoted +
                  ";grant create on database " + quoted + " to suite_owner");
    ado::Postgres own(address_, {}, {});
    own.direct(
        "create or replace function suite.office() returns text language sql immutable as $$ select '" +
        name.toStdString() + "' $$");
    for (const char* user : {"SA", "LI", "WANG"}) ado::storeServerLogin(own, name, user, password);
}

ServerInstallation::~ServerInstallation() {
    ado::removeServerInstallation(address_);
}

}  // namespace testing
