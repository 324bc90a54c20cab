import type { Value } from './values.ts';

export type Operator = '==' | 'in' | 'has' | '<' | '<=' | '>' | '>=';

/** Fields of inner records are named with dots: 'payment.mode'. '$id' is the document's id. */
export type WhereClause = readonly [field: string, comparison: Operator, value: Value];

/** A place in an ordered list: the value of the order's field and the id of a document. */
export type Cursor = readonly [value: Value, id: string];

/** Which documents of a collection, and in which order. A document that lacks the order's field is left out. */
export interface Query {
  readonly where?: readonly WhereClause[];
  readonly orderBy?: readonly [field: string, direction: 'ascending' | 'descending'];
  readonly limit?: number;
  /** The page that follows this place. */
  readonly after?: Cursor;
  /** The last documents that come before this place. */
  readonly before?: Cursor;
}

export const newestFirst = (field: string) => ({ orderBy: [field, 'descending'] as const });
export const oldestFirst = (field: string) => ({ orderBy: [field, 'ascending'] as const });
