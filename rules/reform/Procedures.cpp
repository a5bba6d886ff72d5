#include "reform/Procedures.h"

#include <QRegularExpression>

#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"
#include "reform/InstitutionRules.h"
#include "reform/LowerPost.h"
#include "reform/Probation.h"
#include "standards/Codes.h"

namespace reform {

namespace {

using ado::Connection;

// --- expressions ---

// Years as a key of a reform table, which ends with the highest that make a difference.
QString years(const QString& count, int most) {
    return QString("right('0'+cast(case when %1>%2 then %2 when %1<0 then 0 else %1 end as varchar(2)),2)")
        .arg(count)
        .arg(most);
}
QString reformYears() {
    return years("C0108", 48);
}
QString yearsInPost(const QString& count) {
    return years("isnull(" + count + ",0)", 16);
}

// An amount in a table with a column for each step.
QString stepWage(const QString& table, int steps, const QString& grade, const QString& step) {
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

// --- names that are computed by statements on the main records ---

struct Rule {
    const char *name, *categories;
    QString values, where;
};

const std::vector<Rule>& rules() {
    constexpr auto civil = "A001 A022", workers = "A021", institutions = "A002", all = "A001 A002 A021 A022";
    const QString began = " and A0141<'2006-07-01'", leading = "left(C0117,1)='1'";
    static const std::vector<Rule> out{
        {"C0101", "A001 A002 A022", "C0101=2006-year(G0132)+1", "C0101 is null" + began},
        {"C0101", workers, "C0101=2006-year(G0115)+1", "C0101 is null" + began},
        {"C0101", institutions, "C0153=2006-year(C0150)+1", "C0153 is null" + began},
        {"C0101", institutions, "C0155=2006-year(C0151)+1", "C0155 is null" + began},
        {"C0101", institutions, "C0156=2006-year(C0152)+1", "C0156 is null" + began},
        {"C0108", all, "G0102=2006-year(dateadd(m,isnull(C0163,0),A0141))+1", "G0102 is null" + began},
        {"C0108", all, "C0108=isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)", "C0108 is null" + began},

        {"C0105", civil,
         "C0105=case when right(C0117,2) between '03' and '13' then "
         "'03'+right('0'+cast(cast(right(C0117,2) as int)-3 as varchar(2)),2) end",
         ""},
        {"C0105", workers, "C0105=G0114", ""},
        {"C0105", institutions, "C0105=C0170", ""},
        {"C0103", civil, "C0103=" + yearsInPost("C0101"), ""},
        {"C0107", civil, "C0107=" + reformYears(), ""},
        {"C0105H", "A001", "", ""},

        {"ZZ_JG_GWY_TGB", civil,
         "E0106=left(" + civilResult("C0117", "C0101") + ",2),E0104=right(" + civilResult("C0117", "C0101") +
             ",2)",
         ""},
        {"ZZ_JG_GWY_TGB", "A001",
         "C0193=left(" + civilResult("C0118", "C0191") + ",2),C0192=right(" + civilResult("C0118", "C0191") +
             ",2)",
         ""},
        {"ZZ_JG_GWY_jbgz_STANDARDTABLE", civil, "E0105=" + gradeWage("E0106", "E0104"), ""},
        {"ZZ_JG_GWY_jbgz_STANDARDTABLEH", "A001", "C0194=" + gradeWage("C0193", "C0192"), ""},
        // Leading posts without a wage of their own have that of the others.
        {"ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE", civil,
         "E0103=(select s.ldbz from ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE s where s.zw=right(C0117,2))", ""},
        {"ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE", civil,
         "E0103=isnull((select s.ldbz from ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE s where "
         "s.zw=right(C0117,2)),E0103)",
         leading},

        {"ZZ_JG_JSGR_TGB", workers, "E0108=" + technicalResult("C0105", "C0101"), technical("C0105")},
        {"ZZ_JG_JSGR_TGBH", workers, "C0142=" + technicalResult("C0122", "I0139"), technical("C0122")},
        {"ZZ_JG_PTGR_TGB", workers, "E0108=" + ordinaryResult(), "C0105='0205'"},
        {"ZZ_JG_PTGR_TGBH", workers, "C0142=" + ordinaryResult(), "C0122='0205'"},
        {"C0110", workers, "C0110=" + workerWage("C0105", "E0108"), ""},
        {"ZZ_JG_PTGR_GW_STANDARDTABLE", workers, "C0110=" + workerWage("C0105", "E0108"), "C0105='0205'"},
        {"ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE", workers,
         "E0111=(select s.[20] from ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE s where s.JSDJ=C0105)", ""},
        {"ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLEH", workers, "C0144=" + workerWage("C0122", "C0142"), ""},

        {"C0106", "A003", "C0106=isnull(E0175,0)-isnull(G0141,0)", "isnull(E0175,0)>0"},
    };
    return out;
}

// --- institution staff: the names mean types of rules ---

struct Batch {
    const char *name, *types;
    int lowerPost = -1;  // of this group
};
constexpr std::array batches{
    Batch{"C0105", "MY"},
    Batch{"ZZ_01_SYDW_GLRY_XJGZ_TGB", "GLDJQ GLXJQ GLXJGZQ"},
    Batch{"ZZ_02_SYDW_ZYJSRY_XJGZ_TGB", "ZJDJQ ZJXJQ ZJXJGZQ"},
    Batch{"ZZ_03_SYDW_GR_JSGRXJGZ_TGB", "GRDJQ GRXJQ GRXJGZQ"},
    Batch{"ZZ_03_SYDW_GR_PTGR_TGB", ""},  // the same rules know technical and ordinary workers
    Batch{"I0108", "GLDJH GLXJH GLXJGZH", 0},
    Batch{"I0108A", "ZJDJH ZJXJH ZJXJGZH", 1},
    Batch{"I0117", "GRDJH GRXJH GRXJGZH", 2},
    Batch{"I0117A", ""},
    Batch{"I0106", ""},  // keys that the rules compute as they need them
    Batch{"I0115", ""},
    Batch{"I0116", ""},
    Batch{"ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE", "GLGWGZQ FIN"},
    Batch{"ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE", "ZJGWGZQ FIN"},
    Batch{"ZZ_03_SYDW_GRJBGZ_STANDARDTABLE", "GRGWGZQ FIN"},
    Batch{"ZZ_01_SYDW_GLRY_XJGZ", "GLXJGZQ FIN"},
    Batch{"ZZ_02_SYDW_ZYJSRY_XJGZ", "ZJXJGZQ FIN"},
    Batch{"ZZ_03_SYDW_GR_XJGZ", "GRXJGZQ FIN"},
};

void runBatch(Connection& cn, const Batch& batch, const QString& condition) {
    for (const QString& type : QString(batch.types).split(' ', Qt::SkipEmptyParts))
        runRules(cn, type, condition);
    if (batch.lowerPost >= 0) takeLowerPost(cn, staffGroups[size_t(batch.lowerPost)], condition);
}

// --- names that are computed person by person ---

// A step after the last one pays nothing.
std::map<QString, std::vector<double>> stepWages(Connection& cn, const char* table) {
    std::map<QString, std::vector<double>> out;
    for (const ado::Row row : cn.Execute("select * from " + QString(table))) {
        std::vector<double>& steps = out[row.text("jb")];
        for (int i = 1; i < int(common::columnsOf(cn, table).size()) && row.number(i) > 0; ++i)
            steps.push_back(row.number(i));
    }
    return out;
}

double wageAt(const std::vector<double>& steps, int step) {
    return step >= 1 && step <= int(steps.size()) ? steps[size_t(step) - 1] : 0;
}

QString withRemarks(const ado::Row& person, size_t count) {
    QStringList remarks;
    if (!person.isNull("G0127")) remarks << person.text("G0127");
    for (size_t i = 0; i < count; ++i) remarks << byLowerPost;
    return remarks.join(',');
}

void checkGrades(Connection& cn, const QString& category, const QString& condition) {
    standards::Grades::Wages grades;
    for (const auto& [grade, steps] : stepWages(cn, "tjGwy_zwgz_new")) grades[grade.toInt()] = steps;
    const QString main = common::SetTable("A001", category).name(),
                  lower = category == "A001" ? "C0193+C0192"
                                             : civilResult("C0118", "isnull(C0101,0)+isnull(C0104,0)");
    std::vector<QVariantList> rows;
    for (const ado::Row person :
         cn.Execute("select B0110,A0100,E0106,E0104,G0127,right(C0117,2) post,right(C0118,2) lowerPost," +
                    lower + " lower from " + main + " where isnull(E0106,'')<>'' " + condition)) {
        const auto at = [&](const QString& grade, const QString& step) {
            return GradeStep{grade.toInt(), step.toInt(), wageAt(grades[grade.toInt()], step.toInt())};
        };
        const QString result = person.text("lower");
        const GradeStep own = at(person.text("E0106"), person.text("E0104")),
                        byLower = at(result.left(2), result.mid(2));
        // A lower post of the same rank gives its place at once.
        const bool sameRank = byLower.grade > 0 && person.text("lowerPost") <= person.text("post");
        const std::vector<GradeStep> places =
            sameRank ? std::vector{byLower} : placesAbove(grades, own, byLower);
        if (places.empty()) continue;
        rows.push_back({standards::two(places.back().grade), standards::two(places.back().step),
                        withRemarks(person, places.size()), person.text(0), person.text(1)});
    }
    cn.WriteRows("update " + main + " set E0106=?,E0104=?,G0127=? where B0110=? and A0100=?", rows);
}

void checkWorkerSteps(Connection& cn, const QString&, const QString& condition) {
    std::map<QString, std::vector<double>> wages = stepWages(cn, "tjJggr_gwgz_new");
    std::vector<QVariantList> rows;
    for (const ado::Row person :
         cn.Execute("select B0110,A0100,C0105,E0108,C0122,G0127," + technicalResult("C0122", "I0139") +
                    " lower from A001A021 where " + technical("C0105") + " and " + technical("C0122") + " " +
                    condition)) {
        const std::vector<double>& own = wages[person.text("C0105")];
        const double lower = wageAt(wages[person.text("C0122")], person.text("lower").toInt());
        const int step = lower > wageAt(own, person.text("E0108").toInt()) ? stepAbove(own, lower) : 0;
        if (step)
            rows.push_back({standards::two(step), withRemarks(person, 1), person.text(0), person.text(1)});
    }
    cn.WriteRows("update A001A021 set E0108=?,G0127=? where B0110=? and A0100=?", rows);
}

void payProbation(Connection& cn, const QString& category, const QString& condition) {
    const QString main = common::SetTable("A001", category).name(),
                  post = category == "A002"   ? "C0170"
                         : category == "A021" ? "G0114"
                                              : "C0117",
                  total = category == "A002" ? "I0114" : "E0175";
    standards::gzbz standards(cn);
    std::vector<QVariantList> rows;
    for (const ado::Row person :
         cn.Execute("select B0110,A0100," + post + ",G0144,C0123,datediff(m,A0141,'2006-06-30') from " +
                    main + " where " + post + " in " + probationPosts + " " + condition)) {
        const int wage = probationWage(standards, {person.text(2), person.text(3).trimmed(), person.text(4),
                                                   person.integer(5) < (category == "A002" ? 6 : 7)});
        if (wage > 0) rows.push_back({wage, wage, person.text(0), person.text(1)});
    }
    cn.WriteRows("update " + main + " set E0131=?," + total + "=? where B0110=? and A0100=?", rows);
}

// --- sets that get a record from the main one ---

struct Record {
    const char *name, *category, *set;
    QList<std::pair<QString, QString>> fields;
    QString where;
};

const std::vector<Record>& firstRecords() {
    const QList<std::pair<QString, QString>> education{{"A0405", "G0144"}},
        post{
            {"C3001",
             "case when C0128<>'12' then I0106 when I0106<='204' then '201' when I0106<='207' then '202' when "
             "I0106<='210' then '203' when I0106<='212' then '204' else '205' end"},
            {"C3002", "isnull(case C0128 when '11' then C0150 when '12' then C0151 else C0152 end,G0132)"},
            {"C3008", "I0106"}};
    static const std::vector<Record> out{
        {"A004", "A001", "A004", education, "isnull(G0144,'')<>''"},
        {"A004", "A002", "A004", education, "isnull(G0144,'')<>''"},
        {"A004", "A021", "A004", education, "isnull(G0144,'')<>''"},
        {"A007",
         "A001",
         "A007",
         {{"A0707", "G0132"},
          {"A0724", "right(C0117,2)"},
          {"C0716", "'2'+right(C0117,2)"},
          {"C0703", "C0101"},
          {"E0705", "case left(C0117,1) when '1' then '1' else '3' end"},
          {"E0727", "right(C0118,2)"}},
         "isnull(C0117,'')<>''"},
        {"A013",
         "A021",
         "A013",
         {{"A1305",
           "case G0114 when '0205' then '6' else cast(5-cast(right(G0114,1) as int) as varchar(1)) end"},
          {"C1301", "G0115"},
          {"G1301", "C0101"}},
         "G0114 between '0200' and '0205'"},
        // Institutions keep all posts in one set.
        {"A007", "A002", "A030", post, "C0128 in('11','12') and isnull(I0106,'')<>''"},
        {"A013", "A002", "A030", post, "C0128='13' and isnull(I0106,'')<>''"},
    };
    return out;
}

void addFirst(Connection& cn, const Record& record, const QString& condition) {
    const QString table = common::SetTable(record.set, record.category).name();
    QStringList names, values;
    for (const auto& [name, value] : record.fields) {
        names << name;
        values << value;
    }
    cn.Execute("insert into " + table + "(B0110,A0100,ID,Status,Status2," + names.join(',') +
               ") select B0110,A0100,100,'1000000000',''," + values.join(',') + " from " +
               common::SetTable("A001", record.category).name() +
               " where B0110+A0100 not in (select B0110+A0100 from " + table + ") and " + record.where + " " +
               condition);
}

// Raised by the person's own thousandths; fractions go up to the next yuan. Post wages of geological field
// staff stay.
const QString rate =
    "case when rtrim(C9539) like '[0-9]%' and rtrim(C9539) not like '%[^0-9]%' then cast(C9539 as int) else 0 "
    "end";
QString raised(const QString& wage) {
    return "round(cast(isnull(" + wage + ",0) as float)*(1+(" + rate + ")/1000.0)+0.49,0)";
}

QList<std::pair<QString, QString>> wageRecord(const QString& category) {
    if (category == "A001")
        return {{"E5803", "E0103"}, {"E5804", "E0104"}, {"E5805", "E0105"},
                {"E5806", "E0106"}, {"C5804", "E0175"}, {"E5831", "E0131"}};
    if (category == "A021")
        return {{"E5808", "E0108"}, {"E5811", "E0111"}, {"I5807", "C0110"}, {"E5831", "E0131"}};
    const auto gradeOf = [](const char* kind) {
        return QString(
                   "case C0128 when '%1' then right('0'+cast(cast(right(I0106,2) as int)+10 as "
                   "varchar(3)),2) end")
            .arg(kind);
    };
    const QString post =
                      "case when A8100 in('15','16') then isnull(I0107,0) else " + raised("I0107") + " end",
                  scale = raised("I0109"), total = "(" + post + "+" + scale + ")",
                  probation = "case when I0107>0 then 0 else " + raised("I0114") + " end";
    return {{"C5806", "I0106"},
            {"I5815", gradeOf("11")},
            {"I5806", gradeOf("12")},
            {"I5816", gradeOf("13")},
            {"I5807", post},
            {"I5808", "C0172"},
            {"I5809", scale},
            {"C5804", total},
            {"E5831", probation},
            {"I5817", "E0104"},
            {"I5818", "A3102"},
            {"I5819", "A3103"},
            {"C5877", total + "+" + probation + "+isnull(C0174,0)"}};
}

// The record of the reform becomes the current one; that of an earlier run goes.
void payReformed(Connection& cn, const QString& category, const QString& condition) {
    const QString table = common::SetTable("A058", category).name();
    const common::PersonKeys persons(
        cn,
        "select B0110+A0100 from " + common::SetTable("A001", category).name() + " where 1=1 " + condition);
    cn.Execute("delete from " + table + " where E5845='2006-07-01' and " + persons.condition());
    cn.Execute("update " + table + " set Status='0000000000' where left(Status,1)='1' and " +
               persons.condition());
    QStringList names, values;
    for (const auto& [name, value] : wageRecord(category)) {
        names << name;
        values << value;
    }
    cn.Execute("insert into " + table + "(B0110,A0100,ID,Status,Status2,E5845,E5881," + names.join(',') +
               ") select B0110,A0100,isnull((select max(w.ID) from " + table +
               " w where w.B0110+w.A0100=p.B0110+" + "p.A0100),0)+100,'1000000000','','2006-07-01',0," +
               values.join(',') + " from " + common::SetTable("A001", category).name() + " p where " +
               persons.condition());
}

// --- the procedures ---

struct Pass {
    const char *name, *categories;
    void (*work)(Connection&, const QString& category, const QString& condition);
};
constexpr std::array passes{
    Pass{"E0106", "A001 A022", checkGrades},
    Pass{"G0117", "A021", checkWorkerSteps},
    Pass{"E0175", "A001 A002 A021 A022", payProbation},
    Pass{"A058", "A001 A002 A021", payReformed},
};

// " and (…)" of whatever form callers give: " AND a=1 ", " where 1=1  AND a=1", or nothing.
QString following(const QString& condition) {
    QString text = condition.trimmed();
    for (const QString word : {"where", "and"})
        if (text.startsWith(word, Qt::CaseInsensitive) &&
            !text.mid(word.size(), 1).contains(QRegularExpression("\\w"))) {
            text = text.mid(word.size()).trimmed();
            break;
        }
    return text.isEmpty() ? QString() : " and (" + text + ")";
}

bool isFor(const char* categories, const QString& category) {
    return QString(categories).split(' ').contains(category);
}

// What to compute, for which category, and a condition on its persons.
ado::Recordset execStandard(Connection& cn, const QVariantList& arguments) {
    const QString name = arguments.value(0).toString().trimmed(),
                  category = arguments.value(1).toString().trimmed().toUpper(),
                  condition = following(arguments.value(2).toString()),
                  main = common::SetTable("A001", category).name();
    ado::Transaction all(cn);
    bool isKnown = false;
    const auto matches = [&](const char* other, const char* categories) {
        const bool found = name.compare(other, Qt::CaseInsensitive) == 0 && isFor(categories, category);
        isKnown = isKnown || found;
        return found;
    };
    for (const Rule& rule : rules())
        if (matches(rule.name, rule.categories) && !rule.values.isEmpty())
            cn.Execute("update " + main + " set " + rule.values + " where " +
                       (rule.where.isEmpty() ? "1=1" : rule.where) + condition);
    for (const Batch& batch : batches)
        if (matches(batch.name, "A002")) runBatch(cn, batch, condition);
    for (const Pass& pass : passes)
        if (matches(pass.name, pass.categories)) pass.work(cn, category, condition);
    for (const Record& record : firstRecords())
        if (matches(record.name, record.category)) addFirst(cn, record, condition);
    if (!isKnown) throw ado::Error(tsql::Refused, "套改中没有“" + name + "”（" + category + "）。");
    all.commit();
    return {};
}

// All who wait, or those of a condition. Whose post has no amount goes on waiting, and who retired after the
// reform has a result of his own.
ado::Recordset raiseRetired(Connection& cn, const QVariantList& arguments) {
    const QString
        post =
            "case when isnull(C0105,'')<>'' then C0105 when right(C0117,2) between '03' and '12' then "
            "'03'+right('0'+cast(cast(right(C0117,2) as int)-3 as varchar(2)),2) end",
        amount = "(select z.zjbz from ZZ_LTX_ZJBZ z where z.zw=" + post + ")";
    cn.Execute("update A001A003 set E0175=isnull(G0141,0)+" + amount + ",C0106=" + amount +
               ",A0160='2' where A0160='1' and (G0124 is null or G0124<'2006-07-01') and " + amount + ">0" +
               following(arguments.value(0).toString()));
    return {};
}

}  // namespace

void registerProcedures() {
    ado::registerProcedure("zz_vqxp_exec_standard", execStandard);
    ado::registerProcedure("zz_vqxp_main_ltx_calculate", raiseRetired);
}

}  // namespace reform
