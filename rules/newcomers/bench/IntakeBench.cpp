// The wage of one person among 25,000, from the reform to the last order, against the statements and
// procedures that this takes for him, written out.
#include <QCoreApplication>

#include "common/Procedures.h"
#include "common/Tables.h"
#include "newcomers/Intake.h"
#include "postmove/clsBusiness.h"
#include "standards/Entry.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Holds the bare statements for one person, limited to him by own_. reform() works out the former
// wage and the new one and inserts the first wage record; compute() goes on from that record to
// the last order, so it has to run second.
class Statements {
  public:
    // own_ starts with a blank so that it can follow "where" or "and" directly, and it holds
    // quoted values instead of placeholders because procedures take it as text too.
    Statements(ado::Connection& cn, const common::PersonKey& person, const QString& folder)
        : cn_(cn),
          person_(person),
          folder_(folder),
          own_(" B0110=" + common::quoted(person.unit) + " and A0100=" + common::quoted(person.person)) {
        // Remembers the placement that stands in the row now: reform() empties these fields and
        // later writes them back from here.
        for (const char* field : {"E0106", "E0104", "E0105", "C0193", "C0192", "C0194", "E0103"})
            result_ << QString(field) + "=" +
                           common::quoted(cn.value("select " + QString(field) + " from A001A001 where" + own_)
                                              .toString());
    }
    void reform();
    void compute();

  private:
    // The condition is joined without brackets, so it must not hold a bare "or", which would reach
    // other persons; 1=1 keeps the "and" valid when there is none.
    void main(const QString& values, const QString& where = "1=1") {
        cn_.Execute("update A001A001 set " + values + " where " + where + " and" + own_);
    }
    void rule(const char* name) { cn_.Call("zz_vqxp_exec_standard", {name, "A001", " and" + own_}); }
    // The rows are dropped; only the time of the query counts.
    void read(const QString& fields) {
        cn_.Execute("select B0110,A0100," + fields + " from A001A001 where" + own_);
    }
    void formula(const char* list) {
        const common::PersonKeys keys(cn_, {person_});
        standards::run(cn_, list, "A001", keys.table());
    }
    void emptyBuffers() {
        for (const char* set : {"A004A001", "A007A001", "A055A001", "A058A001"})
            for (const char* buffer : {"GZ_", "GZ_CAL_"})
                cn_.Execute("delete from " + QString(buffer) + set + " where" + own_);
    }

    ado::Connection& cn_;
    const common::PersonKey person_;
    const QString folder_, own_;
    QStringList result_;
};

void Statements::reform() {
    ado::Transaction all(cn_);
    for (
        const char* values :
        {"C0101=2006-year(G0132)+1", "G0102=2006-year(dateadd(m,isnull(C0163,0),A0141))+1",
         "C0108=isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)", "G0110=G0102", "G0143=280", "G0108=340",
         "G0109=230", "C0116=null", "G0141=isnull(G0109,0)+isnull(G0110,0)+isnull(G0143,0)+isnull(G0108,0)",
         "C0104=isnull(C0191,0)-isnull(C0101,0)",
         "E0103=null,E0131=null,E0105=null,E0106=null,E0175=null,E0104=null,C0194=null,C0193=null,C0192=null,"
         "C0108=null,G0127=null"})
        main(values);
    read("C0300,C0400,C0117,C0118,G0132,C0410,C0418,C0299,C0409,C0191,C0101");
    // Splits C0117 and builds it again: 210 gives G0106 = 10 and G0105 = null, then 2 and 10 make
    // 210 once more.
    main("G0105=right(C0117,2),G0106=null", "C0117 like '1%'");
    main("G0106=right(C0117,2),G0105=null", "C0117 like '2%'");
    main("C0117='1'+G0105", "isnull(G0105,'')<>''");
    main("C0117='2'+G0106", "isnull(G0106,'')<>''");
    for (const char* name :
         {"C0101", "C0108", "C0105", "C0103", "C0107", "C0105H", "ZZ_JG_GWY_jbgz_STANDARDTABLEH"})
        rule(name);
    // Counts calendar years up to 2006, both ends included, from the date moved on by C0163
    // months: 1990-08-01 and 8 months make April 1991, so 2006-1991+1 = 16.
    main("G0102=2006-year(dateadd(m,isnull(C0163,0),A0141))+1");
    // With whole-number division the same case gives 17-0-1 = 16: a rest of 7 to 11 months takes
    // off one more year, a smaller rest none.
    main("G0110=2006-year(A0141)+1-isnull(C0163,0)/12-(isnull(C0163,0)%12)/7");
    // Has to follow G0110, which it adds: 230+17+280+340 = 867.
    main("G0141=isnull(G0109,0)+isnull(G0110,0)+isnull(G0143,0)+isnull(G0108,0)");
    main("C0108=isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)");
    main("C0108=C0108+1", "month(A0141)<7 and G0103=2.5");
    read("C0108,C0101,C0117,E0106,E0104,E0105,C0191,C0118,C0193,C0192,C0194");
    // Needed before E0175, which adds E0103 and E0105; both were set to null above and would count
    // as 0.
    main(result_.join(','));
    read("E0103,E0104,E0105,E0106,G0144");
    read("C0192,C0193,C0194,E0104,E0106,E0105,C0117,C0118");
    read("E0104,E0105,E0106,C0124,C0127,C0137,C0145");
    // With 6 months instead of 8, G0102 is 16 but G0110 is 17, so G0110 and the total both drop by
    // 1. One statement does both, as the condition no longer holds once G0110 is lowered.
    main("G0110=isnull(G0110,0)-1,G0141=isnull(G0141,0)-1", "G0110>0 and G0110=G0102+1");
    for (const char* education : {"04", "05", "06"})
        main("G0141=499", "left(G0144,2)='" + QString(education) + "' and G0106='13'");
    main("E0175=isnull(E0103,0)+isnull(E0105,0)");
    rule("E0175");
    main("C0106=isnull(E0175,0)-isnull(G0141,0)");
    for (const char* set : {"A055A001", "A058A001"})
        cn_.Execute("delete from " + QString(set) + " where" + own_);
    // ID 100 marks the record that compute() keeps; it deletes only those above.
    cn_.Execute(
        "insert into A055A001(A0100,B0110,ID,Status,A5510,A5515) select A0100,B0110,100,'1000000000',C0125,'01' from "
        "A001A001 where" +
        own_);
    for (const char* name : {"A004", "A007", "A058"}) rule(name);
    cn_.Execute("update A058A001 set E5881=0 where" + own_);
    formula("F9,");
    cn_.Execute("update A007A001 set E0727=null where E0727>='14' and" + own_);
    emptyBuffers();
    main("A0160='2'");
    all.commit();
}

