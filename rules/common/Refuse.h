#pragma once

#include <QString>
#include <stdexcept>

namespace common {

// A broken rule of the suite, in words for the officer.
[[noreturn]] inline void refuse(const QString& why) {
    throw std::runtime_error(why.toStdString());
}

}  // namespace common
