-- An installation on a database server: these run before its tables come and after.

-- Running businesses read units with their sets, users, dictionary, codes, standards, forms and business items from the standard
-- database, where they are guarded. On a folder refreshSharedTables() copies the same ones.
create or replace function suite.is_shared(t text) returns bool language sql immutable as $$ select
 lower(t) ~ '^(b\d{3}[a-z]\d{3}$|sr_|dep_|sm_user|st_|zz_|tj|rpt_|mb_)' and lower(t) not in ('sr_pno','sr_cx','sr_send_precept')
 or lower(t) in ('gz_businessitem','gz_businesstype','gz_sendscheme','gz_initpd') $$;
--after
-- Rights and groups of users, dictionary, standards, formulas and forms. Officers choose how a business begins.
select suite.close_table(relname,case when relname ~ '^(rpt_|mb_)' then 'SYST_TMPT' else '' end,
  case relname when 'gz_businessitem' then 'initload' else '' end,
  case relname when 'sm_user_privileges' then 'd_priv,d_priv4,condition_priv' else '' end)
 from pg_class join suite.databases on role='standard' and relnamespace=to_regnamespace(quote_ident(schema))
 where relkind='r' and relname ~ '^(sm_user|sr_(built|code|source|unittype|retire|tkp_relation)|st_|zz_|tj|gz_business|rpt_|mb_|suiteinfo)';
select suite.close_rights();
