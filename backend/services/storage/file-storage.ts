import { randomBytes } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { endpoints } from '#domain/cloud/protocol';

export interface NamedFile {
  name: string;
  content: Buffer;
}

/** The only file types that are served. Browsers execute none of them. */
const contentTypes: Record<string, string> = {
  '.gif': 'image/gif',
  '.jpg': 'image/jpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.webp': 'image/webp',
  // Served as downloads, to be opened in another program.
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
 * Stores uploaded files in a folder. Anyone who has a file's URL can load it, so URLs are unguessable. The content
 * at a URL never changes, so browsers can cache it.
 */
export class FileStorage {
  private readonly folder: string;
  private readonly baseUrl: string;

  /** Without `publicUrl`, file URLs are relative to the origin of the page that shows them. */
  constructor(folder: string, publicUrl = '') {
    this.folder = folder;
    this.baseUrl = publicUrl + endpoints.files;
  }

  /** Saves related files in a new random subfolder and returns their URLs in the same order. */
  async save(path: string, files: readonly NamedFile[]): Promise<string[]> {
    const subfolder = `${path}/${randomBytes(16).toString('base64url')}`;
    await mkdir(join(this.folder, subfolder), { recursive: true });
    await Promise.all(
      files.map(({ name, content }) => writeFile(join(this.folder, subfolder, name), content)),
    );
    return files.map(
      ({ name }) => this.baseUrl + `${subfolder}/${name}`.split('/').map(encodeURIComponent).join('/'),
    );
  }

  /** `path` is relative to the base URL. Returns undefined if the file is missing or its type is not served. */
  async read(path: string): Promise<OpenedFile | undefined> {
    const type = contentTypes[extname(path)];
    const content = type && (await readFile(join(this.folder, path)).catch(() => undefined));
    return content ? { type, content } : undefined;
  }

  /** Deletes a file, or a folder with all its contents. */
  async remove(path: string): Promise<void> {
    await rm(join(this.folder, path), { recursive: true, force: true });
  }
}
