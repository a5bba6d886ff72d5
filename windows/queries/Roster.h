#pragma once

#include <QDate>

#include "common/FieldModel.h"
#include "queries/KeyQuery.h"
#include "reports/Sheet.h"

namespace queries {

// A line for each person, or unit, with the columns that the officer chose. Of sub-sets the current rows
// count; with a date those that held then, and only who had begun to work, or was retired. With buffers the
// rows of wage businesses that aren't filed yet count too.
reports::Sheet rosterOf(const Scope& scope, const QVector<common::Field>& columns, const QDate& at = {},
                        bool withBuffers = false);

}  // namespace queries
