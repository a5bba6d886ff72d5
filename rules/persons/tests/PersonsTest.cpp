// What happens to whole persons of the sample.
#include <gtest/gtest.h>

#include "common/KeptRows.h"
#include "common/Procedures.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "persons/Deletion.h"
#include "persons/StartNumber.h"
#include "persons/TraPerson.h"
#include "persons/clsSalaryRecordToDb.h"
#include "testing/Installation.h"

namespace {

using common::PersonKey;
using common::PersonKeys;
using common::Rights;
using persons::Move;
using persons::Moved;
using persons::TraPerson;

// Fixture for moves and deletions. Most tests take a snapshot with holdings or rowsOf, run the
// operation and compare, so a table that was forgotten shows as a difference without being named
// in the test.
struct Persons : testing::Test {
    void SetUp() override {
        common::registerProcedures();
        installation.open(cn);
    }
    // Ordering by ID makes the choice repeatable: the same condition gives the same person as long
    // as the rows don't change. Both arguments go into the SQL as they are.
    PersonKey one(const QString& condition, const QString& category = "A001") {
        const ado::Recordset found = cn.Execute("select top 1 B0110,A0100 from A001" + category + " where " +
                                                condition + " order by ID");
        return {found.text("B0110"), found.text("A0100")};
    }
    // How many rows each table of a category has of a person, without the category's name.
    std::map<std::string, int> holdings(const PersonKey& person, const QString& category) {
        std::map<std::string, int> out;
        // Tables without a row of the person get no entry, so an empty map means that he has
        // nothing left in the category. Cutting off the last four characters turns GZ_A058A001
        // into GZ_A058, which makes maps of two categories comparable.
        for (const QString& table : common::tablesOfCategory(cn, category))
            if (const int rows = cn.value("select count(*) from " + table + " where B0110=? and A0100=?",
                                          {person.unit, person.person})
                                     .toInt())
                out[table.chopped(4).toStdString()] = rows;
        return out;
    }
    // A wage order that waits for its approval, with its wages, and the person's photo.
    void addBuffers(const PersonKey& person, const QString& category = "A001") {
        // Four rows arise, one in each of GZ_A055, GZ_CAL_A055, GZ_A058 and GZ_CAL_A058. Tests
        // that need a reported or refused order set M5504 in GZ_A055 afterwards.
        for (const char* set : {"A055", "A058"})
            for (const char* buffer : {"GZ_", "GZ_CAL_"})
                cn.Execute(
                    "insert into " + QString(buffer) + set + category +
                        "(B0110,A0100,ID,Status,Status2) values(?,?,900,'1000000000','9,正常晋升,##1')",
                    {person.unit, person.person});
        // Photos the sample may already hold go first, so that the person ends up with exactly one
        // row here.
        cn.Execute("delete from Amedia" + category + " where A0100=?", {person.person});
        cn.Execute("insert into Amedia" + category + "(B0110,A0100,caption1) values(?,?,'照片')",
                   {person.unit, person.person});
    }
    // The text follows "from" directly, so callers may append a where clause to the table's name.
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }
    // Rows of the chosen persons in all tables of a category.
    int rowsOf(const PersonKeys& keys, const QString& category) {
        // Rows are summed over the tables, so this shows that something was lost or left over, but
        // not where; holdings tells the table.
        int out = 0;
        for (const QString& table : common::tablesOfCategory(cn, category))
            out += count(table + " where " + keys.condition());
        return out;
    }
    // Declared before cn, so that the connection is destroyed before the installation it was
    // opened on.
    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(Persons, DeletionTakesWholePersonsAndNobodyElse) {
    // Without isnull, persons with no department would be in neither group, since a comparison
    // with null is never true in SQL, and their loss would go unnoticed.
    const PersonKeys office(cn, "select B0110+A0100 from A001A001 where E0122='010101'"),
        others(cn, "select B0110+A0100 from A001A001 where isnull(E0122,'')<>'010101'");
    // Everybody gets a row in a wage buffer before the rows are counted, so the deletion has to
    // reach the buffers of the office and spare those of the others.
    cn.Execute("insert into GZ_A055A001(B0110,A0100,ID) select B0110,A0100,900 from A001A001");
    const int before = rowsOf(others, "A001"), persons = office.count();
    ASSERT_GT(persons, 0);

    // One set: the persons stay.
    const int wages = count("A058A001"), own = count("A058A001 where " + office.condition());
    // The result counts persons, not rows: the wage table loses all rows of the office, however
    // many each person had.
    EXPECT_EQ(persons::remove(cn, {"A058", "A001"}, office, Rights::everything()), persons);
    EXPECT_EQ(count("A058A001"), wages - own);
    EXPECT_EQ(count("A001A001 where " + office.condition()), persons);

    // Who is being approved stays until that is decided.
    const PersonKey reported = one("E0122='010101'");
    // The mark ##SPP1 in Status2 is what holds this person back below; the other persons of the
    // office go in the same call.
    cn.Execute("insert into A058A001(B0110,A0100,ID,Status2) values(?,?,900,'1,正常晋升,##SPP1')",
               {reported.unit, reported.person});
    // Taken after the insert, so that the marked row itself has to survive too.
    const auto waiting = holdings(reported, "A001");
    EXPECT_EQ(persons::remove(cn, {"A001", "A001"}, office, Rights::everything()), persons - 1);
    EXPECT_EQ(holdings(reported, "A001"), waiting);
    // With the mark gone nothing holds him any longer, and the same call now removes the one
    // person who was left.
    cn.Execute("update A058A001 set Status2=null");
    EXPECT_EQ(persons::remove(cn, {"A001", "A001"}, office, Rights::everything()), 1);
    EXPECT_EQ(rowsOf(office, "A001"), 0);
    EXPECT_EQ(rowsOf(others, "A001"), before);
}

// Two rules are checked in turn: without the right in T_Priv4 the call throws, and with it only
// persons of the unit the user sees are deleted. Persons outside are passed over without an error,
// and the result counts just those who went.
TEST_F(Persons, DeletionKeepsToTheRightsOfTheUser) {
    const PersonKeys all(cn, "select B0110+A0100 from A001A002");
    Rights rights = Rights::read(cn, "WANG");  // sees the first school
    EXPECT_THROW(persons::remove(cn, {"A001", "A002"}, all, rights), std::runtime_error);
    rights.T_Priv4 = common::Granted::everything();
    const int here = count("A001A002 where B0110='0102'"), elsewhere = count("A001A002") - here;
    // If all persons were in unit 0102, the test couldn't show that anybody is spared.
    ASSERT_GT(elsewhere, 0);
    EXPECT_EQ(persons::remove(cn, {"A001", "A002"}, all, rights), here);
    EXPECT_EQ(count("A001A002"), elsewhere);
}

TEST_F(Persons, UnitsLoseOneSetAsPersonsDo) {
    // For a unit the key is B0110 alone, without a person's code behind it.
    const PersonKeys school(cn, "select B0110 from B001C001 where B0110='0102'");
    EXPECT_EQ(persons::remove(cn, {"B004", "C001"}, school, Rights::everything()), 1);
    EXPECT_EQ(count("B004C001"), 0);
    // Another set of the units still has rows, so the deletion kept to B004.
    EXPECT_GT(count("B002C001"), 0);
}

TEST_F(Persons, AMoveToAnotherUnitTakesEverythingAlong) {
    // A move to another unit changes only the first part of the key. The person's own code stays,
    // so the new key is known in advance.
    const PersonKey person = one("E0122='010101'"), there{"0102", person.person};
    addBuffers(person);
    // The relations are set up anew with exactly these two fields, so that the notes counted at
    // the end come from them and from nothing in the sample.
    cn.Execute("delete from sr_tkp_relation");
    for (const char* field : {"E0122", "B0110"})
        cn.Execute("insert into sr_tkp_relation(relationsetid,typeid,relationfield) values('A001','A001',?)",
                   {field});
    const auto before = holdings(person, "A001");
    // Makes sure that a buffer, the photo and an ordinary set are really among the tables
    // compared, or equal maps would prove little.
    ASSERT_TRUE(before.contains("GZ_CAL_A058") && before.contains("Amedia") && before.contains("A025"));

    // The moves run one after another: the first takes him to 0102, the second looks for him under
    // the old key and is refused, and the third finds him under the new key and takes away his
    // department.
    const QVector<Moved> moved =
        TraPerson(cn, "A001")
            .Transfer({{person, "0102", "010202", ""}, {person, "0102", "", ""}, {there, "0102", "", ""}});
    EXPECT_EQ(moved[0].refusal.toStdString(), "");
    EXPECT_FALSE(moved[0].name.isEmpty());
    EXPECT_FALSE(moved[1].refusal.isEmpty());  // he has gone
    EXPECT_EQ(holdings(there, "A001"), before);
    EXPECT_TRUE(holdings(person, "A001").empty());
    // This is the state after the third move: an empty department is stored as null in E0122,
    // while M9021 becomes an empty text.
    EXPECT_EQ(count("A001A001 where A0100='" + person.person + "' and E0122 is null and M9021=''"), 1);
    // The department says more than the unit.
    const ado::Recordset noted = cn.Execute("select B0110,fieldname from sr_tkp_change order by B0110");
    // Two of the three moves went through and there are two notes in all, although two fields are
    // registered. Sorted by unit, the first one belongs to the move out of 0101 and names E0122,
    // not B0110.
    ASSERT_EQ(noted.RecordCount(), 2);
    EXPECT_EQ((noted.at(0).text(0) + noted.at(0).text(1)).toStdString(), "0101E0122");
}

TEST_F(Persons, AKeyThatExistsIsRefusedAndNobodyIsMerged) {
    const PersonKey person = one("E0122='010101'");
    // Another person with the same code already sits in the target unit. Moving there would give
    // two persons one key.
    cn.Execute("insert into A001A001(B0110,A0100,ID,A0101) values('0103',?,5,'同码')", {person.person});
    const auto before = holdings(person, "A001");
    // This move has nothing against it. It stands last to show that refusals before it don't stop
    // the rest of the call.
    const Move other{one("E0122='010102'"), "0103", "", ""};
    const QVector<Moved> moved =
        TraPerson(cn, "A001").Transfer({{person, "0103", "", ""}, {person, "0101", "019999", ""}, other});
    EXPECT_FALSE(moved[0].refusal.isEmpty());
    EXPECT_FALSE(moved[1].refusal.isEmpty());  // there is no such department
    EXPECT_TRUE(moved[2].refusal.isEmpty());
    // Neither refused move has changed a table of the person, and the one in 0103 is still there
    // once.
    EXPECT_EQ(holdings(person, "A001"), before);
    EXPECT_EQ(count("A001A001 where A0101='同码'"), 1);
}

// Every value of every set and the photo, without the unit's code.
std::map<std::string, QVariantList> valuesOf(ado::Connection& cn, const QString& person,
                                             const QString& category) {
    // The key is table and column, such as A001A001.E0122, and the list holds that column's values
    // in the order of the rows. Null values are left out, so a column without any value has no
    // entry.
    std::map<std::string, QVariantList> out;
    for (const QString& table : common::tablesOfCategory(cn, category)) {
        // Rows are found by the person's code alone, so that the result can be compared across a
        // change of unit. Tables without an ID are sorted by A0100, which is the same in all rows
        // found and only keeps the statement valid.
        const ado::Recordset rows = cn.Execute("select * from " + table + " where A0100=? order by " +
                                                   (common::hasColumn(cn, table, "ID") ? "ID" : "A0100"),
                                               {person});
        for (const ado::Row row : rows)
            for (size_t i = 0; i < rows.columns().size(); ++i)
                if (const QString name = rows.columnName(int(i)); name != "B0110" && !row.isNull(int(i)))
                    out[(table + "." + name).toStdString()] << row.value(int(i));
    }
    return out;
}

// The person goes from A001 to A002, changes his unit there and comes back. Everything but his
// unit and department must be as it was, including fields for which the other category may have no
// place.
TEST_F(Persons, WhoComesBackToHisCategoryHasEverythingAgain) {
    const PersonKey person = one("E0122='010101'"), there{"0102", person.person};
    const auto before = valuesOf(cn, person.person, "A001");
    const auto refusal = [](const QVector<Moved>& moved) { return moved[0].refusal.toStdString(); };
    // A small result would mean that the sample has hardly anything to lose, and the comparison
    // below would say little.
    ASSERT_GT(before.size(), 100u);
    QStringList told;
    // Asks before the move which sets have something to keep for a way from A001 to A002, with
    // their descriptions and numbers of rows.
    for (const auto& set :
         common::KeptRows(cn, "A001", "A002").of(PersonKeys(cn, "select '" + person.joined() + "'")))
        told << QString("%1 %2").arg(set.description).arg(set.rows);
    EXPECT_EQ(told.join("、").toStdString(), "基本情况 1、职务 5、工资 13");

    EXPECT_EQ(refusal(TraPerson(cn, "A001").TransferTo("A002", {person}, TraPerson::Delete)), "");
    EXPECT_TRUE(valuesOf(cn, person.person, "A001").empty());
    // He changes his unit while he is away, so the way back starts from the new key and what was
    // kept has to follow it.
    EXPECT_EQ(refusal(TraPerson(cn, "A002").Transfer({{person, "0102", "010202", ""}})), "");
    EXPECT_EQ(refusal(TraPerson(cn, "A002").TransferTo("A001", {there}, TraPerson::Delete)), "");
    auto after = valuesOf(cn, person.person, "A001");
    // These two fields changed with the move inside A002, so they are taken over from before and
    // don't count as differences.
    for (const char* place : {"A001A001.E0122", "A001A001.M9021"}) after[place] = before.at(place);
    // Has to come before the loop: after[field] would add an empty entry for a missing field, and
    // the sizes would no longer tell.
    EXPECT_EQ(after.size(), before.size());
    for (const auto& [field, values] : before) EXPECT_EQ(after[field], values) << field;
    // valuesOf leaves out the unit, so this checks that the rows really stand under the new one.
    EXPECT_EQ(count("A007A001 where B0110='0102' and A0100='" + person.person + "'"), 5);
    // What was kept has gone back into the set, and nothing of it stays behind.
    EXPECT_EQ(count("KEPT_A058A001"), 0);
}

// In the other category his rows are renumbered, corrected and deleted, and a new one gets a free number.
TEST_F(Persons, KeptFieldsFindTheirRowsAgain) {
    const PersonKey person = one("E0122='010101'");
    const QString wages = "select E5845,%1 from A058A001 where A0100='" + person.person + "' order by ID";
    // Keyed by the date in E5845, since the numbers of the rows are changed below and can't
    // identify them any more.
    QMap<QDateTime, QVariant> before;
    const QString field = "E5806";
    for (const ado::Row row : cn.Execute(wages.arg(field))) before[row.date(0)] = row.value(1);
    TraPerson(cn, "A001").TransferTo("A002", {person}, TraPerson::Delete);
    common::Records there(cn, {"A058", "A002"});
    const int last = there.currentId(person),
              first = cn.value("select min(ID) from A058A002 where A0100=?", {person.person}).toInt();
    there.remove(person, last);
    // The new row gets the number of the one just removed. Kept fields that were matched by ID
    // alone would land on this row of 2030, to which they don't belong.
    EXPECT_EQ(there.add(person, {{"E5845", QDateTime(QDate(2030, 1, 1), QTime())}}), last);
    // Now no row of his has the number it came with, either; the row that was first is found under
    // first + 7 in the next step.
    cn.Execute("update A058A002 set ID=ID+7 where A0100=?", {person.person});
    there.update(person, first + 7, {{"C5804", 12345}});

    TraPerson(cn, "A002").TransferTo("A001", {person}, TraPerson::Delete);
    // Rows with a known date must have their old E5806 again. The date of 2030 isn't in the map,
    // for which value() gives an empty QVariant, so that row has to come back without one.
    for (const ado::Row row : cn.Execute(wages.arg(field)))
        EXPECT_EQ(row.value(1), before.value(row.date(0))) << row.text(0).toStdString();
    // One row was removed and one added, so the number is the same as before.
    EXPECT_EQ(count("A058A001 where A0100='" + person.person + "'"), before.size());
}

// His pension was adjusted before somebody noticed that he hadn't retired.
TEST_F(Persons, WhoComesBackFromRetirementHasHisWageAgain) {
    for (const char* category : {"A001", "A002"}) {
        const PersonKey person = one("E0122 is not null", category);
        QStringList columns = common::columnsOf(cn, QString("A058") + category);
        // Number, status and date may differ after the return without the wage being another one,
        // so they are left out of the comparison.
        for (const char* other : {"ID", "Status", "Status2", "E5845"}) columns.removeAll(other);
        // Lists each remaining column with its value for the rows whose Status begins with 1, so
        // that a failure names the columns that differ.
        const auto wage = [&] {
            QStringList out;
            for (const ado::Row row : cn.Execute("select " + columns.join(',') + " from A058" + category +
                                                     " where left(Status,1)='1' and A0100=?",
                                                 {person.person}))
                for (int i = 0; i < columns.size(); ++i) out << columns[i] + " " + row.text(i);
            return out;
        };
        const QStringList before = wage();
        const int rows = count(QString("A058") + category + " where A0100='" + person.person + "'");
        TraPerson(cn, category).TransferTo("A003", {person}, TraPerson::Delete);
        common::Records(cn, {"A058", "A003"}).copyForAll("select '" + person.joined() + "'");
        // The current row in A003 gets other amounts, which must not replace the wage he had
        // before.
        cn.Execute("update A058A003 set C5866=1234.5,E5881=100 where left(Status,1)='1' and A0100=?",
                   {person.person});
        TraPerson(cn, "A003").TransferTo(category, {person}, TraPerson::Delete);
        EXPECT_EQ(wage(), before);
        // The wage is the old one, yet the history has grown by one row: the time in A003 isn't
        // wiped out by the return.
        EXPECT_EQ(count(QString("A058") + category + " where A0100='" + person.person + "'"), rows + 1);
    }
}

// Kept rows belong to the person and not to the category he went to. They stay while he is in any
// category and go with his last row, whichever of the two ways of deletion is used.
TEST_F(Persons, WhatIsKeptGoesWithThePerson) {
    const QVector<PersonKey> two{one("E0122='010101'"), one("E0122='010102'")};
    TraPerson(cn, "A001").TransferTo("A002", two, TraPerson::Delete);
    const int rows = count("KEPT_A058A001");
    // Retain leaves him in A002 as well, so removing him there doesn't remove him altogether.
    TraPerson(cn, "A002").TransferTo("A003", {two[0]}, TraPerson::Retain);
    common::Records(cn, {"A001", "A002"}).removePerson(two[0]);  // he is still in another category
    EXPECT_EQ(count("KEPT_A058A001"), rows);
    const PersonKeys first(cn, "select B0110+A0100 from A001A003 where A0100='" + two[0].person + "'");
    persons::remove(cn, {"A001", "A003"}, first, Rights::everything());
    EXPECT_EQ(count("KEPT_A058A001 where A0100='" + two[0].person + "'"), 0);
    // The second person was only in A002, so this is already his last category and his kept rows
    // go at once.
    common::Records(cn, {"A001", "A002"}).removePerson(two[1]);
    EXPECT_EQ(count("KEPT_A058A001"), 0);
}

TEST_F(Persons, TheFormerCategoryCanKeepItsRows) {
    const PersonKey kept = one("E0122='010102'"), known = one("E0122='010103'");
    // He is there under another unit.
    cn.Execute("insert into A001A002(B0110,A0100,ID) values('0103',?,5)", {known.person});
    const auto all = holdings(kept, "A001"), his = holdings(known, "A001");
    const QVector<Moved> moved = TraPerson(cn, "A001").TransferTo("A002", {known, kept}, TraPerson::Retain);
    EXPECT_FALSE(moved[0].refusal.isEmpty());
    EXPECT_TRUE(moved[1].refusal.isEmpty());
    EXPECT_EQ(holdings(kept, "A001"), all);
    // He is now in both categories, with as many wage rows in the new one as in the old.
    EXPECT_EQ(holdings(kept, "A002")["A058"], all.at("A058"));
    EXPECT_EQ(holdings(known, "A001"), his);
}

// What hinders one person shows only while many are written together.
TEST_F(Persons, WhoFailsAmongManyStaysAlone) {
    const PersonKeys office(cn, "select B0110+A0100 from A001A001 where E0122='010101'");
    QVector<PersonKey> all;
    for (const ado::Row row :
         cn.Execute("select B0110,A0100 from A001A001 where " + office.condition() + " order by ID"))
        all << PersonKey{row.text(0), row.text(1)};
    // The person who fails is the second, so there has to be somebody before him and somebody
    // after him.
    ASSERT_GT(all.size(), 2);
    const PersonKey& stuck = all[1];
    // His wage rows are already in the target, and the primary key added next makes a second
    // insert of them fail. He gets no row in A001A002, so nothing but the writing itself stands in
    // his way.
    cn.Execute("insert into A058A002(B0110,A0100,ID) select B0110,A0100,ID from A058A001 where A0100=?",
               {stuck.person});
    cn.Execute("alter table A058A002 add primary key(B0110,A0100,ID)");
    const auto before = holdings(stuck, "A001");
    for (const Moved& moved : TraPerson(cn, "A001").TransferTo("A002", all, TraPerson::Delete)) {
        // Exactly one person is refused, and the others of the same call get through, those before
        // him as well as those after him.
        EXPECT_EQ(moved.refusal.isEmpty(), moved.person != stuck) << moved.refusal.toStdString();
        EXPECT_FALSE(moved.name.isEmpty());
    }
    EXPECT_EQ(holdings(stuck, "A001"), before);
    EXPECT_EQ(count("A001A001 where " + office.condition()), 1);
    EXPECT_EQ(count("A001A002 where " + office.condition()), all.size() - 1);
}

TEST_F(Persons, OpenOrdersDoNotGoIntoAnotherCategory) {
    const PersonKey person = one("E0122='010101'"), reported = one("E0122='010102'");
    for (const PersonKey& each : {person, reported}) addBuffers(each);
    // With M5504 at 2 the order counts as reported: it can't be given up, and its person can't
    // leave the category.
    cn.Execute("update GZ_A055A001 set M5504='2' where A0100=?", {reported.person});
    const PersonKeys both(cn, "select distinct B0110+A0100 from GZ_A055A001");
    // Each call really tries the move, so a person who isn't refused has left A001 afterwards. The
    // answers follow the order reported, then person.
    const auto refused = [&] {
        QList<bool> out;
        for (const Moved& moved :
             TraPerson(cn, "A001").TransferTo("A002", {reported, person}, TraPerson::Delete))
            out << !moved.refusal.isEmpty();
        return out;
    };
    EXPECT_EQ(refused(), QList<bool>({true, true}));
    persons::clsSalaryRecordToDb filing(cn, "A001");
    // Only the order that can still be given up is named; the reported one is left out.
    EXPECT_EQ(filing.namesWithOpenOrders(both).size(), 1);
    const int settled = holdings(person, "A001")["A058"];
    filing.giveUp(both);
    EXPECT_EQ(refused(), QList<bool>({true, false}));
    // The given up orders haven't become wage rows on the way: he arrives with as many as he had
    // before.
    EXPECT_EQ(holdings(person, "A002")["A058"], settled);
    // giveUp was called with both persons but has left the buffer of the reported one alone.
    EXPECT_EQ(holdings(reported, "A001")["GZ_CAL_A058"], 1);
}

TEST_F(Persons, AMissingRightLeavesThePersonWhole) {
    ado::Connection wang;
    // A second connection to the same installation under another user, while cn goes on looking at
    // the tables without his limits.
    installation.open(wang, "Wage", "WANG");  // may change few sets
    const PersonKey person = one("E0122='010202'", "A002"), next = one("E0122='010203'", "A002");
    const auto before = holdings(person, "A002");
    TraPerson mover(wang, "A002");
    // A change of department within the unit is allowed to him. It leaves the key as it is, so
    // person can be used again below.
    EXPECT_TRUE(mover.Transfer({{person, "0102", "010203", ""}})[0].refusal.isEmpty());
    const auto refusal = [](const char* set) {
        return "您没有对指标集 " + std::string(set) + " 的操作权限！请重新设置操作权限！";
    };
    // Another unit means that the key changes in all sets, and the message names a set he may not
    // change.
    EXPECT_EQ(mover.Transfer({{person, "0103", "", ""}})[0].refusal.toStdString(), refusal("工作简历"));
    const QVector<Moved> moved = mover.TransferTo("A024", {person, next}, TraPerson::Delete);
    EXPECT_EQ(moved[1].refusal.toStdString(), refusal("基本情况"));  // the first one's
    // The refused moves may have begun with sets he is allowed to change; nothing of that may
    // remain.
    EXPECT_EQ(holdings(person, "A002"), before);
}

TEST_F(Persons, WaitingOrdersAreSettledButNotRefusedOnes) {
    const PersonKey person = one("E0122='010101'"), refused = one("E0122='010102'");
    for (const PersonKey& each : {person, refused}) addBuffers(each);
    // With M5504 at 3 the order counts as refused and isn't settled.
    cn.Execute("update GZ_A055A001 set M5504='3' where A0100=?", {refused.person});
    const PersonKeys both(cn, "select distinct B0110+A0100 from GZ_A055A001");
    const int rows = holdings(person, "A001")["A058"], others = count("A058A001") - rows;

    persons::clsSalaryRecordToDb filing(cn, "A001");
    EXPECT_EQ(filing.namesToSettle(both).size(), 1);
    filing.toStandard(both);
    EXPECT_EQ(filing.namesToSettle(both), QStringList());
    // The waiting order has become one more wage row, and its buffers are empty, as the next check
    // shows: holdings has no entry for a table without rows.
    EXPECT_EQ(holdings(person, "A001")["A058"], rows + 1);
    EXPECT_EQ(holdings(person, "A001").count("GZ_A058") + holdings(person, "A001").count("GZ_CAL_A055"), 0u);
    // Just one row may be the current one, and it carries no mark in Status2 any longer.
    EXPECT_EQ(cn.Execute("select ID from A058A001 where left(Status,1)='1' and isnull(Status2,'')='' and "
                         "B0110=? and A0100=?",
                         {person.unit, person.person})
                  .RecordCount(),
              1);
    // Only the settled person has gained a row, so the total grows by exactly one.
    EXPECT_EQ(count("A058A001"), others + rows + 1);
    EXPECT_EQ(holdings(refused, "A001")["GZ_A058"], 1);
}

// Who stays after all keeps his business and his wage.
TEST_F(Persons, OnlyWhoMovesHasHisOrdersSettled) {
    const PersonKey goes = one("E0122='010101'"), stays = one("E0122='010102'");
    for (const PersonKey& each : {goes, stays}) addBuffers(each);
    const auto before = holdings(stays, "A001");
    // In each round the first person must get through and the second must be refused with his
    // buffers and wages untouched.
    const auto check = [&](const QVector<Moved>& moved) {
        EXPECT_EQ(moved[0].refusal.toStdString(), "");
        EXPECT_FALSE(moved[1].refusal.isEmpty());
        EXPECT_EQ(holdings(stays, "A001"), before);
    };
    persons::clsSalaryRecordToDb filing(cn, "A001");
    // The mover calls this with the persons who leave. Settling inside it, and not before the
    // move, is what spares those who turn out to be refused.
    TraPerson mover(cn, "A001", [&](const PersonKeys& leaving) { filing.toStandard(leaving); });
    // The key he would get in 0102 is taken, so his move is refused.
    cn.Execute("insert into A001A001(B0110,A0100,ID) values('0102',?,1)", {stays.person});
    check(mover.Transfer({{goes, "0102", "010202", ""}, {stays, "0102", "010202", ""}}));
    const PersonKey there{"0102", goes.person};
    EXPECT_EQ(holdings(there, "A001").count("GZ_A058"), 0u);

    cn.Execute("insert into A001A002(B0110,A0100,ID) values('0103',?,1)", {stays.person});
    // His first orders were settled by the move before, so he needs new ones for the second round.
    addBuffers(there);
    check(mover.TransferTo("A002", {there, stays}, TraPerson::Delete));

    // Where the move fails after that, the settlement goes back with it.
    cn.Execute("delete from A001A001 where B0110='0102' and A0100=?", {stays.person});
    // With the row in 0102 gone, only the exception can stop the move. It comes after the
    // settlement, which must then be undone, and its text becomes the refusal.
    TraPerson failing(cn, "A001", [&](const PersonKeys& leaving) {
        filing.toStandard(leaving);
        throw std::runtime_error("失败");
    });
    EXPECT_EQ(failing.Transfer({{stays, "0102", "010202", ""}})[0].refusal, "失败");
    EXPECT_EQ(holdings(stays, "A001"), before);
}

TEST_F(Persons, NewPersonsBeginAboveAllNumbersInUse) {
    // A person's code here is twenty zeros and a number of ten digits; the highest such number in
    // use decides.
    const QString unit = QString(20, '0');
    cn.Execute("insert into A001A024(B0110,A0100,ID) values('0102',?,100)", {unit + "0000000800"});
    // A code that isn't a number has no say in the minimum, which is 801 after the 800 in another
    // category.
    cn.Execute("insert into A001A001(B0110,A0100,ID) values('0101','OLD-CODE',100)");
    EXPECT_EQ(persons::MinimumPersonNumber(cn).toStdString(), "801");
    // Refused are a number already in use, an empty text, a letter, a sign and eleven digits, one
    // more than the code has room for.
    for (const char* refused : {"800", "", "12a", "-900", "12345678901"})
        EXPECT_THROW(persons::setStartNumber(cn, refused), std::runtime_error) << refused;
    // Spaces around the number and a leading zero do no harm: the next person gets 900 itself.
    persons::setStartNumber(cn, " 0900 ");
    const auto fresh = common::Records(cn, {"A001", "A001"}).addPerson("0101");
    EXPECT_EQ(fresh.person.right(10).toStdString(), "0000000900");
}

}  // namespace
