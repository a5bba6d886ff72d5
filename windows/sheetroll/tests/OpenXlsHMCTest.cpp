/*
 * Presses the buttons of the roster window as a user would and reads the workbooks that come out.
 * The fixture sets up a home folder, a server time and an installation with its connection.
 * click() builds a new window from the shared settings, and Desktop catches the file that the
 * window hands over to be opened. Messages keeps what the user is told. A test changes the
 * settings between clicks, and each change stays until the test sets it back.
 */
#include "sheetroll/OpenXlsHMC.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDesktopServices>
#include <QPushButton>
#include <QTemporaryDir>
#include <QUrl>

#include "desktop/Messages.h"
#include "sheetroll/ApprovalRoster.h"
#include "sheetroll/clsSheetroll.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"
#include "workbook/Workbook.h"

using namespace sheetroll;
using workbook::Workbook;

namespace {

// Takes the place of the spreadsheet program.
class Desktop : public QObject {
    Q_OBJECT
  public:
    // Qt calls the handler by its name, so open() must remain a slot. The handler holds for the
    // whole process.
    Desktop() { QDesktopServices::setUrlHandler("file", this, "open"); }
    // Without this, Qt would keep a handler whose object is gone.
    ~Desktop() override { QDesktopServices::unsetUrlHandler("file"); }
    QStringList opened;
  public slots:
    void open(const QUrl& document) { opened << document.toLocalFile(); }
};

class OpenXlsHMCTest : public testing::Test {
  protected:
    OpenXlsHMCTest() {
        // The workbooks are saved under Documents of the home folder; this keeps them in the
        // temporary one and their names free of earlier runs.
        qputenv("HOME", home.path().toUtf8());
        // The day decides the year of the rosters, and with it the titles, periods and years of
        // service expected below.
        ado::setServerTime(QDateTime(QDate(2026, 3, 1), QTime(9, 0)));
        installation.open(cn, "Wage", "LI");
        settings.Cn = &cn;
        settings.rights = common::Rights::everything();
        settings.AppPath = QCoreApplication::applicationDirPath() + "/bin";
        settings.TypeID = "A001";
    }
    // The server time outlives the fixture, so it is reset for the tests that follow.
    ~OpenXlsHMCTest() override { ado::setServerTime({}); }
    // The workbook that a button opens; empty without one.
    QString click(const char* button) {
        // What an earlier click opened would otherwise be returned for a click that opens nothing.
        desktop.opened.clear();
        // The temporary window lives to the end of this statement, so through the whole click. An
        // unknown button name gives a null pointer here.
        OpenXlsHMC(settings).findChild<QPushButton*>(button)->click();
        return desktop.opened.value(0);
    }

