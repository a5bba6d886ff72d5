/*
 * Checks how connections behave when programs, threads and other connections work on the same
 * databases: commits over two databases, locks, work tables, nested and bulk writes, logins and
 * cut connections. Most tests run twice, on a folder and on a server, by the fixture's parameter.
 * Where a second program is needed, it runs as a Program, and pipes keep both in step: one side
 * blocks in read until the other writes a byte. Wage and Calc both have a table Counter that
 * starts at 0, so equal numbers show that a transaction reached both databases or neither.
 */
#include "ado/Connection.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QFile>
#include <deque>
#include <thread>

#include "ado/Engine.h"
#include "ado/Postgres.h"
#include "ado/PostgresSetup.h"
#include "ado/tests/Office.h"
#include "testing/DatabaseServer.h"
#include "testing/Dialogs.h"

using namespace ado;

namespace {

using FolderTest = Office;
using testing::Program;

// On a folder and on a database server.
class ConnectionTest : public Office, public testing::WithParamInterface<const char*> {
  protected:
    // The parameter is a char pointer, so it is compared through a string_view, which looks at the
    // text and not at the address. On a server the installation has to exist before fill can put
    // the tables at its address.
    void SetUp() override {
        if (GetParam() == std::string_view("Folder")) return Office::SetUp();
        installation = std::make_unique<testing::ServerInstallation>();
        createServerInstallation(installation->address(), password);
        fill(installation->address());
    }

    // Another program, which runs a text when it is told.
    class Other {
      public:
        // The program starts at once but blocks in read, and it opens its connection only after
        // start() has written the byte. Until then it holds no lock and has seen nothing of the
        // databases.
        Other(const ConnectionTest& test, const char* text)
            : isOpen_(pipe(start_) == 0), program_([this, &test, text] {
                  char sign;
                  if (read(start_[0], &sign, 1) != 1) return;
                  Connection cn;
                  test.open(cn);
                  cn.Execute(text);
              }) {}
        // A pipe that could not be made is reported here, since the constructor only remembers it.
        void start() { EXPECT_TRUE(isOpen_ && write(start_[1], "x", 1) == 1); }
        int ended() { return program_.ended(); }

      private:
        // Members are initialised in the order of their declaration. The pipe and isOpen_ must
        // stay before program_, whose function reads from the pipe as soon as it runs.
        int start_[2];
        const bool isOpen_;
        Program program_;
    };

