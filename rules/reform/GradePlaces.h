#pragma once

#include <QString>

#include "standards/Standards.h"

// The reform of one civil servant by the wage tables: where he comes to stand, and what moves him from there.
namespace reform {

// Grade and step count from 1, the highest grade; 0: none. The wage is that of grade and step.
struct GradePlace {
    int grade = 0, step = 0;
    double wage = 0;
    bool operator==(const GradePlace&) const = default;
};

// What the reform table gives a post by its last two digits. A place without a wage throws.
GradePlace placeByPost(standards::Standards& standards, const QString& post, int reformYears,
                       int yearsInPost);

// What an education guarantees: a place and the wage of a post.
struct EducationPlace {
    GradePlace place;
    int postWage = 0;  // 0: nothing is guaranteed
};
EducationPlace guaranteed(standards::Standards& standards, const QString& education);
// The place that the education gives somebody, or his own.
GradePlace placeByEducation(const standards::Grades& grades, const GradePlace& own,
                            const GradePlace& guaranteed);

// Moved up (down: negative) by so many grades within those of his post rank "0308", then by so many steps.
GradePlace moved(const standards::Grades& grades, const GradePlace& own, const QString& rank, int byGrades,
                 int bySteps);

}  // namespace reform
