#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "ado/Connection.h"
#include "ado/Postgres.h"
#include "ado/PostgresSetup.h"
#include "common/CurrentRows.h"
#include "common/Databases.h"
#include "database/Create.h"
#include "testing/DatabaseServer.h"
#include "testing/Print.h"

using ado::Postgres;

namespace {

// Past the programs, with nothing but a login and the server's own words.
class ServerTest : public testing::Test {
  protected:
    void SetUp() override { office.copySample(); }
    Postgres login(const QString& user, const testing::ServerInstallation& place) {
        return Postgres(place.address(), ado::roleOf(ado::installationName(place.address()), user), "sample");
    }
    // The server's reason, at the commit at the latest; empty when it did as it was told.
    static std::string refusal(Postgres& session, const std::string& text) {
        try {
            session.direct("begin;" + text);
            session.direct("set constraints all immediate");
            session.direct("rollback");
            return {};
        } catch (const ado::Error&) {
            const std::string state = session.state();
            session.direct("rollback");
            return state;
        }
    }
    testing::ServerInstallation office;
};

TEST_F(ServerTest, AnOfficerCantReachBeyondHisWork) {
    Postgres li = login("LI", office);
    const std::string role = ado::installationName(office.address()).toStdString();
    EXPECT_EQ(refusal(li, "update wage.a001a001 set a0101='x';insert into wage.a058a001(b0110) values('x')"),
              "");
    for (
        const char* text : {
            "update wage.sm_user_privileges set operpriv='x'",
            "insert into wage.sm_usergroup values('LI','SA')",
            "update wage.sm_userid set manager=1",
            "update wage.tjgwy_jbgz set c=9999",
            "delete from wage.zz_jg_gwy_tgb",
            "update wage.st_formula set formulaname='x'",
            "delete from wage.rpt_class",
            "update wage.gz_sendscheme set fields='A058.E5804'",
            "truncate wage.rpt_class",
            "insert into wage.sr_builtcollect(setid,typeid) values('A099','A001')",
            "alter table wage.sm_user_privileges disable trigger closed",
            "set session_replication_role=replica",
            "drop table wage.a001a001",
            "update wage.st_formula set formula=replace(formula,'''11''','''12''')",
            "select suite.drop('wage','A001A001')",
            "select suite.add_column('wage','A058A001','x','int',false,null)",
            "select suite.drop('wagecalc','ST_FORMULA')",
            "select suite.drop('wagecalc','SM_WAGE_JG_GWY_TGB')",
            "select suite.drop('wagecalc','StaffKinds')",
            "select suite.make_table('wagecalc','ST_FORMULA',array['a'],array['int'],array[false],array[null::text])",
            "select suite.make_table('wage','Mine',array['a'],array['int'],array[false],array[null::text])",
            "create table wage.mine(a int)",
            "create table wagecalc.mine(a int)",
            "alter table wage.a001a001 add x int",
            "create function pg_temp.f() returns int language sql as $$ select 1 $$",
            // What the server does with its own rights takes no names from him.
            "create temp table mine(code text);create trigger t after update on mine for each row execute function suite.note_move()",
            "set standard_conforming_strings=off;"
            "select suite.make_table('wagecalc','B001B001',array['a'],array['int'],array[false],array[null::varchar])",
            "update wagecalc.suiteinfo set value='standard' where name='Role'",
            "select suite.drop('wagecalc','SuiteInfo')",
            "create rule r as on insert to wagecalc.a001a001 do also delete from wage.st_formula",
            "select suite.store_login('WANG','SCRAM-SHA-256$x')",
            "select suite.store_login('NEW','SCRAM-SHA-256$x')",
            "select suite.remove_login('WANG')",
            "create role other login",
            "set role suite_keeper",
            "set role suite_owner",
            "select rolpassword from pg_authid",
            "select * from pg_shadow",
            "select rolname from pg_roles",
            "copy wage.a001a001 to program 'cat'",
            "copy wage.a001a001 from '/etc/passwd'",
            "select pg_read_file('/etc/passwd')",
            "select lo_import('/etc/passwd')",
        })
        EXPECT_TRUE(refusal(li, text) == "42501" || refusal(li, text) == "0A000")
            << text << " " << refusal(li, text);
    EXPECT_EQ(refusal(li, "alter role \"" + role + ".wang\" password 'x'"), "42501");
    // What the administrator adds later is closed as well.
    ado::Connection cn;
    cn.Open({office.address(), "Wage", "SA", "sample"});
    cn.Execute("select * into zz_new from sr_pno");
    EXPECT_EQ(refusal(li, "insert into wage.zz_new values(1)"), "42501");
    ado::createDatabase(cn, "Wage2020", ado::Use::Archive);
    cn.Execute("select * into Wage2020..A058A001 from A058A001");
    EXPECT_EQ(refusal(li, "delete from wage2020.a058a001"), "42501");
    Postgres wang = login("WANG", office);
    EXPECT_EQ(refusal(wang, "update wage.dep_wang set privilege='0'"), "42501");
    EXPECT_EQ(refusal(wang, "insert into wage.sr_department(code,pptr) values('0104','01')"), "42501");
    // Lines of a table's note are names and types, and names become a part of others' statements.
    for (
        const char* text :
        {"select suite.add_column('wage','B006C001',E'x\nA0101\tint','int',false,null)",
         "select suite.add_column('wage','B006C001','ID from SR_PNO delete from ST_Formula--','int',false,null)",
         "select suite.make_table('wagecalc','Mine',array['a'],array[E'int\nb c\tint'],array[false],array[null::text])"})
        EXPECT_EQ(refusal(li, text), "42602") << text;
}

TEST_F(ServerTest, ALoginThatBeginsLikeAnotherHasNoneOfItsRights) {
    ado::Connection cn;
    cn.Open({office.address(), "Wage", "SA", "sample"});
    ado::Logins(cn).add("LIN", "sample");
    Postgres lin = login("LIN", office);
    const auto length = ado::roleOf(ado::installationName(office.address()), "LI").size();
    EXPECT_EQ(refusal(lin, "create domain pg_temp.text as varchar(" + std::to_string(length) +
                               ");update wage.sr_department set description='x'"),
              "42501");
}

TEST_F(ServerTest, NobodyTakesTheTablesFromTheOthers) {
    Postgres li = login("LI", office);
    li.direct("drop owned by \"" + ado::installationName(office.address()).toStdString() + "\"");
    ado::Connection first, second;
    first.Open({office.address(), "Wage", "LI", "sample"});
    second.Open({office.address(), "WageCalc", "WANG", "sample"});
    first.Execute("create table ##Later(n int)");
    first.Execute("create table WageCalc..Later(n int)");
    EXPECT_NO_THROW(second.Execute("insert into Later values(1)"));
    EXPECT_NO_THROW(second.Execute("select * from ##Later"));
}

// Others' programs do what these tables say.
TEST_F(ServerTest, AWorkTableBelongsToItsUser) {
    ado::Connection sa, own;
    sa.Open({office.address(), "Wage", "SA", "sample"});
    own.Open({office.address(), "Wage", "LI", "sample"});
    own.Execute("select B0110+A0100 person into ##Chosen from A001A001 where A0101='何俊'");
    Postgres wang = login("WANG", office);
    for (const char* text :
         {"insert into tempdb.\"##chosen\" values('x')", "delete from tempdb.\"##chosen\"",
          "select suite.drop('tempdb','##Chosen')", "select suite.drop('wagecalc','##Chosen')",
          "select suite.add_column('tempdb','##Chosen','x','int',false,null)"})
        EXPECT_EQ(refusal(wang, text), "42501") << text;
    wang.direct("select suite.own('##Chosen',1)");
    wang.direct("select suite.sweep('{}')");
    EXPECT_EQ(own.value("select count(*) from ##Chosen").toInt(), 1);
    own.Execute("delete from ##Chosen");
    ado::Logins(sa).remove("LI");
    try {
        own.Execute("select A0101 from A001A001");
        ADD_FAILURE();
    } catch (const ado::Error& error) {
        EXPECT_EQ(error.text(), "您的用户已被删除，请与系统管理员联系。");
    }
}

TEST_F(ServerTest, WhoMayOnlyLookChangesNoPersonAndNoWage) {
    ado::Connection cn, own;
    cn.Open({office.address(), "Wage", "SA", "sample"});
    ado::Logins(cn).add("ZHAO", "sample");
    cn.Execute("insert into SM_UserGroup values('ZHAO','LOOKERS')");
    cn.Execute("insert into SM_User_Privileges(UserName,OperPriv) values('LOOKERS','')");
    own.Open({office.address(), "Wage", "ZHAO", "sample"});
    Postgres zhao = login("ZHAO", office);
    const struct {
        const char* functions;
        bool isAllowed;
    } cases[] = {
        {"FUNC_WORK,FUNC_WORK_INPUT,FUNC_SALY_MANAGER_XCXX,FUNC_SALY_MANAGER_XCXX_CX", false},
        {"FUNC_UNITCARD_EDIT,FUNC_WORK_SEND", false},
        {"FUNC_WORK_EDIT_ADD", true},
        {"FUNC_WORK_RYBD", true},
        {"FUNC_WORK_RECV", true},
        {"FUNC_SALY", true},
        {"FUNC_SALY_MANAGER_XCXX_EDIT", true},
        {"FUNC_PAYREFORM", true},
        {"FUNC_APPROVE_A002", true},
        {"FUNC_DEPT_MOD", true},
    };
    const char* texts[] = {
        "update wage.a001a001 set a0101='x'",
        "insert into wage.gz_a058a001(b0110) values('x')",
        "delete from wage.gz_cal_a055a002",
        "delete from wage.amediaa001",
        "update wagecalc.a001a001 set a0101='x'",
        "delete from wage.gz_receivedperson",
        "update wage.sr_pno set pnumber='1'",
        "select suite.drop('wagecalc','A001A001')",
        "select suite.drop('wagecalc','VIEW_A058A001')",
        "select suite.make_table('wage','KEPT_A099A001',array['a'],array['int'],array[false],"
        "array[null::text])"};
    for (const auto& each : cases) {
        cn.Execute("update SM_User_Privileges set OperPriv=? where UserName='LOOKERS'",
                   {QString(",%1,").arg(each.functions)});
        EXPECT_EQ(own.mayWrite("A001A001"), each.isAllowed) << each.functions;
        for (const char* text : texts)
            EXPECT_EQ(refusal(zhao, text), each.isAllowed ? "" : "42501") << each.functions << " " << text;
    }
    cn.Execute("update SM_User_Privileges set OperPriv='' where UserName='LOOKERS'");
    // A program that he starts leaves the records as they are.
    cn.Execute("update A058A001 set Status='0000000000'");
    common::clsModifyStatus(own).doModify("A001");
    EXPECT_EQ(cn.value("select count(*) from A058A001 where left(Status,1)='1'").toInt(), 0);
    cn.Execute("update GZ_BusinessItem set UserNameList='SA, zhao' where BusinessID=1 and Typeid='A001'");
    EXPECT_EQ(refusal(zhao, texts[0]), "");
}

// Codes stand in the rights, formulas and forms of others.
TEST_F(ServerTest, WhoChangesCodesOfUnitsCarriesThemAndNothingElse) {
    Postgres li = login("LI", office), wang = login("WANG", office), sa = login("SA", office);
    sa.direct(
        "update wage.sm_user_privileges set d_priv=',0102,010201,',condition_priv='E0122<>''010201''' where username='WANG'");
    const std::string moved =
                          "update wage.sr_department set code='~0109' where code='0102';"
                          "update wage.sr_department set code='0109' where code='~0109';",
                      gone = "delete from wage.sr_department where code='010201';",
                      made =
                          "insert into wage.sr_department(code,pptr) values('010299','0102'),('0199','01');",
                      rights = "update wage.sm_user_privileges set ", ofWang = " where username='WANG'";
    const struct {
        std::string codes, change;
        bool isAllowed;
    } cases[] = {
        {moved, "d_priv=',0109,010201,'", true},
        {moved, "d_priv=',0109,010201,0101,'", false},
        {moved, "d_priv=',0109,'", false},
        {moved, "d_priv=''", false},
        {moved, "d_priv=null", false},
        {moved, "d_priv='TRUE'", false},
        {"", "d_priv=',0109,010201,'", false},
        {"", "d_priv4=',0102,'", false},
        {gone, "d_priv=',0102,'", true},
        {gone, "d_priv=','", false},
        {made, "d_priv=',0102,010201,010299,'", true},
        {made, "d_priv=',0102,010201,0199,'", false},
        {gone, "condition_priv='E0122<>''-'''", true},
        {gone, "condition_priv='E0122<>''0102'''", true},
        {gone, "condition_priv='E0122=''0102'''", false},
        {gone, "condition_priv='~E0122<>''-'''", false},
        {"", "condition_priv='E0122<>''010202'''", false},
        {"", "condition_priv=null", false},
        {moved, "d_priv=',0109,010201,',operpriv=operpriv||'FUNC_X,'", false},
    };
    for (const auto& each : cases) {
        const std::string text = each.codes + rights + each.change + ofWang;
        EXPECT_EQ(refusal(li, text), each.isAllowed ? "" : "42501") << text;
        EXPECT_EQ(refusal(wang, text), "42501") << text;
    }
    // Nor does he come to a unit by its code.
    sa.direct("update wage.sm_user_privileges set operpriv=operpriv||'FUNC_DEPT_MOD,' where username='WANG'");
    const std::string own = "update wage.sr_department set code='0109' where code='0102';",
                      other = "update wage.sr_department set code='0102' where code='0103';";
    EXPECT_EQ(refusal(wang, own), "");
    EXPECT_EQ(refusal(wang, own + other), "42501");
    EXPECT_EQ(refusal(wang, own + rights + "d_priv=',0109,010201,0103,'" + ofWang + ";" + other), "42501");
    EXPECT_EQ(refusal(li, "insert into suite.moves values(pg_current_xact_id(),'0102','0101')"), "42501");
    // Who has his rights compared early can't take back what he showed, nor does a new code stand for others.
    const std::string early = "set constraints all immediate;",
                      gains = rights + "d_priv=',0102,010201,%,'" + ofWang + ";";
    const auto gaining = [&](const char* code) {
        return std::string(gains).replace(gains.find('%'), 1, code);
    };
    for (const std::string& text :
         {made + gaining("010299") + early + "delete from wage.sr_department where code='010299'",
          "update wage.sr_department set code='010299' where code='010201';" + rights +
              "condition_priv='E0122<>''010299'''" + ofWang + ";" + early +
              "update wage.sr_department set code='010201' where code='010299'",
          std::string("update wage.sr_department set pptr='0102' where code='0103'"),
          // Another row has the same code for a moment.
          std::string("set constraints all deferred;insert into wage.sr_department(code,pptr) "
                      "values('0103','0102');delete from wage.sr_department where code='0103' and pptr='01'"),
          std::string(
              "update wage.sr_department set code=case code when '010201' then '0103' else '010299' end "
              "where code in('010201','0103')"),
          "insert into wage.sr_department(code,pptr) values('0','0102');" + gaining("0"),
          "insert into wage.sr_department(code,pptr) values(E'0103\t','0102');" + gaining("0103\t")})
        EXPECT_EQ(refusal(wang, text), "42501") << text;
    // A wage grade may be called like a unit.
    const std::string formula = "update wage.st_formula set formula=";
    sa.direct(formula + "'B0110=''0102'' 且 E0109=''0102'''");
    EXPECT_EQ(refusal(li, moved + formula + "'~B0110=''0109'' 且 E0109=''0102''';" + formula +
                              "ltrim(formula,'~')"),
              "");
    for (const char* text :
         {"'B0110=''0109'' 且 E0109=''0109'''", "'B0110=''0102'' 且 E0109=''0109'''",
          "'B0110=''0103'' 且 E0109=''0102'''", "'~B0110=''0109'' 且 E0109=''0102'''", "''"})
        EXPECT_EQ(refusal(li, moved + formula + text), "42501") << text;
}

TEST_F(ServerTest, TheAdministratorOfAnOfficeIsNoneOfTheServer) {
    Postgres sa = login("SA", office);
    EXPECT_EQ(refusal(sa, "select suite.store_login('NEW','SCRAM-SHA-256$4096:eA==$eA==:eA==')"), "");
    EXPECT_EQ(refusal(sa, "update wage.tjgwy_jbgz set c=9999"), "");
    for (const char* text :
         {"create role other superuser login", "alter role current_user superuser", "set role suite_keeper",
          "grant pg_execute_server_program to current_user", "copy wage.a001a001 to program 'cat'",
          "select suite.store_login('x in role pg_execute_server_program','SCRAM-SHA-256$x')"})
        EXPECT_NE(refusal(sa, text), "") << text;
}

TEST_F(ServerTest, OfficesOnOneServerKnowNothingOfEachOther) {
    const testing::ServerInstallation other;
    ado::createServerInstallation(other.address(), "else");
    const QString name = ado::installationName(office.address());
    ado::Connection cn;
    EXPECT_THROW(cn.Open({other.address(), "master", "LI", "sample"}), ado::Error);
    EXPECT_THROW(cn.Open({other.address(), "master", "SA", "sample"}), ado::Error);
    EXPECT_THROW(Postgres(other.address(), ado::roleOf(name, "SA"), "sample"), ado::Error);
    cn.Open({other.address(), "master", "SA", "else"});
}

// What is left of a view whose table was dropped.
void leaveView(ado::Connection& cn) {
    cn.Execute("create table Gone(n int)");
    cn.Execute("create view LeftView as select n from Gone");
    cn.Execute("drop table Gone");
}

// Rows and columns of every table, and the views, as a program sees them.
QStringList contentsOf(ado::Connection& cn) {
    QStringList out;
    for (const char* database : {database::standard, database::calculation}) {
        cn.setDefaultDatabase(database);
        for (const ado::Row table : cn.Execute("select name from sysobjects order by name")) {
            const ado::Recordset rows = cn.Execute("select * from [" + table.text(0) + "]");
            QStringList columns, values;
            for (int i = 0; i < int(rows.columns().size()); ++i) columns << rows.columnName(i);
            for (const ado::Row row : rows) {
                QStringList cells;
                for (int i = 0; i < columns.size(); ++i)
                    cells << (row.isNull(i) ? "-" : row.text(i).trimmed());
                values << cells.join('|');
            }
            values.sort();
            out << table.text(0) + ":" + columns.join(',') + "\n" + values.join('\n');
        }
    }
    return out;
}

TEST_F(ServerTest, AnOfficeMovesThereWithEverything) {
    const QTemporaryDir folder;
    database::create(folder.path(), "x", {.sample = true});
    ado::Connection before, after;
    before.Open({folder.path(), "Wage", "SA", "x"});
    ado::Logins(before).add("张Zoë", "x");
    const testing::ServerInstallation other;
    leaveView(before);
    // Somebody was interrupted before.
    Postgres server(office.address(), {}, {}, "postgres");
    const std::string name = ado::installationName(other.address()).toStdString();
    server.direct("create role \"" + name + "\"");
    server.direct("create database \"" + name + "~new\"");
    const auto accounts = database::moveToServer(folder.path(), other.address());
    before.Execute("drop view LeftView");
    ASSERT_EQ(accounts.size(), 4u);
    EXPECT_NO_THROW(after.Open({other.address(), "Wage", accounts[3].user, accounts[3].password}));
    EXPECT_NE(accounts[1].password, accounts[2].password);
    after.Open({other.address(), "Wage", accounts[1].user, accounts[1].password});
    const QStringList here = contentsOf(before), there = contentsOf(after);
    ASSERT_EQ(here.size(), there.size());
    for (int i = 0; i < here.size(); ++i) EXPECT_EQ(here[i], there[i]);
    // A folder in use, a damaged one or a name that is taken: nothing is made.
    EXPECT_THROW(database::moveToServer(folder.path(), office.address()), ado::Error);
    // Its users would be named like those of another one.
    EXPECT_THROW(database::moveToServer(folder.path(), QString(other.address()).replace("?", ".li?")),
                 ado::Error);
    EXPECT_NO_THROW(login("LI", office));
}

TEST_F(ServerTest, AnUpgradeKeepsWhatTheOfficeChangedAndTheFormerState) {
    ado::Connection cn;
    const auto open = [&] { cn.Open({office.address(), "Wage", "SA", "sample"}); };
    open();
    EXPECT_THROW(database::upgradeOnServer(office.address()), ado::Error);  // somebody works
    cn.Execute("update A001A001 set A0101='改名' where ID=(select min(ID) from A001A001)");
    cn.Execute("update SuiteInfo set Value='1' where Name='Version'");
    cn.Execute("drop table Com_ViewItems");
    const QStringList before = contentsOf(cn);
    leaveView(cn);
    cn.Close();
    // Everybody may make a view there, and the administrator makes it again.
    const std::string gain =
        "update Wage..SM_User_Privileges set OperPriv=''FUNC_DEPT_'' where UserName=''WANG''";
    for (const std::string& view : {"select 1 n " + gain, std::string("select 1 n into Wage..Mine")})
        std::make_unique<Postgres>(office.address(),
                                   ado::roleOf(ado::installationName(office.address()), "WANG"), "sample")
            ->direct("select suite.make_view('wagecalc','V" + std::to_string(view.size()) +
                     "',E'V\nn\tint','" + view + "')");
    {
        const Postgres backup(office.address(), {}, {});
        EXPECT_THROW(database::upgradeOnServer(office.address()), ado::Error);
    }
    const database::Upgrade done = database::upgradeOnServer(office.address());
    EXPECT_EQ(done.from, 1);
    EXPECT_EQ(done.left.size(), 2);
    open();
    EXPECT_TRUE(common::isUpToDate(cn));
    EXPECT_EQ(cn.value("select count(*) from A001A001 where A0101='改名'").toInt(), 1);
    EXPECT_TRUE(cn.value("select object_id('Com_ViewItems')").isValid());
    EXPECT_EQ(contentsOf(cn).size(), before.size() + 1);
    EXPECT_EQ(cn.value("select count(*) from SM_User_Privileges where OperPriv='FUNC_DEPT_'").toInt(), 0);
    EXPECT_EQ(
        refusal(*std::make_unique<Postgres>(
                    office.address(), ado::roleOf(ado::installationName(office.address()), "LI"), "sample"),
                "update wage.sm_userid set manager=1"),
        "42501");
    Postgres server(office.address(), {}, {}, "postgres");
    server.direct("drop database \"" + done.copy.toStdString() + "\"");
}

}  // namespace
