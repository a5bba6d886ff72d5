// The layer against the same work written by hand for SQLite, on the same files:
// 20,000 persons with 8 wage rows each.
#include <sqlite3.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <cstdlib>

#include "ado/Connection.h"
#include "testing/Bench.h"
#include "tsql/Translator.h"

namespace {

constexpr int persons = 20'000, rowsEach = 8;

// Knows no tables. The hand's SQL goes to SQLite as it is, so a catalogue is needed only to
// register the functions.
struct NoTables : tsql::Catalogue {
    std::string schema(const std::string&) override { return "main"; }
    tsql::TablePtr inSchema(const std::string&, const std::string&) override { return nullptr; }
};

// SQLite's own calls, with the collation that the tables name and the settings of the layer.
class Hand {
  public:
    // Opens the files of the installation and attaches them under the schema names that the texts
    // below use. The functions are registered before any of the tables is touched, because a
    // statement that needs their collation fails without it.
    explicit Hand(const QString& folder) {
        check(sqlite3_open((folder + "/master.db").toUtf8().constData(), &db_));
        tsql::registerFunctions(db_, none_, [] { return std::string(); });
        run("attach '" + (folder + "/tempdb.db").toStdString() + "' as tempdb");
        run("attach '" + (folder + "/wage.db").toStdString() + "' as wage");
        run("attach '" + (folder + "/calc.db").toStdString() + "' as calc");
        for (const char* schema : {"main", "tempdb", "wage", "calc"}) {
            run(std::string("pragma ") + schema + ".journal_mode=truncate");
            // A negative size counts KiB, not pages: 16,000 KiB for each of the four files.
            run(std::string("pragma ") + schema + ".cache_size=-16000");
        }
        run("pragma tempdb.synchronous=off");
        run("pragma temp_store=memory");
    }
    ~Hand() { sqlite3_close(db_); }
    void run(const std::string& sql) { check(sqlite3_exec(db_, sql.c_str(), nullptr, nullptr, nullptr)); }
    sqlite3* db() { return db_; }
    // Row by row: the values of another file are never taken unseen.
    void copy(const std::string& insert, const std::string& query) {
        sqlite3_stmt *from = nullptr, *to = nullptr;
        check(sqlite3_prepare_v2(db_, query.c_str(), -1, &from, nullptr));
        check(sqlite3_prepare_v2(db_, insert.c_str(), -1, &to, nullptr));
        while (sqlite3_step(from) == SQLITE_ROW) {
            for (int i = 0; i < sqlite3_column_count(from); ++i)
                sqlite3_bind_value(to, i + 1, sqlite3_column_value(from, i));
            // Its result needn't be looked at: the reset reports an error of this step, and
            // readies the statement for the next row.
            sqlite3_step(to);
            check(sqlite3_reset(to));
        }
        // The loop also ends on an error, which finalize reports here.
        check(sqlite3_finalize(from));
        check(sqlite3_finalize(to));
    }

  private:
    void check(int code) {
        if (code == SQLITE_OK) return;
        std::fprintf(stderr, "%s\n", sqlite3_errmsg(db_));
        std::exit(1);
    }
    NoTables none_;
    sqlite3* db_ = nullptr;
};

// Makes the table in both databases but fills only Wage, which stays the default database; Calc is
// left empty.
void fill(ado::Connection& cn) {
    for (const char* database : {"Wage", "Calc"}) {
        cn.setDefaultDatabase(database);
        cn.Execute(
            "create table A058A001(B0110 varchar(20),A0100 varchar(30),ID int,Status varchar(10),Status2 "
            "varchar(200),"
            "E5845 datetime,E5803 numeric(10,2),E5804 varchar(2),E5805 numeric(10,2),E5806 varchar(2),M5803 "
            "varchar(1))");
    }
    cn.setDefaultDatabase("Wage");
    ado::Transaction transaction(cn);
    for (int p = 0; p < persons; ++p) {
        // For p=57 the unit is 0107, and the person is 16 zeros, 0107 and 0000000057: 30
        // characters, as many as A0100 is declared for.
        const QString unit = QString("01%1").arg(p % 50, 2, 10, QChar('0'));
        const QString person = unit.rightJustified(20, '0') + QString::number(p).rightJustified(10, '0');
        // IDs run from 100 to 800, and only the last row gets the Status that begins with 1.
        for (int row = 1; row <= rowsEach; ++row)
            cn.Execute("insert into A058A001 values(?,?,?,?,'',?,?,?,?,?,null)",
                       {unit, person, row * 100, row == rowsEach ? "1000000000" : "0000000000",
                        QString("%1-01-01").arg(2010 + row), 480 + row, "03", 1324.5 + row, "21"});
    }
    transaction.commit();
}

}  // namespace