    QTemporaryDir home;
    // Must stay above cn: members are destroyed from the last to the first, so the connection goes
    // before the installation it was opened on.
    testing::Installation installation;
    ado::Connection cn;
    Settings settings;
    desktop::Messages messages;
    Desktop desktop;
};

TEST_F(OpenXlsHMCTest, OffersWhatBelongsToTheCategory) {
    // The names come in the order of findChildren(), so moving a button in the window can change
    // the expected text.
    const auto offered = [&](const char* category) {
        settings.TypeID = category;
        const OpenXlsHMC window(settings);
        QStringList out;
        for (const QPushButton* button : window.findChildren<QPushButton*>())
            if (button->isEnabled()) out << button->objectName();
        return out.join(' ');
    };
    EXPECT_EQ(offered("A001"), "cmdJGGWYHmc cmdJGGWYGDJJHmc JGHZ");
    EXPECT_EQ(offered("A021"), "cmdJggrHmc JGHZ");
    EXPECT_EQ(offered("A002"), "cmdSydwHmc SYHZ");
    EXPECT_EQ(offered("A003"), "cmdJGGWYHmc cmdJGGWYGDJJHmc cmdJggrHmc cmdSydwHmc JGHZ SYHZ");
}

TEST_F(OpenXlsHMCTest, ARosterFillsTheTemplateAndLeavesFormerOnes) {
    settings.Condition = "select B0110+A0100 from A001A001 where A0101 in ('刘建华','吴国强')";
    const QString first = click("cmdJGGWYHmc");
    EXPECT_EQ(first, home.filePath("Documents/机关公务员工资变动名册.xlsx"));
    // The second workbook gets a number, so the first one is still there to be read below.
    EXPECT_EQ(click("cmdJGGWYHmc"), home.filePath("Documents/机关公务员工资变动名册(2).xlsx"));

    const Workbook sheet(first);
    const auto row = [&](int number) {
        QStringList out;
        for (int column = 1; column <= 26; ++column) out << sheet.cell(number, column).toString();
        // Runs of blanks shrink to one, so empty cells leave no trace and the text doesn't show
        // which column a value stands in.
        return out.join(' ').simplified();
    };
    EXPECT_EQ(sheet.cell(5, 11), "2024.1.1至2025.12.31\n级别(岗位）工资变动情况");
    EXPECT_EQ(sheet.cell(3, 1), "填报单位（盖章）：市人事局");
    EXPECT_EQ(row(9), "1 刘建华 男 1966-05-14 1987-08-01 大学本科 县处级正职 16级 11档 1396 称职 称职");
    EXPECT_EQ(
        row(10),
        "2 吴国强 男 1972-07-09 1994-08-01 大学专科 乡科级正职 19级 8档 945 考核晋升档次 2025-01-01 480 19级 9档 994 "
        "称职 优秀");
    EXPECT_TRUE(row(12).startsWith("单位负责人："));
    EXPECT_TRUE(messages.shown().empty());
}

// Since when he has the post of today and had the one below it, and the years that both count.
TEST_F(OpenXlsHMCTest, APromotionNamesThePresentPostAndTheOneBelow) {
    settings.Condition = "select B0110+A0100 from A001A001 where A0101='吴国强'";
    const Workbook sheet(click("cmdJGGWYGDJJHmc"));
    QStringList posts;
    for (int column = 12; column <= 17; ++column) posts << sheet.cell(8, column).toString();
    // Both years count: 2013 to 2026 makes 14, 2003 to 2026 makes 24.
    EXPECT_EQ(posts.join(' '), "乡科级正职 2013-05-01 14 乡科级副职 2003-05-01 24");
}

TEST_F(OpenXlsHMCTest, FailuresAreTold) {
    // The wages are in A058, which this list lacks. Each of the two buttons must tell it once.
    settings.rights.T_Priv = QStringList{"A001", "A055"};  // no wages
    for (const char* button : {"cmdJGGWYHmc", "JGHZ"}) EXPECT_EQ(click(button), "");
    EXPECT_EQ(messages.texts(), QStringList(2, "您没有查看工资变动的权限。"));
    settings.rights = common::Rights::everything();
    settings.Condition = "select B0110+A0100 from A001A001 where A0101='没有这个人'";
    for (const char* button : {"JGHZ", "cmdJGGWYGDJJHmc"}) {
        EXPECT_EQ(click(button), "");
        EXPECT_EQ(messages.shown().back().text, "没有符合条件人员！");
    }
    // The title is that of the last button in the loop.
    EXPECT_EQ(messages.shown().back().title, "2026级别考核晋升表");
    settings.Condition = "select nothing from nowhere";
    EXPECT_EQ(click("cmdJGGWYHmc"), "");
    EXPECT_TRUE(messages.shown().back().text.startsWith("错误号："));
    // The home folder holds no templates. The condition is still the broken one from above, so the
    // missing template must be told before the persons are read.
    settings.AppPath = home.path();
    EXPECT_EQ(click("cmdJGGWYHmc"), "");
    EXPECT_TRUE(messages.shown().back().text.contains("jggwy.xlsx"));
}

TEST_F(OpenXlsHMCTest, ProgramsOpenItByTwoClasses) {
    clsSheetroll rosters;
    // Assigns just the Settings part, as the fixture has no clsSheetroll to copy from.
    static_cast<Settings&>(rosters) = settings;
    // Has to be set up first, since doShowSheetrol() returns only when the window is closed, which
    // happens in here.
    testing::onDialog("OpenXlsHMC", [](QWidget& window) {
        testing::picture(window, "OpenXlsHMC");
        window.close();
    });
    rosters.doShowSheetrol();

    ApprovalRoster approval;
    static_cast<Settings&>(approval) = settings;
    approval.ShowRoster(10);
    // Nothing was opened from the window before, so the list holds this one workbook.
    EXPECT_EQ(desktop.opened, QStringList{home.filePath("Documents/机关工人工资变动名册.xlsx")});
}

TEST_F(OpenXlsHMCTest, FieldsThatTheUserMayNotSeeStayEmpty) {
    settings.Condition = "select B0110+A0100 from A001A001 where A0101 in ('刘建华','吴国强')";
    // Fields are granted as table and name. E5805 isn't among them, so the 1396 and 945 of the
    // roster test above are missing, as are sex, dates of birth and assessments.
    settings.rights.F_Priv = QStringList{"A001.A0101", "A007.A0707", "A007.A0724", "A055.A5515",
                                         "A058.E5845", "A058.E5806", "A058.E5804"};
    const Workbook sheet(click("cmdJGGWYHmc"));
    const auto row = [&](int number) {
        QStringList out;
        for (int column = 1; column <= 26; ++column) out << sheet.cell(number, column).toString();
        return out.join(' ').simplified();
    };
    EXPECT_EQ(row(9), "1 刘建华 县处级正职 16级 11档");
    EXPECT_EQ(row(10), "2 吴国强 乡科级正职 19级 8档 考核晋升档次 2025-01-01 19级 9档");
}

}  // namespace

#include "OpenXlsHMCTest.moc"
