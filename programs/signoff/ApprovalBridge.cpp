/*
 * Takes a unit's package into the current business, or hands out the stored answer when that
 * package was settled before. Receive() picks the file, reads its letter, checks the rights for
 * the letter's category and looks for an answer. Without one it asks about the names it found and
 * lets the business receive the package. With one it offers to write the answer to a file through
 * sendAgain() and answerFile(), and still returns false.
 */
#include "signoff/ApprovalBridge.h"

#include <QDir>

#include "desktop/Messages.h"
#include "start/RemoteTransfer.h"
#include "start/dlgProgress.h"

namespace signoff {

using namespace desktop;

bool ApprovalBridge::Receive() {
    const QString path = start::RemoteTransfer{.Subject = "接收上报的业务"}.ShowReceive(window_);
    if (path.isEmpty()) return false;
    auto package = start::withProgress("正在读取数据包...", window_,
                                       [&] { return std::make_unique<exchange::Package>(path); });
    const exchange::Letter letter = package->letter();
    // Comes before the rights are read, so that the check below and the copy handed to the look-up
    // and to receive() go by the refreshed session.
    session_.refresh();
    if (!CBusiness::mayApprove(session_.rights(), letter.category)) {
        MsgBox(window_, "你没有此人员类别的审批权限!", "提示", Icon::Critical);
        return false;
    }
    const common::Rights rights = session_.rights();
    QStringList units, persons;
    const QByteArray answer = start::withProgress("正在查找审批结果...", window_, [&] {
        const exchange::ReceivedPackages received(session_.MainCn, session_.CurrentUser);
        const QByteArray found = received.answer(*package, rights);
        // The two lists serve the questions further down, which are asked only when there is no
        // answer yet.
        if (found.isEmpty()) {
            units = received.otherUnits(*package, rights);
            persons = received.samePersons(*package, rights);
        } else {
            package.reset();  // a large file takes its time to go
        }
        return found;
    });
    if (answer.isEmpty()) {
        for (const auto& [text, names, counter] :
             {std::tuple(exchange::otherUnits, units, "个机构"), {exchange::samePersons, persons, "人"}})
            if (!names.isEmpty() && MsgBox(window_, {.text = text,
                                                     .title = "提示",
                                                     .icon = Icon::Warning,
                                                     .buttons = Buttons::OkCancel,
                                                     .loses = true,
                                                     .names = names,
                                                     .counter = counter}) != Answer::Ok)
                return false;
        start::withProgress("正在接收上报的业务...", window_, [&] {
            const auto arrived = std::move(package);  // goes here too, also after a stop
            session_.CurrentBusiness->receive(*arrived, rights);
        });
        // Set after receive() has gone through, so a refused package leaves the person type as it
        // was.
        session_.PersonType = letter.category;
        return true;
    }
    if (MsgBox(window_, "这个数据包已经审批存档。是否重新发送它的审批结果？", "提示", Icon::Question,
               Buttons::YesNo) == Answer::Yes)
        sendAgain(letter.sender, [&] { return answer; });
    return false;
}

void ApprovalBridge::sendAgain(const QString& unit, const std::function<QByteArray()>& answer) const {
    const QString path = answerFile(unit);
    if (path.isEmpty()) return;
    // answer() is called once a path is chosen, so cancelling the file dialog costs no work on the
    // answer.
    start::withProgress("正在写数据包...", window_, [&] { exchange::Package::store(answer(), path); });
    MsgBox(window_, "审批结果已经存入文件，请交给上报单位：\n" + QDir::toNativeSeparators(path), "提示");
}

QString ApprovalBridge::answerFile(const QString& unit) const {
    const QString name = unit + " 审批结果 " + ado::serverTime().toString("yyyyMMdd") + ".gzb";
    return start::RemoteTransfer{.Subject = "发送审批结果"}.ShowSend(name, window_);
}

}  // namespace signoff
