/*
 * Sends records from one running program and takes them into a second one, each on its own
 * database, with a package file in between. The inherited window is the sender; another
 * installation, session and main form play the superior office. Dialogs are driven by object name:
 * what is to happen in a dialog is registered first, then the command that opens it is triggered,
 * and afterwards the databases are compared. Values set beforehand show which fields travelled and
 * which stayed at home.
 */
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTreeWidget>

#include "common/Records.h"
#include "common/Tables.h"
#include "exchange/RecordPackage.h"
#include "grid/Rowpad.h"
#include "staff/tests/StaffWindow.h"
#include "start/SuiteConfig.h"
#include "transfer/frmTransfer.h"

using namespace staff;

namespace {

// The child has to exist with this type and object name, because the pointer from findChild is
// dereferenced at once.
template <class Widget>
Widget& in(QWidget& dialog, const char* name) {
    return *dialog.findChild<Widget*>(name);
}
// Looked up as QAbstractButton, so that push buttons and radio buttons are both found. Qt's
// click() does nothing on a disabled button.
void click(QWidget& dialog, const char* button) {
    in<QAbstractButton>(dialog, button).click();
}

// An officer of a unit, and one of the superior office.
class Sending : public StaffWindow {
  protected:
    // Opens the second program on the database of office. It has to run before receive() or any
    // other use of superior, which is empty until then.
    void openOffice(const char* program = "Staffbook", const QString& user = "SA") {
        start::Work work;
        work.login = {office.server(), "Wage", user, office.password()};
        ASSERT_EQ(there.open(start::suiteProgram(program), work), 0);
        superior = std::make_unique<MainForm>(there);
        superior->load();
        superior->show();
    }
    // A set of the tree, or a field below it.
    static QTreeWidgetItem& item(QWidget& dialog, const QString& set, const QString& field = {}) {
        // Sets are the children of the first top-level item and fields the children of a set, both
        // matched by the text of column 0.
        const QTreeWidgetItem* root = in<QTreeWidget>(dialog, "tvwSet").topLevelItem(0);
        for (int i = 0; i < root->childCount(); ++i) {
            if (root->child(i)->text(0) != set) continue;
            if (field.isEmpty()) return *root->child(i);
            for (int j = 0; j < root->child(i)->childCount(); ++j)
                if (root->child(i)->child(j)->text(0) == field) return *root->child(i)->child(j);
        }
        // A reference can't stand for nothing, so a set or field that isn't in the tree ends in an
        // exception that names it.
        throw std::runtime_error(set.toStdString() + " " + field.toStdString());
    }
    static void clickAt(QTreeWidgetItem& item, bool onBox) {
        QTreeWidget& tree = *item.treeWidget();
        // The parent must be open and the item scrolled into view, or visualItemRect has no
        // visible rectangle to give.
        item.parent()->setExpanded(true);
        tree.scrollToItem(&item);
        QStyleOptionViewItem option;
        option.initFrom(&tree);
        option.rect = tree.visualItemRect(&item);
        // The style lays out box and text by these features; without HasCheckIndicator it would
        // have no box to place.
        option.features = QStyleOptionViewItem::HasCheckIndicator | QStyleOptionViewItem::HasDisplay;
        option.text = item.text(0);
        const QRect part = tree.style()->subElementRect(
            onBox ? QStyle::SE_ItemViewItemCheckIndicator : QStyle::SE_ItemViewItemText, &option, &tree);
        // The rectangles are in viewport coordinates, so the click goes to the viewport and not to
        // the tree around it.
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, part.center());
    }
    // Choosing OptPerSelect opens frmTransfer, so the handler that finds, takes and confirms the
    // person is registered before that click.
    static void pick(QWidget& dialog, const common::PersonKey& person) {
        testing::onDialog("frmTransfer", [person](QWidget& window) {
            ASSERT_TRUE(window.findChild<transfer::PersonTree*>("TreeView2")->Locate(person));
            for (const char* button : {"cmdTake", "cmdOK"}) click(window, button);
        });
        click(dialog, "OptPerSelect");
    }
    // Runs one receipt in the superior office. The file name and the steps for both dialogs are
    // laid ready before mnuReceive is triggered; take decides what happens in frmReceive.
    void receive(const std::function<void(QWidget&)>& take) {
        testing::chooseFile("RemoteTransfer", file);
        testing::onDialog("frm_receivelist", [](QWidget& dialog) {
            testing::picture(dialog, "frm_receivelist");
            in<QAction>(dialog, "exit").trigger();
        });
        testing::onDialog("frmReceive", take);
        superior->commands()["mnuReceive"]->trigger();
    }
    // Reads a field of the wage record whose Status begins with 1. A column name can't be a bound
    // parameter, so it is put into the text. A null comes back as an empty string.
    QString wage(ado::Connection& cn, const common::PersonKey& person, const char* field) {
        return cn
            .value(QString("select %1 from A058A001 where left(Status,1)='1' and A0100=?").arg(field),
                   {person.person})
            .toString();
    }

