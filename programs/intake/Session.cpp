/*
 * Opens the calculation database and keeps one work lock and one intake at a time. enter() takes
 * over the caller's business, then begin() finds the settings for a category, locks that business
 * and builds the intake, or reuses it while the category stays the same. personViewer() and
 * items() read the intake, so begin() must come first.
 */
#include "intake/Session.h"

#include "common/Databases.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkLock.h"
#include "distribution/Choice.h"
#include "start/Launcher.h"
#include "start/SuiteConfig.h"

namespace intake {

using business::BusinessSettings;

int Session::enter(const start::Work& work) {
    const QString calculation = start::SuiteConfig().CALDatabase();
    MainCn.Open({login_.server, calculation, login_.user, login_.password});
    common::requireDatabase(MainCn, calculation, common::Role::Calculation);
    PersonType = work.personType;
    business_ = work.more.value(0);
    // The caller has taken the business for us. From now on it is free again as soon as this program ends.
    if (const QString table = work.more.value(1); !table.isEmpty()) {
        // lock() refuses a table that exists, so the caller's has to go before we can take it
        // ourselves.
        common::dropWorkTable(StandardCn, table);
        lock(table);
    }
    rights().requireWages();  // after the lock: it goes with this program
    return 0;
}

// Takes the new lock before giving up the old one: if the business is taken, the exception leaves
// the old lock in force. Without the first line our own table would count as somebody else's.
void Session::lock(const QString& table) {
    if (table == lock_) return;
    if (common::hasTable(StandardCn, table))
        throw business::BusinessRefused(common::takenBy(StandardCn, table));
    common::takeWorkLock(StandardCn, table);
    if (!lock_.isEmpty()) common::dropWorkTable(StandardCn, lock_);
    lock_ = table;
}

BusinessSettings Session::businessOf(const QString& category) {
    // "9,12、工作调动人员工资确定" gives id 9 and, as the name, all that follows the first comma. Other
    // categories than the caller's use their transfer business.
    if (!business_.isEmpty() && category == PersonType)
        return BusinessSettings::read(StandardCn, business_.section(',', 0, 0).toInt(),
                                      business_.section(',', 1), "C001", category);
    const auto* found =
        std::ranges::find(common::transferBusinesses, category, &common::TransferBusiness::category);
    const QString name =
        StandardCn
            .value("select BIName from GZ_BusinessItem where BusinessID=? and AccountID=? and Typeid=?",
                   {found->id, found->account, category})
            .toString();
    return BusinessSettings::read(StandardCn, found->id, name, "C001", category);
}

void Session::begin(const newcomers::Kind& kind) {
    if (!intake_ || intake_->settings().PersonType != kind.category) {
        const BusinessSettings settings = businessOf(kind.category);
        lock(start::Launcher::lockOf(settings.BusinessId, settings.BusinessItemName));
        // Goes only once the new lock is held, so a refusal leaves the old intake usable. If
        // building the new one throws, hasBegun() is false and the next begin() builds again.
        intake_.reset();
        intake_ = std::make_unique<newcomers::Intake>(
            newcomers::Intake::Place{MainCn, StandardCn, CurrentUser,
                                     RealName.isEmpty() ? CurrentUser : RealName},
            settings,
            newcomers::Intake::ReformSettings{distribution::chosenItems(kind.category, 2006),
                                              distribution::chosenSets(kind.category)});
    }
    intake_->begin(kind);
}

common::Viewer Session::personViewer() {
    common::Viewer out = viewer(intake_->settings().PersonType);
    out.Cn = &MainCn;
    // Opens sets and fields only; the units stay as granted.
    for (common::Granted* sets : {&out.rights.T_Priv, &out.rights.T_Priv2, &out.rights.T_Priv3,
                                  &out.rights.T_Priv4, &out.rights.F_Priv, &out.rights.F_Priv2})
        *sets = common::Granted::everything();
    return out;
}

QString Session::unit() {
    const QString code =
        StandardCn.value("select DptID from GZ_InitPD where Users=?", {CurrentUser}).toString().trimmed();
    return rights().units().has(code) ? code : QString();
}

QString Session::items(const QString& what, const QString& set) const {
    return start::SuiteConfig().ReadIni(
        "STAFFBOOK", what + intake_->kind().suffix() + (set.isEmpty() ? QString() : "_" + set));
}

}  // namespace intake
