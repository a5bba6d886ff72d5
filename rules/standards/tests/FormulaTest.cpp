/*
 * Runs formulas the whole way: valueOf stores one as entry F1, runs it for the person in ##Keys
 * and reads the field that it wrote from the current row. The tests cover the messages for faulty
 * formulas, the values of operators and functions, and moves between grades after the standard has
 * changed. Each test opens the installation anew, but within a test the cases share the database,
 * so what one changes the next one sees.
 */
#include "standards/Formula.h"

#include <gtest/gtest.h>

#include "standards/Entry.h"
#include "testing/Installation.h"

namespace {

class FormulaTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        // A table with two number signs is visible to the whole server session, and its column
        // must be called B0110A0100, as run expects of a table of persons.
        cn.Execute("select B0110+A0100 B0110A0100 into ##Keys from A001A001 where A0101='李梅'");
    }
    // Every call replaces F1 and overwrites E5881, so a case must not read that field as its
    // input.
    double valueOf(const QString& formula) {
        standards::store(cn, {"F1", "", "A001", "A058.E5881 = " + formula});
        standards::run(cn, "F1,", "A001", "##Keys");
        return cn
            .value(
                "select E5881 from A058A001 where left(Status,1)='1' and B0110+A0100 in (select "
                "B0110A0100 from ##Keys)")
            .toDouble();
    }
    // Declared before cn, so it is destroyed after the connection.
    const testing::Installation installation;
    ado::Connection cn;
};

