#pragma once

#include <optional>

#include "common/WorkTable.h"

namespace grid {

class Rowpad;

// The rows that a list shows now, for a command that changes them all: where it shows only the current ones
// of a set, others may enter newer ones before the user has agreed.
class NotedRows {
  public:
    NotedRows(ado::Connection& cn, const Rowpad& list);
    const QString& condition() const { return condition_; }  // on the set; empty: all of the persons shown

  private:
    QString condition_;
    std::optional<common::WorkTable> keys_;
};

}  // namespace grid
