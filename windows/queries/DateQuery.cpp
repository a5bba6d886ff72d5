/*
 * Opens the roster in its at-date mode, for a category condition whose table placeholder has
 * become the main set.
 */
#include "queries/DateQuery.h"

#include "queries/QueryCenter.h"
#include "queries/dlgRoster.h"

namespace queries {

void DateQuery::Show(QWidget* parent) const {
    QueryCenter center;
    center.setViewer(*this);
    center.TreeLocation = common::withMainSet(Condition, mainSet().name());
    dlgRoster(center, dlgRoster::AtDate, parent).exec();
}

}  // namespace queries
