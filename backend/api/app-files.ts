import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';

/** The phone's update plugin looks for this name. It downloads only files whose checksums are new. */
const MANIFEST = 'capawesome-live-update-manifest.json';

export const computeChecksum = (content: Buffer | string) =>
  createHash('sha256').update(content).digest('hex');

/**
 * Reads the built app as the phone apps contain it: with the server's URL, which a browser takes from its address bar,
 * and with an id, by which an app knows whether the server has another build.
 */
export async function readAppFiles(folder: string, backendUrl: string) {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name));
  const files = new Map<string, Buffer>();
  for (const path of paths.sort())
    files.set(relative(folder, path).replaceAll('\\', '/'), await readFile(path));

  const id = computeChecksum(JSON.stringify(listChecksums(files))).slice(0, 16);
  const page = String(files.get('index.html')).replace(
    '<head>',
    `<head>\n    <meta name="backend" content="${backendUrl}" />\n    <meta name="release" content="${id}" />`,
  );
  files.set('index.html', Buffer.from(page));
  files.set(MANIFEST, Buffer.from(JSON.stringify(listChecksums(files))));
  return { id, files };
}

const listChecksums = (files: ReadonlyMap<string, Buffer>) =>
  [...files].map(([href, content]) => ({
    href,
    checksum: computeChecksum(content),
    sizeInBytes: content.length,
  }));
