import { fieldSql } from './field-sql.ts';

/** Supports a 'has' filter on an array field ordered by another field, such as a category's products by price. */
export interface ListIndex {
  collection: string;
  list: string;
  orderedBy: readonly string[];
}

export const listTable = ({ collection, list }: ListIndex) => `"${collection}.${list}"`;
export const listColumn = (field: string) => `"${field}"`;

/**
 * Returns the SQL for a side table with one row per array item, maintained by database triggers. A GIN index has no
 * order: to find the newest 50 products it would read the whole category, or all newer products of other categories.
 */
export function listIndexStatements(index: ListIndex): string[] {
  const { collection, list, orderedBy } = index;
  const table = listTable(index);
  const objectName = (part: string) => `"${collection}.${list}.${part}"`;
  const columns = orderedBy.map(listColumn);

  const rowField = (row: string, field: string) => `${row}.${fieldSql(field)}`;
  const selectItems = (row: string) => `
    select distinct ${[`${row}.id`, 'item', ...orderedBy.map(field => rowField(row, field))].join(', ')}
      from jsonb_array_elements(
        case jsonb_typeof(${rowField(row, list)}) when 'array' then ${rowField(row, list)} else '[]' end) item`;
  const indexedValues = (row: string) => [list, ...orderedBy].map(field => rowField(row, field)).join(', ');

  const createTable = `do $$ begin
    if obj_description(to_regclass('${table}'), 'pg_class') is distinct from '${orderedBy.join()}' then
      drop table if exists ${table};
      create table ${table}(
        ${['id text collate "C"', 'item jsonb', ...columns.map(column => `${column} jsonb`)].join(', ')},
        primary key (id, item));
      comment on table ${table} is '${orderedBy.join()}';
      insert into ${table}
        select entry.* from document, lateral (${selectItems('document')}) entry where collection = '${collection}';
    end if;
  end $$`;

  const syncFunction = `create or replace function ${objectName('keep')}() returns trigger language plpgsql as $$ begin
    if tg_op <> 'INSERT' then delete from ${table} where id = old.id; end if;
    if tg_op <> 'DELETE' then insert into ${table} ${selectItems('new')}; end if;
    return null;
  end $$`;
  const syncTrigger = (event: string, condition: string) =>
    `create or replace trigger ${objectName(event)} after ${event} on document
       for each row when (${condition}) execute function ${objectName('keep')}()`;

  return [
    createTable,
    `create index if not exists ${objectName('by id')} on ${table}(item, id)`,
    ...orderedBy.map(
      field =>
        `create index if not exists ${objectName(`by ${field}`)} on ${table}(item, ${listColumn(field)}, id)`,
    ),
    syncFunction,
    syncTrigger('insert', `new.collection = '${collection}'`),
    syncTrigger('delete', `old.collection = '${collection}'`),
    syncTrigger(
      'update',
      `new.collection = '${collection}' and (${indexedValues('old')}) is distinct from (${indexedValues('new')})`,
    ),
  ];
}
