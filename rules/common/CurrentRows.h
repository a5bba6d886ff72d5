#pragma once

#include <QString>
#include <functional>

#include "ado/Connection.h"
#include "common/Names.h"

namespace common {

// Each person (unit) has exactly one current row (Status "1000000000") in a set. Who has none or several gets
// the row with the greatest ID. Persons: a query of joined keys; empty = all.
void repairCurrentRows(ado::Connection& cn, const QString& table, const QString& persons = {});

// The same for all tables of a category that wage businesses write, buffers included.
class clsModifyStatus {
  public:
    explicit clsModifyStatus(ado::Connection& cn) : cn_(cn) {}
    // The sets of the category's business items. Each table by itself, so that nobody waits for those in which
    // nothing is wrong; nothing by who may only look.
    void doModify(const QString& typeId, const QString& persons = {});
    std::function<void(int done, int sets)> progress;  // told before each set; it may throw
    void doModifySetId(const QString& setId, const QString& typeId, const QString& persons = {});

  private:
    ado::Connection& cn_;
};

}  // namespace common
