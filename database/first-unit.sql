-- With what a new installation begins: its administrator, one unit and the count of persons. The office changes them,
-- so nobody gets them again later.
insert into SM_UserId(UserName,Manager,RealName) values('SA',0,'系统管理员')
insert into sr_pno(pNumber) values(1)
insert into sr_department(code,codeid,pptr,cptr,codelevel,description,shortname,dtype,flag,unitflag,privilege,spell)
    values('01','UN','UN','0',1,'本单位','本单位','C001','1','1','1','BDW')
insert into B001C001(B0110,ID,Status,Status2,B0105,D0103) values('01',100,'1000000000','','本单位','0')
insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag)
    values(1,'SA','A001','机关公务员','C001','机构','','','')