// Creates an installation in a temporary folder, fills it through the layer and opens the same
// files by hand, then compares six tasks.
int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    // Declared before the connections, so the folder is removed after they are closed.
    QTemporaryDir folder;
    ado::createInstallation(folder.path(), "x");
    ado::Connection cn;
    cn.Open({folder.path(), "master", "SA", "x"});
    ado::createDatabase(cn, "Wage");
    ado::createDatabase(cn, "Calc");
    fill(cn);
    // After fill(), so that the files and their tables exist when it attaches them.
    Hand hand(folder.path());

    // Gives each person a second current row beside ID 800, so the repair finds work for all
    // 20,000.
    const auto spoil = [&] { hand.run("update wage.A058A001 set Status='1000000000' where ID=300"); };
    testing::compare(
        "repair of current rows",
        {[&] {
             // First clears all rows of persons with more than one current row; the next statement
             // marks the highest ID. The other way round, persons with rows 300 and 800 marked
             // would end with none.
             cn.Execute(
                 "update A058A001 set Status='0000000000' where B0110+A0100 in (select B0110+A0100 from "
                 "A058A001 where "
                 "left(Status,1)='1' group by B0110+A0100 having count(B0110+A0100)>1)");
             cn.Execute(
                 "update A058A001 set Status='1000000000' where ID=(select max(ID) from A058A001 d where "
                 "A058A001.B0110=d.B0110 and A058A001.A0100=d.A0100)");
         },
         spoil},
        {[&] {
             // In SQLite a concatenation doesn't inherit the collation of its columns, so it is
             // named on both sides.
             hand.run(
                 "update wage.A058A001 set Status='0000000000' where (B0110||A0100) collate TSQL in (select "
                 "(B0110||A0100) collate TSQL "
                 "from wage.A058A001 where substr(Status,1,1)='1' group by 1 having count(*)>1)");
             hand.run(
                 "update wage.A058A001 as t set Status='1000000000' where rowid in (select a.rowid from "
                 "wage.A058A001 a where "
                 "a.ID=(select max(ID) from wage.A058A001 d where a.B0110=d.B0110 and a.A0100=d.A0100))");
         },
         spoil});

    // Units 0100 to 0124 give 10,000 keys. The join below is prepared against this table, so it
    // must exist by then.
    cn.Execute("select B0110+A0100 B0110A0100 into ##k from A058A001 where ID=100 and B0110<'0125'");
    sqlite3_stmt* join = nullptr;
    // The plus before b.B0110A0100 keeps SQLite from using an index on that column for the join.
    // The statement is prepared once, outside the functions that are compared.
    sqlite3_prepare_v2(hand.db(),
                       "select a.B0110,a.A0100,a.E5805 from wage.A058A001 a join tempdb.\"##k\" b on "
                       "(a.B0110||a.A0100) collate TSQL=+b.B0110A0100 where substr(a.Status,1,1)='1'",
                       -1, &join, nullptr);
    testing::compare(
        "join of a set with a key table", {[&] {
            cn.Execute(
                "Select A.B0110,A.A0100,A.E5805 From A058A001 A inner join ##k B On "
                "A.B0110+A.A0100=B.B0110A0100 Where left(A.Status,1)='1'");
        }},
        {[&] {
            std::vector<std::string> kept;
            while (sqlite3_step(join) == SQLITE_ROW)
                for (int i = 0; i < 3; ++i)
                    kept.emplace_back(reinterpret_cast<const char*>(sqlite3_column_text(join, i)));
            sqlite3_reset(join);
        }});
    // SQLite refuses to close a connection that still has statements.
    sqlite3_finalize(join);

    testing::compare("select into of a whole set",
                     {[&] { cn.Execute("select * into ##copy from A058A001"); },
                      [&] { cn.Execute("if object_id('tempdb..##copy') is not null drop table ##copy"); }},
                     {[&] {
                          // A "create table as" would keep only the affinities of the declared
                          // types, so the columns are spelled out.
                          hand.run(
                              "begin;create table tempdb.copy(B0110 varchar(20),A0100 varchar(30),ID "
                              "int,Status varchar(10),Status2 varchar(200),"
                              "E5845 datetime,E5803 numeric(10,2),E5804 varchar(2),E5805 numeric(10,2),E5806 "
                              "varchar(2),M5803 varchar(1));"
                              "insert into tempdb.copy select * from wage.A058A001;commit");
                      },
                      [&] { hand.run("drop table if exists tempdb.copy"); }});
    hand.run("drop table if exists tempdb.copy");

    // Deletes before it inserts, so it can run again without a function that undoes it.
    testing::compare("copy of a category between the databases", {[&] {
                         ado::Transaction transaction(cn);
                         cn.Execute("delete from Calc..A058A001");
                         cn.Execute("insert into Calc..A058A001 select * from A058A001");
                         transaction.commit();
                     }},
                     {[&] {
                         hand.run(
                             "begin;delete from calc.A058A001;insert into calc.A058A001 select * from "
                             "wage.A058A001;commit");
                     }});

    ado::Connection package;
    package.OpenFile(folder.filePath("package.db"), ado::Connection::Create);
    package.Execute(
        "create table A058A001(B0110 varchar(20),A0100 varchar(30),ID int,Status varchar(10),Status2 varchar(200),"
        "E5845 datetime,E5803 numeric(10,2),E5804 varchar(2),E5805 numeric(10,2),E5806 varchar(2),M5803 varchar(1))");
    const QString insert = "insert into A058A001 values(?,?,?,?,?,?,?,?,?,?,?)",
                  all = "select * from A058A001";
    // The text of insert names no database, so cn must stand in Calc to receive the rows on their
    // way back.
    cn.setDefaultDatabase("Calc");
    testing::compare("a set into a file of its own and back",
                     {[&] {
                          // A second connection with Wage as its default, because the query names
                          // no database either and cn stands in Calc.
                          ado::Connection wage;
                          wage.OpenBeside(cn);
                          wage.setDefaultDatabase("Wage");
                          package.CopyRows(insert, wage, all);
                          cn.CopyRows(insert, package, all);
                      },
                      [&] { package.Execute("delete from A058A001"), cn.Execute("delete from A058A001"); }},
                     {[&] {
                          hand.run("attach '" + folder.filePath("package.db").toStdString() + "' as package");
                          hand.run("begin");
                          hand.copy("insert into package.A058A001 values(?,?,?,?,?,?,?,?,?,?,?)",
                                    "select * from wage.A058A001");
                          // Reads the rows of the copy before, though nothing is committed yet: a
                          // connection sees its own changes.
                          hand.copy("insert into calc.A058A001 values(?,?,?,?,?,?,?,?,?,?,?)",
                                    "select * from package.A058A001");
                          hand.run("commit");
                          // After the commit, since SQLite can't detach a file in the middle of a
                          // transaction. It frees the name for the attach of the next run.
                          hand.run("detach package");
                      },
                      [&] { package.Execute("delete from A058A001"), cn.Execute("delete from A058A001"); }},
                     3);
    cn.setDefaultDatabase("Wage");

    constexpr int asked = 5'000;
    // Must build the keys just as fill() does, or the queries find nothing.
    const auto personOf = [](int p) {
        const QString unit = QString("01%1").arg(p % 50, 2, 10, QChar('0'));
        return QVariantList{unit, unit.rightJustified(20, '0') + QString::number(p).rightJustified(10, '0')};
    };
    std::vector<QVariantList> keys;
    std::vector<std::pair<QByteArray, QByteArray>> handKeys;
    for (int p = 0; p < asked; ++p) {
        // Every third person: the last is 4,999 * 3 = 14,997, below 20,000, so each key finds its
        // 8 rows.
        keys.push_back(personOf(p * 3));
        handKeys.emplace_back(keys.back()[0].toByteArray(), keys.back()[1].toByteArray());
    }
    sqlite3_stmt* one = nullptr;
    sqlite3_prepare_v2(hand.db(), "select * from wage.A058A001 where B0110=? and A0100=?", -1, &one, nullptr);
    const QString command = "select * from A058A001 where B0110=? and A0100=?";
    testing::compare("one person's rows by key, 5,000 times", {[&] {
                         for (const QVariantList& key : keys) cn.Execute(command, key);
                     }},
                     {[&] {
                         for (const auto& [unit, person] : handKeys) {
                             // SQLITE_STATIC makes SQLite keep the pointer without copying;
                             // handKeys holds the bytes until the statement is finalized.
                             sqlite3_bind_text(one, 1, unit.constData(), int(unit.size()), SQLITE_STATIC);
                             sqlite3_bind_text(one, 2, person.constData(), int(person.size()), SQLITE_STATIC);
                             while (sqlite3_step(one) == SQLITE_ROW)
                                 for (int i = 0; i < 11; ++i) (void)sqlite3_column_text(one, i);
                             // Needed before the next key, as SQLite takes no new values for a
                             // statement that has been stepped and not reset.
                             sqlite3_reset(one);
                         }
                     }});
    sqlite3_finalize(one);
}
