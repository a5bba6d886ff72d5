/*
 * Runs whole wage businesses with the standards and formulas of the installation and compares the
 * new records with figures worked out by hand. A test copies persons with fetch, sets their former
 * record with start, enters new posts with appoint where it needs them, and then calls prepare and
 * compute in this order. fetch also sets type, which the other helpers build their table names
 * from, so it has to come first. prepare opens the new records and fills the person table that
 * compute takes its keys from. The results are read back through current or rows as plain lines of
 * text.
 */
#include "business/StandardRunner.h"

#include <gtest/gtest.h>

#include "common/Changes.h"
#include "common/Procedures.h"
#include "testing/Installation.h"

namespace {

// Businesses run in the calculation database, after the persons were copied there.
class StandardRunnerTest : public testing::Test {
  protected:
    // The results depend on this day: with March 2026 as the present, a regular rise is paid from
    // 2026-01-01. The time is set by a free function and outlives the fixture, so TearDown has to
    // reset it. Tests that need a later day set it again themselves.
    void SetUp() override {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
        installation.open(cn, "WageCalc");
    }
    void TearDown() override { ado::setServerTime({}); }

    // Copies the named persons of one category from Wage into the calculation database. "select
    // into" creates ##Chosen and fails while it still exists, so a test that fetches again on the
    // same connection has to drop it in between. What is to be changed in Wage for the copy must
    // be changed before this call. The names are put between quotes as they are and must not
    // contain one.
    void fetch(const QString& category, const QStringList& names) {
        type = category;
        cn.Execute("select B0110,A0100 into ##Chosen from Wage..A001" + category + " where A0101 in ('" +
                   names.join("','") + "')");
        cn.Call("VQXP_IO_TRANS", {"Wage", category, "##Chosen", 1});
    }
    // Overwrites the current records of a person, those whose Status begins with 1, in A055 and
    // A058. Call it before prepare: afterwards the new record of the business is the current one,
    // and the former one would stay as it was. Both lists go into a SET clause, so neither may be
    // empty.
    void start(const QString& name, const QString& order, const QString& wage) {
        const QString who = " where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from A001" +
                            type + " where A0101='" + name + "')";
        cn.Execute("update A055" + type + " set " + order + who);
        cn.Execute("update A058" + type + " set " + wage + who);
    }
    // What personnel enters before a business begins.
    void appoint(const QString& name, const QString& set, const QString& fields, const QString& values) {
        // The earlier rows are closed first, so that the new one is the only current row of the
        // set. It gets the fixed ID 900; a test that enters several posts renumbers each row
        // before it enters the next. values is put into the statement as text and has to bring its
        // own quotes.
        const QString table = set + type, key = "(select A0100 from A001" + type + " where A0101=?)";
        cn.Execute("update " + table + " set Status='0000000000' where A0100=" + key, {name});
        cn.Execute("insert into " + table + "(B0110,A0100,ID,Status," + fields +
                       ") select B0110,A0100,900,'1000000000'," + values + " from A001" + type +
                       " where A0101=?",
                   {name});
    }
    // Takes in everybody who was fetched, whether due or not; the tests check LimitExpr
    // separately. sets names the tables that get new records, with %1 for the category: for A001
    // the default becomes "A055A001|A058A001|". A business that changes a post adds the table of
    // the posts.
    void prepare(const QString& id, const QString& item, const QString& sets = "A055%1|A058%1|") {
        runner.BusinessId = id;
        runner.BusinessItemName = item;
        runner.TypeId = type;
        runner.PersonTable = common::workTable("Persons");
        runner.PrepareBusinessData("select B0110+A0100 from A001" + type, QString(sets).replace("%1", type));
    }
    // column becomes part of the statement, because a column name can't be a parameter; item and
    // category are bound.
    QString settings(const QString& item, const char* column) {
        return cn
            .value(QString("select %1 from GZ_BusinessItem where BIName=? and Typeid=?").arg(column),
                   {item, type})
            .toString();
    }
    // Builds the keys anew from the person table on each call. A person deleted from that table
    // after prepare is therefore left out of the next run. ##Keys of an earlier run has to go
    // first, as "select into" can't write into an existing table.
    void compute(const QString& list) {
        cn.Execute("if exists(select name from tempdb..sysobjects where name='##Keys') drop table ##Keys");
        cn.Execute("select B0110+A0100 B0110A0100 into ##Keys from " + runner.PersonTable);
        runner.RunStandardsAndFormulas(list, type, "##Keys");
    }
    // Why something can't be computed; empty when it can.
    QString complaint(const QString& list) {
        try {
            compute(list);
            return {};
        } catch (const std::exception& error) {
            return QString::fromUtf8(error.what());
        }
    }
    // The rows of a query, one line each.
    QStringList rows(const QString& sql) {
        // An empty value keeps its place between the blanks. That is why expected lines may have
        // two blanks in a row, as in "106 16  17", or end with one, as in "陈志明 ".
        QStringList out;
        const ado::Recordset found = cn.Execute(sql);
        for (const ado::Row row : found) {
            QStringList values;
            for (int i = 0; i < int(found.columns().size()); ++i) values << row.text(i);
            out << values.join(' ');
        }
        return out;
    }
    // Each line holds the name, A5515, the day A5545, E5507 and then the wanted fields. The join
    // asks more than it seems to: a person appears only if the current records of A055 and A058
    // carry the same Status2 and the same day. Where a business fills just one of them, the line
    // is missing and the comparison fails.
    std::string current(const QString& fields) {
        return rows(QString("select a.A0101,o.A5515,convert(varchar(10),o.A5545,120),o.E5507,%2 from A001%1 "
                            "a,A055%1 o,A058%1 w where "
                            "a.B0110+a.A0100=o.B0110+o.A0100 and w.B0110+w.A0100=o.B0110+o.A0100 and "
                            "left(o.Status,1)='1' and left(w.Status,1)='1' "
                            "and o.Status2=w.Status2 and w.E5845=o.A5545 order by a.ID,a.A0101")
                        .arg(type, fields))
            .join('\n')
            .toStdString();
    }
    // A snapshot of both tables with all their columns, to prove that a failed call left nothing
    // behind.
    QStringList everything() { return rows("select * from A055" + type) + rows("select * from A058" + type); }

