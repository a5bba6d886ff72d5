#pragma once

#include <array>

// Fixed by the wage rules of 2006 and in no wage table.
namespace standards {

// Grades of the civil-servant posts 1 (highest) to 12.
struct GradeRange {
    int highest, lowest;
};
inline constexpr std::array<GradeRange, 12> postGrades{{
    {1, 1},
    {2, 4},
    {4, 8},
    {6, 10},
    {8, 13},
    {10, 15},
    {12, 18},
    {14, 20},
    {16, 22},
    {17, 24},
    {18, 26},
    {19, 27},
}};
// The best grade that assessments bring in a post. Who has none of these posts rises no further.
constexpr int highestGrade(int post) {
    return post >= 1 && post <= int(postGrades.size()) ? postGrades[size_t(post) - 1].highest
                                                       : postGrades.back().lowest;
}

// Basic allowance of athletes in step 1, 2 …
inline constexpr std::array athleteSteps{
    670, 685, 700, 715, 735, 755, 775, 800, 825, 850, 875, 905, 935, 965, 995, 1030, 1065, 1100, 1135, 1170,
};

}  // namespace standards
