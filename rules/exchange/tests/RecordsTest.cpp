/*
 * Tests how records of persons and units travel in a file from one office to another and are
 * merged into the rows there. Both databases of the fixture begin alike. A test changes one or
 * both, packs a choice of fields with send() and merges the file with take(), then compares rows
 * or counts. Many tests take the same file twice, since a second time must change nothing.
 * Refusals go through complaint(), which also checks that the receiving office is as it was.
 */
#include <gtest/gtest.h>

#include <sqlite3.h>

#include <QFile>
#include <random>

#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "exchange/ReceivedRecords.h"
#include "exchange/RecordSender.h"
#include "exchange/SendSchemes.h"
#include "exchange/tests/ReportingUnit.h"
#include "persons/RetiredPersons.h"
#include "persons/TraPerson.h"
#include "testing/Print.h"

using namespace exchange;

namespace {

const common::Rights everything = common::Rights::everything();

// A unit and its superior office with the same persons at first.
struct RecordsTest : testing::Test {
    RecordsTest() {
        common::registerProcedures();
        unit.open(from);
        office.open(to);
    }
    common::Viewer viewer(const QString& category = "A001", const common::Rights& rights = everything) {
        return {&from, "SA", rights, category};
    }
    // The names land between quotes, so a caller passes several as x','y, which becomes in
    // ('x','y'). Without names the query is empty, and that stands for everybody. The query reads
    // A001A001 only, so a test of another category has to write its own.
    SendChoice choice(const SetFields& fields, const QString& names = {}) {
        return {
            fields,
            names.isEmpty() ? QString() : "select B0110+A0100 from A001A001 where A0101 in ('" + names + "')",
            false, false};
    }
    // Ticks every field that the sender offers in these sets, or in all sets when the list is
    // empty.
    SetFields whole(const QStringList& sets, const QString& category = "A001") {
        SetFields out;
        RecordSender sender(viewer(category));
        for (const RecordSender::Set& set : sender.sets())
            if (sets.contains(set.id) || sets.isEmpty())
                for (const common::Field& field : set.fields) out[set.id] << field.name;
        return out;
    }
    // Each call replaces the file, so take() and complaint() work with the package sent last.
    void send(const SendChoice& choice, const QString& category = "A001") {
        RecordSender(viewer(category)).pack(choice)->store(file);
    }
    // Opens the file anew each time. Tests that need something worked out before taking keep a
    // ReceivedRecords of their own.
    ReceivedRecords::Taken take(ReceiveMode mode = ReceiveMode::Update,
                                const common::Rights& rights = everything) {
        RecordPackage package(file);
        return ReceivedRecords(to, rights, package).take(mode);
    }
    // Takes in persons and units, the media tables and the counter for new persons' numbers. The
    // underscore stands for any one sign, so the second pattern finds AmediaA001.
    QStringList rows(ado::Connection& cn, const QString& like = "%A[0-9][0-9][0-9][AC][0-9][0-9][0-9]") {
        QStringList tables{"sr_pno"};
        for (const ado::Row row :
             cn.Execute("select name from sysobjects where xtype='U' and (name like ? or name "
                        "like '_media%')",
                        {like}))
            tables << row.text(0);
        return testing::rowsOf(cn, tables);
    }
    // An empty text means that the package was taken in, and the office has then changed. On a
    // refusal all rows must be as before, so a test can try many spoiled packages one after the
    // other.
    QString complaint(const std::function<void(RecordPackage&)>& change = {},
                      const common::Rights& rights = everything) {
        const QStringList before = rows(to);
        try {
            RecordPackage package(file);
            if (change) change(package);
            ReceivedRecords(to, rights, package).take(ReceiveMode::Update);
        } catch (const std::exception& error) {
            EXPECT_EQ(rows(to), before);
            return QString::fromUtf8(error.what());
        }
        return {};
    }
    // Reads a field from the person's current row, the one whose Status begins with 1. The name is
    // looked up in A001A001, so it doesn't find persons who stand in another category only.
    QVariant of(ado::Connection& cn, const QString& name, const QString& field,
                const QString& table = "A001A001") {
        return cn.value("select " + field + " from " + table +
                            " where left(Status,1)='1' and A0100 in (select A0100 from "
                            "A001A001 where A0101=?)",
                        {name});
    }
    int count(ado::Connection& cn, const QString& table) {
        return cn.value("select count(*) from " + table).toInt();
    }

