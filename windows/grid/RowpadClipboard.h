#pragma once

#include <QItemSelection>
#include <QRect>

#include "grid/CopiedCells.h"
#include "grid/RowpadModel.h"

namespace grid {

// What copying, pasting and clearing mean for the selected cells of a grid, which may be all of a large
// office.
class RowpadClipboard {
  public:
    RowpadClipboard(const RowpadModel& model, const QItemSelection& selection, TellDone progress);

    CopiedCells copied() const;

    // What is to be written, or the first row that refuses a cell: then nothing may be.
    struct Result {
        QVector<Change> changes;
        int row = -1;
        QString refusal;
    };
    // From the first selected cell on; a single one fills the whole selection. Several selections keep the
    // others as they are.
    Result pasted(const PastedCells& cells) const;
    // Cells that may not be emptied stay; the refusal is that of the first one.
    Result emptied() const;

  private:
    QString tooLarge(int row, int rows, QVector<int>::const_iterator first, int columns) const;
    std::optional<QString> codeFor(int row, int column, const PastedCells& cells, int i, int j) const;

    const RowpadModel& model_;
    QItemSelection selection_;
    TellDone progress_;
    QVector<int> columns_;  // shown ones
    QRect around_;          // columns and lines of the selection
};

}  // namespace grid
