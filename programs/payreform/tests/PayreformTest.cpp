/*
 * Runs the staff window with the payreform edition and checks what that edition adds, leaves out
 * and allows. Tests prepare persons by SQL, open the window, choose a category or unit and trigger
 * the reform. Then they compare the messages, the enabled actions and the stored wages. The folder
 * of the settings is state shared by the whole process, so the fixture sets it for its tests and
 * resets it afterwards.
 */
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QThread>
#include <atomic>

#include "payreform/Edition.h"
#include "staff/tests/StaffWindow.h"
#include "start/SuiteConfig.h"
#include "testing/Print.h"

namespace {

class Payreform : public staff::StaffWindow {
  protected:
    Payreform() : StaffWindow(payreform::edition()) {
        start::SuiteConfig::setAppPath(TEST_FOLDER "/../beside");
    }
    ~Payreform() override { start::SuiteConfig::setAppPath({}); }
    // Counts those of a category who are still to be reformed. A run that changes nothing must
    // leave this number as it was.
    QString waiting(const QString& category) {
        return session.StandardCn
            .value("select count(*) from A001" + category + " where A0160='1' and A0141<'2006-07-01'")
            .toString();
    }
};

}  // namespace

TEST_F(Payreform, ShowsEveryFieldAndNoWageBusiness) {
    open("Payreform");
    testing::picture(*window, "Payreform");
    EXPECT_TRUE(window->windowTitle().startsWith("工资套改"));
    grid::Rowpad& persons = list().mainList();
    EXPECT_EQ(persons.RecordCount(), session.StandardCn.value("select count(*) from A001A001").toInt());
    EXPECT_EQ(persons.ModuleCode, "TG");
    // A filter is stored in the database, yet no field may be hidden, because the edition sets
    // hidesFields to false.
    session.StandardCn.Execute("update TJTGFilter set FFilter='A0101' where FName='TGFilterN'");
    EXPECT_EQ(session.hiddenFields(), "");
    // These commands don't exist here at all: action() finds no object, which is more than being
    // disabled.
    for (const char* command : {"business", "menu_Business", "mnubusinessquery", "mnuDispResult"})
        EXPECT_FALSE(action(command)) << command;
    EXPECT_TRUE(action("mnuPeoMove")->isVisible());
}

