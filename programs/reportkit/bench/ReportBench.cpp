// The register of 10,000 civil servants and the wages of 10,000 persons of institutions.
#include <QApplication>
#include <QTemporaryDir>

#include "common/Procedures.h"
#include "reportkit/Correction.h"
#include "reportkit/Register.h"
#include "standards/RaiseRate.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/PlainWorkbook.h"

using namespace reportkit;

// Each comparison sets the program's own code against a plain way to the same result, on one
// generated database.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    // The folder goes away at the end, with the workbooks of both sides.
    const QTemporaryDir folder;
    const testing::Installation installation(10'000, 10'000);
    ado::Connection cn;
    installation.open(cn);
    Order order;
    order.viewer = {&cn, "SA", common::Rights::everything(), {}};
    order.AppPath = application.applicationDirPath() + "/../bin";
    order.UnitCode = "01";
    order.year = 2025;

    // Gives the library's side its values. It is built outside the measured functions, so that
    // side runs its own queries instead.
    const Register lines(order);
    const auto readAndWrite = [&] {
        const QString unit = " where B0110 like '01%' and left(Status,1)='1' order by B0110,A0100,ID";
        // Each text holds the columns and the table; the condition on the unit completes the
        // statement.
        for (const char* fields : {"A0101,A0111,A0107,E0122,C0125 from A001A001", "C0716 from A007A001",
                                   "E5831,E5803,E5805,C5801 from A058A001"})
            cn.Execute("select B0110+A0100," + QString(fields) + unit);
        cn.Execute(
            "select B0110+A0100,A2510,A2520 from A025A001 where B0110 like '01%' and "
            "A2510>='2023-01-01' order by B0110,A0100,ID");
        testing::writeByLibrary(folder.filePath("library.xlsx").toUtf8(), lines.count(),
                                [&](int line) { return lines.values(line); });
    };
    // The register is built anew in each run, so that its reading counts as well.
    testing::compare("register of 10,000 persons",
                     {[&] { Register(order).save("", folder.filePath("ours.xlsx")); }}, {readAndWrite});

    // Generated staff wait for the reform: here they get a grade and a scale.
    cn.Execute("delete from A058A002");
    // ID 100 gives post 202 and scale 02, ID 1300 post 201 and scale 14. The remainders keep posts
    // within 201 to 213 and scales within 01 to 60.
    cn.Execute(
        "insert into A058A002(B0110,A0100,ID,Status,C5806,I5808) select B0110,A0100,100,'1000000000',"
        "'2'+right('0'+cast(ID/100%13+1 as varchar(2)),2),right('0'+cast(ID/100%60+1 as varchar(2)),2) "
        "from A001A002");
    // Puts wrong amounts back after a run. Otherwise the next one would find the wages corrected
    // and have nothing to change.
    const auto forget = [&] { cn.Execute("update A058A002 set I5807=1,I5809=1,C5804=2,C5877=2"); };
    // The same effect by one statement of somebody who knows the tables.
    const auto update = [&] {
        const QString rate = standards::raiseRateSql("m.C9539");
        // Posts 15 and 16 take the amount of dzyw as it stands, without the raise; the scale is
        // raised for all.
        const QString post = "case when isnull(m.A8100,'') in ('15','16') then p.dzyw else " +
                             standards::raisedSql("p.gzbz", rate) + " end",
                      scale = standards::raisedSql("s.gzbz", rate);
        // The table of posts counts from 11: post 202 is looked up as 02 + 10 = 12. A post or
        // scale without a standard drops out by the inner joins, and open wage business by the
        // last two conditions, so these wages stay as they are.
        cn.Execute(
            "update w set I5807=" + post + ",I5809=" + scale + ",C5804=" + post + "+" + scale +
            ",C5877=" + post + "+" + scale +
            "+isnull(w.C5865,0)+isnull(w.C5866,0)+isnull(w.C5868,0)+isnull(w.C5869,0) from A058A002 w "
            "inner join A001A002 m on m.B0110=w.B0110 and m.A0100=w.A0100 inner join "
            "ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE p on p.[岗位]=cast(cast(right(w.C5806,2) as int)+10 as "
            "varchar(2)) inner join ZZ_01_SYDW_GLRY_XJGZ s on s.xj=w.I5808 where left(w.Status,1)='1' and "
            "w.B0110 like '01%' and isnull(w.Status2,'')='' and w.B0110+w.A0100 not in (select B0110+A0100 "
            "from GZ_A055A002)");
    };
    testing::compare("correction of 10,000 wages", {[&] { Correction(order).write(); }, forget},
                     {update, forget});
}
