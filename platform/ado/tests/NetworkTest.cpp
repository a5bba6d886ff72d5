/*
 * Checks on a live PostgreSQL server which TCP connections open, with encryption and without. The
 * fixture starts the server on a free port and installs the databases through the local address,
 * whose host is a folder and so a Unix socket. The test then connects through the remote address,
 * both by ado::Connection and straight by libpq with encryption ruled out, and compares the
 * outcomes. Its last part switches encryption off in the server for good, so the checks that need
 * it come first.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <QDir>
#include <QFile>

#include "ado/Connection.h"
#include "ado/Postgres.h"
#include "ado/PostgresSetup.h"
#include "testing/DatabaseServer.h"

namespace {

// Binding to port 0 lets the system choose a free port, and getsockname reads the choice back. The
// socket is closed again so that the server can take the number; 0 means that no port was found.
int freePort() {
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    const bool isBound = bind(socket, reinterpret_cast<sockaddr*>(&address), size) == 0 &&
                         getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size) == 0;
    close(socket);
    return isBound ? ntohs(address.sin_port) : 0;
}

class NetworkTest : public testing::Test {
  protected:
    void SetUp() override {
        testing::startServer(folder, port);
        ado::createServerInstallation(local, "x");
    }
    bool opens(const QString& address) const {
        ado::Connection cn;
        try {
            cn.Open({address, "master", "SA", "x"});
            return true;
        } catch (const ado::Error& error) {
            // A refusal counts only with this number; another ado error fails the test even where
            // false is expected.
            EXPECT_EQ(error.number(), tsql::NotReached) << error.what();
            return false;
        }
    }
    // Past the programs, which never ask for it.
    bool opensUnencrypted() const {
        const QString settings =
            QString("host=localhost port=%1 dbname=office user=office.sa password=x sslmode=disable")
                .arg(port);
        // PQconnectdb hands back an object for a failed connection too, so PQfinish runs on both
        // outcomes.
        PGconn* session = PQconnectdb(settings.toUtf8().constData());
        const bool isOpen = PQstatus(session) == CONNECTION_OK;
        PQfinish(session);
        return isOpen;
    }
    // Members are initialised in the order of their declaration: local needs port and folder,
    // remote needs port.
    const int port = freePort();
    const QString folder = QDir::tempPath() + "/suite-network-" + QString::number(getpid());
    const QString local = QString("postgresql:///office?host=%1&port=%2").arg(folder).arg(port);
    const QString remote = QString("postgresql://localhost:%1/office").arg(port);
};

TEST_F(NetworkTest, OnlyEncryptedConnectionsOpen) {
    EXPECT_TRUE(opens(remote));
    ado::Postgres session(remote, ado::roleOf("office", "SA"), "x");
    const auto encrypted = session.direct("select ssl from pg_stat_ssl where pid=pg_backend_pid()");
    EXPECT_EQ(ado::textOf(encrypted.get(), 0, 0), "t");
    EXPECT_FALSE(opensUnencrypted());

    // The certificate is checked by name, when one is named.
    const QString certificate = "?sslrootcert=" + folder + "/server.crt";
    EXPECT_TRUE(opens(remote + certificate));
    // Same server, reached by its number instead of the name localhost.
    EXPECT_FALSE(opens(QString(remote).replace("localhost", "127.0.0.1") + certificate));

    // A server that would take anybody as he comes.
    QFile rules(folder + "/data/pg_hba.conf");
    // The first matching line of this file decides, so one at the end catches what fell through
    // before; "host" matches with and without encryption.
    ASSERT_TRUE(rules.open(QFile::Append) && rules.write("host all all 127.0.0.1/32 scram-sha-256\n") > 0);
    rules.close();
    ado::Postgres keeper(local, {}, {});
    keeper.direct("alter system set ssl=off");
    keeper.direct("select pg_reload_conf()");
    // The reload works in the background, so this asks up to 100 times with 20 ms between.
    for (int tries = 0; tries < 100 && !opensUnencrypted(); ++tries) usleep(20'000);
    EXPECT_TRUE(opensUnencrypted());
    // The server now admits plain connections, so this refusal comes from the program's side.
    EXPECT_FALSE(opens(remote));
}

}  // namespace
