#pragma once

#include <QDialog>
#include <memory>

#include "sheetroll/Settings.h"

namespace Ui {
class OpenXlsHMC;
}

namespace sheetroll {

// Offers the rosters and summaries for a category. Each button makes one and opens it.
class OpenXlsHMC : public QDialog {
    Q_OBJECT
  public:
    explicit OpenXlsHMC(const Settings& settings, QWidget* parent = nullptr);
    ~OpenXlsHMC() override;

  private:
    std::unique_ptr<Ui::OpenXlsHMC> ui_;
    Settings settings_;
};

}  // namespace sheetroll
