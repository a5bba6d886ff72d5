#pragma once

#include <optional>

#include "grid/RowpadModel.h"

namespace grid {

// Goes over the shown rows: finds stored values that the checks refuse, and computes the dictionary's
// formulas.
class RowpadReview {
  public:
    RowpadReview(RowpadModel& model, const RowpadSource& shown) : model_(model), shown_(shown) {}

    struct Finding {
        int row = 0, column = 0;
        QString text;
    };
    // The rows that may hold such a value, found by the database; then the first thousand findings among
    // them.
    std::vector<int> suspects() const;
    QVector<Finding> check(const std::vector<int>& rows, const TellDone& progress) const;
    // Writes the computed values as one act that can be taken back; answers what couldn't be computed.
    QVector<Finding> calculate(const TellDone& progress);

  private:
    struct Condition {
        QString text;  // empty: nothing is refused
        QVariantList values;
    };
    // Nothing: each row is looked at.
    std::optional<Condition> suspicion(const common::FieldValues& texts) const;

    RowpadModel& model_;
    const RowpadSource& shown_;
};

}  // namespace grid