    // The order matters at the end of a test: members are destroyed backwards, so superior goes
    // before the session it was built on, and that session before its installation.
    testing::Installation office;
    Session there;
    std::unique_ptr<MainForm> superior;
    QString file = home.filePath("records.rsb");
};

TEST_F(Sending, AChoiceTravelsAndIsTakenInBothWays) {
    open();
    openOffice();
    ado::Connection &from = session.StandardCn, &to = there.StandardCn;
    const common::PersonKey person = list().current();
    // 777 stands in a field that will be sent, 88 and 某地 in fields that won't. A0107 becomes 2
    // here and 1 there, so that a later count of 2s tells how many persons were touched.
    from.Execute("update A058A001 set E5803=777,E5805=88 where left(Status,1)='1'");
    from.Execute("update A001A001 set A0107='2',A0114='某地'");
    to.Execute("update A001A001 set A0107='1'");
    const auto birthplace = to.value("select A0114 from A001A001 where A0100=?", {person.person});
    const QString grade = wage(to, person, "E5806");

    testing::onDialog("frmSend", [&](QWidget& dialog) {
        EXPECT_TRUE(in<QLabel>(dialog, "lblCount")
                        .text()
                        .contains(from.value("select count(*) from A001A001").toString()));
        // Nothing is ticked yet: the command answers with a message, and the dialog stays open for
        // the steps below.
        click(dialog, "cmdSend");
        EXPECT_EQ(messages.texts().last(), "请选择欲发送子集及指标项!");
        for (const char* set : {"基本情况", "工资"}) item(dialog, set).setCheckState(0, Qt::Checked);
        // Each field is unticked, yet 姓名 is still ticked afterwards: the name can't be left out.
        // With 性别 ticked again, the package has A0101 and A0107 for this set.
        for (int i = 0; i < item(dialog, "基本情况").childCount(); ++i)
            item(dialog, "基本情况").child(i)->setCheckState(0, Qt::Unchecked);
        EXPECT_EQ(item(dialog, "基本情况", "姓名").checkState(0), Qt::Checked);
        item(dialog, "基本情况", "性别").setCheckState(0, Qt::Checked);
        for (int i = 0; i < item(dialog, "工资").childCount(); ++i) {
            QTreeWidgetItem* field = item(dialog, "工资").child(i);
            field->setCheckState(0, field->text(0) == "职务工资" || field->text(0) == "起薪时间"
                                        ? Qt::Checked
                                        : Qt::Unchecked);
        }
        // Starts unticked from the loop above. A click on the box or on the text must toggle it
        // exactly once, so six clicks go on, off, on, off, on, off and leave it unticked for the
        // scheme.
        QTreeWidgetItem& grade = item(dialog, "工资", "级别工资");
        for (const bool onBox : {true, false, true, true, false, false}) {
            const Qt::CheckState before = grade.checkState(0);
            clickAt(grade, onBox);
            EXPECT_NE(grade.checkState(0), before) << onBox;
        }
        pick(dialog, person);
        EXPECT_TRUE(in<QLabel>(dialog, "lblCount").text().contains("1 人"));
        testing::picture(dialog, "frmSend");

        // 9月报送 begins with a digit and is refused, which leaves the dialog open for 月报. The
        // refusal is still the last message afterwards, so saving the second name added none.
        testing::onDialog("frmsendprecept", [](QWidget& name) {
            in<QLineEdit>(name, "txt_name").setText("9月报送");
            click(name, "smd_save");
            in<QLineEdit>(name, "txt_name").setText("月报");
            testing::picture(name, "frmsendprecept");
            click(name, "smd_save");
        });
        click(dialog, "smd_save");
        EXPECT_EQ(messages.texts().last(), "方案名的第一个字符为字母或汉字");
        click(dialog, "cmdBack");
    });
    action("mnuSend")->trigger();

    // The scheme brings all of it back, also for somebody who has moved.
    from.Execute("update A001A001 set B0110='0103' where A0100=?", {person.person});
    from.Execute("update A058A001 set B0110='0103' where A0100=?", {person.person});
    // He moves in both databases alike, so that the receipt still meets the same person and can
    // update him.
    to.Execute("update A001A001 set B0110='0103' where A0100=?", {person.person});
    to.Execute("update A058A001 set B0110='0103' where A0100=?", {person.person});
    testing::onDialog("frmSend", [&](QWidget& dialog) {
        auto& schemes = in<QTreeWidget>(dialog, "lsv_precept");
        // A new dialog starts without the earlier ticks; those found further down therefore come
        // from the scheme.
        EXPECT_EQ(item(dialog, "工资").checkState(0), Qt::Unchecked);
        schemes.setCurrentItem(schemes.topLevelItem(0));
        EXPECT_EQ(item(dialog, "工资", "级别工资").checkState(0), Qt::Unchecked);
        EXPECT_TRUE(in<QRadioButton>(dialog, "OptPerSelect").isChecked());
        item(dialog, "工资", "级别工资").setCheckState(0, Qt::Checked);  // without saving it
        testing::chooseFile("RemoteTransfer", file);
        // A double click applies the saved scheme again and sends at once. The tick set just above
        // is lost by that, and the package holds two wage fields, not three.
        emit schemes.itemDoubleClicked(schemes.topLevelItem(0), 0);
    });
    action("mnuSend")->trigger();
    ASSERT_TRUE(messages.texts().last().contains("数据发送成功\n\n共 1 人"))
        << messages.texts().last().toStdString();
    EXPECT_EQ(exchange::RecordPackage(file).fields(),
              (exchange::SetFields{{"A001", {"A0101", "A0107"}}, {"A058", {"E5803", "E5845"}}}));

    receive([&](QWidget& dialog) {
        EXPECT_TRUE(in<QLabel>(dialog, "lblCount").text().contains("1 人"));
        testing::picture(dialog, "frmReceive");
        click(dialog, "cmdReceive");
    });
    // One person with one record in each of two sets, A001 and A058, makes two updated records and
    // no new ones.
    EXPECT_TRUE(messages.texts().last().contains("新增人员 0 人，更新记录 2 条，增加记录 0 条"))
        << messages.texts().last().toStdString();
    EXPECT_EQ(wage(to, person, "E5803"), "777");
    // In this way of receiving, fields that weren't in the package keep what the receiver had:
    // E5805 doesn't become 88, and E5806 and the birthplace are as before.
    EXPECT_NE(wage(to, person, "E5805"), "88");
    EXPECT_EQ(wage(to, person, "E5806"), grade);
    EXPECT_EQ(to.value("select A0114 from A001A001 where A0100=?", {person.person}), birthplace);
    EXPECT_EQ(to.value("select count(*) from A001A001 where A0107='2'").toInt(), 1);

    // A newer one is here by then.
    there.StandardCn.Execute("update sr_ReceivedRecord set Made='2099-01-01'");
    // The question about the newer receipt names its date. Cancel leaves frmReceive open, so it
    // has to be closed by cmdRback.
    messages.answer({desktop::Answer::Cancel});
    receive([&](QWidget& dialog) {
        click(dialog, "cmdReceive");
        EXPECT_TRUE(messages.texts().last().contains("2099-01-01 00:00"))
            << messages.texts().last().toStdString();
        click(dialog, "cmdRback");
    });
    // Without the 2099 entry that question isn't asked again, and the two answers below go to the
    // overwriting.
    there.StandardCn.Execute("delete from sr_ReceivedRecord");

    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    receive([&](QWidget& dialog) {
        // OptOver asks before it replaces records. After No the grade is still there; after Yes
        // E5806 is empty, because the whole record was replaced and the package had no value for
        // that field.
        click(dialog, "OptOver");
        click(dialog, "cmdReceive");
        EXPECT_EQ(wage(to, person, "E5806"), grade);
        click(dialog, "cmdReceive");
    });
    EXPECT_EQ(wage(to, person, "E5803"), "777");
    EXPECT_EQ(wage(to, person, "E5806"), "");
}

