#pragma once

namespace common {

// What the databases of an installation are called, unless its administrator chose other names.
inline constexpr auto standardDatabase = "Wage";         // all persons, units and standards
inline constexpr auto calculationDatabase = "WageCalc";  // the same tables; the persons of running businesses

}  // namespace common
