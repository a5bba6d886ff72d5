#pragma once

#include "ado/Turn.h"

namespace ado {

// A long loop without statements tells how far it is, and ends between two steps when the user stops it.
//
//   Steps rows(sheet.rowCount());
//   for (...) {
//       ...
//       rows.next();
//   }
class Steps {
  public:
    explicit Steps(int count) : count_(count) {}
    void next() {
        constexpr int quick = 16;
        if (++done_ % quick == 0) tell();
    }

  private:
    void tell() const;

    const Turn::Part part_{0, 1};
    const int count_;
    int done_ = 0;
};

}  // namespace ado
