import sharp from 'sharp';

/** Returns a JPEG data URL. Noise keeps it from compressing much better than a real camera photo. */
export async function createTestJpeg(width: number, height: number): Promise<string> {
  const noise = { type: 'gaussian', mean: 128, sigma: 12 } as const;
  const image = sharp({ create: { width, height, channels: 3, background: 'teal', noise } });
  return `data:image/jpeg;base64,${(await image.jpeg().toBuffer()).toString('base64')}`;
}
