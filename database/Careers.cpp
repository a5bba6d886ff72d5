/*
 * Works out the wage changes of a person as a list of rows. career() picks the kind of staff, and
 * run() leads it through the years: the reform or a probation first, then in each year the
 * assessment and after it a new post, at the end retirement. The subclasses keep grade, step or
 * scale as their state and change it in the hooks that run() calls; add() then asks them for the
 * wage of that state. So the state must be changed before add() is called. The years that add()
 * remembers decide when the next rise is due.
 */
#include "database/Careers.h"
#include "database/Dictionary.h"

#include <algorithm>

#include "ado/Connection.h"
#include "database/Amounts.h"
#include "standards/Rise.h"

namespace database {

namespace {

const QDate reformDate(2006, 7, 1);

// Codes are compared whole, between commas. A code that no entry lists gets the last entry of the
// table, so the answer is always a valid reference.
const Education& educationOf(const Person& person) {
    const auto found = std::ranges::find_if(educations, [&](const Education& each) {
        return QString(each.codes).split(',').contains(person.education);
    });
    return found == educations.end() ? educations.back() : *found;
}

// The rules that all kinds of staff share; each kind says what a state is worth.
class History {
  public:
    // Only a reference is kept: the person must outlive the history.
    explicit History(const Person& person) : person_(person) {}
    virtual ~History() = default;

    std::vector<WageChange> run() {
        int year = person_.start.year();
        if (person_.start < reformDate) {
            // Whoever still waits for the reform has no rows at all.
            if (person_.until < 2006) return rows_;
            reform();
            add(reformDate, "01", 2006, 2006);
            year = 2006;
        } else {
            addProbation();
            const QDate end = person_.confirmed();
            // When the probation ends after the last year asked for, its row is the only one.
            if (end.year() > person_.until) return rows_;
            confirm();
            add(end, "14", end.year(), end.year());
            year = end.year();
        }
        // Starts with the year after the reform or the confirmation, since that first row already
        // covers its own year.
        for (++year; year <= last(); ++year) {
            // The rise of January comes before the post of June, so the new post builds on the
            // grade or scale already risen.
            yearly(year);
            const auto* post = person_.postIn(year);
            // A new post of May pays from the next month.
            if (post && post->year == year) appointed(QDate(year, 6, 1), post->post);
        }
        // Retirement changes neither grade nor step; the row repeats the last wage with the years
        // as they stand.
        if (person_.left > 2006) add(QDate(person_.left, person_.leftMonth, 1), "1E", gradeYear_, stepYear_);
        return rows_;
    }

  protected:
    virtual void reform() = 0;
    virtual void confirm() = 0;
    virtual void yearly(int year) = 0;
    virtual void appointed(QDate date, const QString& post) = 0;
    virtual Columns wage(int& total) const = 0;
    virtual QString kind() const = 0;
    virtual QString probationKind() const = 0;
    virtual int probationWage() const { return educationOf(person_).staff; }

    // Someone who left in 2015 has his last rise or post in 2014, even if until is later. A zero
    // in left means still at work.
    int last() const { return person_.left ? std::min(person_.left - 1, person_.until) : person_.until; }
    // Counts from the first year up to, but without, the second: passes(2006, 2008) looks at 2006
    // and 2007 and gives 2 at most.
    int passes(int from, int to) const {
        int count = 0;
        for (int year = from; year < to; ++year) count += person_.passed(year);
        return count;
    }
    // Call it after the state has changed, because kind() and wage() read it. The two years are
    // kept for the next passes(); hand over the present one for a count that is to go on.
    void add(QDate date, const QString& reason, int gradeYear, int stepYear) {
        gradeYear_ = gradeYear;
        stepYear_ = stepYear;
        WageChange change{date, kind(), reason, gradeYear, stepYear, {}, 0};
        change.wage = wage(change.total);
        rows_.push_back(change);
    }
    // Doesn't go through add(): there is no grade or step yet, and the counting years stay 0 until
    // the confirmation sets them.
    void addProbation() {
        const int amount = probationWage();
        Columns wage{{"E5831", amount}, {"C5804", amount}};
        if (person_.category == "A002") wage << std::pair{QString("C5877"), QVariant(amount)};
        rows_.push_back({person_.start, probationKind(), "43", 0, 0, wage, amount});
    }

    const Person& person_;
    int gradeYear_ = 0, stepYear_ = 0;

