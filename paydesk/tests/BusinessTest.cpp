/*
 * Takes a wage business through its whole course on the two databases of a test installation:
 * choose persons, initialise, calculate, then save to the buffers or file. carryOut() runs that
 * path in one go; tests that look at a state in between call begin() and choose() and take the
 * further steps themselves, in the same order. rows() makes a snapshot that can be compared before
 * and after, and count() checks a single condition.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "common/Procedures.h"
#include "common/Tables.h"
#include "paydesk/CBusiness.h"
#include "testing/Installation.h"

using namespace paydesk;

namespace {

constexpr auto civilServants = "A001";

struct BusinessTest : testing::Test {
    BusinessTest() { common::registerProcedures(); }
    // open() is separate because the test with a killed program opens both connections again, in
    // the child and in the parent.
    void SetUp() override { open(); }
    void open() {
        installation.open(standard, "Wage");
        installation.open(calculation, "WageCalc");
    }
    BusinessSettings item(const QString& name = "1、正常晋升工资", int business = 1) {
        BusinessSettings out = BusinessSettings::read(standard, business, name, "C001", civilServants);
        out.SF_List = "F1";
        return out;
    }
    std::unique_ptr<CBusiness> begin(const BusinessSettings& settings) {
        return std::make_unique<CBusiness>(CBusiness::Place{calculation, standard, "SA"}, settings);
    }
    // The persons of the standard database that a condition names.
    void choose(CBusiness& business, const QString& condition = "1=1") {
        // The table lives only for the call of choose(), so the business must have taken the
        // persons over when that returns.
        standard.Execute("select B0110,A0100 into ##chosen from A001A001 where " + condition);
        business.choose("##chosen");
        standard.Execute("drop table ##chosen");
    }
    void carryOut(const BusinessSettings& settings, const QString& persons = "1=1") {
        const auto business = begin(settings);
        choose(*business, persons);
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate({});
        business->SaveToBuffers();
    }
    // All rows of the sets and buffers, to compare before and after.
    QStringList rows(ado::Connection& cn) {
        QStringList out;
        // The pattern fits a set such as A058A001 as well as its buffers GZ_A058A001 and
        // GZ_CAL_A058A001. The fixed order of tables and rows makes two snapshots comparable as
        // lists.
        for (const ado::Row table : cn.Execute("select name from sysobjects where xtype='U' and name like '%A[0-9][0-9][0-9]A001' and name not like 'GT%' order by name")) {
            const ado::Recordset all = cn.Execute("select * from " + table.text(0) + " order by B0110,A0100,ID");
            for (const ado::Row row : all) {
                QStringList cells{table.text(0)};
                // Null is written out, so that a change between null and an empty text shows up in
                // the comparison.
                for (size_t i = 0; i < all.columns().size(); ++i) cells << (row.isNull(int(i)) ? "NULL" : row.text(int(i)));
                out << cells.join('|');
            }
        }
        return out;
    }
    int count(ado::Connection& cn, const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    // Declared before the connections and therefore destroyed after them.
    testing::Installation installation;
    ado::Connection standard, calculation;
};

TEST_F(BusinessTest, SavedRowsStandInTheBuffersOnceForEachPerson) {
    // Each line begins with its table's name, so this keeps the sets and drops the buffers, whose
    // names begin with GZ_.
    const QStringList before = rows(standard).filter(QRegularExpression("^A"));
    carryOut(item());
    const int persons = count(standard, "A001A001");
    for (const QString table : {"GZ_A055A001", "GZ_A058A001", "GZ_CAL_A055A001", "GZ_CAL_A058A001"})
        EXPECT_EQ(count(standard, table + " where left(Status,1)='1'"), persons) << table.toStdString();
    EXPECT_EQ(count(standard, "GZ_A058A001 where E5804='09'"), persons);
    EXPECT_EQ(rows(standard).filter(QRegularExpression("^A")), before);
}

TEST_F(BusinessTest, ASecondUserIsRefusedAndTouchesNothing) {
    const auto first = begin(item());
    choose(*first);
    first->InitSelectedPersons(first->PersonScopeSql());
    const QStringList before = rows(calculation);
    // The first business is still alive and holds its place, so the constructor of the second one
    // throws.
    EXPECT_THROW(begin(item("12、工作调动人员工资确定", 9)), BusinessRefused);
    EXPECT_EQ(rows(calculation), before);
}

TEST_F(BusinessTest, AKilledProgramLeavesNothingLocked) {
    // Closed before the fork: an open SQLite connection must not be carried into a child process.
    // Each side opens its own afterwards.
    standard.Close();
    calculation.Close();
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
        open();
        const auto business = begin(item());
        choose(*business);
        business->InitSelectedPersons(business->PersonScopeSql());
        // The byte tells the parent that the business is under way. Then the child sleeps with
        // everything open until it is killed.
        if (write(ready[1], "x", 1) == 1) pause();
        _exit(1);
    }
    char signal = 0;
    // Blocks until the child has got that far; without it the next begin() could come first and
    // succeed.
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    open();
    EXPECT_THROW(begin(item()), BusinessRefused);
    // SIGKILL can't be caught, so no destructor of the child gets to release anything. waitpid()
    // makes sure the process is gone before the next attempt.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_NO_THROW(begin(item()));
}

TEST_F(BusinessTest, ClosingWithoutSavingLeavesBothDatabasesAsTheyWere) {
    carryOut(item(), "A0107='1'");  // earlier work in the buffers
    const QStringList before = rows(standard);
    auto business = begin(item("12、工作调动人员工资确定", 9));
    choose(*business);
    // Taken after choose(), whose rows in the calculation database are part of the state that
    // closing returns to.
    const QStringList chosen = rows(calculation);
    business->InitSelectedPersons(business->PersonScopeSql());
    business->Calculate({});
    // Shows that the calculation did change rows; otherwise the equality below would prove
    // nothing.
    EXPECT_NE(rows(calculation), chosen);
    // The destructor is what takes the unsaved work back.
    business.reset();
    EXPECT_EQ(rows(calculation), chosen);
    EXPECT_EQ(rows(standard), before);
}

// A saved business that nobody reported yet is the ground for the next one; doing it again replaces it.
TEST_F(BusinessTest, BusinessesBuildOnEachOtherInTheBuffers) {
    const int persons = count(standard, "A001A001");
    const QString current = " where left(Status,1)='1'";
    carryOut(item());
    carryOut(item());
    EXPECT_EQ(count(standard, "GZ_A058A001"), persons);
    // A different business adds a row for each person instead of replacing one: with 10 persons
    // there are 20 rows, of which the 10 new ones are current. The number before the comma in
    // Status2 is that of the business.
    carryOut(item("12、工作调动人员工资确定", 9));
    for (const QString buffer : {"GZ_A058A001", "GZ_CAL_A058A001"}) {
        EXPECT_EQ(count(standard, buffer), 2 * persons);
        EXPECT_EQ(count(standard, buffer + current + " and Status2 like '9,%'"), persons);
        EXPECT_EQ(count(standard, buffer + current), persons);
    }
    // Both buffers give a row the same ID, and the second count shows that this ID is not yet used
    // in the set itself.
    EXPECT_EQ(count(standard, "GZ_A058A001 a inner join GZ_CAL_A058A001 b on a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID"),
              2 * persons);
    EXPECT_EQ(count(standard, "GZ_A058A001 a inner join A058A001 b on a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID"), 0);
}

TEST_F(BusinessTest, ReportedPersonsWaitAndRejectedOnesStartAnew) {
    carryOut(item());
    // Men get the mark of a reported change and women that of a rejected one, so one run covers
    // both cases.
    standard.Execute("update GZ_A055A001 set M5504=case A0107 when '1' then '2' else '3' end from GZ_A055A001 "
                     "inner join A001A001 on GZ_A055A001.B0110=A001A001.B0110 and GZ_A055A001.A0100=A001A001.A0100");
    const int men = count(standard, "A001A001 where A0107='1'"), women = count(standard, "A001A001 where A0107='2'");
    const auto business = begin(item("12、工作调动人员工资确定", 9));
    choose(*business);
    EXPECT_EQ(business->reported(business->PersonScopeSql()).size(), men);
    business->InitSelectedPersons(business->PersonScopeSql());
    // The men are passed over although they were chosen.
    EXPECT_EQ(count(calculation, "A058A001 where Status2 like '9,%'"), women);
    business->Calculate({});
    business->SaveToBuffers();
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '9,%'"), women);
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,%'"), men);
    // One row a person: the men keep theirs from business 1, and that of the women was replaced by
    // business 9.
    EXPECT_EQ(count(standard, "GZ_A058A001"), men + women);
}

TEST_F(BusinessTest, AFailureWhileSavingChangesNothing) {
    const auto business = begin(item());
    choose(*business);
    business->InitSelectedPersons(business->PersonScopeSql());
    business->Calculate({});
    const QStringList before = rows(standard), copies = rows(calculation);
    // Refuses inserts into one buffer only, so the failure comes in the midst of saving and other
    // writes go through.
    calculation.setWriteGuard([](const QString& table, ado::Connection::Write kind) {
        return !(table.contains("GZ_CAL_A058A001") && kind == ado::Connection::Insert);
    });
    EXPECT_THROW(business->SaveToBuffers(), ado::Error);
    EXPECT_EQ(rows(standard), before);
    EXPECT_EQ(rows(calculation), copies);
    // The state must not move on, or the second attempt below would not be possible.
    EXPECT_EQ(business->state(), CBusiness::Calculated);
    calculation.setWriteGuard({});
    business->SaveToBuffers();
    EXPECT_EQ(count(standard, "GZ_A058A001"), count(standard, "A001A001"));
}

// Items without overstate are approved and filed on the spot.
TEST_F(BusinessTest, PassedRowsSettleBehindTheCurrentOnesOrInTheirPlace) {
    BusinessSettings settings = item();
    settings.overstate = false;
    const int persons = count(standard, "A001A001"), records = count(standard, "A058A001");
    // The rounds build on each other: overwriting leaves the number of records as it was, so it
    // still serves as the base for appending. With 40 records of 10 persons there are 40 after the
    // first round and 50 after the second.
    for (const auto filing : {CBusiness::Overwrite, CBusiness::Append}) {
        const auto business = begin(settings);
        choose(*business);
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate({});
        business->SetApprovalMark("1");
        business->File(filing);
        EXPECT_EQ(count(standard, "A058A001 where left(Status,1)='1' and E5804='09' and isnull(Status2,'')=''"), persons);
        EXPECT_EQ(count(standard, "A058A001"), records + (filing == CBusiness::Append ? persons : 0));
    }
}

}  // namespace
