-- 装入本地区正式的工资标准：把金额填入本文件，保存后运行一次（“文件夹”是数据所在的位置，要输入 SA 的密码）：
--
--   build/bin/suitedb run 文件夹 standard database/examples/standards.sql
--
-- 每个金额只在一处，工资业务、审批、预警和工作调动都从那里取用。没有写在这里的金额不变。有错误时什么也不改。
--
-- 公务员的级别工资在本文件末尾，每行一个级别，从 1 档到 14 档，没有的档次填 null。其他金额每个一行：照下面的样子写在
-- 本文件末尾，前面不要“--”。
--
-- 公务员领导职务、非领导职务的职务工资，zw 是职务，01 至 12：
--   update ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE set ldbz=4000 where zw='01'
--   update ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE set ldbz=1290 where zw='05'
-- 机关工人，jb 是 0200（高级技师）至 0204（初级工）、0205（普通工人）：1 至 19 档的岗位工资 dc01 至 dc19，技术等级工资 djgz：
--   update tjJggr_gwgz_new set dc01=830,dc02=868,djgz=410 where jb='0200'
-- 事业单位的岗位工资，dzyw 是地质野外人员的：管理人员 0300 至 0309，专业技术人员 11 至 23，工人 0200 至 0205：
--   update ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE set GZBZ=2750,dzyw=3370 where zw='0300'
--   update ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE set gzbz=2800,dzyw=2800 where [岗位]='11'
--   update ZZ_03_SYDW_GRJBGZ_STANDARDTABLE set gwgz=830,dzyw=1040 where zw='0200'
-- 事业单位的薪级工资：管理人员和专业技术人员，工人：
--   update ZZ_01_SYDW_GLRY_XJGZ set gzbz=80 where xj='01'
--   update ZZ_03_SYDW_GR_XJGZ set gzbz=70 where xj='01'
-- 见习期、试用期、学徒期的工资，按人员类别 rylb 和学历 xl；转正前的月数。现有的各行用
-- “select * from zz_syq”和“select * from ZZ_SYQ_POSITION”显示：
--   update zz_syq set syqgz=845 where rylb like '%15%' and xl='00'
--   update ZZ_SYQ_POSITION set MONTHS=12 where TYPEID='JG_GWY_SYQ' and XLCODE='00'
-- 2006 年离退休人员增加的离退休费，按原来的职务：
--   update ZZ_LTX_ZJBZ set zjbz=1100 where zw='0300'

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
