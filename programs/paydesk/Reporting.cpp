#include "paydesk/Reporting.h"

#include "desktop/Messages.h"
#include "exchange/SentPackages.h"
#include "paydesk/Session.h"
#include "start/RemoteTransfer.h"

namespace paydesk {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

namespace {

constexpr auto reporting = "业务数据上报", receiving = "审批数据接收";

void tellDecided(const exchange::SentPackages::Decided& decided, QWidget* window) {
    const QString passed = QString("审批结果已接收。%1 人通过审批，工资已存入人员信息。").arg(decided.passed);
    if (decided.refused.isEmpty())
        MsgBox(window, passed, receiving);
    else
        MsgBox(window, {.text = passed + "\n\n　　下列人员没有通过审批，可以重做业务后再上报。",
                        .title = receiving,
                        .names = decided.refused});
    if (!decided.gone.isEmpty())
        MsgBox(window, {.text = "　　下列人员通过了审批，但是已经不在本单位的这个人员类别中，工资没有存入。",
                        .title = receiving,
                        .icon = Icon::Warning,
                        .names = decided.gone});
}

}  // namespace

bool canReport(Session& session, const QString& persons) {
    const common::PersonKeys keys(session.MainCn, persons);
    const exchange::SentPackages sent(session.StandardCn, session.CurrentUser);
    return session.StandardCn.value(sent.reportable(session.PersonType, keys.query())).isValid();
}

void report(Session& session, const QString& persons, QWidget* window) {
    const QString name = (session.UserUnitName.isEmpty() ? session.PersonTypeName : session.UserUnitName) +
                         " " + session.business.BusinessItemName + " " +
                         ado::serverTime().toString("yyyyMMdd") + ".gzb";
    const QString path = start::RemoteTransfer{.Subject = reporting}.ShowSend(name, window);
    if (path.isEmpty()) return;
    const common::PersonKeys keys(session.MainCn, persons);
    const int count = exchange::SentPackages(session.StandardCn, session.CurrentUser)
                          .report(session.PersonType, keys.query(), [&](const QByteArray& packed) {
                              exchange::Package::store(packed, path);
                              return true;
                          });
    MsgBox(window,
           QString("已上报 %1 人的业务，请把数据包交给上级单位审批：\n%2\n\n"
                   "审批结果回来后，在软件主界面选择【%3】。")
               .arg(count)
               .arg(QDir::toNativeSeparators(path), receiving),
           reporting);
}

void receiveDecision(Session& session, QWidget* window) {
    const QString path = start::RemoteTransfer{.Subject = receiving}.ShowReceive(window);
    if (path.isEmpty()) return;
    exchange::Package package(path);
    if (!session.rights().TYPE_PRIV.has(package.letter().category))
        throw std::runtime_error("您没有这个人员类别的权限。");
    exchange::SentPackages sent(session.StandardCn, session.CurrentUser);
    if (package.letter().kind == exchange::Letter::Answer)
        return tellDecided(sent.takeAnswer(package), window);
    sent.requireUnanswered(package);
    if (MsgBox(window,
               {.text = "这是本单位上报的数据包，还没有收到审批结果。\n撤回以后，其中的人员可以重做业务，"
                        "上级单位对它的审批不再有效。是否撤回？",
                .title = receiving,
                .icon = Icon::Question,
                .buttons = Buttons::YesNo,
                .loses = true}) != Answer::Yes)
        return;
    MsgBox(window, QString("已撤回 %1 人的业务。").arg(sent.takeBack(package.letter())), receiving);
}

}  // namespace paydesk
