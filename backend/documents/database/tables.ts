import type { Database } from './database.ts';
import { indexes, indexStatements } from './indexes.ts';

/** Each is repeated at every start, and lays what is missing. */
export const layout: readonly string[] = [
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
];

export const layTables = (database: Database) =>
  database.transaction(async session => {
    for (const statement of layout) await session.query(statement);
  });
