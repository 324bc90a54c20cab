import { randomBytes } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { endpoints } from '#domain/cloud/protocol';

export interface NamedFile {
  name: string;
  content: Buffer;
}

/** All that is ever served; a browser runs none of it. */
const types: Record<string, string> = {
  '.gif': 'image/gif',
  '.jpg': 'image/jpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.webp': 'image/webp',
  // To be kept, and opened by another program.
  '.bin': 'application/octet-stream',
  '.csv': 'application/octet-stream',
  '.doc': 'application/octet-stream',
  '.docx': 'application/octet-stream',
  '.txt': 'application/octet-stream',
  '.xls': 'application/octet-stream',
  '.xlsx': 'application/octet-stream',
};

export interface OpenedFile {
  type: string;
  content: Buffer;
}

/**
 * The shop's files, in a folder. Whoever has a file's address can load it, so an address cannot be guessed; and a
 * file never changes under its address, so browsers may keep it.
 */
export class FileStorage {
  private readonly folder: string;
  private readonly address: string;

  /** Without a public address files are found below that of the page which shows them. */
  constructor(folder: string, publicUrl = '') {
    this.folder = folder;
    this.address = publicUrl + endpoints.files;
  }

  /** Keeps files that belong together, and answers their addresses in the same order. */
  async save(place: string, files: readonly NamedFile[]): Promise<string[]> {
    const home = `${place}/${randomBytes(16).toString('base64url')}`;
    await mkdir(join(this.folder, home), { recursive: true });
    await Promise.all(files.map(({ name, content }) => writeFile(join(this.folder, home, name), content)));
    return files.map(
      ({ name }) => this.address + `${home}/${name}`.split('/').map(encodeURIComponent).join('/'),
    );
  }

  /** `path` is what follows the files' address. */
  async read(path: string): Promise<OpenedFile | undefined> {
    const type = types[extname(path)];
    const content = type && (await readFile(join(this.folder, path)).catch(() => undefined));
    return content ? { type, content } : undefined;
  }

  /** With everything below it. */
  async remove(place: string): Promise<void> {
    await rm(join(this.folder, place), { recursive: true, force: true });
  }
}
