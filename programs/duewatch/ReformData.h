#pragma once

#include <QString>

#include "ado/Connection.h"

namespace duewatch {

// Computes standards and formulas, "S3,F12,", for the persons of a key query: all or nothing. Rows that open
// businesses have prepared count as current meanwhile.
void distributeReformData(ado::Connection& cn, const QString& category, const QString& items,
                          const QString& personQuery, int year);

}  // namespace duewatch
