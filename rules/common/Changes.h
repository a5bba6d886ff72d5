#pragma once

#include <QVariant>
#include <QVector>
#include <stdexcept>

#include "common/FieldModel.h"
#include "common/Names.h"

namespace common {

// What a row says, as one number: all its values but its place, whether it's the current one, and totals.
using RowMark = quint64;
// The columns from "first" on are those of the set.
RowMark markOf(const SetTable& table, const ado::Recordset& rows, int row = 0, int first = 0);

// One row of a set. In sub-sets another one may have its ID after somebody has inserted or moved a row, so
// who changes or deletes a row tells what stood there when it was shown.
struct RowKey {
    PersonKey person;  // units have an empty person code
    int id = 0;
    RowMark mark = 0;  // 0: only the ID counts, as in copies that nobody else changes
    bool operator==(const RowKey& other) const { return person == other.person && id == other.id; }
};

// One changed value of a row; the field knows its set.
struct Change {
    RowKey row;
    Field field;
    QVariant before = {}, after = {};
};

// Checks a typed text for the row and field of a change. Without a reason against it "after" is what is to be
// written.
QString check(const FieldValues& values, const QString& typed, Change& change);
bool neverEmpty(const Field& field);  // names, unit, department and post

// Somebody else changed a value meanwhile.
struct Outdated : std::runtime_error {
    explicit Outdated(const QString& text) : std::runtime_error(text.toStdString()) {}
};
// The row is gone, or what stands there isn't what was shown: the person's rows are to be read anew.
struct Replaced : Outdated {
    explicit Replaced(const RowKey& row)
        : Outdated("这条记录刚被其他人修改、移动或删除，请核对。"), row(row) {}
    RowKey row;
};

// Writes all or nothing, also for persons whose unit has another code by now. Changes of one row stand
// together. Throws Outdated when a value isn't as it was before, and refuses rows that are being approved
// unless an approver writes. Answers what it has written, with the rows as they are now: the totals of a wage
// change with its amounts.
enum class Writer { Officer, Approver };
QVector<Change> writeChanges(ado::Connection& cn, const QString& category, const QVector<Change>& changes,
                             Writer writer = Writer::Officer);
// Throws Replaced unless a row still is as it was shown. Answers its ID, which changes in main sets.
int requireShown(ado::Connection& cn, const SetTable& table, const RowKey& row);
// Where a row stands now; 0: it was changed or deleted since it was shown.
int findShown(ado::Connection& cn, const SetTable& table, const RowKey& row);
RowKey rowAt(ado::Connection& cn, const SetTable& table, const PersonKey& person, int id);  // as it is now
// Takes back an added row: in a sub-set the former current one is it again, in a main set the person goes.
// False: it was changed or deleted since, or the person has rows elsewhere.
bool takeBackRow(ado::Connection& cn, const SetTable& table, const RowKey& added, const RowKey& former);
// Throws when a row is being approved; before the last one gets a successor, or a whole person goes.
void requireDecided(ado::Connection& cn, const SetTable& table, const RowKey& row);
void requireDecided(ado::Connection& cn, const QString& category, const PersonKey& person);
// Key query: those of a category of persons who have such rows.
QString beingApproved(ado::Connection& cn, const QString& category);
// What takes them back.
QVector<Change> reversed(const QVector<Change>& changes);

}  // namespace common
