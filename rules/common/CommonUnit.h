#pragma once

#include "common/CodeBook.h"

namespace common {

// The lowest unit that holds both; empty: there is none. The heading of a paper names it.
QString commonUnit(const CodeBook& codes, const QString& one, const QString& other);

}  // namespace common
