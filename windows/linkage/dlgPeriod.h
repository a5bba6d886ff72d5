#pragma once

#include <QDate>
#include <QDialog>
#include <memory>

namespace Ui {
class dlgPeriod;
}

namespace linkage {

// Asks for which month, or year, the records are counted as they are now.
class dlgPeriod : public QDialog {
    Q_OBJECT
  public:
    dlgPeriod(const QDate& day, bool hasMonths, QWidget* parent);
    ~dlgPeriod() override;
    QDate day() const;  // the first of the period

  private:
    void takeLastMonth();  // of the year that isn't still to come
    std::unique_ptr<Ui::dlgPeriod> ui_;
};

}  // namespace linkage
