/*
 * Drives the main window on a test installation the way a user would: open starts a session and
 * shows the window, actions are triggered by name, and the messages, lists and tables are compared
 * afterwards. The server's clock is set to March 2026, so the expected years are fixed. Some tests
 * change records behind the open window, to see that the next command notices. The last one works
 * below the window and calls distributeReformData directly.
 */
#include <gtest/gtest.h>

#include <QAction>
#include <QPushButton>
#include <QTreeWidget>

#include "desktop/Messages.h"
#include "distribution/Choice.h"
#include "duewatch/ReformData.h"
#include "duewatch/frmMain.h"
#include "files/Files.h"
#include "start/Launcher.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/Pulse.h"
#include "testing/UserFolder.h"

using namespace duewatch;

namespace {

class DuewatchWindow : public testing::Test {
  protected:
    void SetUp() override {
        // Exported documents land in this folder, where the export test looks for them.
        qputenv("HOME", home.path().toUtf8());
        ado::setServerTime(QDateTime(QDate(2026, 3, 1), QTime(9, 0)));
    }
    // The set time is global and would otherwise reach the tests that follow.
    void TearDown() override { ado::setServerTime({}); }
    start::Work work(const QString& unit, const QString& category) {
        return {{installation.server(), "Wage", "SA", installation.password()}, category, "", unit, {}};
    }
    // Returns void because ASSERT_EQ can't be used in a function that returns a value.
    void open(const QString& category) {
        ASSERT_EQ(session.open(start::suiteProgram("Duewatch"), work("01", category)), 0);
        window = std::make_unique<frmMain>(session);
        window->load();
        window->show();
    }
    QTreeWidget* years() { return window->findChild<QTreeWidget*>("tvwContent"); }
    QTreeWidget* list() { return window->findChild<QTreeWidget*>("lvwContent"); }
    QAction* action(const char* name) { return window->findChild<QAction*>(name); }
    // The years hang below the root, hence the recursive search. The year must exist, as at(0)
    // needs a match.
    void choose(int year) {
        years()->setCurrentItem(years()->findItems(QString("%1年情况").arg(year), Qt::MatchRecursive).at(0));
    }

