#pragma once

#include <QString>
#include <stdexcept>

#include "ado/Connection.h"

namespace business {

// A business that may not be opened now; the text says why.
struct BusinessRefused : std::runtime_error {
    explicit BusinessRefused(const QString& text) : std::runtime_error(text.toStdString()) {}
};

// One program at a time works on a person category in a calculation database. The lock is a work table of a
// connection of its own, so it ends with this, also when the disk fails, and with the program.
class BusinessLock {
  public:
    // Throws BusinessRefused when another has it.
    BusinessLock(const ado::Connection& cn, const QString& category);

  private:
    ado::Connection cn_;
};

}  // namespace business