    testing::Installation unit, office;
    ado::Connection from, to;
    QTemporaryDir folder;
    // The path needs the folder, which is why it is declared after it.
    QString file = folder.filePath("records");
};

TEST_F(RecordsTest, NewPersonsComeWhole) {
    for (const ado::Row row : to.Execute("select B0110,A0100 from A001A001 where A0101 in ('何俊','李梅')"))
        common::Records(to, {"A001", "A001"}).removePerson({row.text(0), row.text(1)});
    from.Execute("update A001A001 set Status2='1,正常晋升,##1' where A0101='李梅'");  // of no meaning here
    SendChoice all = choice(whole({}));
    all.withMedia = true;
    send(all);
    const auto taken = take();
    EXPECT_EQ(taken.newcomers, 2);
    EXPECT_EQ(taken.changed, 0);
    EXPECT_GT(taken.added, 4);
    // The rows must agree in their numbers and marks too, not only in their contents.
    for (const char* set : {"A004A001", "A055A001", "A058A001", "AmediaA001"})
        EXPECT_EQ(testing::rowsOf(to, {set}), testing::rowsOf(from, {set})) << set;
    const QStringList before = rows(to);
    const auto again = take(ReceiveMode::Overwrite);
    EXPECT_EQ(again.newcomers + again.changed + again.added, 0);
    EXPECT_EQ(rows(to), before);
    // The counter has to be ahead of the last ten digits of all codes here, those that came with
    // the package included. Otherwise the next person added would get a code that is taken.
    EXPECT_GT(to.value("select pNumber from sr_pno").toLongLong(),
              to.value("select max(right(A0100,10)) from A001A001").toLongLong());
}

// A write fails in the middle, and the whole receiving must be undone. The same object is then
// used again, so what it worked out must survive the failure.
TEST_F(RecordsTest, WhoStopsCanBeginAnew) {
    from.Execute("update A001A001 set A0107='3' update A058A001 set E5803=1");
    SendChoice all = choice(whole({}));
    all.withMedia = true;
    send(all);
    const QStringList before = rows(to);
    RecordPackage package(file);
    ReceivedRecords records(to, everything, package);
    for (int left : {1, 5, 25}) {
        // The guard lets writes pass until the counter reaches zero: with 1 the first one fails,
        // with 5 the fifth.
        to.setWriteGuard([&](const QString&, ado::Connection::Write) { return --left != 0; });
        EXPECT_THROW(records.take(ReceiveMode::Overwrite), ado::Error);
        to.setWriteGuard({});
        EXPECT_EQ(rows(to), before);
    }
    EXPECT_GT(records.take(ReceiveMode::Overwrite).changed, 28);
    // Overwriting with all fields makes both offices the same, row by row.
    EXPECT_EQ(rows(to), rows(from));
}

TEST_F(RecordsTest, ExactlyWhatIsTickedLeaves) {
    common::Rights school = everything;
    // The sender may see one unit and only some sets and fields, while more than that is ticked.
    // What leaves is what both allow.
    school.D_Priv = {{common::Granted({"0102"}), ""}};
    school.F_Priv = common::Granted({"A001.A0101", "A058.E5845", "A058.E5803"});
    school.T_Priv = common::Granted({"A001", "A058"});
    from.Execute("update A001A001 set B0110='0102' where A0101='何俊'");
    from.Execute(
        "update A058A001 set B0110='0102' where A0100 in (select A0100 from A001A001 where A0101='何俊')");
    // The current row is being approved, and the one before it is settled.
    const common::PersonKey person{"0102", of(from, "何俊", "A0100").toString()};
    // This row becomes the current one but has a mark of open business. The package must pass over
    // it and send the row before it as the current one.
    common::Records(from, {"A058", "A001"}).add(person, {{"Status2", "1,正常晋升,##1"}, {"E5803", 9999}});
    SendChoice all =
        choice({{"A001", {"A0101", "A0107"}}, {"A058", {"E5845", "E5803", "E5805"}}, {"A004", {"A0405"}}});
    all.currentOnly = true;
    const auto package = RecordSender(viewer("A001", school)).pack(all);
    // A0107 and E5805 were ticked without a right to them, and A004 is no set that this user may
    // see.
    EXPECT_EQ(package->fields(), (SetFields{{"A001", {"A0101"}}, {"A058", {"E5803", "E5845"}}}));
    EXPECT_EQ(package->sender(), "市第一中学");
    EXPECT_EQ(package->count(), 1);
    // The key columns and marks come along without being ticked.
    EXPECT_EQ(common::columnsOf(package->cn(), "A001A001"),
              QStringList({"B0110", "A0100", "ID", "Status", "Status2", "A0101"}));
    EXPECT_EQ(package->cn().value("select count(*) from A058A001").toInt(), 1);
    // The wage of 9999 is the one being approved, so the newest row without it is the one
    // expected.
    EXPECT_EQ(package->cn().value("select E5803 from A058A001 where Status='1000000000'"),
              from.value("select top 1 E5803 from A058A001 where A0100=? and E5803<>9999 order by ID desc",
                         {person.person}));
    EXPECT_FALSE(common::hasTable(package->cn(), "A004A001"));
}

// The wage of 何俊 rose in the unit. Here his row of that number is another event.
TEST_F(RecordsTest, RowsMeetTheirEqualsAndOthersComeBehindThem) {
    const QString person = of(from, "何俊", "A0100").toString();
    const common::PersonKey key{of(from, "何俊", "B0110").toString(), person};
    // Up to this number both have the same rows. Those added below get the next hundreds, so the
    // same number stands for 2027 in the unit and for 2029 in the office.
    const int last = common::Records(to, {"A058", "A001"}).currentId(key);
    const auto date = [](int year) { return QDate(year, 1, 1).startOfDay(); };
    common::Records theirs(from, {"A058", "A001"}), ours(to, {"A058", "A001"});
    // Each side has a row of 2028, under the same number and with other wages. Only the date shows
    // which rows belong together.
    theirs.add(key, {{"E5845", date(2027)}, {"E5803", 700}, {"E5805", 70}});
    theirs.add(key, {{"E5845", date(2028)}, {"E5803", 800}, {"E5805", 80}});
    ours.add(key, {{"E5845", date(2029)}, {"E5803", 900}, {"E5805", 90}});
    ours.add(key, {{"E5845", date(2028)}, {"E5803", 1}, {"E5805", 2}, {"M5802", "同意"}});
    ASSERT_EQ(last, common::Records(from, {"A058", "A001"}).currentId(key) - 200);
    const auto wages = [&] {
        QStringList out;
        for (const ado::Row row :
             to.Execute("select E5803,isnull(E5805,0),isnull(M5802,''),left(Status,1) from A058A001 "
                        "where A0100=? and ID>? order by ID",
                        {person, last}))
            out << row.text(0) + " " + row.text(1) + " " + row.text(2) + row.text(3);
        return out;
    };
    send(choice({{"A001", {"A0101"}}, {"A058", {"E5845", "E5803"}}}, "何俊"));
    auto taken = take();
    EXPECT_EQ(taken.changed, 1);
    EXPECT_EQ(taken.added, 1);
    // The row of 2028 takes the wage that was sent and keeps 2 and its remark, which were not. The
    // row of 2027 is new and goes in front, though the rows here had their numbers before it.
    EXPECT_EQ(wages(), QStringList({"700 0 0", "900 90 0", "800 2 同意1"}));
    EXPECT_EQ(of(to, "何俊", "A0107"), of(from, "何俊", "A0107"));  // that wasn't sent

    // 基本工资 wasn't sent: 800 and 2.
    EXPECT_EQ(of(to, "何俊", "C5804", "A058A001"), 802);

    RecordPackage package(file);
    // Overwriting would empty fields that weren't sent. That touches the last / 100 older rows
    // that both have, and the one of 2028.
    EXPECT_EQ(ReceivedRecords(to, everything, package).losers(), last / 100 + 1);
    taken = take(ReceiveMode::Overwrite);
    EXPECT_EQ(taken.added, 0);
    // The row of 2029 has no equal in the package, so even overwriting leaves its 90 alone.
    EXPECT_EQ(wages(), QStringList({"700 0 0", "900 90 0", "800 0 1"}));
    EXPECT_EQ(of(to, "何俊", "C5804", "A058A001"), 800);
    EXPECT_EQ(of(to, "何俊", "A0107"), of(from, "何俊", "A0107"));  // nor is a main row ever emptied
    taken = take(ReceiveMode::Overwrite);
    EXPECT_EQ(taken.changed + taken.added, 0);
}

// The window asks whether something may get lost, and takes what was worked out for that.
TEST_F(RecordsTest, WhatOthersChangeMeanwhileIsNoticed) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    common::Records ours(to, {"A058", "A001"});
    const int last = ours.currentId(key);
    const auto date = [](int month) { return QDate(2028, month, 1).startOfDay(); };
    common::Records(from, {"A058", "A001"}).add(key, {{"E5845", date(7)}, {"E5803", 700}});
    send(choice(whole({"A001", "A058"}), "何俊"));
    RecordPackage package(file);
    ReceivedRecords records(to, everything, package);
    records.losers();
    // The office's new row takes the number that the arriving one would have got. If the old plan
    // were used, one would replace the other.
    ours.add(key, {{"E5845", date(3)}, {"E5803", 650}});
    const auto taken = records.take(ReceiveMode::Overwrite);
    EXPECT_EQ(taken.changed, 0);
    EXPECT_EQ(taken.added, 1);
    QStringList wages;
    for (const ado::Row row : to.Execute("select E5803,left(Status,1) from A058A001 where A0100=? and ID>? "
                                         "order by ID",
                                         {key.person, last}))
        wages << row.text(0) + " " + row.text(1);
    // Both rows are there in the order of their dates, and the later one is current.
    EXPECT_EQ(wages, QStringList({"650 0", "700 1"}));

