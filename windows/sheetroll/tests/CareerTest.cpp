/*
 * Checks how the rules of each roster type turn a person's wage records and orders into roster
 * lines, without a database. A career is written as a short text, which Written splits into
 * records and orders. linesOf() runs the rules for 2026 over them and writes the lines and the
 * unplaced days as text again, and check() compares that with the expected text. The numbers in
 * the expected texts are positions in the career, counted from 0, and the records stand in the
 * order of their entry, which needn't be that of their days.
 */
#include "sheetroll/Rosters.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "testing/Print.h"

using namespace sheetroll;

namespace {

// "2025-01-01 05 21 04, …": day, reason of its order ("-" without one), grade, step.
struct Written {
    std::vector<Record> records;
    std::vector<Order> orders;
    // Day and reason are required in each entry, as they are read by index. Grade and step may be
    // missing, as in "2024-01-01 02", and are then empty.
    explicit Written(const QString& text) {
        for (const QString& each : text.split(", ")) {
            const QStringList words = each.split(' ');
            const QDate day = QDate::fromString(words[0], Qt::ISODate);
            // The size before the insertion is the record's number, so the first one gets 0.
            records.push_back({int(records.size()), day, words.value(2), words.value(3), {}, {}});
            // A record with "-" adds no order, so the two lists can differ in length and an order
            // can't be found by its record's number.
            if (words[1] != "-") orders.push_back({Month(day), words[1]});
        }
    }
};

// Each line names its records by number, those of changes with reason and day: "start 0 change 1 05
// 2025-01-01".
QString linesOf(RosterType type, const QString& career) {
    // The reasons come from the roster of the same type and year, so the rules and the roster
    // can't drift apart in a test.
    const Written written(career);
    const std::unique_ptr<Career> rules = Career::of(type, 2026, rosterOf(type, 2026).reasons);
    QStringList out;
    for (const Line& line : rules->lines(written.records, written.orders)) {
        QStringList words;
        static const QStringList moments{"start", "change", "january", "now"};
        // The moments serve as indexes into the names above, into rows and into changed, so the
        // names must stay in the order of their values.
        for (int moment : {Start, Change, YearStart, Now}) {
            // A negative row means that the line has no wage for this moment.
            if (line.rows[moment] < 0) continue;
            words << moments[moment] << QString::number(line.rows[moment]);
            // The day of the change can differ from that of the record: reason 11, paid from
            // 2024-08-01, is expected as 2024-07-01. A change without an order adds an empty word,
            // hence the two spaces in "change 1  2025-03-01".
            if (moment == Change) words << line.reason << line.changed[moment].toString("yyyy-MM-dd");
        }
        out << words.join(' ');
    }
    // unplaced() takes no records, so it can only tell of those that lines() was given before; the
    // order of the two calls matters.
    for (const QDate& day : rules->unplaced()) out << "unplaced " + day.toString("yyyy-MM-dd");
    return out.join("; ");
}

struct Case {
    const char *what, *career, *lines;
};

// All cases fail at the same source line, so the trace is what names the one that did. EXPECT_EQ
// lets the cases after it run all the same.
void check(RosterType type, const std::vector<Case>& cases) {
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        EXPECT_EQ(linesOf(type, each.career), each.lines);
    }
}

// The starting wage is that of 1 January 2024, changes are those up to the end of 2025, and
// January 2026 gives the last two moments. In the first case record 1 moves back a month for its
// reason 11, record 2 keeps its day with reason 05, and record 3 of 2026 is no change but the
// present wage. Reason 02 in January 2026 fills "january", and "now" as well if the step rises
// with it.
TEST(Career, CivilServants) {
    check(CivilServantRoster,
          {
              {"the first change stands beside the starting wage, a post change in the month before its pay",
               "2024-01-01 05 21 03, 2024-08-01 11 20 02, 2025-01-01 05 20 03, 2026-01-01 05 20 04",
               "start 0 change 1 11 2024-07-01; change 2 05 2025-01-01 now 3"},
              {"the wage of the first day may have begun years before",
               "2022-01-01 05 21 02, 2024-07-01 03 21 03, 2026-01-01 11 20 02",
               "start 0 change 1 03 2024-07-01 january 2"},
              {"whatever its reason was, and whenever it was entered",
               "2024-07-01 03 21 04, 2023-03-01 20 21 03, 2022-01-01 05 21 02",
               "start 1 change 0 03 2024-07-01"},
              {"a wage from February on isn't the starting wage, though its change was in January",
               "2024-01-01 05 21 03, 2024-02-01 11 20 02", "start 0 change 1 11 2024-01-01"},
              {"the wage from 1 January on is the starting wage, though its change was in December",
               "2023-01-01 05 21 03, 2024-01-01 11 20 02", "start 1"},
              {"a rise of five years on the first day gives the starting wage all the same",
               "2023-01-01 05 21 03, 2024-01-01 02 20 02, 2025-01-01 05 20 03",
               "start 1 change 2 05 2025-01-01"},
              {"a step is none of January's promotions, also as the only record", "2026-01-01 05 21 04",
               "now 0"},
              {"records that change nothing aren't listed",
               "2024-01-01 05 21 03, 2025-01-01 02 20 02, 2025-07-01 12 20 02",
               "start 0 change 1 02 2025-01-01"},
              {"a rise of five years that lifts the step, too, is the present wage",
               "2024-01-01 05 21 03, 2026-01-01 02 20 03", "start 0 january 1 now 1"},
              {"a change without an order stands without a reason", "2024-01-01 05 21 03, 2025-03-01 - 21 04",
               "start 0 change 1  2025-03-01"},
              {"a starting wage that was entered late",
               "2024-07-01 03 21 04, 2024-01-01 05 21 03, 2025-01-01 05 21 05",
               "start 1; change 2 05 2025-01-01; unplaced 2024-07-01"},
              {"a present wage that was entered before it", "2026-01-01 05 21 04, 2024-01-01 05 21 03",
               "start 1; unplaced 2026-01-01"},
          });
}

