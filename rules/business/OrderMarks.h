#pragma once

#include "common/ApprovalMark.h"

namespace business {

// What the columns of a wage order tell, as they are stored.

// M5503, and M5803 in the wage set: the mark of an approval; none yet is empty.
inline constexpr auto Passed = "1", Failed = "2";
// M5504: how far the order is on its way through the superior office; empty while it is still here.
inline constexpr auto Reported = "2", Rejected = "3";

// How far an order has got: conditions on its row. An alias ends with its point: "o.".
inline QString isReported(const QString& alias = {}) {
    return "isnull(" + alias + "M5504,'')='" + Reported + "'";
}
inline QString isRejected(const QString& alias = {}) {
    return "isnull(" + alias + "M5504,'')='" + Rejected + "'";
}
// Neither: it waits here.
inline QString isUnreported(const QString& alias = {}) {
    return "isnull(" + alias + "M5504,'') not in ('" + Reported + "','" + Rejected + "')";
}
inline QString hasFailed(const QString& alias = {}) {
    return "isnull(" + alias + "M5503,'')='" + Failed + "'";
}

using common::ApprovalTable;
using common::awaitsApproval;

}  // namespace business