    // Members are built in this order: runner is made from cn, so cn must stand before it. They go
    // in reverse, which closes the connection before the installation is taken down.
    const testing::Installation installation;
    ado::Connection cn;
    business::StandardRunner runner{cn};
    QString type;
};

// Results worked out by hand from the wage tables; all persons passed their assessments.
struct Case {
    // order and wage are assignments as start expects them. result is a line of current without
    // the name, so it begins with A5515, the day and E5507, followed by the fields of its
    // business.
    const char *name, *order, *wage;  // the person's former order and wage
    const char* result;
};
// id and item are handed to prepare, and item also finds the row of settings. The cases must stand
// in the order in which current sorts the persons, because the lines are compared as one text.
struct Business {
    const char *id, *item, *category;
    const char* fields;
    std::vector<Case> cases;
};

TEST_F(StandardRunnerTest, SampleBusinesses) {
    // The last four columns can be checked against each other: for 李梅 in the first business 510 +
    // 1141 = 1651, and 1651 less the former 1602 is the rise of 49.
    const char* const grades = "o.E5504,w.E5806,w.E5804,w.E5803,w.E5805,w.C5804,w.E5881";
    const Business businesses[] = {
        // One step up in the same grade.
        {"1",
         "1、正常晋升工资",
         "A001",
         grades,
         {{"李梅", "E5504=2023,E5507=2024", "E5806='19',E5804='11',E5803=510,E5805=1092,C5804=1602",
           "05 2026-01-01 2026 2023 19 12 510 1141 1651 49"},
          {"何俊", "E5504=2022,E5507=2024", "E5806='23',E5804='06',E5803=410,E5805=587,C5804=997",
           "05 2026-01-01 2026 2022 23 07 410 620 1030 33"}}},
        // The next higher wage one grade up, then the step that is due, also from the last one of the grade
        // (21/10: 873, 20/09: 911). 何俊 gains more than a step, so he gets none and its years begin anew.
        {"1",
         "8、级别晋升工资",
         "A001",
         grades,
         {{"陈志明", "E5504=2021,E5507=2024", "E5806='18',E5804='11',E5803=640,E5805=1188,C5804=1828",
           "02 2026-01-01 2026 2026 17 11 640 1289 1929 101"},
          {"李梅", "E5504=2021,E5507=2025", "E5806='19',E5804='10',E5803=510,E5805=1043,C5804=1553",
           "02 2026-01-01 2025 2026 18 09 510 1082 1592 39"},
          {"何俊", "E5504=2021,E5507=2024", "E5806='24',E5804='01',E5803=410,E5805=386,C5804=796",
           "02 2026-01-01 2026 2026 23 01 410 422 832 36"},
          {"林志强", "E5504=2021,E5507=2024", "E5806='21',E5804='10',E5803=510,E5805=873,C5804=1383",
           "02 2026-01-01 2026 2026 20 10 510 956 1466 83"}}},
        // Professional staff and workers have scales of their own.
        {"1",
         "2、正常晋升工资",
         "A002",
         "w.C5806,w.I5808,w.I5807,w.I5809,w.C5804,w.C5877,w.E5881",
         {{"韦淑贞", "E5507=2025", "C5806='205',I5808='42',I5807=1180,I5809=1154,C5804=2334,C5877=2400",
           "02 2026-01-01 2026 205 43 1180 1199 2379 2445 45"},
          {"孔令才", "E5507=2025", "C5806='303',I5808='30',I5807=615,I5809=585,C5804=1200,C5877=1200",
           "02 2026-01-01 2026 303 31 615 614 1229 1229 29"}}},
        // A teacher whose standards are a tenth higher: 253 × 1.1 = 278.3.
        {"1",
         "2、正常晋升工资",
         "A002",
         "w.I5808,w.I5807,w.I5809,w.E5881",
         {{"石磊", "E5507=2025", "C5806='211',I5808='12',I5807=682,I5809=257,C5804=939,C5877=939",
           "02 2026-01-01 2026 13 682 279 22"}}},
        // Athletes rise by a step.
        {"1",
         "9、运动员年度升档",
         "A002",
         "w.I5817,w.I5818,w.I5819,w.C5877,w.E5881",
         {{"康健", "E5507=2025", "I5817='05',I5818=735,I5819=730,C5877=1465",
           "26 2026-01-01 2026 06 755 730 1485 20"}}},
        // A technician and an ordinary worker.
        {"1",
         "3、正常晋升工资",
         "A021",
         "w.E5808,w.E5811,w.I5807,w.E5881",
         {{"彭守田", "E5507=2024", "E5808='14',E5811=195,I5807=1000", "05 2026-01-01 2026 15 195 1030 30"},
          {"曾玉兰", "E5507=2024", "E5808='14',E5811=0,I5807=802", "05 2026-01-01 2026 15 0 826 24"}}},
    };
    // Has to be in Wage before fetch copies the person. 100 per thousand gives the factor 1.1, and
    // 278.3 comes out as 279. With 682 this makes 961, which is 22 more than the former 939.
    cn.Execute("update Wage..A001A002 set C9539='100' where A0101='石磊'");
    for (const Business& business : businesses) {
        SCOPED_TRACE(business.item);
        QStringList names, results;
        for (const Case& each : business.cases) {
            names << each.name;
            results << QString("%1 %2").arg(each.name, each.result);
        }
        fetch(business.category, names);
        for (const Case& each : business.cases) start(each.name, each.order, each.wage);
        // The condition of the business must accept everyone who was fetched. It is asked before
        // prepare, while the record set by start is still the current one.
        EXPECT_EQ(cn.value("select count(*) from A001" + type + " where B0110+A0100 in (" +
                           settings(business.item, "LimitExpr") + ")")
                      .toInt(),
                  names.size());
        prepare(business.id, business.item);
        // Computing again starts from the former record, not from the result.
        for (int run = 1; run <= 2; ++run) {
            compute(settings(business.item, "SF_List"));
            EXPECT_EQ(current(business.fields), results.join('\n').toStdString());
        }
        cn.Execute("drop table ##Chosen");
    }
}

// Nobody passed the last assessment, but all were due before.
TEST_F(StandardRunnerTest, AMissedRiseCountsFromItsOwnJanuary) {
    const char* const grades = "o.E5504,w.E5806,w.E5804,w.E5805,w.E5881";
    // The years show which January is meant. A step after two years turns E5507=2022 into 2024, a
    // grade after five turns E5504=2019 into 2024, and the yearly rise of A002 turns 2024 into
    // 2025. The rise is paid from that January and not from 2026, the year of the run.
    const struct {
        const char *id, *item, *category, *fields;
        Case person;
    } late[] = {
        {"1",
         "1、正常晋升工资",
         "A001",
         grades,
         {"李梅", "E5504=2023,E5507=2022", "E5806='19',E5804='11',E5803=510,E5805=1092,C5804=1602",
          "05 2024-01-01 2024 2023 19 12 1141 49"}},
        {"1",
         "8、级别晋升工资",
         "A001",
         grades,
         {"李梅", "E5504=2019,E5507=2024", "E5806='19',E5804='10',E5803=510,E5805=1043,C5804=1553",
          "02 2024-01-01 2024 2024 18 09 1082 39"}},
        {"1",
         "2、正常晋升工资",
         "A002",
         "w.I5808,w.I5809,w.E5881",
         {"韦淑贞", "E5507=2024", "C5806='205',I5808='42',I5807=1180,I5809=1154,C5804=2334,C5877=2334",
          "02 2025-01-01 2025 43 1199 45"}},
        {"1",
         "9、运动员年度升档",
         "A002",
         "w.I5817,w.I5818,w.E5881",
         {"康健", "E5507=2024", "I5817='05',I5818=735,I5819=730,C5877=1465", "26 2025-01-01 2025 06 755 20"}},
        {"1",
         "3、正常晋升工资",
         "A021",
         "w.E5808,w.I5807,w.E5881",
         {"彭守田", "E5507=2022", "E5808='14',E5811=195,I5807=1000", "05 2024-01-01 2024 15 1030 30"}},
    };
    for (const auto& [id, item, category, fields, person] : late) {
        SCOPED_TRACE(item);
        fetch(category, {person.name});
        // Changes the assessments of 2025 for the whole category. It stands after fetch because
        // the table name needs type.
        cn.Execute("update Wage..A025" + type + " set A2520='14' where year(A2510)=2025");
        start(person.name, person.order, person.wage);
        EXPECT_EQ(rows("select A0101 from A001" + type + " where B0110+A0100 in (" +
                       settings(item, "LimitExpr") + ")"),
                  QStringList(person.name));
        prepare(id, item);
        compute(settings(item, "SF_List"));
        EXPECT_EQ(current(fields), std::string(person.name) + " " + person.result);
        cn.Execute("drop table ##Chosen");
    }
}

// A post of February 2025 has better grades than 16, the highest one of the post before. The years for the
// next grade were full for January 2025. Who couldn't rise then does a year later; who could was forgotten.
TEST_F(StandardRunnerTest, ARiseIsGivenFromTheJanuaryWhenItBecamePossible) {
    const QString item = "8、级别晋升工资";
    for (const auto& [before, result] : {std::pair("16", "林志强 02 2026-01-01 2026 2026 14 05 1214 30"),
                                         std::pair("17", "林志强 02 2025-01-01 2026 2025 14 05 1214 30")}) {
        fetch("A001", {"林志强"});
        // Only the closed records get this grade; it tells whether a rise was possible in January
        // 2025. With 16 the person had already reached the top of the old post, so the rise starts
        // in 2026. With 17 there was room for one more, so it starts on 2025-01-01 and E5504
        // becomes 2025. Both end at 14/05 with 1214 - 1184 = 30.
        cn.Execute("update A058A001 set E5806=? where left(Status,1)='0'", {before});
        start("林志强", "E5504=2020,E5507=2026",
              "E5845='2025-03-01',E5806='15',E5804='06',E5803=640,E5805=1184,C5804=1824");
        appoint("林志强", "A007", "A0724,A0707", "'08','2025-02-20'");
        prepare("1", item);
        compute(settings(item, "SF_List"));
        EXPECT_EQ(current("o.E5504,w.E5806,w.E5804,w.E5805,w.E5881"), result);
        cn.Execute("drop table ##Chosen");
    }
}

TEST_F(StandardRunnerTest, ChangeOfPost) {
    const QString item = "01、职务变动";
    fetch("A001", {"陈志明", "何俊", "林志强", "高峰"});
    start("陈志明", "E5504=2022,E5507=2024", "E5806='19',E5804='10',E5803=640,E5805=1043,C5804=1683");
    start("何俊", "E5504=2022,E5507=2024", "E5806='23',E5804='06',E5803=410,E5805=587,C5804=997");
    start("林志强", "E5504=2023,E5507=2024", "E5806='21',E5804='06',E5803=510,E5805=709,C5804=1219");
    start("高峰", "E5504=2023,E5507=2024", "E5806='24',E5804='07',E5803=410,E5805=566,C5804=976");
    appoint("高峰", "A007", "A0724,A0707", "'09','2025-12-15'");
    prepare("2", item, "A055%1|A058%1|A007%1|");
    // 高峰 isn't named in the complaint, because that post was entered before prepare. For the other
    // three the post is still the old one, so there is no new day to count from.
    EXPECT_EQ(
        complaint(settings(item, "SF_List")),
        "公式“公务员职务变动”第2行“新职务的任职时间”：陈志明、何俊、林志强算不出结果，请先填写新的内容："
        "“职务 – 任职时间”。");
    // Types in the missing posts, into the rows that are current after prepare. The condition on
    // A0707 spares 高峰, whose row already has the new day; otherwise its post would be switched as
    // well.
    cn.Execute(
        "update A007A001 set A0724=case A0724 when '09' then '08' else '09' end,A0707='2025-12-15' where "
        "left(Status,1)='1' and A0707<'2025-12-15'");
    compute(settings(item, "SF_List"));
    // One post down; one up to its lowest grade, twice one grade and once two, by way of 23/06 (587). Years
    // count from December.
    EXPECT_EQ(current("o.E5504,w.E5806,w.E5804,w.E5803,w.E5805,w.C5804,w.E5881"),
              "陈志明 11 2026-01-01 2024 2022 20 11 510 1001 1511 -172\n"
              "何俊 11 2026-01-01 2024 2022 22 05 480 609 1089 92\n"
              "林志强 11 2026-01-01 2024 2023 20 05 640 731 1371 152\n"
              "高峰 11 2026-01-01 2024 2025 22 05 480 609 1089 113");
    EXPECT_EQ(
        rows("select m.A0101,p.E0727 from A007A001 p inner join A001A001 m on m.A0100=p.A0100 where "
             "left(p.Status,1)='1' and p.Status2<>'' order by m.ID"),
        QStringList({"陈志明 ", "何俊 10", "林志强 09", "高峰 10"}));  // the post below, if there was one
}

// All had January's rise before. One was appointed in December, another one years ago, and they aren't paid
// for it yet; the third one is.
TEST_F(StandardRunnerTest, ANewPostIsPaidOnceHoweverManyRisesCameBefore) {
    const QString item = "01、职务变动";
    fetch("A001", {"李梅", "何俊", "林志强"});
    // This post dates from 2021, long before the current wage. No record with A5515 '11' is set up
    // for it, so it still has to be paid.
    start("林志强", "E5504=2023,E5507=2026", "E5806='21',E5804='06',E5803=510,E5805=709,C5804=1219");
    appoint("林志强", "A007", "A0724,A0707,E0705", "'08','2021-02-10','3'");
    start("李梅", "A5515='05',A5545='2026-01-01',E5504=2023,E5507=2026",
          "E5845='2026-01-01',E5806='19',E5804='12',E5803=510,E5805=1141,C5804=1651");
    // 何俊 gets the change of post as a record of its own, with A5515 '11'. The lines below close it
    // and put a January rise with '05' and ID 900 on top. The latest record therefore says nothing
    // about the post, and the payment has to be found further back.
    start("何俊", "A5515='11',A5545='2026-01-01'", "E5845='2026-01-01'");
    for (const char* table : {"A055A001", "A058A001"})
        cn.Execute(QString("update %1 set Status='0000000000' where A0100=(select A0100 from A001A001 where "
                           "A0101='何俊')")
                       .arg(table));
    cn.Execute(
        "insert into A055A001(B0110,A0100,ID,Status,A5515,A5545,E5504,E5507) select B0110,A0100,900,"
        "'1000000000','05','2026-01-01',2022,2026 from A001A001 where A0101='何俊'");
    cn.Execute(
        "insert into A058A001(B0110,A0100,ID,Status,E5845,E5806,E5804,E5803,E5805,C5804) select B0110,A0100,"
        "900,'1000000000','2026-01-01','22','06',480,646,1126 from A001A001 where A0101='何俊'");
    appoint("李梅", "A007", "A0724,A0707,E0705", "'08','2025-12-15','1'");
    appoint("何俊", "A007", "A0724,A0707,E0705", "'09','2025-12-15','3'");
    prepare("2", item, "A055%1|A058%1|A007%1|");
    // The post of 何俊 was entered like the others, but as it is already paid it doesn't count as
    // new. The person is reported as if no new post had been typed in.
    EXPECT_EQ(complaint(settings(item, "SF_List")),
              "公式“公务员职务变动”第2行“新职务的任职时间”：何俊算不出结果，请先填写新的内容：“职务 "
              "– 任职时间”。");
    // One person who can't be computed stops the run for all, so 何俊 is taken out of the person
    // table. compute then builds its keys without this person.
    cn.Execute("delete from " + runner.PersonTable +
               " where A0100=(select A0100 from A001A001 where A0101='何俊')");
    compute(settings(item, "SF_List"));
    // Status2<>'' leaves out the record with '11' that was written by hand above. The later day
    // comes first: 李梅 with 640 + 1188 - 1651 = 177, then 林志强 with 590 + 731 - 1219 = 102.
    EXPECT_EQ(rows("select o.A5515,w.E5806,w.E5804,w.E5803,w.E5805,w.E5881 from A055A001 o,A058A001 w where "
                   "o.Status2=w.Status2 and o.A0100=w.A0100 and o.A5515='11' and o.Status2<>'' order by "
                   "o.A5545 desc"),
              QStringList({"11 18 11 640 1188 177", "11 20 05 590 731 102"}));
}

// New posts in March 2026. One lifts the scale to its lowest one, 17, and has the rise of 2027 in it.
TEST_F(StandardRunnerTest, ChangesOfPostAndTechnicalGradeOfOtherStaff) {
    fetch("A002", {"方静", "蒋素芬"});
    start("方静", "E5507=2025", "C5806='210',I5808='20',I5807=680,I5809=417,C5804=1097,C5877=1097");
    start("蒋素芬", "E5507=2025", "C5806='107',I5808='05',I5807=720,I5809=125,C5804=845,C5877=845");
    appoint("方静", "A030", "C3008,C3002", "'207','2026-2-15'");
    prepare("2", "02、岗位变动", "A055%1|A058%1|A030%1|");
    // 方静 had the new post entered before prepare and is spared by the condition on C3002. This
    // changes the row of 蒋素芬 alone.
    cn.Execute(
        "update A030A002 set C3008='106',C3002='2026-2-15' where left(Status,1)='1' and C3002<'2026-2-15'");
    compute(settings("02、岗位变动", "SF_List"));
    // 蒋素芬 goes from scale 05 to 17 and gets E5507 2027, so the next January brings no second rise.
    // 方静 keeps scale 20 and with it the year 2025; only the post wage grows, from 680 to 930,
    // which is the whole 250.
    EXPECT_EQ(current("o.E5511,o.A5510,w.C5806,w.I5815,w.I5806,w.I5808,w.I5807,w.I5809,w.C5804,w.E5881"),
              "蒋素芬 19 2026-03-01 2027 16 21 106 16  17 850 341 1191 346\n"
              "方静 19 2026-03-01 2025 17 22 207  17 20 930 417 1347 250");
    EXPECT_EQ(rows("select C3001 from A030A002 where left(Status,1)='1' and Status2<>'' order by C3001"),
              QStringList({"106", "202"}));
    cn.Execute("drop table ##Chosen");

    fetch("A021", {"彭守田"});
    start("彭守田", "E5507=2025", "E5808='14',E5811=195,I5807=1000");
    appoint("彭守田", "A013", "A1305,C1301", "'4','2026-2-15'");
    prepare("2", "03、技术等级变动", "A055%1|A058%1|A013%1|");
    compute(settings("03、技术等级变动", "SF_List"));
    // The former wage is 195 + 1000 = 1195 and the new one 270 + 1006 = 1276, hence 81. E5507
    // stays 2025, since the change of grade is no regular rise.
    EXPECT_EQ(current("w.E5808,w.E5811,w.I5807,w.C5804,w.E5881"),
              "彭守田 16 2026-03-01 2025 10 270 1006 1276 81");
}

// Everybody began in 2025. A year later, apprentices after 18 months, education gives the position. Who is
// confirmed in December is paid from January on, and his years count from December.
TEST_F(StandardRunnerTest, EndOfProbation) {
    // The persons began in 2025, so their probation is over only on a later day than the one of
    // SetUp.
    ado::setServerTime(QDateTime(QDate(2027, 5, 9), QTime(8, 0)));
    const struct {
        const char *item, *category, *posts;
        QStringList names;
        const char *fields, *results;
    } businesses[] = {
        {"04、转正定级",
         "A001",
         "A007%1|",
         {"冯小宁", "韩雪"},
         "w.E5806,w.E5804,w.E5803,w.E5805,w.C5804,w.E5881",
         "冯小宁 14 2026-09-01 2026 25 02 380 380 760 75\n"
         "韩雪 14 2027-01-01 2026 24 03 410 446 856 86"},
        {"05、转正定级",
         "A002",
         "A030%1|",
         {"姚娜", "崔小龙"},
         "o.A5510,w.C5806,w.I5808,w.I5807,w.I5809,w.C5877,w.E5881",
         "姚娜 14 2026-09-01 2026 22 212 07 590 151 741 56\n"
         "崔小龙 14 2026-10-01 2026 23 305 03 545 90 635 45"},
        {"06、转正定级",
         "A021",
         "A013%1|",
         {"董小军"},
         "o.A5510,w.E5808,w.E5811,w.I5807,w.C5804,w.E5881",
         "董小军 14 2027-04-01 2027 13 01 125 500 625 175"},
    };
    for (const auto& [item, category, posts, names, fields, results] : businesses) {
        SCOPED_TRACE(item);
        fetch(category, names);
        // Changes the copy and not Wage, so it holds until the next fetch. A year from 2025-12-01
        // ends in December 2026: the wage is paid from 2027-01-01, but E5507 is 2026. In the other
        // categories nobody has this name.
        cn.Execute("update A001" + type + " set A0141='2025-12-01' where A0101='韩雪'");
        // As 指标计算 leaves it, for the first of them. An apprentice is in his second half-year.
        start(names[0], type == "A021" ? "A5510='17'" : "E5507=E5507", "C5804=E5831");
        EXPECT_EQ(cn.value("select count(*) from A001" + type + " where B0110+A0100 in (" +
                           settings(item, "LimitExpr") + ")")
                      .toInt(),
                  names.size());
        prepare("4", item, QString("A055%1|A058%1|") + posts);
        for (int run = 1; run <= 2; ++run) {
            compute(settings(item, "SF_List"));
            EXPECT_EQ(current(fields), results);
        }
        // The post is held from that day on, paid from the next month.
        const QString since = type == "A001" ? "A0707" : type == "A002" ? "C3002" : "C1301";
        EXPECT_EQ(cn.value("select count(*) from A055" + type + " o inner join " + QString(posts).left(4) +
                           type + " p on p.B0110=o.B0110 and p.A0100=o.A0100 and p.Status2=o.Status2 and " +
                           "o.A5545=dateadd(month,1,p." + since + ")")
                      .toInt(),
                  names.size());
        cn.Execute("drop table ##Chosen");
    }
}

// Education gives post 10 and 24/03 (446): in post 9 that is its lowest grade, by way of 23/02 (455). Or it
// gives scale 7, below the lowest one of a post in the middle.
TEST_F(StandardRunnerTest, WhoIsConfirmedInAHigherPostGetsItsGradeOrScale) {
    ado::setServerTime(QDateTime(QDate(2027, 5, 9), QTime(8, 0)));
    fetch("A001", {"韩雪"});
    appoint("韩雪", "A007", "A0724,A0707,E0705", "'09','2026-07-01','3'");
    prepare("4", "04、转正定级", "A055%1|A058%1|A007%1|");
    compute(settings("04、转正定级", "SF_List"));
    // Paid from August 2026, the month after the appointment of 2026-07-01. The post wage is that
    // of the higher post: 480 + 461 = 941.
    EXPECT_EQ(current("w.E5806,w.E5804,w.E5803,w.E5805,w.C5804"),
              "韩雪 14 2026-08-01 2026 22 01 480 461 941");
    cn.Execute("drop table ##Chosen");

    fetch("A002", {"姚娜"});
    appoint("姚娜", "A030", "C3008,C3002", "'208','2026-08-01'");
    prepare("4", "05、转正定级", "A055%1|A058%1|A030%1|");
    compute(settings("05、转正定级", "SF_List"));
    // Without the higher post 姚娜 gets scale 07 and the year 2026, as in EndOfProbation. Lifted to
    // scale 09 the year is 2027, and the wage is 780 + 181 = 961.
    EXPECT_EQ(current("w.I5808,w.I5807,w.I5809,w.C5804"), "姚娜 14 2026-09-01 2027 09 780 181 961");
}

// Better posts came before the confirmation was done, but after its day: education gives 410 and 446, 590 and
// 151, 125 and 500. One had a lower post on that day.
TEST_F(StandardRunnerTest, ALateConfirmationPaysThePostOfItsDay) {
    ado::setServerTime(QDateTime(QDate(2027, 6, 9), QTime(8, 0)));
    // posts holds the value lists for appoint, the oldest first. A post dated 2027 must not show
    // in the result, while one from before the day of the confirmation must. So 冯小宁 gets 340 from
    // the post of 2026-08-05 and 720 in all, and not the 380 and 760 of EndOfProbation.
    const struct {
        const char *item, *category, *name, *set, *fields;
        QStringList posts;
        const char *order, *wage, *result;
    } cases[] = {
        {"04、转正定级",
         "A001",
         "韩雪",
         "A007",
         "A0724,A0707,E0705",
         {"'13','2025-07-01',null", "'09','2027-01-10','1'"},
         "E5507=E5507",
         "w.E5806,w.E5804,w.E5803,w.C5804",
         "韩雪 14 2026-08-01 2026 24 03 410 856"},
        {"04、转正定级",
         "A001",
         "冯小宁",
         "A007",
         "A0724,A0707,E0705",
         {"'12','2026-08-05','3'", "'10','2027-01-10','3'"},
         "E5507=E5507",
         "w.E5806,w.E5804,w.E5803,w.C5804",
         "冯小宁 14 2026-09-01 2026 25 02 340 720"},
        {"05、转正定级",
         "A002",
         "姚娜",
         "A030",
         "C3008,C3002",
         {"'208','2027-02-10'"},
         "E5507=E5507",
         "w.C5806,w.I5808,w.I5807,w.C5804",
         "姚娜 14 2026-09-01 2026 212 07 590 741"},
        {"06、转正定级",
         "A021",
         "董小军",
         "A013",
         "A1305,C1301",
         {"'2','2027-04-10'"},
         "A5510='17'",
         "w.E5808,w.E5811,w.I5807,w.C5804",
         "董小军 14 2027-04-01 2027 01 125 500 625"},
    };
    for (const auto& [item, category, name, set, fields, posts, order, wage, result] : cases) {
        SCOPED_TRACE(name);
        fetch(category, {name});
        start(name, order, "C5804=E5831");
        int id = 0;
        for (const QString& post : posts) {
            appoint(name, set, fields, post);
            // Frees ID 900 for the next call of appoint and numbers the posts 100, 200 in the
            // order of their days. No person is named, as only one was fetched.
            cn.Execute(QString("update %1%2 set ID=? where ID=900").arg(set, category), {id += 100});
        }
        prepare("4", item, QString("A055%1|A058%1|") + set + "%1|");
        for (int run = 1; run <= 2; ++run) {
            compute(settings(item, "SF_List"));
            EXPECT_EQ(current(wage), result);
        }
        cn.Execute("drop table ##Chosen");
    }
}

// Workers earn 450 at first. From the seventh month on their education counts, for ordinary ones it doesn't.
// Who is confirmed without them would lose them, so they come first.
TEST_F(StandardRunnerTest, SixMonthsOfWork) {
    ado::setServerTime(QDateTime(QDate(2026, 5, 9), QTime(8, 0)));
    // kind is the A5510 the person starts with, and the result shows the one after it: 16 becomes
    // 17, 19 becomes 18, 29 becomes 27. The rise is the new wage less the first 450, so 590 gives
    // 140 and 550 gives 100.
    const struct {
        const char *item, *category, *name, *kind, *result;
    } cases[] = {
        {"08、学徒熟练期满半年工资", "A021", "董小军", "16", "董小军 43 2026-04-01 2025 17 590 590 140"},
        {"08、学徒熟练期满半年工资", "A021", "董小军", "19", "董小军 43 2026-04-01 2025 18 550 550 100"},
        {"07、学徒熟练期满半年工资", "A002", "崔小龙", "29", "崔小龙 43 2025-10-01 2025 27 590 590 140"},
    };
    for (const auto& [item, category, name, kind, result] : cases) {
        SCOPED_TRACE(kind);
        fetch(category, {name});
        // Asks who is due in May of the given year, and leaves the server time at that year. The
        // order of the calls below matters for this reason: due(item) sets 2026 again before
        // prepare and compute run.
        const auto due = [&](const QString& business, int year = 2026) {
            ado::setServerTime(QDateTime(QDate(year, 5, 9), QTime(8, 0)));
            return rows("select A0101 from A001" + type + " where B0110+A0100 in (" +
                        settings(business, "LimitExpr") + ")");
        };
        const QString confirmation = type == "A002" ? "05、转正定级" : "06、转正定级";
        start(name, QString("A5510='%1',E5507=2025").arg(kind), "E5831=450,C5804=450");
        // By 2028 the probation has long ended, yet the confirmation isn't offered while the
        // half-year rise is open. After compute the same question has to find the person, and the
        // half-year rise must no longer be offered.
        EXPECT_EQ(due(confirmation, 2028), QStringList());
        EXPECT_EQ(due(item), QStringList(name));
        prepare("4", item);
        compute(settings(item, "SF_List"));
        EXPECT_EQ(current("o.A5510,w.E5831,w.C5804,w.E5881"), result);
        EXPECT_EQ(due(item), QStringList());
        EXPECT_EQ(due(confirmation, 2028), QStringList(name));
        cn.Execute("drop table ##Chosen");
    }
}

TEST_F(StandardRunnerTest, PreparingAgainTakesBackTheFirstRows) {
    fetch("A001", {"李梅"});
    const int before = cn.value("select count(*) from A058A001").toInt();
    const QString wage = cn.value("select E5805 from A058A001 where left(Status,1)='1'").toString();
    prepare("1", "1、正常晋升工资");
    const QString first = runner.Serial();
    prepare("1", "1、正常晋升工资");
    EXPECT_NE(runner.Serial(), first);
    // Two calls leave one new record and not two, so the second call has removed that of the
    // first.
    EXPECT_EQ(cn.value("select count(*) from A058A001").toInt(), before + 1);
    // The new record starts with the wage of the former one. Its Status2 is made of the
    // BusinessId, the item and the serial, parted by commas, and the serial must be that of the
    // second call.
    EXPECT_EQ(rows("select E5805,Status2 from A058A001 where left(Status,1)='1'"),
              QStringList(wage + " 1,1、正常晋升工资," + runner.Serial()));
    // The serial is also the name of a table, here with one row for the one person.
    EXPECT_EQ(rows("select count(*) from " + runner.Serial()), QStringList("1"));
}

// A better technical grade is entered, but paid from next month on: the rise of January is that of the old
// one.
TEST_F(StandardRunnerTest, ARiseDoesNotPayATechnicalGradeThatIsStillToCome) {
    fetch("A021", {"彭守田"});
    start("彭守田", "E5507=2024", "E5808='14',E5811=195,I5807=1000");
    appoint("彭守田", "A013", "A1305,C1301", "'4','2026-2-15'");
    prepare("1", "3、正常晋升工资");
    compute(settings("3、正常晋升工资", "SF_List"));
    // E5811 stays at 195; the new grade would bring 270, as the change of technical grade in March
    // shows. The result is the same as without the appointment.
    EXPECT_EQ(current("w.E5808,w.E5811,w.I5807,w.E5881"), "彭守田 05 2026-01-01 2026 15 195 1030 30");
}

// The grade was due in 2025, the step in 2026: done the other way round, the grade would lose a year.
TEST_F(StandardRunnerTest, WhatIsDueSinceAYearBeforeComesFirst) {
    fetch("A001", {"李梅", "何俊"});
    // A grade takes five years and a step two. For 李梅 the grade is due in 2020 + 5 = 2025 and the
    // step in 2024 + 2 = 2026. For 何俊 it is the other way round, with 2021 + 5 = 2026 and 2023 + 2
    // = 2025. Each business may therefore offer only one of them, although both are due in 2026.
    start("李梅", "E5504=2020,E5507=2024", "E5845='2024-01-01',E5806='19',E5804='10'");
    start("何俊", "E5504=2021,E5507=2023", "E5845='2023-01-01',E5806='23',E5804='04'");
    for (const auto& [item, due] :
         {std::pair("1、正常晋升工资", "何俊"), std::pair("8、级别晋升工资", "李梅")})
        EXPECT_EQ(
            rows("select A0101 from A001A001 where B0110+A0100 in (" + settings(item, "LimitExpr") + ")"),
            QStringList(due));
}

// A post wage of 310 was 410 all the time: 997, and 33 more by the next step.
TEST_F(StandardRunnerTest, ACorrectedWageIsNoRise) {
    // A second connection, opened without naming the calculation database. The correction has to
    // be made there before fetch copies the person.
    ado::Connection office;
    installation.open(office);
    const ado::Recordset he = office.Execute(
        "select w.B0110,w.A0100,w.ID from A058A001 w inner join A001A001 p on p.B0110=w.B0110 and "
        "p.A0100=w.A0100 where p.A0101='何俊' and left(w.Status,1)='1'");
    const common::RowKey row{{he.text("B0110"), he.text("A0100")}, int(he.row().integer("ID"))};
    office.Execute(
        "update A058A001 set E5806='23',E5804='06',E5803=310,E5805=587,C5804=897 where A0100=? and ID=?",
        {row.person.person, row.id});
    // Passes the old and the new value together with the key of the row, so that the change is
    // known as a correction. Counted from the stored total of 897, the new 1030 would look like a
    // rise of 133. With the post wage put right the former total is 410 + 587 = 997, and 33
    // remain.
    common::writeChanges(office, "A001", {{row, common::findField(office, "E5803").value(), 310, 410}});

    fetch("A001", {"何俊"});
    prepare("1", "1、正常晋升工资");
    compute(settings("1、正常晋升工资", "SF_List"));
    EXPECT_EQ(rows("select E5804,E5805,C5804,E5881 from A058A001 where left(Status,1)='1'"),
              QStringList("07 620 1030 33"));
}

// Whatever rises counts, and what falls.
TEST_F(StandardRunnerTest, PensionsRiseByAllTheirAmounts) {
    fetch("A003", {"史万年"});
    start("史万年", "E5507=E5507", "C5866=100,C5865=300,C5868=null");
    prepare("1", "4、离退休费调整");
    // Nothing has been typed yet, so the new amounts are the same as before, and the formula asks
    // for them instead of writing a rise of 0.
    EXPECT_EQ(complaint(settings("4、离退休费调整", "SF_List")),
              "公式“离退休费调整”第2行“调整后的金额”：史万年算不出结果，请先填写新的内容：工资的各项金额。");
    for (const auto& [typed, rise] :
         {std::pair("C5865=500", "200"), std::pair("C5868=50.5,C5866=80", "230.5")}) {
        // The second case builds on the first, as both change the same new record. C5865 is still
        // 500 then: 500 + 80 + 50.5 = 630.5 against the former 100 + 300 gives 230.5. The empty
        // C5868 of the former record counts as nothing.
        cn.Execute(QString("update A058A003 set ") + typed + " where left(Status,1)='1'");
        compute(settings("4、离退休费调整", "SF_List"));
        EXPECT_EQ(rows("select E5881 from A058A003 where left(Status,1)='1'"), QStringList(rise));
    }
}

// He gets an allowance with his first post: 590 and 151, 500 of performance pay.
TEST_F(StandardRunnerTest, AllowancesOfABusinessBelongToTheWholeWage) {
    ado::setServerTime(QDateTime(QDate(2027, 5, 9), QTime(8, 0)));
    fetch("A002", {"姚娜"});
    start("姚娜", "E5507=E5507", "C5804=E5831,C5877=E5831+30,C5866=30");
    prepare("4", "05、转正定级", "A055%1|A058%1|A030%1|");
    // Typed into the new record, after prepare has opened it. It goes into C5877, with 741 + 30 +
    // 500 = 1271, but not into C5804. The rise of 56 is that of C5804 alone, so the allowance
    // doesn't count in it.
    cn.Execute("update A058A002 set C5868=500 where left(Status,1)='1'");
    compute(settings("05、转正定级", "SF_List"));
    EXPECT_EQ(current("w.C5804,w.C5877,w.E5881"), "姚娜 14 2026-09-01 2026 741 1271 56");
}

TEST_F(StandardRunnerTest, FailuresSayWhyAndChangeNothing) {
    fetch("A001", {"李梅", "何俊", "韩雪"});  // the last one is on probation and has no grade
    prepare("1", "1、正常晋升工资");
    // Taken after prepare, so it includes the opened records. The lists below name known entries
    // as well as faulty ones, and the known ones must not leave a result behind either.
    const QStringList before = everything();
    EXPECT_EQ(complaint("F1,S1,F99,"), "没有公式“F99”。");
    EXPECT_EQ(complaint("S77,"), "没有标准表“S77”。");
    EXPECT_EQ(complaint("F1,X1,"), "“X1”既不是标准表也不是公式。");
    EXPECT_EQ(complaint("F1,S1,F4,"),
              "公式“公务员晋升档次”第6行：韩雪算不出结果，请先填写人员信息：“工资 – 档次”（原来的记录）。");
    // Replaces F1 by two lines, of which the second uses a field this category doesn't have. The
    // complaint has to name line and character, and F4, which stands before F1 in the list, must
    // not have written anything.
    cn.Execute("update ST_Formula set Formula=? where FormulaID=1", {"A058.E5804 = 1\nA058.E5899 = 2"});
    EXPECT_EQ(complaint("F4,F1,"), "公式“公务员晋升档次”第2行第1个字：这类人员没有指标“A058.E5899”。");
    EXPECT_EQ(everything(), before);

    // A successful second prepare would take back the records of the first. As this one fails on
    // the unknown set, they must still be there, and the person table it was given must not exist.
    EXPECT_ANY_THROW(prepare("1", "1、正常晋升工资", "A055%1|A099%1|"));
    EXPECT_EQ(everything(), before);
    EXPECT_FALSE(cn.value("select object_id(?)", {"tempdb.." + runner.PersonTable}).isValid());

    cn.Execute("drop table ##Chosen");
    // The rate has to be a number. It is changed in Wage because the person is fetched only
    // afterwards, and the complaint must name this field as the one to fill in.
    cn.Execute("update Wage..A001A002 set C9539='一成' where A0101='石磊'");
    fetch("A002", {"石磊"});
    prepare("1", "2、正常晋升工资");
    EXPECT_EQ(complaint("S21,"),
              "标准表“薪级工资”第2行：石磊算不出结果，请先填写新的内容：“基本情况 – "
              "工资提高千分比”。");
    // Most have no raise rate, and it isn't the reason.
    cn.Execute("update A001A002 set C9539=null");
    // With the rate empty, the cause is now a scale for which the table has no row. The message
    // must say so and not ask for the rate.
    cn.Execute("update A058A002 set I5808='66' where left(Status,1)='1'");
    EXPECT_EQ(complaint("S21,"), "标准表“薪级工资”第2行：石磊算不出结果，标准表中没有相应的标准。");
}

}  // namespace
