#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "tsql/Types.h"

// How PostgreSQL knows tables and columns.
namespace tsql {

// In small letters; a name that is too long for the server gets another one.
std::string storedName(std::string_view name);
std::string storedTable(const std::string& schema, std::string_view name);
// A table's comment keeps the spelling and the declared types, one line a column.
std::string tableNote(std::string_view name, const std::vector<Column>& columns);

}  // namespace tsql
