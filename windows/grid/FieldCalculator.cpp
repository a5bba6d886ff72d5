/*
 * Recomputes a field with a formula for all persons of a list and writes only the values that come
 * out different. The constructor keeps the conditions of the list, sets offers the fields to
 * choose from, and whom tells how many persons or units are meant. Calculate splits the persons
 * into portions, leaves each to calculate, and commits once after the last one.
 */
#include "grid/FieldCalculator.h"

#include <stdexcept>

#include "common/ApprovalMark.h"
#include "common/Categories.h"
#include "common/Changes.h"
#include "common/PersonKeys.h"
#include "common/WageAmounts.h"
#include "grid/RowpadQuery.h"

namespace grid {

FieldCalculator::FieldCalculator(const RowpadSource& persons) {
    persons_.setViewer(persons);
    persons_.DataCn = persons.DataCn;
    persons_.Condition = persons.Condition;
    persons_.DeptCondition = persons.DeptCondition;
    persons_.CurrentRecordsOnly = true;
    persons_.HistoryCondition = persons.HistoryCondition;
    persons_.PeriodFilter = "not " + common::awaitsApproval();
    filteredSet_ = persons.SetID;
}

QString FieldCalculator::whom() const {
    RowpadSource source = persons_;
    // Counted in the main set and without the conditions on rows, so persons without a row in the
    // computed set count too.
    source.SetID = source.mainSet().set();
    source.HistoryCondition.clear();
    const int count =
        source.dataCn()
            .value("select count(*) from (" + RowpadQuery(source, {}).matching("1=1") + ") found")
            .toInt();
    return QString::number(count) + (source.isForUnits() ? " 个单位" : " 人");
}

QVector<FieldCalculator::Set> FieldCalculator::sets() const {
    QVector<Set> out;
    for (const common::NamedSet& each : common::shownSets(persons_)) {
        Set set{each.id, each.name, {}};
        for (const common::Field& field :
             common::readFields(*persons_.Cn, {set.id, persons_.TypeID}, persons_.rights))
            if (!field.formula.isEmpty() && field.editable && !field.isHidden) set.fields << field;
        out << set;
    }
    return out;
}

int FieldCalculator::Calculate(const common::Field& field) const {
    RowpadSource all = persons_;
    all.SetID = all.mainSet().set();
    for (QString* condition : {&all.HistoryCondition, &all.PeriodFilter}) condition->clear();
    RowpadSource source = persons_;
    source.SetID = field.set;
    // The conditions on rows were made for the set of the list and mean nothing in another one.
    if (field.set != filteredSet_) source.HistoryCondition.clear();
    int changed = 0;
    ado::Transaction transaction(source.dataCn(), source.TypeID);
    common::PersonKeys(source.dataCn(),
                       "select B0110+A0100 from (" + RowpadQuery(all, {}).matching("1=1") + ") found")
        .inPortions([&](const common::PersonKeys& some) {
            // The portion takes the place of the persons' condition, which was applied already
            // when their keys were read.
            source.Condition = some.query();
            changed += calculate(source, field);
        });
    transaction.commit();
    return changed;
}

int FieldCalculator::calculate(const RowpadSource& source, const common::Field& field) {
    const bool units = source.isUnitSet();
    const common::CodeBook codes(*source.Cn);
    const common::FieldValues texts(codes);
    const QString totals =
        common::WageAmounts(source.dataCn(), source.table()).assignments({{field.name, "?"}});
    std::vector<QVariantList> changed;
    for (const ado::Row row :
         source.dataCn().Execute(RowpadQuery(source, {}).allComputed(source, field.name, field.formula))) {
        const QString text = texts.text(field, row.value(4), false);  // rounded to the decimals of the field
        // Compared as texts, at the decimals of the field: with two of them, a computed 12.504 and
        // a stored 12.50 are equal, and the row isn't written.
        if (text == texts.text(field, row.value(3), false)) continue;
        const common::Checked checked = texts.checked(field, text);
        if (!checked.ok()) throw std::runtime_error((checked.refusal + "（" + text + "）").toStdString());
        // The value is bound once for the field and once for each "?" in totals: with two there,
        // three times. The unit, the ID and, for persons, the person follow, in the order of the
        // statement's where.
        changed.push_back(QVariantList(1 + totals.count('?'), checked.value)
                          << row.text(0) << row.integer(2));
        if (!units) changed.back() << row.text(1);
    }
    if (!changed.empty())
        source.dataCn().WriteRows("update " + source.table().name() + " set " + field.name + "=?" + totals +
                                      " where B0110=? and ID=?" + (units ? "" : " and A0100=?"),
                                  changed);
    return int(changed.size());
}

}  // namespace grid
