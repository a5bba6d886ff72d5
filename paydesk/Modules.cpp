/*
 * Builds two lists of entries from the rights in the session: the programs of the suite that the
 * user may start, and the wage businesses of the current person category. Both functions drop what
 * the user may not use and return plain Entry values; only the entries of businesses carry a
 * filled BusinessItem.
 */
#include "paydesk/Modules.h"

#include <algorithm>

namespace paydesk {

std::vector<Entry> programs(Session& session, const start::Launcher& launcher) {
    std::vector<Entry> out;
    // Programs of origin Suite are listed without looking for them; the others must also be found
    // by the launcher.
    for (const start::SuiteProgram& program : start::suitePrograms())
        if (*program.group && program.isAllowed(session.rights()) &&
            (program.origin == start::SuiteProgram::Suite || launcher.isThere(program.name)))
            out.push_back({program.group, program.caption, program.icon, program.name, {}});
    return out;
}

std::vector<Entry> businesses(Session& session) {
    std::vector<Entry> out;
    // Without the right to the category the list stays empty and no query runs.
    if (!session.rights().TYPE_PRIV.has(session.PersonType)) return out;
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
    // A caption without a number in front counts as 0 and stands first; the captions themselves
    // decide between equal numbers.
    std::sort(out.begin(), out.end(), [&](const Entry& a, const Entry& b) {
        return std::pair(number(a), a.caption) < std::pair(number(b), b.caption);
    });
    return out;
}

}  // namespace paydesk
