#pragma once

#include "ado/Turn.h"
#include "start/dlgProgress.h"

namespace reports {

// Long work that asks no database tells here how far it is, and ends when the user stops it.
inline void step(int done, int all) {
    ado::Turn::Part::advance(double(done) / all);
    if (ado::Turn::takeStop()) throw start::Stopped();
}

}  // namespace reports