void Statements::compute() {
    ado::Transaction all(cn_);
    for (const char* set : {"A055A001", "A058A001"}) {
        cn_.Execute("delete from " + QString(set) + " where ID>100 and" + own_);
        cn_.Execute("update " + QString(set) + " set Status='1000000000',Status2='' where" + own_);
    }
    cn_.Call("GT_JG_DataImport", {" and" + own_});
    // Made anew in each round, so connecting it is part of the measured time.
    postmove::clsBusiness library;
    library.setAppPath(folder_);
    library.setCn(&cn_);
    library.doConnectToMDB();
    library.doTransferJgGwyBusiness(person_.unit, person_.person, "A001");
    cn_.Call("GT_WageAndWageChange_BackFill",
             {"A001", " and a.B0110+a.A0100 in (" + common::quoted(person_.joined()) + ")"});
    const QString current = " where left(Status,1)='1' and" + own_;
    for (const char* set : {"A055A001", "A058A001"})
        cn_.Execute("update " + QString(set) + " set Status2='9,x,##x'" + current);
    formula("F6,");
    cn_.Execute("update A055A001 set M5510='李梅',M5511='2026-03-09'" + current);
    // Emptied first, so that the copies below are his only rows in the buffers; those come last in
    // order to hold what F6 and the updates left.
    emptyBuffers();
    for (const char* set : {"A055A001", "A058A001"})
        common::copyRows(cn_, set, "GZ_CAL_" + QString(set), "left(Status,1)='1' and" + own_);
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    const testing::Installation installation(25'000);
    ado::Connection cn, calculation;
    installation.open(cn);
    installation.open(calculation, "WageCalc");
    const auto settings = business::BusinessSettings::read(cn, 9, "12、工作调动人员工资确定", "C001", "A001");
    newcomers::Intake intake({calculation, cn, "SA", "李梅"}, settings, {"F9,", ",A055,A058,"});
    const ado::Recordset found =
        cn.Execute("select top 1 B0110,A0100 from A001A001 where C0117='210' order by ID desc");
    const common::PersonKey person{found.text("B0110"), found.text("A0100")};
    intake.take(person);
    // An empty Start says that he began neither after 2005 nor after 2006.
    intake.enter(person, {});
    const auto work = [&] {
        intake.reform();
        intake.compute();
    };
    // Must run before Statements is made, whose constructor reads the placement that this leaves
    // in the calculation database.
    work();
    Statements alone(calculation, person, installation.folder());
    testing::compare("the wage of one newcomer / its statements alone", {work}, {[&] {
                         alone.reform();
                         alone.compute();
                     }},
                     15);
}
