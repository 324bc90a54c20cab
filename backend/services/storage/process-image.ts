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

// The cache would keep hundreds of megabytes after a single photo. More threads need more memory, and hardly save time.
sharp.cache(false);
sharp.concurrency(1);

/** The full-size image and its resized copies, keyed by the document field that stores each URL. */
export type ImageVariants = Record<'url' | 'mob' | 'thumb', NamedFile>;

/** An image whose size has been checked, but which has not been decoded. */
interface ImageFile {
  readonly content: Buffer;
  readonly extension: string;
  readonly pixels: number;
  /** Metadata can reveal where a photo was taken, often the user's home. */
  readonly mayHaveMetadata: boolean;
}

/** Reads only the header. The format is detected from the bytes, not from the declared type. */
export async function readImage(content: Buffer): Promise<ImageFile> {
  if (!content.length) throw new ApiError('invalid', 'The image is empty');
  if (!SIGNATURE.test(content.toString('latin1', 0, 12)))
    throw new ApiError('invalid', 'The file is not a supported image');
  // The size is checked below, where a rejection can name the reason.
  const metadata: Partial<Metadata> = await sharp(content, { limitInputPixels: false })
    .metadata()
    .catch(() => ({}));
  const { format = '', width = 0, height = 0, exif, xmp, iptc, comments } = metadata;
  const extension = extensions[format];
  const pixels = width * height;
  if (!extension) throw new ApiError('invalid', 'The file is not a supported image');
  if (pixels > MAX_PIXELS) throw new ApiError('too-large', 'The image has too many pixels');
  // A JPEG can also have segments that the decoder does not report.
  const mayHaveMetadata = format === 'jpeg' || Boolean(exif ?? xmp ?? iptc ?? comments);
  return { content, extension, pixels, mayHaveMetadata };
}

/** Creates the image's variants, which takes up to a few seconds and 400 MB of memory. */
export async function processImage({
  content,
  extension,
  mayHaveMetadata,
}: ImageFile): Promise<ImageVariants> {
  const upright = sharp(content, { limitInputPixels: MAX_PIXELS }).rotate();
  const encode = async (name: string, image: Sharp) => ({
    name: `${name}.${extension}`,
    content: await image.toBuffer(),
  });
  const resizeToFit = (image: Sharp, pixels: number) =>
    image.clone().resize(pixels, pixels, { fit: 'inside', withoutEnlargement: true });
  try {
    // One after the other, because each of them decodes the whole image.
    const mob = await encode('mob', resizeToFit(upright, 800));
    const thumb = await encode('thumb', resizeToFit(sharp(mob.content), 300));
    const url = mayHaveMetadata ? await encode('whole', upright) : { name: `whole.${extension}`, content };
    return { url, mob, thumb };
  } catch {
    throw new ApiError('invalid', 'The image is corrupt');
  }
}
