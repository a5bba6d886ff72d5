#pragma once

#include <optional>

#include "newcomers/MainRecord.h"

namespace newcomers {

// What the standards pay for the grades, steps and scales that somebody wrote into a wage record; amounts
// that were written, too, stay. None: the standards don't know such a place.
std::optional<common::Values> dueAmounts(ado::Connection& cn, const MainRecord& who,
                                         const QStringList& written, const common::Values& record);

}  // namespace newcomers
