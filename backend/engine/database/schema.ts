import { createHash } from 'node:crypto';
import { searchTables } from './search-schema.ts';
import type { Database, SqlSession } from './database.ts';
import { functionStatements } from './functions.ts';
import { commonValueStatements, indexes, indexStatements, listIndexes } from './indexes.ts';
import { listTable } from './list-index.ts';

/** Every statement is idempotent, so all of them run again whenever one changes. */
const statements: readonly string[] = [
  // For the document users/u1/addresses/a1, `collection` is 'users/u1/addresses'.
  `create table if not exists document(
     collection text collate "C" not null,
     id text collate "C" not null,
     data jsonb not null,
     version bigint not null,
     primary key (collection, id))`,
  `create sequence if not exists version`,
  `create table if not exists counter(name text primary key, value bigint not null)`,
  // Idempotency keys of applied client writes, to detect a retry after a lost response.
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
  ...commonValueStatements,
  ...searchTables,
  ...functionStatements,
];

/** Identifies this version of the schema. */
export const schemaHash = createHash('sha256').update(statements.join()).digest('hex').slice(0, 16);

export async function hasSchema(database: Database): Promise<boolean> {
  const [found] = await database.query<{ exists: boolean }>(
    `select to_regclass('document') is not null as exists`,
  );
  return found!.exists;
}

export async function ensureSchema(database: Database): Promise<void> {
  const sql = `select obj_description(to_regclass('document'), 'pg_class') as hash`;
  const [stored] = await database.query<{ hash: string | null }>(sql);
  if (stored!.hash === schemaHash) return;
  await database.transaction(applySchema);
  // New statistics are empty until then, which would otherwise be long after the start.
  await database.query('analyze document');
  await database.query(`comment on table document is '${schemaHash}'`);
}

async function applySchema(session: SqlSession): Promise<void> {
  for (const statement of statements) await session.query(statement);
}

/** For bulk loads: rebuilding the list index tables afterwards is faster than maintaining them row by row. */
export async function withoutListTables(session: SqlSession, write: () => Promise<void>): Promise<void> {
  await session.query('alter table document disable trigger user');
  for (const index of listIndexes) await session.query(`drop table ${listTable(index)}`);
  await write();
  await applySchema(session);
  await session.query('alter table document enable trigger user');
}
