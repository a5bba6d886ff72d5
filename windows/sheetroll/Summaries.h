#pragma once

#include "sheetroll/Settings.h"
#include "workbook/Workbook.h"

namespace sheetroll {

struct Unit {
    QString code, name;
};
// On which the connection's user works; without a code all units. Throws when nothing is set.
Unit workingUnit(const Settings& settings);

// Fill the summary sheets of a government body and of an institution.
void WriteOrganSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);
void WriteInstitutionSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);

}  // namespace sheetroll
