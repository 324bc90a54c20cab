import { existsSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { Refused } from '#domain/cloud/refused';
import type { Route } from '../../web/route.ts';
import { picturesAddress } from './picture.ts';

const drawings = join(import.meta.dirname, '../../../node_modules/@lobehub/fluent-emoji-3d/assets');

const grounds: Record<string, readonly [string, string]> = {
  orange: ['#f26b24', '#fba43c'],
  green: ['#2f8f5b', '#8fcf7a'],
  blue: ['#2f6fb5', '#7fc4e8'],
  pink: ['#d9487d', '#f7a8b8'],
  sand: ['#e9dcc3', '#f7f0e0'],
};

const widths = [300, 400, 600, 800, 1200];

/** Draws the demo shop's pictures when somebody looks at them: a shop's start costs nothing, and no file lies about. */
export const demoPictures: Route = {
  method: 'GET',
  path: picturesAddress,
  async answer({ path }) {
    const [, drawing = '', width = ''] =
      /^([\w-]+)-(\d+)\.webp$/.exec(path.slice(picturesAddress.length)) ?? [];
    if (!widths.includes(Number(width))) throw new Refused('not-found', 'There is no such picture');
    const [kind, ground = '', things = ''] = drawing.split(/-(.*?)-(.*)/);
    const body =
      kind === 'banner'
        ? await banner(ground, things.split('_'), Number(width))
        : await thing(drawing, Number(width));
    return {
      headers: { 'Content-Type': 'image/webp', 'Cache-Control': 'public, max-age=604800' },
      body,
    };
  },
};

function fileOf(name: string): string {
  const file = join(drawings, `${name}.webp`);
  if (!existsSync(file)) throw new Refused('not-found', 'There is no such picture');
  return file;
}

/** Nothing behind it, so that it lies on every ground. */
async function thing(name: string, width: number): Promise<Buffer> {
  const margin = Math.round(width * 0.06);
  const drawn = sharp(fileOf(name)).resize(width - 2 * margin, width - 2 * margin, { kernel: 'lanczos3' });
  const background = { r: 0, g: 0, b: 0, alpha: 0 };
  return drawn
    .extend({ top: margin, bottom: margin, left: margin, right: margin, background })
    .webp({ quality: 88 })
    .toBuffer();
}

async function banner(ground: string, things: readonly string[], width: number): Promise<Buffer> {
  const [from, to] = grounds[ground] ?? grounds['orange']!;
  const height = Math.round(width * 0.45);
  const size = Math.round(height * 0.72);
  const step = Math.min(size * 1.05, (width - size * 1.4) / Math.max(1, things.length - 1));
  const first = (width - step * (things.length - 1) - size) / 2;
  const back = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>
    <rect width="100%" height="100%" fill="url(#g)"/>
    <circle cx="85%" cy="10%" r="${height * 0.6}" fill="#fff" opacity=".12"/>
    <circle cx="12%" cy="95%" r="${height * 0.45}" fill="#fff" opacity=".1"/>
  </svg>`;
  const placed = things.map(async (name, index) => ({
    input: await sharp(fileOf(name)).resize(size, size).toBuffer(),
    left: Math.round(first + index * step),
    top: Math.round((height - size) / 2 + (index % 2 ? 0.06 : -0.04) * height),
  }));
  return sharp(Buffer.from(back))
    .composite(await Promise.all(placed))
    .webp({ quality: 86 })
    .toBuffer();
}
