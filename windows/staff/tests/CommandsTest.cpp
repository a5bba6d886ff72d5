/*
 * Drives the staff window through its named actions and compares what the list, the message boxes
 * and the dialogs then show with what the database holds. Each test opens the window first, and
 * those that need a special state write it straight into the tables through the session's
 * connection. Answers and dialog handlers are registered before the action that needs them,
 * because the results are checked as soon as trigger() returns. The tests share no rows they rely
 * on: expected numbers are taken from the list or a count at run time.
 */
#include <QComboBox>
#include <QListWidget>
#include <QMenu>
#include <QTableWidget>

#include "reports/VqxReport.h"
#include "staff/tests/StaffWindow.h"
#include "testing/Print.h"

using namespace staff;

namespace {

class StaffCommands : public StaffWindow {
  protected:
    // The text is pasted into the statement as it stands, so it may carry a where clause after the
    // table name, and any value in it has to be quoted by the caller.
    int count(const QString& from) {
        return session.StandardCn.value("select count(*) from " + from).toInt();
    }
    int shown() { return list().mainList().RecordCount(); }
};

TEST_F(StaffCommands, AQueryShowsOnlyWhatWasAgreedTo) {
    open();
    const int everybody = shown();
    // Clearing this one field gives the query exactly one person to find, which is the 1 expected
    // below.
    session.StandardCn.Execute("update AmediaA001 set ole1=null where A0100=?", {list().current().person});
    // One answer for each of the two runs: the cancelled one must leave list and check marks
    // alone, the agreed one narrows the list.
    messages.answer({desktop::Answer::Cancel, desktop::Answer::Ok});
    action("mnunonphoto")->trigger();
    EXPECT_EQ(shown(), everybody);
    EXPECT_TRUE(action("mnuAllRecord")->isChecked());
    action("mnunonphoto")->trigger();
    EXPECT_EQ(shown(), 1);
    EXPECT_TRUE(action("mnuQueryResults")->isChecked());
    EXPECT_FALSE(action("mnuAllRecord")->isChecked());
    action("mnuAllRecord")->trigger();
    EXPECT_EQ(shown(), everybody);
}

TEST_F(StaffCommands, TheCheckOfAListTellsWhatItDoesAndFound) {
    open();
    action("mnuFieldCheck")->trigger();
    EXPECT_EQ(messages.texts(), QStringList({"即将对基本情况进行指标审核", "指标审核完毕!\n没有发现问题。"}));
    session.StandardCn.Execute("update A001A001 set A0107='7' where A0100=?", {list().current().person});
    list().RefreshView();
    testing::onDialog("dlgRowpadFindings", [](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QListWidget*>("lstFindings")->count(), 1);
        dialog.close();
    });
    action("mnuFieldCheck")->trigger();
    // Two texts came from the first run and only one from this: findings appear in the dialog,
    // which takes the place of the closing message.
    EXPECT_EQ(messages.texts().size(), 3);
}

TEST_F(StaffCommands, WageRostersOpenForThoseShown) {
    open();
    // The handler sets this, so a dialog that doesn't come up fails the test instead of passing
    // unnoticed.
    bool isOpen = false;
    testing::onDialog("OpenXlsHMC", [&](QWidget& dialog) {
        isOpen = true;
        dialog.close();
    });
    action("mnuBusinessRoster")->trigger();
    EXPECT_TRUE(isOpen);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(StaffCommands, OpenBusinessesAreLookedAtAndLeaveNothing) {
    open();
    const common::PersonKey person = list().current();
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,M5504) values(?,?,5000,'1000000000',"
        "'1,1、正常晋升工资,##1','2')",
        {person.unit, person.person});
    // Taken after the insert into GZ_A055A001, so the same count at the end shows that looking at
    // the open business stored nothing in A055A001.
    const int before = count("A055A001");
    EXPECT_FALSE(action("mnubusinessquery")->isVisible());
    // The row was written behind the list's back; the command becomes visible only when the list
    // is read again.
    list().RefreshView();
    ASSERT_TRUE(action("mnubusinessquery")->isVisible());
    EXPECT_FALSE(action("mnupass")->isVisible());
    action("mnutake")->menu()->actions().value(0)->trigger();
    EXPECT_EQ(shown(), 1);
    for (const char* key : {"mnuEdit", "mnuAddRec", "mnuInsertRec", "mnuDeleteRec", "business"})
        EXPECT_FALSE(action(key)->isVisible()) << key;
    EXPECT_TRUE(control<QComboBox>("cmb_zj").isVisible());
    testing::picture(*window, "BusinessQuery");

    // Papers show the same, with what isn't settled yet.
    testing::onDialog("dlgRoster", [&](QWidget& dialog) {
        auto& columns = *dialog.findChild<QListWidget*>("columns");
        // With a single column left, its heading must stand at row 3, column 2 and the person's
        // value right below, in row 4.
        columns.clear();
        columns.addItem("上报标志");
        columns.item(0)->setData(Qt::UserRole, "M5504");
        const auto& paper = *dialog.findChild<reports::VqxReport*>();
        EXPECT_TRUE(testing::waitFor([&] { return paper.GetCellText(3, 2) == "上报标志"; }));
        EXPECT_EQ(paper.RowCount(), 5);  // title, day, heading, one person, total
        EXPECT_NE(paper.GetCellText(4, 2), "");
        dialog.close();
    });
    action("mnuRoster")->trigger();
    testing::onDialog("PersonInfoViewer", [&](QWidget& dialog) {
        auto& sets = *dialog.findChild<QListWidget*>("sets");
        sets.setCurrentItem(sets.findItems("工资变动", Qt::MatchExactly).value(0));
        // One row more than the table holds: the open business is shown among the stored ones
        // without being stored itself.
        EXPECT_EQ(dialog.findChild<QTableWidget*>("rows")->rowCount(),
                  count("A055A001 where A0100=" + common::quoted(person.person)) + 1);
        dialog.close();
    });
    action("mnuPandUInfor")->trigger();
    action("mnuInformationList")->trigger();
    EXPECT_EQ(count("A055A001"), before);

    action("back")->trigger();
    EXPECT_EQ(messages.texts(), QStringList());  // the roster stands on other ground now
    EXPECT_EQ(shown(), count("A001A001"));
    EXPECT_TRUE(action("mnuEdit")->isVisible());
}

TEST_F(StaffCommands, ListIsEditedOnAfterOpenBusinesses) {
    open();
    // Triggering a checkable action toggles it, so it is triggered only when editing is off;
    // otherwise this would switch editing off.
    if (!action("YnEdit")->isChecked()) action("YnEdit")->trigger();
    action("mnulookall")->trigger();
    action("back")->trigger();
    EXPECT_TRUE(action("mnuAddRec")->isEnabled());
}

}  // namespace
