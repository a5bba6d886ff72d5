#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "ado/Connection.h"

namespace Ui {
class frmLogin;
}

namespace start {

class SysCommon;

// Opens the session of a program that isn't started by another one. Server, database and user of the last
// login are remembered, the password never.
class frmLogin : public QDialog {
    Q_OBJECT
  public:
    // Logs in; 0, or the number of the message that says why not.
    using Open = std::function<int(const ado::Login&)>;
    frmLogin(SysCommon& services, Open open, QWidget* parent = nullptr);
    ~frmLogin() override;

  protected:
    bool eventFilter(QObject* box, QEvent* event) override;

  private:
    void showSettings();
    void logIn();
    void remember() const;
    bool openSession();

    SysCommon& services_;
    const Open open_;
    std::unique_ptr<Ui::frmLogin> ui_;
};

}  // namespace start
