#pragma once

#include "grid/RowpadSettings.h"

namespace grid {

// Computes fields that have a formula in the dictionary for many persons (units) at once. Only current rows
// are written: former ones tell what was paid.
class FieldCalculator {
  public:
    // The category and the conditions of a list; those on its rows count for fields of its own set.
    FieldCalculator(const RowpadSource& persons);

    // The category's sets, each with those of its fields that the user may compute.
    struct Set {
        QString id, description;
        QVector<common::Field> fields;
    };
    QVector<Set> sets() const;
    QString whom() const;  // "25 人"
    // Answers how many values have changed. All are written or none: throws when one can't be.
    int Calculate(const common::Field& field) const;

  private:
    static int calculate(const RowpadSource& some, const common::Field& field);

    RowpadSource persons_;
    QString filteredSet_;
};

}  // namespace grid
