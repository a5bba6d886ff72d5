/*
 * Lists in order the steps that reform civil servants (A001) and staff who left early (A022), and
 * holds the steps that only the former go through. Under bySpecialRules the place is worked out
 * here row by row: by the posts, by education, by the lower post and by the high or low mark;
 * under byTables it comes from computed fields. Grade, step and wage pass from step to step in
 * E0106, E0104 and E0105, and remarks in G0127. Each step builds on the place stored before it, so
 * their order decides the result.
 */
#include "common/FieldModel.h"
#include "common/Refuse.h"
#include "reform/ArmyCadres.h"
#include "reform/Entries.h"
#include "reform/GradePlaces.h"
#include "reform/LowerPost.h"
#include "reform/StaffReform.h"
#include "standards/Codes.h"

namespace reform {

namespace {

using standards::number;
using standards::two;

// "106" is a leading post of the sixth rank, "206" another one. The ranks follow from the post, or it from
// them, in units that keep their posts.
void completePosts(Run& run) {
    // In one update SQL works out each right side from the row as it was, so all three cases see
    // the old C0117. 106 gives G0105='06' and clears G0106; without such a code G0106='06' makes
    // the post 206. G0106 is asked first and wins if both ranks are filled.
    run.change(
        "G0105=case when C0117 like '1%' then right(C0117,2) when C0117 like '2%' then null else G0105 end,"
        "G0106=case when C0117 like '2%' then right(C0117,2) when C0117 like '1%' then null else G0106 end,"
        "C0117=case when C0117 like '[12]%' then C0117 when isnull(G0106,'')<>'' then '2'+G0106"
        " when isnull(G0105,'')<>'' then '1'+G0105 else C0117 end",
        "B0110 in (select B0110 from B001C001 where rtrim(isnull(D0103,''))<>'1')");
}

// Leading posts without a wage of their own have that of the others.
double postWage(Run& run, const QString& post) {
    // The post's own kind is looked up first, then kind 3: for 106 that is rank 06 with kind 1,
    // then rank 06 with kind 3. A wage of 0 counts as missing. Codes of another length than three
    // go straight to the exception.
    if (post.size() == 3)
        for (const QString& kind : {post.left(1), QString("3")})
            if (const double wage = standards::amount(run.standards().postWage(post.right(2), kind));
                wage > 0)
                return wage;
    throw std::runtime_error(
        ("职务" + common::quotedName(run.cn(), "C0117", post) + "没有职务工资标准").toStdString());
}

// Grade 0 means no place and gives nulls, so that the fields are emptied rather than set to 00.
// Set lists that take these values have to name grade, step and wage in this order.
QVariantList values(const GradeStep& place) {
    if (place.grade == 0) return {QVariant(), QVariant(), QVariant()};
    return {two(place.grade), two(place.step), place.wage};
}

GradeStep placeOf(const ado::Row& person) {
    return {number(person.text("E0106")), number(person.text("E0104")), person.number("E0105")};
}

// What a person gets by his present post and by the one below it.
struct PostPlaces {
    GradeStep own, byLower;  // the latter is kept for comparison
    // Only ofStaff sets it; placeByPosts then adds the remark byLowerPost.
    bool isRemarked = false;
};

// A lower post that ranks as high as the present one gives its place at once; any other place by the lower
// post is kept for comparison.
PostPlaces ofStaff(const QString& post, const QString& lower, const GradeStep& own,
                   const GradeStep& byLower) {
    // Smaller codes rank higher. Post 106 and lower post 206 both end in 06, so the place by the
    // lower one is taken and C0193 stays empty, which makes placeByLowerPost pass the person by.
    // With lower post 107 both places are kept.
    if (byLower.grade > 0 && lower.right(2) <= post.right(2)) return {byLower, {}, true};
    return {own, byLower};
}

// Of newcomers only the very same post does, and only where it isn't worse.
PostPlaces ofNewcomer(const QString& post, const QString& lower, const GradeStep& own,
                      const GradeStep& byLower) {
    // A higher grade number is worse. For another post, no place or a worse grade both places are
    // kept for placeByLowerPost to compare.
    if (lower != post || byLower.grade == 0 || byLower.grade > own.grade) return {own, byLower};
    // Both places belong to the same post here, so the better paid one is final; on equal wages it
    // is the one reckoned with C0191.
    return {byLower.wage >= own.wage ? byLower : own, {}};
}

void placeByPosts(Run& run) {
    standards::Standards& standards = run.standards();
    const auto compared = run.options().newcomer ? ofNewcomer : ofStaff;
    run.judge("C0108,C0101,C0117,C0191,C0118,G0127", {},
              "E0106=?,E0104=?,E0105=?,C0193=?,C0192=?,C0194=?,E0103=?,G0127=?",
              [&](const ado::Row& person) -> QVariantList {
                  const QString post = person.text("C0117").trimmed(), lower = person.text("C0118").trimmed();
                  const int years = int(person.integer("C0108"));
                  const GradeStep own = placeByPost(standards, post, years, int(person.integer("C0101")));
                  // Nothing is written, so the grade stays null as the clearing step left it.
                  // Unless a later step fills it, leaveOutWithoutResult can find the person by
                  // that.
                  if (own.grade == 0) return {};
                  const PostPlaces places = compared(
                      post, lower, own, placeByPost(standards, lower, years, int(person.integer("C0191"))));
                  return values(places.own) + values(places.byLower) +
                         QVariantList{postWage(run, post), places.isRemarked ? withRemark(person, byLowerPost)
                                                                             : person.value("G0127")};
              });
}

// Of newcomers only who earns less than his education guarantees is lifted, and on probation they have the
// wage of the post too.
void placeByEducation(Run& run) {
    const bool isNewcomer = run.options().newcomer;
    standards::Standards& standards = run.standards();
    QHash<QString, EducationPlace> known;
    const auto dueTo = [&](const QString& education) {
        const auto found = known.constFind(education);
        // A copy is handed out, since a later insert may move the entries of the hash.
        return found != known.constEnd() ? *found
                                         : *known.insert(education, guaranteed(standards, education));
    };
    run.judge("E0103,E0104,E0105,E0106,G0144,C0117,G0127",
              isNewcomer ? "G0144>='00'" : "isnull(E0106,'')<>''", "E0103=?,E0106=?,E0104=?,E0105=?,G0127=?",
              [&](const ado::Row& person) -> QVariantList {
                  const QString education = person.text("G0144").trimmed();
                  // A missing education is tried as 00. If that changes nothing the person passes;
                  // only where it would change his place or wage is he asked to fill it in.
                  const EducationPlace due = dueTo(education.isEmpty() ? "00" : education);
                  if (due.postWage == 0) return {};
                  const GradeStep own = placeOf(person),
                                  place = isNewcomer && due.place.wage <= own.wage
                                              ? own
                                              : raisedByEducation(standards.grades(), own, due.place);
                  // The wage of the post can only rise: with 130 stored and 150 guaranteed it
                  // becomes 150, with 200 stored it stays 200.
                  const double wage = std::max(person.number("E0103"), double(due.postWage));
                  if (place == own && wage == person.number("E0103")) return {};
                  if (education.isEmpty()) common::refuse(toFill(run, "G0144") + dueToEducation);
                  // If only the wage of the post rises, G0127 is written back as it was, since the
                  // remark is about the place.
                  return QVariantList{wage} + values(place) +
                         QVariantList{place == own ? person.value("G0127") : withRemark(person, byEducation)};
              });
}

void placeByLowerPost(Run& run) {
    const standards::Grades& grades = run.standards().grades();
    run.judge("E0104,E0105,E0106,C0193,C0194,G0127", "isnull(C0193,'')<>'' and isnull(E0106,'')<>''",
              "E0106=?,E0104=?,E0105=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
                  // C0192 isn't read and the lower place gets step 0, so only its grade and wage
                  // can count.
                  const auto places = placesAbove(
                      grades.wages(),
                      {number(person.text("E0106")), number(person.text("E0104")), person.number("E0105")},
                      {number(person.text("C0193")), 0, person.number("C0194")});
                  if (places.empty()) return {};
                  // Each place gone through gets a remark: three places give byLowerPost three
                  // times, joined by commas. The last place is the final one.
                  const QStringList remarks(qsizetype(places.size()), byLowerPost);
                  const auto& [grade, step, wage] = places.back();
                  return {two(grade), two(step), wage, withRemark(person, remarks.join(','))};
              });
}

void placeHighOrLow(Run& run) {
    const standards::Grades& grades = run.standards().grades();
    run.judge("C0105,C0124,C0137,C0145,E0104,E0105,E0106,G0127", "C0124 in('11','12')",
              "E0106=?,E0104=?,E0105=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
                  const bool high = person.text("C0124").trimmed() == "11";
                  const auto count = [&](const char* column) {
                      // The last digit of the code is the number of places, so 12 means 2, and -2
                      // for who is placed low.
                      const int places = number(person.text(column).trimmed().right(1));
                      return high ? places : -places;
                  };
                  const GradeStep own = placeOf(person);
                  // Without a grade there is nothing to move: the three fields are emptied, but
                  // the remark is still added.
                  return (own.grade == 0 ? values({})
                                         : values(moved(grades, own, person.text("C0105").trimmed(),
                                                        count("C0137"), count("C0145")))) +
                         QVariantList{withRemark(person, high ? placedHigh : placedLow)};
              });
}

