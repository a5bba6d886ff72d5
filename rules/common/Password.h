#pragma once

#include "common/Refuse.h"

namespace common {

// For a new password that somebody types; older ones go on.
inline void requirePassword(const QString& typed) {
    if (typed.size() < 8) refuse("密码至少要有 8 个字符。");
}

}  // namespace common
