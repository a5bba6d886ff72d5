/*
 * Asks for user, password, server and database and opens the session through the function it was
 * given. logIn() checks the boxes, openSession() tries the login, and only after success are the
 * settings remembered and the dialog accepted. After a failure the dialog stays open for another
 * try.
 */
#include "start/frmLogin.h"

#include <QKeyEvent>

#include "desktop/Messages.h"
#include "files/Log.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "start/SysCommon.h"
#include "ui_frmLogin.h"

namespace start {

frmLogin::frmLogin(SysCommon& services, Open open, QWidget* parent)
    : QDialog(parent), services_(services), open_(std::move(open)), ui_(std::make_unique<Ui::frmLogin>()) {
    ui_->setupUi(this);
    ui_->lblPicture->setPixmap(icon("wage").pixmap(QSize(40, 40), devicePixelRatio()));
    QFont title = font();
    title.setPointSizeF(title.pointSizeF() * 1.6);
    ui_->lblTitle->setFont(title);
    showSettings();
    (ui_->txtUserName->text().isEmpty() ? ui_->txtUserName : ui_->txtPassword)->setFocus();
    for (QLineEdit* box : {ui_->txtUserName, ui_->txtPassword, ui_->txtServer, ui_->txtDatabase})
        box->installEventFilter(this);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &frmLogin::logIn);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->cmdSettings, &QPushButton::clicked, this, [this] {
        // Fills server, database and user anew from the stored settings, over anything typed
        // there; the password stays.
        if (SuiteConfig().ShowDatabaseSettings(this)) showSettings();
    });
}

frmLogin::~frmLogin() = default;

// Enter and the arrows go from box to box. Enter in the password and in the last box logs in.
bool frmLogin::eventFilter(QObject* box, QEvent* event) {
    if (event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        // The password counts as a last box although others may follow, so a user whose server and
        // database are already filled in can log in straight from it.
        const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter,
                   isLast = box == ui_->txtPassword || box == ui_->txtDatabase;
        // Answering true swallows the key. Enter in a last box gets past both tests and goes on to
        // the dialog.
        if (key == Qt::Key_Down || (isEnter && !isLast)) return focusNextChild();
        if (key == Qt::Key_Up) return focusPreviousChild();
    }
    return QDialog::eventFilter(box, event);
}

void frmLogin::showSettings() {
    const SuiteConfig config;
    ui_->txtServer->setText(config.Server());
    ui_->txtDatabase->setText(config.Database());
    ui_->txtUserName->setText(config.UserName());
}

void frmLogin::logIn() {
    for (QLineEdit* field : {ui_->txtUserName, ui_->txtServer, ui_->txtDatabase}) {
        if (!field->text().trimmed().isEmpty()) continue;
        desktop::MsgBox(this, "请填写用户名、服务器和数据库。", windowTitle(), desktop::Icon::Warning);
        return field->setFocus();
    }
    if (!openSession()) return;
    // Comes after the session is open, so a server or user that failed is never remembered.
    // Settings that can't be written don't hold up the login.
    files::tolerate("settings of the login", [this] { remember(); });
    accept();
}

void frmLogin::remember() const {
    const SuiteConfig config;
    config.WriteIni("Login", "Server", ui_->txtServer->text().trimmed());
    config.WriteIni("Login", "Database", ui_->txtDatabase->text().trimmed());
    // This dialog has no box for it, so the configured value is written along with the others.
    config.WriteIni("Login", "CALDatabase", config.CALDatabase());
    config.WriteIni("Login", "UserName", ui_->txtUserName->text().trimmed());
}

bool frmLogin::openSession() {
    const desktop::BusyPointer busy;
    // The password is the one entry that isn't trimmed, since blanks can belong to it.
    const ado::Login login{ui_->txtServer->text().trimmed(), ui_->txtDatabase->text().trimmed(),
                           ui_->txtUserName->text().trimmed(), ui_->txtPassword->text()};
    int message = 0;
    const auto open = [&] {
        try {
            message = open_(login);
        } catch (const ado::Error& error) {
            // Only this error gets a text of its own; others go on unchanged to desktop::attempt.
            if (error.number() != tsql::Refused) throw;
            throw std::runtime_error("连接的数据库不对!");
        }
    };
    if (desktop::attempt(this, {}, open, desktop::Icon::Critical)) {
        // An attempt without an error can still be turned down: any number but 0 names the message
        // to show.
        if (message == 0) return true;
        services_.ShowMessage(message, this);
    }
    ui_->txtPassword->setFocus();
    // Selected, so that typing replaces the rejected password.
    ui_->txtPassword->selectAll();
    return false;
}

}  // namespace start
