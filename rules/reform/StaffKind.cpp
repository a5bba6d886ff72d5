/*
 * Steps from which a reform is put together. Some act on a run at once, others return a function
 * that does so when its turn comes. They keep no state of their own: what one step leaves for the
 * next stands in the database. Leaving persons out belongs before the steps that write or clear
 * other sets, as it restores the main record alone.
 */
#include "reform/StaffKind.h"

#include "common/Tables.h"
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
    // Strictly later, so a record of the reform day itself doesn't keep anybody from being
    // reformed again.
    run.leaveOut(has(run.set("A058").name(), "E5845>'2006-07-01'"), "已有套改以后的工资记录");
    run.leaveOut(has(run.set("A055").buffer(), "M5504='2'"), "工资变动已上报，正在审批");
}

// With G0110=11 and G0102=10, G0110 becomes 10 and G0141 falls by 1. A second call then finds them
// equal and changes nothing.
void correctFormerYears(Run& run) {
    run.change("G0110=isnull(G0110,0)-1,G0141=isnull(G0141,0)-1",
               "isnull(G0110,0)>0 and isnull(G0110,0)=isnull(G0102,0)+1");
}

// Unless whole codes are asked for, two digits decide, so '0412' counts as '04' and gives 499.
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

void fillResults(Run& run) {
    const QStringList sets = common::setIds(run.request().sets);
    const QString entries = run.request().entries.trimmed(), main = run.main().name();
    if (entries.isEmpty() || sets.size() < 2) return;
    for (const QString& id : sets) {
        if (id == "A001" || id == "A025") continue;  // persons and assessments aren't results
        const QString table = common::SetTable(id, run.main().category()).name();
        // For A002 these two sets start afresh; elsewhere an existing row stays and the insert
        // passes over its owner.
        if (run.main().category() == "A002" && (id == "A055" || id == "A058"))
            run.cn().Execute("delete from " + table + " where " + run.persons());
        run.cn().Execute("insert into " + table +
                         "(B0110,A0100,Status,Status2,ID) select B0110,A0100,'1000000000',Status2,100 from " +
                         main + " where " + run.persons() +
                         " and B0110+A0100 not in (select B0110+A0100 from " + table + ")");
    }
    standards::run(run.cn(), entries, run.main().category(), run.personTable(),
                   [&](int, int) { run.pause(); });
}

void settle(Run& run) {
    run.change(run.set("A055"), "M5510=?", "left(Status,1)='1'", {run.request().officer});
    run.change("A0160='2'");
}

}  // namespace reform
