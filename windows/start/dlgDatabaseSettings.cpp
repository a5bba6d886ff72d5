/*
 * Lets the user edit the "Login" settings: server, two databases and user name. The constructor
 * fills the boxes from the configuration, and save() writes them back and closes the dialog only
 * when every value is stored. The configuration is held by reference, so it must outlive the
 * dialog.
 */
#include "start/dlgDatabaseSettings.h"

#include <QFileDialog>

#include "desktop/Messages.h"
#include "start/SuiteConfig.h"
#include "ui_dlgDatabaseSettings.h"

namespace start {

dlgDatabaseSettings::dlgDatabaseSettings(const SuiteConfig& config, QWidget* parent)
    : QDialog(parent), config_(config), ui_(std::make_unique<Ui::dlgDatabaseSettings>()) {
    ui_->setupUi(this);
    ui_->txtServer->setText(config.Server());
    ui_->txtDatabase->setText(config.Database());
    ui_->txtCALDatabase->setText(config.CALDatabase());
    ui_->txtUserName->setText(config.UserName());
    connect(ui_->cmdBrowse, &QPushButton::clicked, this, &dlgDatabaseSettings::browse);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgDatabaseSettings::save);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

// Defined here because the unique_ptr needs the complete Ui class to delete it.
dlgDatabaseSettings::~dlgDatabaseSettings() = default;

void dlgDatabaseSettings::browse() {
    const QString folder =
        QFileDialog::getExistingDirectory(this, "选择服务器文件夹", ui_->txtServer->text());
    // A cancelled choice gives an empty folder and leaves the box as it was.
    if (!folder.isEmpty()) ui_->txtServer->setText(folder);
}

void dlgDatabaseSettings::save() {
    for (QLineEdit* field : {ui_->txtServer, ui_->txtDatabase, ui_->txtCALDatabase}) {
        // Blanks alone count as empty. The user name isn't checked and may stay empty.
        if (!field->text().trimmed().isEmpty()) continue;
        desktop::MsgBox(this, "服务器和两个数据库都要填写。", windowTitle(), desktop::Icon::Warning);
        return field->setFocus();
    }
    // Values are stored one after another. On an error the dialog stays open with its entries, so
    // the user can try again.
    try {
        config_.store("Login", "Server", ui_->txtServer->text().trimmed());
        config_.store("Login", "Database", ui_->txtDatabase->text().trimmed());
        config_.store("Login", "CALDatabase", ui_->txtCALDatabase->text().trimmed());
        config_.store("Login", "UserName", ui_->txtUserName->text().trimmed());
        accept();
    } catch (const std::exception& error) {
        desktop::MsgBox(this, QString::fromUtf8(error.what()), windowTitle(), desktop::Icon::Critical);
    }
}

}  // namespace start
