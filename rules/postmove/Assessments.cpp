/*
 * Stores yearly results and searches the marks backwards for the latest one, with different
 * answers where there is none.
 */
#include "postmove/Assessments.h"

#include "standards/StaffKinds.h"

namespace postmove {

void Assessments::setResult(int year, const QString& result) {
    if (holds(year)) years_[year - 2006].passed = standards::hasPassed(result.trimmed());
}

int Assessments::passedFrom(int first, int last) const {
    int count = 0;
    for (int year = first; year <= last; ++year) count += passed(year);
    return count;
}

bool Assessments::gradeMarkedAfter(int year) const {
    return lastGradeMark() > year;
}

int Assessments::lastGradeMark() const {
    // Slot i - 1 stands for year i + 2005: a mark in the third slot, i = 3, gives 2008.
    for (size_t i = years_.size(); i > 0; --i)
        if (years_[i - 1].grade) return int(i) + 2005;
    return 0;
}

int Assessments::lastStepMark() const {
    for (size_t i = years_.size(); i > 0; --i)
        if (years_[i - 1].step) return int(i) + 2005;
    return 2006;
}

}  // namespace postmove
