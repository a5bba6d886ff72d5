#include "reform/PaidWage.h"

namespace reform {

namespace {

QString raisedByOwnRate(const QString& wage) {
    constexpr auto rate =
        "case when C9539 like '[0-9]%' and rtrim(C9539) not like '%[^0-9.]%' and C9539 not like '%.%.%' then "
        "cast(C9539 as numeric(20,2)) else 0 end";
    return "round(cast(isnull(" + wage + ",0) as float)*(1+(" + rate + ")/1000.0)+0.49,0)";
}

}  // namespace

PaidWage::PaidWage()
    : post("case when A8100 in('15','16') then isnull(I0107,0) else " + raisedByOwnRate("I0107") + " end"),
      scale(raisedByOwnRate("I0109")),
      probation("case when I0107>0 then 0 else " + raisedByOwnRate("I0114") + " end") {}

}  // namespace reform
