/*
 * Asks for a name and a password, with the focus on the first field still to be filled. The caller
 * reads both after the dialog was accepted.
 */
#include "reportkit/dlgLogin.h"

#include "ui_dlgLogin.h"

namespace reportkit {

dlgLogin::dlgLogin(const QString& user, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::dlgLogin>()) {
    ui_->setupUi(this);
    ui_->txtUserName->setText(user);
    (user.isEmpty() ? ui_->txtUserName : ui_->txtPassword)->setFocus();
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->cmdOK, &QPushButton::clicked, this, [this] {
        // A blank name keeps the dialog open; an empty password is let through.
        if (ui_->txtUserName->text().trimmed().isEmpty()) return ui_->txtUserName->setFocus();
        accept();
    });
}

dlgLogin::~dlgLogin() = default;

QString dlgLogin::user() const {
    return ui_->txtUserName->text().trimmed();
}

QString dlgLogin::password() const {
    return ui_->txtPassword->text();
}

}  // namespace reportkit
