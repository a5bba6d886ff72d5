/*
 * Builds a person's yearly assessment results from the A025 table of the person's category, and
 * writes an edited list back. Reading starts from a default result for each year and lays the
 * recorded ones over it, translating codes of the other category. Storing works in one
 * transaction: it deletes the years before the list, updates or inserts each listed year, and then
 * repairs the current-row marks. The server's clock, not the local one, decides which year is the
 * present.
 */
#include "newcomers/Assessments.h"

#include "common/CurrentRows.h"
#include "common/Records.h"

namespace newcomers {

namespace {

constexpr int firstYear = 2006;

QString tableOf(const Kind& kind, const char* set) {
    return common::SetTable(set, kind.category).name();
}
bool isCivil(const Kind& kind) {
    return std::string_view(kind.category) == "A001";
}

// Who came from another category was assessed by its codes: "22" there is "12" here.
QString resultFor(const Kind& kind, const QString& code) {
    constexpr auto otherCivil = "17", otherStaff = "29";
    // For a civil servant "22" becomes "12" and "29" becomes "17"; for others "13" becomes "23"
    // and "17" becomes "29". Codes that already have the right first digit, or are not two
    // characters long, stay as they are.
    if (code.size() != 2 || code.startsWith(isCivil(kind) ? '1' : '2')) return code;
    if (code[1] > '6') return isCivil(kind) ? otherCivil : otherStaff;
    return (isCivil(kind) ? "1" : "2") + code.right(1);
}

}  // namespace

QVector<Assessment> assessments(ado::Connection& cn, const Kind& kind, const common::PersonKey& person) {
    const QVariantList key{person.unit, person.person};
    const QDate start =
        cn.value("select A0141 from " + tableOf(kind, "A001") + " where B0110=? and A0100=?", key).toDate();
    QVector<Assessment> out;
    // A missing start date has year 0, so the list then begins in 2006. With a start in 2010 and a
    // present year of 2014 it holds 2010 to 2013; for someone who started this year it is empty.
    for (int year = std::max(firstYear, start.year()); year < ado::serverTime().date().year(); ++year)
        out << Assessment{year, isCivil(kind) ? "12" : "22"};
    // Of several in a year the last one holds.
    for (const ado::Row row : cn.Execute("select year(A2510),A2520 from " + tableOf(kind, "A025") +
                                             " where B0110=? and A0100=? and A2520<>'' order by A2510,ID",
                                         key))
        for (Assessment& each : out)
            if (each.year == row.integer(0)) each.result = resultFor(kind, row.text(1).trimmed());
    return out;
}

// What was recorded stays in its place, the present year too.
void store(ado::Connection& cn, const Kind& kind, const common::PersonKey& person,
           const QVector<Assessment>& assessments) {
    const common::SetTable set("A025", kind.category);
    // The condition ends in the bare year so that each statement can append its own comparison.
    // Its parameters are unit, person and year, in that order.
    const QString table = set.name(), own = " where B0110=? and A0100=? and year(A2510)";
    const auto ofYear = [&](int year) { return QVariantList{person.unit, person.person, year}; };
    const int first = assessments.isEmpty() ? ado::serverTime().date().year() : assessments.first().year;
    ado::Transaction transaction(cn);
    // A list that begins in 2010 removes 2006 to 2009. An empty list removes everything from 2006
    // up to last year. Later years are not deleted here, only updated or inserted.
    cn.Execute("delete from " + table + own + "<? and A2510>='2006-01-01'", ofYear(first));
    common::Records records(cn, set);
    for (const auto& [year, result] : assessments) {
        if (cn.value("select min(ID) from " + table + own + "=?", ofYear(year)).isValid()) {
            cn.Execute("update " + table + " set A2520=?" + own + "=?", QVariantList{result} + ofYear(year));
            continue;
        }
        const common::Values values{{"A2510", QDate(year, 12, 1)}, {"A2520", result}};
        // IDs are kept in the order of the years: a new 2010 goes before the first row of a later
        // year. Without such a row min(ID) is null, which becomes 0, and the record goes to the
        // end.
        const int later = cn.value("select min(ID) from " + table + own + ">?", ofYear(year)).toInt();
        if (later > 0)
            records.insertBefore(person, later, values);
        else
            records.add(person, values);
    }
    common::repairCurrentRows(cn, table);
    transaction.commit();
}

QVector<std::pair<QString, QString>> resultsOf(ado::Connection& cn, const Kind& kind) {
    QVector<std::pair<QString, QString>> out;
    // The same flag is bound twice and switches on one of the two halves: codes beginning with 1
    // for civil servants, the others for everybody else.
    for (const ado::Row row : cn.Execute(
             "select code,description from sr_codeitem where codeid='CC' and flag=0 and (code like '1%' "
             "and ?=1 or code not like '1%' and ?=0) order by code",
             {int(isCivil(kind)), int(isCivil(kind))}))
        out << std::pair(row.text(0).trimmed(), row.text(1).trimmed());
    return out;
}

}  // namespace newcomers
