#include "reform/StaffKind.h"

namespace reform {

namespace {

// The procedure also notes who is done.
void raise(Run& run) {
    run.cn().Call("zz_vqxp_main_ltx_calculate", {" and " + run.persons()});
    run.leaveOut("isnull(A0160,'')='1'", "没有适用的增资标准");
}

}  // namespace

const StaffKind& retired() {
    static const StaffKind kind{
        .category = "A003",
        .opening = "正在处理离退休人员信息...",
        .whom = "A0160='1'",
        .tables = {},
        .standards = {},
        .steps = {
            {"正在计算增资额...", settles, raise},
            {"正在计算增资额...", [](const Options& options) { return !options.settles; }, computed("C0106")},
        }};
    return kind;
}

}  // namespace reform
