#include "reform/Entries.h"
#include "reform/StaffReform.h"

namespace reform {

namespace {

// The procedure also notes who is done.
void raise(Run& run) {
    run.cn().Call("zz_vqxp_main_ltx_calculate");
}

Work leaveOutWithoutAmount(const char* where) {
    return [where](Run& run) { run.leaveOut(where, "没有适用的增资标准"); };
}

// The next rise of pensions starts from the last record. A former pension is one amount without parts.
void payPensions(Run& run) {
    const QString records = run.set("A058").name();
    run.cn().Execute("delete from " + records + " where E5845='2006-07-01' and " + run.persons());
    run.cn().Execute(
        "insert into " + records +
        "(B0110,A0100,ID,Status,Status2,E5803,E5845,E5881) select B0110,A0100,100,'1000000000','',"
        "E0175,'2006-07-01',C0106 from " +
        run.main().name() + " where B0110+A0100 not in (select B0110+A0100 from " + records + ")");
}

}  // namespace

// Who retired after the reform has a result of his own.
const StaffReform& retired() {
    static const StaffReform kind{
        .category = "A003",
        .opening = "正在处理离退休人员信息...",
        .whom = "A0160='1' and (G0124 is null or G0124<'2006-07-01')",
        .tables = {"ZZ_LTX_ZJBZ"},
        .standards = {},
        .steps = {
            {"", nullptr, [](Run& run) { run.leaveOut("isnull(G0141,0)<=0", toFill(run, "G0141")); }},
            {"正在计算增资额...", settles, raise},
            {"", settles, leaveOutWithoutAmount("A0160='1'")},
            {"", settles, payPensions},
            {"正在计算增资额...", byTables, computed("C0106")},
            {"", byTables, leaveOutWithoutAmount("isnull(E0175,0)=0")},
        }};
    return kind;
}

}  // namespace reform
