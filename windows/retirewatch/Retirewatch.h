#pragma once

#include <QDate>
#include <QDialog>
#include <memory>

#include "ado/Connection.h"

class QTreeWidgetItem;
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

    // Nothing appears when nobody is due, or only those whom this user was reminded of in the same month.
    void ShowReminder();

  private:
    bool isNews(const QList<QTreeWidgetItem*>& lines, const QDate& today) const;
    std::unique_ptr<Ui::Retirewatch> ui_;
};

}  // namespace retirewatch
