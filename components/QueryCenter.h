#pragma once

#include <QString>
#include <QWidget>

#include "platform/ado/Connection.h"

namespace components {

// Lets the user build a condition on the persons or units of a category.
//
//   components::QueryCenter center;
//   center.Cn = &cn; center.TypeId = "A001";
//   center.ShowCompoundQuery(this);
//   if (!center.Condition().isEmpty()) …
//
// Rights on persons and the place in the tree are the caller's to add.
class QueryCenter {
  public:
    ado::Connection* Cn = nullptr;
    QString TypeId = "A001";
    QString T_Priv, F_Priv;              // sets and fields that the user may see
    QString DEP_TREE = "sr_department";  // where units and departments are picked
    QString CodeId = "UN";               // code class of the unit

    bool ShowCompoundQuery(QWidget* parent = nullptr);  // False: cancelled
    // Key query of the last dialog, empty when cancelled.
    QString Condition() const { return condition_; }

  private:
    QString condition_;
};

}  // namespace components
