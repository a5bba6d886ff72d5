#include "grid/RowpadClipboard.h"

#include "grid/TabText.h"

namespace grid {

RowpadClipboard::RowpadClipboard(const RowpadModel& model, const QItemSelection& selection, Progress progress)
    : model_(model), selection_(selection), progress_(std::move(progress)), columns_(model.shownColumns()) {
    for (const QItemSelectionRange& range : selection)
        around_ |= QRect(QPoint(range.left(), range.top()), QPoint(range.right(), range.bottom()));
    while (!around_.isEmpty() && model.headingAt(around_.top())) around_.setTop(around_.top() + 1);
}

void RowpadClipboard::tell(qint64 done, qint64 all) const {
    if (done % 100 == 0) progress_(int(100 * done / all));
}

QString RowpadClipboard::copied() const {
    QString out;
    int lines = 0;
    for (int line = around_.top(); line <= around_.bottom(); ++line) {
        const int row = model_.rowAt(line);
        if (row < 0) continue;
        QStringList texts;
        for (const int column : columns_)
            if (column >= around_.left() && column <= around_.right())
                texts << (selection_.contains(model_.index(line, column)) ? model_.text(row, column)
                                                                          : QString());
        out += (lines++ > 0 ? "\n" : "") + tabLine(texts);
        tell(line - around_.top(), around_.height());
    }
    if (lines > 1) out += "\n";
    return out;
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
        tell(i, cells.size());
    }
    return out;
}

RowpadClipboard::Result RowpadClipboard::emptied() const {
    Result out;
    for (int line = around_.top(); line <= around_.bottom(); ++line) {
        const int row = model_.rowAt(line);
        if (row < 0) continue;
        for (const int column : columns_) {
            if (!selection_.contains(model_.index(line, column)) || model_.text(row, column).isEmpty())
                continue;
            Change change;
            const QString refusal = model_.check(row, column, {}, change);
            if (refusal.isEmpty())
                out.changes << change;
            else if (out.row < 0)
                out.row = row, out.column = column, out.refusal = refusal;
        }
        tell(line - around_.top(), around_.height());
    }
    return out;
}

}  // namespace grid
