#pragma once

#include <memory>

#include "ado/Connection.h"

namespace ado {

// While this lives, all connections of the process read and change a work table in place of a table that the
// connection's own database has. A name with its database in front still means the table itself.
class Replaced {
  public:
    Replaced(const Connection& connection, const QString& table, const QString& workTable);
    ~Replaced();
    Replaced(const Replaced&) = delete;
    Replaced& operator=(const Replaced&) = delete;

  private:
    const std::weak_ptr<Engine> engine_;
    const std::string name_;
};

}  // namespace ado
