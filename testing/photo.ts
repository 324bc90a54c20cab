import sharp from 'sharp';

/** As a phone's camera takes it, in a data URL. Its grain keeps it from being packed into nothing. */
export async function createTestJpeg(width: number, height: number): Promise<string> {
  const grain = { type: 'gaussian', mean: 128, sigma: 12 } as const;
  const picture = sharp({ create: { width, height, channels: 3, background: 'teal', noise: grain } });
  return `data:image/jpeg;base64,${(await picture.jpeg().toBuffer()).toString('base64')}`;
}
