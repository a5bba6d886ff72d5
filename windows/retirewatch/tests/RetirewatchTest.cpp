/*
 * Checks the table of retirement ages and then the reminder as a whole, against a test
 * installation with a fixed server date. The reminder tests go through due, which starts the
 * search, waits for its end and reads the result back from the dialog's own list, so filtering,
 * sorting and display are tested together.
 */
#include "retirewatch/Retirewatch.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QTreeView>

#include "desktop/Messages.h"
#include "retirewatch/Retirements.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/UserFolder.h"

using namespace retirewatch;

namespace {

class RetirewatchTest : public testing::Test {
  protected:
    RetirewatchTest() { installation.open(cn); }
    // The server time is shared beyond this fixture, so the date that a test sets is cleared after
    // it.
    ~RetirewatchTest() override { ado::setServerTime({}); }
    static void today(int year, int month, int day) {
        ado::setServerTime(QDateTime(QDate(year, month, day), QTime(9, 0)));
    }
    // Sets the default viewer only where a test hasn't set one, and returns "name date" in the
    // order of the list. Without the rights no search starts, so the wait ends at once and the
    // list stays empty.
    QStringList due(Retirewatch& watch) {
        if (!watch.Cn) watch.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
        watch.ShowReminder();
        EXPECT_TRUE(testing::waitFor([&] { return !watch.isLooking(); }));
        QStringList out;
        const QAbstractItemModel& list = *watch.findChild<QTreeView*>("persons")->model();
        for (int i = 0; i < list.rowCount(); ++i)
            out << list.index(i, 1).data().toString() + " " + list.index(i, 0).data().toString();
        return out;
    }
    testing::UserFolder home;
    // Declared before cn, so that the connection is destroyed first.
    testing::Installation installation;
    ado::Connection cn;
    desktop::Messages messages;
};

// The first and last months of each step, as they were published.
TEST_F(RetirewatchTest, AgesRiseStepByStep) {
    const RetirementAges ages(cn);
    const struct {
        const char *sex, *staff;
        int year, month, age, months;
    } cases[]{
        {"1", "干部", 1964, 12, 60, 0}, {"1", "工人", 1965, 1, 60, 1},   {"1", "干部", 1965, 4, 60, 1},
        {"1", "干部", 1965, 5, 60, 2},  {"1", "高级", 1972, 8, 61, 11},  {"1", "干部", 1976, 8, 62, 11},
        {"1", "干部", 1976, 9, 63, 0},  {"1", "干部", 1999, 1, 63, 0},   {"2", "干部", 1969, 12, 55, 0},
        {"2", "干部", 1970, 1, 55, 1},  {"2", "干部", 1981, 8, 57, 11},  {"2", "干部", 1981, 9, 58, 0},
        {"2", "工人", 1974, 12, 50, 0}, {"2", "工人", 1975, 1, 50, 1},   {"2", "工人", 1975, 2, 50, 1},
        {"2", "工人", 1975, 3, 50, 2},  {"2", "工人", 1984, 10, 54, 11}, {"2", "工人", 1984, 11, 55, 0},
        {"2", "高级", 1965, 1, 60, 1},  {"3", "干部", 1965, 1, 0, 0},
    };
    // Ages are compared in months: 60 years and 1 month are 721, and 63 years are 756. Day 28
    // exists in every month. The sex "3" has no retirement age and must give 0.
    for (const auto& each : cases)
        EXPECT_EQ(ages.months(each.sex, each.staff, QDate(each.year, each.month, 28)),
                  each.age * 12 + each.months)
            << each.sex << each.staff << each.year << "-" << each.month;
}

TEST_F(RetirewatchTest, TellsWhoIsDueByPostAndCategory) {
    today(2026, 8, 1);
    Retirewatch watch;
    // Two women and a man; a woman who heads a division stays as long as men do.
    EXPECT_EQ(due(watch), (QStringList{"刘建华 2026-10-14", "胡桂兰 2024-04-16", "李梅 2024-12-08"}));
    EXPECT_EQ(watch.findChild<QLabel*>("summary")->text(), "1人将在3个月内达到法定退休年龄，2人已经达到。");
    testing::picture(watch, "retirewatch");
    EXPECT_FALSE(watch.isVisible());  // it waits until somebody wants to see it

    Retirewatch units;
    units.setViewer({&cn, "SA", common::Rights::everything(), "C001"});
    // For C001 the search isn't limited to one category, so it must find more than the three
    // above.
    EXPECT_GT(due(units).size(), 3);
    Retirewatch school;
    school.UnitCondition = "(B0110 LIKE '0102%')";
    EXPECT_EQ(due(school), QStringList());
    Retirewatch teacher;  // sees only the school
    teacher.setViewer({&cn, "WANG", common::Rights::read(cn, "WANG"), "A001"});
    EXPECT_EQ(due(teacher), QStringList());
    EXPECT_TRUE(messages.shown().empty());
}

TEST_F(RetirewatchTest, WhoMayNotSeeBirthDatesIsNotReminded) {
    today(2026, 8, 1);
    Retirewatch watch;
    watch.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
    // Leaves the name but not the birth date A0111, so ShowReminder returns before it reads
    // anything.
    watch.rights.F_Priv = QStringList{"A001.A0101"};
    EXPECT_EQ(due(watch), QStringList());
}

}  // namespace
