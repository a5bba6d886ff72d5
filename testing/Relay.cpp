/*
 * Puts a Unix socket between database clients and the server and delays the traffic on it. One
 * detached thread accepts clients, and each connection gets its own thread, which passes bytes
 * both ways until one side closes. The trips of all connections add up in one counter.
 */
#include "testing/Relay.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QTemporaryDir>
#include <atomic>
#include <chrono>
#include <stdexcept>
#include <thread>

namespace testing {

namespace {

// Atomic, since the threads of several connections count at once.
std::atomic<int> made = 0;

// Opens the socket that PostgreSQL's clients look for in a folder.
int socketIn(const QString& folder, decltype(&connect) open) {
    // The path starts out zeroed and at most its size less one is copied, so it stays terminated.
    sockaddr_un address{AF_UNIX, {}};
    (folder + "/.s.PGSQL.5432").toUtf8().toStdString().copy(address.sun_path, sizeof address.sun_path - 1);
    const int out = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (open(out, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        throw std::runtime_error("no way to the database server");
    return out;
}

// Passes on one portion and answers false at the end of the stream or on an error. A send may take
// only part of it, hence the loop.
bool pass(int from, int to) {
    static thread_local std::array<char, 1 << 16> portion;
    const ssize_t size = read(from, portion.data(), portion.size());
    for (ssize_t sent = 0; sent < size;) {
        const ssize_t some = send(to, portion.data() + sent, size_t(size - sent), MSG_NOSIGNAL);
        if (some <= 0) return false;
        sent += some;
    }
    return size > 0;
}

// A trip begins with the first that the client says after an answer.
void relay(int client, int server, std::chrono::duration<double, std::milli> trip) {
    bool isAsked = false;
    for (std::array<pollfd, 2> ends{{{client, POLLIN, 0}, {server, POLLIN, 0}}};;) {
        poll(ends.data(), ends.size(), -1);
        // A hang-up or error shows here too; the read in pass then fails or finds nothing, and the
        // loop ends.
        if (ends[0].revents) {
            // Three messages sent before any answer cost one trip; the next one after an answer
            // costs another.
            if (!isAsked) ++made, std::this_thread::sleep_for(trip);
            isAsked = true;
            if (!pass(client, server)) break;
        }
        if (ends[1].revents) {
            isAsked = false;
            if (!pass(server, client)) break;
        }
    }
    close(client), close(server);
}

}  // namespace

QString relayTo(const QString& server) {
    if (!qEnvironmentVariableIsSet("SUITE_TRIP")) return server;
    // Static, so that the folder with the socket stays until the process ends.
    static const QTemporaryDir folder;
    const std::chrono::duration<double, std::milli> trip(qgetenv("SUITE_TRIP").toDouble());
    const int door = socketIn(folder.path(), &bind);
    listen(door, SOMAXCONN);
    std::thread([=] {
        for (int client; (client = accept4(door, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
            std::thread(relay, client, socketIn(server, &connect), trip).detach();
    }).detach();
    return folder.path();
}

int trips() {
    return made;
}

}  // namespace testing
