#pragma once

#include <QString>

#include "ado/Connection.h"

namespace common {

// While it lives, the connection refuses writes to sets that its user may not change (PermissionDenied):
// inserts by T_Priv3, updates by T_Priv2, deletes by T_Priv4; an empty text means no limit. For acts of the
// user such as moving persons, not for repairs and businesses, which write sets that nobody edits by hand.
class SetRights {
  public:
    explicit SetRights(ado::Connection& cn);
    ~SetRights();
    SetRights(const SetRights&) = delete;
    SetRights& operator=(const SetRights&) = delete;

  private:
    ado::Connection& cn_;
};

}  // namespace common
