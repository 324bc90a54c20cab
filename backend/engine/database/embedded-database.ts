import { existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { PGlite, types, type Transaction } from '@electric-sql/pglite';
import { StartupError } from '#backend/lib/startup-error';
import { Semaphore } from '#backend/lib/semaphore';
import type { Database, SqlSession } from './database.ts';
import { lockFolder } from './folder-lock.ts';
import { FsyncFileSystem, fsyncStartParams } from './fsync-file-system.ts';

/** The PostgreSQL inside the package; another one cannot read the folder. */
const version = '19';

export interface EmbeddedDatabase extends Database {
  readonly files: FsyncFileSystem;
}

/** PostgreSQL in this process, in a folder below the data folder. */
export async function openEmbeddedDatabase(dataFolder: string): Promise<EmbeddedDatabase> {
  mkdirSync(dataFolder, { recursive: true });
  const unlock = lockFolder(dataFolder);
  try {
    const folder = await databaseFolder(dataFolder);
    const files = new FsyncFileSystem(folder);
    const postgres = await start(files);
    const turns = new Semaphore();

    return {
      files,
      query: (sql, values) => turns.run(() => sessionOn(postgres).query(sql, values)),
      transaction: work => turns.run(() => postgres.transaction(session => work(sessionOn(session)))),
      close: () =>
        turns.run(async () => {
          await postgres.close();
          unlock();
        }),
    };
  } catch (error) {
    unlock();
    throw error;
  }
}

const sessionOn = (postgres: Pick<Transaction, 'query'>): SqlSession => ({
  query: async <Row>(sql: string, values: readonly unknown[] = []) => {
    // Its answers arrive without a pause, so that a row of statements would keep everybody's sockets waiting.
    await breathe();
    return (await postgres.query<Row>(sql, [...values])).rows;
  },
});

function start(files: FsyncFileSystem): Promise<PGlite> {
  // Compiled a second time, for speed, the database would be a fifth faster. But that takes 600 MB for some seconds at
  // each start, which small machines do not have.
  setFlagsFromString('--no-wasm-tier-up');
  setFlagsFromString('--no-wasm-dynamic-tiering');
  return PGlite.create({
    fs: files,
    startParams: [
      ...fsyncStartParams,
      // Nobody is served while it looks at a sample of the rows, so that it is a small one.
      ...['-c', 'default_statistics_target=10'],
      // The system keeps the files in memory as well. A larger copy here makes nothing faster.
      ...['-c', 'shared_buffers=32MB'],
    ],
    parsers: { [types.JSONB]: text => text, [types.INT8]: Number },
  });
}

async function databaseFolder(dataFolder: string): Promise<string> {
  const folder = join(dataFolder, 'database');
  const versionFile = join(folder, 'PG_VERSION');
  if (!existsSync(versionFile)) {
    // Made aside first: a half-made folder, left by a start that was broken off, would never open again.
    const unfinished = join(dataFolder, 'database.unfinished');
    rmSync(unfinished, { recursive: true, force: true });
    await (await start(new FsyncFileSystem(unfinished))).close();
    renameSync(unfinished, folder);
  }
  const found = readFileSync(versionFile, 'utf8').trim();
  if (found !== version)
    throw new StartupError(
      `${folder} was written by PostgreSQL ${found}, this shop has ${version} built in. Export the records with the release that wrote the folder, move it away, and import them here (npm run documents).`,
    );
  return folder;
}
