/*
 * Works out the wage history of institution staff from the state that the reform gave. Yearly
 * scales, posts and placements each copy the last state, change it and add it, while confirmation
 * changes the state that it is handed. What differs between the four kinds sits in constant
 * tables. Loading has to come first, because it sets the raise and the field-staff flag that the
 * wage lookups depend on. When a post lifts the scale, its year is marked in the assessments, and
 * the yearly step then passes over the next January.
 */
#include "postmove/InstitutionStaff.h"

#include <algorithm>

#include "standards/Codes.h"
#include "standards/RaiseRate.h"

namespace postmove {

using namespace standards;

namespace {

// Two records with the same post in one month count as one here; the variant below compares the
// exact days.
constexpr PostSet posts{"A030", "A002", "C3002", "C3008", "C3009"};
constexpr PostSet postsByDay{"A030", "A002", "C3002", "C3008", "C3009", true};

}  // namespace

// clang-format off
const InstitutionStaffKind institutionTechnicalWorkers{
    .category = {.id = "A002", .probation = "SY_JSGR_SYQ", .kinds = {"23", "29", "29", "27"}, .posts = posts,
                 .stored = {",XJJSSJ", ",GRGWDJ,GWGZ,XJ,XJGZ,SYQGZ"}, .apprenticeship = true, .newcomersOnProbation = false},
    .reformed = "GRGW", .appointments = {"A013", "GRGW", "GRGWDJ"}, .grade = "GRGWDJ", .postCode = '3',
    .postWages = SyJsgrGwGzbz, .scaleWages = SyJsgrXJGzbz, .highestPlaced = 40,
    .lowestPost = 16, .lowestScales = {0, 0, 26, 20, 14, 8, 2, 1},
    .onProbation = InstitutionStaffKind::GradeAndWage, .postsFirst = true};

// The empty appointments make loadPosts return at once, and lowest scales of 0 never lift anybody.
// Post wages come from the same standard as those of technical workers; the scale wages have their
// own.
const InstitutionStaffKind institutionOrdinaryWorkers{
    .category = {.id = "A002", .probation = "SY_PTGR_SYQ", .kinds = {"24", "2A", "2A", "28"}, .posts = postsByDay,
                 .stored = {",XJJSSJ", ",GRGWDJ,GWGZ,XJ,XJGZ,SYQGZ"}, .apprenticeship = true, .educationGivesPosts = false},
    .reformed = "GRGW", .appointments = {}, .grade = "GRGWDJ", .postCode = '3',
    .postWages = SyJsgrGwGzbz, .scaleWages = SyPtgrXjGzbz, .highestPlaced = 40,
    .lowestPost = 16, .lowestScales = {},
    .onProbation = InstitutionStaffKind::Nothing, .keepsUnitKind = false};

const InstitutionStaffKind managementStaff{
    .category = {.id = "A002", .probation = "SY_XZGL_SYQ", .kinds = {"21", "25", "2E", ""}, .posts = posts,
                 .stored = {",XJJSSJ", ",GLRYGWDJ,GWGZ,XJ,XJGZ,SYQGZ"}, .startBoundsPosts = true, .educationsHaveCodes = true},
    .reformed = "GLGW", .appointments = {"A007", "GLRYGW", "GLRYGWDJ"}, .grade = "GLRYGWDJ", .postCode = '1',
    .postWages = SyXzglGwGzbz, .scaleWages = SyXzglAndZyjsXjGzbz, .highestPlaced = 60,
    .lowestPost = 18, .lowestScales = {46, 39, 31, 26, 21, 17, 12, 8, 4, 1},
    .onProbation = InstitutionStaffKind::Grade};

// The lowest scales begin at post 9: the two zeros stand for posts 9 and 10, then post 11 starts
// at scale 25 and post 15 at scale 1.
const InstitutionStaffKind professionalStaff{
    .category = {.id = "A002", .probation = "SY_ZYJS_SYQ", .kinds = {"22", "26", "2F", ""}, .posts = posts,
                 .stored = {",XJJSSJ", ",ZYJSRYGWDJ,GWGZ,XJ,XJGZ,SYQGZ"}, .educationsHaveCodes = true},
    .reformed = "ZJGW", .appointments = {"A010", "ZYJSGW", "ZYJSGWDJ"}, .grade = "ZYJSRYGWDJ", .postCode = '2',
    .postWages = SyZyjsGwGzbz, .scaleWages = SyXzglAndZyjsXjGzbz, .highestPlaced = 60,
    .lowestPost = 15, .lowestScales = {0, 0, 25, 16, 9, 5, 1},
    .onProbation = InstitutionStaffKind::Nothing, .postsFirst = true};
// clang-format on

InstitutionStaff::InstitutionStaff(ado::Connection& cn, Standards& standards, int workingYear,
                                   const InstitutionStaffKind& kind)
    : WageHistory(cn, standards, workingYear, kind.category), kind_(kind) {}

// Returns false when the person has no row from the reform, as there is then no state to start
// from.
bool InstitutionStaff::load() {
    const ado::Recordset found = reader().reformed();
    if (found.RecordCount() == 0) return false;
    const ado::Row row = found.at(0);
    // Builds the column name around the kind's own part: "NOW", "GLGW" and "DJ" give NOWGLGWDJ.
    const auto column = [&](const char* before, const char* after) {
        return QByteArray(before) + kind_.reformed + after;
    };
    const auto text = [&](const QByteArray& name) { return row.text(name.constData()).trimmed(); };
    State& state = base();
    // The scale that counts is the one that the reform gave.
    state.reformStep = code(row, "FinalXJ");
    state.now = {code(row, column("NOW", "")), code(row, column("NOW", "DJ")), state.reformStep};
    state.lower = {code(row, column("LOW", "")), code(row, column("LOW", "DJ")),
                   code(row, column("LOW", "XJ"))};
    state.Tgnx = text("TGNX");
    state.Rznx = text(column("NOW", "RZNX"));
    state.LowerRznx = text(column("LOW", "RZNX"));
    // A lower post counts only together with its years in office, so it is dropped when these are
    // missing.
    if (state.LowerRznx.isEmpty()) state.lower.post.clear();
    const int post = number(state.now.post);
    // The flag is true for a post code outside 11 to lowestPost. For management, 12 and 18 are
    // inside, 10 and 19 are not.
    loadBase(row, post <= 10 || post > kind_.lowestPost);

    // Posts are loaded here or after the education because the order of loading decides which
    // comes first among events of one day.
    if (kind_.postsFirst) loadPosts();
    for (const ado::Row main : reader().main("Left(G0144,2) XL,A8100,C9539")) {
        geologic_ = isFieldStaff(main.text("A8100").trimmed());
        const std::optional<double> rate = raiseRate(main.text("C9539"));
        // fail must not return, since the next statement takes the value out of the optional.
        if (!rate) fail("工资提高千分比不是有效的数字");
        raise_ = *rate;
        loadEducation(code(main, "XL"));
    }
    if (!kind_.postsFirst) loadPosts();
    loadPlacements("GDDXJ");
    setMonths(kind_.category);
    return true;
}

void InstitutionStaff::loadPosts() {
    const auto& [table, post, grade] = kind_.appointments;
    if (!table) return;
    for (const ado::Row row : reader().dated(QString("%1,%2").arg(post, grade), table, "RZSJ")) {
        Event event{Event::Post, row.date("RZSJ").date()};
        event.to.post = code(row, post);
        event.to.grade = code(row, grade, kind_.grade);
        events_.push_back(event);
    }
}

double InstitutionStaff::scaleWage(const QString& scale) const {
    return amount(standards_[kind_.scaleWages].getStandard({scale}));
}

double InstitutionStaff::postWage(const QString& grade) const {
    return amount(standards_[kind_.postWages].getStandard({grade}, geologic_));
}

// The scale is compared by what it pays, the grade by its number, where the smaller number is the
// higher grade. Held grade 19 and standard 18 give 18, and 19 moves to the lower position. The
// post changes together with the grade, and a standard without a grade leaves both as they are.
void InstitutionStaff::confirm(State& state, int) {
    const Probation standard = probation(state.XL);
    if (scaleWage(state.now.step) < scaleWage(standard.XJ))
        state.lower.step = std::exchange(state.now.step, standard.XJ);
    if (!standard.GWDJ.isEmpty() &&
        (state.now.grade.isEmpty() || number(standard.GWDJ) < number(state.now.grade))) {
        state.lower.grade = std::exchange(state.now.grade, standard.GWDJ);
        state.lower.post = std::exchange(state.now.post, standard.ZW);
    }
}

// One scale for a competent year, up to the last one, but not right after a post has lifted the scale.
void InstitutionStaff::addYear(int year) {
    // The rise of a year rests on the assessment of the year before. A scale lifted by a post in
    // 2012 means no rise in January 2013. A next scale without a wage lies beyond the end of the
    // table, so the person stays on the last one.
    State state = last();
    const QString next = two(number(state.now.step) + 1);
    if (!assessments_.passed(year - 1) || year == assessments_.lastGradeMark() + 1 || scaleWage(next) <= 0)
        return;
    state.lower.step = std::exchange(state.now.step, next);
    add(state, "02", QDate(year, 1, 1));
}

void InstitutionStaff::appoint(const Event& event) {
    State state = last();
    const auto& [post, grade, leading, education] = event.to;
    if (post != state.now.post || grade != state.now.grade) {
        // The whole former position moves to lower, including the scale, which the new position
        // keeps until the minimum below is checked.
        state.lower = std::exchange(state.now, {post, grade, state.now.step});
        const int code = number(post);
        // For management, post 12 reads entry 3, which is 26: somebody on scale 20 is lifted to
        // 26, somebody on 30 stays there. Codes outside 9 to 18 get 0, that is no minimum, and
        // keep the index within the array.
        const int lowest = code >= 9 && code <= 18 ? kind_.lowestScales[code - 9] : 0;
        if (number(state.now.step) < lowest) {
            state.now.step = two(lowest);
            assessments_.markGrade(event.date.year());
        }
    }
    // Added even when post and grade are unchanged, so each appointment leaves an order in the
    // history.
    add(state, "19", event.date);
}

void InstitutionStaff::place(const Event& event) {
    const bool higher = event.kind == Event::PlacedHigher;
    State state = last();
    const int held = number(state.now.step);
    // The limit stops a rise but never takes a scale away: with a limit of 40, scale 39 and three
    // steps give 40, while scale 42 stays at 42. Downwards, scale 1 is the floor.
    const int scale = higher ? std::min(held + event.steps, std::max(held, kind_.highestPlaced))
                             : std::max(held - event.steps, 1);
    state.lower.step = std::exchange(state.now.step, two(scale));
    add(state, higher ? "03" : "04", event.date);
}

StoredState InstitutionStaff::stored(size_t place) const {
    const State& state = states()[place];
    const bool regular = state.phase == State::Regular;
    const QString grade = standards_.getDBCode(kind_.grade, state.now.grade);
    const QVariant none;
    // The order has to match the names in stored.wage: grade, post wage, scale, scale wage,
    // probation wage. Entries that do not apply stay null.
    QVariantList wage{none, none, none, none, none};
    if (regular || kind_.onProbation != InstitutionStaffKind::Nothing) wage[0] = grade;
    // Post wages of workers are asked for by the rules' own code, those of others by the stored one.
    const double standard = postWage(category_.apprenticeship ? state.now.grade : grade),
                 post = geologic_ ? standard : raised(standard, raise_);
    // On probation the scale and its wage stay null, and the raise in thousandths goes on the
    // probation wage instead.
    if (regular) {
        wage[1] = dueToPost(post, state);
        wage[2] = standards_.getDBCode("XJ", state.now.step);
        wage[3] = raised(due(scaleWage(state.now.step), "薪级 " + state.now.step), raise_);
    } else {
        if (kind_.onProbation == InstitutionStaffKind::GradeAndWage) wage[1] = post;
        wage[4] = raised(amount(state.SYQMONEY), raise_);
    }
    // A post that has lifted the scale has the rise of the next January in it.
    QVariant counts;
    // A post that left the scale alone writes 0, which the back fill reads as no year told. A lift
    // in 2012 writes 2013, so the next rise counts from there.
    if (state.ChangeReason == "19")
        counts = state.now.step == states()[place - 1].now.step ? 0 : state.ChangeDate.year() + 1;
    StoredState out;
    out.wage = wage;
    out.order = {counts};
    return out;
}

// The grade less 10 follows the first digit of the kind: grade 19 of management gives "109".
// Without a grade the code is empty.
QString InstitutionStaff::postCode(const State& state) const {
    return state.now.grade.isEmpty() ? QString() : kind_.postCode + two(number(state.now.grade) - 10);
}

void InstitutionStaff::completePost(int id) {
    if (!kind_.keepsUnitKind) return;
    // The record before is the one with the highest ID below the new one. If there is none, the
    // subquery yields null and C3010 becomes null.
    cn_.Execute(
        "update A030A002 set C3010=(select C3010 from A030A002 b where b.B0110=? and b.A0100=? and b.ID="
        "(select max(ID) from A030A002 c where c.B0110=? and c.A0100=? and c.ID<?)) where B0110=? and "
        "A0100=? and ID=?",
        {key_.unit, key_.person, key_.unit, key_.person, id, key_.unit, key_.person, id});
    // Compares addresses, so the kind has to be the constant itself; a copy of it would skip the
    // class of the post.
    if (&kind_ != &professionalStaff) return;
    // Class of the post; also of the record that the intake puts before all others.
    cn_.Execute(
        "update A030A002 set C3001=case when C3008 in('201','202','203','204') then '201' "
        "when C3008 in('205','206','207') then '202' when C3008 in('208','209','210') then '203' "
        "when C3008 in('211','212') then '204' else '205' end where B0110=? and A0100=? and ID in(50,?) "
        "and C3008 like '2%'",
        {key_.unit, key_.person, id});
}

QString InstitutionStaff::toString(const State& state) const {
    return "单位编码  = " + key_.unit + "  人员编码  = " + key_.person + "  现聘岗位  = " + state.now.post +
           "  现岗位等级  = " + state.now.grade + "  现薪级   = " + state.now.step +
           "  套改年限   = " + state.Tgnx + "  任职年限   = " + state.Rznx +
           "  低一岗位  = " + state.lower.post + "  低一任职年限  = " + state.LowerRznx +
           "  低一岗位等级  = " + state.lower.grade + "  低一岗位薪级  = " + state.lower.step +
           "  套改结果新级  = " + state.reformStep +
           "  变动时间  = " + state.ChangeDate.toString(Qt::ISODate) + "  变动原因  = " + state.ChangeReason +
           "  参加工作时间  = " + start_.toString(Qt::ISODate) + "试用期工资 = " + state.SYQMONEY;
}

}  // namespace postmove
