import { existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';
import { PGlite, types } from '@electric-sql/pglite';
import { CannotOpen } from '../../cannot-open.ts';
import type { Database } from './database.ts';
import { lockFolder } from './folder-lock.ts';
import { SyncedFiles, syncedStart } from './synced-files.ts';
import { Turns } from './turns.ts';

/** The PostgreSQL inside the package; another one cannot read the folder. */
const version = '19';

export interface EmbeddedDatabase extends Database {
  readonly files: SyncedFiles;
}

/** PostgreSQL in this process, in a folder below the data folder. */
export async function openEmbeddedDatabase(dataFolder: string): Promise<EmbeddedDatabase> {
  mkdirSync(dataFolder, { recursive: true });
  const unlock = lockFolder(dataFolder);
  try {
    const folder = await databaseFolder(dataFolder);
    const files = new SyncedFiles(folder);
    const postgres = await start(files);
    // Its answers arrive without a pause, so that a row of queries would keep everybody's sockets waiting.
    const turns = new Turns();
    const inTurn = <Result>(work: () => Promise<Result>) =>
      turns.take(async () => {
        await breathe();
        return work();
      });

    return {
      files,
      query: async <Row>(sql: string, values: readonly unknown[] = []) =>
        (await inTurn(() => postgres.query<Row>(sql, [...values]))).rows,
      transaction: work =>
        inTurn(() =>
          postgres.transaction(session =>
            work({
              query: async <Row>(sql: string, values: readonly unknown[] = []) =>
                (await session.query<Row>(sql, [...values])).rows,
            }),
          ),
        ),
      close: () =>
        inTurn(async () => {
          await postgres.close();
          unlock();
        }),
    };
  } catch (error) {
    unlock();
    throw error;
  }
}

const start = (files: SyncedFiles) =>
  PGlite.create({
    fs: files,
    // Nobody is served while it looks at a sample of the rows, so that it is a small one.
    startParams: [...syncedStart, '-c', 'default_statistics_target=10'],
    parsers: { [types.JSONB]: text => text, [types.INT8]: Number },
  });

async function databaseFolder(dataFolder: string): Promise<string> {
  const folder = join(dataFolder, 'database');
  const versionFile = join(folder, 'PG_VERSION');
  if (!existsSync(versionFile)) {
    // Made aside first: a half-made folder, left by a start that was broken off, would never open again.
    const unfinished = join(dataFolder, 'database.unfinished');
    rmSync(unfinished, { recursive: true, force: true });
    await (await start(new SyncedFiles(unfinished))).close();
    renameSync(unfinished, folder);
  }
  const found = readFileSync(versionFile, 'utf8').trim();
  if (found !== version)
    throw new CannotOpen(
      `${folder} was written by PostgreSQL ${found}, this shop has ${version} built in. Export the records with the release that wrote the folder, move it away, and import them here (npm run documents).`,
    );
  return folder;
}
