-- Takes an installation back to the version before: what came since then goes, what was mended since then is as it was.
drop table rs_groupname
drop view VIEW_A058A001_ALL
alter table A058A001 drop column M5824
alter table GZ_A058A001 drop column M5824
alter table GZ_CAL_A058A001 drop column M5824
alter table ST_Formula drop column Description
delete from sr_codeitem where codeid='XL' and code='061'
delete from sr_builtitem where setid='A058' and fieldname='M5824'
delete from GZ_BusinessItem where BIName='8、级别晋升工资'
update ST_Formula set Formula='# 旧的' where FormulaID in (1,2)
update tjSy_xjgz set C=1 where Type='01' and XJ in ('01','02')
delete from zz_syq where syqgz<600
update SuiteInfo set Value='0' where Name='Version'
