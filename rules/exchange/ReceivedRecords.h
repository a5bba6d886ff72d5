#pragma once

#include "common/Categories.h"
#include "common/FieldModel.h"
#include "exchange/Arrivals.h"
#include "exchange/RecordPackage.h"
#include "exchange/RowTests.h"

namespace exchange {

enum class ReceiveMode {
    Update = 1,     // an equal row takes the fields that were sent
    Overwrite = 2,  // and loses what it has in the others; never in the main set
};

// Takes records from another office into the own sets, all of them or none. What the own dictionary doesn't
// have for the category is left out. No row is deleted.
//
// A row that an own one says already is known. Else it is equal to the own one with its ID when it also
// begins on the same day: offices count IDs on by themselves. Any other row is added in its place by date.
class ReceivedRecords {
  public:
    ReceivedRecords(ado::Connection& cn, const common::Rights& rights, RecordPackage& package);

    struct Taken {
        int newcomers = 0, changed = 0, added = 0;  // persons, and rows of those who are here and of them
    };
    Taken take(ReceiveMode mode);
    // When a later package of the same category and units was made, if one has been taken in: this one would
    // bring former values back.
    QDateTime overtaken();
    // Rows that would lose values of fields that weren't sent.
    int losers();
    // Of the package, that may be shown here: sets and their names, the main set first.
    std::vector<common::NamedSet> sets() const;
    const QStringList& unknown() const { return unknown_; }  // sets and fields that this office doesn't have

  private:
    struct Set {
        common::SetTable table;
        QString name;
        QVector<common::Field> fields;  // sent, and built here
        QVector<common::Field> others;  // only built here; those that the user may change
        QString begin;                  // caption of the date that tells its rows apart, if it wasn't sent
        QString date;                   // its name, if it was
        QStringList columns() const;
    };
    void readSets();
    void requireMediaRights();
    void require();
    void listKeys(const char* name, ado::Connection& from, const QString& table);
    QStringList units();
    void noteTime();
    void keepNumbersFree();
    void takeUnits();
    void takePersons();
    void followPersons();

    common::WorkTable stage(const Set& set);
    QString withOwn(const Set& set, const QString& rows) const;
    void match(const Set& set, const QString& rows);
    void leaveOutKnown(const Set& set, const QString& rows);
    void update(const Set& set, const QString& rows, ReceiveMode mode);
    void takeMain(const Set& set);
    void takeSet(const Set& set, ReceiveMode mode);
    void takeMedia();

    bool isForUnits() const { return package_.isForUnits(); }
    // Two tables, by their aliases, speak of the same person or unit.
    QString same(const QString& one, const QString& other) const;
    QString key(const QString& table = {}) const;

    ado::Connection& cn_;
    const common::Rights& rights_;
    RecordPackage& package_;
    const RowTests tests_;
    QVector<Set> sets_;  // the main set first, if it was sent
    QStringList unknown_;
    std::optional<Arrivals> persons_;
    Taken taken_;
};

}  // namespace exchange
