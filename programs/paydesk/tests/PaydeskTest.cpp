/*
 * Runs the login window, the main window and the program launcher against a test installation and
 * checks messages, lists, saved settings and what a started program receives. The fixture points
 * the suite at a temporary program folder and opens a connection of its own. Tests change tables
 * through that connection, as another user or program would, and look at what sessions and windows
 * make of it. Small scripts stand in for the programs and write down what they were given. Dialogs
 * are answered by handlers that must be registered before the action that opens them.
 */
#include <gtest/gtest.h>

#include <QAction>
#include <QFile>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

#include "common/Procedures.h"
#include "common/Records.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

using paydesk::Session;
using start::SuiteConfig;

namespace {

class PaydeskTest : public testing::Test {
  protected:
    void SetUp() override {
        common::registerProcedures();
        SuiteConfig::setAppPath(programs.path());
        const SuiteConfig config;
        // A login window starts with these values, so a test that types only a name and a password
        // still reaches the right server and database.
        config.WriteIni("Login", "Server", installation.server());
        config.WriteIni("Login", "Database", "Wage");
        config.WriteIni("Login", "CALDatabase", "WageCalc");
        installation.open(cn);
    }
    // Returns the code of Session::open: 0 is success, and the tests below meet 1 for a refused
    // password and 120 for a user without any category. The password is that of the installation,
    // whoever logs in.
    int open(Session& session, const QString& user) {
        return session.open({installation.server(), "Wage", user, installation.password()}, "WageCalc");
    }
    // Gives the captions in the order shown. With businesses true they come from the group of wage
    // businesses, with false from the other groups.
    static QStringList entries(QWidget& window, bool businesses) {
        QStringList out;
        const auto* bar = window.findChild<QTreeWidget*>("ListBar");
        for (int i = 0; i < bar->topLevelItemCount(); ++i)
            for (int j = 0; j < bar->topLevelItem(i)->childCount(); ++j)
                if ((bar->topLevelItem(i)->text(0) == "工资业务") == businesses)
                    out << bar->topLevelItem(i)->child(j)->text(0);
        return out;
    }
    static void click(QWidget& window, const QString& caption) {
        auto* bar = window.findChild<QTreeWidget*>("ListBar");
        // value(0) gives null when nothing matches. The assertion then ends only this helper, not
        // the test that called it.
        QTreeWidgetItem* item = bar->findItems(caption, Qt::MatchExactly | Qt::MatchRecursive).value(0);
        ASSERT_TRUE(item) << caption.toStdString();
        // The item must be in view before its rectangle is asked for, because the click goes to a
        // point of the viewport.
        bar->scrollToItem(item);
        QTest::mouseClick(bar->viewport(), Qt::LeftButton, {}, bar->visualItemRect(item).center());
    }
    // A program that notes its command line and the password that comes along.
    void place(const QString& name) {
        QFile file(programs.path() + "/" + name);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        // The script writes one argument per line, then adds what it reads from descriptor 3. It
        // builds the notes under another name and renames them at the end, so whoever waits for
        // the file never reads half of it.
        file.write("#!/bin/sh\nfor field in \"$@\"; do echo \"$field\"; done > " + notes().toUtf8() +
                   ".new\ncat <&3 >> " + notes().toUtf8() + ".new\nmv " + notes().toUtf8() + ".new " +
                   notes().toUtf8() + "\n");
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    QString notes() const { return home.path() + "/started"; }
    // The text from descriptor 3 follows the last line break and so becomes the last entry: five
    // arguments and a password give six entries. The list is empty if no file appears in time.
    QStringList started() const {
        QFile file(notes());
        if (!testing::waitFor([&] { return file.exists(); }) || !file.open(QFile::ReadOnly)) return {};
        return QString::fromUtf8(file.readAll()).split('\n');
    }

    testing::UserFolder home;
    QTemporaryDir programs;
    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(PaydeskTest, EachFailedLoginHasItsMessage) {
    // GUEST gets a login on the server but no row in SM_UserId, so he is unknown to the suite.
    // CHEN gets both, so only his rights can turn him away.
    for (const char* user : {"GUEST", "CHEN"}) ado::Logins(cn).add(user, "guest");
    cn.Execute("insert into SM_UserId(UserName,Manager,RealName) values('CHEN',0,'陈')");
    cn.Execute("insert into SM_User_Privileges(UserName,D_Priv) values('CHEN','('''')')");
    struct Case {
        // A case without a server leaves the field as the settings filled it.
        const char *user, *password, *database, *message, *server = nullptr;
    } cases[] = {
        {"LI", "sample", "Wage", "找不到服务器文件夹：/nowhere", "/nowhere"},
        {"LI", "wrong", "Wage", "用户名或密码错误！"},
        {"NOBODY", "sample", "Wage", "用户名或密码错误！"},
        {"LI", "sample", "Elsewhere", "连接的数据库不对!"},
        {"LI", "sample", "WageCalc", "数据库“WageCalc”不是标准数据库，请检查数据库设置。"},
        {"GUEST", "guest", "Wage", "用户不存在！"},
        {"CHEN", "guest", "Wage", "您没有此功能的权限！"},  // sees no unit
        {"LI", "sample", "", "请填写用户名、服务器和数据库。"},
    };
    for (const Case& each : cases) {
        // Fresh for each case, since the comparison below expects exactly one message.
        desktop::Messages messages;
        Session session;
        paydesk::frmLogin login(session);
        login.findChild<QLineEdit*>("txtUserName")->setText(each.user);
        login.findChild<QLineEdit*>("txtPassword")->setText(each.password);
        login.findChild<QLineEdit*>("txtDatabase")->setText(each.database);
        if (each.server) login.findChild<QLineEdit*>("txtServer")->setText(each.server);
        login.findChild<QPushButton*>("cmdOK")->click();
        EXPECT_EQ(messages.texts(), QStringList(each.message)) << each.user;
        EXPECT_EQ(login.result(), QDialog::Rejected);
    }
}

TEST_F(PaydeskTest, LoginRemembersEverythingButThePassword) {
    Session session;
    paydesk::frmLogin login(session);
    testing::picture(login, "frmLogin");
    // Typed in small letters: the login accepts it, and the settings keep the name as typed.
    QTest::keyClicks(login.findChild<QLineEdit*>("txtUserName"), "li");
    QTest::keyClicks(login.findChild<QLineEdit*>("txtPassword"), "sample");
    // QDialog answers Return by clicking its default button only while that button is visible, so
    // the window must be shown first.
    login.show();
    QTest::keyClick(&login, Qt::Key_Return);
    EXPECT_EQ(login.result(), QDialog::Accepted);
    EXPECT_TRUE(session.isOpen());
    EXPECT_EQ(session.UserUnitName, "市人事局");
    EXPECT_EQ(SuiteConfig().UserName(), "li");
    QFile settings(home.path() + "/suite.ini");
    ASSERT_TRUE(settings.open(QFile::ReadOnly));
    // Looks for the password at the end of a line, so a longer value that merely contains the word
    // doesn't count.
    EXPECT_FALSE(settings.readAll().contains("sample\n"));
}

TEST_F(PaydeskTest, MainWindowListsWhatTheUserMayUse) {
    // Intake is left out on purpose, so that one business has no program until it is placed
    // further down.
    for (const char* program : {"Staffbook", "dept", "Duewatch", "Payreform", "Reportkit"}) place(program);
    // XWANG ends in the name of the limited user. A search for the bare text would find him there,
    // though the list doesn't name him.
    cn.Execute("update GZ_BusinessItem set UserNameList='SA,XWANG,' where Typeid='A002' and BusinessID<>1");
    // Moves this business to another type of unit, so the count below, which asks for C001, leaves
    // it out.
    cn.Execute("update GZ_BusinessItem set UnitType='C902' where BIName='8、级别晋升工资'");
    Session administrator, limited;
    ASSERT_EQ(open(administrator, "SA"), 0);
    ASSERT_EQ(open(limited, "WANG"), 0);
    paydesk::frmmain all(administrator), some(limited);
    for (paydesk::frmmain* window : {&all, &some}) {
        window->onBusiness([](Session&, paydesk::MainWindow&) {});
        window->load();
        window->resize(1280, 800);
    }
    testing::picture(all, "frmmain-SA");
    testing::picture(some, "frmmain-WANG");
    EXPECT_EQ(entries(all, false), QStringList({"人员管理", "机构/岗位管理", "机构/岗位设置", "工资预警",
                                                "工资套改", "报表工具"}));
    EXPECT_EQ(entries(some, false), QStringList({"人员管理", "报表工具"}));
    // Counted from the table, so the expectation follows the sample data instead of a fixed
    // number.
    const int offered =
        cn.value("select count(*) from GZ_BusinessItem where Typeid='A001' and UnitType='C001'").toInt();
    EXPECT_EQ(entries(all, true).size(), offered - 1);  // one needs a program that isn't installed
    place("Intake");
    // The list is made when the window loads, so the new program shows only after another load.
    // The limited window isn't loaded again and still shows its first list.
    all.load();
    EXPECT_EQ(entries(all, true).size(), offered);
    EXPECT_EQ(entries(some, true), QStringList({"2、正常晋升工资", "9、运动员年度升档"}));
}

TEST_F(PaydeskTest, WhoComesBackFromAnotherProgramSeesHowManyTheyAre) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    paydesk::frmmain window(session);
    window.load();
    window.show();
    const int persons = session.personCount();
    const auto tells = [&](int number) {
        // Searches the texts of all labels, so it doesn't depend on the name of the panel, and
        // waits because the number may appear later.
        return testing::waitFor([&] {
            return std::ranges::any_of(window.findChildren<QLabel*>(), [&](const QLabel* panel) {
                return panel->text() == QString("总人数：%1").arg(number);
            });
        });
    };
    EXPECT_TRUE(tells(persons));
    // Added through the test's own connection, so the session learns of it only by counting again.
    common::Records(cn, {"A001", session.PersonType}).addPerson("0101", {{"A0101", "王小明"}});
    // Sent by hand, so the test doesn't depend on the desktop to activate the window. sendEvent
    // doesn't take ownership, so the event may live on the stack.
    QEvent back(QEvent::WindowActivate);
    QApplication::sendEvent(&window, &back);
    EXPECT_TRUE(tells(persons + 1));
}

TEST_F(PaydeskTest, BusinessesFollowTheCategoryOfTheUnit) {
    // The business now belongs to C002 and so does unit 0102 alone among the changes here. The
    // session starts at a unit of another type and must not offer it.
    cn.Execute("update GZ_BusinessItem set UnitType='C002' where BIName='1、正常晋升工资'");
    cn.Execute(
        "insert into sr_unittype(typeid,description,typecodeid,typeidtype) values('C002','学校','UN','1')");
    cn.Execute("update sr_department set dtype='C002' where code='0102'");
    Session session;
    ASSERT_EQ(open(session, "SA"), 0);
    // Asks anew at each call, so the same lambda serves before and after the change of unit.
    const auto names = [&] {
        QStringList out;
        for (const paydesk::Entry& entry : paydesk::businesses(session)) out << entry.caption;
        return out;
    };
    EXPECT_FALSE(names().contains("1、正常晋升工资"));
    session.chooseUnit("0102", false);
    EXPECT_EQ(session.UnitTypeName, "学校");
    // The whole list is compared: nothing of the former type of unit may remain.
    EXPECT_EQ(names(), QStringList("1、正常晋升工资"));
}

TEST_F(PaydeskTest, EnvironmentIsKeptForTheNextLogin) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    paydesk::frmmain window(session);
    window.load();
    auto* category = window.findChild<QComboBox*>("cboPersonType");
    category->setCurrentIndex(category->findData("A002"));
    // Setting the index in code doesn't emit activated, which Qt keeps for a choice by the user,
    // so the test emits it.
    emit category->activated(category->currentIndex());
    testing::onDialog("dlgUnit", [](QWidget& dialog) {
        testing::picture(dialog, "dlgUnit");
        dialog.findChild<tree::VQXAddTree*>("AddTree1")->Locate("0102");
        // The cast to a reference throws if the handler is given something other than a QDialog.
        dynamic_cast<QDialog&>(dialog).accept();
    });
    window.show();
    // Qt delivers a shortcut only to the active window.
    testing::activate(window);
    QTest::keyClick(&window, Qt::Key_U, Qt::ControlModifier);
    EXPECT_TRUE(testing::waitFor([&] { return session.UserUnitCode == "0102"; }));

