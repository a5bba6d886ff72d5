#pragma once

#include <QStringList>

#include "common/PersonKeys.h"

namespace postmove {

// What persons would have earned in a category since the reform: their orders and wage records are worked out
// anew from their posts, educations, assessments and placements, and follow the order of the reform.
struct Histories {
    int written = 0;
    QStringList missing;                   // who has none, with the reason; he keeps his rows
    QVector<common::PersonKey> left = {};  // the same persons
    QStringList remarks;                   // what was lacking for a history that was written nevertheless
};
// M5510 of an order that was worked out so; the next time it gives way.
inline constexpr auto computedOrder = "调动计算";
// One transaction. AppPath: the folder of standards that the caller has open; empty: as the installation has
// them now.
Histories computeHistories(ado::Connection& cn, const QString& category, const common::PersonKeys& persons,
                           const QString& AppPath = {});

}  // namespace postmove
