#pragma once

#include "reportkit/UnitSets.h"

namespace reportkit {

// The city's register of institution staff: on the left who was excellent, on the right all others, three in
// a row.
void writeStaffRegister(const Order& order, const QString& path);

}  // namespace reportkit
