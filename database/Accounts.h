#pragma once

#include <QString>

namespace database {

QString madePassword();

// Procedures for an administrator's scripts: "exec NewPassword 'LI'" gives a user, known or new, a password
// and answers it; "exec DropLogin 'LI'" takes the login away.
void registerAccountProcedures();

}  // namespace database