// Another program has changed the codes of units, and the rights with them.
TEST_F(Sending, RightsAreThoseOfNow) {
    open("Staffbook", "LI");
    ado::Connection cn;
    installation.open(cn);
    // Opens the dialog afresh for each call and reads the count. The session stays the same, so
    // the fall from 28 to 0 shows that the rights are read again and not kept from the login.
    const auto expectCount = [this](const QString& text) {
        testing::onDialog("frmSend", [text](QWidget& dialog) {
            EXPECT_EQ(in<QLabel>(dialog, "lblCount").text(), text);
            click(dialog, "cmdBack");
        });
        action("mnuSend")->trigger();
    };
    expectCount("将发送 28 人的信息。");
    cn.Execute("update SM_User_Privileges set D_Priv=',0102,' where UserName='LI'");
    expectCount("将发送 0 人的信息。");
}

TEST_F(Sending, UnitsTravelInTheirOwnProgram) {
    open("Staffbook 0");
    openOffice("Staffbook 0");
    session.StandardCn.Execute("update B001C001 set B0160='9' where B0110='0102'");
    testing::onDialog("frmSend", [&](QWidget& dialog) {
        EXPECT_TRUE(in<QRadioButton>(dialog, "OptPerSelect").isHidden());
        // Ticking the root is enough for the unit table to travel, as the 9 at the other end
        // shows.
        in<QTreeWidget>(dialog, "tvwSet").topLevelItem(0)->setCheckState(0, Qt::Checked);
        testing::chooseFile("RemoteTransfer", file);
        click(dialog, "cmdSend");
    });
    action("mnuSend")->trigger();
    receive([](QWidget& dialog) { click(dialog, "cmdReceive"); });
    EXPECT_EQ(there.StandardCn.value("select B0160 from B001C001 where B0110='0102'"), "9");

    // Persons are managed elsewhere.
    superior.reset();
    // This session is local and dies before the fixture's members do. The form built on it must
    // therefore be reset at the end of the test, while the session still exists.
    Session persons;
    start::Work work;
    work.login = {office.server(), "Wage", "SA", office.password()};
    ASSERT_EQ(persons.open(start::suiteProgram("Staffbook"), work), 0);
    superior = std::make_unique<MainForm>(persons);
    superior->load();
    superior->show();
    // The file from above is offered again. It holds units, which a program for persons refuses.
    receive([&](QWidget& dialog) {
        click(dialog, "cmdReceive");
        EXPECT_EQ(messages.texts().last(), "发送的数据库中不应包含单位数据!");
        click(dialog, "cmdRback");
    });
    superior.reset();
}

