#pragma once

#include "common/FieldModel.h"
#include "queries/KeyQuery.h"
#include "queries/StoredQueries.h"
#include "reports/Sheet.h"

namespace queries {

// Numbers with names at the left and above.
struct Table {
    QString title;
    QStringList heading;  // of all columns, the first one too
    QVector<QStringList> rows;
    bool hasTotal = false;  // the last row
};

// Counts the persons, or units, whom a user sees at a place of the tree. Of sub-sets the current rows count.
class Statistics {
  public:
    Statistics(const Scope& scope, const common::CodeBook& codes)
        : cn_(*scope.Cn), scope_(scope), codes_(codes) {}

    // How many have a value in each field, its sum and average.
    Table sums(const QVector<common::Field>& fields) const;
    // How many have each value of a field; dates by their year.
    Table by(const common::Field& field) const;
    Table by(const common::Field& rows, const common::Field& columns) const;
    // How many meet a condition at the left and one above. Somebody may meet several of them, so the last row
    // and column count everybody once.
    Table by(const QVector<NamedQuery>& rows, const QVector<NamedQuery>& columns) const;

    // A table for the screen, paper and files.
    reports::Sheet sheetOf(const Table& table) const;

  private:
    struct Values;
    QString from(const QVector<common::Field>& fields) const;  // with the sets of the fields
    QString columnOf(const common::Field& field) const;
    QString groupOf(const common::Field& field) const;

    ado::Connection& cn_;
    Scope scope_;
    const common::CodeBook& codes_;
};

}  // namespace queries
