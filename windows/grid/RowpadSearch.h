#pragma once

#include <vector>

#include "grid/RowpadModel.h"

namespace grid {

// Finds a text in the cells of a grid, also in rows that were never read. Codes are found by their
// descriptions.
class RowpadSearch {
  public:
    explicit RowpadSearch(const RowpadModel& model) : model_(model) {}

    struct Cell {
        int row = 0, column = 0;
    };
    // The next cell behind the given one, starting over at the end. Column -1: in all.
    std::optional<Cell> next(const QString& text, int column, const Cell& behind);

  private:
    void findRows(const QString& text, int column);
    QString condition(int column, const QString& text, QVariantList& values) const;
    std::optional<int> columnOf(int row, int from, int column, const QString& text) const;

    const RowpadModel& model_;
    QString text_;
    int column_ = -2;
    std::vector<int> found_;  // rows that may hold the text, in the order of the list
};

}  // namespace grid
