/*
 * Turns the codes of a person's record into a table, a column and a key, and reads the amount from
 * the database. Look-ups end in amount, which remembers what it read for the life of the object,
 * so changes to the tables show only in a new one. A raise is applied after that, to the
 * remembered whole yuan, so one entry serves every rate. Only the fixed probation scale and the
 * code of a technical grade need no table.
 */
#include "standards/gzbz.h"

#include <cmath>

#include "common/Tables.h"
#include "standards/RaiseRate.h"
#include "standards/StaffKinds.h"

namespace standards {

namespace {

int raised(int amount, const QString& rate) {
    return standards::raised(amount, raiseRate(rate).value_or(0));
}

// The name of a column that is numbered: "07" is 7.
QString numbered(const QString& step) {
    return step.startsWith('0') ? step.right(1) : step;
}

// Pads one character only: "5" becomes "05", while "12" and an empty text stay as they are.
QString twoDigits(const QString& code) {
    return code.size() == 1 ? "0" + code : code;
}

}  // namespace

// Table, column and condition become part of the statement's text; the keys are bound to its
// question marks in order. A column may be made from a person's step, so it is looked up in the
// table before it gets into a statement.
int gzbz::amount(const QString& table, const QString& column, const QString& condition,
                 const QVariantList& keys) {
    QString entry = table + "/" + column;
    if (!columns_.contains(entry)) columns_[entry] = common::hasColumn(cn_, table, column);
    if (!columns_[entry]) {
        // The missing column is remembered, but the table is asked for again each time, so every
        // look-up in a missing table throws, not just the first.
        if (!common::hasTable(cn_, table))
            throw std::runtime_error("缺少工资标准，请与系统管理员联系（" + table.toStdString() + "）。");
        return 0;  // a step beyond the last one
    }
    // The condition isn't part of the remembered name. Look-ups with the same table and column
    // must therefore use the same condition, or one would get the other's amount.
    for (const QVariant& key : keys) entry += "/" + key.toString();
    const auto found = known_.constFind(entry);
    if (found != known_.constEnd()) return *found;
    const double value =
        cn_.value("select top 1 " + common::bracketed(column) + " from " + table + " where " + condition,
                  keys)
            .toDouble();
    // With the default rounding mode halves go to the even number: 462.5 becomes 462 and 463.5
    // becomes 464. An amount of 0 is remembered like the others.
    return known_[entry] = int(std::nearbyint(value));
}

int gzbz::GetJgGwyZwgzStandard(const QString& post, const QString& leading) {
    return amount(leading == "1" ? "ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE" : "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE",
                  "ldbz", "zw=?", {post});
}

// The quotes belong to the names of the columns.
int gzbz::GetJgGwyJbgzStandard(const QString& grade, const QString& step) {
    return amount("ZZ_JG_GWY_JBGZ_STANDARDTABLE", '"' + twoDigits(step) + '"', "jb=?", {twoDigits(grade)});
}

// The column is one above the whole part of the step: "2" and "2.7" both read column 3. A step
// that is no number gives 0 without a look-up.
int gzbz::GetJgJsgrGwgzStandard(const QString& technicalGrade, const QString& step) {
    bool isNumber = false;
    const double number = step.trimmed().toDouble(&isNumber);
    return isNumber ? amount("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE",
                             QString::number(int(std::floor(number)) + 1), "JSDJ=?", {technicalGrade})
                    : 0;
}

int gzbz::GetJgJsgrJsdjgzStandard(const QString& technicalGrade) {
    return amount("ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE", "20", "JSDJ=?", {technicalGrade});
}

int gzbz::GetJgPtgrGwgzStandard(const QString& step) {
    return amount("ZZ_JG_PTGR_GW_STANDARDTABLE", numbered(step));
}

int gzbz::GetSyGlryGwgzStandard(const QString& post, bool marked, const QString& raise) {
    const int found = amount("ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE", marked ? "dzyw" : "GZBZ", "zw=?", {post});
    return marked ? found : raised(found, raise);
}

int gzbz::GetSyZyjsryGwgzStandard(const QString& post, bool marked, const QString& raise) {
    const int found =
        amount("ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE", marked ? "dzyw" : "gzbz", "[岗位]=?", {post});
    return marked ? found : raised(found, raise);
}

int gzbz::GetSyGrGwgzStandard(const QString& post, bool marked, const QString& raise) {
    const int found = amount("ZZ_03_SYDW_GRJBGZ_STANDARDTABLE", marked ? "dzyw" : "gwgz", "zw=?", {post});
    return marked ? found : raised(found, raise);
}

// The zero in front makes an empty scale 0 instead of an error and leaves "07" at 7. The cast lets
// that 7 find a row whether it is stored as 7 or 07.
int gzbz::scaleWage(const QString& table, const QString& scale, const QString& raise) {
    bool isNumber = false;
    const int number = ("0" + scale.trimmed()).toInt(&isNumber);
    return isNumber ? raised(amount(table, "gzbz", "cast(xj as int)=?", {number}), raise) : 0;
}

int gzbz::GetSyGlZyjsXjgzStandard(const QString& scale, const QString& raise) {
    return scaleWage("ZZ_01_SYDW_GLRY_XJGZ", scale, raise);
}

int gzbz::GetSyGrXjgzStandard(const QString& scale, const QString& raise) {
    return scaleWage("ZZ_03_SYDW_GR_XJGZ", scale, raise);
}

// Only the last two digits of the post grade count, and each kind has its own row codes: 212 of
// kind 22 becomes row 22, 107 of kind 21 becomes 0306, and 107 of kind 23 would be 0206. Kind 24
// has one row whatever the grade.
int gzbz::GetSyGwgzStandard(const QString& kind, const QString& postGrade, bool marked,
                            const QString& raise) {
    if (kind == "24") return GetSyGrGwgzStandard("0205", marked, raise);
    bool isNumber = false;
    const int grade = ("00" + postGrade).right(2).toInt(&isNumber);
    if (!isNumber) return 0;
    if (kind == "22") return GetSyZyjsryGwgzStandard(QString::number(grade + 10), marked, raise);
    const QString row = QString("%1").arg(grade - 1, 2, 10, QChar('0'));
    return kind == "21" ? GetSyGlryGwgzStandard("03" + row, marked, raise)
                        : GetSyGrGwgzStandard("02" + row, marked, raise);
}

int gzbz::GetSyXjgzStandard(const QString& kind, const QString& scale, const QString& raise) {
    // Compared as text: 21 and 22 come before "23" and share a scale table, 23 and 24 use the
    // workers' one.
    return kind < QString("23") ? GetSyGlZyjsXjgzStandard(scale, raise) : GetSyGrXjgzStandard(scale, raise);
}

QString gzbz::technicalGrade(const QString& grade) {
    bool isNumber = false;
    const int number = ("0" + grade.trimmed()).toInt(&isNumber);
    // The codes run against the grades: 5 gives 0200 and 1 gives 0204. An empty grade counts as 0
    // and gives 0205; what is no number gives an empty text.
    return isNumber ? "020" + QString::number(5 - number) : QString();
}

// The degree doesn't change the wage of a probation.
int gzbz::GetProbationWage(const QString& kind, const QString& education, const QString&, bool fixedScale,
                           double raise) {
    // Here the first two digits of the education alone decide: "03" gives 820, "07" gives 680,
    // "08" gives 666. Neither the kind of staff nor the raise matters.
    if (fixedScale) {
        bool isNumber = false;
        const int level = education.left(2).toInt(&isNumber);
        return !isNumber    ? 0
               : level <= 3 ? 820
               : level == 4 ? 790
               : level == 5 ? 755
               : level <= 7 ? 680
                            : 666;
    }
    const StaffKind* staff = staffKind(kind);
    if (!staff || !staff->isOnProbation()) return 0;
    // The kind is searched for with its quotes, so that it matches a whole quoted entry of the
    // list in rylb and not a part of a longer one. A row without xl fits every education.
    const int found =
        amount("zz_syq", "syqgz", "charindex(?,rylb)>0 and (isnull(xl,'')='' or charindex(?,xl)>0)",
               {"'" + QString(staff->paid) + "'", education.trimmed()});
    return standards::raised(found, raise);
}

}  // namespace standards
