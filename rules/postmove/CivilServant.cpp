/*
 * Works out the post, grade and step of a civil servant year by year from the result of the
 * reform. load() fills the base state and the events; confirm(), appoint(), educate() and place()
 * answer events, and addYear() gives the rises that come with time. New states start from last()
 * and are appended by add(), so the order of calls decides the result. The years marked in
 * assessments_ link the methods, since later rises count from them. A smaller number is a higher
 * post or grade, but a lower step.
 */
#include "postmove/CivilServant.h"

#include <algorithm>
#include <cmath>

#include "common/Records.h"
#include "common/TransferMark.h"
#include "standards/Codes.h"
#include "standards/Limits.h"

namespace postmove {

using namespace standards;

namespace {

constexpr PostSet civilPosts{"A007", "A001", "A0707", "A0724", "C0717", false, "13"};
// clang-format off
constexpr StaffCategory civilServants{
    .id = "A001", .probation = "JG_GWY_SYQ", .kinds = {"11", "15", "1B", ""}, .posts = civilPosts,
    .stored = {",JBJSSJ,DCJSSJ", ",GZJB,GZDC,ZWGZ,JBGZ,SYQGZ"}, .educationGivesPosts = false};
// clang-format on

bool isPost(const QString& post) {
    // Post n has entry n - 1 in postGrades, and changePost() indexes that table by the post
    // number.
    return number(post) >= 1 && number(post) <= int(standards::postGrades.size());
}

}  // namespace

CivilServant::CivilServant(ado::Connection& cn, Standards& standards, int workingYear)
    : GradedStaff(cn, standards, workingYear, civilServants, standards.grades(), "级别") {}

bool CivilServant::load() {
    const ado::Recordset found = reader().reformed();
    if (found.RecordCount() == 0) return false;
    const ado::Row row = found.at(0);
    State& state = base();
    const auto text = [&](const char* column) { return row.text(column).trimmed(); };
    state.now = {code(row, "NOWZW"), code(row, "NOWLEVEL"), code(row, "NOWDC")};
    state.lower = {code(row, "LOWZW"), code(row, "LOWLEVEL"), code(row, "LOWDC")};
    state.Ldzw = code(row, "NOWZWSX");
    state.Tgnx = text("TGNX");
    state.Rznx = text("NOWRZNX");
    state.LowerRznx = text("LOWRZNX");
    // A lower post without years is dropped. Where it equals the post held, the longer years
    // count: with 3 years in the post and 5 in the lower one, Rznx becomes 5, LowerRznx 0, and the
    // empty lower post gives betterByReformTable() no grade.
    if (state.LowerRznx.isEmpty()) {
        state.lower.post.clear();
    } else if (number(state.Rznx) <= number(state.LowerRznx) && state.now.post == state.lower.post) {
        state.Rznx = std::exchange(state.LowerRznx, "0");
        state.lower.post.clear();
    }
    state.reformGrade = code(row, "FINALLEVEL");
    state.reformStep = code(row, "FINALDC");
    loadBase(row, !isPost(state.now.post));

    for (const ado::Row main : reader().main("Left(G0144,2) XL")) loadEducation(code(main, "XL"));
    // Posts from before the reform tell whether the first one after it is new.
    for (const ado::Row post : reader().dated("ZW,ZWSX", "A007", "RZSJ", HistoryReader::Ever)) {
        Event event{Event::Post, post.date("RZSJ").date()};
        event.to.post = code(post, "ZW");
        event.to.leading = code(post, "ZWSX");
        const QString& code = event.to.post;
        // A row without a post counts only if it has a leading attribute; a post outside the table
        // is skipped, so appoint() never gets it.
        if (code.isEmpty() ? !event.to.leading.isEmpty() : isPost(code)) events_.push_back(event);
    }
    loadPlacements("GDDDC", "GDDJB");
    setMonths(civilServants);
    return true;
}

// --- moves between grades ---

double CivilServant::wage(const QString& grade, const QString& step) const {
    return amount(standards_[JgGwyJbGzbz].getStandard({grade, step}));
}

// A grade below 1 changes nothing, one beyond the lowest is cut to it: with 27 as the lowest, 28
// becomes 27. moved() needs the old grade and step, so position is overwritten only afterwards.
bool CivilServant::doChangeLevel(Position& position, int grade) const {
    if (grade < 1) return false;  // nothing is higher
    grade = std::min(grade, lowestGrade());
    const standards::Grades::Move reached = moved(position, grade);
    position.grade = two(grade);
    position.step = two(reached.step);
    return reached.recounts;
}

void CivilServant::move(State& state, int grade, int year) {
    // Noted before the change. A gain of more than a step marks the year, from which riseStep()
    // then counts.
    state.lower.grade = state.now.grade;
    state.lower.step = state.now.step;
    if (doChangeLevel(state.now, grade)) assessments_.markStep(year);
}

// A higher post starts at its lowest grade, at least one above the old one; a lower post at its highest
// grade, at least one below.
State CivilServant::changePost(const State& from, const QString& post, const QString& leading, int year) {
    State to = from;
    const int fresh = number(post), held = number(from.now.post), grade = number(from.now.grade);
    if (fresh == 0 || fresh == held) {
        to.Ldzw = leading == "1" ? "1" : "3";
        return to;
    }
    const bool higher = fresh < held;
    const standards::GradeRange& limits = standards::postGrades[fresh - 1];
    to.lower.post = from.now.post;
    to.LowerRznx = from.Rznx;
    to.now.post = post;
    to.Ldzw = leading;
    // min() and max() pick the further move. From grade 20 into a higher post whose lowest grade
    // is 18, min(18, 19) gives 18; from grade 15 it gives 14. From grade 1 it gives 0, which
    // doChangeLevel() ignores, so the grade stays.
    move(to, higher ? std::min(limits.lowest, grade - 1) : std::max(limits.highest, grade + 1), year);
    // 20 to 18 restarts the years for the next grade, 15 to 14 doesn't.
    if (higher && grade - number(to.now.grade) >= 2) assessments_.markGrade(year);
    return to;
}

// --- events and years ---

void CivilServant::confirm(State& state, int year) {
    // Wages are compared, not codes: the position due to the education replaces the present one
    // only if it pays more. A higher post due to the education is handled after that, as it can
    // come with either outcome.
    const Probation standard = probation(state.XL);
    const double due = wage(standard.JB, standard.DC);
    // Takes the standard position first, because the step in the grade above is derived from it. A
    // standard grade of 25 leads to 24.
    const auto payOneGradeMore = [&] {
        state.now = {state.now.post, standard.JB, standard.DC};
        doChangeLevel(state.now, number(standard.JB) - 1);
    };
    if (due > wage(state.now)) {
        state.lower.grade = state.now.grade;
        state.lower.step = state.now.step;
        const bool keepsPost = !state.now.post.isEmpty() &&
                               (standard.ZW.isEmpty() || number(state.now.post) < number(standard.ZW));
        // The grade held can be higher than the standard one and still pay less, say 24 against
        // 25. Then he gets the grade above the standard, here 24 again, with the step derived from
        // the standard one.
        if (const int held = number(state.now.grade); held > 0 && number(standard.JB) > held)
            payOneGradeMore();
        else
            state.now = {keepsPost ? state.now.post : standard.ZW, standard.JB, standard.DC};
        state.reformGrade = state.now.grade;
        state.reformStep = state.now.step;
        // Later years compare with this position instead of the one that the reform gave.
        base().reformGrade = state.now.grade;
        base().reformStep = state.now.step;
        base().now.post = standard.ZW;
        base().Rznx = state.Rznx;
        base().Tgnx = state.Tgnx;
    }
    if (!standard.ZW.isEmpty() &&
        (state.now.post.isEmpty() || number(standard.ZW) < number(state.now.post))) {
        if (!state.now.post.isEmpty()) {
            // changePost() works on a copy, of which only grade and step are taken, and only if
            // they pay more than the standard. Otherwise who stands in the standard grade gets one
            // grade more for the higher post.
            const State promoted = changePost(state, standard.ZW, "3", state.ChangeDate.year());
            if (wage(promoted.now) > due)
                state.now = {state.now.post, promoted.now.grade, promoted.now.step};
            else if (state.now.grade == standard.JB)
                payOneGradeMore();
        }
        state.lower.post = std::exchange(state.now.post, standard.ZW);
        state.Ldzw = "3";
    }
    // Confirmation marks both counts, even if it changed no position.
    assessments_.markStep(year);
    assessments_.markGrade(year);
}

// The order matters: a rise by the reform table marks the year, so the check for five years counts
// from that mark, and riseStep() looks at the grade just reached.
void CivilServant::addYear(int year) {
    // Who started after the reform has no reform result that years could better.
    if (!rolled_ && year >= 2007 && start_ <= reform && confirmation().year() <= year &&
        !assessments_.gradeMarkedAfter(start_.year() + 1) && rollDue(year)) {
        // rollDue() has to be the last condition, since it notes a withheld rise. rolled_ is set
        // even if riseGrade() finds grade 1 and adds nothing.
        riseGrade("07", year);
        rolled_ = true;
    }
    // Five passed years since the last grade mark, from 2006 at the earliest: 2006 to 2010 allow a
    // rise in 2011. The highest grade of the post ends these rises.
    if (year >= 2011 && start_.year() + 1 < year &&
        number(last().now.grade) > standards::highestGrade(number(last().now.post)) &&
        assessments_.passedFrom(std::max(2006, assessments_.lastGradeMark()), year - 1) >= 5)
        riseGrade("02", year);
    riseStep(year);
}

void CivilServant::riseGrade(const QString& reason, int year) {
    State state = last();
    if (number(state.now.grade) <= 1) return;  // nothing is higher
    move(state, number(state.now.grade) - 1, year);
    assessments_.markGrade(year);
    add(state, reason, QDate(year, 1, 1));
}

bool CivilServant::rollDue(int year) {
    // Once withheld, the rise moves by the number of years not passed since 2006, and the table
    // isn't asked again. Withheld in 2010 with only 2009 failed, it is due in 2011, as 2011 - 1 =
    // 2010. With 2007 failed too, 2011 - 2 = 2009 is too early and 2012 is the year.
    if (withheld_ > 0) {
        const int failed = year - 2006 - assessments_.passedFrom(2006, year - 1);
        return year - failed >= withheld_;
    }
    if (!betterByReformTable(year)) return false;
    if (assessments_.passed(year - 1)) return true;
    withheld_ = year;
    return false;
}

// Without the years the table has no row.
QString CivilServant::reformGrade(const QString& post, const QString& inPost, int later) const {
    const QString& years = states().front().Tgnx;
    // An empty count stays empty instead of becoming 0; "08" with 4 years later becomes "12".
    const auto after = [&](const QString& count) {
        return count.isEmpty() ? count : two(number(count) + later);
    };
    return post.isEmpty() ? QString() : standards_.reformed(post, after(years), after(inPost)).left(2);
}

// Grades are compared as text of two digits, the smaller being the better. Empty text would sort
// first and pass for the best, so each result is checked for it before it is compared.
bool CivilServant::betterByReformTable(int year) const {
    const State& result = states().front();
    const int since = year - 2006;
    const QString today = reformGrade(result.now.post, result.Rznx, since);
    QString given = reformGrade(result.now.post, result.Rznx, 0);
    if (given.isEmpty() || today.isEmpty()) return false;
    const QString byLower = reformGrade(result.lower.post, result.LowerRznx, 0);
    // The post held has to give more than the lower one: with 20 by the post and 19 by the lower
    // post, given becomes 18.
    if (!byLower.isEmpty() && given >= byLower) given = two(number(byLower) - 1);
    const QString byEducation = probation(postChanged_ ? result.XL : educationOn(QDate(year, 1, 1))).JB;
    if (!byEducation.isEmpty() && byEducation < given) given = byEducation;

    // After a change of post, both the new post, with its years counted from 0 at the reform, and
    // the old one must beat the given grade.
    if (postChanged_) {
        const QString inNewPost = reformGrade(last().now.post, "0", since);
        return !inNewPost.isEmpty() && inNewPost < given && today < given;
    }
    // For the lower post an equal grade is enough, because the post held stands one above it: 20
    // by the lower post means 19, better than a given 20.
    const QString todayByLower = reformGrade(result.lower.post, result.LowerRznx, since);
    return today < given || (!todayByLower.isEmpty() && todayByLower <= given);
}

// The standards know the post that an education is worth. Who was confirmed in a lower one has its wage, and
// the grade of his education: that's no loss of a post.
bool CivilServant::isConfirmedBelow(const Event& event) const {
    return event.from.post.isEmpty() && last().isConfirmation() && event.date == last().ChangeDate &&
           number(event.to.post) > number(last().now.post);
}

void CivilServant::appoint(const Event& event) {
    if (isConfirmedBelow(event)) {
        // Corrected in place: no state is added, and grade, step and postChanged_ stay as they
        // are.
        last().now.post = base().now.post = event.to.post;
        last().Ldzw = event.to.leading == "1" ? "1" : "3";
        return;
    }
    State state = last();
    if (event.to.post != event.from.post) {
        state = changePost(state, event.to.post, event.to.leading.isEmpty() ? "3" : event.to.leading,
                           event.date.year());
        // Measured against the post of the base state, so a return to that post clears the flag.
        // From the second change on, Tgnx takes the years that changePost() has just noted for the
        // post left.
        postChanged_ = event.to.post != base().now.post;
        if (++postChanges_ > 1) state.Tgnx = state.LowerRznx;
    } else if (event.to.leading != state.Ldzw) {
        state.Ldzw = event.to.leading;
    } else {
        return;
    }
    add(state, "11", event.date);
}

void CivilServant::educate(const Event& event) {
    const Position was = last().now;
    WageHistory::educate(event);
    const Position& now = last().now;

    // A step is measured in the old grade, against the step below or, from step 1, against step 2.
    // If step 4 pays 500 and step 3 pays 480, a new wage of 530 gains more than 20 and marks the
    // year.
    if (const int step = number(was.step); step > 0) {
        const double before = wage(was),
                     oneStep = std::abs(wage(was.grade, two(step == 1 ? 2 : step - 1)) - before);
        if (wage(now) - before > oneStep) assessments_.markStep(event.date.year());
    }
    const QString postByEducation = probation(educationOn(QDate(event.date.year(), 1, 1))).ZW;
    if (now.post != was.post || (!postByEducation.isEmpty() && postByEducation < base().now.post))
        postChanged_ = true;
}

// First the grades, then the steps.
void CivilServant::place(const Event& event) {
    // Higher means a smaller grade number but a larger step number, hence the opposite signs
    // below. placeStep() starts from last(), so it builds on the state that the grades have added.
    const int direction = event.kind == Event::PlacedHigher ? 1 : -1;
    const QString reason = direction > 0 ? "03" : "04";
    if (event.grades > 0) {
        State state = last();
        // The added month makes a placement in December mark the following year.
        move(state, std::max(1, number(state.now.grade) - direction * event.grades),
             event.date.addMonths(1).year());
        add(state, reason, event.date);
    }
    if (event.steps > 0) placeStep(direction * event.steps, reason, event.date);
}

// --- writing ---

StoredState CivilServant::stored(size_t place) const {
    const State& state = states()[place];
    const Position& now = state.now;
    const QVariant none;
    StoredState out;
    // The values go by position with the columns in civilServants.stored: in probation only SYQGZ
    // is filled, later all but SYQGZ.
    if (state.phase == State::Probation)
        out.wage = {none, none, none, none, amount(state.SYQMONEY)};
    else
        out.wage = {
            standards_.getDBCode("GZJB", now.grade), standards_.getDBCode("GZDC", now.step),
            now.post.isEmpty() ? 0 : dueToPost(amount(standards_.postWage(now.post, state.Ldzw)), state),
            due(wage(now), "级别 " + now.grade + " 档次 " + now.step), none};
    // Years from which the next rises of grade and step count
    const QString& reason = state.ChangeReason;
    // appoint() adds reason 11 after an existing state, so place - 1 is read only where there is
    // one. From grade 20 to 18 counts, from 20 to 19 doesn't.
    const bool severalGrades =
        reason == "11" && number(states()[place - 1].now.grade) - number(now.grade) > 1;
    const bool gradeCounts = severalGrades || reason == "02" || reason == "07";
    const bool stepCounts = place + 1 == states().size() && assessments_.lastStepMark() > 2006;
    out.order = {gradeCounts ? QVariant(state.ChangeDate.year()) : none,
                 stepCounts ? QVariant(assessments_.lastStepMark()) : none};
    return out;
}

QString CivilServant::postCode(const State& state) const {
    return standards_.getDBCode("NOWZW", state.now.post);
}

void CivilServant::completePost(int id) {
    // Touches each post of the person that has an A0724; id only decides which row gets E0705 =
    // '3'.
    cn_.Execute(
        "update A007A001 set C0716='2'+right(A0724,2),E0705=case when ID=? then '3' else E0705 end where "
        "isnull(A0724,'')<>'' and B0110=? and A0100=?",
        {id, key_.unit, key_.person});
}

// The reminder goes by rises that an assessment withheld. Its own rows stay, the latest one as the current.
void CivilServant::saveMore() {
    common::Records records(cn_, {"A011", "A001"});
    int next = 0;
    bool known = false;
    for (const ado::Row row :
         cn_.Execute("select ID,C1104,C1105,Status2 from A011A001 where B0110=? and A0100=? order by ID",
                     {key_.unit, key_.person})) {
        const int id = int(row.integer(0)), year = int(row.integer(1));
        if (row.text(3) == common::transferMark) {
            records.remove(key_, id);
        } else {
            known = known || (year == withheld_ && row.text(2).trimmed() == "1");
            // The first remaining row of a later year, so that the new one goes in before it.
            if (next == 0 && year > withheld_) next = id;
        }
    }
    // Returning only after the loop lets reminders of an earlier computation go even if no rise is
    // withheld now.
    if (withheld_ == 0 || known) return;
    const common::Values values{{"C1104", withheld_}, {"C1105", "1"}, {"Status2", common::transferMark}};
    next > 0 ? records.insertBefore(key_, next, values) : records.add(key_, values);
}

QString CivilServant::toString(const State& state) const {
    const auto text = [&](const char* field, const QString& value) {
        return standards_.getBusinessDescription(field, value);
    };
    return QStringList{
        "现任职务  = " + text("NowZW", state.now.post),
        "职务属性   = " + text("ZWSX", state.Ldzw),
        "现任职务工资级别  = " + text("NowLevel", state.now.grade),
        "现任职务工资档次  = " + text("NowDC", state.now.step),
        "变化时间  = " + state.ChangeDate.toString(Qt::ISODate),
        "工资变化原因  = " + text("GZBDYY", state.ChangeReason),
        "低一职务工资级别  = " + text("NowLevel", state.lower.grade),
        "低一职务工资档次  = " + text("NowDC", state.lower.step),
        "套改结果职务工资级别  = " + text("NowLevel", state.reformGrade),
        "套改结果职务工资档次  = " + text("JGGWY_DC", state.reformStep),
        "学历   = " + text("XL", state.XL),
        "参加工作时间  = " + start_.toString(Qt::ISODate),
        "试用期工资 = " + state.SYQMONEY,
    }
        .join("  ");
}

}  // namespace postmove