  private:
    std::vector<WageChange> rows_;
};

// Built once, at the first call. Grades and steps count from 1 here, and the steps are pushed in
// rising order, so the first wage of a grade is that of step 1.
const standards::Grades& gradeTable() {
    static const standards::Grades table([] {
        standards::Grades::Wages wages;
        for (int grade = 1; grade <= int(grades.size()); ++grade)
            for (int step = 1; step <= grades[grade - 1].count; ++step)
                wages[grade].push_back(gradeWage(grade, step));
        return wages;
    }());
    return table;
}

// Grades count from 0 here, because they are the indexes of workers, which OrganWorker uses as its
// grade_.
const standards::Grades& technicalGrades() {
    static const standards::Grades table(
        [] {
            standards::Grades::Wages wages;
            for (int grade = 0; grade < int(workers.size()); ++grade)
                for (int step = 1; step <= workers[grade].post.count; ++step)
                    wages[grade].push_back(workers[grade].post.wage(step));
            return wages;
        }(),
        standards::Grades::Held);
    return table;
}

class CivilServant : public History {
  public:
    using History::History;

  private:
    // Splits a post such as "212": the first digit tells the sort, the rest is post 12. It counts
    // as leading only if it starts with 1 and the table has a leading wage for that number.
    void take(const QString& post) {
        leading_ = post.startsWith('1') && postWage(post.mid(1).toInt(), true) > 0;
        post_ = post.mid(1).toInt();
    }
    void reach(GradeStep reached) {
        grade_ = reached.grade;
        step_ = reached.step;
    }
    // Needs a post of 2006 or earlier, since postIn() answers null without one.
    void reform() override {
        const auto* post = person_.postIn(2006);
        take(post->post);
        const int years = yearsTo2006(person_.start.year());
        reach(reformed(post_, years, yearsTo2006(post->year)));
        // A promotion is worth a grade more than the lower post, and nobody earns less than newcomers do.
        if (const auto* lower = person_.postIn(post->year - 1)) {
            // A smaller number is a higher grade. If the lower post would give 20 and the present
            // one only 21, the person moves to 19. Whether the step count restarts doesn't matter
            // here, as run() sets both years to 2006 afterwards.
            const int grade = reformed(lower->post.mid(1).toInt(), years, yearsTo2006(lower->year)).grade;
            if (grade_ >= grade) moveTo(grade - 1);
        }
        const Education& education = educationOf(person_);
        // Compares the money, not the grade numbers, with what the education gives a newcomer.
        if (gradeWage(grade_, step_) < gradeWage(education.grade, education.step))
            reach({education.grade, education.step});
    }
    void confirm() override {
        const Education& education = educationOf(person_);
        take(person_.postIn(person_.confirmed().year())->post);
        reach({education.grade, education.step});
    }
    void yearly(int year) override {
        // Five passed years since gradeYear_ allow a higher grade, two since stepYear_ a higher
        // step. After the reform, with all years passed, the step is due in January 2008 (2006 and
        // 2007) and the grade in January 2011. The post limits the grade.
        const standards::Rise rise =
            standards::riseFrom(gradeTable(), grade_, step_, passes(gradeYear_, year) >= 5,
                                passes(stepYear_, year) >= 2, standards::highestGrade(post_));
        if (!rise.ofGrade && !rise.ofStep) return;
        reach({rise.grade, rise.step});
        // When grade and step rise together there is one row, under the reason of the grade. A
        // count that isn't used up keeps its old year.
        add(QDate(year, 1, 1), rise.ofGrade ? "02" : "05", rise.ofGrade ? year : gradeYear_,
            rise.ofStep || rise.recounts ? year : stepYear_);
    }
    // A higher post begins at its lowest grade, at least one above the old one.
    void appointed(QDate date, const QString& post) override {
        const int formerPost = post_, formerGrade = grade_;
        take(post);
        // A smaller number is a higher post. For any other change moveTo() isn't reached, and
        // grade, step and both counts stay.
        const bool recount =
            post_ < formerPost && moveTo(std::min(standards::postGrades[post_ - 1].lowest, grade_ - 1));
        // From grade 25 to 24 the count for the next grade goes on; from 25 to 22 it starts anew
        // in this year.
        add(date, "11", formerGrade - grade_ > 1 ? date.year() : gradeYear_,
            recount ? date.year() : stepYear_);
    }
    bool moveTo(int grade) {
        // The new step depends on the old grade and step, so both are replaced only after the
        // lookup.
        const standards::Grades::Move move = gradeTable().move(grade_, step_, grade);
        grade_ = grade;
        step_ = move.step;
        return move.recounts;
    }
    Columns wage(int& total) const override {
        const int post = postWage(post_, leading_), grade = gradeWage(grade_, step_);
        total = post + grade;
        return {{"E5806", two(grade_)},
                {"E5804", two(step_)},
                {"E5803", post},
                {"E5805", grade},
                {"C5804", total}};
    }
    QString kind() const override { return "11"; }
    QString probationKind() const override { return "15"; }

