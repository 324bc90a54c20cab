import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ObjectStore } from './object-store.ts';

const MISSING_FILE_CODES = ['ENOENT', 'ENOTDIR', 'EISDIR', 'ENAMETOOLONG'];

/** Stores objects as files in a local folder. */
export class FolderStore implements ObjectStore {
  private readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  async put(key: string, content: Buffer): Promise<void> {
    const file = join(this.folder, key);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, content);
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
}
