/*
 * Reforms the wages of institution staff by a list of steps over the columns of the main record.
 * The functions issue updates, or read persons and compute their values, and hand results to later
 * steps through those columns. Two ways lead through the list: one runs stored rules for
 * management, professional staff and workers and then corrects their outcome, the other computes
 * named values from the tables. They meet again where a person's own rate is added and where
 * whoever has no total is left out.
 */
#include <algorithm>

#include "postmove/clsAthlete.h"
#include "reform/ArmyCadres.h"
#include "reform/Entries.h"
#include "reform/InstitutionRules.h"
#include "reform/PaidWage.h"
#include "reform/Probation.h"
#include "reform/StaffReform.h"
#include "standards/Codes.h"
#include "standards/RaiseRate.h"

namespace reform {

namespace {

using standards::number;
using standards::two;

// The returned function keeps the bare pointer, so the type has to be a literal or live as long as
// the step.
Work batch(const char* type) {
    return [=](Run& run) { runRules(run.cn(), type, {}, [&](int) { run.pause(); }); };
}

// Without a chosen group all three are worked on; with "12" only ofProfessionals() holds. Without
// the special rules none does.
bool follows(const Options& options, std::string_view group) {
    return options.specialRules && options.group.value_or(group) == group;
}
bool ofManagement(const Options& options) {
    return follows(options, "11");
}
bool ofProfessionals(const Options& options) {
    return follows(options, "12");
}
bool ofWorkers(const Options& options) {
    return follows(options, "13");
}

void leaveOutUnreadable(Run& run) {
    // Comes before anything is calculated with the rate, as raiseProbation() and totalByTables()
    // do.
    run.leaveOut(standards::raiseRateSql("C9539") + " is null", "工资提高千分比不是有效的数字");
    // The mark of the tables alone would change nothing.
    if (run.options().specialRules && !run.options().newcomer)
        run.leaveOut("G0146='0' and isnull(C9539,'')=''", box(run, "G0146") + "是提高百分之十，请在" +
                                                              box(run, "C9539") + "中填写100，不提高的填写0");
}

void payAthletes(Run& run) {
    const postmove::clsAthlete amounts;
    run.judge(postmove::clsAthlete::told, postmove::clsAthlete::athletes, postmove::clsAthlete::paid,
              [&](const ado::Row& person) { return amounts.allowances(person); });
}

// An army cadre may have had two posts of one level: then the years that follow go by the longer one.
void exchangeYearsOfEqualPosts(Run& run) {
    // Both right sides read the row as it was before the update, so the columns swap without a
    // third one.
    run.change("C0153=C0199,C0199=C0153", "C0158='0' and C0125='21' and C0146=C0160");
}

// The post by which a person is reformed.
void choosePosts(Run& run) {
    // The code goes to the column of its group and the others become null: '0105' fills C0147 and
    // clears C0146 and C0149. payProbationOfStaff() relies on this when it takes the first of the
    // three that is filled.
    const auto post = [](const char* field, const char* group) {
        return QString("%1=case left(C0170,2) when '%2' then C0170 end").arg(field, group);
    };
    // "and" binds before "or", so C0158 matters only for codes that begin with 03; null there
    // counts as '1'.
    run.change(post("C0146", "03") + "," + post("C0147", "01") + "," + post("C0149", "02"),
               "C0170 like '0[12]__' or C0170 like '03__' and isnull(C0158,'1')<>'0'");
}

void payProbationOfStaff(Run& run) {
    standards::gzbz standards(run.cn());
    // The values returned below must follow the order of the question marks.
    run.judge(
        "C0128,isnull(C0146,isnull(C0147,C0149)) post,G0144,C0123,datediff(m,A0141,'2006-06-30') "
        "months,G0127",
        "C0128='11' and C0146='0310' or C0128='12' and C0147='0105' or C0128='13' and C0149 "
        "in('0206','0207')",
        "C0114=?,C0115=?,C0120=?,E0131=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
            // datediff counts the month boundaries passed, not full months: a start on the last
            // day of January gives 5 and is below 6, one on the last day of December gives 6 and
            // isn't.
            const int wage = probationWage(standards, {person.text("post"), person.text("G0144").trimmed(),
                                                       person.text("C0123"), person.integer("months") < 6});
            if (wage == 0) return {};
            const QString kind = person.text("C0128");
            // Only the column of his own kind gets the wage and the other two become null, so
            // E0131 equals the sum of the three.
            const auto of = [&](const char* other) { return kind == other ? QVariant(wage) : QVariant(); };
            return {of("11"), of("12"), of("13"), wage, withRemark(person, byEducation)};
        });
}

// Geological and surveying field staff have wages of their own.
void payFieldStaff(Run& run) {
    const QString field = "A8100 in('15','16') and ";
    // A post that the table lacks gives null, which replaces the amount that stood there. The same
    // holds for the two updates that follow.
    run.change("C0177=(select s.dzyw from ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE s where s.zw=C0146)",
               field + "C0176 between '113' and '120'");
    run.change(
        "C0181=(select s.dzyw from ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE s where s.岗位=right(C0180,2))",
        field + "C0180 between '211' and '223'");
    run.change("C0185=(select s.dzyw from ZZ_03_SYDW_GRJBGZ_STANDARDTABLE s where s.zw=C0149)",
               field + "C0184 between '311' and '316'");

    // For newcomers '021' counts as '02'; otherwise the whole code has to match.
    const QString education = run.options().newcomer ? "left(G0144,2)" : "G0144";
    // The else branch pays 680 for '06' and '07' alone, because the condition of the three updates
    // lists the codes that it lets through.
    const QString wage = "=case " + education +
                         " when '00' then 970 when '01' then 890 when '02' then 820 when '03' then 820 "
                         "when '04' then 790 when '05' then 755 when '11' then 655 else 680 end";
    const QString probation =
        field + education + " in('00','01','02','03','04','05','06','07','11') and C0128='%1' and %2='%3'";
    run.change("C0114" + wage, probation.arg("11", "C0146", "0310"));
    run.change("C0115" + wage, probation.arg("12", "C0147", "0105"));
    run.change("C0120" + wage, probation.arg("13", "C0149", "0207"));
    // The years that follow start from the total.
    if (run.options().newcomer)
        run.change("E0131=isnull(C0114,0)+isnull(C0115,0)+isnull(C0120,0)",
                   field + "C0170 in " + probationPosts);
}

// Has its place before raiseScalesByEducation(), which then compares the guarantee with the scale
// already improved by the lower post.
void takeLowerPosts(Run& run) {
    for (const StaffGroup& group : staffGroups) takeLowerPost(run.cn(), group, {});
}

// Nobody stands below the scale that his education guarantees.
void raiseScalesByEducation(Run& run) {
    // For newcomers a longer code such as '021' falls to the else branch and gives '09'. A code
    // without a branch gives null, and a comparison with null changes nobody.
    const QString researchers = run.options().newcomer
                                    ? "else case when left(G0144,2) in('02','03') then '09' end "
                                    : "",
                  ofStaff =
                      "case G0144 when '11' then '01' when '07' then '02' when '06' then '02' when '05' then "
                      "'05' when '04' then '07' when '03' then '09' when '02' then '09' when '01' then '11' "
                      "when '00' then '14' " +
                      researchers + "end",
                  ofTechnicalWorkers =
                      "case when isnull(G0144,'')='' then null when left(G0144,2)<='04' then '07' "
                      "when left(G0144,2)='05' then '05' when left(G0144,2)<='07' then '03' end",
                  ofOrdinaryWorkers = "case G0144 when '04' then '04' when '05' then '03' end";
    const auto raise = [&](const StaffGroup& group, const char* most, const QString& lowest,
                           const QString& where) {
        // The value of most is the highest scale that an education can give in this group, '14'
        // for staff with '00'. Whoever stands there or above can't gain, so his missing education
        // doesn't matter; below it the result is open and he is left out.
        if (!run.options().newcomer)
            run.leaveOut("isnull(G0144,'')='' and " + QString(group.scale) + "<'" + most + "' and " + where,
                         toFill(run, "G0144") + dueToEducation);
        // The wage is looked up by the new scale and not by the column, which still has its old
        // value within the same update. Scales are text of two digits, so '09' < '11' holds as it
        // does for numbers.
        run.change(QString("%1=%3,%2=(select s.C from tjSy_xjgz s where s.Type='%4' and s.XJ=%3),")
                           .arg(group.scale, group.wage, lowest, group.scales) +
                       remark(byEducation),
                   QString(group.scale) + "<" + lowest + " and " + where);
    };
    // The names follow the order of staffGroups; if that changes, the groups get mixed up here.
    const auto& [management, professional, workers] = staffGroups;
    // '0310' and '0105' are posts that payProbationOfStaff() pays, so they are kept out.
    raise(management, "14", ofStaff, "left(C0146,2) in('01','03') and C0146<>'0310'");
    raise(professional, "14", ofStaff, "left(C0147,2)='01' and C0147<>'0105'");
    raise(workers, "07", ofTechnicalWorkers, "C0184='315'");
    raise(workers, "04", ofOrdinaryWorkers, "C0184='316'");
}

// Placed high or low by so many scales, then raised by floating ones.
void placeScales(Run& run) {
    QHash<QString, QVariant> wages;
    // The key joins type and scale: "0115" is scale 15 of type 01.
    for (const ado::Row row : run.cn().Execute("select Type+XJ,C from tjSy_xjgz"))
        wages[row.text(0)] = row.value(1);
    run.judge(
        "C0169,C0172,C0124,C0133,C0416,G0127",
        "isnull(C0172,'')<>'' and (isnull(C0124,'') not in('','13') or C0416 like '1%')",
        "C0172=?,I0109=?,G0127=?", [&](const ado::Row& person) -> QVariantList {
            const bool isWorker = person.text("C0169").startsWith("02");
            int scale = number(person.text("C0172"));
            QStringList remarks;
            // The limits hold after each move, so the order counts: from scale 2, placed low by 3
            // stops at 1 and two floating scales then lead to 3, where the plain sum would give 1.
            const auto move = [&](int by, const char* remark) {
                scale = std::clamp(scale + by, 1, isWorker ? 40 : 65);
                remarks << remark;
            };
            const QString placement = person.text("C0124").trimmed(),
                          floating = person.text("C0416").trimmed();
            if (!placement.isEmpty() && placement != "13") {
                // The position in the list is the number of scales, 2 for "12". A blank gives 0
                // and an unknown code -1, which max() turns into 0.
                const int by = QStringList{"", "11", "12", "13"}.indexOf(person.text("C0133").trimmed());
                placement == "11" ? move(std::max(by, 0), placedHigh) : move(-std::max(by, 0), placedLow);
            }
            if (floating.startsWith('1')) move(number(floating.right(1)), byFloatingScales);
            // A scale that the table lacks gives an empty wage, so the amount of the former scale
            // doesn't stay beside the new one.
            return {two(scale), wages.value((isWorker ? "02" : "01") + two(scale)),
                    withRemark(person, remarks.join(','))};
        });
}

// Wages on probation rise by the person's own thousandths; fractions go up to the next yuan.
void raiseProbation(Run& run) {
    const QString rate = standards::raiseRateSql("C9539");
    QStringList raised;
    for (const char* wage : {"C0114", "C0115", "C0120", "E0131", "C0116", "C0168"})
        raised << QString(wage) + "=" + standards::raisedSql(wage, rate);
    // Compared as text, so null, blank and '0' don't match and these wages stay as they are.
    run.change(raised.join(','), QString("C9539>'0' and C0170 in ") + probationPosts);
}

void completeFormerTotal(Run& run) {
    // With 0.49 added, 1200.20 becomes 1200.69 and rounds to 1201, while 1200.00 stays 1200. A
    // total above 0 is kept and not made up from its parts.
    run.change("C0168=round(isnull(C0116,0)+isnull(G0135,0)+isnull(G0136,0)+isnull(C0130,0)+0.49,0)",
               "isnull(C0168,0)<=0");
}

void computeIncrease(Run& run) {
    // Number of the CALC rule after which the tenth is computed. If no such rule is run, C0129
    // isn't set here.
    constexpr int tenthFollows = 372866;
    runRules(run.cn(), "CALC", {}, [&](int id) {
        // Done between the rules, so that those with higher numbers find C0129 filled. For 655 it
        // is 65.5+0.49, rounded to 66.
        if (id == tenthFollows)
            run.change("C0129=round(cast(isnull(E0131,0) as float)*0.1+0.49,0)",
                       "isnull(E0131,0)>0 and isnull(C0130,0)>0");
    });
    dropRemarks(run, QString("C0170 in ") + probationPosts);
    // Field staff are paid more than the others, by whose amount the rules go.
    if (!run.options().newcomer)
        run.change("E0131=isnull(C0114,0)+isnull(C0115,0)+isnull(C0120,0)",
                   QString("A8100 in('15','16') and C0170 in ") + probationPosts);
}

// Whatever somebody's own rate adds to his wage is part of his total and of his increase. Newcomers on
// probation have it already.
void addOwnRate(Run& run) {
    // Only the difference goes to the increase: with a total of 1000, 1100 with the rate and an
    // increase of 200, E0175 becomes 1100 and C0106 300. A null increase stays null.
    const QString paid = PaidWage().total();
    run.change("E0175=" + paid + ",C0106=C0106+" + paid + "-I0114",
               QString("C9539>'0' and ") + (run.options().newcomer ? "I0107>0" : "I0114>0"));
}

// --- without the special rules ---

constexpr auto special = "(G0131='19' or G0139='16' or G0140='17')";

// Whoever has a rate of his own gets the tenth by that.
void totalByTables(Run& run) {
    // Rounds to the nearest yuan: 655 gains 66 and becomes 721. Both parts have to be raised
    // before they are added up to I0114 below.
    run.change(
        "I0107=isnull(I0107,0)+round(isnull(I0107,0)*0.1,0),I0109=isnull(I0109,0)+round(isnull(I0109,0)*0.1,0)",
        "G0146='0' and " + standards::raiseRateSql("C9539") + "=0");
    setFormerWage(run, special);
    run.change("G0141=round(G0141+G0141/10,0)",
               QString("G0146='0' and G0144 in('04','05','06') and ") + special);
    // A missing part counts as 0. If both are missing the total is 0, and the check near the end
    // leaves the person out unless C0174 is filled.
    run.change("I0114=isnull(I0107,0)+isnull(I0109,0)");
}

// Raises the total, so it follows totalByTables(), and it comes before the step that takes C0106
// and E0175 from I0114, or they would lack the raise.
void raiseSpecial(Run& run) {
    run.change("I0114=isnull(I0114,0)+round(isnull(I0114,0)*0.1,0)", QString("G0146='0' and ") + special);
}

}  // namespace