    Session next;
    // Logs in with small letters, while the settings were saved under LI: both must lead to the
    // same row.
    ASSERT_EQ(open(next, "li"), 0);
    EXPECT_EQ(next.PersonType, "A002");
    EXPECT_EQ(next.PersonTypeName, "事业单位工作人员");
    EXPECT_EQ(next.UserUnitCode, "0102");
    // The count must cover the saved category and the saved unit together, here A002 in 0102.
    EXPECT_EQ(next.personCount(), cn.value("select count(*) from A001A002 where B0110='0102'").toInt());
    // What runs in the calculation database reads the same.
    EXPECT_EQ(next.MainCn.value("select DptID from GZ_InitPD where Users='LI'").toString(), "0102");
}

// He looked at other staff in a personnel program meanwhile.
TEST_F(PaydeskTest, AnotherUnitLeavesTheCategoryThatIsShown) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    paydesk::frmmain window(session);
    window.load();
    const QString shown = session.PersonType;
    // Changes the saved row behind the back of the open session, which still shows its former
    // category.
    cn.Execute("update GZ_InitPD set PersonType='A003',PT_Dec='离退休人员' where Users='LI'");
    // Accepted without choosing another unit: confirming alone must write the shown category over
    // the A003 in the table.
    testing::onDialog("dlgUnit", [](QWidget& dialog) { static_cast<QDialog&>(dialog).accept(); });
    window.findChild<QAbstractButton*>("cmdUnit")->click();
    EXPECT_EQ(session.PersonType, shown);
    EXPECT_EQ(cn.value("select PersonType from GZ_InitPD where Users='LI'"), shown);
}

