#include "dept/Session.h"

#include "start/SuiteConfig.h"

namespace dept {

int Session::open(const ado::Login& login) {
    MainCn.Open(login);
    CurrentUser = login.user.trimmed().toUpper();
    if (MainCn.Execute("select UserName from SM_UserId where UserName=?", {CurrentUser}).RecordCount() == 0)
        return 6;
    SysCommon.setCn(MainCn);
    SysCommon.setAppPath(start::SuiteConfig::AppPath());
    SysCommon.setUserName(CurrentUser);
    readRights();
    if (!SysCommon.allowsAny("FUNC_DEPT")) return 105;

    databases_ = {MainCn.DefaultDatabase()};
    const QString calculation = start::SuiteConfig().CALDatabase();
    if (calculation.compare(databases_.first(), Qt::CaseInsensitive) != 0 &&
        ado::databases(MainCn).contains(calculation, Qt::CaseInsensitive))
        databases_ << calculation;
    return 0;
}

void Session::readRights() {
    SysCommon.LoadPrivileges();
    const QString codes = SysCommon.GetPriv("D_PRIVS");
    restricted_ = !codes.isEmpty();
    const QStringList list = common::quotedCodes(codes);
    visible_ = {list.begin(), list.end()};
    DepTree = SysCommon.GetPriv("DEP_TREE");
}

}  // namespace dept
