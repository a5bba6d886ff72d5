// A wage business for 10,000 persons, against statements written for this one business.
#include "business/StandardRunner.h"

#include <QApplication>

#include "common/CurrentRows.h"
#include "common/Databases.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Holds a runner that is set up for one item, and the persons in ##Keys. The keys must be chosen
// before prepare, which reads them, and compute works on the rows that prepare made.
class Business {
  public:
    explicit Business(ado::Connection& cn) : cn_(cn), runner_(cn) {
        runner_.BusinessId = "1";
        runner_.BusinessItemName = "1、正常晋升工资";
        runner_.TypeId = "A001";
        runner_.Results = {{"A055", {"E5504", "E5507"}}};
    }
    // The first so many persons of the database.
    void choose(int persons) {
        // The table of a former choice goes first, since "select into" fails on a name that
        // exists.
        common::dropWorkTable(cn_, "##Keys");
        cn_.Execute(QString("select top %1 B0110+A0100 B0110A0100 into ##Keys from A001A001 order by ID")
                        .arg(persons));
    }
    void prepare() {
        // Serial names a work table of the former preparation, which would stay behind when the
        // runner gets its next one. It is empty as long as there is none.
        if (!runner_.Serial().isEmpty()) common::dropWorkTable(cn_, runner_.Serial());
        runner_.PersonTable = common::workTable("Persons");
        runner_.PrepareBusinessData("select B0110A0100 from ##Keys", "A055A001|A058A001|");
    }
    void compute() { runner_.RunStandardsAndFormulas("F1,S1,F4,", "A001", "##Keys"); }

  private:
    ado::Connection& cn_;
    business::StandardRunner runner_;
};

// They start from the row before the new one, since an officer computes as often as he likes.
void computeByHand(ado::Connection& cn) {
    // The whole computation is one transaction, with its help table made and dropped inside, so
    // the next run can create ##Steps again.
    ado::Transaction all(cn);
    cn.Execute("create table ##Steps(jb varchar(2),dc varchar(2),amount int,primary key(jb,dc))");
    // Turns the columns dc01 to dc14 into rows, so that a step can be joined by its code: 7
    // becomes '07' and takes its amount from dc07. Amounts of 0 or less get no row.
    for (int step = 1; step <= 14; ++step) {
        const QString code = QString("%1").arg(step, 2, 10, QChar('0'));
        cn.Execute("insert into ##Steps select jb,'" + code + "',dc" + code +
                   " from tjGwy_zwgz_new where dc" + code + ">0");
    }
    // E5504 is taken over from the person's order with the next lower ID, while the other values
    // are constants that fit this item in 2026 alone.
    cn.Execute(
        "update o set A5515='05',A5545='2026-1-1',E5504=(select top 1 f.E5504 from A055A001 f where "
        "f.B0110=o.B0110 and f.A0100=o.A0100 and f.ID<o.ID order by f.ID desc),E5507='2026',C5502=2026,"
        "E5511='17' from ##Keys k,A055A001 o where o.B0110+o.A0100=k.B0110A0100 and left(o.Status,1)='1'");
    // The step comes from the former row f: '06' plus 1 is 7, padded to '07', and '09' gives
    // '010', cut to '10'. With 410 for E5803 and 620 for the step, C5804 is 1030, and E5881 is 33
    // if f had 997. Where ##Steps has no such step, the left join yields null for the step and its
    // amounts.
    cn.Execute(
        "update w set E5804=s.dc,E5805=s.amount,C5804=w.E5803+s.amount,E5881=w.E5803+s.amount-f.C5804,"
        "E5845='2026-1-1' from ##Keys k inner join A058A001 w on w.B0110+w.A0100=k.B0110A0100 and "
        "left(w.Status,1)='1' left join A058A001 f on f.B0110=w.B0110 and f.A0100=w.A0100 and f.ID=(select "
        "max(e.ID) from A058A001 e where e.B0110=w.B0110 and e.A0100=w.A0100 and e.ID<w.ID) left join "
        "##Steps s on s.jb=w.E5806 and s.dc=right('0'+cast(f.E5804+1 as varchar(2)),2)");
    cn.Execute("drop table ##Steps");
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
    // More persons than are computed, since only those whom the rule finds are handed on.
    const testing::Installation installation(12'000);
    ado::Connection cn;
    installation.open(cn);
    // Only those who are due have a further step.
    cn.Execute("select B0110,A0100 into ##Chosen from A001A001 where B0110+A0100 in (" +
               cn.value("select LimitExpr from GZ_BusinessItem where BIName='1、正常晋升工资'").toString() +
               ")");
    // Switched after ##Chosen is filled: until here A001A001 means the table of the standard
    // database, from here on that of the calculation.
    cn.setDefaultDatabase(common::calculationDatabase);
    cn.Call("VQXP_IO_TRANS", {common::standardDatabase, "A001", "##Chosen", 1});

    Business business(cn);
    business.choose(10'000);
    // Brings both sides to the same start. Marked rows of the run before are deleted and the
    // current rows repaired first, so that the new rows are prepared upon the former ones and not
    // upon results.
    const auto prepare = [&] {
        for (const QString table : {"A055A001", "A058A001"}) {
            cn.Execute("delete from " + table + " where isnull(Status2,'')<>''");
            common::repairCurrentRows(cn, table);
        }
        business.prepare();
    };
    testing::compare("10,000 persons computed", {[&] { business.compute(); }, prepare},
                     {[&] { computeByHand(cn); }, prepare}, 3);
}
