import type { WhereClause, Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Caller } from './caller.ts';
import type { Created, Deleted, Updated } from '../store/change.ts';
import type { Transaction } from '../store/transaction.ts';

export type { Caller };

/**
 * Access rules for the documents of one path pattern. An operation without a rule is denied. Timestamps are `Date`s.
 *
 * A read by id is treated as a query for one document, so it must pass both `scope` and `project`.
 */
export interface Rules<T, View = true> {
  /**
   * Returns only those attributes of the caller that query results depend on, because callers with equal views share one
   * live query. Undefined denies all reads. `ids` are the values of the pattern's placeholders; for a query on the whole
   * collection the last one is '{}'.
   */
  view?(caller: Caller, ids: readonly string[]): View | undefined;
  /** Filters added to every query. Filtering in the database, rather than in `project`, keeps pages full. */
  scope?(view: View, query: Query): readonly WhereClause[];
  /**
   * Returns the fields that this view can see, or undefined to hide the whole document. Must not change the record. If the
   * view can see all of it, return it as it is: the stored text is then forwarded, which is faster.
   */
  project?(record: WithId<T>, view: View): Partial<T> | undefined;
  /** Fields that `project` omits. Filtering or ordering by them is denied. */
  hiddenFields?(view: View): readonly string[];
  /** An allowlist in place of `hiddenFields`, for when `project` omits most fields. */
  queryableFields?(view: View): readonly string[] | undefined;

  /** Limits the writes to these documents in one batch, where a write takes long. Everybody else's writes wait for a batch. */
  maxWritesPerBatch?: number;

  /**
   * Write rules check the caller first, and the fields with `changesOnly` or `changesAreValid`. They can restore stored
   * values in `change.after` when a client sends a stale copy.
   */
  create?(caller: Caller, change: Created<T>, tx: Transaction): boolean | Promise<boolean>;
  update?(caller: Caller, change: Updated<T>, tx: Transaction): boolean | Promise<boolean>;
  delete?(caller: Caller, change: Deleted<T>, tx: Transaction): boolean | Promise<boolean>;
}

/** The view for documents that look the same to every caller, including guests. */
export const publicView = () => true as const;

/** Readable by everyone, writable only by the backend. */
export const publicRead = { view: publicView } satisfies Rules<object>;

/** Whether the query selects documents by id, for example ids from a cart, a link or an applied code. */
export const filtersById = ({ where = [] }: Query): boolean =>
  where.some(([field, operator]) => field === '$id' && (operator === '==' || operator === 'in'));
