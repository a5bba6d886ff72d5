/*
 * Works out the grade and step of one person from the loaded wage tables: the place by post and
 * years, and what an education or a number of grades and steps makes of it. Moving up lowers the
 * number of the grade. Most places are made by at(), which keeps the step within the grade and
 * reads its wage; moves between grades compare these wages and need them in rising order.
 */
#include "reform/GradePlaces.h"

#include <algorithm>

#include "standards/Codes.h"
#include "standards/Limits.h"

namespace reform {

namespace {

using standards::Grades;

// Never returns an empty list, on which the clamp in at() relies. The reference is good as long as
// the grades are.
const std::vector<double>& stepsOf(const Grades& grades, int grade) {
    const auto found = grades.wages().find(grade);
    if (found == grades.wages().end() || found->second.empty())
        throw std::runtime_error(("级别" + standards::two(grade) + "没有工资标准").toStdString());
    return found->second;
}

// Steps below the first one count as the first, steps that the grade lacks as the last.
GradeStep at(const Grades& grades, int grade, int step) {
    const std::vector<double>& wages = stepsOf(grades, grade);
    // In a grade with 11 steps, 0 becomes 1 and 14 becomes 11.
    step = std::clamp(step, 1, int(wages.size()));
    return {grade, step, wages[size_t(step) - 1]};
}

standards::GradeRange gradesOf(const QString& rank) {
    // "0308" gives 8+3, the eleventh entry. Other ranks get {0, 0}, with which down() changes
    // nothing and up() can go as far as grade 1.
    const int post = rank.size() == 4 && rank.startsWith("03") ? rank.right(2).toInt() + 3 : 0;
    if (post < 3 || post > int(standards::postGrades.size())) return {0, 0};
    return standards::postGrades[size_t(post) - 1];
}

// To the first step that pays more, else the last one.
GradeStep up(const Grades& grades, const GradeStep& own, int highest) {
    const int grade = own.grade - 1;
    if (grade < highest) return own;
    const std::vector<double>& wages = stepsOf(grades, std::max(grade, 1));
    // Among 450, 500 and 550, a wage of 500 finds 550 at index 2, which is step 3. If none pays
    // more, the number lies past the end and at() takes the last step.
    const auto more = std::ranges::upper_bound(wages, at(grades, own.grade, own.step).wage);
    return at(grades, std::max(grade, 1), int(more - wages.begin()) + 1);
}

// To the last step that pays less. Where all pay more, the wage stays.
GradeStep down(const Grades& grades, const GradeStep& own, int lowest) {
    const int grade = own.grade + 1;
    if (grade > lowest) return own;
    const double wage = at(grades, own.grade, own.step).wage;
    const std::vector<double>& wages = stepsOf(grades, grade);
    // Counts the steps that pay less: for 500 among 450, 500 and 550 that is 1, so step 1.
    const int less = int(std::ranges::lower_bound(wages, wage) - wages.begin());
    return less > 0 ? at(grades, grade, less) : GradeStep{grade, 1, wage};
}

}  // namespace

GradeStep placeByPost(standards::Standards& standards, const QString& post, int reformYears,
                      int yearsInPost) {
    const QString found =
        standards.reformed(post.right(2), standards::two(reformYears), standards::two(yearsInPost));
    if (post.size() < 2 || found.size() != 4) return {};
    const int grade = standards::number(found.left(2)), step = standards::number(found.right(2));
    const GradeStep place = at(standards.grades(), grade, step);
    // at() quietly takes the last step for one that the grade lacks; the changed number shows it.
    if (place.step != step)
        throw std::runtime_error(
            ("没有级别" + found.left(2) + "档次" + found.right(2) + "的工资标准").toStdString());
    return place;
}

EducationPlace guaranteed(standards::Standards& standards, const QString& education) {
    // Kinds of 02, 03 and 06
    const bool isKind = QStringList{"021", "031", "061"}.contains(education);
    const QStringList row =
        standards[standards::SyqInfo].row({"JG_GWY_SYQ", isKind ? education.left(2) : education});
    if (row.isEmpty()) return {};
    return {at(standards.grades(), standards::number(row[2]), standards::number(row[3])),
            standards::number(standards.postWage(row[1], "3"))};
}

GradeStep raisedByEducation(const Grades& grades, const GradeStep& own, const GradeStep& guaranteed) {
    if (own.wage <= 0 || guaranteed.wage <= 0) return own;
    // With grade 25 step 5 guaranteed, somebody in grade 24 gets grade 24 step 4, while somebody
    // in grade 26 gets the guaranteed place itself.
    if (guaranteed.wage > own.wage)
        return own.grade < guaranteed.grade ? at(grades, guaranteed.grade - 1, guaranteed.step - 1)
                                            : guaranteed;
    const int gained = own.grade - guaranteed.grade;
    // The better grade is paid for in steps: from grade 26 step 6 to a guaranteed grade 25 that
    // pays less, he gets step 5.
    if (gained > 0 && guaranteed.wage < own.wage) return at(grades, guaranteed.grade, own.step - gained);
    return own;
}

GradeStep moved(const Grades& grades, const GradeStep& own, const QString& rank, int byGrades, int bySteps) {
    const standards::GradeRange range = gradesOf(rank);
    GradeStep place = own;
    for (int i = 0; i < std::abs(byGrades); ++i)
        place = byGrades > 0 ? up(grades, place, range.highest) : down(grades, place, range.lowest);
    // Without steps to add, the place isn't read again, as that would replace the wage that down()
    // may have kept.
    return bySteps == 0 ? place : at(grades, place.grade, place.step + bySteps);
}

}  // namespace reform
