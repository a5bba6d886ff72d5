#pragma once

#include "common/PersonKeys.h"
#include "common/Rights.h"
#include "exchange/SendPackage.h"

namespace exchange {

// The wage changes that this office reported to the superior one, and what came back. Each call is one
// transaction: a package that doesn't belong here, or comes a second time, throws and changes nothing.
class SentPackages {
  public:
    // The standard database, whose buffers hold the saved businesses.
    SentPackages(ado::Connection& cn, const QString& user) : cn_(cn), user_(user) {}

    // Those of a key query whose saved businesses nobody reported or refused yet.
    QString reportable(const QString& category, const QString& persons) const;
    // All saved businesses of these go along, since each builds on the one before. Whose records changed
    // since then would get a wrong wage: they stay, and have to be done again.
    struct Reported {
        int count = 0;  // persons; 0: the package wasn't delivered, and nothing counts as reported
        QStringList changed;
    };
    Reported report(const QString& category, const QString& persons, const Deliver& deliver);

    struct Decided {
        int passed = 0;       // their wages are current now
        QStringList refused;  // their businesses can be done again; with the reason: "李梅（金额不对）"
        QStringList gone;     // passed, but not here any more
        // What the approver put in place of what was reported: "李梅　级别工资：684.00 改为 646.00"
        QStringList changed;
        bool wasTakenBack = false;
        // Had saved something else since it was taken back. That built on the former wage, so it has gone.
        QStringList dropped;
    };
    Decided takeAnswer(Package& answer);
    // A report that nobody answered yet: its businesses can be done again. Answers how many persons it was
    // about. What the superior office approved nevertheless holds there, so its answer still counts for who
    // passed: their wages become current, and what was saved on the former ones goes.
    int takeBack(const Letter& report);
    void requireWaiting(const Letter& report) const;
    // Who decides about a report, or sends it again, does wages of its category and has a right to all its
    // persons.
    void requireSeen(const Letter& report, const common::Rights& rights) const;

    // A report that waits for its answer. It is kept, since a file can be lost on its way.
    struct UnderWay {
        Letter letter;  // id, category and businesses
        QDateTime sent;
        QString user;
        int persons = 0;
        bool isKept = true;
    };
    QVector<UnderWay> underWay(const QString& category) const;  // the latest first
    QByteArray packed(const QString& id) const;

  private:
    enum State { Waiting = 1, Answered, TakenBack };
    void requireOfficer(const QString& category) const;
    State unanswered(const Letter& letter) const;
    void close(const Letter& letter, State state);
    QString peopleOf(const Letter& letter) const;
    void releaseWhoLeft(const Letter& letter);
    void settleOthers(const Letter& letter, const common::PersonKeys& passed);
    void file(const Letter& letter, const QString& set, const QString& rows,
              const common::PersonKeys& passed);
    QMap<QString, QStringList> changes(const common::SetTable& table, const QString& rows,
                                       const common::PersonKeys& passed) const;
    void tellRefused(const Letter& letter, const QString& set, const QString& rows,
                     const common::PersonKeys& refused);
    QStringList namesWithReason(const QString& category, const QString& persons) const;

    ado::Connection& cn_;
    QString user_;
};

}  // namespace exchange
