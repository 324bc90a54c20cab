import { existsSync } from 'node:fs';
import { join } from 'node:path';
import sharp, { type OverlayOptions } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import { packageOf } from './packages.ts';

const drawings = join(import.meta.dirname, '../../../node_modules/@lobehub/fluent-emoji-3d/assets');

/** Somebody waits for the picture. */
const unpacked = { compressionLevel: 0 };
const quick = { quality: 86, alphaQuality: 60, effort: 1 };

const nothing = { r: 0, g: 0, b: 0, alpha: 0 };

/** One thing, as large as its square. */
async function drawThing(name: string, size: number): Promise<Buffer> {
  const [emoji, kind, value = ''] = name.split('.');
  const file = join(drawings, `${emoji}.webp`);
  if (!existsSync(file)) throw new ApiError('not-found', 'There is no such picture');
  const drawn = sharp(file);
  if (kind === 'hue') drawn.modulate({ hue: Number(value) });
  const pack = kind && packageOf(kind, value);
  if (!pack) return drawn.resize(size, size, { kernel: 'lanczos3' }).png(unpacked).toBuffer();

  const scale = size / 512;
  const { x, y, size: width } = pack.label;
  const content = await drawn
    .resize(Math.round(width * scale))
    .png(unpacked)
    .toBuffer();
  return sharp(Buffer.from(pack.drawing), { density: 72 * scale })
    .resize(size, size)
    .composite([
      { input: content, left: Math.round((x - width / 2) * scale), top: Math.round((y - width / 2) * scale) },
    ])
    .png(unpacked)
    .toBuffer();
}

/** With a little air around it. */
export async function drawPicture(name: string, width: number): Promise<Buffer> {
  const air = Math.round(width * 0.05);
  return sharp(await drawThing(name, width - 2 * air))
    .extend({ top: air, bottom: air, left: air, right: air, background: nothing })
    .webp(quick)
    .toBuffer();
}

interface Place {
  /** From the middle to the middle of its foot, and its size, in heights of the picture. */
  x: number;
  foot: number;
  size: number;
  /** Degrees. */
  turned: number;
}

interface Scene {
  /** In widths. */
  height: number;
  /** What lies behind comes first. */
  places: readonly [Place, Place, Place];
}

export type SceneName = 'banner' | 'cover' | 'heap';

const scenes: Readonly<Record<SceneName, Scene>> = {
  banner: {
    height: 0.45,
    places: [
      { x: -0.68, foot: 0.87, size: 0.68, turned: -8 },
      { x: 0.68, foot: 0.87, size: 0.68, turned: 8 },
      { x: 0, foot: 0.95, size: 0.86, turned: 0 },
    ],
  },
  cover: {
    height: 0.5625,
    places: [
      { x: -0.52, foot: 0.83, size: 0.56, turned: -8 },
      { x: 0.52, foot: 0.83, size: 0.56, turned: 8 },
      { x: 0, foot: 0.92, size: 0.72, turned: 0 },
    ],
  },
  heap: {
    height: 1,
    places: [
      { x: -0.24, foot: 0.72, size: 0.44, turned: -14 },
      { x: 0.25, foot: 0.7, size: 0.42, turned: 12 },
      { x: 0, foot: 0.88, size: 0.6, turned: 0 },
    ],
  },
};

/** Three things on a coloured ground, or one thing three times. */
export async function drawScene(
  scene: SceneName,
  ground: string,
  names: readonly string[],
  width: number,
): Promise<Buffer> {
  const { places } = scenes[scene];
  const height = Math.round(width * scenes[scene].height);
  const things = places.map(async ({ x, foot, size, turned }, index): Promise<OverlayOptions> => {
    const drawn = await drawThing(names[index] ?? names[0]!, Math.round(size * height));
    const { data, info } = await sharp(drawn)
      .rotate(turned, { background: nothing })
      .png(unpacked)
      .toBuffer({ resolveWithObject: true });
    return {
      input: data,
      left: Math.round(width / 2 + x * height - info.width / 2),
      top: Math.round((foot - size / 2) * height - info.height / 2),
    };
  });
  return sharp(Buffer.from(drawGround(ground, places, width, height)))
    .composite(await Promise.all(things))
    .webp(quick)
    .toBuffer();
}

/** Light from above, and a shadow below each thing. */
function drawGround(colour: string, places: readonly Place[], width: number, height: number): string {
  const shadows = places.map(({ x, foot, size }) => {
    const [middle, across] = [width / 2 + x * height, (foot - size * 0.06) * height];
    return `<ellipse cx="${middle}" cy="${across}" rx="${size * height * 0.42}" ry="${size * height * 0.06}"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="light" x2=".7" y2="1">
      <stop stop-color="#fff" stop-opacity=".3"/><stop offset="1" stop-color="#5b1466" stop-opacity=".1"/>
    </linearGradient>
    <filter id="soft" x="-50%" y="-200%" width="200%" height="500%">
      <feGaussianBlur stdDeviation="${height * 0.018}"/>
    </filter>
    <rect width="100%" height="100%" fill="#${colour}"/>
    <rect width="100%" height="100%" fill="url(#light)"/>
    <circle cx="88%" cy="6%" r="${height * 0.5}" fill="#fff" opacity=".13"/>
    <circle cx="8%" cy="100%" r="${height * 0.42}" fill="#fff" opacity=".1"/>
    <g fill="#3b0a45" opacity=".28" filter="url(#soft)">${shadows.join('')}</g>
  </svg>`;
}
