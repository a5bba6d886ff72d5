#include "duewatch/Transition.h"

#include <gtest/gtest.h>

#include "testing/Installation.h"
#include "testing/Print.h"

using namespace duewatch;

namespace {

TEST(Transition, StepsNeedTwoCompetentYearsSinceTheLastOne) {
    constexpr auto bad = "年度考核结果基本合格及以下影响晋档";
    const struct {
        int year;
        const char* results;  // of 2006 to 2009
        StepChange last;
        int placed;
        bool isDue;
        const char* remark;
    } cases[] = {
        {2007, "21 21 21 21", {}, 0, false, ""},  // the first steps came in 2008
        {2008, "21 22 21 21", {2006, "01"}, 0, true, ""},
        {2008, "21 23 21 21", {2006, "01"}, 0, false, bad},
        {2008, "21 23 21 21", {2007, "16"}, 0, false, "技术等级变动超档差影响到正常晋档"},
        {2009, "21 23 21 21", {2006, "01"}, 0, true, ""},  // 2006 and 2008
        {2009, "21 23 21 21", {2007, "05"}, 0, false, bad},
        {2009, "21 23 24 21", {2008, "11"}, 0, false, bad},
        {2010, "21 23 21 21", {2007, "05"}, 0, true, ""},  // 2008 and 2009
        {2010, "21 21 21 23", {2008, "05"}, 0, false, bad},
        {2010, "21 21 21 21", {2009, "11"}, 0, false, "职务变动晋级超档差影响到正常晋档"},
        {2010, "21 21 21 21", {2008, "11"}, 2009, false, ""},  // placed since
        {2011, "21 21 21 21", {}, 0, false, ""},
    };
    for (const auto& each : cases) {
        Person person;
        int year = 2006;
        for (const QString& result : QString(each.results).split(' '))
            person.assessments.push_back({year++, result});
        if (each.placed) person.placed = QDate(each.placed, 8, 1);
        const StepDecision decision = decideStep(person, each.last, each.year);
        EXPECT_EQ(decision.isDue, each.isDue) << each.year << " " << each.results;
        EXPECT_EQ(decision.remark, each.remark) << each.year << " " << each.results;
    }
}

TEST(Transition, EducationGuaranteesAGrade) {
    const testing::Installation installation;
    standards::Standards standards(installation.folder() + "/salary_standardtable.mdb");
    const struct {
        const char* education;
        int grade, better;
    } cases[] = {{"00", 24, 22}, {"00", 20, 20},   {"021", 26, 25},
                 {"21", 26, 25}, {" 05 ", 27, 26}, {"08", 26, 26}};
    for (const auto& each : cases)
        EXPECT_EQ(withEducation(standards, each.education, each.grade), each.better);
}

// Post 10 since May 2003: 2006 - 2003 + 1 = 4 years at the reform, with 10 reform years grade 23. In 2010
// these are 8 and 14 years, for which the table gives grade 22: after four years a grade is due, not before.
TEST(Transition, GradesRollAfterFourYears) {
    const testing::Installation installation;
    standards::Standards standards(installation.folder() + "/salary_standardtable.mdb");
    ReformRecord record{.post = "10",
                        .reformYears = 10,
                        .years = 4,
                        .education = "05",
                        .heldPost = "10",
                        .heldSince = QDate(2003, 5, 1)};
    EXPECT_FALSE(decideGrade(standards, record, 2009).isDue);
    EXPECT_TRUE(decideGrade(standards, record, 2010).isDue);
    EXPECT_FALSE(decideGrade(standards, record, 2010).byLowerPost);
    record.education = "00";  // which guarantees grade 22 already
    EXPECT_FALSE(decideGrade(standards, record, 2010).isDue);

    // A new post in 2008 with grade 22: the old one would now reach it as well.
    record.education = "05";
    record.heldPost = "09";
    record.heldSince = QDate(2008, 6, 1);
    record.postChanged = true;
    record.gradeBeforeChange = 22;
    EXPECT_TRUE(decideGrade(standards, record, 2010).isDue);
    record.gradeBeforeChange = 21;
    EXPECT_FALSE(decideGrade(standards, record, 2010).isDue);

    // Post 9 for a year gave grade 22 at the reform, six years in the lower post 10 grade 23. By 2010 post 9
    // would give 21. Years that the lower post would have had since don't count.
    record.post = "09";
    record.years = 1;
    record.lowerPost = "10";
    record.lowerYears = 6;
    record.heldPost = "08";
    EXPECT_TRUE(decideGrade(standards, record, 2010).isDue);
}

}  // namespace
