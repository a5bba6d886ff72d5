#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "reports/Sheet.h"

class QVBoxLayout;

namespace Ui {
class dlgResult;
}

namespace queries {

// What the user chooses at the left shows its result at the right, as a sheet to print and export.
class dlgResult : public QDialog {
    Q_OBJECT
  public:
    dlgResult(const QString& name, const QString& caption, QWidget* parent);
    ~dlgResult() override;

  protected:
    QVBoxLayout& choice();
    // Why there is no sheet stands in its place.
    void showSheet(const std::function<reports::Sheet()>& make);
    void showReason(const QString& reason);

  private:
    std::unique_ptr<Ui::dlgResult> ui_;
};

}  // namespace queries
