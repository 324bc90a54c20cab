/*
 * Reads stored documents by place, by query, or by the value of one field. Each function runs on
 * the session it is given, so the same code serves inside a transaction and outside of one.
 */
import type { Query } from '#domain/cloud/query';
import { toWire, type Value } from '#domain/cloud/values';
import type { Session } from './database/database.ts';
import { fieldSql } from './database/field-sql.ts';
import type { Place } from './path.ts';
import { longestList, querySql } from './query-sql.ts';
import type { StoredRow } from './stored.ts';

export async function findRow(session: Session, { collection, id }: Place): Promise<StoredRow | undefined> {
  const sql = 'select id, data, version from document where collection = $1 and id = $2';
  // The primary key allows one row at most; without one this is undefined.
  return (await session.query<StoredRow>(sql, [collection, id]))[0];
}

export async function findRows(session: Session, collection: string, query: Query): Promise<StoredRow[]> {
  const { sql, values } = querySql(collection, query);
  const rows = await session.query<StoredRow>(sql, values);
  if (rows.length === longestList)
    console.warn(`A list of ${collection} was cut off after ${longestList} documents`);
  // Rows of a query with `before` are turned round, in place, before the caller gets them.
  return query.before ? rows.reverse() : rows;
}

/** Documents from anywhere in one go; missing ones are missing in the answer too. */
export const findPlaces = (session: Session, places: readonly Place[]) =>
  session.query<StoredRow & Place>(
    `select document.* from jsonb_array_elements($1::jsonb) place
       join document on collection = place->>'collection' and id = place->>'id'`,
    [JSON.stringify(places)],
  );

/** Where a field has this value, in all collections of a kind. */
export const findEverywhere = (session: Session, collections: string, field: string, value: Value) => {
  // Written out, since indexes are found by it.
  const kind = collections.includes('{')
    ? `collection ~ '^${collections.replaceAll(/\{\w+\}/g, '[^/]+')}$'`
    : `collection = '${collections}'`;
  // A placeholder stands for exactly one part of the path: 'users/{uid}/addresses' becomes
  // '^users/[^/]+/addresses$', which fits users/u1/addresses but not users/u1/x/addresses. The id
  // is compared as it is, other fields in the JSON text of their wire form.
  return session.query<Place>(
    `select collection, id from document where ${kind} and ${fieldSql(field)} = $1`,
    [field === '$id' ? value : JSON.stringify(toWire(value))],
  );
};
