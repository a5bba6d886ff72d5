#pragma once

#include <QDialog>
#include <memory>

#include "grid/Rowpad.h"

namespace Ui {
class FrmDelHistory;
}

namespace staff {

// Asks which rows of each person's history go.
class FrmDelHistory : public QDialog {
    Q_OBJECT
  public:
    // The text names whom it concerns.
    explicit FrmDelHistory(const QString& whom, QWidget* parent = nullptr);
    ~FrmDelHistory() override;
    grid::Rowpad::Direction direction() const;
    int kind() const;  // 2 so many rows, 1 the row at that place
    int number() const;

  protected:
    void accept() override;

  private:
    std::unique_ptr<Ui::FrmDelHistory> ui_;
};

}  // namespace staff
