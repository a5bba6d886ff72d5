#pragma once

#include <QHash>

#include "grid/RowpadSettings.h"

namespace grid {

// The fields that a user chose to see and the widths that he gave them, kept for each user, module and set.
class RowpadColumns {
  public:
    QStringList chosen;  // empty: all, in the order of the dictionary
    QHash<QString, int> widths;

    void read(const RowpadSource& settings);
    void write(const RowpadSource& settings) const;
};

}  // namespace grid
