#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgLogin;
}

namespace reportkit {

// Asks for a user and his password, which is kept nowhere.
class dlgLogin : public QDialog {
    Q_OBJECT
  public:
    explicit dlgLogin(const QString& user, QWidget* parent = nullptr);
    ~dlgLogin() override;
    QString user() const;
    QString password() const;

  private:
    std::unique_ptr<Ui::dlgLogin> ui_;
};

}  // namespace reportkit