// Nobody here has a wage on 1 January 2024, so no line has a start. Of two records of 2024-07-01
// the one with reason 05 keeps its day, while 16 belongs to June.
TEST(Career, OrganWorkers) {
    check(WorkerRoster,
          {
              {"a second change on the first day of wages",
               "2024-07-01 05 3 04, 2024-07-01 16 4 02, 2025-01-01 05 4 03",
               "change 0 05 2024-07-01; change 1 16 2024-06-01; change 2 05 2025-01-01"},
              {"only wages of this year", "2026-01-01 17 2 01, 2026-03-01 05 2 02", "january 0 now 1"},
          });
}

// This roster goes back to the reform of July 2006 and has no starting wage. In the last case four
// records of March 2010 meet three orders: record 1 lifts only the step, from 22 03 to 22 04, and
// shares reason 03 with record 0, while records 2 and 3 lift the grade and get 19 and 16.
TEST(Career, Promotions) {
    check(
        PromotionRoster,
        {
            {"the reform isn't a change, what follows it is",
             "2006-07-01 01 22 03, 2008-01-01 05 22 04, 2011-01-01 02 21 03, 2026-01-01 02 20 03",
             "change 1 05 2008-01-01; change 2 02 2011-01-01 now 3"},
            {"the first record can be a change, also on 1 January of the last year", "2025-01-01 05 22 04",
             "change 0 05 2025-01-01"},
            {"of two changes on one day the post's belongs to the month before and stays",
             "2006-07-01 01 22 03, 2010-01-01 05 22 04, 2010-01-01 11 21 03",
             "change 1 05 2010-01-01; change 2 11 2009-12-01"},
            {"only this year's wage follows the reform", "2006-07-01 - 22 03, 2026-01-01 05 22 04", "now 1"},
            {"the first grade after probation is none",
             "2024-08-01 43, 2025-08-01 14 25 02, 2026-01-01 05 25 03", "now 2"},
            {"a change that was entered late", "2010-01-01 05 22 04, 2008-01-01 05 22 03",
             "change 0 05 2010-01-01; unplaced 2008-01-01"},
            {"each change of a month has its own order", "2010-03-01 11 22 03, 2010-03-01 18 22 04",
             "change 0 11 2010-02-01; change 1 18 2010-02-01"},
            {"where one is missing, they take the orders of their kind in turn",
             "2010-03-01 03 22 03, 2010-03-01 - 22 04, 2010-03-01 19 21 04, 2010-03-01 16 20 04",
             "change 0 03 2010-03-01; change 1 03 2010-03-01; change 2 19 2010-02-01; change 3 16 2010-02-01"},
        });
}

// These careers have neither grade nor step, so days and reasons alone decide. The roster starts
// on 1 January 2025, a year later than that of the civil servants. Reason 18 is dated a month
// back, from 2025-09-01 to 2025-08-01, but keeps 2025-06-01 where it follows a 19 of the same
// month. A career without lines gives an empty text.
TEST(Career, InstitutionStaff) {
    check(InstitutionRoster,
          {
              {"rise, new post, rise",
               "2024-01-01 02, 2025-01-01 02, 2025-04-01 19, 2025-09-01 18, 2026-01-01 02",
               "start 1 change 2 19 2025-03-01; change 3 18 2025-08-01 now 4"},
              {"the second change of a month has its second order",
               "2025-01-01 02, 2025-06-01 19, 2025-06-01 18",
               "start 0 change 1 19 2025-05-01; change 2 18 2025-06-01"},
              {"a post of December that was entered after January's rise is the present wage",
               "2025-01-01 02, 2026-01-01 02, 2026-01-01 19", "start 0 now 2"},
              {"the wage of the first day may have begun years before",
               "2022-01-01 02, 2026-01-01 02, 2026-03-01 19", "start 0 now 2"},
              {"a new post of December, paid from this year on", "2025-01-01 02, 2026-01-01 19",
               "start 0 change 1 19 2025-12-01"},
              {"of two changes on the first day the last one gives the starting wage",
               "2025-01-01 02, 2025-01-01 19, 2025-06-01 18", "start 1 change 2 18 2025-05-01"},
              {"nothing in these years", "2024-01-01 02", ""},
          });
}

}  // namespace
