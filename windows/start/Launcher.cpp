/*
 * Starts the programs of the suite, or brings forward the one that runs already under the same
 * instance key. Wage businesses enter at startBusiness(), which sends those listed in
 * common::transferBusinesses to startIntake() and the others, with their persons, to Paydesk. Both
 * end in start(). Before that, startIntake() takes a lock table on a connection of its own, which
 * must stay open until Intake has taken over.
 */
#include "start/Launcher.h"

#include <QFileInfo>
#include <algorithm>

#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkLock.h"
#include "desktop/Messages.h"
#include "start/dlgProgress.h"

namespace start {

namespace {

constexpr const char* end = "end";                        // in place of a command line
constexpr const char* transferItem = "调岗（转岗）管理";  // its lock is always taken anew

// Capitals in the database or user name make no difference to the key; those in the server name
// do.
QString keyOf(const ado::Login& login) {
    return QStringList{login.server, login.database.toLower(), login.user.toLower()}.join(' ');
}

// A work table named like the business. It goes with the program that made it, or with Intake.
bool lockBusiness(ado::Connection& cn, const QString& table, bool isTakenAnew) {
    if (isTakenAnew) common::dropWorkTable(cn, table);
    try {
        common::takeWorkLock(cn, table);
        return true;
    } catch (const ado::Error& error) {
        // Only this number means that somebody else has the business; other errors go on to the
        // caller.
        if (error.number() != tsql::Refused) throw;
        return false;
    }
}

}  // namespace

// Duewatch may run once for each unit and person type, Intake once for each person type. Paydesk
// has no login in its key, so one is found whoever works here.
desktop::Instance::Key Launcher::instanceKey(const SuiteProgram& program, const Work& work) {
    QString name = program.name;
    if (name == "Duewatch") name += " " + work.unitCode + " " + work.personType;
    if (name == "Intake") name += " " + work.personType;               // whose business it is
    return {name, name == "Paydesk" ? QString() : keyOf(work.login)};  // which logs in itself
}

void Launcher::endAll(const ado::Login& login) {
    desktop::Instance::tellAll(keyOf(login), {end});
}
bool Launcher::isEnd(const QStringList& arguments) {
    return arguments == QStringList{end};
}

QString Launcher::path(const QString& program) const {
    // Only the word before the first blank names the file, so a mode may follow it.
    return services_.AppPath() + "/" + program.section(' ', 0, 0);
}

bool Launcher::isThere(const QString& program) const {
    return QFileInfo(path(program)).isExecutable();
}

bool Launcher::isRunning(const QString& program, const Work& work) {
    return desktop::Instance::isRunning(instanceKey(suiteProgram(program), work).program);
}

bool Launcher::start(const QString& program, const Work& work, QWidget* parent) {
    const QStringList fields = suiteProgram(program).commandLine(work);
    // A running program gets the same fields that a new one would get as its command line.
    if (desktop::Instance::bringToFront(instanceKey(suiteProgram(program), work), fields)) return true;
    if (isThere(program) && desktop::startProgram(path(program), fields, work.login.password)) return true;
    services_.ShowMessage(106, parent, suiteProgram(program).caption);
    return false;
}

QString Launcher::lockOf(int businessId, const QString& item) {
    // With 12 and "甲、乙" the name is "##GZ_12_甲乙". The two signs at its head make it a global
    // temporary table, which other connections see too.
    return "##GZ_" + QString::number(businessId) + "_" + QString(item).remove("、");
}

bool Launcher::isIntake(int businessId, int accountId) {
    return std::ranges::any_of(common::transferBusinesses, [&](const common::TransferBusiness& each) {
        return each.id == businessId && each.account == accountId;
    });
}

bool Launcher::startIntake(ado::Connection& cn, int businessId, const QString& item, int accountId, Work work,
                           QWidget* parent) {
    if (cn.value("select Manager from SM_UserId where UserName=?", {work.login.user}).toInt() == 2) {
        services_.ShowMessage(14, parent);
        return false;
    }
    // An Intake that runs already for this person type only comes forward: it gets no new
    // business, and no lock is taken.
    if (desktop::Instance::bringToFront(instanceKey(suiteProgram("Intake"), work))) return true;
    if (!isThere("Intake")) {
        services_.ShowMessage(106, parent, suiteProgram("Intake").caption);
        return false;
    }
    services_.rights().requireWages();
    const QString table = lockOf(businessId, item);
    intakeLock_.OpenBeside(cn);  // a former lock that Intake never took over goes
    if (!lockBusiness(intakeLock_, table, item == transferItem)) {
        desktop::MsgBox(parent, "有其他用户正在进行相关的业务工作，请稍候再执行此操作！", "警告");
        return false;
    }
    // Intake learns the name of the lock table here, between the business and the account.
    work.more = {QString::number(businessId) + "," + item, table, QString::number(accountId)};
    if (start("Intake", work, parent)) return true;
    // Nobody will take the lock over now, and an open connection would keep the business from
    // everyone.
    intakeLock_.Close();
    return false;
}

bool Launcher::startBusiness(ado::Connection& cn, const BusinessItem& item,
                             const QVector<common::PersonKey>& persons, Work work, QWidget* parent) {
    work.personType = item.PersonType;
    // Asked before the persons are checked, as these businesses start with nobody chosen.
    if (isIntake(item.BusinessId, item.AccountId))
        return startIntake(cn, item.BusinessId, item.BusinessItemName, item.AccountId, work, parent);
    if (persons.isEmpty()) {
        desktop::MsgBox(parent, "请选用要进行业务的人员。", "信息提示");
        return false;
    }
    // work is a copy, so the caller's login keeps its password.
    work.login.password.clear();  // it has a login of its own
    work.more = {withProgress("正在准备人员名单...", parent,
                              [&] { return BusinessRequest::of(cn, item, persons).text(); })};
    return start("Paydesk", work, parent);
}

}  // namespace start
