import { fdatasyncSync } from 'node:fs';
import { PGlite } from '@electric-sql/pglite';
import { NodeFS } from '@electric-sql/pglite/nodefs';

/**
 * The embedded database keeps its files without ever asking the disk to write them down, so that a power cut could
 * lose or damage what was confirmed. This gives its file layer the missing operation.
 */
export class FsyncFileSystem extends NodeFS {
  /** How often the disk was asked. The operation hangs on inner names of the package, so a test counts. */
  syncs = 0;

  override async init(...given: Parameters<NodeFS['init']>): ReturnType<NodeFS['init']> {
    const files = await super.init(...given);
    files.emscriptenOpts.preRun?.push(module => {
      const { stream_ops } = (module as unknown as { NODEFS: { stream_ops: Record<string, unknown> } })
        .NODEFS;
      stream_ops['fsync'] = (stream: { nfd: number }) => {
        fdatasyncSync(stream.nfd);
        this.syncs++;
        return 0;
      };
    });
    return files;
  }
}

/** -F is "never sync". */
export const fsyncStartParams = [
  ...PGlite.defaultStartParams.filter(parameter => parameter !== '-F'),
  ...['-c', 'fsync=on', '-c', 'wal_sync_method=fsync'],
];
