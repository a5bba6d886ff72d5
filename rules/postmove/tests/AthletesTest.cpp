/*
 * Asks clsAthlete for single amounts and then lets it recompute the rows of a test database. The
 * amounts cover the edges: too few and too many years, empty text, levels and ranks off the
 * scales. The rows are compared as text, so an empty field shows as a missing word.
 */
#include <gtest/gtest.h>

#include "postmove/clsAthlete.h"
#include "testing/Installation.h"

namespace {

TEST(AthletesTest, HaveFixedScales) {
    // The lookups work on tables in the program, so no connection is given.
    const postmove::clsAthlete scales;
    const std::pair<int, int> cases[]{
        {scales.getYDY_DC(0).toInt(), 1},
        {scales.getYDY_DC(6).toInt(), 4},
        {scales.getYDY_DC(40).toInt(), 14},
        {scales.getYDY_JCJT("7"), 775},
        {scales.getYDY_JCJT("25"), 1170},
        {scales.getYDY_JCJT(""), 0},
        {scales.getYDY_JCJTmoney("07"), 775},
        {scales.getYDY_JCJTmoney("7"), 260},
        {scales.getYDY_CJJT("114", "108"), 340},
        {scales.getYDY_CJJT("119", "101"), 260},
        {scales.getYDY_CJJT("101", "109"), 260},
        {scales.getDSYDY_CJJT("202", "201"), 990},
        {scales.getDSYDY_CJJT("202", "201", true), 700},
        {scales.getDSYDY_CJJT("201", "205", true), 700},
        {scales.getDSYDY_CJJT("204", "999", true), 400},
        {scales.getDSYDY_CJJT("204", "999"), 0},
        {scales.getYDY_YCXJJ("101", "101"), 200000},
        {scales.getYDY_YCXJJ("114", "101"), 0},
    };
    for (const auto& [answer, expected] : cases) EXPECT_EQ(answer, expected);
}

// Kind, years, level, rank and placement of each row, and the allowances that follow.
TEST(AthletesTest, AllowancesAreRepaired) {
    const testing::Installation installation;
    // Declared after the installation, so it is destroyed before it.
    ado::Connection cn;
    installation.open(cn);
    cn.Execute("delete from A001A002");
    // The values follow the column list of the insert below. Row c has 9 years, step 7, less 9
    // from '19', which is raised to step 01: 670. Level 204 lowered pays 400, together 1070.
    const QStringList athletes{
        "'a','18',null,20,1,null,'102','103','02',null,null",   // a count from two others, one rank lower
        "'b','1A',9,null,null,'1','105','102',null,'11','13'",  // counts as the highest result; three steps
                                                                // up
        "'c','19',9,null,null,null,'204','201','02','12','19'",
        "'d','1B',9,null,null,null,'101','101',null,null,null",
        "'e','18',9,null,null,null,'101','1X','02',null,null",  // unreadable: stays
        "'f','15',9,null,null,null,'101','101',null,null,null",
    };
    for (const QString& athlete : athletes)
        cn.Execute(
            "insert into "
            "A001A002(A0100,A8100,C0108,G0102,G0104,A8115,A3105,A3104,A3107,C0124,C0145,B0110,A0141) "
            "values(" +
            athlete + ",'01','2000-1-1')");
    postmove::clsAthlete(&cn).doDealSyAthlete(" and B0110='01'");
    QStringList found;
    for (const ado::Row row : cn.Execute("select * from A001A002 order by A0100"))
        found << QStringList{row.text("A0100"), row.text("C0108"), row.text("E0104"), row.text("A3102"),
                             row.text("A3103"), row.text("C0174"), row.text("A8114"), row.text("A0160")}
                     .join(' ');
    // Row e has the mark in A0160 but no amounts, because its rank 1X threw; f is of a kind that
    // the update doesn't select.
    EXPECT_EQ(found, QStringList({"a 19 14 965 960 1925  2", "b 9 10 850 2000 2850  2",
                                  "c 9 01 670 400 1070  2", "d 9    600 600 2", "e 9      2", "f 9      "}));
}

}  // namespace
