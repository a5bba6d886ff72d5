// The wage tables of the sample: wage of step d in a grade = first + (d-1) * rise, with these first and rise:
// 18: 658, 53; 19: 602, 49; 20: 551, 45; 22: 461, 37; 23: 422, 33; 24: 386, 30; 25: 352, 28; 26: 320, 27; 27:
// 290, 26.
#include "reform/GradePlaces.h"

#include <gtest/gtest.h>

#include "testing/Installation.h"

namespace reform {

void PrintTo(const GradeStep& place, std::ostream* out) {
    *out << place.grade << "/" << place.step << " " << place.wage;
}

namespace {

struct GradePlaces : testing::Test {
    void SetUp() override {
        installation.open(cn);
        standards = standards::Standards::open(cn);
    }
    GradeStep at(int grade, int step) {
        return {grade, step, standards->grades().wages().at(grade).at(size_t(step) - 1)};
    }
    testing::Installation installation;
    ado::Connection cn;
    std::shared_ptr<standards::Standards> standards;
};

TEST_F(GradePlaces, EducationGuaranteesAPlaceAndAPostWage) {
    struct Case {
        const char* education;
        GradeStep own, due;
        int postWage;
    } cases[]{
        {"04", at(26, 2), {25, 2, 380}, 380},   // its place pays more
        {"01", at(23, 1), {23, 2, 455}, 410},   // he stands higher already
        {"05", at(27, 6), {26, 5, 428}, 380},   // a grade higher, a step lower
        {"00", at(24, 8), {22, 6, 646}, 480},   // two grades higher
        {"021", at(27, 1), {25, 3, 408}, 380},  // a kind of 02
        {"061", at(27, 1), {27, 2, 316}, 340},  // a kind of 06
        {"04", at(24, 1), at(24, 1), 380},      // he has more than that
        {"04", {27, 1, 0}, {27, 1, 0}, 380},    // no grade wage yet
        {"0401", at(27, 1), at(27, 1), 0},      // no such education
    };
    for (const Case& each : cases) {
        const EducationPlace found = guaranteed(*standards, each.education);
        EXPECT_EQ(found.postWage, each.postWage) << each.education;
        EXPECT_EQ(raisedByEducation(standards->grades(), each.own, found.place), each.due) << each.education;
    }
}

TEST_F(GradePlaces, PlacedHighOrLowHeStaysWithinTheGradesOfHisPost) {
    struct Case {
        const char* rank;
        GradeStep own;
        int grades, steps;
        GradeStep due;
    } cases[]{
        {"0308", at(20, 6), 2, 0, {18, 4, 817}},    // 776 -> 798 -> 817
        {"0308", at(20, 6), 5, 0, {18, 4, 817}},    // no higher grade in this post
        {"0308", at(20, 6), 2, 2, {18, 6, 923}},    // then the steps
        {"0308", at(26, 3), -1, 0, at(26, 3)},      // no lower grade in this post
        {"0309", at(25, 2), -1, 0, {26, 3, 374}},   // the last step that pays less
        {"0309", at(25, 2), -1, -3, {26, 1, 320}},  // no step below the first
        {"0309", at(26, 5), 0, 6, {26, 6, 455}},    // nor above the last
        {"", at(1, 2), 1, 0, at(1, 3)},             // without a post: only the step of the highest grade
        {"", at(20, 6), -1, 0, at(20, 6)},
    };
    for (const Case& each : cases)
        EXPECT_EQ(moved(standards->grades(), each.own, each.rank, each.grades, each.steps), each.due)
            << each.rank << " " << each.grades << " " << each.steps;
    // Where the lower grade pays more in every step, the wage stays; a step that pays the same isn't less.
    const standards::Grades odd({{5, {100, 200}}, {6, {100, 300}}});
    EXPECT_EQ(moved(odd, {5, 1, 100}, "0300", -1, 0), (GradeStep{6, 1, 100}));
    EXPECT_EQ(moved(odd, {5, 2, 200}, "0300", -1, 0), (GradeStep{6, 1, 100}));
}

}  // namespace
}  // namespace reform
