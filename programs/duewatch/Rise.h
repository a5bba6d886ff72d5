#pragma once

#include <QString>

#include "standards/Grades.h"

namespace duewatch {

// Grade and step of a civil servant after the rises that fall due.
struct Rise {
    bool ofGrade = false, ofStep = false;
    int grade = 0, step = 0;  // 0: the place that the person holds isn't in the standards
    double wage = 0;
    QString kind() const { return ofGrade && ofStep ? "3" : ofGrade ? "1" : ofStep ? "2" : ""; }
};

// The grade rises first, then the step within the new grade. Above grade 1 and above the top step of a grade
// there is nothing, so no rise falls due there.
Rise riseFrom(const standards::Grades& grades, int grade, int step, bool gradeDue, bool stepDue);

}  // namespace duewatch
