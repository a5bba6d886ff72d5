#pragma once

#include <QString>

namespace distribution {

// Standards and formulas that are computed for a category after its reform (2006) or after each yearly check,
// "S3,S7,F12," in their order. They are kept in the suite's settings.
QString chosenItems(const QString& category, int calYear = 2007);
void chooseItems(const QString& category, const QString& items, int calYear = 2007);

// Sets that get a record after the reform, for these items to fill: "A055,A058".
QString chosenSets(const QString& category);
void chooseSets(const QString& category, const QString& sets);

}  // namespace distribution
