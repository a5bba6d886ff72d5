#pragma once

#include <QString>

namespace ado {

class Postgres;

// Installations on a database server. All this needs a login of the server itself that may do everything
// there: who runs it as the user "postgres" of that machine, or has PGUSER and PGPASSWORD.

// An empty one with the login SA.
void createServerInstallation(const QString& address, const QString& password);
void removeServerInstallation(const QString& address);  // with its logins
void removeServerInstallation(Postgres& server, const QString& name);

bool hasServerInstallation(Postgres& server, const QString& name);

// Without logins. The office is the name that its users' logins begin with; an installation that shall take
// the place of another one has that one's.
void prepareServerInstallation(const QString& address, const QString& office = {});
void storeServerLogin(Postgres& server, const QString& office, const QString& user, const QString& password);

// "office.li"; in small letters, since user names ignore letter case. Without a user: the server's own login.
QString roleOf(const QString& office, const QString& user);

// Who is at work holds a share of this lock; an overhaul takes it whole.
inline constexpr auto comeIn = "select pg_try_advisory_lock_shared(2)";
inline constexpr auto keepOut = "select pg_try_advisory_lock(2)";

}  // namespace ado
