/*
 * Opens the window of a wage business once the user's rights have been checked, and does nothing
 * while one is already open. Refusals found here are told in a message and end the call.
 */
#include "paydesk/Business.h"

#include "desktop/Messages.h"
#include "paydesk/frmBusinessMain.h"

namespace paydesk {

void ShowBusiness(Session& session, MainWindow& window) {
    if (session.BusinessWindowOpen) return;
    const auto refuse = [&](const QString& text, const QString& title, desktop::Icon icon) {
        desktop::MsgBox(window.widget(), text, title, icon);
    };
    const QString user = session.CurrentUser.toUpper();
    if (!session.rights().T_Priv.has("A001"))
        return refuse("请首先设置" + user + "对人员基本情况集（A001" + session.PersonType + "）的读权限！",
                      "提示信息", desktop::Icon::Critical);
    const business::BusinessSettings item = business::BusinessSettings::read(
        session.StandardCn, session.business.BusinessId, session.business.BusinessItemName, session.UnitType,
        session.PersonType);
    // An administrator may enter even where the item doesn't name him.
    if (!item.allows(user) && !session.SysCommon.isAdministrator())
        return refuse("对不起，" + user + "不能进行此操作！", "提示信息", desktop::Icon::Information);
    try {
        session.rights().requireWages();
        auto* opened = new frmBusinessMain(session, window, item);
        window.showChild(opened);
        // Persons chosen beforehand are taken in only after the window is shown. A BusinessRefused
        // from begin() is reported below; other exceptions reach the caller.
        if (!session.businessPersons.isEmpty()) opened->begin(session.businessPersons);
    } catch (const business::BusinessRefused& refusal) {
        refuse(refusal.what(), "提示", desktop::Icon::Information);
    }
}

}  // namespace paydesk
