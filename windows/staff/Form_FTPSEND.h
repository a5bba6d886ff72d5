#pragma once

#include <QDialog>
#include <memory>

#include "exchange/FtpUpload.h"

namespace Ui {
class Form_FTPSEND;
}

namespace staff {

// Where a package is uploaded. Server and user are remembered, the password never is.
class Form_FTPSEND : public QDialog {
    Q_OBJECT
  public:
    explicit Form_FTPSEND(QWidget* parent = nullptr);
    ~Form_FTPSEND() override;
    void accept() override;  // stays open without server and user
    exchange::FtpPlace place() const;

  private:
    std::unique_ptr<Ui::Form_FTPSEND> ui_;
};

}  // namespace staff
