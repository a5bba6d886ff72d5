/*
 * Works out the wage history of one civil servant. load() fetches the starting state, assessments
 * and events; the handlers for confirmation, years, appointments, education and placements then
 * take a copy of the last state, change it and add it with a code for the reason. Grades and steps
 * mostly change through doChangeLevel() and move(), and the years marked in assessments_ on the
 * way decide when addYear() grants the next rise. A smaller number means a higher post or grade,
 * but a lower step. Finally, stored() and saveMore() prepare and write what the database keeps.
 */
#include "postmove/CivilServant.h"

#include <algorithm>
#include <cmath>

#include "database/Amounts.h"
#include "postmove/Codes.h"

namespace postmove {

namespace {

constexpr PostSet civilPosts{"A007", "A001", "A0707", "A0724", "C0717"};
// clang-format off
constexpr StaffCategory civilServants{
    .id = "A001", .probation = "JG_GWY_SYQ", .kinds = {"11", "15", "1B", ""}, .posts = civilPosts,
    .stored = {",JBJSSJ,DCJSSJ", ",GZJB,GZDC,ZWGZ,JBGZ,SYQGZ"}, .educationGivesPosts = false};
// clang-format on

constexpr int lowestGrade = int(database::grades.size());

// changePost() asks this before it looks up the grades of a lower post.
bool isPost(int post) {
    return post >= 1 && post <= 12;
}
// Grades count from 1, the table from 0. A grade outside the table has 0 steps, so callers that
// need a valid step must raise the result to 1.
int highestStep(int grade) {
    return grade >= 1 && grade <= lowestGrade ? database::grades[grade - 1].count : 0;
}

}  // namespace

CivilServant::CivilServant(ado::Connection& cn, Standards& standards, int workingYear)
    : WageHistory(cn, standards, workingYear, civilServants) {}

// False when the person has no row in GT_A006A001; nothing has been changed then.
bool CivilServant::load() {
    const ado::Recordset found = rows("*", "GT_A006A001");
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
    // A lower post counts only together with its LowerRznx. If both posts are the same, the larger
    // of the two values is kept and the lower post dropped: Rznx 3 and LowerRznx 5 become 5 and 0.
    if (state.LowerRznx.isEmpty()) {
        state.lower.post.clear();
    } else if (number(state.Rznx) <= number(state.LowerRznx) && state.now.post == state.lower.post) {
        state.Rznx = std::exchange(state.LowerRznx, "0");
        state.lower.post.clear();
    }
    state.reformGrade = code(row, "FINALLEVEL");
    state.reformStep = code(row, "FINALDC");
    loadBase(row, !isPost(number(state.now.post)));

    // With several rows the last one wins; without any, XL stays as it was.
    for (const ado::Row main : rows("Left(G0144,2) XL", "A001A001")) state.XL = code(main, "XL");
    loadAssessments();
    loadEducation();
    // Just the new post is filled in here; appoint() compares it with event.from.
    for (const ado::Row post : rows("ZW,ZWSX,RZSJ", "GT_A007A001", " order by ID")) {
        Event event{Event::Post, post.date("RZSJ").date()};
        event.to.post = code(post, "ZW");
        event.to.leading = code(post, "ZWSX");
        addEvent(event);
    }
    loadPlacements("GDDDC", "GDDJB");
    return true;
}

// --- moves between grades ---

double CivilServant::wage(const QString& grade, const QString& step) const {
    return amount(standards_[JgGwyJbGzbz].getStandard({grade, step}));
}

// Finds the step in the target grade through the table of moves. If grade, step or target is below
// 1, the position comes back unchanged: one grade above grade 1 would be 0, so the person stays in
// grade 1. Targets beyond the lowest grade are cut to it.
CivilServant::Move CivilServant::doChangeLevel(const QString& grade, const QString& step, int target) const {
    const int from = number(grade), held = number(step);
    if (from < 1 || held < 1 || target < 1) return {grade.trimmed(), step.trimmed()};
    target = std::min(target, lowestGrade);
    const standards::Grades::Move reached = standards_.grades().move(from, held, target);
    return {two(target), two(std::max(1, reached.step)), reached.recounts};
}

// The position left behind becomes the lower one, though without its post, which callers that
// change the post must store themselves. The year is marked when the table says that the years for
// the next step count anew.
void CivilServant::move(State& state, const Move& to, int year) {
    state.lower.grade = std::exchange(state.now.grade, to.grade);
    state.lower.step = std::exchange(state.now.step, to.step);
    if (to.recounts) assessments_.markStep(year);
}

// A higher post starts at its lowest grade, at least one above the old one; a lower post at its highest
// grade, at least one below.
State CivilServant::changePost(const State& from, const QString& post, const QString& leading, int year) {
    State to = from;
    const int fresh = number(post), held = number(from.now.post), grade = number(from.now.grade);
    // The same post, or one without a number, changes nothing but Ldzw, which becomes 1 or 3.
    if (fresh == 0 || fresh == held) {
        to.Ldzw = leading == "1" ? "1" : "3";
        return to;
    }
    const bool higher = fresh < held;
    // From grade 20 to a higher post whose lowest grade is 18: min(18, 19) gives 18. If its lowest
    // grade were 22, min(22, 19) gives 19, so there is a gain in any case. A post outside 1 to 12
    // has no grades to look up and costs one grade.
    const int target = higher          ? std::min(database::posts[fresh - 1].lowestGrade, grade - 1)
                       : isPost(fresh) ? std::max(database::posts[fresh - 1].highestGrade, grade + 1)
                                       : grade + 1;
    to.lower.post = from.now.post;
    to.LowerRznx = from.Rznx;
    to.now.post = post;
    to.Ldzw = leading;
    move(to, doChangeLevel(from.now.grade, from.now.step, target), year);
    // Compared after the move, since the grade may have stayed. A rise from 20 to 18 starts the
    // years for the next grade anew, one from 20 to 19 doesn't.
    if (higher && grade - number(to.now.grade) >= 2) assessments_.markGrade(year);
    return to;
}

// --- events and years ---

void CivilServant::confirm(State& state, int year) {
    // Works in two stages: first the pay is raised to the standard for the person's education if
    // that is more, then the post is raised if the standard has a higher one. The caller must have
    // set ChangeDate, whose year changePost() needs.
    const Probation standard = probation(state.XL);
    const double due = wage(standard.JB, standard.DC);
    // Takes over grade and step from a Move or a Position alike and leaves the post alone.
    const auto pay = [&](const auto& by) {
        state.now.grade = by.grade;
        state.now.step = by.step;
    };
    if (due > wage(state.now)) {
        state.lower.grade = state.now.grade;
        state.lower.step = state.now.step;
        // Someone who already holds a higher grade than the standard isn't put back into it. With
        // grade 24 held and 25 as the standard, the standard's step is converted to grade 24.
        if (const int held = number(state.now.grade); held > 0 && number(standard.JB) > held)
            pay(doChangeLevel(standard.JB, standard.DC, number(standard.JB) - 1));
        else
            state.now = {standard.ZW, standard.JB, standard.DC};
        state.reformGrade = state.now.grade;
        state.reformStep = state.now.step;
        // Later years compare with this position instead of the one that the reform gave.
        base().reformGrade = state.now.grade;
        base().reformStep = state.now.step;
        base().now.post = standard.ZW;
        base().Rznx = state.Rznx;
        base().Tgnx = state.Tgnx;
    }
    // Skipped if the whole standard position was taken over above, as the posts are equal then.
    // Without a post so far, grade and step stay and just the post is filled in.
    if (!standard.ZW.isEmpty() &&
        (state.now.post.isEmpty() || number(standard.ZW) < number(state.now.post))) {
        if (!state.now.post.isEmpty()) {
            // A trial promotion: its grade and step count only if they pay more than the standard.
            // Otherwise someone in the standard grade gets one grade more.
            const State promoted = changePost(state, standard.ZW, "3", state.ChangeDate.year());
            if (wage(promoted.now) > due)
                pay(promoted.now);
            else if (state.now.grade == standard.JB)
                pay(doChangeLevel(standard.JB, standard.DC, number(standard.JB) - 1));
        }
        state.lower.post = std::exchange(state.now.post, standard.ZW);
        state.Ldzw = "3";
    }
    assessments_.markStep(year);
    assessments_.markGrade(year);
}

// Grade rises come before the step rise, and each one starts from last(), so a step is added to
// the grade reached in the same year.
void CivilServant::addYear(int year) {
    // rollDue() has to stay the last condition, because it may set withheld_ and must not do so in
    // years that are ruled out anyway. This rise is given once at most.
    if (!rolled_ && year >= 2007 && confirmation().year() <= year &&
        !assessments_.gradeMarkedAfter(start_.year() + 1) && rollDue(year)) {
        riseGrade("07", year);
        rolled_ = true;
    }
    // Five passed assessments up to the previous year are needed: counted from 2006 and passed
    // every year, they give a rise in 2011.
    if (year >= 2011 && start_.year() + 1 < year &&
        assessments_.passedFrom(assessments_.gradeYearsFrom(), year - 1) >= 5)
        riseGrade("02", year);
    if (stepRiseDue(year)) {
        State state = last();
        // In the highest step the number stays, but the state is still added and the year marked.
        const int step = std::min(number(state.now.step) + 1, highestStep(number(state.now.grade)));
        move(state, {state.now.grade, two(step)}, year);
        assessments_.markStep(year);
        add(state, "05", QDate(year, 1, 1));
    }
}

// Goes up one grade on 1 January. In grade 1, or without a grade, no state is added and no year
// marked.
void CivilServant::riseGrade(const QString& reason, int year) {
    State state = last();
    if (number(state.now.grade) <= 1) return;  // nothing is higher
    move(state, doChangeLevel(state.now.grade, state.now.step, number(state.now.grade) - 1), year);
    assessments_.markGrade(year);
    add(state, reason, QDate(year, 1, 1));
}

// Tells whether the reform table would now give a higher grade. If it would but last year's
// assessment wasn't passed, the year is kept in withheld_, and from then on the table is no longer
// asked.
bool CivilServant::rollDue(int year) {
    if (withheld_ > 0) {
        // Every year not passed since 2006 delays the rise by one. Withheld in 2009 with 2008
        // failed: 2010 - 1 reaches 2009, so it comes in 2010. If 2009 fails too, 2010 - 2 is too
        // early and it comes in 2011.
        const int failed = year - 2006 - assessments_.passedFrom(2006, year - 1);
        return year - failed >= withheld_;
    }
    if (!betterByReformTable(year)) return false;
    if (assessments_.passed(year - 1)) return true;
    withheld_ = year;
    return false;
}

// The first two characters of the table's answer are the grade. Without a post the result is
// empty, which callers take as nothing to compare.
QString CivilServant::reformGrade(const QString& post, int years, int inPost) const {
    return post.isEmpty() ? QString() : standards_.reformed(post, two(years), two(inPost)).left(2);
}

// Compares the grade given by the reform with the one that the same table yields after the years
// since 2006. Grades are compared as texts, which works because they have two digits; the smaller
// one is higher.
bool CivilServant::betterByReformTable(int year) const {
    const State& reform = states().front();
    const int since = year - 2006, years = number(reform.Tgnx), inPost = number(reform.Rznx),
              inLower = number(reform.LowerRznx);

    QString given = reformGrade(reform.now.post, years, inPost);
    if (reform.now.post.isEmpty() && !postChanged_)
        for (const State& state : states())
            if (state.ChangeReason == "14") given = state.now.grade;
    const QString byLower = reformGrade(reform.lower.post, years, inLower);
    // The grade must be above that of the lower post: with 22 given and 21 by the lower post, it
    // becomes 20.
    if (!byLower.isEmpty() && !given.isEmpty() && given >= byLower) given = two(number(byLower) - 1);
    const QString now = educationOn(QDate(year, 1, 1));
    const QString byEducation =
        probation(!postChanged_ && !now.isEmpty() && now < reform.XL ? now : reform.XL).JB;
    // The grade that goes with the education counts if it's higher.
    if (byEducation < given) given = byEducation;

    const QString today = reformGrade(reform.now.post, years + since, inPost + since);
    if (given.isEmpty() || today.isEmpty()) return false;
    // After a change of post both the new and the old post must yield a higher grade; in the new
    // one, years in post count from 2006.
    if (postChanged_) {
        const QString inNewPost = reformGrade(last().now.post, years + since, since);
        return !inNewPost.isEmpty() && inNewPost < given && today < given;
    }
    // By the lower post, reaching the given grade is enough; by the held post it must be exceeded.
    const QString todayByLower = reformGrade(reform.lower.post, years + since, inLower + since);
    return today < given || (!todayByLower.isEmpty() && todayByLower <= given);
}

// Starts with the education of the first state and lets later entries of the list replace it, if
// they are dated by then, change something and name an education.
QString CivilServant::educationOn(const QDate& date) const {
    QString education = states().front().XL;
    for (const Event& event : events_)
        if (event.kind == Event::Education && event.to != event.from && event.date <= date &&
            !event.to.education.isEmpty())
            education = event.to.education;
    return education;
}

bool CivilServant::appoint(const Event& event) {
    if (event.to.post != event.from.post) {
        State state = changePost(last(), event.to.post, event.to.leading.isEmpty() ? "3" : event.to.leading,
                                 event.date.year());
        // Becomes false again when the person returns to the post of the base state.
        postChanged_ = event.to.post != base().now.post;
        if (++postChanges_ > 1) state.Tgnx = state.LowerRznx;
        add(state, "11", event.date);
    } else if (event.to.leading != last().Ldzw) {
        // A change of Ldzw alone adds a state, but grade, step and marked years stay.
        State state = last();
        state.Ldzw = event.to.leading;
        add(state, "11", event.date);
    }
    return true;
}

void CivilServant::educate(const Event& event) {
    // A copy, since the call below may add states and a reference could be left dangling.
    const Position was = last().now;
    WageHistory::educate(event);
    const Position& now = last().now;

    if (const int step = number(was.step); step > 0) {
        // The value of one step is the distance to the step below, or from step 1 to step 2. A
        // larger gain starts the years for the next step anew.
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
    // Higher means a smaller number for grades but a larger one for steps, hence the opposite
    // signs below.
    const bool higher = event.kind == Event::PlacedHigher;
    const QString reason = higher ? "03" : "04";
    if (event.grades > 0) {
        State state = last();
        const int target =
            std::clamp(number(state.now.grade) + (higher ? -event.grades : event.grades), 1, lowestGrade);
        // One month later decides the year: a change in December already counts for the next one.
        move(state, doChangeLevel(state.now.grade, state.now.step, target), event.date.addMonths(1).year());
        add(state, reason, event.date);
    }
    if (event.steps > 0) {
        State state = last();
        const int step = number(state.now.step) + (higher ? event.steps : -event.steps);
        // The outer max keeps step 1 even where highestStep() gives 0.
        move(state, {state.now.grade, two(std::max(1, std::min(step, highestStep(number(state.now.grade)))))},
             event.date.year());
        add(state, reason, event.date);
    }
}

// --- writing ---

StoredState CivilServant::stored(size_t place) const {
    // The order of the values must match the two column lists in civilServants.stored: two years,
    // then five amounts and codes. During probation just the last of the five is filled.
    const State& state = states()[place];
    const Position& now = state.now;
    const QVariant none;
    StoredState out;
    if (state.phase == State::Probation)
        out.wage = {none, none, none, none, amount(state.SYQMONEY)};
    else
        out.wage = {standards_.getDBCode("GZJB", now.grade), standards_.getDBCode("GZDC", now.step),
                    now.post.isEmpty()
                        ? 0
                        : due(amount(standards_.postWage(now.post, state.Ldzw)), "职务 " + now.post),
                    due(wage(now), "级别 " + now.grade + " 档次 " + now.step), none};
    // Years from which the next rises of grade and step count
    const QString& reason = state.ChangeReason;
    // Codes 11 are added by appoint() after an existing state, so there is one at place - 1. As in
    // changePost(), a rise of one grade isn't enough: 20 to 18 counts, 20 to 19 doesn't.
    const bool severalGrades =
        reason == "11" && number(states()[place - 1].now.grade) - number(now.grade) > 1;
    const bool gradeCounts = severalGrades || reason == "02" || reason == "07";
    // The marks belong to the whole history, so their last year fits the last state alone.
    const bool stepCounts = place + 1 == states().size() && assessments_.lastStepMark() > 2006;
    out.order = {gradeCounts ? QVariant(state.ChangeDate.year()) : none,
                 stepCounts ? QVariant(assessments_.lastStepMark()) : none};
    return out;
}

QString CivilServant::postCode(const State& state) const {
    return standards_.getDBCode("NOWZW", state.now.post);
}

// C0716 is set in all of the person's rows, E0705 just in the one with this id. The id comes first
// because values follow the order of the question marks.
void CivilServant::completePost(int id) {
    cn_.Execute(
        "update A007A001 set C0716='2'+right(A0724,2),E0705=case when ID=? then '3' else E0705 end where "
        "B0110=? and A0100=?",
        {id, key_.unit, key_.person});
}

// The reminder goes by rises that an assessment withheld; those of an earlier history no longer count.
void CivilServant::saveMore() {
    // Deleting first keeps a repeated save from adding a second row. Without a withheld rise, just
    // rows marked with C1105 = 1 go, the mark used below; others stay. withheld_ is set by
    // rollDue(), so the years must have been worked out before.
    cn_.Execute(
        QString("delete from A011A001 where B0110=? and A0100=?") + (withheld_ > 0 ? "" : " and C1105='1'"),
        {key_.unit, key_.person});
    if (withheld_ == 0) return;
    cn_.Execute("insert into A011A001(B0110,A0100,Id,Status,C1104,C1105) values(?,?,100,'1000000000',?,'1')",
                {key_.unit, key_.person, withheld_});
}

// One line of text for a state, with codes replaced by their descriptions; dates and SYQMONEY
// appear as they are.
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
