/*
 * Logs a user in to the standard database and finds out whether he may work with the program. open
 * calls admit, which checks database, user and rights in turn and lets the derived class open its
 * own things in enter at the end. Whatever refuses or fails on the way, leave runs before open
 * answers or throws.
 */
#include "start/Session.h"

#include "common/Databases.h"
#include "desktop/Messages.h"
#include "start/Failures.h"
#include "start/SuiteConfig.h"

namespace start {

namespace {

constexpr int unknownUser = 6, noRight = 105;

}  // namespace

Session::Session() {
    desktop::setWords([this](const std::exception& failure) { return plainWords(failure, StandardCn); });
}

Session::~Session() {
    // The words set by the constructor refer to this session, so they must not outlive it.
    desktop::setWords({});
}

bool Session::isOfFormerYear() {
    return ado::isArchive(StandardCn, login_.database);
}

QString Session::titled(const QString& caption) {
    return isOfFormerYear() ? caption + "（存档数据库 " + login_.database + "）" : caption;
}

int Session::open(const SuiteProgram& program, const Work& work) {
    program_ = &program;
    login_ = work.login;
    try {
        const int message = admit(work);
        if (message != 0) leave();
        return message;
    } catch (const ado::Error& error) {
        leave();
        // An error with a number of its own becomes an answer; the others go on to the caller.
        if (const int message = SysCommon::messageOf(error)) return message;
        throw;
    } catch (...) {
        leave();
        throw;
    }
}

int Session::admit(const Work& work) {
    StandardCn.Open(login_);
    common::requireDatabase(StandardCn, login_.database, common::Role::Standard);
    const ado::Recordset user = StandardCn.Execute(
        "select RealName from " + common::placeOfRights(StandardCn) + "SM_UserId where UserName=?",
        {login_.user});
    if (user.RecordCount() == 0) return unknownUser;
    RealName = user.text("RealName").trimmed();
    CurrentUser = login_.user.trimmed().toUpper();
    AppDir = SuiteConfig::AppPath();
    if (!AppDir.endsWith('/')) AppDir += '/';
    SysCommon.setCn(StandardCn);
    SysCommon.setAppPath(AppDir);
    SysCommon.setUserName(CurrentUser);
    // The function alone isn't enough: a user without any units is refused, too.
    if (!program_->isAllowed(rights()) || rights().units().isNothing()) return noRight;
    return enter(work);
}

}  // namespace start
