/*
 * Publishes how far a loop is, then throws if stopped.
 */
#include "ado/Steps.h"

#include "ado/Error.h"

namespace ado {

void Steps::tell() const {
    Turn::Part::advance(double(done_) / count_);
    if (Turn::takeStop()) throw stopped();
}

}  // namespace ado
