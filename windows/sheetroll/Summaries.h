#pragma once

#include "sheetroll/Settings.h"
#include "workbook/Workbook.h"

namespace sheetroll {

struct Unit {
    QString code, name;
};
// Where the listed persons are: their unit, or the lowest one above them all. Else it's the one on which the
// connection's user works; without a code all units. Throws when that isn't set.
Unit reportingUnit(const Settings& settings, const QString& category);

// Fill the summary sheets of a government body and of an institution. What they can't show is told there.
void WriteOrganSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);
void WriteInstitutionSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);

}  // namespace sheetroll
