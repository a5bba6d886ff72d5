/*
 * Turns the suite's programs and the wage businesses into entries of one common type, keeping the
 * order in which their sources give them.
 */
#include "paydesk/Modules.h"

namespace paydesk {

std::vector<Entry> programs(Session& session, const start::Launcher& launcher) {
    std::vector<Entry> out;
    // The first character of the group is read, so it must not be null; programs with an empty
    // group get no entry.
    for (const start::SuiteProgram& program : start::suitePrograms())
        if (*program.group && program.isAllowed(session.rights()) && launcher.isThere(program.name))
            out.push_back({program.group, program.caption, program.icon, program.name, {}});
    return out;
}

std::vector<Entry> businesses(Session& session) {
    std::vector<Entry> out;
    for (const BusinessItem& item :
         start::wageBusinesses(session.StandardCn, session.SysCommon, session.PersonType, session.UnitType))
        out.push_back({"工资业务", item.BusinessItemName,
                       start::Launcher::isIntake(item.BusinessId, item.AccountId) ? "transfer" : "wage", "",
                       item});
    return out;
}

}  // namespace paydesk