TEST_F(Sending, WhoRetiredLeavesHisFormerRecords) {
    open();
    openOffice();
    const common::PersonKey person = list().current();
    // Puts him among the retired on the sending side with just his current wage record, so that
    // the receiver's older ones can't have come from the package.
    common::copyRows(session.StandardCn, "A001A001", "A001A003", "A0100=?", {person.person});
    common::copyRows(session.StandardCn, "A058A001", "A058A003", "left(Status,1)='1' and A0100=?",
                     {person.person});
    action("A003")->trigger();
    testing::onDialog("frmSend", [&](QWidget& dialog) {
        in<QTreeWidget>(dialog, "tvwSet").topLevelItem(0)->setCheckState(0, Qt::Checked);
        testing::chooseFile("RemoteTransfer", file);
        click(dialog, "cmdSend");
    });
    action("mnuSend")->trigger();
    // This dialog appears in the course of the receipt, so its handler must be there before
    // receive() is called.
    testing::onDialog("frmDeleteRetired", [&](QWidget& dialog) {
        EXPECT_EQ(in<QTreeWidget>(dialog, "lstRetired").topLevelItemCount(), 1);
        for (const char* button : {"cmdSelectAll", "cmdDeleteSelected"}) click(dialog, button);
    });
    const auto rows = [&](const char* table) {
        return there.StandardCn
            .value(QString("select count(*) from %1 where A0100=?").arg(table), {person.person})
            .toInt();
    };
    // Counted before the receipt, since his rows leave these tables with it.
    const int wages = rows("A058A001"), family = rows("A036A001");
    receive([](QWidget& dialog) { click(dialog, "cmdReceive"); });
    const QStringList told = messages.texts();  // what came, then whose former records go
    EXPECT_TRUE(told[told.size() - 2].contains("新增人员 1 人")) << told.join('\n').toStdString();
    EXPECT_EQ(there.CurrentTypeId, "A003");
    EXPECT_FALSE(
        there.StandardCn.value("select A0101 from A001A001 where A0100=?", {person.person}).isValid());
    // What didn't come with him is still there.
    EXPECT_EQ(rows("A058A003"), wages);
    // The record that came takes a place among his own and doesn't add to them. Had he three wage
    // records, three are in A058A003 now, and one of them is current.
    EXPECT_EQ(there.StandardCn.value("select count(*) from A058A003 where left(Status,1)='1' and A0100=?",
                                     {person.person}),
              1);
    EXPECT_EQ(rows("AmediaA003"), 1);
    // His family records didn't travel either; they are found in the same number under the KEPT_
    // name.
    EXPECT_EQ(rows("KEPT_A036A001"), family);
}

