/*
 * Runs Organisation against an installed pair of databases, Wage and WageCalc, and reads the
 * outcome back with plain SQL. A test usually notes some counts or texts, lets an Organisation
 * move, merge, recode or delete nodes, and compares. strays() and mentions() search the tables for
 * codes that were left behind, while tree() and rights() turn the node table and a user's rights
 * into one comparable text. The connection cn serves the checks and the users other than LI, who
 * works on a connection of his own. Helpers that switch the default database of cn set it back to
 * Wage, because the queries here name most tables without a database.
 */
#include "dept/Organisation.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QRegularExpression>
#include <QTemporaryDir>
#include <thread>

#include "ado/Turn.h"
#include "common/Changes.h"
#include "common/Tables.h"
#include "common/WorkLock.h"
#include "dept/CodeChange.h"
#include "dept/CodeExchange.h"
#include "dept/CodeText.h"
#include "testing/Installation.h"
#include "testing/Program.h"

using namespace dept;

namespace {

class OrganisationTest : public testing::Test {
  protected:
    // GoogleTest builds a new fixture, and with it a new Installation, for each test, so a test
    // can't lean on what another one has changed.
    void SetUp() override {
        installation.open(cn);
        // An unfiled business of one teacher, in the buffers of both databases.
        for (const char* database : {"Wage", "WageCalc"})
            cn.Execute(
                QString("insert into %1..GZ_A058A002 select top 1 * from Wage..A058A002 where B0110='0102'")
                    .arg(database));
    }
    // By his own login: a server asks for his rights too.
    Organisation organisation(const QString& user = "LI") {
        // LI's connection is opened at the first call and then kept. From that moment cn isn't the
        // only one connected, which matters to tests that hand a used code to another node: they
        // must close own first or work as SA.
        if (user != "LI") return {cn, {"Wage", "WageCalc"}, user};
        if (own.State() == 0) installation.open(own, "Wage", "LI");
        return {own, {"Wage", "WageCalc"}, user};
    }

