#pragma once

#include <QString>

namespace database {

QString madePassword();

// Procedures for an administrator's scripts: "exec NewPassword 'LI'" gives a user, known or new, a password
// and answers it; "exec DropLogin 'LI'" takes the login away.
// "exec SetRights 'LI','李梅','0101','工资','A001,C001'" gives one of three ready sets of rights for a unit,
// empty: all, and some categories. They replace those that the user had; what limits him to some persons,
// sets or fields stays.
void registerAccountProcedures();

}  // namespace database
