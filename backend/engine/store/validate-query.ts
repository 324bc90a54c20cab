import type { Operator, Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';

const comparisons: readonly Operator[] = ['==', 'in', 'has', '<', '<=', '>', '>='];

/** Phones send queries as data; this one could be anything. */
export function validateQuery(query: unknown): asserts query is Query {
  const {
    where = [],
    orderBy,
    limit,
    after,
    before,
  } = { ...(query as object) } as Record<keyof Query, unknown>;
  const isFine =
    typeof query === 'object' &&
    query !== null &&
    Array.isArray(where) &&
    where.length <= 20 &&
    where.every(isFilter) &&
    (orderBy === undefined ||
      (isPair(orderBy) &&
        isField(orderBy[0]) &&
        ['ascending', 'descending'].includes(orderBy[1] as string))) &&
    (limit === undefined || (Number.isInteger(limit) && (limit as number) > 0)) &&
    [after, before].every(
      cursor => cursor === undefined || (isPair(cursor) && typeof cursor[1] === 'string'),
    );
  if (!isFine) throw new ApiError('invalid', 'This is not a query');
}

function isFilter(filter: unknown): boolean {
  if (!Array.isArray(filter) || filter.length !== 3) return false;
  const [field, comparison, value] = filter as [unknown, Operator, unknown];
  if (!isField(field) || !comparisons.includes(comparison) || value === undefined) return false;
  const values = comparison === 'in' ? value : [value];
  return (
    Array.isArray(values) &&
    values.length <= 100 &&
    (field !== '$id' || (comparison !== 'has' && values.every(id => typeof id === 'string')))
  );
}

const isPair = (value: unknown): value is [unknown, unknown] => Array.isArray(value) && value.length === 2;

const isField = (field: unknown) =>
  typeof field === 'string' && field.length <= 200 && /^[^\0]+$/.test(field);
