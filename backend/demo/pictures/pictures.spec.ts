import sharp from 'sharp';
import { expect, it } from 'vitest';
import { ApiError } from '#domain/cloud/api-error';
import type { HttpRequest } from '#backend/http/route';
import { bannerOf, pictureOf, picturesAddress } from './urls.ts';
import { demoPictures } from './route.ts';

const draw = async (path: string) => (await demoPictures.handle({ path } as HttpRequest)).body as Buffer;

it.each([
  ['a thing', pictureOf('🥭').thumb, 300, 300, true],
  ['a thing on a pack', pictureOf('🌾 bag d9a45b').thumb, 300, 300, true],
  ['a banner', bannerOf('f26b24', '🍓', '🍍', '🥭').thumb!, 600, 270, false],
])('draws %s', async (_, path, width, height, hasAlpha) => {
  expect(await sharp(await draw(path)).metadata()).toMatchObject({ format: 'webp', width, height, hasAlpha });
});

it.each(['1f96d/30000.webp', 'ffffff/300.webp', '..%2f..%2fpackage/300.webp', 'banner.f26b24/300.webp'])(
  'draws nothing for %s',
  async path => {
    await expect(draw(picturesAddress + path)).rejects.toBeInstanceOf(ApiError);
  },
);
