#include "reform/PaidWage.h"

#include "standards/RaiseRate.h"

namespace reform {

namespace {

QString raisedByOwnRate(const QString& wage) {
    return standards::raisedSql(wage, standards::raiseRateSql("C9539"));
}

}  // namespace

// A special group has a further tenth, which stands in the total alone.
PaidWage::PaidWage() {
    const QString hasMore = "case when I0107>0 and I0114>I0107+isnull(I0109,0) then ",
                  more = "I0107+round(I0107*0.1,0)", ofPost = hasMore + more + " else isnull(I0107,0) end",
                  ofScale = hasMore + "I0114-(" + more + ") else isnull(I0109,0) end";
    post = "case when A8100 in('15','16') then " + ofPost + " else " + raisedByOwnRate(ofPost) + " end";
    scale = raisedByOwnRate(ofScale);
    probation = "case when I0107>0 then 0 else " + raisedByOwnRate("isnull(I0114,0)") + " end";
}

}  // namespace reform
