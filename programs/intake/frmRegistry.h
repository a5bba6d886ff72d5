#pragma once

#include <QDialog>

namespace intake {

class Session;

// The approval form of the person, to look at, print and export.
class frmRegistry : public QDialog {
    Q_OBJECT
  public:
    frmRegistry(Session& session, QWidget* parent);
};

}  // namespace intake
