#pragma once

#include "sheetroll/Rosters.h"
#include "sheetroll/Settings.h"

class QWidget;

namespace sheetroll {

enum SummaryType { OrganSummary, InstitutionSummary };

// Make a workbook of this year among the user's documents and open it. What goes wrong, and who couldn't be
// listed, is told over the window.
void OpenRoster(const Settings& settings, RosterType type, QWidget* window);
void OpenSummary(const Settings& settings, SummaryType type, QWidget* window);

}  // namespace sheetroll