// The organisation program gave the unit another code.
TEST_F(PaydeskTest, NewUnitCodeIsNotOverwritten) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    paydesk::frmmain window(session);
    window.load();
    // The session still holds the old unit code. Choosing a category must save the category
    // without writing that code back.
    cn.Execute("update GZ_InitPD set DptID='0109' where Users='LI'");
    auto* category = window.findChild<QComboBox*>("cboPersonType");
    category->setCurrentIndex(category->findData("A002"));
    emit category->activated(category->currentIndex());
    EXPECT_EQ(session.PersonType, "A002");
    EXPECT_EQ(cn.value("select DptID from GZ_InitPD where Users='LI'").toString(), "0109");
}

TEST_F(PaydeskTest, ProgramsStartWithTheStandardDatabase) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    // Placed while the window loads, so that the entry is listed, and removed afterwards. The
    // click then meets an entry whose program is gone.
    place("Staffbook");
    paydesk::frmmain window(session);
    window.load();
    QFile::remove(programs.path() + "/Staffbook");
    desktop::Messages messages;
    click(window, "人员管理");
    EXPECT_EQ(messages.texts(), QStringList("还没有安装“人员管理”。需要时请与系统管理员联系。"));
    place("Staffbook");
    messages.clear();
    // The user chose another category at another desk.
    session.StandardCn.Execute("update GZ_InitPD set PersonType='A002' where Users='LI'");
    click(window, "人员管理");
    EXPECT_TRUE(messages.texts().isEmpty());
    // A002 shows that the category is read from the table at the click, not taken from the
    // session. Then come server, database and user, and the password arrives last, through
    // descriptor 3 and not on the command line.
    EXPECT_EQ(started(), QStringList({"A002", "1", installation.server(), "Wage", "LI", "sample"}));
}

