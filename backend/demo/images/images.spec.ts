import { Hono } from 'hono';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { ApiError } from '#domain/cloud/api-error';
import { bannerImage, createdImagePaths, emojiImage, headlineImage, DEMO_IMAGES_PATH } from './urls.ts';
import { demoImageRoute } from './route.ts';

const store = { read: async () => ({ id: 'images', paths: [...createdImagePaths] }) as never };

// Rethrows errors so that the tests can inspect them.
const app = new Hono().route('/', demoImageRoute(store)).onError(error => {
  throw error;
});
const draw = async (path: string) => (await app.request(path)).bytes();

it.each([
  ['an emoji', emojiImage('🥭').thumb, 300, 300, true],
  ['an emoji on packaging', emojiImage('🌾 bag d9a45b').thumb, 300, 300, true],
  ['a banner', bannerImage('f26b24', '🍓', '🍍', '🥭').thumb!, 600, 270, false],
  ['a banner with a headline', headlineImage('fruit', 'd9480f', '🍓', '🍍', '🥭').thumb!, 600, 270, false],
])('draws %s', async (_, path, width, height, hasAlpha) => {
  expect(await sharp(await draw(path)).metadata()).toMatchObject({ format: 'webp', width, height, hasAlpha });
});

it.each([
  '1f96d.hue.77/300.webp',
  '1f96d/30000.webp',
  'ffffff/300.webp',
  '..%2f..%2fpackage/300.webp',
  'banner.f26b24/300.webp',
])('rejects %s, which is not an image of the demo data', async path => {
  await expect(draw(DEMO_IMAGES_PATH + path)).rejects.toBeInstanceOf(ApiError);
});
