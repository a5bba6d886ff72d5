#pragma once

#include "ado/Connection.h"

namespace persons {

// Somebody goes to another unit, or his own gets another code. What was packed before names the former one.
// Rows: a SELECT of A0100,B0110.
void noteFormerUnits(ado::Connection& cn, const QString& rows);

}  // namespace persons
