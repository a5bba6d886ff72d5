#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgPassword;
}

namespace paydesk {

class Session;

// The user changes the own password.
class dlgPassword : public QDialog {
    Q_OBJECT
  public:
    explicit dlgPassword(Session& session, QWidget* parent = nullptr);
    ~dlgPassword() override;

  private:
    void change();

    Session& session_;
    std::unique_ptr<Ui::dlgPassword> ui_;
};

}  // namespace paydesk
