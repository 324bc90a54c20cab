import { createReadStream, createWriteStream } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { Readable, pipeline as connect } from 'node:stream';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { createGunzip, createGzip } from 'node:zlib';
import { ApiError } from '#domain/cloud/api-error';
import type { Value } from '#domain/cloud/values';
import type { Database, SqlSession } from '#backend/engine/database/database';
import type { CommittedWrite } from '#backend/engine/store/events';
import type { DocumentRef } from '#backend/engine/store/path';
import type { DocumentStore } from '#backend/engine/store/store';
import { withoutListTables } from '#backend/engine/database/schema';
import { rebuildSearchIndex } from '#backend/services/search/indexer';

/** The tables that cannot be rebuilt from others, each with its primary key and how an entry becomes a row. */
const tables = {
  document: {
    key: ['collection', 'id'],
    row: `(collection, id, data, version)
      select entry->>'collection', entry->>'id', entry->'data', nextval('version')`,
  },
  counter: { key: ['name'], row: `(name, value) select entry->>'name', (entry->>'value')::bigint` },
  written: { key: ['id'], row: `(id, at) select entry->>'id', (entry->>'at')::timestamptz` },
  job: {
    key: ['id'],
    row: `(name, argument, due, attempts, failure)
      select entry->>'name', entry->'argument', (entry->>'due')::timestamptz, (entry->>'attempts')::int, entry->>'failure'`,
  },
};

type TableName = keyof typeof tables;
const tableNames = Object.keys(tables) as TableName[];

const END_MARKER = '{"end":true}';

/** The file that an export writes to until it is complete. */
export const getTempFile = (file: string) => `${file}.unfinished`;

const isCompressed = (file: string) => file.endsWith('.gz');

/** Writes a consistent copy of the database to a JSON Lines file, while others read and write. Compresses it for `.gz`. */
export async function exportBackup(file: string, store: DocumentStore): Promise<void> {
  const { database } = store;
  if (!(await database.query('select from document limit 1')).length)
    throw new ApiError('not-found', 'The database is empty. Check DATA_DIR or DATABASE_URL.');
  // A previous backup is replaced only once the new one is complete. Mode 0600: it holds sessions and phone numbers.
  const tempFile = getTempFile(file);
  const writeFile = (lines: AsyncIterable<string>) =>
    pipeline([
      Readable.from(lines),
      ...(isCompressed(file) ? [createGzip()] : []),
      createWriteStream(tempFile, { mode: 0o600 }),
    ]);
  try {
    if (database.snapshot) await database.snapshot(session => writeFile(dumpSnapshot(session)));
    else await writeFile(dumpWhileInUse(store));
    await rename(tempFile, file);
  } finally {
    await rm(tempFile, { force: true }); // The usual reason for a failure is a full disk.
  }
}

async function* dumpSnapshot(session: SqlSession): AsyncIterable<string> {
  for (const table of tableNames) yield* dumpTable(session, table);
  yield `${END_MARKER}\n`;
}

/**
 * Dumps the large tables step by step, and then, in one transaction, everything that has changed since the start. The
 * result is the state at that transaction.
 */
async function* dumpWhileInUse({ database, events }: DocumentStore): AsyncIterable<string> {
  const changed = new Map<string, DocumentRef>();
  const collectRefs = (documents: readonly CommittedWrite[]) => {
    for (const { collection, id } of documents) changed.set(`${collection}/${id}`, { collection, id });
  };
  events.on('committed', collectRefs);
  try {
    const [start] = await database.query<{ now: string }>('select now()::text as now');
    yield* dumpTable(database, 'document');
    yield* dumpTable(database, 'written', `at < '${start!.now}'`);
    yield await database.transaction(session => text(dumpRest(session, start!.now, changed)));
    yield `${END_MARKER}\n`;
  } finally {
    events.off('committed', collectRefs);
  }
}

async function* dumpRest(
  session: SqlSession,
  startedAt: string,
  changed: ReadonlyMap<string, DocumentRef>,
): AsyncIterable<string> {
  yield* dumpTable(session, 'counter');
  yield* dumpTable(session, 'job');
  yield* dumpTable(session, 'written', `at >= '${startedAt}'`);
  // `changed` is complete only now: the commit before this transaction was announced during the first statement.
  const rows = await session.query<{ entry: string }>(
    `select jsonb_build_object('collection', ref->'collection', 'id', ref->'id', 'data', data)::text as entry
       from jsonb_array_elements($1::jsonb) ref
       left join document on collection = ref->>'collection' and id = ref->>'id'`,
    [JSON.stringify([...changed.values()])],
  );
  yield rows.map(({ entry }) => `{"changed":${entry}}\n`).join('');
}

