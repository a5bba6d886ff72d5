/*
 * Steps shared by the kinds of staff, each working on the run it is given. They clear out persons
 * who can't be reformed, correct or count years, and set former wages in the main records; later
 * ones carry results into other sets and sign the orders. The years and amounts have to stand in
 * the main record before the later steps copy them out. Rows must exist in a set before its
 * entries can fill them, so inserts come first.
 */
#include "reform/StaffReform.h"

#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "reform/Probation.h"
#include "reform/Values.h"
#include "standards/Entry.h"

namespace reform {

Work computed(const char* name) {
    return [name](Run& run) { run.compute(name); };
}

Work changed(const QString& values, const QString& where) {
    return [=](Run& run) { run.change(values, where); };
}

void leaveOutBusy(Run& run) {
    const auto has = [&](const QString& table, const QString& condition) {
        return "B0110+A0100 in (select B0110+A0100 from " + table + " where " + condition + ")";
    };
    run.leaveOut(has(run.set("A058").name(), "E5845>'2006-07-01'"), "已有套改以后的工资记录");
    run.leaveOut(has(run.set("A055").buffer(), "M5504='2'"), "工资变动已上报，正在审批");
}

// With G0110=11 and G0102=10 both G0110 and G0141 fall by 1; a null G0141 stays null. A second
// call finds the years equal and does nothing.
void correctFormerYears(Run& run) {
    run.change("G0110=isnull(G0110,0)-1,G0141=G0141-1",
               "isnull(G0110,0)>0 and isnull(G0110,0)=isnull(G0102,0)+1");
}

void countYears(Run& run) {
    // Both the first and the last calendar year count: a start in March 1990 gives 2006-1990+1=17.
    // Twelve months in C0163 move the start to 1991 and give 16.
    run.change("G0102=2006-year(dateadd(m,isnull(C0163,0),A0141))+1", "A0141 is not null");
    if (run.main().category() == "A001") {
        // For whole months, the rest after full years counts as a year from seven on: 20 months
        // take off 1+8/7=2 years, 18 take off 1+6/7=1.
        run.change("G0110=2006-year(A0141)+1-isnull(C0163,0)/12-(isnull(C0163,0)%12)/7");
        run.change(formerWage);
    }
    // Needs the G0102 written above. Setting the field anew also keeps the addition below from
    // piling up when the step is repeated.
    run.change("C0108=isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)");
    // Half a year counts for who began in the first half of one.
    run.change("C0108=C0108+1", "month(A0141)<7 and G0103=2.5");
}

// Unless whole codes are asked for, '0412' counts as '04' and gives 499. The condition is joined
// without brackets, so one with an "or" must bring its own.
void setFormerWage(Run& run, const QString& where) {
    const QString education = run.options().wholeEducation ? "rtrim(G0144)" : "left(G0144,2)";
    run.change("G0141=case " + education + " when '04' then 499 when '05' then 474 else 446 end",
               education + " in('04','05','06')" + (where.isEmpty() ? QString() : " and " + where));
}

void clearBuffers(Run& run) {
    for (const QString& table : common::tablesOfCategory(run.cn(), run.main().category()))
        if (table.startsWith("GZ_", Qt::CaseInsensitive))
            run.cn().Execute("delete from " + table + " where " + run.persons());
}

bool fillsResults(const QString& entries, const QString& sets) {
    return !entries.trimmed().isEmpty() && common::setIds(sets).size() >= 2;
}

void fillResults(Run& run) {
    const QStringList sets = common::setIds(run.request().sets);
    const QString entries = run.request().entries.trimmed(), main = run.main().name();
    if (!fillsResults(entries, run.request().sets)) return;
    for (const QString& id : sets) {
        if (id == "A001" || id == "A025") continue;  // persons and assessments aren't results
        const QString table = common::SetTable(id, run.main().category()).name();
        // A row without a date is read as 1900, so that it is deleted too; a comparison with null
        // would let it stay. The delete may take a person's current row, hence the repair after
        // it.
        if (run.main().category() == "A002" && (id == "A055" || id == "A058")) {
            // Allowances stay in the record of an earlier run.
            run.cn().Execute("delete from " + table + " where " + run.persons() +
                             (id == "A058" ? " and isnull(E5845,'1900-01-01')<>'2006-07-01'" : ""));
            common::repairCurrentRows(run.cn(), table, "select B0110A0100 from " + run.personTable());
        }
        // No condition on persons is needed here, because the main table holds just those of the
        // run.
        run.cn().Execute("insert into " + table +
                         "(B0110,A0100,Status,Status2,ID) select B0110,A0100,'1000000000',Status2,100 from " +
                         main + " where B0110+A0100 not in (select B0110+A0100 from " + table + ")");
    }
    standards::run(run.cn(), entries, run.main().category(), run.personTable());
}

void tellNewcomer(Run& run) {
    const QString main = run.main().name(), orders = run.set("A055").name(),
                  ofRun = " m on m.B0110=t.B0110 and m.A0100=t.A0100";
    run.cn().Execute("insert into " + orders +
                     "(B0110,A0100,ID,Status) select B0110,A0100,100,'1000000000' from " + main +
                     " where B0110+A0100 not in (select B0110+A0100 from " + orders + ")");
    // Runs after the insert, so that new orders are covered as well. The date and the two years
    // are set where they are null; A5510 and A5515 are overwritten.
    run.cn().Execute(
        "update t set A5510=m.C0125,A5515='01',A5545=isnull(t.A5545,'2006-07-01'),E5504=isnull("
        "t.E5504,'2006'),E5507=isnull(t.E5507,'2006') from " +
        orders + " t inner join " + main + ofRun);
    // On probation there is nothing but the one wage, which has the person's own rate already.
    const QString probation =
        QString("case when m.C0170 in ") + probationPosts + " then m.E0131 else t.%1 end";
    // A001 and A002 get further amounts beside E5881. For A002 a probation post puts E0131 into
    // all three, while other posts keep what the row has.
    run.cn().Execute("update t set E5881=m.C0106" +
                     (run.main().category() == "A001" ? ",C5804=m.E0175"
                      : run.main().category() == "A002"
                          ? ",E5831=" + probation.arg("E5831") + ",C5804=" + probation.arg("C5804") +
                                ",C5877=" + probation.arg("C5877")
                          : QString()) +
                     " from " + run.set("A058").name() + " t inner join " + main + ofRun);
}

void settle(Run& run) {
    run.change(run.set("A055"), "M5510=?", "left(Status,1)='1'", {run.request().officer});
    run.change("A0160='2'");
}

}  // namespace reform
