// Civil servants who are due, chosen and prepared for a business, against bare statements for the same rows.
#include <QCoreApplication>

#include "business/CBusiness.h"
#include "common/Databases.h"
#include "common/Procedures.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Used after a table name, so that the handwritten statements touch the same persons as the
// business. It needs ##due to exist on the server.
const QString due = " where B0110+A0100 in (select B0110+A0100 from ##due)";

// "select *" without a list of columns works only while a table has the same columns in the same
// order in both databases.
void chooseByHand(ado::Connection& cn) {
    ado::Transaction all(cn);
    for (const QString table : {"A001A001", "A007A001", "A055A001", "A058A001"})
        cn.Execute("insert into " + table + " select * from Wage.." + table + due);
    all.commit();
}

// Adds a new current row to each person's order and wage. The row is copied before the old one
// loses its Status, because the copy must keep the leading 1 and the filter would no longer find
// the row afterwards.
void prepareByHand(ado::Connection& cn) {
    ado::Transaction all(cn);
    for (const QString table : {"A055A001", "A058A001"}) {
        cn.Execute("select * into ##Rows from " + table + due + " and left(Status,1)='1'");
        cn.Execute("update ##Rows set ID=ID+100,Status2='hand'");
        cn.Execute("update " + table + " set Status='0000000000'" + due + " and left(Status,1)='1'");
        cn.Execute("insert into " + table + " select * from ##Rows");
        cn.Execute("drop table ##Rows");
    }
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    const testing::Installation installation(10'000);
    ado::Connection standard, calculation;
    installation.open(standard);
    installation.open(calculation, common::calculationDatabase);
    const auto settings = business::BusinessSettings::read(standard, 1, "1、正常晋升工资", "C001", "A001");
    std::optional<business::CBusiness> work;
    // The business is closed before its rows are deleted, so it never works on tables that were
    // emptied under it.
    const auto empty = [&] {
        work.reset();
        for (const char* table : {"A001A001", "A007A001", "A055A001", "A058A001"})
            calculation.Execute(QString("delete from ") + table);
    };
    const auto open = [&] {
        empty();
        work.emplace(business::CBusiness::Place{calculation, standard, "SA"}, settings);
    };
    // A first business is opened just to learn the version, before ##due is filled. Each later
    // choice passes this same version along with the same list.
    const QString asked = [&] {
        open();
        return work->version();
    }();
    // This table stays until the program ends, as the choices of both sides read it again in each
    // round.
    standard.Execute("select B0110,A0100 into ##due from A001A001 where B0110+A0100 in (" +
                     settings.LimitExpr + ")");
    const auto choose = [&] { work->choose("##due", asked); };
    // In each pair the second function restores what the first one needs: an open business without
    // persons here, and empty tables for the statements by hand.
    testing::compare("10,000 persons chosen", {choose, open}, {[&] { chooseByHand(calculation); }, empty}, 3);
    // Choosing belongs to the restoring part here, so that preparing starts from freshly copied
    // persons on both sides.
    testing::compare("10,000 persons prepared",
                     {[&] { work->InitSelectedPersons(work->PersonScopeSql()); },
                      [&] {
                          open();
                          choose();
                      }},
                     {[&] { prepareByHand(calculation); },
                      [&] {
                          empty();
                          chooseByHand(calculation);
                      }},
                     3);
}