    int post_ = 12, grade_ = 27, step_ = 1;
    bool leading_ = false;
};

class OrganWorker : public History {
  public:
    using History::History;

  private:
    void reform() override {
        const auto* post = person_.postIn(2006);
        // The last digit of the post is the index into workers: "0204" gives 4.
        grade_ = post->post.right(1).toInt();
        step_ = reformedWorkerStep(grade_, yearsTo2006(person_.start.year()), yearsTo2006(post->year));
    }
    void confirm() override { grade_ = 4; }
    void yearly(int year) override {
        // Two passed years make a step, until the last one of the grade. Only the step year moves
        // on; gradeYear_ is just handed through.
        if (passes(stepYear_, year) < 2 || step_ >= workers[grade_].post.count) return;
        ++step_;
        add(QDate(year, 1, 1), "05", gradeYear_, year);
    }
    void appointed(QDate date, const QString& post) override {
        const int grade = post.right(1).toInt();
        // Looks up the step in the new grade while grade_ is still the old one. The years towards
        // the next step are lost only if the move says so.
        const standards::Grades::Move move = technicalGrades().move(grade_, step_, grade);
        grade_ = grade;
        step_ = move.step;
        add(date, "16", gradeYear_, move.recounts ? date.year() : stepYear_);
    }
    Columns wage(int& total) const override {
        const Worker& worker = workers[grade_];
        total = worker.gradeWage + worker.post.wage(step_);
        return {{"E5808", two(step_)},
                {"E5811", worker.gradeWage},
                {"I5807", worker.post.wage(step_)},
                {"C5804", total}};
    }
    QString kind() const override { return grade_ == 5 ? "14" : "13"; }
    QString probationKind() const override { return "16"; }
    int probationWage() const override { return 450; }

    int grade_ = 5, step_ = 1;
};

class InstitutionStaff : public History {
  public:
    using History::History;

  private:
    // "212" is group 2, grade 12. The group chooses the tables for wages and scales, so both must
    // be set before they are used.
    void take(const QString& post) {
        group_ = post.left(1).toInt();
        grade_ = post.mid(1).toInt();
    }
    // The grade from which the levels of a post are counted: post 212 lies 13 - 12 = 1 above it.
    // Grade 6 of group 3 is its own base, which gives 0.
    int lowest() const { return group_ == 1 ? 10 : group_ == 2 ? 13 : grade_ == 6 ? 6 : 5; }
    int highestScale() const { return group_ == 3 ? int(workerScales.size()) : int(staffScales.size()); }
    void reform() override {
        const auto* post = person_.postIn(2006);
        // Many years in the post below may have earned more than few in the present one.
        const auto* lower = person_.postIn(post->year - 1);
        // The order matters: reformedIn() leaves its post in group_ and grade_, so the present
        // post has to come last. Without a lower post its share is 0.
        const int byLower = lower ? reformedIn(*lower) : 0, own = reformedIn(*post);
        // Education sets a floor for groups 1 and 2 only.
        scale_ = std::max({own, byLower, group_ == 3 ? 0 : educationOf(person_).scale});
    }
    int reformedIn(const Person::Appointment& post) {
        take(post.post);
        return reformedScale(lowest() - grade_, yearsTo2006(person_.start.year()), yearsTo2006(post.year),
                             highestScale());
    }
    void confirm() override {
        take(person_.postIn(person_.confirmed().year())->post);
        scale_ = group_ == 3 ? educationOf(person_).workerScale : educationOf(person_).scale;
    }
    void yearly(int year) override {
        // One passed year is enough, unlike with civil servants. The check of stepYear_ skips the
        // January after a lift: lifted in June 2010, it holds 2011, and the next rise is that of
        // January 2012.
        if (!person_.passed(year - 1) || stepYear_ >= year || scale_ >= highestScale()) return;
        ++scale_;
        add(QDate(year, 1, 1), "02", gradeYear_, year);
    }
    void appointed(QDate date, const QString& post) override {
        take(post);
        const int lowest = lowestScale(group_, grade_);
        const bool isLifted = scale_ < lowest;
        scale_ = std::max(scale_, lowest);
        // Only a person whom the post lifted to its lowest scale pays with a year; whoever was
        // there already rises next January as usual.
        add(date, "19", gradeYear_, isLifted ? date.year() + 1 : stepYear_);
    }
    Columns wage(int& total) const override {
        // Posts and scales count from 1, the tables from 0.
        const int post = group_ == 1   ? managementPosts[grade_ - 1].wage
                         : group_ == 2 ? professionalPosts[grade_ - 1].wage
                                       : workerPosts[grade_ - 1].wage;
        const int scale = group_ == 3 ? workerScales[scale_ - 1] : staffScales[scale_ - 1];
        total = post + scale;
        const char* grade = group_ == 1 ? "I5815" : group_ == 2 ? "I5806" : "I5816";
        // Puts the post together again as it was taken apart: 2 and 12 give "212".
        return {{"C5806", QString::number(group_) + two(grade_)},
                {grade, two(grade_ + 10)},
                {"I5807", post},
                {"I5808", two(scale_)},
                {"I5809", scale},
                {"C5804", total},
                {"C5877", total}};
    }
    QString kind() const override {
        return group_ == 1 ? "21" : group_ == 2 ? "22" : grade_ == 6 ? "24" : "23";
    }
    QString probationKind() const override { return person_.isWorker() ? "27" : "26"; }
    int probationWage() const override {
        return person_.isWorker() ? educationOf(person_).worker : educationOf(person_).staff;
    }

