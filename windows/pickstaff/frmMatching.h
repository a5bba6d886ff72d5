#pragma once

#include <QDialog>
#include <memory>

#include "pickstaff/Selection.h"

namespace Ui {
class frmMatching;
}

namespace pickstaff {

// Asks for a part of a name, of its initials, or of a unit's name.
class frmMatching : public QDialog {
    Q_OBJECT
  public:
    frmMatching(const Selection& selection, QWidget* parent);
    ~frmMatching() override;
    QString Condition() const;  // key query

  protected:
    void accept() override;

  private:
    const Selection& selection_;
    std::unique_ptr<Ui::frmMatching> ui_;
};

}  // namespace pickstaff
