#pragma once

#include "common/Categories.h"

namespace persons {

// How many persons of a category belong to some units, departments or posts.
struct Remaining {
    common::Category category;
    int count = 0;
};
// Those of the nodes and of all that lies below them; categories without anybody are left out.
std::vector<Remaining> personsIn(ado::Connection& cn, const QStringList& nodes);

}  // namespace persons
