#pragma once

#include <QDate>
#include <QDialog>
#include <memory>

#include "common/Viewer.h"
#include "start/Background.h"

namespace Ui {
class Retirewatch;
}

namespace retirewatch {

// The persons who reach their retirement age; with a category of units, those of all categories that the user
// may use. The host keeps it as long as its own window, and opens it when the user wants to see them.
class Retirewatch : public QDialog, public common::Viewer {
    Q_OBJECT
  public:
    explicit Retirewatch(QWidget* parent = nullptr);
    ~Retirewatch() override;

    QString UnitCondition;  // "(B0110 LIKE '01%')"; empty = all units
    QString DepartmentTable = "sr_viewDepartment";
    int MonthsAhead = 3;

    // Looks for them while the user goes on working. Who may not see names and birth dates is told of nobody.
    void ShowReminder();
    bool isLooking() const { return reader_.isRunning(); }

  signals:
    void found(int persons, const QString& summary);

  private:
    struct Due {
        QVector<QStringList> lines;
        int late = 0;
    };
    Due dueOn(const QDate& today) const;
    void tell(const Due& due);

    std::unique_ptr<Ui::Retirewatch> ui_;
    start::Background reader_;
};

}  // namespace retirewatch
