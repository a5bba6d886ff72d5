#include "common/SetRights.h"

#include <array>

#include "common/Names.h"

namespace common {

SetRights::SetRights(ado::Connection& cn) : cn_(cn) {
    const QString user = cn.login().user;
    if (user.compare("SA", Qt::CaseInsensitive) == 0) return;
    // In the order of ado::Connection::Write. A user without a row holds no right.
    std::array<QString, 3> allowed{"('')", "('')", "('')"};
    const ado::Recordset rows =
        cn.Execute("select T_Priv3,T_Priv2,T_Priv4 from SM_User_Privileges where UserName=?", {user});
    if (rows.RecordCount() > 0)
        for (int i = 0; i < 3; ++i) allowed[size_t(i)] = rows.at(0).text(i);
    cn.setWriteGuard([allowed](const QString& table, ado::Connection::Write kind) {
        const bool isSet = table.size() == 8 && isId(table.left(4).toUpper()) && isId(table.mid(4).toUpper());
        const QString& sets = allowed[size_t(kind)];
        return !isSet || sets.trimmed().isEmpty() ||
               quotedCodes(sets).contains(table.left(4), Qt::CaseInsensitive);
    });
}

SetRights::~SetRights() {
    cn_.setWriteGuard({});
}

}  // namespace common
