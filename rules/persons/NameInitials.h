#pragma once

#include "ado/Connection.h"
#include "common/Rights.h"

namespace persons {

// Writes the initials of their names (A0191) for all persons of a category that the user may see, and answers
// how many persons these are. Throws when the field isn't built or the user may not change it.
int createInitials(ado::Connection& cn, const QString& category, const common::Rights& rights);

}  // namespace persons