    records.losers();
    // Now the person himself is gone. His records can't be placed any more, so the receiving has
    // to stop instead of leaving rows without a person.
    common::Records(to, {"A001", "A001"}).removePerson(key);
    try {
        records.take(ReceiveMode::Overwrite);
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_TRUE(QString(error.what()).contains("刚刚被其他用户")) << error.what();
    }
    EXPECT_EQ(count(to, "A058A001 where A0100='" + key.person + "'"), 0);
}

// The unit put a row in front, so the others have new numbers there. Nobody knows the birthdays.
TEST_F(RecordsTest, ARowIsNotGivenUpForOneThatChanges) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    const auto fill = [&](ado::Connection& cn, const QStringList& names) {
        cn.Execute("delete from A036A001 where A0100=?", {key.person});
        for (int i = 0; i < names.size(); ++i)
            cn.Execute("insert into A036A001(B0110,A0100,ID,Status,A3601) values(?,?,?,?,?)",
                       {key.unit, key.person, (i + 1) * 100,
                        i + 1 == names.size() ? "1000000000" : "0000000000", names[i]});
    };
    const auto filled = [&](ado::Connection& cn) {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select A3601,Status from A036A001 where A0100=? order by ID", {key.person}))
            out << row.text(0) + row.text(1).left(1);
        return out;
    };
    fill(to, {"何父", "何母"});
    fill(from, {"何妻", "何父", "何母"});
    send(choice({{"A001", {"A0101"}}, {"A036", {"A3601", "A3603"}}}, "何俊"));
    // The second time shows that the rows find their equals again and nothing is added twice.
    for (int i = 0; i < 2; ++i) {
        take();
        EXPECT_EQ(filled(to), QStringList({"何妻0", "何父0", "何母1"}));
    }
}

// The office has some of the unit's rises, under numbers of its own. Many are of one day.
TEST_F(RecordsTest, BothOfficesHaveTheSameRowsInTheSameOrder) {
    // A fixed seed makes each run the same, so a failure can be repeated.
    std::mt19937 random(1);
    const auto chance = [&](int most) { return int(random() % unsigned(most)); };
    std::vector<QVariantList> theirs, ours;
    for (const ado::Row person : from.Execute("select B0110,A0100 from A001A001 order by ID")) {
        // A person has two to seven rises. The office keeps about a third of them, two thirds or
        // all, for kept being 0, 1 or 2.
        const int rises = 2 + chance(6), kept = chance(3);
        int year = 2020, number = 0;
        for (int i = 0; i < rises; ++i) {
            if (chance(3) == 0) ++year;
            // The wage grows by 10 with each rise, so rows of the same day can still be told
            // apart.
            QVariantList row{person.value(0),
                             person.value(1),
                             (i + 1) * 100,
                             i + 1 == rises ? "1000000000" : "0000000000",
                             QDate(year, 1, 1).startOfDay(),
                             500 + 10 * i};
            theirs.push_back(row);
            if (chance(3) > kept) continue;
            // The numbers rise in steps of 1 to 100. So the order is the same as in the unit, but
            // often there is no room between two rows.
            row[2] = number += 1 + chance(100);
            row[3] = "0000000000";
            ours.push_back(row);
        }
    }
    const QString insert = "insert into A058A001(B0110,A0100,ID,Status,E5845,E5803) values(?,?,?,?,?,?)";
    for (ado::Connection* cn : {&from, &to}) cn->Execute("delete from A058A001");
    from.WriteRows(insert, theirs);
    to.WriteRows(insert, ours);
    // The office's rows were written without a current mark, as the last rise may not be among
    // them.
    common::repairCurrentRows(to, "A058A001");
    const auto wages = [](ado::Connection& cn) {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select right(A0100,3),year(E5845),E5803,left(Status,1) from A058A001 order by "
                        "A0100,ID"))
            out << row.text(0) + " " + row.text(1) + " " + row.text(2) + " " + row.text(3);
        return out;
    };
    send(choice({{"A058", {"E5845", "E5803"}}}));
    EXPECT_EQ(take().added, int(theirs.size() - ours.size()));
    EXPECT_EQ(wages(to), wages(from));
    // Somebody had put the earlier of two rises behind the later one.
    to.Execute(
        "update A058A001 set ID=1000-ID where E5845='2020-01-01' and ID<1000 and A0100 not in (select "
        "A0100 from A058A001 where E5845<>'2020-01-01' or ID>=1000)");
    // Makes sure that the swapping really changed something, or the next check would prove
    // nothing.
    EXPECT_NE(wages(to), wages(from));
    EXPECT_EQ(take().added, 0);
    // No row was missing, so the order alone had to be put right.
    EXPECT_EQ(wages(to), wages(from));
}

