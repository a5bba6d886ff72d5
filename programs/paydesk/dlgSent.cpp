/*
 * Lists the reports of the present category that have no answer yet, and sends one again or takes
 * it back. load reads them into reports_ and fills the list in the same order; chosen turns the
 * current row into its report, and the buttons follow from that. Both steps check that the user
 * may still see the persons before anything is written or undone.
 */
#include "paydesk/dlgSent.h"

#include "desktop/Messages.h"
#include "paydesk/Reporting.h"
#include "paydesk/Session.h"
#include "start/dlgProgress.h"
#include "ui_dlgSent.h"

namespace paydesk {

using exchange::SentPackages;

dlgSent::dlgSent(Session& session, QWidget* parent)
    : QDialog(parent),
      session_(session),
      sent_(session.StandardCn, session.CurrentUser),
      ui_(std::make_unique<Ui::dlgSent>()) {
    ui_->setupUi(this);
    // The steps report trouble by throwing. attempt turns that into a message, so sendAgain can
    // end with an exception and the dialog stays open.
    const auto onClick = [this](QPushButton* button, void (dlgSent::*step)()) {
        connect(button, &QPushButton::clicked, this,
                [this, step] { desktop::attempt(this, windowTitle(), [this, step] { (this->*step)(); }); });
    };
    onClick(ui_->cmdSend, &dlgSent::sendAgain);
    onClick(ui_->cmdTakeBack, &dlgSent::takeBack);
    connect(ui_->cmdClose, &QPushButton::clicked, this, &QDialog::accept);
    connect(ui_->lvwSent, &QTreeWidget::currentItemChanged, this, &dlgSent::showButtons);
    load();
}

dlgSent::~dlgSent() = default;

void dlgSent::load() {
    reports_ = sent_.underWay(session_.PersonType);
    ui_->lvwSent->clear();
    for (const SentPackages::UnderWay& report : std::as_const(reports_)) {
        QStringList names;
        // A business is kept as two parts with a comma between them; what follows the first comma
        // is its name for the display.
        for (const QString& business : report.letter.businesses) names << business.section(',', 1);
        new QTreeWidgetItem(ui_->lvwSent, {report.sent.toString("yyyy-MM-dd hh:mm"), names.join("、"),
                                           QString::number(report.persons), report.user});
    }
    for (int column = 0; column < ui_->lvwSent->columnCount(); ++column)
        ui_->lvwSent->resizeColumnToContents(column);
    ui_->lblHint->setText(reports_.isEmpty()
                              ? session_.PersonTypeName + "没有正在等待审批的上报。"
                              : session_.PersonTypeName + "已经上报、还没有收到审批结果的业务：");
    // With no reports there is no first item, and the current one is none. showButtons is called
    // in any case, since the signal needn't come when nothing changed.
    ui_->lvwSent->setCurrentItem(ui_->lvwSent->topLevelItem(0));
    showButtons();
}

// Row and report share their place, so the list mustn't be sorted apart from reports_. The pointer
// leads into reports_ and is no longer valid after load; without a current row the place is -1 and
// the answer null.
const SentPackages::UnderWay* dlgSent::chosen() const {
    const int place = ui_->lvwSent->indexOfTopLevelItem(ui_->lvwSent->currentItem());
    return place >= 0 && place < reports_.size() ? &reports_[place] : nullptr;
}

void dlgSent::showButtons() {
    const SentPackages::UnderWay* report = chosen();
    // Sending again needs the stored package, taking back doesn't.
    ui_->cmdSend->setEnabled(report && report->isKept);
    ui_->cmdTakeBack->setEnabled(report);
}

void dlgSent::sendAgain() {
    const SentPackages::UnderWay* report = chosen();
    if (!report) return;
    const common::Rights rights = session_.rights();
    const QByteArray packed = start::withProgress("正在读取数据包...", this, [&] {
        sent_.requireSeen(report->letter, rights);
        return sent_.packed(report->letter.id);
    });
    // The list may be older than the database: an answer that came in meanwhile leaves nothing to
    // send.
    if (packed.isEmpty()) throw std::runtime_error("这次上报刚有了结果，不需要再发送。");
    const QString path = reportFile(session_, report->letter.businesses.value(0).section(',', 1), this);
    if (path.isEmpty()) return;
    start::withProgress("正在写数据包...", this, [&] { exchange::Package::store(packed, path); });
    desktop::MsgBox(this, "已重新生成数据包，请交给上级单位审批：\n" + QDir::toNativeSeparators(path),
                    windowTitle());
}

void dlgSent::takeBack() {
    const SentPackages::UnderWay* report = chosen();
    if (!report) return;
    const common::Rights rights = session_.rights();
    // Checked before the question, so nobody confirms something that would be refused afterwards.
    start::withProgress("正在核对人员...", this, [&] { sent_.requireSeen(report->letter, rights); });
    if (!mayTakeBack(report->persons, this)) return;
    const int count =
        start::withProgress("正在撤回...", this, [&] { return sent_.takeBack(report->letter); });
    // From here on report must not be used, since load replaces what it points to. The number for
    // the message was taken before.
    load();
    desktop::MsgBox(this, QString("已撤回 %1 人的业务。").arg(count), windowTitle());
}

}  // namespace paydesk
