#pragma once

#include <QStringList>

#include "ado/Connection.h"

namespace exchange {

// Persons may have gone to another unit since a package named them, or their unit got another code. A table
// with B0110 and A0100 names them as the category does now; whoever stands there as named stays.
void followMoves(ado::Connection& cn, const QString& table, const QString& category);

// Where persons of a category may have gone meanwhile, with their rows and buffers.
QStringList otherCategories(ado::Connection& cn, const QString& category);

}  // namespace exchange
