#pragma once

#include <QDialog>
#include <memory>

#include "grid/FieldCalculator.h"

class QTreeWidgetItem;
namespace Ui {
class frmFieldCalc;
}

namespace grid {

// The user checks fields with a formula, or whole sets, and has them computed for the persons of a list. The
// host writes an open cell of the list before and reads it again afterwards.
class frmFieldCalc : public QDialog {
    Q_OBJECT
  public:
    frmFieldCalc(const RowpadSource& persons, QWidget* parent = nullptr);
    ~frmFieldCalc() override;
    void load();

  private:
    void calculate();
    bool mayGoOn(const QString& failure, bool isLast);

    const FieldCalculator calculator_;
    std::vector<std::pair<QTreeWidgetItem*, common::Field>> fields_;
    std::unique_ptr<Ui::frmFieldCalc> ui_;
};

}  // namespace grid
