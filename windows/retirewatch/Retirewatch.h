#pragma once

#include <QDate>
#include <QDialog>
#include <functional>
#include <memory>

#include "common/Viewer.h"
#include "start/Background.h"

namespace Ui {
class Retirewatch;
}

namespace retirewatch {

// Reminds of persons who reach their retirement age; with a category of units, of all categories that the
// user may use. The host keeps it as long as its own window.
class Retirewatch : public QDialog, public common::Viewer {
    Q_OBJECT
  public:
    explicit Retirewatch(QWidget* parent = nullptr);
    ~Retirewatch() override;

    QString UnitCondition;  // "(B0110 LIKE '01%')"; empty = all units
    QString DepartmentTable = "sr_viewDepartment";
    int MonthsAhead = 3;
    // Asked before it appears: does it disturb nobody now? Else it waits.
    std::function<bool()> mayAppear = [] { return true; };

    // Looks for them while the user goes on working. Nothing appears when nobody is due, or only those whom
    // this user was reminded of in the same month, or when he may not see names and birth dates.
    void ShowReminder();
    bool isLooking() const { return reader_.isRunning(); }
    void done(int result) override;

  private:
    struct Due {
        QDate today;
        QVector<QStringList> lines;
        int late = 0;
        QString mark = {};  // tells them from others
    };
    Due dueOn(const QDate& today) const;
    bool isNews(const Due& due) const;
    void tell(const Due& due);

    std::unique_ptr<Ui::Retirewatch> ui_;
    start::Background reader_;
};

}  // namespace retirewatch
