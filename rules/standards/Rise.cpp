/*
 * Works out where a due rise of grade, step or both leads and what it pays, with the moves and
 * wages of Grades.
 */
#include "standards/Rise.h"

namespace standards {

Rise riseFrom(const Grades& grades, int grade, int step, bool gradeDue, bool stepDue, int highest) {
    // A step outside the grade ends here with the place left at 0, which keeps the index step - 1
    // below in range.
    if (step < 1 || step > grades.lastStep(grade)) return {gradeDue, stepDue};

    Rise rise{.grade = grade, .step = step};
    // Standards that an office loaded may lack the way into a grade.
    if (gradeDue && grade > highest)
        if (const Grades::Move higher = grades.move(grade, step, grade - 1); higher.step > 0)
            rise = {.ofGrade = true, .recounts = higher.recounts, .grade = grade - 1, .step = higher.step};
    rise.ofStep = stepDue && !rise.recounts && rise.step < grades.lastStep(rise.grade);
    if (rise.ofStep) ++rise.step;
    rise.wage = grades.wages().at(rise.grade)[size_t(rise.step) - 1];
    return rise;
}

}  // namespace standards
