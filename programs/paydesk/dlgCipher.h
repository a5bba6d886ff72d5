#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgCipher;
}

namespace paydesk {

// Encrypts or decrypts a file with a password.
class dlgCipher : public QDialog {
    Q_OBJECT
  public:
    enum Mode { Encrypt, Decrypt };
    explicit dlgCipher(Mode mode, QWidget* parent = nullptr);
    ~dlgCipher() override;

  private:
    void run();

    const Mode mode_;
    std::unique_ptr<Ui::dlgCipher> ui_;
};

}  // namespace paydesk
