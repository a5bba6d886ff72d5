#pragma once

#include <QString>
#include <QStringList>
#include <memory>
#include <vector>

namespace ado {

class Postgres;

struct Account {
    QString user, password;
};
// Of an installation in a folder, without SA.
QStringList accountsOf(const QString& folder);

// The server's own words for which tables are shared and who may write which.
struct ServerRules {
    QString before, after;  // before and after the tables come
};

// Makes an installation on a database server of one in a folder: every table, row, key, view and file,
// counted on both sides. All or nothing; the folder stays as it is. Passwords can't be carried.
void carryToServer(const QString& folder, const QString& address, const std::vector<Account>& accounts,
                   const ServerRules& rules);

// A change of a whole installation on a server, done in a folder. Nobody works in it meanwhile, and unless
// commit() is reached everything stays as it was.
class ServerOverhaul {
  public:
    explicit ServerOverhaul(const QString& address);
    ~ServerOverhaul();

    // Answers the views that stay behind, because their text is more than a query.
    QStringList carryInto(const QString& folder, const QString& password);
    // The folder takes the installation's place; the former state stays as a database of this name.
    void commit(const QString& folder, const QString& copy, const ServerRules& rules);

  private:
    const QString address_;
    std::unique_ptr<Postgres> held_;  // keeps everybody out
};

}  // namespace ado