// Both offices added persons, who got the same numbers.
TEST_F(RecordsTest, NoRecordReachesAStrangerWithTheSameNumber) {
    // This user may receive one set and has no right to the main one. The check of the name has to
    // work all the same.
    common::Rights some = everything;
    some.T_Priv2 = some.T_Priv3 = common::Granted({"A004"});
    some.F_Priv2 = common::Granted({"A004.A0405", "A004.A0430"});
    from.Execute(
        "update A004A001 set A0405='11' where A0100 in (select A0100 from A001A001 where A0101='何俊')");
    send(choice({{"A004", {"A0405", "A0430"}}}, "何俊"));
    // The main set isn't among the fields, yet the package has names to compare the persons by. It
    // holds no identity number, as nobody ticked that.
    EXPECT_FALSE(RecordPackage(file).fields().contains("A001"));
    EXPECT_FALSE(common::hasColumn(RecordPackage(file).cn(), "A001A001", "C0139"));
    EXPECT_TRUE(complaint([](RecordPackage& package) {
                    package.cn().Execute("update A001A001 set A0101=null");  // by an older version
                }).contains("请对方选上“姓名”重新发送：何俊"));
    EXPECT_EQ(complaint({}, some), "");
    to.Execute("update A001A001 set A0101='某某' where A0101='何俊'");
    // The code is the same but the name is not, so it is taken for another person and the records
    // stay out.
    EXPECT_TRUE(complaint({}, some).contains("属于别人：何俊"));
}

TEST_F(RecordsTest, AnOlderPackageTellsWhatItWouldTakeBack) {
    // The server time is what dates a package, so it is set for the packing and then given back.
    const auto sendIn = [&](int month, const QString& category = "A001") {
        ado::setServerTime(QDateTime(QDate(2026, month, 1), QTime(8, 0)));
        send({{{"A001", {"A0101", "A0107"}}}, {}, false, false}, category);
        ado::setServerTime({});
    };
    // Gives the date of a package already taken that this one would set back, or no date when
    // there is nothing to ask.
    const auto later = [&] {
        RecordPackage package(file);
        return ReceivedRecords(to, everything, package).overtaken(ReceiveMode::Update).date();
    };
    sendIn(4);
    EXPECT_EQ(later(), QDate());
    take();
    // The same package again would change nothing, so there is no question.
    EXPECT_EQ(later(), QDate());
    const QVariant sex = of(to, "何俊", "A0107");
    to.Execute("update A001A001 set A0107='9' where A0101='何俊'");
    // Here it would undo what the office has changed since.
    EXPECT_EQ(later(), QDate(2026, 4, 1));  // the same one again
    to.Execute("update A001A001 set A0107=? where A0101='何俊'", {sex});
    sendIn(3);
    // A package older than the last one taken is reported, even though its rows are the same.
    EXPECT_EQ(later(), QDate(2026, 4, 1));
    sendIn(3, "A002");
    // What was taken is noted for each category, so the one of A001 says nothing about A002.
    EXPECT_EQ(later(), QDate());
    sendIn(5);
    EXPECT_EQ(later(), QDate());
    // His unit of now has sent newer ones.
    const common::PersonKey person{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    persons::TraPerson(to, "A001").Transfer({{person, "0102", "", ""}});
    to.Execute("insert into sr_ReceivedRecord(typeid,B0110,Made) values('A001','0102','2026-06-01')");
    // What counts is the unit in which the person stands here now. Its package of June is newer
    // than this one of May.
    EXPECT_EQ(later(), QDate(2026, 6, 1));
}

// An empty query means everybody. So when the only picked person is gone, what is left must still
// be a query, one that finds nobody.
TEST_F(RecordsTest, NobodyIsLeftOfAPickedChoice) {
    const common::SetTable main("A001", "A001");
    const common::PersonKey person{of(from, "何俊", "B0110").toString(),
                                   of(from, "何俊", "A0100").toString()};
    const QString query = handPicked(main, {person});
    common::Records(from, main).removePerson(person);
    const auto picked = pickedNow(from, main, query);
    ASSERT_TRUE(picked);
    EXPECT_EQ(picked->gone, 1);
    EXPECT_EQ(RecordSender(viewer()).count(picked->query), 0);
}

// They have no date yet. The office counted on by itself, and has an empty text where the unit has none.
TEST_F(RecordsTest, StudiesThatGoOnStayCurrent) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    // The callers write the numbers themselves, because the order of the numbers differs between
    // the two offices here.
    const auto add = [&](ado::Connection& cn, int id, const char* degree, const QVariant& end,
                         const QVariant& subject, const char* status) {
        cn.Execute("insert into A004A001(B0110,A0100,ID,Status,A0405,A0430,A0415) values(?,?,?,?,?,?,?)",
                   {key.unit, key.person, id, status, degree, end, subject});
    };
    for (ado::Connection* cn : {&from, &to}) cn->Execute("delete from A004A001 where A0100=?", {key.person});
    const QVariant end = QDate(2010, 7, 1).startOfDay();
    add(to, 300, "04", end, "", "1000000000");
    add(from, 100, "04", end, {}, "0000000000");
    add(from, 200, "03", {}, "法学", "1000000000");
    SendChoice sent = choice(whole({"A001", "A004"}), "何俊");
    // First only the current study is sent. It has no date and a smaller number than the office's
    // row, and must still go behind it.
    for (const bool currentOnly : {true, false}) {
        sent.currentOnly = currentOnly;
        send(sent);
        // The second time the finished study comes too and must find its equal, though its number
        // is 100 there and 300 here and its subject is empty in another way.
        EXPECT_EQ(take().added, currentOnly ? 1 : 0);
        EXPECT_EQ(count(to, "A004A001 where A0100='" + key.person + "'"), 2);
        EXPECT_EQ(of(to, "何俊", "A0405", "A004A001"), "03");
    }
}

