#pragma once

namespace postmove {

// The procedures that fill the GT_ tables for the transfer library and carry its results into the wage sets.
// Programs that transfer persons call this at their start.
void registerProcedures();

}  // namespace postmove
