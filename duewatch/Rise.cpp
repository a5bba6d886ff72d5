/*
 * Works out the grade, step and wage that follow when a grade rise, a step rise or both fall due.
 */
#include "duewatch/Rise.h"

namespace duewatch {

Rise riseFrom(const standards::Grades& grades, int grade, int step, bool gradeDue, bool stepDue) {
    const auto& wages = grades.wages();
    const auto topStep = [&](int of) { return wages.contains(of) ? int(wages.at(of).size()) : 0; };
    if (step < 1 || step > topStep(grade)) return {gradeDue, stepDue};

    Rise rise{gradeDue && wages.contains(grade - 1), false, grade, step};
    if (rise.ofGrade) {
        rise.grade = grade - 1;
        rise.step = grades.move(grade, step, rise.grade).step;
    }
    const bool hasNext = rise.step < topStep(rise.grade);
    // After a grade rise a due step is marked even if the new grade has no higher one.
    rise.ofStep = stepDue && (hasNext || rise.ofGrade);
    if (rise.ofStep && hasNext) ++rise.step;
    rise.wage = wages.at(rise.grade)[size_t(rise.step) - 1];
    return rise;
}

}  // namespace duewatch