// The order of the steps matters. Whoever can't be reformed is left out first, and results of an
// earlier run are set to null so that old amounts can't pass for new ones. Years come before the
// posts and scales that go by them, and these before wages and totals. addOwnRate() needs the
// total and the increase, and leaveOutWithoutResult() looks at the total after both ways.
// rememberFilled() follows putBackArmyCadres(), so it notes the columns as they stand in the end.
const StaffReform& institutionStaff() {
    static const StaffReform kind{
        .category = "A002",
        .opening = "正在处理事业单位工作人员信息...",
        .whom = whoWaits,
        .tables = {"ZZ_TABLE_SY", "tjSy_xjgz", "ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE",
                   "ZZ_01_SYDW_GLRY_XJGZ_TGB", "ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE",
                   "ZZ_02_SYDW_ZYJSRY_XJGZ_TGB", "ZZ_03_SYDW_GRJBGZ_STANDARDTABLE",
                   "ZZ_03_SYDW_GR_JSGRXJGZ_TGB", "ZZ_03_SYDW_GR_PTGR_TGB", "zz_syq"},
        .standards = {},
        .steps = {
            {"", nullptr, leaveOutBusy},
            {"", nullptr, leaveOutUnreadable},
            {"", nullptr, leaveOutWithoutStart},
            {"", nullptr, forgetFilled},
            {"", nullptr,
             changed(
                 "C0106=null,C0114=null,C0115=null,C0120=null,C0169=null,C0172=null,C0174=null,C0176=null,"
                 "C0177=null,C0178=null,C0179=null,C0180=null,C0181=null,C0182=null,C0183=null,C0184=null,"
                 "C0185=null,C0186=null,C0187=null,E0131=null,E0175=null,I0106=null,I0107=null,I0108=null,"
                 "I0109=null,I0114=null,E0104=null,A3102=null,A3103=null,A8114=null")},
            {"", bySpecialRules, placeArmyCadres},
            {"正在计算套改年限和任职年限...", bySpecialRules, computed("C0101")},
            {"", bySpecialRules, computed("C0108")},
            {"", isNewcomer, countYears},
            {"", bySpecialRules, leaveOutWithoutPostYears},
            {"", bySpecialRules, leaveOutHalfPlaced},
            {"", bySpecialRules, payAthletes},
            {"", bySpecialRules, batch("MY")},

            {"正在套改管理人员职务级别...", ofManagement, batch("GLDJQ")},
            {"正在套改管理人员岗位工资...", ofManagement, batch("GLGWGZQ")},
            {"正在套改管理人员薪级...", ofManagement, batch("GLXJQ")},
            {"正在套改管理人员薪级工资...", ofManagement, batch("GLXJGZQ")},
            {"正在套改管理人员低一职务职务级别...", ofManagement, batch("GLDJH")},
            {"正在套改管理人员低一职务薪级...", ofManagement, batch("GLXJH")},
            {"正在套改管理人员薪级低一职务工资...", ofManagement, batch("GLXJGZH")},
            {"", isNewcomer, exchangeYearsOfEqualPosts},
            {"正在套改专业技术人员职务级别...", ofProfessionals, batch("ZJDJQ")},
            {"正在套改专业技术人员岗位工资...", ofProfessionals, batch("ZJGWGZQ")},
            {"正在套改专业技术人员薪级...", ofProfessionals, batch("ZJXJQ")},
            {"正在套改专业技术人员薪级工资...", ofProfessionals, batch("ZJXJGZQ")},
            {"正在套改专业技术人员低一职务职务级别...", ofProfessionals, batch("ZJDJH")},
            {"正在套改专业技术人员低一职务薪级...", ofProfessionals, batch("ZJXJH")},
            {"正在套改专业技术人员薪级低一职务工资...", ofProfessionals, batch("ZJXJGZH")},
            {"正在套改工勤人员职务级别...", ofWorkers, batch("GRDJQ")},
            {"正在套改工勤人员岗位工资...", ofWorkers, batch("GRGWGZQ")},
            {"正在套改工勤人员薪级...", ofWorkers, batch("GRXJQ")},
            {"正在套改工勤人员薪级工资...", ofWorkers, batch("GRXJGZQ")},
            {"正在套改工勤人员低一职务职务级别...", ofWorkers, batch("GRDJH")},
            {"正在套改工勤人员低一职务薪级...", ofWorkers, batch("GRXJH")},
            {"正在套改工勤人员薪级低一职务工资...", ofWorkers, batch("GRXJGZH")},

            {"", bySpecialRules, choosePosts},
            {"正在套改试用期人员工资情况...", bySpecialRules, payProbationOfStaff},
            {"", bySpecialRules, payFieldStaff},
            {"", bySpecialRules, takeLowerPosts},
            {"正在计算工资...", bySpecialRules, raiseScalesByEducation},
            {"", bySpecialRules, batch("FIN")},
            {"正在处理高定低定情况...", bySpecialRules, placeScales},
            {"", isNewcomer, raiseProbation},
            {"", bySpecialRules, completeFormerTotal},
            {"正在计算增资额..", bySpecialRules, computeIncrease},

            {"正在计算任职年限...", byTables, computed("C0101")},
            {"正在计算套改年限...", byTables, computed("C0108")},
            {"", byTables, leaveOutWithoutPostYears},
            {"正在套改职务...", byTables, computed("C0105")},
            {"正在计算管理人员薪级...", byTables, computed("ZZ_01_SYDW_GLRY_XJGZ_TGB")},
            {"正在计算专业技术人员薪级...", byTables, computed("ZZ_02_SYDW_ZYJSRY_XJGZ_TGB")},
            {"正在计算技术工人薪级...", byTables, computed("ZZ_03_SYDW_GR_JSGRXJGZ_TGB")},
            {"正在计算普通工人薪级...", byTables, computed("ZZ_03_SYDW_GR_PTGR_TGB")},
            {"正在校验低职务...", byTables, computed("I0108")},
            {"正在校验低职务...", byTables, computed("I0108A")},
            {"正在校验低职务...", byTables, computed("I0117")},
            {"正在校验低职务...", byTables, computed("I0117A")},
            {"", byTables, computed("I0106")},
            {"", byTables, computed("I0115")},
            {"", byTables, computed("I0116")},
            {"正在计算薪级工资标准...", byTables, computed("ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE")},
            {"正在计算岗位工资标准...", byTables, computed("ZZ_01_SYDW_GLRY_XJGZ")},
            {"正在计算薪级工资标准...", byTables, computed("ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE")},
            {"正在计算岗位工资标准...", byTables, computed("ZZ_02_SYDW_ZYJSRY_XJGZ")},
            {"正在计算薪级工资标准...", byTables, computed("ZZ_03_SYDW_GR_XJGZ")},
            {"正在计算岗位工资标准...", byTables, computed("ZZ_03_SYDW_GRJBGZ_STANDARDTABLE")},
            {"正在计算工资合计...", byTables, totalByTables},
            {"正在计算试用期工资标准...", byTables, computed("E0175")},
            {"", byTables, raiseSpecial},
            {"正在计算增资额...", byTables, changed("C0106=I0114-nullif(G0141,0),E0175=I0114")},
            {"", nullptr, addOwnRate},

            {"", nullptr,
             [](Run& run) { leaveOutWithoutResult(run, "isnull(I0114,0)<=0 and C0174 is null"); }},
            {"", nullptr, computed("A004")},
            {"", nullptr, computed("A007")},
            {"", byTables, computed("A058")},
            {"", isNewcomer, computed("A058")},
            {"", settles, clearBuffers},
            {"", settles, fillResults},
            {"", isNewcomer, tellNewcomer},
            {"", bySpecialRules, putBackArmyCadres},
            {"", nullptr, rememberFilled},
            {"工作人员套改完成", settles, settle},
        }};
    return kind;
}

}  // namespace reform
