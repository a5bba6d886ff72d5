#pragma once

#include <optional>

#include "business/BusinessLock.h"
#include "business/BusinessRows.h"
#include "newcomers/Assessments.h"
#include "newcomers/MainRecord.h"
#include "newcomers/PersonCopy.h"
#include "standards/Standards.h"

namespace newcomers {

// Somebody comes to a new office, or to another kind of staff: what he would have earned there since the
// reform of 2006 is worked out step by step, and his last order waits for the approval of the superior
// office.
//
// All steps work on copies of this one person in the calculation database. The standard one changes with save
// or keepEntries, in one transaction. A step that fails throws and leaves everything as it was before it.
class Intake {
  public:
    struct Place {
        ado::Connection& calculation;
        ado::Connection& standard;
        QString user, officer;  // login and name
    };
    // What the settings say for a category: standard tables and formulas of the reform, and the sets that
    // they fill.
    struct ReformSettings {
        QString entries, sets;
    };
    using Progress = std::function<void(const QString& caption, int done, int steps)>;

    // Takes the category for this program. Throws BusinessRefused when another one works there, or when this
    // user may not carry out the business.
    Intake(const Place& place, const business::BusinessSettings& settings, const ReformSettings& reform);
    const business::BusinessSettings& settings() const { return settings_; }
    common::SetTable table(const QString& set) const { return settings_.table(set); }

    // --- who ---

    void begin(const Kind& kind);       // with nobody yet
    void changeKind(const Kind& kind);  // of the same category; who is on the card stays
    const Kind& kind() const { return *kind_; }
    void take(const common::PersonKey& person);  // whose records exist
    // The card has stored his main record. When did he begin to work?
    struct Start {
        bool after2005 = false, after2006 = false;
    };
    void enter(const common::PersonKey& person, const Start& start);
    const common::PersonKey& person() const { return copy_.person(); }
    bool isEmpty() const { return copy_.isEmpty(); }
    QString name() const;
    QString persons() const;  // he, as a key query on the main set
    // What on his card is probably a slip, or that he is here already.
    QStringList doubts() const;
    // Whose card it was, when somebody else was typed over him; empty: nobody's.
    QString replacedPerson() const;
    // What was typed becomes the card of somebody new, and the other one keeps his.
    void separate();

    // --- what he earned ---

    bool isReformCurrent() const;  // does the last result still fit what stands on his card?
    // Answers what didn't fit in his main record and was left out.
    QStringList reform(const Progress& progress = {});
    void keepReform();   // the result holds on
    void leaveReform();  // back to his card, as it was typed
    // Who began to work after the reform has no result of it.
    void beginWithoutReform();

    bool hasEducation() const;  // that the wage of newcomers goes by
    QString educationNeeded() const;
    // Which record of a set lacks what his wage would go by, from 1; 0: none.
    int incompleteRecord(const QString& set) const;
    int postOfOtherStaff() const;  // the same of a post since the reform that his kind of staff doesn't have
    int postBeforeWork() const;    // the same of a post long before he began to work
    int futureRecord(const QString& set) const;
    int postBesideReform() const;  // the last one before July 2006, when the reform placed him by another one
    // Does the last computation still fit what was entered?
    bool isComputed() const { return !basis_.isEmpty() && basis() == basis_; }
    bool isCorrected() const { return !wages_.isEmpty() && wages() != wages_; }  // its result, by hand
    // Orders and wage records year by year up to now. Answers what was lacking.
    QStringList compute(const Progress& progress = {});
    // The result was typed over: amounts follow their grades and steps, totals and increases the amounts. A
    // place that the standards don't know is refused, and the former one stands again.
    void followAmounts();

    // --- the way into the standard database ---

    int formerRecords() const;           // wage records there that give way to the new ones
    QStringList openBusinesses() const;  // others that were saved for him and go, by their captions
    void save();
    void keepEntries();  // what was typed, without wages
    bool hasEntries();   // that neither of them has stored

  private:
    MainRecord record() const;
    common::Values stored() const;  // his main record in the standard database
    QString checkedKind() const;
    void orderByDate(const QString& set);
    void completePostClasses();
    void choosePost(std::string_view group);
    void clearHistory();
    ado::Recordset entries(const QString& set, const QString& columns) const;
    QStringList rowsOf(const QStringList& sets) const;
    QStringList basis() const { return rowsOf({"A001", "A004", "A025", "A028", kind_->posts}); }
    QStringList wages() const { return rowsOf({"A055", "A058"}); }
    void beginHistory();
    QStringList computeYears();
    void completeRecords();
    void fillBuffers();
    void requirePlace() const;
    void bufferHistory();
    QMap<int, common::Values> wageRecords() const;
    void settlePosts();

    const Place place_;
    ado::Connection& cn_;
    const business::BusinessSettings settings_;
    const ReformSettings reformSettings_;
    const QStringList sets_;
    business::BusinessLock lock_;
    const common::BusinessMark mark_;
    business::BusinessRows rows_;
    PersonCopy copy_;
    std::optional<common::PersonKeys> keys_;           // he, for statements
    std::shared_ptr<standards::Standards> standards_;  // as they were when he began
    const Kind* kind_ = &kinds[0];
    Start start_;
    std::optional<RecordChange> reform_;
    QStringList basis_, wages_;              // of the last computation
    QMap<int, common::Values> wageRecords_;  // by ID, with totals that fit
};

}  // namespace newcomers
