/*
 * Looks up wages by grade and step and moves a person grade by grade. A wage of 0 means that there
 * is no such place, and move() then answers with step 0. The search needs wages that rise with the
 * steps.
 */
#include "standards/Grades.h"

#include <algorithm>

namespace standards {

int Grades::lastStep(int grade) const {
    const auto steps = wages_.find(grade);
    return steps == wages_.end() ? 0 : int(steps->second.size());
}

double Grades::wage(int grade, int step) const {
    return step < 1 || step > lastStep(grade) ? 0 : wages_.at(grade)[size_t(step) - 1];
}

Grades::Move Grades::move(int grade, int step, int to) const {
    Move reached{step, false};
    while (grade != to) {
        const int upper = oneStep_ == Held ? std::max(reached.step, 2) : 2;
        const double before = wage(grade, reached.step),
                     oneStep = wage(grade, upper) - wage(grade, upper - 1);
        const int next = grade + (to < grade ? -1 : 1);
        const auto found = wages_.find(next);
        if (before == 0 || found == wages_.end()) return {};
        const std::vector<double>& steps = found->second;
        // With 500 before and steps of 450, 500 and 550, two are not above: up leads to step 3,
        // down to step 2. Beyond the ends the last or the first step is taken.
        const int notAbove = int(std::ranges::upper_bound(steps, before) - steps.begin());
        if (to < grade) {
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
