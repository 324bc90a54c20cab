import { randomBytes } from 'node:crypto';
import { extname } from 'node:path';
import { ApiError } from '#domain/cloud/api-error';
import { endpoints } from '#domain/cloud/protocol';
import type { ObjectStore } from '#backend/integrations/object-store/object-store';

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

interface OpenedFile {
  type: string;
  content: Buffer;
}

/** The longest key that S3 accepts. */
const MAX_PATH_BYTES = 1024;

/**
 * Stores uploaded files in a folder or an S3 bucket. Anyone who has a file's URL can load it, so URLs are unguessable.
 * The content at a URL never changes, so browsers can cache it. Every method throws `unavailable` if the store fails.
 */
export class FileStorage {
  private readonly objects: ObjectStore;
  private readonly baseUrl: string;

  /** Without `publicUrl`, file URLs are relative to the origin of the page that shows them. */
  constructor(objects: ObjectStore, publicUrl = '') {
    this.objects = objects;
    this.baseUrl = publicUrl + endpoints.files;
  }

  /** Saves related files in a new random subfolder and, once all are stored, returns their URLs in the same order. */
  async save(path: string, files: readonly NamedFile[]): Promise<string[]> {
    const subfolder = `${path}/${randomBytes(16).toString('base64url')}`;
    for (const { name } of files) assertValidPath(`${subfolder}/${name}`);
    const stored = files.map(({ name, content }) => this.objects.put(`${subfolder}/${name}`, content));
    await Promise.all(stored).catch(async (error: Error) => {
      await Promise.allSettled(stored);
      // Nothing will refer to the files that were stored. Not awaited, because the store may be out of reach.
      this.objects.remove(subfolder).catch(() => {});
      throwUnavailable(error);
    });
    return files.map(
      ({ name }) => this.baseUrl + `${subfolder}/${name}`.split('/').map(encodeURIComponent).join('/'),
    );
  }

  /** Rejects an upload that would fill the disk. The server's own files are small, and are always saved. */
  async assertSpace(bytes: number): Promise<void> {
    await this.objects.assertSpace?.(bytes).catch(throwUnavailable);
  }

  /** `path` is relative to the base URL. Returns undefined if the file is missing or its type is not served. */
  async read(path: string): Promise<OpenedFile | undefined> {
    const type = contentTypes[extname(path)];
    if (!type || !isValidPath(path)) return undefined;
    const content = await this.objects.get(path).catch(throwUnavailable);
    return content && { type, content };
  }

  /** Deletes a file, or a folder with all its contents. */
  async remove(path: string): Promise<void> {
    assertValidPath(path);
    await this.objects.remove(path).catch(throwUnavailable);
  }
}

/** Dot segments would escape the folder or bucket, and an empty segment would name the parent folder. */
const isValidPath = (path: string) =>
  Buffer.byteLength(path) <= MAX_PATH_BYTES &&
  !/\p{Control}/u.test(path) &&
  path.split('/').every(segment => !['', '.', '..'].includes(segment));

function assertValidPath(path: string): void {
  if (!isValidPath(path)) throw new ApiError('invalid', 'Invalid file path');
}

function throwUnavailable(error: Error): never {
  const unavailable = new ApiError('unavailable', 'The file storage is not available');
  // `fetch` reports only "fetch failed" and keeps the reason in its own cause.
  unavailable.cause = error.cause ?? error;
  throw unavailable;
}
