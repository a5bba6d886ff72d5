#pragma once

#include <QDialog>
#include <memory>

#include "signoff/Session.h"

namespace Ui {
class frmClassTypeChg;
}

namespace signoff {

// Persons of the open business who retired leave the category that they come from when it is filed. The
// approver has to know.
class frmClassTypeChg : public QDialog {
    Q_OBJECT
  public:
    // True: nobody retires, or the approver agrees. False: he ends the operation.
    static bool confirm(Session& session, QWidget* parent);
    ~frmClassTypeChg() override;
    void reject() override;

  private:
    frmClassTypeChg(Session& session, QWidget* parent);
    bool InitLisview();

    Session& session_;
    std::unique_ptr<Ui::frmClassTypeChg> ui_;
};

}  // namespace signoff
