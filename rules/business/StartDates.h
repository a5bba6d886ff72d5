#pragma once

#include <vector>

#include "business/BusinessSettings.h"
#include "business/Remark.h"
#include "common/PersonKeys.h"

// From when a change of wages counts, where an officer wouldn't expect it.
namespace business {

// Who of the persons, for whom the item is, should have had it in a former year: into a table (B0110A0100,
// Note). A note says since when: "2026年1月起". Answers how many get no wage at all: they lack a record, or
// the standards their grade.
int findLate(ado::Connection& cn, const BusinessSettings& item, const common::PersonKeys& persons,
             const QString& into);

// Whose new wage belongs before the one that it builds on, so that its amounts and the year of the next rise
// may be wrong: "现工资从2026年3月起，本次从2026年1月起". "Which" tells the new rows "n" of the category's
// wage set.
std::vector<Remark> findOvertaken(ado::Connection& cn, const QString& category, const QString& which);

}  // namespace business
