#pragma once

#include "common/PersonKeys.h"

namespace business {

// What saved orders were computed from: the settled current records of their persons, as a text for each
// order. Who has others by now would get another wage. Orders of who comes from elsewhere start from nothing.
class Basis {
  public:
    // The standard database. Makes the table that it lacks, so not inside a transaction of one category.
    Basis(ado::Connection& cn, const QString& category);

    // The persons' orders with this mark were just saved.
    void note(const common::PersonKeys& persons, const QString& mark) const;
    // Who of these has changed since. A SELECT of joined keys.
    QString changed(const common::PersonKeys& persons) const;

  private:
    ado::Connection& cn_;
    const QString main_, orders_, table_;
    QString records_;  // of a row "m" of the main set
};

}  // namespace business
