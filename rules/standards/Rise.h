#pragma once

#include <QString>

#include "standards/Grades.h"

namespace standards {

// What January brings a civil servant with enough competent years for a grade (five), a step (two) or both.
struct Rise {
    bool ofGrade = false, ofStep = false;
    bool recounts = false;    // the grade gained more than a step, so the years for the next step begin anew
    int grade = 0, step = 0;  // 0: the place that the person holds isn't in the standards
    double wage = 0;
    QString kind() const { return ofGrade && ofStep ? "3" : ofGrade ? "1" : ofStep ? "2" : ""; }
};

// The grade rises first, then the step within the new grade, unless its years begin anew. Above the highest
// grade of the post and above the last step of a grade nothing falls due.
Rise riseFrom(const Grades& grades, int grade, int step, bool gradeDue, bool stepDue, int highest = 1);

}  // namespace standards
