/*
 * Feeds small form texts to the parser, the checker and the store and pins what comes back. The
 * first test compares fault places, which faultOf turns into "line:column" text. The second stores
 * forms in the database of its own installation and reads them back, both with plain SQL and
 * through forms::formOf and forms::cardOf.
 */
#include <gtest/gtest.h>

#include "forms/Catalogue.h"
#include "testing/Installation.h"

namespace {

constexpr auto head = "[7 登记表 A001 登记表]\n列 20 30\n";

// Line and column of the first fault, "0:0" when there is none.
QString faultOf(const QString& text, ado::Connection* cn = nullptr) {
    // Without a connection only parse can raise the fault; with one, each parsed form is checked
    // too. Exceptions of other types pass through.
    try {
        for (const forms::Form& form : forms::parse(text))
            if (cn) forms::check(*cn, form);
        return "0:0";
    } catch (const forms::Fault& fault) {
        return QString("%1:%2").arg(fault.line).arg(fault.column);
    }
}

TEST(Forms, AFaultIsNamedWithItsPlace) {
    testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    struct Case {
        const char *text, *place;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"|姓名|{A0101}|", "0:0"},
             {"|姓名|{A0101 + }|", "3:14"},
             {"|姓名|{A9999}|", "3:6"},
             {"|姓名|{A001.E5803}|", "3:6"},
             {"|姓名|{左(A0101)}|", "3:6"},
             {"|姓名|[大]{A0101}|", "3:5"},
             {"|姓名|{A0101|", "3:5"},
             {"|姓名|{逐条(A023)}{A2315}|", "3:5"},
             {"|姓名|{逐条(B001)}{完}|", "3:5"},
             {"|姓名|", "3:1"},
             {"|^|{A0101}|", "3:2"},
             {"|姓名|<|\n|^|职务|", "4:4"},
             {"每人|姓名|{A0101}|", "3:1"},
             {"甲 = 乙\n乙 = 甲\n|姓名|{甲}|", "3:5"},
             {"列 200 10", "3:1"},
             {"颜色 红", "3:1"},
         })
        EXPECT_EQ(faultOf(QString(head) + c.text, &cn), c.place) << c.text;
    // Each name is twice the next, so 甲0 written out would have 2^40 terms. Only the refusal is
    // pinned, not its place.
    QString doubled = head;
    for (int i = 0; i < 40; ++i) doubled += QString("甲%1 = 甲%2 + 甲%2\n").arg(i).arg(i + 1);
    EXPECT_NE(faultOf(doubled + "甲40 = 1\n|姓名|{甲0}|", &cn), "0:0");
    EXPECT_EQ(faultOf("姓名"), "1:1");
    EXPECT_EQ(faultOf("[7 登记表 A001,C001 表]"), "1:8");
    EXPECT_EQ(faultOf("[7 卡片 A001,A002 卡]"), "1:7");
    EXPECT_EQ(faultOf("[7 卡片 A001 卡]\n列 20\n每人|{A0101}|"), "3:1");
}

TEST(Forms, AStoredFormReplacesTheOldOneAndKeepsItsUsers) {
    testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    cn.Execute("update rpt_class set username=',SA,LI,' where rptcode=301");
    const forms::Form form = forms::parse("[301 花名册 A001 短表]\n# 说明\n列 20\n每人|{A0101}|\n").front();
    forms::store(cn, form);
    EXPECT_EQ(cn.value("select username from rpt_class where rptcode=301"), ",SA,LI,");
    EXPECT_EQ(cn.value("select rpttype from rpt_table where rptcode=301"), 2);
    EXPECT_EQ(forms::formOf(cn, 301).text, form.text);
    EXPECT_THROW(forms::formOf(cn, 999), std::runtime_error);
    // What is printed can be stored again.
    EXPECT_GT(forms::parse(forms::allForms(cn)).size(), 5u);

    // Card 1 and form 1 are two things.
    cn.Execute("update mb_basicinfo set mb_username=',LI,' where mb_id=1");
    forms::store(cn, forms::parse("[1 卡片 A001 短卡]\n列 20\n|{A0101}|\n").front());
    forms::store(cn, forms::parse("[1 登记表 A001 短表]\n列 20\n|{A0101}|\n").front());
    EXPECT_EQ(forms::cardOf(cn, 1).name, "短卡");
    EXPECT_EQ(forms::formOf(cn, 1).name, "短表");
    EXPECT_EQ(cn.value("select mb_username from mb_basicinfo where mb_id=1"), ",LI,");
    // This card text has no 功能 line; storing the card again with one replaces the value.
    EXPECT_EQ(cn.value("select mb_fun_id from mb_basicinfo where mb_id=1"), "FUNC_WORK");
    forms::store(cn, forms::parse("[1 卡片 A001 短卡]\n功能 FUNC_PAYREFORM\n列 20\n|{A0101}|\n").front());
    EXPECT_EQ(cn.value("select mb_fun_id from mb_basicinfo where mb_id=1"), "FUNC_PAYREFORM");
}

}  // namespace
