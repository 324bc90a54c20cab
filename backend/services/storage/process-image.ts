import sharp, { type Sharp } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import type { NamedFile } from './file-storage.ts';

/** File extensions of the accepted formats: those that every browser displays and that cannot contain scripts. */
const extensions: Record<string, string> = { jpeg: 'jpg', png: 'png', webp: 'webp', gif: 'gif' };

/** The full-size image and its resized copies, keyed by the document field that stores each URL. */
export type ImageVariants = Record<'url' | 'mob' | 'thumb', NamedFile>;

/** Validates an image and creates its variants. The format is detected from the bytes, not from the declared type. */
export async function processImage(content: Buffer): Promise<ImageVariants> {
  if (!content.length) throw new ApiError('invalid', 'The image is empty');
  // Guards against decompression bombs: a few kilobytes can decode to gigabytes of pixels.
  const input = sharp(content, { limitInputPixels: 50_000_000 });
  const { format = '', exif } = await input.metadata().catch(() => ({ format: undefined, exif: undefined }));
  const extension = extensions[format];
  if (!extension) throw new ApiError('invalid', 'The file is not a supported image');

  const upright = input.rotate();
  const encode = async (name: string, image: Sharp) => ({
    name: `${name}.${extension}`,
    content: await image.toBuffer(),
  });
  const resizeToFit = (pixels: number) =>
    upright.clone().resize(pixels, pixels, { fit: 'inside', withoutEnlargement: true });
  try {
    const [thumb, mob] = await Promise.all([
      encode('thumb', resizeToFit(300)),
      encode('mob', resizeToFit(800)),
    ]);
    // EXIF data can reveal where a photo was taken, often the user's home. Only images that have it are re-encoded.
    const url = exif ? await encode('whole', upright) : { name: `whole.${extension}`, content };
    return { url, mob, thumb };
  } catch {
    throw new ApiError('invalid', 'The image is corrupt');
  }
}
