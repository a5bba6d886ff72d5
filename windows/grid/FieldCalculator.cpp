#include "grid/FieldCalculator.h"

#include <stdexcept>

#include "common/Changes.h"
#include "grid/RowpadQuery.h"

namespace grid {

FieldCalculator::FieldCalculator(const RowpadSource& persons, const common::Rights& rights)
    : rights_(rights) {
    persons_.MetaCn = persons.MetaCn;
    persons_.DataCn = persons.DataCn;
    persons_.TypeID = persons.TypeID;
    persons_.Condition = persons.Condition;
    persons_.DeptCondition = persons.DeptCondition;
    persons_.CurrentRecordsOnly = true;
}

QVector<FieldCalculator::Set> FieldCalculator::sets() const {
    QVector<Set> out;
    for (const ado::Row row : persons_.MetaCn->Execute(
             "select setid,description from sr_builtcollect where typeid=? order by setid",
             {persons_.TypeID})) {
        if (!rights_.T_Priv.has(row.text(0))) continue;
        Set set{row.text(0).trimmed(), row.text(1).trimmed(), {}};
        for (const common::Field& field :
             common::readFields(*persons_.MetaCn, {set.id, persons_.TypeID}, rights_))
            if (!field.formula.isEmpty() && field.editable && !field.isHidden) set.fields << field;
        out << set;
    }
    return out;
}

int FieldCalculator::Calculate(const common::Field& field) const {
    RowpadSource source = persons_;
    source.SetID = field.set;
    const bool units = source.isUnitSet();
    const QString table = source.table().name(),
                  statement = RowpadQuery(source, rights_, {}).allComputed(source, field.name, field.formula);
    const common::CodeBook codes(*source.MetaCn);
    const common::FieldValues texts(codes);
    std::vector<QVariantList> changed;

    ado::Transaction transaction(*source.DataCn);
    for (const ado::Row row : source.DataCn->Execute(statement)) {
        const QString text = texts.text(field, row.value(4), false);  // rounded to the decimals of the field
        if (text == texts.text(field, row.value(3), false)) continue;
        const common::Checked checked = texts.checked(field, text);
        if (!checked.ok()) throw std::runtime_error((checked.refusal + "（" + text + "）").toStdString());
        changed.push_back({checked.value, row.text(0), row.integer(2)});
        if (!units) changed.back() << row.text(1);
    }
    if (!changed.empty())
        source.DataCn->WriteRows("update " + table + " set " + field.name + "=? where B0110=? and ID=?" +
                                     (units ? "" : " and A0100=?"),
                                 changed);
    transaction.commit();
    return int(changed.size());
}

}  // namespace grid
