/*
 * Runs whole wage businesses against a test installation with a standard and a calculation
 * database. A business goes through a fixed path: it is begun, gets its persons, prepares new
 * rows, computes them and saves them to the buffers or files them. The fixture has helpers for
 * each stretch of this path, and tests break in between, by typing into the copies, changing the
 * standard database or refusing writes. Expected amounts are worked out from the wage tables,
 * mostly for one man whose start is set by hand. Several tests compare all rows before and after,
 * to show that nothing else moved.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <QRegularExpression>

#include "business/CBusiness.h"
#include "business/StartDates.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Program.h"

using namespace business;

namespace {

constexpr auto civilServants = "A001";
constexpr auto step = "1、正常晋升工资", grade = "8、级别晋升工资";  // after two and after five good years

// Each test has an installation of its own and two connections to it. The server's time is fixed
// in March 2026, so that who is due, and the year of the next rise, don't depend on the day of the
// run.
struct BusinessTest : testing::Test {
    explicit BusinessTest(int persons = 0) : installation(persons) {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
    }
    // The time is set for the program and not for a connection, so it must be given back before
    // the next test.
    ~BusinessTest() override { ado::setServerTime({}); }
    void SetUp() override { open(); }
    // Apart from SetUp, because a test with a second program has to open the connections again on
    // both sides.
    void open() {
        installation.open(standard, "Wage");
        installation.open(calculation, "WageCalc");
    }
    BusinessSettings item(const QString& name, const QString& category = civilServants) {
        return BusinessSettings::read(standard, 1, name, "C001", category);
    }
    // For everybody who is chosen.
    BusinessSettings unlimited(const QString& name) {
        // Without a rule, nobody who is put forward is turned away, which lets a business run for
        // persons who aren't due.
        BusinessSettings settings = item(name);
        settings.LimitExpr.clear();
        return settings;
    }
    std::unique_ptr<CBusiness> begin(const BusinessSettings& settings) {
        return std::make_unique<CBusiness>(CBusiness::Place{calculation, standard, "SA"}, settings);
    }
    // Everybody who was due for a step at first, whatever the business.
    void choose(CBusiness& business) {
        // The table is filled once and stays, because later businesses must get the same persons
        // even when saved orders have changed who is due. A test that drops it has to set due to 0
        // as well.
        if (due == 0)
            standard.Execute("select B0110,A0100 into ##due from A001A001 where B0110+A0100 in (" +
                             item(step).LimitExpr + ")");
        due = count(standard, "##due");
        business.choose("##due");
    }
    // The business comes back with its rows computed but not saved. It has to be kept by the
    // caller, since its copies go with it.
    std::unique_ptr<CBusiness> calculated(const BusinessSettings& settings) {
        auto business = begin(settings);
        choose(*business);
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate(business->PersonScopeSql());
        return business;
    }
    int save(CBusiness& business) { return business.SaveToBuffers(business.PersonScopeSql()).count; }

    // Single civil servants whose amounts an officer can work out from the wage tables.
    static QString one(const QString& name) {
        // A query and not a key, so it can stand as the scope of a business as well as inside "in
        // (...)".
        return "select B0110+A0100 from A001A001 where A0101='" + name + "'";
    }
    void start(const QString& name, const QString& order, const QString& wage) {
        // Only current rows in the standard database are changed, so this must come before the
        // persons are chosen and copied.
        const QString who = " where left(Status,1)='1' and B0110+A0100 in (" + one(name) + ")";
        standard.Execute("update A055A001 set " + order + who);
        standard.Execute("update A058A001 set " + wage + who);
    }
    // 何俊 has 587 in grade 23, step 06, and 410 for his post; a further step brings 33.
    void startHeJun() {
        // The total has to agree with its parts, 410 + 587 = 997, or later amounts would differ
        // for another reason than the one under test.
        start("何俊", "E5504=2021,E5507=2024", "E5806='23',E5804='06',E5803=410,E5805=587,C5804=997");
    }
    void choose(CBusiness& business, const QStringList& names) {
        standard.Execute("select B0110,A0100 into ##chosen from A001A001 where A0101 in ('" +
                         names.join("','") + "')");
        business.choose("##chosen");
        // Dropped at once, so that the next choice in the same test can use the name again.
        standard.Execute("drop table ##chosen");
    }
    std::unique_ptr<CBusiness> calculated(const BusinessSettings& settings, const QStringList& names) {
        auto business = begin(settings);
        choose(*business, names);
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate(business->PersonScopeSql());
        return business;
    }
    // Grade, step, its amount and the total of the current row: "23 07 620 1030".
    std::string wage(ado::Connection& cn, const QString& name, const QString& table = "A058A001") {
        const ado::Recordset row =
            cn.Execute("select E5806,E5804,E5805,C5804 from " + table +
                       " where left(Status,1)='1' and B0110+A0100 in (" + one(name) + ")");
        // Another number of current rows comes back as text, such as "2 rows". A comparison with a
        // wage then fails and says why.
        if (row.RecordCount() != 1) return QString("%1 rows").arg(row.RecordCount()).toStdString();
        return (row.row().text(0) + " " + row.row().text(1) + " " + row.row().text(2) + " " +
                row.row().text(3))
            .toStdString();
    }
    // Writes past the business, like a cell that is typed in a window. The business learns of it
    // when it follows, computes or saves.
    void type(const QString& name, const QString& value, const QString& table = "A058A001") {
        calculation.Execute("update " + table + " set " + value +
                            " where left(Status,1)='1' and B0110+A0100 in (" + one(name) + ")");
    }
    // All rows of the sets and buffers, to compare before and after.
    QStringList rows(ado::Connection& cn) {
        // Cells of one row are joined behind the name of its table, and the order is fixed by
        // person and ID, so two lists are equal exactly when the rows are. Null is written as NULL
        // to keep it apart from an empty text.
        QStringList out;
        for (
            const ado::Row table : cn.Execute(
                "select name from sysobjects where xtype='U' and name like '%A[0-9][0-9][0-9]A001' and name not like 'BASIS%' "
                "and name not like 'GT%' order by name")) {
            const ado::Recordset all =
                cn.Execute("select * from " + table.text(0) + " order by B0110,A0100,ID");
            for (const ado::Row row : all) {
                QStringList cells{table.text(0)};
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

// So many that their copies are kept from the choice to the preparation.
struct ManyPersonsTest : BusinessTest {
    ManyPersonsTest() : BusinessTest(600) {}
};

// Begins with "where", so it can follow a table name directly and be continued with "and".
const QString current = " where left(Status,1)='1'";

TEST_F(BusinessTest, TheNextStepStandsInTheBuffersOnceForEachPerson) {
    // Only names that start with A are kept, the sets themselves, because the buffers with GZ_ are
    // meant to change.
    const QStringList before = rows(standard).filter(QRegularExpression("^A"));
    save(*calculated(item(step)));
    // With nobody due the counts below would agree at 0 and prove nothing.
    EXPECT_GT(due, 3);
    for (const QString table : {"GZ_A055A001", "GZ_A058A001", "GZ_CAL_A055A001", "GZ_CAL_A058A001"}) {
        // Equal counts with and without the condition mean that each person has a single row there
        // and that it is current.
        EXPECT_EQ(count(standard, table + current), due) << table.toStdString();
        EXPECT_EQ(count(standard, table), due) << table.toStdString();
    }
    // The new row must be exactly one step above the settled one, in the same grade and with a
    // higher amount. As the join is by person, the count reaches due only if this holds for each
    // of them.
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
    // The third value compares the new row n with the settled row o: the step, whose column
    // differs between the sets, must be one higher and its amount larger.
    for (const auto& [name, category, rise] :
         {std::tuple("2、正常晋升工资", "A002", "n.I5808=o.I5808+1 and n.I5809>o.I5809"),
          {"3、正常晋升工资", "A021", "n.E5808=o.E5808+1 and n.I5807>o.I5807"}}) {
        const BusinessSettings settings = item(name, category);
        const QString wages = settings.table("A058").name();
        const auto business = begin(settings);
        standard.Execute("select B0110,A0100 into ##rising from A001" + QString(category) +
                         " where B0110+A0100 in (" + settings.LimitExpr + ")");
        // Counted from the rule before the business starts, as saving may change whom it finds.
        const int persons = count(standard, "##rising");
        business->choose("##rising");
        standard.Execute("drop table ##rising");
        business->InitSelectedPersons(business->PersonScopeSql());
        business->Calculate(business->PersonScopeSql());
        save(*business);
        EXPECT_GT(persons, 0) << name;
        EXPECT_EQ(count(standard, "GZ_" + wages + " n inner join " + wages +
                                      " o on n.B0110+n.A0100=o.B0110+o.A0100"
                                      " where left(o.Status,1)='1' and " +
                                      rise),
                  persons)
            << name;
    }
}

// The years of the former grade aren't those of the new one.
TEST_F(BusinessTest, ANewTechnicalGradeBeginsWithoutYears) {
    BusinessSettings settings = BusinessSettings::read(standard, 2, "03、技术等级变动", "C001", "A021");
    settings.LimitExpr.clear();
    const auto business = begin(settings);
    // Somebody with years in his current row is needed, since an empty G1301 afterwards would
    // otherwise show nothing.
    standard.Execute(
        "select top 1 B0110,A0100 into ##chosen from A013A021 where left(Status,1)='1' and G1301>0");
    business->choose("##chosen");
    standard.Execute("drop table ##chosen");
    business->InitSelectedPersons(business->PersonScopeSql());
    // The preparation alone must clear the years and set the new start; nothing has been computed
    // yet.
    EXPECT_EQ(count(calculation, "A013A021" + current + " and G1301 is null and A1305 is not null"), 1);
}

TEST_F(BusinessTest, ASecondUserIsRefusedAndTouchesNothing) {
    // The first business must stay alive to the end, because its rows are what refuses the second
    // one.
    const auto first = calculated(item(step));
    const QStringList before = rows(calculation);
    EXPECT_THROW(begin(unlimited(grade)), BusinessRefused);
    EXPECT_EQ(rows(calculation), before);
}

TEST_F(BusinessTest, AKilledProgramLeavesNothingLocked) {
    // Closed before the other program starts, so that it works on connections of its own and
    // killing it can't disturb those of the test.
    standard.Close();
    calculation.Close();
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    testing::Program child([&] {
        open();
        const auto business = calculated(item(step));
        // The byte tells that the computation is done. After it the program waits with its
        // business open until it is killed, so no destructor gets to tidy up.
        if (write(ready[1], "x", 1) == 1) pause();
    });
    char signal = 0;
    // Blocks until the other program has written, which saves guessing how long its computation
    // takes.
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    open();
    EXPECT_THROW(begin(item(step)), BusinessRefused);
    child.kill();
    // A server hears of it a moment later.
    EXPECT_TRUE(testing::waitFor([&] {
        try {
            return begin(item(step)) != nullptr;
        } catch (const BusinessRefused&) {
            return false;
        }
    }));
}

TEST_F(BusinessTest, ClosingWithoutSavingChangesNothing) {
    save(*calculated(item(step)));  // earlier work in the buffers
    const QStringList before = rows(standard);
    // The computed grades are thrown away by the destructor. What was saved before them must
    // survive, and the calculation database must be empty again.
    calculated(unlimited(grade)).reset();
    EXPECT_EQ(rows(standard), before);
    EXPECT_EQ(count(calculation, "A058A001"), 0);  // the copies are gone
}

// A saved business that nobody reported yet is the ground for the next one; doing it again replaces it.
TEST_F(BusinessTest, BusinessesBuildOnEachOtherInTheBuffers) {
    save(*calculated(item(step)));
    // The second run finds its own saved result and replaces it, so there is still one row for
    // each person and not two.
    save(*calculated(item(step)));
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
    save(*calculated(unlimited(grade)));
    for (const QString buffer : {"GZ_A058A001", "GZ_CAL_A058A001"}) {
        // The grade rests on the saved step, so both rows stay: two for each person, of which the
        // one for the grade is current.
        EXPECT_EQ(count(standard, buffer), 2 * due);
        EXPECT_EQ(count(standard, buffer + current), due);
        EXPECT_EQ(count(standard, buffer + current + " and Status2 like '1,8、%'"), due);
    }
    // Approval finds a saved row's computed one by its ID; filed rows keep theirs.
    const QString samePerson =
        " a inner join GZ_A058A001 b on a.B0110=b.B0110 and a.A0100=b.A0100 and a.ID=b.ID";
    // The ID has to match between GZ_ and GZ_CAL_ for both rows, and must not occur among the
    // person's filed rows, where it would meet an older wage.
    EXPECT_EQ(count(standard, "GZ_CAL_A058A001" + samePerson), 2 * due);
    EXPECT_EQ(count(standard, "A058A001" + samePerson), 0);
}

// A rise of grade brings the step that is due, so nobody may get that step from both businesses.
TEST_F(BusinessTest, AStepIsGivenOnceWhateverTheOrderOfTheBusinesses) {
    // Runs an item for those whom its rule finds now. "later" is how many of them have something
    // built on this item, "settled" how many drop out at the preparation because they no longer
    // need it.
    const auto run = [&](const QString& name, int later, int settled) {
        const auto business = begin(item(name));
        standard.Execute("select B0110,A0100 into ##chosen from A001A001 where B0110+A0100 in (" +
                         item(name).LimitExpr + ")");
        business->choose("##chosen");
        standard.Execute("drop table ##chosen");
        EXPECT_EQ(business->earlier(business->PersonScopeSql()).builtUpon.size(), later);
        EXPECT_EQ(business->InitSelectedPersons(business->PersonScopeSql()).settled.size(), settled);
        business->Calculate(business->PersonScopeSql());
        save(*business);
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
    // The rise of grade has already brought the step, so each person with a new grade is settled
    // for it, and the others alone get a new row.
    run(step, 0, graded);
    const QStringList expected = wages();
    // Empties the four buffers, so that the same two items start from the same ground in the other
    // order.
    for (const char* buffer : {"A055A001", "A058A001"})
        for (const char* kind : {"GZ_", "GZ_CAL_"}) standard.Execute(QString("delete from ") + kind + buffer);
    run(step, 0, 0);
    run(grade, 0, 0);
    EXPECT_EQ(wages(), expected);
    // The step again: the grades that were built on it go, and are done again.
    run(step, graded, 0);
    EXPECT_EQ(count(standard, "GZ_A058A001 where Status2 like '1,8、%'"), 0);
    run(grade, 0, 0);
    EXPECT_EQ(wages(), expected);
}

TEST_F(BusinessTest, ReportedPersonsWaitAndRejectedOnesStartAnew) {
    save(*calculated(item(step)));
    // First all are rejected, then one of them is marked as reported. In the other order the first
    // statement would overwrite the second.
    standard.Execute("update GZ_A055A001 set M5504='3'");
    standard.Execute("update GZ_A055A001 set M5504='2' where A0100=(select min(A0100) from GZ_A055A001)");
    const auto business = begin(unlimited(grade));
    choose(*business);
    EXPECT_EQ(business->earlier(business->PersonScopeSql()).reported.size(), 1);
    business->InitSelectedPersons(business->PersonScopeSql());
    business->Calculate(business->PersonScopeSql());
    save(*business);
    // The reported person keeps his step and gets no grade. For the others the rejected step
    // disappears and a grade stands in its place, which leaves one wage row for each.
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,8、%'"), due - 1);
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,1、%'"), 1);
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
}

TEST_F(BusinessTest, OfThosePutForwardTheItemsRuleChooses) {
    QVector<common::PersonKey> all, others;
    for (const ado::Row row : standard.Execute("select B0110,A0100,case when B0110+A0100 in (" +
                                               item(step).LimitExpr + ") then 1 else 0 end from A001A001")) {
        all << common::PersonKey{row.text(0), row.text(1)};
        // Who isn't found by the rule is kept apart, because these are the persons that the choice
        // has to name as refused.
        if (row.value(2).toInt() == 0) others << all.last();
    }
    const int chosen = int(all.size() - others.size());
    ASSERT_TRUE(chosen > 0 && !others.isEmpty());
    const auto business = begin(item(step));
    // In the first round the rule picks its persons out of everybody. In the second none of those
    // put forward fits, so the answer names the same people and the copies of the first round
    // remain.
    for (const auto& forward : {all, others}) {  // without anybody for it, the former ones stay
        EXPECT_EQ(business->choose(forward, common::Rights::everything()).size(), others.size());
        EXPECT_EQ(count(calculation, "A001A001"), chosen);
    }
}

TEST_F(BusinessTest, WithoutAnybodyLeftOthersCanStillBeChosen) {
    save(*calculated(item(step)));
    standard.Execute("update GZ_A055A001 set M5504='2'");
    const auto business = begin(unlimited(grade));
    choose(*business);
    // All of them are reported, so nobody is left to prepare. The refusal must leave no half-begun
    // state behind.
    EXPECT_THROW(business->InitSelectedPersons(business->PersonScopeSql()), std::runtime_error);
    EXPECT_TRUE(business->states().empty());
}

TEST_F(BusinessTest, WhoLacksSomethingKeepsNobodyElseFromHisWage) {
    startHeJun();
    auto business = begin(unlimited(step));
    choose(*business, {"何俊", "韩雪"});  // she is on probation and has no grade
    business->InitSelectedPersons(business->PersonScopeSql());
    const auto onPaper = [&] { return calculation.Execute(business->paperPersons()).RecordCount(); };
    // Papers depend on a computed result, and so far the rows are only prepared.
    EXPECT_EQ(onPaper(), 0);
    const QStringList lacking = business->Calculate(business->PersonScopeSql());
    ASSERT_EQ(lacking.size(), 1);
    EXPECT_TRUE(lacking[0].contains("韩雪算不出结果，请先填写人员信息：")) << lacking[0].toStdString();
    // From step 06 to 07 his amount goes from 587 to 620, and with 410 for the post the total is
    // 1030, although the other person in the same run has no result.
    EXPECT_EQ(wage(calculation, "何俊"), "23 07 620 1030");
    EXPECT_EQ(onPaper(), 1);
    EXPECT_EQ(save(*business), 1);
    // For her alone there is nobody left with a result, so the call fails and doesn't just name
    // her.
    EXPECT_ANY_THROW(business->Calculate(one("韩雪")));
    // What was saved can be printed when he is chosen again.
    choose(*business, {"何俊", "韩雪"});
    EXPECT_TRUE(business->havePapers({}));
    EXPECT_EQ(onPaper(), 1);
}

TEST_F(BusinessTest, WhoseGradeTheStandardsLackIsDueAndNamed) {
    const common::WorkTable late(standard, "Late");
    standard.Execute("create table " + late + "(B0110A0100 varchar(50),Note varchar(20))");
    // Counts those to whom the standards give no wage at all, by the return value of findLate; the
    // notes in the table aren't looked at.
    const auto withoutWage = [&] {
        return findLate(standard, item(step), common::PersonKeys(standard, item(step).LimitExpr), late);
    };
    EXPECT_EQ(withoutWage(), 0);
    for (const auto& [name, category, standard] : {std::tuple(step, civilServants, "tjGwy_zwgz_new"),
                                                   {"3、正常晋升工资", "A021", "tjJggr_gwgz_new"}}) {
        const auto found = [&, category = QString(category)] {
            return count(this->standard, "A001" + category + " where B0110+A0100 in (" +
                                             item(name, category).LimitExpr + ")");
        };
        const int persons = found();
        // The rule must find the same number before and after the standards are deleted. Who lacks
        // a standard is still due and would go unnoticed if the rule itself dropped him.
        EXPECT_GT(persons, 0) << category;
        this->standard.Execute("delete from " + QString(standard));
        EXPECT_EQ(found(), persons) << category;
    }
    // With the standards empty, the number without a wage grows from 0 to everybody who is due.
    EXPECT_EQ(withoutWage(), count(standard, "A001A001 where B0110+A0100 in (" + item(step).LimitExpr + ")"));
    const auto business = begin(item(step));
    choose(*business);
    business->InitSelectedPersons(business->PersonScopeSql());
    try {
        business->Calculate(business->PersonScopeSql());
        FAIL() << "nobody has a standard";
    } catch (const std::runtime_error& refusal) {
        EXPECT_TRUE(QString(refusal.what()).contains("标准表中没有相应的标准")) << refusal.what();
    }
}

// Half of the amounts would belong to the former grade, whether a calculation finds it or the typed cell.
TEST_F(BusinessTest, WhoCantBeComputedAgainHasNoPapersAndIsntSaved) {
    startHeJun();
    start("李梅", "E5504=2023,E5507=2024", "E5806='19',E5804='11',E5803=510,E5805=1092,C5804=1602");
    // Two modes and two ways to notice the wrong step make four rounds. The other person is saved
    // in each of them, and since her row is replaced, the count in the buffer stays at 1.
    for (const char* mode : {"ROWPAD", "CARDPAD"})
        for (const bool isFound : {true, false}) {
            BusinessSettings settings = item(step);
            settings.InitLoad = mode;
            const auto business = calculated(settings, {"何俊", "李梅"});
            const QString all = business->PersonScopeSql();
            type("何俊", "E5804='09'");  // there is none
            // For both persons the calculation goes on and names the one who failed. For him alone
            // there is no result at all, so following him throws.
            if (isFound)
                EXPECT_EQ(business->Calculate(all, CBusiness::Keep).size(), 1);
            else
                EXPECT_THROW(business->follow(one("何俊")), std::runtime_error);
            // His old papers would show the step and amount from before the typing, so only hers
            // may be printed.
            EXPECT_EQ(calculation.Execute(business->paperPersons()).RecordCount(), 1) << mode << isFound;
            EXPECT_FALSE(business->havePapers(one("何俊")));
            const CBusiness::Stored stored = business->SaveToBuffers(all);
            EXPECT_EQ(stored.count, 1);
            // Saving leaves him out by name and still stores her row.
            EXPECT_EQ(stored.uncalculated, QStringList("何俊"));
            EXPECT_EQ(count(standard, "GZ_A058A001"), 1);
            // Something else is computed at once.
            type("何俊", "E5804='08'");
            EXPECT_TRUE(business->follow(one("何俊")));
            // Step 08 of grade 23 is 422 + 7 * 33 = 653, and 410 more make 1063. The computed row
            // beside it keeps step 07, which is what the standards gave him.
            EXPECT_EQ(wage(calculation, "何俊"), "23 08 653 1063");
            EXPECT_EQ(wage(calculation, "何俊", "GZ_CAL_A058A001"), "23 07 620 1030");
            EXPECT_TRUE(business->havePapers(one("何俊")));
        }
}

TEST_F(BusinessTest, AFailureWhileSavingChangesNothing) {
    const auto business = calculated(item(step));
    const QStringList before = rows(standard), copies = rows(calculation);
    // Refuses one kind of write to a single buffer, so the saving breaks off when other tables may
    // have been written already. Both databases have to return to their former rows.
    calculation.setWriteGuard([](const QString& table, ado::Connection::Write kind) {
        return !(table.contains("GZ_CAL_A058A001") && kind == ado::Connection::Insert);
    });
    EXPECT_THROW(save(*business), ado::Error);
    EXPECT_EQ(rows(standard), before);
    EXPECT_EQ(rows(calculation), copies);
    calculation.setWriteGuard({});
    // The same business must still be usable after the failure, without preparing or computing
    // again.
    save(*business);
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
}

TEST_F(BusinessTest, AStepThatBreaksOffLeavesThePersonsWhereTheyWere) {
    const auto business = begin(item(step));
    const auto all = [&] { return business->PersonScopeSql(); };
    // Choosing, preparing and computing come twice, because the second time each of them meets
    // rows and states of the first round that a failure must bring back.
    const std::function<void()> pick = [&] { choose(*business); },
                                prepare = [&] { business->InitSelectedPersons(all()); },
                                compute = [&] { business->Calculate(all()); },
                                steps[]{
                                    pick, prepare, compute, pick, prepare, compute, [&] { save(*business); }};
    for (const auto& work : steps) {
        const QStringList before = rows(standard), copies = rows(calculation);
        const auto states = business->states(all());
        bool isDone = false;
        // Each step is repeated with the first, second, fourth, eighth write refused and so on,
        // until it makes fewer writes than that and gets through. Doubling keeps the number of
        // tries small while early and late writes are both hit.
        for (int last = 1; !isDone; last *= 2) {
            int left = last;
            // Only the one write at which the counter reaches 0 is refused, so whatever is written
            // to undo the step can pass.
            calculation.setWriteGuard([&](const QString&, ado::Connection::Write) { return --left != 0; });
            try {
                work();
                isDone = true;
            } catch (const ado::Error&) {
                EXPECT_EQ(rows(standard), before);
                EXPECT_EQ(rows(calculation), copies);
                EXPECT_EQ(business->states(all()), states);
                // A broken choice may have made ##due already. Without dropping it and setting due
                // back, the next try would fail on the existing name or use an old count.
                standard.Execute("if not object_id('tempdb..##due') is null drop table ##due");
                due = 0;
            }
            calculation.setWriteGuard({});
        }
    }
    EXPECT_EQ(business->states(all()), std::set{CBusiness::Saved});
}

TEST_F(BusinessTest, AFailureAtTheEndLeavesNothingLocked) {
    auto business = calculated(item(step));
    // The destructor can't write anything here. It must neither throw nor leave marks that would
    // keep the next business out.
    calculation.setWriteGuard([](const QString&, ado::Connection::Write) { return false; });
    business.reset();
    calculation.setWriteGuard({});
    EXPECT_NO_THROW(begin(item(step)));
}

TEST_F(BusinessTest, OrdersThatWereReportedMeanwhileAreNotOverwritten) {
    save(*calculated(item(step)));
    const auto business = calculated(unlimited(grade));
    // The mark is set when the grades are computed but not yet saved, so only a look at the
    // buffers during the saving can notice it.
    standard.Execute("update GZ_A055A001 set M5504='2' where A0100=(select min(A0100) from GZ_A055A001)");
    const CBusiness::Stored stored = business->SaveToBuffers(business->PersonScopeSql());
    EXPECT_EQ(stored.count, due - 1);
    // One person is named as changed and keeps his reported order; the others get their grade.
    EXPECT_EQ(stored.changed.size(), 1);
    EXPECT_EQ(count(standard, "GZ_A055A001 where M5504='2'"), 1);
    EXPECT_EQ(count(standard, "GZ_A055A001 where Status2 like '1,8、%'"), due - 1);
}

// Their records are only compared when somebody wrote since the persons began, one of them or all.
TEST_F(BusinessTest, AmongManyPersonsTheChangedOneIsFound) {
    const testing::Installation office(600);
    ado::Connection wages, copies;
    office.open(wages, "Wage");
    office.open(copies, "WageCalc");
    // The two connections are declared before the business, so they outlive it.
    CBusiness business({copies, wages, "SA"}, unlimited(grade));
    wages.Execute("select B0110,A0100 into ##many from A001A001");
    business.choose("##many");
    const auto work = [&](const QString& persons) {
        business.InitSelectedPersons(persons);
        business.Calculate(persons);
    };
    const QString all = business.PersonScopeSql();
    work(all);
    const int many = save(business);
    ASSERT_GT(many, 500);
    const QString first = "(select min(A0100) from GZ_A058A001)",
                  last = "select max(B0110+A0100) from A001A001";
    // The second round has another person begin again after the write. A check by the latest
    // beginning alone would then miss the change, so both rounds must name the same single person.
    for (const bool isOneLater : {false, true}) {
        // Begins everybody again, which also takes in the change of the round before, so that a
        // new write is the only difference.
        work(all);
        wages.Execute("update A058A001 set E5805=E5805+1 where left(Status,1)='1' and A0100=" + first);
        if (isOneLater) work(last);
        const CBusiness::Stored stored = business.SaveToBuffers(all);
        EXPECT_EQ(stored.count, many - 1);
        EXPECT_EQ(stored.changed.size(), 1);
    }
}

TEST_F(BusinessTest, WhoHasLeftMeanwhileIsNotSaved) {
    const auto business = calculated(unlimited(step), {"何俊", "陈志明"});
    // With another B0110 his joined key no longer exists among the persons, though his A0100 is
    // the same.
    standard.Execute("update A001A001 set B0110='0102' where A0101='何俊'");
    const CBusiness::Stored stored = business->SaveToBuffers(business->PersonScopeSql());
    EXPECT_EQ(stored.changed, QStringList("何俊"));
    EXPECT_EQ(count(standard, "GZ_A058A001"), 1);
}

TEST_F(BusinessTest, WhoWasReportedAfterTheChoiceIsNamed) {
    startHeJun();
    save(*calculated(item(step), {"何俊"}));
    const auto business = begin(unlimited(grade));
    choose(*business, {"何俊", "李梅"});
    // Marked between the choice and the preparation. His is the only order in the buffer, so no
    // condition is needed, and the other person lets the preparation go on instead of failing for
    // want of anybody.
    standard.Execute("update GZ_A055A001 set M5504='2'");
    EXPECT_EQ(business->earlier(business->PersonScopeSql()).reported, QStringList("何俊"));
    EXPECT_EQ(business->InitSelectedPersons(business->PersonScopeSql()).reported, QStringList("何俊"));
}

// Who has two current orders was due by the former one, and gets no second step by the latter.
TEST_F(ManyPersonsTest, WhoIsNotDueByHisLatestOrderIsLeftOut) {
    // One person out of those who are due gets a second current order, with a higher ID and with
    // 2026 in E5507, by which it is found again and removed.
    const QString rule = " from A001A001 where B0110+A0100 in (" + item(step).LimitExpr + ")",
                  person = standard.value("select max(B0110+A0100)" + rule).toString(),
                  own = " where B0110+A0100='" + person + "'";
    standard.Execute("select * into ##latest from A055A001" + own + " and left(Status,1)='1'");
    standard.Execute("update ##latest set ID=ID+100,E5507=2026");
    const QString add = "insert into A055A001 select * from ##latest";
    // "before" is executed ahead of the business and "after" between the choice and the
    // preparation. The answer is how many the preparation leaves out as settled.
    const auto leftOut = [&](const QString& before, const QString& after) {
        standard.Execute(before);
        const auto business = begin(item(step));
        // The version is asked for before the list is made, so a write that comes later can be
        // recognised as newer than the list.
        const QString asked = business->version();
        standard.Execute("select B0110,A0100 into ##asked" + rule);
        business->choose("##asked", asked);
        standard.Execute("drop table ##asked");
        standard.Execute(after);
        const int out = int(business->InitSelectedPersons(business->PersonScopeSql()).settled.size());
        standard.Execute("delete from A055A001" + own + " and E5507=2026");
        return out;
    };
    EXPECT_EQ(leftOut("select 1", "select 1"), 0);
    // By his former order he still gets into the list, since either of the two current orders
    // satisfies the rule. The preparation has to go by the latest.
    EXPECT_EQ(leftOut(add, "select 1"), 1);
    EXPECT_EQ(leftOut("select 1", add), 1);  // somebody else's, after the choice
}

// Who came from elsewhere may have no place in the list.
TEST_F(BusinessTest, PersonsWithoutANumberGetTheirWages) {
    // Copies are ordered and joined through other columns too, so a null ID in the main set must
    // not cost anybody his row.
    standard.Execute("update A001A001 set ID=null");
    save(*calculated(item(step)));
    EXPECT_EQ(count(standard, "GZ_A058A001"), due);
}

// A limit may ask the units, which change while the business is open, and the views of any set.
TEST_F(BusinessTest, ALimitSeesUnitsAndSetsAsTheyAreNow) {
    for (const QString condition : {"B0110 in (select B0110 from B001C001 where D0103='7')",
                                    "B0110+A0100 in (select B0110+A0100 from VIEW_A004A001)",
                                    "B0110+A0100 in (select B0110+A0100 from VIEW_A058A001_ALL)"}) {
        BusinessSettings settings = item(step);
        settings.LimitExpr = "select B0110+A0100 from A001A001 where " + condition;
        const auto business = begin(settings);
        // Changed after the business was opened and before the choice. A copy of the units from
        // the opening would find nobody, and both persons would come back as settled.
        standard.Execute("update B001C001 set D0103='7'");
        choose(*business, {"何俊", "李梅"});
        EXPECT_EQ(business->InitSelectedPersons(business->PersonScopeSql()).settled, QStringList());
    }
}

TEST_F(BusinessTest, AFormulaMayUseASetThatNoBusinessSaves) {
    startHeJun();
    // The addition is put in front of the first formula and reads A004, a set from which nothing
    // is saved. It must be available to the calculation and leave the wage as it would be without
    // it.
    standard.Execute("update ST_Formula set Formula=? + Formula where FormulaID=1",
                     {"A004.A0410 = '北京大学'\n"});
    save(*calculated(item(step), {"何俊"}));
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "23 07 620 1030");
}

// 何俊 goes from 587 to 620 with the step. In grade 22 the first wage above that is 646, in step 06; without
// the step it would be 609.
TEST_F(BusinessTest, OnlyWhatWasRejectedIsDoneAgain) {
    startHeJun();
    save(*calculated(item(step), {"何俊"}));
    save(*calculated(unlimited(grade), {"何俊"}));
    // In grade 22 he gets 646, and with 410 for the post 1056. This proves that the grade was
    // computed from the saved step with its 620.
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "22 06 646 1056");
    standard.Execute("update GZ_A055A001 set M5504='3' where Status2 like '1,8、%'");
    save(*calculated(unlimited(grade), {"何俊"}));
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "22 06 646 1056");
    // The rejected grade was replaced and the step below it was left alone, which makes two rows
    // and not three.
    EXPECT_EQ(count(standard, "GZ_A058A001"), 2);

    // A rejected step takes along what was built on it, and the officer is told.
    standard.Execute("update GZ_A055A001 set M5504='3' where Status2 like '1,1、%'");
    const auto business = begin(unlimited(step));
    // The person exists and has saved orders, but the answer covers only those who are chosen in
    // this business.
    EXPECT_EQ(business->earlier(one("何俊")).builtUpon, QStringList());  // nobody is chosen yet
    choose(*business, {"何俊"});
    EXPECT_EQ(business->earlier(one("何俊")).builtUpon, QStringList("何俊"));
    // Both orders are announced as going, the step because it was rejected and the grade because
    // it rests on it.
    EXPECT_EQ(business->earlier(one("何俊")).going.join('\n').toStdString(),
              "1、正常晋升工资（2026年1月）：1 人\n8、级别晋升工资（2026年1月）：1 人");
    standard.Execute("update GZ_A055A001 set M5504='3'");  // also where both were rejected
    EXPECT_EQ(business->earlier(one("何俊")).builtUpon, QStringList("何俊"));
    business->InitSelectedPersons(one("何俊"));
    business->Calculate(one("何俊"));
    save(*business);
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "23 07 620 1030");
    // After the step is done again the grade is gone, so one row is left.
    EXPECT_EQ(count(standard, "GZ_A058A001"), 1);
}

// Grade 23 pays 422 in its first step and 33 more in each further one; the total has 410 for the post.
TEST_F(BusinessTest, AmountsFollowWhatIsCorrectedByHand) {
    startHeJun();
    auto business = calculated(item(step), {"何俊"});
    const QString scope = business->PersonScopeSql();
    EXPECT_EQ(business->corrected(scope), QStringList());
    // Nothing has been typed, so there is nothing to compute and the answer is false.
    EXPECT_FALSE(business->follow());
    type("何俊", "E5804='08'");
    // The scope decides whose cells are looked at: the correction is there, but this condition
    // excludes him.
    EXPECT_FALSE(business->follow(scope + " and 1=0"));
    EXPECT_TRUE(business->follow(scope));
    EXPECT_EQ(wage(calculation, "何俊"), "23 08 653 1063");
    EXPECT_EQ(business->corrected(scope), QStringList("何俊"));

    // Keep computes around what was typed, and Replace throws it away. Only the second clears the
    // list of corrected persons.
    business->Calculate(scope, CBusiness::Keep);
    EXPECT_EQ(wage(calculation, "何俊"), "23 08 653 1063");
    // An approval compares with what the standards give.
    EXPECT_EQ(wage(calculation, "何俊", "GZ_CAL_A058A001"), "23 07 620 1030");
    business->Calculate(scope, CBusiness::Replace);
    EXPECT_EQ(wage(calculation, "何俊"), "23 07 620 1030");
    EXPECT_EQ(business->corrected(scope), QStringList());

    // An amount that is typed itself isn't looked up again, but the total follows it: 700 + 410 =
    // 1110.
    type("何俊", "E5805=700");  // outside the standards
    business->follow();
    EXPECT_EQ(wage(calculation, "何俊"), "23 07 700 1110");
    business->Calculate(scope, CBusiness::Replace);

    // An emptied step gives no amount, and the message has to name both the person and the field
    // that is missing.
    type("何俊", "E5804=null");
    try {
        business->follow();
        ADD_FAILURE();
    } catch (const std::exception& refusal) {
        EXPECT_TRUE(QString(refusal.what()).contains("何俊算不出结果，请先填写人员信息：“工资 – 档次”。"))
            << refusal.what();
    }
    type("何俊", "E5804='09'");  // there is none
    // The saving computes typed cells first, so it fails on a step without a standard before
    // anything reaches the buffer. A step that exists is then computed and saved in one go.
    EXPECT_THROW(save(*business), std::runtime_error);
    EXPECT_EQ(count(standard, "GZ_A058A001"), 0);
    type("何俊", "E5804='08'");
    EXPECT_EQ(save(*business), 1);
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "23 08 653 1063");
}

// Else the approval refuses what is right.
TEST_F(BusinessTest, AnEntryThatIsCorrectedAfterTheCalculationCountsForTheApprovalToo) {
    startHeJun();
    const auto business = begin(BusinessSettings::read(standard, 2, "01、职务变动", "C001", civilServants));
    choose(*business, {"何俊"});
    business->InitSelectedPersons(one("何俊"));
    // The post and its date are entered after the preparation, as the calculation needs them to
    // find grade and amounts.
    type("何俊", "A0724='12',A0707='2026-01-15'", "A007A001");
    business->Calculate(one("何俊"));
    type("何俊", "A0724='10'", "A007A001");
    business->follow();
    EXPECT_EQ(calculation.value("select E0727 from A007A001 where Status2<>''").toString(), "11")
        << "as before";
    type("何俊", "A0724='09'", "A007A001");
    business->Calculate(one("何俊"));
    // Two corrections of different kind follow the last calculation: the post is an entry that the
    // standards start from, the step is one of their results.
    type("何俊", "A0724='08'", "A007A001");
    type("何俊", "E5804='07'");
    EXPECT_EQ(save(*business), 1);
    // Both rows follow the corrected post, since each leaves 590 besides the step: 1411 - 821 and
    // 1231 - 641. The typed step 07 counts in the saved row alone; the computed one keeps 03.
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "20 07 821 1411");
    EXPECT_EQ(wage(standard, "何俊", "GZ_CAL_A058A001"), "20 03 641 1231");
}

// Else the next one would be late as well.
TEST_F(BusinessTest, AStepThatIsLateCountsFromItsOwnYear) {
    startHeJun();
    auto business = calculated(item(step), {"何俊"});
    // With the start moved to 2025, the years in E5507 and C5502 must become 2025 as well,
    // although the business runs in 2026.
    type("何俊", "A5545='2025-01-01'", "A055A001");
    business->follow();
    EXPECT_EQ(
        count(calculation, "A055A001" + current + " and E5507='2025' and C5502=2025 and B0110+A0100 in (" +
                               one("何俊") + ")"),
        1);
}

// Nobody whose wage changes for another reason loses the years for his next rise.
TEST_F(BusinessTest, OnlyARiseBeginsItsYearsAnew) {
    startHeJun();
    auto settings = BusinessSettings::read(standard, 9, "12、工作调动人员工资确定", "C001", civilServants);
    // The second round has no formulas and skips the calculation, so it shows that the preparation
    // alone leaves the years 2021 and 2024 in place too.
    for (const QString& formulas : {settings.SF_List, QString()}) {
        settings.SF_List = formulas;
        const auto business = begin(settings);
        choose(*business, {"何俊"});
        business->InitSelectedPersons(one("何俊"));
        if (!formulas.isEmpty()) business->Calculate(one("何俊"));
        EXPECT_EQ(
            count(calculation, "A055A001" + current + " and Status2<>'' and E5504='2021' and E5507='2024'"),
            1);
    }
}

TEST_F(BusinessTest, AMistypedYearIsNoStart) {
    startHeJun();
    const auto business = calculated(item(step), {"何俊"});
    type("何俊", "E5845='2062-01-01'");
    // A start decades ahead is refused outright, where a doubtful one would only be remarked upon.
    // Nobody is saved until it is corrected.
    EXPECT_THROW(business->follow(), std::runtime_error);
    EXPECT_EQ(save(*business), 0);
    type("何俊", "E5845='2026-02-01'");
    EXPECT_EQ(save(*business), 1);
}

// It's taken, since whoever types it may be right, but not without a word.
TEST_F(BusinessTest, WhatIsProbablyASlipIsTold) {
    startHeJun();
    const auto business = calculated(item(step), {"何俊"});
    EXPECT_TRUE(business->remarks(one("何俊")).doubtful.empty());
    // Each case has the typed cells, their table and the remarks expected, joined by a bar. Cells
    // stay typed from case to case, so the second one puts the start right again before grades are
    // tried.
    for (const auto& [value, table, told] :
         {std::tuple("E5845='2016-01-01'", "A058A001", "起薪时间2016年1月，计算为2026年1月"),
          {"E5845='2026-01-01'", "A058A001", ""},
          {"E5806='08'", "A058A001", "级别08，所任职务为24至17级|合计2624，原为997"},
          {"E5806='25'", "A058A001", "级别25，所任职务为24至17级|增资额-67"},
          {"E5806='22',C5801=3000", "A058A001", "合计4093，原为997"}}) {
        type("何俊", value, table);
        for (const bool isCalculated : {false, true}) {
            // Following and computing again must lead to the same remarks. Both branches are cast
            // to void because their results differ in type.
            isCalculated ? void(business->Calculate(one("何俊"))) : void(business->follow());
            const CBusiness::Remarks remarks = business->remarks(one("何俊"));
            QStringList texts;
            for (const business::Remark& each : remarks.doubtful) texts << each.text;
            EXPECT_EQ(texts.join('|'), told) << value << isCalculated;
            EXPECT_TRUE(remarks.overtaken.empty()) << value;
        }
    }
}

// The step would be that of the new standards, and the post that of the former ones.
TEST_F(BusinessTest, ARiseFromFormerStandardsIsTold) {
    startHeJun();
    // The current standard for his post becomes 480 while his wage still has 410, so his former
    // wage no longer fits the standards.
    standard.Execute("update ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE set ldbz=480 where zw='10'");
    for (const char* mode : {"ROWPAD", "CARDPAD"}) {
        BusinessSettings settings = item(step);
        settings.InitLoad = mode;
        const std::vector<business::Remark> told =
            calculated(settings, {"何俊"})->remarks(one("何俊")).doubtful;
        ASSERT_EQ(told.size(), 1) << mode;
        EXPECT_EQ(told[0].text, "原工资不是现行标准，请先办理“调整工资标准”");
    }
}

// Done after January's rise, it builds on a step too many and may take the next one.
TEST_F(BusinessTest, APostOfDecemberBelongsBeforeTheRiseOfJanuary) {
    startHeJun();
    save(*calculated(item(step), {"何俊"}));
    auto business = begin(BusinessSettings::read(standard, 2, "01、职务变动", "C001", civilServants));
    choose(*business, {"何俊"});
    business->InitSelectedPersons(one("何俊"));
    for (const auto& [post, told] :
         {std::pair("A0724='09',A0707='2026-01-15'", ""),
          std::pair("A0724='09',A0707='2025-12-15'", "2026年1月的正常晋升已经先办")}) {
        type("何俊", post, "A007A001");
        business->Calculate(one("何俊"));
        const std::vector<business::Remark> named = business->remarks(one("何俊")).overtaken;
        EXPECT_EQ(named.empty() ? QString() : named[0].text, told);
    }
}

// Who retired after it has no wage any more that comes before the rise.
TEST_F(BusinessTest, APensionFollowsTheRiseOfItsMonth) {
    // Each current order and wage gets a copy as its successor, with a higher ID and the same
    // start. The new order has another kind, '1E', and the old ones are made rises below.
    for (const auto& [set, more, values] :
         {std::tuple("A055", "A5515,A5545", "'1E',A5545"), {"A058", "E5845", "E5845"}})
        standard.Execute(
            QString("insert into %1A003(B0110,A0100,ID,Status,Status2,%2) select B0110,A0100,ID+100,"
                    "'0000000000','new',%3 from %1A003 where left(Status,1)='1'")
                .arg(set, more, values));
    standard.Execute("update A055A003 set A5515='02' where Status2<>'new'");
    // In A003 a row counts as overtaken only if the one before it starts later. Here both start on
    // the same day, so nobody may be named.
    EXPECT_TRUE(findOvertaken(standard, "A003", "n.Status2='new'").empty());
}

TEST_F(BusinessTest, ASavedResultIsShownAndCanBeGoneOnWith) {
    startHeJun();
    auto business = calculated(item(step), {"何俊"});
    type("何俊", "E5804='08'");
    save(*business);
    business.reset();

    business = begin(item(step));
    choose(*business, {"何俊"});
    // The choice alone brings back the saved row with the typed step, before any preparation, and
    // it doesn't count as work that is still to be saved.
    EXPECT_EQ(wage(calculation, "何俊"), "23 08 653 1063");
    EXPECT_FALSE(business->HasPendingBusinessData());
    EXPECT_EQ(business->earlier(one("何俊")).saved, QStringList("何俊"));
    // Continue takes the saved row over as it is, where a new beginning would start from the
    // settled wage.
    business->InitSelectedPersons(one("何俊"), CBusiness::Continue);
    EXPECT_EQ(wage(calculation, "何俊"), "23 08 653 1063");
    // Still only the step counts as corrected, so its amount follows the next correction.
    EXPECT_EQ(business->corrected(one("何俊")), QStringList("何俊"));
    type("何俊", "E5804='05'");
    EXPECT_EQ(save(*business), 1);
    // The amount follows the second correction: 422 + 4 * 33 = 554, and 964 with the post. The
    // computed row still has the step 07 that the standards gave.
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "23 05 554 964");
    EXPECT_EQ(wage(standard, "何俊", "GZ_CAL_A058A001"), "23 07 620 1030");
    EXPECT_EQ(count(standard, "GZ_A058A001"), 1);

    business.reset();
    business = begin(item(step));
    choose(*business, {"何俊"});
    standard.Execute("update A007A001 set C0717=3 where left(Status,1)='1'");  // by a yearly check
    // A change to C0717 doesn't touch what the result rests on, so it stays usable. The changed
    // A0707 does, and the result moves from saved to outdated.
    EXPECT_EQ(business->earlier(one("何俊")).saved, QStringList("何俊"));
    standard.Execute("update A007A001 set A0707='2020-01-01' where left(Status,1)='1'");
    EXPECT_EQ(business->earlier(one("何俊")).saved, QStringList());
    EXPECT_EQ(business->earlier(one("何俊")).outdated, QStringList("何俊"));
    business->InitSelectedPersons(one("何俊"), CBusiness::Anew);
    // Beginning anew drops the saved result. The row is prepared but not computed, so it shows the
    // settled wage again.
    EXPECT_EQ(wage(calculation, "何俊"), "23 06 587 997");
}

TEST_F(BusinessTest, EachPersonHasAStateOfHisOwn) {
    startHeJun();
    start("李梅", "E5504=2023,E5507=2024", "E5806='19',E5804='11',E5803=510,E5805=1092,C5804=1602");
    const auto business = begin(item(step));
    choose(*business, {"何俊", "李梅"});
    // He alone is prepared and computed, and the other chosen person must remain without any state
    // and without cells to type into.
    business->InitSelectedPersons(one("何俊"));
    business->Calculate(one("何俊"));
    EXPECT_TRUE(business->states(one("李梅")).empty());
    EXPECT_FALSE(business->isEditable("A058", one("李梅")));
    EXPECT_TRUE(business->isEditable("A058", one("何俊")));
    EXPECT_FALSE(business->isEditable("A001", one("何俊")));  // isn't saved
    business->InitSelectedPersons(one("李梅"));
    // Preparing her later must not touch his computed row.
    EXPECT_EQ(wage(calculation, "何俊"), "23 07 620 1030");
    // She is prepared but not computed, so nothing is stored for her, and she is the one who still
    // counts as unsaved.
    EXPECT_EQ(business->SaveToBuffers(one("李梅")).count, 0);
    EXPECT_EQ(business->SaveToBuffers(one("何俊")).count, 1);
    EXPECT_EQ(business->unsaved(), 1);
    business->Calculate(one("李梅"));
    EXPECT_EQ(business->SaveToBuffers(one("李梅")).count, 1);
    EXPECT_EQ(wage(standard, "何俊", "GZ_A058A001"), "23 07 620 1030");
    // Her step goes from 11 to 12 and its amount from 1092 to 1141, which gives 1651 with 510 for
    // the post.
    EXPECT_EQ(wage(standard, "李梅", "GZ_A058A001"), "19 12 1141 1651");
}

// Items without overstate are approved and filed on the spot.
TEST_F(BusinessTest, PassedRowsSettleBehindTheCurrentOnesOrInTheirPlace) {
    BusinessSettings settings = unlimited(grade);
    settings.overstate = false;
    for (const auto filing : {Filing::Overwrite, Filing::Append}) {
        // Counted again in each round, because the filing of the first one has already changed the
        // records.
        const int records = count(standard, "A058A001"), persons = count(standard, "A058A001" + current);
        const auto business = calculated(settings);
        const QString scope = business->PersonScopeSql();
        business->SetApprovalMark(scope, true);
        EXPECT_EQ(business->File(scope, filing).count, due);
        // The mark in Status2 is gone once a row is filed, and each person still has one current
        // wage, whichever way it was filed.
        EXPECT_EQ(count(standard, "A058A001" + current + " and isnull(Status2,'')=''"), persons);
        // Overwriting leaves the number of records as it was, while appending adds one for each
        // person.
        EXPECT_EQ(count(standard, "A058A001"), records + (filing == Filing::Append ? due : 0));
        // Some had their last one in 2024 or 2025, others none since the reform: theirs begins there.
        EXPECT_EQ(
            count(standard, "A055A001" + current + " and A5515='02' and year(A5545) not in (2024,2025)"),
            due);
    }
    // Who has changes in the buffers waits for their approval.
    save(*calculated(unlimited(step)));
    const auto business = begin(settings);
    choose(*business);
    // An order in the buffer is enough here, even though nobody has reported it: an item that
    // files at once would otherwise pass it by.
    EXPECT_EQ(business->earlier(business->PersonScopeSql()).reported.size(), count(standard, "GZ_A055A001"));
}

TEST_F(BusinessTest, OnlyWhoPassedIsFiledAndOnlyOnHisOwnRecords) {
    startHeJun();
    BusinessSettings settings = unlimited(step);
    settings.overstate = false;
    const QStringList names{"何俊", "李梅", "陈志明"};
    auto business = calculated(settings, names);
    const QString scope = business->PersonScopeSql();
    business->SetApprovalMark(scope, false);
    EXPECT_EQ(business->passed(scope), QStringList());
    business->SetApprovalMark(one("何俊"), true);
    EXPECT_EQ(business->passed(scope), QStringList("何俊"));
    // A new calculation withdraws the approval, since that was given to the former result.
    business->Calculate(scope);
    EXPECT_EQ(business->passed(scope), QStringList());  // new results, to be approved anew
    business->SetApprovalMark(scope, true);
    // Sets up three cases for one filing: one person passed and is filed, one passed but her
    // record changes meanwhile, and one was refused.
    business->SetApprovalMark(one("陈志明"), false);
    EXPECT_EQ(business->passed(scope).size(), 2);

    // Meanwhile 李梅 got a newer record.
    standard.Execute("update A058A001 set E5805=E5805+1 where left(Status,1)='1' and B0110+A0100 in (" +
                     one("李梅") + ")");
    const std::string liMei = wage(standard, "李梅"), chen = wage(standard, "陈志明");
    const CBusiness::Stored stored = business->File(scope, Filing::Overwrite);
    EXPECT_EQ(stored.count, 1);
    // She is named and keeps the newer record. The refused person is neither filed nor named here.
    EXPECT_EQ(stored.changed, QStringList("李梅"));
    EXPECT_EQ(wage(standard, "何俊"), "23 07 620 1030");
    EXPECT_EQ(wage(standard, "李梅"), liMei);
    EXPECT_EQ(wage(standard, "陈志明"), chen);

    // An item may write wages without an order.
    business.reset();
    // Without A055 among the sets there is no order to carry the approval or to be filed, so both
    // must work from the wage alone.
    settings.sets = {"A058"};
    settings.SF_List = "S1,";
    business = calculated(settings, {"何俊"});
    business->SetApprovalMark(business->PersonScopeSql(), true);
    EXPECT_EQ(business->File(business->PersonScopeSql(), Filing::Append).count, 1);
    EXPECT_EQ(wage(standard, "何俊"), "23 07 620 1030");
}

// Such an item is prepared anew for each calculation, so nothing that is typed would last.
TEST_F(BusinessTest, AnItemWithoutPreparationOnlyComputes) {
    startHeJun();
    BusinessSettings settings = item(step);
    settings.datamode = false;
    const auto business = begin(settings);
    choose(*business, {"何俊"});
    // Calculated without a preparation by the caller. The second run must start from the settled
    // row again; if it built on the first result, it would reach step 08.
    for (int run = 0; run < 2; ++run) {
        business->Calculate(business->PersonScopeSql());
        EXPECT_EQ(wage(calculation, "何俊"), "23 07 620 1030");
        EXPECT_EQ(business->corrected(business->PersonScopeSql()), QStringList());
        EXPECT_FALSE(business->isEditable("A058", business->PersonScopeSql()));
    }
    EXPECT_EQ(save(*business), 1);
    // Only the computed row goes to a buffer, GZ_CAL_, and GZ_ stays empty, though the saving
    // counts one person.
    EXPECT_EQ(wage(standard, "何俊", "GZ_CAL_A058A001"), "23 07 620 1030");
    EXPECT_EQ(count(standard, "GZ_A058A001"), 0);
}

TEST_F(BusinessTest, UnitsAndStandardsAreThoseOfTheStandardDatabase) {
    standard.Execute("update sr_department set description='改名' where code='0103'");
    // The amounts are changed before the business opens, so the calculation has to take them over:
    // 999 + 410 = 1409.
    standard.Execute("update tjGwy_zwgz_new set dc07=999 where jb='23'");
    standard.Execute("create view ZZ_OWN as select jb,dc07 from tjGwy_zwgz_new");
    startHeJun();
    const auto business = calculated(item(step), {"何俊"});
    EXPECT_EQ(wage(calculation, "何俊"), "23 07 999 1409");
    EXPECT_EQ(calculation.value("select description from sr_department where code='0103'").toString(),
              "改名");
    // The view exists only in the standard database at first and must be readable from the
    // calculation with the new amount, as must the table whose columns are named by quoted
    // numbers.
    EXPECT_EQ(calculation.value("select dc07 from ZZ_OWN where jb='23'").toInt(), 999);
    EXPECT_EQ(calculation.value("select [\"07\"] from ZZ_JG_GWY_JBGZ_STANDARDTABLE where jb='23'").toInt(),
              999);
}

// An archive is for reading: its standards must not reach those who work.
TEST_F(BusinessTest, NoBusinessOpensOnAnArchive) {
    ado::createDatabase(standard, "Wage2010", ado::Use::Archive);
    ado::Connection archive;
    installation.open(archive, "Wage2010");
    // The settings come from the working database and are valid, so the refusal can only be due to
    // the archive.
    EXPECT_THROW(CBusiness({calculation, archive, "SA"}, item(step)), BusinessRefused);
}

// Rows left behind by a program that is gone hide nobody who still works.
TEST_F(BusinessTest, EachMarkIsLookedAt) {
    calculation.Execute("insert into A058A001 select top 2 * from Wage..A058A001 where left(Status,1)='1'");
    const ado::Recordset rows = calculation.Execute("select A0100 from A058A001 order by A0100");
    // The first row is marked by a program that is gone, for ##gone doesn't exist, and the second
    // by one whose table is there. Whoever looked at the first mark alone would let the business
    // begin.
    for (const auto& [row, serial] : {std::pair(0, "##gone"), std::pair(1, "##here")})
        calculation.Execute("update A058A001 set Status2=? where A0100=?",
                            {"1,1、正常晋升工资," + QString(serial), rows.at(row).text(0)});
    standard.Execute("create table ##here(k int)");
    EXPECT_THROW(begin(item(step)), BusinessRefused);
    standard.Execute("drop table ##here");
    // Nor does an approval, whose rows came along with their persons.
    calculation.Execute("update A058A001 set Status2=replace(Status2,'##gone','##SPPx')");
    // This table does exist, so the name of the mark decides here and not whether its table is
    // gone.
    standard.Execute("create table ##SPPx(k int)");
    EXPECT_NO_THROW(begin(item(step)));
}

}  // namespace
