/*
 * Describes the reform of category A021 as a list of steps that run in order on fields of the
 * person's record. Former results are cleared before years, post and wage are worked out; then the
 * total and the raise are formed, and the results are settled where the options ask for it. The
 * three placing functions set step (E0108) and its wage (C0110) together, one after the other, so
 * the order of their steps decides which placement stands. They take their amounts from postWages
 * and put a remark into G0127.
 */
#include <algorithm>

#include "common/FieldModel.h"
#include "reform/Entries.h"
#include "reform/LowerPost.h"
#include "reform/StaffReform.h"
#include "standards/Codes.h"

namespace reform {

namespace {

using standards::number;
using standards::two;

constexpr auto ordinaryWorkers = "0205";

// Post wages of a technical grade "0200" to "0205", step by step.
const std::vector<double>& postWages(Run& run, const QString& grade) {
    // The grade's digits after "02" plus 11 make the key: "0203" looks up 14. Text that doesn't
    // begin with "02" counts as not found. An empty list is refused as well, since callers clamp a
    // step between 1 and the list's size.
    const standards::Grades::Wages& wages = run.standards().technicalGrades().wages();
    const auto found = grade.startsWith("02") ? wages.find(11 + grade.mid(2).toInt()) : wages.end();
    if (found == wages.end() || found->second.empty())
        throw std::runtime_error(
            ("技术等级" + common::quotedName(run.cn(), "G0114", grade) + "没有岗位工资标准").toStdString());
    return found->second;
}

// Fills the first two placeholders of "E0108=?,C0110=?,G0127=?" in that order; callers append the
// remark for the third. The step counts from 1 and isn't checked here, so it must lie within the
// list.
QVariantList stepOf(const std::vector<double>& wages, int step) {
    return {two(step), wages[size_t(step) - 1]};
}

// Lifts a worker whose C0144 exceeds his C0110 to the first step of grade C0105 that pays more
// than C0144. With steps of 500, 520 and 545 and a C0144 of 520 he gets step 3, for an equal
// amount isn't enough. If even the last step doesn't exceed it, no values are returned.
void placeByLowerGrade(Run& run) {
    run.judge("C0105,C0144,G0127",
              "isnull(C0144,0)>isnull(C0110,0) and isnull(E0108,'')<>'' and isnull(C0142,'')<>'' and "
              "isnull(C0122,'')<>'0205'",
              "E0108=?,C0110=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
                  const QString grade = person.text("C0105").trimmed();
                  if (grade == ordinaryWorkers) return {};
                  const std::vector<double>& wages = postWages(run, grade);
                  const int step = stepAbove(wages, person.number("C0144"));
                  return step == 0 ? QVariantList() : stepOf(wages, step) << withRemark(person, byLowerPost);
              });
}

// Who has learnt more doesn't begin at the first step of the lowest technical grade.
void placeWorkersByEducation(Run& run) {
    const QString first = "G0114='0204' and E0108 in('01','02') and ";
    // Without an education no due step can be told, so these persons are left out before the
    // others are judged. For a newcomer this is skipped, and the condition below just doesn't
    // select him.
    if (!run.options().newcomer)
        run.leaveOut(first + "isnull(G0144,'')=''", toFill(run, "G0144") + dueToEducation);
    run.judge("G0114,E0108,G0144,G0127", first + "isnull(G0144,'')<>''", "E0108=?,C0110=?,G0127=?",
              [&](const ado::Row& person) -> QVariantList {
                  const QString education = person.text("G0144").left(2);
                  // Codes are compared as text by their first two characters: "0401" counts as
                  // "04" and is due step 3, "05" step 2, and later ones step 1, which changes
                  // nobody.
                  const int due = education <= "04" ? 3 : education == "05" ? 2 : 1;
                  // Education only raises: someone on step 02 moves to 3 if that is due, but stays
                  // if 2 is due.
                  if (number(person.text("E0108")) >= due) return {};
                  return stepOf(postWages(run, "0204"), due) << withRemark(person, byEducation);
              });
}

// Moves a worker up for C0124 '11' and down for '12'. C0145 holds the number of steps plus 10; a
// value up to 10, or text that is no number, means none. From step 3, a C0145 of "12" leads to 5
// or to 1.
void placeWorkersHighOrLow(Run& run) {
    run.judge("C0105,C0124,C0145,E0108,G0127",
              "C0124 in('11','12') and isnull(C0105,'')<>'' and isnull(E0108,'')<>''",
              "E0108=?,C0110=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
                  const bool high = person.text("C0124").trimmed() == "11";
                  const int steps = std::max(0, person.text("C0145").trimmed().toInt() - 10),
                            step = number(person.text("E0108")) + (high ? steps : -steps);
                  // The length of this list also bounds the move: step 2 lowered by 3 gives -1,
                  // which becomes 1, and a step past the end becomes the last one.
                  const std::vector<double>& wages = postWages(run, person.text("C0105").trimmed());
                  return stepOf(wages, std::clamp(step, 1, int(wages.size())))
                         << withRemark(person, high ? placedHigh : placedLow);
              });
}

}  // namespace

