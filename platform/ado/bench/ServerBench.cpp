// The layer on a database server against the same work written by hand for PostgreSQL, with plain columns:
// the statements of a wage business for 20,000 persons with 8 wage rows each.
#include <QCoreApplication>

#include "ado/Connection.h"
#include "ado/Postgres.h"
#include "ado/PostgresSetup.h"
#include "testing/Bench.h"
#include "testing/DatabaseServer.h"

namespace {

constexpr auto columns =
    "(B0110 varchar(20),A0100 varchar(30),ID int,Status varchar(10),Status2 varchar(200),E5845 datetime,"
    "E5803 numeric(10,2),E5804 varchar(2),E5805 numeric(10,2),E5806 varchar(2),M5803 varchar(1))";

// The rows come from the server itself; the layer and the hand have the same ones.
constexpr auto rows =
    " select '01'||lpad((p%50)::text,2,'0'),lpad(p::text,30,'0'),r*100,case r when 8 then '1000000000' else '0000000000' end,'',"
    "make_date(2010+r,1,1),480+r,lpad((1+p%9)::text,2,'0'),1324.5+r,lpad((1+p%27)::text,2,'0'),null "
    "from generate_series(1,20000) p,generate_series(1,8) r order by p,r";

// Numbers persons p from 1 to 20,000 and their rows r from 1 to 8. For p=10 the unit is 0110, the
// last row has ID 800 and alone a Status that begins with 1, and the two-digit codes come from p%9
// and p%27. The layer must have made wage.a058a001 before.
void fillByHand(ado::Postgres& hand) {
    hand.direct(std::string("insert into wage.a058a001") + rows);
    // The order counts: hand.calc and hand.keys are derived from hand.wage. The like clause as
    // written copies columns but neither rows nor indexes, so the indexes follow. PostgreSQL uses
    // an index on b0110||a0100 only for queries with that same expression, which is how the texts
    // below pick persons.
    hand.direct(
        "create schema hand;"
        "create table hand.wage as select * from wage.a058a001;"
        "create unlogged table hand.calc(like hand.wage);"
        "create table hand.keys as select b0110||a0100 as k from hand.wage where id=100 and b0110<'0125';"
        "create table hand.standard as select lpad(g::text,2,'0') as grade,lpad(s::text,2,'0') as step,100.0*g+s as amount "
        "from generate_series(1,27) g,generate_series(1,9) s;"
        "alter table hand.standard add primary key(grade,step);"
        "create index on hand.wage(b0110,a0100,id);create index on hand.wage((b0110||a0100),id);"
        "create index on hand.calc(b0110,a0100,id);create index on hand.calc((b0110||a0100),id)");
    // Gives the planner statistics of the tables just filled, in place of guesses.
    hand.direct("analyze");
}

}  // namespace

