#pragma once

#include <QVariant>
#include <QVector>
#include <stdexcept>

#include "common/FieldModel.h"
#include "common/Names.h"

namespace common {

// One row of a set.
struct RowKey {
    PersonKey person;  // units have an empty person code
    int id = 0;
    bool operator==(const RowKey&) const = default;
};

// One changed value of a row; the field knows its set.
struct Change {
    RowKey row;
    Field field;
    QVariant before, after;
};

// Checks a typed text for the row and field of a change. Without a reason against it "after" is what is to be
// written.
QString check(const FieldValues& values, const QString& typed, Change& change);
bool neverEmpty(const Field& field);  // names, unit, department and post

// A row is gone, or somebody else changed a value meanwhile.
struct Outdated : std::runtime_error {
    explicit Outdated(const QString& text) : std::runtime_error(text.toStdString()) {}
};

// Writes all or nothing. Changes of one row stand together. Throws Outdated when a value isn't as it was
// before, and refuses rows that are being approved unless an approver writes. Answers what it has written:
// the totals of a wage change with its amounts.
enum class Writer { Officer, Approver };
QVector<Change> writeChanges(ado::Connection& cn, const QString& category, const QVector<Change>& changes,
                             Writer writer = Writer::Officer);
// Throws when a row is being approved; before the last one gets a successor, or a whole person goes.
void requireDecided(ado::Connection& cn, const SetTable& table, const RowKey& row);
void requireDecided(ado::Connection& cn, const QString& category, const PersonKey& person);
// Key query: those of a category of persons who have such rows.
QString beingApproved(ado::Connection& cn, const QString& category);
// What takes them back.
QVector<Change> reversed(const QVector<Change>& changes);

}  // namespace common
