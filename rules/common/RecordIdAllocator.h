#pragma once

#include "common/Records.h"

namespace common {

// Makes rows of sub-sets for programs that name the table as a whole, "A011A001".
class RecordIdAllocator {
  public:
    explicit RecordIdAllocator(ado::Connection& connection) : connection_(connection) {}
    // The new row is the person's current one; answers its ID.
    int NewRowId(const QString& table, const PersonKey& person) {
        return Records(connection_, SetTable(table.left(4), table.mid(4))).add(person);
    }

  private:
    ado::Connection& connection_;
};

}  // namespace common
