#pragma once

namespace common {

// In Status2 of the rows that the transfer library adds to sets in which users keep records of their own.
inline constexpr auto transferMark = "INTAKE_ADD_RECORD";

// The procedures that fill the GT_ tables for the transfer library and carry its results into the wage sets.
void registerTransferProcedures();

}  // namespace common
