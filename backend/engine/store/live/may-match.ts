import { isDeepStrictEqual } from 'node:util';
import type { WhereClause, Query } from '#domain/cloud/query';
import type { Value } from '#domain/cloud/values';
import { valueAt, type Fields } from '../serialization.ts';

/**
 * Could this document stand in the answer? Ranges and cursors are not looked at: the database decides, and a needless
 * question does no harm.
 */
export const mayMatch = ({ where = [], orderBy }: Query, id: string, fields: Fields): boolean =>
  where.every(filter => mayPass(filter, id, fields)) &&
  (!orderBy || fieldOf(id, fields, orderBy[0]) !== undefined);

function mayPass([field, comparison, wanted]: WhereClause, id: string, fields: Fields): boolean {
  const value = fieldOf(id, fields, field);
  switch (comparison) {
    case '==':
      return isDeepStrictEqual(value, wanted);
    case 'in':
      return (wanted as readonly Value[]).some(one => isDeepStrictEqual(value, one));
    case 'has':
      return Array.isArray(value) && value.some(item => isDeepStrictEqual(item, wanted));
    default:
      return value !== undefined;
  }
}

export const fieldOf = (id: string, fields: Fields, field: string) =>
  field === '$id' ? id : valueAt(fields, field);
