/*
 * Gives tests an office with two open connections, a fixed server time and a temporary folder.
 * compute() works out wages for persons chosen by name on the calculation connection and saves
 * them to the buffers. report() then offers the persons of the category to SentPackages and stores
 * the packed bytes under file. Tests steer both through the public fields, which they set before
 * the call.
 */
#pragma once

#include <QTemporaryDir>
#include <stdexcept>

#include "business/CBusiness.h"
#include "common/Procedures.h"
#include "exchange/SentPackages.h"
#include "testing/Installation.h"

namespace testing {

// An office that computes wage businesses and reports them, on 9 March 2026.
class ReportingUnit {
  public:
    ReportingUnit() {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
        installation.open(cn);
        installation.open(calculation, "WageCalc");
    }
    // The time is set for the whole process and not for one connection, so it is put back for
    // whatever runs next.
    ~ReportingUnit() { ado::setServerTime({}); }

    // Answers how many were saved. "Typed": what the officer writes into the wage rows by hand, for whom.
    int compute(const QStringList& names, const QString& typed = {}, const QString& whom = {}) {
        auto settings = business::BusinessSettings::read(cn, id, item, "C001", category);
        settings.LimitExpr.clear();
        business::CBusiness business({calculation, cn, "SA"}, settings);
        const QString main = settings.mainTable().name();
        // The names become part of the query, as in ('何俊','李梅'), and so must be free of quotes.
        cn.Execute("select B0110,A0100 into ##chosen from " + main + " where A0101 in ('" +
                   names.join("','") + "')");
        business.choose("##chosen");
        // "select into" creates the table and fails where it exists, so it has to go before
        // compute() runs again.
        cn.Execute("drop table ##chosen");
        const QString persons = business.PersonScopeSql();
        business.InitSelectedPersons(persons);
        // Entered rows must be there before Calculate reads them; changed and typed values come
        // after it and before the saving.
        if (!entered.isEmpty()) calculation.Execute(entered);
        business.Calculate(persons);
        if (!changed.isEmpty()) calculation.Execute(changed);
        if (!typed.isEmpty())
            calculation.Execute("update " + settings.table("A058").name() + " set " + typed +
                                    " where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from " +
                                    main + " where A0101=?)",
                                {whom});
        return business.SaveToBuffers(persons).count;
    }
    int report() {
        return sent
            .report(category, "select B0110+A0100 from A001" + category,
                    [this](const QByteArray& packed) {
                        exchange::Package::store(packed, file);
                        return true;
                    })
            .count;
    }
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    // Declared first and so destroyed last, after the connections opened through it.
    Installation installation;
    ado::Connection cn, calculation;
    int id = 1;
    QString category = "A001", item = "1、正常晋升工资";
    QString entered;  // before the calculation, such as a new post
    QString changed;  // the same after it
    QTemporaryDir folder;
    QString file = folder.filePath("report");
    exchange::SentPackages sent{cn, "SA"};
};

// Grade, step and amount of a civil servant's current row that is settled: "22 06 646".
inline std::string wageOf(ado::Connection& cn, const QString& name) {
    const ado::Recordset row = cn.Execute(
        "select E5806,E5804,E5805 from A058A001 where left(Status,1)='1' and isnull(Status2,'')='' and B0110+A0100 in "
        "(select B0110+A0100 from A001A001 where A0101=?)",
        {name});
    // None or several rows answer "0 rows" or "2 rows", which no expected wage equals.
    if (row.RecordCount() != 1) return std::to_string(row.RecordCount()) + " rows";
    return (row.row().text(0) + " " + row.row().text(1) + " " + row.row().text(2)).toStdString();
}

// What some tables hold, to compare before and after.
inline QStringList rowsOf(ado::Connection& cn, const QStringList& tables) {
    QStringList out;
    for (const QString& table : tables) {
        const ado::Recordset all = cn.Execute("select * from " + table);
        for (const ado::Row row : all) {
            // The table's name leads the line, so equal rows of two tables stay apart.
            QStringList cells{table};
            for (int i = 0; i < int(all.columns().size()); ++i) cells << row.text(i);
            out << cells.join('|');
        }
    }
    // The queries ask for no order, so only sorted lists can be compared.
    out.sort();
    return out;
}

}  // namespace testing
