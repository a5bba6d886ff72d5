#pragma once

#include <deque>

#include "common/Categories.h"
#include "exchange/Arrivals.h"
#include "exchange/SetChanges.h"

namespace exchange {

// Takes records from another office into the own sets, all of them or none. What the own dictionary doesn't
// have for the category is left out. No row is deleted. What changes is worked out while other programs go
// on.
class ReceivedRecords {
  public:
    ReceivedRecords(ado::Connection& cn, const common::Rights& rights, RecordPackage& package);

    struct Taken {
        int newcomers = 0, changed = 0, added = 0;  // persons, and rows of those who are here and of them
        QStringList unplaced;                       // see Arrivals
    };
    Taken take(ReceiveMode mode);
    // When a later package of the same category and units was made, if one has been taken in: this one would
    // bring former values back. So would the same one again, where something was changed here since.
    QDateTime overtaken(ReceiveMode mode);
    // Where units or newcomers would come to a unit that is called otherwise.
    QStringList otherUnits();
    QStringList samePersons();  // who seem to be the newcomers, under codes of their own
    // Rows that would lose values of fields that weren't sent.
    int losers();
    // Of the package, that may be shown here: sets and their names, the main set first.
    std::vector<common::NamedSet> sets() const;
    const QStringList& unknown() const { return unknown_; }  // sets and fields that this office doesn't have

  private:
    void readSets();
    void requireMediaRights();
    void require();
    void listKeys(const char* name, ado::Connection& from, const QString& table);
    const QString& arrived() const;
    QStringList units();
    void noteTime();
    void takeUnits();
    void takePersons();
    void followPersons();

    QString version() const;
    void workOut(ReceiveMode mode);
    bool saysNothingNew(ReceiveMode mode);
    bool takesNumbers();
    void renew();

    void compareMedia();
    QVector<common::PersonKey> mediaHere(const QString& where = {});
    QVector<common::PersonKey> changedMedia();
    ado::Recordset mediaOf(const common::PersonKey& person);
    void takeMedia(Taken& taken);

    bool isForUnits() const { return package_.isForUnits(); }

    ado::Connection& cn_;
    const common::Rights& rights_;
    RecordPackage& package_;
    const RowTests tests_;
    QVector<SentSet> sets_;  // the main set first, if it was sent
    QStringList unknown_;
    std::optional<Arrivals> persons_;
    std::optional<common::WorkTable> units_;
    QString version_;  // of the own tables when they were read
    std::optional<ReceiveMode> mode_;
    std::deque<SetChanges> changes_;  // worked out for this mode
};

}  // namespace exchange
