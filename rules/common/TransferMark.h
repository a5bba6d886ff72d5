#pragma once

namespace common {

// In Status2 of the rows that the transfer library adds to sets in which users keep records of their own.
inline constexpr auto transferMark = "INTAKE_ADD_RECORD";

}  // namespace common
