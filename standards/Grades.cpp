/*
 * Walks from one grade to the next, choosing a step in each by comparing wages; a missing place on
 * the way ends the walk with step 0. The binary search needs wages that ascend by step.
 */
#include "standards/Grades.h"

#include <algorithm>

namespace standards {

double Grades::wage(int grade, int step) const {
    const auto steps = wages_.find(grade);
    return steps == wages_.end() || step < 1 || step > int(steps->second.size())
               ? 0
               : steps->second[size_t(step) - 1];
}

Grades::Move Grades::move(int grade, int step, int to) const {
    Move reached{step, false};
    while (grade != to) {
        const double before = wage(grade, reached.step), oneStep = wage(grade, 2) - wage(grade, 1);
        const int next = grade + (to < grade ? -1 : 1);
        const auto found = wages_.find(next);
        if (before == 0 || found == wages_.end()) return {};
        const std::vector<double>& steps = found->second;
        const int notAbove = int(std::ranges::upper_bound(steps, before) - steps.begin());
        if (to < grade) {
            // With 110 before and 105, 115, 125 in the next grade, notAbove is 1 and step 2 is
            // reached. Above 125 it stays at step 3.
            reached.step = std::min(notAbove + 1, int(steps.size()));
            reached.recounts = reached.recounts || wage(next, reached.step) - before > oneStep;
        } else {
            reached.step = std::max(notAbove, 1);
        }
        grade = next;
    }
    return wage(grade, reached.step) == 0 ? Move{} : reached;
}

}  // namespace standards
