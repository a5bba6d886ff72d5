#pragma once

#include <QDialog>
#include <memory>

#include "persons/RetiredPersons.h"

namespace Ui {
class frmDeleteRetired;
}

namespace staff {

class Session;

// Whose former records are to go now that he has retired.
class frmDeleteRetired : public QDialog {
    Q_OBJECT
  public:
    explicit frmDeleteRetired(Session& session, QWidget* parent = nullptr);
    ~frmDeleteRetired() override;
    bool isEmpty() const { return persons_.isEmpty(); }

  private:
    void list();
    void remove();

    Session& session_;
    QVector<persons::RetiredPerson> persons_;  // as listed
    std::unique_ptr<Ui::frmDeleteRetired> ui_;
};

}  // namespace staff
