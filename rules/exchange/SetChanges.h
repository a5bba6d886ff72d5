#pragma once

#include "common/PersonKeys.h"
#include "common/Placement.h"
#include "exchange/RecordPackage.h"
#include "exchange/RowTests.h"

namespace exchange {

enum class ReceiveMode {
    Update = 1,     // an equal row takes the fields that were sent
    Overwrite = 2,  // and loses what it has in the others; never in the main set
};

// A set of a package, as far as this office has it.
struct SentSet {
    common::SetTable table;
    QString name;
    QVector<common::Field> fields;  // sent, and built here
    QVector<common::Field> others;  // only built here; those that the user may change
    QString begin;                  // caption of the date that tells its rows apart, if it wasn't sent
    QString date;                   // its name, if it was
    QStringList columns() const;
    // Condition: two rows say the same in them.
    QString agree(const QString& one, const QString& other) const;
};

// What the rows of a set change here. That is worked out for some persons after the other, while other
// programs go on, and written at once.
//
// A row that an own one says already is known. Else it is equal to the own one with its ID when it also
// begins on the same day: offices count IDs on by themselves. Any other row is added in its place by date.
class SetChanges {
  public:
    SetChanges(ado::Connection& cn, RecordPackage& package, const RowTests& tests, const SentSet& set,
               ReceiveMode mode);

    // "Persons": a work table of those (units) whom the package names.
    void workOut(const QString& persons, int sentRows);
    void renew(const QString& persons);  // of those whom somebody has changed here since

    int count() const;   // of rows that will be written
    int losers() const;  // rows that lose values of fields that weren't sent
    struct Written {
        int changed = 0, added = 0;
    };
    Written write();

  private:
    bool isForUnits() const { return package_.isForUnits(); }
    QString same(const QString& one, const QString& other) const { return package_.same(one, other); }
    QString key(const QString& table = {}) const { return package_.key(table); }
    QString own() const { return set_.table.name(); }
    QString lost() const;  // condition: an own row "t" has such values

    common::WorkTable unknownRows(int sentRows) const;
    common::WorkTable emptyRows() const;
    void read(const QString& into, const QString& from,
              const std::function<void(int rows)>& copied = {}) const;
    void requireKeys(const QString& rows) const;
    void remember(const QString& persons, const common::PersonKeys& some) const;
    QString whoIsCompared(const QString& rows) const;
    void compare(const QString& persons, const common::PersonKeys& some);
    void match(const QString& rows) const;
    void requireDates(const QString& fresh) const;
    void keep(const QString& rows) const;
    common::PersonKeys outdated() const;
    void update() const;
    int addNewcomers() const;

    ado::Connection& cn_;
    RecordPackage& package_;
    const RowTests& tests_;
    const SentSet set_;
    const ReceiveMode mode_;
    const common::WorkTable rows_;  // that are new (no OwnID) or change an own one
    const common::WorkTable seen_;  // own rows of their persons, as they were
    common::Placement placement_;
};

}  // namespace exchange
