/*
 * Checks the calculator by what a caller sees: the returned value, the message, and the formula as
 * it is handed back. A table of formulas goes through one loop with the messages caught in a
 * string, and a separate test looks at the rewritten formula.
 */
#include <gtest/gtest.h>

#include "reports/clsCalculater.h"

namespace {

struct Case {
    // Without a third text the case expects silence. An empty value and no message together mean
    // an empty formula or a failure that the user isn't told about, as with SINCOS(1).
    const char *formula, *value, *message = "";
};

// Values are compared as texts, so the spelling counts: 1.50 alone comes back unchanged, while
// 1.50+0 is computed and gives 1.5. SIN(PI) is not 0 because PI is replaced by a number with 14
// decimals. Several pairs fix one choice each: JCH(2.5) and JCH(3.5) the rounding to even, 2^3^2
// the order from left to right, -2^2 the sign that belongs to the number.
TEST(Calculator, GivesTheValueOrSaysWhatIsWrong) {
    constexpr auto wrong = "计算式错误。", zero = "算式错误,导致了0作除数!";
    for (const Case& c :
         std::initializer_list<Case>{{"", ""},
                                     {"  ", ""},
                                     {"1 2", "12"},
                                     {"007", "007"},
                                     {"1.50", "1.50"},
                                     {"1.50+0", "1.5"},
                                     {".5", "0.5"},
                                     {"2+3*4", "14"},
                                     {"(2+3)*4", "20"},
                                     {"7-2-1", "4"},
                                     {"2^3^2", "64"},
                                     {"2+3*4^2-1", "49"},
                                     {"-2^2", "4"},
                                     {"2*(-3)", "-6"},
                                     {"-(2-5)", "3"},
                                     {"1/3*3", "0.999999999999999"},
                                     {"0.1+0.2", "0.3"},
                                     {"2*-3", "", wrong},
                                     {"2(3)", "", wrong},
                                     {"+1", "", wrong},
                                     {"1+", "", wrong},
                                     {"((1)", "", "括号不匹配,请仔细检查!"},
                                     {"(1))", "", "括号不匹配或计算式错误。"},
                                     {"1#", "", "计算式错误或包含有非法字符。"},
                                     {"MAX(1,2)", "", "计算式错误或包含有非法字符。"},
                                     {"1.2.3", "", "数字输入错误,请仔细检查!"},
                                     // A step that fails leaves no result, also in the middle.
                                     {"1/0", "", zero},
                                     {"1/0+5", "", zero},
                                     {"0^(-1)", "", zero},
                                     {"(-8)^0.5", ""},
                                     {"SINCOS(1)", ""},
                                     {"SIN(PI)", "3.23108914886517E-15"},
                                     {"2*PI", "6.28318530717958"},
                                     {"2PI", "", wrong},
                                     {"sqr(16)", "4"},
                                     {"LOG(1000)", "3"},
                                     {"INT(-2.5)", "-3"},
                                     {"SQR(-4)", "", "算式错误,不支持负数开平方!"},
                                     {"LN(0)", "", "算式错误,对数函数的真数必须为正数,请仔细检查!"},
                                     {"ASIN(0.5)", "0.523598775598299"},
                                     {"ACOS(0.5)", "1.0471975511966"},
                                     {"ASIN(2)", "", "无效的参数。"},
                                     {"JCH(25)", "15511210043330985984000000"},
                                     {"JCH(0)", "1"},
                                     {"JCH(2.5)", "2"},
                                     {"JCH(3.5)", "24"},
                                     {"JCH(-4)", "24"},
                                     {"DATEDIFF_MONTH(200612,200601)", "11"},
                                     {"DATEDIFF_MONTH(200601,200612)", "0"},
                                     {"DATEDIFF_MONTH(20061231,20060101)", "11"},
                                     {"DATEDIFF_MONTH(2007,200601)", "12"},
                                     {"DATEDIFF_MONTH(20063,2006101)", "2"},
                                     {"DATEDIFF_MONTH(200612,0)", "0"},
                                     {"DATEDIFF_MONTH(200612,MAX(200601,200603))", "9"},
                                     {"(DATEDIFF_MONTH(200612,200601))*2", "22"},
                                     {"DATEDIFF_MONTH(200612,200601)*2", "22"},
                                     {"DATEDIFF_MONTH(200612)", "", "参数不匹配。"}}) {
        // New for each case: a message from the case before would hide that this one gave none,
        // and ExpCalc rewrites the formula it is given, so it gets a copy.
        QString message, formula = c.formula;
        // With a function to tell, no message box opens that would hold up the test.
        const reports::clsCalculater calculator([&](const QString& text) { message = text; });
        EXPECT_EQ(calculator.ExpCalc(formula), c.value) << c.formula;
        // Compared for good formulas too, so a message beside a right value also counts as an
        // error.
        EXPECT_EQ(message, c.message) << c.formula;
    }
}

// This calculator has nothing to tell messages to, so the formula has to be a right one; a wrong
// one would open a message box.
TEST(Calculator, HandsTheFormulaBackAsItWasComputed) {
    QString formula = " 2 * pi ";
    reports::clsCalculater().ExpCalc(formula);
    // The blanks are gone and pi, found in small letters, is replaced by its number.
    EXPECT_EQ(formula, "2*3.14159265358979");
}

}  // namespace
