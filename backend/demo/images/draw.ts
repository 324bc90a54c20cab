import { existsSync } from 'node:fs';
import { join } from 'node:path';
import sharp, { type OverlayOptions } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import { drawPackaging } from './packaging.ts';

const emojiFolder = join(import.meta.dirname, '../../../node_modules/@lobehub/fluent-emoji-3d/assets');

/** Images are rendered while the request waits, so both encoders favor speed over size. */
const uncompressedPng = { compressionLevel: 0 };
const fastWebp = { quality: 86, alphaQuality: 60, effort: 1 };

const transparent = { r: 0, g: 0, b: 0, alpha: 0 };

/** Renders one subject, filling a square of `size` pixels. */
async function drawSubject(name: string, size: number): Promise<Buffer> {
  const [emoji, kind, value = ''] = name.split('.');
  const file = join(emojiFolder, `${emoji}.webp`);
  if (!existsSync(file)) throw new ApiError('not-found', 'Image not found');
  const image = sharp(file);
  if (kind === 'hue') image.modulate({ hue: Number(value) });
  const packaging = kind && drawPackaging(kind, value);
  if (!packaging) return image.resize(size, size, { kernel: 'lanczos3' }).png(uncompressedPng).toBuffer();

  const scale = size / 512;
  const { x, y, size: width } = packaging.label;
  const content = await image
    .resize(Math.round(width * scale))
    .png(uncompressedPng)
    .toBuffer();
  return sharp(Buffer.from(packaging.svg), { density: 72 * scale })
    .resize(size, size)
    .composite([
      { input: content, left: Math.round((x - width / 2) * scale), top: Math.round((y - width / 2) * scale) },
    ])
    .png(uncompressedPng)
    .toBuffer();
}

/** Renders one subject with a small transparent margin. */
export async function drawImage(name: string, width: number): Promise<Buffer> {
  const margin = Math.round(width * 0.05);
  return sharp(await drawSubject(name, width - 2 * margin))
    .extend({ top: margin, bottom: margin, left: margin, right: margin, background: transparent })
    .webp(fastWebp)
    .toBuffer();
}

interface Placement {
  /** Offset from the center, y of the bottom edge, and size, all as fractions of the image height. */
  x: number;
  bottom: number;
  size: number;
  /** Degrees. */
  rotation: number;
}

interface Scene {
  /** As a fraction of the width. */
  height: number;
  /** Ordered from back to front. */
  placements: readonly [Placement, Placement, Placement];
}

export type SceneName = 'banner' | 'cover' | 'heap' | 'headline';

const scenes: Readonly<Record<SceneName, Scene>> = {
  banner: {
    height: 0.45,
    placements: [
      { x: -0.68, bottom: 0.87, size: 0.68, rotation: -8 },
      { x: 0.68, bottom: 0.87, size: 0.68, rotation: 8 },
      { x: 0, bottom: 0.95, size: 0.86, rotation: 0 },
    ],
  },
  cover: {
    height: 0.5625,
    placements: [
      { x: -0.52, bottom: 0.83, size: 0.56, rotation: -8 },
      { x: 0.52, bottom: 0.83, size: 0.56, rotation: 8 },
      { x: 0, bottom: 0.92, size: 0.72, rotation: 0 },
    ],
  },
  headline: {
    height: 0.45,
    placements: [
      { x: 0.44, bottom: 0.88, size: 0.42, rotation: -10 },
      { x: 0.88, bottom: 0.6, size: 0.4, rotation: 10 },
      { x: 0.72, bottom: 0.95, size: 0.64, rotation: 0 },
    ],
  },
  heap: {
    height: 1,
    placements: [
      { x: -0.24, bottom: 0.72, size: 0.44, rotation: -14 },
      { x: 0.25, bottom: 0.7, size: 0.42, rotation: 12 },
      { x: 0, bottom: 0.88, size: 0.6, rotation: 0 },
    ],
  },
};

/** Renders three subjects, or one subject three times, on a colored background. */
export async function drawScene(
  scene: SceneName,
  background: string,
  names: readonly string[],
  width: number,
  headline?: string,
): Promise<Buffer> {
  const { placements } = scenes[scene];
  const height = Math.round(width * scenes[scene].height);
  const overlays = placements.map(async ({ x, bottom, size, rotation }, index): Promise<OverlayOptions> => {
    const image = await drawSubject(names[index] ?? names[0]!, Math.round(size * height));
    const { data, info } = await sharp(image)
      .rotate(rotation, { background: transparent })
      .png(uncompressedPng)
      .toBuffer({ resolveWithObject: true });
    return {
      input: data,
      left: Math.round(width / 2 + x * height - info.width / 2),
      top: Math.round((bottom - size / 2) * height - info.height / 2),
    };
  });
  if (headline) overlays.push(drawHeadline(headline, width, height));
  return sharp(Buffer.from(drawBackground(background, placements, width, height)))
    .composite(await Promise.all(overlays))
    .webp(fastWebp)
    .toBuffer();
}

/** Headlines are stored as images, because the server may have no fonts. */
async function drawHeadline(name: string, width: number, height: number): Promise<OverlayOptions> {
  const { data, info } = await sharp(join(import.meta.dirname, 'headlines', `${name}.webp`))
    .resize(Math.round(width * 0.53))
    .png(uncompressedPng)
    .toBuffer({ resolveWithObject: true });
  return { input: data, left: Math.round(width * 0.05), top: Math.round((height - info.height) / 2) };
}

/** Returns the background as SVG: lit from above, with a shadow below each subject. */
function drawBackground(
  color: string,
  placements: readonly Placement[],
  width: number,
  height: number,
): string {
  const shadows = placements.map(({ x, bottom, size }) => {
    const [centerX, centerY] = [width / 2 + x * height, (bottom - size * 0.06) * height];
    return `<ellipse cx="${centerX}" cy="${centerY}" rx="${size * height * 0.42}" ry="${size * height * 0.06}"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="light" x2=".7" y2="1">
      <stop stop-color="#fff" stop-opacity=".3"/><stop offset="1" stop-color="#5b1466" stop-opacity=".1"/>
    </linearGradient>
    <filter id="soft" x="-50%" y="-200%" width="200%" height="500%">
      <feGaussianBlur stdDeviation="${height * 0.018}"/>
    </filter>
    <rect width="100%" height="100%" fill="#${color}"/>
    <rect width="100%" height="100%" fill="url(#light)"/>
    <circle cx="88%" cy="6%" r="${height * 0.5}" fill="#fff" opacity=".13"/>
    <circle cx="8%" cy="100%" r="${height * 0.42}" fill="#fff" opacity=".1"/>
    <g fill="#3b0a45" opacity=".28" filter="url(#soft)">${shadows.join('')}</g>
  </svg>`;
}
