/*
 * Tests the commands that change the records of many persons at once, started in the staff window
 * and checked by counting rows before and after. It also covers the removal of former records of
 * the retired and the list's options. What to do in a dialog is registered with testing::onDialog
 * before the action that opens it is triggered. Answers to questions are queued in messages, which
 * also keeps the texts shown.
 */
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QTreeWidget>

#include "common/Records.h"
#include "staff/frmDeleteRetired.h"
#include "staff/tests/StaffWindow.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Print.h"

namespace staff {

namespace {

using desktop::Answer;

// Both counting helpers read the database at the moment of the call, so a number from before a
// command has to be kept in a variable.
class Batch : public StaffWindow {
  protected:
    // Takes whatever may follow "from": a table, a table with its condition, or a sub-query with a
    // name.
    int count(const QString& sql) { return session.StandardCn.value("select count(*) from " + sql).toInt(); }
    // Rows of a set that belong to the persons shown, and those of all others.
    QPair<int, int> rows(const QString& set) {
        // Set and category together name a table: "A058" and "A001" give A058A001.
        const QString table = set + session.CurrentTypeId;
        // shown() is itself a select statement for unit and person code joined, so it fits in as a
        // sub-query.
        const int shown = count(table + " where B0110+A0100 in (" + list().shown() + ")");
        return {shown, count(table) - shown};
    }
    // The wages of everybody below the first department, in editing.
    void openWages(const QString& user = "SA") {
        open("Staffbook", user);
        action("YnEdit")->trigger();
        choose("010102");
        list().setMainSet("A058");
    }
};

TEST_F(Batch, CommandsReachThePersonsShownAndNobodyElse) {
    openWages();
    session.StandardCn.Execute("delete from A058A001 where A0100=?", {list().current().person});
    // The person whose wages were just deleted is still among those shown. So all is one more than
    // the number of persons with a wage to copy, and the messages have to name the smaller number.
    const int all = session.StandardCn.Execute(list().shown()).RecordCount(), persons = all - 1;
    ASSERT_GT(persons, 1);
    const auto [shown, others] = rows("A058");
    action("menu_BatCopy")->trigger();
    EXPECT_TRUE(messages.texts().last().contains(QString("共 %1 人").arg(persons)));
    // One new row for each person with a wage; an equal second number proves that nobody outside
    // the selection got one.
    EXPECT_EQ(rows("A058"), qMakePair(shown + persons, others));
    EXPECT_EQ(list().shownCount(), shown + persons);

    testing::onDialog("FrmDelHistory", [](QWidget& dialog) {
        dialog.findChild<QCheckBox*>("ChkCurrent")->setChecked(true);
        testing::picture(dialog, "DeleteHistory");
        dialog.findChild<QPushButton*>("CmdOk")->click();
    });
    action("mnuDelHistory")->trigger();
    // The copies had become the current rows, so deleting current rows takes away just them and
    // leads back to the numbers from before.
    EXPECT_EQ(rows("A058"), qMakePair(shown, others));
    EXPECT_TRUE(messages.texts().last().contains(QString("%1 人的 %1 条记录").arg(persons)));

    // The command asks twice. Here the second answer is Cancel, so no row may go; the next run
    // finds no queued answer and goes through.
    messages.answer({Answer::Ok, Answer::Cancel});
    action("mnuBathDelete")->trigger();
    EXPECT_EQ(rows("A058"), qMakePair(shown, others));
    action("mnuBathDelete")->trigger();
    EXPECT_TRUE(
        messages.texts().at(messages.texts().size() - 2).contains(QString("的 %1 条记录").arg(shown)));
    EXPECT_EQ(rows("A058"), qMakePair(0, others));
    // Deleting in a sub-set keeps the persons, including the one who had no wages.
    EXPECT_EQ(rows("A001").first, all);

    // In the main set the same command deletes the persons themselves, so the number is now all
    // and no longer persons.
    list().setMainSet("A001");
    const int everybody = count("A001A001");
    action("mnuBathDelete")->trigger();
    EXPECT_EQ(count("A001A001"), everybody - all);
    // Rows in other sets must go with their person; none may be left without an owner.
    EXPECT_EQ(count("A055A001 where B0110+A0100 not in (select B0110+A0100 from A001A001)"), 0);
    EXPECT_EQ(list().shownCount(), 0);
    EXPECT_FALSE(action("mnuBathDelete")->isEnabled());
}

// Records that are being approved stay as they are.
TEST_F(Batch, QuestionsCountOnlyWhatWillChange) {
    openWages();
    session.StandardCn.Execute("update A058A001 set Status2='1,1、正常晋升工资,##SPP1' where A0100=?",
                               {list().current().person});
    // One less than those shown, because the person whose record is being approved gets no copy
    // and isn't counted in the message.
    const int persons = session.StandardCn.Execute(list().shown()).RecordCount() - 1,
              before = count("A058A001");
    action("menu_BatCopy")->trigger();
    EXPECT_TRUE(messages.texts().last().contains(QString("共 %1 人").arg(persons)));
    EXPECT_EQ(count("A058A001"), before + persons);
    testing::onDialog("FrmDelHistory", [](QWidget& dialog) {
        dialog.findChild<QRadioButton*>("OptDiJi")->setChecked(true);
        dialog.findChild<QSpinBox*>("TxtQuantity")->setValue(900);
        dialog.findChild<QPushButton*>("CmdOk")->click();  // nobody has so many
        // The dialog is still open after the refusal, so the same handler can go on with a number
        // that does find records.
        dialog.findChild<QSpinBox*>("TxtQuantity")->setValue(2);
        dialog.findChild<QPushButton*>("CmdOk")->click();
    });
    action("mnuDelHistory")->trigger();
    // The text before the last comes from the first click. The last one belongs to the second
    // click and has to name as many records as really went.
    EXPECT_EQ(messages.texts()[messages.texts().size() - 2], "没有这样的记录，不需要删除。");
    const int deleted = before + persons - count("A058A001");
    EXPECT_GT(deleted, 0);
    EXPECT_TRUE(messages.texts().last().contains(QString("的 %1 条记录").arg(deleted)));
}

// An empty record is no wage that others could take over.
TEST_F(Batch, CommandsLookAtNoRecordThatIsStillEmpty) {
    openWages();
    ado::Connection& cn = session.StandardCn;
    // With one known wage for everybody, a row taken from a filled record can be told from one
    // taken from an empty record.
    cn.Execute("update A058A001 set E5805=1142");
    const QString his = "A058A001 where A0100='" + list().current().person + "'",
                  current = his + " and left(Status,1)='1'";
    const int before = count(his);
    action("mnuAddRec")->trigger();
    ASSERT_EQ(count(his), before + 1);
    action("menu_BatCopy")->trigger();
    EXPECT_EQ(count(current + " and E5805=1142"), 1);
    // Still before + 1: the copy is there in place of the empty row, not beside it.
    EXPECT_EQ(count(his), before + 1);
    action("mnuInsertRec")->trigger();
    action("mnuAddRec")->trigger();
    testing::onDialog("DAfrmBatModify", [&](QWidget& dialog) {
        dialog.findChild<QComboBox*>("cboField")->setCurrentText("级别工资");
        dialog.findChild<QRadioButton*>("increase")->setChecked(true);
        dialog.findChild<QLineEdit*>("ssCond")->setText("50");
        dialog.findChild<QPushButton*>("cmdExec")->click();
    });
    action("mnuBathModify")->trigger();
    // 1142 + 50 = 1192, so the increase started from the last filled wage although empty rows had
    // been added after it.
    EXPECT_EQ(count(current + " and E5805=1192"), 1);
    EXPECT_EQ(count(his), before + 1);
}

TEST_F(Batch, CommandsLeaveRowsThatAFilterHides) {
    openWages();
    ado::Connection& cn = session.StandardCn;
    const QString persons = " B0110+A0100 in (" + list().shown() + ")", current = " left(Status,1)='1' and";
    // E5803 serves as a mark for the filter: 1 for everybody, then 2 for the current rows of those
    // shown and for all rows of one person. E5805 is emptied so that changed rows can be counted
    // later.
    cn.Execute("update A058A001 set E5803=1,E5805=null");
    cn.Execute("update A058A001 set E5803=2 where" + current + persons);
    cn.Execute("update A058A001 set E5803=2 where A0100=?", {list().current().person});  // former ones too
    // marked counts rows and whom counts persons. With ten persons shown, the first of whom has
    // three former rows, whom is 10 and marked is 13.
    const int all = count("A058A001"), marked = count("A058A001 where E5803=2"),
              whom = count("A058A001 where E5803=2 and left(Status,1)='1'");
    // The two conditions make the test mean something: rows and persons must differ in number, and
    // the persons shown must have rows that the filter hides.
    ASSERT_GT(marked, whom);
    ASSERT_GT(count("A058A001 where" + persons), marked);
    list().filter({"E5803=2", "职务工资 等于 2"});
    ASSERT_EQ(list().shownCount(), marked);
    EXPECT_EQ(control<QLabel>("lblShown").text(), "子集过滤：职务工资 等于 2");
    testing::picture(*window, "FilteredList");

    // Papers and statistics are for the same persons.
    for (const char* command : {"mnuRegister", "mnuInformationList"}) {
        action(command)->trigger();
        EXPECT_EQ(session.StandardCn.Execute(window->active()->shown()).RecordCount(), whom) << command;
        // Puts the list in front again, so that the next command starts from it and not from the
        // window just opened.
        window->showChild(list());
    }
    for (const auto& [command, dialog] :
         {std::pair("mnuRoster", "dlgRoster"), {"mnuSimpleStats", "dlgOneDimensional"}}) {
        testing::onDialog(dialog, [&](QWidget& shown) {
            testing::picture(shown, QString("Filtered ") + shown.objectName());
            const reports::Sheet& paper = shown.findChild<reports::VqxReport*>()->sheet();
            EXPECT_EQ(paper.text(3, 1), "查询结果：职务工资 等于 2");
            // The number in the last row must be that of the persons, 10 in the example above, not
            // that of the rows.
            EXPECT_EQ(paper.text(paper.rowCount(), 2), QString::number(whom));
            shown.close();
        });
        action(command)->trigger();
    }

    testing::onDialog("DAfrmBatModify", [&](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QLabel*>("lblCount")->text(),
                  QString("当前显示 %1 人，%2 条记录").arg(whom).arg(marked));
        dialog.findChild<QComboBox*>("cboField")->setCurrentText("级别工资");
        dialog.findChild<QLineEdit*>("ssCond")->setText("7");
        // With this box former rows are changed too, so the number expected below is marked and
        // not whom.
        dialog.findChild<QCheckBox*>("ChkHis")->setChecked(true);
        dialog.findChild<QPushButton*>("cmdExec")->click();
    });
    action("mnuBathModify")->trigger();
    EXPECT_EQ(count("A058A001 where E5805=7"), marked);
    // The same number with the filter's condition added: the changed rows are exactly the marked
    // ones.
    EXPECT_EQ(count("A058A001 where E5805=7 and E5803=2"), marked);

