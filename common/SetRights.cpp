#include "common/SetRights.h"

#include <array>

#include "common/Names.h"
#include "common/Privileges.h"

namespace common {

SetRights::SetRights(ado::Connection& cn) : cn_(cn) {
    const QString user = cn.login().user;
    if (user.compare("SA", Qt::CaseInsensitive) == 0) return;
    // In the order of ado::Connection::Write. A user without a row holds no right.
    std::array<QString, 3> allowed{"('')", "('')", "('')"};
    const ado::Recordset privileges = storedPrivileges(cn, user);
    if (privileges.RecordCount() > 0)
        allowed = {allowedList(privileges, "T_Priv3"), allowedList(privileges, "T_Priv2"),
                   allowedList(privileges, "T_Priv4")};
    cn.setWriteGuard([allowed](const QString& table, ado::Connection::Write kind) {
        const QString& sets = allowed[size_t(kind)];
        return !isSetTable(table) || sets.isEmpty() ||
               quotedCodes(sets).contains(table.left(4), Qt::CaseInsensitive);
    });
}

SetRights::~SetRights() {
    cn_.setWriteGuard({});
}

}  // namespace common
