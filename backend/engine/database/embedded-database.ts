import {
  accessSync,
  constants,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
} from 'node:fs';
import { join } from 'node:path';
import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { PGlite, types, type Transaction } from '@electric-sql/pglite';
import { StartupError } from '#backend/lib/startup-error';
import { runForClient } from '#backend/lib/current-client';
import { createPrivateFolder } from '#backend/lib/private-folder';
import { FairQueue, threadClock } from '#backend/lib/fair-queue';
import type { Database, SqlSession } from './database.ts';
import { lockFolder } from './folder-lock.ts';
import { FsyncFileSystem, fsyncStartParams } from './fsync-file-system.ts';

/** The PostgreSQL major version in PGlite. Data folders are not compatible across major versions. */
const POSTGRES_VERSION = '19';

interface EmbeddedDatabase extends Database {
  readonly files: FsyncFileSystem;
}

export const hasEmbeddedDatabase = (dataFolder: string) =>
  existsSync(join(dataFolder, 'database/PG_VERSION'));

/** Returns the id of the user whose server uses the data folder, if there is one. */
export const findDataOwner = (dataFolder: string): number | undefined =>
  (
    statSync(join(dataFolder, 'database'), { throwIfNoEntry: false }) ??
    statSync(dataFolder, { throwIfNoEntry: false })
  )?.uid;

/** Runs PostgreSQL in this process, with its files in a subfolder of the data folder. */
export async function openEmbeddedDatabase(dataFolder: string): Promise<EmbeddedDatabase> {
  try {
    createPrivateFolder(dataFolder);
  } catch (error) {
    throw new StartupError(`DATA_DIR: ${(error as Error).message}`);
  }
  assertFilesAreWritable(dataFolder);
  const unlock = lockFolder(dataFolder);
  try {
    const folder = await ensureDatabaseFolder(dataFolder);
    const files = new FsyncFileSystem(folder);
    const postgres = await start(files);
    const mutex = new FairQueue({
      concurrency: 1,
      perAccount: 1,
      shortTaskMs: 5,
      restFactor: 9,
      // Such as lists without an index from a hundred addresses, which would together keep the thread busy.
      veryLongTaskMs: 40,
      clock: () => databaseMs,
    });

    return {
      files,
      query: (sql, values) => mutex.run(sql, () => createSession(postgres).query(sql, values)),
      // A transaction commits the writes of several clients.
      transaction: work =>
        runForClient(undefined, () =>
          mutex.run('transaction', () => postgres.transaction(session => work(createSession(session)))),
        ),
      close: () =>
        mutex.run('close', async () => {
          await postgres.close();
          unlock();
        }),
    };
  } catch (error) {
    unlock();
    throw error instanceof StartupError ? error : new StartupError(explainFailedStart(dataFolder, error));
  }
}

/** The database itself would only say that it cannot start. */
function assertFilesAreWritable(dataFolder: string): void {
  const folder = join(dataFolder, 'database');
  let path = join(dataFolder, 'database.lock');
  try {
    if (existsSync(path)) accessSync(path, constants.R_OK | constants.W_OK);
    for (const name of existsSync(folder) ? readdirSync(folder, { recursive: true }) : []) {
      path = join(folder, name.toString());
      accessSync(path, constants.R_OK | constants.W_OK);
    }
  } catch (error) {
    const { code, path: failedPath = path } = error as NodeJS.ErrnoException;
    if (code !== 'EACCES' && code !== 'EPERM') return; // such as a file that a running server has just deleted
    throw new StartupError(
      `The shop's user may not write to ${failedPath}, which happens after a command was run as another user, such as root. Make that user the owner of everything in ${dataFolder} (chown -R).`,
    );
  }
}

/** Names the free space, because PGlite does not say why it failed, and a full disk is the usual reason. */
function explainFailedStart(dataFolder: string, error: unknown): string {
  const { bavail, bsize } = statfsSync(dataFolder);
  const freeMegabytes = Math.floor((bavail * bsize) / 1_000_000);
  const reason = error instanceof Error ? error.message : 'it cannot write its files';
  return `The embedded database in ${dataFolder} did not start: ${reason}. The disk has ${freeMegabytes} MB left.`;
}

/** The time that statements have kept this thread busy, without what ran between them. */
let databaseMs = 0;

const createSession = (postgres: Pick<Transaction, 'query'>): SqlSession => ({
  query: async <Row>(sql: string, values: readonly unknown[] = []) => {
    // PGlite resolves without yielding to the event loop, so a series of statements would starve the sockets.
    await yieldToEventLoop();
    const startedAt = threadClock();
    try {
      return (await postgres.query<Row>(sql, [...values])).rows;
    } finally {
      databaseMs += threadClock() - startedAt;
    }
  },
});

function start(files: FsyncFileSystem): Promise<PGlite> {
  // Optimizing the WebAssembly would make the database about 20% faster, but needs 600 MB for several seconds at every
  // start, which small machines do not have.
  setFlagsFromString('--no-wasm-tier-up');
  setFlagsFromString('--no-wasm-dynamic-tiering');
  return PGlite.create({
    fs: files,
    startParams: [
      ...fsyncStartParams,
      // ANALYZE blocks all requests, so keep its sample small.
      ...['-c', 'default_statistics_target=10'],
      // A cached page is read as fast out of order. By default, the planner would rather sort a long list.
      ...['-c', 'random_page_cost=1.1'],
      // The operating system caches the files too, so a larger buffer gains nothing.
      ...['-c', 'shared_buffers=32MB'],
    ],
    parsers: { [types.JSONB]: text => text, [types.INT8]: Number },
  });
}

async function ensureDatabaseFolder(dataFolder: string): Promise<string> {
  const folder = join(dataFolder, 'database');
  const versionFile = join(folder, 'PG_VERSION');
  if (!hasEmbeddedDatabase(dataFolder)) {
    // Initialize in a temporary folder: one left incomplete by an interrupted start could never be opened.
    const tempFolder = join(dataFolder, 'database.unfinished');
    rmSync(tempFolder, { recursive: true, force: true });
    await (await start(new FsyncFileSystem(tempFolder))).close();
    renameSync(tempFolder, folder);
  }
  const folderVersion = readFileSync(versionFile, 'utf8').trim();
  if (folderVersion !== POSTGRES_VERSION)
    throw new StartupError(
      `${folder} was written by PostgreSQL ${folderVersion}, but this release embeds version ${POSTGRES_VERSION}. Export the documents with the release that wrote the folder, move the folder away, then import them with this release (npm run documents).`,
    );
  // The data folder is locked, so this file is left from a process that was killed. If that happened before the file had
  // any content, PostgreSQL would refuse to start.
  rmSync(join(folder, 'postmaster.pid'), { force: true });
  return folder;
}