    int group_ = 2, grade_ = 12, scale_ = 1;
};

// Athletes rise a step each year; their results allowance stays.
class Athlete : public History {
  public:
    using History::History;

  private:
    void reform() override { step_ = 1; }
    void confirm() override { step_ = 1; }
    void yearly(int year) override {
        if (!person_.passed(year - 1) || step_ >= int(standards::athleteSteps.size())) return;
        ++step_;
        add(QDate(year, 1, 1), "26", gradeYear_, year);
    }
    // A new post changes nothing in the wage, so there is no row.
    void appointed(QDate, const QString&) override {}
    Columns wage(int& total) const override {
        const int basic = standards::athleteSteps[size_t(step_ - 1)];
        total = basic + provincialWinner;
        return {{"I5817", two(step_)},
                {"I5818", basic},
                {"I5819", provincialWinner},
                {"C5804", total},
                {"C5877", total}};
    }
    QString kind() const override { return "51"; }
    QString probationKind() const override { return "52"; }

    int step_ = 1;
};

// Staff on public-welfare posts.
std::vector<WageChange> fixedWage(const Person& person) {
    return {{person.start, "", "20", 0, 0, {{"C5877", 1500}}, 1500}};
}

}  // namespace

int lastAssessment() {
    return ado::serverTime().date().year() - 1;
}

// addMonths() stays within the month: twelve months from 29 February end on 28 February.
QDate Person::confirmed() const {
    return start.addMonths(isWorker() && !isAthlete() ? educationOf(*this).workerMonths : 12);
}

QString Person::firstPost() const {
    if (category == "A001") return "2" + two(educationOf(*this).post);
    return category == "A021" ? "0204" : isWorker() ? "305" : "212";
}

// Results on record come first. The others are made up, but from the person's own data, so that
// each call gives the same: in 2010, three characters and a birthday on the 17th make 2030, which
// 7 divides, hence "1"; the 16th would give "2".
QString Person::result(int year) const {
    if (results.contains(year)) return results[year];
    const QString organ = category == "A001" ? "1" : "2";
    // Ends in 5, which passed() refuses, so the year doesn't count for a rise. A start in June or
    // earlier does count.
    if (year == start.year() && start.month() > 6) return organ + "5";  // on probation
    return organ + ((year + name.size() + birth.day()) % 7 == 0 ? "1" : "2");
}

bool Person::passed(int year) const {
    const QString code = result(year);
    return code.endsWith('1') || code.endsWith('2');
}

// Expects posts in order of their years, as the last match wins. The pointer leads into posts and
// is good only while that list stays unchanged.
const Person::Appointment* Person::postIn(int year) const {
    const Appointment* found = nullptr;
    for (const Appointment& each : posts)
        if (each.year <= year) found = &each;
    return found;
}

std::vector<WageChange> career(const Person& person) {
    // The order decides where conditions overlap: A003 in unit 0101 is a civil servant, and an
    // athlete in A002 must be caught before the staff of institutions.
    if (person.category == "A021") return OrganWorker(person).run();
    if (person.isCivilServant()) return CivilServant(person).run();
    if (person.isAthlete()) return Athlete(person).run();
    if (person.category == "A002" || person.category == "A003") return InstitutionStaff(person).run();
    return fixedWage(person);
}

}  // namespace database