/** Yields the rows as lines, in the order of the primary key. Others can use the session between the steps. */
async function* dumpTable(session: SqlSession, table: TableName, filter = 'true'): AsyncIterable<string> {
  const { key } = tables[table];
  const columns = key.join();
  let last: unknown[] = [];
  for (;;) {
    const after = last.length ? `and (${columns}) > (${last.map((_, index) => `$${index + 1}`).join()})` : '';
    const rows = await session.query<{ entry: string }>(
      `select row_to_json(${table})::text as entry from ${table}
        where ${filter} ${after} order by ${columns} limit 100`,
      last,
    );
    if (!rows.length) return;
    yield rows.map(({ entry }) => `{"${table}":${entry}}\n`).join('');
    const lastEntry = JSON.parse(rows.at(-1)!.entry) as Record<string, unknown>;
    last = key.map(column => lastEntry[column]);
  }
}

/** Restores a backup into an empty database. Triggers do not run: the backup already contains their effects. */
export async function importBackup(file: string, database: Database): Promise<void> {
  await database.transaction(async session => {
    if ((await session.query('select from document limit 1')).length)
      throw new ApiError('conflict', 'There are records in this shop already. Import into an empty one.');
    await withoutListTables(session, async () => {
      let isComplete = false;
      for await (const lines of readLineChunks(file)) {
        isComplete = lines.at(-1) === END_MARKER;
        for (const table of tableNames) await insertEntries(session, table, readEntries(table, lines));
        await replaceDocuments(session, readEntries('changed', lines));
      }
      if (!isComplete) throw new ApiError('invalid', `${file} is not a whole export`);
    });
    await rebuildSearchIndex(session);
  });
  await database.query('analyze');
}

/** Returns the chunk's entries of one kind as a JSON array. */
const readEntries = (kind: string, lines: readonly string[]) =>
  `[${lines
    .filter(line => line.startsWith(`{"${kind}":`))
    .map(line => line.slice(`{"${kind}":`.length, -1))
    .join()}]`;

async function insertEntries(session: SqlSession, table: TableName, entries: string): Promise<void> {
  if (entries === '[]') return;
  const sql = `insert into ${table} ${tables[table].row} from jsonb_array_elements($1::jsonb) entry`;
  await session.query(sql, [entries]);
}

/** Restores documents that were written during the export, after their earlier state. */
async function replaceDocuments(session: SqlSession, entries: string): Promise<void> {
  if (entries === '[]') return;
  const sql = `delete from document using jsonb_array_elements($1::jsonb) entry
                where collection = entry->>'collection' and id = entry->>'id'`;
  await session.query(sql, [entries]);
  const remaining = (JSON.parse(entries) as { data: unknown }[]).filter(({ data }) => data);
  await insertEntries(session, 'document', JSON.stringify(remaining));
}

/** Yields the documents of a backup, the latest state of each last. `data` is missing if it was deleted meanwhile. */
export async function* readDocuments(
  file: string,
): AsyncIterable<{ collection: string; id: string; data?: Value | null }> {
  for await (const lines of readLineChunks(file))
    for (const kind of ['document', 'changed'])
      yield* JSON.parse(readEntries(kind, lines)) as { collection: string; id: string; data: Value }[];
}

/** Whether the exported shop has products or orders, unlike a new one. */
export async function isFilledShop(file: string): Promise<boolean> {
  for await (const lines of readLineChunks(file))
    if (lines.some(line => /"collection":"(orders|products)"/.test(line))) return true;
  return false;
}

const CHUNK_BYTES = 1024 * 1024;

function readText(file: string): AsyncIterable<string> {
  const stream = createReadStream(file, { highWaterMark: CHUNK_BYTES });
  if (!isCompressed(file)) return stream.setEncoding('utf8');
  // The errors of the first stream also end the second one.
  return connect(stream, createGunzip({ chunkSize: CHUNK_BYTES }), () => {}).setEncoding('utf8');
}

/** Yields the file's lines in chunks. `node:readline` would also split at characters such as U+2028 inside strings. */
async function* readLineChunks(file: string): AsyncIterable<string[]> {
  let partialLine = '';
  for await (const chunk of readText(file)) {
    const lines = (partialLine + chunk).split('\n');
    partialLine = lines.pop()!;
    if (lines.length) yield lines;
  }
}
