#pragma once

#include "ado/Connection.h"

namespace standards {

// The file of an installation from which wages of transferred persons are worked out.
inline constexpr auto fileName = "salary_standardtable.mdb";

// Its amounts and reform results are those of the database. Writes them anew, unless the file has them
// already. True: it was written.
bool refreshFile(ado::Connection& installation);
// The next one who needs the file writes it anew.
// Rows that somebody put into the file beside the standards of this database: the next writing replaces them.
QStringList strangeRows(const QString& database, const QString& path);
void outdateFile(const QString& path);

}  // namespace standards
