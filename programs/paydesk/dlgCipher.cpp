/*
 * Encrypts or decrypts one file with a password, using the same form for both modes. Choosing a
 * source proposes a name for the target; run then checks the fields from top to bottom, asks
 * before it overwrites and does the work. The dialog is accepted after success alone: a refusal or
 * a failure leaves it open with the focus on the field to correct.
 */
#include "paydesk/dlgCipher.h"

#include <QFileDialog>
#include <QFileInfo>

#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "exchange/FileCipher.h"
#include "ui_dlgCipher.h"

namespace paydesk {

namespace {

// Added to the proposed target when encrypting and cut off again when decrypting. It is a proposal
// for the name; run doesn't ask for it.
constexpr const char* ending = ".enc";

}  // namespace

dlgCipher::dlgCipher(Mode mode, QWidget* parent)
    : QDialog(parent), mode_(mode), ui_(std::make_unique<Ui::dlgCipher>()) {
    ui_->setupUi(this);
    if (mode == Decrypt) {
        setWindowTitle("文件解密");
        // A second password guards against a typing error while encrypting. run compares the two
        // in that mode only, so the hidden field has no say.
        ui_->lblAgain->hide();
        ui_->txtAgain->hide();
    }
    connect(ui_->cmdSource, &QPushButton::clicked, this, [this] {
        const QString file = QFileDialog::getOpenFileName(this, "源文件", desktop::documents());
        if (file.isEmpty()) return;
        ui_->txtSource->setText(file);
        const bool isEncrypted = mode_ == Decrypt && file.endsWith(ending);
        // Encrypting plan.xls proposes plan.xls.enc, and decrypting plan.xls.enc proposes
        // plan.xls. A file to decrypt that lacks the ending gets an empty proposal, so the user
        // has to name the target himself.
        ui_->txtTarget->setText(isEncrypted        ? file.chopped(int(qstrlen(ending)))
                                : mode_ == Encrypt ? file + ending
                                                   : "");
    });
    connect(ui_->cmdTarget, &QPushButton::clicked, this, [this] {
        const QFileInfo proposed(ui_->txtTarget->text());
        // This asks for the name and nothing more; the file is written in run. Without a proposed
        // name no folder is passed either.
        const QString file = desktop::askWhereToSave(
            this, {.title = "目标文件",
                   .name = proposed.fileName(),
                   .kinds = "所有文件 (*)",
                   .folder = proposed.fileName().isEmpty() ? QString() : proposed.path(),
                   .isWrittenLater = true});
        if (!file.isEmpty()) ui_->txtTarget->setText(file);
    });
    connect(ui_->buttons, &QDialogButtonBox::accepted, this, &dlgCipher::run);
    connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

dlgCipher::~dlgCipher() = default;

void dlgCipher::run() {
    const QString source = ui_->txtSource->text(), target = ui_->txtTarget->text(),
                  password = ui_->txtPassword->text();
    const auto refuse = [this](const QString& text, QLineEdit* field) {
        desktop::MsgBox(this, text, windowTitle(), desktop::Icon::Warning);
        field->setFocus();
        field->selectAll();
    };
    if (source.isEmpty()) return refuse("请选择源文件。", ui_->txtSource);
    if (target.isEmpty()) return refuse("请选择目标文件。", ui_->txtTarget);
    if (password.isEmpty()) return refuse("请输入密码。", ui_->txtPassword);
    if (mode_ == Encrypt && password != ui_->txtAgain->text())
        return refuse("两次输入的密码不一致！", ui_->txtAgain);
    if (QFileInfo::exists(target) && desktop::MsgBox(this, {.text = "目标文件已经存在，要覆盖吗？",
                                                            .title = {},
                                                            .icon = desktop::Icon::Question,
                                                            .buttons = desktop::Buttons::YesNo,
                                                            .loses = true}) != desktop::Answer::Yes)
        return;
    int result = exchange::CipherDone;
    // When the work throws, attempt answers false. result then still holds its first value
    // CipherDone, so isWritten has to be looked at first.
    const bool isWritten = desktop::attempt(this, {}, [&] {
        const desktop::BusyPointer busy;
        result = mode_ == Encrypt ? exchange::F_EncryptFile(source, target, password)
                                  : exchange::F_DecryptFile(source, target, password);
    });
    if (!isWritten) return ui_->txtTarget->setFocus();
    switch (result) {
        case exchange::CipherDone: break;
        case exchange::NoSource: return refuse("不能读取源文件！", ui_->txtSource);
        // Any other result falls here: a wrong password and a file that was never encrypted share
        // one message.
        default: return refuse("密码错误，或者文件不是加密文件！", ui_->txtPassword);
    }
    desktop::MsgBox(this, mode_ == Encrypt ? "文件已经加密。" : "文件已经解密。", windowTitle());
    accept();
}

}  // namespace paydesk
