/*
 * Lets the user choose which rows of a history to delete and asks once more before it closes with
 * Ok. accept() hands the dialog itself to the count callback, which can read the choice through
 * direction(), kind() and number(); these take it straight from the controls.
 */
#include "staff/FrmDelHistory.h"

#include "desktop/Messages.h"
#include "ui_FrmDelHistory.h"

namespace staff {

FrmDelHistory::FrmDelHistory(const QString& whom, Count count, QWidget* parent)
    : QDialog(parent), count_(std::move(count)), ui_(std::make_unique<Ui::FrmDelHistory>()) {
    ui_->setupUi(this);
    ui_->lblWhom->setText(whom);
    connect(ui_->ChkCurrent, &QCheckBox::toggled, ui_->choice, &QWidget::setDisabled);
    connect(ui_->CmdOk, &QPushButton::clicked, this, &FrmDelHistory::accept);
    connect(ui_->CmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

FrmDelHistory::~FrmDelHistory() = default;

// A tick in ChkCurrent outweighs the other controls here, in kind() and in number(): together they
// then give FromLast, 2 and 1, the one last row.
grid::Rowpad::Direction FrmDelHistory::direction() const {
    return ui_->ChkCurrent->isChecked() || ui_->OptDao->isChecked() ? grid::Rowpad::FromLast
                                                                    : grid::Rowpad::FromFirst;
}

int FrmDelHistory::kind() const {
    return ui_->ChkCurrent->isChecked() || ui_->Optji->isChecked() ? 2 : 1;
}

int FrmDelHistory::number() const {
    return ui_->ChkCurrent->isChecked() ? 1 : ui_->TxtQuantity->value();
}

void FrmDelHistory::accept() {
    const QString what = count_(*this);
    // Nothing to delete leaves the dialog open for another choice.
    if (what.isEmpty()) return void(desktop::MsgBox(this, "没有这样的记录，不需要删除。", windowTitle()));
    if (desktop::MsgBox(this, {.text = "此操作把当前子集中显示的人员（单位）的历史记录进行删除，不可恢复!\n"
                                       "将删除 " +
                                       what + "。",
                               .title = "人员管理-[列表管理]",
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::OkCancel,
                               .loses = true}) == desktop::Answer::Ok)
        QDialog::accept();
}

}  // namespace staff
