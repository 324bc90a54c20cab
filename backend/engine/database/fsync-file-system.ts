import { fdatasyncSync } from 'node:fs';
import { PGlite } from '@electric-sql/pglite';
import { NodeFS } from '@electric-sql/pglite/nodefs';
import { logger } from '#backend/lib/logger';
import { cacheFileSizes, type DiskOperations } from './file-size-cache.ts';

/**
 * Adds fsync to PGlite's file system. PGlite never flushes to disk by itself, so a power failure could lose or corrupt
 * committed data.
 */
export class FsyncFileSystem extends NodeFS {
  /** Number of fsync calls. The patch depends on PGlite internals, so a test checks that it still takes effect. */
  syncCount = 0;

  override async init(...args: Parameters<NodeFS['init']>): ReturnType<NodeFS['init']> {
    const files = await super.init(...args);
    files.emscriptenOpts.preRun?.push(module => {
      const disk = (module as unknown as { NODEFS: DiskOperations }).NODEFS;
      disk.stream_ops.fsync = ({ nfd }) => {
        fdatasyncSync(nfd);
        this.syncCount++;
        return 0;
      };
      cacheFileSizes(disk);
    });
    Object.assign(files.emscriptenOpts, { onAbort: exitAfterPanic });
    return files;
  }
}

/**
 * PostgreSQL aborts when it cannot write its log, as on a full disk. PGlite would then loop forever or fail every
 * statement, so the process exits and a restart recovers from the log.
 */
function exitAfterPanic(): never {
  logger.error('The embedded database has stopped, probably because the disk is full. Exiting.');
  process.exit(1);
}

/** PGlite's default parameters without -F, which disables fsync. */
export const fsyncStartParams = [
  ...PGlite.defaultStartParams.filter(parameter => parameter !== '-F'),
  ...['-c', 'fsync=on', '-c', 'wal_sync_method=fsync'],
];
