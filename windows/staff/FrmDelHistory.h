#pragma once

#include <QDialog>
#include <functional>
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
    // Tells how much goes by the present choice: "7 人的 13 条记录"; empty: nothing.
    using Count = std::function<QString(const FrmDelHistory&)>;
    // The text names whom it concerns.
    FrmDelHistory(const QString& whom, Count count, QWidget* parent);
    ~FrmDelHistory() override;
    grid::Rowpad::Direction direction() const;
    int kind() const;  // 2 so many rows, 1 the row at that place
    int number() const;

  protected:
    void accept() override;

  private:
    Count count_;
    std::unique_ptr<Ui::FrmDelHistory> ui_;
};

}  // namespace staff
