#pragma once

#include "ado/Connection.h"

namespace common {

// Where a row that comes goes among own ones of the same day that didn't come along.
enum class SameDay { Behind, Before };

// Adds rows of a set that come from elsewhere to those that their persons (units) have already: by date, and
// on one day, or without a date column, in the order in which they come. Rows that both have keep that order
// too; the last one is current.
//
// "rows" is a work table like the set, and has a column OwnID: the ID of the own row that says the same, also
// with a minus, or nothing where a row is new. Answers how many were new.
int addInPlace(ado::Connection& cn, const QString& own, const QString& rows, const QString& date,
               SameDay sameDay = SameDay::Behind);

}  // namespace common
