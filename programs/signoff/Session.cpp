/*
 * Starts the approver's session and answers what its windows ask about the open business. enter()
 * turns away users without a unit, restores the category they last used, tidies up and gives up
 * unfinished approvals before it creates CurrentBusiness. The other methods that use
 * CurrentBusiness dereference it unchecked, so enter() must have succeeded first.
 */
#include "signoff/Session.h"

#include "files/Log.h"
#include "start/dlgProgress.h"

namespace signoff {

namespace {

constexpr int noRight = 105;

}  // namespace

int Session::enter(const start::Work&) {
    if (!seesUnit()) return noRight;
    if (common::unitCategories(MainCn).empty()) throw std::runtime_error("请设置类别权限！");
    const QString kept =
        MainCn.value("select PersonType from GZ_InitPD where Users=?", {CurrentUser}).toString().trimmed();
    // Without a kept category the default of the member, "A001", stays.
    if (!kept.isEmpty()) PersonType = kept;
    // Mostly there is nothing to do, and nobody waits for it.
    files::tolerate("upkeep before an approval", [this] {
        const QString strangers = " from GZ_InitPD where Users not in (select UserName from SM_UserId)";
        MainCn.Execute("if exists(select *" + strangers + ") delete" + strangers);
        // The send schemes follow items that got another name.
        const QString renamed =
            " from GZ_BusinessItem a,GZ_SendScheme b where a.BusinessID=b.BusinessID and "
            "a.AccountID=b.accountid and a.BIName<>b.BIName";
        // The same text serves the test and the update, so both speak of the same rows, and
        // nothing is written while all names agree.
        MainCn.Execute("if exists(select *" + renamed + ") update b set BIName=a.BIName" + renamed);
    });
    start::withProgress("正在放弃没有办完的审批...", nullptr,
                        [this] { exchange::ReceivedPackages(MainCn, CurrentUser).giveUpOrphans(); });
    CurrentBusiness = std::make_unique<CBusiness>(MainCn, CurrentUser);
    return 0;
}

// Who has only departments can't approve what units report.
bool Session::seesUnit() {
    const common::Granted own = rights().units();
    // One unit is enough, but it must be ticked in the user's tree and also be among the units
    // granted to him.
    for (const ado::Row row : MainCn.Execute("select code from " + common::bracketed(rights().DEP_TREE) +
                                             " where privilege='1' and codeid='UN'"))
        if (own.has(row.text(0))) return true;
    return false;
}

std::vector<common::NamedSet> Session::reportedSets() {
    std::vector<common::NamedSet> out = common::shownSets(viewer());
    std::erase_if(out, [](const common::NamedSet& set) { return set.id != "A055" && set.id != "A058"; });
    return out;
}

QString Session::BusinessItemName() const {
    QStringList names;
    if (CurrentBusiness->isOpen())
        for (const QString& business : CurrentBusiness->package().businesses)
            names << business.section(',', 1);
    return names.join("、");
}

}  // namespace signoff
