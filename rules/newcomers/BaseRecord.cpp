/*
 * Fills in the derived fields of a newcomer's main record: years counted up to 2006, former wages
 * and their totals, and the comparison of the present post with the one below it.
 * prepareBaseRecord builds a Preparation, whose run method counts years, works out pay by the
 * record's category, and then checks posts and compares years. The steps pass results to one
 * another through the record itself, since each change is written as SQL assignments that later
 * ones read. Which steps run is mostly decided by a snapshot of the values taken at the start. The
 * messages gathered on the way are returned to the caller.
 */
#include "newcomers/BaseRecord.h"

#include <QHash>
#include <algorithm>

#include "common/FieldModel.h"
#include "common/Tables.h"
#include "reform/Values.h"

namespace newcomers {

namespace {

constexpr auto reformYears = "C0108=isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)";
constexpr auto workerTotal = "G0141=isnull(G0121,0)+isnull(G0120,0)+isnull(G0122,0)+isnull(C0116,0)";
// Adding 0.49 before rounding lifts any fraction from 0.01 up to the next whole number and leaves
// whole amounts alone: 700 gives 300, while 701 gives 300.43, then 300.92, then 301. The cast
// keeps the division from being cut to an integer.
constexpr auto workerBonus =
    "G0122=round(cast(isnull(G0120,0)+isnull(G0121,0) as float)*3/7+0.49,0)";  // three sevenths
constexpr auto tenth = "C0130=round(cast(isnull(G0135,0) as float)*0.1+0.49,0)";

// What people on probation earned, by education, and those who learnt a trade.
const QHash<QString, int> byEducation{{"00", 635}, {"01", 570}, {"02", 530}, {"03", 530}, {"04", 499},
                                      {"05", 474}, {"06", 446}, {"07", 446}, {"11", 425}};
const QHash<QString, int> ofInstitutionWorkers{
    {"1011", 439}, {"1012", 450}, {"1021", 428}, {"1022", 439}, {"1023", 450}};
// Holds the same codes and amounts as the table for institutions, but is looked up separately, so
// a changed amount has to be entered in both.
const QHash<QString, int> ofOrganWorkers{
    {"1011", 439}, {"1022", 439}, {"1012", 450}, {"1023", 450}, {"1021", 428}};
// The variable part of a wage against its fixed one.
const QHash<QString, const char*> variableParts{
    {"12", "4/6"},     {"13", "4.1/5.9"}, {"14", "4.2/5.8"}, {"15", "4.3/5.7"}, {"16", "4.4/5.6"},
    {"17", "4.5/5.5"}, {"18", "4.6/5.4"}, {"19", "4.7/5.3"}, {"1A", "4.8/5.2"}, {"1B", "4.9/5.1"},
    {"1C", "5/5"},     {"1D", "3.5/6.5"}, {"1E", "3.8/6.2"}};

// A present post and the one held before it, which is one level below.
struct PostPair {
    const char *category, *now, *before;
    // When blank beside an accepted former post, it leads to a notice, except for army cadres.
    const char* held;   // for how many years the former one
    // SQL assignments, run together with the clearing of the former post when the pair is refused.
    const char* years;  // fields that go with it
    const char *notHigher, *missing;
    bool mayBeEqual;  // for an army cadre
};
// A category may have several rows, and each is checked by itself; comparePosts passes over the
// rows of other categories.
constexpr PostPair postPairs[]{
    {"A002", "C0146", "C0160", "C0199", "C0165=null,C0199=null",
     "现任管理人员职务不能低于或等于原任低一管理人员职务！", "请先输入管理人员现任职务！", true},
    {"A002", "C0147", "C0161", "C0102", "C0166=null,C0102=null",
     "现任专业技术人员职务不能低于或等于原任低一专业技术人员职务！", "请先输入专业技术人员现任职务！", false},
    {"A002", "C0149", "C0164", "C0109", "C0167=null,C0109=null",
     "现任工勤人员职务不能低于或等于原任低一工勤人员职务！", "请先输入工勤人员现任职务！", false},
    {"A001", "C0117", "C0118", "C0191", "C0104=null,C0191=null", "原任低一职务不能高于或等于现任职务！",
     "请先输入现任职务！", true},
    {"A021", "G0114", "C0122", "I0139", "C0104=null,I0139=null",
     "原任低一技术等级职务不能大于现任技术等级职务！", "请输入现任技术等级职务！", false},
};

// Whether a field has a value is asked of the record as it was typed; amounts follow from it as it is now.
class Preparation {
  public:
    Preparation(ado::Connection& cn, MainRecord& record, const Kind& kind)
        : cn_(cn), record_(record), kind_(kind), typed_(record.read()) {}
    QStringList run();

