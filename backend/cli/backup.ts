import { createReadStream, createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { ApiError } from '#domain/cloud/api-error';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { rebuildSearchIndex } from '#backend/services/search/indexer';

/** The tables with all that cannot be made anew, and how their rows are read from a line of the file. */
const tables = {
  document: `(collection, id, data, version)
    select entry->>'collection', entry->>'id', entry->'data', nextval('version')`,
  counter: `(name, value) select entry->>'name', (entry->>'value')::bigint`,
  written: `(id, at) select entry->>'id', (entry->>'at')::timestamptz`,
  job: `(name, argument, due, attempts, failure)
    select entry->>'name', entry->'argument', (entry->>'due')::timestamptz, (entry->>'attempts')::int, entry->>'failure'`,
};

const lastLine = '{"end":true}';

/** Writes the whole shop, as it is at one moment, into a file of JSON lines. Writers wait until that is done. */
export async function exportShop(file: string, database: Database): Promise<void> {
  // An earlier export stays until the new one is complete. Sessions and phone numbers stand in it.
  const unfinished = `${file}.unfinished`;
  await database.transaction(session =>
    pipeline(Readable.from(linesFrom(session)), createWriteStream(unfinished, { mode: 0o600 })),
  );
  await rename(unfinished, file);
}

async function* linesFrom(session: SqlSession): AsyncIterable<string> {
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
  yield `${lastLine}\n`;
}

/** Fills an empty shop from such a file. Nothing is set off by it: what followed the writes is in the file too. */
export async function importShop(file: string, database: Database): Promise<void> {
  await database.transaction(async session => {
    if ((await session.query('select from document limit 1')).length)
      throw new ApiError('conflict', 'There are records in this shop already. Import into an empty one.');
    await withoutListTables(session, async () => {
      let isWhole = false;
      for await (const lines of linesIn(file)) {
        isWhole = lines.at(-1) === lastLine;
        for (const [table, columns] of Object.entries(tables)) {
          const own = lines.filter(line => line.startsWith(`{"${table}":`));
          const entries = `(select line->'${table}' from jsonb_array_elements($1::jsonb) line) lines(entry)`;
          if (own.length)
            await session.query(`insert into ${table} ${columns} from ${entries}`, [`[${own.join()}]`]);
        }
      }
      if (!isWhole) throw new ApiError('invalid', `${file} is not a whole export`);
    });
    await rebuildSearchIndex(session);
  });
  await database.query('analyze');
}

/** Some at a time. Node's own reader of lines also ends them at characters that texts may hold. */
async function* linesIn(file: string): AsyncIterable<string[]> {
  let rest = '';
  for await (const text of createReadStream(file, { encoding: 'utf8', highWaterMark: 1024 * 1024 })) {
    const lines = (rest + text).split('\n');
    rest = lines.pop()!;
    if (lines.length) yield lines;
  }
}
