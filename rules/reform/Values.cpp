/*
 * Computes fields of the main record for whoever a condition selects, each value being a name, its
 * categories and a function that updates the table. Most are a single SQL statement; the probation
 * wage is worked out person by person from the standards and written back in one go. The condition
 * is put behind a finished where, so it is empty or begins with "and".
 */
#include "reform/Values.h"
#include "common/Names.h"
#include "reform/Probation.h"

namespace reform {

namespace {

void payProbation(ado::Connection& cn, const QString& category, const QString& condition) {
    const QString main = common::SetTable("A001", category).name(),
                  post = category == "A002"   ? "C0170"
                         : category == "A021" ? "G0114"
                                              : "C0117",
                  total = category == "A002" ? "I0114" : "E0175";
    // The difference counts month boundaries up to June 2006: a start on 20 January gives 5, one
    // on 31 December 2005 gives 6. The latter is still fresh except in A002.
    const int freshMonths = category == "A002" ? 5 : 6;
    standards::gzbz standards(cn);
    std::vector<QVariantList> rows;
    for (const ado::Row person :
         cn.Execute("select B0110,A0100," + post + ",G0144,C0123,datediff(m,A0141,'2006-06-30') from " +
                    main + " where " + post + " in " + probationPosts + condition)) {
        const int wage = probationWage(standards, {person.text(2), person.text(3).trimmed(), person.text(4),
                                                   person.integer(5) <= freshMonths});
        // The wage stands twice for the two fields of the update. Without a positive wage the
        // person's record stays as it is.
        if (wage > 0) rows.push_back({wage, wage, person.text(0), person.text(1)});
    }
    cn.WriteRows("update " + main + " set E0131=?," + total + "=? where B0110=? and A0100=?", rows);
}

// All years that a name means, where nobody typed them.
Value counted(const char* name, const char* categories) {
    return {
        name, categories, [=](ado::Connection& cn, const QString& category, const QString& condition) {
            QStringList values, due;
            for (const CountedYears& each : countedYears) {
                if (QString(each.name) != name || !QString(each.categories).contains(category)) continue;
                due << QString("%1 is null and %2 is not null").arg(each.field, each.since);
                values
                    << QString("%1=case when %2 then %3 else %1 end").arg(each.field, due.last(), each.count);
            }
            // A record is touched if at least one field is due, and the case in each assignment
            // keeps the others. At least one entry must match name and category, or the statement
            // has nothing to set.
            cn.Execute("update " + common::SetTable("A001", category).name() + " set " + values.join(',') +
                       " where A0141<'2006-07-01' and (" + due.join(" or ") + ")" + condition);
        }};
}

}  // namespace

// The brackets make the condition on persons hold for the whole of where, even one with an "or";
// where must not be empty.
Value statement(const char* name, const char* categories, const QString& values, const QString& where) {
    return {name, categories, [=](ado::Connection& cn, const QString& category, const QString& condition) {
                cn.Execute("update " + common::SetTable("A001", category).name() + " set " + values +
                           " where (" + where + ")" + condition);
            }};
}

const std::vector<Value>& valuesOfAll() {
    constexpr auto everybody = "A001 A002 A021 A022";
    // C0105 is listed by category because the post stands in different columns. C0106 is a
    // difference: 900 in E0175 and 474 in G0141 give 426.
    static const std::vector<Value> out{
        counted("C0101", everybody),
        counted("C0108", everybody),
        statement("C0105", "A001 A022", QString("C0105=") + rankOfCivilPost),
        statement("C0105", "A021", "C0105=G0114"),
        statement("C0105", "A002", "C0105=C0170"),
        {"E0175", everybody, payProbation},
        statement("C0106", "A003", "C0106=isnull(E0175,0)-isnull(G0141,0)", "isnull(E0175,0)>0"),
    };
    return out;
}

}  // namespace reform