  private:
    QString typed(const char* field) const { return typed_.value(field).toString().trimmed(); }
    QString box(const char* field) const { return "“" + common::findField(cn_, field)->caption + "”"; }
    // The text "0" counts as not filled in, just like blanks. Since the snapshot does not follow
    // later changes, a field that was cleared meanwhile still counts as filled, and one just
    // calculated does not.
    bool has(const char* field) const { return !typed(field).isEmpty() && typed(field) != "0"; }
    bool hasAny(std::initializer_list<const char*> fields) const {
        return std::ranges::any_of(fields, [this](const char* field) { return has(field); });
    }
    void change(const QString& values, const QString& where = {}, const QVariantList& parameters = {}) {
        record_.change(values, where, parameters);
    }

    void countYears();
    void payCivilServant();
    void payOrganWorker();
    void payInstitutionStaff();
    void varyInstitutionWage();
    void totalInstitutionWage(const char* apprentice);
    void comparePosts();
    void compareYears();
    // Gives a null value when there is no code or no such column, so callers choose between
    // storing null and turning it into 0.
    QVariant formerWage(const char* table, const char* key, const QString& code, const QString& column) const;

    ado::Connection& cn_;
    MainRecord& record_;
    const Kind& kind_;
    const common::Values typed_;
    QStringList told_;
};

QStringList Preparation::run() {
    // An empty snapshot means there is nothing to work on, so no statement is run. The order below
    // matters: the pay steps use years from countYears, and compareYears subtracts years that
    // countYears and payOrganWorker have written, after comparePosts has removed refused posts.
    if (typed_.isEmpty()) return {};
    countYears();
    if (record_.table().category() == "A001") payCivilServant();
    if (record_.table().category() == "A021") payOrganWorker();
    if (record_.table().category() == "A002") payInstitutionStaff();
    comparePosts();
    compareYears();
    return told_;
}

void Preparation::countYears() {
    const bool isCivil = record_.table().category() == "A001";
    if (isCivil && has("G0132")) {
        // Both end years count: a date in 2003 gives 2006-2003+1 = 4. Dates from July 2006 on get
        // no years at all.
        change("C0101=2006-year(G0132)+1");
        change("C0101=null", "G0132>='2006-07-01'");
    }
    if (hasAny({"A0141", "C0163", "G0104"})) {
        // The months in C0163 push the start forward before its year is taken: October 1990 with 5
        // months becomes March 1991, which gives 16 years and not 17.
        change("G0102=2006-year(dateadd(m,isnull(C0163,0),A0141))+1", "A0141 is not null");
        change(reformYears);
    }
    for (const char* years : {"G0102", "C0101"})
        if (has(years)) change(QString(years) + "=null", "A0141>='2005-07-01'");
    // Runs after the clearing above, so a G0102 that was just set to null counts as 0 in C0108.
    if (has("G0103")) change(reformYears);
    for (const auto& [years, since] : {std::pair("C0155", "C0151"), {"C0153", "C0150"}, {"C0156", "C0152"}})
        if (has(since)) change(QString("%1=2006-year(%2)+1").arg(years, since));
    if (!isCivil) return;
    // With whole-number division, a rest of seven months or more costs one further year: 19 months
    // take off 1+1 = 2 years, 18 months only 1. A typed G0102 overrides the result in the next
    // step.
    if (hasAny({"A0141", "C0163", "G0104"}))
        change("G0110=2006-year(A0141)+1-isnull(C0163,0)/12-(isnull(C0163,0)%12)/7");
    if (has("G0102")) change("G0110=G0102");
    if (hasAny({"A0141", "C0163", "G0104", "G0102", "G0110", "G0109", "G0108", "G0143"}))
        change(reform::formerWage);
}

// Of a former standard. A step that the table has no column for has no amount.
QVariant Preparation::formerWage(const char* table, const char* key, const QString& code,
                                 const QString& column) const {
    // The column name is put together from typed text, so it is looked up first; a select of an
    // unknown column would fail. The code itself goes in as a parameter.
    if (code.isEmpty() || !common::hasColumn(cn_, table, column)) return {};
    return cn_.value("select " + common::bracketed(column) + " from " + table + " where " + key + "=?",
                     {code});
}

void Preparation::payCivilServant() {
    if (!hasAny({"C0117", "G0142", "G0144", "G0107"})) return;
    const QString post = typed("C0117");
    const QVariant probation =
        byEducation.contains(typed("G0144")) ? byEducation[typed("G0144")] : QVariant();
    if (hasAny({"C0117", "G0142"}))
        change("G0143=?", {}, {formerWage("tjGwy_zwgz", "zw", post, "dc" + typed("G0142")).toDouble()});
    if (has("G0107")) change("G0108=?", {}, {formerWage("tjGwy_jbgz", "jb", typed("G0107"), "c")});
    change("G0109=230,G0110=G0102");
    // The shared text has to end in an expression for this addition to be valid SQL, so keep that
    // in mind when changing reform::formerWage.
    change(QString(reform::formerWage) + "+isnull(C0116,0)");
    if (!hasAny({"G0144", "C0117"})) return;
    // Post 213 is paid by education alone: code "03" puts 530 into both C0116 and G0141, replacing
    // whatever total stood there. An education that is not in the table makes both null.
    if (post == "213")
        change("C0116=?,G0141=?,C0105=null", {}, {probation, probation});
    else
        change("C0116=null");
}

void Preparation::payOrganWorker() {
    if (has("G0120")) change(workerBonus, "isnull(G0120,0)<>0 or isnull(G0121,0)<>0");
    if (hasAny({"G0120", "G0121", "G0122", "G0116"})) change(workerTotal);
    if (has("G0115")) change("C0101=2006-year(G0115)+1");
    const QString grade = typed("G0114");
    const QString noParts = "G0117=null,G0120=null,G0121=null,G0122=null";
    // Text comparison follows the number order because the codes have four digits with leading
    // zeros.
    if (grade >= "0200" && grade <= "0205" && !typed("G0117").isEmpty()) {
        change("G0121=?,G0120=?", {},
               {formerWage("tjJggr_gwgz", "dj", grade, "djgz"),
                formerWage("tjJggr_gwgz", "dj", grade, "dc" + typed("G0117"))});
        // The bonus must be renewed before the total at the end of the method, which adds G0122.
        change(workerBonus, "isnull(G0120,0)<>0 or isnull(G0121,0)<>0");
    } else if (grade == "0206") {
        change("C0116=439,C0123=null," + noParts);
    } else if (grade == "0207") {
        const auto amount = ofOrganWorkers.constFind(typed("C0123"));
        change("C0116=?," + noParts, {}, {amount == ofOrganWorkers.constEnd() ? QVariant() : *amount});
        // For an unknown trade code C0116 has become null, and the method ends without forming the
        // total again. With "1012" the amount is 450, and as the other parts are null the total is
        // 450 too.
        if (amount == ofOrganWorkers.constEnd()) return;
    } else {
        return;
    }
    change(workerTotal);
}

void Preparation::varyInstitutionWage() {
    change(QString("G0136=round(cast(isnull(G0135,0)+isnull(C0130,0) as float)*") +
               variableParts.value(typed("C0134"), "3/7") + "+0.49,0)",
           "isnull(G0135,0)<>0");
}

void Preparation::totalInstitutionWage(const char* more) {
    // The caller's text lands inside the round call, so it must begin with "+" and be a sum of
    // further fields. They are rounded up together with the wage parts.
    change(QString("C0168=round(isnull(G0135,0)+isnull(G0136,0)+isnull(C0130,0)") + more + "+0.49,0)");
}

void Preparation::payInstitutionStaff() {
    // These are the typed values; amounts written further down do not alter which branches are
    // taken. The blocks follow one another, and where several apply the last total written to
    // C0168 stands.
    const QString post = typed("C0170"), learns = typed("C0123"), education = typed("G0144");
    const bool onProbation = QStringList{"0207", "0206", "0310", "0105"}.contains(post);
    if (has("C0134")) {
        varyInstitutionWage();
        totalInstitutionWage("+isnull(I0141,0)+isnull(C0116,0)");
    }
    if (has("C0170")) {
        // Only an empty C0128 is filled; a chosen value is kept.
        change("C0128=?", "isnull(C0128,'')=''",
               {post.startsWith("03")   ? "11"
                : post.startsWith("02") ? "13"
                                        : "12"});
        // A code missing from its table yields 0, just as a post without a fixed amount does, and
        // then nothing is written.
        const int amount = post == "0105" || post == "0310" ? byEducation.value(education)
                           : post == "0206"                 ? 439
                           : post == "0207"                 ? ofInstitutionWorkers.value(learns)
                                                            : 0;
        if (amount > 0) change("C0116=?,C0168=?", {}, {amount, amount});
    }
    if (!has("G0144") && has("C0123") && post != "0207") change("C0123=null");

    // Keeps the two ways of being paid apart: on probation the regular wage parts are emptied,
    // otherwise the probation amount and the trade are emptied and the total is formed without
    // them.
    const auto settle = [&] {
        if (onProbation) return change("G0135=null,G0136=null,C0130=null,C0131=null");
        change("C0116=null,C0123=null");
        totalInstitutionWage("+isnull(I0141,0)");
    };
    if (has("G0135")) {
        if (!onProbation) {
            // The condition recalculates the tenth only for those who already have one; nobody
            // gains it by having a G0135. It comes before the variable part, which is worked out
            // from both.
            change(tenth, "isnull(G0135,0)<>0 and isnull(C0130,0)<>0");
            varyInstitutionWage();
        }
        settle();
    }
    if (has("G0136")) settle();
    if (has("C0130")) {
        if (onProbation) {
            // On probation the tenth is taken of C0116 instead: 439 gives 43.9, then 44.39, then
            // 44. The statement after this branch then makes C0168 44+439 = 483.
            change("G0135=null,G0136=null,C0131=null,C0130=round(cast(isnull(C0116,0) as float)*0.1+0.49,0)");
        } else {
            if (has("C0170")) change(tenth, "isnull(G0135,0)<>0 and isnull(C0130,0)<>0");
            varyInstitutionWage();
            // Asks the record as it is now, not the snapshot, because settle may have cleared
            // C0116 since.
            if (record_.text("C0116").isEmpty()) change("C0116=null,C0123=null");
            totalInstitutionWage("+isnull(C0116,0)+isnull(I0141,0)");
        }
        change("C0168=isnull(C0130,0)+isnull(C0116,0)", "isnull(C0116,0)>40");
    }
    // The typed values decide whether this runs, but the sum reads the present ones, so a cleared
    // C0116 adds 0.
    if (hasAny({"C0116", "I0141"})) totalInstitutionWage("+isnull(C0116,0)+isnull(I0141,0)");
}

void Preparation::comparePosts() {
    // The last two digits rise as the rank falls. With a present post ending in 05, a former one
    // in 06 is right (1), 07 is too far below (2), and 05 (0) passes only for an army cadre in a
    // pair that allows it.
    const auto level = [](const QString& post) { return post.right(2).toInt(); };
    for (const PostPair& pair : postPairs) {
        const QString now = typed(pair.now), before = typed(pair.before);
        if (record_.table().category() != pair.category || !has(pair.before)) continue;
        const int below = level(before) - level(now);
        const char* wrong = nullptr;
        // Must be asked first, since an empty code would count as level 0. Only an army cadre in
        // A001 may leave the present post out.
        if (now.isEmpty())
            wrong = pair.mayBeEqual && kind_.isArmyCadre() && record_.table().category() == "A001"
                        ? nullptr
                        : pair.missing;
        else if (below > 1)
            wrong = "原任低职务不能与现任职务相差两级或两级以上！";
        else if (below < 1 && !(below == 0 && pair.mayBeEqual && kind_.isArmyCadre()))
            wrong = pair.notHigher;
        // An accepted pair is left unchanged, at most with a notice; a refused one loses the
        // former post and its years in the record, beside the message.
        if (!wrong) {
            if (!has(pair.held) && !kind_.isArmyCadre())
                told_ << QString("没有填写%1，%2对套改结果不起作用。").arg(box(pair.held), box(pair.before));
            continue;
        }
        told_ << wrong;
        change(QString(pair.before) + "=null," + pair.years);
    }
}

// By how many years the former post was held longer. Without such a post there are none.
void Preparation::compareYears() {
    struct Years {
        const char *category, *longer, *before, *now, *formerPost;
    };
    for (const Years& years : {Years{"A001", "C0104", "C0191", "C0101", "C0118"},
                               {"A021", "C0104", "I0139", "C0101", "C0122"},
                               {"A002", "C0165", "C0199", "C0153", "C0160"},
                               {"A002", "C0167", "C0109", "C0156", "C0164"},
                               {"A002", "C0166", "C0102", "C0155", "C0161"}}) {
        if (record_.table().category() != years.category) continue;
        // Looks at the record itself, so it also applies to a former post that comparePosts has
        // just removed.
        if (QString(years.category) == "A002")
            change(QString("%1=null,%2=null").arg(years.longer, years.before),
                   QString("isnull(%1,'')=''").arg(years.formerPost));
        // Held for 6 years against 4 in the present post gives 2. If the former figure is not the
        // greater one, the condition fails and the field keeps its value.
        if (hasAny({years.before, years.now}))
            change(QString("%1=isnull(%2,0)-isnull(%3,0)").arg(years.longer, years.before, years.now),
                   QString("isnull(%1,0)>isnull(%2,0)").arg(years.before, years.now));
    }
}

}  // namespace

// The record is changed by the time this returns. An empty list means that there was nothing to
// tell, or no record to work on.
QStringList prepareBaseRecord(ado::Connection& cn, MainRecord& record, const Kind& kind) {
    return Preparation(cn, record, kind).run();
}

}  // namespace newcomers
