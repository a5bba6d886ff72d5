#include "grid/RowpadSearch.h"

#include <QApplication>
#include <algorithm>

#include "ado/Turn.h"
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
    values << "%" + common::escapedLike(text) + "%";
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
    if (conditions.isEmpty()) {
        found_.clear();
    } else {
        model_.rows().readRest();
        found_ = start::withProgress("正在查找...", QApplication::activeWindow(),
                                     [&] { return rowsWith(conditions.join(" or "), values); });
    }
    text_ = text;
    column_ = column;
}

// Marks of the keys are enough: each cell is looked at before it counts.
std::vector<int> RowpadSearch::rowsWith(const QString& condition, const QVariantList& values) const {
    const auto mark = [](const QString& unit, const QString& person, int id) {
        return qHashMulti(0, unit, person, id);
    };
    std::vector<size_t> marks;
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    shown_.dataCn().ReadRows(model_.query().matching(condition), values, [&](const ado::Recordset& some) {
        for (const ado::Row row : some) marks.push_back(mark(row.text(0), row.text(1), int(row.integer(2))));
    });
    std::ranges::sort(marks);
    std::vector<int> out;
    for (int row = 0; row < model_.rows().count() && !marks.empty(); ++row) {
        const RowKey key = model_.rows().key(row);
        if (std::ranges::binary_search(marks, mark(key.person.unit, key.person.person, key.id)))
            out.push_back(row);
    }
    return out;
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
    for (size_t step = 0; count > 0 && step <= count; ++step) {
        const int row = found_[(first + step) % count];
        const bool isHere = step == 0 && row == behind.row;
        if (const auto at = columnOf(row, isHere ? behind.column + 1 : 0, column, text))
            return Cell{row, *at};
    }
    return std::nullopt;
}

}  // namespace grid
