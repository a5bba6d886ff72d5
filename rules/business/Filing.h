#pragma once

#include "ado/Connection.h"

namespace business {

// The row before a filed one stays as history, or the filed one takes its place.
enum class Filing { Append, Overwrite };

// Rows that meet the condition become those of their persons in a set table; the current one among them is
// the persons' current row from then on.
void fileRows(ado::Connection& cn, const QString& rows, const QString& set, Filing filing,
              const QString& condition = "1=1", const QVariantList& parameters = {});

// Gives rows IDs behind those that their persons have in a set table, unless they are so already. Another
// table alike gets the same ones: a saved row and its computed one are found by them.
void follow(ado::Connection& cn, const QString& rows, const QString& set, const QString& condition = "1=1",
            const QString& alike = {});

}  // namespace business
