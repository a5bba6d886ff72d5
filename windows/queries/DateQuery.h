#pragma once

#include <QWidget>

#include "ado/Connection.h"
#include "common/Rights.h"

namespace queries {

// Shows the persons of a category as they stood at a date that the user chooses: of each sub-set the row that
// held then.
class DateQuery {
  public:
    ado::Connection* Cn = nullptr;
    QString TypeId = "A001";
    common::Rights rights;
    QString Condition;  // on the persons; "#$%&" stands for the table that is asked

    void Show(QWidget* parent = nullptr) const;
};

}  // namespace queries
