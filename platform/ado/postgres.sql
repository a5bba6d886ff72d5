-- The server's part of the layer, in a schema of its own. Users can't make functions or own tables: what one makes
-- never runs with another's rights.
-- The role, "standard" or "calculation", stands in the database itself too.
create table suite.databases(name text primary key,schema text unique,working bool,role text);
-- The calculation database finds some tables in the standard one. Which, the description of an installation says.
create function suite.is_shared(t text) returns bool language sql immutable as $$ select false $$;
-- Which tables of the standard database are closed says the description as well: who but administrators writes them,
-- columns that everybody writes, and those that list units.
create function suite.guard_of(t text) returns text[] language sql immutable as $$ select null::text[] $$;
-- Tables that only those write who have one of some functions, or a business: a pattern of the functions' names.
create function suite.functions_for(t text) returns text language sql immutable as $$ select null::text $$;
create table suite.files(name text primary key,content bytea,mark text generated always as (md5(content)) stored);
create table suite.owners(name text primary key,owner bigint);
-- Codes of units that the present transaction changes: new ones have no former, lost ones no present code.
create table suite.moves(tx xid8,former text,present text);
-- The transaction that wrote a table last.
create table suite.writes(relation regclass primary key,tx xid8);

create function suite.stored_name(t text) returns text language sql immutable as
 $$ select case when octet_length(t)<64 then lower(t) else '~'||md5(lower(t)) end $$;
create function suite.stored_type(t text) returns text language sql immutable as $$ select case
 when t ~ '^(n?varchar|n?char)\(\d+\)$' or t='text' then 'text'
 when t ~ '^numeric\(\d+,\d+\)$' then t
 when t='int' then 'integer' when t in ('smallint','bigint','real') then t when t='float' then 'float8'
 when t='money' then 'numeric(19,4)' when t='bit' then 'smallint' when t='datetime' then 'timestamp(0)'
 when t='image' or t ~ '^varbinary\(\d+\)$' then 'bytea' end $$;

-- values
create function suite.no_date(d timestamp) returns timestamp language plpgsql immutable as
 $$ begin raise exception '日期超出了范围' using errcode='22008'; end $$;
create function suite.date_fits(d timestamp) returns timestamp language sql immutable as
 $$ select case when d<'1753-01-01' or d>='10000-01-01' then suite.no_date(d) else d end $$;
create function suite.no_date(t text) returns timestamp language plpgsql immutable as
 $$ begin raise exception '“%”不是日期',t using errcode='22007'; end $$;
create function suite.no_number(t text) returns numeric language plpgsql immutable as
 $$ begin raise exception '“%”不是数字',t using errcode='22018'; end $$;
create function suite.date(t text) returns timestamp language sql stable as $$ select case
 when t is null then null when t ~ '^(19|20)\d\d-\d\d-\d\d$' then t::timestamp -- nearly all, and quickly
 when btrim(t)='' then timestamp '1900-01-01'
 when btrim(t) ~ '^\d{4}$' then suite.date_fits((btrim(t)||'-01-01')::timestamp)
 when btrim(t) ~ ('^(\d{8}|\d{4}(-\d{1,2}-|\.\d{1,2}\.|/\d{1,2}/)\d{1,2}|\d{1,2}(-\d{1,2}-|\.\d{1,2}\.|/\d{1,2}/)\d{4})'||
  '([ T]+\d{1,2}:\d{1,2}(:\d{1,2}(\.\d+)?)?)?$')
 then suite.date_fits(date_trunc('second',regexp_replace(btrim(t),'^(\d+)\.(\d+)\.','\1-\2-')::timestamp)) else suite.no_date(t) end $$;
create function suite.date(n numeric) returns timestamp language sql immutable as
 $$ select suite.date_fits(case when abs(n)<3000000 then (timestamp '1900-01-01'+n::float8*interval '1 day')::timestamp(0) when n is not null then timestamp '10000-01-01' end) $$;
create function suite.number(t text) returns numeric language sql immutable as $$ select case
 when t<>'' and translate(t,'0123456789','')='' then t::numeric
 when t ~ '^ *[-+]?(\d+\.?\d*|\.\d+)([eE][-+]?\d{1,3})? *$' then t::numeric when btrim(t)='' then 0 end $$;
create function suite.strict_number(t text) returns numeric language sql immutable as
 $$ select case when t is null then null else coalesce(suite.number(t),suite.no_number(t)) end $$;
create function suite.whole(t text) returns numeric language sql immutable as
 $$ select case when t is null then null when t ~ '^ *[-+]?\d+ *$' then t::numeric when btrim(t)='' then 0 else suite.no_number(t) end $$;
create function suite.tiny(n numeric) returns smallint language sql immutable as
 $$ select case when trunc(n) between 0 and 255 then trunc(n)::smallint when n is not null then (trunc(n)*1000000)::smallint end $$;
create function suite.tiny(t text) returns smallint language sql immutable as $$ select suite.tiny(suite.whole(t)) $$;
create function suite.bit(n numeric) returns smallint language sql immutable as
 $$ select case when n<>0 then 1::smallint when n=0 then 0::smallint end $$;
create function suite.bit(t text,lenient bool) returns smallint language sql immutable as $$ select case
 when lower(btrim(t))='true' then 1::smallint when lower(btrim(t))='false' then 0::smallint
 when lenient then suite.bit(suite.number(t)) else suite.bit(suite.strict_number(t)) end $$;
