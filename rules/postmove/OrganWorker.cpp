/*
 * Works out the wage history of workers in government bodies, who are paid by technical grade and
 * step, or by step alone when their grade has no wage of its own. Loading fills the state that the
 * reform gave and queues later grades and placements, and the other methods turn these into new
 * states. The kind given at construction matters mainly during probation; for regular workers the
 * wage of the grade decides which standard and which code apply. Years marked in the assessments
 * tell from when the next step counts.
 */
#include "postmove/OrganWorker.h"

#include "standards/Codes.h"

namespace postmove {

using namespace standards;

namespace {

constexpr PostSet technicalGrades{"A013", "A021", "C1301", "A1305", "C1302"};
// The order of the wage names is the one in which stored fills its list: grade wage, post wage,
// step, probation wage.
constexpr StoredColumns storedColumns{",DCJSSJ", ",JSDJGZ,GWGZ,GRGZDC,SYQGZ"};
// clang-format off
constexpr StaffCategory technicalWorkers{
    .id = "A021", .probation = "JG_JSGR_SYQ", .kinds = {"13", "16", "16", "17"}, .posts = technicalGrades, .stored = storedColumns,
    .apprenticeship = true, .newcomersOnProbation = false, .apprenticesAreAssessed = true};
// Differs from the technical workers in the probation standard and the codes of kinds; both share
// one set of posts.
constexpr StaffCategory ordinaryWorkers{
    .id = "A021", .probation = "JG_PTGR_SYQ", .kinds = {"14", "19", "19", "18"}, .posts = technicalGrades, .stored = storedColumns,
    .apprenticeship = true, .newcomersOnProbation = false, .apprenticesAreAssessed = true};
// clang-format on

}  // namespace

OrganWorker::OrganWorker(ado::Connection& cn, Standards& standards, int workingYear, Kind kind)
    : GradedStaff(cn, standards, workingYear, kind == Technical ? technicalWorkers : ordinaryWorkers,
                  standards.technicalGrades(), "技术等级"),
      kind_(kind) {}

bool OrganWorker::load() {
    const ado::Recordset found = reader().reformed();
    if (found.RecordCount() == 0) return false;
    const ado::Row row = found.at(0);
    State& state = base();
    state.now = {"", code(row, "NOWJSDJ"), code(row, "NowGWGZDc")};
    state.lower = {"", code(row, "LOWJSDJ"), code(row, "LOWGWGZDc")};
    state.reformStep = code(row, "FINALDC");
    const int grade = number(state.now.grade);
    // True when the grade lies outside 11 to ordinaryWorker.
    loadBase(row, grade <= 10 || grade > ordinaryWorker);

    for (const ado::Row main : reader().main("Left(G0144,2) XL")) loadEducation(code(main, "XL"));
    for (const ado::Row post : reader().dated("GRJSDJ", "A013", "RZSJ")) {
        Event event{Event::Post, post.date("RZSJ").date()};
        event.to.grade = code(post, "GRJSDJ");
        events_.push_back(event);
    }
    loadPlacements("GDDDC");
    setMonths(kind_ == Technical && state.phase == State::Probation ? technicalWorkers : ordinaryWorkers);
    return true;
}

// A grade counts as technical when the standard pays a wage for it, so a grade without an entry is
// treated like that of an ordinary worker.
bool OrganWorker::isJsgr(const QString& grade) const {
    return amount(standards_[JgJsgrJsdjGzbz].getStandard({grade})) > 0;
}

double OrganWorker::postWage(const QString& grade, const QString& step) const {
    return amount(isJsgr(grade) ? standards_[JgJsgrGwGzbz].getStandard({grade, step})
                                : standards_[JgPtgrGwGzbz].getStandard({step}));
}

void OrganWorker::confirm(State& state, int year) {
    Position& now = state.now;
    // Who began on probation as a technical worker is confirmed as one, even before any grade is
    // held.
    const bool technical =
        (kind_ == Technical && states().front().phase == State::Probation) || isJsgr(now.grade);
    const Probation standard = probation(state.XL, technical ? technicalWorkers : ordinaryWorkers);
    if (technical) {
        // The wages must be compared while now still has the held grade. The grade is replaced
        // only after the step is settled, or the old step would be priced in the new grade.
        if (postWage(now.grade, now.step) < postWage(standard.ZW, standard.DC)) {
            state.lower.step = now.step;
            // Steps of different grades pay differently: who is above the standard gets the next better one.
            const bool above = !now.grade.isEmpty() && number(now.grade) < number(standard.ZW);
            now.step =
                above ? two(moved({"", standard.ZW, standard.DC}, number(now.grade)).step) : standard.DC;
        }
        if (!standard.ZW.isEmpty() && (now.grade.isEmpty() || number(standard.ZW) < number(now.grade)))
            state.lower.grade = std::exchange(now.grade, standard.ZW);
    } else {
        // Ordinary workers get their fixed grade, and the standard can raise the step but never
        // lower it.
        now.grade = two(ordinaryWorker);
        if (number(standard.DC) > number(now.step)) now.step = standard.DC;
    }
    assessments_.markStep(year);
}

void OrganWorker::appoint(const Event& event) {
    State state = last();
    const QString& grade = event.to.grade;
    if (!grade.isEmpty() && number(grade) != number(state.now.grade)) {
        // Reads the step out of the old grade, so it has to run before the grade is exchanged.
        const standards::Grades::Move reached = moved(state.now, number(grade));
        // The month added carries a grade of December 2011 into 2012, and steps count from that
        // year.
        if (reached.recounts) assessments_.markStep(event.date.addMonths(1).year());
        state.lower.grade = std::exchange(state.now.grade, grade);
        state.lower.step = std::exchange(state.now.step, two(reached.step));
    }
    add(state, "16", event.date);
}

void OrganWorker::place(const Event& event) {
    const bool higher = event.kind == Event::PlacedHigher;
    // A placement downwards is passed as a negative number of steps.
    placeStep(higher ? event.steps : -event.steps, higher ? "03" : "04", event.date);
}

StoredState OrganWorker::stored(size_t place) const {
    const State& state = states()[place];
    const Position& now = state.now;
    const double gradeWage = amount(standards_[JgJsgrJsdjGzbz].getStandard({now.grade}));
    const QVariant none;
    StoredState out;
    if (state.phase == State::Regular) {
        out.wage = {gradeWage,
                    due(postWage(now.grade, now.step), "技术等级 " + now.grade + " 档次 " + now.step),
                    standards_.getDBCode("GRGZDC", now.step), none};
        out.kind = gradeWage > 0 ? technicalWorkers.kinds.regular : ordinaryWorkers.kinds.regular;
    } else {
        out.wage = {gradeWage, none, none, amount(state.SYQMONEY)};
    }
    // Year from which the next step counts
    QVariant counts;
    if (state.ChangeReason == "05") counts = state.ChangeDate.year();
    // The last state speaks for the present, so a later mark replaces the year of its own change.
    // Marks up to 2006 add nothing, as the back fill starts from 2006 anyway.
    if (place + 1 == states().size() && assessments_.lastStepMark() > 2006)
        counts = assessments_.lastStepMark();
    out.order = {counts};
    return out;
}

// 1 (lowest technical grade) to 5, 6 for ordinary workers
QString OrganWorker::postCode(const State& state) const {
    // Undoes the numbering of the import, where code 5 becomes grade 11 and code 6 becomes 16. A
    // missing or higher grade gives no code.
    const int grade = number(state.now.grade);
    return grade == 0 || grade > ordinaryWorker ? QString()
           : grade == ordinaryWorker            ? "6"
                                                : QString::number(ordinaryWorker - grade);
}

QString OrganWorker::toString(const State& state) const {
    return "现任技术等级  = " + state.now.grade + "  现技术等级档次  = " + state.now.step +
           "  学历  = " + state.XL + "  变化日期  = " + state.ChangeDate.toString(Qt::ISODate) +
           "  变化原因  = " + state.ChangeReason + "  参加工作时间  = " + start_.toString(Qt::ISODate) +
           "试用期工资 = " + state.SYQMONEY;
}

}  // namespace postmove