TEST_F(PaydeskTest, ARunningProgramComesToTheFront) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    place("Staffbook");
    const start::Work work{session.login(), "A002", "C001", "", {}};
    // The key is made from the same program and work as the launch below. With another key the
    // launcher wouldn't find this instance and would start the script.
    desktop::Instance running(start::Launcher::instanceKey(start::suiteProgram("Staffbook"), work));
    bool isRaised = false;
    running.onSecond([&](const QStringList&) { isRaised = true; });
    start::Launcher launcher(session.SysCommon);
    EXPECT_TRUE(launcher.start("Staffbook", work));
    EXPECT_TRUE(testing::waitFor([&] { return isRaised; }));
    // No notes means that the script never ran: the request went to the running instance alone.
    EXPECT_FALSE(QFile::exists(notes()));
}

TEST_F(PaydeskTest, BusinessesReachPaydeskWhetherItRunsOrNot) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    start::Launcher launcher(session.SysCommon);
    const start::Work work{session.login(), "A001", "C001", "", {}};
    const std::vector<start::BusinessItem> items =
        start::wageBusinesses(session.StandardCn, session.SysCommon, "A001");
    const QVector<common::PersonKey> one{{"0101", "P1"}}, two{{"0101", "P1"}, {"0102", "P2"}};
    desktop::Messages messages;
    // The missing persons are reported first, although the program is missing as well. Only the
    // next call, with one person, gets as far as the program.
    EXPECT_FALSE(launcher.startBusiness(session.StandardCn, items[0], {}, work));
    EXPECT_FALSE(launcher.startBusiness(session.StandardCn, items[0], one, work));
    EXPECT_EQ(messages.texts(),
              QStringList({"请选用要进行业务的人员。", "还没有安装“工资管理”。需要时请与系统管理员联系。"}));
    place("Paydesk");
    EXPECT_TRUE(launcher.startBusiness(session.StandardCn, items[0], one, work));
    // The request carries the business first and ends with the person: unit 0101, key P1 and
    // category A001, as in the list and the work above.
    const QString request = "2$职务变动$1100$01、职务变动$0101$P1$A001";
    EXPECT_EQ(started(), QStringList({"1", installation.server(), "Wage", "LI", request, ""}));

    // From here on an instance holds the key of Paydesk, so the next request is handed to it and
    // no script is started.
    desktop::Instance running({"Paydesk"});
    QStringList asked;
    running.onSecond([&](const QStringList& arguments) { asked = arguments; });
    EXPECT_TRUE(launcher.startBusiness(session.StandardCn, items[0], two, work));
    ASSERT_TRUE(testing::waitFor([&] { return !asked.isEmpty(); }));
    const auto read = start::BusinessRequest::read(asked.last());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->item, items[0]);
    EXPECT_EQ(read->takePersons(cn), two);
    // Taking the persons uses them up, so the same request gives nobody the second time.
    EXPECT_TRUE(read->takePersons(cn).isEmpty());
}

