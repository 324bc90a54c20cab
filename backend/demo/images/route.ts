import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import { ApiError } from '#domain/cloud/api-error';
import type { HttpEnv } from '#backend/http/request';
import { sendBytes } from '#backend/http/response';
import { RECIPE_PDF_PATH, DEMO_IMAGES_PATH, IMAGE_WIDTHS } from './urls.ts';
import { drawImage, drawScene, type SceneName } from './draw.ts';

const subjectPattern = String.raw`[\da-f]+(?:-[\da-f]+)*(?:\.[a-z]+\.[\da-f]+)?`;
const pathPattern = new RegExp(
  `^(?:(heap|banner|cover)\\.([\\da-f]{6})/)?(${subjectPattern}(?:_${subjectPattern}){0,2})/(\\d+)\\.webp$`,
);

export const demoImageRoute = new Hono<HttpEnv>()
  .get(RECIPE_PDF_PATH, async c =>
    sendBytes(c, await readFile(join(import.meta.dirname, 'fish-curry.pdf')), 'application/pdf'),
  )
  .get(`${DEMO_IMAGES_PATH}*`, async c => {
    const [, scene, background = '', subjects = '', width] =
      pathPattern.exec(c.req.path.slice(DEMO_IMAGES_PATH.length)) ?? [];
    if (!IMAGE_WIDTHS.includes(Number(width))) throw new ApiError('not-found', 'Image not found');
    const image = scene
      ? await drawScene(scene as SceneName, background, subjects.split('_'), Number(width))
      : await drawImage(subjects, Number(width));
    c.header('Cache-Control', 'public, max-age=604800');
    return sendBytes(c, image, 'image/webp');
  });
