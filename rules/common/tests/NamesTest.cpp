/*
 * Tests the names and marks that are put together as text: tables of sets, keys, lists, business
 * marks and work tables.
 */
#include <gtest/gtest.h>

#include "common/Names.h"

using namespace common;

namespace {

TEST(Names, SetTablesTakeOnlyIds) {
    // Small letters and spaces at the end are put right; anything that can't be an id throws,
    // because the name goes into statements as it is.
    const SetTable table("a058", "A002 ");
    EXPECT_EQ(table.name(), "A058A002");
    EXPECT_EQ(table.calculation(), "GZ_CAL_A058A002");
    EXPECT_EQ(table.main().name(), "A001A002");
    EXPECT_THROW(SetTable("A058", "A002;drop"), std::invalid_argument);
    EXPECT_EQ(table.key() + " " + table.key("w"), "B0110+A0100 w.B0110+w.A0100");
    EXPECT_EQ(table.same("w", "m"), "w.B0110=m.B0110 and w.A0100=m.A0100");
    // Units have B0110 alone as their key, persons B0110 and A0100.
    const SetTable units("B001", "C001");
    EXPECT_EQ(units.key("u") + " " + units.same("u", "m"), "u.B0110 u.B0110=m.B0110");
    EXPECT_EQ(setIds(",A055, a058,A055,,x'y,"), QStringList({"A055", "A058"}));
    EXPECT_TRUE(listHas(",ALI,WANG,", "wang"));
    // Entries are compared whole, so the end of ALI is no match.
    EXPECT_FALSE(listHas("ALI,", "LI"));
}

TEST(Names, MarksComeBackAsTheyWere) {
    const BusinessMark mark{"9", "1、调动,转岗", "##s1"};
    // The mark is still read with ERR in front of it, and the comma in the item name doesn't split
    // it.
    const auto read = BusinessMark::of("ERR" + mark.text());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->itemName, "1、调动,转岗");
    EXPECT_EQ(read->serial, "##s1");
    EXPECT_FALSE(BusinessMark::of("x"));
    EXPECT_NE(workTable("Keys"), workTable("Keys"));
    EXPECT_LE(workTable("AVeryLongPrefixForAWorkTableName").size(), 30);
}

}  // namespace
