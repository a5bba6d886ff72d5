#include "testing/DatabaseServer.h"

#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <stdexcept>

#include "ado/PostgresSetup.h"

namespace testing {

// All tests of one "./test" share a server. A program that runs alone has its own.
static QString startedServer() {
    const QString shared = SUITE_SERVER;
    if (QFile::exists(shared + "/.s.PGSQL.5432")) return shared;
    const QString own =
        QDir::tempPath() + "/suite-server-" + QString::number(QCoreApplication::applicationPid());
    if (QProcess::execute(SUITE_SOURCE "/testing/server", {own}) != 0)
        throw std::runtime_error("no database server");
    return own;
}

ServerInstallation::ServerInstallation() {
    static const QString folder = startedServer();
    static int number = 0;
    qputenv("PGUSER", "keeper");
    qputenv("PGPASSWORD", "keeper");
    address_ = QString("postgresql:///t%1_%2?host=%3").arg(getpid()).arg(++number).arg(folder);
}

ServerInstallation::~ServerInstallation() {
    ado::removeServerInstallation(address_);
}

}  // namespace testing
