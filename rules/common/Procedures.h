#pragma once

namespace common {

// Registers the suite's stored procedures. Programs, tools and tests call it once at their start.
void registerProcedures();

}  // namespace common
