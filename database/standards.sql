-- The standards file of an installation: wage amounts and reform results for the transfer of persons. They are written
-- from the standard database; only the codes stand here alone.

-- From which state of the database it was written
create table Written(Mark varchar(50))

create table Sm_Wage_Business_Code(codeid varchar(20), code varchar(20), Business_codeId varchar(20),
    business_code varchar(20), Description varchar(100), primary key(codeid,code))
create table sm_wage_fieldname_codeid(FieldName varchar(30), codeid varchar(20), Business_CodeId varchar(20),
    primary key(FieldName))
create table SM_WAGE_JG_GWY_JB_GZBZ(JB varchar(2), DC varchar(2), JBGZ int, primary key(JB,DC))
create table SM_WAGE_JG_GWY_TGB(ZW varchar(2), TGNX varchar(2), RZNX varchar(2), JBDC varchar(4),
    primary key(ZW,TGNX,RZNX))
create table SM_WAGE_JG_GWY_ZW_GZBZ(ZW varchar(2), LDZW varchar(2), ZWGZ int, primary key(ZW,LDZW))
create table SM_WAGE_JG_JSGR_GW_GZBZ(JSDJ varchar(2), DC varchar(2), GWGZ int, primary key(JSDJ,DC))
create table SM_WAGE_JG_JSGR_JSDJ_GZBZ(JSDJ varchar(2), JSDJ_GZ int, primary key(JSDJ))
create table SM_WAGE_JG_JSGR_TGB(JSDJ varchar(2), TGNX varchar(2), RZNX varchar(2), DC varchar(2),
    primary key(JSDJ,TGNX,RZNX))
create table SM_WAGE_JG_PTGR_GW_GZBZ(DC varchar(2), GWGZ int, primary key(DC))
create table SM_WAGE_JG_PTGR_TGB(TGNX varchar(2), DC varchar(2), primary key(TGNX))
create table SM_WAGE_SY_JSGR_GW_GZBZ(GWDJ varchar(2), DJGZ int, Geologic int, primary key(GWDJ))
create table SM_WAGE_SY_JSGR_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
create table SM_WAGE_SY_JSGR_XJ_GZBZ(XJ varchar(2), XJGZ int, primary key(XJ))
create table SM_WAGE_SY_PTGR_TGB(TGNX varchar(2), RZNX varchar(2), XJ varchar(2), primary key(TGNX,RZNX))
create table SM_WAGE_SY_PTGR_XJ_GZBZ(XJ varchar(2), XJGZ int, primary key(XJ))
create table SM_WAGE_SY_XZGL_GW_GZBZ(GWDJ varchar(2), DJGZ int, Geologic int, primary key(GWDJ))
create table SM_WAGE_SY_XZGL_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
create table SM_WAGE_SY_XZGLANDZYJS_XJ_GZBZ(XJ varchar(2), XJGZ int, primary key(XJ))
create table SM_WAGE_SY_ZYJS_GW_GZBZ(GWDJ varchar(2), DJGZ int, Geologic int, primary key(GWDJ))
create table SM_WAGE_SY_ZYJS_TGB(GWDJ varchar(2), TGNX varchar(2), RZNX varchar(2), XJ varchar(2),
    primary key(GWDJ,TGNX,RZNX))
-- FIRSTMONEY: the wage of a worker in his first six months
create table SM_WAGE_SYQ_INFO(XLCODE varchar(4), TYPEID varchar(20), SYQMONEY int, FIRSTMONEY int, MONTHS int, ZW varchar(2), JB varchar(2),
    DC varchar(2), GWDJ varchar(2), XJ varchar(2), primary key(XLCODE,TYPEID))
