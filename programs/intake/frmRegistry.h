#pragma once

#include <QDialog>

namespace papers {
class FormDesk;
}

namespace intake {

class Session;

// The approval form of the person, to look at, print and export.
class frmRegistry : public QDialog {
    Q_OBJECT
  public:
    frmRegistry(Session& session, QWidget* parent);
    void reject() override;

  private:
    papers::FormDesk* desk_;
};

}  // namespace intake
