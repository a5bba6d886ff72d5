#pragma once

#include <set>

#include "business/Basis.h"
#include "business/BusinessLock.h"
#include "business/BusinessRows.h"
#include "business/BusinessSettings.h"
#include "business/Corrections.h"
#include "business/PersonCopies.h"
#include "business/StandardRunner.h"
#include "business/StartDates.h"
#include "standards/Entry.h"

namespace business {

// A wage business at work: persons are chosen, prepared, computed and saved. It works on copies in the
// calculation database; saving puts the business's rows into the buffers of the standard database, filing
// puts them among the settled ones, and nothing else changes there.
//
// Each person is somewhere on this way. A step is for the persons of a query of joined keys, a whole list or
// one at a time; others stay where they are. Every step is one transaction: after a failure all is as before.
class CBusiness {
  public:
    struct Place {
        ado::Connection& calculation;
        ado::Connection& standard;
        QString user;
    };
    // Lacking: the standards have no result for him. Spoilt: they had one, but not for what was typed into
    // it. Refused and Approved are for items that need no approval from outside.
    enum State { Lacking, Initialised, Spoilt, Calculated, Refused, Approved, Saved };

    // Takes the category for this program. Throws BusinessRefused when somebody else works there.
    CBusiness(const Place& place, const BusinessSettings& settings);
    ~CBusiness();
    void end();  // what wasn't saved is gone; a business of many persons takes its time for it
    const BusinessSettings& settings() const { return settings_; }

    // The persons in a table (B0110, A0100) take the place of the former ones. Their sets show what was saved
    // for them earlier. Whoever has asked the item's rule for them tells the version of the records before
    // it: while they are the same, it isn't asked again.
    void choose(const QString& selection, const QString& asked = {});
    QString version() const { return copies_.version(); }
    // Somebody may have written into the records since they were copied.
    bool isOutdated() const { return copied_.isEmpty() || copied_ != version(); }
    // The same with those of the persons who may enter it. Answers the names of the others; when nobody may,
    // the former persons stay.
    QStringList choose(const QVector<common::PersonKey>& persons, const common::Rights& rights);
    // Persons of the business: those that were initialised, else all chosen ones. In a list, those who are
    // saved leave the others there.
    QString PersonScopeSql() const;
    QString scope() const;  // the same as a condition on the main set, which finds the first ones at once
    // Those of them who have papers, also as such a condition: who has a result, be it a saved one that is
    // looked at again. Before, the sets show former changes.
    QString paperPersons() const;
    QString paperScope() const;
    bool havePapers(const QString& persons) const;  // some of these; empty: of all. Who is saved has none
    // How far the persons are; nobody has begun: none. Empty: everybody.
    std::set<State> states(const QString& persons = {}) const;
    QStringList withoutResult() const;  // names of those who are Lacking or Spoilt
    // A query of those who were calculated, and aren't saved yet.
    QString calculated(const QString& persons) const;
    // Chosen ones with a saved result of this item, and no work on it that isn't saved.
    QString saved() const;
    bool canReport() const;                          // one of these waits for nothing else
    int unsaved(const QString& persons = {}) const;  // how many would lose work; empty: of everybody
    QStringList unsavedNames(const QString& persons) const;
    // Whether cells of a set can be typed into, and are kept.
    bool isEditable(const QString& set, const QString& persons) const;
    // A query or a summary of the open businesses shows their rows in the copies.
    bool HasPendingBusinessData() const { return !showsBuffers_ && rows_.areBuffersShown(); }

    // Names among the persons, as the buffers are now.
    struct Earlier {
        QStringList reported;   // wait for an approval, so they can't be initialised
        QStringList builtUpon;  // did this business, or a rejected one, and others since
        QStringList going;      // the orders of these, as common::savedOrders names them
        QStringList saved;      // have a saved result of this business
        QStringList outdated;   // have one, too, but other records since: they begin anew
    };
    Earlier earlier(const QString& persons) const;
    enum Result { Continue, Anew };
    // Who was left out: reported persons, and those for whom another business did what this one is for.
    struct LeftOut {
        QStringList reported, settled;
    };
    // Prepares new rows, or goes on with saved ones.
    LeftOut InitSelectedPersons(const QString& persons, Result saved = Anew);

