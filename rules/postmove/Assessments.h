#pragma once

#include <QString>
#include <vector>

namespace postmove {

// A person's yearly assessments since 2006, and the years in which the grade or the step was set in another
// way, so that years count anew. Marks hold for the whole history of the person.
class Assessments {
  public:
    // One year more: what happens in December may count from there.
    explicit Assessments(int workingYear) : years_(workingYear < 2006 ? 0 : workingYear - 2004) {}

    void setResult(int year, const QString& result);  // years outside are passed over
    bool passed(int year) const { return holds(year) && years_[year - 2006].passed; }  // competent or better
    int passedFrom(int first, int last) const;

    void markGrade(int year) {
        if (holds(year)) years_[year - 2006].grade = true;
    }
    void markStep(int year) {
        if (holds(year)) years_[year - 2006].step = true;
    }
    bool gradeMarkedAfter(int year) const;
    int lastGradeMark() const;  // 0: none
    int lastStepMark() const;   // 2006: none

  private:
    struct Year {
        bool passed = false, grade = false, step = false;
    };
    bool holds(int year) const { return year >= 2006 && year - 2006 < int(years_.size()); }
    std::vector<Year> years_;
};

}  // namespace postmove
