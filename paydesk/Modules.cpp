#include "paydesk/Modules.h"

#include <algorithm>

namespace paydesk {

namespace {

enum Origin { Suite, Outside };

struct Module {
    const char* group;
    const char* caption;
    const char* icon;
    const char* program;
    const char* right;  // the user needs one that begins so
    Origin origin;
};

constexpr const char* staff = "人事管理";
constexpr const char* wages = "工资管理";
constexpr const char* data = "报表与数据";

constexpr Module modules[] = {
    {staff, "人员管理", "staff", "Staffbook", "FUNC_WORK", Suite},
    {staff, "机构/岗位管理", "unit", "Staffbook 0", "FUNC_UNITCARD", Suite},
    {staff, "机构/岗位设置", "structure", "dept", "FUNC_DEPT_", Suite},
    {staff, "单位信息", "unit", "Unitcard", "FUNC_UNITCARD", Outside},
    {wages, "工资变动提醒", "reminder", "Duewatch", "FUNC_SALY", Suite},
    {wages, "工资业务审批", "approval", "Signoff", "FUNC_SALY", Suite},
    {wages, "工资套改", "reform", "Payreform", "FUNC_PAYREFORM", Suite},
    {wages, "业务设置", "program", "Ruledesk", "FUNC_SALY", Outside},
    {wages, "业务处理", "program", "Tallyhall", "FUNC_SALY", Outside},
    {wages, "工资发放", "program", "Coinrun", "FUNC_SALY", Outside},
    {data, "统计报表", "program", "VqxStatis", "FUNC_REPT", Outside},
    {data, "模板管理", "program", "Formsmith", "SYST_TMPT", Outside},
    {data, "报表设计", "program", "vqxreport", "SYST_REPT", Outside},
    {data, "采集表", "program", "Fieldsheet", "FUNC_WORK_INPUT", Outside},
    {data, "数据导出", "program", "Dumpyard", "FUNC_WORK_SEND", Outside},
    {data, "数据导入", "program", "Loadyard", "FUNC_WORK_RECV", Outside},
    {data, "整体收发", "program", "Swapcrate", "FUNC_WORK_SEND", Outside},
};

bool mayUse(Session& session, const Module& module) {
    const QString right = module.right;
    return right.endsWith('_') ? session.SysCommon.allowsAny(right) : session.SysCommon.allows(right);
}

}  // namespace

std::vector<Entry> programs(Session& session, const start::Launcher& launcher) {
    std::vector<Entry> out;
    for (const Module& module : modules)
        if (mayUse(session, module) && (module.origin == Suite || launcher.isThere(module.program)))
            out.push_back({module.group, module.caption, module.icon, module.program, {}});
    return out;
}

std::vector<Entry> businesses(Session& session) {
    std::vector<Entry> out;
    const ado::Recordset rows = session.StandardCn.Execute(
        "select distinct A.BusinessID,A.BusinessName,BIName,AccountID,UserNameList from Gz_businessType "
        "A,GZ_BusinessItem B "
        "where A.BusinessID=B.BusinessID and A.Type='UB' and B.Typeid=? and B.UnitType=?",
        {session.PersonType, session.UnitType});
    for (const ado::Row row : rows) {
        if (!session.SysCommon.isAdministrator() &&
            !common::listHas(row.text("UserNameList"), session.CurrentUser))
            continue;
        const BusinessItem item{int(row.integer("BusinessID")), row.text("BusinessName"),
                                int(row.integer("AccountID")), row.text("BIName"), session.PersonType};
        const bool isTransfer = start::Launcher::isIntake(item.BusinessId, item.AccountId);
        out.push_back({"工资业务", item.BusinessItemName, isTransfer ? "transfer" : "wage", "", item});
    }
    // Names begin with a number: "2、…" stands before "12、…".
    const auto number = [](const Entry& entry) { return entry.caption.section("、", 0, 0).toInt(); };
    std::sort(out.begin(), out.end(), [&](const Entry& a, const Entry& b) {
        return std::pair(number(a), a.caption) < std::pair(number(b), b.caption);
    });
    return out;
}

}  // namespace paydesk