TEST_F(PaydeskTest, TransfersLockTheirBusinessForIntake) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    // Two launchers play two users. The lock belongs to the launcher that took it, so own may
    // start again while other is refused.
    start::Launcher own(session.SysCommon), other(session.SysCommon);
    const start::Work work{session.login(), "A001", "C001", "", {}};
    const auto start = [&](start::Launcher& launcher) {
        return launcher.startIntake(session.StandardCn, 9, "12、工作调动人员工资确定", 2500, work);
    };
    desktop::Messages messages;
    EXPECT_FALSE(start(own));  // no such program: the business stays free
    place("Intake");
    EXPECT_TRUE(start(own));
    // mid(5) skips the arguments that come before those of the business. The first one left joins
    // number and caption, the second is built from both without the mark "、", then follow 2500 and
    // the password.
    EXPECT_EQ(started().mid(5),
              QStringList({"9,12、工作调动人员工资确定", "##GZ_9_12工作调动人员工资确定", "2500", "sample"}));
    EXPECT_FALSE(start(other));
    EXPECT_TRUE(start(own));  // Intake ended before it took the business over
    EXPECT_EQ(messages.texts(), QStringList({"还没有安装“工作调动人员工资确定”。需要时请与系统管理员联系。",
                                             "有其他用户正在进行相关的业务工作，请稍候再执行此操作！"}));
}

