#include "grid/RowpadReview.h"

namespace grid {

namespace {

constexpr qsizetype mostFindings = 1000;

}  // namespace

QVector<RowpadReview::Finding> RowpadReview::check(const TellDone& progress) const {
    QVector<Finding> out;
    const int count = model_.rows().count();
    for (int row = 0; row < count && out.size() < mostFindings; ++row) {
        for (int column = 0; column < model_.columnCount(); ++column) {
            const common::Field& field = model_.columns()[size_t(column)].field;
            if (field.set.isEmpty()) continue;  // unit, name and ID in front
            const QString refusal =
                model_.texts()
                    .checked(field, model_.texts().text(field, model_.value(row, column), false))
                    .refusal;
            if (!refusal.isEmpty()) out.push_back({row, column, refusal});
        }
        progress(row, count);
    }
    return out;
}

QVector<RowpadReview::Finding> RowpadReview::calculate(const TellDone& progress) {
    QVector<Finding> out;
    QVector<Change> changes;
    const int count = model_.rows().count();
    for (int column = 0; column < model_.columnCount() && count > 0; ++column) {
        const common::Field& field = model_.columns()[size_t(column)].field;
        if (field.formula.isEmpty()) continue;
        if (const QString locked = model_.editor().lock(field); !locked.isEmpty()) {
            out.push_back({0, column, locked});
            continue;
        }
        const QString statement = model_.query().computed(shown_, field.formula);
        for (int row = 0; row < count; ++row) {
            const RowKey key = model_.rows().key(row);
            const QVariant value =
                shown_.dataCn().value(statement, {key.person.unit, key.person.person, key.id});
            Change change;  // the text is rounded to the decimals of the field
            const QString refusal =
                model_.check(row, column, model_.texts().text(field, value, false), change);
            if (!refusal.isEmpty() && out.size() < mostFindings) out.push_back({row, column, refusal});
            if (refusal.isEmpty() && change.before != change.after) changes << change;
            progress(row, count);
        }
    }
    model_.editor().write(changes, "指标计算");
    return out;
}

}  // namespace grid
