import sharp, { type Metadata, type Sharp } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import type { NamedFile } from './file-storage.ts';

/** File extensions of the accepted formats: those that every browser displays and that cannot contain scripts. */
const extensions: Record<string, string> = { jpeg: 'jpg', png: 'png', webp: 'webp', gif: 'gif' };

/** The first bytes of those formats. Other content never reaches the decoder, which would parse a huge SVG. */
const SIGNATURE = /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP)/s;

/** The full-size image and its resized copies, keyed by the document field that stores each URL. */
export type ImageVariants = Record<'url' | 'mob' | 'thumb', NamedFile>;

/** Validates an image and creates its variants. The format is detected from the bytes, not from the declared type. */
export async function processImage(content: Buffer): Promise<ImageVariants> {
  if (!content.length) throw new ApiError('invalid', 'The image is empty');
  if (!SIGNATURE.test(content.toString('latin1', 0, 12)))
    throw new ApiError('invalid', 'The file is not a supported image');
  // Guards against decompression bombs: a few kilobytes can decode to gigabytes of pixels.
  const input = sharp(content, { limitInputPixels: 50_000_000 });
  const metadata: Partial<Metadata> = await input.metadata().catch(() => ({}));
  const { format = '', exif, xmp, iptc, comments } = metadata;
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
    // Metadata can reveal where a photo was taken, often the user's home. Re-encoding drops it. A JPEG can also have
    // segments that the decoder does not report.
    const mayHaveMetadata = format === 'jpeg' || Boolean(exif ?? xmp ?? iptc ?? comments);
    const url = mayHaveMetadata ? await encode('whole', upright) : { name: `whole.${extension}`, content };
    return { url, mob, thumb };
  } catch {
    throw new ApiError('invalid', 'The image is corrupt');
  }
}