create function suite.shown(n numeric) returns text language sql immutable as $$ select trim_scale(n)::text $$;
create function suite.shown(d timestamp) returns text language sql stable as $$ select replace(d::timestamp(0)::text,' 00:00:00','') $$;
create function suite.text(b bytea) returns text language plpgsql immutable as
 $$ begin return convert_from(b,'UTF8'); exception when data_exception then return null; end $$;
create function suite.charindex(sought text,t text) returns int language sql immutable as
 $$ select case when sought='' then 0 else strpos(lower(t),lower(sought)) end $$;
create function suite.replace(t text,sought text,given text) returns text language sql immutable as $$ select case
 when sought='' or strpos(lower(t),lower(sought))=0 then t||left(sought||given,0)
 else regexp_replace(t,regexp_replace(sought,'([\\.^$*+?(){}|\[\]])','\\\1','g'),replace(given,'\','\\'),'gi') end $$;
create function suite.pattern(p text) returns text language plpgsql immutable as $$
declare out text:='^'; c text; i int:=1; e int; begin
 while i<=length(p) loop c:=substr(p,i,1); e:=0;
  if c='[' then e:=strpos(substr(p,i+2),']'); end if;
  if c='%' then out:=out||'.*'; elsif c='_' then out:=out||'.';
  elsif e>0 then out:=out||'['||regexp_replace(substr(p,i+1,e),'([\\\[])','\\\1','g')||']'; i:=i+e+1;
  else out:=out||regexp_replace(c,'([\\.^$*+?(){}|\[\]])','\\\1'); end if;
  i:=i+1; end loop;
 return out||' *$'; end $$;
create function suite.is_like(t text,p text) returns bool language sql immutable as $$ select case
 when strpos(p,'[')=0 and right(p,1) not in (' ','_') then rtrim(t) ilike p escape '' else t ~* suite.pattern(p) end $$;
create function suite.dateadd(n bigint,d timestamp) returns timestamp language sql immutable as
 $$ select suite.date_fits(case when abs(n)<120000 then d+make_interval(months=>n::int) when n is not null and d is not null then timestamp '10000-01-01' end) $$;
create function suite.datediff(a timestamp,b timestamp) returns int language sql immutable as
 $$ select ((extract(year from b)-extract(year from a))*12+extract(month from b)-extract(month from a))::int $$;
create function suite.getdate() returns timestamp language sql volatile as
 $$ select coalesce(nullif(current_setting('suite.time',true),'')::timestamp,clock_timestamp()::timestamp(0)) $$;
create function suite.newid() returns text language sql volatile as $$ select '{'||upper(gen_random_uuid()::text)||'}' $$;

-- which tables there are
create function suite.is_open(s text) returns bool language sql stable as
 $$ select coalesce((select role='calculation' from suite.databases where schema=s),false) $$;
create function suite.lent_relation(t text) returns regclass language plpgsql stable as $$ begin
 return (select to_regclass(quote_ident(schema)||'.'||quote_ident(suite.stored_name(t))) from suite.databases where role='standard'); end $$;
-- Asked all the time: without a query of its own it becomes part of the one that asks.
create function suite.relation(s text,t text) returns regclass language sql stable as $$ select coalesce(
 to_regclass(case when t like '##%' then 'tempdb' when t like '#%' then 'pg_temp' else quote_ident(s) end||'.'||quote_ident(suite.stored_name(t))),
 case when suite.is_shared(t) and suite.is_open(s) then suite.lent_relation(t) end) $$;
create function suite.relation_at(s text,path text) returns regclass language plpgsql stable as $$
declare part text[]; parts text[]:='{}'; begin
 for part in select regexp_matches(path,'\s*(?:\[((?:[^\]]|\]\])*)\]|"([^"]*)"|([^.\[\]"]*))\s*(?:\.|$)','g') loop
  parts:=parts||coalesce(replace(part[1],']]',']'),part[2],btrim(part[3])); end loop;
 if parts[cardinality(parts)]='' then parts:=parts[:cardinality(parts)-1]; end if;
 if cardinality(parts)>2 and parts[1]<>'' then s:=lower(parts[1]); end if;
 return suite.relation(s,parts[cardinality(parts)]); end $$;
create function suite.object_id(s text,path text) returns bigint language sql stable as $$ select suite.relation_at(s,path)::oid::bigint $$;
create function suite.note(r regclass) returns text language sql stable as $$ select obj_description(r,'pg_class') $$;
create function suite.columns_of(r regclass) returns table("name" text,"type" text) language sql stable as
 $$ select split_part(l,E'\t',1),split_part(l,E'\t',2) from unnest((string_to_array(split_part(suite.note(r),E'\n\n',1),E'\n'))[2:]) l $$;
create function suite.col_length(s text,path text,col text) returns int language sql stable as $$ select case
 when "type"='datetime' then 8 when strpos("type",'(')>0 then substring("type" from '\((\d+)')::int
 when "type"='int' then 10 when "type"='smallint' then 5 when "type"='bigint' then 19 when "type"='money' then 19
 when "type" in ('text','image') then 2147483647 else 1 end
 from suite.columns_of(suite.relation_at(s,path)) where lower("name")=lower(col) limit 1 $$;
create function suite.is_table(id bigint) returns int language sql stable as
 $$ select (relkind='r')::int from pg_class where oid=id::oid $$;
-- Each name is taken from its note once, however often a condition names it.
create function suite.objects(s text) returns table("name" text,"id" bigint,"xtype" text) language sql stable as $$
 select split_part(o.title,E'\n',1),o.id,o.kind from (select left(d.description,129) title,c.oid::bigint id,case c.relkind when 'v' then 'V' else 'U' end kind
 from (select to_regnamespace(quote_ident(s)) place,false is_lent union all
  select to_regnamespace(quote_ident(schema)),true from suite.databases where role='standard' and suite.is_open(s)) p
 join pg_class c on c.relnamespace=p.place and c.relkind in ('r','v') and (not p.is_lent or suite.is_shared(c.relname) and to_regclass(quote_ident(s)||'.'||quote_ident(c.relname)) is null)
 left join pg_description d on d.objoid=c.oid and d.classoid='pg_class'::regclass and d.objsubid=0 offset 0) o
 union all select rpad(split_part(suite.note(c.oid),E'\n',1),128,'_'),c.oid::bigint,'U'
 from pg_class c where s='tempdb' and c.relnamespace=pg_my_temp_schema() and c.relkind='r' $$;
create function suite.columns(s text) returns table("name" text,"id" bigint) language sql stable as
 $$ select k."name",o."id" from suite.objects(s) o,suite.columns_of(o."id"::oid) k $$;
create function suite.tables(s text) returns table("table_name" text) language sql stable as
 $$ select "name" from suite.objects(s) where s<>'tempdb' union all select "name" from suite.objects('tempdb') where "name" like '##%' $$;
create function suite.same(tables oid[],widths int[]) returns void language plpgsql stable as $$ begin
 for i in 1..cardinality(tables) loop
  if (select relnatts from pg_class where oid=tables[i]) is distinct from widths[i] then raise exception 'outdated' using errcode='TS001'; end if;
 end loop; end $$;

-- A text that stays the same until somebody writes one of the tables. Who writes them himself gets another each time.
create function suite.note_table(r oid) returns void language plpgsql security definer as
 $$ begin update suite.writes set tx=pg_current_xact_id() where relation=r; end $$;
-- A setting of the transaction knows which tables it has noted: that is much quicker than a look into the table.
create function suite.note_write() returns trigger language plpgsql as $$
declare noted text:=coalesce(current_setting('suite.noted',true),''); begin
 if strpos(noted,' '||tg_relid||' ')=0 then
  perform suite.note_table(tg_relid),set_config('suite.noted',noted||' '||tg_relid||' ',true); end if;
 return null; end $$;
create function suite.version_of(s text,tables text[]) returns text language sql volatile as $$
 select string_agg(coalesce(w.relation::oid||'.'||w.tx,gen_random_uuid()::text),' ' order by t) from unnest(tables) t
 left join suite.writes w on w.relation=suite.relation(s,t) and w.tx is distinct from pg_current_xact_id_if_assigned() $$;

-- who may change what
create function suite.is_administrator() returns bool language sql stable as
 $$ select session_user=suite.office()||'.sa' or current_setting('is_superuser')='on' $$;
-- Running businesses work on copies of persons: in the calculation database everybody may make and drop tables. In the
-- standard database officers only make what stands beside a set, also where the other one finds it, and widen sets of
-- units. A work table belongs to its user, whichever database he names beside it.
create function suite.is_foreign(t text) returns bool language sql stable as
 $$ select coalesce(not has_table_privilege(session_user,suite.relation('tempdb',t),'insert'),false) $$;
create function suite.require_change(s text,t text,allowed text) returns void language plpgsql stable as $$ begin
 if s='tempdb' and not suite.is_foreign(t) or suite.is_administrator() then return; end if;
 if suite.is_name(t) and (suite.is_open(s) and not suite.is_shared(t) and suite.guard_of(t) is null or t ~* allowed) and suite.may_write(suite.functions_for(t)) then return; end if;
 raise exception '不能改变表“%”',t using errcode='42501'; end $$;

-- A table's note has a line for each name.
create function suite.line(title text) returns text language plpgsql immutable as $$ begin
 if title ~ '[\x01-\x1f]' then raise exception '名称不对' using errcode='42602'; end if; return title; end $$;
-- Programs put names of columns into their statements, so what others read gets plain ones from officers.
create function suite.column_line(s text,title text,declared text) returns text language plpgsql stable as $$ begin
 if suite.stored_type(declared) is null or s<>'tempdb' and not suite.is_name(title) and not suite.is_administrator() then
  raise exception '名称不对' using errcode='42602'; end if;
 return E'\n'||suite.line(title)||E'\t'||declared; end $$;
-- Officers read and write each table. That stands at the table itself, where none of them can take it back. Work tables
-- tell a program whom to change, so others only read them, and so do all with those of a former year.
create function suite.let_in(s text,r regclass) returns void language plpgsql as $$ begin
 execute format(case when s='tempdb' or exists(select from suite.databases where schema=s and not working) then 'grant select on %1$s to %2$I;grant insert,update,delete on %1$s to %3$I'
  else 'grant select,insert,update,delete on %1$s to %2$I' end,r,suite.office(),session_user); end $$;
create function suite.given(value text,declared text) returns text language sql immutable as $$ select case
 when value='now' then ' default suite.getdate()'
 when value like '=%' then format(' default %L::%s',substr(value,2),suite.stored_type(declared)) else '' end $$;
create function suite.make_indexes(s text,r regclass) returns void language plpgsql as $$
declare cols text[]; id text:=''; folded bool:=suite.note(r) like E'%\t~%'; begin
 select array_agg(attname::text) into cols from pg_attribute where attrelid=r and attnum>0 and not attisdropped
  and (atttypid='text'::regtype or attname='id');
 if 'id'=any(cols) then id:=',id'; end if;
 if 'b0110'=any(cols) and 'a0100'=any(cols) then
  execute format(case when folded then 'create index on %s(b0110 bpchar_ops,a0100 bpchar_ops%s)'
   else 'create index on %s((lower(b0110)::bpchar),(lower(a0100)::bpchar)%s)' end,r,id);
  execute format('create index on %s '||case when suite.is_open(s) then 'using hash((%s::bpchar))' else '((%s::bpchar)%s)' end,
   r,case when folded then '(b0110||a0100)' else 'lower(b0110||a0100)' end,id);
 elsif 'b0110'=any(cols) then execute format('create index on %s((lower(b0110)::bpchar))',r); end if;
end $$;
create function suite.index_table(s text,t text) returns void language plpgsql security definer as $$
declare r regclass:=suite.relation(s,t); begin
 perform suite.require_change(s,t,'^(gz_|gz_cal_|kept_|basis_)[ab]\d{3}[a-z]\d{3}$');
 perform suite.make_indexes(s,r);
 if exists(select from pg_attribute where attrelid=r and attname='status' and atttypid='text'::regtype) then
  execute format('create statistics %I.%I on ("left"(status,1)) from %s',s,left('~s_'||suite.stored_name(t),63),r); end if;
 insert into suite.writes values(r,'0') on conflict do nothing;
 execute format('create trigger written after insert or update or delete or truncate on %s for each statement execute function suite.note_write()',r); end $$;
-- Persons are found and joined by their keys all the time, and those have digits only. So a table of persons takes them
-- as they are, without making small letters for each comparison, until somebody writes the first capital one. To others
-- it's another table then: it has one more column, though a dropped one.
create function suite.take_capitals(s text,t text) returns void language plpgsql security definer as $$
declare r regclass:=suite.relation(s,t); i regclass; had bool:=false; begin
 if not suite.may_write(suite.functions_for(t)) then return; end if;
 execute format('lock table %s',r);
 if not exists(select from pg_constraint where conrelid=r and conname='folded') then return; end if;
 execute format('alter table %s drop constraint folded,add "~" int',r);
 execute format('alter table %s drop "~"',r);
 execute format('comment on table %s is %L',r,replace(suite.note(r),E'\t~',''));
 for i in select indexrelid from pg_index x where indrelid=r and not exists(select from pg_constraint where conindid=x.indexrelid) loop
  execute format('drop index %s',i); had:=true; end loop;
 if had then perform suite.make_indexes(s,r); end if; end $$;
-- Answers what the catalogue would say about the new table.
create function suite.make_table(s text,t text,names text[],types text[],needed bool[],defaults text[],folds bool default true,out "id" oid,out "note" text)
 language plpgsql security definer as $$
declare columns text:=''; folded bool; is_copy bool:=suite.is_open(s) and t ~* '^(gz_|gz_cal_)?a\d{3}[a-z]\d{3}$'; begin
 note:=suite.line(t);
 perform suite.require_change(s,t,'^(gz_|gz_cal_|kept_|basis_)[ab]\d{3}[a-z]\d{3}$');
 folded:=folds and s<>'tempdb' and (select count(*)=2 from unnest(names,types) k(n,type) where lower(n) in ('b0110','a0100') and suite.stored_type(type)='text');
 for i in 1..cardinality(names) loop
  columns:=columns||case when i>1 then ',' else '' end||quote_ident(suite.stored_name(names[i]))||' '||suite.stored_type(types[i])||suite.given(defaults[i],types[i])||
   case when needed[i] then ' not null' else '' end;
  note:=note||suite.column_line(s,names[i],types[i])||case when folded and lower(names[i]) in ('b0110','a0100') then E'\t~' else '' end; end loop;
 if folded then columns:=columns||',constraint folded check(lower(b0110)=b0110 and lower(a0100)=a0100)'; end if;
 -- After a breakdown of the server no business runs, so the copies that it worked on may be gone. Each of their rows
 -- changes several times: with room beside it, the indexes needn't follow.
 -- A list of keys, of which there are many, needs no second table for long texts.
 execute format(case when s='tempdb' and types='{varchar(50)}' then 'create table %1$I.%2$I(); alter table %1$I.%2$I add %3$s,alter %4$I set storage plain'
  when is_copy then 'create unlogged table %I.%I(%s) with (fillfactor=60)' else 'create table %I.%I(%s)' end,s,suite.stored_name(t),columns,suite.stored_name(names[1]));
 execute format('comment on table %I.%I is %L',s,suite.stored_name(t),note);
 id:=to_regclass(format('%I.%I',s,suite.stored_name(t)));
 perform suite.let_in(s,id);
 -- Copies are filled anew for each business and asked by person: the planner needn't know the other columns.
 if is_copy then
  select string_agg(format('alter %I set statistics 0',attname),',') into columns from pg_attribute
   where attrelid=make_table.id and attnum>0 and attname not in ('b0110','a0100','id','status','status2');
  if columns<>'' then execute format('alter table %I.%I %s',s,suite.stored_name(t),columns); end if; end if;
 if exists(select from suite.databases where schema=s and role is not null) then
  perform suite.close_table(id,suite.guard_of(t)),suite.keep_onlookers_out(id,suite.functions_for(t)); end if; end $$;
create function suite.make_view(s text,t text,columns text,query text) returns void language plpgsql security definer as $$ begin
 perform suite.require_change(s,t,null);
 execute format('create view %I.%I as select 1 as n',s,suite.stored_name(t));
 perform suite.let_in(s,format('%I.%I',s,suite.stored_name(t))::regclass);
 execute format('comment on view %I.%I is %L',s,suite.stored_name(t),suite.line(t)||substr(columns,strpos(columns,E'\n'))||E'\n\n'||query); end $$;
create function suite.add_column(s text,t text,col text,declared text,needed bool,value text) returns void
 language plpgsql security definer as $$ begin
 perform suite.require_change(s,t,case when not needed and value is null then '^(gz_|gz_cal_|kept_)?b\d{3}[a-z]\d{3}$' end);
 begin execute format('alter table %s add column %I %s%s%s',suite.relation(s,t),suite.stored_name(col),suite.stored_type(declared),suite.given(value,declared),
  case when needed then ' not null' else '' end);
 exception when not_null_violation then raise exception '新增的列“%”必须允许为空，或者有默认值',col using errcode='42611'; end;
 execute format('comment on table %s is %L',suite.relation(s,t),suite.note(suite.relation(s,t))||suite.column_line(s,col,declared)); end $$;
-- Keys are compared at the end of a statement, since an update may pass through equal ones. Work tables are filled
-- often, and quicker with a plain index: for such an update loosen_own() puts the other kind in its place.
create function suite.key_of(r regclass,title text,cols text[]) returns void language plpgsql as $$
declare c text; parts text:=''; texts bool:=false; isText bool; begin
 foreach c in array cols loop
  select atttypid='text'::regtype into isText from pg_attribute where attrelid=r and attname=suite.stored_name(c);
  if isText is null then raise exception '没有列“%”',c using errcode='42703'; end if;
  texts:=texts or isText;
  parts:=parts||case when parts='' then '' else ',' end||format(case when isText then '(lower(%I)::bpchar) with =' else '%I with =' end,suite.stored_name(c));
 end loop;
 if (select relpersistence='t' or relnamespace='tempdb'::regnamespace from pg_class where oid=r) then
  execute format('create unique index on %s(%s)',r,replace(parts,' with =','')); return; end if;
 if texts then execute format('alter table %s add exclude using btree (%s) deferrable',r,parts);
 else execute format('alter table %s add unique (%s) deferrable',r,replace(parts,' with =','')); end if;
 execute format('comment on constraint %I on %s is %L',(select conname from pg_constraint where conrelid=r order by oid desc limit 1),
  r,suite.line(title)||E'\n'||array_to_string(cols,E'\n')); end $$;
create function suite.add_key(s text,t text,title text,cols text[]) returns void language plpgsql security definer as $$ begin
 perform suite.require_change(s,t,null); perform suite.key_of(suite.relation(s,t),title,cols);
 -- Work tables are read as a whole, unless they have a key: then somebody asks them by person.
 -- What they say of each changes, and with room beside it the indexes needn't follow.
 if s='tempdb' and array(select suite.stored_name(c) from unnest(cols) c)@>'{b0110,a0100}' then
  execute format('create index on %1$s using hash((lower(b0110||a0100)::bpchar)); alter table %1$s set (fillfactor=50)',suite.relation(s,t)); end if; end $$;
create function suite.add_own_key(s text,t text,title text,cols text[]) returns void language plpgsql as
 $$ begin perform suite.key_of(suite.relation(s,t),title,cols); end $$;
create function suite.loosen_own(t text) returns void language plpgsql as $$ declare i record; begin
 for i in select indexrelid::regclass "name",indrelid::regclass "of",(select string_agg(pg_get_indexdef(indexrelid,n,false)||' with =',',' order by n)
  from generate_series(1,indnatts) n) parts from pg_index where indrelid=t::regclass and indisunique loop
  execute format('drop index %s; alter table %s add exclude using btree (%s) deferrable',i."name",i."of",i.parts); end loop; end $$;
create function suite.loosen_table(t text) returns void language plpgsql security definer as
 $$ begin if t like '"tempdb".%' then perform suite.loosen_own(t); end if; end $$;
create function suite.drop(s text,t text) returns void language plpgsql security definer as $$
declare r regclass:=suite.relation(s,t); begin
 perform suite.require_change(s,t,null);
 delete from suite.writes where relation=r;
 execute format(case when (select relkind from pg_class where oid=r)='v' then 'drop view %s' else 'drop table %s' end,r);
 if s='tempdb' then delete from suite.owners o where o.name=suite.stored_name(t); end if; end $$;
create function suite.analyze_own(t text) returns void language plpgsql as
 $$ begin if to_regclass(t) is not null then execute 'analyze '||to_regclass(t); end if; end $$;
create function suite.analyze_table(t text) returns void language plpgsql security definer as
 $$ begin perform suite.analyze_own(t); end $$;

-- Work tables go with the connection that made them, and "mine" are there. The look at all locks is dear, so it's only
-- taken where the own one of another connection is free.
create function suite.sweep(mine bigint[]) returns void language plpgsql security definer as $$
declare gone text; begin
 if not exists(select from suite.owners o where o.owner<>all(mine) and case when pg_try_advisory_lock_shared(o.owner) then pg_advisory_unlock_shared(o.owner) end) then return; end if;
 for gone in select o.name from suite.owners o where not exists(select from pg_locks l where l.locktype='advisory'
  and l.database=(select oid from pg_database where datname=current_database()) and l.objsubid=1
  and l.classid=(o.owner>>32)::oid and l.objid=(o.owner&4294967295)::oid) for update skip locked loop
  execute format('drop %s if exists tempdb.%I cascade',case when exists(select from pg_class where relkind='v' and relname=gone
   and relnamespace='tempdb'::regnamespace) then 'view' else 'table' end,gone);
  delete from suite.owners o where o.name=gone; end loop; end $$;
create function suite.is_alone() returns bool language sql security definer as $$ select not exists(select from pg_locks l where l.locktype='advisory'
 and l.database=(select oid from pg_database where datname=current_database()) and l.objsubid=1 and l.pid<>pg_backend_pid()) $$;
-- Before a connection makes or changes a table: whose name it has may have ended. The look at all locks is dear.
create function suite.sweep(t text,me bigint) returns void language plpgsql security definer as $$ begin
 if exists(select from suite.owners o where o.name=suite.stored_name(t) and o.owner<>me) then perform suite.sweep(array[me]); end if; end $$;
create function suite.own(t text,me bigint) returns void language plpgsql security definer as $$ begin
 perform suite.sweep(t,me);
 insert into suite.owners values(suite.stored_name(t),me) on conflict(name) do update set owner=excluded.owner where not suite.is_foreign(t); end $$;

create function suite.is_name(t text) returns bool language sql immutable as $$ select t ~ '^(\w|[^\x01-\x7f])+$' $$;
create function suite.make_database(d text,working bool) returns void language plpgsql security definer as $$ begin
 if not suite.is_administrator() then raise exception '只有管理员可以建立数据库' using errcode='42501'; end if;
 if not suite.is_name(d) or lower(d) ~ '^(pg_|suite$|public$|information_schema$)' then raise exception '数据库不能叫“%”',d using errcode='42602'; end if;
 execute format('create schema %I',lower(d));
 execute format('grant usage on schema %I to %I',lower(d),suite.office());
 insert into suite.databases(name,schema,working) values(d,lower(d),working); end $$;

-- logins
create function suite.has_login(u text) returns bool language sql stable security definer as
 $$ select exists(select from pg_roles where rolname=suite.office()||'.'||lower(u)) $$;
create function suite.store_login(u text,verifier text) returns void language plpgsql security definer as $$
declare r text:=suite.office()||'.'||lower(u); begin
 if not suite.is_administrator() and session_user<>r then raise exception '只有管理员可以这样做' using errcode='42501'; end if;
 if verifier !~ '^SCRAM-SHA-256\$' or not suite.is_name(u) or octet_length(r)>63 then raise exception '用户名太长或不对' using errcode='42602'; end if;
 if suite.has_login(u) then execute format('alter role %I password %L',r,verifier);
 else execute format('create role %I login password %L in role %I',r,verifier,suite.office()); end if; end $$;
create function suite.take_work_tables(u text) returns void language plpgsql security definer as $$ begin
 if suite.is_administrator() then execute format('revoke all on all tables in schema tempdb from %I',suite.office()||'.'||lower(u)); end if; end $$;
create function suite.remove_login(u text) returns void language plpgsql security definer as $$ begin
 if not suite.is_administrator() or lower(u)='sa' then raise exception '只有管理员可以这样做' using errcode='42501'; end if;
 perform suite.take_work_tables(u);
 execute format('drop role %I',suite.office()||'.'||lower(u)); end $$;

-- Closed tables are written by administrators, and by who has the right that a table names. Others change only its
-- free columns. Who may change codes of units (dept) changes them everywhere, and nothing else: what he wrote is
-- compared before the commit. The tables without a schema are those of the standard database, which watch() tells.
set local check_function_bodies=off;
create function suite.user_name() returns text language sql stable as $$ select substr(session_user::text,length(suite.office())+2) $$;
-- His own rights and those of his groups.
create function suite.own_rights() returns table(functions text,units text) language sql stable as $$
 select operpriv,d_priv from sm_user_privileges where lower(username)::bpchar=any(suite.user_name()::bpchar||
  array(select lower(usergroup_name)::bpchar from sm_usergroup where lower(username)::bpchar=suite.user_name()::bpchar)) $$;
create function suite.has_right(wanted text) returns bool language plpgsql stable as
 $$ begin return wanted<>'' and exists(select from suite.own_rights() where functions ~* ('(^|\W)'||wanted)); end $$;
create function suite.refuse_others() returns trigger language plpgsql as $$ begin
 if suite.is_administrator() or suite.has_right(tg_argv[0]) then return null; end if;
 raise exception '不能修改“%”',tg_table_name using errcode='42501'; end $$;
create function suite.refuse_changes() returns trigger language plpgsql set extra_float_digits=1 as $$ begin
 if suite.is_administrator() or to_jsonb(old)-string_to_array(tg_argv[1],',')=to_jsonb(new)-string_to_array(tg_argv[1],',')
  or suite.has_right(tg_argv[0]) or suite.has_right('FUNC_DEPT_') then return new; end if;
 raise exception '不能修改“%”',tg_table_name using errcode='42501'; end $$;
create function suite.may_write(needed text) returns bool language plpgsql stable as $$ begin
 if needed is null or suite.is_administrator() then return true; end if;
 return exists(select from suite.own_rights() where functions ~* ('(^|\W)'||needed))
  or exists(select from gz_businessitem where strpos(','||lower(translate(usernamelist,' ',''))||',',','||suite.user_name()||',')>0); end $$;
-- Once a statement, since some write everybody's rows. Others write one person at a time: his own rights mostly tell, and soonest.
create function suite.refuse_onlookers() returns trigger language plpgsql as $$
declare u bpchar:=suite.user_name(); begin
 if suite.is_administrator() then return null; end if;
 if exists(select from sm_user_privileges where lower(username)::bpchar=u and operpriv ~* ('(^|\W)'||tg_argv[0])) then return null; end if;
 if suite.may_write(tg_argv[0]) then return null; end if;
 raise exception '不能修改“%”',tg_table_name using errcode='42501'; end $$;
create function suite.keep_onlookers_out(r regclass,functions text) returns void language plpgsql as $$ begin
 if functions is null then return; end if;
 execute format('create trigger onlookers before insert or update or delete or truncate on %s for each statement execute function suite.refuse_onlookers(%L)',r,functions); end $$;
-- Somebody's own units, those of his groups and all below. Without a list nobody meant to limit him.
create function suite.has_unit(code text) returns bool language plpgsql stable as $$ begin
 return (select coalesce(bool_or(upper(btrim(units)) in ('','TRUE') or exists(select from generate_series(1,length(code)) n
  where strpos(','||translate(units,' ()''','')||',',','||left(code,n)||',')>0)),count(*)>0) from suite.own_rights()); end $$;
-- The code of another one's unit would bring the rights on it. So everybody moves his own, and before the rights follow:
-- from then on, and once something was compared with them, the codes stay. Who has them compared early can't take back what he showed.
create function suite.note_move() returns trigger language plpgsql security definer as $$
declare me xid8:=pg_current_xact_id(); o text:=old.code; n text:=new.code; begin
 if (o,old.pptr) is not distinct from (n,new.pptr) or suite.is_administrator() then return null; end if;
 if not exists(select from suite.moves where tx=me) then delete from suite.moves; end if;
 if exists(select from suite.moves where tx=me and former='') then
  raise exception '不能再改变机构“%”的编码',coalesce(o,n) using errcode='42501'; end if;
 -- Moved on within the transaction; another one may have taken its code, though.
 if (select count(*) from sr_department where lower(code)::bpchar=lower(o)::bpchar)=(o is not distinct from n)::int then
  update suite.moves set present=n where tx=me and present=o;
  if found then return null; end if; end if;
 if o is not null and not suite.has_unit(o) then raise exception '不能改变机构“%”的编码',o using errcode='42501'; end if;
 insert into suite.moves values(me,o,n);
 return null; end $$;
create function suite.moved_codes() returns table(former text,present text) language sql stable as
 $$ select former,present from suite.moves where tx=pg_current_xact_id_if_assigned() and former is distinct from present $$;
-- Who has a unit has all whose codes begin with its own, so a new code begins no other one's.
create function suite.settle_codes() returns void language plpgsql as $$
declare me xid8:=pg_current_xact_id(); taken text; begin
 if exists(select from suite.moves where tx=me and former='') then return; end if;
 select code into taken from sr_department where code not in (select present from suite.moved_codes() where present is not null)
  and exists(select from generate_series(1,length(code)-1) n where left(code,n) in (select present from suite.moved_codes())) limit 1;
 if found then raise exception '新编码与机构“%”的编码冲突',taken using errcode='42501'; end if;
 insert into suite.moves values(me,'',''); end $$;
create function suite.note_rights() returns trigger language plpgsql security definer as $$ begin
 if not suite.is_administrator() then perform suite.settle_codes(); end if;
 return null; end $$;
-- Units go with their codes. New ones, and those that come to another place, belong to who has what stands above them;
-- at the top, to who makes them.
create function suite.units_follow(o text,n text,is_maker bool) returns bool language plpgsql stable as $$
declare a text[]:=string_to_array(translate(o,' ()''',''),','); b text[]:=string_to_array(n,','); c text; above text; begin
 if o is not distinct from n then return true; end if;
 if btrim(coalesce(o,''))='' or n is null or n !~ '^,([^, ()'']+,)*$' then return false; end if;
 foreach c in array a loop
  if c<>'' and c<>all(b) and not exists(select from suite.moved_codes() where former=c) then return false; end if; end loop;
 foreach c in array b loop
  continue when c='' or c=any(a) and not exists(select from suite.moved_codes() where former=c);
  select pptr into above from sr_department where code=c;
  if c !~ '^[!-~]+$' or not exists(select from suite.moved_codes() where present=c and (former=any(a) or above=any(b) or above='UN' and is_maker)) then
   return false; end if; end loop;
 return true; end $$;
-- A text in quotation marks names a unit only beside a column of units: a wage grade may have the same code.
create function suite.names_unit(before text,after text) returns bool language plpgsql stable as $$
declare col text:=(select string_agg(btrim(fieldname),'|') from sr_sourceitem where codeid in ('UN','UM','U1','U2')); begin
 col:='\m('||concat_ws('|','b0110|e0122|m9021',col,case when before||after ~* 'department\M|\mdep_' then 'code|pptr' end)||')\M';
 return before ~* (col||'["\])\s]*(,\s*n?''[^'']*''[)\s]*)?((=|<>|!=|\m(not\s+)?like\M)[(\s]*|\m(not\s+)?in\s*\(\s*(n?''[^'']*''\s*,\s*)*)n?$')
  or after ~* ('^\s*(=|<>|!=)\s*((isnull|ltrim|rtrim|upper)\s*\(\s*)*[][\w."#$%&]*'||col); end $$;
-- In a right, who is gone names nobody, and where he was left out, those who took his persons may be.
create function suite.text_follows(o text,n text,is_right bool) returns bool language plpgsql stable as $$
declare a text[]:=string_to_array(ltrim(o,'~'),''''); b text[]:=string_to_array(ltrim(n,'~'),''''); code text; below text; c text; begin
 if o is not distinct from n then return true; end if;
 if o is null or n is null or cardinality(a)<>cardinality(b) then return false; end if;
 for i in 1..cardinality(a) loop
  continue when a[i]=b[i];
  if i%2=1 or not suite.names_unit(array_to_string(a[:i-1],''''),array_to_string(a[i+1:],'''')) then return false; end if;
  code:=btrim(rtrim(a[i],'%')); below:=case when a[i] like '%\%' then '%' else '' end;
  select present into c from suite.moved_codes() where former=code;
  if not found or b[i]<>coalesce(c,'-')||below and not (c is null and b[i] ~ '^\w+%?$' and (not is_right
   or array_to_string(a[:i-1],'''') ~* '(<>|!=|\mnot\s+in\s*\([^()]*|\mnot\s+like)\s*n?$')) then return false; end if; end loop;
 return true; end $$;
-- Forms lie as texts among binary values.
create function suite.texts_of(r jsonb) returns table(col text,said text) language sql stable as $$
 select k,case when starts_with(v,'\x') then coalesce(suite.text(decode(substr(v,3),'hex')),v) else v end from jsonb_each_text(r) j(k,v) $$;
create function suite.refuse_gains() returns trigger language plpgsql security definer set bytea_output=hex set extra_float_digits=1 as $$
declare me text:=suite.user_name(); is_right bool:=tg_argv[2]<>''; is_maker bool; is_marked bool; k record; begin
 if suite.has_right(tg_argv[0]) then return null; end if;
 perform suite.settle_codes();
 if is_right then is_maker:=lower(new.username)=me or exists(select from sm_usergroup where lower(username)=me and lower(usergroup_name)=lower(new.username)); end if;
 for k in select a.col,a.said o,b.said n from suite.texts_of(to_jsonb(old)-string_to_array(tg_argv[1],',')) a
  join suite.texts_of(to_jsonb(new)) b on a.col=b.col and a.said is distinct from b.said loop
  -- On its way a text carries a mark.
  if k.n like '~%' then execute format('select exists(select from %s where %I::text ~ ''^(~|\\x7e)'')',tg_relid::regclass,k.col) into is_marked; end if;
  if is_marked or not (case when k.col=any(string_to_array(tg_argv[2],',')) then suite.units_follow(k.o,k.n,is_maker)
   else suite.text_follows(k.o,k.n,is_right) end) then raise exception '不能修改“%”',tg_table_name using errcode='42501'; end if; end loop;
 return null; end $$;
create function suite.close_table(r regclass,guard text[]) returns void language plpgsql as $$ begin
 if guard is null then return; end if;
 execute format('create trigger closed before insert or delete or truncate on %s for each statement execute function suite.refuse_others(%L)',r,guard[1]);
 execute format('create trigger closed_rows before update on %s for each row execute function suite.refuse_changes(%L,%L,%L)',r,guard[1],guard[2],guard[3]);
 execute format('create constraint trigger gains after update on %s deferrable initially deferred for each row
  when (old is distinct from new and not suite.is_administrator()) execute function suite.refuse_gains(%L,%L,%L)',r,guard[1],guard[2],guard[3]); end $$;

create function suite.watch() returns void language plpgsql as $$
declare s text:=(select schema from suite.databases where role='standard'); f regprocedure; begin
 for f in select oid from pg_proc where pronamespace='suite'::regnamespace and proconfig is not null loop
  execute format('alter function %s set search_path=pg_catalog,suite,%I,pg_temp',f,s); end loop;
 execute format('create trigger moves after insert or delete or update of code,pptr on %I.sr_department for each row execute function suite.note_move()',s);
 execute format('create trigger rights after update of d_priv,d_priv4 on %I.sm_user_privileges execute function suite.note_rights()',s); end $$;

-- Each function finds names and reads texts by itself, whatever its caller has set: a type of his own called "text" could
-- shorten his name to another one's. And it belongs to whom nobody can log in as.
do $$ declare f record; begin
 for f in select p.oid::regprocedure r,p.prosecdef,p.prorettype,p.proname,l.lanname from pg_proc p join pg_language l on l.oid=p.prolang where p.pronamespace='suite'::regnamespace
  and not exists(select from pg_depend d where d.objid=p.oid and d.deptype='e') loop
  if f.prosecdef or f.lanname='plpgsql' then
   execute format('alter function %s set search_path=pg_catalog,suite,pg_temp',f.r);
   execute format('alter function %s set standard_conforming_strings=on',f.r); end if;
  -- Nobody hangs them on a table of his own.
  if f.prorettype='trigger'::regtype then execute format('revoke execute on function %s from public',f.r); end if;
  execute format('alter function %s owner to %I',f.r,case when f.proname in ('store_login','remove_login') then 'suite_keeper' else 'suite_owner' end);
 end loop;
 execute format('grant usage on schema suite to %I,suite_keeper,suite_owner',suite.office());
 execute format('grant select on all tables in schema suite to %I,suite_keeper',suite.office());
 execute format('grant create on database %I to suite_owner',current_database()); end $$;
alter table suite.databases owner to suite_owner;
alter table suite.owners owner to suite_owner;
alter table suite.moves owner to suite_owner;
alter table suite.writes owner to suite_owner;
revoke all on schema public from public;
-- One office doesn't see the users of another.
revoke select on pg_roles,pg_user,pg_group,pg_auth_members,pg_stat_activity from public;
grant select on pg_roles to suite_owner,suite_keeper;
revoke usage on language plpgsql,sql from public;
grant usage on language plpgsql,sql to suite_owner,suite_keeper;
select suite.make_database('master',false);
select suite.make_database('tempdb',true);
