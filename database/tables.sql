-- Tables beside the sets of persons and units. Those stand in sets.txt.

-- What a database knows about itself: version, role and the state in which it was delivered
create table SuiteInfo(Name varchar(50), Value varchar(50), Content image, primary key(Name))

-- Dictionary and codes
create table sr_builtcollect(setid char(4), typeid char(4), description varchar(50), ordersame int,
    systemused varchar(10), flag varchar(10), primary key(setid,typeid))
create table sr_builtitem(setid char(4), typeid char(4), fieldname varchar(10), codeid varchar(4), ordersame int,
    formula text, primary key(setid,typeid,fieldname))
create table sr_codecollect(codeid char(2), description varchar(50), flag bit, primary key(codeid))
create table sr_codeitem(codeid char(2), code varchar(20), description varchar(100), pptr varchar(20), cptr char(1),
    flag int, spell varchar(50), shortname varchar(70), primary key(codeid,code))
create table sr_sourcecollect(SetId char(4), Description varchar(50), haveshadow varchar(10), primary key(SetId))
create table sr_sourceitem(SetId char(4), FieldName varchar(10), Description varchar(50), FieldType varchar(20),
    FieldLen int, FieldDec int, CodeId varchar(2), Flag varchar(10), primary key(SetId,FieldName))
-- What fields of units sum up of their persons: method "count" or "sum"; no category: that of all persons
create table sr_linkage(typeid char(4), setid char(4), fieldname varchar(10), method varchar(5), sourcetype char(4),
    sourceset char(4), sourcefield varchar(10), primary key(typeid,setid,fieldname))
create table sr_tkp_relation(relationsetid char(4), typeid char(4), relationfield varchar(10),
    primary key(relationsetid,typeid,relationfield))
create table sr_tkp_change(B0110 varchar(20), A0100 varchar(30), typeid char(4), setid char(4), fieldname varchar(10),
    mode int, username varchar(50), changed datetime)
create table sr_unittype(typeid char(4), description varchar(50), typecodeid varchar(2), typeidtype char(1),
    primary key(typeid))

-- Units, users and rights
create table SM_OperationLog(id int, module varchar(50), [user] varchar(30), entry datetime, leave datetime,
    primary key(id))
create table GZ_InitPD(id int, Users varchar(50), PersonType char(4), PT_Dec varchar(50), DptType char(4),
    DT_Dec varchar(50), DptID varchar(20), DptName varchar(100), Unit_Flag varchar(10), primary key(Users))
create table SM_User_Privileges(UserName varchar(50), D_Priv text, D_Priv4 text, OperPriv text, TYPE_PRIV text,
    CONDITION_PRIV text, T_Priv text, T_Priv2 text, T_Priv3 text, T_Priv4 text, F_Priv text, F_Priv2 text,
    safelevel varchar(10), primary key(UserName))
create table SM_UserGroup(UserName varchar(30), UserGroup_Name varchar(50), primary key(UserName,UserGroup_Name))
create table SM_UserId(UserName varchar(30), Manager int, RealName varchar(50), primary key(UserName))
create table sr_department(code varchar(20), codeid varchar(2), pptr varchar(20), cptr char(1), codelevel int,
    description varchar(100), shortname varchar(70), addcode varchar(20), dtype char(4), flag varchar(10),
    unitflag char(1), privilege char(1), spell varchar(50), alias1 varchar(70), alias2 varchar(70),
    alias3 varchar(70), alias4 varchar(70), alias5 varchar(70), primary key(code))
create table sr_pno(pNumber bigint)
-- When people retire: the age in months by sex, kind of staff and first month of birth (196501); and what kind a
-- person of a category is. The first of its conditions that holds decides.
create table sr_retireage(sex char(1), staff varchar(20), born int, months int, primary key(sex,staff,born))
create table sr_retirestaff(typeid char(4), ordersame int, staff varchar(20), limitexpr text,
    primary key(typeid,ordersame))

