/*
 * Warns an approver of the retired persons in the open business and asks whether to go on.
 * confirm() is the way in, as the constructor is private: it fills the list and runs the dialog
 * only if somebody is in it.
 */
#include "signoff/frmClassTypeChg.h"

#include "desktop/Messages.h"
#include "ui_frmClassTypeChg.h"

namespace signoff {

frmClassTypeChg::frmClassTypeChg(Session& session, QWidget* parent)
    : QDialog(parent), session_(session), ui_(std::make_unique<Ui::frmClassTypeChg>()) {
    ui_->setupUi(this);
    connect(ui_->sbnImport, &QPushButton::clicked, this, &QDialog::accept);
    connect(ui_->sbnCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmClassTypeChg::~frmClassTypeChg() = default;

bool frmClassTypeChg::confirm(Session& session, QWidget* parent) {
    frmClassTypeChg window(session, parent);
    // The left side must run first, since it fills the list; if that stays empty, exec() is
    // skipped and the answer is true.
    return !window.InitLisview() || window.exec() == Accepted;
}

bool frmClassTypeChg::InitLisview() {
    const auto persons = session_.CurrentBusiness->retired();
    for (const persons::RetiredPerson& each : persons)
        new QTreeWidgetItem(ui_->lvwResults, {session_.SysCommon.GetCodeDescription("UN", each.key.unit),
                                              session_.SysCommon.GetCodeDescription("UM", each.department),
                                              each.name, each.identity});
    for (const int column : {0, 1, 2}) ui_->lvwResults->setColumnWidth(column, column == 0 ? 170 : 120);
    return !persons.isEmpty();
}

// Escape and the window's close button come here too, so they ask the same question as the cancel
// button. Without a yes the base isn't called and the dialog stays open.
void frmClassTypeChg::reject() {
    using namespace desktop;
    if (MsgBox(this, "警告:如果退出，将不能发送业务。是否结束本次操作？", windowTitle(), Icon::None,
               Buttons::YesNo) == Answer::Yes)
        QDialog::reject();
}

}  // namespace signoff
