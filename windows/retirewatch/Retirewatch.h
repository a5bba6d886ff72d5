#pragma once

#include <QDialog>
#include <memory>

#include "ado/Connection.h"

namespace Ui {
class Retirewatch;
}

namespace retirewatch {

// Reminds of persons who reach their retirement age. The host keeps it as long as its own window.
class Retirewatch : public QDialog {
    Q_OBJECT
  public:
    explicit Retirewatch(QWidget* parent = nullptr);
    ~Retirewatch() override;

    ado::Connection *DataCn = nullptr, *Cn = nullptr;  // persons; units and ages
    QString UserName;                                  // only persons that the user may see
    QString TypeId;         // their category; one of units: all categories that the user may use
    QString UnitCondition;  // "(B0110 LIKE '01%')"; empty = all units
    QString DepartmentTable = "sr_viewDepartment";
    int MonthsAhead = 3;
    // Told by hosts and without effect.
    QString AppPath, ExtraText1, ExtraText2, ExtraText3, UnitTypeId;

    // Beside the host's window, which keeps the keyboard. Nothing appears when nobody is due.
    void ShowReminder();

  private:
    std::unique_ptr<Ui::Retirewatch> ui_;
};

}  // namespace retirewatch