-- Wage businesses
create table GZ_BusinessItem(BusinessID int, BIName varchar(100), UnitType char(4) default 'C001', Typeid char(4),
    AccountID int, UserNameList text, SetidList varchar(500), LimitExpr text, SF_List text, TaxSF_List text,
    HMCList varchar(500), CardpadList varchar(500), TJBList varchar(500), DJb_List varchar(500), InitLoad varchar(10),
    datamode int, overstate int, Editstatus int, menuVisible char(1), primary key(BusinessID,BIName,UnitType,Typeid))
create table Gz_businessType(BusinessID int, BusinessName varchar(100), Type varchar(2), primary key(BusinessID))
create table GZ_SendScheme(BusinessID int, accountid int, BIName varchar(100), Fields text, sets varchar(500),
    primary key(BusinessID,BIName))
-- Packages of wage changes: those that this office reported, and those that it received to approve them.
-- State of a reported one: 1 under way, 2 answered, 3 taken back; of a received one: 1 open, 2 settled.
create table GZ_SentPackage(PackageId varchar(40), Typeid char(4), UserName varchar(30), Sent datetime, State int,
    Businesses text, Packed image, primary key(PackageId))
create table GZ_SentPerson(PackageId varchar(40), B0110 varchar(20), A0100 varchar(30), IsSettled int,
    primary key(PackageId,B0110,A0100))
-- Where persons stood before they were moved, by the codes of that time: a package may have been made then.
create table GZ_FormerUnit(A0100 varchar(30), Unit varchar(20), primary key(A0100,Unit))
-- Codes of units that their nodes gave up, and where these are now. Windows opened before still name them.
create table GZ_FormerCode(Code varchar(20), Holder varchar(20), Since datetime, primary key(Code))
create table GZ_ReceivedPackage(PackageId varchar(40), Typeid char(4), Sender varchar(250), Businesses text,
    Sets varchar(500), Serial varchar(30), UserName varchar(30), Received datetime, State int, Answer image,
    primary key(PackageId))
create table GZ_ReceivedPerson(PackageId varchar(40), B0110 varchar(20), A0100 varchar(30), IsNew int,
    primary key(PackageId,B0110,A0100))
create table ST_Dir(DirID varchar(20), PDirID varchar(20), DirName varchar(100), DirLevel bit, primary key(DirID))
create table ST_Formula(FormulaID int, FormulaName varchar(100), Description varchar(200), UserAllRight text,
    UserReadRight text, TypeId char(4), Formula text, primary key(FormulaID))
create table ST_Main(stmID int, stmName varchar(100), Description varchar(200), UserAllRight text,
    UserReadRight text, TypeId char(4), Formula text, SourceTable varchar(100), KeyColumns varchar(200),
    AmountColumn varchar(100), primary key(stmID))
create table ST_Set(StID varchar(20), StMemo varchar(200), StType varchar(10), StmIDGroup text, FormulaIDGroup text,
    primary key(StID))

-- Transfer of persons
create table GT_A004A001(B0110 varchar(20), A0100 varchar(30), ID int, XL varchar(4), BYSJ datetime,
    primary key(B0110,A0100,ID))
create table GT_A004A002(B0110 varchar(20), A0100 varchar(30), ID int, XL varchar(4), BYSJ datetime,
    primary key(B0110,A0100,ID))
create table GT_A004A021(B0110 varchar(20), A0100 varchar(30), ID int, XL varchar(4), BYSJ datetime,
    primary key(B0110,A0100,ID))
create table GT_A006A001(B0110 varchar(20), A0100 varchar(30), ID int, TGNX varchar(2), NOWZW varchar(2),
    NOWZWSX varchar(1), NOWRZNX varchar(2), NOWLEVEL varchar(2), NOWDC varchar(2), NOWMONEY numeric(10,2),
    LOWZW varchar(2), LOWZWSX varchar(1), LOWRZNX varchar(2), LOWLEVEL varchar(2), LOWDC varchar(2),
    LOWMONEY numeric(10,2), ISGD varchar(2), GDJB varchar(2), GDDC varchar(2), FINALLEVEL varchar(2),
    FINALDC varchar(2), FINALMONEY numeric(10,2), CJGZSJ datetime, SYQGZ numeric(10,2), SYQZZDJSJ varchar(4),
    primary key(B0110,A0100))
