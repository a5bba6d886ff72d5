#include <gtest/gtest.h>

#include <QComboBox>
#include <QPushButton>
#include <QSpinBox>
#include <QTableWidget>

#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "linkage/Linkage.h"
#include "linkage/LinkedTableManager.h"
#include "linkage/dlgLinkage.h"
#include "linkage/frmLdDisp.h"
#include "linkage/frmbdTableChoice.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using namespace linkage;

namespace {

class LinkageTest : public testing::Test {
  protected:
    LinkageTest() {
        installation.open(cn);
        manager.setViewer({&cn, "SA", common::Rights::everything(), "C001"});
        today(2026, 7);
    }
    ~LinkageTest() override { ado::setServerTime({}); }
    void today(int year, int month) {
        manager.Period = QDate(year, month, 5);
        ado::setServerTime(QDateTime(manager.Period, QTime(9, 0)));
    }
    // "0101 202607 40 30 12345.00"; the sample has former months.
    QStringList totals() {
        QStringList out;
        for (const ado::Row row : cn.Execute("select B0110,D0601,D0602,D0603,D0604 from B006C001 where "
                                             "D0601>'202606' order by B0110,D0601"))
            out << QStringList{row.text(0), row.text(1), row.text(2), row.text(3), row.text(4)}.join(' ');
        return out;
    }
    int persons(const QString& category, const QString& unit) {
        return cn.value("select count(*) from A001" + category + " where B0110=?", {unit}).toInt();
    }
    testing::Installation installation;
    ado::Connection cn;
    LinkedTableManager manager;
    desktop::Messages messages;
};

TEST_F(LinkageTest, UnitsCountAndSumTheirPersonsMonthByMonth) {
    manager.RunLinkage();
    const QStringList july = totals();
    int all = 0;
    for (const char* category : {"A001", "A002", "A003", "A021", "A022", "A023", "A024"})
        all += persons(category, "0101");
    double wages = 0;
    for (const char* category : {"A001", "A021"})
        wages += cn.value(QString("select sum(C5804) from A058%1 where left(Status,1)='1' and B0110='0101'")
                              .arg(category))
                     .toDouble();
    ASSERT_FALSE(july.isEmpty());
    EXPECT_EQ(july[0], QString("0101 202607 %1 %2 %3").arg(all).arg(persons("A001", "0101")).arg(wages));
    manager.RunLinkage();
    EXPECT_EQ(totals(), july);

    // A month later somebody has left; the former month stays.
    today(2026, 8);
    cn.Execute("delete from A001A001 where A0101='何俊'");
    manager.TypeID = "A001";
    EXPECT_TRUE(manager.RunLinkage().contains("人员工资月报"));
    EXPECT_EQ(totals().size(), july.size() * 2);
    EXPECT_EQ(totals()[0], july[0]);
    EXPECT_TRUE(
        totals()[1].startsWith(QString("0101 202608 %1 %2 ").arg(all - 1).arg(persons("A001", "0101"))));
    EXPECT_EQ(
        cn.Execute("select B0110 from B006C001 where left(Status,1)='1' group by B0110 having count(*)<>1")
            .RecordCount(),
        0);
}

// A year is reported in the next January, when that has its own numbers already.
TEST_F(LinkageTest, AFormerPeriodIsAskedForAndNeverReplacedUnasked) {
    today(2027, 1);
    manager.RunLinkage();
    const auto choose = [&](int year, int month) {
        testing::onDialog("dlgPeriod", [&](QWidget& dialog) {
            EXPECT_EQ(dialog.findChild<QSpinBox*>("month")->maximum(), 1);  // none is still to come
            dialog.findChild<QSpinBox*>("year")->setValue(year);
            EXPECT_EQ(dialog.findChild<QSpinBox*>("month")->value(), month);  // the last one
            testing::picture(dialog, "dlgPeriod");
            dialog.findChild<QPushButton*>("cmdOK")->click();
        });
        manager.Period = ado::serverTime().date();
        return manager.AskPeriod(nullptr);
    };
    cn.Execute("delete from B007C001 where D0701='2026'");
    EXPECT_TRUE(choose(2026, 12));
    EXPECT_TRUE(messages.shown().empty());
    manager.RunLinkage();
    const QString year = "select D0702 from B007C001 where B0110='0101' and D0701='2026'";
    EXPECT_GT(cn.value(year).toInt(), 0);
    // The rows stand in the order of their periods, and the last one is the current one.
    for (const auto& [table, field, last] :
         {std::tuple("B006C001", "D0601", "202701"), {"B007C001", "D0701", "2027"}}) {
        const ado::Recordset rows = cn.Execute(
            QString("select %1,left(Status,1) from %2 where B0110='0101' order by ID").arg(field, table));
        QStringList periods;
        for (const ado::Row row : rows) periods << row.text(0);
        EXPECT_TRUE(std::ranges::is_sorted(periods)) << periods.join(' ').toStdString();
        EXPECT_EQ(periods.last(), last);
        EXPECT_EQ(rows.at(rows.RecordCount() - 1).text(1), "1");
        EXPECT_EQ(cn.Execute(QString("select B0110 from %1 where left(Status,1)='1' group by B0110 having "
                                     "count(*)<>1")
                                 .arg(table))
                      .RecordCount(),
                  0);
    }
    messages.answer({desktop::Answer::Cancel});
    EXPECT_FALSE(choose(2026, 12));
    EXPECT_TRUE(messages.shown().back().loses);
    EXPECT_EQ(messages.shown().back().names.size(), 2);
    EXPECT_TRUE(messages.shown().back().names.last().startsWith("人员工资年报 2026年："));
    EXPECT_TRUE(choose(2027, 1));  // the present period is counted anew as often as one likes
    EXPECT_EQ(messages.shown().size(), 1);
}

TEST_F(LinkageTest, OnlyUnitsOfTheUserAreWritten) {
    manager.rights = common::Rights::read(cn, "WANG");
    manager.RunLinkage();
    ASSERT_EQ(totals().size(), 1);
    EXPECT_TRUE(totals()[0].startsWith("0102 "));
}

// Everybody may write the links, and who computes them may be somebody with more rights.
TEST_F(LinkageTest, OnlyNumbersOfTheSetAreWritten) {
    manager.RunLinkage();
    const QStringList before = totals();
    cn.Execute("update sr_linkage set fieldname='ID=9,D0602' where fieldname='D0602'");
    manager.RunLinkage();
    EXPECT_EQ(totals(), before);
    EXPECT_FALSE(cn.value("select top 1 ID from B006C001 where ID=9").isValid());
}

TEST_F(LinkageTest, TheSettingsSayWhatIsSummed) {
    testing::onDialog("dlgLinkage", [this](QWidget& dialog) {
        testing::picture(dialog, "dlgLinkage");
        const auto* lines = dialog.findChild<QTableWidget*>("lines");
        const auto pick = [&](int column, const QString& text) {
            auto* box = qobject_cast<QComboBox*>(lines->cellWidget(1, column));
            box->setCurrentText(text);
            EXPECT_EQ(box->currentText(), text);
        };
        EXPECT_EQ(lines->item(1, 0)->text(), "公务员人数");
        pick(2, "机关工人");
        pick(3, "工资");
        pick(1, "合计");
        pick(4, "岗位工资");
        // A colleague does the same, and changes another one.
        const PeriodSet set = periodSets(cn)[0];
        QVector<Link> theirs = links(cn, set);
        theirs[0].category = theirs[1].category = "A002";
        storeLinks(cn, set, theirs);
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    manager.ShowLinkageSettings(nullptr);
    ASSERT_EQ(messages.shown().size(), 1);
    EXPECT_EQ(messages.shown()[0].names, QStringList("公务员人数"));
    const QVector<Link> stored = links(cn, periodSets(cn)[0]);
    ASSERT_EQ(stored.size(), 3);
    EXPECT_EQ(stored[1], (Link{"D0603", Link::Sum, "A021", "A058", "I5807"}));
    EXPECT_EQ(stored[0].category, "A002");
}

TEST_F(LinkageTest, MissingTablesAreMade) {
    cn.Execute("drop table B006C001");
    manager.CreateTargetTables();
    manager.CreateTargetTables();
    manager.RunLinkage();
    EXPECT_FALSE(totals().isEmpty());
}

TEST_F(LinkageTest, ResultsAreBrowsedByPeriod) {
    manager.RunLinkage();
    today(2027, 1);
    cn.Execute("delete from A001A001");
    manager.RunLinkage();
    grid::RowpadSettings list;
    list.Cn = &cn;
    list.TypeID = "C001";
    list.UserName = "SA";
    list.rights = common::Rights::everything();
    frmbdTableChoice choice(list);
    choice.load();
    choice.findChild<QComboBox*>("Combo3")->setCurrentText("人员工资月报");
    EXPECT_EQ(choice.findChild<QComboBox*>("Combo1")->currentText(), "2027");
    choice.findChild<QComboBox*>("Combo1")->setCurrentText("2026");
    choice.findChild<QComboBox*>("Combo2")->setCurrentText("7");
    testing::picture(choice, "frmbdTableChoice");
    testing::onDialog("frmLdDisp", [&](QWidget& browser) {
        const auto* grid = browser.findChild<grid::Rowpad*>("Rowpad1");
        const int july = cn.value("select count(*) from B006C001 where D0601='202607'").toInt();
        EXPECT_EQ(grid->RecordCount(), july);
        testing::picture(browser, "frmLdDisp");
        browser.findChild<QComboBox*>("Combo2")->setCurrentText("8");
        EXPECT_EQ(grid->RecordCount(), 0);
        browser.close();
    });
    choice.findChild<QPushButton*>("cmdBrowse")->click();
    EXPECT_TRUE(messages.shown().empty());
}

TEST_F(LinkageTest, SourcesThatTheUserMayNotSeeAreNotOfferedAndStay) {
    const QVector<Link> before = links(cn, periodSets(cn)[0]);
    manager.rights.T_Priv = QStringList{"A001", "B006"};
    testing::onDialog("dlgLinkage", [](QWidget& dialog) {
        const auto* lines = dialog.findChild<QTableWidget*>("lines");
        EXPECT_EQ(qobject_cast<QComboBox*>(lines->cellWidget(0, 3))->count(), 1);
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    manager.ShowLinkageSettings(nullptr);
    EXPECT_TRUE(messages.shown().empty());
    EXPECT_EQ(links(cn, periodSets(cn)[0]), before);
}

}  // namespace
