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
    // A work table that is gone with the lock, whatever fails at the end. Its name in the marks of rows tells
    // everybody that the business is open.
    void createTable(const QString& name, const QString& columns);

  private:
    ado::Connection cn_;
};

}  // namespace business
