#include "newcomers/Assessments.h"

#include <QMap>

namespace newcomers {

namespace {

constexpr int firstYear = 2006;

QString tableOf(const Kind& kind, const char* set) {
    return common::SetTable(set, kind.category).name();
}
bool isCivil(const Kind& kind) {
    return std::string_view(kind.category) == "A001";
}

}  // namespace

QVector<Assessment> assessments(ado::Connection& cn, const Kind& kind, const common::PersonKey& person) {
    const QVariantList key{person.unit, person.person};
    const QDate start =
        cn.value("select A0141 from " + tableOf(kind, "A001") + " where B0110=? and A0100=?", key).toDate();
    QVector<Assessment> out;
    for (int year = std::max(firstYear, start.year()); year < ado::serverTime().date().year(); ++year)
        out << Assessment{year, isCivil(kind) ? "12" : "22"};
    // Of several in a year the last one holds.
    for (const ado::Row row : cn.Execute("select year(A2510),A2520 from " + tableOf(kind, "A025") +
                                             " where B0110=? and A0100=? and A2520<>'' order by A2510,ID",
                                         key))
        for (Assessment& each : out)
            if (each.year == row.integer(0)) each.result = row.text(1).trimmed();
    return out;
}

void store(ado::Connection& cn, const Kind& kind, const common::PersonKey& person,
           const QVector<Assessment>& assessments) {
    const QString table = tableOf(kind, "A025"), own = " where B0110=? and A0100=?";
    const QVariantList key{person.unit, person.person};
    ado::Transaction transaction(cn);
    cn.Execute("delete from " + table + own + " and A2510>='2006-01-01'", key);
    if (!assessments.isEmpty()) cn.Execute("update " + table + " set Status='0000000000'" + own, key);
    int id = cn.value("select max(ID) from " + table + own, key).toInt();
    std::vector<QVariantList> rows;
    for (const Assessment& each : assessments)
        rows.push_back({person.unit, person.person, id += 100,
                        each.year == assessments.last().year ? "1000000000" : "0000000000", each.result,
                        QDate(each.year, 12, 1)});
    if (!rows.empty())
        cn.WriteRows("insert into " + table + "(B0110,A0100,ID,Status,A2520,A2510) values(?,?,?,?,?,?)",
                     rows);
    transaction.commit();
}

QVector<std::pair<QString, QString>> resultsOf(ado::Connection& cn, const Kind& kind) {
    QVector<std::pair<QString, QString>> out;
    for (const ado::Row row : cn.Execute(
             "select code,description from sr_codeitem where codeid='CC' and flag=0 and (code like '1%' "
             "and ?=1 or code not like '1%' and ?=0) order by code",
             {int(isCivil(kind)), int(isCivil(kind))}))
        out << std::pair(row.text(0).trimmed(), row.text(1).trimmed());
    return out;
}

}  // namespace newcomers