create table GT_A006A002(B0110 varchar(20), A0100 varchar(30), E0122 varchar(20), CJGZSJ datetime, TGNX varchar(2),
    TGZWLB varchar(4), NowGRGW varchar(4), NowGRGWDJ varchar(4), NowGRGWRZNX varchar(2), NOWGRGWXJ varchar(2),
    LOWGRGW varchar(4), LOWGRGWDJ varchar(4), LOWGRGWRZNX varchar(2), LOWGRGWXJ varchar(2),
    LOWGRGWXJGZ numeric(10,2), NOWGLGW varchar(4), NowGLGWDJ varchar(4), NowGLGWRZNX varchar(2),
    NOWGLGWXJ varchar(2), NOWGLGWXJGZ numeric(10,2), LOWGLGW varchar(4), LOWGLGWDJ varchar(4),
    LOWGLGWRZNX varchar(2), LOWGLGWXJ varchar(2), LOWGLGWXJGZ numeric(10,2), NowZJGW varchar(4),
    NowZJGWDJ varchar(4), NowZJGWRZNX varchar(2), NOWZJGWXJ varchar(2), NOWZJGWXJGZ numeric(10,2),
    LOWZJGW varchar(4), LOWZJGWDJ varchar(4), LOWZJGWRZNX varchar(2), LOWZJGWXJ varchar(2),
    LOWZJGWXJGZ numeric(10,2), FinalZW varchar(4), FinalGWDJ varchar(4), FinalXJ varchar(2), FinalXJGZ numeric(10,2),
    ISGD varchar(2), GDXJ varchar(2), SYQGZ numeric(10,2), SYQZZDJSJ varchar(4), RYXZ varchar(2),
    ADDTENPERCENT varchar(1), HYRY varchar(2), JCJT varchar(10), CJJT varchar(10), BSMC varchar(3), BSCC varchar(3),
    TGHDC varchar(2), YDYLB varchar(4), SXTYJT varchar(10), primary key(B0110,A0100))
create table GT_A006A021(B0110 varchar(20), A0100 varchar(30), CJGZSJ datetime, TGNX varchar(2), NowJSDJ varchar(4),
    NowRznx varchar(2), NowGWGZDc varchar(2), NowMoney numeric(10,2), LOWJSDJ varchar(4), LOWRznx varchar(2),
    LOWGWGZDc varchar(2), LOWMoney numeric(10,2), IsGD varchar(2), GDDC varchar(2), FinalDc varchar(2),
    FinalMoney numeric(10,2), SYQGZ numeric(10,2), SYQZZDJSJ varchar(4), ryxz varchar(2), primary key(B0110,A0100))
create table GT_A007A001(B0110 varchar(20), A0100 varchar(30), ID int, ZW varchar(2), ZWSX varchar(1), RZSJ datetime,
    primary key(B0110,A0100,ID))
create table GT_A007A002(B0110 varchar(20), A0100 varchar(30), ID int, GLRYGW varchar(4), GLRYGWDJ varchar(4),
    RZSJ datetime)
create table GT_A010A002(B0110 varchar(20), A0100 varchar(30), ID int, ZYJSGW varchar(4), ZYJSGWDJ varchar(4),
    RZSJ datetime, ADDTENPERCENT varchar(1))
create table GT_A013A002(B0110 varchar(20), A0100 varchar(30), ID int, GRGW varchar(4), GRGWDJ varchar(4),
    RZSJ datetime, primary key(B0110,A0100,ID))
create table GT_A013A021(B0110 varchar(20), A0100 varchar(30), ID int, GRJSDJ varchar(4), RZSJ datetime,
    primary key(B0110,A0100,ID))
create table GT_A021A002(B0110 varchar(20), A0100 varchar(30), ID int, HJSJ datetime, BSCC varchar(3),
    BSMC varchar(3), HJXMXZ varchar(2), DYXZ varchar(2), SFSCHDGJ varchar(1), GDDQK varchar(2), GDDYY varchar(20),
    SFCJL varchar(1))
create table GT_A025A001(B0110 varchar(20), A0100 varchar(30), ID int, KHSJ datetime, KHJG varchar(2),
    primary key(B0110,A0100,ID))
