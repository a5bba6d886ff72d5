-- Loads official wage standards. Put the amounts in and run the file once:
--
--   suitedb run FOLDER standard standards.sql
--
-- Every amount stands in one place: businesses, approvals, reminders and transfers all take it from there. What isn't
-- named here stays; a batch that fails changes nothing.
--
--   tjGwy_zwgz_new                         civil servants: wage of grade jb in steps 1 to 14
--   ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE      civil servants: wage ldbz of a leading post zw (01 to 12)
--   ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE     the same of other posts
--   tjJggr_gwgz_new                        organ workers, jb 0200 (highest technical grade) to 0204, 0205 ordinary ones:
--                                          post wage in steps 1 to 19, djgz wage of the technical grade
--   ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE     institutions, management: wage GZBZ of post grade zw 0300 to 0309
--   ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE   professional staff: gzbz of grade 11 to 23
--   ZZ_03_SYDW_GRJBGZ_STANDARDTABLE        workers: gwgz of grade 0200 to 0205; dzyw in all three: geological field staff
--   ZZ_01_SYDW_GLRY_XJGZ                   salary scales of management and professional staff
--   ZZ_03_SYDW_GR_XJGZ                     salary scales of workers
--   zz_syq                                 wage on probation by kind of staff and education
--   ZZ_SYQ_POSITION                        MONTHS until the confirmation, and the position after it
--
-- Grade wages of civil servants, for example, one grade a line:
delete from tjGwy_zwgz_new
insert into tjGwy_zwgz_new values('01',3020,3180,3340,3500,3660,3820,null,null,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('02',2770,2915,3060,3205,3350,3495,3640,null,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('03',2530,2670,2810,2950,3090,3230,3370,3510,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('04',2290,2426,2562,2698,2834,2970,3106,3242,3378,null,null,null,null,null)
insert into tjGwy_zwgz_new values('05',2070,2202,2334,2466,2598,2730,2862,2994,3126,3258,null,null,null,null)
insert into tjGwy_zwgz_new values('06',1870,1996,2122,2248,2374,2500,2626,2752,2878,3004,3130,null,null,null)
insert into tjGwy_zwgz_new values('07',1700,1818,1936,2054,2172,2290,2408,2526,2644,2762,2880,null,null,null)
insert into tjGwy_zwgz_new values('08',1560,1669,1778,1887,1996,2105,2214,2323,2432,2541,2650,null,null,null)
insert into tjGwy_zwgz_new values('09',1438,1538,1638,1738,1838,1938,2038,2138,2238,2338,2438,null,null,null)
insert into tjGwy_zwgz_new values('10',1324,1416,1508,1600,1692,1784,1876,1968,2060,2152,2244,null,null,null)
insert into tjGwy_zwgz_new values('11',1217,1302,1387,1472,1557,1642,1727,1812,1897,1982,2067,2152,null,null)
insert into tjGwy_zwgz_new values('12',1117,1196,1275,1354,1433,1512,1591,1670,1749,1828,1907,1986,2065,null)
insert into tjGwy_zwgz_new values('13',1024,1098,1172,1246,1320,1394,1468,1542,1616,1690,1764,1838,1912,1986)
insert into tjGwy_zwgz_new values('14',938,1007,1076,1145,1214,1283,1352,1421,1490,1559,1628,1697,1766,1835)
insert into tjGwy_zwgz_new values('15',859,924,989,1054,1119,1184,1249,1314,1379,1444,1509,1574,1639,1704)
insert into tjGwy_zwgz_new values('16',786,847,908,969,1030,1091,1152,1213,1274,1335,1396,1457,1518,1579)
insert into tjGwy_zwgz_new values('17',719,776,833,890,947,1004,1061,1118,1175,1232,1289,1346,1403,null)
insert into tjGwy_zwgz_new values('18',658,711,764,817,870,923,976,1029,1082,1135,1188,1241,1294,null)
insert into tjGwy_zwgz_new values('19',602,651,700,749,798,847,896,945,994,1043,1092,1141,null,null)
insert into tjGwy_zwgz_new values('20',551,596,641,686,731,776,821,866,911,956,1001,null,null,null)
insert into tjGwy_zwgz_new values('21',504,545,586,627,668,709,750,791,832,873,null,null,null,null)
insert into tjGwy_zwgz_new values('22',461,498,535,572,609,646,683,720,757,null,null,null,null,null)
insert into tjGwy_zwgz_new values('23',422,455,488,521,554,587,620,653,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('24',386,416,446,476,506,536,566,596,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('25',352,380,408,436,464,492,520,null,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('26',320,347,374,401,428,455,null,null,null,null,null,null,null,null)
insert into tjGwy_zwgz_new values('27',290,316,342,368,394,420,null,null,null,null,null,null,null,null)
go
-- A single amount: the lowest salary scale
update ZZ_01_SYDW_GLRY_XJGZ set gzbz=80 where xj='01'