TEST_F(Payreform, ListsCanLookAsTheyDidAtFirst) {
    open("Payreform");
    testing::onDialog("DAfrmEditOption", [](QWidget& dialog) {
        dialog.findChild<QPushButton*>("cmdDefault")->click();
        EXPECT_FALSE(dialog.findChild<QCheckBox*>("undomodel")->isChecked());
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    action("mnuOption")->trigger();
    EXPECT_EQ(list().mainList().FontSize, 10.5);
    EXPECT_EQ(list().mainList().IntervalRows, 5);
    // The grey 0xDFDFDF of the edition's default look, in decimal.
    EXPECT_EQ(list().mainList().LockedColor, 14671839);
}

TEST_F(Payreform, KeepsOutWhoMayNotReform) {
    start::Work work;
    work.login = {installation.server(), "Wage", "WANG", installation.password()};
    // The session is opened directly, since the refusal itself is the result to compare.
    EXPECT_EQ(session.open(start::suiteProgram("Payreform"), work), 105);
}

TEST_F(Payreform, AStoppedOrDeclinedRunChangesNothing) {
    open("Payreform");
    action("A002")->trigger();
    const QString all = waiting("A002");
    // The first run ends at its question, so one message is shown. The question of the second run
    // makes it two, which is how the guard below tells that the user has agreed.
    messages.answer({desktop::Answer::Cancel});
    action("payreform")->trigger();
    EXPECT_EQ(messages.shown().size(), 1);
    // The work waits for the user's click.
    std::atomic<bool> isWaiting = false, isClicked = false;
    session.StandardCn.setWriteGuard([&](const QString&, ado::Connection::Write) {
        const bool isAgreed = messages.shown().size() > 1;  // before that the persons are only counted
        // Holds the worker at its first write until Stop has been clicked, otherwise a quick run
        // could end before the click. The window's own thread must not wait here, as it has to
        // deliver that click. Later writes pass, because isClicked stays true.
        if (isAgreed && QThread::currentThread() != QApplication::instance()->thread())
            isWaiting = true, isClicked.wait(false);
        return true;
    });
    const auto stop = [&](QWidget& dialog) {
        EXPECT_TRUE(dialog.findChild<QLabel*>("lblMsg")->text().startsWith("正在"));
        testing::picture(dialog, "ReformProgress");
        // The click comes before the release, so the request to stop is already made when the
        // worker goes on.
        dialog.findChild<QPushButton*>("cmdStop")->click();
        isClicked = true;
        isClicked.notify_all();
    };
    testing::onDialog("dlgProgress", stop, [&] { return isWaiting.load(); });
    action("payreform")->trigger();
    EXPECT_EQ(messages.texts().last(), "已停止，数据没有改变。");
    EXPECT_EQ(waiting("A002"), all);
}

TEST_F(Payreform, ReformsWhomTheWindowShowsAndNamesWhoIsLeftOut) {
    open("Payreform");
    ado::Connection& cn = session.StandardCn;
    // Two persons of one department are made ready: one can't be reformed because of later wage
    // records, the other has a saved business that the run must delete.
    cn.Execute("update A001A001 set A0160='1' where A0101='刘建华'");
    cn.Execute("update A001A001 set E0122='010102' where A0101 in('程国栋','刘建华')");
    cn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status2) select B0110,A0100,200,'5,06、转正定级,##a' from "
        "A001A001 where A0101='程国栋'");
    choose("010102");
    action("payreform")->trigger();
    ASSERT_EQ(messages.shown().size(), 2);
    EXPECT_EQ(messages.texts()[0],
              "将对市人事局的 2 人（机关公务员）进行工资套改。是否继续？\n"
              "以下已保存、尚未上报的工资业务将被删除，套改后需要重新办理：\n06、转正定级：1 人");
    EXPECT_EQ(cn.value("select count(*) from GZ_A055A001").toInt(), 0);
    EXPECT_EQ(messages.shown()[1].names, QStringList("刘建华：已有套改以后的工资记录"));
    // The person who was reformed has lost the mark A0160, while the one left out keeps it and is
    // therefore excluded by name.
    EXPECT_EQ(cn.value("select A0101 from A001A001 where A0160='1' and A0101<>'刘建华'").toString(),
              "潘秋菊");

    // A card stands for the person on it, and shows the result.
    messages.clear();
    // The mark is set again so that the same person can be reformed a second time, now from the
    // card.
    cn.Execute("update A001A001 set A0160='1' where A0101='程国栋'");
    choose("0101");
    // The card opens for the person at the current position, so this must be the row of the one
    // just marked. Sample data that shifts the list would shift the person too.
    list().mainList().RestorePosition({27, 1, 1});
    action("mnuTempLate")->trigger();
    EXPECT_EQ(window->active()->findChild<QComboBox*>("cboCardpad")->currentText(), "公务员工资套改表");
    window->active()->findChild<QAction*>("lock")->trigger();
    testing::activate(*window);
    auto* since = window->active()->findChild<QLineEdit*>("G0132");
    since->setFocus(Qt::TabFocusReason);
    QTest::keyClicks(since, "1999-05-01");
    // Leaving the field hands over the typed date. Undo then has something to take back, and after
    // the run it has nothing.
    QTest::keyClick(since, Qt::Key_Tab);
    EXPECT_TRUE(action("undo")->isEnabled());
    action("tg")->trigger();
    EXPECT_TRUE(messages.texts().value(1).startsWith("工资套改完成！共套改 1 人。"));
    // Eight years in the post are worth grade 20. Without them the wage wouldn't be right.
    EXPECT_EQ(cn.value("select E0175 from A001A001 where A0101='程国栋'").toInt(), 1241);
    EXPECT_FALSE(action("undo")->isEnabled());
    // The one left out earlier and one who was never in the chosen department. The run from the
    // card touched neither, though the whole unit was chosen.
    EXPECT_EQ(cn.value("select count(*) from A001A001 where A0160='1'").toInt(), 2);
    testing::picture(*window, "ReformCard");

    // A roster shows no single person. Without settings nothing fills the wages, and the question says so.
    start::SuiteConfig::setAppPath({});
    messages.clear();
    // The question alone matters here, so it is declined.
    messages.answer({desktop::Answer::Cancel});
    action("mnuInformationList")->trigger();
    action("payreform")->trigger();
    EXPECT_TRUE(messages.texts()[0].startsWith(
        "将对市人事局的 2 人（机关公务员）进行工资套改。是否继续？\n没有选择套改后填充的公式和子集"));
}

TEST_F(Payreform, OnlyKindsWithARunCanBeReformed) {
    open("Payreform");
    struct Case {
        const char* category;
        bool inList, onCard;
    };
    // Persons at work can be reformed from the list and the card, the retired of A003 from the
    // list only, and A022 not at all.
    for (const Case& each : {Case{"A001", true, true}, {"A003", true, false}, {"A022", false, false}}) {
        action(each.category)->trigger();
        EXPECT_EQ(action("payreform")->isEnabled(), each.inList) << each.category;
        EXPECT_EQ(action("tg")->isEnabled(), each.onCard) << each.category;
        EXPECT_EQ(action("mnuSetup")->isEnabled(), each.onCard) << each.category;
    }
    // The loop ended on A022, where the command is disabled, so the category is chosen again.
    action("A003")->trigger();
    action("payreform")->trigger();
    EXPECT_EQ(session.StandardCn.value("select E0175 from A001A003 where A0101='石宝玉'").toInt(), 1282);
    EXPECT_EQ(messages.texts()[1], "计算完成。共套改 1 人。");
}