create table GT_A025A002(B0110 varchar(20), A0100 varchar(30), ID int, KHSJ datetime, KHJG varchar(2),
    primary key(B0110,A0100,ID))
create table GT_A025A021(B0110 varchar(20), A0100 varchar(30), ID int, KHSJ datetime, KHJG varchar(2),
    primary key(B0110,A0100,ID))
create table GT_A028A001(B0110 varchar(20), A0100 varchar(30), ID int, GDD varchar(2), GDDYY varchar(20),
    GDDSJ datetime, GDDJB varchar(2), GDDDC varchar(2), primary key(B0110,A0100,ID))
create table GT_A028A002(B0110 varchar(20), A0100 varchar(30), ID int, GDD varchar(2), GDDYY varchar(20),
    GDDSJ datetime, GDDXJ varchar(2), primary key(B0110,A0100,ID))
create table GT_A028A021(B0110 varchar(20), A0100 varchar(30), ID int, GDD varchar(2), GDDYY varchar(20),
    GDDSJ datetime, GDDDC varchar(2), primary key(B0110,A0100,ID))
create table GT_A055A001(B0110 varchar(20), A0100 varchar(30), ID int, GZBDYY varchar(2), QXSJ datetime,
    RYLB varchar(2), STATUS varchar(10), JBJSSJ varchar(4), DCJSSJ varchar(4), primary key(B0110,A0100,ID))
create table GT_A055A002(B0110 varchar(20), A0100 varchar(30), ID int, GZBDYY varchar(2), QXSJ datetime,
    RYLB varchar(2), STATUS varchar(10), XJJSSJ varchar(4), primary key(B0110,A0100,ID))
create table GT_A055A021(B0110 varchar(20), A0100 varchar(30), ID int, GZBDYY varchar(2), QXSJ datetime,
    RYLB varchar(2), STATUS varchar(10), DCJSSJ varchar(4), primary key(B0110,A0100,ID))
create table GT_A058A001(B0110 varchar(20), A0100 varchar(30), ID int, SYQGZ numeric(10,2), STATUS varchar(10),
    GZJB varchar(2), GZDC varchar(2), ZWGZ numeric(10,2), JBGZ numeric(10,2), primary key(B0110,A0100,ID))
create table GT_A058A002(B0110 varchar(20), A0100 varchar(30), ID int, SYQGZ numeric(10,2), STATUS varchar(10),
    GRGWDJ varchar(4), GLRYGWDJ varchar(4), ZYJSRYGWDJ varchar(4), GWGZ numeric(10,2), XJ varchar(2),
    XJGZ numeric(10,2), JCJTDC varchar(2), JCJT varchar(10), CJJT varchar(10), primary key(B0110,A0100,ID))
create table GT_A058A021(B0110 varchar(20), A0100 varchar(30), ID int, SYQGZ numeric(10,2), STATUS varchar(10),
    JSDJGZ numeric(10,2), GWGZ numeric(10,2), GRGZDC varchar(2), primary key(B0110,A0100,ID))

-- Wage standards
create table tjGwy_jbgz(jb varchar(4), c numeric(10,2), primary key(jb))
create table tjGwy_zwgz(zw varchar(3), dc1 numeric(10,2), dc2 numeric(10,2), dc3 numeric(10,2), dc4 numeric(10,2),
    dc5 numeric(10,2), dc6 numeric(10,2), dc7 numeric(10,2), dc8 numeric(10,2), dc9 numeric(10,2),
    dc10 numeric(10,2), dc11 numeric(10,2), dc12 numeric(10,2), dc13 numeric(10,2), dc14 numeric(10,2),
    primary key(zw))
create table tjGwy_zwjb(zw varchar(2), zgjb varchar(2), zdjb varchar(2), primary key(zw))
create table tjGwy_zwgz_new(jb varchar(2), dc01 numeric(10,2), dc02 numeric(10,2), dc03 numeric(10,2),
    dc04 numeric(10,2), dc05 numeric(10,2), dc06 numeric(10,2), dc07 numeric(10,2), dc08 numeric(10,2),
    dc09 numeric(10,2), dc10 numeric(10,2), dc11 numeric(10,2), dc12 numeric(10,2), dc13 numeric(10,2),
    dc14 numeric(10,2), primary key(jb))
