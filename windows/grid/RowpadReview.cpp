#include "grid/RowpadReview.h"

#include <QApplication>
#include <numeric>

#include "start/dlgProgress.h"

namespace grid {

namespace {

constexpr qsizetype mostFindings = 1000;

// Whether a value passes, and with it all that the database takes for the same: they differ in letter case,
// as codes may, but descriptions may not.
bool passes(const common::FieldValues& texts, const common::Field& field, const QString& text) {
    return texts.checked(field, text).ok() &&
           (text.isEmpty() || !field.isCoded() || texts.codes().knows(field.codeClass, text));
}

template <class Work>
auto search(Work work) {
    return start::withProgress("正在审核...", QApplication::activeWindow(), work);
}

}  // namespace

// Few values stand in many rows, so each of the set is checked once. Where the list shows few of these rows,
// to read them is quicker.
std::optional<RowpadReview::Condition> RowpadReview::suspicion(const common::FieldValues& texts) const {
    constexpr int few = 20;           // one row of so many
    constexpr qsizetype most = 1000;  // a statement takes some thousand values
    ado::Connection& cn = shown_.dataCn();
    if (model_.rows().count() < cn.value(model_.query().countOfAll()).toInt() / few) return std::nullopt;
    QStringList conditions;
    QVariantList values;
    for (const RowpadModel::Column& column : model_.columns()) {
        const common::Field& field = column.field;
        if (field.set.isEmpty() || (field.type == common::Field::Memo && !field.isCoded())) continue;
        const auto part = ado::Turn::Part::of(model_.columns(), column, ado::Turn::Part::OneStatement);
        QVariantList refused;
        cn.ReadRows(model_.query().valuesOfAll(field.name), {}, [&](const ado::Recordset& some) {
            for (const ado::Row row : some)
                if (refused.size() <= most && !passes(texts, field, texts.text(field, row.value(0), false)))
                    refused << row.value(0);
        });
        if (refused.isEmpty()) continue;
        const QString name = model_.query().columnOf(field.name);
        if (values.size() + refused.size() > most) {
            conditions << name + " is not null";
        } else {
            conditions << name + " in (" + QStringList(refused.size(), "?").join(',') + ")";
            values << refused;
        }
    }
    return Condition{conditions.join(" or "), values};
}

std::vector<int> RowpadReview::suspects() const {
    // A copy of the codes, since the window that paints meanwhile asks for some.
    const std::optional<Condition> found =
        search([&, codes = model_.codes()] { return suspicion(common::FieldValues(codes)); });
    if (!found) {
        std::vector<int> all(size_t(model_.rows().count()));
        std::iota(all.begin(), all.end(), 0);
        return all;
    }
    if (found->text.isEmpty()) return {};
    model_.rows().readRest();
    return search([&] { return model_.rowsWith(model_.query().matchingOfAll(found->text), found->values); });
}

QVector<RowpadReview::Finding> RowpadReview::check(const std::vector<int>& rows,
                                                   const TellDone& progress) const {
    QVector<Finding> out;
    for (size_t i = 0; i < rows.size() && out.size() < mostFindings; ++i) {
        for (int column = 0; column < model_.columnCount(); ++column) {
            const common::Field& field = model_.columns()[size_t(column)].field;
            if (field.set.isEmpty()) continue;  // unit, name and ID in front
            const QString refusal =
                model_.texts()
                    .checked(field, model_.texts().text(field, model_.value(rows[i], column), false))
                    .refusal;
            if (!refusal.isEmpty()) out.push_back({rows[i], column, refusal});
        }
        progress(int(i), int(rows.size()));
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
            const QVariant value = shown_.dataCn().value(statement, model_.query().parameters(key));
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
