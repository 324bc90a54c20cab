import type { WhereClause, Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Caller } from './caller.ts';
import type { Created, Deleted, Updated } from '../store/change.ts';
import type { Transaction } from '../store/transaction.ts';

export type { Caller };

/**
 * Who may see and change the documents of one pattern. What has no rule is refused. Moments are dates here.
 *
 * A read by id is a list with one document: it is found when `scope` and `show` let it through.
 */
export interface Rules<T, View = true> {
  /**
   * Takes from the caller what the answers hang on, and nothing more: callers with the same view share one live
   * answer. Undefined: may read nothing. `ids` are what stands in the braces of the pattern; a list of the collection
   * has '{}' for the last one.
   */
  view?(caller: Caller, ids: readonly string[]): View | undefined;
  /** Conditions that every list gets, so that its pages stay full. */
  scope?(view: View, query: Query): readonly WhereClause[];
  /** The record without what this view may not see; undefined: not for this view at all. */
  project?(record: WithId<T>, view: View): Partial<T> | undefined;
  /** Fields that `show` leaves out: asking for their values in a query is refused. */
  hiddenFields?(view: View): readonly string[];
  /** In its place, where `show` leaves out most fields: the only ones that a query may ask about. */
  queryableFields?(view: View): readonly string[] | undefined;

  /** Each may put stored values back into `change.after`, where an editor sends a copy that has grown old. */
  create?(caller: Caller, change: Created<T>, tx: Transaction): boolean | Promise<boolean>;
  update?(caller: Caller, change: Updated<T>, tx: Transaction): boolean | Promise<boolean>;
  delete?(caller: Caller, change: Deleted<T>, tx: Transaction): boolean | Promise<boolean>;
}

/** The view of what is the same for everybody, guests included. */
export const publicView = () => true as const;

/** Read by all, and written by the backend alone. */
export const publicRead = { view: publicView } satisfies Rules<object>;

/** For records that are known by their ids from elsewhere: out of a cart, a link, a code that was taken. */
export const filtersById = ({ where = [] }: Query): boolean =>
  where.some(([field, by]) => field === '$id' && (by === '==' || by === 'in'));
