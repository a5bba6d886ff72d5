/*
 * Adds to GZ_FormerUnit the pairs of person and unit from the given SELECT that aren't there yet.
 */
#include "persons/FormerUnits.h"

namespace persons {

void noteFormerUnits(ado::Connection& cn, const QString& rows) {
    cn.Execute(
        "insert into GZ_FormerUnit(A0100,Unit) select distinct r.A0100,r.B0110 from (" + rows +
        ") r where not exists(select * from GZ_FormerUnit f where f.A0100=r.A0100 and f.Unit=r.B0110)");
}

}  // namespace persons
