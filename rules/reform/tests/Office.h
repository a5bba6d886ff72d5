/*
 * Gives the reform tests a sample database with a filled-in request, and a way to compute a
 * person's next rise. Building an Office registers the procedures, sets the server's time, opens
 * the connection and fills the request. A test then edits rows through cn, runs the reform with cn
 * and request, and reads the results back with values(). nextRise() goes on from there with the
 * wage calculation, which needs a second connection besides cn.
 */
#pragma once

#include "business/CBusiness.h"
#include "common/PersonKeys.h"
#include "common/Procedures.h"
#include "files/Profile.h"
#include "reform/Procedures.h"
#include "reform/Reform.h"
#include "testing/Installation.h"

namespace testing {

// A person's wages after the next ordinary rise, or nothing for who isn't due.
inline std::string nextRise(const Installation& installation, ado::Connection& cn, const QString& category,
                            const QString& item, const QString& name, const QString& fields,
                            int businessId = 1) {
    ado::Connection calculation;
    installation.open(calculation, "WageCalc");
    const auto settings = business::BusinessSettings::read(cn, businessId, item, "C001", category);
    // The item's own LimitExpr decides who is due; the name only narrows that down.
    const common::PersonKeys due(cn, "select B0110+A0100 from A001" + category +
                                         " where A0101=" + common::quoted(name) + " and B0110+A0100 in (" +
                                         settings.LimitExpr + ")");
    if (due.isEmpty()) return {};
    business::CBusiness business({calculation, cn, "SA"}, settings);
    // A ## table of SQL Server outlives the statement and is visible to other connections. It is
    // dropped once choose() has run, as a second select into the same name would fail.
    cn.Execute("select B0110,A0100 into ##due from A001" + category + " where " + due.condition());
    business.choose("##due");
    cn.Execute("drop table ##due");
    business.InitSelectedPersons(business.PersonScopeSql());
    business.Calculate(business.PersonScopeSql());
    business.SaveToBuffers(business.PersonScopeSql());
    // The new wages are read from the buffer of A058, after SaveToBuffers, and not from A058
    // itself.
    const ado::Recordset wages = cn.Execute("select " + fields + " from " + settings.table("A058").buffer() +
                                            " where left(Status,1)='1' and " + due.condition());
    QStringList out;
    for (const ado::Row row : wages)
        for (size_t i = 0; i < wages.columns().size(); ++i) out << row.text(int(i));
    return out.join(' ').trimmed().toStdString();
}

// The sample in March 2026, and a request for all who wait in a category, with the settings as delivered.
struct Office {
    explicit Office(const QString& category) {
        common::registerProcedures();
        reform::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
        installation.open(cn);
        // The category comes first, because main() and delivered() build their names from it: A002
        // gives A001A002 and ST_2006_A002.
        request.category = category;
        request.persons = "select B0110+A0100 from " + main();
        request.rights = common::Rights::everything();
        request.entries = delivered("ST_2006_");
        request.sets = delivered("fillSubSetIds_");
        request.officer = "李梅";
    }
    // The time is set outside this object, so it would stay for the tests that follow if it
    // weren't cleared here.
    ~Office() { ado::setServerTime({}); }

    QString main() const { return "A001" + request.category; }
    // What the programs' folder says, until an office chooses otherwise.
    QString delivered(const QString& key) const {
        return files::Profile(TEST_FOLDER "/../../../programs/payreform/beside/suite.ini")
            .value("FILL_SUB_SETID", key + request.category);
    }
    // Of the person's current record in a set; without one of the main record.
    std::string values(const QString& name, const QString& fields, const QString& table = {}) {
        // The name is looked up in the main table and the record found by B0110+A0100, so the
        // other table needs no A0101.
        const ado::Recordset rows =
            cn.Execute("select " + fields + " from " + (table.isEmpty() ? main() : table) +
                           " where left(Status,1)='1' and B0110+A0100 in (select "
                           "B0110+A0100 from " +
                           main() + " where A0101=?)",
                       {name});
        QStringList out;
        for (const ado::Row row : rows)
            for (size_t i = 0; i < rows.columns().size(); ++i) out << row.text(int(i));
        // An empty field leaves two blanks in the middle but vanishes at the ends: an empty remark
        // after 20 and 05 gives "20 05".
        return out.join(' ').trimmed().toStdString();
    }
    std::string nextRise(const QString& item, const QString& name, const QString& fields, int business = 1) {
        // The qualifier is needed, since this member hides the free function of the same name.
        return testing::nextRise(installation, cn, request.category, item, name, fields, business);
    }

    Installation installation;
    ado::Connection cn;
    reform::Request request;
};

}  // namespace testing
