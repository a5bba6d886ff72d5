/*
 * Asks for the server, user and password of an upload; the caller reads them from place() once the
 * dialog is accepted. Server and user start with what the settings hold and go back there in
 * accept(), which first checks that both are filled in.
 */
#include "staff/Form_FTPSEND.h"

#include "desktop/Messages.h"
#include "start/SuiteConfig.h"
#include "ui_Form_FTPSEND.h"

namespace staff {

namespace {

constexpr auto section = "Transfer";

}  // namespace

Form_FTPSEND::Form_FTPSEND(QWidget* parent) : QDialog(parent), ui_(std::make_unique<Ui::Form_FTPSEND>()) {
    ui_->setupUi(this);
    const start::SuiteConfig config;
    ui_->Text_FTPServer->setText(config.ReadIni(section, "FtpServer"));
    ui_->Text_UserName->setText(config.ReadIni(section, "FtpUser"));
    ui_->Text_FTPServer->selectAll();
    connect(ui_->cmdSend, &QPushButton::clicked, this, &Form_FTPSEND::accept);
    connect(ui_->cmdUnload, &QPushButton::clicked, this, &QDialog::reject);
}

Form_FTPSEND::~Form_FTPSEND() = default;

exchange::FtpPlace Form_FTPSEND::place() const {
    // The password stays as typed, since blanks at its ends may belong to it.
    return {ui_->Text_FTPServer->text().trimmed(), ui_->Text_UserName->text().trimmed(),
            ui_->Text_Password->text()};
}

void Form_FTPSEND::accept() {
    for (const auto& [box, reason] :
         {std::pair(ui_->Text_FTPServer, "请输入服务器名称"), {ui_->Text_UserName, "请输入用户名"}}) {
        // Blanks alone count as empty, just as place() would cut them.
        if (!box->text().trimmed().isEmpty()) continue;
        desktop::MsgBox(this, reason, "提示");
        return box->setFocus();
    }
    start::SuiteConfig().WriteIni(section, "FtpServer", place().server);
    start::SuiteConfig().WriteIni(section, "FtpUser", place().user);
    QDialog::accept();
}

}  // namespace staff
