-- Rows without which a program ends at its start.
insert into SM_UserId(UserName,Manager,RealName) values('SA',0,'系统管理员')
insert into sr_pno(pNumber) values(1)
insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag)
    values(1,'SA','A001','机关公务员','C001','机构','','','')

insert into Gz_businessType(BusinessID,BusinessName,Type) values(1,'正常晋升','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(9,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(10,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(11,'工作调动','UB')

insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'1、正常晋升工资','A001',100,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'2、正常晋升工资','A002',200,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'3、正常晋升工资','A021',300,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'4、离退休费调整','A003',400,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'5、离岗退养工资调整','A022',500,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'6、公益性岗位工资调整','A023',600,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'7、公益性岗位工资调整','A024',700,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(9,'12、工作调动人员工资确定','A001',2500,'A055,A058,A007,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(10,'10、工作调动人员工资确定','A021',1000,'A055,A058,A013,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(11,'10、工作调动人员工资确定','A002',1900,'A055,A058,A030,')
update GZ_BusinessItem set UnitType='C001',UserNameList='SA,',LimitExpr='',SF_List='',TaxSF_List='',HMCList='',
    CardpadList='',TJBList='',DJb_List='',InitLoad='ROWPAD',datamode=1,overstate=1,Editstatus=1,menuVisible='1'

insert into GZ_SendScheme(BusinessID,accountid,BIName,Fields,sets) select BusinessID,AccountID,BIName,
    case Typeid when 'A001' then 'A055.A5510,A055.A5515,A058.E5803,A058.E5804,A058.E5805,A058.E5806'
                when 'A021' then 'A055.A5510,A058.E5808,A058.E5811,A058.I5807'
                when 'A002' then 'A055.A5510,A058.C5806,A058.I5807,A058.I5808,A058.I5809'
                else 'A055.A5510,A055.A5515' end,SetidList from GZ_BusinessItem


insert into TJTGFilter(FName,TypeID) values('TGFilter','A001')
insert into TJTGFilter(FName,TypeID) values('TGFilter','A003')
insert into TJTGFilter(FName,TypeID) values('TGFilterN','A001')
insert into TJTGFilter(FName,TypeID) values('TGFilterN','A003')

insert into sr_tkp_relation(relationsetid,typeid,relationfield) select 'A001',typeid,fieldname from sr_builtitem
    where setid='A001' and fieldname in('E0122','M9021')
insert into sr_tkp_relation(relationsetid,typeid,relationfield) select 'A001',typeid,'B0110' from sr_unittype where typeidtype='0'
