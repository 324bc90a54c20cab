import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import { ApiError } from '#domain/cloud/api-error';
import type { DocumentStore } from '#backend/engine/store/store';
import { Semaphore } from '#backend/lib/semaphore';
import type { HttpEnv } from '#backend/http/request';
import { sendBytes } from '#backend/http/response';
import { RECIPE_PDF_PATH, DEMO_IMAGES_PATH, DEMO_IMAGE_LIST_PATH, UPI_QR_PATH } from './urls.ts';
import { drawImage, drawScene, type SceneName } from './draw.ts';

const PATH_PATTERN = /^(?:(heap|banner|cover|headline)\.(\w+)(?:\.(\w+))?\/)?([^/]+)\/(\d+)\.webp$/;

function render(path: string): Promise<Buffer> {
  const [, scene, background = '', headline, subjects = '', width] = PATH_PATTERN.exec(path)!;
  return scene
    ? drawScene(scene as SceneName, background, subjects.split('_'), Number(width), headline)
    : drawImage(subjects, Number(width));
}

/** Serves the images of the demo data, each rendered once. A shop that was never seeded has none. */
export function demoImageRoute(store: Pick<DocumentStore, 'read'>): Hono<HttpEnv> {
  const renderLimit = new Semaphore(3);
  const images = new Map<string, Promise<Buffer>>();
  let knownPaths: ReadonlySet<string> | undefined;

  async function loadImage(path: string): Promise<Buffer> {
    knownPaths ??= new Set((await store.read(DEMO_IMAGE_LIST_PATH))?.paths);
    if (!knownPaths.has(path)) throw new ApiError('not-found', 'Image not found');
    const image = images.get(path) ?? renderLimit.run(() => render(path));
    images.set(path, image);
    return image;
  }

  return new Hono<HttpEnv>()
    .get(RECIPE_PDF_PATH, async c =>
      sendBytes(c, await readFile(join(import.meta.dirname, 'fish-curry.pdf')), 'application/pdf'),
    )
    .get(UPI_QR_PATH, async c =>
      sendBytes(c, await readFile(join(import.meta.dirname, 'upi-qr.png')), 'image/png'),
    )
    .get(`${DEMO_IMAGES_PATH}*`, async c => {
      const image = await loadImage(c.req.path.slice(DEMO_IMAGES_PATH.length));
      c.header('Cache-Control', 'public, max-age=604800');
      return sendBytes(c, image, 'image/webp');
    });
}
