import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { setTitle } from '#backend/http/static-files';
import mobileApp from '../../mobile/app.json' with { type: 'json' };

/** The phone's update plugin looks for this name. It downloads only files whose checksums are new. */
const MANIFEST = 'capawesome-live-update-manifest.json';

const shopFolder = join(import.meta.dirname, '../../mobile');

/** The shop's own images, by their path in the built app. They are not part of the build, so a new logo needs none. */
export const shopImages: ReadonlyMap<string, string> = new Map([
  ['assets/img/shop-logo-center.png', join(shopFolder, 'logo.png')],
  ['assets/img/shop-logo-color.png', join(shopFolder, 'toolbar-logo.png')],
  ['assets/img/app-icon.png', join(shopFolder, 'browser-icon.png')],
]);

export const computeChecksum = (content: Buffer | string) =>
  createHash('sha256').update(content).digest('hex');

/**
 * Reads the built app as the phone apps contain it: with the shop's images, with the server's URL, which a browser takes
 * from its address bar, and with an id, by which an app knows whether the server has another build.
 */
export async function readAppFiles(folder: string, backendUrl: string) {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name));
  const files = new Map<string, Buffer>();
  for (const path of paths.sort())
    files.set(relative(folder, path).replaceAll('\\', '/'), await readFile(path));
  for (const [path, image] of shopImages) files.set(path, await readFile(image));

  const id = computeChecksum(JSON.stringify(listChecksums(files))).slice(0, 16);
  const page = setTitle(String(files.get('index.html')), mobileApp.name).replace(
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