create table tjJggr_gwgz(dj varchar(4), djgz numeric(10,2), dc1 numeric(10,2), dc2 numeric(10,2), dc3 numeric(10,2),
    dc4 numeric(10,2), dc5 numeric(10,2), dc6 numeric(10,2), dc7 numeric(10,2), dc8 numeric(10,2), dc9 numeric(10,2),
    dc10 numeric(10,2), dc11 numeric(10,2), dc12 numeric(10,2), dc13 numeric(10,2), dc14 numeric(10,2),
    primary key(dj))
create table tjJggr_gwgz_new(jb varchar(4), dc01 numeric(10,2), dc02 numeric(10,2), dc03 numeric(10,2),
    dc04 numeric(10,2), dc05 numeric(10,2), dc06 numeric(10,2), dc07 numeric(10,2), dc08 numeric(10,2),
    dc09 numeric(10,2), dc10 numeric(10,2), dc11 numeric(10,2), dc12 numeric(10,2), dc13 numeric(10,2),
    dc14 numeric(10,2), dc15 numeric(10,2), dc16 numeric(10,2), dc17 numeric(10,2), dc18 numeric(10,2),
    dc19 numeric(10,2), djgz numeric(10,2), primary key(jb))
create table ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE(zw varchar(4), GZBZ int, dzyw int, primary key(zw))
create table ZZ_01_SYDW_GLRY_XJGZ(xj varchar(2), gzbz int, primary key(xj))
create table ZZ_01_SYDW_GLRY_XJGZ_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
create table ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE([岗位] varchar(2), gzbz int, dzyw int, primary key([岗位]))
create table ZZ_02_SYDW_ZYJSRY_XJGZ_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
create table ZZ_03_SYDW_GR_JSGRXJGZ_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
create table ZZ_03_SYDW_GR_PTGR_TGB(TGNX varchar(2), RZNX varchar(2), XJ varchar(2), primary key(TGNX,RZNX))
create table ZZ_03_SYDW_GR_XJGZ(xj varchar(2), gzbz int, primary key(xj))
create table ZZ_03_SYDW_GRJBGZ_STANDARDTABLE(zw varchar(4), gwgz int, dzyw int, primary key(zw))
create table ZZ_JG_GWY_TGB(ZW varchar(2), TGNX varchar(2), RZNX varchar(2), JBDC varchar(4),
    primary key(ZW,TGNX,RZNX))
create table ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE(zw varchar(4), ldbz int, primary key(zw))
create table ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE(zw varchar(4), ldbz int, primary key(zw))
create table ZZ_JG_JSGR_TGB(JSDJ varchar(2), TGNX varchar(2), RZNX varchar(2), DC varchar(2),
    primary key(JSDJ,TGNX,RZNX))
create table ZZ_JG_PTGR_TGB(TGNX varchar(2), DC varchar(2), primary key(TGNX))
-- The wage on probation. rylb lists kinds of staff, xl educations; where it is empty, the wage holds for all.
create table zz_syq(rylb varchar(100), xl varchar(100), syqgz int, primary key(rylb,xl))
-- How many months a probation takes and the position after it, by kind of staff and education
create table ZZ_SYQ_POSITION(TYPEID varchar(20), XLCODE varchar(4), ZW varchar(2), JB varchar(2), DC varchar(2),
    GWDJ varchar(2), XJ varchar(2), MONTHS int, primary key(TYPEID,XLCODE))
-- Increase of the retired in 2006 by their former post
create table ZZ_LTX_ZJBZ(zw varchar(4), zjbz int, primary key(zw))
create table ZZ_TABLE_SY(ID int, Type varchar(10), ExecSQL text, primary key(ID))

-- Each amount stands in one of the tables above. Whoever knows it under another name reads these views.
create view tjSy_xjgz as select '01' as Type,xj as XJ,gzbz as C from ZZ_01_SYDW_GLRY_XJGZ
    union all select '02',xj,gzbz from ZZ_03_SYDW_GR_XJGZ
