/**
 * PostgreSQL keeps the plan of a statement in a function. Planning takes several times longer than looking up a
 * document, because it examines every index of the table.
 */
export const functionStatements: readonly string[] = [
  // One call for all references, because each call takes about as long as a lookup. With the limit, the planner must use
  // the primary key for each reference, and cannot read the whole table for a join.
  defineFunction(
    'find_documents(jsonb)',
    'stable',
    `select document.* from jsonb_array_elements($1) ref, lateral (
       select * from document where collection = ref->>'collection' and id = ref->>'id' limit 1) document`,
  ),
  // Arguments: documents, counters, idempotency keys, new jobs, and the ids of completed jobs. A document without data
  // is deleted.
  defineFunction(
    'apply_writes(jsonb, jsonb, jsonb, jsonb, bigint[])',
    'volatile',
    `with input as (select * from jsonb_to_recordset($1) as (collection text, id text, data jsonb)),
       counters as (insert into counter select key, value::bigint from jsonb_each_text($2)
                      on conflict (name) do update set value = excluded.value),
       write_ids as (insert into written (id) select jsonb_array_elements_text($3)),
       jobs as (insert into job (name, argument, due)
                  select name, argument::jsonb, coalesce(due, now())
                    from jsonb_to_recordset($4) as (name text, argument text, due timestamptz)),
       completed_jobs as (delete from job where id = any($5)),
       -- One primary key lookup per row, so that the planner cannot choose a table scan.
       deleted as (delete from document where ctid = any(array(
                     select (select ctid from document where collection = input.collection and id = input.id)
                       from input where data is null))),
       upserted as (insert into document select *, nextval('version') from input where data is not null
                      on conflict (collection, id) do update set data = excluded.data, version = excluded.version
                    returning *)
     select * from upserted union all select *, nextval('version') from input where data is null`,
  ),
];

/** Without a table scan, because the plan stays when a table that was small has grown. */
function defineFunction(signature: string, properties: string, sql: string): string {
  return `create or replace function ${signature} returns setof document language plpgsql ${properties}
    set plan_cache_mode = force_generic_plan set enable_seqscan = off
    as $$ begin return query ${sql}; end $$`;
}
