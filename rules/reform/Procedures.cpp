#include "reform/Procedures.h"

#include <QRegularExpression>

#include "common/Refuse.h"
#include "reform/Values.h"

namespace reform {

namespace {

// " and (…)" of whatever form callers give: " AND a=1 ", " where 1=1  AND a=1", or nothing.
QString following(const QString& condition) {
    static const QRegularExpression opening("^\\s*(where|and)\\b", QRegularExpression::CaseInsensitiveOption);
    const QString text = QString(condition).remove(opening).trimmed();
    return text.isEmpty() ? QString() : " and (" + text + ")";
}

// A name, the category and a condition on its persons.
ado::Recordset execStandard(ado::Connection& cn, const QVariantList& arguments) {
    const QString name = arguments.value(0).toString().trimmed(),
                  category = arguments.value(1).toString().trimmed().toUpper(),
                  condition = following(arguments.value(2).toString());
    ado::Transaction all(cn);
    bool isKnown = false;
    for (const auto* values :
         {&valuesOfAll(), &valuesOfGovernmentStaff(), &valuesOfInstitutionStaff(), &resultSets()})
        for (const Value& value : *values) {
            if (name.compare(value.name, Qt::CaseInsensitive) != 0 ||
                !QString(value.categories).split(' ').contains(category))
                continue;
            value.compute(cn, category, condition);
            isKnown = true;
        }
    if (!isKnown) common::refuse("套改中没有“" + name + "”（" + category + "）。");
    all.commit();
    return {};
}

// All who wait, or those of a condition. Whose post has no amount goes on waiting, and who retired after the
// reform has a result of his own.
ado::Recordset raiseRetired(ado::Connection& cn, const QVariantList& arguments) {
    const QString amount =
        QString("(select z.zjbz from ZZ_LTX_ZJBZ z where z.zw=isnull(nullif(C0105,''),%1))")
            .arg(rankOfCivilPost);
    cn.Execute("update A001A003 set E0175=G0141+" + amount + ",C0106=" + amount +
               ",A0160='2' where A0160='1' and G0141>0 and (G0124 is null or G0124<'2006-07-01') and " +
               amount + ">0" + following(arguments.value(0).toString()));
    return {};
}

}  // namespace

void registerProcedures() {
    ado::registerProcedure("zz_vqxp_exec_standard", execStandard);
    ado::registerProcedure("zz_vqxp_main_ltx_calculate", raiseRetired);
}

}  // namespace reform