// The unit put a wage right that should have risen earlier. What the office paid later still holds.
TEST_F(RecordsTest, ACorrectedWageStaysBehindTheWrongOne) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    const auto add = [&](ado::Connection& cn, const QDate& date, int wage) {
        common::Records(cn, {"A058", "A001"}).add(key, {{"E5845", date.startOfDay()}, {"E5803", wage}});
    };
    for (ado::Connection* cn : {&from, &to}) add(*cn, {2028, 1, 1}, 700);
    add(from, {2027, 7, 1}, 750);
    send(choice({{"A001", {"A0101"}}, {"A058", {"E5845", "E5803"}}}, "何俊"));
    EXPECT_EQ(take().added, 1);
    // The correction is the unit's current row and must be current here too, although 2027 is
    // before 2028.
    EXPECT_EQ(of(to, "何俊", "E5803", "A058A001"), 750);
    add(to, {2029, 1, 1}, 900);
    add(from, {2027, 8, 1}, 760);
    send(choice({{"A001", {"A0101"}}, {"A058", {"E5845", "E5803"}}}, "何俊"));
    EXPECT_EQ(take().added, 1);
    // The office has paid something since, which the unit doesn't know. The second correction is
    // added but must not become current before it.
    EXPECT_EQ(of(to, "何俊", "E5803", "A058A001"), 900);
}

// The office's rows have the numbers 1 and 2, and the arriving one belongs between them by its
// date. So all three have to be numbered anew, in hundreds.
TEST_F(RecordsTest, RowsMoveUpWhereThereIsNoRoom) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    const auto add = [&](ado::Connection& cn, int id, int year) {
        cn.Execute(
            "insert into A004A001(B0110,A0100,ID,Status,A0405,A0430) values(?,?,?,'0000000000','11',?)",
            {key.unit, key.person, id, QDate(year, 7, 1).startOfDay()});
    };
    for (ado::Connection* cn : {&from, &to}) cn->Execute("delete from A004A001 where A0100=?", {key.person});
    add(from, 100, 2010);
    add(to, 1, 2009);
    add(to, 2, 2011);
    send(choice({{"A001", {"A0101"}}, {"A004", {"A0405", "A0430"}}}, "何俊"));
    EXPECT_EQ(take().added, 1);
    QStringList years;
    for (const ado::Row row :
         to.Execute("select ID,year(A0430),Status from A004A001 where A0100=? order by ID", {key.person}))
        years << row.text(0) + " " + row.text(1) + " " + row.text(2).left(1);
    // The last one also gets the current mark, which none of them had when they were written.
    EXPECT_EQ(years, QStringList({"100 2009 0", "200 2010 0", "300 2011 1"}));
}

