/*
 * Finds the places that pay strictly more than a lower post: stepAbove searches one grade's wages,
 * and placesAbove picks the grades to search.
 */
#include "reform/LowerPost.h"

namespace reform {

int stepAbove(const std::vector<double>& wages, double amount) {
    for (size_t i = 0; i < wages.size(); ++i)
        if (wages[i] > amount) return int(i) + 1;
    return 0;
}

std::vector<GradeStep> placesAbove(const standards::Grades::Wages& grades, const GradeStep& own,
                                   const GradeStep& lower) {
    std::vector<GradeStep> out;
    const auto place = [&](int grade) {
        const auto found = grades.find(grade);
        if (found == grades.end()) return;
        if (const int step = stepAbove(found->second, lower.wage))
            out.push_back({grade, step, found->second[size_t(step) - 1]});
    };
    if (lower.grade < 1) return out;
    if (lower.grade <= own.grade) {
        place(lower.grade - 1);
    } else if (lower.wage >= own.wage && lower.wage > 0) {
        // With lower grade 20 and own grade 18, grade 19 is tried first, then 18, both against the
        // same lower wage. A grade without a higher-paying step adds nothing.
        for (int grade = lower.grade - 1; grade >= own.grade; --grade) place(grade);
    }
    return out;
}

}  // namespace reform
