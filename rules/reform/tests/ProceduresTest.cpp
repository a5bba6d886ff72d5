/*
 * Calls the reform's procedures by name on the sample database, the way other programs do, and
 * checks what they write. compute() passes a name, a category and a condition to the one procedure
 * that serves many names; the last test calls a procedure of its own without arguments. The cases
 * cover the forms a condition may take, which names a category knows, and that existing records
 * and typed values stay as they are.
 */
#include "reform/Procedures.h"

#include <gtest/gtest.h>

#include "testing/Installation.h"

namespace {

struct Procedures : testing::Test {
    // Runs anew for each test, so the procedures are registered before the connection is opened
    // and used.
    Procedures() {
        reform::registerProcedures();
        installation.open(cn);
    }
    // The condition is passed on as it stands: it may be empty, or begin with "and" or "where", in
    // either case of letters.
    void compute(const char* name, const char* category, const QString& persons) {
        cn.Call("zz_vqxp_exec_standard", {name, category, persons});
    }
    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(Procedures, ComputeANameForThePersonsOfACondition) {
    cn.Execute("update A001A021 set E0108=null,C0110=null,C0101=null where A0101 in('任铁柱','丁秀兰')");
    // Four ways to write a condition that takes in 任铁柱, one of them with "where" in front and one
    // with a subquery in small letters.
    const char* forms[]{
        " And (B0110 like'01%')", " AND A001A021.A0160='1' AND A0141<'2006-07-01' ",
        " where 1=1  AND A001A021.A0160='1' ",
        " and b0110+a0100 in (select b0110+a0100 from a001a021 where 1=1 and A0101='任铁柱')"};
    for (const char* form : forms) {
        // Emptied before each form, or the result of the form before would hide one that selects
        // nobody.
        cn.Execute("update A001A021 set C0105='' where A0101='任铁柱'");
        compute("C0105", "A021", form);
        EXPECT_EQ(cn.value("select C0105 from A001A021 where A0101='任铁柱'"), "0202") << form;
    }
    // Years that somebody typed stay.
    cn.Execute("update A001A021 set C0101=9 where A0101='丁秀兰'");
    // An empty condition sets no limit, so both persons are covered: the 9 stays, while the other
    // one, whose years were emptied above, has 2.
    compute("C0101", "A021", "");
    EXPECT_EQ(cn.value("select C0101 from A001A021 where A0101='丁秀兰'").toInt(), 9);
    EXPECT_EQ(cn.value("select C0101 from A001A021 where A0101='任铁柱'").toInt(), 2);

    // Every name that programs use is known.
    const std::pair<const char*, const char*> names[]{
        {"A001",
         "C0101 C0108 C0105 C0103 C0107 C0105H E0106 ZZ_JG_GWY_TGB ZZ_JG_GWY_jbgz_STANDARDTABLE "
         "ZZ_JG_GWY_jbgz_STANDARDTABLEH ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE "
         "ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE E0175 A004 A007 A058"},
        {"A021",
         "C0101 C0108 C0105 ZZ_JG_JSGR_TGB ZZ_JG_JSGR_TGBH ZZ_JG_PTGR_TGB ZZ_JG_PTGR_TGBH G0117 C0110 "
         "ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLEH "
         "ZZ_JG_PTGR_GW_STANDARDTABLE E0175 A004 A013 A058"},
        {"A022",
         "C0101 C0108 C0105 C0103 C0107 E0106 ZZ_JG_GWY_TGB ZZ_JG_GWY_jbgz_STANDARDTABLE "
         "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE E0175"},
        {"A003", "C0106"}};
    // The condition 1=0 selects nobody, so this checks only that each name is accepted in its
    // category and runs without an error.
    for (const auto& [category, list] : names)
        for (const QString& name : QString(list).split(' '))
            EXPECT_NO_THROW(compute(name.toUtf8(), category, " and 1=0")) << name.toStdString();
    EXPECT_THROW(compute("C0999", "A021", ""), std::runtime_error);
    // A name counts only within its category: this one is accepted for A001 and A022 above, but
    // refused for A021.
    EXPECT_THROW(compute("ZZ_JG_GWY_TGB", "A021", ""), std::runtime_error);
}

TEST_F(Procedures, AddRecordsOnlyForThoseWithoutOne) {
    cn.Execute(
        "delete from A004A001 where B0110+A0100 in (select B0110+A0100 from A001A001 where A0101='程国栋')");
    // Counted after the deletion, so the first call has to add exactly one record and the second
    // none.
    const int others = cn.value("select count(*) from A004A001").toInt();
    for (int i = 0; i < 2; ++i) compute("A004", "A001", "");
    EXPECT_EQ(cn.value("select count(*) from A004A001").toInt(), others + 1);
}

TEST_F(Procedures, RaiseTheRetiredWhoWait) {
    // A deputy head of a section (0307) gets 270.
    cn.Execute("update A001A003 set G0141=800 where A0101='石宝玉'");
    // The procedure takes no condition and finds its persons itself, so the sum over everybody
    // else shows whether it touched them.
    const auto others = [&] {
        return cn.value("select sum(E0175) from A001A003 where A0101<>'石宝玉'").toDouble();
    };
    const double before = others();
    cn.Call("zz_vqxp_main_ltx_calculate");
    // 800 + 270 = 1070 is the new total, 270 the increase, and A0160 has gone from waiting to 2.
    EXPECT_EQ(cn.value("select cast(E0175 as varchar(10))+' '+cast(C0106 as varchar(10))+' '+A0160 from "
                       "A001A003 where A0101='石宝玉'")
                  .toString()
                  .toStdString(),
              "1070 270 2");
    EXPECT_EQ(others(), before);
}

}  // namespace