TEST_F(PaydeskTest, PasswordChangeReachesStartedPrograms) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    // The wrong old password must change nothing, or the proper change in the next line would
    // fail.
    EXPECT_THROW(session.changePassword("wrong", "new"), ado::Error);
    session.changePassword("sample", "new");
    EXPECT_EQ(session.login().password, "new");
    Session next;
    // The helper still uses the installation's password, which is now refused. The login kept by
    // the session carries the new one and is accepted.
    EXPECT_EQ(open(next, "LI"), 1);
    EXPECT_EQ(next.open(session.login(), "WageCalc"), 0);
}

TEST_F(PaydeskTest, AnArchivedDatabaseTakesThePlaceOfTheStandardOne) {
    ado::createDatabase(cn, "Wage2010", ado::Use::Archive);
    // In LIKE a bare underscore stands for any character, so the brackets make it a real one: the
    // pattern takes names that begin with GZ_B.
    const ado::Recordset tables = cn.Execute(
        "select name from sysobjects where xtype='U' and (name like 'S%' or name like 'GZ[_]B%' or "
        "name in ('GZ_InitPD','A001A001'))");
    for (const ado::Row table : tables)
        cn.Execute("select * into Wage2010..[" + table.text(0) + "] from [" + table.text(0) + "]");
    Session session;
    ASSERT_EQ(open(session, "SA"), 0);
    paydesk::frmmain window(session);
    testing::onDialog("", [](QWidget& dialog) {
        auto& question = dynamic_cast<QInputDialog&>(dialog);
        EXPECT_EQ(question.comboBoxItems(), QStringList({"Wage", "Wage2010"}));
        question.setTextValue("Wage2010");
        question.accept();
    });
    window.findChild<QAction*>("mnuDatabase")->trigger();
    EXPECT_TRUE(window.goesOn());
    // The old window doesn't switch by itself. It hands over an open session for the chosen
    // database, and the caller owns it and builds the next window on it.
    const std::unique_ptr<Session> next = window.takeNext();
    ASSERT_TRUE(next);
    EXPECT_EQ(next->login().database, "Wage2010");
    paydesk::frmmain archive(*next);
    archive.load();
    EXPECT_EQ(archive.windowTitle(), "人事工资管理系统（存档数据库 Wage2010）");
    EXPECT_EQ(next->caption(), "工资管理（存档数据库 Wage2010）");  // as other programs say it
    // Another category can be chosen there, and only here and now.
    next->PersonType = "A002";
    next->saveEnvironment();
    // Refreshing after saving must not bring back the category that the environment held before.
    next->refresh();
    EXPECT_EQ(next->PersonType, "A002");
    // What he may see follows from his rights of today.
    cn.Execute("update SM_User_Privileges set D_Priv=',0103,' where UserName='LI'");
    Session li;
    ASSERT_EQ(li.open({installation.server(), "Wage2010", "LI", installation.password()}, "WageCalc"), 0);
    EXPECT_EQ(li.rights().units().names(), QStringList("0103"));
}