  private:
    // Stays null when the test runs on a folder. On a server it keeps the installation alive until
    // the test is over.
    std::unique_ptr<testing::ServerInstallation> installation;
};
// The function makes the end of each test's name, as in On/ConnectionTest.LongTextsRun/Server.
INSTANTIATE_TEST_SUITE_P(On, ConnectionTest, testing::Values("Folder", "Server"),
                         [](const auto& info) { return std::string(info.param); });

// A child adds 1 to both counters in one transaction after another until it is killed. The kill
// comes 0, 3.7, 7.4 and at last 40.7 milliseconds after the first reported commit, so that it
// falls on different points of a transaction.
TEST_P(ConnectionTest, KilledProgramLeavesBothDatabasesAlike) {
    // All rounds work on the same databases, so the counter may only grow. A number below that of
    // the round before would mean that a finished commit was lost.
    int least = 0;
    for (int round = 0; round < 12; ++round) {
        int committed[2];
        ASSERT_EQ(pipe(committed), 0);
        Program child([&] {
            Connection cn;
            open(cn);
            do {
                // The transaction ends with the body of the loop, before the condition writes its
                // byte. Each byte therefore stands for a transaction that is completely over.
                Transaction transaction(cn);
                cn.Execute("update Counter set n=n+1");
                cn.Execute("update Calc..Counter set n=n+1");
                transaction.commit();
            } while (write(committed[1], "", 1) == 1);
        });
        char signal;
        // Waits for the first commit, so that every round has at least one and the kill never
        // falls into the opening of the connection.
        ASSERT_EQ(read(committed[0], &signal, 1), 1);
        usleep(useconds_t(round * 3'700));
        child.kill();
        for (const int end : committed) close(end);
        Connection cn;
        open(cn);
        // The new connection comes right after the kill, so it must cope with whatever the dead
        // program left half done.
        const int standard = cn.value("select n from Counter").toInt();
        EXPECT_EQ(standard, cn.value("select n from Calc..Counter").toInt());
        EXPECT_GE(standard, least);
        least = standard;
    }
    // Without this, equal zeros in all rounds would pass too.
    EXPECT_GT(least, 0);
}

// Each program reads the number and writes it back plus one, in both databases. The sum of 8 * 12
// = 96 comes out only if no two transactions started from the same number.
TEST_P(ConnectionTest, EightProgramsWriteAtOnceAndLoseNothing) {
    constexpr int programs = 8, rows = 12;
    // A deque builds each Program in place and never moves those it already has, so running
    // programs stay where they are.
    std::deque<Program> children;
    for (int p = 0; p < programs; ++p)
        children.emplace_back([&] {
            Connection cn;
            open(cn);
            for (int i = 0; i < rows; ++i) {
                Transaction transaction(cn);
                // The hints ask for a lock that lasts from this read to the end of the
                // transaction. If two programs both read 5, both would write 6 and one step would
                // be lost.
                const int n = cn.value("select n from Counter With(TABLOCK,HOLDLOCK)").toInt();
                // The name ##w is shared by all programs, and a second create is refused while it
                // exists. It is therefore dropped before the commit, which lets the next program
                // in.
                cn.Execute("create table ##w(n int)");
                cn.Execute("update Calc..Counter set n=?", {n + 1});
                cn.Execute("update Counter set n=?", {n + 1});
                cn.Execute("drop table ##w");
                transaction.commit();
            }
        });
    for (Program& child : children) EXPECT_EQ(child.ended(), 0);
    Connection cn;
    open(cn);
    EXPECT_EQ(cn.value("select n from Counter").toInt(), programs * rows);
    EXPECT_EQ(cn.value("select n from Calc..Counter").toInt(), programs * rows);
}

// One has all files for itself, while another program wants them in its own order.
TEST_P(ConnectionTest, ALargeTransactionFindsItsTime) {
    constexpr int rows = 10;
    // Both programs do the same work and differ only in the kind of transaction and in the pause.
    // The statements go to Wage, to the work tables and to Calc in turn, so each transaction needs
    // all of them.
    const auto write = [&](Connection::Writes kind, useconds_t pause) {
        Connection cn;
        open(cn);
        for (int i = 0; i < rows; ++i) {
            Transaction transaction(cn, kind);
            cn.Execute("update Counter set n=n+1");
            cn.Execute("create table ##w(n int)");
            cn.Execute("update Calc..Counter set n=n+1");
            cn.Execute("drop table ##w");
            transaction.commit();
            usleep(pause);
        }
    };
    // The child rests 20 milliseconds between its transactions and this program only 1, so the two
    // keep meeting. Neither may fail, and 2 * 10 steps must be counted.
    Program child([&] { write(Connection::Everything, 20'000); });
    write(Connection::Large, 1'000);
    EXPECT_EQ(child.ended(), 0);
    Connection cn;
    open(cn);
    EXPECT_EQ(cn.value("select n from Counter").toInt(), 2 * rows);
    {
        // This kind of transaction also goes back when it ends without a commit. The 0 must vanish
        // from Wage, which then agrees with Calc again at 20.
        const Transaction givenUp(cn, Connection::Large);
        cn.Execute("update Counter set n=0");
    }
    EXPECT_EQ(cn.value("select n from Calc..Counter").toInt(), cn.value("select n from Counter").toInt());
}

TEST_P(ConnectionTest, WorkTablesLiveAsLongAsTheirOwner) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    Program child([&] {
        Connection cn;
        open(cn);
        cn.Execute("create table [##GZ_9_调动] (run bit null)");
        // After its message the child sleeps with the connection open, so the work table keeps its
        // owner until the kill.
        if (write(ready[1], "x", 1) == 1) pause();
    });
    char sign;
    ASSERT_EQ(read(ready[0], &sign, 1), 1);
    Connection cn;
    open(cn);
    const QString asked = "select name from tempdb..sysobjects where name='##GZ_9_调动'";
    EXPECT_EQ(cn.Execute(asked).RecordCount(), 1);
    // Other programs see the table and its name is taken for them as well, which lets programs use
    // such a table as a sign to each other.
    EXPECT_EQ(numberOf([&] { cn.Execute("create table [##GZ_9_调动] (run bit null)"); }), tsql::Refused);
    child.kill();
    // A server hears of it a moment later.
    EXPECT_TRUE(testing::waitFor([&] { return cn.Execute(asked).RecordCount() == 0; }));

    // The same with an owner in this very program. After a proper Close the table is gone at once,
    // so there is no waiting as after the kill.
    Connection other;
    open(other);
    other.Execute("create table ##mine(a int)");
    EXPECT_EQ(cn.Execute("select * from ##mine").RecordCount(), 0);
    other.Close();
    EXPECT_EQ(numberOf([&] { cn.Execute("select * from ##mine"); }), tsql::Refused);
}

// Both programs make a work table, and the transaction here has looked among the work tables
// before it writes there. The other program comes in between the look and the write, and still
// neither of them may fail.
TEST_P(ConnectionTest, ProgramsThatMakeWorkTablesWaitForEachOther) {
    Other other(*this, "create table ##theirs(a int)");
    Connection cn;
    open(cn);
    Transaction transaction(cn);
    // This read has to come before start(), because it makes the transaction a reader of the work
    // tables before the other one writes.
    cn.Execute("if object_id('tempdb..##ours') is null select 1 x");
    other.start();
    usleep(200'000);  // by now the other program wants to commit
    cn.Execute("create table ##ours(a int)");
    transaction.commit();
    EXPECT_EQ(other.ended(), 0);
}

// The child holds an uncommitted change of Counter while this program fills a work table from the
// same Counter.
TEST_P(ConnectionTest, WorkTablesDontWaitForThoseWhoWriteTheDatabases) {
    int written[2], done[2];
    ASSERT_EQ(pipe(written), 0);
    ASSERT_EQ(pipe(done), 0);
    Program child([&] {
        Connection cn;
        open(cn);
        Transaction transaction(cn);
        cn.Execute("update Counter set n=n+1");
        char sign;
        // The commit waits for the byte in done. If either call fails, the transaction ends
        // without a commit and its change goes back.
        if (write(written[1], "x", 1) == 1 && read(done[0], &sign, 1) == 1) transaction.commit();
    });
    char sign;
    ASSERT_EQ(read(written[0], &sign, 1), 1);
    Connection cn;
    open(cn);
    // This kind can begin although somebody else is writing Counter, but it may change work tables
    // only. The update below is refused, and the transaction can still be committed afterwards.
    Transaction transaction(cn, Connection::WorkTables);
    cn.Execute("select n into ##chosen from Counter");
    EXPECT_EQ(numberOf([&] { cn.Execute("update Counter set n=9"); }), tsql::Refused);
    transaction.commit();
    ASSERT_EQ(write(done[1], "x", 1), 1);
    EXPECT_EQ(child.ended(), 0);
    // The row was chosen before the child committed its 1, so the work table has the 0 from
    // before.
    EXPECT_EQ(cn.value("select n from ##chosen").toInt(), 0);
}

// The types decide what is stored, so a kept translation must not outlive its table.
TEST_P(ConnectionTest, WritesFollowTheTableThatIsThere) {
    // The new table has the same name and columns, but a changes from datetime to varchar and the
    // order of the columns is turned round.
    Other other(*this, "drop table T create table T(a varchar(20),b int)");
    Connection cn;
    open(cn);
    // The same two texts run each time, and only the type of column a differs. A datetime gives
    // 2006-07-01, while a varchar keeps 2006.7.1 as it was written.
    const auto written = [&] {
        cn.Execute("delete from T");
        cn.Execute("insert into T(a) values('2006.7.1')");
        return cn.Execute("select a from T").text("a");
    };
    cn.Execute("create table T(b int,a datetime)");
    EXPECT_EQ(written(), "2006-07-01");
    other.start();
    EXPECT_EQ(other.ended(), 0);
    EXPECT_EQ(written(), "2006.7.1");
    {
        // Here the table changes within a transaction of the same connection and changes back when
        // that ends without a commit. What was learned about types inside must not be used after
        // it.
        Transaction transaction(cn);
        cn.Execute("drop table T create table T(a datetime,b int)");
        EXPECT_EQ(written(), "2006-07-01");
    }
    EXPECT_EQ(written(), "2006.7.1");
}

TEST_P(ConnectionTest, ColumnsAreThoseOfNow) {
    Other other(*this, "alter table T add b int drop table U drop table ##U");
    Connection cn;
    open(cn);
    cn.Execute("create table T(a int) create table U(a int) create table ##U(a int) create table V(a int)");
    // Every call asks inside a transaction that has already written to V and that goes back at the
    // end, so V stays empty. A minus sign stands for a table that was not found, as in the
    // database No, which does not exist.
    const auto columns = [&] {
        const Transaction transaction(cn);
        cn.Execute("insert into V values(1)");
        QStringList out;
        for (const QString table : {"T", "[dbo].[U]", "tempdb..[##U]", "No..T"})
            out << cn.Columns(table).value_or(QStringList("-")).join(',');
        return out;
    };
    EXPECT_EQ(columns(), QStringList({"a", "a", "a", "-"}));
    {
        const Transaction undone(cn);
        cn.Execute("alter table T add c int");
        // Each call opens and rolls back an inner transaction. Asking twice shows that the first
        // rollback did not lose column c, which belongs to the outer one.
        EXPECT_EQ(columns()[0], "a,c");  // within it another one goes back
        EXPECT_EQ(columns()[0], "a,c");
    }
    other.start();
    EXPECT_EQ(other.ended(), 0);
    // Column c went with the transaction undone, and b came from the other program. That program
    // also dropped U and ##U, though the work table was made by this connection.
    EXPECT_EQ(columns(), QStringList({"a,b", "-", "-", "-"}));
}

// A server compares them as they are while they have none.
TEST_P(ConnectionTest, KeysOfPersonsMayGetCapitalLetters) {
    Connection cn;
    open(cn);
    cn.Execute("create table P(B0110 varchar(20),A0100 varchar(30),n int)");
    cn.Execute("insert into P values('01a','1',1)");
    // Keys are compared without regard to capital letters: the row with 01a and 1 is found as
    // 01A1. The sum of n tells which rows were found, 1 for the first and 1 + 2 = 3 with the
    // second.
    const auto found = [&] { return cn.value("select sum(n) from P where B0110+A0100='01A1'").toInt(); };
    EXPECT_EQ(found(), 1);
    {
        Transaction undone(cn);
        cn.Execute("insert into P values('01A','1',2)");
        EXPECT_EQ(found(), 3);
    }
    EXPECT_EQ(found(), 1);
    // The child changes n from 1 to 2, writes the key as 01A and adds a row with 01a and n = 4.
    // Afterwards the sum must be 2 + 4 = 6 over two rows, whose keys differ only in their
    // capitals.
    Program child([&] {
        Connection other;
        open(other);
        Transaction all(other);
        other.ReadRows("select n from P", {}, [](const Recordset&) {});
        other.Execute("update P set n=n+1");
        other.Execute("update P set B0110=upper(B0110)");
        other.Execute("insert into P values('01a','1',4)");
        all.commit();
    });
    EXPECT_EQ(child.ended(), 0);
    int read = 0;
    // The rows may arrive in several portions, so the counts are added up.
    cn.ReadRows("select n from P where B0110='01A'", {},
                [&](const Recordset& some) { read += some.RecordCount(); });
    EXPECT_EQ(read, 2);
    // Without statistics the planner reads all rows for each person.
    if (isServerAddress(server))
        EXPECT_EQ(
            textOf(Postgres(server, {}, {})
                       .run("select count(*)>0 from pg_stats where tablename like 'p~_lower~_%' escape '~'")
                       .get(),
                   0, 0),
            "t");
    // The same question is asked within a transaction, where the keys written by the other program
    // must be found as well.
    Transaction all(cn);
    EXPECT_EQ(found(), 6);
    all.commit();
}

TEST_P(ConnectionTest, TextWithASlipDoesNothing) {
    Connection cn;
    open(cn);
    // If the misspelt word were taken for an alias of the table, the statement would have no
    // condition and delete every row.
    EXPECT_EQ(numberOf([&] { cn.Execute("delete from Counter wher"); }), tsql::Refused);
    EXPECT_EQ(cn.Execute("select n from Counter").RecordCount(), 1);
}

TEST_P(ConnectionTest, LongTextsRun) {
    Connection cn;
    open(cn);
    cn.Execute("create table T(B0110 varchar(9),A0100 varchar(9),n int) insert into T values('01','7',1)");
    QStringList keys, sum;
    // Of the 5000 conditions only the one with 7 fits the row, so a text cut short or a condition
    // left out could show.
    for (int i = 0; i < 5000; ++i) keys << QString("(B0110='01' and A0100='%1')").arg(i);
    for (int i = 0; i < 300; ++i) sum << "isnull(n,0)";
    // Each search in the results of the last one.
    QString found = "select B0110+A0100 from T";
    // Each round puts the text so far into a new search, which ends in 30 levels. All of them find
    // the same single row as long as its n is 1.
    for (int i = 0; i < 30; ++i)
        found = "select B0110+A0100 from T where n=1 and B0110+A0100 in (" + found + ")";
    // The row has n = 1, so 300 summands give 300.
    EXPECT_EQ(cn.value("select " + sum.join('+') + " from T where " + keys.join(" or ")).toInt(), 300);
    EXPECT_EQ(cn.value("select count(*) from T where B0110+A0100 in (" + found + ")").toInt(), 1);
    // The inner searches ask for n = 1 in the table that is being changed, so they must see it as
    // it was before the statement.
    cn.Execute("update T set n=2 where B0110+A0100 in (" + found + ")");
    EXPECT_EQ(cn.value("select n from T").toInt(), 2);
}

TEST_F(FolderTest, WhatCannotBeOpenedSaysWhy) {
    const QString here = folder();
    Connection cn;
    // The password is right but for its capital letters, which count here. In the name of the
    // database they don't, as the last line of the test shows.
    EXPECT_EQ(numberOf([&] { cn.Open({here, "Wage", "SA", "GE'HEIM;"}); }), tsql::LoginFailed);
    EXPECT_EQ(numberOf([&] { cn.Open({here, "Wage", "nobody", ""}); }), tsql::LoginFailed);
    // The login is right and only the database is unknown, which gives another number than a
    // failed login.
    EXPECT_EQ(numberOf([&] { cn.Open({here, "Wages", "SA", "ge'heim;"}); }), tsql::Refused);
    EXPECT_EQ(numberOf([&] { cn.Open({here + "/none", "Wage", "SA", ""}); }), tsql::NotReached);
    EXPECT_EQ(numberOf([&] { cn.OpenFile(here + "/standards.mdb"); }), tsql::NotReached);
    // The failed attempt must not leave a new empty file behind, which would look like a database
    // the next time.
    EXPECT_FALSE(QFile::exists(here + "/standards.mdb"));
    QFile damaged(here + "/damaged.mdb");
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly));
    damaged.write(QByteArray(8192, 'x'));
    damaged.close();
    EXPECT_EQ(numberOf([&] { cn.OpenFile(damaged.fileName()); }), tsql::NotReached);
    damaged.resize(0);  // what a failed copy leaves
    // SQLite takes a file of no length for a new, empty database, so without a check of its own
    // this one would open.
    EXPECT_EQ(numberOf([&] { cn.OpenFile(damaged.fileName()); }), tsql::NotReached);
    // None of the failures may leave the connection half open. The same object must then be able
    // to open properly.
    EXPECT_EQ(cn.State(), 0);
    cn.Open({here, "WAGE", "SA", "ge'heim;"});
}

TEST_F(FolderTest, FullDiskLosesTheTransactionAndNothingElse) {
    Connection cn;
    open(cn);
    cn.Execute("create table T(a varchar(4000))");
    // The limit on pages plays the full disk. With pages of 4096 bytes 30 of them have room for
    // 122,880 bytes, while the 40 rows need 160,000.
    files(Engine::ofInstallation(folder())).direct("pragma wage.max_page_count=30");
    const QString much(4000, 'x');
    const auto fill = [&] {
        Transaction transaction(cn);
        // Calc is not limited and is written first. Its 77 has to go back as well when the rows
        // for Wage find no room.
        cn.Execute("update Calc..Counter set n=77");
        for (int i = 0; i < 40; ++i) cn.Execute("insert into T values(?)", {much});
        transaction.commit();
    };
    EXPECT_EQ(numberOf(fill), tsql::NotReached);
    EXPECT_EQ(cn.value("select count(*) from T").toInt(), 0);
    EXPECT_EQ(cn.value("select n from Calc..Counter").toInt(), 0);
    // One short row still fits, so the connection must be usable after the failure. It is found by
    // a parameter in small letters, whose quote is not doubled as in the text.
    cn.Execute("insert into T values('O''Neill')");
    EXPECT_EQ(cn.value("select a from T where a=?", {"o'neill"}).toString(), "O'Neill");
}

TEST_P(ConnectionTest, TransactionsNestAndRollBackByThemselves) {
    Connection cn, second;
    open(cn);
    open(second, "Calc");
    {
        Transaction outer(cn);
        cn.Execute("update Counter set n=1");
        {
            // The inner transaction belongs to another connection and ends without a commit. Its 2
            // goes back while the outer one is still open and later commits its 1.
            Transaction inner(second);
            second.Execute("update Counter set n=2");
        }
        EXPECT_EQ(second.value("select n from Counter").toInt(), 0);
        outer.commit();
    }
    EXPECT_EQ(cn.value("select n from Counter").toInt(), 1);
    // Nobody commits this transaction, so Close has to take it back and the table must not exist
    // afterwards.
    cn.BeginTrans();
    cn.Execute("create table [a]]b '](n int)");
    cn.Close();
    // Inside brackets a closing bracket is doubled, and inside a text a quote is doubled. Both
    // statements therefore name the table a]b ' and the answer is null because it is gone.
    EXPECT_EQ(second.value("select object_id('Wage..[a]]b '']')").isValid(), false);
}

TEST_P(ConnectionTest, RecordsetsKeepTheirRows) {
    Connection cn;
    open(cn);
    cn.Execute("create table T(ID int,[Name] varchar(10),D datetime,M numeric(8,2) default 5)");
    // M is left out and gets its default of 5. The next row gives null in so many words and keeps
    // it.
    cn.Execute("insert into T(ID,D) values(7,'2006-7-1')");
    cn.Execute("insert into T values(8,'LI',null,null)");
    const Recordset rows = cn.Execute("select * from T order by ID");
    cn.Execute("drop table T");
    // The table is dropped by now, so the rows must have been taken over completely. Columns are
    // found without regard to capital letters, as d for D.
    EXPECT_EQ(rows.RecordCount(), 2);
    EXPECT_EQ(rows.date("d"), QDateTime(QDate(2006, 7, 1), QTime(0, 0)));
    EXPECT_EQ(rows.number("M"), 5);
    EXPECT_TRUE(rows.at(1).isNull("D"));
    // Two rows have the numbers 0 and 1, so 2 is the first one past the end.
    EXPECT_THROW(rows.at(2), Error);
}

TEST_P(ConnectionTest, ManyRowsAreWrittenAllOrNone) {
    Connection cn;
    open(cn);
    cn.Execute("create table T(k int primary key,a varchar(9),n numeric(8,2),d datetime)");
    const QString insert = "insert into T values(?,?,?,?)";
    cn.WriteRows(insert,
                 {{1, "a", QVariant(), "2006.7.1"}, {2, QVariant(), 1.239, QVariant()}, {3, "c", 5, ""}});
    // The types change from row to row: a number goes into the text column and a text into the
    // key. Each value has to be converted by its column, not by the type that the first row had.
    cn.WriteRows(insert, {{4, 4.0, "4.5", QVariant()}, {"5", "5", 5, QDate(2006, 7, 1)}});  // mixed types
    QStringList rows;
    for (const Row row : cn.Execute("select * from T order by k"))
        rows << row.text("a") + "|" + row.text("n") + "|" + row.text("d");
    // Nulls read as empty texts, 1.239 is rounded to two places, and an empty text as a date
    // becomes 1900-01-01. The number 4.0 in the text column reads 4.
    EXPECT_EQ(rows, QStringList({"a||2006-07-01", "|1.24|", "c|5|1900-01-01", "4|4.5|", "5|5|2006-07-01"}));

    rows.clear();
    // There is one recordset for each set of parameters, in the order given. Key 9 has no row but
    // keeps its place with an empty recordset.
    for (const Recordset& found : cn.ExecuteEach("select a from T where k=?", {{3}, {9}, {1}}))
        rows << (found.RecordCount() == 1 ? found.text("a") : "-");
    EXPECT_EQ(rows, QStringList({"c", "-", "a"}));

    // Row 6 would be fine, but key 1 is taken, so neither row may stay.
    EXPECT_EQ(numberOf([&] { cn.WriteRows(insert, {{6, "", 0, ""}, {1, "", 0, ""}}); }), tsql::DuplicateKey);
    // The statement runs twice and each time adds 1 to all keys, so 1 to 5 become 3 to 7. On the
    // way a key may take a number that its neighbour is just leaving.
    cn.WriteRows("update T set k=k+?", {{1}, {1}});
    // The guard says which writes are allowed, here all but inserts. The delete below goes through
    // under the same guard.
    cn.setWriteGuard([](const QString&, Connection::Write kind) { return kind != Connection::Insert; });
    EXPECT_EQ(numberOf([&] { cn.WriteRows(insert, {{9, "", 0, ""}}); }), tsql::PermissionDenied);
    cn.WriteRows("delete from T where k=?", {{3}, {4}});
    // Keys 5, 6 and 7 are left, so 5 * 10 + 3 = 53. Had row 6 of the refused write stayed, there
    // would be four rows and 54.
    EXPECT_EQ(cn.value("select min(k)*10+count(*) from T").toInt(), 53);

    cn.setWriteGuard({});
    // These texts would change or break the statement if they were pasted in without care: the
    // word NULL, an empty text, outer spaces, quotes, braces, and what looks like a parameter.
    const QStringList texts{"NULL", "", " a ", "\"\\,{}'", "\n$1"};
    std::vector<QVariantList> given;
    for (const QString& text : texts) given.push_back({text});
    cn.WriteRows("insert into T(k,a) values((select max(k)+1 from T),?)", given);  // sees the rows before
    // The second round has its own keys from 100 to 104, after 8 to 12 from the first. Ordered by
    // key, the texts must therefore come out twice in the same order.
    for (size_t i = 0; i < given.size(); ++i) given[i].prepend(int(i) + 100);
    cn.WriteRows("insert into T(k,a) values(?,?)", given);
    QStringList kept;
    for (const Row row : cn.Execute("select a from T where k>7 order by k")) kept << row.text(0);
    EXPECT_EQ(kept, texts + texts);
}

TEST_P(ConnectionTest, AFileFromElsewhereBringsInNothingButData) {
    const QString path = parent.filePath("package");
    Connection cn, package;
    open(cn);
    cn.Execute("create table T(k int,n numeric(8,2),d datetime,t varchar(20),b image)");
    package.OpenFile(path, Connection::Create);
    package.Execute("create table T(k int,n numeric(8,2),d datetime,t varchar(20),b image)");
    const QString insert = "insert into T values(?,?,?,?,?)", all = "select * from T";
    package.WriteRows(insert,
                      {{1, 1.25, "2006.7.1", "a", QByteArray("\0\xff", 2)}, {2, 3, {}, "2006-07-01", {}}});
    // The rows are read from the package with one statement and written here with the other. The
    // two connections are of different kinds when the test runs on a server.
    cn.CopyRows(insert, package, all);
    const Recordset rows = cn.Execute("select * from T order by k");
    EXPECT_EQ(rows.at(0).text(1) + "|" + rows.at(0).text(2) + "|" + rows.at(1).text(3),
              "1.25|2006-07-01|2006-07-01");
    // The length is given because the first byte is zero, where a plain C string would end.
    EXPECT_EQ(rows.at(0).value(4).toByteArray(), QByteArray("\0\xff", 2));
    EXPECT_TRUE(rows.at(1).isNull(2));

    // SQLite keeps any value in any column, and a view in place of a table may run what it likes.
    const auto refused = [&](const char* change) {
        // The file is changed past the connection package, which stays open. The copy is then
        // tried on what the file has become.
        const auto file = Engine::ofFile(path, Connection::ReadWrite);
        files(file).direct(change);
        return numberOf([&] { cn.CopyRows(insert, package, all); });
    };
    EXPECT_EQ(refused("update T set k='x' where k=2"), tsql::CannotConvert);
    // This puts the key right again and spoils the date instead, so only the date can be the
    // reason for the refusal.
    EXPECT_EQ(refused("update T set k=2,d='soon' where k='x'"), tsql::CannotConvert);
    EXPECT_EQ(refused("alter table T rename to U"), tsql::Refused);
    EXPECT_EQ(refused("create view T as select * from U"), tsql::Refused);
    // Only the two rows of the first copy are there. The refused ones left nothing, not even the
    // good row that came with a bad one.
    EXPECT_EQ(cn.value("select count(*) from T").toInt(), 2);
}

TEST_P(ConnectionTest, AnArchiveTakesTablesAndKeepsThemAsTheyAre) {
    Connection cn;
    open(cn);
    createDatabase(cn, "Old", Use::Archive);
    // A select into makes the table together with its rows, which is the way into an archive.
    // After that every change of it is refused, even though the same login made it.
    cn.Execute("create table T(n int) insert into T values(1) select * into Old..T from T");
    for (const char* change : {"update Old..T set n=2", "insert into Old..T values(2)", "delete from Old..T",
                               "alter table Old..T add m int", "drop table Old..T"})
        EXPECT_EQ(numberOf([&] { cn.Execute(change); }), tsql::PermissionDenied) << change;
    EXPECT_EQ(cn.value("select n from Old..T").toInt(), 1);
}

TEST_P(ConnectionTest, BorrowedTablesAreReadWhereTheyAreAndNeverChanged) {
    Connection wage, calc;
    open(wage);
    open(calc, "Calc");
    const auto number = [&] { return calc.value("select n from Counter").toInt(); };
    wage.Execute("update Counter set n=7");
    EXPECT_EQ(number(), 0);
    {
        // While this object lives, Counter on calc means the table in Wage. Calc's own Counter is
        // hidden and not touched.
        const Borrowed borrowed(calc, {"Counter"}, "Wage");
        // A second loan of the same table begins and ends at once. It must not end the first one,
        // as the next line checks.
        std::make_unique<Borrowed>(calc, QStringList("Counter"), "Wage").reset();
        EXPECT_EQ(number(), 7);
        wage.Execute("alter table Counter add own int");
        EXPECT_EQ(calc.Columns("Counter"), wage.Columns("Counter"));
        // The list has forms in which the table to change is named only by an alias, since the
        // refusal must not depend on how it is written.
        for (const char* change :
             {"update Counter set n=8", "insert into Counter values(8)", "delete from Counter",
              "update c set n=8 from Counter c", "drop table Counter",
              "delete c from Counter c inner join Counter d on d.n=c.n"})
            EXPECT_EQ(numberOf([&] { calc.Execute(change); }), tsql::Refused) << change;
        // The owner can still write, and the 9 is seen at once, so nothing was copied when the
        // loan began.
        wage.Execute("update Counter set n=9");
        EXPECT_EQ(number(), 9);
    }
    // After the loan the name means Calc's own table again, still with its 0, and it can be
    // written without reaching Wage.
    EXPECT_EQ(number(), 0);
    calc.Execute("update Counter set n=1");
    EXPECT_EQ(wage.value("select n from Counter").toInt(), 9);
}

TEST_P(ConnectionTest, VersionsOfTablesTellWhetherSomebodyWrote) {
    Connection cn, calc;
    open(cn);
    open(calc, "Calc");
    QString known = cn.versionOf({"Counter"});
    // The exchange keeps the new version and gives back the old one to compare. Each call thus
    // moves the starting point, and a second one without a write in between says false.
    const auto isNew = [&] { return std::exchange(known, cn.versionOf({"Counter"})) != known; };
    calc.Execute("update Counter set n=5");
    // Neither a write to the table of the same name in Calc nor reading Counter into a work table
    // counts as a write to it.
    cn.Execute("select n into ##seen from Counter");
    EXPECT_FALSE(isNew());
    // A write counts even if all values stay the same, as with n=n. The last text empties the
    // table and fills it again, which must be noticed too.
    for (const char* change :
         {"update Counter set n=n", "insert into Counter values(1)", "delete from Counter where n=1",
          "delete from Counter insert into Counter values(0)"}) {
        cn.Execute(change);
        EXPECT_TRUE(isNew()) << change;
    }
    EXPECT_FALSE(isNew());
    {
        Transaction several(cn);
        for (int n = 1; n < 3; ++n) {
            cn.Execute("update Counter set n=?", {n});
            // Within a transaction each write gives a new version, without waiting for the commit.
            EXPECT_TRUE(isNew()) << n;
        }
        several.commit();
    }
    // The commit may or may not give another version, so the answer is thrown away and only the
    // starting point is set.
    isNew();
    EXPECT_FALSE(isNew());
    {
        const Transaction givenUp(cn);
        cn.Execute("update Counter set n=8");
        // Remembers a version from inside a transaction that is given up. It must not be valid
        // afterwards, or somebody would go on using the 8 that never came to stay.
        isNew();
    }
    EXPECT_TRUE(isNew());
    Program child([&] {
        Connection other;
        open(other);
        other.Execute("update Counter set n=3");
    });
    EXPECT_EQ(child.ended(), 0);
    EXPECT_TRUE(isNew());
}

// In China clocks went forward at midnight of this day.
TEST(Dates, AreKeptOnDaysWithoutMidnight) {
    // The C library reads the variable only when tzset is called, so both must come before the
    // first date.
    qputenv("TZ", "Asia/Shanghai");
    tzset();
    const QTemporaryDir folder;
    Connection cn;
    cn.OpenFile(folder.filePath("dates.db"), Connection::Create);
    cn.Execute("create table T(D datetime)");
    cn.Execute("insert into T values(?)", {QDate(1949, 5, 1)});
    // This moment does not exist on the local clock. As a plain date or as a time, the day must
    // come back and not the evening before.
    cn.Execute("insert into T values(?)", {QDateTime(QDate(1949, 5, 1), QTime(0, 0))});
    for (const Row row : cn.Execute("select D from T")) {
        EXPECT_TRUE(row.date("D").isValid());
        EXPECT_EQ(row.text("D"), "1949-05-01");
    }
}

TEST_P(ConnectionTest, ThreadsWaitForEachOtherWhateverTheyAsk) {
    Connection cn;
    open(cn);
    // Both threads use the same connection: this one reads while the other asks for properties of
    // a database and changes a login.
    std::thread reader([&] {
        for (int i = 0; i < 300; ++i) EXPECT_EQ(cn.value("select n from Counter").toInt(), 0);
    });
    for (int i = 0; i < 300; ++i) EXPECT_FALSE(isArchive(cn, "Calc"));
    // The old and the new password are the same, so the change runs in full and later logins still
    // work.
    Logins(cn).changePassword("SA", password, password);
    reader.join();
}

TEST_P(ConnectionTest, LoginsAreChangedByThoseWhoMay) {
    Connection cn, li;
    open(cn);
    // An empty password is refused even to those who may add logins, and below also to somebody
    // who changes his own.
    EXPECT_EQ(numberOf([&] { Logins(cn).add("LI", ""); }), tsql::Refused);
    Logins(cn).add("LI", "alt");
    // The login was added as LI and opens as li: capital letters don't count in names.
    li.Open({server, "Wage", "li", "alt"});
    EXPECT_EQ(numberOf([&] { Logins(li).changePassword("LI", "alt", ""); }), tsql::Refused);
    Logins(li).changePassword("LI", "alt", "neu");
    EXPECT_EQ(numberOf([&] { Logins(li).changePassword("SA", "", "x"); }), tsql::PermissionDenied);
    // The password is empty here too, but the answer is about permission, so the right is looked
    // at first.
    EXPECT_EQ(numberOf([&] { Logins(li).add("WANG", ""); }), tsql::PermissionDenied);
    EXPECT_EQ(numberOf([&] { li.Open({server, "Wage", "LI", ""}); }), tsql::LoginFailed);
    li.Open({server, "Wage", "LI", "neu"});
    // This guard goes by the table, whatever kind of write it is.
    li.setWriteGuard([](const QString& table, Connection::Write) { return table != "Counter"; });
    EXPECT_EQ(numberOf([&] { li.Execute("update Counter set n=9"); }), tsql::PermissionDenied);
    EXPECT_EQ(li.value("select n from Counter").toInt(), 0);
}

// Only a server lets them work side by side.
TEST_P(ConnectionTest, WhoWritesOneCategoryLeavesTheOthersAlone) {
    Connection cn;
    open(cn);
    cn.Execute(
        "create table A058A001(n int) create table A058A002(n int) insert into A058A002 values(0)"
        "create table KEPT_A058A001(n int) create table SR_PNO(PNumber int)");
    int written[2], done[2];
    ASSERT_EQ(pipe(written), 0);
    ASSERT_EQ(pipe(done), 0);
    Program child([&] {
        Connection colleague;
        open(colleague);
        // The colleague names the category A001 for this transaction and keeps it open, with a row
        // written, until the byte in done arrives.
        Transaction transaction(colleague, "A001");
        colleague.Execute("insert into A058A001 values(1)");
        char sign;
        if (write(written[1], "x", 1) == 1 && read(done[0], &sign, 1) == 1) transaction.commit();
    });
    char sign;
    ASSERT_EQ(read(written[0], &sign, 1), 1);
    const bool isServer = isServerAddress(server);
    // In a folder the colleague has to finish first, or the writes below would wait for a program
    // that itself waits for this one. On a server it is let go only after the commit here.
    if (!isServer) ASSERT_EQ(write(done[1], "x", 1), 1);
    cn.Execute("insert into SR_PNO values(1)");
    Transaction transaction(cn, "A002");
    cn.Execute("update A058A002 set n=n+1");
    cn.Execute("select n into ##seen from A058A002");
    cn.Execute("insert into KEPT_A058A001 values(1)");  // of somebody who came from there
    // On a server a table of another category is refused. In a folder the update goes through,
    // which gives 0.
    EXPECT_EQ(numberOf([&] { cn.Execute("update A058A001 set n=9"); }), isServer ? long(tsql::Refused) : 0L);
    transaction.commit();
    if (isServer) ASSERT_EQ(write(done[1], "x", 1), 1);
    EXPECT_EQ(child.ended(), 0);
    // The update in a folder changed the colleague's row but added none, so the count is 1 in both
    // cases.
    EXPECT_EQ(cn.value("select count(*) from A058A001").toInt(), 1);
}

TEST_P(ConnectionTest, AfterACutANewLoginWorks) {
    if (!isServerAddress(server)) GTEST_SKIP() << "nothing to cut";
    Connection cn, second;
    open(cn);
    open(second);
    // Ends all sessions on this database except the one that asks, so both connections are lost
    // without their doing.
    const auto cut = [&] {
        Postgres(server, {}, {})
            .direct(
                "select pg_terminate_backend(pid) from pg_stat_activity where datname=current_database() and "
                "pid<>pg_backend_pid()");
    };
    {
        Transaction transaction(cn);
        cn.Execute("update Counter set n=7");
        cut();
        const auto error = refusal([&] { cn.Execute("update Counter set n=8"); });
        ASSERT_TRUE(error);
        EXPECT_EQ(error->number(), tsql::NotReached);
        EXPECT_TRUE(error->text().contains("重新登录"));
        // The commit must fail as well. If it passed quietly, the caller would believe that the 7
        // had been kept.
        EXPECT_EQ(numberOf([&] { transaction.commit(); }), tsql::NotReached);
    }
    // This connection was idle during the cut and learns of it only with its next statement.
    EXPECT_EQ(numberOf([&] { second.Execute("select n from Counter"); }), tsql::NotReached);
    for (Connection* each : {&cn, &second}) open(*each);
    // The 7 was not committed when the session ended, so the server took it back.
    EXPECT_EQ(cn.value("select n from Counter").toInt(), 0);
    second.Execute("update Counter set n=1");
    EXPECT_EQ(cn.value("select n from Counter").toInt(), 1);
    cut();
    // Closing must not fail just because the session is already gone.
    second.Close();
    open(cn);  // also for who hears of it only now
    EXPECT_EQ(cn.value("select n from Counter").toInt(), 1);
}

}  // namespace
