-- Units, departments, posts and users of the sample: a government office and a school.
delete from sr_department
delete from B001C001
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('01','UN','UN','示例市','C001','1','1')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('0101','UN','01','市人事局','C001','1','1')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010101','UM','0101','办公室','C001','1','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010102','UM','0101','工资福利科','C001','2','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010103','UM','0101','人事任免科','C001','3','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('01010201','UM','010102','工资科科长','C902','1','3')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('01010202','UM','010102','工资科科员','C902','2','3')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('0102','UN','01','市第一中学','C001','2','1')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010201','UM','0102','校长办公室','C001','1','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010202','UM','0102','语文组','C001','2','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010203','UM','0102','数学组','C001','3','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('010204','UM','0102','总务处','C001','4','')
insert into sr_department(code,codeid,pptr,description,dtype,flag,unitflag) values('0103','UN','01','市体育运动学校','C001','3','1')
update sr_department set privilege='1',shortname=description,addcode='',codelevel=len(code)/2,
    cptr=case when code in(select pptr from sr_department) then '1' else '0' end

insert into B001C001(B0110,ID,Status,Status2,B0105,B0160,D0103) select code,100,'1000000000','',description,
    case when code like '0101%' then '01' else '03' end,'0' from sr_department where dtype='C001'
insert into B001C902(B0110,ID,Status,Status2,B0105) select code,100,'1000000000','',description from sr_department where dtype='C902'
insert into B002C001(B0110,ID,Status,Status2,D0299) values('0101',100,'1000000000','',30)
insert into B004C001(B0110,ID,Status,Status2,D0411) values('0102',100,'1000000000','',40)
-- Totals of former months and years
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0101',100,'0000000000','','202605',44,29,36162)
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0101',200,'1000000000','','202606',43,28,35759)
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0102',100,'0000000000','','202605',27,0,26112)
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0102',200,'1000000000','','202606',27,0,26384)
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0103',100,'0000000000','','202605',5,0,4459)
insert into B006C001(B0110,ID,Status,Status2,D0601,D0602,D0603,D0604) values('0103',200,'1000000000','','202606',5,0,4459)
insert into B007C001(B0110,ID,Status,Status2,D0701,D0702,D0703) values('0101',100,'0000000000','','2024',45,35010)
insert into B007C001(B0110,ID,Status,Status2,D0701,D0702,D0703) values('0101',200,'1000000000','','2025',44,35780)
insert into B007C001(B0110,ID,Status,Status2,D0701,D0702,D0703) values('0102',100,'0000000000','','2024',26,24350)
insert into B007C001(B0110,ID,Status,Status2,D0701,D0702,D0703) values('0102',200,'1000000000','','2025',27,25990)

-- LI keeps all units, WANG only the school.
insert into SM_UserId(UserName,Manager,RealName) values('LI',0,'李梅')
insert into SM_UserId(UserName,Manager,RealName) values('WANG',0,'王芳')
insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag)
    values(2,'LI','A001','机关公务员','C001','机构','0101','市人事局','1')
insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag)
    values(3,'WANG','A002','事业单位工作人员','C001','机构','0102','市第一中学','1')
update GZ_BusinessItem set UserNameList='SA,LI,' where UserNameList<>''
update GZ_BusinessItem set UserNameList='SA,LI,WANG,' where Typeid='A002'
update rpt_class set username=',SA,LI,WANG,'

select * into dep_LI from sr_department
select * into dep_WANG from sr_department
update dep_WANG set privilege='0' where code not like '0102%'

insert into SM_User_Privileges(UserName,D_Priv,D_Priv4,OperPriv,TYPE_PRIV)
    values('LI',',01,0101,010101,010102,010103,01010201,01010202,0102,010201,010202,010203,010204,0103,',
    ',01,0101,010101,010102,010103,01010201,01010202,0102,010201,010202,010203,010204,0103,',
    ',FUNC_WORK,FUNC_WORK_EDIT,FUNC_WORK_EDIT_ADD,FUNC_WORK_EDIT_INSERT,FUNC_WORK_EDIT_DELETE,FUNC_WORK_EDIT_PHOTO,FUNC_WORK_EDIT_MEDIA,FUNC_WORK_EDIT_BAT,FUNC_WORK_EDIT_BAT_ADD,FUNC_WORK_EDIT_BAT_MOD,FUNC_WORK_EDIT_BAT_COPY,FUNC_WORK_EDIT_BAT_DEL,FUNC_WORK_EDIT_CHECK,FUNC_WORK_EDIT_CAL,FUNC_WORK_INPUT,FUNC_WORK_INPUT_VIEW,FUNC_WORK_INPUT_MB,FUNC_WORK_RYBD,FUNC_WORK_RYBD_rylt,FUNC_WORK_RYBD_ryDZ,FUNC_WORK_STAT,FUNC_WORK_STAT_JDCX,FUNC_WORK_STAT_QUERY,FUNC_WORK_STAT_QUERYSEC,FUNC_WORK_STAT_simple,FUNC_WORK_REPO,FUNC_WORK_REPO_DJb,FUNC_WORK_REPO_xxb,FUNC_WORK_HMCE,FUNC_WORK_SEND,FUNC_WORK_RECV,FUNC_WORK_EIDT_SCJP,FUNC_UNITCARD,FUNC_UNITCARD_EDIT,FUNC_UNITCARD_SEND,FUNC_UNITCARD_RECV,FUNC_DEPT_NEW_UNIT,FUNC_DEPT_NEW_DEPT,FUNC_DEPT_NEW_STATION,FUNC_DEPT_MOD,FUNC_PAYREFORM,FUNC_SALY,FUNC_APPROVE_A001,FUNC_APPROVE_A002,FUNC_APPROVE_A003,FUNC_APPROVE_A021,FUNC_APPROVE_A022,FUNC_APPROVE_A023,FUNC_APPROVE_A024,SYST_REPT,FUNC_SALY_MANAGER_XCXX,FUNC_SALY_MANAGER_XCXX_CX,FUNC_SALY_MANAGER_XCXX_TJ,FUNC_SALY_MANAGER_XCXX_EDIT,FUNC_LTAlert,',
    '(''A001'',''A002'',''A003'',''A021'',''A022'',''A023'',''A024'',''C001'',''C902'')')
insert into SM_User_Privileges(UserName,D_Priv,D_Priv4,OperPriv,TYPE_PRIV,T_Priv,T_Priv2,T_Priv3,T_Priv4)
    values('WANG',',0102,010201,010202,010203,010204,',',0102,010201,010202,010203,010204,',
    ',FUNC_WORK,FUNC_WORK_EDIT,FUNC_WORK_EDIT_ADD,FUNC_WORK_INPUT,FUNC_WORK_STAT,FUNC_WORK_STAT_JDCX,FUNC_WORK_REPO,FUNC_SALY_MANAGER_XCXX,FUNC_SALY_MANAGER_XCXX_CX,',
    '(''A002'',''A024'',''C001'')','(''A001'',''A004'',''A025'',''A030'',''A055'',''A058'')',
    '(''A001'',''A004'',''A025'',''A030'')','(''A001'',''A004'',''A025'',''A030'')','(''A004'')')
