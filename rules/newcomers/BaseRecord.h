#pragma once

#include <QStringList>

#include "newcomers/Kind.h"
#include "newcomers/MainRecord.h"

namespace newcomers {

// Before the reform a person's main record needs what the reform starts from: years up to 2006, the former
// wage with its parts, and a former post one below the present one. Works it out from what was typed. Answers
// what didn't fit and was therefore left out.
QStringList prepareBaseRecord(ado::Connection& cn, MainRecord& record, const Kind& kind);

}  // namespace newcomers
