#pragma once

#include "postmove/WageHistory.h"

namespace postmove {

// Staff of government bodies: grades with steps, as the loaded wage tables have them. Two competent years
// bring a step.
class GradedStaff : public WageHistory {
  protected:
    GradedStaff(ado::Connection& cn, standards::Standards& standards, int workingYear,
                const StaffCategory& category, const standards::Grades& grades, const char* gradeName)
        : WageHistory(cn, standards, workingYear, category), grades_(grades), gradeName_(gradeName) {}

    void riseStep(int year);  // when it is due
    // So many steps up or down within the grade.
    void placeStep(int steps, const QString& reason, const QDate& date);
    // The step in another grade. A position that the standards lack leads nowhere.
    standards::Grades::Move moved(const Position& from, int grade) const;
    int lowestGrade() const { return grades_.wages().rbegin()->first; }

  private:
    const standards::Grades& grades_;
    const char* const gradeName_;
};

}  // namespace postmove
