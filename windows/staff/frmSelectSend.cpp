#include "staff/frmSelectSend.h"

#include <QHeaderView>
#include <QKeyEvent>

#include "desktop/Messages.h"
#include "staff/Session.h"
#include "staff/rptSendRecv.h"
#include "ui_frmSelectSend.h"

namespace staff {

frmSelectSend::frmSelectSend(Session& session, frmRegistry::ReportType type, QWidget* parent)
    : QDialog(parent), session_(session), ui_(std::make_unique<Ui::frmSelectSend>()) {
    ui_->setupUi(this);
    if (type == frmRegistry::Roster) setWindowTitle("选择发送的花名册报表");
    for (const papers::Paper& paper : frmRegistry::papers(session, type)) {
        auto* item = new QTreeWidgetItem(
            ui_->lvwSend, {paper.name, QString::number(paper.code), session.isForUnits() ? "单位" : "人员"});
        item->setCheckState(0, Qt::Unchecked);
    }
    ui_->lvwSend->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    ui_->lvwSend->header()->setStretchLastSection(false);
    ui_->lvwSend->installEventFilter(this);
    ui_->lvwSend->setCurrentItem(ui_->lvwSend->topLevelItem(0));
    connect(ui_->ok, &QPushButton::clicked, this, &frmSelectSend::SendSelectedReports);
    connect(ui_->cancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmSelectSend::~frmSelectSend() = default;

// A ticks all, Z none.
bool frmSelectSend::eventFilter(QObject* watched, QEvent* event) {
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_A && key != Qt::Key_Z) return QDialog::eventFilter(watched, event);
    for (int i = 0; i < ui_->lvwSend->topLevelItemCount(); ++i)
        ui_->lvwSend->topLevelItem(i)->setCheckState(0, key == Qt::Key_A ? Qt::Checked : Qt::Unchecked);
    return true;
}

void frmSelectSend::SendSelectedReports() {
    rptSendRecv sender(session_, this);
    int count = 0;
    for (int i = 0; i < ui_->lvwSend->topLevelItemCount(); ++i)
        if (const QTreeWidgetItem* item = ui_->lvwSend->topLevelItem(i); item->checkState(0) == Qt::Checked) {
            sender.AddDataForSend(item->text(1).toInt());
            ++count;
        }
    if (count == 0 || desktop::attempt(this, windowTitle(), [&] { sender.AddDbToSend(); })) accept();
}

}  // namespace staff
