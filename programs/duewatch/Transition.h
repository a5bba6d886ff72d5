#pragma once

#include "duewatch/Person.h"
#include "standards/Standards.h"

// The years 2007 to 2010, in which the reform's tables still decided.
namespace duewatch {

inline const QDate reformDate(2006, 6, 30);

// The last change of a person's step, after which competent years count anew.
struct StepChange {
    int year = 0;
    QString reason;  // of the last order
};
QHash<QString, StepChange> readStepChanges(ado::Connection& cn, const QString& category,
                                           const QString& keyQuery);

struct StepDecision {
    bool isDue = false;
    QString remark;  // why not
};
// Of civil servants and organ workers.
StepDecision decideStep(const Person& person, const StepChange& change, int year);

// Posts and years of a civil servant, as the reform found them and as they are now. Posts read "01" to "12",
// grades 1 (highest) to 27; 0: none.
struct ReformRecord {
    QString post{}, lowerPost{};                     // on 30 June 2006, or the first ones held
    int reformYears = 0, years = 0, lowerYears = 0;  // that count for the reform, in the posts up to 2006
    bool fromArmy = false;                           // posts and years are those of the army post
    QString education{};

    QString heldPost{};
    QDate heldSince{};
    bool postChanged = false;   // since the reform
    int gradeBeforeChange = 0;  // the best one held before the last change of post
};

struct GradeRoll {
    bool isDue = false;
    bool byLowerPost = false;  // the present post alone wouldn't give it
};
// More years in the post give a better grade by the reform's table than those up to 2006 did.
GradeRoll decideGrade(standards::Standards& standards, const ReformRecord& record, int year);
// The better one of a grade and that which an education guarantees.
int withEducation(standards::Standards& standards, const QString& education, int grade);

// What a check of the year finds for one civil servant.
struct TransitionResult {
    common::PersonKey key{};
    QString kind{};  // "1" grade, "2" step, "3" both
    int grade = 0, step = 0;
    double wage = 0;
    bool isWithheld = false;  // a due grade rise
    QStringList remarks{};
    int postYears = 0;  // in the present post, 0: unknown
    int yearsWithoutPass = 0;
};
std::vector<TransitionResult> checkTransition(ado::Connection& cn, standards::Standards& standards,
                                              const Persons& persons, const QString& keyQuery, int year);

}  // namespace duewatch
