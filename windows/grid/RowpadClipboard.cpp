#include "grid/RowpadClipboard.h"

#include "grid/TabText.h"

namespace grid {

RowpadClipboard::RowpadClipboard(const RowpadModel& model, const QItemSelection& selection)
    : model_(model), selection_(selection), columns_(model.shownColumns()) {
    for (const QItemSelectionRange& range : selection)
        around_ |= QRect(QPoint(range.left(), range.top()), QPoint(range.right(), range.bottom()));
    while (!around_.isEmpty() && model.headingAt(around_.top())) around_.setTop(around_.top() + 1);
}

QString RowpadClipboard::copied() const {
    QStringList lines;
    for (int line = around_.top(); line <= around_.bottom(); ++line) {
        const int row = model_.rowAt(line);
        if (row < 0) continue;
        QStringList texts;
        for (const int column : columns_)
            if (column >= around_.left() && column <= around_.right())
                texts << (selection_.contains(model_.index(line, column)) ? model_.text(row, column)
                                                                          : QString());
        lines << tabLine(texts);
    }
    return lines.join('\n') + (lines.size() > 1 ? "\n" : "");
}

RowpadClipboard::Result RowpadClipboard::pasted(QVector<QStringList> cells) const {
    Result out;
    const int top = model_.rowAt(around_.top());
    const auto first = std::ranges::lower_bound(columns_, around_.left());
    if (cells.isEmpty() || around_.isEmpty() || top < 0) return out;
    if (cells.size() == 1 && cells[0].size() == 1) {
        const auto behind = std::ranges::upper_bound(columns_, around_.right());
        cells = QVector<QStringList>(model_.rowAt(around_.bottom()) - top + 1,
                                     QStringList(behind - first, cells[0][0]));
    }
    for (int i = 0; i < int(cells.size()); ++i) {
        for (qsizetype j = 0; j < cells[i].size(); ++j) {
            if (top + i >= model_.rows().count() || first + j >= columns_.end())
                return {{}, top, *first, "要粘贴的内容超出了列表的范围。"};
            const int row = top + i, column = *(first + j);
            if (cells[i][j].trimmed() == model_.text(row, column)) continue;
            Change change;
            const QString refusal = model_.check(row, column, cells[i][j], change);
            if (!refusal.isEmpty()) return {{}, row, column, refusal};
            out.changes << change;
        }
    }
    return out;
}

RowpadClipboard::Result RowpadClipboard::emptied() const {
    Result out;
    for (const QModelIndex& index : selection_.indexes()) {
        const int row = model_.rowAt(index.row());
        if (row < 0 || !columns_.contains(index.column()) || model_.text(row, index.column()).isEmpty())
            continue;
        Change change;
        const QString refusal = model_.check(row, index.column(), {}, change);
        if (refusal.isEmpty())
            out.changes << change;
        else if (out.row < 0)
            out.row = row, out.column = index.column(), out.refusal = refusal;
    }
    return out;
}

}  // namespace grid
