/*
 * Changes the password of the user who is logged in. The two new entries are compared first, then
 * the new password is checked against the rules, and last the session changes it; a failure at any
 * step keeps the dialog open.
 */
#include "paydesk/dlgPassword.h"

#include "common/Password.h"
#include "desktop/Messages.h"
#include "paydesk/Session.h"
#include "ui_dlgPassword.h"

namespace paydesk {

dlgPassword::dlgPassword(Session& session, QWidget* parent)
    : QDialog(parent), session_(session), ui_(std::make_unique<Ui::dlgPassword>()) {
    ui_->setupUi(this);
    connect(ui_->buttons, &QDialogButtonBox::accepted, this, &dlgPassword::change);
    connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

dlgPassword::~dlgPassword() = default;

void dlgPassword::change() {
    if (ui_->txtNew->text() != ui_->txtAgain->text()) {
        desktop::MsgBox(this, "两次输入的新密码不一致！", windowTitle(), desktop::Icon::Warning);
        ui_->txtAgain->clear();
        return ui_->txtAgain->setFocus();
    }
    if (!desktop::attempt(this, {}, [this] { common::requirePassword(ui_->txtNew->text()); })) {
        ui_->txtNew->selectAll();
        return ui_->txtNew->setFocus();
    }
    // The old password is judged by this call, so a failure leads back to its field.
    if (!desktop::attempt(this, {},
                          [this] { session_.changePassword(ui_->txtOld->text(), ui_->txtNew->text()); })) {
        ui_->txtOld->selectAll();
        return ui_->txtOld->setFocus();
    }
    desktop::MsgBox(this, "密码已经修改。", windowTitle());
    accept();
}

}  // namespace paydesk
