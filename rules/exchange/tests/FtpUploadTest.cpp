/*
 * Uploads files to a small FTP server that runs in a thread of the test, and checks what arrived
 * there. The server listens on a free port of the loopback address, answers one client command by
 * command, and keeps the name and the bytes of the upload. One attempt has a wrong password and
 * must end in an exception, the other must deliver the file under its exact name.
 */
#include "exchange/FtpUpload.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QFile>
#include <QTemporaryDir>
#include <thread>

using namespace exchange;

namespace {

// As much of a server as one upload needs.
class FtpServer {
  public:
    FtpServer() : control_(listening(port_)), worker_([this] { serve(); }) {}
    // The shutdown wakes a thread that still waits in accept(), so the join can't hang when nobody
    // came. The socket is closed only when the thread no longer uses it.
    ~FtpServer() {
        shutdown(control_, SHUT_RDWR);
        worker_.join();
        close(control_);
    }
    int port() const { return port_; }
    QString name() const { return name_; }
    QByteArray received() const { return received_; }

  private:
    // The address has port 0, so the system picks a free one, and getsockname() tells which. Both
    // the control and the data connection begin here.
    static int listening(int& port) {
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(socket, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(listen(socket, 1), 0);
        getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        return socket;
    }
    // In this kind of transfer the end of the connection is the end of the file.
    static QByteArray all(int socket) {
        QByteArray out, some(4096, '\0');
        for (ssize_t size; (size = ::read(socket, some.data(), size_t(some.size()))) > 0;)
            out += some.left(size);
        return out;
    }
    // Serves a single client and returns, so each upload needs a server of its own.
    void serve() {
        const int client = accept(control_, nullptr, nullptr);
        if (client < 0) return;
        const auto say = [&](const QByteArray& line) {
            EXPECT_GT(::write(client, (line + "\r\n").constData(), size_t(line.size() + 2)), 0);
        };
        int dataPort = 0, data = -1;
        say("220 ready");
        QByteArray line;
        for (char sign; read(client, &sign, 1) == 1;) {
            line += sign;
            if (sign != '\n') continue;
            // "STOR a" gives STOR and a. Shorter commands such as "CWD /" bring a blank along,
            // which the second trim takes off; their rest isn't used.
            const QByteArray command = line.trimmed().left(4).toUpper().trimmed(),
                             rest = line.trimmed().mid(5);
            line.clear();
            if (command == "USER") {
                say("331 password");
            } else if (command == "PASS") {
                say(rest == "secret" ? "230 welcome" : "530 no");
            } else if (command == "EPSV") {
                // The socket listens before its port is told, so the client may connect before
                // STOR gets to accept().
                data = listening(dataPort);
                say("229 ok (|||" + QByteArray::number(dataPort) + "|)");
            } else if (command == "STOR") {
                name_ = QString::fromUtf8(rest);
                say("150 go on");
                const int from = accept(data, nullptr, nullptr);
                received_ = all(from);
                close(from);
                close(data);
                say("226 done");
            } else if (command == "PWD") {
                say("257 \"/\"");
            } else if (command == "TYPE" || command == "CWD") {
                say("250 ok");
            } else if (command == "QUIT") {
                say("221 bye");
                break;
            } else {
                say("502 unknown");
            }
        }
        close(client);
    }

    // The order matters: listening() writes the port while control_ is being set, so port_ must
    // have had its 0 before.
    int port_ = 0, control_;
    QString name_;
    QByteArray received_;
    // Stands last because the thread starts at once and uses the members above.
    std::thread worker_;
};

TEST(FtpUploadTest, AFileArrivesUnderItsName) {
    const QTemporaryDir folder;
    QFile file(folder.filePath("records"));
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(QByteArray(300'000, 'x'));
    file.close();
    {
        FtpServer server;
        const QString address = "127.0.0.1:" + QString::number(server.port());
        EXPECT_THROW(uploadByFtp({address, "li", "wrong"}, file.fileName(), "a"), std::runtime_error);
        EXPECT_TRUE(server.received().isEmpty());
    }
    FtpServer server;
    // Chinese signs, a blank and a # must all reach the server as they are.
    uploadByFtp({"127.0.0.1:" + QString::number(server.port()), "li", "secret"}, file.fileName(),
                "市人事局 #1.rsb");
    EXPECT_EQ(server.received().size(), 300'000);
    EXPECT_EQ(server.name(), "市人事局 #1.rsb");
}

}  // namespace
