import { z } from 'zod';
import { MAX_IN_VALUES, type Query, type WhereClause } from '#domain/cloud/query';
import type { Value } from '#domain/cloud/values';
import { ApiError } from '#domain/cloud/api-error';
import { boundedArray } from '#backend/lib/bounded-array';

const MAX_WHERE_CLAUSES = 20;
/** As JSON. A live query stays in memory and is compared with every write to its collection. */
const MAX_QUERY_LENGTH = 16_000;

/** Anything parsed from JSON is a valid field value. */
const fieldValue = z.custom<Value>(value => value !== undefined);

const fieldName = z
  .string()
  .max(200)
  .regex(/^[^\0]+$/);

function hasValidOperand([field, operator, value]: WhereClause): boolean {
  const values = operator === 'in' ? value : [value];
  if (!Array.isArray(values) || values.length > MAX_IN_VALUES) return false;
  return field !== '$id' || (operator !== 'has' && values.every(id => typeof id === 'string'));
}

const whereClause = z
  .tuple([fieldName, z.enum(['==', '!=', 'in', 'has', '<', '<=', '>', '>=']), fieldValue])
  .refine(hasValidOperand, 'Invalid value for this field and operator');

const cursor = z.tuple([fieldValue, z.string()]);

export const querySchema: z.ZodType<Query> = z
  .object({
    where: boundedArray(whereClause, MAX_WHERE_CLAUSES).optional(),
    orderBy: z.tuple([fieldName, z.enum(['ascending', 'descending'])]).optional(),
    limit: z.int().positive().optional(),
    after: cursor.optional(),
    before: cursor.optional(),
  })
  .refine(query => JSON.stringify(query).length <= MAX_QUERY_LENGTH, 'The query is too large');

/** Throws an `invalid` ApiError unless `query` is a well-formed query. Queries from clients are untrusted. */
export function validateQuery(query: unknown): asserts query is Query {
  if (!querySchema.safeParse(query).success) throw new ApiError('invalid', 'Invalid query');
}
