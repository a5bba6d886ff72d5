#include "queries/DateQuery.h"

#include "queries/QueryCenter.h"
#include "queries/dlgRoster.h"

namespace queries {

void DateQuery::Show(QWidget* parent) const {
    QueryCenter center;
    center.Cn = Cn;
    center.TypeId = TypeId;
    center.rights = rights;
    center.TreeLocation = common::withMainSet(Condition, mainSetOf(TypeId).name());
    dlgRoster(center, dlgRoster::AtDate, parent).exec();
}

}  // namespace queries
