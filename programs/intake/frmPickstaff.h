#pragma once

#include <QDialog>
#include <QLabel>

#include "common/Names.h"
#include "pickstaff/SelPerson.h"

namespace intake {

class Session;

// Chooses one of the persons of the category in the unit that the user works on. Whose wage is being approved
// isn't offered.
class frmPickstaff : public QDialog {
    Q_OBJECT
  public:
    frmPickstaff(Session& session, QWidget* parent);
    ~frmPickstaff() override;
    void load();
    common::PersonKey chosen() const { return chosen_; }

  private:
    QString offered() const;
    void confirm();

    Session& session_;
    pickstaff::SelPerson* list_;
    QLabel* lblNobody_;
    common::PersonKey chosen_;
};

}  // namespace intake
