#pragma once

#include <QString>
#include <functional>

namespace exchange {

// Where a package is left for another office.
struct FtpPlace {
    QString server;  // "ftp.example.org" or "ftp.example.org:2121"
    QString user, password;
};

// Sends a file there under a name of its own, encrypted where the server offers it. "Progress" is told in
// bytes and may throw to stop it.
void uploadByFtp(const FtpPlace& place, const QString& file, const QString& name,
                 const std::function<void(qint64 done, qint64 all)>& progress = {});

}  // namespace exchange
