#pragma once

#include <QString>

#include "reform/Reform.h"

namespace staff {

class MainForm;

// Reforms the wages of those who wait for it among the persons whom the active window shows, or at the same
// place in another category. The officer reads before how many of which unit it concerns, may stop the run,
// and reads who was left out and why.
void reformWages(MainForm& main, const QString& category, const reform::Options& options);

}  // namespace staff
