import { createReadStream, createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { ApiError } from '#domain/cloud/api-error';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { rebuildSearchIndex } from '#backend/services/search/indexer';

/** The tables that cannot be rebuilt from others, each with the SQL that maps a backup entry to a row. */
const tables = {
  document: `(collection, id, data, version)
    select entry->>'collection', entry->>'id', entry->'data', nextval('version')`,
  counter: `(name, value) select entry->>'name', (entry->>'value')::bigint`,
  written: `(id, at) select entry->>'id', (entry->>'at')::timestamptz`,
  job: `(name, argument, due, attempts, failure)
    select entry->>'name', entry->'argument', (entry->>'due')::timestamptz, (entry->>'attempts')::int, entry->>'failure'`,
};

const END_MARKER = '{"end":true}';

/** Writes a consistent snapshot of the database to a JSON Lines file. Blocks all writes until it is done. */
export async function exportBackup(file: string, database: Database): Promise<void> {
  if (!(await database.query('select from document limit 1')).length)
    throw new ApiError('not-found', 'The database is empty. Check DATA_DIR or DATABASE_URL.');
  // A previous backup is replaced only once the new one is complete. Mode 0600: it holds sessions and phone numbers.
  const tempFile = `${file}.unfinished`;
  await database.transaction(session =>
    pipeline(Readable.from(dumpTables(session)), createWriteStream(tempFile, { mode: 0o600 })),
  );
  await rename(tempFile, file);
}

async function* dumpTables(session: SqlSession): AsyncIterable<string> {
  for (const table of Object.keys(tables)) {
    await session.query(
      `declare entries cursor for select row_to_json(${table})::text as entry from ${table}`,
    );
    for (;;) {
      const rows = await session.query<{ entry: string }>('fetch 100 from entries');
      if (!rows.length) break;
      yield rows.map(({ entry }) => `{"${table}":${entry}}\n`).join('');
    }
    await session.query('close entries');
  }
  yield `${END_MARKER}\n`;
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
        for (const [table, columns] of Object.entries(tables)) {
          const tableLines = lines.filter(line => line.startsWith(`{"${table}":`));
          const entries = `(select line->'${table}' from jsonb_array_elements($1::jsonb) line) lines(entry)`;
          if (tableLines.length)
            await session.query(`insert into ${table} ${columns} from ${entries}`, [
              `[${tableLines.join()}]`,
            ]);
        }
      }
      if (!isComplete) throw new ApiError('invalid', `${file} is not a whole export`);
    });
    await rebuildSearchIndex(session);
  });
  await database.query('analyze');
}

/** Yields the file's lines in chunks. `node:readline` would also split at characters such as U+2028 inside strings. */
async function* readLineChunks(file: string): AsyncIterable<string[]> {
  let partialLine = '';
  for await (const text of createReadStream(file, { encoding: 'utf8', highWaterMark: 1024 * 1024 })) {
    const lines = (partialLine + text).split('\n');
    partialLine = lines.pop()!;
    if (lines.length) yield lines;
  }
}
