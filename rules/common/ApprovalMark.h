#pragma once

#include <QString>

namespace common {

// The mark of rows that are being approved ends with a work table whose name begins so. Copies of them are no
// business that somebody carries out.
inline constexpr auto ApprovalTable = "SPP";
// Condition on a row: a unit reported it, and this office hasn't decided yet. Everybody sees it, and only the
// approver changes it.
inline QString awaitsApproval() {
    return QString("isnull(Status2,'') like '%,##") + ApprovalTable + "%'";
}
inline bool awaitsApproval(const QString& mark) {  // the same of its Status2
    return mark.contains(QString(",##") + ApprovalTable);
}

}  // namespace common
