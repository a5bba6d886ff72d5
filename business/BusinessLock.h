#pragma once

#include <QString>
#include <stdexcept>

#include "platform/ado/Connection.h"

namespace business {

// A business that may not be opened now; the text says why.
struct BusinessRefused : std::runtime_error {
    explicit BusinessRefused(const QString& text) : std::runtime_error(text.toStdString()) {}
};

// One program at a time works on a person category in a calculation database. The lock is a work table, so it
// ends with its process.
class BusinessLock {
  public:
    BusinessLock(ado::Connection& cn, const QString& category);  // throws BusinessRefused when another has it
    ~BusinessLock();
    BusinessLock(const BusinessLock&) = delete;
    BusinessLock& operator=(const BusinessLock&) = delete;

  private:
    ado::Connection& cn_;
    QString table_;
};

}  // namespace business
