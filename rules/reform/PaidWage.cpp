#include "reform/PaidWage.h"

#include "standards/RaiseRate.h"

namespace reform {

namespace {

QString raisedByOwnRate(const QString& wage) {
    return standards::raisedSql("isnull(" + wage + ",0)", standards::raiseRateSql("C9539"));
}

}  // namespace

PaidWage::PaidWage()
    : post("case when A8100 in('15','16') then isnull(I0107,0) else " + raisedByOwnRate("I0107") + " end"),
      scale(raisedByOwnRate("I0109")),
      probation("case when I0107>0 then 0 else " + raisedByOwnRate("I0114") + " end") {}

}  // namespace reform
