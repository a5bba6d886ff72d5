#pragma once

#include <functional>

#include "business/BusinessLock.h"
#include "business/BusinessRows.h"
#include "business/BusinessSettings.h"
#include "business/PersonCopies.h"
#include "business/StandardRunner.h"

namespace business {

// A wage business at work: persons are chosen, prepared, computed and saved. It works on copies in the
// calculation database; saving puts the business's rows into the buffers of the standard database, and
// nothing else changes there. Every step is one transaction: after a failure all is as before.
class CBusiness {
  public:
    struct Place {
        ado::Connection& calculation;
        ado::Connection& standard;
        QString user;
    };
    enum State { Chosen, Initialised, Calculated, Approved, Saved };

    // Takes the category for this program. Throws BusinessRefused when somebody else works there.
    CBusiness(const Place& place, const BusinessSettings& settings);
    ~CBusiness();  // what wasn't saved is gone
    const BusinessSettings& settings() const { return settings_; }

    // The persons in a table (B0110, A0100) take the place of the former ones.
    void choose(const QString& selection);
    // Persons of the business, as a SELECT of B0110+A0100: those that were initialised, else all chosen ones.
    QString PersonScopeSql() const;

    bool isFor(const QString& persons) const;  // was some of them initialised?
    // A query or a summary of the open businesses shows their rows in the copies.
    bool HasPendingBusinessData() const { return state_ == Chosen && rows_.areBuffersShown(); }
    // Names among the persons of a query whose changes wait for an approval: they can't be initialised.
    QStringList reported(const QString& persons) const { return rows_.reported(persons); }
    // Names of those who did this business before and others since: they begin anew with this one.
    QStringList builtUpon(const QString& persons) const { return rows_.builtUpon(persons); }
    // Prepares new rows for the persons of a query, without the reported ones. Answers the names of those who
    // were left out too, because another business gave them what this one is for.
    QStringList InitSelectedPersons(const QString& persons);
    // Runs the item's standard tables and formulas. An item without datamode first prepares the persons of
    // the query.
    void Calculate(const QString& persons);
    void SaveToBuffers();
    // Items without overstate need no approval from outside: passed rows settle in the persons' sets.
    void SetApprovalMark(const QString& approval);  // "1" passed, "2" not passed
    enum Filing { Append = 1, Overwrite = 2 };
    void File(Filing filing);

    State state() const { return state_; }

    std::function<void(int percent)> progress = [](int) {};

  private:
    QString mark(const QString& personTable) const;
    QString prepare(const common::PersonKeys& persons, int from, int to);
    void enter(State state, QString personTable);
    void moveBar(int from, int to);

    Place place_;
    ado::Connection& cn_;
    const BusinessSettings settings_;
    BusinessLock lock_;
    PersonCopies copies_;
    BusinessRows rows_;
    StandardRunner runner_;
    QString personTable_;   // persons of the last initialisation; its name is the serial in the mark
    QString stamp_;         // of their buffers at that time
    State state_ = Chosen;  // from Initialised on the copies hold rows of the business
};

}  // namespace business
