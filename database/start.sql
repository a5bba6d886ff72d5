-- The wage businesses and what they compute.
insert into Gz_businessType(BusinessID,BusinessName,Type) values(1,'正常晋升','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(2,'职务变动','UB')
-- Not of type UB, so not offered: the wage set of those who left their post before retirement has no amounts.
insert into Gz_businessType(BusinessID,BusinessName,Type) values(3,'离岗退养','')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(4,'转正定级','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(9,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(10,'工作调动','UB')
insert into Gz_businessType(BusinessID,BusinessName,Type) values(11,'工作调动','UB')

insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'1、正常晋升工资','A001',100,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'2、正常晋升工资','A002',200,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'3、正常晋升工资','A021',300,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'4、离退休费调整','A003',400,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(3,'5、离岗退养工资调整','A022',500,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'6、公益性岗位工资调整','A023',600,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'7、公益性岗位工资调整','A024',700,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'8、级别晋升工资','A001',800,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(2,'01、职务变动','A001',1100,'A055,A058,A007,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(1,'9、运动员年度升档','A002',900,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(2,'02、岗位变动','A002',1200,'A055,A058,A030,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(2,'03、技术等级变动','A021',1300,'A055,A058,A013,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(4,'04、转正定级','A001',1400,'A055,A058,A007,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(4,'05、转正定级','A002',1500,'A055,A058,A030,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(4,'06、转正定级','A021',1600,'A055,A058,A013,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(4,'07、学徒熟练期满半年工资','A002',1700,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(4,'08、学徒熟练期满半年工资','A021',1800,'A055,A058,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(9,'12、工作调动人员工资确定','A001',2500,'A055,A058,A007,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(10,'10、工作调动人员工资确定','A021',1000,'A055,A058,A013,')
insert into GZ_BusinessItem(BusinessID,BIName,Typeid,AccountID,SetidList) values(11,'10、工作调动人员工资确定','A002',1900,'A055,A058,A030,')
update GZ_BusinessItem set UnitType='C001',UserNameList='SA,',LimitExpr='',SF_List='',TaxSF_List='',HMCList='',
    CardpadList='',TJBList='',DJb_List='',InitLoad='ROWPAD',datamode=1,overstate=1,Editstatus=1,menuVisible='1'

-- Their rosters, statistics tables and forms, by the numbers of forms.txt.
update GZ_BusinessItem set HMCList='302,301,',TJBList='402,401,',DJb_List='201,101,' where Typeid='A001'
update GZ_BusinessItem set HMCList='303,301,',TJBList='402,',DJb_List='202,101,' where Typeid='A002'
update GZ_BusinessItem set HMCList='304,301,',TJBList='402,',DJb_List='203,101,' where Typeid='A021'
update GZ_BusinessItem set HMCList='305,308,',TJBList='402,',DJb_List='204,102,' where Typeid='A003'
update GZ_BusinessItem set HMCList='308,',DJb_List='102,' where Typeid='A022'
update GZ_BusinessItem set HMCList='306,308,',TJBList='402,',DJb_List='205,102,' where Typeid in('A023','A024')
update GZ_BusinessItem set HMCList='307,301,',DJb_List='206,101,' where BIName='9、运动员年度升档'
update GZ_BusinessItem set HMCList='303,307,301,',DJb_List='202,206,101,' where BusinessID=11

-- Cards on which their persons are worked on and looked at, by the numbers of cards.txt.
update GZ_BusinessItem set CardpadList='21,1,' where Typeid='A001'
update GZ_BusinessItem set CardpadList='22,2,' where Typeid='A002'
update GZ_BusinessItem set CardpadList='23,3,' where Typeid='A003'
update GZ_BusinessItem set CardpadList='24,4,' where Typeid='A021'
update GZ_BusinessItem set CardpadList='26,6,' where Typeid='A023'
update GZ_BusinessItem set CardpadList='27,7,' where Typeid='A024'
update GZ_BusinessItem set CardpadList='5,' where Typeid='A022'

-- What the businesses compute, and who is due. Of several assessments in a year the last one holds.
-- Civil servants with two years as competent or better since their last step, and a further step in their grade. A
-- grade that has been due since a year before comes first. Whose grade the standards lack is found too, and told so.
update GZ_BusinessItem set SF_List='F1,S1,F4,',LimitExpr=replace('SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE
    (A001A001.B0110+A001A001.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A001 o,A058A001 w
    WHERE left(o.Status,1)=1 AND left(w.Status,1)=1 AND w.B0110+w.A0100=o.B0110+o.A0100 AND w.E5806<>''''
    AND isnull((SELECT max(isnull(CASE w.E5804 WHEN 1 THEN s.dc02 WHEN 2 THEN s.dc03 WHEN 3 THEN s.dc04 WHEN 4 THEN s.dc05
    WHEN 5 THEN s.dc06 WHEN 6 THEN s.dc07 WHEN 7 THEN s.dc08 WHEN 8 THEN s.dc09 WHEN 9 THEN s.dc10 WHEN 10 THEN s.dc11
    WHEN 11 THEN s.dc12 WHEN 12 THEN s.dc13 WHEN 13 THEN s.dc14 END,0)) FROM tjGwy_zwgz_new s WHERE s.jb=w.E5806),1)>0
    AND (SELECT CASE count(*) WHEN 2 THEN max(t.Passed) END FROM
    (SELECT TOP 2 #passed# AND year(k.A2510)>=o.E5507 ORDER BY k.A2510) t)
    <=isnull((SELECT CASE count(*) WHEN 5 THEN
    max(CASE WHEN t.Passed<year(dateadd(month,-1,w.E5845)) THEN year(dateadd(month,-1,w.E5845)) ELSE t.Passed END) END FROM
    (SELECT TOP 5 #passed# AND year(k.A2510)>=o.E5504 AND EXISTS (SELECT 1 FROM A007A001 p,tjGwy_zwjb l
    WHERE left(p.Status,1)=1 AND p.B0110+p.A0100=o.B0110+o.A0100 AND l.zw=p.A0724 AND w.E5806>l.zgjb)
    ORDER BY k.A2510) t),9999)))',
    '#passed#','year(k.A2510) Passed FROM A025A001 k WHERE k.B0110+k.A0100=o.B0110+o.A0100
    AND k.A2520 IN (''11'',''12'',''21'',''22'') AND year(k.A2510)<year(getdate())
    AND NOT EXISTS (SELECT 1 FROM A025A001 j WHERE j.B0110+j.A0100=k.B0110+k.A0100 AND year(j.A2510)=year(k.A2510)
    AND (j.A2510>k.A2510 OR j.A2510=k.A2510 AND j.ID>k.ID))')
    where BIName='1、正常晋升工资'
-- Civil servants with five such years since their last grade, below the highest grade of their post. A step that has
-- been due since a year before comes first.
update GZ_BusinessItem set SF_List='F2,S1,F4,',LimitExpr=replace('SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE
    (A001A001.B0110+A001A001.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A001 o,A058A001 w,A007A001 p,tjGwy_zwjb l
    WHERE left(o.Status,1)=1 AND left(w.Status,1)=1 AND left(p.Status,1)=1 AND w.B0110+w.A0100=o.B0110+o.A0100
    AND p.B0110+p.A0100=o.B0110+o.A0100 AND l.zw=p.A0724 AND w.E5806>l.zgjb
    AND (SELECT CASE count(*) WHEN 5 THEN max(t.Passed) END FROM
    (SELECT TOP 5 #passed# AND year(k.A2510)>=o.E5504 ORDER BY k.A2510) t)
    <=isnull((SELECT CASE count(*) WHEN 2 THEN
    max(CASE WHEN t.Passed<year(dateadd(month,-1,w.E5845)) THEN year(dateadd(month,-1,w.E5845)) ELSE t.Passed END) END FROM
    (SELECT TOP 2 #passed# AND year(k.A2510)>=o.E5507 AND EXISTS (SELECT 1 FROM tjGwy_zwgz_new s WHERE s.jb=w.E5806
    AND CASE w.E5804 WHEN 1 THEN s.dc02 WHEN 2 THEN s.dc03 WHEN 3 THEN s.dc04 WHEN 4 THEN s.dc05 WHEN 5 THEN s.dc06
    WHEN 6 THEN s.dc07 WHEN 7 THEN s.dc08 WHEN 8 THEN s.dc09 WHEN 9 THEN s.dc10 WHEN 10 THEN s.dc11 WHEN 11 THEN s.dc12
    WHEN 12 THEN s.dc13 WHEN 13 THEN s.dc14 END>0) ORDER BY k.A2510) t),9999)))',
    '#passed#','year(k.A2510) Passed FROM A025A001 k WHERE k.B0110+k.A0100=o.B0110+o.A0100
    AND k.A2520 IN (''11'',''12'',''21'',''22'') AND year(k.A2510)<year(getdate())
    AND NOT EXISTS (SELECT 1 FROM A025A001 j WHERE j.B0110+j.A0100=k.B0110+k.A0100 AND year(j.A2510)=year(k.A2510)
    AND (j.A2510>k.A2510 OR j.A2510=k.A2510 AND j.ID>k.ID))')
    where BIName='8、级别晋升工资'
-- After a new post is entered in the business.
update GZ_BusinessItem set SF_List='F3,S1,S2,S3,F4,' where BIName='01、职务变动'
-- Staff of institutions with a passed year since their last scale, below the highest one.
update GZ_BusinessItem set SF_List='F21,S21,S22,F22,',LimitExpr='SELECT A001A002.B0110+A001A002.A0100 FROM A001A002 WHERE
    (A001A002.B0110+A001A002.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A002 o,A058A002 w,A025A002 k
    WHERE left(o.Status,1)=1 AND left(w.Status,1)=1 AND w.B0110+w.A0100=o.B0110+o.A0100
    AND k.B0110+k.A0100=o.B0110+o.A0100 AND o.A5510 IN (21,22,23,24)
    AND w.I5808<CASE left(w.C5806,1) WHEN 3 THEN 40 ELSE 65 END
    AND year(k.A2510)>=o.E5507 AND year(k.A2510)<year(getdate()) AND k.A2520 IN (''11'',''12'',''21'',''22'')
    AND NOT EXISTS (SELECT 1 FROM A025A002 j WHERE j.B0110+j.A0100=k.B0110+k.A0100 AND year(j.A2510)=year(k.A2510)
    AND (j.A2510>k.A2510 OR j.A2510=k.A2510 AND j.ID>k.ID))))'
    where BIName='2、正常晋升工资'
-- Organ workers with two passed years since their last step, and a further step in their technical grade.
update GZ_BusinessItem set SF_List='F11,S11,F12,',LimitExpr='SELECT A001A021.B0110+A001A021.A0100 FROM A001A021 WHERE
    (A001A021.B0110+A001A021.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A021 o,A058A021 w,A013A021 t
    WHERE left(o.Status,1)=1 AND left(w.Status,1)=1 AND left(t.Status,1)=1 AND w.B0110+w.A0100=o.B0110+o.A0100
    AND t.B0110+t.A0100=o.B0110+o.A0100 AND t.A1305<>''''
    AND isnull((SELECT max(isnull(CASE w.E5808 WHEN 1 THEN s.dc02 WHEN 2 THEN s.dc03 WHEN 3 THEN s.dc04 WHEN 4 THEN s.dc05
    WHEN 5 THEN s.dc06 WHEN 6 THEN s.dc07 WHEN 7 THEN s.dc08 WHEN 8 THEN s.dc09 WHEN 9 THEN s.dc10 WHEN 10 THEN s.dc11
    WHEN 11 THEN s.dc12 WHEN 12 THEN s.dc13 WHEN 13 THEN s.dc14 WHEN 14 THEN s.dc15 WHEN 15 THEN s.dc16 WHEN 16 THEN s.dc17
    WHEN 17 THEN s.dc18 WHEN 18 THEN s.dc19 END,0)) FROM tjJggr_gwgz_new s
    WHERE s.jb=CASE t.A1305 WHEN 6 THEN 205 ELSE 205-t.A1305 END),1)>0
    AND (SELECT count(DISTINCT year(k.A2510)) FROM A025A021 k WHERE k.B0110+k.A0100=o.B0110+o.A0100
    AND k.A2520 IN (''11'',''12'',''21'',''22'') AND year(k.A2510)>=o.E5507 AND year(k.A2510)<year(getdate())
    AND NOT EXISTS (SELECT 1 FROM A025A021 j WHERE j.B0110+j.A0100=k.B0110+k.A0100 AND year(j.A2510)=year(k.A2510)
    AND (j.A2510>k.A2510 OR j.A2510=k.A2510 AND j.ID>k.ID)))>=2))'
    where BIName='3、正常晋升工资'

-- Athletes with a passed year since their last step, below the highest one.
update GZ_BusinessItem set SF_List='F23,',LimitExpr='SELECT A001A002.B0110+A001A002.A0100 FROM A001A002 WHERE
    (A001A002.B0110+A001A002.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A002 o,A058A002 w,A025A002 k
    WHERE left(o.Status,1)=1 AND left(w.Status,1)=1 AND w.B0110+w.A0100=o.B0110+o.A0100
    AND k.B0110+k.A0100=o.B0110+o.A0100 AND o.A5510 IN (51,52) AND w.I5817<20
    AND year(k.A2510)>=o.E5507 AND year(k.A2510)<year(getdate()) AND k.A2520 IN (''11'',''12'',''21'',''22'')
    AND NOT EXISTS (SELECT 1 FROM A025A002 j WHERE j.B0110+j.A0100=k.B0110+k.A0100 AND year(j.A2510)=year(k.A2510)
    AND (j.A2510>k.A2510 OR j.A2510=k.A2510 AND j.ID>k.ID))))'
    where BIName='9、运动员年度升档'
-- After a new post or technical grade is entered in the business.
update GZ_BusinessItem set SF_List='F24,F26,S21,S22,F22,' where BIName='02、岗位变动'
update GZ_BusinessItem set SF_List='F14,S11,F12,' where BIName='03、技术等级变动'
-- Whose probation is over. Who has no education on record is found too, and told what is missing. Workers get the wage
-- after their first six months before.
update GZ_BusinessItem set SF_List='F5,S1,S2,S3,F4,',LimitExpr='SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE
    (A001A001.B0110+A001A001.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A001 o INNER JOIN A001A001 a ON
    a.B0110=o.B0110 AND a.A0100=o.A0100 LEFT JOIN A004A001 e ON e.B0110=o.B0110 AND e.A0100=o.A0100 AND left(e.Status,1)=1
    WHERE left(o.Status,1)=1 AND EXISTS (SELECT 1 FROM Probations p WHERE p.Kind=o.A5510
    AND p.XLCODE=isnull(nullif(left(e.A0405,2),''''),p.XLCODE) AND dateadd(month,p.MONTHS,a.A0141)<=getdate())))'
    where BIName='04、转正定级'
update GZ_BusinessItem set SF_List='F25,F26,S21,S22,F22,',LimitExpr='SELECT A001A002.B0110+A001A002.A0100 FROM A001A002 WHERE
    (A001A002.B0110+A001A002.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A002 o INNER JOIN A001A002 a ON
    a.B0110=o.B0110 AND a.A0100=o.A0100 LEFT JOIN A004A002 e ON e.B0110=o.B0110 AND e.A0100=o.A0100 AND left(e.Status,1)=1
    WHERE left(o.Status,1)=1 AND o.A5510 NOT IN (SELECT Kind FROM StaffKinds WHERE Later<>'''')
    AND EXISTS (SELECT 1 FROM Probations p WHERE p.Kind=o.A5510
    AND p.XLCODE=isnull(nullif(left(e.A0405,2),''''),p.XLCODE) AND dateadd(month,p.MONTHS,a.A0141)<=getdate())))'
    where BIName='05、转正定级'
update GZ_BusinessItem set SF_List='F13,S11,F12,',LimitExpr='SELECT A001A021.B0110+A001A021.A0100 FROM A001A021 WHERE
    (A001A021.B0110+A001A021.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A021 o INNER JOIN A001A021 a ON
    a.B0110=o.B0110 AND a.A0100=o.A0100 LEFT JOIN A004A021 e ON e.B0110=o.B0110 AND e.A0100=o.A0100 AND left(e.Status,1)=1
    WHERE left(o.Status,1)=1 AND o.A5510 NOT IN (SELECT Kind FROM StaffKinds WHERE Later<>'''')
    AND EXISTS (SELECT 1 FROM Probations p WHERE p.Kind=o.A5510
    AND p.XLCODE=isnull(nullif(left(e.A0405,2),''''),p.XLCODE) AND dateadd(month,p.MONTHS,a.A0141)<=getdate())))'
    where BIName='06、转正定级'
-- Workers who have learnt for six months earn more until they are confirmed.
update GZ_BusinessItem set SF_List='F28,',LimitExpr='SELECT A001A002.B0110+A001A002.A0100 FROM A001A002 WHERE
    (A001A002.B0110+A001A002.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A002 o INNER JOIN A001A002 a ON
    a.B0110=o.B0110 AND a.A0100=o.A0100 INNER JOIN StaffKinds k ON k.Kind=o.A5510 AND k.Later<>''''
    WHERE left(o.Status,1)=1 AND dateadd(month,k.FirstMonths,a.A0141)<=getdate()))'
    where BIName='07、学徒熟练期满半年工资'
update GZ_BusinessItem set SF_List='F16,',LimitExpr='SELECT A001A021.B0110+A001A021.A0100 FROM A001A021 WHERE
    (A001A021.B0110+A001A021.A0100 IN (SELECT o.B0110+o.A0100 FROM A055A021 o INNER JOIN A001A021 a ON
    a.B0110=o.B0110 AND a.A0100=o.A0100 INNER JOIN StaffKinds k ON k.Kind=o.A5510 AND k.Later<>''''
    WHERE left(o.Status,1)=1 AND dateadd(month,k.FirstMonths,a.A0141)<=getdate()))'
    where BIName='08、学徒熟练期满半年工资'

-- The wages of who comes from elsewhere are worked out before, year by year.
update GZ_BusinessItem set SF_List='F6,' where BusinessID=9
update GZ_BusinessItem set SF_List='F15,' where BusinessID=10
update GZ_BusinessItem set SF_List='F27,' where BusinessID=11

-- After the new amounts are entered in the business.
update GZ_BusinessItem set SF_List='F31,' where Typeid='A003'
update GZ_BusinessItem set SF_List='F32,' where Typeid in ('A023','A024')

-- What an approval compares with the calculation. An ordinary rise changes no allowance.
insert into GZ_SendScheme(BusinessID,accountid,BIName,Fields,sets) select BusinessID,AccountID,BIName,
    case Typeid when 'A001' then 'A055.A5510,A055.A5515,A058.E5803,A058.E5804,A058.E5805,A058.E5806,A058.C5804,A058.E5881'
                when 'A021' then 'A055.A5510,A058.E5808,A058.E5811,A058.I5807,A058.C5804,A058.E5881'
                when 'A002' then 'A055.A5510,A058.C5806,A058.I5807,A058.I5808,A058.I5809,A058.C5804,A058.E5881'
                else 'A055.A5510,A055.A5515' end+
    case when BIName like '%运动员%' then ',A058.I5817,A058.I5818,A058.I5819,A058.C5877' else '' end+
    case when BIName like '%晋升%'
         then ',A058.C5801,A058.C5852,A058.C5865,A058.C5866,A058.C5868,A058.C5869,A058.C5877' else '' end,
    SetidList from GZ_BusinessItem

-- Catalogue of wage standards.
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('DDIR0A1','DDIR0A','国家标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A1','DDIR0A1','机关公务员工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A2','DDIR0A1','机关工人工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A3','DDIR0A1','事业单位工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A4','DDIR0A1','其他人员工资标准',0)
insert into ST_Dir(DirID,PDirID,DirName,DirLevel) values('SSTD0A5','DDIR0A1','套改结果',0)
insert into ST_Set(StID,StMemo,StType,StmIDGroup,FormulaIDGroup) values('SSTD0A1','职务工资和级别工资','1','1,2,3,4,5,6,7,8,9','1,2,3,4,5,6')
insert into ST_Set(StID,StMemo,StType,StmIDGroup,FormulaIDGroup) values('SSTD0A2','岗位工资','1','11,12,13,14,15,16','11,12,13,14,15,16')
insert into ST_Set(StID,StMemo,StType,StmIDGroup,FormulaIDGroup) values('SSTD0A3','岗位工资和薪级工资','1','21,22,23,24,25,26,27,28,30,31,32,33','21,22,23,24,25,26,27,28')
insert into ST_Set(StID,StMemo,StType,StmIDGroup,FormulaIDGroup) values('SSTD0A4','离退休费和公益性岗位工资','1','','31,32')
insert into ST_Set(StID,StMemo,StType,StmIDGroup,FormulaIDGroup) values('SSTD0A5','2006年套改后的工资变动和工资','1','','9,19,29')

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
    where typeid in('A001','A002','A021','A022','A023','A024')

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