TEST_F(FormulaTest, FaultsNameTheirPlace) {
    // Places count from 1, spaces included: in "A058.E5805 = 1 2" the field takes 10 characters
    // and the 2 is the 16th. Where something is missing at the end, the place is one past the last
    // character, such as 20 for the open bracket with 19.
    const std::pair<const char*, const char*> cases[] = {
        {"", "第1行第1个字：公式是空的。"},
        {"A058.E5805 = ", "第1行第14个字：这一行没有写完。"},
        {"A058.E5805 = (1 + 2", "第1行第20个字：这里缺少“)”。"},
        {"A058.E5805 = 1 2", "第1行第16个字：“2”之前缺少运算符，或者应当另起一行。"},
        {"A058.E5805 = 1; drop table A001A001", "第1行第15个字：“;”在公式里没有意义。"},
        {"A055.A5515 = '05", "第1行第14个字：引号没有配对。"},
        {"档次 = 1\nA058.E5899 = 档次", "第2行第1个字：这类人员没有指标“A058.E5899”。"},
        {"A058.E5805 = 档次", "第1行第14个字：没有“档次”：要先在上面的行里算出来。"},
        {"A058.E5805 = 薪点(1)", "第1行第14个字：没有标准表或函数“薪点”。"},
        {"A058.E5805 = 级别工资(1)", "第1行第14个字：“级别工资”的括号里要写2项。"},
        {"A055.A5515 = '99'", "第1行第14个字：代码表中没有“99”。"},
        {"A055.A5545 = 2026", "第1行第14个字：这个指标存日期。"},
        {"A058.E5805 = 今天 + 1", "第1行第14个字：这里要写数值。"},
        {"A058.E5805 = 1 > 2", "第1行第16个字：这里要写数值。"},
        {"A058.E5805 = 合格满年(2021, 今天)", "第1行第25个字：这里要写年数。"},
        {"原A058.E5805 = 1", "第1行第1个字：上一条记录不能修改。"},
    };
    const QString before = standards::entryOf(cn, "F1").formula;
    for (const auto& [formula, fault] : cases) {
        SCOPED_TRACE(formula);
        try {
            standards::store(cn, {"F1", "", "A001", formula});
            ADD_FAILURE() << "stored";
        } catch (const standards::Fault& error) {
            EXPECT_STREQ(error.what(), fault);
        }
    }
    // None of the refused formulas may have replaced the entry, not even in part.
    EXPECT_EQ(standards::entryOf(cn, "F1").formula, before);
    // This sum of 20,001 terms is well formed, so only its size can be refused. The brackets below
    // do the same for depth.
    EXPECT_THROW(standards::check(cn, "A001", "A058.E5805 = " + QString("1+").repeated(20'000) + "1"),
                 standards::Fault);
    EXPECT_THROW(standards::check(cn, "A001", "A058.E5805 = " + QString("(").repeated(20'000)),
                 standards::Fault);
    // A second standard with the name that the cases above use. It must come last, as formulas
    // with that name throw from here on.
    cn.Execute("insert into ST_Main(stmID,stmName,SourceTable,KeyColumns) values(9000,'级别工资','XL','jb')");
    EXPECT_THROW(standards::check(cn, "A001", "A058.E5805 = 级别工资(1, 1)"), std::runtime_error);
}

TEST_F(FormulaTest, Values) {
    // The cases build on these values: grade 19 and step 09, so that step + 1 is 10, and an empty
    // C5801 for the function that replaces empty values.
    cn.Execute("update A058A001 set E5806='19',E5804='09',C5801=null where left(Status,1)='1'");
    cn.Execute("update A001A001 set ID=null,C0106=33");  // she has no place in the list
    // 2022 was assessed again, worse.
    cn.Execute(
        "insert into A025A001(B0110,A0100,ID,A2510,A2520) select B0110,A0100,ID+1,'2022-12-20','13' from A025A001 "
        "where year(A2510)=2022 and B0110+A0100 in (select B0110A0100 from ##Keys)");
    // The later assessment of 2022 is the one that counts, so 2021 to 2022 has one good year. The
    // second good year from 2021 on is then 2023, and a fifth isn't reached, which gives an empty
    // value and so 0. Rounding takes 2.5 to 3, which with the last digit of 19 makes 12.
    const std::pair<const char*, double> cases[] = {
        {"2 + 3 * 4 - 6 / 4", 12.5},
        {"（２＋３）＊４ - -1 # 中文标点", 21},
        {"若(A058.E5806 > 18 且 A058.E5804 <> '10' 或 1 = 2, 1, 2)", 1},
        {"空为(A058.C5801, 7)", 7},
        {"A001.C0106", 33},
        {"右(A058.E5806, 1) + 取整(2.5)", 12},
        {"年(次月('2025-12-31'))", 2026},
        {"若(年初(2026) > '2025-12-31', 1, 0)", 1},
        {"合格年数(2023, 2025)", 3},
        {"合格年数(2021, 2022)", 1},
        {"合格满年(2021, 2)", 2023},
        {"空为(合格满年(2021, 5), 0)", 0},
        {"级别工资(A058.E5806, A058.E5804 + 1)", 1043},
        {"级别工资(\n  19,\n  10)", 1043},
        // From 19/10 (1043) to the first step above it; from 24/07 (566) over 23/06 (587) to 22/05 (609),
        // where 572 would be above it too; down to the last one that pays no more.
        {"套档(级别工资, A058.E5806, A058.E5804 + 1, 18)", 9},
        {"套档(级别工资, 24, 7, 22)", 5},
        {"套档(级别工资, 18, 9, 19)", 10},
        {"若(超档差(级别工资, 19, 10, 18), 1, 0)", 0},
        {"若(超档差(级别工资, 18, 12, 17), 1, 0)", 0},
        {"若(超档差(级别工资, 24, 1, 23), 1, 0)", 1},
    };
    for (const auto& [formula, value] : cases) {
        SCOPED_TRACE(formula);
        EXPECT_EQ(valueOf(formula), value);
    }
    // A formula may read the field that it writes: it gets the 33 from before the run and writes
    // 34. The row has no ID here, which mustn't keep it from being found.
    standards::store(cn, {"F1", "", "A001", "A001.C0106 = A001.C0106 + 1"});
    standards::run(cn, "F1,", "A001", "##Keys");
    EXPECT_EQ(cn.value("select C0106 from A001A001 where A0101='李梅'").toInt(), 34);
}

// From 19/10 (1043) to the first step of grade 18 that pays more: 18/09, until 18/08 does.
TEST_F(FormulaTest, MovesFollowTheStandard) {
    const QString move = "套档(级别工资, 19, 10, 18)",
                  more = "update tjGwy_zwgz_new set dc08=1044 where cast(jb as int)=18";
    EXPECT_EQ(valueOf(move), 9);
    {
        // Never committed, so the change is gone at the end of the block. The moves worked out
        // inside it must go too, or the next line would still get 8 instead of 9.
        const ado::Transaction broken(cn);
        cn.Execute(more);
        EXPECT_EQ(valueOf(move), 8);
    }
    EXPECT_EQ(valueOf(move), 9);
    // The same change again, this time to stay: 1044 is more than 1043, so step 08 is now the
    // first that pays more.
    cn.Execute(more);
    EXPECT_EQ(valueOf(move), 8);
}

}  // namespace
