#pragma once

#include <QString>
#include <QWidget>

#include "common/Rights.h"

namespace queries {

// Lets the user build a condition on the persons or units of a category.
//
//   queries::QueryCenter center;
//   center.Cn = &cn; center.TypeId = "A001";
//   center.ShowCompoundQuery(this);
//   if (!center.Condition().isEmpty()) …
//
// Rights on persons and the place in the tree are the caller's to add. The rows of one set are filtered
// without a call that shows the dialog: set HistorySet, read Condition and take what follows its WHERE.
class QueryCenter {
  public:
    ado::Connection* Cn = nullptr;
    QString TypeId = "A001";
    common::Rights
        rights;  // sets and fields that the user may see, and where units and departments are picked
    QString CodeId = "UN";  // code class of the unit
    QString HistorySet;     // set whose rows the next reading of Condition asks for

    bool ShowCompoundQuery(QWidget* parent = nullptr);  // False: cancelled
    QString Condition();                                // key query of the last dialog, empty when cancelled

  private:
    void ask(QWidget* parent);
    QString condition_;
};

}  // namespace queries
