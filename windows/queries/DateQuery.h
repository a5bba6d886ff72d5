#pragma once

#include <QWidget>

#include "common/Viewer.h"

namespace queries {

// Shows the persons of a category as they stood at a date that the user chooses: of each sub-set the row that
// held then.
class DateQuery : public common::Viewer {
  public:
    QString Condition;  // on the persons; "#$%&" stands for the table that is asked

    void Show(QWidget* parent = nullptr) const;
};

}  // namespace queries
