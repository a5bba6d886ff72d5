#pragma once

#include <QString>
#include <algorithm>

#include "common/ApprovalMark.h"
#include "common/Names.h"

namespace common {

// In Status2 of the rows that the transfer library adds to sets in which users keep records of their own. In
// a buffer it marks the history that takes the place of somebody's former wages once his order is approved.
inline constexpr auto transferMark = "INTAKE_ADD_RECORD";
// Condition on a buffered row: it is such a history.
inline QString isHistory(const QString& alias = {}) {
    return QString("isnull(%1Status2,'')='%2'").arg(alias, transferMark);
}

// The wage businesses that take somebody over from elsewhere, one for a category. They work out his wages
// since the reform anew, so their rows don't start from the wage that he had.
struct TransferBusiness {
    int id;
    const char* category;
    int account;
};
inline constexpr TransferBusiness transferBusinesses[]{
    {9, "A001", 2500}, {10, "A021", 1000}, {11, "A002", 1900}};

inline bool isTransfer(const QString& business) {  // "9,12、工作调动人员工资确定"
    const int id = business.section(',', 0, 0).toInt();
    return std::ranges::any_of(transferBusinesses,
                               [id](const TransferBusiness& each) { return each.id == id; });
}

// Condition on a column with the marks of businesses: it is one of these.
inline QString marksTransfer(const QString& column) {
    QString ids;
    for (const TransferBusiness& each : transferBusinesses) ids += QString(",'%1'").arg(each.id);
    return "left(" + column + ",charindex(','," + column + "+',')-1) in (" + ids.mid(1) + ")";
}

// Condition on a buffered order: a unit reported somebody who came from elsewhere, and this office hasn't
// decided yet.
inline QString isReportedTransfer() {
    return awaitsApproval() + " and " + marksTransfer("Status2");
}
// What papers read meanwhile in place of a set table: his history stands there, and not the rows that will
// give way to it. An alias has to follow.
inline QString withHistories(const SetTable& set) {
    const QString his = "B0110+A0100 in (select B0110+A0100 from " +
                        SetTable("A055", set.category()).buffer() + " where " + isReportedTransfer() + ")";
    return "(select * from " + set.name() + " where isnull(Status2,'')<>'' or not " + his +
           " union all select * from " + set.buffer() + " where " + isHistory() + " and " + his + ")";
}

// A set with the rows of open businesses, also before an alias. What is being approved stands in both tables.
inline QString withBusinesses(const SetTable& set) {
    return "(select * from " + set.name() + " union all select * from " + set.buffer() + " where not " +
           awaitsApproval() + ")";
}

}  // namespace common
