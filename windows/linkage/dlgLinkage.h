#pragma once

#include <QComboBox>
#include <QDialog>
#include <memory>

#include "common/Categories.h"
#include "linkage/Linkage.h"

namespace Ui {
class dlgLinkage;
}

namespace linkage {

// Settings of the data linkage: for each number of a set of units where it comes from.
class dlgLinkage : public QDialog {
    Q_OBJECT
  public:
    dlgLinkage(const common::Viewer& viewer, QWidget* parent);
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
    QVector<Link> merged(qsizetype set, QVector<Link>& seen, QStringList& replaced) const;

    std::vector<common::Category> categoriesOf(const Line& line) const;

    common::Viewer viewer_;
    ado::Connection& cn_;
    QVector<PeriodSet> sets_;
    QVector<QVector<Link>> links_, former_;  // of each set, now and when the dialog was opened
    int shown_ = -1;
    std::vector<Line> lines_;
    std::unique_ptr<Ui::dlgLinkage> ui_;
};

}  // namespace linkage
