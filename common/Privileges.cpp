/*
 * Reads the rights stored for a user and the user's groups and merges those of one kind into a
 * single quoted list, where an empty result means that no limit applies.
 */
#include "common/Privileges.h"

#include "common/Names.h"

namespace common {

namespace {

// Stored lists come as ",01,0101," or as ('A001','A002').
QStringList entries(QString list) {
    return listEntries(list.remove('(').remove(')').remove('\''));
}

}  // namespace

ado::Recordset storedPrivileges(ado::Connection& cn, const QString& user) {
    return cn.Execute(
        "select * from SM_User_Privileges where UserName=? or UserName in (select UserGroup_Name from SM_UserGroup where UserName=?)",
        {user, user});
}

QStringList restrictions(const ado::Recordset& privileges, const char* kind) {
    QStringList out;
    for (const ado::Row row : privileges) {
        const QString text = row.text(kind).trimmed();
        // One free row outweighs the others: "01" beside "TRUE" gives no restriction.
        if (!row.isNull(kind) && (text.isEmpty() || text.compare("TRUE", Qt::CaseInsensitive) == 0))
            return {};
        if (!text.isEmpty()) out << text;
    }
    return out;
}

QString allowedList(const ado::Recordset& privileges, const char* kind) {
    const QStringList texts = restrictions(privileges, kind);
    if (texts.isEmpty()) return {};
    // Rows "01,02" and "('02')" together become ('01','02').
    QStringList codes = entries(texts.join(','));
    codes.removeDuplicates();
    return "('" + codes.join("','") + "')";
}

}  // namespace common