    // Names of those whose rows were corrected by hand, where a calculation gives something else.
    QStringList corrected(const QString& persons);
    enum Corrected { Keep, Replace };
    // Runs the item's standard tables and formulas. An item without datamode first prepares the persons.
    // Answers who can't be computed, and why; throws when nobody can.
    QStringList Calculate(const QString& persons, Corrected corrected = Keep);
    // Of those who are computed: who had a later wage already, and whose new one probably comes of a slip.
    // It's taken all the same.
    struct Remarks {
        std::vector<Remark> overtaken, doubtful;
    };
    Remarks remarks(const QString& persons) const;
    // After cells of these persons were typed into (empty: of anybody): amounts follow a corrected grade.
    // True: rows have changed. Throws when somebody can't be computed, once the others are; he has no result
    // until something else is typed.
    bool follow(const QString& persons = {});

    // Persons whose records somebody else changed since they were initialised are left out, and must be
    // initialised again.
    struct Stored {
        int count = 0;
        QStringList changed, uncalculated;
    };
    Stored SaveToBuffers(const QString& persons);
    // The last word about a person counts.
    void SetApprovalMark(const QString& persons, bool passes);
    QStringList passed(const QString& persons) const;
    Stored File(const QString& persons, Filing filing);  // those who passed

  private:
    void forget();                                 // nobody is chosen
    QString isAmong(const QString& states) const;  // condition on the main set
    QString keysWhere(const QString& condition) const;
    QString known(const QString& persons, const QString& condition) const;
    QString among(const QString& persons, const QString& condition = "1=1") const {
        return "select B0110+A0100" + known(persons, condition);
    }
    bool haveOthersBegun(const common::PersonKeys& than) const;
    bool isTyped() const;  // perhaps: somebody wrote into the rows since a step ended
    QString rowsVersion() const;
    void setState(const common::PersonKeys& persons, State state);
    void findOutdated(const common::PersonKeys& chosen, const common::PersonKeys& fresh);
    void prepare(const common::PersonKeys& persons);
    QVector<standards::Lack> calculate(const common::PersonKeys& persons, Corrected corrected, bool areTyped);
    common::PersonKeys outdated(const common::PersonKeys& persons, bool isSameVersion) const;
    QString withoutFormula() const;
    // Who can't be computed leaves the persons, and has the state "without"; the reasons are answered.
    QVector<standards::Lack> computeAround(const common::PersonKeys& persons, State without);
    QVector<standards::Lack> compute(const common::PersonKeys& persons, State without,
                                     const QString& kept = {});
    QString passedKeys(const QString& persons) const;
    Stored store(const QString& persons, const common::PersonKeys::Portion& write);
    QStringList leaveChanged(const common::PersonKeys& persons);

    Place place_;
    ado::Connection& cn_;
    const BusinessSettings settings_;
    BusinessLock lock_;
    const common::BusinessMark mark_;  // ends with the name of the table with the persons and their states
    PersonCopies copies_;
    const Basis basis_;
    BusinessRows rows_;
    StandardRunner runner_;
    Corrections corrections_;
    const common::WorkTable outdated_;  // B0110A0100 of whose former wage isn't that of the standards
    // Versions, empty where unknown: of the records that were copied, of those that all who have begun rest
    // on, and of the business's own rows when nothing was typed yet.
    QString copied_, begun_, settled_;
    mutable std::optional<std::set<State>> states_;  // everybody's; empty: somebody's has changed
    bool isAsked_ = false, showsBuffers_ = false, hasCopies_ = false;
    bool isSavedShown_ = false;  // results of this item
};

}  // namespace business
