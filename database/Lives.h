#pragma once

#include "common/CodeBook.h"
#include "database/Careers.h"

// What registration forms show of the sample persons beside their wages: origin, résumé and family.
namespace database {

Columns origin(const Person& person, int number);  // of the main set
Columns school(const Person& person, int number);  // of the education set
std::vector<Columns> resume(const Person& person, int number, const common::CodeBook& codes);
std::vector<Columns> family(const Person& person, int number);
const char* photoOf(const Person& person);  // name of the resource

}  // namespace database
