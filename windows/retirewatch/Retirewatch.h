#pragma once

#include <QDate>
#include <QDialog>
#include <memory>

#include "common/Viewer.h"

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

    // Nothing appears when nobody is due, or only those whom this user was reminded of in the same month, or
    // when he may not see names and birth dates.
    void ShowReminder();
    void done(int result) override;

  private:
    QVector<QStringList> linesFor(const QDate& today, int& late) const;
    bool isNews(const QVector<QStringList>& lines, const QDate& today) const;
    std::unique_ptr<Ui::Retirewatch> ui_;
};

}  // namespace retirewatch