    // A server hears a moment later that somebody has gone.
    void waitUntilAlone() {
        // Gives up after 500 waits of 10 ms, about five seconds, without reporting it; the
        // assertion that follows in the test then fails instead.
        for (int i = 0; i < 500 && !cn.isAlone(); ++i) usleep(10'000);
    }

    // The parent stays unset, since create() takes it as an argument; a node meant for receive()
    // needs it filled in by the test. The type decides where the name is kept: the tests find a
    // post in B001C902 and a unit or department in B001C001.
    Node draft(Kind kind, const QString& code, const QString& name) const {
        Node node;
        node.kind = kind;
        node.code = code;
        node.name = name;
        node.type = kind == Kind::Post ? "C902" : "C001";
        return node;
    }
    // On a server the other one holds copies of persons only, made anew by each business.
    QStringList databases() const {
        // Where the tables are shared, checking WageCalc too would judge copies that a move
        // needn't have touched.
        return cn.sharesTables() ? QStringList{"Wage"} : QStringList{"Wage", "WageCalc"};
    }
    // Codes that name no node, and rows that have lost their person: there must be none.
    QStringList strays() {
        // Returns one text for each finding, so that comparing with an empty list prints what is
        // wrong and where. An empty or null code counts as no node and passes, because the query
        // adds '' to the known codes.
        QStringList out;
        for (const QString& database : databases()) {
            // codeColumns() and the table names in the queries carry no database, so both follow
            // this setting.
            cn.setDefaultDatabase(database);
            for (const CodeColumn& each : codeColumns(cn))
                for (const ado::Row row :
                     cn.Execute("select distinct " + each.column + " from " + each.table + " where isnull(" +
                                each.column + ",'') not in(select code from sr_department union select '')"))
                    out << each.table + each.column + "=" + row.text(0);
            // The list of sets is read from Wage in both rounds, but the tables it names are
            // looked up in the database of the round.
            for (const ado::Row row :
                 cn.Execute("select setid,typeid from Wage..sr_builtcollect where left(setid,1)='A'")) {
                // Set A058 with type A001 gives A058A001, whose persons must stand in A001A001.
                // Unit and number are compared together, so a row that kept its former unit while
                // the person moved on is found.
                const QString table = row.text(0) + row.text(1);
                if (cn.Execute("select B0110 from " + table +
                               " where B0110+A0100 not in(select B0110+A0100 from A001" + row.text(1) + ")")
                        .RecordCount() > 0)
                    out << "persons of " + table;
            }
        }
        // Without this the unqualified queries of the test would go on in WageCalc.
        cn.setDefaultDatabase("Wage");
        return out;
    }
    // One word for each node, in order of code: the code, a plus if it has children, the level,
    // the name. "010206+3工资福利科" is node 010206 with something below it on level 3, and
    // "010206014工资科科长" is post 01020601 on level 4. Code and level run together without a gap.
    QString tree(const QString& table = "sr_department") {
        QStringList out;
        for (const ado::Row row :
             cn.Execute("select code,cptr,codelevel,description from " + table + " order by code"))
            out << row.text(0) + (row.text(1) == "1" ? "+" : "") + row.text(2) + row.text(3);
        return out.join(' ');
    }
    static QString codes(const QVector<Node>& nodes) {
        QStringList out;
        for (const Node& node : nodes) out << node.code;
        return out.join(' ');
    }
    // The list of codes has a comma on both sides of each code, so a search for ",0101," can't hit
    // 010102. The column name goes into the statement as text, since only values can be bound.
    QString rights(const QString& user, const QString& column = "D_Priv") {
        return cn.value("select " + column + " from SM_User_Privileges where UserName=?", {user}).toString();
    }

    // Both databases get the value, so that it doesn't matter from which of them the right is
    // read.
    void setRight(const QString& user, const QString& column, const QVariant& value) {
        for (const char* database : {"Wage", "WageCalc"})
            cn.Execute(
                QString("update %1..SM_User_Privileges set %2=? where UserName=?").arg(database, column),
                {value, user});
    }
    // Texts in both databases that hold the code or one below it.
    QStringList mentions(const QString& code) {
        // No digit may stand before the code, but more may follow. Sought 010102 is found in
        // '010102' and in 01010201, and not in 99010102.
        const QRegularExpression sought("(?<![0-9])" + code);
        QStringList out;
        for (const QString& database : databases()) {
            cn.setDefaultDatabase(database);
            // GZ_FormerCode is passed over, so a former code that stands there doesn't count as
            // left behind.
            for (const ado::Row table :
                 cn.Execute("select name from sysobjects where xtype='U' and name<>'GZ_FormerCode'")) {
                const ado::Recordset rows = cn.Execute("select * from [" + table.text(0) + "]");
                // A0100 is the number of a person; digits in it that look like a code say nothing
                // about a node.
                for (int i = 0; i < int(rows.columns().size()); ++i)
                    if (rows.columns()[size_t(i)].type.isText() && rows.columnName(i) != "A0100")
                        for (const ado::Row row : rows)
                            if (row.text(i).contains(sought))
                                out << table.text(0) + "." + rows.columnName(i) + ": " + row.text(i);
            }
        }
        cn.setDefaultDatabase("Wage");
        return out;
    }

    // Declared before the connections and therefore destroyed after them, so they are closed while
    // the installation still exists.
    testing::Installation installation;
    ado::Connection cn, own;
};

TEST_F(OrganisationTest, DepartmentTakesPersonsAndPostsToAnotherUnit) {
    // One person gets a post below the department, so that the test can see three levels of codes
    // change in the same row: unit, department and post.
    const QString person = cn.value("select top 1 A0100 from A001A001 where E0122='010102'").toString();
    cn.Execute("update A001A001 set M9021='01010201' where A0100=?", {person});
    // Three conditions with different fates: 0101 stays a unit, the pattern on E0122 must follow
    // the department, and A0191 holds no code of a node although its value looks like one.
    cn.Execute("update SM_User_Privileges set CONDITION_PRIV=? where UserName='LI'",
               {"#$%&.B0110='0101' and #$%&.E0122 like '010102%' and #$%&.A0191='010102'"});
    cn.Execute("insert into WageCalc..GZ_A058A001 select top 1 * from A058A001 where A0100=?", {person});
    const int before = cn.value("select count(*) from A001A001 where E0122='010102'").toInt();
    ASSERT_GT(before, 1);
    // The installed data must be free of strays, or the same check after the move would prove
    // nothing.
    ASSERT_EQ(strays(), QStringList());

    // A new code is counted on from the highest sibling in steps of two: 0102 has departments up
    // to 010204, so the newcomer becomes 010206.
    EXPECT_EQ(organisation().TransferUnit("010102", "0102"), "010206");
    EXPECT_EQ(strays(), QStringList());
    EXPECT_EQ(cn.value("select count(*) from A001A001 where E0122='010206' and B0110='0102'").toInt(),
              before);
    // What lies below keeps its own last digits and changes only the front: 01010201 becomes
    // 01020601.
    EXPECT_EQ(cn.value("select M9021 from A001A001 where A0100=?", {person}).toString(), "01020601");
    EXPECT_GT(cn.value("select count(*) from A058A001 where B0110='0102' and A0100=?", {person}).toInt(), 0);
    if (!cn.sharesTables())
        EXPECT_EQ(cn.value("select B0110 from WageCalc..GZ_A058A001 where A0100=?", {person}).toString(),
                  "0102");
    // The shared tree and the copies that users have of it must agree, also in the other database.
    for (const char* table : {"sr_department", "dep_LI", "WageCalc..dep_WANG"})
        EXPECT_TRUE(tree(table).contains("010206+3工资福利科 010206014工资科科长"))
            << qPrintable(tree(table));
    // The new code takes the place of the former one in the list; the order of the others is kept.
    EXPECT_TRUE(rights("LI").contains(",010101,010206,010103,01020601,")) << qPrintable(rights("LI"));
    EXPECT_EQ(rights("LI", "CONDITION_PRIV"),
              "#$%&.B0110='0101' and #$%&.E0122 like '010206%' and #$%&.A0191='010102'");
}

// Who held the department with its former unit sees its persons no longer, unless the new unit is his too.
TEST_F(OrganisationTest, RightsGoAlongButNotThoseOfTheFormerUnit) {
    // The moved department has two posts, 01010201 and 01010202. Whoever held 0101 with it loses
    // it unless 0102 is his too, as the second and third case show. Whoever held only a part, as
    // in the fourth, keeps just that part, even though the new unit is his. An empty list stays
    // empty, because it stands for no restriction.
    const struct {
        const char *before, *after;
    } cases[] = {
        {",010102,01010201,", ",010206,01020601,"},  // 01010202 stays closed
        {",0101,0102,010102,01010201,", ",0101,0102,010206,01020601,"},
        {",0101,010101,010102,01010201,", ",0101,010101,"},
        {",0102,01010201,", ",0102,01020601,"},
        {",0102,",
         ",0102,010206,01020601,01020602,"},  // nothing of it before, and now it belongs to the unit
        {",0101,", ",0101,"},
        {"", ""},
    };
    for (const auto& each : cases) {
        // The distance from the start of the array is the index, so the users are U0, U1 and so
        // on, and the loop after the move finds them by the same sum.
        const QString user = QString("U%1").arg(&each - cases);
        cn.Execute("insert into SM_User_Privileges(UserName,D_Priv,D_Priv4) values(?,?,?)",
                   {user, each.before, each.before});
        cn.Execute("select * into dep_" + user + " from sr_department");
        // The user's copy of the tree has to match his list before the move. For an empty list it
        // stays as copied, with all nodes open.
        if (*each.before)
            cn.Execute("update dep_" + user + " set privilege='0' where charindex(','+code+',',?)=0",
                       {each.before});
    }
    organisation().TransferUnit("010102", "0102");
    for (const auto& each : cases) {
        const QString user = QString("U%1").arg(&each - cases);
        EXPECT_EQ(rights(user), each.after);
        EXPECT_EQ(rights(user, "D_Priv4"), each.after);
        // The copy of the tree must say the same as the list: privilege is 1 exactly for the
        // listed codes, or for all of them if the list is empty.
        for (const ado::Row row : cn.Execute("select code,privilege from dep_" + user))
            EXPECT_EQ(row.text(1) == "1",
                      !*each.after || QString(each.after).contains("," + row.text(0) + ","))
                << qPrintable(user + " " + row.text(0));
    }
}

// A slip that is put right must leave no stranger with a right to the unit.
TEST_F(OrganisationTest, AUnitTakesAlongOnlyWhoHoldsItForItself) {
    // The three texts are the rights before the move, while the unit is 010206 below 0102, and
    // after it has come back to the top unit. The first user has it only as long as it lies in his
    // 0102. The second holds it for itself and keeps it on both ways. The third loses it with the
    // first move, as 0102 isn't his, and gets it again through 01.
    const struct {
        const char *before, *below, *after;
    } cases[] = {{",0102,", ",0102,010206,", ",0102,"},  // he got it with the unit above
                 {",0103,", ",010206,", ",0104,"},
                 {",01,0103,", ",01,", ",01,0104,"}};
    for (const auto& each : cases)
        cn.Execute("insert into SM_User_Privileges(UserName,D_Priv,D_Priv4) values(?,?,?)",
                   {QString("U%1").arg(&each - cases), each.before, each.before});
    EXPECT_EQ(organisation("SA").TransferUnit("0103", "0102"), "010206");
    for (const auto& each : cases) EXPECT_EQ(rights(QString("U%1").arg(&each - cases)), each.below);
    // It doesn't get 0103 back: the highest sibling left is 0102, and two steps on is 0104.
    EXPECT_EQ(organisation("SA").TransferUnit("010206", "01"), "0104");
    for (const auto& each : cases) EXPECT_EQ(rights(QString("U%1").arg(&each - cases)), each.after);
}

// A list or card that was opened before names the former code.
TEST_F(OrganisationTest, WhatIsTypedForAUnitFollowsIt) {
    // B006C001 holds numbers by unit and period; the test uses the record with ID 200.
    const common::SetTable months("B006", "C001");
    // Builds what an open card would hold: the place of the record, the value read from it, and
    // the value typed but not yet written.
    const auto type = [&](const QString& unit, int persons) {
        common::Change change{common::rowAt(cn, months, {unit, {}}, 200), *common::findField(cn, "D0602")};
        change.before = cn.value("select D0602 from B006C001 where B0110=? and ID=200", {unit});
        change.after = persons;
        return change;
    };
    // Both changes are made before the codes move, so they name 0103 and 0102 to the end.
    const common::Change moved = type("0103", 6), merged = type("0102", 28);
    Node node = organisation("SA").structure().node("0103");
    node.code = "0105";
    organisation("SA").modify("0103", node);
    // The second change of code in a row: 0103 became 0105 and now becomes 010105. The write below
    // still names 0103 and has to find its way over both steps.
    organisation("SA").TransferUnit("0105", "0101");
    common::writeChanges(cn, "C001", {moved});
    EXPECT_EQ(cn.value("select B0110 from B006C001 where ID=200 and D0602=6").toString(), "010105");

    organisation("SA").MergeUnit("0102", "0101");  // which has records of its own
    // The record of 0102 couldn't move to a place that 0101 already fills, so the typed value has
    // no record left to go to and must not land in that of 0101.
    EXPECT_THROW(common::writeChanges(cn, "C001", {merged}), common::Replaced);
}

TEST_F(OrganisationTest, ConditionsFollow) {
    // The first cases follow: a code compared with a code column, on either side of the sign, in a
    // list, before a % or in a subquery. One case stays and needn't be named: left(E0122,2)='01'
    // and between '0101' and '0109' hold for 010102 and 010206 alike. The last ones can't be
    // rewritten by swapping a code: between '010101' and '010103' takes in 010102 but not 010206,
    // and '01010_' stands for its siblings too.
    const struct {
        const char *before, *after;  // null: it can't follow
    } cases[] = {
        {"isnull(#$%&.E0122,'')<>'010102'", "isnull(#$%&.E0122,'')<>'010206'"},
        {"isnull(A001A001.E0122,'') not in ('010101', '010102')",
         "isnull(A001A001.E0122,'') not in ('010101', '010206')"},
        {"not (M9021 like N'010102%' or 1=2)", "not (M9021 like N'010206%' or 1=2)"},
        {"SELECT B0110+A0100 FROM A001A001 WHERE (B0110 like '0101%' and A0100 in (select A0100 from A001A001 where '010102'=[E0122]))",
         "SELECT B0110+A0100 FROM A001A001 WHERE (B0110 like '0101%' and A0100 in (select A0100 from A001A001 where '010206'=[E0122]))"},
        {"(E0122='010102' and (1=1", "(E0122='010206' and (1=1"},
        {"E0122 in(select code from sr_department where pptr='010102')",
         "E0122 in(select code from sr_department where pptr='010206')"},
        {"若(A001.E0122='010102' 且 A001.A0107='1', 10, 0)",
         "若(A001.E0122='010206' 且 A001.A0107='1', 10, 0)"},
        {"E0122 in(select code from sr_department where (pptr='010102')) and A0724 in(select code from codeview_ZW where code='010102')",
         "E0122 in(select code from sr_department where (pptr='010206')) and A0724 in(select code from codeview_ZW where code='010102')"},
        {"A055.A5515 = '010102'\nA001.E0122 = '010102'\nA007.A0724 = 若(A001.E0122 = '010102', '010102', 1)",
         "A055.A5515 = '010102'\nA001.E0122 = '010206'\nA007.A0724 = 若(A001.E0122 = '010206', '010102', 1)"},
        {"A0191='010102' and left(E0122,2)='01' and E0122 between '0101' and '0109' and case A0724 when '010102' then 1 end=1",
         "A0191='010102' and left(E0122,2)='01' and E0122 between '0101' and '0109' and case A0724 when '010102' then 1 end=1"},
        {"left(#$%&.E0122,6)='010102' and 1=1", nullptr},
        {"A0107='1' and E0122 between '010101' and '010103'", nullptr},
        {"E0122 like '01010_'", nullptr},
        {"B0110+A0100='0101000000000000000101010000000001'", nullptr},
        {"case E0122 when '010102' then 1 end=1", nullptr},
        {"E0122='010102", nullptr},
    };
    // On a server formulas are compared with the codes that moved.
    int id = 1000;
    for (const auto& each : cases) {
        // Counted up before use, so the first case is formula 1001 and the eleventh, the first
        // that can't follow, is 1011. The names in the expected messages rest on this, so a new
        // case put in between shifts them.
        ++id;
        cn.Execute("insert into ST_Formula(FormulaID,FormulaName,Formula) values(?,?,?)",
                   {id, QString::number(id), each.before});
    }
    // Persons picked by hand are found by their numbers.
    cn.Execute("insert into sr_send_precept(sendname,typeId,Query) values('月报','A001',?)",
               {"SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE 'p' + B0110 + '.' + A0100 IN "
                "('p0101.000000000000000001010000000001')"});
    // The form is stored as bytes, not as text, and mixes the code with words that must come
    // through unchanged.
    const QString form = "[题]{类别}登记表|{B0110}{若(E0122='%1','工资',E0122)}";
    cn.Execute("insert into rpt_gridfile(tabid,GridFile) values(7,?)", {form.arg("010102").toUtf8()});
    // One object is kept for both attempts, because leaveConditions() has to be known to the
    // second.
    Organisation office = organisation();
    try {
        office.TransferUnit("010102", "0102");
        ADD_FAILURE() << "conditions that stay weren't named";
    } catch (const ConditionsStay& left) {
        // Names each condition with the part that can't follow. The order of the list is compared
        // as well.
        EXPECT_EQ(left.conditions,
                  QStringList({"公式“1012”：E0122 between '010101' and '010103'",
                               "公式“1014”：B0110+A0100='0101000000000000000101010000000001'",
                               "公式“1015”：'010102'", "公式“1013”：E0122 like '01010_'",
                               "公式“1016”：E0122='010102", "公式“1011”：left(E0122,6)='010102'"}));
    }
    // The exception has undone the move: the department still has its former code.
    EXPECT_TRUE(office.structure().has("010102"));
    // From here on such conditions are left as they are and no longer stop the move.
    office.leaveConditions();
    office.TransferUnit("010102", "0102");
    id = 1000;
    // A case without a second text must read exactly as it was put in.
    for (const auto& each : cases)
        EXPECT_EQ(cn.value("select Formula from ST_Formula where FormulaID=?", {++id}).toString(),
                  each.after ? each.after : each.before);
    EXPECT_EQ(cn.value("select GridFile from rpt_gridfile where tabid=7").toByteArray(),
              form.arg("010206").toUtf8());
}

TEST_F(OrganisationTest, OldCodesAreNowhere) {
    // The user may not see two departments, and somebody has a post but no department.
    setRight("LI", "CONDITION_PRIV",
             "isnull(#$%&.E0122,'') not in ('010102','010103') and #$%&.E0122<>'010101'");
    const QString person = cn.value("select top 1 A0100 from A001A001 where E0122='010102'").toString();
    // With the department empty, only the post ties this person to what is moved; the unit must
    // follow all the same, from 0101 to 0102.
    cn.Execute("update A001A001 set E0122='',M9021='01010201' where A0100=?", {person});
    const QString before = organisation().structure().node("0101").name;

    organisation().TransferUnit("010102", "0102");
    // Shows that the search does find codes, so that the empty result for the former one means
    // something.
    EXPECT_NE(mentions("010206"), QStringList());
    EXPECT_EQ(mentions("010102"), QStringList());
    EXPECT_EQ(cn.value("select B0110+M9021 from A001A001 where A0100=?", {person}).toString(),
              "010201020601");
    // A merged node has no new code of its own: where 010103 was named, 010101 takes its place, as
    // the list in the condition shows below.
    organisation().MergeUnit("010103", "010101");
    EXPECT_EQ(mentions("010103"), QStringList());
    EXPECT_EQ(rights("LI", "CONDITION_PRIV"),
              "isnull(#$%&.E0122,'') not in ('010206','010101') and #$%&.E0122<>'010101'");
    // The last part of the code gets three digits, which makes 0101001 of 010101.
    organisation().changeCodeWidth("010101", 3);
    EXPECT_EQ(mentions("010101"), QStringList());
    organisation().create("0102", draft(Kind::Department, "010299", "校史馆"));
    // The condition names the node on both sides of an "or" before it is deleted, so that the
    // deletion has something to clear away.
    setRight("LI", "CONDITION_PRIV", "#$%&.E0122='010299' or #$%&.B0110<>'010299'");
    organisation().DeleteUnitData({"010299"});
    EXPECT_EQ(mentions("010299"), QStringList());  // the next node with this code must not inherit it
    EXPECT_EQ(strays(), QStringList());
}

TEST_F(OrganisationTest, NewCodeOfAUnitReachesEveryTable) {
    const int persons = cn.value("select count(*) from A001A002 where B0110='0102'").toInt();
    // modify() takes the whole node, so it is read first and only what shall change is
    // overwritten.
    Node node = organisation().structure().node("0102");
    node.code = "0108";
    node.name = "市实验中学";
    organisation().modify("0102", node);
    EXPECT_EQ(strays(), QStringList());
    EXPECT_EQ(cn.value("select count(*) from A001A002 where B0110='0108'").toInt(), persons);
    // The row that SetUp() put into each buffer must have followed, once in each database.
    for (const QString& database : databases())
        EXPECT_EQ(cn.value("select count(*) from " + database + "..GZ_A058A002 where B0110='0108'").toInt(),
                  1);
    EXPECT_EQ(cn.value("select DptID+DptName from GZ_InitPD where Users='WANG'").toString(),
              "0108市实验中学");
    EXPECT_EQ(cn.value("select B0105 from B001C001 where B0110='0108'").toString(), "市实验中学");
    // The departments get the new front as well: 010201 to 010204 become 010801 to 010804.
    EXPECT_EQ(rights("WANG"), ",0108,010801,010802,010803,010804,");
}

TEST_F(OrganisationTest, MergedUnitHandsOverPersons) {
    const int persons = cn.value("select count(*) from A001A001 where B0110='0101'").toInt();
    organisation().MergeUnit("0101", "0102");
    EXPECT_EQ(strays(), QStringList());
    // The count fits only because 0102 had no persons of this type before.
    EXPECT_EQ(cn.value("select count(*) from A001A001 where B0110='0102'").toInt(), persons);
    const Structure structure = organisation().structure();
    EXPECT_FALSE(structure.has("0101"));
    // Four departments of its own and three that came: 010101, 010102 and 010103 became 010206,
    // 010208 and 010210.
    EXPECT_EQ(structure.children("0102").size(), 7);
    EXPECT_EQ(structure.children("0102").last().name, "人事任免科");
    // WANG had the school alone and gets what came to it. LI loses the merged unit and keeps its departments.
    EXPECT_EQ(rights("WANG"), ",0102,010201,010202,010203,010204,010206,010208,01020801,01020802,010210,");
    EXPECT_EQ(cn.value("select privilege from dep_WANG where code='01020801'").toString(), "1");
    EXPECT_FALSE(rights("LI").contains(",0101,"));
    EXPECT_TRUE(rights("LI").contains(",010206,010208,010210,"));
    EXPECT_EQ(cn.value("select DptID+DptName from GZ_InitPD where Users='LI'").toString(), "0102市第一中学");

    organisation().MergeUnit("010202", "0102");  // a department into its own unit
    EXPECT_EQ(strays(), QStringList());
}

TEST_F(OrganisationTest, OfficeGrowsFromNothing) {
    // Kept for the whole test, so each step also shows that the object sees what its earlier calls
    // have changed.
    Organisation office = organisation();
    for (const char* unit : {"0101", "0102", "0103"})
        cn.Execute("delete from sr_department where code like ?+'%'", {unit});
    // The answer is the last part of the next code, not the whole code: after 01 comes 03. Below a
    // node without children, as in the next check, it starts at 01.
    EXPECT_EQ(office.GetMaxChildCode("UN"), "03");
    EXPECT_EQ(office.GetMaxChildCode("01"), "01");
    office.create("UN", draft(Kind::Unit, "03", "市财政局"));
    office.create("03", draft(Kind::Department, "0301", "预算科"));
    office.create("0301", draft(Kind::Post, "030101", "科长"));
    office.create("03", draft(Kind::Department, "0305", "国库科"));
    // Counted on from the highest, 0305, not from the number of children.
    EXPECT_EQ(office.GetMaxChildCode("03"), "07");
    office.create("03", draft(Kind::Department, "0399", "办公室"));
    // After 99 two digits have no room for another step, so the search starts again from below; 01
    // is taken, 02 is free.
    EXPECT_EQ(office.GetMaxChildCode("03"), "02");  // the first gap
    EXPECT_TRUE(tree().contains("03+1市财政局 0301+2预算科 0301013科长 03052国库科 03992办公室"))
        << qPrintable(tree());
    EXPECT_EQ(cn.value("select B0105 from WageCalc..B001C902 where B0110='030101'").toString(), "科长");
    EXPECT_TRUE(rights("LI").endsWith(",03,0301,030101,0305,0399,"));  // who made them
    // Read as two flags: 1 for LI, who made the node, and 0 for WANG.
    EXPECT_EQ(cn.value("select privilege from dep_LI where code='0305'").toString() +
                  cn.value("select privilege from dep_WANG where code='0305'").toString(),
              "10");

    // Only the order changes here, not the code: the next step still addresses the node as 0399.
    office.ChangeUnitOrder("0399", "0301");
    EXPECT_EQ(office.structure().children("03").first().name, "办公室");
    office.changeCodeWidth("0399", 3);
    // The width holds for all siblings: 0301 becomes 03001 and 0305 becomes 03005. The post below
    // keeps its own two digits and turns from 030101 into 0300101.
    EXPECT_TRUE(tree().contains("03001+2预算科 03001013科长 030052国库科")) << qPrintable(tree());
    EXPECT_EQ(cn.value("select B0105 from B001C902 where B0110='0300101'").toString(), "科长");
}

TEST_F(OrganisationTest, NewCodesMayBeOldOnesOfOthers) {
    const int officials = cn.value("select count(*) from A001A001 where B0110='0101'").toInt();
    const int teachers = cn.value("select count(*) from A001A002 where E0122='010201'").toInt();
    Node bureau = organisation().structure().node("0101");
    bureau.code = "0121";
    organisation().modify("0101", bureau);
    // Shortens the last part to one digit, so 010201 becomes 01021, the very code that the bureau
    // 0121 gets below.
    organisation().changeCodeWidth("010201", 1);
    cn.Execute("update SM_User_Privileges set D_Priv=',0121,' where UserName='LI'");
    cn.Execute("update SM_User_Privileges set D_Priv=',01021,' where UserName='WANG'");

    // LI's connection would count as somebody else at work, and then 01021 couldn't pass to
    // another node.
    own.Close();
    waitUntilAlone();                               // then a code may go to another node
    organisation("SA").changeCodeWidth("0121", 3);  // 0121 becomes 01021, and 01021 becomes 010021
    EXPECT_EQ(strays(), QStringList());
    // The two changes overlap: had 0121 been turned into 01021 first and then 01021 into 010021,
    // the persons and rights of both nodes would have ended under one code. The counts and rights
    // below tell them apart.
    EXPECT_EQ(organisation().structure().node("01021").name, "市人事局");
    EXPECT_EQ(cn.value("select B0105 from B001C001 where B0110='010021'").toString(), "校长办公室");
    EXPECT_EQ(cn.value("select count(*) from A001A001 where B0110='01021'").toInt(), officials);
    EXPECT_EQ(cn.value("select count(*) from A001A002 where E0122='010021'").toInt(), teachers);
    EXPECT_EQ(rights("LI") + rights("WANG"), ",01021,,010021,");
}

// Who has a window open would write what he types for one unit into another.
TEST_F(OrganisationTest, WhileOthersWorkACodeStaysWithItsNode) {
    cn.Close();
    int opened[2];
    ASSERT_EQ(pipe(opened), 0);
    // Opens a connection as WANG, reports it with one byte through the pipe, and then sleeps with
    // the connection open until it is killed.
    testing::Program colleague([&] {
        ado::Connection his;
        installation.open(his, "Wage", "WANG");
        if (write(opened[1], "", 1) == 1) pause();
    });
    char signal;
    // Blocks until the colleague is connected; without it the refusals below would depend on who
    // is faster.
    ASSERT_EQ(read(opened[0], &signal, 1), 1);
    installation.open(cn);
    const auto recode = [&](const char* code, const char* newCode) {
        Node node = organisation("SA").structure().node(code);
        node.code = newCode;
        organisation("SA").modify(code, node);
    };
    recode("0103", "0105");
    // 0103 names no node now, but the colleague may still have it on his screen as the former code
    // of 0105.
    EXPECT_THROW(recode("0102", "0103"), std::runtime_error);
    EXPECT_THROW(organisation("SA").create("01", draft(Kind::Unit, "0103", "新单位")), std::runtime_error);
    recode("0105", "0107");
    recode("0107", "0103");  // its own
    organisation("SA").create("01", draft(Kind::Unit, "0109", "新单位"));
    organisation("SA").DeleteUnitData({"0109"});
    // The deleted 0109 still counts: the highest living code is 0103, yet the next one offered is
    // 11.
    EXPECT_EQ(organisation("SA").GetMaxChildCode("01"), "11");
    recode("0103", "0113");

    colleague.kill();
    for (const int end : opened) close(end);
    waitUntilAlone();
    // The same call as the one refused above; it passes now that nobody else is connected.
    recode("0102", "0103");
    EXPECT_EQ(organisation("SA").structure().node("0103").name, "市第一中学");
    EXPECT_EQ(strays(), QStringList());
}

TEST_F(OrganisationTest, RevokedUnitLeavesNothingBehind) {
    organisation().create("0102", draft(Kind::Department, "010205", "校史馆"));
    // The department is the only right WANG has, so deleting it takes the last code from his list.
    cn.Execute("update SM_User_Privileges set D_Priv=',010205,' where UserName='WANG'");
    cn.Execute("update GZ_InitPD set DptID='010205' where Users='WANG'");
    organisation().DeleteUnitData({"010205"});
    EXPECT_FALSE(organisation().structure().has("010205"));
    EXPECT_EQ(strays(), QStringList());
    // An empty text would open all units to the user.
    EXPECT_EQ(rights("WANG"), ",");
    EXPECT_EQ(cn.value("select DptID from GZ_InitPD where Users='WANG'").toString(), "");
}

TEST_F(OrganisationTest, WhatIsRefusedChangesNothing) {
    organisation().create("0102", draft(Kind::Department, "010205", "校史馆"));
    // Noted after the empty department 010205 was added. It has no persons, so deleting it can
    // only fail for want of the right.
    const QString before = tree();
    // The cases run in this order on one installation, and what a case sets stays for the next:
    // the deletion right taken from LI also decides the merge after it. Each message is a part of
    // the expected text.
    const struct {
        const char* message;
        std::function<void(Organisation)> act;
    } cases[] = {
        {"已经存在", [&](Organisation o) { o.create("01", draft(Kind::Unit, "0103", "新单位")); }},
        {"2位数字", [&](Organisation o) { o.create("01", draft(Kind::Unit, "01004", "新单位")); }},
        {"数字组成", [&](Organisation o) { o.create("01", draft(Kind::Unit, "010A", "新单位")); }},
        {"名称不能为空", [&](Organisation o) { o.create("01", draft(Kind::Unit, "0109", " ")); }},
        {"不能建立", [&](Organisation o) { o.create("0102", draft(Kind::Post, "010209", "校长")); }},
        {"还有人员", [](Organisation o) { o.DeleteUnitData({"0102"}); }},
        {"没有删除权限",
         [&](Organisation o) {
             setRight("LI", "T_Priv4", "('B001','B002')");
             o.DeleteUnitData({"010205"});
         }},
        {"没有删除权限", [](Organisation o) { o.MergeUnit("010205", "010201"); }},
        {"自己的下级", [](Organisation o) { o.TransferUnit("01", "0102"); }},
        {"部门只能放在单位或部门下面", [](Organisation o) { o.TransferUnit("010203", "UN"); }},
        {"下层", [](Organisation o) { o.MergeUnit("0103", "010203"); }},
        {"有岗位的部门", [](Organisation o) { o.MergeUnit("010102", "0102"); }},
        {"同一上级", [](Organisation o) { o.ChangeUnitOrder("010102", "010203"); }},
        {"相关的业务工作",
         [&](Organisation o) {
             // The lock is a global temporary table. The next case drops it before taking another
             // one, or the first lock would still be the reason for the refusal.
             common::takeWorkLock(cn, "##GZ_1_正常晋升工资");
             o.TransferUnit("010102", "0102");
         }},
        {"系统管理员（SA）",
         [&](Organisation o) {
             cn.Execute("drop table [##GZ_1_正常晋升工资]");
             common::takeWorkLock(cn, "##GZLock_WAGECALC_A001");  // a wage business of Paydesk
             o.changeCodeWidth("010102", 3);
         }},
        {"其中5人的类别",
         [&](Organisation o) {
             // LI may now see only two types of persons, so the message has to count those in the
             // unit whose type is closed to him.
             setRight("LI", "TYPE_PRIV", "('A002','C001')");
             o.DeleteUnitData({"0102"});
         }},
    };
    for (const auto& each : cases) {
        try {
            each.act(organisation());
            ADD_FAILURE() << "not refused: " << each.message;
        } catch (const std::runtime_error& error) {
            // Checks the reason too, since another refusal would also leave the tree as it was.
            EXPECT_TRUE(QString(error.what()).contains(each.message)) << error.what();
        }
        EXPECT_EQ(tree(), before) << each.message;
    }
}

// The window greys what is foreign, but the tree may scroll below the pointer.
TEST_F(OrganisationTest, ForeignNodesAreRefused) {
    const QString before = tree();
    Node school = organisation().structure().node("0102");
    // receive() gets no parent as an argument, so the node must carry it.
    Node top = draft(Kind::Unit, "02", "外单位");
    top.parent = rootCode;
    // WANG holds 0102 and its departments. Several cases have one end in his own unit, so both
    // ends must be checked. The change of width names his own unit, but would recode its siblings
    // 0101 and 0103 as well.
    const std::function<void(Organisation)> cases[] = {
        [](Organisation o) { o.TransferUnit("010203", "0101"); },
        [](Organisation o) { o.TransferUnit("010101", "0102"); },
        [](Organisation o) { o.MergeUnit("010204", "010101"); },
        [](Organisation o) { o.ChangeUnitOrder("0102", "0101"); },
        [](Organisation o) { o.changeCodeWidth("0102", 3); },
        [](Organisation o) { o.DeleteUnitData({"0103"}); },
        [&](Organisation o) { o.create("0101", draft(Kind::Department, "010109", "新部门")); },
        [&](Organisation o) { o.create("UN", top); },
        [&](Organisation o) { o.modify("0101", school); },
        [&](Organisation o) { o.receive({top}); },
    };
    for (const auto& act : cases) {
        try {
            act(organisation("WANG"));
            ADD_FAILURE() << "not refused: " << &act - cases;
        } catch (const std::runtime_error& error) {
            // The text must speak of rights, so that a refusal for another reason doesn't pass.
            EXPECT_TRUE(QString(error.what()).contains("权限")) << error.what();
        }
        EXPECT_EQ(tree(), before);
    }
    // Who may use a top unit, but not make one, can't receive one either.
    setRight("LI", "OperPriv", ",FUNC_DEPT_RECV,");
    EXPECT_THROW(organisation().receive({top}), std::runtime_error);
    setRight("LI", "OperPriv", ",FUNC_DEPT_RECV,FUNC_DEPT_NEW_UNIT,");
    // Both rights are there now: to receive, and to make a top unit. The new unit is added to what
    // LI may see.
    organisation().receive({top});
    EXPECT_TRUE(rights("LI").endsWith(",02,"));
}

TEST_F(OrganisationTest, TopUnitBelongsToTheGroupOfItsMaker) {
    // ZHAO has no rights of his own here, only those of his group. The new unit must therefore go
    // into the group's list, while the copy of the tree that is marked is his.
    cn.Execute("insert into SM_UserGroup(UserName,UserGroup_Name) values('ZHAO','payroll')");
    cn.Execute("insert into SM_User_Privileges(UserName,D_Priv) values('payroll',',01,')");
    cn.Execute("select * into dep_ZHAO from sr_department");
    organisation("ZHAO").create("UN", draft(Kind::Unit, "02", "市财政局"));
    EXPECT_EQ(rights("payroll"), ",01,02,");
    EXPECT_EQ(cn.value("select privilege from dep_ZHAO where code='02'").toString(), "1");
    EXPECT_FALSE(rights("LI").contains(",02,"));
}

TEST_F(OrganisationTest, FailureInOneDatabaseUndoesTheOther) {
    if (cn.sharesTables()) GTEST_SKIP() << "there is one tree";
    const QString before = tree();
    // Takes the code 010206 in WageCalc alone, so the move collides there although Wage has room
    // for it.
    cn.Execute("insert into WageCalc..sr_department(code) values('010206')");
    EXPECT_THROW(organisation().TransferUnit("010102", "0102"), ado::Error);
    EXPECT_EQ(tree(), before);
    cn.Execute("delete from WageCalc..sr_department where code='010206'");
    // The same move passes and gets the same code, so the failed attempt has left nothing in the
    // way.
    EXPECT_EQ(organisation().TransferUnit("010102", "0102"), "010206");
}

TEST_F(OrganisationTest, StoppedMoveChangesNothing) {
    const QStringList before = mentions("010102");
    {
        const ado::Turn turn;
        // Waits until the move reports three tenths of its work and then stops it from a second
        // thread, while the move runs in the test's own. The move has to get that far, since
        // join() waits for this thread.
        std::thread user([] {
            while (ado::Turn::done() < 0.3) std::this_thread::yield();
            ado::Turn::stop();
        });
        EXPECT_THROW(organisation().TransferUnit("010102", "0102"), std::exception);
        user.join();
    }
    // Compares the texts of all tables searched, not just the tree.
    EXPECT_EQ(mentions("010102"), before);
}

// Two databases, some hundred tables: a program killed on the way has moved all or nothing.
TEST_F(OrganisationTest, KilledMoveIsWholeOrNotDone) {
    QString code = "010102";
    for (int round = 0; round < 6; ++round) {
        // Closed during the moves and opened anew once the program is killed, so the checks start
        // on a fresh connection.
        cn.Close();
        int moved[2];
        ASSERT_EQ(pipe(moved), 0);
        testing::Program child([&] {
            ado::Connection own;
            installation.open(own);
            Organisation office(own, {"Wage", "WageCalc"}, "SA");
            // A byte is sent before each move. The second byte therefore says that the first move
            // is complete.
            for (QString at = code; write(moved[1], "", 1) == 1;)
                at = office.TransferUnit(at, at.startsWith("0101") ? "0102" : "0101");
        });
        // The first move is done, and the next one killed at another moment each time.
        char signal;
        for (int i = 0; i < 2; ++i) ASSERT_EQ(read(moved[0], &signal, 1), 1);
        // The waits grow from 20 ms in the first round to 205 ms in the sixth, to hit different
        // stages of a move.
        usleep(useconds_t(20'000 + round * 37'000));
        child.kill();
        close(moved[0]);
        close(moved[1]);
        installation.open(cn);
        EXPECT_EQ(strays(), QStringList());
        // Found by its name, because nobody knows how many moves were finished. The next round
        // starts from this code.
        code = cn.value("select code from sr_department where description='工资福利科'").toString();
        EXPECT_EQ(
            cn.value("select code from WageCalc..sr_department where description='工资福利科'").toString(),
            code);
        // Even a return to 0101 doesn't give the first code again: counting goes on from 010103
        // and leads to 010105.
        EXPECT_NE(code, "010102");
    }
}

TEST_F(OrganisationTest, CodesTravelAsAFile) {
    QTemporaryDir folder;
    const QString path = folder.path() + "/codes.mdb";
    writeCodes(organisation("SA").structure(), "0103", path);
    organisation("SA").create("0103", draft(Kind::Department, "010301", "田径队"));
    // Writes to the same path again; the file must now hold the new department, which is then
    // deleted and has to come back from it.
    writeCodes(organisation("SA").structure(), "0103", path);
    organisation("SA").DeleteUnitData({"010301"});
    // Takes the record of 0101 away, though the codes written start at 0103. The check of its name
    // and status further down expects it to be there again.
    cn.Execute("delete from B001C001 where B0110='0101'");
    organisation("SA").receive(readCodes(path));
    EXPECT_EQ(organisation("SA").structure().node("010301").name, "田径队");

    // What is empty there empties nothing.
    Node node = organisation("SA").structure().node("010301");
    // The short name is given after the file was written, so the file has none for this node.
    node.shortName = "田径";
    organisation("SA").modify("010301", node);
    organisation("SA").receive(readCodes(path));
    EXPECT_EQ(organisation("SA").structure().node("010301").shortName, "田径");
    const QString other = folder.path() + "/other.mdb";
    EXPECT_THROW(readCodes(other), ado::Error);  // there is none
    // Creates a database without tables: it can be opened, but holds no codes.
    ado::Connection().OpenFile(other, ado::Connection::Create);
    EXPECT_THROW(readCodes(other), std::runtime_error);
    QFile text(other);
    ASSERT_TRUE(text.open(QFile::WriteOnly | QFile::Truncate) && text.write("codes") > 0);
    text.close();
    EXPECT_THROW(readCodes(other), std::runtime_error);

    // What comes back are the nodes whose type has no set; with nothing received the existing tree
    // is still looked through.
    EXPECT_EQ(codes(organisation("SA").receive({})), "");
    EXPECT_EQ(cn.value("select B0105+Status from B001C001 where B0110='0101'").toString(),
              "市人事局1000000000");
    // No set is built for C777, so the unit and the department below it must both be reported.
    cn.Execute("update sr_department set dtype='C777' where code like '0103%'");
    const QVector<Node> untyped = organisation("SA").receive({});
    EXPECT_EQ(codes(untyped), "0103 010301");  // with what goes along
    cn.Execute("delete from sr_builtcollect");
    EXPECT_EQ(codes(organisation("SA").receive({})), "");  // nothing is built yet, so nothing is wrong
}

TEST_F(OrganisationTest, ReceivedNodeGetsATypeThatHasASet) {
    Node node = draft(Kind::Department, "010301", "田径队");
    node.parent = "0103";
    // The node arrives with a type that has no set, and so without a place for its name. Giving it
    // C001 afterwards must create the record, in the other database too.
    node.type = "C777";
    organisation().receive({node});
    node.type = "C001";
    organisation().modify("010301", node);
    EXPECT_EQ(organisation().structure().node("010301").type, "C001");
    EXPECT_EQ(cn.value("select B0105 from WageCalc..B001C001 where B0110='010301'").toString(), "田径队");
}

TEST_F(OrganisationTest, LongCodesAreCountedOn) {
    // The part after 0103 has twelve digits, more than a 32-bit number can hold. It must still be
    // counted on by two, from 420106001001 to 420106001003.
    organisation().create("0103", draft(Kind::Department, "0103420106001001", "田径队"));
    EXPECT_EQ(organisation().GetMaxChildCode("0103"), "420106001003");
    EXPECT_EQ(organisation().structure().freeSegments("0103", 1, 2), QStringList("420106001003"));
}

}  // namespace
