#pragma once

#include "sheetroll/Settings.h"
#include "workbook/Workbook.h"

namespace sheetroll {

struct Unit {
    QString code, name;
};
// Where the listed persons are: the lowest unit that holds them all. Without a code there is none. Throws
// when nobody is listed.
Unit reportingUnit(const Settings& settings, const QString& category);

// Fill the summary sheets of a government body and of an institution. What they can't show is told there.
void WriteOrganSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);
void WriteInstitutionSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year);

}  // namespace sheetroll
