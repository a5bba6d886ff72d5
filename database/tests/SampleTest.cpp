#include <gtest/gtest.h>

#include "testing/Installation.h"

// Every wage row of the sample must agree with the standard tables.
TEST(Sample, WagesAgreeWithTheStandards) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    EXPECT_GT(cn.value("select count(*) from A058A001 where isnull(E5806,'')<>''").toInt(), 100);
    EXPECT_EQ(0, cn.value("select count(*) from A058A001 w,tjGwy_zwgz_new s where w.E5806=s.jb and w.E5805<>"
                          "case w.E5804 when '01' then s.dc01 when '02' then s.dc02 when '03' then s.dc03 "
                          "when '04' then s.dc04 when '05' then s.dc05 "
                          "when '06' then s.dc06 when '07' then s.dc07 when '08' then s.dc08 when '09' then "
                          "s.dc09 when '10' then s.dc10 "
                          "when '11' then s.dc11 when '12' then s.dc12 when '13' then s.dc13 else s.dc14 end")
                     .toInt());
    EXPECT_EQ(0, cn.value("select count(*) from A058A002 w,ZZ_01_SYDW_GLRY_XJGZ s where left(w.C5806,1)<>'3' "
                          "and w.I5808=s.xj and w.I5809<>s.gzbz")
                     .toInt());
    EXPECT_EQ(0, cn.value("select count(*) from A058A002 w,ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE s where "
                          "w.I5806=s.岗位 and w.I5807<>s.gzbz")
                     .toInt());
}
