/*
 * Checks which orders of a person can be done again and what taking one back does to the tables,
 * on an installation set up for each test. One test rewrites the buffer GZ_A055A001 case by case
 * and compares the items offered. The other fills the same three orders into three GZ_ tables and
 * removes one of them. Both register the procedures before they open the connection.
 */
#include "business/BusinessUndo.h"

#include <gtest/gtest.h>

#include "common/Procedures.h"
#include "testing/Installation.h"

namespace {

constexpr auto transfer = "9,调动（转岗）管理,##t";

// Orders of one person in the buffer, the oldest first.
struct Order {
    // mark goes into Status2 and reported into M5504. By the cases below an order with "", "1" or
    // "3" can still be offered, while "2" closes its own order and those before it.
    const char *mark, *reported;
};
struct Standing {
    const char* what;
    std::vector<Order> orders;
    QStringList offered;
};

TEST(BusinessUndo, WhatCanBeDoneAgain) {
    common::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const Standing cases[] = {
        {"two open ones", {{"1,晋升,##a", ""}, {"2,职务,变动,##b", "3"}}, {"晋升", "职务,变动"}},
        {"one was reported", {{"1,晋升,##a", ""}, {"2,变动,##b", "2"}, {"3,调整,##c", "1"}}, {"调整"}},
        {"a transfer between them", {{"1,晋升,##a", ""}, {transfer, ""}, {"3,调整,##c", ""}}, {"调整"}},
        {"the last one is a transfer", {{"1,晋升,##a", ""}, {transfer, ""}}, {}},
        {"no business wrote it", {{"", ""}}, {}},
    };
    // One object serves all cases, so all() has to read the table anew on each call.
    const business::BusinessUndo undo(cn, "A001", "A0101='何俊'");
    for (const Standing& each : cases) {
        cn.Execute("delete from GZ_A055A001");
        int id = 0;
        // IDs rise by 100 per order, which makes the last one of a case the newest.
        for (const Order& order : each.orders)
            cn.Execute(
                "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,M5504) select B0110,A0100,?,"
                "'0000000000',?,? from A001A001 where A0101='何俊'",
                {id += 100, order.mark, order.reported});
        QStringList offered;
        for (const business::OpenBusiness& open : undo.all()) offered << open.item();
        EXPECT_EQ(offered, each.offered) << each.what;
    }
}

TEST(BusinessUndo, LaterBusinessesGoAlongAndReportedOnesStay) {
    common::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    for (const QString table : {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001"})
        for (const int id : {100, 200, 300})
            cn.Execute("insert into " + table +
                           "(B0110,A0100,ID,Status,Status2) select B0110,A0100,?,?,? from "
                           "A001A001 where A0101='何俊'",
                       {id, id == 300 ? "1000000000" : "0000000000", QString("%1,晋升,##%1").arg(id)});
    business::BusinessUndo undo(cn, "A001", "1=1");
    const auto all = undo.all();
    ASSERT_EQ(all.size(), 3);
    // Taking back 200 must take 300 along and make 100 the current record again, with "1000000000"
    // in Status.
    undo.remove({all[1]});
    for (const QString table : {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001"}) {
        EXPECT_EQ(cn.value("select count(*) from " + table).toInt(), 1) << table.toStdString();
        EXPECT_EQ(cn.value("select Status from " + table).toString(), "1000000000");
    }
    // all[0] was read while its order was still open, so remove has to look at the table and not
    // only at the entry it is given.
    cn.Execute("update GZ_A055A001 set M5504='2'");
    EXPECT_THROW(undo.remove({all[0]}), std::runtime_error);
    EXPECT_EQ(cn.value("select count(*) from GZ_A055A001").toInt(), 1);
}

}  // namespace
