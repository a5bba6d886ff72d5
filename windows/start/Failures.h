#pragma once

#include "ado/Connection.h"

namespace start {

// What a database says of a statement, for the officer: the captions of the fields that it names, and what
// can be done. Other failures read as they are.
QString plainWords(const std::exception& failure, ado::Connection& cn);

}  // namespace start
