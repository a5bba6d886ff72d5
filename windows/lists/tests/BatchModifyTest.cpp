/*
 * Checks batch changes against a real test database, first through BatchModify itself and then
 * through its dialog. The fixture opens the installation before each test and builds row sets for
 * the persons of one department. The tests put known values into the tables, run an order and
 * count the matching rows, both inside and outside the department, so a change that reaches too
 * far shows up as well. The dialog test follows the messages and counts rows before and after
 * them.
 */
#include "lists/BatchModify.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>

#include "desktop/Messages.h"
#include "lists/DAfrmBatModify.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using lists::BatchModify;

namespace {

class BatchModifyTest : public testing::Test {
  protected:
    void SetUp() override { installation.open(cn); }
    BatchModify rows(const QString& set) {
        return {cn, {set, "A001"}, "select B0110+A0100 from A001A001 where E0122='010102'", rights};
    }
    // A field that isn't offered comes back empty, so an empty name in a test means that the user
    // can't choose it.
    static common::Field field(const BatchModify& rows, const QString& name) {
        for (const common::Field& field : rows.fields())
            if (field.name == name) return field;
        return {};
    }
    int count(const QString& sql) { return cn.value("select count(*) from " + sql).toInt(); }

    testing::Installation installation;
    ado::Connection cn;
    common::Rights rights = common::Rights::everything();
};

TEST_F(BatchModifyTest, ChangesTheRowsOfThePersonsAndNoOthers) {
    BatchModify wages = rows("A058");
    const common::Field wage = field(wages, "E5803");
    const QString chosen = " B0110+A0100 in (select B0110+A0100 from A001A001 where E0122='010102')";
    // Everybody gets 100, then the department's rows whose Status begins with 1 lose their amount.
    // The three groups can be told apart afterwards.
    cn.Execute("update A058A001 set E5803=100");
    cn.Execute("update A058A001 set E5803=null where left(Status,1)='1' and" + chosen);
    const int current = count("A058A001 where left(Status,1)='1' and" + chosen),
              all = count("A058A001 where" + chosen);
    // With a single current row, or none besides the current ones, the counts below could agree by
    // accident.
    ASSERT_GT(current, 1);
    ASSERT_GT(all, current);

    // C5804 starts at 600, which doesn't match its amounts, so a row still at 600 wasn't
    // recalculated.
    cn.Execute("update A058A001 set E5805=500,E5831=null,C5804=600");
    // An empty amount counts as 0 when increased: 0 + 12.3 = 12.3, and C5804 becomes 500 + 12.3 =
    // 512.3. Rows that aren't current and other departments keep 100 and 600.
    wages.run({wage, BatchModify::Increase, "12.3"});
    EXPECT_EQ(count("A058A001 where E5803=12.3 and C5804=512.3 and" + chosen), current);
    EXPECT_EQ(count("A058A001 where C5804=600"), count("A058A001") - current);
    EXPECT_EQ(count("A058A001 where E5803=100"), count("A058A001") - current);
    // Now the rows that aren't current are changed too: 100 - (-5.1) = 105.1. The current ones
    // stood at 12.3 and can't reach that amount, hence all - current.
    wages.run({wage, BatchModify::Decrease, "-5.1", false, true});  // "--5" would be a comment
    EXPECT_EQ(count("A058A001 where E5803=105.1 and" + chosen), all - current);
    // An empty constant clears the amount in all rows of the department, and C5804 falls back to
    // the 500 of E5805.
    wages.run({wage, BatchModify::Constant, "", true, true});
    EXPECT_EQ(count("A058A001 where E5803 is null and C5804=500"), all);
}

TEST_F(BatchModifyTest, RefusesWhatDoesntFit) {
    BatchModify persons = rows("A001"), wages = rows("A058");
    EXPECT_EQ(field(persons, "A0101").name, "");
    EXPECT_EQ(field(wages, "C5804").name, "");  // follows its amounts
    // Sets a known low value for the last case: -5 - 99999999.5 = -100000004.5, which is refused
    // as too small.
    cn.Execute("update A058A001 set E5803=-5 where left(Status,1)='1'");
    const QString before = cn.value("select sum(E5803) from A058A001").toString();
    const struct {
        BatchModify& rows;
        const char* field;
        BatchModify::Way way;
        QString typed;
        const char* reason;
    } cases[] = {
        {persons, "A0116", BatchModify::Constant, QString(16, u'党'), "您输入的字符串超长，请重新输入"},
        {persons, "A0107", BatchModify::Constant, "7", "没有代码“7”"},
        {wages, "E5803", BatchModify::Constant, "12345678901.5", "您输入的数值太大，请重新输入"},
        {wages, "E5803", BatchModify::Increase, "", "请输入修改内容！"},
        {wages, "E5803", BatchModify::Increase, "99999999",
         "您输入的数值与表中本列最大值之和太大，请重新输入"},
        {wages, "E5803", BatchModify::Decrease, "99999999.5",
         "子集中本列最小值与您输入的值的差太小，请重新输入"},
    };
    // An order that passes without an exception is the failure here. The reason only has to occur
    // in the message, which may say more.
    for (const auto& each : cases) {
        SCOPED_TRACE(each.reason);
        try {
            each.rows.run({field(each.rows, each.field), each.way, each.typed});
            ADD_FAILURE();
        } catch (const std::exception& error) {
            EXPECT_TRUE(QString::fromUtf8(error.what()).contains(each.reason)) << error.what();
        }
    }
    // Refused orders have written nothing: the sum is still the one taken before the loop.
    EXPECT_EQ(cn.value("select sum(E5803) from A058A001").toString(), before);
    // With the rights narrowed to one field of the set, a newly built row set offers just that
    // one.
    rights.F_Priv2 = QStringList{"A058.E5804"};
    EXPECT_EQ(rows("A058").fields().size(), 1);
}

TEST_F(BatchModifyTest, ADialogAsksForTheValue) {
    BatchModify persons = rows("A001");
    desktop::Messages messages;
    lists::DAfrmBatModify dialog(persons);
    dialog.show();
    testing::activate(dialog);
    EXPECT_EQ(dialog.findChild<QLabel*>("lblCount")->text(),
              QString("当前显示 %1 人").arg(persons.persons()));
    auto* execute = dialog.findChild<QPushButton*>("cmdExec");
    // Nothing is chosen yet, so the dialog asks for a field and doesn't get as far as the value.
    execute->click();
    EXPECT_EQ(messages.texts(), QStringList{"请选择指标."});
    auto* fields = dialog.findChild<QComboBox*>("cboField");
    fields->setCurrentText("性别");
    // Sex is a code, and a code can't be increased.
    EXPECT_FALSE(dialog.findChild<QRadioButton*>("increase")->isEnabled());
    auto* value = dialog.findChild<QLineEdit*>("ssCond");
    value->setFocus();
    testing::picture(dialog, "BatchModify");
    // Enter behind the value changes nobody yet.
    messages.answer({desktop::Answer::Cancel});
    const int women = count("A001A001 where A0107='2' and E0122='010102'");
    // If all were women already, the change to 女 couldn't be seen in the count.
    ASSERT_LT(women, persons.persons());
    testing::type("女");  // chooses the code
    // Enter in the value leads to the same question as the button. It's answered with Cancel, so
    // the number of women has to stay.
    QTest::keyClick(value, Qt::Key_Return);
    const QString number = QString::number(persons.persons());
    EXPECT_EQ(messages.texts().last(),
              "将修改 " + number + " 条记录：性别 = 女。\n修改后不能撤消，是否继续？");
    EXPECT_TRUE(messages.shown().back().loses);
    EXPECT_EQ(count("A001A001 where A0107='2' and E0122='010102'"), women);
    // No answer is prepared this time and the question counts as confirmed, as the success message
    // shows. Afterwards all persons of the department have code 2.
    execute->click();
    EXPECT_EQ(messages.texts().last(), "操作成功！共修改 " + number + " 条记录。");
    EXPECT_EQ(count("A001A001 where A0107='2' and E0122='010102'"), persons.persons());

    value = dialog.findChild<QLineEdit*>("ssCond");
    // An empty value means clearing, and the question says so in words of its own. Cancelled
    // again, it leaves everybody's code in place.
    value->clear();
    messages.answer({desktop::Answer::Cancel});
    execute->click();
    EXPECT_TRUE(messages.texts().last().contains("将清空 " + number + " 条记录的“性别”"));
    EXPECT_EQ(count("A001A001 where A0107='2' and E0122='010102'"), persons.persons());
}

}  // namespace
