#include "duewatch/Rise.h"

namespace duewatch {

Rise riseFrom(const standards::Grades& grades, int grade, int step, bool gradeDue, bool stepDue) {
    const auto& wages = grades.wages();
    if (step < 1 || step > grades.lastStep(grade)) return {gradeDue, stepDue};

    // Standards that an office loaded may lack a grade, or the way into it.
    const int higher = gradeDue && wages.contains(grade - 1) ? grades.move(grade, step, grade - 1).step : 0;
    Rise rise{higher > 0, false, grade, step};
    if (rise.ofGrade) rise.grade = grade - 1, rise.step = higher;
    const bool hasNext = rise.step < grades.lastStep(rise.grade);
    rise.ofStep = stepDue && (hasNext || rise.ofGrade);
    if (rise.ofStep && hasNext) ++rise.step;
    rise.wage = wages.at(rise.grade)[size_t(rise.step) - 1];
    return rise;
}

}  // namespace duewatch
