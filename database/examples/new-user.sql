-- Adds a user. Put the name in place of ZHANG, the real name, units, categories and rights below, and run the file:
--
--   suitedb run FOLDER standard new-user.sql
--
-- It prints the first password; the user changes it in Paydesk. Who has forgotten it gets another one by the first line
-- alone, and exec DropLogin 'ZHANG' keeps somebody out.
exec NewPassword 'ZHANG'

insert into SM_UserId(UserName,Manager,RealName) values('ZHANG',0,'张华')

-- The units and departments that the user may see; the tree shows the others in grey.
select * into dep_ZHANG from sr_department
update dep_ZHANG set privilege='0' where code not in ('01')

-- D_Priv: the same units and departments. TYPE_PRIV: categories of persons and units (sr_unittype). OperPriv: here
-- wages, and new, changed and moved units and departments.
insert into SM_User_Privileges(UserName,D_Priv,TYPE_PRIV,OperPriv) values('ZHANG',',01,','(''A001'',''A021'',''C001'')',
    ',FUNC_SALY,FUNC_DEPT_NEW_UNIT,FUNC_DEPT_NEW_DEPT,FUNC_DEPT_MOD,FUNC_DEPT_MOVE,')

-- The wage businesses of these categories.
update GZ_BusinessItem set UserNameList=UserNameList+'ZHANG,' where Typeid in ('A001','A021')
