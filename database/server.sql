-- An installation on a database server: what its databases share, and what only some may write.

-- Running businesses read units with their sets, users, dictionary, codes, kinds of staff, standards, forms and business items
-- from the standard database, where they are guarded. On a folder refreshSharedTables() copies the same ones.
create or replace function suite.is_shared(t text) returns bool language sql immutable as $$ select
 lower(t) ~ '^(b\d{3}[a-z]\d{3}$|sr_|dep_|codeview_|sm_user|sm_wage_|st_|zz_|tj|rpt_|mb_)' and lower(t) not in ('sr_pno','sr_cx','sr_send_precept')
 or lower(t) in ('gz_businessitem','gz_businesstype','gz_sendscheme','gz_initpd','staffkinds','probations') $$;
-- Rights and groups of users, dictionary, standards, formulas, forms, and what an approval compares. Officers choose how a
-- business begins.
create or replace function suite.guard_of(t text) returns text[] language sql immutable as $$ select case
 when lower(t)='sm_user_privileges' then '{"","","d_priv,d_priv4"}'::text[]
 when lower(t)='gz_businessitem' then '{"",initload,""}'
 when lower(t)='gz_sendscheme' then '{"",biname,""}'
 when lower(t) ~ '^(rpt_|mb_)' then '{SYST_TMPT,"",""}'
 when lower(t) ~ '^(dep_|sr_department$)' then '{FUNC_DEPT_,"",""}'
 when lower(t) ~ '^(sm_user|sr_(built|code|source|unittype|retire|tkp_relation)|st_|zz_|tj|gz_business|suiteinfo)' then '{"","",""}' end $$;
-- Persons and their wages are changed by who has one of these functions, or a wage business. So are the packages that bring
-- them: when a program ended before their approval, the next one takes back what came with them.
create or replace function suite.functions_for(t text) returns text language sql immutable as $$ select case
 when lower(t) ~ '^(((gz_|gz_cal_|kept_|basis_|view_|gt_)?a\d{3}|amedia)[a-z]\d{3}(_all)?|gz_(former(unit|code)|(sent|received)(package|person))|sr_pno)$'
 then 'FUNC_(WORK_(EDIT|RYBD|RECV)|SALY\M|SALY_MANAGER_XCXX_EDIT|PAYREFORM|APPROVE_|DEPT_)' end $$;
--after
select suite.watch();
