#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class frmLogin;
}

namespace paydesk {

class Session;

// Opens the session. Server, database and user of the last login are remembered, the password never.
class frmLogin : public QDialog {
    Q_OBJECT
  public:
    explicit frmLogin(Session& session, QWidget* parent = nullptr);
    ~frmLogin() override;

  private:
    void showSettings();
    void logIn();
    void remember() const;
    bool openSession();

    Session& session_;
    std::unique_ptr<Ui::frmLogin> ui_;
};

}  // namespace paydesk
