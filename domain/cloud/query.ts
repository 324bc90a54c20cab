import type { Value } from './values.ts';

/** '!=' also matches documents that lack the field. */
type Operator = '==' | '!=' | 'in' | 'has' | '<' | '<=' | '>' | '>=';

/** The most values that one `in` clause can have. */
export const MAX_IN_VALUES = 100;

/** Nested fields use dotted paths: 'payment.mode'. '$id' is the document id. */
export type WhereClause<Field extends string = string> = readonly [
  field: Field | '$id',
  comparison: Operator,
  value: Value,
];

/** A pagination cursor: the value of the `orderBy` field and a document id. */
export type Cursor = readonly [value: Value, id: string];

/** A query on a collection. Documents without the `orderBy` field are excluded. */
export interface Query<Field extends string = string> {
  readonly where?: readonly WhereClause<Field>[];
  readonly orderBy?: readonly [field: Field, direction: 'ascending' | 'descending'];
  readonly limit?: number;
  /** Returns the page after this cursor. */
  readonly after?: Cursor;
  /** Returns the page before this cursor. */
  readonly before?: Cursor;
}

export const newestFirst = <Field extends string>(field: Field) => ({
  orderBy: [field, 'descending'] as const,
});
export const oldestFirst = <Field extends string>(field: Field) => ({
  orderBy: [field, 'ascending'] as const,
});