// Built once, on first use, and shared by reference. Clearing the result fields before computing
// matters because the total adds E0111, C0110 and E0131 with null as 0, so a leftover amount would
// be counted. The raise comes after E0175 has been worked out; a former wage G0141 of 0 gives null
// instead of showing the whole new wage as a raise.
const StaffReform& organWorkers() {
    static const StaffReform kind{
        .category = "A021",
        .opening = "正在处理机关工人信息...",
        .whom = whoWaits,
        .tables = {"ZZ_JG_JSGR_TGB", "ZZ_JG_PTGR_TGB", "ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE", "tjJggr_gwgz_new",
                   "zz_syq"},
        .standards = {&standards::JgJsgrGwGzbz, &standards::JgPtgrGwGzbz},
        .steps = {
            {"", nullptr, leaveOutBusy},
            {"", nullptr, leaveOutWithoutStart},
            {"", nullptr, forgetFilled},
            {"正在计算任职年限...", nullptr,
             changed(
                 "C0142=null,C0144=null,I0107=null,C0110=null,E0108=null,C0132=null,E0175=null,E0105=null,"
                 "E0111=null,E0131=null")},
            {"", nullptr, computed("C0101")},
            {"正在计算套改年限...", nullptr, computed("C0108")},
            {"", isNewcomer, countYears},
            {"", nullptr, leaveOutWithoutPostYears},
            {"", bySpecialRules, leaveOutHalfPlaced},
            {"正在套改职务...", nullptr, computed("C0105")},
            {"正在套改机关技术工人...", nullptr, computed("ZZ_JG_JSGR_TGB")},
            {"正在套改机关技术工人低一岗位...", bySpecialRules, computed("ZZ_JG_JSGR_TGBH")},
            {"正在套改机关普通工人...", nullptr, computed("ZZ_JG_PTGR_TGB")},
            {"正在套改机关普通工人低一岗位...", bySpecialRules, computed("ZZ_JG_PTGR_TGBH")},

            {"计算技术工人技术等级工资...", bySpecialRules, computed("C0110")},
            {"计算技术工人岗位工资...", bySpecialRules, computed("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE")},
            {"", bySpecialRules, computed("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLEH")},
            {"正在处理低一职务高的情况...", bySpecialRules, placeByLowerGrade},
            {"", bySpecialRules, placeWorkersByEducation},
            {"正在处理高定低定情况...", bySpecialRules, placeWorkersHighOrLow},

            {"正在校验低职务...", byTables, computed("G0117")},
            {"计算技术工人岗位工资...", byTables, computed("C0110")},
            {"计算技术工人技术等级工资...", byTables, computed("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE")},
            {"普通工人岗位工资...", byTables, computed("ZZ_JG_PTGR_GW_STANDARDTABLE")},

            {"正在计算工资合计...", nullptr,
             changed("E0175=isnull(E0111,0)+isnull(C0110,0)+isnull(E0131,0)")},
            {"", byTables, [](Run& run) { setFormerWage(run, "G0114='17'"); }},
            {"正在计算试用期...", nullptr, computed("E0175")},
            // Apprentices have a wage, but no step.
            {"", nullptr,
             [](Run& run) {
                 // Needs E0175 from the steps above. G0114 '0206' with no C0110 but an E0175 of
                 // 590 doesn't meet the condition; '0203' without C0110 does, whatever its E0175.
                 leaveOutWithoutResult(
                     run,
                     "isnull(C0110,0)=0 and (isnull(G0114,'') not in('0206','0207') or isnull(E0175,0)=0)");
             }},
            {"正在计算增资额...", nullptr, changed("C0106=E0175-nullif(G0141,0)")},

            {"", nullptr, computed("A004")},
            {"", nullptr, computed("A013")},
            {"", settles, [](Run& run) { run.change(run.set("A055"), "A5515='21'", "left(Status,1)='1'"); }},
            {"", nullptr, computed("A058")},
            {"", settles, [](Run& run) { run.change(run.set("A058"), "E5881=0"); }},
            {"", settles, clearBuffers},
            {"", settles, fillResults},
            {"", isNewcomer, tellNewcomer},
            {"", nullptr, rememberFilled},
            {"", settles, settle},
        }};
    return kind;
}

}  // namespace reform
