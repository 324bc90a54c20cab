import sharp, { type Metadata, type Sharp } from 'sharp';
import { ApiError } from '#domain/cloud/api-error';
import type { NamedFile } from './file-storage.ts';

/** File extensions of the accepted formats: those that every browser displays and that cannot contain scripts. */
const extensions: Record<string, string> = { jpeg: 'jpg', png: 'png', webp: 'webp', gif: 'gif' };

/** The first bytes of those formats. Other content never reaches the decoder, which would parse a huge SVG. */
const SIGNATURE = /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP)/s;

/**
 * The app scales its pictures down to 4,096 pixels a side. Documents are sent as they are, and phones take photos of up
 * to 25 megapixels. Decoding takes memory for every pixel, however small the file is.
 */
const MAX_PIXELS = 26_000_000;

/** The full-size image and its resized copies, keyed by the document field that stores each URL. */
export type ImageVariants = Record<'url' | 'mob' | 'thumb', NamedFile>;

/** Validates an image and creates its variants. The format is detected from the bytes, not from the declared type. */
export async function processImage(content: Buffer): Promise<ImageVariants> {
  if (!content.length) throw new ApiError('invalid', 'The image is empty');
  if (!SIGNATURE.test(content.toString('latin1', 0, 12)))
    throw new ApiError('invalid', 'The file is not a supported image');
  // The size is checked below, where a rejection can name the reason.
  const input = sharp(content, { limitInputPixels: false });
  const metadata: Partial<Metadata> = await input.metadata().catch(() => ({}));
  const { format = '', width = 0, height = 0, exif, xmp, iptc, comments } = metadata;
  const extension = extensions[format];
  if (!extension) throw new ApiError('invalid', 'The file is not a supported image');
  if (width * height > MAX_PIXELS) throw new ApiError('too-large', 'The image has too many pixels');

  const upright = input.rotate();
  const encode = async (name: string, image: Sharp) => ({
    name: `${name}.${extension}`,
    content: await image.toBuffer(),
  });
  const resizeToFit = (pixels: number) =>
    upright.clone().resize(pixels, pixels, { fit: 'inside', withoutEnlargement: true });
  try {
    // One after the other, because each of them decodes the whole image.
    const thumb = await encode('thumb', resizeToFit(300));
    const mob = await encode('mob', resizeToFit(800));
    // Metadata can reveal where a photo was taken, often the user's home. Re-encoding drops it. A JPEG can also have
    // segments that the decoder does not report.
    const mayHaveMetadata = format === 'jpeg' || Boolean(exif ?? xmp ?? iptc ?? comments);
    const url = mayHaveMetadata ? await encode('whole', upright) : { name: `whole.${extension}`, content };
    return { url, mob, thumb };
  } catch {
    throw new ApiError('invalid', 'The image is corrupt');
  }
}
