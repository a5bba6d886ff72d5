/*
 * Puts a write guard on the connection that checks the first four characters of a set table
 * against the user's rights; other tables pass, and SA gets no guard.
 */
#include "common/SetRights.h"

#include <array>

#include "common/Rights.h"

namespace common {

SetRights::SetRights(ado::Connection& cn) : cn_(cn) {
    const QString user = cn.login().user;
    if (user.compare("SA", Qt::CaseInsensitive) == 0) return;
    const Rights rights = Rights::read(cn, user);
    // In the order of ado::Connection::Write.
    const std::array<Granted, 3> allowed{rights.T_Priv3, rights.T_Priv2, rights.T_Priv4};
    // Holds the rights by value, since the guard outlives this constructor.
    cn.setWriteGuard([allowed](const QString& table, ado::Connection::Write kind) {
        return !isSetTable(table) || allowed[size_t(kind)].has(table.left(4));
    });
}

SetRights::~SetRights() {
    cn_.setWriteGuard({});
}

}  // namespace common
