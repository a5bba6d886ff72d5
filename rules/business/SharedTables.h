#pragma once

#include "ado/Connection.h"

namespace business {

// Units, users, dictionary, codes, standards and business items are kept in the standard database. Running
// businesses read them from the calculation database: brings its copies up to date.
void refreshSharedTables(ado::Connection& standard, const QString& calculation);

}  // namespace business
