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
    static const auto keeper = std::make_shared<ado::Postgres>(address_, QString(), QString(), "postgres");
    keeper_ = keeper;
}

// Copying a database takes a moment, making the sample some seconds. Its logins stay behind, and new ones are
// made without a session in the copy, which would cost as much as the copy.
void ServerInstallation::copySample() {
    // "sample", mixed once in place of 4096 times.
    constexpr auto password =
        "SCRAM-SHA-256$1:c3VpdGU=$Ckub+LijDHWaHQjOaa07/ZyJR32kg7tZUeRqMeTGYl0=:"
        "GRZLEX7ZgV15/PN7KRy91IlLPqZK5uZY/7UVUmte3WU=";
    const QString name = ado::installationName(address_);
    const std::string quoted = tsql::quoted(name.toStdString());
    if (!ado::hasServerInstallation(*keeper_, "sample") &&
        QProcess::execute(SUITE_SOURCE "/testing/sample", {SUITE_BUILD "/bin/suitedb", folder_}) != 0)
        throw std::runtime_error("no sample installation on the server");
    keeper_->direct("create database " + quoted + " template sample strategy file_copy");
    std::string logins = "create role " + quoted + " in role sample;";
    for (const char* user : {"SA", "LI", "WANG"})
        logins += "create role " + tsql::quoted(ado::roleOf(name, user).toStdString()) + " login password " +
                  tsql::literal(password) + " in role " + quoted + ";";
    keeper_->direct(logins + "grant connect,temporary on database " + quoted + " to " + quoted +
                    ";grant create on database " + quoted + " to suite_owner");
}

// Who was in an installation takes a moment to leave, and the server would wait for him a tenth of a second.
// So each is removed when the next one has ended, too.
ServerInstallation::~ServerInstallation() {
    struct Ended {
        std::shared_ptr<ado::Postgres> keeper;
        QString name;
        void remove() const {
            if (!name.isEmpty()) ado::removeServerInstallation(*keeper, name);
        }
        ~Ended() { remove(); }
    };
    static Ended last{keeper_, {}};
    last.remove();
    last.name = ado::installationName(address_);
}

}  // namespace testing