    testing::UserFolder home;
    testing::Installation installation;
    Session session;
    // Declared after the session it refers to, so it is destroyed first.
    std::unique_ptr<frmMain> window;
    desktop::Messages messages;
};

TEST_F(DuewatchWindow, LivesWhileItChecksALargeOffice) {
    testing::Pulse pulse;
    pulse.measure("Duewatch", [this] { open("A001"); });
    pulse.measure("check", [this] { action("check")->trigger(); });
    // Without a find the measured check would have had little to show.
    EXPECT_GT(list()->topLevelItemCount(), 0);
}

TEST_F(DuewatchWindow, ShowsNoWagesToWhoMayNotSeeThem) {
    const auto grant = [&](const char* right, const QString& names) {
        installation.change(QString("update SM_User_Privileges set %1=? where UserName='LI'").arg(right),
                            {names});
    };
    start::Work officer = work("01", "A001");
    officer.login.user = "LI";
    // The name may be seen, but the expected columns below hold no wage.
    grant("F_Priv", "A0101,E5806");
    ASSERT_EQ(session.open(start::suiteProgram("Duewatch"), officer), 0);
    EXPECT_EQ(DueList::columnsOf("A001", session.rights()),
              QStringList({"所属单位", "所属部门", "姓名", "变动类型", "新级别", "备注"}));
    // Withdraws tables while the session is open. The next refresh has to refuse just as a new
    // session does.
    grant("T_Priv", "A001,A011,A055");
    EXPECT_THROW(session.refresh(), std::runtime_error);
    EXPECT_THROW(Session().open(start::suiteProgram("Duewatch"), officer), std::runtime_error);
}

TEST_F(DuewatchWindow, ChecksThisYearAndListsAll) {
    open("A001");
    EXPECT_EQ(years()->topLevelItem(0)->childCount(), 20);  // 2007 to 2026
    EXPECT_TRUE(action("check")->isEnabled());
    EXPECT_FALSE(action("export")->isEnabled());
    EXPECT_FALSE(action("prepare")->isEnabled());

    action("check")->trigger();
    // Taken from the window and not fixed, so the messages, the export and the later reading are
    // all held against the same number.
    const int found = list()->topLevelItemCount();
    EXPECT_GT(found, 0);
    // Exactly two messages: nobody was left out or lacks an assessment, and the list is short
    // enough to come without a question.
    EXPECT_EQ(messages.texts(),
              QStringList({"确认开始检测2026年度的数据吗?",
                           QString("共发现%1个级别或者档次将发生变化的人员！").arg(found)}));
    testing::picture(*window, "Duewatch");

    messages.clear();
    // Answers the question whether to view the file, so that no other program is started.
    messages.answer({desktop::Answer::No});
    action("export")->trigger();
    const QString path = home.filePath("Documents/级别变动人员.txt");
    EXPECT_EQ(messages.texts(),
              QStringList{QString("数据导出成功,是否查看?\n共%1人，已保存到：%2").arg(found).arg(path)});
    // One line more than there are persons, each ended in the Windows manner.
    EXPECT_EQ(files::readText(path).count("\r\n"), found + 1);

    choose(2025);
    EXPECT_FALSE(action("check")->isEnabled());
    EXPECT_EQ(list()->topLevelItemCount(), 0);
    // Coming back reads the stored results again, without a new check.
    choose(2026);
    EXPECT_EQ(list()->topLevelItemCount(), found);
    // The root stands for no year, so there is nothing to check or list.
    years()->setCurrentItem(years()->topLevelItem(0));
    EXPECT_FALSE(action("check")->isEnabled());
    EXPECT_EQ(list()->topLevelItemCount(), 0);
}

TEST_F(DuewatchWindow, NamesWhoseAssessmentIsMissing) {
    open("A002");
    EXPECT_TRUE(window->windowTitle().contains("事业单位工作人员"));
    // The check of 2026 looks at the assessments of 2025, so only that year is removed for one
    // person.
    session.MainCn.Execute(
        "delete from A025A002 where year(A2510)=2025 and A0100 in (select A0100 from A001A002 where "
        "A0101='沈亮')");
    action("check")->trigger();
    // The names come with the result, which is the last message.
    EXPECT_EQ(messages.shown().back().names, QStringList{"沈亮"});
    EXPECT_TRUE(messages.texts().back().contains("！\n\n　　下列人员没有2025年度的考核结果"));
}

TEST_F(DuewatchWindow, NamesWhoIsLeftOutByASlip) {
    open("A001");
    // Limits a change to the person's current record, whose Status begins with 1.
    const auto isOf = [](const char* name) {
        return QString(" where left(Status,1)='1' and A0100=(select A0100 from A001A001 where A0101='%1')")
            .arg(name);
    };
    // Two different slips: a wage record dated after the checked year, and a current post without
    // its code. Each name has to come with its own reason in brackets.
    session.MainCn.Execute("update A055A001 set A5545='2027-01-01'" + isOf("高峰"));
    session.MainCn.Execute("update A007A001 set A0724=null" + isOf("何俊"));
    action("check")->trigger();
    // Message 0 is the question before the check; those left out are named next, ahead of the
    // result.
    EXPECT_EQ(messages.shown().at(1).names, QStringList({"高峰（以后年度的工资变动）", "何俊（没有职务）"}));
}

// While the window was open, its unit got another code, a year began, and at last the unit was given up.
TEST_F(DuewatchWindow, FollowsItsUnitAndTheYear) {
    open("A001");
    // Leads from the old code 0199 to the present one, 0101, which the session has to take over by
    // itself.
    session.MainCn.Execute("insert into GZ_FormerCode(Code,Holder) values('0199','0101')");
    session.unit = "0199";
    ado::setServerTime(QDateTime(QDate(2027, 1, 4), QTime(9, 0)));
    // One click has to cope with both changes: the question already names 2027, and the tree has
    // been rebuilt with that year selected.
    action("check")->trigger();
    EXPECT_EQ(session.unit, "0101");
    EXPECT_TRUE(window->windowTitle().contains("市人事局")) << window->windowTitle().toStdString();
    EXPECT_EQ(messages.texts().value(0), "确认开始检测2027年度的数据吗?");
    EXPECT_EQ(years()->currentItem()->text(0), "2027年情况");
    EXPECT_GT(list()->topLevelItemCount(), 0);

    messages.clear();
    // This code has no successor in the table, so the unit counts as given up.
    session.unit = "0198";
    action("check")->trigger();
    // The refusal stands alone: the check ends before its question is asked.
    EXPECT_EQ(messages.texts(),
              QStringList{"“市人事局”已被其他用户撤消。请在工资管理中选择其他单位，再打开工资预警。"});
}

TEST_F(DuewatchWindow, NeedsACategoryAndTakesAllUnitsWithoutOne) {
    for (const char* category : {"x'", "A003"})  // whose wages no rule raises
        EXPECT_ANY_THROW(Session().open(start::suiteProgram("Duewatch"), work("01", category)));
    // An empty unit is allowed, unlike an unsuitable category, and its query still finds persons.
    ASSERT_EQ(session.open(start::suiteProgram("Duewatch"), work("", "A001")), 0);
    EXPECT_GT(session.MainCn.Execute(session.personQuery()).RecordCount(), 0);
}

TEST_F(DuewatchWindow, EachUnitAndCategoryHasItsOwn) {
    // The key has to be the same for the same unit and category and to differ as soon as one of
    // them does, with no unit counting as a case of its own.
    const auto key = [&](const char* unit, const char* category) {
        return start::Launcher::instanceKey(start::suiteProgram("Duewatch"), work(unit, category)).program;
    };
    EXPECT_EQ(key("01", "A001"), key("01", "A001"));
    EXPECT_NE(key("01", "A001"), key("01", "A021"));
    EXPECT_NE(key("01", "A001"), key("", "A001"));
}

TEST_F(DuewatchWindow, SettingsChooseWhatIsComputedAfterACheck) {
    // Gives the dialog a choice to show: the entry that begins with 12 must come up checked.
    distribution::chooseItems("A021", "F12,");
    open("A021");
    // Set up before the action is triggered, because the dialog's exec returns only when it is
    // closed.
    testing::onDialog("dlgSetup", [](QWidget& dialog) {
        auto* tree = dialog.findChild<QTreeWidget*>("tvwST");
        auto* items = dialog.findChild<QTreeWidget*>("lvwRight");
        auto* save = dialog.findChild<QPushButton*>("cmd_Save");
        tree->setCurrentItem(tree->topLevelItem(0)->child(0));
        EXPECT_GT(items->topLevelItemCount(), 0);
        EXPECT_FALSE(save->isEnabled());  // sets, not standards
        tree->setCurrentItem(tree->findItems("机关工人工资标准", Qt::MatchRecursive).at(0));
        QStringList checked;
        for (int row = 0; row < items->topLevelItemCount(); ++row)
            if (items->topLevelItem(row)->checkState(0) == Qt::Checked)
                checked << items->topLevelItem(row)->text(0);
        EXPECT_EQ(checked.size(), 1);
        EXPECT_TRUE(checked.value(0).startsWith("12 - "));
        // A rise belongs to a business.
        QTreeWidgetItem* rise = items->findItems("11 - 机关工人晋升档次", Qt::MatchExactly).at(0);
        rise->setCheckState(0, Qt::Checked);
        // Refused with a message and without the usual question, so nothing is stored.
        save->click();
        rise->setCheckState(0, Qt::Unchecked);
        items->topLevelItem(0)->setCheckState(0, Qt::Checked);
        testing::picture(dialog, "dlgSetup");
        save->click();
        dialog.findChild<QPushButton*>("cmd_Exit")->click();
    });
    action("setup")->trigger();
    // The first text comes from the refused save, the other two from the second one.
    EXPECT_EQ(messages.texts(),
              QStringList({"　　下列内容不能在检测后计算，请取消勾选。", "确认要修改设置吗？", "保存成功!"}));
    // The first entry, S11, joins F12, which was checked from the start. The refused rise is not
    // among them.
    EXPECT_EQ(distribution::chosenItems("A021"), "S11,F12,");
}

// What an open business has prepared counts as current meanwhile and stays as it was. From formula 252 on,
// persons with a change of post this year stay out.
TEST_F(DuewatchWindow, ReformDataReachesAllButPersonsWhosePostChanges) {
    open("A001");
    ado::Connection& cn = session.MainCn;
    // Formulas 251 and 252 lie on either side of the limit and write different fields, so the
    // counts below can tell them apart.
    cn.Execute(
        "insert into ST_Formula(FormulaID,FormulaName,TypeId,Formula) values(251,'a','A001',"
        "'A055.E5504 = 2001')");
    cn.Execute(
        "insert into ST_Formula(FormulaID,FormulaName,TypeId,Formula) values(252,'b','A001',"
        "'A055.E5507 = 2002')");
    const QString person = cn.value("select max(B0110+A0100) from A055A001 where A5510='11'").toString();
    // Prepares a record for one person in the table of the open business, with a value of 17 that
    // must survive.
    cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,A5515,E5511,A5545)"
        " select B0110,A0100,ID+100,'1000000000','20','17','2026-02-01' from A055A001"
        " where B0110+A0100=? and left(Status,1)='1'",
        {person});
    const auto count = [&](const QString& condition) {
        return cn.value("select count(*) from A055A001 where " + condition).toInt();
    };
    const int orders = count("1=1"), current = count("left(Status,1)='1'");
    // F9999 doesn't exist. The whole call has to fail, and the count after it shows that F251 left
    // nothing behind either.
    EXPECT_ANY_THROW(
        distributeReformData(cn, "A001", "F251,F252,F9999,", session.personQuery(), session.thisYear));
    EXPECT_EQ(count("E5504='2001'"), 0);

    distributeReformData(cn, "A001", "F251,F252,", session.personQuery(), session.thisYear);
    // The formulas change records in place: none is added or lost, and as many are current as
    // before.
    EXPECT_EQ(count("1=1"), orders);
    EXPECT_EQ(count("left(Status,1)='1'"), current);
    // The one person's results went with the prepared row.
    EXPECT_EQ(count("E5504='2001' and E5507='2002' and left(Status,1)='1'"),
              count("A5510='11' and left(Status,1)='1'") - 1);
    // The person's settled records took neither value, while the prepared one keeps its 17.
    EXPECT_EQ(count("(E5504='2001' or E5507='2002') and B0110+A0100='" + person + "'"), 0);
    EXPECT_EQ(cn.value("select E5511 from GZ_A055A001 where B0110+A0100=?", {person}).toString(), "17");

    // What decides somebody's next wage would raise everybody at once.
    try {
        distributeReformData(cn, "A001", "S1,F1,", session.personQuery(), session.thisYear);
        // FAIL leaves the test by returning, so the catch below sees just the refusal.
        FAIL() << "a business ran on settled records";
    } catch (const std::runtime_error& refusal) {
        EXPECT_TRUE(QString(refusal.what()).startsWith("公式“公务员晋升档次”决定工资变动")) << refusal.what();
    }

    // The wage of a grade and step: nobody on probation has one.
    EXPECT_GT(count("A5510='15' and left(Status,1)='1'"), 0);
    // Must pass: the wages computed here equal those paid. After the change below the same
    // standard is refused.
    distributeReformData(cn, "A001", "S1,", session.personQuery(), session.thisYear);

    // A wage that was agreed otherwise, or new standards: what is paid stays.
    const QString paid = "update A058A001 set E5805=E5805+41 where left(Status,1)='1' and B0110+A0100=?";
    cn.Execute(paid, {person});
    // Taken after the 41 were added, so an equal sum at the end shows that the refused run left
    // the agreed wage alone.
    const QVariant wages = cn.value("select sum(E5805) from A058A001");
    try {
        distributeReformData(cn, "A001", "S1,F251,", session.personQuery(), session.thisYear);
        FAIL() << "a check changed a wage";
    } catch (const std::runtime_error& refusal) {
        const QString name = cn.value("select A0101 from A001A001 where B0110+A0100=?", {person}).toString();
        EXPECT_TRUE(QString(refusal.what()).startsWith("算出的工资与" + name + "的现行工资不同"))
            << refusal.what();
    }
    EXPECT_EQ(cn.value("select sum(E5805) from A058A001"), wages);
}

}  // namespace
