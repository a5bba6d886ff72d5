#pragma once

#include <algorithm>
#include <array>

#include "standards/Limits.h"

// The wage standards since 2006. All standard tables and the sample persons take their amounts from here.
namespace database {

struct Steps {
    int count, first, rise;
    constexpr int wage(int step) const { return step < 1 || step > count ? 0 : first + (step - 1) * rise; }
};

// Civil servants: grade 1 (highest) to 27.
inline constexpr std::array<Steps, 27> grades{{
    {6, 3020, 160},  {7, 2770, 145},  {8, 2530, 140},  {9, 2290, 136}, {10, 2070, 132}, {11, 1870, 126},
    {11, 1700, 118}, {11, 1560, 109}, {11, 1438, 100}, {11, 1324, 92}, {12, 1217, 85},  {13, 1117, 79},
    {14, 1024, 74},  {14, 938, 69},   {14, 859, 65},   {14, 786, 61},  {13, 719, 57},   {13, 658, 53},
    {12, 602, 49},   {11, 551, 45},   {10, 504, 41},   {9, 461, 37},   {8, 422, 33},    {8, 386, 30},
    {7, 352, 28},    {6, 320, 27},    {6, 290, 26},
}};
constexpr int gradeWage(int grade, int step) {
    return grades[grade - 1].wage(step);
}

// Post 1 (highest) to 12; the wages of leading and other posts; 0: no such post.
struct Post {
    int leading, other;
};
inline constexpr std::array<Post, 12> posts{{
    {4000, 0},
    {3200, 0},
    {2510, 0},
    {1900, 0},
    {1410, 1290},
    {1080, 990},
    {830, 760},
    {640, 590},
    {510, 480},
    {430, 410},
    {0, 380},
    {0, 340},
}};
constexpr int postWage(int post, bool leading) {
    return leading ? posts[post - 1].leading : posts[post - 1].other;
}

// Organ workers: technical grade 0 (highest) to 4, 5 ordinary worker.
struct Worker {
    int gradeWage;
    Steps post;
};
inline constexpr std::array<Worker, 6> workers{{
    {410, {15, 830, 38}},
    {270, {15, 700, 34}},
    {195, {17, 610, 30}},
    {155, {18, 550, 28}},
    {125, {18, 500, 26}},
    {0, {19, 490, 24}},
}};

// Institutions: wage of post grade 1, 2 …, and of geological field staff.
struct PostGrade {
    int wage, geologic;
};
inline constexpr std::array<PostGrade, 10> managementPosts{{
    {2750, 3370},
    {2130, 2610},
    {1640, 2010},
    {1305, 1640},
    {1045, 1340},
    {850, 1100},
    {720, 940},
    {640, 830},
    {590, 730},
    {550, 660},
}};
inline constexpr std::array<PostGrade, 13> professionalPosts{{
    {2800, 2800},
    {1900, 2300},
    {1630, 2000},
    {1420, 1760},
    {1180, 1490},
    {1040, 1330},
    {930, 1200},
    {780, 1020},
    {730, 950},
    {680, 880},
    {620, 790},
    {590, 730},
    {550, 660},
}};
inline constexpr std::array<PostGrade, 6> workerPosts{{
    {830, 1040},
    {690, 890},
    {615, 780},
    {575, 710},
    {545, 650},
    {540, 630},
}};

// Institutions: wage of scale 1, 2 … for management and professional staff, and for workers.
inline constexpr std::array staffScales{
    80,   91,   102,  113,  125,  137,  151,  165,  181,  197,  215,  233,  253,  273,  295,  317,  341,
    365,  391,  417,  443,  471,  499,  527,  555,  583,  613,  643,  673,  703,  735,  767,  799,  834,
    869,  904,  944,  984,  1024, 1064, 1109, 1154, 1199, 1244, 1289, 1334, 1384, 1434, 1484, 1534, 1590,
    1655, 1720, 1785, 1850, 1920, 1990, 2060, 2130, 2200, 2280, 2360, 2440, 2520, 2600,
};
inline constexpr std::array workerScales{
    70,  80,  90,  101, 112, 124, 136, 148, 161, 174, 188, 202, 217, 232, 248, 264, 282, 300, 320, 340,
    363, 386, 409, 432, 455, 478, 504, 530, 556, 585, 614, 643, 675, 707, 739, 774, 809, 844, 879, 915,
};
// The scale to which a post lifts at least. Group: 1 management, 2 professional staff, 3 workers. 0: none.
int lowestScale(int group, int grade);

// Allowance of an athlete who won a provincial championship
inline constexpr int provincialWinner = 730;

// Wage on probation and the position on confirmation, by education.
struct Education {
    const char* codes;              // all codes that count
    int staff, worker;              // wages on probation
    int grade, step, post;          // civil servants
    int scale;                      // management and professional staff
    int workerScale, workerMonths;  // skilled workers, and their probation
};
inline constexpr std::array<Education, 7> educations{{
    {"00", 845, 650, 22, 1, 9, 14, 7, 12},
    {"01", 770, 650, 24, 3, 10, 11, 7, 12},
    {"02,021,03,031", 710, 650, 25, 3, 11, 9, 7, 12},
    {"04", 685, 650, 25, 2, 11, 7, 7, 12},
    {"05", 655, 620, 26, 2, 11, 5, 5, 12},
    {"06,061,07", 590, 590, 27, 2, 12, 2, 3, 18},
    {"11,12,13", 570, 570, 27, 1, 12, 1, 1, 30},
}};

// Wages before 2006. Samples too.
constexpr Steps formerPost(int post) {
    const int above = 12 - post;
    return {14, 130 + 8 * above * above + 20 * above, 14 + 6 * above};
}
constexpr int formerGradeWage(int grade) {
    return 115 + 45 * (15 - grade);
}  // grade 1 (highest) to 15
struct FormerWorker {
    int post;
    Steps steps;
};
constexpr FormerWorker formerWorker(int grade) {
    const int above = 5 - grade;
    return {120 + 25 * above, {14, 60 + 10 * above, 12 + 2 * above}};
}

// Results of the reform of 2006. Samples that follow plain rules, until an administrator loads the official
// tables. years: that count for the reform; inPost: in the present post.
struct GradeStep {
    int grade, step;
};
constexpr GradeStep reformed(int post, int years, int inPost) {
    const standards::GradeRange& limits = standards::postGrades[size_t(std::clamp(post, 1, 12)) - 1];
    const int grade = std::max(limits.highest, limits.lowest - (post > 10 ? 0 : inPost / 4));
    return {grade, std::min(grades[grade - 1].count, 1 + years / 4)};
}
constexpr int reformedWorkerStep(int grade, int years, int inPost) {
    return std::min(workers[grade].post.count, grade == 5 ? 1 + years / 3 : 1 + years / 4 + inPost / 4);
}
// above: post grades above the lowest one
constexpr int reformedScale(int above, int years, int inPost, int highest) {
    return std::min(highest, 1 + years / 2 + inPost / 2 + 2 * above);
}

// What the retired got in 2006, by their former post. Samples.
struct Increase {
    const char* post;
    int amount;
};
inline constexpr std::array<Increase, 21> retiredIncreases{{
    {"0300", 1100}, {"0301", 950}, {"0302", 800}, {"0303", 650}, {"0304", 520}, {"0305", 420}, {"0306", 330},
    {"0307", 270},  {"0308", 220}, {"0309", 190}, {"0100", 650}, {"0101", 480}, {"0102", 330}, {"0103", 240},
    {"0104", 200},  {"0200", 390}, {"0201", 320}, {"0202", 270}, {"0203", 230}, {"0204", 200}, {"0205", 180},
}};

}  // namespace database
