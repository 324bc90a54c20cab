import type { Query } from '#domain/cloud/query';
import { toWire, type Value } from '#domain/cloud/values';
import { logger } from '#backend/lib/logger';
import type { SqlSession } from '../database/database.ts';
import { fieldSql } from '../database/field-sql.ts';
import type { DocumentRef } from './path.ts';
import { MAX_QUERY_ROWS, querySql } from './query-sql.ts';
import type { StoredRow } from './serialization.ts';

export const findRow = async (session: SqlSession, ref: DocumentRef): Promise<StoredRow | undefined> =>
  (await findByRefs(session, [ref]))[0];

export async function findRows(session: SqlSession, collection: string, query: Query): Promise<StoredRow[]> {
  const { sql, values } = querySql(collection, query);
  const rows = await session.query<StoredRow>(sql, values);
  if (rows.length === MAX_QUERY_ROWS)
    logger.warn(`A query on ${collection} was truncated to ${MAX_QUERY_ROWS} documents`);
  return query.before ? rows.reverse() : rows;
}

/** Loads documents from any collections with one query. Missing documents are omitted. */
export const findByRefs = (session: SqlSession, refs: readonly DocumentRef[]) =>
  session.query<StoredRow & DocumentRef>('select * from find_documents($1)', [JSON.stringify(refs)]);

/** Finds the documents of a collection group in which a field has this value. */
export const findInCollectionGroup = (
  session: SqlSession,
  collections: string,
  field: string,
  value: Value,
) =>
  session.query<DocumentRef>(
    `select collection, id from document where ${collectionGroupSql(collections)} and ${fieldSql(field)} = $1`,
    [JSON.stringify(toWire(value))],
  );

export const findByIdsInCollectionGroup = (
  session: SqlSession,
  collections: string,
  ids: readonly string[],
) =>
  session.query<DocumentRef>(
    `select collection, id from document where ${collectionGroupSql(collections)} and id = any($1::text[])`,
    [ids],
  );

/** A literal rather than a parameter, so that the planner can match partial indexes. */
const collectionGroupSql = (collections: string) =>
  collections.includes('{')
    ? `collection ~ '^${collections.replaceAll(/\{\w+\}/g, '[^/]+')}$'`
    : `collection = '${collections}'`;
