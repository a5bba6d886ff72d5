#pragma once

#include "ado/Connection.h"

namespace common {

// The name of a "##" table that goes with this object; whoever has it makes the table. In a statement it
// stands like any text.
class WorkTable {
  public:
    WorkTable(ado::Connection& cn, const QString& prefix);
    WorkTable(WorkTable&& other) noexcept : cn_(other.cn_), name_(std::exchange(other.name_, {})) {}
    ~WorkTable();
    WorkTable(const WorkTable&) = delete;
    WorkTable& operator=(const WorkTable&) = delete;
    const QString& name() const { return name_; }
    operator const QString&() const { return name_; }

  private:
    ado::Connection& cn_;
    QString name_;
};

}  // namespace common
