#include <gtest/gtest.h>

#include "testing/Installation.h"

// The rules of the reform, run one after another, give everybody a wage.
TEST(ReformRules, GiveEverybodyAWage) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    cn.Execute(
        "update A001A002 set "
        "C0176=null,C0178=null,C0180=null,C0182=null,C0184=null,C0186=null,I0107=null,I0108=null,I0114=null");
    for (const char* batch :
         {"MY",      "GLDJQ",   "GLGWGZQ", "GLXJQ",   "GLXJGZQ", "GLDJH",   "GLXJH",   "GLXJGZH",
          "ZJDJQ",   "ZJGWGZQ", "ZJXJQ",   "ZJXJGZQ", "ZJDJH",   "ZJXJH",   "ZJXJGZH", "GRDJQ",
          "GRGWGZQ", "GRXJQ",   "GRXJGZQ", "GRDJH",   "GRXJH",   "GRXJGZH", "FIN",     "CALC"}) {
        const ado::Recordset rules =
            cn.Execute("select ExecSQL from ZZ_TABLE_SY where Type=? order by ID", {batch});
        EXPECT_GT(rules.RecordCount(), 0) << batch;
        for (const ado::Row rule : rules) cn.Execute(rule.text(0) + " and (A0141<'2006-07-01') ");
    }
    EXPECT_EQ(
        cn.value(
              "select count(*) from A001A002 where A0160<>'' and isnull(C0170,'')<>'' and isnull(I0114,0)<=0")
            .toInt(),
        0);
    EXPECT_EQ(
        cn.value("select ID from ZZ_TABLE_SY where Type='CALC' and ExecSQL like '%C0130=C0130%'").toInt(),
        372866);
}

// A person without a row would get no wage, also one with more years in the post than years that count.
TEST(ReformTables, HaveARowForAllYears) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    for (const QString table :
         {"ZZ_JG_GWY_TGB", "ZZ_JG_JSGR_TGB", "ZZ_01_SYDW_GLRY_XJGZ_TGB", "ZZ_02_SYDW_ZYJSRY_XJGZ_TGB",
          "ZZ_03_SYDW_GR_JSGRXJGZ_TGB", "ZZ_03_SYDW_GR_PTGR_TGB"})
        EXPECT_EQ(cn.value("select count(distinct n) from (select TGNX,count(*) n from " + table +
                           " group by TGNX) years")
                      .toInt(),
                  1)
            << table.toStdString();
}
