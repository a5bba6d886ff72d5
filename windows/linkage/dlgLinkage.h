#pragma once

#include <QComboBox>
#include <QDialog>
#include <memory>

#include "linkage/Linkage.h"

namespace Ui {
class dlgLinkage;
}

namespace linkage {

// Settings of the data linkage: for each number of a set of units where it comes from.
class dlgLinkage : public QDialog {
    Q_OBJECT
  public:
    // An empty category: the sets of all kinds of units.
    dlgLinkage(ado::Connection& cn, const QString& category, QWidget* parent);
    ~dlgLinkage() override;
    void load();

  protected:
    void accept() override;

  private:
    struct Line;
    void showSet(int index);
    void fillSets(const Line& line);
    void fillFields(const Line& line);
    void keep();

    ado::Connection& cn_;
    QString category_;
    QVector<PeriodSet> sets_;
    QVector<QVector<Link>> links_;  // of each set
    int shown_ = -1;
    std::vector<Line> lines_;
    std::unique_ptr<Ui::dlgLinkage> ui_;
};

}  // namespace linkage
