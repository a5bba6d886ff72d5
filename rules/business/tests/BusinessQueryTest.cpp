/*
 * Checks what an officer sees of businesses whose orders are still in the buffers. The fixture
 * copies current rows of three persons into the GZ_ tables, each with another state, and gives
 * them a wage of 9999 by which they can be told from settled rows. The tests then ask for the menu
 * entries, for the persons and work tables of a query, and for what is left once the query or its
 * whole program is gone. The sets themselves must stay untouched throughout.
 */
#include "business/BusinessQuery.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "common/Tables.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/Program.h"

using namespace business;

namespace {

// Three civil servants have orders in the buffers: one waits here, one is reported, one was rejected.
class BusinessQueryTest : public testing::Test {
  protected:
    // The third argument goes into M5504: empty for the order that waits, '2' for the reported one
    // and '3' for the rejected one.
    BusinessQueryTest() {
        installation.open(cn);
        add("何俊", "1,1、正常晋升工资,##s1", "");
        add("许明", "1,1、正常晋升工资,##s2", "2");
        add("孙立平", "1,8、级别晋升工资", "3");
    }
    QString key(const QString& name) {
        return cn.value("select B0110+A0100 from A001A001 where A0101=?", {name}).toString();
    }
    // The next wage row, whose ID collides with a settled one.
    void add(const QString& name, const QString& mark, const QString& report) {
        // Order and wage get the same mark in Status2, which ties the two rows of one business
        // together.
        for (const char* set : {"A055", "A058"}) {
            const QString table = QString(set) + "A001";
            common::copyRows(cn, table, "GZ_" + table, "left(Status,1)='1' and B0110+A0100=?", {key(name)});
            cn.Execute("update GZ_" + table + " set Status2=? where B0110+A0100=?", {mark, key(name)});
        }
        cn.Execute("update GZ_A055A001 set M5504=? where B0110+A0100=?", {report, key(name)});
        // No settled row has this amount, so a count of 9999 counts the rows from the buffers.
        cn.Execute("update GZ_A058A001 set E5803=9999 where B0110+A0100=?", {key(name)});
    }
    // Sorted by ID, so the expected lists follow the order of the persons in the main set and not
    // that in which their orders were added.
    QStringList names(const BusinessQuery& query) {
        QStringList out;
        for (const ado::Row row : cn.Execute("select A0101 from A001A001 where B0110+A0100 in (" +
                                             query.BusinessQuerySql() + ") order by ID"))
            out << row.text(0);
        return out;
    }
    int wages(const QString& table, const QString& condition) {
        return cn.value("select count(*) from " + table + " where " + condition).toInt();
    }
    testing::Installation installation;
    ado::Connection cn;
};

// One entry for each state, with the number before the caption cut off: "1,1、正常晋升工资,##s1" shows as
// "正常晋升工资". A user without rights to these persons and another category both get an empty menu.
TEST_F(BusinessQueryTest, MenusNameWhatWaits) {
    QStringList found;
    for (const WaitingBusiness& each : waitingBusinesses(cn, "A001", common::Rights::everything()))
        found << QString("%1 %2").arg(each.kind).arg(each.caption);
    EXPECT_EQ(found, (QStringList{"1 正常晋升工资", "2 正常晋升工资", "3 级别晋升工资"}));
    EXPECT_TRUE(waitingBusinesses(cn, "A001", common::Rights::read(cn, "WANG")).isEmpty());
    EXPECT_TRUE(waitingBusinesses(cn, "C001", common::Rights::everything()).isEmpty());
}

TEST_F(BusinessQueryTest, OpenRowsFollowTheSettledOnesInWorkTablesAlone) {
    const int settled = wages("A058A001", "1=1");
    const QString current = "left(Status,1)='1' and B0110+A0100='" + key("何俊") + "'";
    // The names are kept outside the block, because the query is destroyed at its end and the
    // tables are looked for afterwards.
    QStringList tables;
    {
        const BusinessQuery query(cn, "A001");
        EXPECT_EQ(names(query), (QStringList{"孙立平", "何俊", "许明"}));
        tables = query.tables().values();
        const QString shown = query.tables()["A058A001"];
        EXPECT_EQ(wages(shown, "E5803=9999"), 3);
        // The copied row and the settled one both begin their Status with 1 in their own tables.
        // In the work table one of them may stay current, and it has to be the open one.
        EXPECT_EQ(wages(shown, "E5803=9999 and " + current), 1);
        EXPECT_EQ(wages(shown, current), 1);
        // The buffer row was copied with the ID of the settled row, so without a new number the
        // two would collide here.
        EXPECT_EQ(cn.Execute("select ID from " + shown + " group by B0110,A0100,ID having count(*)>1")
                      .RecordCount(),
                  0);
        EXPECT_FALSE(query.tables().contains("A025A001"));
    }
    EXPECT_EQ(wages("A058A001", "1=1"), settled);
    EXPECT_EQ(wages("A058A001", "E5803=9999"), 0);
    for (const QString& table : tables) EXPECT_FALSE(common::hasTable(cn, table));

    // Each entry of the menu leads to the persons of its own state and to nobody else.
    const auto all = waitingBusinesses(cn, "A001", common::Rights::everything());
    EXPECT_EQ(names(BusinessQuery(cn, "A001", all[0])), QStringList("何俊"));
    EXPECT_EQ(names(BusinessQuery(cn, "A001", all[1])), QStringList("许明"));
    EXPECT_EQ(names(BusinessQuery(cn, "A001", all[2])), QStringList("孙立平"));
}

TEST_F(BusinessQueryTest, NothingStaysOfAKilledProgram) {
    // Closed before the other program starts and opened again after it, so the two never share a
    // connection.
    cn.Close();
    testing::Program other([&] {
        ado::Connection own;
        installation.open(own);
        const BusinessQuery query(own, "A001");
        // _exit runs no destructors, so the query can't clean up after itself. The code 7 proves
        // that it had tables by then; 1 would mean that the test shows nothing.
        _exit(query.tables().isEmpty() ? 1 : 7);
    });
    EXPECT_EQ(other.ended(), 7);
    installation.open(cn);
    EXPECT_EQ(wages("A058A001", "E5803=9999"), 0);
    // Tables with ## belong to their session, so the server drops them when the connection of the
    // ended program is gone.
    EXPECT_EQ(wages("tempdb..sysobjects", "name like '##Shown%'"), 0);
}

}  // namespace
