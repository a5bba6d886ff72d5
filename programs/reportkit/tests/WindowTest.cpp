/*
 * Drives the main window as a user would, against a sample installation and a home folder of its
 * own. A test connects, looks for a unit and saves it, then presses the button of a report or of
 * the wage correction. What the window says is collected in messages, which also supplies the
 * answers to its questions; files and database are then checked for what really changed. The
 * window keeps its unit and login settings in INI/Data.ini, so a second window opened in the same
 * test finds what the first one saved.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDesktopServices>
#include <QDir>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableWidget>
#include <QTest>
#include <QToolButton>

#include "desktop/Messages.h"
#include "files/Files.h"
#include "files/Profile.h"
#include "reportkit/TForm1.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "testing/Pulse.h"
#include "testing/UserFolder.h"
#include "workbook/Workbook.h"

using namespace reportkit;
using desktop::Answer;

namespace {

class WindowTest : public testing::Test {
  protected:
    WindowTest() {
        // HOME has to point at the temporary folder before the first window is made, so that
        // settings and reports land there.
        qputenv("HOME", home.path().toUtf8());
        start::SuiteConfig::setAppPath(QCoreApplication::applicationDirPath() + "/bin");
        start::SuiteConfig().setServer(installation.server());
        open("SA");
    }
    void open(const QString& user) {
        // The new window is complete before the old one is destroyed, so for a moment there are
        // two. The new one isn't connected yet: a test has to press bsSkinSpeedButton1 again.
        window = std::make_unique<TForm1>(start::suiteProgram("Reportkit"),
                                          ado::Login{installation.server(), "Wage", user, "sample"});
        window->load();
    }
    template <class Control>
    Control* the(const char* name) {
        // Name and type must both fit, otherwise findChild returns nullptr.
        return window->findChild<Control*>(name);
    }
    void click(const char* button) { the<QAbstractButton>(button)->click(); }
    void connectAndChoose(const QString& name) {
        // Once connected, this button is disabled and click() does nothing, so a test may call
        // this helper again to change the unit.
        click("bsSkinSpeedButton1");
        the<QLineEdit>("bsSkinEdit1")->setText(name);
        // The text has filled the grid with the units found. Activating a cell of the first row
        // takes that unit, so the text must find at least one, and the wanted one first.
        emit the<QTableWidget>("bsSkinDBGrid1")
            ->itemActivated(the<QTableWidget>("bsSkinDBGrid1")->item(0, 1));
        click("bsSkinButton2");
        // The message about the connection is dropped, so a test finds its own first message at
        // index 0.
        messages.clear();
    }
    QStringList pages() {
        QStringList out;
        const auto* all = the<QTabWidget>("pages");
        // Tabs that the user can't see are left out, though they keep their index: picture counts
        // them too.
        for (int page = 0; page < all->count(); ++page)
            if (all->isTabVisible(page)) out << all->tabText(page);
        return out;
    }
    void picture(int page, const char* name) {
        the<QTabWidget>("pages")->setCurrentIndex(page);
        testing::picture(*window, name);
    }

    testing::UserFolder home;
    testing::Installation installation;
    desktop::Messages messages;
    // Declared last and so destroyed first, while the messages, the database and the home folder
    // still exist.
    std::unique_ptr<TForm1> window;
};

TEST_F(WindowTest, PagesAppearWithTheConnection) {
    EXPECT_TRUE(the<QWidget>("bsSkinTextLabel1")->property("plainText").toString().contains("连接数据库"));
    picture(0, "Reportkit-start");
    EXPECT_EQ(pages(), QStringList("使用说明"));
    // The hidden pages must not be reached with the keyboard either.
    QTest::keyClick(the<QTabWidget>("pages"), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(the<QTabWidget>("pages")->currentIndex(), 0);
    click("bsSkinSpeedButton1");
    EXPECT_EQ(messages.texts(), QStringList("工资软件数据库连接成功！"));
    const QStringList reports{"使用说明", "公务员年度考核结果", "事业年度岗位考核审核表",
                              "机关事业公益性岗位考核结果"};
    EXPECT_EQ(pages(), reports + QStringList("事业单位薪级、岗位工资校正"));
    EXPECT_FALSE(the<QWidget>("bsSkinSpeedButton1")->isEnabled());
    EXPECT_EQ(the<QComboBox>("bsSkinComboBox1")->currentText(), "2025");
    EXPECT_EQ(the<QLabel>("bsSkinStdLabel2")->text(), "( 2025 )年 度 考 核 结 果 审 核 名 册");
    // The title first has spaces within its brackets; choosing a year writes it anew without them.
    the<QComboBox>("bsSkinComboBox1")->setCurrentText("2024");
    EXPECT_EQ(the<QLabel>("bsSkinStdLabel2")->text(), "(2024)年 度 考 核 结 果 审 核 名 册");
    EXPECT_EQ(the<QTableWidget>("bsSkinDBGrid1")->rowCount(), 0);

    // Compared with SA, the page for correcting wages is missing, and a search for 市 finds a
    // single unit.
    open("WANG");  // may change no wages, and sees one school
    click("bsSkinSpeedButton1");
    EXPECT_EQ(pages(), reports);
    the<QLineEdit>("bsSkinEdit1")->setText("市");
    EXPECT_EQ(the<QTableWidget>("bsSkinDBGrid1")->rowCount(), 1);
}

TEST_F(WindowTest, WhatTheFileLacksComesFromTheLoginOrIsAsked) {
    const files::Profile settings(files::writableFile("INI/Data.ini"));
    QDir().mkpath(QFileInfo(files::writableFile("INI/Data.ini")).path());
    // The file now has a name but no password. The password of the login belongs to SA, so it
    // can't be used for WANG, and the window has to ask.
    settings.setValue("SQL_DB", "SQL_NAME", "WANG");
    // The handler is set before the click, because the dialog comes up and must be answered while
    // the click is still running.
    testing::onDialog("dlgLogin", [](QWidget& dialog) {  // SA's password isn't WANG's
        EXPECT_EQ(dialog.findChild<QLineEdit*>("txtUserName")->text(), "WANG");
        dialog.findChild<QLineEdit*>("txtPassword")->setText("wrong");
        testing::picture(dialog, "Reportkit-login");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    click("bsSkinSpeedButton1");
    EXPECT_EQ(messages.texts(), QStringList("工资软件数据库连接失败！\n用户名或密码错误！"));
    EXPECT_EQ(pages(), QStringList("使用说明"));
    messages.clear();
    // With name and password both in the file, the connection succeeds without a dialog.
    settings.setValue("SQL_DB", "SQL_PASSWORD", "sample");
    click("bsSkinSpeedButton1");
    EXPECT_EQ(messages.texts(), QStringList("工资软件数据库连接成功！"));
}

TEST_F(WindowTest, LivesWhileItReportsALargeOffice) {
    testing::Pulse pulse;
    window->show();
    pulse.measure("connect", [this] { click("bsSkinSpeedButton1"); });
    connectAndChoose("示例市");
    // Six steps make five workbooks, two in the home folder and three on the desktop. The last
    // step corrects wages and writes to the memo instead. The button is captured by a copy with a
    // name of its own, as some compilers refuse to capture a structured binding by reference.
    for (const auto& [name, button] : {std::pair{"register", "bsSkinButton1"},
                                       {"review table", "bsSkinButton4"},
                                       {"welfare list", "bsSkinButton3"},
                                       {"city's register", "bsSkinButton5"},
                                       {"city's review table", "bsSkinButton7"},
                                       {"correct wages", "bsSkinButton6"}})
        pulse.measure(name, [&, button = button] { click(button); });
    EXPECT_EQ(QDir(home.path()).entryList({"*.xlsx"}).size(), 2);
    EXPECT_EQ(QDir(home.path() + "/Desktop").entryList({"*.xlsx"}).size(), 3);
    EXPECT_NE(the<QPlainTextEdit>("bsSkinMemo21")->toPlainText(), "");
}

TEST_F(WindowTest, TheUnitIsKeptForTheNextTime) {
    click("bsSkinSpeedButton1");
    messages.clear();
    click("bsSkinButton1");
    // The single message comes from the report button, which needs a unit.
    click("bsSkinButton2");  // without a code nothing happens
    EXPECT_EQ(messages.texts(), QStringList("请设置单位！"));
    connectAndChoose("人事");
    EXPECT_EQ(window->UnitCode, "0101");
    picture(1, "Reportkit-register");
    // An answer serves one question. The No here keeps 0101 from being saved under the name 中学.
    messages.answer({desktop::Answer::No});
    the<QLineEdit>("bsSkinEdit1")->setText("中学");  // searched for, but not taken from the list
    click("bsSkinButton2");
    EXPECT_EQ(messages.texts().last(),
              "代码0101是“市人事局”，报表中的单位名称却是“中学”。仍要使用这个名称吗？");
    the<QLineEdit>("bsSkinEdit2")->setText("0102");  // taken, but not saved
    // The fields show 0102 while 0101 is still the saved unit, so the report asks which is meant
    // before it writes anything.
    messages.answer({desktop::Answer::No});
    click("bsSkinButton1");
    EXPECT_EQ(messages.texts().last(),
              "选择的单位“中学”（0102）还没有保存。仍要使用以前保存的“市人事局”（0101）吗？");
    const QFileInfo file(files::writableFile("INI/Data.ini"));
    // The file can hold a password, so neither the group nor others may read it.
    EXPECT_EQ(file.permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    open("SA");
    click("bsSkinSpeedButton1");
    // The new window has the unit back from the file, without a search.
    EXPECT_EQ(window->UnitCode, "0101");
    EXPECT_EQ(the<QLabel>("lblScope")->text(), "单位：市人事局（0101）　考核年份：2025");

    // Meanwhile the code became another unit's, and then nobody's.
    ado::Connection cn;
    installation.open(cn);
    cn.Execute("update B001C001 set B0105='市财政局' where B0110='0101'");
    messages.clear();
    messages.answer({Answer::No});
    // Three clicks bring two questions: after the No it asks again, and once that is agreed to,
    // the third click goes through without asking.
    for (int i = 0; i < 3; ++i) click("bsSkinButton3");
    EXPECT_EQ(messages.texts().filter("代码0101是“市财政局”").size(), 2);
    // Now no unit has the saved code, and the report refuses instead of asking.
    cn.Execute("update B001C001 set B0110='0188' where B0110='0101'");
    click("bsSkinButton1");
    EXPECT_TRUE(messages.texts().last().endsWith("没有代码为“0101”的单位，请重新设置单位。"));
    the<QLineEdit>("bsSkinEdit1")->clear();  // who knows the code needs no name
    the<QLineEdit>("bsSkinEdit2")->setText("0102");
    // With the name left empty, the name of the unit comes from the database by its code.
    click("bsSkinButton2");
    EXPECT_EQ(the<QLabel>("lblScope")->text(), "单位：市第一中学（0102）　考核年份：2025");
}

TEST_F(WindowTest, ReportsAreSavedWhereTheUserSays) {
    connectAndChoose("人事");
    const QString desktop = home.path() + "/Desktop";
    EXPECT_EQ(the<QLineEdit>("bsSkinSaveFileEdit1")->text(), desktop + "/公务员年度考核结果.xlsx");
    // A null in done means that no message is expected: value(0) of an empty list is an empty
    // string, and so is the QString made from the null.
    const struct {
        const char *button, *edit, *done;
    } reports[] = {{"bsSkinButton1", "bsSkinSaveFileEdit1", "已完成Excel请到相关目录下查看"},
                   {"bsSkinButton4", "bsSkinSaveFileEdit2", "已完成Excel请到相关目录下查看"},
                   {"bsSkinButton3", "bsSkinSaveFileEdit3", "已完成Excel请到相关目录下查看"},
                   {"bsSkinButton5", "bsSkinSaveFileEdit4", nullptr},
                   {"bsSkinButton7", "bsSkinSaveFileEdit5", "Excel文件已保存"}};
    for (const auto& each : reports) {
        messages.clear();
        // An empty field falls back to the usual file name on the desktop. For bsSkinButton5 a
        // folder is given, and the program adds the file name.
        the<QLineEdit>(each.edit)->setText(each.done ? "" : desktop);  // a folder, else it is this one
        click(each.button);
        EXPECT_EQ(messages.texts().value(0).section('\n', 0, 0), QString(each.done));
    }
    EXPECT_EQ(QDir(desktop).entryList(QDir::Files),
              QStringList({"事业年度岗位考核审核表.xlsx", "公务员年度考核结果.xlsx",
                           "机关事业公益性岗位考核结果.xlsx", "青石2025年度岗位考核审核表.xlsx",
                           "青石2025年度考核结果审核名册.xlsx"}));
    for (int page = 2; page < 4; ++page)
        picture(page, QString("Reportkit-page%1").arg(page).toUtf8().constData());
}

TEST_F(WindowTest, WhoIsMissingInAReportIsTold) {
    open("WANG");
    connectAndChoose("中学");
    click("bsSkinButton4");
    // A right that is lacking for one group is told, and the rest of the report is still made.
    // When it lacks for all three groups, as with bsSkinButton1 below, there is no report.
    EXPECT_EQ(messages.texts(),
              QStringList("已完成Excel请到相关目录下查看\n您没有“离退休人员”的权限，报表中没有这些人员。\n"
                          "请核对下列人员，报表中没有他们的考核结果或工资："));
    EXPECT_EQ(messages.shown().back().names,
              QStringList({"薛振华（没有工资记录）", "余慧（没有工资记录）", "孟大山（没有工资记录）"}));
    messages.clear();
    click("bsSkinButton1");  // nobody of its three parts
    EXPECT_TRUE(messages.texts().value(0).startsWith("没有生成“公务员年度考核结果”。\n您没有“机关公务员”、"));

    // The code of a unit that he may not see, and one above his own.
    messages.clear();
    the<QLineEdit>("bsSkinEdit2")->setText("0101");
    click("bsSkinButton2");
    EXPECT_TRUE(messages.texts().value(0).startsWith("您没有查看代码为“0101”的单位的权限"));
    // The refused code leaves the unit saved before in force.
    EXPECT_EQ(window->UnitCode, "0102");
    // Written straight into the field, past the checks of bsSkinButton2. The code 010 is the
    // beginning of 0102, his own unit, and of others.
    window->UnitCode = "010";
    click("bsSkinButton5");
    EXPECT_TRUE(messages.texts().last().startsWith("这个单位还有"));
}

TEST_F(WindowTest, TheRetiredWithoutADateAreNamed) {
    ado::Connection cn;
    installation.open(cn);
    // Takes the first retired person by ID, so the choice is the same at each run, and empties his
    // date. The report must then name him first.
    const ado::Recordset found =
        cn.Execute("select top 1 A0100,A0101 from A001A003 where B0110 like '0101%' order by ID");
    cn.Execute("update A001A003 set G0124=null where A0100=?", {found.text("A0100")});
    connectAndChoose("人事");
    click("bsSkinButton1");
    EXPECT_EQ(messages.shown().back().names.value(0), found.text("A0101") + "（没有填写离退休时间）");
}

TEST_F(WindowTest, AWorkbookIsReplacedOnlyWhenTheUserAgrees) {
    connectAndChoose("人事");
    const QString path = home.path() + "/a.xlsx";
    // The ending .xls is typed, but the workbook is written as a.xlsx, so it is that file which is
    // in danger of being replaced.
    the<QLineEdit>("bsSkinSaveFileEdit3")->setText(home.path() + "/a.xls");
    files::writeText(path, "typed");
    messages.answer({Answer::No});
    click("bsSkinButton3");
    EXPECT_EQ(files::readText(path), "typed");
    // LibreOffice leaves a file of this name beside a document that it has open. The report must
    // then stop with the second message, and it succeeds once the file is gone.
    files::writeText(home.path() + "/.~lock.a.xlsx#", "");
    messages.clear();
    click("bsSkinButton3");
    EXPECT_EQ(messages.texts().value(1), "无法独占式启动Excel,请关闭相关Excel文件");
    QFile::remove(home.path() + "/.~lock.a.xlsx#");
    click("bsSkinButton3");
    EXPECT_EQ(workbook::Workbook(path).cell(2, 3), "市人事局");
    messages.clear();
    // The folder doesn't exist, so the workbook can't be written, and the user is told that there
    // is no report.
    the<QLineEdit>("bsSkinSaveFileEdit3")->setText(home.path() + "/none/a.xlsx");
    click("bsSkinButton3");
    EXPECT_TRUE(messages.texts().value(0).startsWith("没有生成“机关事业公益性岗位考核结果”。\n"));
}

TEST_F(WindowTest, WagesChangeOnlyAfterYes) {
    ado::Connection cn;
    installation.open(cn);
    // Spoils the current wage of one person, so that the correction has exactly one thing to find:
    // 1 instead of 1045.
    cn.Execute(
        "update A058A002 set I5807=1 where left(Status,1)='1' and A0100 in (select A0100 from A001A002 "
        "where A0101='袁正清')");
    const auto wrong = [&] { return cn.value("select count(*) from A058A002 where I5807=1").toInt(); };
    connectAndChoose("中学");
    messages.answer({Answer::No});
    click("bsSkinButton6");
    // Must hold before shown()[0] is read, so it ends the test where EXPECT would go on.
    ASSERT_EQ(messages.shown().size(), 1u);
    EXPECT_TRUE(messages.shown()[0].text.startsWith("请确认数据库已备份！\n“市第一中学”共"));
    EXPECT_EQ(messages.shown()[0].names, QStringList("袁正清（岗位工资1改为1045）"));
    EXPECT_EQ(wrong(), 1);
    EXPECT_EQ(the<QPlainTextEdit>("bsSkinMemo21")->toPlainText(), "");
    // The No was used up by the first click. This one is agreed to, and the wage is put right.
    click("bsSkinButton6");
    EXPECT_EQ(wrong(), 0);
    picture(4, "Reportkit-correction");
    messages.clear();
    // A second correction finds nothing left to change.
    click("bsSkinButton6");
    EXPECT_TRUE(messages.texts().value(0).endsWith("没有需要改变的工资。"));

    connectAndChoose("人事局");  // without institution staff
    messages.clear();
    click("bsSkinButton6");
    EXPECT_TRUE(messages.texts().value(0).startsWith("“市人事局”共0名事业单位工作人员。"));
    EXPECT_TRUE(the<QPlainTextEdit>("bsSkinMemo21")->toPlainText().startsWith("市人事局校正总记录数"));

    // "0" begins the codes of the units but is no unit's own code. bsSkinButton2 takes it, and the
    // correction refuses it rather than change wages in all of them.
    the<QLineEdit>("bsSkinEdit2")->setText("0");  // the beginning of every code
    click("bsSkinButton2");
    messages.clear();
    click("bsSkinButton6");
    EXPECT_EQ(messages.texts(), QStringList("没有代码为“0”的单位，请重新设置单位。"));
}

}  // namespace
