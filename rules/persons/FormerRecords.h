#pragma once

#include "common/PersonKeys.h"

namespace persons {

// Adds what persons have in one category to what they have in another, where some of their records came from
// elsewhere. A row that both have takes the values that it lacks there; the others get their place by date,
// in front of those of the same day. Photos and files go along in the same way.
void mergeRecords(ado::Connection& cn, const QString& from, const QString& to,
                  const common::PersonKeys& persons);

}  // namespace persons
