#pragma once

#include <QString>

namespace reform {

// What staff of institutions are paid after the reform, as expressions on their main record. That one has the
// standards; the person's own thousandths (C9539) raise them, and fractions go up to the next yuan. Post
// wages of geological field staff stay.
struct PaidWage {
    PaidWage();
    QString total() const { return post + "+" + scale + "+" + probation; }
    QString post, scale, probation;
};

}  // namespace reform
