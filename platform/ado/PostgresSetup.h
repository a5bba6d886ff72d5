#pragma once

#include <QString>

namespace ado {

class Postgres;

// Makes an empty installation on a database server: the databases master and tempdb, the server's part of the
// layer, and the login SA. Needs a login of the server that may make databases and users.
void createServerInstallation(const QString& address, const QString& password);

void removeServerInstallation(const QString& address);  // with its logins

// "office.li"; in small letters, since user names ignore letter case.
QString roleOf(const QString& installation, const QString& user);

}  // namespace ado