TEST_F(PaydeskTest, RightsOfTheCurrentCategory) {
    Session session;
    ASSERT_EQ(open(session, "WANG"), 0);
    EXPECT_TRUE(session.rights().T_Priv2.has("A025"));
    EXPECT_FALSE(session.SysCommon.allows("FUNC_SALY"));
    // A category whose tables are gone is offered no more.
    cn.Execute("delete from sr_builtcollect where typeid='" + session.PersonType + "'");
    Session other;
    ASSERT_EQ(open(other, "WANG"), 0);
    EXPECT_NE(other.PersonType, session.PersonType);
    // Somebody without any category of persons finds nothing to work on.
    cn.Execute("update SM_User_Privileges set TYPE_PRIV='(''C001'')' where UserName='WANG'");
    Session next;
    EXPECT_EQ(open(next, "WANG"), 120);
    // His login window keeps nobody from an upgrade.
    EXPECT_EQ(next.StandardCn.State() + next.MainCn.State() + next.SecondCn.State(), 0);
}

TEST_F(PaydeskTest, ABusinessThatFailsLeavesTheMainWindowAsItWas) {
    Session session;
    ASSERT_EQ(open(session, "SA"), 0);
    paydesk::frmmain window(session);
    // The business is already set when the handler runs. The exception must end as a message, and
    // the business must be closed again.
    window.onBusiness([](Session& opened, paydesk::MainWindow&) {
        EXPECT_EQ(opened.business.BusinessId, 1);
        throw std::runtime_error("磁盘已满");
    });
    window.load();
    desktop::Messages messages;
    click(window, "1、正常晋升工资");
    EXPECT_EQ(messages.texts(), QStringList("磁盘已满"));
    EXPECT_FALSE(session.business.isOpen());

    place("dept");
    // The key names the program and another user, so the window has to notice it though it isn't
    // this user's own.
    desktop::Instance other({"dept", "of a former user"});
    messages.answer({desktop::Answer::No});
    click(window, "1、正常晋升工资");
    // The failure from before and the question make two. Had the handler run in spite of the No,
    // its exception would have added a third.
    EXPECT_EQ(messages.texts().size(), 2);
    EXPECT_EQ(messages.texts().last(), "“机构/岗位设置”正在使用相同的数据。仍要进入工资业务吗？");
}

// Their wages are worked out elsewhere, so no business window has them.
TEST_F(PaydeskTest, NewcomersAreReportedFromTheMenu) {
    Session session;
    ASSERT_EQ(open(session, "LI"), 0);
    paydesk::frmmain window(session);
    window.load();
    auto* report = window.findChild<QAction*>("mnuReport");
    ASSERT_TRUE(report);
    desktop::Messages messages;
    report->trigger();
    EXPECT_EQ(messages.texts(), QStringList("当前单位和人员类别没有等待上报的调入人员工资。"));

    const QString mark = "9,12、工作调动人员工资确定,##gone";
    // Two sets and two buffers make four tables, from GZ_A055A001 to GZ_CAL_A058A001. The same
    // waiting person goes into each, marked with the business she came through.
    for (const char* set : {"A055A001", "A058A001"})
        for (const char* buffer : {"GZ_", "GZ_CAL_"})
            cn.Execute(
                "insert into " + QString(buffer) + set +
                    "(B0110,A0100,ID,Status,Status2) select B0110,A0100,9900,'1000000000',? from A001A001 "
                    "where A0101='李梅'",
                {mark});
    messages.clear();
    // Registered before the trigger, which asks for the file to write.
    testing::chooseFile("RemoteTransfer", home.path() + "/newcomers.gzb");
    report->trigger();
    // Ends the test on any other number, because both entries are read by index below: first the
    // names, then the result.
    ASSERT_EQ(messages.shown().size(), 2u);
    EXPECT_EQ(messages.shown()[0].names, QStringList("李梅"));
    EXPECT_TRUE(messages.texts()[1].startsWith("已上报 1 人的业务"));
    EXPECT_TRUE(QFile::exists(home.path() + "/newcomers.gzb"));
}

}  // namespace
