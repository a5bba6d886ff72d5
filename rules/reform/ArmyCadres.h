#pragma once

#include "reform/Run.h"

namespace reform {

// Army cadres in civilian posts are reformed by the army post or the local one, whichever is higher, and who
// came in 2006 or later by the army post. That post takes the place of the local one while the reform
// computes.
void placeArmyCadres(Run& run);

// Once the results are stored they get their own dates and years back.
void putBackArmyCadres(Run& run);

}  // namespace reform
