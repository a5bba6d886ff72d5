#pragma once

namespace common {

// The procedures that fill the GT_ tables for the transfer library and carry its results into the wage sets.
void registerTransferProcedures();

}  // namespace common
