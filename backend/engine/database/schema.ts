import { createHash } from 'node:crypto';
import { searchTables } from './search-schema.ts';
import type { Database, SqlSession } from './database.ts';
import { indexes, indexStatements, listIndexes } from './indexes.ts';
import { listTable } from './list-index.ts';

/** Each lays what is missing, so that all may run again when one has changed. */
const statements: readonly string[] = [
  // In the document of users/u1/addresses/a1, `collection` is 'users/u1/addresses'.
  `create table if not exists document(
     collection text collate "C" not null,
     id text collate "C" not null,
     data jsonb not null,
     version bigint not null,
     primary key (collection, id))`,
  `create sequence if not exists version`,
  `create table if not exists counter(name text primary key, value bigint not null)`,
  // Changes that phones have already made, in case that they ask again because the answer got lost.
  `create table if not exists written(id text primary key, at timestamptz not null default now())`,
  `create index if not exists written_at on written(at)`,
  `create table if not exists job(
     id bigint generated always as identity primary key,
     name text not null,
     argument jsonb not null,
     due timestamptz not null,
     attempts int not null default 0,
     failure text)`,
  `create index if not exists job_due on job(due)`,
  ...indexes.flatMap(indexStatements),
  ...searchTables,
];

/** Names this layout of the database among earlier and later ones. */
export const schemaHash = createHash('sha256').update(statements.join()).digest('hex').slice(0, 16);

export async function ensureSchema(database: Database): Promise<void> {
  const sql = `select obj_description(to_regclass('document'), 'pg_class') as laid`;
  const [found] = await database.query<{ laid: string | null }>(sql);
  if (found!.laid !== schemaHash) await database.transaction(lay);
}

async function lay(session: SqlSession): Promise<void> {
  for (const statement of statements) await session.query(statement);
  await session.query(`comment on table document is '${schemaHash}'`);
}

/** For writing very many documents: to make the tables of their lists anew is faster than to keep them right. */
export async function withoutListTables(session: SqlSession, write: () => Promise<void>): Promise<void> {
  await session.query('alter table document disable trigger user');
  for (const index of listIndexes) await session.query(`drop table ${listTable(index)}`);
  await write();
  await lay(session);
  await session.query('alter table document enable trigger user');
}
