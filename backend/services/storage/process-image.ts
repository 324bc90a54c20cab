import sharp, { type Sharp } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import type { NamedFile } from './file-storage.ts';

/** What every browser shows, and what cannot carry a script, with the ending under which it is kept. */
const endings: Record<string, string> = { jpeg: 'jpg', png: 'png', webp: 'webp', gif: 'gif' };

/** The picture and its smaller copies, by the name under which records hold them. */
export type ImageVariants = Record<'url' | 'mob' | 'thumb', NamedFile>;

/** Goes by what the bytes are, whatever their sender calls them. */
export async function processImage(content: Buffer): Promise<ImageVariants> {
  if (!content.length) throw new ApiError('invalid', 'This picture is empty');
  // A few kilobytes can unfold into gigabytes of pixels.
  const sent = sharp(content, { limitInputPixels: 50_000_000 });
  const { format = '', exif } = await sent.metadata().catch(() => ({ format: undefined, exif: undefined }));
  const ending = endings[format];
  if (!ending) throw new ApiError('invalid', 'This is no picture');

  const upright = sent.rotate();
  const file = async (name: string, picture: Sharp) => ({
    name: `${name}.${ending}`,
    content: await picture.toBuffer(),
  });
  const within = (pixels: number) =>
    upright.clone().resize(pixels, pixels, { fit: 'inside', withoutEnlargement: true });
  try {
    const [thumb, mob] = await Promise.all([file('thumb', within(300)), file('mob', within(800))]);
    // Photos tell where they were taken, often somebody's home. Only these are written anew.
    const url = exif ? await file('whole', upright) : { name: `whole.${ending}`, content };
    return { url, mob, thumb };
  } catch {
    throw new ApiError('invalid', 'This picture is damaged');
  }
}
