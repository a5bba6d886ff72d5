#pragma once

#include <QString>

namespace business {

// Something about somebody's new wage that whoever works on it should look at.
struct Remark {
    QString person, name, text;  // joined key
};

}  // namespace business
