import { existsSync } from 'node:fs';
import { copyFile, link, mkdir, readdir, rename, rm, stat, utimes } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { measureDisk } from '#backend/lib/disk-space';

export const DOCUMENTS = 'documents.jsonl.gz';
const FILES = 'files';

interface DailyBackup {
  /** Gets a folder for each day. */
  folder: string;
  /** The uploaded files, unless they are in an object store. */
  uploads?: string;
  exportDocuments(file: string): Promise<void>;
  /** Whether the shop had any products or orders when its documents were exported into the file. */
  isFilledShop(file: string): Promise<boolean>;
  /** As in 2026-12-28. */
  today: string;
  /** How many days to keep, with today. */
  days: number;
}

/**
 * Writes the documents and the uploaded files into the folder of the day. A file that has not changed since the last backup
 * is a hard link: it takes no space, and either day can be deleted without the other.
 *
 * Old days are deleted first, to make room. A backup that fails every day deletes no further ones. An empty shop does not
 * replace a filled one: a mistyped address of the database opens a new shop, whose backups would soon be the only ones.
 */
export async function backUp(options: DailyBackup): Promise<void> {
  const { folder, uploads, exportDocuments, isFilledShop, today, days } = options;
  const earlier = (await readdir(folder))
    .filter(name => /^\d{4}-\d\d-\d\d$/.test(name) && name !== today)
    .sort();
  for (const day of earlier.slice(0, 1 - days)) await rm(join(folder, day), { recursive: true });

  const last = join(folder, earlier.at(-1) ?? 'none');
  const unfinished = join(folder, 'unfinished');
  await rm(unfinished, { recursive: true, force: true });
  try {
    await mkdir(join(unfinished, FILES), { recursive: true, mode: 0o700 });
    const lastExport = await stat(join(last, DOCUMENTS)).catch(ignoreMissing);
    await assertSpace(unfinished, 2 * (lastExport?.size ?? 0)); // a running server writes it into its own folder first
    await exportDocuments(join(unfinished, DOCUMENTS));
    const latest = [join(folder, today, DOCUMENTS), join(last, DOCUMENTS)].find(existsSync);
    if (latest && !(await isFilledShop(join(unfinished, DOCUMENTS))) && (await isFilledShop(latest)))
      throw new Error(
        `There is no backup of today: this shop is empty, but the one in ${dirname(latest)} is not. Check DATA_DIR and DATABASE_URL, or use another folder.`,
      );
    // The files come second, so that they include every one that a document refers to.
    if (uploads)
      for await (const path of listFiles(uploads)) {
        const name = flatten(path);
        await backUpFile(join(uploads, path), join(unfinished, FILES, name), join(last, FILES, name));
      }
    await rm(join(folder, today), { recursive: true, force: true });
    await rename(unfinished, join(folder, today));
  } finally {
    await rm(unfinished, { recursive: true, force: true });
  }
}

/** Copies the files of a day back into their folders. */
export async function restoreFiles(day: string, uploads: string): Promise<void> {
  for await (const name of listFiles(join(day, FILES))) {
    const target = join(uploads, unflatten(name));
    await mkdir(dirname(target), { recursive: true });
    await copyFile(join(day, FILES, name), target);
  }
}

const MAX_NAME_BYTES = 255;

/**
 * Returns the name of an uploaded file in a backup, which has them all in one folder. Each upload has a folder of its own, and
 * folders cannot be linked: those of every day would soon take more space than the files.
 */
function flatten(path: string): string {
  const escaped = path.replaceAll('%', '%25');
  const name = escaped.replaceAll('/', '%2F');
  return Buffer.byteLength(name) > MAX_NAME_BYTES ? escaped : name;
}

const unflatten = (name: string) => name.replaceAll('%2F', '/').replaceAll('%25', '%');

/** Yields the paths of the files in a folder, without the uploads that are not complete yet. */
async function* listFiles(folder: string, subfolder = ''): AsyncIterable<string> {
  const entries = await readdir(join(folder, subfolder), { withFileTypes: true }).catch(ignoreMissing);
  for (const entry of entries ?? []) {
    const path = join(subfolder, entry.name);
    if (entry.isFile()) yield path;
    else if (entry.isDirectory() && path !== '.unfinished') yield* listFiles(folder, path);
  }
}

/**
 * Files can be deleted during a backup, and a new shop has no folder for them. Anything else, such as a missing permission, has
 * to end the backup, which would otherwise lack them.
 */
function ignoreMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error;
}

async function backUpFile(source: string, target: string, last: string): Promise<void> {
  const [file, lastFile] = await Promise.all([source, last].map(path => stat(path).catch(ignoreMissing)));
  if (!file) return;
  await mkdir(dirname(target), { recursive: true });
  // The times of copies are not exact to the microsecond.
  if (file.size === lastFile?.size && Math.abs(file.mtimeMs - lastFile.mtimeMs) < 2)
    return link(last, target);
  await assertSpace(target, file.size);
  await copyFile(source, target);
  await utimes(target, file.atime, file.mtime);
}

/** Throws if the disk would be almost full. */
async function assertSpace(target: string, bytes: number): Promise<void> {
  const { free, reserve } = await measureDisk(dirname(target));
  if (free - bytes < reserve)
    throw new Error(`There is no backup of today: the disk has only ${Math.floor(free / 1e6)} MB left.`);
}
