#pragma once

#include "common/WorkTable.h"

namespace common {

// Where a row that comes goes among own ones of the same day that didn't come along.
enum class SameDay { Behind, Before };

// Adds rows of a set that come from elsewhere to those that their persons (units) have already: by date, and
// on one day, or without a date column, in the order in which they come. One without a date, or with an
// earlier one than the row in front of it, stays behind that. Rows that both have keep that order too; the
// last one is current.
//
// "rows" is a work table like the set, and has a column OwnID: the ID of the own row that says the same, also
// with a minus, or nothing where a row is new.
class Placement {
  public:
    Placement(ado::Connection& cn, const SetTable& own, const QString& date,
              SameDay sameDay = SameDay::Behind);
    // Gives the new rows their places, and remembers which own ones make room. The set stays as it is, so
    // this can be done for some persons after the other, before a transaction.
    void place(const QString& rows);
    // The same for persons who have no rows here, or one new row that comes behind all own ones.
    void append(const QString& rows);
    void forget(const QString& persons);  // key query: they are placed anew
    int add(const QString& rows);         // answers how many were new

  private:
    ado::Connection& cn_;
    const SetTable table_;
    const QString own_, key_, date_;
    const QString person_;  // in statements: his code, or an empty one of units
    const SameDay sameDay_;
    const WorkTable moved_;  // own rows that get another ID or state
};

}  // namespace common
