#pragma once

#include <functional>
#include <vector>

#include "business/BusinessSettings.h"
#include "business/Remark.h"
#include "common/PersonKeys.h"

// For whom a business is, and from when its change of wages counts, where an officer wouldn't expect it.
namespace business {

// Whom of one or some persons the rule of an item (LimitExpr) finds. For one after the other it would look at
// everybody each time, so it reads tables with their rows alone. These may be changed before.
common::PersonKeys findDue(ado::Connection& cn, QString rule, const common::PersonKeys& persons,
                           const std::function<void(const QString& rows)>& change = {});

// Who of the persons, for whom the item is, should have had it in a former year: into a table (B0110A0100,
// Note). A note says since when: "2026年1月起". Answers how many get no wage at all: they lack a record, or
// the standards their grade.
int findLate(ado::Connection& cn, const BusinessSettings& item, const common::PersonKeys& persons,
             const QString& into);

// Condition on the main set: who has a regular wage, but no assessment of a year, which may hide a rise.
QString isUnassessed(const QString& category, int year);

// The rule of the item that brings wages of a category onto new standards. Empty: there is none.
QString newStandardsRule(ado::Connection& cn, const QString& category);

// Whose new wage belongs before the one that it builds on, so that its amounts and the year of the next rise
// may be wrong: "现工资从2026年3月起，本次从2026年1月起". "Which" tells the new rows "n" of the category's
// wage set.
std::vector<Remark> findOvertaken(ado::Connection& cn, const QString& category, const QString& which);

}  // namespace business
