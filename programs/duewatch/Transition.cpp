/*
 * Decides which grade and step rises fall due for civil servants in a year, going on from their
 * places at the reform of 2006. checkTransition() collects a Candidate for each person with a post
 * in four reads, then asks decideGrade(), isWithheld() and decideStep(). standards::riseFrom()
 * turns their answers into grade, step and wage. Grades count downwards: a smaller number is the
 * higher grade.
 */
#include "duewatch/Transition.h"

#include <algorithm>

#include "standards/ArmyPosts.h"
#include "standards/Codes.h"
#include "standards/Rise.h"

namespace duewatch {

namespace {

// Also a search text: readRises() looks for it in stored remarks, so another wording would no
// longer match rows that hold this one.
constexpr auto byLowerPost = "按照低一职务达到滚动年限";

// The level of the civil post that an army post counts as.
QString civilPost(const QString& armyPost) {
    return standards::armyPostsOfIntake.civil(armyPost, false, false).right(2);
}

// Posts taken in the first year after the reform without a lower one count from the reform.
QDate startOf(const QDate& date, const QString& lowerPost) {
    // A post from 2007-03-01 without a lower one counts from the reform; with a lower one, or from
    // 2007-08-01, it keeps its date. A missing date means the reform too.
    const bool atReform = date > reformDate && date <= QDate(2007, 7, 1) && lowerPost.isEmpty();
    return !date.isValid() || atReform ? reformDate : date;
}

struct Candidate {
    ReformRecord record;
    QDate postSince;          // from which the years in the present post count
    bool gradeRisen = false;  // by an order or an earlier check
    QString gradeReason;      // of that order
    QDate lastStart;          // of the last post
    int grade = 0, step = 0;
    // An earlier check withheld a grade rise.
    int withheldYear = 0;
    bool withheldByLowerPost = false;
    int placedYear = 2006;  // from which assessments count for the grade
};
using Candidates = QHash<QString, Candidate>;

QString keyOf(const ado::Row& row) {
    return row.text(0);
}

// Walks the posts by date. record.post ends up as the last post at the reform or, if there was
// none, the first one after it; postChanged tells whether the last row differs from it. Post A
// from 2004 and post B from 2008 give A as post, postChanged true, and B as heldPost if its Status
// starts with 1.
void readPosts(ado::Connection& cn, const QString& whose, Candidates& candidates) {
    struct Post {
        QString post;
        QDate since;
    };
    QHash<QString, std::vector<Post>> histories;
    for (const ado::Row row :
         cn.Execute("select B0110+A0100,A0724,E0727,A0707,Status from VIEW_A007A001_ALL" + whose +
                    " and isnull(A0724,'')<>'' order by A0707,A0724,ID")) {
        const QString post = row.text(1).trimmed(), lower = row.text(2).trimmed();
        const QDate since = startOf(row.date(3).date(), lower);
        // Has to be asked before candidates[...] below, which creates the entry.
        const bool isNew = !candidates.contains(keyOf(row)), atReform = since <= reformDate;
        Candidate& person = candidates[keyOf(row)];
        ReformRecord& record = person.record;
        // A first post after the reform counts as changed too, until a later row repeats it.
        record.postChanged = !atReform && (isNew || post != record.post);
        if (isNew || atReform) {
            record.post = post;
            record.lowerPost = lower;
        }
        person.lastStart = since;
        if (row.text(4).startsWith('1')) {
            record.heldPost = post;
            record.heldSince = since;
        }
        histories[keyOf(row)].push_back({post, since});
    }
    for (const auto& [key, history] : histories.asKeyValueRange()) {
        Candidate& person = candidates[key];
        // After a change the years count for the post held now, else for record.post, in both
        // cases from its first row. A further row for the same post thus doesn't restart the
        // count.
        const QString& counted = person.record.postChanged ? person.record.heldPost : person.record.post;
        const auto first = std::ranges::find(history, counted, &Post::post);
        if (first != history.end()) person.postSince = first->since;
    }
}

// Adds year counts and education to the candidates of readPosts() and creates none. The later
// educations come by ID, so within a query a person's last row stays; who has none keeps G0144.
void readBase(ado::Connection& cn, const QString& whose, Candidates& candidates) {
    for (const ado::Row row :
         cn.Execute("select B0110+A0100,C0108,C0101,C0191,G0144,C0158,G0127,C0300,C0400,C0409,C0410"
                    " from A001A001" +
                    whose)) {
        const auto found = candidates.find(keyOf(row));
        if (found == candidates.end()) continue;
        ReformRecord& record = found->record;
        record.reformYears = int(row.integer(1));
        record.years = int(row.integer(2));
        record.lowerYears = int(row.integer(3));
        record.education = row.text(4).trimmed();
        // Only persons go on whom the base table gives no years in the post, while its remark says
        // that the army post decides. Their posts and years come from the army fields.
        if (row.text(5).trimmed() != "0" || record.years > 0 || !row.text(6).contains("按部队职务套改"))
            continue;
        // Both end years count: 2001 gives 2006-2001+1=6. A missing date gives 0.
        const auto yearsSince = [](const QDate& date) { return date.isValid() ? 2006 - date.year() + 1 : 0; };
        record.post = civilPost(row.text(7).trimmed());
        record.lowerPost = civilPost(row.text(8).trimmed());
        const int years = yearsSince(row.date(9).date());
        record.fromArmy = years >= 1;
        if (!record.fromArmy) continue;
        record.years = years;
        record.lowerYears = yearsSince(row.date(10).date());
    }
    // A later education counts, of open businesses only where the settled records have none.
    for (const QString& query :
         {"select B0110+A0100,A0405 from GZ_A004A001" + whose +
              " and A0430>'2006-06-30' and B0110+A0100 in (select B0110+A0100 from GZ_A007A001) order by ID",
          "select B0110+A0100,A0405 from VIEW_A004A001" + whose +
              " and A0430>'2006-06-30' and B0110+A0100 not in"
              " (select B0110+A0100 from VIEW_A007A001_ALL where A0707>'2006-07-01') order by ID"})
        for (const ado::Row row : cn.Execute(query))
            if (const auto found = candidates.find(keyOf(row)); found != candidates.end())
                found->record.education = row.text(1).trimmed();
}

void readRises(ado::Connection& cn, const QString& whose, int year, const Persons& persons,
               Candidates& candidates) {
    const auto each = [&](const QString& query, const auto& read) {
        for (const ado::Row row : cn.Execute(query))
            if (const auto found = candidates.find(keyOf(row)); found != candidates.end()) read(*found, row);
    };
    // This loop can assign false, while the reads below only set true, so it has to come first.
    for (const auto& [key, person] : persons.asKeyValueRange())
        if (const auto found = candidates.find(key); found != candidates.end() && person.placed.isValid())
            found->gradeRisen = !found->record.lowerPost.isEmpty() || found->lastStart != reformDate;
    each("select B0110+A0100 from A011A001" + whose + " and C1109 in ('1','3') and C1104<2008",
         [](Candidate& person, const ado::Row&) { person.gradeRisen = true; });
    each("select B0110+A0100,A5515 from VIEW_A055A001" + whose +
             " and A5515 in ('07','11') and E5504>='2006' and E5504<='2010' order by A5545,ID",
         [](Candidate& person, const ado::Row& row) {
             person.gradeRisen = true;
             person.gradeReason = row.text(1).trimmed();
         });
    each("select B0110+A0100,max(year(A5545)) from A055A001" + whose +
             " and A5515 in ('14','1A') and year(A5545)>=2006 and year(A5545)<=2010 group by B0110+A0100",
         [](Candidate& person, const ado::Row& row) { person.placedYear = int(row.integer(1)); });
    // The newest come first and later rows overwrite them, so the earliest withheld year stays:
    // 2009 and 2008 leave 2008. isWithheld() counts the delay from there.
    each("select B0110+A0100,C1104,C1106 from A011A001" + whose + " and C1105='1' and C1104<" +
             QString::number(year) + " order by C1104 desc,ID desc",
         [](Candidate& person, const ado::Row& row) {
             person.withheldYear = int(row.integer(1));
             person.withheldByLowerPost = row.text(2).contains(byLowerPost);
         });
}

void readGrades(ado::Connection& cn, const QString& whose, Candidates& candidates) {
    QHash<QString, QDate> changes;
    for (const ado::Row row : cn.Execute("select B0110+A0100,max(A5545) from VIEW_A055A001_ALL" + whose +
                                         " and A5515 in ('11','18') group by B0110+A0100"))
        changes[keyOf(row)] = row.date(1).date();
    QHash<QString, bool> isPast;
    for (const ado::Row row : cn.Execute("select B0110+A0100,E5806,E5804,isnull(E5845,'2006-07-01'),Status"
                                         " from VIEW_A058A001_ALL" +
                                         whose + " order by ID")) {
        const auto found = candidates.find(keyOf(row));
        if (found == candidates.end()) continue;
        const int grade = row.text(1).toInt();
        if (row.text(4).startsWith('1')) {
            found->grade = grade;
            found->step = row.text(2).toInt();
        }
        const QDate change = changes.value(keyOf(row));
        bool& past = isPast[keyOf(row)];
        // Once a row starts after the change, it and the rows behind it by ID stay out, even one
        // with an earlier date. Of those before, the smallest number wins: 20 and 19, then 17 from
        // after the change, give 19.
        past = past || row.date(3).date() > change;
        int& best = found->record.gradeBeforeChange;
        if (change.isValid() && !past && grade > 0 && (best == 0 || grade < best)) best = grade;
    }
}

// Do assessments stand against a due grade rise? Years that failed put it off by as many.
bool isWithheld(const Person& person, const Candidate& candidate, int year, QStringList& remarks) {
    constexpr auto badAssessment = "年度考核结果基本称职及以下影响晋级";
    const int failed = person.yearsWithoutPass(year, QDate(candidate.placedYear, 1, 1));
    const bool passedLast = person.passesSince(year - 1, year) > 0;
    if (passedLast && failed == 0) return false;
    // Withheld first in 2008 with two failed years, the rise is made up in 2010, as 2008+2<=2010,
    // but not yet in 2009. Last year has to be passed as well.
    const bool madeUp =
        passedLast && candidate.withheldYear > 2006 && candidate.withheldYear + failed <= year;
    if (!madeUp)
        remarks << badAssessment;
    else if (candidate.withheldByLowerPost)
        remarks << byLowerPost;
    return !madeUp;
}

// An order that gained more than a step keeps the next one away.
QString remarkOf(const QString& reason) {
    if (reason == "11") return "职务变动晋级超档差影响到正常晋档";
    if (reason == "02" || reason == "03" || reason == "07") return "晋级超档差影响到正常晋档";
    if (reason == "16") return "技术等级变动超档差影响到正常晋档";
    return {};
}

}  // namespace

// The orders come by year, so the latest one stays with its reason. A step that a check found due
// (C1109 2 or 3) can move the year on but leaves the reason.
QHash<QString, StepChange> readStepChanges(ado::Connection& cn, const QString& category,
                                           const QString& keyQuery) {
    const QString whose = " where B0110+A0100 in (" + keyQuery + ")";
    QHash<QString, StepChange> changes;
    for (const ado::Row row :
         cn.Execute("select B0110+A0100,E5507,A5515 from " + common::SetTable("A055", category).viewAll() +
                    whose + " order by E5507,ID"))
        changes[row.text(0)] = {row.text(1).toInt(), row.text(2).trimmed()};
    for (const ado::Row row :
         cn.Execute("select B0110+A0100,max(C1104) from " + common::SetTable("A011", category).name() +
                    whose + " and C1109 in ('2','3') group by B0110+A0100")) {
        StepChange& change = changes[row.text(0)];
        change.year = std::max(change.year, int(row.integer(1)));
    }
    return changes;
}

// Answers for the years 2008 to 2010; in others no step falls due here and no remark is made.
StepDecision decideStep(const Person& person, const StepChange& change, int year) {
    if (year < 2008 || year > 2010) return {};
    // Takes the years from first up to the one before the check, less those without a pass. For
    // 2009 and 2006 that is 3, so one failed year still leaves the 2 that are needed.
    const auto passed = [&](int first) {
        return year - first - person.yearsWithoutPass(year, QDate(first, 1, 1)) >= 2;
    };
    const StepDecision refused{false, person.isCivilServant ? "年度考核结果基本称职及以下影响晋档"
                                                            : "年度考核结果基本合格及以下影响晋档"};
    if (year > 2008 && !passed(2006)) return refused;
    // A placement later than the last change starts the count anew and brings no reason to remark
    // on.
    StepChange last = change;
    if (person.placed.isValid() && person.placed.year() > std::max(change.year, 2006))
        last = {person.placed.year(), {}};
    // For 2009 a change in 2008 is too recent; one in 2007 will do if both 2007 and 2008 were
    // passed.
    if (last.year >= year - 1) return {false, remarkOf(last.reason)};
    return passed(std::max(last.year, 2006)) ? StepDecision{true, {}} : refused;
}

// A guaranteed 22 lifts grade 24 to 22 and leaves grade 20. Grade 0 stays 0, so decideGrade()
// still sees that the tables gave none.
int withEducation(standards::Standards& standards, const QString& education, int grade) {
    QString code = education.trimmed().left(2);
    if (code == "21") code = "02";  // "021" without its zero
    const int guaranteed = standards[standards::SyqInfo].row({"JG_GWY_SYQ", code}).value(2).toInt();
    return guaranteed > 0 ? std::min(guaranteed, grade) : grade;
}

// Compares the grade due at the reform (base) with the one that the same post gives after the
// years since then (roll); without a change of post, a smaller roll makes a rise due. If either is
// 0, the tables have no place to compare and nothing falls due.
GradeRoll decideGrade(standards::Standards& standards, const ReformRecord& record, int year) {
    const int since = year - 2006;
    struct Place {
        int grade = 0, step = 0;
    };
    const auto reformed = [&](const QString& post, int years, int inPost) -> Place {
        // The answer is read as grade and step, two digits each: "2305" is grade 23, step 5. An
        // empty one gives 0 for both.
        const QString found = standards.reformed(post, standards::two(years), standards::two(inPost));
        return {found.left(2).toInt(), found.mid(2).toInt()};
    };
    const auto wage = [&](const Place& place) {
        return standards[standards::JgGwyJbGzbz]
            .getStandard({standards::two(place.grade), standards::two(place.step)})
            .toDouble();
    };
    const bool changed =
        record.postChanged && record.heldSince > reformDate && record.post != record.heldPost;

    Place base = reformed(record.post, record.reformYears, record.years);
    const int roll = reformed(record.post, record.reformYears + since, record.years + since).grade;
    const Place lower = reformed(record.lowerPost, record.reformYears, record.lowerYears);
    // One grade above what the lower post gives.
    if (lower.grade > 0 && base.grade > 0 && (base.grade >= lower.grade || wage(lower) > wage(base)))
        base.grade = lower.grade - 1;
    if (changed || lower.grade > 0) base.grade = withEducation(standards, record.education, base.grade);
    if (base.grade == 0 || roll == 0) return {};

    if (changed) {
        // The best grade known from before the change, else what the tables give for the held
        // post. With base 22 and before 21, a roll of 21 is due; with before 20 nothing is.
        const int before =
            record.gradeBeforeChange > 0
                ? record.gradeBeforeChange
                : reformed(record.heldPost, record.reformYears + since, year - record.heldSince.year() + 1)
                      .grade;
        return {before > 0 && base.grade == before + 1 && roll < base.grade, false};
    }
    const int entitled = withEducation(standards, record.education, base.grade);
    const int lowerRoll = reformed(record.lowerPost, record.reformYears, record.lowerYears + since).grade;
    // The own post stands a grade above the lower one, so a lower post that reaches the entitled
    // grade makes a rise due by itself. Entitled 22, roll 22 and lowerRoll 22 are due by the lower
    // post; with roll 21 the own post is enough.
    const bool byLower = lowerRoll > 0 && lowerRoll <= entitled;
    return {roll < entitled || byLower, roll >= entitled && byLower};
}

std::vector<TransitionResult> checkTransition(ado::Connection& cn, standards::Standards& standards,
                                              const Persons& persons, const QString& keyQuery, int year) {
    const QString whose = " where B0110+A0100 in (" + keyQuery + ")";
    Candidates candidates;
    // The order matters: readPosts() creates the candidates, and readRises() needs lastStart from
    // it and lowerPost as readBase() leaves it.
    readPosts(cn, whose, candidates);
    readBase(cn, whose, candidates);
    readRises(cn, whose, year, persons, candidates);
    readGrades(cn, whose, candidates);
    const QHash<QString, StepChange> changes = readStepChanges(cn, "A001", keyQuery);

    std::vector<TransitionResult> results;
    for (const auto& [key, candidate] : candidates.asKeyValueRange()) {
        const auto person = persons.constFind(key);
        if (person == persons.constEnd()) continue;
        TransitionResult result{.key = person->key};
        if (candidate.postSince.isValid()) result.postYears = year - candidate.postSince.year() + 1;
        result.yearsWithoutPass = person->yearsWithoutPass(year, person->placed);
        if (candidate.record.heldPost.isEmpty() || candidate.record.heldPost > "12") {
            results.push_back(result);  // no rises, but the years count
            continue;
        }

        GradeRoll roll = decideGrade(standards, candidate.record, year);
        // Has to come before gradeRisen clears isDue: readRises() sets gradeRisen together with
        // the reason, so afterwards this remark could never appear.
        if (roll.isDue && candidate.gradeReason == "11") result.remarks << "职务变动影响滚动晋级";
        roll.isDue = roll.isDue && !candidate.gradeRisen;
        // Where no rise is due, isWithheld() isn't called and so adds no remark about assessments.
        result.isWithheld = roll.isDue && isWithheld(*person, candidate, year, result.remarks);

        const StepDecision step = decideStep(*person, changes.value(key), year);
        if (!step.remark.isEmpty()) result.remarks << step.remark;
        if (roll.isDue && roll.byLowerPost) result.remarks << byLowerPost;
        result.remarks.removeDuplicates();

        const bool gradeDue = roll.isDue && !result.isWithheld;
        const standards::Rise rise =
            standards::riseFrom(standards.grades(), candidate.grade, candidate.step, gradeDue, step.isDue);
        // An empty kind means that nothing rises; the result then carries its years and remarks
        // alone.
        if (rise.grade > 0 && !rise.kind().isEmpty()) {
            result.kind = rise.kind();
            result.grade = rise.grade;
            result.step = rise.step;
            result.wage = rise.wage;
        }
        results.push_back(result);
    }
    return results;
}

}  // namespace duewatch
