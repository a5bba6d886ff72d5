#pragma once

#include <QString>

#include "ado/Connection.h"

namespace duewatch {

// Standards and formulas that are computed anew after every check, "S3,S7,F12," in their order. They are kept
// in the suite's settings, for each category and reform year.
QString chosenItems(const QString& category, int calYear = 2007);
void chooseItems(const QString& category, const QString& items, int calYear = 2007);

// Runs them for the persons of a key query: all or nothing. Rows that open businesses have prepared count as
// current meanwhile.
void distributeReformData(ado::Connection& cn, const QString& category, const QString& items,
                          const QString& personQuery, int year);

}  // namespace duewatch
