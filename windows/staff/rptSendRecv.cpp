/*
 * Writes chosen forms into a package file for another office, and takes such a package in.
 * AddDbToSend sends the codes that AddDataForSend has gathered to a path the user picks.
 * ReceiveData finds a readable file, asks for consent and hands it to LoadDataToDb, which asks
 * about each form that exists already before it stores the rest. Both directions take the password
 * from the same setting, so the offices must have it alike.
 */
#include "staff/rptSendRecv.h"

#include <QDir>

#include "desktop/Messages.h"
#include "exchange/FormPackage.h"
#include "staff/Session.h"
#include "start/RemoteTransfer.h"
#include "start/SuiteConfig.h"

namespace staff {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

namespace {

// All offices that exchange forms have the same.
QString password() {
    const QString set = start::SuiteConfig().ReadIni("Transfer", "ReportPassword");
    return set.isEmpty() ? "qzr" : set;
}

const start::RemoteTransfer transfer{.Subject = "远程数据传输", .FileFilter = exchange::formFiles};

}  // namespace

void rptSendRecv::AddDbToSend() {
    const QString path =
        transfer.ShowSend("报表 " + ado::serverTime().toString("yyyyMMdd") + ".bdb", window_);
    // No path was chosen: nothing is written and no message comes.
    if (path.isEmpty()) return;
    {
        // Lives only in this block, so the pointer is normal again before the message appears.
        const desktop::BusyPointer busy;
        exchange::sendForms(session_.StandardCn, codes_, path, password());
    }
    MsgBox(window_,
           QString("已发送 %1 张表，请把报表包交给接收单位：\n%2")
               .arg(codes_.size())
               .arg(QDir::toNativeSeparators(path)),
           transfer.Subject);
}

bool rptSendRecv::ReceiveData() {
    // Goes round only if the file can't be read and the user wants another try; all other ways
    // return.
    for (;;) {
        const QString file = transfer.ShowReceive(window_);
        if (file.isEmpty()) return false;
        if (QFileInfo(file).isReadable()) {
            if (MsgBox(window_, "数据下载成功，将数据导入数据库中吗？", "报表管理", Icon::Warning,
                       Buttons::YesNo) != Answer::Yes)
                return false;
            return LoadDataToDb(file);
        }
        if (MsgBox(window_, "下载数据失败,继续下载否？", "提示", Icon::Question, Buttons::YesNo) !=
            Answer::Yes)
            return false;
    }
}

// All questions come before anything changes.
bool rptSendRecv::LoadDataToDb(const QString& file) try {
    exchange::ReceivedForms received(session_.StandardCn, file, password());
    // The loop runs over its own list, because leaveOut changes what received.forms() gives.
    const std::vector<forms::Form> all = received.forms();
    for (const forms::Form& form : all) {
        const QString own = received.ownName(form.code);
        if (!own.isEmpty() &&
            MsgBox(window_, {.text = QString("数据库中表号(%1)的数据已经存在，要覆盖原数据吗?\n\n"
                                             "本单位的表：%2\n收到的表：%3")
                                         .arg(form.code)
                                         .arg(own, form.name),
                             .title = "提示",
                             .icon = Icon::Question,
                             .buttons = Buttons::YesNo,
                             .loses = true}) != Answer::Yes)
            received.leaveOut(form.code);
    }
    // Also reached when the user refused every form; nothing has been stored then, as false
    // promises.
    if (received.forms().empty()) return false;
    received.store(session_.CurrentUser);
    MsgBox(window_, QString("已接收 %1 张表。").arg(received.forms().size()), "报表管理");
    return true;
} catch (const exchange::NoForms&) {
    MsgBox(window_, "这个库不是发送数据库，不允许导入！", "提示", Icon::Warning);
    return false;
}

}  // namespace staff