// Sets up one server with the same rows for the layer and the hand, then has testing::compare take
// both versions of four tasks. The later steps need the tables, the default database and the key
// table that the earlier ones leave behind.
int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    // Declared before both connections, so it is destroyed after them.
    const testing::ServerInstallation office;
    ado::createServerInstallation(office.address(), "x");
    ado::Connection cn;
    cn.Open({office.address(), "master", "SA", "x"});
    for (const char* database : {"Wage", "Calc"}) {
        ado::createDatabase(cn, database);
        cn.setDefaultDatabase(database);
        cn.Execute(QString("create table A058A001") + columns);
    }
    ado::Postgres hand(office.address(), {}, {});
    hand.direct(
        "update suite.databases set role=case name when 'Calc' then 'calculation' else 'standard' end");
    // The loop above ended with Calc as the default database, so this replaces Calc's table, now
    // that the role is set.
    cn.Execute("drop table A058A001");
    cn.Execute(QString("create table A058A001") + columns);  // as a copy of persons
    fillByHand(hand);
    cn.setDefaultDatabase("Wage");
    // Units 0100 to 0124 are half of the 50, and ID=100 takes one row of each person: 10,000 keys,
    // the same as in hand.keys.
    cn.Execute("select B0110+A0100 B0110A0100 into ##k from A058A001 where ID=100 and B0110<'0125'");
    cn.Execute(
        "create table Standard(grade varchar(2),step varchar(2),amount numeric(10,2),primary key(grade,step))");
    hand.direct("insert into wage.standard select * from hand.standard");
    // The text is captured by value, since the returned function runs after its parameter is gone.
    const auto byHand = [&](const std::string& text) { return [&hand, text] { hand.run(text); }; };
    const auto ours = [&](const QString& text) { return [&cn, text] { cn.Execute(text); }; };

    // 10,000 keys with 8 rows each make 80,000 rows to copy; the second function of each list
    // empties the target again.
    testing::compare(
        "persons copied for a business",
        {ours("insert into Calc..A058A001 select * from A058A001 where B0110+A0100 in (select "
              "B0110A0100 from ##k)"),
         ours("delete from Calc..A058A001")},
        {byHand("insert into hand.calc select * from hand.wage where b0110||a0100 in (select k from "
                "hand.keys)"),
         byHand("delete from hand.calc")});
    hand.direct("vacuum full analyze");  // each business begins with new copies

    // What a business asks before it saves: whose rows changed meanwhile.
    const auto changed = [](std::string out) {
        // A comparison with null yields null, not true, so each column also asks whether just one
        // side is null. No parentheses are needed, as "and" binds closer than "or".
        for (const char* column : {"E5845", "E5803", "E5804", "E5805", "E5806", "M5803"}) {
            const std::string a = std::string("a.") + column, b = std::string("b.") + column;
            out += " or " + a + "<>" + b + " or " + a + " is null and " + b + " is not null or " + a +
                   " is not null and " + b + " is null";
        }
        // Closes the parenthesis that the caller's text leaves open before its test of b.ID.
        return out + ")";
    };
    // The left join keeps copies without a counterpart, which the test for a null b.ID then
    // reports.
    testing::compare(
        "copies compared with their rows",
        {ours(QString::fromStdString(changed(
            "select a.B0110+a.A0100 from Calc..A058A001 a left join A058A001 b on b.B0110=a.B0110 and "
            "b.A0100=a.A0100 and b.ID=a.ID where a.B0110+a.A0100 in (select B0110A0100 from ##k) and "
            "(b.ID is null")))},
        {byHand(
            changed("select a.b0110||a.a0100 from hand.calc a left join hand.wage b on b.b0110=a.b0110 and "
                    "b.a0100=a.a0100 and b.id=a.id where a.b0110||a.a0100 in (select k from hand.keys) and "
                    "(b.id is null"))});

    // Everybody got a new row.
    testing::compare(
        "one current row each",
        {ours("update T set Status=case when T.ID=latest.ID then '1000000000' else '0000000000' end from "
              "Calc..A058A001 T inner join (select B0110+A0100 person,max(ID) ID from Calc..A058A001 where "
              "B0110+A0100 in (select B0110A0100 from ##k) group by B0110+A0100 having sum(case when "
              "left(Status,1)='1' then 1 else 0 end)<>1) latest on T.B0110+T.A0100=latest.person where "
              "T.ID=latest.ID or left(T.Status,1)='1'"),
         ours("update Calc..A058A001 set Status='1000000000' where ID=700")},
        {byHand(
             "update hand.calc t set status=case when t.id=latest.id then '1000000000' else '0000000000' end "
             "from (select b0110||a0100 person,max(id) id from hand.calc where b0110||a0100 in (select k from "
             "hand.keys) group by b0110||a0100 having sum(case when left(status,1)='1' then 1 else 0 end)<>1) "
             "latest where t.b0110||t.a0100=latest.person and (t.id=latest.id or left(t.status,1)='1')"),
         byHand("update hand.calc set status='1000000000' where id=700")});

    // Both sides do the same steps in one transaction: find the current row, fetch its codes, look
    // up the amount, add 10 and write it back. For p=10 the codes are grade 11 and step 02, the
    // amount is 1102 and the wage 1112.
    testing::compare(
        "wages worked out and written", {[&] {
            ado::Transaction all(cn);
            cn.Execute(
                "create table #w(person varchar(50) primary key,v1 int,v2 varchar(2),v3 varchar(2),v4 "
                "numeric(18,4),v5 datetime)");
            cn.Execute(
                "insert into #w(person,v1) select k.B0110A0100,(select max(t.ID) from Calc..A058A001 t where "
                "t.B0110+t.A0100=k.B0110A0100 and left(t.Status,1)='1') from ##k k");
            cn.Execute(
                "update w set v2=t.E5806,v3=t.E5804 from #w w left join Calc..A058A001 t on "
                "t.B0110+t.A0100=w.person and t.ID=w.v1");
            cn.Execute(
                "update #w set v4=(select amount from Standard where grade=v2 and "
                "step=v3),v5=cast('2026-01-01' as datetime)");
            cn.Execute("update #w set v4=v4+10");
            // Matching the ID as well as the person writes only the current row, not all eight.
            cn.Execute(
                "update t set E5805=w.v4,E5845=w.v5 from #w w inner join Calc..A058A001 t on "
                "t.B0110+t.A0100=w.person and t.ID=w.v1");
            // Within the run, so the next one can create the table again.
            cn.Execute("drop table #w");
            all.commit();
        }},
        {[&] {
            // One by one in this order. PostgreSQL has no statistics for a new temporary table
            // until "analyze w", and updates after it join on w.
            for (
                const char* text :
                {"begin",
                 "create temp table w(person text primary key,v1 int,v2 text,v3 text,v4 numeric(18,4),v5 timestamp)",
                 "insert into w(person,v1) select k,(select max(id) from hand.calc where b0110||a0100=k and "
                 "left(status,1)='1') from hand.keys",
                 "analyze w",
                 "update w set v2=t.e5806,v3=t.e5804 from hand.calc t where t.b0110||t.a0100=w.person and t.id=w.v1",
                 "update w set v4=(select amount from hand.standard where grade=v2 and step=v3),v5='2026-01-01'",
                 "update w set v4=v4+10",
                 "update hand.calc t set e5805=w.v4,e5845=w.v5 from w where t.b0110||t.a0100=w.person and t.id=w.v1",
                 "drop table w", "commit"})
                hand.run(text);
        }});
}
