/*
 * Reads and changes one person's main-set row straight in the database and keeps no copy of it, so
 * that replace() can compare the row as it stands now with the two states that a step remembered.
 */
#include "newcomers/MainRecord.h"

namespace newcomers {

common::Values MainRecord::read() const {
    const ado::Recordset found = cn_.Execute("select * from " + table_.name() + " where B0110=? and A0100=?",
                                             {person_.unit, person_.person});
    common::Values out;
    if (found.RecordCount() == 0) return out;
    static const QStringList keys{"B0110", "A0100", "ID", "Status", "Status2"};
    // Names go in as upper case, so lookups in the result must use upper case too.
    for (int i = 0; i < int(found.columns().size()); ++i)
        if (const QString name = found.columnName(i); !keys.contains(name, Qt::CaseInsensitive))
            out.insert(name.toUpper(), found.row().value(i));
    return out;
}

QString MainRecord::text(const QString& field) const {
    return cn_
        .value("select " + common::bracketed(field) + " from " + table_.name() + " where B0110=? and A0100=?",
               {person_.unit, person_.person})
        .toString()
        .trimmed();
}

void MainRecord::write(const common::Values& values) {
    common::Records records(cn_, table_);
    records.update(person_, records.currentId(person_), values);
}

void MainRecord::change(const QString& values, const QString& where, const QVariantList& parameters) {
    // The brackets keep an "or" in the condition from reaching other persons.
    cn_.Execute("update " + table_.name() + " set " + values + " where B0110=? and A0100=?" +
                    (where.isEmpty() ? QString() : " and (" + where + ")"),
                parameters + QVariantList{person_.unit, person_.person});
}

// Decides field by field: with present 5 and wanted 7, a row that still holds 5 gets 7, but one
// where 6 was typed keeps 6. Fields missing from wanted are left alone.
void RecordChange::replace(MainRecord& record, const common::Values& present, const common::Values& wanted) {
    const common::Values now = record.read();
    common::Values changed;
    for (auto value = wanted.begin(); value != wanted.end(); ++value)
        if (now.value(value.key()) == present.value(value.key()) &&
            present.value(value.key()) != value.value())
            changed.insert(value.key(), value.value());
    record.write(changed);
}

}  // namespace newcomers
