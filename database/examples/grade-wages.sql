-- Loads the grade wages of civil servants. Put the official amounts below, one grade a line, steps 1 to 14, and run the
-- file on all three places that keep them:
--
--   suitedb run FOLDER standard    grade-wages.sql
--   suitedb run FOLDER calculation grade-wages.sql
--   suitedb run FOLDER file        grade-wages.sql      (salary_standardtable.mdb)
--
-- A batch that fails changes nothing. Other standards go the same way; the columns stand in tables.sql and standards.sql.
create table #Official(JB varchar(2),S1 int,S2 int,S3 int,S4 int,S5 int,S6 int,S7 int,S8 int,S9 int,S10 int,S11 int,S12 int,
    S13 int,S14 int)
insert into #Official values('01',3020,3180,3340,3500,3660,3820,null,null,null,null,null,null,null,null)
insert into #Official values('02',2770,2915,3060,3205,3350,3495,3640,null,null,null,null,null,null,null)
insert into #Official values('03',2530,2670,2810,2950,3090,3230,3370,3510,null,null,null,null,null,null)
insert into #Official values('04',2290,2426,2562,2698,2834,2970,3106,3242,3378,null,null,null,null,null)
insert into #Official values('05',2070,2202,2334,2466,2598,2730,2862,2994,3126,3258,null,null,null,null)
insert into #Official values('06',1870,1996,2122,2248,2374,2500,2626,2752,2878,3004,3130,null,null,null)
insert into #Official values('07',1700,1818,1936,2054,2172,2290,2408,2526,2644,2762,2880,null,null,null)
insert into #Official values('08',1560,1669,1778,1887,1996,2105,2214,2323,2432,2541,2650,null,null,null)
insert into #Official values('09',1438,1538,1638,1738,1838,1938,2038,2138,2238,2338,2438,null,null,null)
insert into #Official values('10',1324,1416,1508,1600,1692,1784,1876,1968,2060,2152,2244,null,null,null)
insert into #Official values('11',1217,1302,1387,1472,1557,1642,1727,1812,1897,1982,2067,2152,null,null)
insert into #Official values('12',1117,1196,1275,1354,1433,1512,1591,1670,1749,1828,1907,1986,2065,null)
insert into #Official values('13',1024,1098,1172,1246,1320,1394,1468,1542,1616,1690,1764,1838,1912,1986)
insert into #Official values('14',938,1007,1076,1145,1214,1283,1352,1421,1490,1559,1628,1697,1766,1835)
insert into #Official values('15',859,924,989,1054,1119,1184,1249,1314,1379,1444,1509,1574,1639,1704)
insert into #Official values('16',786,847,908,969,1030,1091,1152,1213,1274,1335,1396,1457,1518,1579)
insert into #Official values('17',719,776,833,890,947,1004,1061,1118,1175,1232,1289,1346,1403,null)
insert into #Official values('18',658,711,764,817,870,923,976,1029,1082,1135,1188,1241,1294,null)
insert into #Official values('19',602,651,700,749,798,847,896,945,994,1043,1092,1141,null,null)
insert into #Official values('20',551,596,641,686,731,776,821,866,911,956,1001,null,null,null)
insert into #Official values('21',504,545,586,627,668,709,750,791,832,873,null,null,null,null)
insert into #Official values('22',461,498,535,572,609,646,683,720,757,null,null,null,null,null)
insert into #Official values('23',422,455,488,521,554,587,620,653,null,null,null,null,null,null)
insert into #Official values('24',386,416,446,476,506,536,566,596,null,null,null,null,null,null)
insert into #Official values('25',352,380,408,436,464,492,520,null,null,null,null,null,null,null)
insert into #Official values('26',320,347,374,401,428,455,null,null,null,null,null,null,null,null)
insert into #Official values('27',290,316,342,368,394,420,null,null,null,null,null,null,null,null)
go
if not object_id('tjGwy_zwgz_new') is null
begin
    delete from tjGwy_zwgz_new
    insert into tjGwy_zwgz_new select * from #Official
    delete from ZZ_JG_GWY_JBGZ_STANDARDTABLE
    insert into ZZ_JG_GWY_JBGZ_STANDARDTABLE select * from #Official
end
go
if not object_id('SM_WAGE_JG_GWY_JB_GZBZ') is null
begin
    delete from SM_WAGE_JG_GWY_JB_GZBZ
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'01',S1 from #Official where S1>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'02',S2 from #Official where S2>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'03',S3 from #Official where S3>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'04',S4 from #Official where S4>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'05',S5 from #Official where S5>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'06',S6 from #Official where S6>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'07',S7 from #Official where S7>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'08',S8 from #Official where S8>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'09',S9 from #Official where S9>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'10',S10 from #Official where S10>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'11',S11 from #Official where S11>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'12',S12 from #Official where S12>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'13',S13 from #Official where S13>0
    insert into SM_WAGE_JG_GWY_JB_GZBZ select JB,'14',S14 from #Official where S14>0
end
