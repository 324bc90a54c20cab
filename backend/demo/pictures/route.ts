import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ApiError } from '#domain/cloud/api-error';
import type { Route } from '#backend/http/route';
import { leaflet, picturesAddress, widths } from './urls.ts';
import { drawPicture, drawScene, type SceneName } from './draw.ts';

const thing = String.raw`[\da-f]+(?:-[\da-f]+)*(?:\.[a-z]+\.[\da-f]+)?`;
const form = new RegExp(
  `^(?:(heap|banner|cover)\\.([\\da-f]{6})/)?(${thing}(?:_${thing}){0,2})/(\\d+)\\.webp$`,
);

export const demoPictures: Route = {
  method: 'GET',
  path: picturesAddress,
  async handle({ path }) {
    if (path === leaflet)
      return {
        headers: { 'Content-Type': 'application/pdf' },
        body: await readFile(join(import.meta.dirname, 'fish-curry.pdf')),
      };
    const [, scene, ground = '', things = '', width] = form.exec(path.slice(picturesAddress.length)) ?? [];
    if (!widths.includes(Number(width))) throw new ApiError('not-found', 'There is no such picture');
    const names = things.split('_');
    return {
      headers: { 'Content-Type': 'image/webp', 'Cache-Control': 'public, max-age=604800' },
      body: scene
        ? await drawScene(scene as SceneName, ground, names, Number(width))
        : await drawPicture(things, Number(width)),
    };
  },
};
