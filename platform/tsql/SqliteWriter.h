#pragma once

#include <string>
#include <vector>

#include "tsql/Binder.h"

namespace tsql {

// The collation of every text column and every comparison of texts.
inline constexpr const char* collate = " collate TSQL";

// Writes bound trees as statements for SQLite. Parameters become ?1, ?2 …
// Named: for a view, whose columns others ask by name.
std::string written(const Select& select, bool named = false);
std::string written(const Expression& value);  // a constant
std::string writtenTest(const Expression& condition);
std::string writtenInsert(const Statement& statement, const Table& target);
std::string writtenUpdate(const Statement& statement, const Table& target);
std::vector<std::string> writtenUpdateOfKeys(const Statement& statement, const Table& target);
// Takes rows out of the table, runs what stands between, and puts them back. Rows: a select of the row number
// "r" and all columns; empty = all as they are.
std::vector<std::string> writtenExchange(const Table& target, const std::vector<std::string>& between,
                                         std::string rows = {});
std::string writtenDelete(const Statement& statement, const Table& target);
std::string writtenTable(const std::string& schema, const std::string& name,
                         const std::vector<ColumnDefinition>& columns,
                         const std::vector<KeyDefinition>& keys);

}  // namespace tsql
