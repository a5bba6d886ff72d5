-- Takes an installation back to the version before: what came since then goes, what was mended since then is as it was.
drop table rs_groupname
drop view VIEW_A058A001_ALL
drop view SM_WAGE_SYQ_INFO
drop view Probations
drop view StaffKinds
drop view SM_WAGE_JG_PTGR_GW_GZBZ
drop view SM_WAGE_JG_JSGR_JSDJ_GZBZ
drop view ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE
create table ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE(JSDJ varchar(4), [2] int, [20] int, primary key(JSDJ))
insert into ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE select jb,dc01,djgz from tjJggr_gwgz_new where jb<'0205'
alter table tjJggr_gwgz_new drop column djgz
alter table A058A001 drop column M5824
alter table GZ_A058A001 drop column M5824
alter table GZ_CAL_A058A001 drop column M5824
alter table ST_Formula drop column Description
delete from sr_codeitem where codeid='XL' and code='061'
delete from sr_builtitem where setid='A058' and fieldname='M5824'
delete from GZ_BusinessItem where AccountID in (800,900) or BusinessID=5
delete from GZ_SendScheme where BusinessID=5
delete from Gz_businessType where BusinessID=5
update ST_Formula set Formula='# 旧的' where FormulaID in (1,2)
update ZZ_01_SYDW_GLRY_XJGZ set gzbz=1 where xj in ('01','02')
create table old_syq(rylb varchar(100), xl varchar(100), syqgz int)
insert into old_syq select * from zz_syq where syqgz>=600
drop table zz_syq
alter table old_syq rename to zz_syq
alter table ZZ_SYQ_POSITION drop column MONTHS
update sr_builtitem set formula='A058.I5807+A058.E5811' where setid='A058' and typeid='A021' and fieldname='C5804'
update A058A021 set C5804=ifnull(I5807,0)+ifnull(E5811,0) where ID>100
update A058A021 set C5804=null where ID=100
delete from ST_Formula where FormulaID=32
delete from rpt_class where rptcode=501
update GZ_BusinessItem set SF_List='F31,' where SF_List='F32,'
update SuiteInfo set Value='0' where Name='Version'
