import { join } from 'node:path';
import sharp, { type OverlayOptions } from 'sharp';
import { packageOf } from './packages.ts';

const drawings = join(import.meta.dirname, '../../../node_modules/@lobehub/fluent-emoji-3d/assets');

const nothing = { r: 0, g: 0, b: 0, alpha: 0 };

/** One thing, as large as its square. */
export async function drawThing(name: string, size: number): Promise<Buffer> {
  const [emoji, kind, value = ''] = name.split('.');
  const drawn = sharp(join(drawings, `${emoji}.webp`));
  if (kind === 'hue') drawn.modulate({ hue: Number(value) });
  const pack = kind && packageOf(kind, value);
  if (!pack) return drawn.resize(size, size, { kernel: 'lanczos3' }).png().toBuffer();

  const scale = size / 512;
  const { x, y, size: width } = pack.label;
  const content = await drawn.resize(Math.round(width * scale)).toBuffer();
  return sharp(Buffer.from(pack.drawing), { density: 72 * scale })
    .resize(size, size)
    .composite([
      { input: content, left: Math.round((x - width / 2) * scale), top: Math.round((y - width / 2) * scale) },
    ])
    .png()
    .toBuffer();
}

/** With a little air around it. */
export async function drawPicture(name: string, width: number): Promise<Buffer> {
  const air = Math.round(width * 0.05);
  return sharp(await drawThing(name, width - 2 * air))
    .extend({ top: air, bottom: air, left: air, right: air, background: nothing })
    .webp({ quality: 88 })
    .toBuffer();
}

interface Place {
  /** The middle of its foot and its height, as parts of the picture's height; to the middle of the picture. */
  x: number;
  y: number;
  size: number;
  turned: number;
}

/** What lies behind comes first. */
const heap: readonly Place[] = [
  { x: -0.24, y: 0.72, size: 0.44, turned: -14 },
  { x: 0.25, y: 0.7, size: 0.42, turned: 12 },
  { x: 0, y: 0.88, size: 0.6, turned: 0 },
];

const rows: Record<number, readonly Place[]> = {
  1: [{ x: 0, y: 0.9, size: 0.8, turned: 0 }],
  2: [
    { x: -0.42, y: 0.88, size: 0.72, turned: -6 },
    { x: 0.42, y: 0.9, size: 0.74, turned: 6 },
  ],
  3: [
    { x: -0.68, y: 0.87, size: 0.68, turned: -8 },
    { x: 0.68, y: 0.87, size: 0.68, turned: 8 },
    { x: 0, y: 0.95, size: 0.86, turned: 0 },
  ],
};

export const drawHeap = (name: string, ground: string, width: number) =>
  drawScene([name, name, name], heap, ground, width, width);

export const drawBanner = (names: readonly string[], ground: string, width: number) =>
  drawScene(names, rows[names.length] ?? rows[3]!, ground, width, Math.round(width * 0.45));

async function drawScene(
  names: readonly string[],
  places: readonly Place[],
  ground: string,
  width: number,
  height: number,
): Promise<Buffer> {
  const things = places.map(async ({ x, y, size, turned }, index): Promise<OverlayOptions> => {
    const drawn = await drawThing(names[index]!, Math.round(size * height));
    const { data, info } = await sharp(drawn)
      .rotate(turned, { background: nothing })
      .toBuffer({ resolveWithObject: true });
    return {
      input: data,
      left: Math.round(width / 2 + x * height - info.width / 2),
      top: Math.round(y * height - info.height + (info.height - size * height) / 2),
    };
  });
  return sharp(Buffer.from(groundOf(ground, places, width, height)))
    .composite(await Promise.all(things))
    .webp({ quality: 86 })
    .toBuffer();
}

/** Light from above, and a shadow below each thing. */
function groundOf(colour: string, places: readonly Place[], width: number, height: number): string {
  const shadows = places.map(
    ({ x, y, size }) =>
      `<ellipse cx="${width / 2 + x * height}" cy="${(y - size * 0.06) * height}" rx="${size * height * 0.42}" ry="${size * height * 0.06}"/>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <defs>
      <linearGradient id="light" x2=".7" y2="1"><stop stop-color="#fff" stop-opacity=".3"/><stop offset="1" stop-color="#5b1466" stop-opacity=".1"/></linearGradient>
      <filter id="soft" x="-50%" y="-200%" width="200%" height="500%"><feGaussianBlur stdDeviation="${height * 0.018}"/></filter>
    </defs>
    <rect width="100%" height="100%" fill="#${colour}"/>
    <rect width="100%" height="100%" fill="url(#light)"/>
    <g fill="#fff"><circle cx="88%" cy="6%" r="${height * 0.5}" opacity=".13"/><circle cx="8%" cy="100%" r="${height * 0.42}" opacity=".1"/></g>
    <g fill="#3b0a45" opacity=".28" filter="url(#soft)">${shadows.join('')}</g>
  </svg>`;
}
