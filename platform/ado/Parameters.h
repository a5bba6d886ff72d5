#pragma once

#include <QVariant>
#include <span>
#include <vector>

#include "ado/Rows.h"

namespace ado {

void add(Rows& rows, const QVariant& value);
// All of the same length.
Rows packed(std::span<const QVariantList> rows);

// The types by which a statement takes rows of parameters; none when they differ from row to row.
std::vector<tsql::Code> codesOf(std::span<const QVariantList> rows);
// Of rows that were read: a file from elsewhere may hold other values than its columns say.
std::vector<tsql::Code> codesOf(const Rows& rows);

}  // namespace ado
