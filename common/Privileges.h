#pragma once

#include <QString>
#include <QStringList>

#include "platform/ado/Connection.h"

namespace common {

// The stored rights of a user and of the user's groups; no row: nothing is known, so nothing is allowed.
ado::Recordset storedPrivileges(ado::Connection& cn, const QString& user);

// Restrictions of one kind, each of which adds to what is allowed. NULL says nothing. Empty: one of them is
// free, or none says anything.
QStringList restrictions(const ado::Recordset& privileges, const char* kind);
// The same as a list of codes or ids, ('01','0101'); empty without a restriction.
QString allowedList(const ado::Recordset& privileges, const char* kind);

}  // namespace common
