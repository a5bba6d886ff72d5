/*
 * Frame for dialogs with choices at the left and a sheet at the right. A derived class puts its
 * widgets into choice() and calls showSheet() or showReason() when the choice changes. The two are
 * opposites: either the report is visible and its buttons work, or a text stands in its place and
 * they are disabled.
 */
#include "queries/dlgResult.h"

#include "desktop/Messages.h"
#include "start/dlgProgress.h"
#include "ui_dlgResult.h"

namespace queries {

dlgResult::dlgResult(const QString& name, const QString& caption, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      ui_(new Ui::dlgResult) {
    ui_->setupUi(this);
    setObjectName(name);
    setWindowTitle(caption);
    ui_->report->setLeastZoom(0.7);
    ui_->panes->setSizes({300, 780});
    // Extra width goes to the report; the choices keep theirs.
    ui_->panes->setStretchFactor(0, 0);
    ui_->panes->setStretchFactor(1, 1);
    connect(ui_->cmdPreview, &QPushButton::clicked, ui_->report, &reports::VqxReport::PrintPreview);
    // A lambda, so that PrintReport gets true and not the checked state that clicked() carries.
    connect(ui_->cmdPrint, &QPushButton::clicked, ui_->report, [this] { ui_->report->PrintReport(true); });
    connect(ui_->cmdExport, &QPushButton::clicked, ui_->report, &reports::VqxReport::ExportReport);
    connect(ui_->cmdClose, &QPushButton::clicked, this, &QDialog::accept);
    // Opens without a sheet, so the report's buttons stay disabled until showSheet() succeeds.
    showReason({});
}

dlgResult::~dlgResult() = default;

QVBoxLayout& dlgResult::choice() {
    return *ui_->choice;
}

void dlgResult::showReason(const QString& reason) {
    ui_->reason->setText(reason);
    ui_->reason->show();
    ui_->report->hide();
    for (QPushButton* button : {ui_->cmdPreview, ui_->cmdPrint, ui_->cmdExport}) button->setEnabled(false);
}

void dlgResult::showSheet(const std::function<reports::Sheet()>& make) {
    try {
        // make runs inside the try: if it throws, the error's words replace the sheet, and an
        // earlier one is hidden.
        ui_->report->setSheet(start::withProgress("正在生成表格...", this, make));
    } catch (const std::exception& error) {
        return showReason(desktop::wordsOf(error));
    }
    ui_->reason->hide();
    ui_->report->show();
    for (QPushButton* button : {ui_->cmdPreview, ui_->cmdPrint, ui_->cmdExport}) button->setEnabled(true);
}

}  // namespace queries
