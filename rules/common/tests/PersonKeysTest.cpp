/*
 * Tests lists of person keys that are kept in database tables: how they are worked through in
 * portions, and that a table used again brings no persons of an earlier list along.
 */
#include "common/PersonKeys.h"

#include <gtest/gtest.h>

#include "ado/Turn.h"
#include "testing/Installation.h"

namespace {

TEST(PersonKeysTest, PortionsHoldEverybodyOnceInTheirOrder) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const QString all = "select B0110+A0100 k from A001A001";
    QStringList expected;
    for (const ado::Row row : cn.Execute(all + " order by k")) expected << row.text(0);
    // "union all" names everybody twice, so the comparison at the end fails if a double gets
    // through.
    const common::PersonKeys persons(cn, all + " union all " + all);
    QStringList found;
    const ado::Turn turn;
    // Below any progress, so that the first portion passes whatever it reports.
    double last = -1;
    persons.inPortions(
        [&](const common::PersonKeys& some) {
            EXPECT_LE(some.count(), 4);
            EXPECT_GT(ado::Turn::done(), last);
            last = ado::Turn::done();
            for (const ado::Row row : cn.Execute(some.query() + " order by B0110A0100")) found << row.text(0);
        },
        4);
    EXPECT_EQ(found, expected);
}

// Lists share their tables one after the other, also when a transaction takes back what became of some.
TEST(PersonKeysTest, AListHoldsOnlyItsOwnPersons) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const QString all = "select B0110+A0100 from A001A001", first = "select min(B0110+A0100) from A001A001",
                  last = "select max(B0110+A0100) from A001A001";
    const auto look = [&] {
        // Both lists live at the same time and so need separate tables. A table with rows left
        // from a longer list would give a count above 1.
        const common::PersonKeys one(cn, first), other(cn, last);
        for (const auto& [keys, query] : {std::pair{&one, &first}, {&other, &last}}) {
            EXPECT_EQ(keys->count(), 1);
            EXPECT_EQ(cn.value(keys->query()), cn.value(*query));
        }
    };
    // This list ends with its statement, which leaves a table that held everybody for the next
    // ones.
    common::PersonKeys(cn, all);
    look();
    const common::PersonKeys kept(cn, all);
    const int persons = kept.count();
    {
        // Nothing commits it, so the end of the block takes back the deletion from kept and
        // whatever the lists did to their tables in between.
        const ado::Transaction broken(cn);
        cn.Execute("delete from " + kept.table());
        common::PersonKeys(cn, all);
        look();
        common::PersonKeys(cn, all);
    }
    // Now the tables are as they were before the transaction, and new lists must still come out
    // right.
    look();
    EXPECT_EQ(kept.count(), persons);
}

}  // namespace