    testing::onDialog("frmFieldCalc", [&](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QLabel*>("lblCount")->text(), QString("计算 %1 人的当前记录。").arg(whom));
        // Leaves without calculating; only the number in the label matters here.
        dialog.findChild<QPushButton*>("cmd_Exit")->click();
    });
    action("mnuFieldCal")->trigger();

    action("menu_BatCopy")->trigger();
    // Each person gets one copy of the current row. It takes over the mark 2 and so passes the
    // filter, which is why the list grows by the same number.
    EXPECT_EQ(count("A058A001"), all + whom);
    EXPECT_EQ(list().shownCount(), marked + whom);

    testing::onDialog("FrmDelHistory", [](QWidget& dialog) {
        dialog.findChild<QCheckBox*>("ChkCurrent")->setChecked(true);
        dialog.findChild<QPushButton*>("CmdOk")->click();
    });
    action("mnuDelHistory")->trigger();
    // Only the copies were current, so all rows from before are left, and each person's former row
    // has become current again.
    EXPECT_EQ(count("A058A001"), all);
    EXPECT_EQ(count("A058A001 where left(Status,1)='1' and" + persons), whom);

    action("mnuBathDelete")->trigger();
    EXPECT_TRUE(
        messages.texts().at(messages.texts().size() - 2).contains(QString("的 %1 条记录").arg(marked)));
    EXPECT_EQ(count("A058A001"), all - marked);
    // Whose current row went has another one.
    EXPECT_EQ(count("A058A001 where left(Status,1)='1' and" + persons),
              count("(select distinct A0100 from A058A001 where" + persons + ") persons"));
}

