import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { measureDisk } from '#backend/lib/disk-space';
import type { ObjectStore } from './object-store.ts';

const MISSING_FILE_CODES = ['ENOENT', 'ENOTDIR', 'EISDIR', 'ENAMETOOLONG'];

/** Stores objects as files in a local folder, which only one process may use at a time. */
export class FolderStore implements ObjectStore {
  private readonly folder: string;
  /** Files that are being written, so that a crash or a full disk never leaves a partial one under its key. */
  private readonly unfinishedFolder: string;

  constructor(folder: string) {
    this.folder = folder;
    this.unfinishedFolder = join(folder, '.unfinished');
    rmSync(this.unfinishedFolder, { recursive: true, force: true });
  }

  async put(key: string, content: Buffer): Promise<void> {
    const file = join(this.folder, key);
    const unfinishedFile = join(this.unfinishedFolder, randomUUID());
    await mkdir(this.unfinishedFolder, { recursive: true });
    try {
      await writeFile(unfinishedFile, content, { flush: true });
      await mkdir(dirname(file), { recursive: true });
      await rename(unfinishedFile, file);
    } catch (error) {
      await rm(unfinishedFile, { force: true });
      throw error;
    }
  }

  get(key: string): Promise<Buffer | undefined> {
    return readFile(join(this.folder, key)).catch((error: NodeJS.ErrnoException) => {
      if (MISSING_FILE_CODES.includes(error.code ?? '')) return undefined;
      throw error;
    });
  }

  remove(key: string): Promise<void> {
    return rm(join(this.folder, key), { recursive: true, force: true });
  }

  /** A backup leaves the whole reserve, so that its copies cannot keep customers from uploading. */
  async assertSpace(bytes: number): Promise<void> {
    const parent = dirname(this.folder);
    await mkdir(parent, { recursive: true }); // it is missing before the first upload
    const { free, reserve } = await measureDisk(parent);
    if (free - bytes < reserve / 2) throw new Error(`The disk has only ${Math.floor(free / 1e6)} MB left.`);
  }
}
