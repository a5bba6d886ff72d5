/*
 * Checks the rules for single values against a test database. The first test types texts into a
 * CardRecord through enter() and compares the value kept, the refusal and the rejected text. The
 * second gives values to cardText() and compares what a card would show. Codes, fields and their
 * limits come from the installation, so the expected texts depend on its data and on the updates
 * made at the start.
 */
#include "cards/CardRecord.h"

#include <gtest/gtest.h>

#include "testing/Installation.h"

using cards::CardRecord;
using common::Field;

// What may stand in a box, and how it's told that it may not.
TEST(CardRecord, TakesWhatFitsItsFieldAndKeepsTheRest) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    // The name now also belongs to a department of 0102. Typed as a name in unit 0101 it must
    // still be accepted, while the code 010201 is refused.
    cn.Execute("update sr_department set description='办公室' where code='010201'");  // of another unit
    cn.Execute("update sr_department set description='年级组' where code in('010202','010203')");
    const common::CodeBook codes(cn);
    const common::FieldValues texts(codes);
    cards::clsViewParameters view(cn, "SA");
    // The limits belong to a named view, as an empty name stands for none. MinValue stays 0, which
    // means no limit, so -40000 passes.
    view.ViewName = "x";
    view.MaxValue = 500;
    view.DecimalDigits = 1;
    CardRecord record(texts, view);

    struct Case {
        const char *field, *typed, *text, *refusal;
    };
    // An empty refusal means that the text is taken. 2147483648 is one more than a 32-bit int
    // holds. "1,200" is read as 1200 and therefore fails at the maximum of 500, not as an invalid
    // number. "1.25" has two decimals where the view allows one, yet an accepted 499.5 is shown as
    // "499.50", with the two decimals of its field.
    const Case cases[]{
        {"A0101", " 王芳 ", "王芳", ""},
        {"A0107", "女", "女", ""},
        {"A0107", "3", "", "【性别】的代码值不存在"},
        {"G0144", "博士研究生", "博士研究生", ""},
        {"A0111", "20050301", "2005-03-01", ""},
        {"A0111", "2005.3.1", "2005-03-01", ""},
        {"A0111", "2101-01-01", "", "日期不合法！"},
        {"C0101", "12", "12", ""},
        {"C0101", "1.5", "", "输入值不合法"},
        {"C0101", "-40000", "-40000", ""},
        {"C0101", "2147483648", "", "输入值不合法"},
        {"C0106", "499.5", "499.50", ""},
        {"C0106", "500.5", "", "大于视图设置的最大值500"},
        {"C0106", "1,200", "", "大于视图设置的最大值500"},
        {"C0106", "1.25", "", "大于视图设置的最大精度值1"},
        {"C1105", "12", "", "长度超长，最长为1字符"},
        {"E0122", "010201", "", "“所在部门”要在本单位中选择。"},
        {"E0122", "办公室", "办公室", ""},
        {"E0122", "年级组", "", "【所在部门】的代码值不存在\n“所在部门”要在本单位中选择。"},
        {"E0122", "0102", "", "“所在部门”不能填“市第一中学”"},
        {"E0122", "01010201", "", "“所在部门”要选择部门，不是岗位。"},
        {"M9021", "010102", "", "“所在岗位”要选择岗位，不是部门。"},
        {"M9021", "工资科科长", "工资科科长", ""},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.field, each.typed).toStdString());
        // Entries and row are set anew for each case, so no value is left from the one before. The
        // row belongs to unit 0101, against which the departments are checked.
        record.setEntries({{.field = *common::findField(cn, each.field)}});
        record.setRows({{{"0101", "1"}, 100}});
        const auto refusal = record.enter(0, QString(each.typed));
        EXPECT_EQ(texts.text(record[0].field, record[0].value), each.text);
        EXPECT_EQ(refusal.has_value(), *each.refusal != 0);
        if (refusal) {
            // Compares just the beginning, as a refusal may go on after it. The typed text has to
            // survive in wrong while the value stays empty.
            EXPECT_TRUE(refusal->text.startsWith(each.refusal)) << refusal->text.toStdString();
            EXPECT_EQ(record[0].wrong, QString(each.typed));
        }
    }
}

TEST(CardRecord, ShowsValuesAsCardsDo) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const common::CodeBook codes(cn);
    const common::FieldValues texts(codes);
    const auto shown = [&](const char* field, const QVariant& value, const char* dates = "") {
        return cards::cardText(texts, *common::findField(cn, field), value, dates);
    };
    // A fraction below one loses its leading zero, but zero itself is written out as "0.00". In
    // the whole-number field C0101 zero is blank, just like null.
    EXPECT_EQ(shown("C0106", 0.5), ".50");
    EXPECT_EQ(shown("C0106", 0), "0.00");
    EXPECT_EQ(shown("C0106", 1234.5), "1234.50");
    EXPECT_EQ(shown("C0101", 0), "");
    EXPECT_EQ(shown("C0101", {}), "");
    const QDateTime date = QDate(2005, 3, 1).startOfDay();
    EXPECT_EQ(shown("A0111", date), "2005-03-01");
    // Here mm means the month and mmm its short name, unlike Qt's own formats, where mm stands for
    // minutes.
    EXPECT_EQ(shown("A0111", date, "yyyy年mm月dd日"), "2005年03月01日");
    EXPECT_EQ(shown("A0111", date, "yyyy-mmm-d"), "2005-Mar-1");
}
