#include "grid/RowpadSearch.h"

namespace grid {

namespace {

QString joined(const RowKey& key) {
    return key.person.joined() + QString::number(key.id);
}

}  // namespace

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
    found_.clear();
    text_ = text;
    column_ = column;
    if (conditions.isEmpty()) return;
    for (const ado::Row row :
         shown_.dataCn().Execute(model_.query().matching(conditions.join(" or ")), values))
        found_ << row.text(0) + row.text(1) + row.text(2);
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
    const int count = model_.rows().count();
    for (int step = 0; count > 0 && step <= count && !found_.isEmpty(); ++step) {
        const int row = (behind.row + step) % count;
        if (!found_.contains(joined(model_.rows().key(row)))) continue;
        if (const auto at = columnOf(row, step == 0 ? behind.column + 1 : 0, column, text))
            return Cell{row, *at};
    }
    return std::nullopt;
}

}  // namespace grid
