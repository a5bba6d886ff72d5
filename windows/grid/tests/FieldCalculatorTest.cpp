/*
 * Checks through the dialog that formulas change the current rows of the listed persons and no
 * others, and that failing ones leave the table as it was. The fixture lists one department and
 * sets C5804 to 0 beforehand, so a computed total can be told from one that wasn't touched;
 * wrong() counts the differences in the database.
 */
#include "grid/FieldCalculator.h"

#include <gtest/gtest.h>

#include <QPushButton>
#include <QTreeWidget>

#include "desktop/Messages.h"
#include "grid/frmFieldCalc.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using namespace grid;

namespace {

class FieldCalculatorTest : public testing::Test {
  protected:
    FieldCalculatorTest() {
        installation.open(cn);
        list.Cn = &cn;
        list.rights = common::Rights::everything();
        list.TypeID = "A001";
        list.DeptCondition = "A001A001.E0122='010101'";
        cn.Execute("update A058A001 set C5804=0");
    }
    // A null total counts as -1 and so as wrong, while null parts count as 0. A status that begins
    // with 1 means a current row, with 0 a former one.
    int wrong(const QString& department, const QString& status) {
        return cn
            .value(
                "select count(*) from A058A001 w inner join A001A001 p on p.B0110=w.B0110 and "
                "p.A0100=w.A0100 where E0122=? and left(w.Status,1)=? and "
                "isnull(C5804,-1)<>isnull(E5803,0)+isnull(E5805,0)+isnull(E5831,0)",
                {department, status})
            .toInt();
    }
    // Null if no item has this caption, which the last test relies on.
    QTreeWidgetItem* field(QWidget& window, const QString& caption) {
        return window.findChild<QTreeWidget*>("tree_SetID")
            ->findItems(caption, Qt::MatchExactly | Qt::MatchRecursive)
            .value(0);
    }
    testing::Installation installation;
    ado::Connection cn;
    RowpadSource list;
    desktop::Messages messages;
};

TEST_F(FieldCalculatorTest, ComputesCurrentRowsOfThePersonsOfAList) {
    const int others = wrong("010102", "1"), former = wrong("010101", "0");
    frmFieldCalc window(list);
    window.load();
    // Nothing is checked yet, so this click brings the first of the two messages.
    window.findChild<QPushButton*>("cmd_Calc")->click();
    field(window, "工资")->setCheckState(0, Qt::Checked);
    EXPECT_EQ(field(window, "基本工资")->checkState(0), Qt::Checked);
    testing::picture(window, "frmFieldCalc");
    window.findChild<QPushButton*>("cmd_Calc")->click();
    EXPECT_EQ(messages.texts(), QStringList({"请选择要计算的指标。", "计算完毕"}));
    EXPECT_EQ(window.result(), QDialog::Accepted);
    EXPECT_EQ(wrong("010101", "1"), 0);
    EXPECT_EQ(wrong("010101", "0"), former);
    EXPECT_EQ(wrong("010102", "1"), others);
}

TEST_F(FieldCalculatorTest, AFailureChangesNothingAndAsks) {
    // One formula multiplies the wage by a billion, the other breaks off after its plus sign.
    cn.Execute("update sr_builtitem set formula='A058A001.E5803*1000000000' where fieldname='C5804'");
    cn.Execute("update sr_builtitem set formula='A058.E5803+' where fieldname='E5881' and typeid='A001'");
    frmFieldCalc window(list);
    window.load();
    field(window, "工资")->setCheckState(0, Qt::Checked);
    window.findChild<QPushButton*>("cmd_Calc")->click();
    ASSERT_EQ(messages.texts().size(), 2);
    EXPECT_TRUE(messages.texts()[0].endsWith("是否继续计算"));
    // Had any field been computed, a closing message would follow and the dialog would be
    // accepted, so both messages here are failures.
    EXPECT_NE(window.result(), QDialog::Accepted);
    EXPECT_EQ(cn.value("select count(*) from A058A001 where C5804<>0").toInt(), 0);

    list.rights.F_Priv2 = common::Granted::of("('A058.E5803')");
    frmFieldCalc locked(list);
    locked.load();
    EXPECT_FALSE(field(locked, "基本工资"));
}

}  // namespace
