#pragma once

#include <QHash>

#include "grid/RowpadSettings.h"

namespace grid {

// The fields that a user chose to see and the widths that he gave them, kept for each user, module and set.
class RowpadColumns {
  public:
    QStringList chosen;  // empty: all, in the order of the dictionary
    QHash<QString, int> widths;

    void read(const RowpadSettings& settings);
    void write(const RowpadSettings& settings) const;
};

}  // namespace grid
