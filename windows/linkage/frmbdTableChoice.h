#pragma once

#include <QDialog>
#include <memory>

#include "grid/RowpadSettings.h"
#include "linkage/Linkage.h"

namespace Ui {
class frmbdTableChoice;
}

namespace linkage {

// The user picks a set of units that changes by month or year, and a period, and looks at its rows.
class frmbdTableChoice : public QDialog {
    Q_OBJECT
  public:
    // List: connections, category, user and rights of the host's own list of units.
    explicit frmbdTableChoice(const grid::RowpadSettings& list, QWidget* parent = nullptr);
    ~frmbdTableChoice() override;
    void load();

  private:
    void chooseSet(int index);
    void browse();

    const grid::RowpadSettings list_;
    QVector<PeriodSet> sets_;
    std::unique_ptr<Ui::frmbdTableChoice> ui_;
};

}  // namespace linkage
