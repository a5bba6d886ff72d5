#pragma once

#include <QComboBox>
#include <QDialog>
#include <memory>

#include "grid/RowpadSettings.h"
#include "linkage/Linkage.h"

namespace Ui {
class frmLdDisp;
}

namespace linkage {

// Fills the years that a set has, the latest first, and for a monthly one the months of a year. The latest
// period is chosen.
void showPeriods(ado::Connection& cn, const PeriodSet& set, QComboBox& years, QComboBox& months);

// The rows of such a set for one period, to look at.
class frmLdDisp : public QDialog {
    Q_OBJECT
  public:
    frmLdDisp(const grid::RowpadSettings& list, const PeriodSet& set, QWidget* parent = nullptr);
    ~frmLdDisp() override;
    void load(const QString& year, const QString& month);

  private:
    void showPeriod();

    const PeriodSet set_;
    std::unique_ptr<Ui::frmLdDisp> ui_;
};

}  // namespace linkage