// One order takes the place of all former ones.
void replaceOrders(Run& run) {
    const QString orders = run.set("A055").name();
    // The delete has to come first, or it would take the new orders of the same persons along with
    // the old ones.
    run.cn().Execute("delete from " + orders + " where " + run.persons());
    run.cn().Execute("insert into " + orders +
                     "(A0100,B0110,ID,Status,A5510,A5515) select A0100,B0110,100,'1000000000',"
                     "case C0117 when '213' then '15' else '11' end,'21' from " +
                     run.main().name());
}

const std::vector<const char*> tables{"ZZ_JG_GWY_TGB", "tjGwy_zwgz_new", "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE",
                                      "ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE", "zz_syq"};
// Who gets no new place would otherwise keep that of a former run and pass for reformed. C0193 and
// C0194 are cleared too, as placeByLowerPost would compare with them.
constexpr auto formerResult =
    "E0103=null,E0131=null,E0105=null,E0106=null,E0175=null,E0104=null,C0194=null,C0193=null,C0192=null";
// Who is on probation has a wage, but no grade.
constexpr auto withoutResult = "isnull(E0106,'')='' and isnull(E0131,0)=0";

}  // namespace

// placeArmyCadres comes before completePosts, which derives the ranks from the C0117 it writes.
// leaveOutWithoutPostYears has to see negative C0108 before the later change turns them into null.
// leaveOutHalfPlaced runs before placeHighOrLow, which would otherwise meet marks without a number
// of places.
const StaffReform& civilServants() {
    // E0175 adds up E0103 and E0105, so it follows the steps that set them, and C0106 follows it.
    // A former wage of 0 makes C0106 null: 1200 with G0141=1000 gives 200, with G0141=0 no raise
    // at all. putBackArmyCadres waits for fillResults and goes before rememberFilled, whose notes
    // then hold the final values.
    static const StaffReform kind{
        .category = "A001",
        .opening = "正在处理机关单位公务员信息...",
        .whom = whoWaits,
        .tables = tables,
        .standards = {&standards::JgGwyTgb, &standards::JgGwyJbGzbz, &standards::JgGwyZwGzbz,
                      &standards::SyqInfo},
        .steps = {
            {"", nullptr, leaveOutBusy},
            {"", nullptr, leaveOutWithoutStart},
            {"", nullptr, forgetFilled},
            {"", bySpecialRules, changed(formerResult + QString(",C0108=null"))},
            {"", byTables, changed(formerResult)},
            {"", bySpecialRules, placeArmyCadres},
            {"", bySpecialRules, completePosts},
            {"正在计算任职年限...", nullptr, computed("C0101")},
            {"正在计算套改年限...", nullptr, computed("C0108")},
            {"", isNewcomer, countYears},
            {"", nullptr, leaveOutWithoutPostYears},
            {"", bySpecialRules, leaveOutHalfPlaced},
            {"", bySpecialRules, changed("C0108=null", "C0108<=0")},
            {"正在套改职务...", nullptr, computed("C0105")},
            {"", nullptr, computed("C0103")},
            {"", nullptr, computed("C0107")},

            {"开始套改公务员级别档次...", bySpecialRules, placeByPosts},
            {"正在套改低一级级别工资...", bySpecialRules, computed("C0105H")},
            {"正在计算非领导职务工资...", bySpecialRules, placeByEducation},
            {"正在处理原任职务套改后工资高的问题...", bySpecialRules, placeByLowerPost},
            {"正在处理高低定人员套改信息...", bySpecialRules, placeHighOrLow},

            {"开始套改公务员...", byTables, computed("ZZ_JG_GWY_TGB")},
            {"正在校验低职务...", byTables, computed("E0106")},
            {"", byTables, computed("ZZ_JG_GWY_jbgz_STANDARDTABLE")},
            {"正在非领导计算职务工资...", byTables, computed("ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE")},
            {"正在领导计算职务工资...", byTables, computed("ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE")},

            {"正在计算工资合计...", nullptr, correctFormerYears},
            {"", nullptr, [](Run& run) { setFormerWage(run, "G0106='13'"); }},
            // On probation they had one amount, without parts.
            {"", isNewcomer, changed("G0141=C0116", "C0117='213' and C0116>0")},
            {"", nullptr, changed("E0175=isnull(E0103,0)+isnull(E0105,0)")},
            {"正在计算试用期等人员工资...", bySpecialRules, computed("E0175")},
            {"正在计算试用期...", byTables, computed("E0175")},
            {"", nullptr, [](Run& run) { leaveOutWithoutResult(run, withoutResult); }},
            {"正在计算增资额...", nullptr, changed("C0106=E0175-nullif(G0141,0)")},

            {"", nullptr, computed("A004")},
            {"", nullptr, computed("A007")},
            {"", settles, replaceOrders},
            {"", nullptr, computed("A058")},
            {"", settles, [](Run& run) { run.change(run.set("A058"), "E5881=0"); }},
            {"", settles, clearBuffers},
            {"", settles, fillResults},
            {"", settles, [](Run& run) { run.change(run.set("A007"), "E0727=null", "E0727>='14'"); }},
            {"", isNewcomer, tellNewcomer},
            {"", bySpecialRules, putBackArmyCadres},
            {"", nullptr, rememberFilled},
            {"", settles, settle},
        }};
    return kind;
}

