#pragma once

#include <QString>

#include "ado/Connection.h"

namespace persons {

// A person's code ends in a number of ten digits. The suite gives them out in order; an office that enters
// persons for others sets where its own begin.

// The smallest number that may be set, one above all that are in use. Empty: there is nobody yet.
QString MinimumPersonNumber(ado::Connection& cn);
// After persons came from elsewhere: the next to give out isn't one of theirs.
void keepNumbersFree(ado::Connection& cn);
// The same before they come, up to the greatest of theirs.
bool keepNumbersFree(ado::Connection& cn, qint64 greatest);  // false: they are free already
// Throws for a number that is too small, and for what is none.
void setStartNumber(ado::Connection& cn, const QString& typed);

}  // namespace persons
