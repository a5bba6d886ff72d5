/*
 * Turns the selected cells of a grid into copied cells, and pasted cells or a clearing into a list
 * of changes; nothing here writes to the database. The constructor reduces the selection to its
 * bounding rectangle of lines and columns, and the methods walk that rectangle and ask the
 * selection itself about single cells. Lines of the view include group headings, rows of the model
 * don't, so positions pass through rowAt() and lineOf(). Columns come from shownColumns(), so
 * hidden ones are neither copied nor changed.
 */
#include "grid/RowpadClipboard.h"

namespace grid {

RowpadClipboard::RowpadClipboard(const RowpadModel& model, const QItemSelection& selection, TellDone progress)
    : model_(model), selection_(selection), progress_(std::move(progress)), columns_(model.shownColumns()) {
    // The rectangle takes in both corners of each range, so separate ranges also enclose cells
    // between them that aren't selected. Headings at its top are then cut off, because pasted()
    // needs a row to start from; if only headings were selected, the rectangle becomes empty and
    // the loops below don't run.
    for (const QItemSelectionRange& range : selection)
        around_ |= QRect(QPoint(range.left(), range.top()), QPoint(range.right(), range.bottom()));
    while (!around_.isEmpty() && model.headingAt(around_.top())) around_.setTop(around_.top() + 1);
}

CopiedCells RowpadClipboard::copied() const {
    CopiedCells out;
    for (int line = around_.top(); line <= around_.bottom(); ++line) {
        const int row = model_.rowAt(line);
        if (row < 0) continue;
        QVector<CopiedCells::Cell> cells;
        for (const int column : columns_) {
            // Every shown column in the rectangle gets a place, filled with a gap at first. So
            // cells keep their distance from each other when ranges are separate, and pasted() can
            // skip what wasn't selected.
            if (column < around_.left() || column > around_.right()) continue;
            cells << CopiedCells::gap();
            if (selection_.contains(model_.index(line, column)))
                cells.last() = CopiedCells::cell(model_.text(row, column),
                                                 model_.columns()[size_t(column)].field.codeClass,
                                                 model_.value(row, column).toString());
        }
        out.addRow(cells);
        progress_(line - around_.top(), around_.height());
    }
    return out;
}

// Nothing where the text decides.
std::optional<QString> RowpadClipboard::codeFor(int row, int column, const PastedCells& cells, int i,
                                                int j) const {
    const QString& codeClass = model_.columns()[size_t(column)].field.codeClass;
    const std::optional<QString> code = cells.code(i, j, model_.codes(), codeClass);
    // Another unit has departments of its own, perhaps with the same names.
    const bool isElsewhere =
        code && codeClass == "UM" && model_.codes().unitOf(*code) != model_.rows().key(row).person.unit;
    // Without a code, pasted() compares and checks the text of the cell instead.
    return isElsewhere ? std::nullopt : code;
}

QString RowpadClipboard::tooLarge(int row, int rows, QVector<int>::const_iterator first, int columns) const {
    const QString text = "要粘贴 %1 %3，从这里往%4只有 %2 %3。";
    // The start row counts as well: 5 rows pasted at row 8 of 10 leave below = 10 - 8 = 2. Rows
    // are reported before columns, so a paste that is too large both ways names the rows.
    if (const int below = model_.rows().count() - row; rows > below)
        return text.arg(rows).arg(below).arg("行", "下") +
               (model_.query().isMain() ? QString() : QString("请先增加记录。"));
    return text.arg(columns).arg(columns_.end() - first).arg("列", "右");
}

RowpadClipboard::Result RowpadClipboard::pasted(const PastedCells& cells) const {
    Result out;
    const int top = model_.rowAt(around_.top());
    // Shown columns are in ascending order, which both binary searches need. With columns 0, 2, 3,
    // 5 and a selection from 2 to 3, first points to 2 and behind to 5, so a single cell is
    // repeated over 2 columns.
    const auto first = std::ranges::lower_bound(columns_, around_.left());
    if (cells.rows() == 0 || around_.isEmpty() || top < 0) return out;
    const bool isOne = cells.rows() == 1 && cells.columns(0) == 1;
    // Counted in rows, not lines, so headings inside the selection don't make it larger.
    const int rows = isOne ? model_.rowAt(around_.bottom()) - top + 1 : cells.rows();
    const auto behind = std::ranges::upper_bound(columns_, around_.right());
    for (int i = 0; i < rows; ++i) {
        const int from = isOne ? 0 : i, width = isOne ? int(behind - first) : cells.columns(i);
        for (int j = 0; j < width; ++j) {
            const int row = top + i;
            const bool isInside = row < model_.rows().count() && first + j < columns_.end();
            // Of cells that were chosen one by one no others are filled.
            if (selection_.size() > 1 &&
                !(isInside && selection_.contains(model_.index(model_.lineOf(row), *(first + j)))))
                continue;
            // With several ranges the test above has already skipped what lies outside, so only a
            // paste into one range can be too large. This stands before the test for gaps: even a
            // gap must have a place in the grid.
            if (!isInside) return {{}, top, tooLarge(top, rows, first, width)};
            const int copied = isOne ? 0 : j, column = *(first + j);
            if (cells.isGap(from, copied)) continue;
            const QString text = cells.text(from, copied);
            const std::optional<QString> code = codeFor(row, column, cells, from, copied);
            // Cells that would keep their content are dropped before the check, so a locked cell
            // that receives its own value doesn't refuse the whole paste.
            if (code ? *code == model_.value(row, column).toString() : text == model_.text(row, column))
                continue;
            Change change;
            const QString refusal = model_.check(row, column, code.value_or(text), change);
            // A new Result without changes is returned, so what was collected up to here can't be
            // written by mistake.
            if (!refusal.isEmpty()) return {{}, row, refusal};
            out.changes << change;
        }
        progress_(i, rows);
    }
    return out;
}

RowpadClipboard::Result RowpadClipboard::emptied() const {
    Result out;
    for (int line = around_.top(); line <= around_.bottom(); ++line) {
        const int row = model_.rowAt(line);
        if (row < 0) continue;
        for (const int column : columns_) {
            // Cells that are empty already are passed over, so they neither count as changes nor
            // cause a refusal.
            if (!selection_.contains(model_.index(line, column)) || model_.text(row, column).isEmpty())
                continue;
            Change change;
            const QString refusal = model_.check(row, column, {}, change);
            // Unlike in pasted(), a refusal doesn't end the loop: the result may hold changes and
            // a refusal together. row is still -1 until the first refusal, which keeps later ones
            // from replacing it.
            if (refusal.isEmpty())
                out.changes << change;
            else if (out.row < 0)
                out.row = row, out.refusal = refusal;
        }
        progress_(line - around_.top(), around_.height());
    }
    return out;
}

}  // namespace grid
