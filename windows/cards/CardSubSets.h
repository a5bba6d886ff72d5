#pragma once

#include <QTabBar>
#include <QToolButton>

#include "grid/Rowpad.h"

namespace cards {

// The rows of a person's or unit's sub-sets as they are stored, one set at a time.
class CardSubSets : public QWidget {
    Q_OBJECT

  public:
    explicit CardSubSets(QWidget* parent);
    grid::Rowpad& rows() { return *rows_; }
    void list();  // the sets that the user may see, by the settings of "rows"
    void show(const common::PersonKey& person);

  signals:
    void changed();

  private:
    void showSet();

    QTabBar* sets_;
    grid::Rowpad* rows_;
    QList<QToolButton*> buttons_;  // that change rows
};

}  // namespace cards