TEST_F(Batch, CommandsReachOnlyCurrentRowsWhereNoOthersAreShown) {
    openWages();
    const int all = count("A058A001");
    action("mnuViewCurrRec")->trigger();
    const int shown = list().shownCount();
    // Unless there are former rows that the list doesn't show, the counts below would prove
    // nothing.
    ASSERT_GT(rows("A058").first, shown);
    // Somebody enters a newer one meanwhile.
    const common::PersonKey person = list().current();
    // Written past the window, so the list still shows this person's former row as the current
    // one.
    common::Records(session.StandardCn, {"A058", "A001"}).add(person, {{"E5803", 123}});
    action("mnuBathDelete")->trigger();
    // One row came in and shown - 1 go, because this person's row in the list is no longer current
    // and stays. With 100 rows and 10 shown, 101 - 9 = 92 are left.
    EXPECT_EQ(count("A058A001"), all + 1 - (shown - 1));
    EXPECT_EQ(
        count("A058A001 where left(Status,1)='1' and E5803=123 and A0100=" + common::quoted(person.person)),
        1);
    EXPECT_FALSE(messages.texts().last().contains("没有删除")) << messages.texts().last().toStdString();
}

TEST_F(Batch, AFailureLeavesEverythingAsItWas) {
    openWages();
    const auto wages = rows("A058");
    // Photos go after the sets.
    session.StandardCn.setWriteGuard([](const QString& table, ado::Connection::Write kind) {
        return table.compare("AmediaA001", Qt::CaseInsensitive) != 0 || kind != ado::Connection::Delete;
    });
    list().setMainSet("A001");
    action("menu_BatCopy")->trigger();
    EXPECT_EQ(messages.texts().last(), "基本情况子集不能进行批量复制!");
    const int before = int(messages.shown().size());
    action("mnuBathDelete")->trigger();
    EXPECT_EQ(messages.shown().size(), before + 3);  // two questions and the reason
    EXPECT_EQ(rows("A058"), wages);
}

