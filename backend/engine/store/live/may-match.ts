import { isDeepStrictEqual } from 'node:util';
import type { WhereClause, Query } from '#domain/cloud/query';
import { toWire, type Value } from '#domain/cloud/values';
import { valueAt, type Fields } from '../serialization.ts';

/**
 * Whether the document could be in the query's result. Ignores ranges and cursors: a false positive only costs a
 * database query. Must never return a false negative.
 */
export const mayMatch = ({ where = [], orderBy }: Query, id: string, fields: Fields): boolean =>
  where.every(filter => mayMatchFilter(filter, id, fields)) &&
  (!orderBy || getFieldValue(id, fields, orderBy[0]) !== undefined);

function mayMatchFilter([field, operator, operand]: WhereClause, id: string, fields: Fields): boolean {
  const value = getFieldValue(id, fields, field);
  switch (operator) {
    case '==':
      return isEqual(value, operand);
    case '!=':
      return !isEqual(value, operand);
    case 'in':
      return (operand as readonly Value[]).some(candidate => isEqual(value, candidate));
    case 'has':
      return Array.isArray(value) && jsonContains(toWire(value), toWire([operand]));
    default:
      return value !== undefined;
  }
}

/** `isDeepStrictEqual` alone distinguishes 0 from -0, which the database does not. */
const isEqual = (value: unknown, operand: unknown) => value === operand || isDeepStrictEqual(value, operand);

/** PostgreSQL's `@>`, which implements 'has': an object or array also matches when the operand is only part of it. */
function jsonContains(whole: unknown, part: unknown): boolean {
  if (typeof whole !== 'object' || typeof part !== 'object' || !whole || !part) return whole === part;
  if (Array.isArray(whole) !== Array.isArray(part)) return false;
  if (Array.isArray(part))
    return part.every(wanted => (whole as unknown[]).some(item => jsonContains(item, wanted)));
  return Object.entries(part).every(([key, wanted]) => jsonContains((whole as Fields)[key], wanted));
}

export const getFieldValue = (id: string, fields: Fields, field: string) =>
  field === '$id' ? id : valueAt(fields, field);
