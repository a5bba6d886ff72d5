#pragma once

#include <QString>

#include "standards/gzbz.h"

namespace reform {

// Posts of people on probation in July 2006: civil servants, management and professional staff of
// institutions, apprentices, and workers who learn their trade.
inline constexpr auto probationPosts = "('213','0310','0105','0206','0207')";

struct Probationer {
    QString post, education, apprenticeship;
    bool isFresh;  // a worker in his first months
};
// His monthly wage; 0: no standard knows him.
int probationWage(standards::gzbz& standards, const Probationer& person);

}  // namespace reform