TEST_F(Batch, FormerRecordsOfTheRetiredGo) {
    open();
    ado::Connection& cn = session.StandardCn;
    // Makes the first person of a category a retired one by adding a row in A001A003, while the
    // former records stay. Returns their table and condition, ready for count().
    const auto retire = [&](const QString& category) {
        const ado::Recordset one =
            cn.Execute("select top 1 B0110,A0100,A0101 from A001" + category + " order by ID");
        cn.Execute("insert into A001A003(B0110,A0100,A0101,ID,Status) values(?,?,?,1,'1000000000')",
                   {one.text("B0110"), one.text("A0100"), one.text("A0101")});
        return "A058" + category + " where A0100='" + one.text("A0100") + "'";
    };
    const QString official = retire("A001"), employee = retire("A002");
    const int kept = count(employee), others = count("A058A001") - count(official);
    common::Rights school = common::Rights::everything();
    school.TYPE_PRIV = common::Granted({"A002", "A003"});
    // Of the two retired, one comes from A001, which these rights don't include, so only the other
    // is found.
    EXPECT_EQ(persons::retiredPersons(cn, school).size(), 1);
    frmDeleteRetired dialog(session);
    auto& persons = *dialog.findChild<QTreeWidget*>("lstRetired");
    auto* remove = dialog.findChild<QPushButton*>("cmdDeleteSelected");
    ASSERT_EQ(persons.topLevelItemCount(), 2);
    remove->click();
    EXPECT_EQ(messages.texts(), QStringList("请先勾选人员。"));
    // The first line is the person from A001; the checks on official below rely on this order.
    persons.topLevelItem(0)->setCheckState(0, Qt::Checked);
    testing::picture(dialog, "Retired");
    messages.answer({Answer::Cancel});
    remove->click();
    EXPECT_GT(count(official), 0);
    EXPECT_EQ(messages.shown().back().names, QStringList(persons.topLevelItem(0)->text(1)));
    EXPECT_TRUE(messages.shown().back().loses);
    // No answer is queued any more, so this run deletes: the checked person's former records go,
    // and those of all others stay.
    remove->click();
    EXPECT_EQ(messages.texts().last(), "删除信息成功，是否要继续删除？");
    EXPECT_EQ(count(official), 0);
    EXPECT_EQ(count("A058A001"), others);
    EXPECT_EQ(count(employee), kept);
    dialog.findChild<QPushButton*>("cmdSelectAll")->click();
    remove->click();
    EXPECT_EQ(count(employee), 0);
}

TEST_F(Batch, ListOptionsAreKept) {
    openWages();
    testing::onDialog("DAfrmEditOption", [&](QWidget& dialog) {
        dialog.findChild<QSpinBox*>("bandRows")->setValue(3);
        dialog.findChild<QComboBox*>("Combo1")->setCurrentText("向下");
        dialog.findChild<QCheckBox*>("undomodel")->setChecked(false);
        dialog.findChild<QRadioButton*>("Lock")->click();
        testing::picture(dialog, "Options");
        dialog.findChild<QPushButton*>("cmdApply")->click();
        // cmdApply takes effect while the dialog is still open: choosing Lock has ended editing in
        // the window.
        EXPECT_FALSE(window->isEditing());
        dialog.findChild<QComboBox*>("cbossFontsize")->setCurrentText("80");
        dialog.findChild<QPushButton*>("cmdOK")->click();
        EXPECT_EQ(messages.texts().last(), "请输入一个合法的数字");
        // Closes without saving after the refusal; what cmdApply stored before has to remain, as
        // the checks below show.
        dialog.findChild<QPushButton*>("cmdCancel")->click();
    });
    action("mnuOption")->trigger();
    EXPECT_FALSE(action("mnuundomodel")->isChecked());
    const start::SuiteConfig config;
    EXPECT_EQ(config.ReadIni("Staffbook", "undomodel"), "0");
    // This option is kept per user, under the name given to open(); undomodel above is in the
    // section without a user.
    EXPECT_EQ(config.ReadIni("Staffbook SA", "EditType"), "Lock");
    grid::RowpadLook look;
    look.read(session.AppDir, "Rowpad2");
    EXPECT_EQ(look.IntervalRows, 3);
    // The choice 向下 made above is stored as 2.
    EXPECT_EQ(look.EnterDirection, 2);
}

}  // namespace

}  // namespace staff