// Who left his post before retirement. Everybody is reformed, also anew.
const StaffReform& earlyRetired() {
    // No step has a condition, so everybody goes by the computed tables, without the steps for
    // army posts, education or high and low places. The list ends with rememberFilled: orders
    // aren't replaced and nothing is settled.
    static const StaffReform kind{
        .category = "A022",
        .opening = "正在处理机关离岗退养人员信息...",
        .whom = "",
        .tables = tables,
        .standards = {},
        .steps = {
            {"", nullptr, leaveOutWithoutStart},
            {"", nullptr, forgetFilled},
            {"", nullptr, changed("E0103=null,E0131=null,E0105=null,E0106=null,E0175=null,E0104=null")},
            {"正在计算任职年限...", nullptr, computed("C0101")},
            {"正在计算套改年限...", nullptr, computed("C0108")},
            {"", nullptr, leaveOutWithoutPostYears},
            {"正在套改职务...", nullptr, computed("C0105")},
            {"", nullptr, computed("C0103")},
            {"", nullptr, computed("C0107")},
            {"开始套改公务员...", nullptr, computed("ZZ_JG_GWY_TGB")},
            {"正在校验低职务...", nullptr, computed("E0106")},
            {"", nullptr, computed("ZZ_JG_GWY_jbgz_STANDARDTABLE")},
            {"正在非领导计算职务工资...", nullptr, computed("ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE")},
            {"正在领导计算职务工资...", nullptr, computed("ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE")},
            {"正在计算工资合计...", nullptr, correctFormerYears},
            {"", nullptr, [](Run& run) { setFormerWage(run, {}); }},
            {"", nullptr, changed("E0175=isnull(E0103,0)+isnull(E0105,0)")},
            {"正在计算试用期...", nullptr, computed("E0175")},
            {"", nullptr, [](Run& run) { leaveOutWithoutResult(run, withoutResult); }},
            {"正在计算增资额...", nullptr, changed("C0106=E0175-nullif(G0141,0)")},
            {"", nullptr, rememberFilled},
        }};
    return kind;
}

}  // namespace reform
