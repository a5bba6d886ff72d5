/*
 * Moves a position within the grades and steps of the wage tables: riseStep() decides whether a
 * yearly step is due and leaves the change to placeStep(), while moved() finds the step in another
 * grade.
 */
#include "postmove/GradedStaff.h"

#include <algorithm>

#include "standards/Codes.h"

namespace postmove {

using namespace standards;

// The years stay for a later step where the grade has none left.
void GradedStaff::riseStep(int year) {
    const Position& now = last().now;
    // Two passed years are needed, counted from the marked year: a mark in 2006 allows a step in
    // 2008. Who was confirmed in 2008 can rise in 2010 at the earliest.
    if (year < 2008 || confirmation().year() + 1 >= year ||
        number(now.step) == grades_.lastStep(number(now.grade)) ||
        assessments_.passedFrom(assessments_.lastStepMark(), year - 1) < 2)
        return;
    assessments_.markStep(year);
    placeStep(1, "05", QDate(year, 1, 1));
}

// The last step stays.
void GradedStaff::placeStep(int steps, const QString& reason, const QDate& date) {
    State state = last();
    const int held = number(state.now.step), lastStep = grades_.lastStep(number(state.now.grade));
    if (held < 1 || held > lastStep)
        fail("工资标准中没有" + QString(gradeName_) + " " + state.now.grade + " 档次 " + state.now.step);
    state.lower.grade = state.now.grade;
    // Two steps up from 13 of 14 give 14. A state is added even if the step stays the same.
    state.lower.step = std::exchange(state.now.step, two(std::clamp(held + steps, 1, lastStep)));
    add(state, reason, date);
}

standards::Grades::Move GradedStaff::moved(const Position& from, int grade) const {
    const standards::Grades::Move reached = grades_.move(number(from.grade), number(from.step), grade);
    // Step 0 means that the tables offer no matching position.
    if (reached.step == 0)
        fail("按工资标准，" + QString(gradeName_) + " " + from.grade + " 档次 " + from.step + " 不能变为" +
             gradeName_ + " " + two(grade));
    return reached;
}

}  // namespace postmove
