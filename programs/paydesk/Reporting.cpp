/*
 * Reports saved business to the superior unit in a package file and takes in the decision that
 * comes back. report writes the package and tells who was left out; reportNewcomers finds its
 * persons itself and then goes through report. receiveDecision opens a package and, by the kind of
 * its letter, either stores the answer and shows it with tellDecided, or takes the report back
 * after a question. exchange::SentPackages does this work on the standard connection, while report
 * reads its two person queries on the main one.
 */
#include "paydesk/Reporting.h"

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "common/SavedOrders.h"
#include "common/TransferMark.h"
#include "desktop/Messages.h"
#include "exchange/SentPackages.h"
#include "paydesk/Session.h"
#include "start/RemoteTransfer.h"
#include "start/dlgProgress.h"

namespace paydesk {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

namespace {

// Titles of the messages. The second is also quoted in report's text as what to choose in the main
// window, so it must match the caption there.
constexpr auto reporting = "业务数据上报", receiving = "审批数据接收";

// Shows one to four messages in turn. The first always comes and the others only when their lists
// have names, so a plain approval takes a single click.
void tellDecided(const exchange::SentPackages::Decided& decided, QWidget* window) {
    QString passed = QString("审批结果已接收。%1 人通过审批，工资已存入人员信息。").arg(decided.passed);
    if (decided.wasTakenBack) passed += "\n\n　　这次上报已经撤回，但是上级单位的审批仍然有效。";
    if (decided.refused.isEmpty())
        MsgBox(window, passed, receiving);
    else
        MsgBox(window, {.text = passed + "\n\n　　下列人员没有通过审批，可以重做业务后再上报。",
                        .title = receiving,
                        .names = decided.refused});
    // The list has two meanings: after a report was taken back it shows where the approval differs
    // from what was saved here, otherwise what the deciding unit altered. It counts "项" because
    // its lines are items, not persons.
    if (!decided.changed.isEmpty())
        MsgBox(
            window,
            {.text = decided.wasTakenBack
                         ? "　　审批通过的下列内容和保存的不同，已存入人员信息。请改正已经打印的表格。"
                         : "　　审批单位改动了下列内容，改动后的工资已存入人员信息。请改正已经打印的表格。",
             .title = receiving,
             .icon = Icon::Warning,
             .names = decided.changed,
             .counter = "项"});
    if (!decided.dropped.isEmpty())
        MsgBox(window,
               {.text = "　　下列人员撤回以后保存的业务是按原工资计算的，已经取消。需要时请重新办理。",
                .title = receiving,
                .icon = Icon::Warning,
                .names = decided.dropped});
    if (!decided.gone.isEmpty())
        MsgBox(window, {.text = "　　下列人员通过了审批，但是已经不在本单位的这个人员类别中，工资没有存入。",
                        .title = receiving,
                        .icon = Icon::Warning,
                        .names = decided.gone});
}

// Whom the window may show, of the unit and category at hand.
QString shownPersons(Session& session) {
    const common::SetTable main("A001", session.PersonType);
    // The leading "1=1" means that the query always has a where clause, so callers can append "
    // and ..." to it.
    QStringList conditions{"1=1"};
    for (const QString& condition : {session.rights().clause(main), session.unitCondition()})
        if (!condition.isEmpty()) conditions << condition;
    return "select B0110+A0100 from " + main.name() + " where " + conditions.join(" and ");
}

}  // namespace

QString reportFile(Session& session, const QString& business, QWidget* window) {
    // Without a chosen unit the category's name stands first. On 5 March 2026 the name ends in
    // "20260305.gzb".
    const QString name = (session.UserUnitName.isEmpty() ? session.PersonTypeName : session.UserUnitName) +
                         " " + business + " " + ado::serverTime().toString("yyyyMMdd") + ".gzb";
    return start::RemoteTransfer{.Subject = reporting}.ShowSend(name, window);
}

// persons and all are queries of person keys. persons says who is to go into the package, all whom
// to account for afterwards. Returns how many were reported, 0 when no file was chosen.
int report(Session& session, const QString& business, const QString& persons, const QString& all,
           QWidget* window) {
    const QString path = reportFile(session, business, window);
    // Leaves before anything is searched or reported, so giving up the file changes nothing.
    if (path.isEmpty()) return 0;
    const QString shown = shownPersons(session);
    QStringList leftOut, waiting;
    const exchange::SentPackages::Reported reported =
        start::withProgress("正在生成上报数据包...", window, [&] {
            const ado::Turn::Part whole(0, 1);
            // Both queries run on MainCn, but the keys they give are used below in statements on
            // StandardCn.
            const common::PersonKeys keys(session.MainCn, persons), everybody(session.MainCn, all);
            whole.advance(0.05);
            exchange::SentPackages sent(session.StandardCn, session.CurrentUser);
            // Persons of the unit and category at hand who could be reported but weren't asked
            // for. Their orders are mentioned as still waiting.
            const common::PersonKeys others(
                session.StandardCn, sent.reportable(session.PersonType, shown + " and B0110+A0100 not in (" +
                                                                            keys.query() + ")"));
            // Say all holds A, B, C and D, persons holds A and B, and only A and C can be
            // reported. Then B and D are left out, while C belongs to others and appears under the
            // waiting orders instead. This is read before the report is made, as having been
            // reported already is one of the reasons that the message gives.
            for (const ado::Row row : session.StandardCn.Execute(
                     "select A0101 from " + common::SetTable("A001", session.PersonType).name() + " where " +
                     everybody.condition() + " and B0110+A0100 not in (" +
                     sent.reportable(session.PersonType, keys.query()) + ") and not " + others.condition() +
                     " order by B0110,ID"))
                leftOut << row.text(0);
            waiting = common::savedOrders(session.StandardCn, session.PersonType, others.condition());
            const ado::Turn::Part sending(0.15, 1);
            exchange::PackageFile file(path);
            const auto out = sent.report(session.PersonType, keys.query(),
                                         [&](const QByteArray& packed) { return file.write(packed); });
            // Comes after report has returned, so an exception while packing or writing leaves the
            // file unpublished.
            file.publish();
            return out;
        });
    QString text = QString(
                       "已上报 %1 人的业务，请把数据包交给上级单位审批：\n%2\n\n"
                       "审批结果回来后，在软件主界面选择【%3】。")
                       .arg(reported.count)
                       .arg(QDir::toNativeSeparators(path), receiving);
    if (!waiting.isEmpty()) text += "\n\n　　另有已经保存、还没有上报的业务：\n" + waiting.join("\n");
    if (leftOut.isEmpty())
        MsgBox(window, text, reporting);
    else
        MsgBox(window,
               {.text =
                    text + "\n\n　　下列人员没有上报：业务还没有保存，已经上报，或者没有通过审批、需要重做。",
                .title = reporting,
                .names = leftOut});
    if (!reported.changed.isEmpty())
        MsgBox(window,
               {.text = "　　下列人员的信息在保存以后改动过，按原来的信息算出的工资没有上报。请重做业务。",
                .title = reporting,
                .icon = Icon::Warning,
                .names = reported.changed});
    return reported.count;
}

// Their wages are worked out by another program, which saves them for this one to report.
void reportNewcomers(Session& session, QWidget* window) {
    const common::SetTable main("A001", session.PersonType), orders("A055", session.PersonType);
    // Newcomers are those with a transfer mark in the buffer of orders that is still unreported,
    // within what the user may see.
    const QString newcomers = shownPersons(session) + " and B0110+A0100 in (select B0110+A0100 from " +
                              orders.buffer() + " where " + common::marksTransfer("Status2") + " and " +
                              business::isUnreported() + ")";
    // Declared outside the progress step because report needs the keys after the question. The
    // names shown and the persons reported thus come from the same set of keys.
    std::optional<common::PersonKeys> waiting;
    QStringList names;
    start::withProgress("正在查找...", window, [&] {
        waiting.emplace(session.StandardCn, newcomers);
        for (const ado::Row row : session.StandardCn.Execute("select A0101 from " + main.name() + " where " +
                                                             waiting->condition() + " order by B0110,ID"))
            names << row.text(0);
    });
    if (names.isEmpty())
        return void(MsgBox(window, "当前单位和人员类别没有等待上报的调入人员工资。", reporting));
    // The same query serves as persons and as all, so report can list as left out only newcomers
    // who turn out not to be reportable.
    if (MsgBox(window, {.text = "将上报下列调入人员的工资：",
                        .title = reporting,
                        .icon = Icon::Question,
                        .buttons = Buttons::OkCancel,
                        .names = names}) == Answer::Ok)
        report(session, "调入人员工资", waiting->query(), waiting->query(), window);
}

bool mayTakeBack(int persons, QWidget* window) {
    // Only an explicit yes counts; closing the message any other way keeps the report.
    return MsgBox(window,
                  {.text = QString("撤回以后，这 %1 人可以重做业务。如果上级单位已经审批，请不要撤回，"
                                   "而是请他们重新发送审批结果：已经通过的工资仍然有效。\n"
                                   "是否撤回？")
                               .arg(persons),
                   .title = receiving,
                   .icon = Icon::Question,
                   .buttons = Buttons::YesNo,
                   .loses = true}) == Answer::Yes;
}

void receiveDecision(Session& session, QWidget* window) {
    const QString path = start::RemoteTransfer{.Subject = receiving}.ShowReceive(window);
    if (path.isEmpty()) return;
    const auto package = start::withProgress("正在读取数据包...", window,
                                             [&] { return std::make_unique<exchange::Package>(path); });
    // Checked as soon as the letter can be read, before the package is compared with or written to
    // the records.
    if (!session.rights().TYPE_PRIV.has(package->letter().category))
        throw std::runtime_error("您没有这个人员类别的权限。");
    exchange::SentPackages sent(session.StandardCn, session.CurrentUser);
    const common::Rights rights = session.rights();
    // No result is used here, so requireSeen can refuse only by an exception, which then skips
    // both the answer and the taking back.
    start::withProgress("正在核对人员...", window, [&] { sent.requireSeen(package->letter(), rights); });
    if (package->letter().kind == exchange::Letter::Answer)
        return tellDecided(
            start::withProgress("正在接收审批结果...", window, [&] { return sent.takeAnswer(*package); }),
            window);
    // Any letter that isn't an answer comes here and is treated as a report to take back. It must
    // still be waiting before the user is asked.
    sent.requireWaiting(package->letter());
    // The question names the persons in the package; the message at the end uses the count that
    // takeBack returns, so the two numbers come from different sources.
    if (!mayTakeBack(package->cn().value("select count(*) from Persons").toInt(), window)) return;
    const int count =
        start::withProgress("正在撤回...", window, [&] { return sent.takeBack(package->letter()); });
    MsgBox(window, QString("已撤回 %1 人的业务。").arg(count), receiving);
}

}  // namespace paydesk
