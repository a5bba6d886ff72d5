#pragma once

#include <QString>

#include "reform/LowerPost.h"
#include "standards/Standards.h"

// The reform of one civil servant by the wage tables: where he comes to stand, and what moves him from there.
namespace reform {

// What the reform table gives a post by its last two digits. A place without a wage throws.
GradeStep placeByPost(standards::Standards& standards, const QString& post, int reformYears, int yearsInPost);

// What an education guarantees: a place and the wage of a post.
struct EducationPlace {
    GradeStep place;
    int postWage = 0;  // 0: nothing is guaranteed
};
EducationPlace guaranteed(standards::Standards& standards, const QString& education);
// The place that the education gives somebody, or his own.
GradeStep raisedByEducation(const standards::Grades& grades, const GradeStep& own,
                            const GradeStep& guaranteed);

// Moved up (down: negative) by so many grades within those of his post rank "0308", then by so many steps.
GradeStep moved(const standards::Grades& grades, const GradeStep& own, const QString& rank, int byGrades,
                int bySteps);

}  // namespace reform
