-- Types of the wage businesses, which stand in businesses.txt.
insert into Gz_businessType(BusinessID,BusinessName,Type) values(1,'正常晋升','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(2,'职务变动','UB')
-- Not of type UB, so not offered: the wage set of those who left their post before retirement has no amounts.
insert into Gz_businessType(BusinessID,BusinessName,Type) values(3,'离岗退养','')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(4,'转正定级','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(5,'调整工资标准','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(9,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(10,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(11,'工作调动','UB')

-- Catalogue of wage standards. What stands in each set says formulas.txt.
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('DDIR0A1','DDIR0A','国家标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A1','DDIR0A1','机关公务员工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A2','DDIR0A1','机关工人工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A3','DDIR0A1','事业单位工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A4','DDIR0A1','其他人员工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A5','DDIR0A1','套改结果',0)
insert into ST_Set(StID,StMemo,StType) values('SSTD0A1','职务工资和级别工资','1')
insert into ST_Set(StID,StMemo,StType) values('SSTD0A2','岗位工资','1')
insert into ST_Set(StID,StMemo,StType) values('SSTD0A3','岗位工资和薪级工资','1')
insert into ST_Set(StID,StMemo,StType) values('SSTD0A4','离退休费和公益性岗位工资','1')
insert into ST_Set(StID,StMemo,StType) values('SSTD0A5','2006年套改后的工资变动和工资','1')

insert into TJTGFilter(FName,TypeID) values('TGFilter','A001')
insert into TJTGFilter(FName,TypeID) values('TGFilter','A003')
insert into TJTGFilter(FName,TypeID) values('TGFilterN','A001')
insert into TJTGFilter(FName,TypeID) values('TGFilterN','A003')

insert into sr_tkp_relation(relationsetid,typeid,relationfield) select 'A001',typeid,fieldname from sr_builtitem
    where setid='A001' and fieldname in('E0122','M9021')
insert into sr_tkp_relation(relationsetid,typeid,relationfield) select 'A001',typeid,'B0110' from sr_unittype where typeidtype='0'

-- Who retires when, by kind of staff. Women from deputy division head or senior title on retire like men.
insert into sr_retirestaff(typeid,ordersame,staff,limitexpr) values('A001',1,'高级','#$%&.B0110+#$%&.A0100 in
    (select B0110+A0100 from A007A001 where left(Status,1)=''1'' and A0724 between ''01'' and ''08'')')
insert into sr_retirestaff(typeid,ordersame,staff,limitexpr) values('A002',1,'高级','#$%&.B0110+#$%&.A0100 in
    (select B0110+A0100 from A030A002 where left(Status,1)=''1''
    and (C3008 between ''101'' and ''106'' or C3008 between ''201'' and ''207''))')
insert into sr_retirestaff(typeid,ordersame,staff,limitexpr) values('A002',2,'工人','#$%&.B0110+#$%&.A0100 in
    (select B0110+A0100 from A030A002 where left(Status,1)=''1'' and left(C3008,1)=''3'')')
insert into sr_retirestaff(typeid,ordersame,staff,limitexpr) select typeid,9,
    case when typeid in('A021','A023','A024') then '工人' else '干部' end,'1=1' from sr_unittype
    where typeidtype='0' and typeid<>'A003'

-- Totals that follow from field to field, and from persons to their units.
update sr_builtitem set formula='A058.E5803+A058.E5805+A058.E5831' where setid='A058' and typeid='A001'
    and fieldname='C5804'
update sr_builtitem set formula='A058.I5807+A058.I5809+A058.I5818+A058.I5819+A058.E5831'
    where setid='A058' and typeid='A002' and fieldname='C5804'
update sr_builtitem set formula='A058.I5807+A058.E5811+A058.E5831' where setid='A058' and typeid='A021'
    and fieldname='C5804'
insert into sr_linkage values('C001','B006','D0602','count','','A001','A0101')
insert into sr_linkage values('C001','B006','D0603','count','A001','A001','A0101')
insert into sr_linkage values('C001','B006','D0604','sum','','A058','C5804')
insert into sr_linkage values('C001','B007','D0702','count','','A001','A0101')
insert into sr_linkage values('C001','B007','D0703','sum','','A058','C5804')
