/*
 * Checks database::upgrade end to end on real database files in a temporary installation. A test
 * first puts the files in some earlier or edited state with raw SQL, then upgrades the folder,
 * then queries the result, partly against a second, untouched installation. Connections used for
 * preparing are closed before the upgrade runs, and results are read through ones opened
 * afterwards. The tests cover merging with local edits, recalculating post orders, and refusing
 * databases whose state does not fit the program.
 */
#include <gtest/gtest.h>

#include <QFile>

#include "ado/SqliteServer.h"
#include "common/Databases.h"
#include "database/Create.h"
#include "standards/Standards.h"
#include "testing/Installation.h"

namespace {

// Gives every test an installation of its own, so edits to its files cannot leak into the next
// test.
class UpgradeTest : public testing::Test {
  protected:
    // A skip raised in SetUp also keeps the test body from running, so the bodies can assume that
    // database files exist in a folder.
    void SetUp() override {
        if (!installation.isFolder()) GTEST_SKIP() << "ServerTest has its own";
    }
    QString path(const char* name) const { return installation.folder() + "/" + name; }
    // Runs older.sql one line at a time, so a statement there must fit on a single line and a
    // comment needs its own line starting with "--". A failed ASSERT leaves only this helper; the
    // calling test goes on.
    static void makeOlder(const QString& file) {
        QFile script(TEST_FOLDER "/older.sql");
        ASSERT_TRUE(script.open(QFile::ReadOnly));
        ado::SqliteServer server(file, ado::Connection::ReadWrite);
        for (const QString& line : QString::fromUtf8(script.readAll()).split('\n', Qt::SkipEmptyParts))
            if (!line.startsWith("--")) server.files().direct(line.toStdString());
    }
    // The delivered state is kept packed.
    void makeDeliveryOlder() {
        // Ages the packed database in SuiteInfo with the same script as the live one: unpack to a
        // scratch file, run the script, pack again, store. Were only the live file aged, its
        // differences from the delivered state could pass for changes made by the office.
        ado::Connection cn;
        cn.OpenFile(path("wage.db"), ado::Connection::ReadWrite);
        QFile file(path("delivered"));
        const QByteArray packed =
            cn.value("select Content from SuiteInfo where Name='wage.db'").toByteArray();
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        file.write(qUncompress(packed));
        // Closing flushes the bytes to disk before SQLite opens the same file by name. The second
        // open then reads from the start what the script left.
        file.close();
        makeOlder(file.fileName());
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        cn.Execute("update SuiteInfo set Content=? where Name='wage.db'", {qCompress(file.readAll())});
        file.remove();
    }
    void run(const char* name, std::initializer_list<const char*> statements) {
        ado::Connection cn;
        cn.OpenFile(path(name), ado::Connection::ReadWrite);
        for (const char* statement : statements) cn.Execute(statement);
    }
    testing::Installation installation;
};

// Tables with their columns, indexes and views.
QStringList shapeOf(const QString& file) {
    QStringList out;
    for (
        const ado::Row row :
        ado::SqliteServer(file, ado::Connection::ReadOnly)
            .files()
            .direct(
                "select m.name||'.'||c.name||' '||c.type from sqlite_master m,pragma_table_info(m.name) c where "
                "m.type='table' union all select name||iif(type='view',sql,'') from sqlite_master where "
                "type<>'table' order by 1"))
        out << row.text(0);
    return out;
}

TEST_F(UpgradeTest, BringsWhatIsMissingAndKeepsWhatTheOfficeChanged) {
    for (const char* name : {"wage.db", "wagecalc.db"}) makeOlder(path(name));
    makeDeliveryOlder();
    // These are the office's own edits, made after both states were aged, so they are what sets
    // the live file apart from the delivered one. The order matters for user lists: the A021
    // statement covers a whole category, and the later one narrows a single business to SA and LI.
    // The new business '15、调整工资标准' is then expected to get "SA,LI,", without WU.
    run("wage.db", {"update ST_Formula set Formula='自己的' where FormulaID=2",
                    "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=2 where xj='02'",
                    "update ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE set [20]=411 where JSDJ='0200'",
                    "update zz_syq set syqgz=701 where xl='04' and syqgz=685",
                    "delete from sr_codeitem where codeid='XL' and code='13'",
                    "insert into sr_codeitem(codeid,code,description) values('XL','99','自学')",
                    "update GZ_BusinessItem set UserNameList='SA,ZHANG,' where BIName='1、正常晋升工资'",
                    "update GZ_BusinessItem set UserNameList='SA,LI,WU,' where Typeid='A021'",
                    "update GZ_BusinessItem set UserNameList='SA,LI,' where BIName='3、正常晋升工资'",
                    "delete from sr_department where code='0103'",
                    "insert into ST_Formula(FormulaID,FormulaName) values(32,'本局补贴')",
                    "update GZ_BusinessItem set SF_List='F31,F32',BIName='7、我的业务' where AccountID=700",
                    "update ST_Set set FormulaIDGroup='31,32' where StID='SSTD0A4'",
                    "insert into GZ_BusinessItem(AccountID,BusinessID,Typeid,BIName,UserNameList) "
                    "values(9000,1,'A002','试用','SA,')",
                    "update A007A001 set Status2='INTAKE_ADD_RECORD' where left(Status,1)='1'"});
    run(database::standardsFile,
        {"drop table Written",
         "update SM_WAGE_SYQ_INFO set GWDJ='21' where TYPEID='SY_ZYJS_SYQ' and XLCODE='04'"});
    // The office's formula 32 collides with a delivered formula of that number, so it has to move
    // to 9000 and its references with it: "F31,F32" becomes "F31,F9000" and "31,32" becomes
    // "31,9000". The kept list names just two items, though many more edits survive, so it is no
    // full list of local changes.
    const database::Upgrade done = database::upgrade(installation.folder());
    EXPECT_EQ(done.from, 0);
    EXPECT_EQ(done.to, common::installationVersion());
    EXPECT_EQ(done.moved, QStringList("公式“本局补贴”：32 → 9000"));
    EXPECT_EQ(done.kept, QStringList({"业务7、我的业务的公式", "公式公务员晋升级别"}));

    const testing::Installation fresh;
    for (const char* name : {"/wage.db", "/wagecalc.db"})
        EXPECT_EQ(shapeOf(installation.folder() + name), shapeOf(fresh.folder() + name));
    // The copy must still have the old shape, which shows it was taken before the upgrade altered
    // the tables. It also proves that older.sql really changed something; otherwise the
    // comparisons above would pass without any work done.
    EXPECT_NE(shapeOf(done.copy + "/wage.db"), shapeOf(fresh.folder() + "/wage.db"));

    ado::Connection cn, freshCn;
    installation.open(cn);
    fresh.open(freshCn);
    // Values the office left alone must equal a fresh installation. Merging goes by column, not by
    // row: formula 2 takes the new Description here while its edited Formula is expected to stay
    // below. The count below 9000 leaves out the office's own business, inserted with AccountID
    // 9000.
    const char* sameAsFresh[] = {
        "select description from sr_codeitem where codeid='XL' and code='061'",
        "select ordersame from sr_builtitem where setid='A058' and typeid='A001' and fieldname='M5824'",
        "select SF_List from GZ_BusinessItem where BIName='8、级别晋升工资'",
        "select Formula from ST_Formula where FormulaID=1",
        "select Description from ST_Formula where FormulaID=2",
        "select C from tjSy_xjgz where Type='01' and XJ='01'",
        "select djgz from tjJggr_gwgz_new where jb='0201'",
        "select count(*) from zz_syq",
        "select WAGE from Probations where Kind='2A' and XLCODE='04'",
        "select sum(MONTHS) from ZZ_SYQ_POSITION",
        "select FormulaName from ST_Formula where FormulaID=32",
        "select SF_List from GZ_BusinessItem where AccountID=600",
        "select count(*) from GZ_BusinessItem where AccountID<9000",
        "select count(*) from A058A001",
        "select sum(C5804) from A058A021",
        "select pNumber from sr_pno",
    };
    for (const char* asked : sameAsFresh) EXPECT_EQ(cn.value(asked), freshCn.value(asked)) << asked;
    // Local edits must survive even where the data now sits in another table: 701 written to
    // zz_syq is read from Probations, and 2 written to ZZ_01_SYDW_GLRY_XJGZ from tjSy_xjgz.
    // Deleted codes must stay deleted. Values are compared as text, so counts are written as
    // strings.
    const std::pair<const char*, const char*> kept[] = {
        {"select Formula from ST_Formula where FormulaID=2", "自己的"},
        {"select C from tjSy_xjgz where Type='01' and XJ='02'", "2"},
        {"select [20] from ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE where JSDJ='0200'", "411"},
        {"select WAGE from Probations where Kind='15' and XLCODE='04'", "701"},
        {"select count(*) from sr_codeitem where codeid='XL' and code='13'", "0"},
        {"select description from sr_codeitem where codeid='XL' and code='99'", "自学"},
        {"select UserNameList from GZ_BusinessItem where BIName='1、正常晋升工资'", "SA,ZHANG,"},
        {"select count(*) from sr_department where code='0103'", "0"},
        // Who may use all others of a category may use a new one.
        {"select UserNameList from GZ_BusinessItem where BIName='15、调整工资标准'", "SA,LI,"},
        {"select SF_List from GZ_BusinessItem where BIName='13、调整工资标准'", "F7,S1,F4,"},
        {"select FormulaName from ST_Formula where FormulaID=9000", "本局补贴"},
        {"select SF_List from GZ_BusinessItem where BIName='7、我的业务'", "F31,F9000"},
        {"select count(*) from A007A001 where Status2<>''", "0"},
        {"select FormulaIDGroup from ST_Set where StID='SSTD0A4'", "31,9000"},
        // Who may use all that the suite brought before gets what is new.
        {"select count(*) from GZ_BusinessItem where AccountID=900 and UserNameList like '%,WANG,%'", "1"},
        {"select count(*) from rpt_class where rptcode=501 and username like '%,WANG,%'", "1"},
    };
    for (const auto& [asked, value] : kept) EXPECT_EQ(cn.value(asked).toString(), value) << asked;
    const auto standards = standards::Standards::open(cn);
    // Reads two edits through the program's own lookup: 411 was set in wage.db, 21 in the separate
    // standards file.
    EXPECT_EQ((*standards)[standards::JgJsgrJsdjGzbz].getStandard({"11"}), "411");
    EXPECT_EQ((*standards)[standards::SyqInfo].getStandard({"SY_ZYJS_SYQ", "04"}, 4), "21");
}

// Posts of June 2026, one of December 2025 and one that has the new year already. What they did to the scale
// tells which of them have the next rise in them.
TEST_F(UpgradeTest, OrdersOfNewPostsTellWhetherTheyLiftedTheScale) {
    // The column scales holds the I5808 values before and after the post; before and after hold
    // E5507 and E5511. P1 rises from 12 to 17 in July 2026, so "2026 17" becomes "2027 16". P2
    // stays at 17 and keeps its year, but gets 17. P3 also rises, yet starts in January and keeps
    // 2026. P4 is already right and must not be moved a second time.
    const struct {
        const char *person, *start, *scales, *before, *after;
    } cases[] = {
        {"P1", "2026-07-01", "12 17", "2026 17", "2027 16"},
        {"P2", "2026-07-01", "17 17", "2025 16", "2025 17"},
        {"P3", "2026-01-01", "12 17", "2026 17", "2026 16"},
        {"P4", "2026-07-01", "12 17", "2027 16", "2027 16"},
    };
    ado::Connection cn;
    installation.open(cn);
    for (const auto& [person, start, scales, before, after] : cases) {
        const QString scale(scales), years(before);
        // Writes the earlier scale as row 100 and the later one as row 200, the ID the post order
        // below also carries. Only the later row has a Status starting with 1.
        for (int i = 0; i < 2; ++i)
            cn.Execute("insert into A058A002(B0110,A0100,ID,Status,I5808) values('0199',?,?,?,?)",
                       {person, 100 + 100 * i, i ? "1000000000" : "0000000000", scale.section(' ', i, i)});
        cn.Execute(
            "insert into A055A002(B0110,A0100,ID,Status,A5515,A5545,E5507,E5511) "
            "values('0199',?,200,'1000000000','19',?,?,?)",
            {person, start, years.section(' ', 0, 0), years.section(' ', 1)});
    }
    cn.Close();
    database::upgrade(installation.folder());
    installation.open(cn);
    for (const auto& each : cases)
        EXPECT_EQ(cn.value("select E5507+' '+E5511 from A055A002 where A0100=?", {each.person}), each.after)
            << each.person;
}

TEST_F(UpgradeTest, KnowsInstallationsFromBeforeVersionsAndRefusesNewerOnes) {
    // Returns the message requireDatabase throws, or an empty string when it accepts the database.
    // A new connection for each call makes it see the files as they are at that moment.
    const auto refusal = [&](const char* database, common::Role role) {
        ado::Connection cn;
        installation.open(cn);
        try {
            common::requireDatabase(cn, database, role);
        } catch (const std::runtime_error& error) {
            return QString::fromUtf8(error.what());
        }
        return QString();
    };
    using common::Role;
    // Without SuiteInfo there is neither a version nor a delivered state to compare with. The
    // department deleted next must nevertheless not come back with the upgrade.
    for (const char* name : {"wage.db", "wagecalc.db"}) run(name, {"drop table SuiteInfo"});
    run("wage.db", {"delete from sr_department where code='01'"});
    EXPECT_TRUE(refusal("Wage", Role::Standard).contains("suitedb upgrade"));
    database::upgrade(installation.folder());
    EXPECT_EQ(refusal("Wage", Role::Standard), "");
    EXPECT_EQ(refusal("WageCalc", Role::Calculation), "");
    EXPECT_TRUE(refusal("WageCalc", Role::Standard).contains("不是标准数据库"));
    EXPECT_TRUE(refusal("Wage", Role::Calculation).contains("不是计算数据库"));
    {
        ado::Connection cn;
        installation.open(cn);
        EXPECT_EQ(cn.value("select count(*) from sr_department where code='01'").toInt(), 0);
    }
    // The description changed, though nobody gave it a version.
    run("wage.db", {"update SuiteInfo set Value='x' where Name='Description'"});
    EXPECT_TRUE(refusal("Wage", Role::Standard).contains("suitedb upgrade"));
    // Comes last because no upgrade can succeed from here on. The altered Description is still in
    // place, so the changed message also shows that a version that is too new takes precedence
    // over it.
    run("wage.db", {"update SuiteInfo set Value='999' where Name='Version'"});
    EXPECT_TRUE(refusal("Wage", Role::Standard).contains("请更新程序"));
    EXPECT_THROW(database::upgrade(installation.folder()), ado::Error);
}

}  // namespace
