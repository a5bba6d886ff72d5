#pragma once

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
    QVector<Finding> check(const TellDone& progress) const;  // the first thousand
    // Writes the computed values as one act that can be taken back; answers what couldn't be computed.
    QVector<Finding> calculate(const TellDone& progress);

  private:
    RowpadModel& model_;
    const RowpadSource& shown_;
};

}  // namespace grid
