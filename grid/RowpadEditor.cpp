/*
 * Writes changed cells to the database and remembers the writes as acts that can be undone. Both
 * write and undo go through store, which compares a cell with the value it expects before updating
 * it and throws Outdated on a mismatch. Acts stand newest first, so undo counts from the front.
 */
#include "grid/RowpadEditor.h"

#include "common/Records.h"

namespace grid {

namespace {

constexpr qsizetype deepest = 200;  // acts that can be taken back

// Values that are neither text nor date and time compare as doubles, so 480 equals 480.0.
bool isSame(const QVariant& a, const QVariant& b) {
    if (a.isValid() && b.isValid() && a.typeId() != QMetaType::QString && a.typeId() != QMetaType::QDateTime)
        return a.toDouble() == b.toDouble();
    return a == b;
}

}  // namespace

QString RowpadEditor::lock(const common::Field& field) const {
    if (!settings_.AllowEdit) return "列表处于锁定状态，不能修改。";
    if (!field.editable) return "“" + field.caption + "”不能在这里修改。";
    return {};
}

void RowpadEditor::store(const QVector<CellChange>& changes) {
    ado::Connection& cn = *shown_.DataCn;
    const common::SetTable table = shown_.table();
    common::Records records(cn, table);
    const QString key =
        shown_.isUnitSet() ? " where B0110=? and ID=?" : " where B0110=? and A0100=? and ID=?";
    ado::Transaction transaction(cn);
    for (const CellChange& change : changes) {
        const common::PersonKey& person = change.row.person;
        const QVariantList values = shown_.isUnitSet()
                                        ? QVariantList{person.unit, change.row.id}
                                        : QVariantList{person.unit, person.person, change.row.id};
        const ado::Recordset now = cn.Execute(
            "select " + common::bracketed(change.field.name) + " from " + table.name() + key, values);
        if (now.RecordCount() == 0) throw Outdated("这一行已被删除，请刷新列表。");
        if (!isSame(now.at(0).value(0), change.before))
            throw Outdated("“" + change.field.caption + "”已被其他人修改，请核对。");
        records.update(person, change.row.id, {{change.field.name, change.after}});
    }
    transaction.commit();
}

void RowpadEditor::write(const QVector<CellChange>& changes, const QString& title) {
    if (changes.isEmpty()) return;
    // Comes before the act is recorded: if store throws, there is nothing to undo.
    store(changes);
    if (!settings_.UndoMode) return;
    acts_.prepend({ado::serverTime(), title, changes});
    if (acts_.size() > deepest) acts_.removeLast();
}

void RowpadEditor::takeBack(const Act& act) {
    // Runs backwards with before and after swapped. If one act took a cell from 480 to 500 and
    // then to 510, 510 must go back to 500 first, or store would find a value it doesn't expect.
    QVector<CellChange> back;
    for (auto change = act.changes.rbegin(); change != act.changes.rend(); ++change)
        back << CellChange{change->row, change->field, change->after, change->before};
    store(back);
}

void RowpadEditor::undo(int count) {
    ado::Transaction transaction(*shown_.DataCn);
    for (int i = 0; i < count; ++i) {
        try {
            takeBack(acts_[i]);
        } catch (const Outdated&) {
            acts_.removeAt(i);  // or it would bar the way to those before it
            throw;
        }
    }
    transaction.commit();
    // Acts leave the list only after the commit, so that they can still be undone if it fails.
    acts_.remove(0, count);
}

}  // namespace grid
