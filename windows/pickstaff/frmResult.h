#pragma once

#include <QDialog>
#include <memory>

#include "pickstaff/Selection.h"

namespace Ui {
class frmResult;
}

namespace pickstaff {

// Persons of one name, to be ticked for the choice.
class frmResult : public QDialog {
    Q_OBJECT
  public:
    frmResult(const Selection& selection, const Persons& found, QWidget* parent);
    ~frmResult() override;
    Persons picked() const;

  protected:
    void accept() override;

  private:
    std::unique_ptr<Ui::frmResult> ui_;
};

}  // namespace pickstaff
