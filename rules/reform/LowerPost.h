#pragma once

#include "standards/Grades.h"

// Nobody earns less in his post than he would have earned in the one below it.
namespace reform {

// The first step that pays more than the amount; 0: none does.
int stepAbove(const std::vector<double>& wages, double amount);

// Grade and step count from 1, the highest grade; 0: none. The wage is theirs.
struct GradeStep {
    int grade = 0, step = 0;
    double wage = 0;
    bool operator==(const GradeStep&) const = default;
};
// Places of a civil servant whose lower post gives as high a grade or wage, in the order in which they are
// reached; the last one holds, and each brings its remark. Empty: he stays.
std::vector<GradeStep> placesAbove(const standards::Grades::Wages& grades, const GradeStep& own,
                                   const GradeStep& lower);

}  // namespace reform
