import { fieldSql } from './field-sql.ts';

/** 'has' on a field that holds a list, in the order of other fields: the products of a category by their price. */
export interface ListIndex {
  collection: string;
  list: string;
  orderedBy: readonly string[];
}

export const listTable = ({ collection, list }: ListIndex) => `"${collection}.${list}"`;
export const listColumn = (field: string) => `"${field}"`;

/**
 * A table with a row for each item of each document, which the database itself keeps right. PostgreSQL's own index for
 * lists knows no order: for the newest 50 it would read a whole category, or all newer products of the others.
 */
export function listIndexStatements(index: ListIndex): string[] {
  const { collection, list, orderedBy } = index;
  const table = listTable(index);
  const named = (part: string) => `"${collection}.${list}.${part}"`;
  const columns = orderedBy.map(listColumn);

  const fieldOf = (row: string, field: string) => `${row}.${fieldSql(field)}`;
  const itemsOf = (row: string) => `
    select distinct ${[`${row}.id`, 'item', ...orderedBy.map(field => fieldOf(row, field))].join(', ')}
      from jsonb_array_elements(
        case jsonb_typeof(${fieldOf(row, list)}) when 'array' then ${fieldOf(row, list)} else '[]' end) item`;
  const valuesOf = (row: string) => [list, ...orderedBy].map(field => fieldOf(row, field)).join(', ');

  const lay = `do $$ begin
    if obj_description(to_regclass('${table}'), 'pg_class') is distinct from '${orderedBy.join()}' then
      drop table if exists ${table};
      create table ${table}(
        ${['id text collate "C"', 'item jsonb', ...columns.map(column => `${column} jsonb`)].join(', ')},
        primary key (id, item));
      comment on table ${table} is '${orderedBy.join()}';
      insert into ${table}
        select entry.* from document, lateral (${itemsOf('document')}) entry where collection = '${collection}';
    end if;
  end $$`;

  const keep = `create or replace function ${named('keep')}() returns trigger language plpgsql as $$ begin
    if tg_op <> 'INSERT' then delete from ${table} where id = old.id; end if;
    if tg_op <> 'DELETE' then insert into ${table} ${itemsOf('new')}; end if;
    return null;
  end $$`;
  const keepAfter = (event: string, condition: string) =>
    `create or replace trigger ${named(event)} after ${event} on document
       for each row when (${condition}) execute function ${named('keep')}()`;

  return [
    lay,
    `create index if not exists ${named('by id')} on ${table}(item, id)`,
    ...orderedBy.map(
      field =>
        `create index if not exists ${named(`by ${field}`)} on ${table}(item, ${listColumn(field)}, id)`,
    ),
    keep,
    keepAfter('insert', `new.collection = '${collection}'`),
    keepAfter('delete', `old.collection = '${collection}'`),
    keepAfter(
      'update',
      `new.collection = '${collection}' and (${valuesOf('old')}) is distinct from (${valuesOf('new')})`,
    ),
  ];
}
