import type { Cursor, WhereClause, Query } from '#domain/cloud/query';
import { toWire, type Value } from '#domain/cloud/values';
import { fieldSql as documentField } from '../database/field-sql.ts';
import { listIndexes } from '../database/indexes.ts';
import { listColumn, listTable } from '../database/list-index.ts';

/** No screen shows more rows, and an unbounded query would block other requests. */
export const MAX_QUERY_ROWS = 5000;

interface Statement {
  sql: string;
  values: unknown[];
}

/** Builds the SQL for a query. With a `before` cursor, the rows come back in reverse order. */
export function querySql(collection: string, query: Query): Statement {
  const values: unknown[] = [collection];
  const bind = (value: unknown, type = '') => `$${values.push(value)}${type}`;
  const listLookup = findListIndex(collection, query);
  const fieldSql = (field: string) =>
    listLookup?.index.orderedBy.includes(field) ? listColumn(field) : documentField(field);
  const operand = (field: string, value: Value) =>
    field === '$id' ? bind(value) : bind(JSON.stringify(toWire(value)), '::jsonb');

  const condition = (filter: WhereClause): string => {
    const [field, operator, value] = filter;
    if (filter === listLookup?.filter) return `item = ${operand(field, value)}`;
    const sql = fieldSql(field);
    switch (operator) {
      case '==':
        return `${sql} = ${operand(field, value)}`;
      case '!=':
        return `${sql} is distinct from ${operand(field, value)}`;
      case 'in':
        if (!(value as readonly Value[]).length) return 'false';
        return `${sql} in (${(value as readonly Value[]).map(item => operand(field, item)).join(', ')})`;
      case 'has':
        return `${sql} @> ${operand(field, [value])}`;
      default:
        return field === '$id'
          ? `${sql} ${operator} ${operand(field, value)}`
          : `${sql} ${operator} ${operand(field, widenPrefixBound(value))} and ${sql} ${oppositeBoundSql(operator, value)}`;
    }
  };

  const [field, direction] = query.orderBy ?? ['$id', 'ascending'];
  const order = field === '$id' ? ['id'] : [fieldSql(field), 'id'];
  const isAscending = direction === 'ascending';
  const cursorCondition = ([value, id]: Cursor, isAfter: boolean) => {
    const cursorValues = field === '$id' ? [bind(id)] : [operand(field, value), bind(id)];
    return `(${order.join(', ')}) ${isAscending === isAfter ? '>' : '<'} (${cursorValues.join(', ')})`;
  };

  const conditions = [
    'collection = $1',
    ...(query.where ?? []).map(condition),
    ...(field === '$id' ? [] : [isStoredSql(fieldSql(field))]),
    ...(query.after ? [cursorCondition(query.after, true)] : []),
    ...(query.before ? [cursorCondition(query.before, false)] : []),
  ];
  const sqlDirection = isAscending === !query.before ? 'asc' : 'desc';
  const source = listLookup
    ? `${listTable(listLookup.index)} join document using (id)`
    : tableSql(query, bind);
  const sql = `select id, data, version from ${source} where ${conditions.join(' and ')}
    order by ${order.map(part => `${part} ${sqlDirection}`).join(', ')} limit ${Math.min(query.limit ?? MAX_QUERY_ROWS, MAX_QUERY_ROWS)}`;
  return { sql, values };
}

/** `find_documents` keeps its plan. Planning a query for one document takes several times longer than running it. */
function tableSql({ where }: Query, bind: (value: unknown) => string): string {
  const id = where?.find(([field, operator]) => field === '$id' && operator === '==')?.[2];
  if (id === undefined) return 'document';
  return `find_documents(jsonb_build_array(jsonb_build_object('collection', $1::text, 'id', ${bind(id)}::text)))`;
}

function findListIndex(collection: string, { where = [] }: Query) {
  for (const filter of where) {
    const [field, operator, value] = filter;
    if (operator !== 'has' || (typeof value === 'object' && !(value instanceof Date))) continue;
    const index = listIndexes.find(index => index.collection === collection && index.list === field);
    if (index) return { index, filter };
  }
  return undefined;
}

/**
 * A range matches only values of its own JSON type, so its open end is bounded where the next type begins. A
 * comparison of `jsonb_typeof` with the type would be equivalent, but the planner expects too few rows and sorts them all.
 */
function oppositeBoundSql(operator: string, value: Value): string {
  const [lowest, highest] = getTypeBounds(value);
  return operator.startsWith('>') ? `<= '${highest}'::jsonb` : `>= '${lowest}'::jsonb`;
}

function getTypeBounds(value: Value): [string, string] {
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

/**
 * `is not null` would be equivalent, but the planner multiplies the share of documents that have the field with that of
 * the collection, expects too few rows, and sorts the whole collection. It takes this comparison to be nearly always
 * true, and checks it last, because it seems to cost more than the other conditions: reading a field of a large document
 * takes time.
 */
const isStoredSql = (field: string) => `jsonb_typeof(${field}) <> ''`;

/** Clients end a prefix search with U+F8FF, but emojis and full-width letters sort after that character. */
const widenPrefixBound = (value: Value) =>
  typeof value === 'string' ? value.replace(/\uf8ff$/, '\u{10ffff}') : value;
