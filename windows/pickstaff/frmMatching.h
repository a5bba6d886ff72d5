#pragma once

#include <QDialog>
#include <functional>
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
    // It closes once "find" answers that somebody fits.
    frmMatching(const Selection& selection, std::function<bool(QWidget* window)> find, QWidget* parent);
    ~frmMatching() override;
    QString Condition() const;  // key query

  protected:
    void accept() override;

  private:
    const Selection& selection_;
    std::function<bool(QWidget*)> find_;
    std::unique_ptr<Ui::frmMatching> ui_;
};

}  // namespace pickstaff
