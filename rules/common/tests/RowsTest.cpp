// Rules over the rows of the sample installation.
#include <gtest/gtest.h>

#include "common/Categories.h"
#include "common/Changes.h"
#include "common/CodeBook.h"
#include "common/CurrentRows.h"
#include "common/PersonSets.h"
#include "common/Procedures.h"
#include "common/Records.h"
#include "common/SetRights.h"
#include "common/Tables.h"
#include "testing/Installation.h"

using namespace common;

namespace {

// GoogleTest builds a new fixture for each test, so the connection and both keys are set up again
// before every body. The tests work on the persons found in one and two, and count(), broken() and
// current() read through cn, past the classes under test.
class Rows : public testing::Test {
  protected:
    void SetUp() override {
        // Bodies call procedures such as VQXP_IO_TRANS and VQX_HTSJ by name through Execute and
        // Call, so the registration comes before the first statement.
        registerProcedures();
        installation.open(cn);
        // The order by ID makes the choice repeatable. Two persons must exist, as the second row
        // is read without asking for the count.
        const ado::Recordset first = cn.Execute("select top 2 B0110,A0100 from A001A001 order by ID");
        one = {first.at(0).text(0), first.at(0).text(1)};
        two = {first.at(1).text(0), first.at(1).text(1)};
    }
    // The text goes straight behind "from", so a caller may add a where clause to the table and
    // pass the values of its question marks.
    int count(const QString& sql, const QVariantList& parameters = {}) {
        return cn.value("select count(*) from " + sql, parameters).toInt();
    }
    // Persons with other than one current row.
    int broken(const QString& table) {
        // Each row whose Status begins with 1 adds 1 to its person's sum, and having keeps the
        // sums 0, 2 and above. A person without any rows forms no group and isn't counted.
        return cn
            .Execute("select B0110 from " + table +
                     " group by B0110,A0100 having sum(case when left(Status,1)='1' then 1 else 0 end)<>1")
            .RecordCount();
    }
    // Tells one row even if several are current, so a test that cares about uniqueness asks
    // broken() as well. Without a current row the text is empty.
    QString current(const PersonKey& person) {
        return cn
            .value("select ID from A058A001 where left(Status,1)='1' and B0110=? and A0100=?",
                   {person.unit, person.person})
            .toString();
    }
    // Members are destroyed in reverse order: cn goes before the installation that opened it.
    testing::Installation installation;
    ado::Connection cn;
    PersonKey one, two;
};

TEST_F(Rows, RepairLeavesOneCurrentRowAndTouchesNobodyElse) {
    // Read before the damage: afterwards all rows of this person look current and the right one
    // couldn't be told.
    const QString last = current(one);
    cn.Execute("update A058A001 set Status='1000000000' where A0100=?", {one.person});
    cn.Execute("update A058A001 set Status='0000000000' where A0100=?", {two.person});
    // Two has lost his current row by now, so this marks neither him nor one. The second digit is
    // there to show whether a repair rewrites the Status of people who were in order.
    cn.Execute("update A058A001 set Status='1100000000' where left(Status,1)='1' and A0100<>?", {one.person});
    // Lower case and a trailing blank must still lead to A058A001.
    clsModifyStatus(cn).doModify("a001 ");
    EXPECT_EQ(broken("A058A001"), 0);
    EXPECT_EQ(current(one), last);
    // Would be 0 if the repair had set every current row to plain 1000000000.
    EXPECT_GT(count("A058A001 where Status='1100000000'"), 0);
}

TEST_F(Rows, RecordsKeepTheirOrderAndOneCurrentRow) {
    Records wages(cn, SetTable("A058", "A001"));
    const int id = wages.add(one, {{"E5804", "07"}});
    EXPECT_EQ(current(one).toInt(), id);
    // The new row needs a number strictly between its neighbours; the bounds below expect it
    // within the 100 before id.
    const int between = wages.insertBefore(one, id);
    EXPECT_GT(between, id - 100);
    EXPECT_LT(between, id);
    // Moves the inserted row right up to id, so that no whole number is left between the two for
    // the next insertion.
    wages.update(one, between, {{"ID", id - 1}});
    wages.insertBefore(one, id);  // no room: the rows behind move up
    EXPECT_EQ(cn.Execute("select ID from A058A001 where A0100=? group by ID having count(*)>1", {one.person})
                  .RecordCount(),
              0);
    // Takes away the current row itself. Another row has to become current, or this person's sum
    // in broken() would be 0.
    wages.remove(one, current(one).toInt());
    EXPECT_EQ(broken("A058A001"), 0);
}

TEST_F(Rows, CopiesTakeThePlaceOfCurrentRows) {
    Records wages(cn, SetTable("A058", "A001"));
    const QString ofOne = "A058A001 where A0100=? and ", last = current(one);
    // The second digit and Status2 are set here so that the checks below can tell what a copy
    // inherits: it keeps the digit but not the mark.
    cn.Execute("update A058A001 set Status='1100000000',Status2='mark' where A0100=? and left(Status,1)='1'",
               {one.person});
    const int before = count("A058A001");
    EXPECT_EQ(wages.copyForAll("select '" + one.joined() + "'"), 1);
    EXPECT_EQ(count("A058A001"), before + 1);
    // The copy is numbered 500 above the row it replaces, which leaves room for insertions between
    // them.
    EXPECT_EQ(current(one).toInt(), last.toInt() + 500);
    EXPECT_EQ(count(ofOne + "Status='1100000000' and isnull(Status2,'')=''", {one.person}), 1);
    // The source keeps its number and second digit and loses only the first: 1100000000 turns into
    // 0100000000.
    EXPECT_EQ(count(ofOne + "Status='0100000000' and ID=?", {one.person, last}), 1);

    // A former row has the number that the copy would get.
    wages.makeCurrent(one, last.toInt());
    wages.copyForAll("select '" + one.joined() + "'");
    EXPECT_GT(current(one).toInt(), last.toInt() + 500);
    EXPECT_EQ(broken("A058A001"), 0);
}

TEST_F(Rows, PersonsComeWithTheNextNumberAndGoFromAllSets) {
    Records persons(cn, SetTable("A001", "A001"));
    // Read before addPerson, which uses this number up and leaves the next one in the table.
    const qint64 number = cn.value("select PNumber from Sr_PNO").toLongLong();
    const PersonKey fresh = persons.addPerson("0101", {{"A0101", "新来的"}});
    // Twenty digits that end in the unit, then the number filled up to ten: number 123 gives
    // ...01010000000123, thirty characters in all.
    EXPECT_EQ(fresh.person, "00000000000000000101" + QString::number(number).rightJustified(10, '0'));
    EXPECT_EQ(cn.value("select PNumber from Sr_PNO").toLongLong(), number + 1);
    EXPECT_EQ(cn.value("select A0101 from A001A001 where A0100=? and Status='1000000000'", {fresh.person})
                  .toString(),
              "新来的");
    // Not in a place that somebody has revoked meanwhile.
    const int before = count("A001A001");
    // The unit is refused in the first call and the department in the second. The count afterwards
    // shows that neither left a row behind.
    EXPECT_THROW(persons.addPerson("0199"), common::PlaceGone);
    EXPECT_THROW(persons.addPerson("0101", {{"E0122", "010199"}}), common::PlaceGone);
    EXPECT_EQ(count("A001A001"), before);
    // Called on the main set, yet the wages in A058A001 have to go too.
    persons.removePerson(one);
    EXPECT_EQ(count("A001A001 where A0100=?", {one.person}) + count("A058A001 where A0100=?", {one.person}),
              0);
}

TEST_F(Rows, SetsTravelBetweenTheDatabases) {
    ado::Connection calculation;
    installation.open(calculation, "WageCalc");
    // A ## table is visible to other sessions as long as the one that made it stays open, which is
    // how the calculation connection can read the keys that cn selected.
    cn.Execute("select B0110,A0100 into ##some from A001A001 where A0100=?", {one.person});
    // With 1 at the end the rows go from Wage to the calculation database; the call further down
    // passes 0 and brings the buffer back.
    calculation.Execute("VQXP_IO_TRANS 'Wage','A001','##some',1");
    EXPECT_EQ(calculation.value("select count(*) from A001A001").toInt(), 1);
    EXPECT_EQ(calculation.value("select count(*) from A058A001").toInt(),
              count("A058A001 where A0100=?", {one.person}));

    calculation.Execute("insert into GZ_A058A001 select * from A058A001 where left(Status,1)='1'");
    calculation.Call("WageCalc..VQXP_IO_TRANS", {"Wage", "A001", "##some", 0});
    EXPECT_EQ(count("GZ_A058A001"), 1);

    // Shown twice, the buffer's row stands once in its set.
    cn.Execute("update GZ_A058A001 set ID=9900,Status2='1,x,##s'");
    // Counted before the loop, so a second round that inserted again would give before + 2.
    const int before = count("A058A001");
    for (int i = 0; i < 2; ++i)
        cn.Execute("Exec VQX_HTSJ 'Select B0110+A0100 From ##some','A055,A058,','A001'");
    EXPECT_EQ(count("A058A001"), before + 1);
    // The buffer's row has taken over as the current one, under the number it had in the buffer.
    EXPECT_EQ(current(one), "9900");
    // The mark is the one that Status2 got above, and only the row that carries it may go. The
    // former row has to be current again afterwards.
    cn.Execute("VQXP_DelBusinessData  'A055A001|A058A001|',0,'##some','1,x,##s','##w'");
    EXPECT_EQ(count("A058A001"), before);
    EXPECT_EQ(broken("A058A001"), 0);
}

TEST_F(Rows, CopiesFollowWhatChangedSince) {
    ado::Connection calculation;
    installation.open(calculation, "WageCalc");
    const common::PersonSets sets(calculation, "Wage", "A001");
    const common::PersonKeys everybody(calculation, "select B0110+A0100 from Wage..A001A001");
    // Joins the first seven columns of each row into one text. The fixed order makes two tables
    // with equal rows give equal lists.
    const auto content = [&](const QString& table) {
        QStringList out;
        for (const ado::Row row :
             calculation.Execute("select * from " + table + " order by B0110,A0100,ID")) {
            QStringList values;
            for (int i = 0; i < 7; ++i) values << row.text(i);
            out << values.join('|');
        }
        return out;
    };
    // A first full copy, so that the later calls have something to compare with.
    sets.fetch(everybody);
    // Contains a question mark of its own. Each statement built with it therefore takes the person
    // twice, and the last one repeats its condition to take two values as well.
    const QString last = "(select max(ID) from A025A001 where A0100=?)";
    for (
        const QString& change :
        {"update A025A001 set A2520=null where A0100=? and ID=" + last,
         "insert into A025A001(B0110,A0100,ID,A2520) select B0110,A0100,ID+7,'2' from A025A001 where A0100=? "
         "and ID=" +
             last,
         "delete from A025A001 where A0100=? and ID<" + last,
         QString("delete from A025A001 where A0100=? and A0100=?")}) {
        const QStringList before = content("Wage..A025A001");
        cn.Execute(change, {one.person, one.person});
        // Proves that the statement hit something; otherwise the comparison after the fetch would
        // hold without any work done.
        EXPECT_NE(content("Wage..A025A001"), before) << change.toStdString();
        // In turn a changed value, an added row, the loss of all rows but the last and the loss of
        // every row have to arrive.
        sets.fetch(everybody);
        EXPECT_EQ(content("A025A001"), content("Wage..A025A001")) << change.toStdString();
    }
}

TEST_F(Rows, SetsTravelIntoPackages) {
    ado::Connection package;
    package.OpenFile(installation.folder() + "/package", ado::Connection::Create);
    package.Execute("create table A058A001(a0100 varchar(30),E5805 numeric(10,2),E5845 datetime,Other int)");
    copyRows(cn, "A058A001", package, "A058A001", "A0100=?", {one.person});
    // Count, sum and latest date together show that no row is missing and that numbers and dates
    // keep their values on the way.
    const QString sums = "select count(*),sum(E5805),max(E5845) from A058A001 where A0100=?";
    const ado::Recordset sent = package.Execute(sums, {one.person}), kept = cn.Execute(sums, {one.person});
    for (int i = 0; i < 3; ++i) EXPECT_EQ(sent.at(0).text(i), kept.at(0).text(i));
    // Two empty tables would agree as well, so there must be more than one row.
    EXPECT_GT(sent.at(0).integer(0), 1);
}

TEST_F(Rows, BuffersStayLikeTheirSet) {
    const SetTable table("A025", "A001");
    EXPECT_TRUE(ensureSetBuffers(cn, table));
    // The main set has no buffers, and false is how callers learn to skip it.
    EXPECT_FALSE(ensureSetBuffers(cn, table.main()));
    // One call has to extend the set and its calculation table alike, as rows travel between them.
    addSetColumn(cn, table, "A2599", "varchar(2)");
    EXPECT_EQ(columnsOf(cn, table.name()), columnsOf(cn, table.calculation()));
}

TEST_F(Rows, CodesAndRightsOfTheUser) {
    CodeBook book(cn);
    // The code's kind is found in spite of lower case and a trailing blank.
    EXPECT_EQ(book.description("ax ", "1"), "男");
    EXPECT_EQ(book.description("UM", "010101"), "办公室");
    EXPECT_FALSE(book.knows("AX", "9"));

    ado::Connection wang;
    installation.open(wang, "Wage", "WANG");
    cn.Execute("update SM_User_Privileges set T_Priv2='(''A025'')' where UserName='WANG'");
    // Built after the privileges were changed, and before the two updates that depend on them.
    // A058 isn't in the list and is refused, A025 is and passes. Both set a column to itself, so
    // only the right decides.
    const SetRights rights(wang);
    EXPECT_THROW(wang.Execute("update A058A002 set E5804=E5804"), ado::Error);
    wang.Execute("update A025A002 set A2520=A2520");
}

// Pensions have no 基本工资 that would tell the increase.
TEST_F(Rows, AnIncreaseFollowsWhatTheApproverCorrects) {
    for (const auto& [category, field] : {std::pair("A003", "I5807"), {"A023", "C5877"}}) {
        const SetTable wages("A058", category);
        // Columns by position: 0 and 1 are the person, 2 the ID, 3 the wage field, 4 the increase.
        const ado::Recordset found =
            cn.Execute("select top 1 B0110,A0100,ID," + QString(field) + ",E5881 from " + wages.name() +
                       " where left(Status,1)='1' and " + field + ">0");
        const RowKey row{{found.row().text(0), found.row().text(1)}, int(found.row().integer(2))};
        // The mark makes the row one that is being approved, so the writes below name the approver
        // as their writer.
        cn.Execute("update " + wages.name() + " set Status2='1,x,##SPP1' where A0100=? and ID=?",
                   {row.person.person, row.id});
        const QVector<Change> written = writeChanges(
            cn, category, {{row, *findField(cn, field), found.row().value(3), found.row().number(3) + 100}},
            Writer::Approver);
        // Reads the row again at each call, so it sees what the last write stored.
        const auto increase = [&] {
            return Records(cn, wages).read(row.person, row.id).row().number("E5881");
        };
        EXPECT_EQ(increase(), found.row().number(4) + 100) << category;
        // What writeChanges returns is enough to undo it: reversed, it also brings back the
        // increase that followed.
        writeChanges(cn, category, reversed(written), Writer::Approver);
        EXPECT_EQ(increase(), found.row().number(4)) << category;
    }
}

TEST_F(Rows, OnlyTheApproverChangesWhatIsBeingApproved) {
    cn.Execute("update A058A001 set Status2='1,正常晋升,##SPP1' where left(Status,1)='1' and A0100=?",
               {one.person});
    const RowKey row{one, current(one).toInt()};
    const QVariant before = cn.value("select E5805 from A058A001 where B0110=? and A0100=? and ID=?",
                                     {one.unit, one.person, row.id});
    const Change change{row, *findField(cn, "E5805"), before, 1};
    // Without a writer named, the change is refused because of the mark in Status2.
    EXPECT_THROW(writeChanges(cn, "A001", {change}), std::runtime_error);
    // Total and increase in one number: a change that reaches both shows twice, one that reaches
    // only the increase shows once.
    const auto amounts = [&] {
        const ado::Recordset found = Records(cn, {"A058", "A001"}).read(one, row.id);
        return found.row().number("C5804") + found.row().number("E5881");
    };
    const double whole = amounts();
    const Change shown{rowAt(cn, {"A058", "A001"}, one, row.id), change.field, before, 1};
    const QVector<Change> written = writeChanges(cn, "A001", {shown}, Writer::Approver);
    // From 587 to 1, for example, total and increase each fall by 586, so the sum falls by 1172.
    EXPECT_EQ(amounts(), whole - 2 * (before.toDouble() - 1));  // 基本工资 and 增资额 follow
    writeChanges(cn, "A001", reversed(written), Writer::Approver);
    EXPECT_EQ(amounts(), whole);
    // So does the increase of an order that was built on it.
    const int former = row.id - 100;
    cn.Execute("update A058A001 set Status2='1,正常晋升,##SPP1' where A0100=? and ID=?",
               {one.person, former});
    const Change below{{one, former},
                       change.field,
                       cn.value("select E5805 from A058A001 where A0100=? and ID=?", {one.person, former}),
                       1};
    const QVector<Change> both = writeChanges(cn, "A001", {below}, Writer::Approver);
    // The current row's own total stays. Its increase is measured from the former row, so it grows
    // by as much as that one lost, which is why the difference counts once here.
    EXPECT_EQ(amounts(), whole + below.before.toDouble() - 1);
    writeChanges(cn, "A001", reversed(both), Writer::Approver);
    EXPECT_EQ(amounts(), whole);
    writeChanges(cn, "A001", {change}, Writer::Approver);
    // Nobody is copied while his current row is being approved. Of the two persons in the next
    // call only the second gets a row, so the result is 1.
    EXPECT_EQ(Records(cn, {"A058", "A001"}).copyForAll("select '" + one.joined() + "'"), 0);
    const QString bothKeys = "select '" + one.joined() + "' union select '" + two.joined() + "'";
    EXPECT_EQ(Records(cn, {"A058", "A001"}).addForAll(bothKeys, {{"E5805", 1}}), 1);
    EXPECT_EQ(current(one).toInt(), row.id);
    EXPECT_THROW(requireDecided(cn, "A001", one), std::runtime_error);
    requireDecided(cn, "A001", two);
}

TEST_F(Rows, AUserIsOfferedBuiltCategoriesAndSetsThatHeMaySee) {
    const Rights wang = Rights::read(cn, "WANG");
    QStringList found;
    for (const Category& category : personCategories(cn, wang)) found << category.id;
    // Joined behind the person categories in the same list; the star marks those of posts.
    for (const Category& category : unitCategories(cn))
        found << category.id + (category.isOfPosts ? "*" : "");
    EXPECT_EQ(found.join(' '), "A002 A024 C001 C902*");
    cn.Execute("update sr_builtcollect set systemused='1101111111' where setid='A004'");
    cn.Execute("update sr_builtcollect set ordersame=0 where setid='A058'");
    // Takes the user and his rights as they were read at the start; only the use differs between
    // the two calls.
    const auto sets = [&](SetUse use) {
        QString out;
        for (const NamedSet& set : shownSets({&cn, "WANG", wang, "A002"}, use)) out += set.id + " ";
        return out;
    };
    EXPECT_EQ(sets(SetUse::Records), "A001 A058 A025 A030 A055 ");
    // A004 with the value set above belongs to this use but not to Records.
    EXPECT_EQ(sets(SetUse::WageQuery), "A001 A058 A004 A025 A030 A055 ");
}

}  // namespace
