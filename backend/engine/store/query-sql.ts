import type { Cursor, WhereClause, Query } from '#domain/cloud/query';
import { toWire, type Value } from '#domain/cloud/values';
import { fieldSql as documentField } from '../database/field-sql.ts';
import { listIndexes } from '../database/indexes.ts';
import { listColumn, listTable } from '../database/list-index.ts';

/** No screen shows more; a list without end would keep everybody else waiting. */
export const MAX_QUERY_ROWS = 5000;

export interface Statement {
  sql: string;
  values: unknown[];
}

/** The statement that finds the documents; those before a cursor come out last first. */
export function querySql(collection: string, query: Query): Statement {
  const values: unknown[] = [collection];
  const place = (value: unknown, type = '') => `$${values.push(value)}${type}`;
  const inList = listIndexFor(collection, query);
  const fieldSql = (field: string) =>
    inList?.index.orderedBy.includes(field) ? listColumn(field) : documentField(field);
  const operand = (field: string, value: Value) =>
    field === '$id' ? place(value) : place(JSON.stringify(toWire(value)), '::jsonb');

  const condition = (filter: WhereClause): string => {
    const [field, comparison, value] = filter;
    if (filter === inList?.filter) return `item = ${operand(field, value)}`;
    const sql = fieldSql(field);
    switch (comparison) {
      case '==':
        return `${sql} = ${operand(field, value)}`;
      case 'in':
        if (!(value as readonly Value[]).length) return 'false';
        return `${sql} in (${(value as readonly Value[]).map(one => operand(field, one)).join(', ')})`;
      case 'has':
        return `${sql} @> ${operand(field, [value])}`;
      default:
        return field === '$id'
          ? `${sql} ${comparison} ${operand(field, value)}`
          : `${sql} ${comparison} ${operand(field, upToTheLastCharacter(value))} and ${sql} ${otherEnd(comparison, value)}`;
    }
  };

  const [field, direction] = query.orderBy ?? ['$id', 'ascending'];
  const order = field === '$id' ? ['id'] : [fieldSql(field), 'id'];
  const up = direction === 'ascending';
  const beyond = ([value, id]: Cursor, later: boolean) => {
    const edge = field === '$id' ? [place(id)] : [operand(field, value), place(id)];
    return `(${order.join(', ')}) ${up === later ? '>' : '<'} (${edge.join(', ')})`;
  };

  const conditions = [
    'collection = $1',
    ...(query.where ?? []).map(condition),
    ...(field === '$id' ? [] : [`${fieldSql(field)} is not null`]),
    ...(query.after ? [beyond(query.after, true)] : []),
    ...(query.before ? [beyond(query.before, false)] : []),
  ];
  const way = up === !query.before ? 'asc' : 'desc';
  const source = inList ? `${listTable(inList.index)} join document using (id)` : 'document';
  const sql = `select id, data, version from ${source} where ${conditions.join(' and ')}
    order by ${order.map(part => `${part} ${way}`).join(', ')} limit ${Math.min(query.limit ?? MAX_QUERY_ROWS, MAX_QUERY_ROWS)}`;
  return { sql, values };
}

function listIndexFor(collection: string, { where = [] }: Query) {
  for (const filter of where) {
    const [field, comparison, value] = filter;
    if (comparison !== 'has' || (typeof value === 'object' && !(value instanceof Date))) continue;
    const index = listIndexes.find(index => index.collection === collection && index.list === field);
    if (index) return { index, filter };
  }
  return undefined;
}

/**
 * A range finds values of its own type only: its other end is closed where the next type begins. A condition on the
 * type itself would say the same, but the planner misjudges it and sorts the whole collection.
 */
function otherEnd(comparison: string, value: Value): string {
  const [lowest, highest] = endsOfType(value);
  return comparison.startsWith('>') ? `<= '${highest}'::jsonb` : `>= '${lowest}'::jsonb`;
}

function endsOfType(value: Value): [string, string] {
  switch (typeof value) {
    case 'string':
      return ['""', '-1e400'];
    case 'number':
      return ['-1e400', '1e400'];
    case 'boolean':
      return ['false', 'true'];
    default:
      return value === null ? ['null', 'null'] : ['{"$time":-1e400}', '{"$time":1e400}'];
  }
}

/** Screens end a search by the first letters with U+F8FF, but emojis and wide letters come after it. */
const upToTheLastCharacter = (value: Value) =>
  typeof value === 'string' ? value.replace(/\uf8ff$/, '\u{10ffff}') : value;
