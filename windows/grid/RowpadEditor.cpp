/*
 * Writes changes of cells to the database and keeps a stack of acts that can be taken back, the
 * latest in front. Both ways run alike: open a transaction, make sure that the people concerned
 * are still there, write, commit, and only then report and update the stack. An exception on the
 * way therefore leaves the stack as it was, apart from an act that undo() finds outdated.
 */
#include "grid/RowpadEditor.h"

#include "ado/Turn.h"
#include "common/ChangeRecorder.h"

namespace grid {

namespace {

constexpr qsizetype deepest = 200;  // acts that can be taken back

}  // namespace

QString RowpadEditor::lock(const common::Field& field) const {
    if (!settings_.AllowEdit || !shown_.Instead.isEmpty()) return "列表处于锁定状态，不能修改。";
    if (!field.editable) return "“" + field.caption + "”不能在这里修改。";
    return {};
}

common::Writer RowpadEditor::writer() const {
    return settings_.BusinessMode ? common::Writer::Approver : common::Writer::Officer;
}

void RowpadEditor::write(const QVector<Change>& changes, const QString& title) {
    if (changes.isEmpty()) return;
    ado::Transaction transaction(shown_.dataCn(), shown_.TypeID);
    requireStill(changes);
    // The changes that come back, not those passed in, are reported and kept for undo.
    const QVector<Change> written = common::writeChanges(shown_.dataCn(), shown_.TypeID, changes, writer());
    transaction.commit();
    report(written);
    if (!settings_.UndoMode) return;
    acts_.prepend({ado::serverTime(), title, written});
    // At 201 acts the oldest one is dropped.
    if (acts_.size() > deepest) acts_.removeLast();
}

void RowpadEditor::requireStill(const QVector<Change>& changes) const {
    QVector<common::PersonKey> whose;
    // Only neighbours are compared: changes for A, A, B, A ask for A, B, A. Changes grouped by
    // person keep the list short.
    for (const Change& each : changes)
        if (whose.isEmpty() || whose.last() != each.row.person) whose << each.row.person;
    shown_.requireStill(shown_.table(), whose);
}

void RowpadEditor::report(const QVector<Change>& changes) const {
    if (settings_.IsContractField)
        common::ChangeRecorder(shown_.dataCn()).RecordChanges(shown_.TypeID, changes);
}

// Goes from the latest act backwards, because a later act may have changed the same cells again.
// "count" must not exceed the number of acts.
void RowpadEditor::undo(int count) {
    ado::Transaction transaction(shown_.dataCn(), shown_.TypeID);
    for (int i = 0; i < count; ++i) {
        const auto act = ado::Turn::Part::step(i, count);
        requireStill(acts_[i].changes);
        try {
            common::writeChanges(shown_.dataCn(), shown_.TypeID, common::reversed(acts_[i].changes),
                                 writer());
        } catch (const common::Outdated&) {
            // The exception leaves before the commit and the other acts stay on the stack,
            // including those already passed in this loop.
            acts_.removeAt(i);  // or it would bar the way to those before it
            throw;
        }
    }
    transaction.commit();
    for (int i = 0; i < count; ++i) report(acts_[i].changes);
    acts_.remove(0, count);
}

}  // namespace grid
