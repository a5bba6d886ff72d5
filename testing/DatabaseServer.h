#pragma once

#include <QString>
#include <memory>

namespace ado {
class Postgres;
}

namespace testing {

// Ends with this process. With a port it's there for encrypted connections of this machine too.
void startServer(const QString& folder, int port = 0);

// The name of an installation on the database server of the tests, which runs on a socket in a folder of its
// own. Whoever makes one there needn't remove it: it is gone at the end.
class ServerInstallation {
  public:
    ServerInstallation();
    ~ServerInstallation();
    ServerInstallation(const ServerInstallation&) = delete;
    ServerInstallation& operator=(const ServerInstallation&) = delete;
    QString address() const { return address_; }  // "postgresql://…"
    void copySample();                            // with the logins SA, LI and WANG, password "sample"

  private:
    QString address_, folder_;
    std::shared_ptr<ado::Postgres> keeper_;  // one for all in a process
};

}  // namespace testing
