/*
 * Adds the commands to send and to receive record packages and runs their windows in order.
 * Receiving goes from choosing a file through reading, review and confirmation to a refreshed
 * view, and an early end at one of these steps leaves the later ones undone. Both refresh the
 * session before their record windows are built.
 */
#include "staff/SendCommands.h"

#include "staff/MainForm.h"
#include "staff/frmDeleteRetired.h"
#include "staff/frmReceive.h"
#include "staff/frmSend.h"
#include "staff/frm_receivelist.h"
#include "start/Background.h"
#include "start/RemoteTransfer.h"
#include "start/dlgProgress.h"

namespace staff {

SendCommands::SendCommands(MainForm& main) : QObject(&main), main_(main) {
    const Session& session = main.session();
    main.commands().add(
        {"mnuSend", "发送(&S)", [this] { send(); }, "send", "Ctrl+N", "", session.function("_SEND")});
    main.commands().add({"mnuReceive", "接收(&R)", [this] { receive(); }, "receive", "Ctrl+R", "",
                         session.function("_RECV")});
    main.menus().place("mnuInformation", {{5.1, "mnuSend"}, {5.2, "mnuReceive"}});
}

// Whom the user may send or take in is asked anew: units may have got other codes since the list was read.
void SendCommands::send() {
    main_.session().refresh();
    // last_ outlives the window, so the next one is given the same object again.
    frmSend window(main_.session(), last_, &main_);
    window.load();
    window.exec();
}

void SendCommands::receive() {
    Session& session = main_.session();
    const QString path = start::RemoteTransfer{.Subject = session.isForUnits() ? "机构信息" : "人事信息",
                                               .FileFilter = exchange::recordFiles}
                             .ShowReceive(&main_);
    if (path.isEmpty()) return;
    session.refresh();
    auto read = start::withProgress("正在读取数据包...", &main_,
                                    [&] { return std::make_shared<exchange::RecordPackage>(path); });
    // Declared before records, so it runs after records is gone, on each way out from here.
    const auto taken = qScopeGuard([&] { start::discard(std::move(read)); });
    exchange::RecordPackage& package = *read;
    exchange::ReceivedRecords records(session.StandardCn, session.rights(), package);
    {
        frm_receivelist review(session, package, records, &main_);
        review.load();
        review.setWindowState(Qt::WindowMaximized);
        review.exec();
        if (!review.mbInput) return;
    }
    // The review window is closed and destroyed by now; the package and the records it worked on
    // go on to this one.
    if (frmReceive(session, package, records, &main_).exec() != QDialog::Accepted) return;
    const auto refresh = [this] {
        if (ChildWindow* window = main_.active()) window->RefreshView(ChildWindow::All);
    };
    // Records of the category on view need only a refresh; for another one the main window
    // switches to it.
    if (package.category() == session.CurrentTypeId)
        refresh();
    else
        main_.choose(package.category());
    if (session.isForUnits()) return;
    frmDeleteRetired retired(session, &main_);
    if (retired.isEmpty()) return;
    retired.exec();
    refresh();
}

}  // namespace staff
