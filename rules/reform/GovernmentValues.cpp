/*
 * Builds the SQL that places civil servants and organ workers by the reform tables and looks up
 * the wages of their places. The small functions return pieces of SQL text, which the list at the
 * end joins into set clauses, each under a name and the main tables it is for. Two entries are
 * functions instead: they read persons row by row and move up whoever would stand better by his
 * lower post. The wage statements read the grade and step columns that the placing statements
 * write, so places and these checks have to come before wages.
 */
#include "common/Names.h"
#include "reform/LowerPost.h"
#include "reform/Remarks.h"
#include "reform/Values.h"
#include "standards/Codes.h"
#include "standards/Standards.h"

namespace reform {

namespace {

// Years as a key of a reform table, which ends with the highest that make a difference.
QString years(const QString& count, int most) {
    // Two digits, to match keys that are text: with a highest of 48, 53 becomes '48', 7 becomes
    // '07' and -1 becomes '00'. Null stays null and finds no row.
    return QString("right('0'+cast(case when %1>%2 then %2 when %1<0 then 0 else %1 end as varchar(2)),2)")
        .arg(count)
        .arg(most);
}
QString reformYears() {
    return years("C0108", 48);
}
QString yearsInPost(const QString& count) {
    // Missing years count as 0 here, while a missing C0108 stays null and leaves the whole result
    // null.
    return years("isnull(" + count + ",0)", 16);
}

// An amount in a table with a column for each step.
QString stepWage(const QString& table, int steps, const QString& grade, const QString& step) {
    // One branch for each step, "when '07' then s.dc07". A step outside the range finds no branch
    // and an amount of 0 turns to null, so a missing wage is null and never 0.
    QString columns;
    for (int i = 1; i <= steps; ++i) columns += QString(" when '%1' then s.dc%1").arg(standards::two(i));
    return "(select nullif(case " + step + columns + " end,0) from " + table + " s where s.jb=" + grade + ")";
}
QString gradeWage(const QString& grade, const QString& step) {
    return stepWage("tjGwy_zwgz_new", 14, grade, step);
}
QString workerWage(const QString& grade, const QString& step) {
    return stepWage("tjJggr_gwgz_new", 19, grade, step);
}

// Grade and step of a civil servant: "0712".
QString civilResult(const QString& post, const QString& inPost) {
    return "(select t.JBDC from ZZ_JG_GWY_TGB t where t.ZW=right(" + post +
           ",2) and t.TGNX=" + reformYears() + " and t.RZNX=" + yearsInPost(inPost) + ")";
}
// Step of an organ worker; technical grades are coded 0200 to 0204 and 11 to 15.
QString technicalResult(const QString& grade, const QString& inGrade) {
    // The key comes from the last digit: '0203' gives 3+11, '14'. The cast needs a digit there, so
    // whoever uses this limits the rows by technical().
    return "(select t.DC from ZZ_JG_JSGR_TGB t where t.JSDJ=cast(cast(right(" + grade +
           ",1) as int)+11 as varchar(2)) and t.TGNX=" + reformYears() +
           " and t.RZNX=" + yearsInPost(inGrade) + ")";
}
QString ordinaryResult() {
    return "(select t.DC from ZZ_JG_PTGR_TGB t where t.TGNX=" + reformYears() + ")";
}
QString technical(const QString& grade) {
    return grade + " between '0200' and '0204'";
}

std::vector<double> wagesOf(const standards::Grades::Wages& wages, int grade) {
    const auto found = wages.find(grade);
    return found == wages.end() ? std::vector<double>() : found->second;
}

// 0 stands for no wage. An empty or unreadable step becomes 0 by toInt() and ends up here too.
double wageAt(const std::vector<double>& steps, int step) {
    return step >= 1 && step <= int(steps.size()) ? steps[size_t(step) - 1] : 0;
}

// The remark is added once for each place passed, so two places give it twice.
QString withRemarks(const ado::Row& person, size_t count) {
    QStringList remarks;
    if (!person.isNull("G0127")) remarks << person.text("G0127");
    for (size_t i = 0; i < count; ++i) remarks << byLowerPost;
    return remarks.join(',');
}

void checkGrades(ado::Connection& cn, const QString& category, const QString& condition) {
    const auto standards = standards::Standards::open(cn);
    const standards::Grades::Wages& grades = standards->grades().wages();
    // A001 has the place by the lower post in columns of its own, which must be filled before. For
    // other tables it is worked out here, with C0101 and C0104 added up and null as 0.
    const QString main = common::SetTable("A001", category).name(),
                  lower = category == "A001" ? "C0193+C0192"
                                             : civilResult("C0118", "isnull(C0101,0)+isnull(C0104,0)");
    std::vector<QVariantList> rows;
    for (const ado::Row person :
         cn.Execute("select B0110,A0100,E0106,E0104,G0127,right(C0117,2) post,right(C0118,2) lowerPost," +
                    lower + " lower from " + main + " where isnull(E0106,'')<>''" + condition)) {
        const auto at = [&](const QString& grade, const QString& step) {
            return GradeStep{grade.toInt(), step.toInt(),
                             wageAt(wagesOf(grades, grade.toInt()), step.toInt())};
        };
        // "0712" splits into grade 7 and step 12.
        const QString result = person.text("lower");
        const GradeStep own = at(person.text("E0106"), person.text("E0104")),
                        byLower = at(result.left(2), result.mid(2));
        // A lower post of the same rank gives its place at once.
        const bool sameRank = byLower.grade > 0 && person.text("lowerPost") <= person.text("post");
        // Only the last place is written, but the number of places decides how often the remark
        // appears. Without a place he keeps his own.
        const std::vector<GradeStep> places =
            sameRank ? std::vector{byLower} : placesAbove(grades, own, byLower);
        if (places.empty()) continue;
        rows.push_back({standards::two(places.back().grade), standards::two(places.back().step),
                        withRemarks(person, places.size()), person.text(0), person.text(1)});
    }
    cn.WriteRows("update " + main + " set E0106=?,E0104=?,G0127=? where B0110=? and A0100=?", rows);
}

void checkWorkerSteps(ado::Connection& cn, const QString&, const QString& condition) {
    const auto standards = standards::Standards::open(cn);
    // The grade in the wage table is 11 plus the last digit of the post, the same sum as in
    // technicalResult().
    const auto of = [&](const char* post, const ado::Row& person) {
        return wagesOf(standards->technicalGrades().wages(), 11 + person.text(post).right(1).toInt());
    };
    std::vector<QVariantList> rows;
    for (const ado::Row person : cn.Execute(
             "select B0110,A0100,C0105,E0108,C0122,G0127," + technicalResult("C0122", "I0139") +
             " lower from A001A021 where " + technical("C0105") + " and " + technical("C0122") + condition)) {
        const std::vector<double> own = of("C0105", person);
        const double lower = wageAt(of("C0122", person), person.text("lower").toInt());
        // Wages are compared, not steps, since each grade has its own list of wages. An equal wage
        // moves nobody, and step 0 skips the update.
        const int step = lower > wageAt(own, person.text("E0108").toInt()) ? stepAbove(own, lower) : 0;
        if (step)
            rows.push_back({standards::two(step), withRemarks(person, 1), person.text(0), person.text(1)});
    }
    cn.WriteRows("update A001A021 set E0108=?,G0127=? where B0110=? and A0100=?", rows);
}

}  // namespace

// Built on first use and kept, so the reference stays valid. E0103 is set from one table first and
// then, for codes that begin with 1, from the other; isnull keeps the first amount where the
// second table has none, so these two must stay in order. E0105 and C0110 read the steps that
// checkGrades() and checkWorkerSteps() may have raised.
const std::vector<Value>& valuesOfGovernmentStaff() {
    constexpr auto civil = "A001 A022", workers = "A021";
    static const std::vector<Value> out{
        statement("C0103", civil, "C0103=" + yearsInPost("C0101")),
        statement("C0107", civil, "C0107=" + reformYears()),
        {"C0105H", "A001", [](ado::Connection&, const QString&, const QString&) {}},  // nothing reads it

        statement("ZZ_JG_GWY_TGB", civil,
                  "E0106=left(" + civilResult("C0117", "C0101") + ",2),E0104=right(" +
                      civilResult("C0117", "C0101") + ",2)"),
        statement("ZZ_JG_GWY_TGB", "A001",
                  "C0193=left(" + civilResult("C0118", "C0191") + ",2),C0192=right(" +
                      civilResult("C0118", "C0191") + ",2)"),
        {"E0106", civil, checkGrades},
        statement("ZZ_JG_GWY_jbgz_STANDARDTABLE", civil, "E0105=" + gradeWage("E0106", "E0104")),
        statement("ZZ_JG_GWY_jbgz_STANDARDTABLEH", "A001", "C0194=" + gradeWage("C0193", "C0192")),
        // Leading posts without a wage of their own have that of the others.
        statement(
            "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE", civil,
            "E0103=(select s.ldbz from ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE s where s.zw=right(C0117,2))"),
        statement("ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE", civil,
                  "E0103=isnull((select s.ldbz from ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE s where "
                  "s.zw=right(C0117,2)),E0103)",
                  "left(C0117,1)='1'"),

        statement("ZZ_JG_JSGR_TGB", workers, "E0108=" + technicalResult("C0105", "C0101"),
                  technical("C0105")),
        statement("ZZ_JG_JSGR_TGBH", workers, "C0142=" + technicalResult("C0122", "I0139"),
                  technical("C0122")),
        statement("ZZ_JG_PTGR_TGB", workers, "E0108=" + ordinaryResult(), "C0105='0205'"),
        statement("ZZ_JG_PTGR_TGBH", workers, "C0142=" + ordinaryResult(), "C0122='0205'"),
        {"G0117", workers, checkWorkerSteps},
        statement("C0110", workers, "C0110=" + workerWage("C0105", "E0108")),
        statement("ZZ_JG_PTGR_GW_STANDARDTABLE", workers, "C0110=" + workerWage("C0105", "E0108"),
                  "C0105='0205'"),
        statement("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE", workers,
                  "E0111=(select s.[20] from ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE s where s.JSDJ=C0105)"),
        statement("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLEH", workers, "C0144=" + workerWage("C0122", "C0142")),
    };
    return out;
}

}  // namespace reform
