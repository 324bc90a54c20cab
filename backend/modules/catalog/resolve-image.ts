import { placeholderUrl, placeholderImage, type StoredImage } from '#domain/product/image';

type OptionalImage = Partial<StoredImage> | undefined;

/**
 * Resolves an image sent by an editor to a stored one. An editor can keep the image, clear it, or pick another of the
 * document's images; new images arrive only by upload. The resized versions are kept even if the editor omits them.
 */
export function resolveImage<P extends OptionalImage>(
  stored: readonly P[],
  submitted: unknown,
): P | Partial<StoredImage> {
  // Some editors send an array containing one image.
  const url = ([submitted].flat()[0] as OptionalImage | null)?.url;
  if (!url) return {};
  if (url === placeholderUrl) return placeholderImage;
  return stored.find(image => image?.url === url) ?? stored[0] ?? {};
}
