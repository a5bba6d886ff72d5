#pragma once

#include "reports/Sheet.h"

namespace reports {

// Makes the columns as wide as their texts need and takes the smallest paper on which they fit: A4 upright or
// across, else A3, where they may have to shrink.
void fitColumns(Sheet& sheet);

}  // namespace reports
