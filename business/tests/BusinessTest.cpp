/*
 * Runs whole businesses on an installed pair of databases, Wage and WageCalc, and judges them by
 * row counts and by full dumps taken before and after. The usual path is begin, choose,
 * InitSelectedPersons, Calculate and SaveToBuffers; calculated bundles all but the last. Many
 * tests start from the same persons in ##due, whose number due is then the measure for the counts.
 * Since a CBusiness holds the lock of its category, it must be destroyed before the next one there
 * can begin.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QRegularExpression>

#include "business/CBusiness.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "testing/Installation.h"

using namespace business;

namespace {

constexpr auto civilServants = "A001";
constexpr auto step = "1、正常晋升工资", grade = "8、级别晋升工资";  // after two and after five good years

struct BusinessTest : testing::Test {
    BusinessTest() { common::registerProcedures(); }
    void SetUp() override { open(); }
    void open() {
        installation.open(standard, "Wage");
        installation.open(calculation, "WageCalc");
    }
    BusinessSettings item(const QString& name, const QString& category = civilServants) {
        return BusinessSettings::read(standard, 1, name, "C001", category);
    }
    // For everybody who is chosen.
    BusinessSettings unlimited(const QString& name) {
        // Without a limit dropSettled returns at once and leaves nobody out.
        BusinessSettings settings = item(name);
        settings.LimitExpr.clear();
        return settings;
    }
    std::unique_ptr<CBusiness> begin(const BusinessSettings& settings) {
        return std::make_unique<CBusiness>(CBusiness::Place{calculation, standard, "SA"}, settings);
    }
    // Everybody who was due for a step at first, whatever the business.
    void choose(CBusiness& business) {
        // ##due is filled once, while due is still 0, so later businesses in a test get the same
        // persons even after buffers were saved. It is a global work table, which the calculation
        // connection can read too.
        if (due == 0)
            standard.Execute("select B0110,A0100 into ##due from A001A001 where B0110+A0100 in (" +
                             item(step).LimitExpr + ")");
        due = count(standard, "##due");
        business.choose("##due");
    }
    std::unique_ptr<CBusiness> calculated(const BusinessSettings& settings) {
        auto business = begin(settings);
        choose(*business);
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate({});
        return business;
    }
    // All rows of the sets and buffers, to compare before and after.
    QStringList rows(ado::Connection& cn) {
        QStringList out;
        for (const ado::Row table :
             cn.Execute("select name from sysobjects where xtype='U' and name like '%A[0-9][0-9][0-9]A001' "
                        "and name not like 'GT%' order by name")) {
            const ado::Recordset all =
                cn.Execute("select * from " + table.text(0) + " order by B0110,A0100,ID");
            for (const ado::Row row : all) {
                QStringList cells{table.text(0)};
                // A null is written as NULL, so a change between null and an empty text shows in
                // the comparison.
                for (size_t i = 0; i < all.columns().size(); ++i)
                    cells << (row.isNull(int(i)) ? "NULL" : row.text(int(i)));
                out << cells.join('|');
            }
        }
        return out;
    }
    int count(ado::Connection& cn, const QString& from) {
        return cn.value("select count(*) from " + from).toInt();
    }

    testing::Installation installation;
    ado::Connection standard, calculation;
    int due = 0;
};

const QString current = " where left(Status,1)='1'";

TEST_F(BusinessTest, TheNextStepStandsInTheBuffersOnceForEachPerson) {
    // Buffer names begin with GZ_, so the filter keeps the settled sets, which saving must leave
    // alone.
    const QStringList before = rows(standard).filter(QRegularExpression("^A"));
    // The temporary business is destroyed at the end of the statement, which frees the category.
    calculated(item(step))->SaveToBuffers();
    // Guards against an empty selection, with which the equalities below would hold as 0 = 0.
    EXPECT_GT(due, 3);
    for (const QString table : {"GZ_A055A001", "GZ_A058A001", "GZ_CAL_A055A001", "GZ_CAL_A058A001"}) {
        EXPECT_EQ(count(standard, table + current), due) << table.toStdString();
        EXPECT_EQ(count(standard, table), due) << table.toStdString();
    }
    // The new wage row keeps E5806, has E5804 one higher and a greater E5805 than the person's
    // current one.
    EXPECT_EQ(
        count(standard,
              "GZ_A058A001 n inner join A058A001 o on n.B0110+n.A0100=o.B0110+o.A0100"
              " where left(o.Status,1)='1' and n.E5804=o.E5804+1 and n.E5806=o.E5806 and n.E5805>o.E5805"),
        due);
    EXPECT_EQ(count(standard, "GZ_A055A001 where A5515='05' and M5510='系统管理员' and isnull(E5504,'')<>''"),
              due);
    EXPECT_EQ(rows(standard).filter(QRegularExpression("^A")), before);
}

// Staff of institutions and organ workers have sets and formulas of their own.
TEST_F(BusinessTest, OtherCategoriesRunTheirOwnBusinesses) {
    for (const auto& [name, category, rise] :
         {std::tuple("2、正常晋升工资", "A002", "n.I5808=o.I5808+1 and n.I5809>o.I5809"),
          {"3、正常晋升工资", "A021", "n.E5808=o.E5808+1 and n.I5807>o.I5807"}}) {
        const BusinessSettings settings = item(name, category);
        const QString wages = settings.table("A058").name();
        const auto business = begin(settings);
        standard.Execute("select B0110,A0100 into ##rising from A001" + QString(category) +
                         " where B0110+A0100 in (" + settings.LimitExpr + ")");
        const int persons = count(standard, "##rising");
        business->choose("##rising");
        // The copies were filled by choose, so the table can go; the next category creates it
        // again under the same name.
        standard.Execute("drop table ##rising");
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate({});
        business->SaveToBuffers();
        EXPECT_GT(persons, 0) << name;
        EXPECT_EQ(count(standard, "GZ_" + wages + " n inner join " + wages +
                                      " o on n.B0110+n.A0100=o.B0110+o.A0100"
                                      " where left(o.Status,1)='1' and " +
                                      rise),
                  persons)
            << name;
    }
}

TEST_F(BusinessTest, ASecondUserIsRefusedAndTouchesNothing) {
    // Kept alive during the attempt, since the lock is per category and also bars a different item
    // of it.
    const auto first = calculated(item(step));
    const QStringList before = rows(calculation);
    EXPECT_THROW(begin(unlimited(grade)), BusinessRefused);
    EXPECT_EQ(rows(calculation), before);
}

TEST_F(BusinessTest, AKilledProgramLeavesNothingLocked) {
    // Closed before the fork, so that the two processes don't share connections.
    standard.Close();
    calculation.Close();
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
        open();
        const auto business = calculated(item(step));
        // The byte tells the parent that the calculation is done; pause then keeps business, and
        // with it the lock, alive until the kill.
        if (write(ready[1], "x", 1) == 1) pause();
        _exit(1);
    }
    char signal = 0;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    open();
    EXPECT_THROW(begin(item(step)), BusinessRefused);
    // SIGKILL runs no destructors, so the lock can end only with the connection that created its
    // table. waitpid makes sure the process is gone before the next attempt.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_NO_THROW(begin(item(step)));
}

TEST_F(BusinessTest, ClosingWithoutSavingLeavesBothDatabasesAsTheyWere) {
    calculated(item(step))->SaveToBuffers();  // earlier work in the buffers
    const QStringList before = rows(standard);
    auto business = begin(unlimited(grade));
    choose(*business);
    // The copies as choose left them, earlier buffered work included; the destructor must bring
    // back just this.
    const QStringList chosen = rows(calculation);
    business->InitSelectedPersons(business->PersonScopeSql());
    business->Calculate({});
    EXPECT_NE(rows(calculation), chosen);
    business.reset();
    EXPECT_EQ(rows(calculation), chosen);
    EXPECT_EQ(rows(standard), before);
}

// A saved business that nobody reported yet is the ground for the next one; doing it again replaces it.
TEST_F(BusinessTest, BusinessesBuildOnEachOtherInTheBuffers) {
    calculated(item(step))->SaveToBuffers();
    // takeBack removes the first run, so the count stays at due and doesn't double.
    calculated(item(step))->SaveToBuffers();
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
    calculated(unlimited(grade))->SaveToBuffers();
    for (const QString buffer : {"GZ_A058A001", "GZ_CAL_A058A001"}) {
        // Step and grade each leave one row per person, and the later one is current.
        EXPECT_EQ(count(standard, buffer), 2 * due);
        EXPECT_EQ(count(standard, buffer + current), due);
        EXPECT_EQ(count(standard, buffer + current + " and Status2 like '1,8、%'"), due);
    }
    // Approval finds a saved row's computed one by its ID; filed rows keep theirs.
    const QString samePerson =
        " a inner join GZ_A058A001 b on a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID";
    // Each saved row shares its ID with a computed one and none with a settled one.
    EXPECT_EQ(count(standard, "GZ_CAL_A058A001" + samePerson), 2 * due);
    EXPECT_EQ(count(standard, "A058A001" + samePerson), 0);
}

// A rise of grade brings the step that is due, so nobody may get that step from both businesses.
TEST_F(BusinessTest, AStepIsGivenOnceWhateverTheOrderOfTheBusinesses) {
    // later is the number of persons who did other businesses after this item, settled the number
    // whom the limit leaves out once buffered changes are shown.
    const auto run = [&](const QString& name, int later, int settled) {
        const auto business = begin(item(name));
        standard.Execute("select B0110,A0100 into ##chosen from A001A001 where B0110+A0100 in (" +
                         item(name).LimitExpr + ")");
        business->choose("##chosen");
        standard.Execute("drop table ##chosen");
        EXPECT_EQ(business->builtUpon(business->PersonScopeSql()).size(), later);
        EXPECT_EQ(business->InitSelectedPersons(business->PersonScopeSql()).size(), settled);
        business->Calculate({});
        business->SaveToBuffers();
    };
    const auto wages = [&] {
        QStringList out;
        for (const ado::Row row : standard.Execute("select A0100,E5806,E5804,E5805 from GZ_A058A001" +
                                                   current + " order by A0100"))
            out << row.text(0) + " " + row.text(1) + " " + row.text(2) + " " + row.text(3);
        return out;
    };
    run(grade, 0, 0);
    const int graded = count(standard, "GZ_A058A001");
    ASSERT_GT(graded, 2);
    // As many as were graded are left out here, because they got the step with their grade.
    run(step, 0, graded);
    const QStringList expected = wages();
    // All four buffers are emptied so that the opposite order starts from the same ground.
    for (const char* buffer : {"A055A001", "A058A001"})
        for (const char* kind : {"GZ_", "GZ_CAL_"}) standard.Execute(QString("delete from ") + kind + buffer);
    run(step, 0, 0);
    run(grade, 0, 0);
    EXPECT_EQ(wages(), expected);
    // The step again: the grades that were built on it go, and are done again.
    run(step, graded, 0);
    // takeBack removed the grades along with the earlier step, since their IDs are higher.
    EXPECT_EQ(count(standard, "GZ_A058A001 where Status2 like '1,8、%'"), 0);
    run(grade, 0, 0);
    EXPECT_EQ(wages(), expected);
}

TEST_F(BusinessTest, ReportedPersonsWaitAndRejectedOnesStartAnew) {
    calculated(item(step))->SaveToBuffers();
    // All orders are refused first, then the lowest A0100 is set to reported: one person must
    // wait, the others start anew.
    standard.Execute("update GZ_A055A001 set M5504='3'");
    standard.Execute("update GZ_A055A001 set M5504='2' where A0100=(select min(A0100) from GZ_A055A001)");
    const auto business = begin(unlimited(grade));
    choose(*business);
    EXPECT_EQ(business->reported(business->PersonScopeSql()).size(), 1);
    business->InitSelectedPersons(business->PersonScopeSql());
    business->Calculate({});
    business->SaveToBuffers();
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,8、%'"), due - 1);
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,1、%'"), 1);
    // One step row of the waiting person and due-1 new grades: the refused steps are gone.
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
}

TEST_F(BusinessTest, WithoutAnybodyLeftOthersCanStillBeChosen) {
    calculated(item(step))->SaveToBuffers();
    standard.Execute("update GZ_A055A001 set M5504='2'");
    const auto business = begin(unlimited(grade));
    choose(*business);
    // All are reported, so no key remains and the method throws before its commit; the state stays
    // Chosen and another choice is possible.
    EXPECT_THROW(business->InitSelectedPersons(business->PersonScopeSql()), std::runtime_error);
    EXPECT_EQ(business->state(), CBusiness::Chosen);
}

TEST_F(BusinessTest, AFailureWhileSavingChangesNothing) {
    const auto business = calculated(item(step));
    const QStringList before = rows(standard), copies = rows(calculation);
    // Refuses inserts into one of the buffers, so that saving breaks off partway.
    calculation.setWriteGuard([](const QString& table, ado::Connection::Write kind) {
        return !(table.contains("GZ_CAL_A058A001") && kind == ado::Connection::Insert);
    });
    EXPECT_THROW(business->SaveToBuffers(), ado::Error);
    EXPECT_EQ(rows(standard), before);
    EXPECT_EQ(rows(calculation), copies);
    calculation.setWriteGuard({});
    // The failed attempt kept person table and stamp, so the same business can save again.
    business->SaveToBuffers();
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
}

TEST_F(BusinessTest, OrdersThatWereReportedMeanwhileAreNotOverwritten) {
    calculated(item(step))->SaveToBuffers();
    const auto business = calculated(unlimited(grade));
    // Raises the last number of the stamp that was taken when the business was prepared, so saving
    // must refuse.
    standard.Execute("update GZ_A055A001 set M5504='2' where A0100=(select min(A0100) from GZ_A055A001)");
    const QStringList before = rows(standard);
    EXPECT_THROW(business->SaveToBuffers(), std::runtime_error);
    EXPECT_EQ(rows(standard), before);
}

// Items without overstate are approved and filed on the spot.
TEST_F(BusinessTest, PassedRowsSettleBehindTheCurrentOnesOrInTheirPlace) {
    BusinessSettings settings = unlimited(grade);
    settings.overstate = false;
    for (const auto filing : {CBusiness::Overwrite, CBusiness::Append}) {
        // Counted anew in each round, because the filing of the first changes the sets for the
        // second.
        const int records = count(standard, "A058A001"), persons = count(standard, "A058A001" + current);
        const auto business = calculated(settings);
        business->SetApprovalMark("1");
        business->File(filing);
        EXPECT_EQ(count(standard, "A058A001" + current + " and isnull(Status2,'')=''"), persons);
        // Appending keeps the former rows and adds one per person; overwriting puts the new row in
        // place of the current one.
        EXPECT_EQ(count(standard, "A058A001"), records + (filing == CBusiness::Append ? due : 0));
        EXPECT_EQ(count(standard, "A055A001" + current + " and A5515='02' and year(A5545)=year(getdate())"),
                  due);
    }
    // Who has changes in the buffers waits for their approval.
    calculated(unlimited(step))->SaveToBuffers();
    const auto business = begin(settings);
    choose(*business);
    // Without overstate each order that wasn't refused counts as waiting, so all persons in the
    // orders buffer are named.
    EXPECT_EQ(business->reported(business->PersonScopeSql()).size(), count(standard, "GZ_A055A001"));
}

// Rows left behind by a program that is gone hide nobody who still works.
TEST_F(BusinessTest, EachMarkIsLookedAt) {
    calculation.Execute("insert into A058A001 select top 2 * from Wage..A058A001 where left(Status,1)='1'");
    const ado::Recordset rows = calculation.Execute("select A0100 from A058A001 order by A0100");
    // One row names a work table that doesn't exist, the other one that is created below: the
    // check must go on past the dead mark.
    for (const auto& [row, serial] : {std::pair(0, "##gone"), std::pair(1, "##here")})
        calculation.Execute("update A058A001 set Status2=? where A0100=?",
                            {"1,1、正常晋升工资," + QString(serial), rows.at(row).text(0)});
    standard.Execute("create table ##here(k int)");
    EXPECT_THROW(begin(item(step)), BusinessRefused);
    standard.Execute("drop table ##here");
    EXPECT_NO_THROW(begin(item(step)));
}

}  // namespace
