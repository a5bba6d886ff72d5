#pragma once

#include "common/PersonKeys.h"
#include "common/Rights.h"

namespace persons {

// Deletes everything that a list shows: whole persons when it shows their main set, else all their rows of
// that set. Those whom the user may not see stay, and so does what is being approved: a row, or the whole
// person who has it. The keys are a work table of B0110+A0100, in a category of
// units of B0110.
//
//   const common::PersonKeys shown(cn, "select B0110+A0100 from A001A001 where …");
//   const int count = persons::remove(cn, {"A001", "A001"}, shown, session.rights());
//
// Of a sub-set only the rows that meet a condition go, where a list shows no others.
// One transaction; answers of how many persons (units).
int remove(ado::Connection& cn, const common::SetTable& table, const common::PersonKeys& keys,
           const common::Rights& rights, const QString& rows = {});

}  // namespace persons
