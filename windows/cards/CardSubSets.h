#pragma once

#include <QTabBar>
#include <QToolButton>
#include <array>

#include "grid/Rowpad.h"

namespace cards {

// The rows of a person's or unit's sub-sets as they are stored, one set at a time.
class CardSubSets : public QWidget {
    Q_OBJECT

  public:
    explicit CardSubSets(QWidget* parent);
    grid::Rowpad& rows() { return *rows_; }
    void list();  // the sets that the user may see, by the settings of "rows"
    void allow(const std::array<bool, 3>& functions) { functions_ = functions; }  // add, insert, delete
    void show(const common::PersonKey& person);
    void step(int by);  // to the set so many tabs on

  signals:
    void changed();

  private:
    void showSet();
    void enableButtons();

    QTabBar* sets_;
    grid::Rowpad* rows_;
    std::array<QToolButton*, 3> buttons_;
    std::array<bool, 3> functions_{true, true, true};
};

}  // namespace cards
