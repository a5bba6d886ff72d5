#pragma once

#include "common/FieldModel.h"

namespace exchange {

inline constexpr int longestName = 50;  // in messages

// Tests of rows that came from another office, before they stand among the own ones. They lie in a work table
// with columns of their set. One that doesn't pass is refused, by the name that its person has in the
// package.
class RowTests {
  public:
    RowTests(ado::Connection& cn, ado::Connection& package, const common::SetTable& main)
        : cn_(cn), package_(package), main_(main) {}

    // Comparisons pass over blanks at the end, but nobody would find a record by a key with one.
    void requirePlainKeys(const QString& rows) const { requirePlainKeys(cn_, rows); }
    void requirePlainKeys(ado::Connection& cn, const QString& rows) const;
    // Columns of texts take any length.
    void requireLengths(const common::SetTable& set, const QVector<common::Field>& fields,
                        const QString& rows) const;
    // A table of the package couldn't be read, since a value isn't of the type that its field has here.
    [[noreturn]] void refuseMisfit(const common::SetTable& set, const QVector<common::Field>& fields) const;
    // The first two for a set that was unpacked, and the places of a main set.
    void require(const common::SetTable& set, const QString& rows) const;
    // Departments and posts of the other office may not be here, or belong to another unit. Who is here stays
    // in his; a new person stands in the unit itself. The rows are of the main set.
    void keepPlaces(const QString& rows) const;

    QString nameOf(const QString& unit, const QString& person) const;

  private:
    bool isForUnits() const { return main_.isOfUnits(); }

    ado::Connection &cn_, &package_;
    const common::SetTable main_;
};

}  // namespace exchange