// Both have moved him since it was packed.
TEST_F(RecordsTest, WhoHasMovedSinceIsFound) {
    const common::PersonKey person{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    from.Execute("update A001A001 set A0114='某地' update A058A001 set E5805=1 where left(Status,1)='1'");
    // The closing and opening quotes inside the text make two names of it.
    SendChoice all = choice(whole({}), "何俊','李梅");
    all.withMedia = true;
    send(all);
    const int media = count(to, "AmediaA001");
    // An empty refusal means that the transfer was done.
    EXPECT_EQ(persons::TraPerson(to, "A001").Transfer({{person, "0102", "010203", ""}})[0].refusal, "");
    const auto taken = take();
    // The package still has him in his old unit. He must be found by his own code there, and not
    // come in a second time as a newcomer.
    EXPECT_EQ(taken.newcomers + taken.added, 0);
    EXPECT_EQ(of(to, "何俊", "B0110").toString() + of(to, "何俊", "E0122").toString(),
              "0102010203");  // not the department with the digits of his former one
    EXPECT_EQ(of(to, "何俊", "A0114"), "某地");
    EXPECT_EQ(of(to, "何俊", "E5805", "A058A001"), 1);
    // His photo must find the row that moved with him, and not add another.
    EXPECT_EQ(count(to, "AmediaA001"), media);
}

// The unit has another code here, and somebody whom this office doesn't know.
TEST_F(RecordsTest, ANewcomerFollowsHisUnit) {
    common::Records(to, {"A001", "A001"})
        .removePerson({of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()});
    // This notes for each person the unit code before the change. It is the link from the code in
    // the package to the new one here.
    to.Execute("insert into GZ_FormerUnit(A0100,Unit) select A0100,B0110 from A001A001");
    // Only the first four digits change, so a department 010103 becomes 010903. The unit's own
    // parent stays as it is, while those below it follow.
    to.Execute(
        "update sr_department set code='0109'+substring(code,5,20),pptr=case when len(code)>4 then "
        "'0109'+substring(pptr,5,20) else pptr end where code like '0101%'");
    to.Execute("update A001A001 set B0110='0109',E0122='0109'+substring(E0122,5,20)");
    SendChoice all = choice(whole({}), "何俊");
    all.withMedia = true;
    send(all);
    EXPECT_EQ(take().newcomers, 1);
    EXPECT_EQ(of(to, "何俊", "B0110"), "0109");
    // The department in the package has the old digits too and must be put under the new code.
    EXPECT_EQ(of(to, "何俊", "E0122").toString(), "0109" + of(from, "何俊", "E0122").toString().mid(4));
    EXPECT_EQ(of(to, "何俊", "C5804", "A058A001"), of(from, "何俊", "C5804", "A058A001"));
    EXPECT_EQ(count(to, "AmediaA001"), count(from, "AmediaA001"));
    // The translation has to work for somebody known as well, or the second time would find
    // differences.
    const auto again = take();
    EXPECT_EQ(again.newcomers + again.changed + again.added, 0);
}

TEST_F(RecordsTest, PlacesOfTheOtherOfficeStayThere) {
    // The department 010199 exists in neither office's list, while the other field is an ordinary
    // change that must come through.
    from.Execute("update A001A001 set E0122='010199',A0107='2' where A0101 in ('何俊','李梅')");
    const QVariant department = of(to, "何俊", "E0122"), id = of(to, "何俊", "ID");
    const common::PersonKey gone{of(to, "李梅", "B0110").toString(), of(to, "李梅", "A0100").toString()};
    // With one person removed, the same package meets somebody known and a newcomer.
    common::Records(to, {"A001", "A001"}).removePerson(gone);
    send(choice({{"A001", {"A0101", "A0107", "E0122"}}}, "何俊','李梅"));
    EXPECT_EQ(take().unplaced, QStringList({"何俊", "李梅"}));
    EXPECT_EQ(of(to, "何俊", "E0122"), department);
    // The place in the list stays too, because it belongs to the department that he keeps.
    EXPECT_EQ(of(to, "何俊", "ID"), id);
    EXPECT_EQ(of(to, "何俊", "A0107"), "2");
    EXPECT_TRUE(of(to, "李梅", "E0122").toString().isEmpty());
    // Without a department she goes to the end of the list.
    EXPECT_EQ(of(to, "李梅", "ID"), to.value("select max(ID) from A001A001"));
}

TEST_F(RecordsTest, WhatDoesNotBelongHereIsRefusedWhole) {
    // A statement with a question mark gets a text of 200 signs, which is too long for the fields
    // it is used on. The others have no parameters.
    const auto run = [](const char* sql) {
        return [sql](RecordPackage& package) {
            const QVariantList long_{QString(200, u'某')};
            package.cn().Execute(sql, strchr(sql, '?') ? long_ : QVariantList());
        };
    };
    to.Execute("select * into GZ_A055A001_kept from A055A001 where 1=0");
    SendChoice two = choice(whole({"A001", "A004", "A058"}), "何俊','李梅");
    two.withMedia = true;
    send(two);
    // Each case spoils one thing in a copy of the same good package. Some are hard to see: a code
    // with a blank at its end counts as equal in SQL, and one person's code under two units looks
    // right in each row by itself. Nothing may be taken in part.
    for (const auto& [sql, reason] : {
             std::pair("update A001A001 set B0110='99'", "不属于本单位机构"),
             {"update A058A001 set A0100='1'+A0100", "不属于任何人员"},
             {"update A001A001 set A0101='某某',C0139='1' where A0101='李梅'", "属于别人：某某"},
             {"update A001A001 set A0100=left(A0100,29)+'x' where A0101='李梅'", "人员编码不合规则"},
             {"update A058A001 set ID=100", "重复的记录"},
             {"update A058A001 set A0100=A0100+' ',E5803=1", "不合规则的人员编码"},
             {"update A001A001 set B0110=B0110+' '", "不合规则的人员编码"},
             {"insert into A001A001 select * from A001A001", "重复的人员"},
             {"update A001A001 set A0100='00000000000000000101' + '0000000099',B0110=case A0101 when '何俊' "
              "then '0101' else '0103' end",
              "几个机构"},
             {"update A004A001 set A0410='某某大学某某大学某某大学某某大学某某大学某某大学某某大学某某大学'",
              "“毕业院校”太长"},
             {"update AmediaA001 set caption1=?", "照片的名称太长"},
             {"update A001A001 set C0139=?", "“身份证号”太长"},
             {"drop table A004A001", "缺少“学历学位”"},
         })
        EXPECT_TRUE(complaint(run(sql)).contains(reason)) << sql << ": " << complaint(run(sql)).toStdString();
    // The table is built anew with a text where the date was, since the column must first be able
    // to hold it.
    EXPECT_TRUE(complaint([](RecordPackage& package) {
                    package.cn().Execute(
                        "select B0110,A0100,ID,Status,Status2,A0405,'某年' A0430 into T from A004A001");
                    package.cn().Execute("drop table A004A001");
                    package.cn().Execute("select * into A004A001 from T");
                }).contains("“毕业时间”不能是“某年”"));

    common::Rights some = everything;
    // The receiver lacks the set of wages here, and one single field in the next case. The message
    // names what is missing.
    some.T_Priv2 = common::Granted({"A001", "A004"});
    EXPECT_TRUE(complaint({}, some).contains("“工资”"));
    some = everything;
    some.F_Priv2 = common::Granted({"A0101"});
    EXPECT_TRUE(complaint({}, some).contains("“性别”"));
    some = everything;
    some.D_Priv = {{common::Granted({"0102"}), ""}};
    EXPECT_TRUE(complaint({}, some).contains("您没有下列人员的权限"));

    common::ensureSetBuffers(to, {"A055", "A001"});
    // Her row in this buffer stands for wage business that isn't finished, and a package with
    // wages would get in its way.
    common::copyRows(to, "A055A001", "GZ_A055A001",
                     "left(Status,1)='1' and A0100 in (select A0100 from A001A001 where "
                     "A0101='李梅')");
    EXPECT_TRUE(complaint().contains("没有办完的工资业务：李梅"));
    send(choice({{"A004", {"A0405", "A0430"}}}, "李梅"));
    // Education has nothing to do with wages, so the open business doesn't matter for it.
    EXPECT_EQ(complaint(), "");
    const common::PersonKey gone{of(to, "李梅", "B0110").toString(), of(to, "李梅", "A0100").toString()};
    common::Records(to, {"A001", "A001"}).removePerson(gone);
    // A newcomer needs a main row, and this package brings none.
    EXPECT_TRUE(complaint().contains("没有他们的基本情况"));
    send(choice({{"A004", {"A0405"}}}, "何俊"));
    // This comes after the sending, so the file still has the old value and agrees with the
    // office. Only the package sent next brings a new row, and that one can't be put in its place
    // without a date.
    from.Execute(
        "update A004A001 set A0405='99' where A0100 in (select A0100 from A001A001 where A0101='何俊')");
    EXPECT_EQ(complaint(), "");  // it says nothing new
    send(choice({{"A004", {"A0405"}}}, "何俊"));
    EXPECT_TRUE(complaint().contains("没有“学历学位”的“毕业时间”"));
}

// Who retires comes in his new category and still stands where he worked.
TEST_F(RecordsTest, OnlyTheRetiredMayStandElsewhere) {
    // Copies him into the other category in the unit and sends him from there. The query names
    // that table itself, as choice() reads A001A001 only.
    const auto sendAs = [&](const QString& category) {
        const QString main = "A001" + category;
        common::copyRows(from, "A001A001", main, "A0101='何俊'");
        send({{{"A001", {"A0101"}}}, "select B0110+A0100 from " + main + " where A0101='何俊'", false, false},
             category);
    };
    sendAs("A002");
    // In the office he still stands in A001, and a move to this category isn't allowed to happen
    // through a package.
    EXPECT_TRUE(complaint().contains("其他人员类别"));
    sendAs("A003");
    EXPECT_EQ(take().newcomers, 1);
    from.Execute("update A001A001 set B0110='0103' where A0101='何俊'");
    // The copy with the old unit has to go first, or the next one would be a second row of him.
    from.Execute("delete from A001A003 where A0101='何俊'");
    sendAs("A003");
    EXPECT_TRUE(complaint().contains("其他机构"));
}

TEST_F(RecordsTest, UnitsKeepTheirNamesAndAreNeverAdded) {
    from.Execute("update B001C001 set B0105='别名',B0160='9' where B0110='0102'");
    from.Execute("update B006C001 set D0602=77 where B0110='0102' and ID=200");
    const QVariant name = to.value("select B0105 from B001C001 where B0110='0102'");
    send({whole({}, "C001"), "select B0110 from B001C001 where B0110='0102'", false, true}, "C001");
    // One row of the main set and one of another set have changed. The name is different too, but
    // isn't taken.
    EXPECT_EQ(take().changed, 2);
    EXPECT_EQ(to.value("select B0105 from B001C001 where B0110='0102'"), name);
    EXPECT_EQ(to.value("select B0160 from B001C001 where B0110='0102'"), "9");
    EXPECT_EQ(to.value("select D0602 from B006C001 where B0110='0102' and ID=200").toInt(), 77);
    EXPECT_TRUE(complaint([](RecordPackage& package) {
                    // All tables get the same unknown code. If only one did, its rows would belong
                    // to nobody, and that would be another complaint.
                    for (const char* table : {"B001C001", "B006C001", "B007C001"})
                        package.cn().Execute(QString("update ") + table + " set B0110='0199'");
                }).contains("本单位没有下列编码的机构"));
    // A name alone leaves nothing that may be received.
    send(choice({{"B001", {"B0105"}}}), "C001");
    EXPECT_TRUE(complaint().startsWith("数据包中没有可以接收的指标"));
    EXPECT_TRUE(RecordSender(viewer("C902")).sets().empty());  // posts have nothing but names
}

// Each office gives codes as it likes.
TEST_F(RecordsTest, AUnitWithAnotherNameIsAskedAbout) {
    // Two units get the same new name, so each must be reported by its code.
    to.Execute("update sr_department set description='市残联' where code in ('0101','0103')");
    const auto others = [this] {
        RecordPackage package(file);
        return ReceivedRecords(to, everything, package).otherUnits();
    };
    send(choice(whole({}, "C001")), "C001");
    EXPECT_EQ(others(), QStringList({"0101 市人事局 → 市残联", "0103 市体育运动学校 → 市残联"}));
    send(choice(whole({}), "何俊"));
    EXPECT_EQ(others(), QStringList());  // who is here already is known by his own code
    // Once he is gone from here, the package's unit decides where he goes, and so its name
    // matters.
    common::Records(to, {"A001", "A001"}).removePerson({"0101", of(to, "何俊", "A0100").toString()});
    EXPECT_EQ(others(), QStringList("0101 市人事局 → 市残联"));
}

// This office has entered him under a code of its own.
TEST_F(RecordsTest, ANewcomerWithTheNumberOfSomebodyHereIsAskedAbout) {
    send(choice(whole({}), "何俊"));
    const auto others = [this] {
        RecordPackage package(file);
        return ReceivedRecords(to, everything, package).samePersons();
    };
    EXPECT_EQ(others(), QStringList());
    const QVariant number = of(to, "何俊", "C0139");
    common::Records persons(to, {"A001", "A001"});
    persons.removePerson({"0101", of(to, "何俊", "A0100").toString()});
    // With him gone, nobody here has the number, so there is nothing to ask.
    EXPECT_EQ(others(), QStringList());
    // Added in another unit, he gets a new code but keeps his identity number. The answer tells
    // his name, unit and category here.
    persons.addPerson("0103", {{"A0101", "何俊"}, {"C0139", number}});
    EXPECT_EQ(others(), QStringList("何俊（市体育运动学校，机关公务员）"));
}

TEST_F(RecordsTest, PhotosTravelWhenTheyAreWanted) {
    const QVariant photo = QByteArray("jpg") + '\0' + "new";
    from.Execute("update AmediaA001 set ole1=? where A0100=?", {photo, of(from, "何俊", "A0100")});
    const QVariantList who{of(to, "何俊", "A0100")};
    SendChoice wish = choice({{"A001", {"A0101"}}}, "何俊");
    // Without the wish for media the photo is different but stays at home.
    send(wish);
    EXPECT_EQ(RecordPackage(file).countWithMedia(), 0);
    EXPECT_EQ(take().changed, 0);
    wish.withMedia = true;
    // The scan has its own place there, where the office keeps a contract.
    from.Execute("update AmediaA001 set caption2='扫描件',ole2=? where A0100=?", {photo, who[0]});
    // The second and the fourth place are taken, so the scan must go to the third.
    to.Execute("update AmediaA001 set caption2='合同',ole2=?,caption4='证书',ole4=? where A0100=?",
               {"contract", "paper", who[0]});
    send(wish);
    EXPECT_EQ(RecordPackage(file).countWithMedia(), 1);
    // Photos and other media have a right each. The package has both kinds, so one right by itself
    // isn't enough.
    for (const char* right : {"FUNC_WORK_EDIT_PHOTO", "FUNC_WORK_EDIT_MEDIA"}) {
        common::Rights some = everything;
        some.OperPriv = common::Granted({right});
        EXPECT_TRUE(complaint({}, some).contains("权限")) << right;
    }
    EXPECT_EQ(take(ReceiveMode::Overwrite).changed, 1);
    EXPECT_EQ(to.value("select ole1 from AmediaA001 where A0100=?", who), photo);
    // Even overwriting leaves the office's own papers alone.
    EXPECT_EQ(to.value("select caption2+caption3+caption4 from AmediaA001 where A0100=?", who),
              "合同扫描件证书");
    // The scan now has another place here than in the unit, and must still be recognized.
    EXPECT_EQ(take(ReceiveMode::Overwrite).changed, 0);
}

// The unit sent the last wage only. Its number stands for another event here, and there are papers.
TEST_F(RecordsTest, WhoRetiredKeepsHisFormerRecords) {
    const common::PersonKey key{of(to, "何俊", "B0110").toString(), of(to, "何俊", "A0100").toString()};
    // Rows of the retired get no E5805, so the test can see whether it is filled from the former
    // record. Each row is written as current, which is repaired below where there are several.
    const auto add = [&](ado::Connection& cn, const QString& category, int id, int year, int wage) {
        cn.Execute("insert into A058" + category +
                       "(B0110,A0100,ID,Status,E5845,E5803,E5805) values(?,?,?,'1000000000',?,?,?)",
                   {key.unit, key.person, id, QDate(year, 1, 1).startOfDay(), wage,
                    category == "A001" ? QVariant(wage / 10) : QVariant()});
    };
    to.Execute("delete from A058A001 where A0100=?", {key.person});
    // The unit sends the wage of 2026 as number 100, which here is the one of 2018.
    for (const auto& [id, year, wage] : {std::tuple(100, 2018, 400), {200, 2022, 700}, {300, 2026, 900}})
        add(to, "A001", id, year, wage);
    common::repairCurrentRows(to, "A058A001");
    to.Execute("update AmediaA001 set caption2='扫描件',ole2='scan' where A0100=?", {key.person});
    const QVariant birthday = of(to, "何俊", "A0111"), identity = of(to, "何俊", "C0139");
    common::copyRows(from, "A001A001", "A001A003", "A0101='何俊'");
    add(from, "A003", 100, 2026, 900);
    common::copyRows(from, "AmediaA001", "AmediaA003", "A0100=?", {key.person});
    send({{{"A001", {"A0101"}}, {"A058", {"E5845", "E5803"}}}, {}, false, true}, "A003");
    take();

    const auto retired = persons::retiredPersons(to, everything);
    ASSERT_EQ(retired.size(), 1);
    // Before the former rows go, what the new category lacks has to be taken over from them.
    persons::removeFormerRecords(to, retired, everything);
    QStringList wages;
    for (const ado::Row row : to.Execute("select year(E5845),E5803,E5805,left(Status,1) from A058A003 where "
                                         "A0100=? order by ID",
                                         {key.person}))
        wages << row.text(0) + " " + row.text(1) + " " + row.text(2) + " " + row.text(3);
    // The two older wages moved over, and that of 2026 is there once, with the 90 that the unit
    // hadn't sent.
    EXPECT_EQ(wages, QStringList({"2018 400 40 0", "2022 700 70 0", "2026 900 90 1"}));
    const ado::Recordset main = to.Execute("select A0111,C0139 from A001A003 where A0100=?", {key.person});
    // Only the name was sent, so birthday and identity number can come from the former main row
    // alone.
    EXPECT_EQ(main.value("A0111"), birthday);
    EXPECT_EQ(main.value("C0139"), identity);
    EXPECT_EQ(to.value("select caption2 from AmediaA003 where A0100=?", {key.person}), "扫描件");
    EXPECT_EQ(count(to, "A001A001 where A0101='何俊'"), 0);
}

// A file from elsewhere: nothing in it is run, and one that isn't whole isn't even opened.
TEST_F(RecordsTest, OnlyAWholePackageIsOpened) {
    send(choice(whole({"A001"})));
    QFile source(file);
    ASSERT_TRUE(source.open(QFile::ReadOnly));
    const QByteArray whole = source.readAll();
    source.close();
    QByteArray changed = whole, newer = whole;
    // One byte in the middle is enough to make the file count as damaged.
    changed[changed.size() / 2] = char(changed[changed.size() / 2] + 1);
    newer.replace("PACKAGE 1", "PACKAGE 2");
    // Cut at the end, cut almost to nothing, changed, of a newer version, of the other kind, and
    // empty. Each must be told by its own reason.
    for (const auto& [bytes, reason] : {std::pair(whole.left(whole.size() - 100), "不完整"),
                                        {whole.left(20), "不完整"},
                                        {changed, "不完整"},
                                        {newer, "更新的版本"},
                                        {QByteArray("WAGE PACKAGE 1\n"), "工资业务数据包"},
                                        {QByteArray(), "不是人员或机构信息"}}) {
        Package::store(bytes, file);
        EXPECT_TRUE(complaint().contains(reason)) << reason << complaint().toStdString();
    }
    // Changes the database inside a package and seals it again, so that the file counts as whole.
    // This way the checks behind that one are reached.
    const auto forged = [&](const QStringList& statements) {
        const QString path = folder.filePath("forged.db");
        QFile::remove(path);
        QFile out(path);
        EXPECT_TRUE(out.open(QFile::WriteOnly));
        // Takes off the heading of 17 bytes and the last 32 bytes. What is between them is a plain
        // SQLite database.
        out.write(whole.mid(17, whole.size() - 17 - 32));
        out.close();
        sqlite3* db = nullptr;
        sqlite3_open(path.toUtf8(), &db);
        // The tables use this collation, and SQLite needs one of that name before it can work with
        // them. Comparing bytes is enough here.
        sqlite3_create_collation(db, "TSQL", SQLITE_UTF8, nullptr,
                                 [](void*, int a, const void* one, int b, const void* other) {
                                     return QByteArray(static_cast<const char*>(one), a)
                                         .compare(QByteArray(static_cast<const char*>(other), b));
                                 });
        for (const QString& sql : statements)
            EXPECT_EQ(sqlite3_exec(db, sql.toUtf8(), nullptr, nullptr, nullptr), SQLITE_OK)
                << sqlite3_errmsg(db);
        // Closed before sealing, so that the file is complete when it is read.
        sqlite3_close(db);
        seal(path, whole.left(17), file);
    };
    // A view in place of a table must be refused, even though it gives the same rows.
    forged({"alter table A001A001 rename to Rows", "create view A001A001 as select * from Rows"});
    EXPECT_NE(complaint(), "");
    // The trigger would delete the arriving persons if it ran. The package is taken in as if
    // neither it nor the table were there.
    forged({"create table ArrivedKeys(B0110 text,A0100 text)",
            "create trigger T after insert on ArrivedKeys begin delete from A001A001; end"});
    EXPECT_EQ(complaint(), "");
}

}  // namespace
