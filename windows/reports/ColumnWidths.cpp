/*
 * Measures the texts of a sheet in millimetres, sets the column widths from them and picks the
 * paper.
 */
#include "reports/ColumnWidths.h"

#include <numeric>

#include "reports/Text.h"

namespace reports {

void fitColumns(Sheet& sheet) {
    constexpr double least = 12, most = 60, padding = 4, forLines = 120;
    double lines = 0;  // above the table
    sheet.widths.fill(least);
    for (int row = 1; row <= sheet.rowCount(); ++row)
        for (int column = 1; column <= sheet.columnCount(); ++column) {
            const Sheet::Cell& cell = sheet.cell({row, column});
            if (!cell.isFirst() || cell.text.isEmpty()) continue;
            const forms::Style& style = sheet.styles[cell.style];
            double needed = widthOf(cell.text, style, style.size) / millimetre + padding;
            if (cell.columns > 1) {
                // A text across several columns widens none of them by itself; it sets how wide
                // the whole table must be, up to 120.
                lines = std::max(lines, std::min(forLines, needed));
                continue;
            }
            // A heading may break into two lines.
            if (sheet.rows[size_t(row - 1)].heading && needed > 24)
                needed = std::max(24.0, needed / 2 + padding);
            double& width = sheet.widths[column - 1];
            width = std::max(width, std::min(most, needed));
        }
    double sum = std::accumulate(sheet.widths.begin(), sheet.widths.end(), 0.0);
    if (sum < lines) {
        // With columns of 60 in sum and a line that needs 90, each column grows by half.
        for (double& width : sheet.widths) width *= lines / sum;
        sum = lines;
    }
    for (const forms::Paper& paper :
         {forms::Paper{210, 297, 15, 15, 15, 15}, forms::Paper{297, 210, 15, 15, 15, 15},
          forms::Paper{420, 297, 15, 15, 15, 15}}) {
        // Set before the test, so that the last paper, A3, stays when nothing fits.
        sheet.paper = paper;
        if (sum <= paper.room()) return;
    }
    // Reached when even A3 is too narrow.
    for (double& width : sheet.widths) width *= sheet.paper.room() / sum;
}

}  // namespace reports