-- What each kind of staff (A5510) has on probation and after it; the types of probation stand there as kinds, too
create view Probations as select k.Kind,p.XLCODE,(select max(w.syqgz) from zz_syq w
    where charindex(''''+k.Paid+'''',w.rylb)>0 and (isnull(w.xl,'')='' or charindex(p.XLCODE,w.xl)>0)) as WAGE,
    p.MONTHS,p.ZW,p.JB,p.DC,p.GWDJ,p.XJ from (select Kind,Probation,Paid from StaffKinds where Probation<>''
    union all select Probation,Probation,Paid from StaffKinds where Kind=Paid and Later='') k
    inner join ZZ_SYQ_POSITION p on p.TYPEID=k.Probation
create view ZZ_02_SYDW_ZYJSRY_XJGZ as select xj,gzbz from ZZ_01_SYDW_GLRY_XJGZ
create view ZZ_JG_GWY_JBGZ_STANDARDTABLE as select jb,dc01 as ["01"],dc02 as ["02"],dc03 as ["03"],dc04 as ["04"],
    dc05 as ["05"],dc06 as ["06"],dc07 as ["07"],dc08 as ["08"],dc09 as ["09"],dc10 as ["10"],dc11 as ["11"],
    dc12 as ["12"],dc13 as ["13"],dc14 as ["14"]
    from tjGwy_zwgz_new
create view ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE as select jb as JSDJ,dc01 as [2],dc02 as [3],dc03 as [4],dc04 as [5],
    dc05 as [6],dc06 as [7],dc07 as [8],dc08 as [9],dc09 as [10],dc10 as [11],dc11 as [12],dc12 as [13],dc13 as [14],
    dc14 as [15],dc15 as [16],dc16 as [17],dc17 as [18],dc18 as [19],djgz as [20]
    from tjJggr_gwgz_new where jb<'0205'
create view ZZ_JG_PTGR_GW_STANDARDTABLE as select dc01 as [1],dc02 as [2],dc03 as [3],dc04 as [4],dc05 as [5],
    dc06 as [6],dc07 as [7],dc08 as [8],dc09 as [9],dc10 as [10],dc11 as [11],dc12 as [12],dc13 as [13],dc14 as [14],
    dc15 as [15],dc16 as [16],dc17 as [17],dc18 as [18],dc19 as [19]
    from tjJggr_gwgz_new where jb='0205'

-- The tables of salary_standardtable.mdb that are written from this database, under their names there
create view SM_WAGE_JG_GWY_JB_GZBZ as select jb as JB,DC,cast(JBGZ as int) as JBGZ from (
    select jb,'01' as DC,dc01 as JBGZ from tjGwy_zwgz_new union all select jb,'02',dc02 from tjGwy_zwgz_new
    union all select jb,'03',dc03 from tjGwy_zwgz_new union all select jb,'04',dc04 from tjGwy_zwgz_new
    union all select jb,'05',dc05 from tjGwy_zwgz_new union all select jb,'06',dc06 from tjGwy_zwgz_new
    union all select jb,'07',dc07 from tjGwy_zwgz_new union all select jb,'08',dc08 from tjGwy_zwgz_new
    union all select jb,'09',dc09 from tjGwy_zwgz_new union all select jb,'10',dc10 from tjGwy_zwgz_new
    union all select jb,'11',dc11 from tjGwy_zwgz_new union all select jb,'12',dc12 from tjGwy_zwgz_new
    union all select jb,'13',dc13 from tjGwy_zwgz_new union all select jb,'14',dc14 from tjGwy_zwgz_new
    ) steps where JBGZ>0
create view SM_WAGE_JG_GWY_ZW_GZBZ as select zw as ZW,'1' as LDZW,ldbz as ZWGZ from ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE
    union all select zw,'3',ldbz from ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE
create view SM_WAGE_JG_JSGR_GW_GZBZ as select cast(right(jb,2)+11 as varchar(2)) as JSDJ,DC,cast(GWGZ as int) as GWGZ from (
    select jb,'01' as DC,dc01 as GWGZ from tjJggr_gwgz_new union all select jb,'02',dc02 from tjJggr_gwgz_new
    union all select jb,'03',dc03 from tjJggr_gwgz_new union all select jb,'04',dc04 from tjJggr_gwgz_new
    union all select jb,'05',dc05 from tjJggr_gwgz_new union all select jb,'06',dc06 from tjJggr_gwgz_new
    union all select jb,'07',dc07 from tjJggr_gwgz_new union all select jb,'08',dc08 from tjJggr_gwgz_new
    union all select jb,'09',dc09 from tjJggr_gwgz_new union all select jb,'10',dc10 from tjJggr_gwgz_new
    union all select jb,'11',dc11 from tjJggr_gwgz_new union all select jb,'12',dc12 from tjJggr_gwgz_new
    union all select jb,'13',dc13 from tjJggr_gwgz_new union all select jb,'14',dc14 from tjJggr_gwgz_new
    union all select jb,'15',dc15 from tjJggr_gwgz_new union all select jb,'16',dc16 from tjJggr_gwgz_new
    union all select jb,'17',dc17 from tjJggr_gwgz_new union all select jb,'18',dc18 from tjJggr_gwgz_new
    union all select jb,'19',dc19 from tjJggr_gwgz_new
    ) steps where GWGZ>0
create view SM_WAGE_JG_JSGR_JSDJ_GZBZ as select cast(right(jb,2)+11 as varchar(2)) as JSDJ,cast(djgz as int) as JSDJ_GZ
    from tjJggr_gwgz_new
create view SM_WAGE_JG_PTGR_GW_GZBZ as select DC,GWGZ from SM_WAGE_JG_JSGR_GW_GZBZ where JSDJ='16'
create view SM_WAGE_SY_XZGL_GW_GZBZ as select cast(right(zw,2)+11 as varchar(2)) as GWDJ,GZBZ as DJGZ,dzyw as Geologic
    from ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE
create view SM_WAGE_SY_ZYJS_GW_GZBZ as select [岗位] as GWDJ,gzbz as DJGZ,dzyw as Geologic
    from ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE
create view SM_WAGE_SY_JSGR_GW_GZBZ as select cast(right(zw,2)+11 as varchar(2)) as GWDJ,gwgz as DJGZ,dzyw as Geologic
    from ZZ_03_SYDW_GRJBGZ_STANDARDTABLE
create view SM_WAGE_SY_XZGLANDZYJS_XJ_GZBZ as select xj as XJ,gzbz as XJGZ from ZZ_01_SYDW_GLRY_XJGZ
create view SM_WAGE_SY_JSGR_XJ_GZBZ as select xj as XJ,gzbz as XJGZ from ZZ_03_SYDW_GR_XJGZ
create view SM_WAGE_SY_PTGR_XJ_GZBZ as select xj as XJ,gzbz as XJGZ from ZZ_03_SYDW_GR_XJGZ
create view SM_WAGE_JG_GWY_TGB as select * from ZZ_JG_GWY_TGB
create view SM_WAGE_JG_JSGR_TGB as select * from ZZ_JG_JSGR_TGB
create view SM_WAGE_JG_PTGR_TGB as select * from ZZ_JG_PTGR_TGB
create view SM_WAGE_SY_XZGL_TGB as select * from ZZ_01_SYDW_GLRY_XJGZ_TGB
create view SM_WAGE_SY_ZYJS_TGB as select * from ZZ_02_SYDW_ZYJSRY_XJGZ_TGB
create view SM_WAGE_SY_JSGR_TGB as select * from ZZ_03_SYDW_GR_JSGRXJGZ_TGB
create view SM_WAGE_SY_PTGR_TGB as select * from ZZ_03_SYDW_GR_PTGR_TGB
create view SM_WAGE_SYQ_INFO as select p.XLCODE,p.Kind as TYPEID,p.WAGE as SYQMONEY,f.WAGE as FIRSTMONEY,p.MONTHS,
    p.ZW,p.JB,p.DC,p.GWDJ,p.XJ from Probations p left join StaffKinds b on b.Probation=p.Kind and b.Later<>''
    left join Probations f on f.Kind=b.Kind and f.XLCODE=p.XLCODE
    where p.Kind in (select Probation from StaffKinds)

-- Cards, reports and schemes
create table Com_TextParameters(ViewName varchar(50), FieldName varchar(20), MayEnter int, MayLeftRight int,
    MayUpDown int, MayPopup int, [Border] int, Shape int, DateFormat varchar(20), DecimalDigits int,
    LimitChar varchar(100), LimitLength int, MaxValue int, MinValue int, [Top] int, [Left] int,
    primary key(ViewName,FieldName))
create table Com_ViewItems(ViewName varchar(50), CollectName char(8), ItemId text, primary key(ViewName,CollectName))
create table Com_viewParameters(ViewName varchar(50), UserName varchar(50), Memo varchar(200), Font varchar(100),
    ForColor varchar(10), BakColor varchar(10), [Border] int, Shape int, [Rows] int, Cols int, Grid int, GridX int,
    GridY int, AlignLeORRi int, primary key(ViewName))
create table mb_basicinfo(mb_id int, mb_hzname varchar(100), mb_applyflag char(4), mb_fun_id varchar(30),
    mb_username varchar(2000), mb_usergroup_name varchar(2000), mb_text text, primary key(mb_id))
create table rpt_class(rptcode int, description varchar(100), applytype varchar(200), username varchar(2000),
    groupname varchar(2000), filter varchar(200), PRPTCODE int, acceptflag int, primary key(rptcode))
create table rpt_condition(rptcode int, acceptflag int, primary key(rptcode))
create table rpt_desgrid(tabid int, Zoom float, CellValue varchar(2000), acceptflag int)
create table rpt_gridfile(tabid int, GridFile image, acceptflag int, primary key(tabid))
create table rpt_gridline(tabid int, acceptflag int)
create table rpt_page(rptcode int, acceptflag int, primary key(rptcode))
create table rpt_RosterConfig(rptcode int, bfCol int, QXSJCol int, dataStartRow int, IsDateCols varchar(100),
    calRule text, primary key(rptcode))
create table rpt_table(rptcode int, datatype int, rpttype int, acceptflag int, primary key(rptcode))
create table rs_groupitem(id smallint, order1 smallint, setid char(4), Fieldname varchar(10), codeid varchar(2),
    typeid char(4), primary key(typeid,id,order1))
create table rs_groupname(id smallint, name varchar(200), typeid char(4), primary key(typeid,id))
create table Rs_Pickstaff(ModuleName varchar(100), ModultText varchar(200), FieldsScheme text, [Order] text,
    primary key(ModuleName))
create table rs_SORTITEM(ID smallint, ORDER1 smallint, SETID char(4), FIELDNAME varchar(10), SORT char(1),
    typeid char(4), primary key(typeid,ID,ORDER1))
create table rs_SORTNAME(ID smallint, description varchar(500), TYPEid char(4), primary key(TYPEid,ID))
create table SR_Cx(cx_mainid int, cx_name varchar(100), typeid char(4), username varchar(30), cx_result text,
    primary key(cx_mainid))
create table sr_send_precept(sendname varchar(50), Description varchar(200), typeId char(4), UserName varchar(30),
    RecordType varchar(2), Query text, tablelist text, Field text, Media varchar(1), primary key(sendname,typeId))
-- When the records were packed that were taken in last.
create table sr_ReceivedRecord(typeid char(4), B0110 varchar(20), Made datetime)
create table TJTGFilter(FName varchar(20), TypeID char(4), FFilter text, primary key(FName,TypeID))

-- Views of the dictionary. Those of the sets and code classes are made from sets.txt and codes.txt.
create view sr_viewcollect as select setid,typeid,description as Description from sr_builtcollect
create view sr_viewitem as select b.typeid,b.setid,b.fieldname,s.Description as description,s.CodeId as codeid,
    s.FieldType as fieldtype,s.FieldLen as fieldlen,s.FieldDec as fielddec
    from sr_builtitem b inner join sr_sourceitem s on b.setid=s.SetId and b.fieldname=s.FieldName
create view SR_ViewBItem as select b.typeid as TypeId,b.setid as SetId,b.fieldname as FieldName,s.Description,
    s.FieldType,s.FieldLen,s.FieldDec,s.CodeId as CodeID,s.Flag,b.ordersame as OrderSame,b.formula as Formula
    from sr_builtitem b inner join sr_sourceitem s on b.setid=s.SetId and b.fieldname=s.FieldName
create view sr_viewDepartment as select * from sr_department