TEST_F(Sending, FormsTravelWithoutTheirUsers) {
    open();
    openOffice();
    ado::Connection& to = there.StandardCn;
    // Takes the lowest code that fits, because the sending list is expected to begin with it.
    const int code =
        to.value(
              "select min(c.rptcode) from rpt_class c inner join rpt_table t on t.rptcode=c.rptcode where "
              "t.rpttype=1 and t.datatype=0 and c.applytype like '%A001%'")
            .toInt();
    // Gives the receiver's form a description and users of its own, to see which of them a receipt
    // replaces.
    to.Execute("update rpt_class set description='旧表',username=',SA,WANG,' where rptcode=?", {code});
    action("mnuRegister")->trigger();
    testing::onDialog("frmSelectSend", [&](QWidget& dialog) {
        auto& forms = in<QTreeWidget>(dialog, "lvwSend");
        ASSERT_GT(forms.topLevelItemCount(), 1);
        EXPECT_EQ(forms.topLevelItem(0)->text(1), QString::number(code));
        forms.topLevelItem(0)->setCheckState(0, Qt::Checked);
        testing::picture(dialog, "frmSelectSend");
        testing::chooseFile("RemoteTransfer", file);
        click(dialog, "ok");
    });
    window->active()->findChild<QAction*>("sendpackage")->trigger();
    EXPECT_TRUE(messages.texts().last().contains("已发送 1 张表"));

    // The package was written under the chosen name with this suffix added, so the receiver has to
    // ask for it that way.
    file += ".bdb";
    const auto receiveForms = [&] {
        testing::chooseFile("RemoteTransfer", file);
        superior->active()->findChild<QAction*>("recivepackage")->trigger();
        return messages.texts().last();
    };
    superior->commands()["mnuRegister"]->trigger();
    testing::picture(*superior, "frmRegistry");
    // The answers must be ready before the first run. After that run 旧表 is still in place; after
    // the second the description is the sender's, but the receiver's users remain.
    messages.answer({desktop::Answer::Yes, desktop::Answer::No});
    EXPECT_TRUE(receiveForms().contains("本单位的表：旧表"));
    EXPECT_EQ(to.value("select description from rpt_class where rptcode=?", {code}), "旧表");
    EXPECT_EQ(receiveForms(), "已接收 1 张表。");
    EXPECT_NE(to.value("select description from rpt_class where rptcode=?", {code}), "旧表");
    EXPECT_EQ(to.value("select username from rpt_class where rptcode=?", {code}), ",SA,WANG,");

    // With a different ReportPassword in the settings, the package that was accepted a moment ago
    // is refused.
    start::SuiteConfig().WriteIni("Transfer", "ReportPassword", "other");
    EXPECT_EQ(receiveForms(), "这个库不是发送数据库，不允许导入！");
}

}  // namespace
