/*
 * Searches in two steps: the database picks the rows that may hold the text, then the texts as
 * shown decide which cell really does. next() asks the database only when text or column differ
 * from the last call; otherwise it walks the kept list of rows from the given cell on and starts
 * over at its end.
 */
#include "grid/RowpadSearch.h"

#include <QApplication>
#include <algorithm>

#include "start/dlgProgress.h"

namespace grid {

QString RowpadSearch::condition(int column, const QString& text, QVariantList& values) const {
    const common::Field& field = model_.columns()[size_t(column)].field;
    const QString name = model_.query().columnOf(field.name);
    if (field.isCoded()) {
        QStringList marks;
        for (const common::CodeItem& item : model_.codes().items(field.codeClass))
            if (model_.shownText(field, item.code).contains(text, Qt::CaseInsensitive))
                marks << "?", values << item.code;
        return marks.isEmpty() ? QString() : name + " in (" + marks.join(',') + ")";
    }
    // An amount is shown with zeros at its end, which a database may leave out.
    QString stored = text;
    // "3.00" becomes "3", and "100" becomes "1". The wider pattern may bring rows too many, which
    // next() sorts out by their shown texts.
    while (field.isNumber() && field.decimals > 0 && (stored.endsWith('0') || stored.endsWith('.')))
        stored.chop(1);
    values << "%" + common::escapedLike(stored) + "%";
    return (field.isDate()     ? "convert(varchar(10)," + name + ",120)"
            : field.isNumber() ? "cast(" + name + " as varchar(30))"
                               : name) +
           " like ?";
}

void RowpadSearch::findRows(const QString& text, int column) {
    QStringList conditions;
    QVariantList values;
    for (const int i : model_.shownColumns())
        if (column < 0 || column == i)
            if (const QString each = condition(i, text, values); !each.isEmpty()) conditions << each;
    // Such as a text that is in no description of a coded column: no query is sent, and next()
    // finds nothing.
    if (conditions.isEmpty()) {
        found_.clear();
    } else {
        model_.rows().readRest();
        found_ = start::withProgress("正在查找...", QApplication::activeWindow(), [&] {
            return model_.rowsWith(model_.query().matching(conditions.join(" or ")), values);
        });
    }
    text_ = text;
    column_ = column;
}

std::optional<int> RowpadSearch::columnOf(int row, int from, int column, const QString& text) const {
    for (const int i : model_.shownColumns())
        if (i >= from && (column < 0 || column == i) &&
            model_.text(row, i).contains(text, Qt::CaseInsensitive))
            return i;
    return std::nullopt;
}

std::optional<RowpadSearch::Cell> RowpadSearch::next(const QString& text, int column, const Cell& behind) {
    if (text != text_ || column != column_) findRows(text, column);
    const size_t count = found_.size(),
                 first = size_t(std::ranges::lower_bound(found_, behind.row) - found_.begin());
    // One step more than there are rows: the row of the given cell comes first for the columns
    // behind it and again at the end for all. With rows 2, 5, 9 and a cell in 5 the order is 5, 9,
    // 2, 5.
    for (size_t step = 0; count > 0 && step <= count; ++step) {
        const int row = found_[(first + step) % count];
        const bool isHere = step == 0 && row == behind.row;
        if (const auto at = columnOf(row, isHere ? behind.column + 1 : 0, column, text))
            return Cell{row, *at};
    }
    return std::nullopt;
}

}  // namespace grid
