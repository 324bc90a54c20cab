import type { Query } from '#domain/cloud/query';
import { fromWire, toWire, type Value } from '#domain/cloud/values';
import type { SqlSession } from '../../database/database.ts';
import { mayMatch } from '../live/may-match.ts';
import { pathPattern, type DocumentRef } from '../path.ts';
import { querySql } from '../query-sql.ts';
import { findInCollectionGroup, findRows } from '../rows.ts';
import { parseFields, type StoredRow } from '../serialization.ts';
import type { BufferedWrite } from './write-buffer.ts';

export interface QuerySource {
  readonly session: SqlSession;
  /** Returns the documents with this id in a collection group. */
  findByIdInGroup(collections: string, id: string): Promise<DocumentRef[]>;
}

/** A multi-row query whose result a batch reuses until a write invalidates it. */
export interface CacheableQuery<Row> {
  cacheKey: string;
  execute(source: QuerySource): Promise<Row[]>;
  /** Whether the write could change the result. A false positive costs a query; a false negative serves stale rows. */
  isInvalidatedBy(write: BufferedWrite, result: readonly Row[]): boolean;
}

export function createListQuery(collection: string, query: Query): CacheableQuery<StoredRow> {
  // Dates in the query compare equal to those in documents only after the same round trip.
  const normalized = fromWire(toWire(query)) as Query;
  return {
    cacheKey: JSON.stringify(querySql(collection, query)),
    execute: ({ session }) => findRows(session, collection, query),
    isInvalidatedBy: (write, result) =>
      write.collection === collection &&
      (result.some(row => row.id === write.id) ||
        (!!write.data && mayMatch(normalized, write.id, parseFields(write.data)))),
  };
}

export function createCollectionGroupQuery(
  collections: string,
  field: string,
  value: Value,
): CacheableQuery<DocumentRef> {
  const matchCollection = pathPattern(collections);
  const isById = field === '$id';
  return {
    cacheKey: JSON.stringify([collections, field, value]),
    execute: source =>
      isById
        ? source.findByIdInGroup(collections, value as string)
        : findInCollectionGroup(source.session, collections, field, value),
    isInvalidatedBy: ({ collection, id, data }, result) => {
      if (!matchCollection(collection)) return false;
      if (!isById) return true;
      // A lookup by id changes only when such a document is created or deleted.
      return id === value && result.some(ref => ref.collection === collection) !== !!data;
    },
  };
}
