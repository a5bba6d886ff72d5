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
    const common::PersonKeys persons(cn, all + " union all " + all);
    QStringList found;
    const ado::Turn turn;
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

}  // namespace
